/*
 * Keeps the drivers' order in tables of MAX_RANKED entries, where the index in a sorted table is
 * the place, counted from 0. Finishes and wrecks are entered as they happen.
 * Game_SyncNetworkPlayers adds those still racing by their progress and derives places and points
 * from the result, while Game_GetRaceStandings does the same on copies and leaves the shared order
 * alone. All of it works on _GameBase.race.order. Players must stand without gaps at the front of
 * a table, since a walk stops at the first free entry.
 */
#include "game/race/race_order.h"

#include <algorithm>

#include "exec/exec_base.h"
#include "game/game_options.h"
#include "game/race/race_internal.h"

// --- Ranking tables

int32_t RankTableFind(const T_RANK_TABLE* table, const T_PLAYER* player)
{
    // Looking for a null player finds the first free entry, which is how RankTableSet gets room
    // for a new one.
    const T_RANK_ENTRY* entry = std::ranges::find(table->entries, player, &T_RANK_ENTRY::player);
    return entry == std::end(table->entries) ? -1 : static_cast<int32_t>(entry - table->entries);
}

int32_t RankTableSet(T_RANK_TABLE* table, T_PLAYER* player, uint32_t value)
{
    int32_t index = RankTableFind(table, player);
    // A known player is overwritten where he stands, so nobody is entered twice. In a full table a
    // new one is dropped and the index stays -1. Nothing is sorted here; that is left to the
    // caller.
    if (index < 0)
        index = RankTableFind(table, nullptr);
    if (index >= 0)
        table->entries[index] = {value, player};
    return index;
}

int32_t RankTableRemove(T_RANK_TABLE* table, const T_PLAYER* player)
{
    const int32_t index = RankTableFind(table, player);
    // Closes the gap: A, B, C without A becomes B, C. shift_left returns the end of what it moved,
    // which is the last entry, and that one is cleared. It holds for the last index as well, where
    // nothing moves.
    if (index >= 0)
        *std::shift_left(table->entries + index, std::end(table->entries), 1) = {};
    return index;
}

void RankTableSort(T_RANK_TABLE* table, bool descending)
{
    const auto comesBefore = [descending](const T_RANK_ENTRY& a, const T_RANK_ENTRY& b)
    {
        // Free entries go behind every player in either direction, and two free ones count as
        // equal, which keeps this a valid ordering.
        if (!a.player || !b.player)
            return a.player && !b.player;
        return descending ? a.value > b.value : a.value < b.value;
    };
    // Everything before the entry is already sorted. With 50, 70 and then 60 ascending,
    // upper_bound points at 70 and the rotation gives 50, 60, 70. An entry equal to earlier ones
    // lands behind them.
    for (T_RANK_ENTRY& entry : table->entries)      // by insertion: stable, and without memory of its own
        std::rotate(std::upper_bound(table->entries, &entry, entry, comesBefore), &entry, &entry + 1);
}

// Hands over each player with his index, which serves as his place. The function must not add to
// or remove from the table being walked.
template <class T_FUNCTION>
static void ForEachRanked(const T_RANK_TABLE& table, T_FUNCTION function)
{
    for (uint32_t index = 0; index < MAX_RANKED && table.entries[index].player; ++index)
        function(table.entries[index].player, index);
}

// --- Rows of players

static void Append(T_PLAYER_ROW* row, T_PLAYER* player)
{
    // A player already in the row, or one too many, is ignored without notice.
    if (row->count < MAX_RANKED && !Holds(*row, player))
        row->players[row->count++] = player;
}

static void Remove(T_PLAYER_ROW* row, const T_PLAYER* player)
{
    // The others keep their order of arrival. An absent player leaves the count as it was.
    row->count = static_cast<uint32_t>(std::remove(row->players, row->players + row->count, player) - row->players);
}

// --- Who is entered

static T_RACE_ORDER& Order()
{
    return _GameBase.race.order;
}

static bool IsRanked(const T_PLAYER* player)
{
    // A player without a car counts as ranked, which lets network members be entered before they
    // have one.
    return !player->car || IsRanked(player->car);
}

static bool StillRaces(const cCar* car)
{
    const T_PLAYER* player = car->player;
    // PLAYER_NOT_RACING takes a driver out of the running only in a network game; elsewhere the
    // flag is not looked at.
    return player && IsRanked(player) && car->resultMessage == RACE_MESSAGE_NONE && !Holds(Order().finishers, player) &&
           !(HasGameFlag(GAME_NETWORK) && player->flags & PLAYER_NOT_RACING);
}

