// From what a car reports to the game's results: the finish, a car that is out, and the way through a duel or a championship.
#pragma once

#include <cstdint>

class cCar;
struct T_LAP_PASSAGE;
struct T_PLAYER;

// --- Control task
void Game_OnLapPassed(cCar* car, uint32_t tag, const T_LAP_PASSAGE* passage);
void Game_OnCarOut(T_PLAYER* player, uint32_t result);

// What follows when the race is over for a local player: the television cameras, and the race's end once nobody here races.
void Game_ShowPlayerFinished(T_PLAYER* player);

// --- Display task
void Game_ShowRaceEnd(T_PLAYER* player);        // music and the results page

// --- The steps of a local player's result
bool Game_IsRaceCounted();                              // it makes statistics and records
void Game_ComputeSeriesPlace(T_PLAYER* player);
void Game_SetRewardNotices(T_PLAYER* player);
void Game_CountRaceStats(T_PLAYER* player);
void Game_AddRaceRecords(T_PLAYER* player);
void Game_AdjustPlayerRating(T_PLAYER* player);

// --- Series. Both steps count the race in its trophies and records, add the points to every driver's total, and take the control
// semaphore.
enum T_DUEL_PLACE : uint8_t
{
    DUEL_WON,
    DUEL_LOST,
    DUEL_TIE,
};

bool Game_IsSeriesFinished();           // with the present race
void Game_NextSeriesRound();            // back to round 0 after the last
void Game_NextChampionshipEvent();      // the index reaches the number of events after the last
