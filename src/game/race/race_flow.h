// Starting, pausing, restarting and leaving a race. All of it runs on the display task unless it says otherwise.
#pragma once

#include <cstdint>

struct t_device;
struct t_Handler;
struct t_Window;
struct T_COUNTDOWN;
struct T_Hook;

// --- The start
void Game_ClearRaceState();                 // before a level is built: empties the order
void Game_ResetRaceState();                 // at every start: clocks, order, countdown, record times
void Game_ResetViewportsForRace();
void Game_StartDemoRun(bool restart);
void Game_ResetDeviceOutputs(t_device* device);

enum T_START_LIGHT : uint8_t
{
    LIGHT_OFF,
    LIGHT_RED,
    LIGHT_GREEN,
};

bool Game_CountdownApplies();
bool Game_ArmCountdown(T_COUNTDOWN* countdown);
void Game_RearmCountdown();
void Game_CancelCountdown(T_COUNTDOWN* countdown);
void Game_UpdateCountdownLights(T_COUNTDOWN* countdown);
void Game_InstallCountdownHook();
void Game_CountdownTick(T_Hook* hook);      // control task

// The host reached this step so many milliseconds ago: one that is behind runs the step before at once.
void Game_CatchUpCountdown(uint32_t step, uint32_t age);

// --- Pause
enum T_PAUSE_MODE : uint8_t
{
    PAUSE_TOGGLE,
    PAUSE_ON,
    PAUSE_OFF,
};

bool Game_SetPause(uint8_t mode);           // T_PAUSE_MODE; true after pausing. Nothing while no race runs
bool Game_IsPaused();
void Game_TogglePauseMenu();                // pauses and opens the front end's page, or resumes
bool Game_TakeRaceKey(uint32_t key);        // of a race's window: those that pause, leave, chat and vote. False for any other
void Game_RequestPauseMenu();               // posts GAME_KEY_PAUSE, from any task: an open page has it first
void Game_SingleStep();
void Game_ClosePauseMenu();
void ShowGamePointer();
void HideGamePointer();

// --- Whatever builds the level anew or leaves it is written into _GameBase.race.pendingAction. Another task leaves it there,
// and "Game Quit" runs it.
enum T_PENDING_ACTION : uint8_t
{
    ACTION_NONE,
    ACTION_RELOAD,          // the level, into the preview
    ACTION_RESTART,
    ACTION_SET_UP,          // its objects for the present run stage
    ACTION_QUIT_RACE,       // after a question, when the player's options ask for one
};

void Game_RunPendingAction();
void Game_RunAction(T_PENDING_ACTION action);       // writes it and runs it
void Game_LeaveRace();                              // without the question
void Game_BeginRaceNow();
void Game_RequestRestart();
void Game_QuitHandler(t_Handler* handler);          // refresh function of "Game Quit"

// "Game Display" calls it in every pass of a race, before UpdateDynamics: it does what the control task has asked for (the race's
// end, the results of a car that is out) and moves the ghost.
void Game_ServeRaceRequests();

// Once a race, before its restart or end: stores the best laps, the ghost and the statistics. Nothing when the level is booked.
void Game_BookRaceEnd(t_Window* window);
