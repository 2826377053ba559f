// Each machine reports its own truck's finish. The host gives the others their deadline, ends the race and names its order.
#include <algorithm>
#include <bit>
#include <utility>

#include "exec/core/log.h"
#include "game/online/online_internal.h"
#include "game/replay/replay_internal.h"
#include "vehicles/seat/motion_seat.h"

namespace
{
constexpr uint32_t ONE_DAY = 86'400'000;    // milliseconds: a finish table's lower values are times, the others progress

T_RACE_ORDER& Order()
{
    return _GameBase.race.order;
}

// Game_CheckNetworkRaceReady ends the race when this holds for no member any more.
bool StillRaces(const T_PLAYER* player)
{
    return Game_IsInRun(player) && !Game_IsRaceOverFor(player);
}

bool IsRaceOpen()
{
    return GameLink.stage == STAGE_RACE && !Game_IsRaceOver();
}

// Whether a finish of his can still count, or a qualifying lap.
bool IsFinishOpen(const T_PLAYER* player)
{
    // In qualifying it is enough to be in the run, so a further lap can still be entered after the
    // first. In a race he must not be through yet.
    const bool isOpen = GameLink.stage == STAGE_QUALIFYING ? Game_IsInRun(player) : IsRaceOpen() && StillRaces(player);
    return isOpen && player->car;
}

void LogResult()
{
    uint32_t place = 0;
    for (const T_STANDING& standing : Game_GetRaceStandings())
        myprintf(1, "Network race result : %u, %s, %u ms", ++place, standing.player->name, standing.raceTime);
}

// --- The host

void SendTables(int32_t to)
{
    Game_SendPlayerTable(TABLE_FINISH, Order().finish, to);
    Game_SendPlayerTable(TABLE_POINTS, Order().points, to);
}

// In the order of the results page: of those who are out, too, who came farther is ahead.
void ReportToMasterBrowser()
{
    std::vector<uint32_t> profiles;
    const auto            add = [&](const T_PLAYER* player)
    {
        if (Game_IsInRun(player) && player->car)
            profiles.push_back(NetworkGame.members[player->netId].profileId);
    };
    // A copy is sorted, so the order's own table stays as it is.
    T_RANK_TABLE out = Order().out;
    RankTableSort(&out, false);
    for (const T_RANK_TABLE* table : {&Order().finish, &out})
        for (const T_RANK_ENTRY& entry : table->entries)
            add(entry.player);
    // A race with fewer than two drivers to name isn't reported.
    if (profiles.size() > 1 && UDPSession.HasMasterBrowser())
        UDPSession.SendRaceResult(UDPSession.GetSessionId(), profiles);
}

void NoteReport(int32_t from, uint32_t time)
{
    // A reported time isn't entered as it comes. It is kept with what this machine has seen of the
    // member, and EnterSeenFinishes decides when it counts.
    T_NETWORK_MEMBER& member   = NetworkGame.members[from];
    member.seen.reportedFinish = time;
    EnterSeenFinishes();
    // If the time is still set, the call above didn't use it up. It then stays until a later call
    // does, and the log tells how much of the way is missing.
    if (member.seen.reportedFinish != 0 && IsFinishOpen(member.player))
        myprintf(1, "%s reports %u ms, which count once the last %.0f m of his way have been seen", member.player->name, time,
                 WayToFinish(member.seen, member.player->car));
}

// --- The others

void EnterStage(T_NETWORK_STAGE stage, uint32_t milliseconds)
{
    // Both ways lead here, Game_SetNetworkStage on the machine that sets the stage and
    // TakeRaceState on those that hear of it, so timer and stage change together everywhere.
    _GameBase.race.deadlineTimer = static_cast<int32_t>(milliseconds);
    GameLink.networkStage        = stage;
    if (stage == NETWORK_STARTING && MotionSeat)
        MotionSeat->Start();
}

void EnterFinish(T_PLAYER* player, uint32_t time)
{
    // The number of those already in is passed on as his place, so finishers must be entered in
    // the order in which they count: after two others he is given 2.
    Game_PlayerFinished(player, Order().finishers.count, time);
    Game_SetPlayerPlace(player, player->place);
    if (player->car)
        player->car->race.mRaceTime = static_cast<int32_t>(time);
}

// The player's truck drives on by itself, as on his own machine.
void EnterQualifyingTime(T_PLAYER* player, uint32_t time)
{
    Game_RecordBestValue(player, time);
    // Qualifying has no order of arrival, so his start position stands in for the place, and the
    // time is 0.
    Game_PlayerFinished(player, player->startPosition, 0);
}

// The host's grid follows from it, whatever this machine has seen.
void TakeQualifyingTable(const T_RANK_TABLE& table)
{
    for (const auto& [time, player] : table.entries)
    {
        if (!player || time >= ONE_DAY)
            continue;
        // His old value goes first, so that the host's time is entered afresh even where another
        // one was noted here.
        RankTableRemove(&Order().bestValues, player);
        EnterQualifyingTime(player, time);
    }
}

// After the end the host's table is the result, whatever this machine has seen.
void TakeFinishTable(const T_RANK_TABLE& table)
{
    // While the race runs, this only adds finishers who are unknown here; those already entered
    // keep their time. A value of 95,000 is a finish after 95 seconds, while 86,400,000 and above
    // is progress and makes nobody a finisher.
    for (const auto& [value, player] : table.entries)
        if (player && value < ONE_DAY && !Holds(Order().finishers, player))
            EnterFinish(player, value);
    if (!Game_IsRaceOver())
        return;

    Order().finish    = table;
    // The list is built anew from the table, because the finishers may have been entered here in
    // another order. It must be complete before the places are worked out from it.
    Order().finishers = {};
    for (const auto& [value, player] : table.entries)
        if (player && value < ONE_DAY)
            Order().finishers.players[Order().finishers.count++] = player;
    Game_UpdateFinishPlaces();
    Game_SyncNetworkPlayers();
    LogResult();
}
}

