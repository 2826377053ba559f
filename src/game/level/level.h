// The level that is loaded. All of this runs on the display task.
//
//     Game_LaunchLevel        builds the race's level, then:
//     Game_InitLevelObjects   sets it up for a run; again for another stage
//     Game_RestartLevel       the same stage from its beginning
//     Game_CloseLevel         books the race and frees everything; closing the last of its windows does the same
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "game/level/level_script.h"
#include "game/system/game_config.h"
#include "intuition/input/mouse.h"
#include "vehicles/game_link.h"
#include "vehicles/vehicle.h"

struct T_PLAYER;
struct T_RACE_SETUP;
struct T_TRACK;
struct t_Window;

constexpr uint32_t MAX_RACERS  = 16;
constexpr uint32_t MAX_TRAFFIC = 16;

// What the race's mode means for its runs.
struct T_LEVEL_SETTINGS
{
    bool     countdown;
    bool     records;           // races make records and statistics, and count for the order tables
    bool     ghosts;
    bool     allAutopilot;      // nobody drives
    bool     demoRunning;
    bool     Level_timer;       // the play time is limited
    uint32_t initial_time;      // milliseconds of it
    uint32_t computerDrivers;
};

struct T_GAME_LEVEL
{
    STRING                     name;                    // empty while none is loaded
    t_scene*                   scene;                   // null then; its physics is GameLink.raceWorld
    T_LEVEL_SETTINGS           settings;
    T_LEVEL_WORLD              world;
    T_TABLE_OF<T_LEVEL_CAMERA> cameras;
    T_TABLE_OF<T_REVERB_ZONE>  reverbZones;
    t_List                     startMarkers;            // name nodes; their data is the t_object
    T_TABLE_OF<T_TRACK>        tracks;                  // the driving lines
    T_LIST_OF<T_PLAYER>        traffic;                 // who drive the traffic
    t_Window*                  windows[LOCAL_SLOTS];    // of the local players' views
    uint32_t                   openWindows;
    t_Handler*                 layoutHandler;           // keeps them over the game window

    // These outlive a level
    t_List           skinSets;              // "VehicleSkins"
    T_TIMEUNIT       attractWatch;          // since the last input
    uint32_t         attractIndex;
    T_POINT          attractPointer;        // where it was then
    STRING           attractFile;           // for the race that attracts now; empty while none does
};

// The race becomes _GameBase.race.setup. A championship goes on with its next event. False when something is missing or damaged:
// nothing stays loaded, and the player has been told over the home page.
bool Game_LaunchLevel(const T_RACE_SETUP& race, T_RUN_STAGE stage, bool openMenu);

void Game_InitLevelObjects(T_RUN_STAGE stage, bool openMenu);
void Game_RestartLevel();
void Game_SettleWorld(uint32_t steps);      // silent steps that let placed trucks come to rest; leaves the world stopped
void Game_CloseLevel(bool goHome);          // nothing without a level

bool Game_IsLevelLoaded();

// A restart that books nothing, by rules that may be others than the race's: for the runs that tune the computer drivers.
void Game_RestartByRules(const T_RACE_RULES& rules);
