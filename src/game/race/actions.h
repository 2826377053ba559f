// Whatever builds the level anew or leaves it, and what "Game Quit" and "Game Display" do for the control task. Display task.
#pragma once

#include <cstdint>

class cCar;
struct T_PLAYER;
struct t_Handler;

// Written into _GameBase.race.pendingAction. Another task leaves it there, and "Game Quit" runs it.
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

// --- A player who leaves a network race
void  Game_PlayerLeavesRace(T_PLAYER* player);
void  Game_ReturnCarToWorld(T_PLAYER* player);              // into the store, and silent
cCar* Game_CarToWatch();                                    // another person's while there is one, else the first; or null
void  Game_TurnViewsAwayFrom(const T_PLAYER* player);       // to that one

// --- The handlers
void Game_QuitHandler(t_Handler* handler);          // refresh function of "Game Quit"

// "Game Display" calls it in every pass of a race, before UpdateDynamics: it does what the control task has asked for (the race's
// end, the results of a car that is out) and moves the ghost.
void Game_ServeRaceRequests();
