// What the game keeps from one run to the next, beside the players that are stored behind it.
#pragma once

#include <cstdint>

#include "vehicles/seat/motion_seat.h"

struct T_TOOL_SETUP;

enum T_CONFIG_FLAGS : uint32_t
{
    CONFIG_EXPORT_OPTIONS      = 0x3F,
    CONFIG_PROFILES_DOWNLOADED = 0x40,
    CONFIG_ANY_PORT            = 0x100,     // the network session chooses its port itself
};

constexpr uint32_t LOCAL_SLOTS = 4;         // players on one machine

struct T_GAME_CONFIG
{
    uint32_t flags;                         // T_CONFIG_FLAGS
    uint32_t randomSeed;
    float    soundVolume;                   // gains, 0 to 1, until a player's own take over
    float    musicVolume;
    float    engineVolume;
    int16_t  slotPlayers[LOCAL_SLOTS];      // positions in "Players"; an empty slot keeps that of the player who sat there last
    int16_t  dynamicsWindow[2];             // x and y at which "Dynamics" was closed
    T_MOTION_SETTINGS motion;

    // A hosted game
    uint16_t sessionPort;
    uint8_t  finishDeadline;                // seconds that the others have once the first has finished; 0: no limit
    uint8_t  startDelay;                    // seconds after the last member came until a server starts by itself
    uint8_t  voteMajority;                  // percent
    uint8_t  secondMajority;                // percent; only travels in the game's description
    uint32_t maxPlayers;
    char     gameName[64];
    char     gamePassword[32];              // empty: none. Never logged or shown
};

void Game_InitConfig(T_GAME_CONFIG* config, const T_MOTION_SETTINGS& motion);

// Writes the configuration and all players to the disk now. False when that failed; true also where nothing is to be saved.
bool Game_SaveGameConfig();
