// What follows the chunks in a replay or ghost file: who drove what, where, and by which rules.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "vehicles/game_link.h"
#include "vehicles/vehicle.h"

struct T_REPLAY_DRIVER
{
    std::string   name, car, skin;
    std::string   plate;                // empty in older files
    uint16_t      deviceLevel;
    T_PLAYER_KIND kind;
    uint8_t       startPosition;

    std::vector<uint8_t> snapshot;      // SNAPSHOT_SIZE bytes; empty: none
};

struct T_REPLAY_HEADER
{
    std::vector<T_REPLAY_DRIVER> drivers;       // in the order of the world, with its traffic
    uint32_t     categoryId;
    std::string  level;
    std::string  camera;                        // of the level, that the first view used; may be empty
    T_RACE_RULES rules;
    uint32_t     startFrame;                    // in which the cars went
    uint32_t     raceTime;                      // milliseconds that the local player took; 0 when he didn't finish
};

T_REPLAY_HEADER      Game_DescribeRace();       // the one that runs
std::vector<uint8_t> Game_BuildReplayPlayerData(const T_REPLAY_HEADER& header);

// Nothing for a block that is cut short or holds impossible values. Its names are still a stranger's.
std::optional<T_REPLAY_HEADER> Game_ReadReplayHeader(std::span<const uint8_t> blocks);
