// One control frame of the race, as the two tasks run it.
#pragma once

#include <cstdint>

struct T_TIMEUNIT;
struct t_Handler;

// It needs no window and waits for nothing: tests, the benchmark and the reference times call it in a plain loop.
void Game_RunControlFrame();

// A step of the physics with the countdown and the rules that follow it, and nothing else. The caller holds the control semaphore.
void Game_StepRace();

void Game_PreMainTick(t_Handler* task);
void Game_MainTick(t_Handler* task);

// Stopwatches on the race's clock, in milliseconds.
void     BeginRaceTimer(T_TIMEUNIT* timer);
uint32_t ReadRaceTimer(T_TIMEUNIT* timer);
