// The drivers who take part in the level's races, and the order in which the people among them start.
#include <algorithm>
#include <tuple>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "game/players/computer_players.h"
#include "vehicles/world_cars.h"

namespace
{
constexpr int32_t FIRST_TRAFFIC_ID = 1000;      // behind those of all computer drivers

// A player who already has a car counts as loaded, and his kind is not set again. False means that
// the vehicle couldn't be loaded.
bool LoadCarFor(T_PLAYER* player, T_PLAYER_KIND kind)
{
    if (player->car)
        return true;
    cCar* car = Game_LoadVehicle(GetPlayerCarName(player));
    if (car)
        Game_AttachPlayerToCar(car, player, kind, false);
    return car != nullptr;
}

// One whose truck is missing leaves his place to the next.
void LoadComputerDrivers()
{
    std::vector<T_PLAYER*> drivers;
    for (T_PLAYER* player : _GameBase.players.computer)
        if (player->categoryId == _GameBase.system.script.category->id)
            drivers.push_back(player);
    uint32_t wanted = _GameBase.level.settings.computerDrivers;

    // In a network race all machines must show the same trucks, and each has other local players.
    if (!HasGameFlag(GAME_NETWORK) && std::ranges::all_of(drivers, [](const T_PLAYER* driver) { return !driver->car; }))
        Game_KeepPaintsApart(GetLocalPlayers(), std::span(drivers).first(std::min<size_t>(wanted, drivers.size())));
    // Only a driver with a car uses up a place. If 3 are wanted and the second truck is missing,
    // the first, third and fourth drive; when the list runs out there are simply fewer.
    for (T_PLAYER* driver : drivers)
        if (wanted > 0 && LoadCarFor(driver, PLAYER_COMPUTER))
            --wanted;
}

void LoadTraffic()
{
    const T_CATEGORY* category = _GameBase.system.script.category;
    const uint32_t    kinds    = CountListEntries(&category->traffic);
    t_List*           drivers  = &_GameBase.level.traffic;
    // Starts behind the drivers already in the list, so another call adds only what is lacking.
    // The kinds take turns: with 3 kinds and 5 drivers they are 0, 1, 2, 0, 1. Without kinds the
    // loop never starts, which also keeps the remainder from dividing by 0.
    for (uint32_t i = CountListEntries(drivers); kinds > 0 && i < category->trafficCount; ++i)
    {
        T_PLAYER* driver = Game_CreateNewPlayer(drivers, "Traffic", category->id, 0);
        if (!driver)
            return;
        driver->netId = FIRST_TRAFFIC_ID + static_cast<int32_t>(i);
        Game_UpdatePlayerObjConfig(driver, StepListEntries(&category->traffic, i % kinds)->name, nullptr);
        // A driver whose vehicle can't be loaded stays in the list without a car, so driver->car
        // may only be used after this test.
        if (LoadCarFor(driver, PLAYER_COMPUTER))
            driver->car->autopilot.mMode = AUTOPILOT_TRAFFIC;
    }
}

// The lower, the further ahead. Every machine of a network race comes to the same order.
auto StartRank(const T_PLAYER* player)
{
    const T_GAME_RACE& race      = _GameBase.race;
    const auto         qualified = static_cast<uint32_t>(RankTableFind(&race.order.bestValues, player));       // none is the largest
    // The tuple is compared from left to right: the previous place decides only between equals in
    // qualifying, and the network id only after that. Outside a network race full equals stay
    // tied.
    return std::tuple(qualified, Game_IsSeriesAtStart() ? 0 : player->previousPlace, HasGameFlag(GAME_NETWORK) ? player->netId : 0);
}
}

std::vector<T_PLAYER*> GetLocalPlayers()
{
    std::vector<T_PLAYER*> players;
    for (uint32_t slot = 0; slot < std::min(_GameBase.players.activeCount, LOCAL_SLOTS); ++slot)
        if (T_PLAYER* player = _GameBase.players.active[slot])
            players.push_back(player);
    return players;
}

// A vote outweighs the mark for not racing.
bool IsPlayerRacing(const T_PLAYER* player)
{
    return !(player->flags & PLAYER_NOT_RACING) || player->flags & PLAYER_VOTED;
}

std::vector<T_PLAYER*> GetRacingPeople()
{
    std::vector<T_PLAYER*> people = GetLocalPlayers();
    for (T_PLAYER* player : _GameBase.players.network)
        people.push_back(player);
    std::erase_if(people, [](const T_PLAYER* player) { return !IsPlayerRacing(player); });
    return people;
}

// Null means success; otherwise it is the car name of the first player whose vehicle failed, and
// the cars loaded until then stay. A line-up prepared in the setup replaces everybody else,
// computer drivers and traffic included. Missing trucks of those two don't make the loading fail.
const char* LoadLineUp()
{
    for (const T_LINE_UP_ENTRY& entry : _GameBase.race.setup.lineUp)
        if (!LoadCarFor(entry.player, entry.kind))
            return GetPlayerCarName(entry.player);
    if (!_GameBase.race.setup.lineUp.empty())
        return nullptr;

    Game_PollPlayerDevices();
    for (T_PLAYER* player : GetLocalPlayers())
        if (!LoadCarFor(player, PLAYER_LOCAL))
            return GetPlayerCarName(player);
    LoadComputerDrivers();
    LoadTraffic();
    return nullptr;
}

void FreeLineUp()
{
    for (const T_DYNAMICS_SCENE* world : {GameLink.raceWorld, GameLink.storeWorld})
        for (cCar* car : CarsOf(world))
            delete car;

    // A computer driver whose car was lent out still points at it.
    T_GAME_PLAYERS& players = _GameBase.players;
    // LoadCarFor takes any car pointer for a loaded car, so one left behind here would keep the
    // next level from loading that player's truck.
    for (const t_List* list : {&players.local, &players.computer, &players.network, &players.networkComputer})
        for (T_PLAYER* player : NodesOf<T_PLAYER>(*list))
            player->car = nullptr;
    Game_GiveOwnPaintsBack();
    for (T_PLAYER* driver : _GameBase.level.traffic)
        Game_DeletePlayer(driver);
    // A line-up left here would make the next LoadLineUp use it instead of the local players.
    _GameBase.race.setup.lineUp.clear();
}

void AssignStartPositions()
{
    if (!_GameBase.race.setup.lineUp.empty())
        return;
    std::vector<T_PLAYER*> people = GetRacingPeople();
    // Must be stable: those who tie keep the order of GetRacingPeople, local players by slot and
    // then the network's. Position 0 goes to the lowest rank, and people who aren't racing keep
    // their former position.
    std::ranges::stable_sort(people, {}, StartRank);
    for (uint8_t position = 0; position < people.size(); ++position)
        people[position]->startPosition = position;
}
