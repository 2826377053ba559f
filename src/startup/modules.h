// The modules above the engine's base: starting and stopping all of them, and the steps that have a source of their own.
#pragma once

#include "exec/core/list.h"

struct T_INTUITION_INIT;

void InitModules();                                     // ends the process when there is no display
void KillModules();

// --- Steps
void ReadScreens(T_INTUITION_INIT* init);               // from the system script and the start-up options
void InitApplications();                                // registers the built-in ones, then the plug-ins
void RegisterPlugins();
void AddIntuitionHandlers(t_List* displayHandlers);
void AddControlHandlers(t_List* controlHandlers);
void StartMotionSeat();
