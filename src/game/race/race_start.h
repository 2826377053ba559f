// What every start sets anew. Display task.
#pragma once

struct t_device;

void Game_ClearRaceState();                 // before a level is built: empties the order
void Game_ResetRaceState();                 // at every start: clocks, order, countdown, record times
void Game_ResetViewportsForRace();
void Game_StartDemoRun();
void Game_ResetDeviceOutputs(t_device* device);
