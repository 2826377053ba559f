// Pausing and resuming, and the page that is shown meanwhile. Display task.
#pragma once

#include <cstdint>

enum T_PAUSE_MODE : uint8_t
{
    PAUSE_TOGGLE,
    PAUSE_ON,
    PAUSE_OFF,
};

bool Game_SetPause(uint8_t mode);           // T_PAUSE_MODE; true after pausing. Nothing while no race runs
bool Game_IsPaused();
bool Game_IsRaceInFront();                  // not behind a pause, a page or a replay's controls
void Game_SingleStep();

void Game_TogglePauseMenu();                // pauses and opens the front end's page, or resumes
void Game_RequestPauseMenu();               // posts GAME_KEY_PAUSE, from any task: an open page has it first
void Game_ClosePauseMenu();
void ShowResultsPage();                     // the front end's page over a race, whichever is due
bool Game_TakeRaceKey(uint32_t key);        // of a race's window: those that pause, leave, chat and vote. False for any other

void HideGamePointer();