void Game_InitRaceRanking()
{
    T_RACE_ORDER& order = Order();
    // Empties all tables, the row of finishers and isFinal in one assignment. Only the best times
    // survive, unless a qualifying is just starting, so a race can still use those of the
    // qualifying before it.
    order = {.bestValues = GameLink.stage == STAGE_QUALIFYING ? T_RANK_TABLE{} : order.bestValues};
    if (HasGameFlag(GAME_NETWORK))
    {
        // Network members start with the points of the races before, highest first. In other games
        // everybody starts from 0, so no sorting is needed there.
        RankTableSet(&order.points, Game_LocalPlayer(), Game_LocalPlayer()->totalPoints);
        for (T_PLAYER* player : _GameBase.players.network)
            RankTableSet(&order.points, player, player->totalPoints);
        RankTableSort(&order.points, true);
        return;
    }
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player && IsRanked(car->player))
            RankTableSet(&order.points, car->player, 0);
}

void Game_ForgetRacePlayer(const T_PLAYER* player)
{
    // One lock spans all removals, so no other holder of the semaphore can find the player in one
    // table after he has left another.
    const cSemaphoreLock lock(&_ExecBase.control);
    T_RACE_ORDER&        order = Order();
    for (T_RANK_TABLE* table : {&order.bestValues, &order.points, &order.finish, &order.out})
        RankTableRemove(table, player);
    Remove(&order.finishers, player);
}

// --- Times, places and points

void Game_RecordBestValue(T_PLAYER* player, uint32_t value)
{
    if (!IsRanked(player))
        return;
    T_RANK_TABLE* table = &Order().bestValues;
    const int32_t index = RankTableFind(table, player);
    // Keeps the better time: with 62000 stored, 61500 replaces it and 63000 doesn't. A value from
    // NO_TIME_MARKER on replaces anything, which takes a time back, and the sort then puts it
    // behind the real times.
    if (index < 0 || value < table->entries[index].value || value >= NO_TIME_MARKER)
        RankTableSet(table, player, value);
    RankTableSort(table, false);
}

void Game_SetPlayerPlace(T_PLAYER* player, uint32_t place)
{
    player->place = static_cast<uint8_t>(place);
    if (!IsRanked(player))
        return;
    player->eventPoints = Game_RacePoints(place);
    // Computed afresh from totalPoints, which stays untouched, so repeated calls don't pile up.
    // Outside a duel, a total of 120 and place 1 give 160; if he then drops to place 2, the entry
    // becomes 154.
    RankTableSet(&Order().points, player, player->totalPoints + player->eventPoints);
}

void Game_UpdateFinishPlaces()
{
    RankTableSort(&Order().finish, false);
    ForEachRanked(Order().finish, [](T_PLAYER* player, uint32_t place)
    {
        player->place = static_cast<uint8_t>(place);
        // The option counts places from 1, the tables from 0.
        if (player == Game_LocalPlayer())
            GameOptions.resultPlace = static_cast<int8_t>(place + 1);
    });
}

void Game_PlayerFinished(T_PLAYER* player, uint32_t place, uint32_t value)
{
    T_RACE_ORDER& order = Order();
    // Provisional in a race: Game_UpdateFinishPlaces below replaces it by the place his time
    // gives. In other stages, or for an unranked driver, it stands.
    player->place = static_cast<uint8_t>(place);
    if (player->car)
        player->car->flags |= DYNOBJ_AUTOPILOT;
    if (GameLink.stage != STAGE_RACE || !IsRanked(player))
        return;

    // Replaces a progress value that a rebuild may have entered for him, so that he is sorted by
    // his time from now on.
    RankTableSet(&order.finish, player, value);
    Append(&order.finishers, player);
    Game_UpdateFinishPlaces();
}

// Lower for a car that is further on, and above every race time.
static uint32_t ProgressValue(const cCar* car)
{
    constexpr uint32_t slowest = 0x7FFFFC17;
    constexpr double   behindTheGrid = 1000.0, farthest = 200000.0;     // metres
    constexpr double   stepsPerMetre = 10000.0;
    const double       distance = car->autopilot.mRaceTotLen + behindTheGrid;
    // At 500 metres the distance is 1500, which takes 15000000 off and gives 2132482647. The
    // offset keeps cars apart that stand up to 1000 metres behind zero. The cap of 200000 metres
    // takes off at most 2000000000, so the value can't wrap and stays at 147482647 or more.
    return slowest - static_cast<uint32_t>((distance > 0.0 ? std::min(distance, farthest) : 0.0) * stepsPerMetre);
}

void Game_PlayerOut(T_PLAYER* player)
{
    T_RACE_ORDER& order = Order();
    if (!player->car || !IsRanked(player))
        return;
    player->place = PLACE_OUT;
    RankTableRemove(&order.finish, player);
    // Only the first report is entered, so a wreck that rolls on doesn't gain or lose progress.
    if (!Holds(order.out, player))
        RankTableSet(&order.out, player, ProgressValue(player->car));
}

