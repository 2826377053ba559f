// The members of the session: a player for each slot, his truck, and whether he loads, races or watches.
#include <algorithm>
#include <utility>

#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "exec/core/log.h"
#include "game/online/online_internal.h"

namespace
{
// Keeps a record for each session slot in NetworkGame.members, tying a player to his truck and to
// two states that travel as bits: loading and watching. AddMember fills a slot, and on the host it
// also expects a load report from the newcomer. TakeReady counts such reports down, and
// SendMemberStates passes the states to the other machines, where TakeMemberStates stores them.
// Whoever leaves or gives up during a run goes through TakeOutOfRun. Players are made and deleted
// under the control semaphore, which FreeMember expects its caller to hold.
enum T_MEMBER_STATE_BITS : uint32_t
{
    MEMBER_LOADS   = 0x1,
    MEMBER_WATCHES = 0x2,
};

T_PLAYER* NewNetworkPlayer(int32_t slot, const T_MEMBER_DESCRIPTION& description)
{
    const T_CATEGORY* category = _GameBase.system.script.category;
    const std::string name     = CleanPeerText(description.name);
    T_PLAYER* player = Game_CreateNewPlayer(&_GameBase.players.network, name.empty() ? "?" : name.c_str(), category->id, 0);
    if (!player)
        return nullptr;
    player->netId         = slot;
    player->flags         = PLAYER_NOT_RACING;
    player->country       = description.country;
    player->previousPlace = PLACE_OUT;
    if (description.plate[0])
        CopyNetText(player->plate, CleanPeerText(description.plate));
    // A client that has just joined adds everyone who was there before him. Those stay
    // unannounced, because isIntroduced is set only by the first table of states.
    if (GameLink.hostsRace || NetworkGame.isIntroduced)
        Announce(Game_FormatText(TEXT_HAS_JOINED, player->name));
    if (Game_IsKnownCar(description.vehicle))
        Game_UpdatePlayerObjConfig(player, description.vehicle, description.skin);
    else
        Announce(Game_FormatText(TEXT_UNKNOWN_TRUCK, player->name, CleanPeerText(description.vehicle).c_str()));
    return player;
}

// One that somebody has left behind serves again.
void LoadTruck(T_PLAYER* player)
{
    cCar* car = Game_FindStoredCar(GetPlayerCarName(player));
    // A truck in the store is taken only if nobody drives it; two members with the same truck get
    // one each.
    if (!car || car->player)
        car = Game_LoadVehicle(GetPlayerCarName(player));
    if (!car)
        return;
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_AttachPlayerToCar(car, player, PLAYER_NETWORK, true);
}

// A result that he has driven stays his. After the race his truck stays, too: without it nobody could watch or save the replay.
void TakeOutOfRun(T_PLAYER* player)
{
    if (GameLink.stage == STAGE_RACE && Game_IsRaceOver())
        return;
    const cControlPause pause;
    // A finisher whose rivals still race gives back his truck, but he doesn't leave the race, so
    // his place among the finishers stands.
    if (GameLink.stage == STAGE_RACE && Holds(_GameBase.race.order.finishers, player))
    {
        Game_ReturnCarToWorld(player);
        Game_TurnViewsAwayFrom(player);
        return;
    }
    Game_PlayerLeavesRace(player);
    const cSemaphoreLock lock(&_ExecBase.control);
    CheckNetworkRace(true);
}
}

T_PLAYER* PlayerInSlot(uint32_t slot)
{
    return slot < SESSION_SLOTS ? NetworkGame.members[slot].player : nullptr;
}

uint32_t CountMembers()
{
    // isPresent decides and not the player: one who left during a run can leave his player in the
    // slot.
    return static_cast<uint32_t>(std::ranges::count(NetworkGame.members, true, &T_NETWORK_MEMBER::isPresent));
}

bool Game_IsInRun(const T_PLAYER* player)
{
    return player && GameLink.stage > STAGE_DEMONSTRATION && !(player->flags & PLAYER_NOT_RACING);
}

int32_t Game_MemberPing(int32_t slot)
{
    const float ping = UDPSession.CopyClient(slot).meanPing;
    return ping > 0 ? static_cast<int32_t>(ping) : -1;
}

