// The start: four red lights, one a second, then all green. Call these with the control semaphore, or on the control task.
#pragma once

#include <cstdint>

struct T_COUNTDOWN;
struct T_Hook;

enum T_START_LIGHT : uint8_t
{
    LIGHT_OFF,
    LIGHT_RED,
    LIGHT_GREEN,
};

bool Game_CountdownApplies();
bool Game_ArmCountdown(T_COUNTDOWN* countdown);
void Game_RearmCountdown();                     // the race's, unless a saved replay brings its own
void Game_CancelCountdown(T_COUNTDOWN* countdown);
void Game_UpdateCountdownLights(T_COUNTDOWN* countdown);
void Game_InstallCountdownHook();
void Game_CountdownTick(T_Hook* hook);          // control task

// The host reached this step so many milliseconds ago: one that is behind runs the step before at once.
void Game_CatchUpCountdown(uint32_t step, uint32_t age);
