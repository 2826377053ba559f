// The files of tool setups, for the sources of the application system.
#pragma once

#include "intuition/application/tool_setup.h"

constexpr uint32_t    TOOL_SETUP_TAG       = 0x5B53435D;
constexpr const char* TOOL_SETUP_EXTENSION = ".icfg";

T_TOOL_SETUP* ReadToolSetupFile(const char* path, uint32_t openMode);      // null for a file that isn't one
bool          SaveToolSetup(const T_TOOL_SETUP* setup, const char* path);  // the block, and the windows as they are now

t_Window* FindSetupWindow(const T_TOOL_SETUP* setup, uint32_t id);         // null when it isn't open