// --- Stages and tables

void Game_SetNetworkStage(T_NETWORK_STAGE stage, uint32_t seconds)
{
    // Seconds come in, while the timer and the event hold milliseconds: 30 becomes 30,000.
    EnterStage(stage, seconds * 1000);
    Game_SendNetEvent(NET_EVENT_RACE_STATE, {stage, seconds * 1000}, TO_ALL);
}

void TakeRaceState(int32_t, CNetObject* event)
{
    constexpr uint32_t longest = 255'000;       // milliseconds
    // The values are read in the order in which they were written. The stage is checked as a plain
    // number before it becomes the enum, and too long a time is cut, so that 300,000 becomes
    // 255,000.
    const uint32_t     stage = event->ReadU32(), milliseconds = event->ReadU32();
    if (event->Good() && stage <= NETWORK_FREE_RUN)
        EnterStage(static_cast<T_NETWORK_STAGE>(stage), std::min(milliseconds, longest));
}

void Game_SendPlayerTable(T_PLAYER_TABLE type, const T_RANK_TABLE& table, int32_t to)
{
    CNetObjectMTU event(NET_ANSWER_PLAYER_ENTRIES);
    event.WriteU32(type);
    event.WriteU32(MAX_RANKED);
    for (const auto& [value, player] : table.entries)
    {
        // Slots travel raised by one, which leaves 0 for an empty entry: slot 3 goes out as 4, and
        // TakePlayerTable takes the one off again.
        event.WriteU32(player ? static_cast<uint32_t>(player->netId) + 1 : 0);
        event.WriteU32(value);
    }
    Game_SendNetEvent(&event, to);
}

