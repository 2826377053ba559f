// The engine while it runs: the main thread with the control and the display task, or one thread that does all in turns.
#pragma once

#include <cstdint>

// Both run until RequestQuit.
void MultiTaskLoop();
void MonoTaskLoop();

uint32_t DisplayRefreshTask(void* parameter);
uint32_t ControlRefreshTask(void* parameter);

// Which processors the three threads keep to. 0: wherever the host puts them.
struct T_TASK_PROCESSORS
{
    uint64_t main;
    uint64_t control;
    uint64_t display;       // shares the main thread's when no third one is free
};
T_TASK_PROCESSORS ChooseTaskProcessors(uint64_t allowed, uint32_t processorCount);

// Starts of the control passes: exactly one period apart, whatever a pass takes, so that the game's clocks keep time.
struct T_PASS_GRID
{
    uint32_t next;          // microseconds; when the next pass is due
};

// Microseconds to wait until the next pass. A pass that is late by more than a period begins a new grid: lost passes
// are not made up for.
uint32_t GetPassDelay(T_PASS_GRID* grid, uint32_t now, uint32_t period);
