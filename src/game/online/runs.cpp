// Each run is the host's: he numbers it and says who starts where, and the others set the same up. The lobby is the exception:
// there every machine shows its own truck alone.
#include <algorithm>

#include "game/level/level_internal.h"
#include "game/online/online_internal.h"

namespace
{
bool IsLobby()
{
    return GameLink.stage <= STAGE_DEMONSTRATION;
}

void SetRacing(T_PLAYER* player, bool races)
{
    player->flags = races ? player->flags & ~PLAYER_NOT_RACING : player->flags | PLAYER_NOT_RACING;
}

// --- The host

void CloseRound()
{
    if (Game_IsRaceOver())
        Game_NextSeriesRound();
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.player && Game_IsSeriesAtStart())
            member.player->totalPoints = 0;
}

// When all would only watch, the host races.
void ChooseGrid()
{
    const auto wants  = [](const T_NETWORK_MEMBER& member) { return member.isPresent && !member.isLoading && !member.watches; };
    const bool nobody = std::ranges::none_of(NetworkGame.members, wants);
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.player)
            SetRacing(member.player, wants(member) || (nobody && member.player == Game_LocalPlayer()));
    AssignStartPositions();
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
        member.gridPosition = member.player && IsPlayerRacing(member.player) ? member.player->startPosition : NOT_ON_GRID;
}

// The race's tables name a driver by his slot, also after he has left: a latecomer in it would wipe his result out.
void KeepDriversSlots()
{
    for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
        UDPSession.KeepSlot(slot, Game_IsInRun(PlayerInSlot(static_cast<uint32_t>(slot))));
}

// One event names the whole grid, so that it arrives whole.
void SendStartPositions(int32_t to)
{
    CNetObjectMTU event(NET_EVENT_START_POS);
    event.WriteU32(CountMembers());
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.isPresent)
            for (const uint32_t field : {static_cast<uint32_t>(member.player->netId),
                                         uint32_t{Game_IsInRun(member.player) ? member.gridPosition : NOT_ON_GRID},
                                         member.player->totalPoints})
                event.WriteU32(field);
    Game_SendNetEvent(&event, to);
}

void SendRun(int32_t to)
{
    if (!IsLobby())
        SendStartPositions(to);
    if (_GameBase.race.series.rounds > 1)
        Game_SendNetEvent(NET_EVENT_NEXT_ROUND, {_GameBase.race.series.round}, to);
    Game_SendNetEvent(NET_ANSWER_UB_MODE, {HOST_SLOT, IsLobby() ? STAGE_PREVIEW : GameLink.stage}, to);
}

// --- Everybody

void TakePlaces()
{
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
    {
        if (!member.player)
            continue;
        SetRacing(member.player, IsLobby() ? member.player == Game_LocalPlayer() : member.gridPosition != NOT_ON_GRID);
        member.player->startPosition = IsLobby() ? 0 : member.gridPosition % MAX_RACERS;
    }

    // The players stand behind the computer's trucks, so there must be as many of those as at the host.
    uint32_t& computerDrivers = _GameBase.level.settings.computerDrivers;
    if (!IsLobby())
        computerDrivers = std::min(computerDrivers, MAX_RACERS - NetworkGame.placesGiven);
}
}

// The control task is stopped meanwhile.
void PrepareRun()
{
    if (GameLink.hostsRace)
        CloseRound();
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
    {
        member.ratingChange = 0;
        if (!member.isPresent)
            FreeMember(&member);
    }
    ResetVote();
    if (GameLink.hostsRace)
    {
        ++NetworkGame.run;
        ChooseGrid();
        KeepDriversSlots();
        SendRun(TO_ALL);
    }
    TakePlaces();
    ForgetCarStates();
}

void AnnounceStart()
{
    if (!GameLink.hostsRace || GameLink.stage != STAGE_RACE)
        return;
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_SetNetworkStage(NETWORK_STARTING, 0);
    Game_SetNetworkStage(NETWORK_RACING, 0);
}

void SetUpRun(T_RUN_STAGE stage)
{
    const cControlPause pause;
    LeaveOtherReports();
    Game_StopDynamics();
    SetPagesAside();
    Game_InitLevelObjects(stage, true);
    LoadMemberTrucks();
    NetworkGame.runShown = NetworkClock();
}

void TellNewcomer(int32_t slot)
{
    SendRun(slot);
    if (GameLink.stage == STAGE_RACE)
        TellRaceSoFar(slot);
    else if (GameLink.stage == STAGE_QUALIFYING)
        Game_SendPlayerTable(TABLE_QUALIFYING, _GameBase.race.order.bestValues, slot);
    TellVoteSoFar(slot);
}

// With "-SERVER" the first race needs no vote: it starts when the game is full, or a while after the last guest got ready.
void StartWhenAllAreThere()
{
    if (!Game_StartsByItself() || WaitsForLoaders())
        return;
    const bool isGuestReady = std::ranges::any_of(NetworkGame.members, [](const T_NETWORK_MEMBER& member)
    {
        return member.isPresent && !member.isLoading && member.player != Game_LocalPlayer();
    });
    if (CountMembers() >= NetworkGame.description.maxPlayers || (isGuestReady && _GameBase.race.startTimer <= 0))
        SetUpRun(STAGE_RACE);
}

bool Game_StartsByItself()
{
    return GameLink.hostsRace && _OnlineBase.isDirectStart && GameLink.stage == STAGE_PREVIEW && _GameBase.race.racesRun == 0;
}

// --- What the host says

void TakeStartPositions(int32_t, CNetObject* event)
{
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
        member.gridPosition = NOT_ON_GRID;
    NetworkGame.placesGiven = 0;
    for (uint32_t count = std::min<uint32_t>(event->ReadU32(), SESSION_SLOTS); count > 0; --count)
    {
        const uint32_t slot = event->ReadU32(), position = event->ReadU32(), points = event->ReadU32();
        if (!event->Good())
            return;
        if (position < MAX_RACERS)
            NetworkGame.placesGiven = std::max(NetworkGame.placesGiven, position + 1);
        if (!PlayerInSlot(slot))
            continue;
        NetworkGame.members[slot].gridPosition = position < MAX_RACERS ? static_cast<uint8_t>(position) : NOT_ON_GRID;
        PlayerInSlot(slot)->totalPoints        = points;
    }
}

void TakeNextRound(int32_t, CNetObject* event)
{
    T_SERIES& series = _GameBase.race.series;
    series.round     = static_cast<uint16_t>(std::min<uint32_t>(event->ReadU32(), series.rounds - 1));
}

// A newcomer may hear of one run twice.
void TakeRun(int32_t, CNetObject* event)
{
    event->ReadU32();       // the host's slot
    const uint32_t stage = event->ReadU32(), run = event->ReadU32();
    if (!event->Good() || stage > STAGE_RACE || stage == STAGE_DEMONSTRATION || run == NetworkGame.run)
        return;
    const cControlPause pause;
    NetworkGame.run = run;
    if (stage != STAGE_PREVIEW || GameLink.stage != STAGE_PREVIEW)
        SetUpRun(static_cast<T_RUN_STAGE>(stage));
}

// The guests count on by themselves, and go when the host does, however long the line between them is.
void TakeCountdown(int32_t from, CNetObject* event)
{
    Game_CatchUpCountdown(event->ReadU32(), static_cast<uint32_t>(UDPSession.CopyClient(from).pings.Least() / 2));
}