void TakePlayerTable(int32_t, CNetObject* event)
{
    const uint32_t type = event->ReadU32(), count = event->ReadU32();
    T_RANK_TABLE   table{};
    // The count comes from the network, so it is held to what a table can rank.
    for (uint32_t entry = 0; entry < std::min(count, MAX_RANKED); ++entry)
    {
        T_PLAYER*      player = PlayerInSlot(event->ReadU32() - 1);
        // Read for an empty entry too; otherwise its value would be taken for the slot of the next
        // one.
        const uint32_t value  = event->ReadU32();
        if (player)
            RankTableSet(&table, player, value);
    }
    if (event->ReadU32() != NetworkGame.run && type != TABLE_MEMBER_STATES)
        return;
    if (!event->Good())
        return;
    // The finish, out and qualifying tables are taken only in the stage they belong to, so one
    // that arrives late can't change the stage after it. Member states and points aren't tied to a
    // stage.
    if (type == TABLE_MEMBER_STATES)
        TakeMemberStates(table);
    else if (type == TABLE_POINTS)
        Order().points = table;
    else if (type == TABLE_FINISH && GameLink.stage == STAGE_RACE)
        TakeFinishTable(table);
    else if (type == TABLE_OUT && GameLink.stage == STAGE_RACE)
        Order().out = table;
    else if (type == TABLE_QUALIFYING && GameLink.stage == STAGE_QUALIFYING)
        TakeQualifyingTable(table);
}

// Brings a single machine up to date with a race under way. The end is told before the tables,
// because TakeFinishTable makes the host's table the result only where the race is already over.
void TellRaceSoFar(int32_t slot)
{
    constexpr uint32_t started = 5;     // the countdown's step
    if (!IsCountdownOn())
        Game_SendNetEvent(NET_EVENT_START_RACE, {started, 0}, slot);
    if (Game_IsRaceOver())
        Game_SendNetEvent(NET_EVENT_RACE_END, {0}, slot);
    Game_SendPlayerTable(TABLE_OUT, Order().out, slot);
    SendTables(slot);
    Game_SendNetEvent(NET_EVENT_RACE_STATE, {GameLink.networkStage, static_cast<uint32_t>(_GameBase.race.deadlineTimer)}, slot);
}

// --- What a member reports of his truck

void TakeLap(int32_t from, CNetObject* event)
{
    const uint32_t timeLeft = event->ReadU32();
    if (cCar* car = NetworkGame.members[from].player->car; car && timeLeft < ONE_DAY)
        car->race.mTimeLeft = static_cast<int32_t>(timeLeft);
}

void TakeCheckpoint(int32_t from, CNetObject* event)
{
    const uint32_t bit = event->ReadU32(), timeLeft = event->ReadU32();
    // Exactly one checkpoint can be reported at a time: a value of 4 passes, while 0 and 6, with
    // no bit and two bits set, are dropped.
    if (cCar* car = NetworkGame.members[from].player->car; car && timeLeft < ONE_DAY && std::has_single_bit(bit))
        AcceptCheckPoint(car, bit, timeLeft);
}

// As with a finish the others hear of it from the host's table, but for his own.
void TakeQualifyingTime(int32_t from, CNetObject* event)
{
    const uint32_t time = event->ReadU32();
    // In the member's seen state 0 stands for no report, so it can't be a lap time.
    if (GameLink.stage != STAGE_QUALIFYING || time == 0 || time >= ONE_DAY)
        return;
    // On the host the time has to wait until the way was seen. Elsewhere only the host's own time
    // is entered, and at once.
    if (GameLink.hostsRace)
        NoteReport(from, time);
    else if (from == HOST_SLOT)
        EnterQualifyingTime(NetworkGame.members[from].player, time);
}

// The others hear of it from the host's table.
void TakeFinish(int32_t from, CNetObject* event)
{
    const uint32_t time = event->ReadU32();
    if (IsRaceOpen() && time < ONE_DAY)
        NoteReport(from, time);
}

// Goes through all members and enters the reported times that may count by now. TakeSeenFinish
// gives 0 for those who have none yet, so calling it again changes nothing for them.
void EnterSeenFinishes()
{
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
    {
        // Asked afresh for each member, so that one whose race has closed during this very loop is
        // passed over.
        const uint32_t time = IsFinishOpen(member.player) ? TakeSeenFinish(&member.seen, member.player->car) : 0;
        if (time != 0 && GameLink.stage == STAGE_QUALIFYING)
        {
            EnterQualifyingTime(member.player, time);
            // The whole table goes out with each new time, and TakeQualifyingTable replaces what
            // the others had.
            Game_SendPlayerTable(TABLE_QUALIFYING, Order().bestValues);
        }
        else if (time != 0)
        {
            EnterFinish(member.player, time);
            CheckNetworkRace(false);
        }
    }
}