// --- The order as things stand

bool Game_IsRaceOverFor(const T_PLAYER* player)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    // The general end is asked first; the tables matter only while the race still runs for
    // somebody.
    return Game_IsRaceOver() || Holds(Order().finishers, player) || Holds(Order().out, player);
}

bool Game_IsRaceOver()
{
    return HasGameFlag(GAME_NETWORK) ? Order().isFinal : _GameBase.race.phase > PHASE_RUNNING;
}

// Returns how many still race.
static uint32_t EnterByProgress(T_RANK_TABLE* finish)
{
    uint32_t count = 0;
    // A final order stays as it is, and nobody counts as racing.
    if (Order().isFinal)
        return count;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
    {
        // A driver for whom the table has no room isn't counted. Finishers keep their times;
        // anybody else who no longer races loses his entry.
        if (StillRaces(car))
            count += RankTableSet(finish, car->player, ProgressValue(car)) >= 0;
        else if (car->player && !Holds(Order().finishers, car->player))
            RankTableRemove(finish, car->player);
    }
    ForEachRanked(Order().out, [finish](const T_PLAYER* player, uint32_t) { RankTableRemove(finish, player); });
    RankTableSort(finish, false);
    return count;
}

// Between equal points the present race decides.
static void SortPoints(T_RACE_ORDER* order)
{
    const auto place = [](const T_RANK_ENTRY& entry) { return entry.player ? entry.player->place : PLACE_OUT; };
    // Two stable sorts, the lesser key first: by place, then by points. Two drivers with 160
    // points at places 1 and 3 therefore stay in that order.
    std::stable_sort(std::begin(order->points.entries), std::end(order->points.entries),
                     [&](const T_RANK_ENTRY& a, const T_RANK_ENTRY& b) { return place(a) < place(b); });
    RankTableSort(&order->points, true);
}

uint32_t Game_SyncNetworkPlayers()
{
    T_RACE_ORDER&  order = Order();
    const uint32_t racing = EnterByProgress(&order.finish);
    // Everybody is first set to PLACE_OUT, which gives no points, and then those in the finish
    // table get their real place. Without this step a driver who has dropped out would keep the
    // points of his former place.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player)
            Game_SetPlayerPlace(car->player, PLACE_OUT);
    for (const cCar* car : CarsOf(GameLink.storeWorld))
        if (car->player && car->device.playerKind != PLAYER_COMPUTER)
            Game_SetPlayerPlace(car->player, PLACE_OUT);
    ForEachRanked(order.finish, Game_SetPlayerPlace);

    // Must follow the places, since they have just rewritten the points and also decide between
    // equal ones.
    SortPoints(&order);
    if (GameLink.mode != GAME_MODE_DUEL)        // which isn't decided by points
        ForEachRanked(order.points, [](T_PLAYER* player, uint32_t place) { player->seriesPlace = static_cast<uint8_t>(place); });
    return racing;
}

static T_STANDING StandingOf(T_PLAYER* player, T_STANDING_STATE state, uint32_t raceTime, uint32_t place)
{
    return {player, state, raceTime, player->car ? player->car->race.mLapBest : NO_LAP_TIME, Game_RacePoints(place), player->totalPoints};
}

std::vector<T_STANDING> Game_GetRaceStandings()
{
    const cSemaphoreLock    lock(&_ExecBase.control);
    // Copies, because rebuilding and sorting the shared tables for a mere display would change
    // them under the control task.
    T_RANK_TABLE            finish = Order().finish, out = Order().out;
    std::vector<T_STANDING> standings;
    EnterByProgress(&finish);
    for (const cCar* car : CarsOf(GameLink.raceWorld))      // computer drivers who are out stand in neither table
        if (car->player && IsRanked(car->player) && !Holds(finish, car->player) && !Holds(out, car->player))
            RankTableSet(&out, car->player, ProgressValue(car));
    RankTableSort(&out, false);
    ForEachRanked(finish, [&](T_PLAYER* player, uint32_t place)
    {
        // Running and finished drivers share the table, but only a finisher's value is a time. A
        // progress value must not be shown as one, hence the 0.
        const bool hasFinished = Holds(Order().finishers, player);
        standings.push_back(hasFinished ? StandingOf(player, STANDING_FINISHED, finish.entries[place].value, place)
                                        : StandingOf(player, Order().isFinal ? STANDING_ENDED : STANDING_RACING, 0, place));
    });
    ForEachRanked(out, [&](T_PLAYER* player, uint32_t) { standings.push_back(StandingOf(player, STANDING_OUT, 0, PLACE_OUT)); });
    return standings;
}
