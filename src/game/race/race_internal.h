// What the files of the race ask again and again.
#pragma once

#include <algorithm>

#include "game/game_base.h"
#include "vehicles/world_cars.h"

// An end time, in milliseconds, at which a venue shows the results.
constexpr uint32_t RESULTS_DUE = 3000;

// --- Local players
inline bool HasLocalPlayer(const cCar* car)
{
    return car->device.playerKind == PLAYER_LOCAL && car->player;
}

// The first of them for which the condition holds, or null.
template <class T_CONDITION> cCar* FindLocalCar(T_CONDITION condition)
{
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (HasLocalPlayer(car) && condition(car))
            return car;
    return nullptr;
}

// The computer drives a player's truck: that sets no records for him.
inline bool IsHandedOver(const cCar* car)
{
    return (car->flags & DYNOBJ_AUTOPILOT2) != 0;
}

// LOCAL_SLOTS for a player who is in none.
inline uint32_t SlotOf(const T_PLAYER* player)
{
    uint32_t slot = 0;
    while (slot < LOCAL_SLOTS && _GameBase.players.active[slot] != player)
        ++slot;
    return slot;
}

inline bool Holds(const T_PLAYER_ROW& row, const T_PLAYER* player)
{
    return std::ranges::find(row.All(), player) != row.All().end();
}

inline bool Holds(const T_RANK_TABLE& table, const T_PLAYER* player)
{
    return RankTableFind(&table, player) >= 0;
}

// --- A network race
inline const T_NETWORK_RACE* NetworkRace()
{
    return HasGameFlag(GAME_NETWORK) ? _GameBase.race.network : nullptr;
}

inline bool IsRaceHost()
{
    return HasGameFlag(GAME_NETWORK) && GameLink.hostsRace;
}
