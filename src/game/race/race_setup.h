// What is to be driven, as one value. The pages make it of a player's choices; the command line, a host's description and a replay make
// their own. Game_LaunchLevel takes it, so nobody's rules get into a player's record: after each race he finds his own choices.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "vehicles/game_link.h"
#include "vehicles/vehicle.h"

struct T_PLAYER;

struct T_LINE_UP_ENTRY
{
    T_PLAYER*     player;
    T_PLAYER_KIND kind;
};

constexpr uint32_t MOST_LAPS = 99;

struct T_RACE_SETUP
{
    uint32_t    categoryId = 0;
    T_GAME_MODE mode = GAME_MODE_FREE_DRIVE;
    std::string event;                  // a level; for a championship its name
    uint32_t    laps = 1;
    uint32_t    rounds = 1;             // of a network race
    uint32_t    difficulty = 50;        // percent
    bool        driversWait = false;    // the computer drivers, for a player who falls behind
    uint32_t    computerDrivers = 0;
    uint32_t    extras = 0;             // T_PLAYER_EXTRAS

    // --- Of a replay: exactly these drivers, in this order in the world and each at his start position, and the rules of their race.
    // Any other race finds its drivers in the players' lists.
    std::vector<T_LINE_UP_ENTRY> lineUp;
    T_RACE_RULES                 recorded{};
};

// The local player's choices for such a race. A mode that the category lacks gives way to its first, and so does the event.
T_RACE_SETUP Game_ChosenRace(uint32_t categoryId, uint32_t mode);
T_RACE_SETUP Game_ChosenRace();

// What a step of the race reads, for a run of this stage.
T_RACE_RULES Game_RulesOf(const T_RACE_SETUP& race, T_RUN_STAGE stage);
uint32_t     Game_OpponentsOf(const T_RACE_SETUP& race);

constexpr bool HasDamage(T_GAME_MODE mode) { return mode != GAME_MODE_FREE_DRIVE && mode != GAME_MODE_ARCADE; }

// As the command line and a launch manager number them: 0 easy, 1 normal, 2 hard, 3 hard and the computer drivers wait.
void Game_SetDifficultyLevel(T_RACE_SETUP* race, uint32_t level);