// The result is the number of a text.
void TakeRaceOver(int32_t from, CNetObject* event)
{
    T_PLAYER*      player  = NetworkGame.members[from].player;
    const uint32_t result  = event->ReadU32();
    const bool     isKnown = (result >= RACE_MESSAGE_DEADLY_GROUND && result <= RACE_MESSAGE_SUSPENSION) || result == RACE_MESSAGE_TIME_OUT;
    // Someone who has finished or dropped out already no longer races, so a second report doesn't
    // take him out again.
    if (!isKnown || !StillRaces(player) || !player->car)
        return;
    // The message also tells Game_EndRaceLocally later that this truck has dropped out.
    player->car->resultMessage = result;
    TakeCarOut(player->car);
    Game_PlayerOut(player);
    CheckNetworkRace(true);
}

// --- The end

void Game_CheckNetworkRaceReady(bool noDeadline)
{
    if (!IsRaceOpen())
        return;
    // Once nobody races any more, the race ends here and now; Game_NetworkRaceEnd sends the tables
    // itself.
    if (std::ranges::none_of(NetworkGame.members, StillRaces, &T_NETWORK_MEMBER::player))
        return Game_NetworkRaceEnd();
    SendTables(TO_ALL);
    const uint32_t deadline = _GameBase.system.config.finishDeadline;
    // The deadline starts only from NETWORK_RACING, so the second finisher doesn't set it back to
    // its full length. A configured value of 0 means that there is none.
    if (GameLink.networkStage == NETWORK_RACING && !noDeadline && deadline != 0)
        Game_SetNetworkStage(NETWORK_DEADLINE, deadline);
}

void Game_NetworkRaceEnd()
{
    // The end must reach the others before the finish table does: only then do they take that
    // table as the result instead of just adding finishers from it.
    Game_SendNetEvent(NET_EVENT_RACE_END, {0}, TO_ALL);
    Game_SyncNetworkPlayers();
    ReportToMasterBrowser();
    Game_SendPlayerTable(TABLE_OUT, Order().out);       // each machine saw the others drop out a little later than they did
    SendTables(TO_ALL);
    Game_SetNetworkStage(NETWORK_RACE_OVER, 0);
    Game_EndRaceLocally();
    LogResult();
}

void TakeRaceEnd(int32_t, CNetObject*)
{
    // An end that is announced twice counts once.
    if (!IsRaceOpen())
        return;
    Game_SyncNetworkPlayers();
    Game_EndRaceLocally();
}

void Game_EndRaceLocally()
{
    T_PLAYER* local = Game_LocalPlayer();
    // Only a driver who is still under way loses the wheel here; one who is through was dealt with
    // when he finished or dropped out.
    if (StillRaces(local))
        Game_SwitchCarToAutopilot(local, true);
    Order().isFinal = true;
    // Trucks without a result message drive on by themselves after the end. Those with one have
    // dropped out and are left as they are.
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player && car->resultMessage == RACE_MESSAGE_NONE)
            car->flags |= DYNOBJ_AUTOPILOT;
    if (Game_IsInRun(local))
        Game_ShowPlayerFinished(local);
    Game_StopRecording();
}

// A spectator never finishes, so the results are opened for him: the vote on the next race is there.
void ShowResultToWatcher()
{
    // The exchange stands last on purpose: the run is noted as shown only when all the other tests
    // let it through. While he is typing, the results therefore wait, and after that they open
    // once for each run.
    if (GameLink.stage != STAGE_RACE || !Game_IsRaceOver() || Game_IsTypingChat() || Game_IsInRun(Game_LocalPlayer()) ||
        std::exchange(NetworkGame.resultShown, NetworkGame.run) == NetworkGame.run)
        return;
    Game_SetPause(PAUSE_OFF);
    ShowResultsUnasked();
}
