// The game's use of replays: the recording of the race that runs, saved replays, and the ghost of a time trial.
// All of it is called on the display task.
#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

#include "exec/core/text.h"
#include "exec/core/types.h"

class cCar;
struct t_Replay;
struct t_Window;
struct T_DYNAMICS_SCENE;
struct T_PLAYER;
struct T_SAVED_REPLAY;
struct T_SUSPENDED_RACE;
struct T_TEXTURE_BANK;

struct T_GHOST
{
    t_Replay* replay;           // null without a ghost, as the next two
    T_PLAYER* player;
    cCar*     car;
    uint32_t  object;           // of the replay, whose poses it follows
    uint32_t  startFrame;       // of the replay, in which it went
    uint32_t  raceTime;         // milliseconds: the time to beat
    bool      isOutdated;       // a better one was saved since; the next start loads it
};

struct T_GAME_REPLAY
{
    T_SUSPENDED_RACE* suspended;            // the race, while its replay plays
    T_SAVED_REPLAY*   saved;                // while the level was built for a file
    std::atomic<bool> mustLeave;            // that level; "Game Quit" does it

    T_GHOST           ghost;
    uint32_t          framesBeforePoses;    // the race's frame less the world's count of stored poses; under the pose lock

    t_Window*         controls;             // null while they are closed, as the next
    T_TEXTURE_BANK*   icons;
    bool              wasPaused;            // the race, when they were opened
    STRING            takenName;            // of the older replay that the player is asked about
};

// --- The world's replay
void      Game_ReplayHooks(T_DYNAMICS_SCENE* world);    // once, when the race world is made
void      Game_InitWorldReplay();       // at the end of every set-up and restart: sized for the world's objects, and recording
void      Game_FreeWorldReplay();       // when the level is freed, before its trucks; closes the controls and frees the ghost too
t_Replay* Game_GetWorldReplay();        // may be null

void Game_PlayWorldReplay();            // from its beginning; the race waits
void Game_EndWorldReplay();             // the race goes on where it was
bool Game_BeginReplayMode();            // at the start of a saved replay: no countdown of its own. False in other modes

// --- Saved replays
const char* Game_GetReplayFolder();                     // ends in "\"; good until the next call
std::string Game_GetReplayPath(const char* name);
std::vector<std::string> Game_ListSavedReplays();       // their names, the newest first
bool        Game_SaveReplayFile(const char* path);
bool        Game_LoadReplayFile(const char* path);      // one of this level and these trucks, in place of the present; plays it

// While no level is loaded: builds the replay's level and plays it. One that is chosen from the pages gets its controls, or a box
// when it fails; one of the attract loop is left at any key and at its end.
bool Game_PlaySavedReplay(const char* path, bool attract);

// --- The controls
t_Window* Game_OpenReplayControlsWindow();
void      Game_CloseReplayControls();
bool      Game_AreReplayControlsOpen();
void      Game_FitReplayControls();                             // to the game's window, once that has another size
T_RPOS    Game_AreaAboveReplayControls(const T_RPOS& area);     // what they leave of a view

// --- The ghost
void            Game_LoadGhost();       // when a level with ghosts has its trucks; a missing file is no ghost
const T_PLAYER* Game_GetGhost();        // with his name and his truck's picture; null without one
