// What the sources of the level share.
#pragma once

#include <vector>

#include "game/level/level.h"

class cCar;
struct t_sList;

// --- level_script.cpp
bool RewriteLevelSection(const char* section, void (*write)(t_sList* lines));
void FreeLevelWorld();

// --- level_run.cpp
void SetRaceSettings(T_RUN_STAGE stage);        // what _GameBase.race.setup means for a run, with the rules in GameLink
void BookRun();
void SaveRun();         // players and records, where the race makes any; a failure is shown on the pages

// --- level_windows.cpp
void OpenLevelWindows();
void CloseLevelWindows();

// --- game_vehicles.cpp
const char* GetPlayerCarName(const T_PLAYER* player);       // always one that the game has

// --- line_up.cpp
std::vector<T_PLAYER*> GetLocalPlayers();       // those of the slots that race
bool                   IsPlayerRacing(const T_PLAYER* player);      // and doesn't only watch
std::vector<T_PLAYER*> GetRacingPeople();       // local and network players
const char*            LoadLineUp();            // the trucks that aren't there yet; the name of one that is needed and failed, or null
void                   FreeLineUp();
void                   AssignStartPositions();

// --- starting_grid.cpp
void PutCarOnGrid(cCar* car);                   // at its player's start position, repaired, in the race world

// --- network_trucks.cpp
void SetUpNetworkCars(std::vector<T_PLAYER*>* late);        // late: the players who have a stand-in for now
void LoadLateCars(const std::vector<T_PLAYER*>& late);
