// From what a car reports to the game's results: the finish, and a car that is out.
#pragma once

#include <cstdint>

class cCar;
struct T_LAP_PASSAGE;
struct T_PLAYER;

// --- Control task
void Game_OnLapPassed(cCar* car, uint32_t tag, const T_LAP_PASSAGE* passage);
void Game_OnCarOut(T_PLAYER* player, uint32_t result);
void TakeDriverOut(T_PLAYER* player);               // anybody's truck has just been wrecked

// What follows when the race is over for a local player: the television cameras, and the race's end once nobody here races.
void Game_ShowPlayerFinished(T_PLAYER* player);

// --- Display task
void Game_ShowRaceEnd(T_PLAYER* player);            // music and the results page
void ShowResultsUnasked();                          // the driver may still be braking
