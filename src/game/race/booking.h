// What is kept of a race. It can be stored at any time: a player's career always has what the run has brought him so far.
#pragma once

class cCar;
struct t_Window;
struct T_PLAYER;

void BeginCareersOfRun();
void Game_CountCareers();                   // with this run, until it is booked. Before a player is stored or sent
void NoteLap(cCar* car);                    // of a local player: his best is a record to be booked

// Before it is booked: the machine may be turned off in a pause, at the results, or at the cup. A series' trophies come with the cup.
void KeepRun();

// Before the race's restart or end: stores the best laps, the ghost and the statistics.
void Game_BookRaceEnd(t_Window* window);
