// What a car knows of its player. The game's player record holds this; to the vehicles the rest is unknown.
#pragma once

#include <cstdint>

#include "vehicles/game_link.h"

struct T_DRIVING_HELPS
{
    uint8_t gearbox;        // these two for SetDrivetrainFlags
    uint8_t clutch;
    uint8_t abs;            // levels, 0 off
    uint8_t asr;
    uint8_t esp;
    uint8_t asc;
};

struct T_DRIVER
{
    cCar*           car;                // while a level runs, else null; a car that is freed clears it
    T_DRIVING_HELPS helps;
    uint8_t         place;              // in the race, from 0
    uint8_t         startPosition;      // on the grid, from 0
    int32_t         netId;              // its slot in a session; -1 without one
};

// Null for no player, and without a game.
inline T_DRIVER* DriverOf(T_PLAYER* player)
{
    return player && GameLink.driverOf ? GameLink.driverOf(player) : nullptr;
}