std::string Game_NameWithRating(const T_PLAYER* player)
{
    const T_NETWORK_MEMBER* member = std::ranges::find(NetworkGame.members, player, &T_NETWORK_MEMBER::player);
    // A rating of 0 is an unknown one and leaves the bare name. With 1512 after a gain of 12, the
    // name is followed by 1512 (+12).
    if (member == std::end(NetworkGame.members) || member->rating == 0)
        return player->name;
    const std::string name = player->name + (" " + std::to_string(member->rating));
    return member->ratingChange == 0 ? name : name + FormatText(" (%+d)", member->ratingChange);
}

// The master browser answers the host after each race and now and then, and he passes it on. After a power cut there it knows some
// ratings only later: until then they are 0.
void TakeRatings(uint32_t sessionId, const std::vector<T_SESSION_INFO_ENTRY>& entries)
{
    if (!NetworkGame.isEntered || sessionId != UDPSession.GetSessionId())
        return;
    for (T_NETWORK_MEMBER& member : NetworkGame.members)
    {
        // Members are matched by name. A network player's name was cleaned when he was made, so
        // the entry's must be cleaned before they can be equal.
        const auto isHis = [&member](const T_SESSION_INFO_ENTRY& entry)
        { return member.player && entry.rating != 0 && CleanPeerText(entry.name) == member.player->name; };
        const auto known = std::ranges::find_if(entries, isHis);
        if (known == entries.end() || known->rating == member.rating)
            continue;
        // The first rating that becomes known is no change. From 1500 to 1488 the change is -12.
        if (member.rating != 0)
            member.ratingChange = static_cast<int32_t>(known->rating - member.rating);
        member.rating = known->rating;
        NoteChange();
    }
    if (GameLink.hostsRace)
        UDPSession.SendSessionInfo(sessionId, entries);
}

// --- Coming

// Only in the lobby, where it stalls nobody's race. The others are loaded in the background when their run begins.
void LoadMemberTrucks()
{
    if (!Game_IsLevelLoaded() || GameLink.stage != STAGE_PREVIEW)
        return;
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.isPresent && !member.player->car)
            LoadTruck(member.player);
    Game_RequestNetworkSkins();
}

void AddMember(int32_t slot, const T_MEMBER_DESCRIPTION& description)
{
    T_NETWORK_MEMBER& member = NetworkGame.members[slot];
    if (!NetworkGame.isEntered || member.isPresent)
        return;
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        // The slot may still hold the player of somebody who left during a run; he is deleted
        // before the new one is made. If that fails, isPresent stays false and ExpectLoad does
        // nothing.
        FreeMember(&member);
        T_PLAYER* player = NewNetworkPlayer(slot, description);
        member           = {.player = player, .isPresent = player != nullptr, .profileId = description.profileId,
                            .rating = description.rating};
    }
    LoadMemberTrucks();
    if (!GameLink.hostsRace)
        return;
    if (!WaitsForLoaders())     // whoever comes again and again doesn't prolong that
        _GameBase.race.loadingTimer = LOADING_TIME;
    ExpectLoad(slot);
    SendMemberStates();
}

void ExpectLoad(int32_t slot)
{
    T_NETWORK_MEMBER& member = NetworkGame.members[slot];
    if (!member.isPresent)
        return;
    // Counts loads and not just a state: after two quick changes of level it is 2, the first
    // report lowers it to 1, and the member still counts as loading until the second.
    ++member.loadsOpen;
    member.isLoading = true;
    UDPSession.SetClientLoading(slot, true);
}

bool IsBetweenRuns()
{
    return GameLink.stage == STAGE_PREVIEW || Game_IsRaceOver();
}

bool WaitsForLoaders()
{
    return IsBetweenRuns() && _GameBase.race.loadingTimer > 0 && UDPSession.AnyClientLoading();
}

// One more player is worth another wait, but nobody who comes again and again.
static void ProlongWaitForStart()
{
    const auto isReady = [](const T_NETWORK_MEMBER& member) { return member.isPresent && !member.isLoading; };
    const auto ready   = static_cast<uint32_t>(std::ranges::count_if(NetworkGame.members, isReady));
    // The exchange stores the new peak and yields the old one. With a peak of 3, one who leaves
    // and returns brings 2 and then 3, which restarts nothing; a fourth ready member sets the
    // timer back to the full delay.
    if (ready > std::exchange(NetworkGame.mostReady, std::max(ready, NetworkGame.mostReady)))
        _GameBase.race.startTimer = _GameBase.system.config.startDelay * 1000;
}

