// Starting the whole engine and taking it down again. The order of the steps is fixed: later modules rely on the
// earlier ones, and the way down is the way up in reverse.
#pragma once

#include <cstdint>

#include "exec/exec_base.h"

extern T_EXEC_INIT StartOptions;        // as the command line has left them

// Runs until RequestQuit. False: the engine's base did not start, and nothing is left of it.
bool RunEngine(uint32_t wordCount, char** words);

// --- The engine's base, first up and last down; the other modules are in modules.h
bool InitCore(uint32_t wordCount, char** words);
void KillCore();

void CopyLauncherSettings(T_EXEC_INIT* options);
