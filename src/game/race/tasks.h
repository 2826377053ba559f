// The game's two tasks in the list of control handlers. "pre main game" only runs hooks; "main game" steps the physics, runs its
// hooks and keeps the race's clocks and rules.
#pragma once

#include "exec/core/handler.h"

struct T_Hook : t_Node
{
    void (*callback)(T_Hook* hook);
    void* userData;
};

struct T_GAME_TASK : t_Handler
{
    T_LIST_OF<T_Hook> hooks;    // the highest priority first
};

// Also the race's calls in GameLink. Both take the control semaphore.
T_GAME_TASK* Game_CreateTasks();
void         Game_DeleteTasks();

// These take the control semaphore. The name isn't copied. A hook goes with its task unless it was removed before.
T_Hook* Game_NewBaseHook(const char* name, void (*callback)(T_Hook*), int16_t priority, void* userData = nullptr);
T_Hook* Game_NewPreMainHook(const char* name, void (*callback)(T_Hook*), int16_t priority, void* userData = nullptr);
void    Game_RemoveHook(T_Hook* hook);      // null is no hook

void RunHooks(const T_GAME_TASK* task);
void Game_StopDynamics();
bool Game_AllCarsOnAutopilot();