void TakeReady(int32_t from, CNetObject*)
{
    T_NETWORK_MEMBER& member = NetworkGame.members[from];
    // A report that nobody expects is dropped, so the counter can't fall below 0.
    if (member.loadsOpen == 0 || --member.loadsOpen > 0)
        return;
    member.isLoading = false;
    UDPSession.SetClientLoading(from, false);
    ProlongWaitForStart();
    SendMemberStates();
    TellNewcomer(from);
}

// --- What they do

void SendMemberStates()
{
    T_RANK_TABLE states{};
    for (const T_NETWORK_MEMBER& member : NetworkGame.members)
        if (member.isPresent)
            RankTableSet(&states, member.player, (member.isLoading ? +MEMBER_LOADS : 0) | (member.watches ? +MEMBER_WATCHES : 0));
    Game_SendPlayerTable(TABLE_MEMBER_STATES, states);
    NoteChange();
}

// The first that a joiner gets follows the list of the members.
void TakeMemberStates(const T_RANK_TABLE& states)
{
    NetworkGame.isIntroduced = true;
    for (const auto& [bits, player] : states.entries)
    {
        // The local player's watching was set at once by Game_SetWatching, and a table on its way
        // may be older.
        if (!player || player == Game_LocalPlayer())
            continue;
        NetworkGame.members[player->netId].isLoading = bits & MEMBER_LOADS;
        NetworkGame.members[player->netId].watches   = bits & MEMBER_WATCHES;
    }
}

void Game_SetWatching(bool watches)
{
    NetworkGame.members[NetworkGame.ownSlot].watches = watches;
    if (GameLink.hostsRace)
        SendMemberStates();
    else
        Game_SendNetEvent(NET_EVENT_SPECTATE, {watches}, HOST_SLOT);
}

void TakeSpectate(int32_t from, CNetObject* event)
{
    NetworkGame.members[from].watches = event->ReadU32() != 0;
    SendMemberStates();
}

// --- Going

static void GiveUp(T_PLAYER* player)
{
    Announce(Game_FormatText(TEXT_HAS_GIVEN_UP, player->name));
    TakeOutOfRun(player);
}

void Game_AbandonRace()
{
    if (!Game_IsInRun(Game_LocalPlayer()))
        return;
    // Each machine takes the player out for itself: here at once, elsewhere in TakeAbandon.
    Game_SendNetEvent(NET_EVENT_ABANDON, {}, TO_ALL);
    GiveUp(Game_LocalPlayer());
}

void TakeAbandon(int32_t from, CNetObject*)
{
    GiveUp(NetworkGame.members[from].player);
}

void RemoveMember(int32_t slot)
{
    T_NETWORK_MEMBER& member = NetworkGame.members[slot];
    // The own slot, and every slot once the connection is lost, is left to Game_LeaveSession.
    if (!member.isPresent || slot == NetworkGame.ownSlot || UDPSession.GetState() != e_active_connected)
        return;
    Announce(Game_FormatText(TEXT_HAS_LEFT, member.player->name));
    WithdrawPlayerVote(member.player);
    // Cleared before he is taken out of the run, so that CountMembers leaves him out by then. His
    // player stays in the slot until FreeMember clears it.
    member.isPresent = false;
    if (Game_IsInRun(member.player))
        return TakeOutOfRun(member.player);

    const cSemaphoreLock lock(&_ExecBase.control);
    // The list of those who are out still points to such a player, so he is kept.
    if (!Holds(_GameBase.race.order.out, member.player))
        FreeMember(&member);
}

// Deletes the member's player. The truck stays in the store.
void FreeMember(T_NETWORK_MEMBER* member)
{
    // The local player outlives the session; only his record is cleared.
    if (member->player && member->player != Game_LocalPlayer())
    {
        Game_DropPlayerNetworkSkin(member->player);
        Game_DeletePlayer(member->player);
    }
    *member = {};
    NoteChange();
}
