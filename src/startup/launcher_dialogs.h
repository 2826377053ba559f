// What the launcher can do before the engine starts: configure it, and look for a newer version.
#pragma once

#include <cstdint>

// True when the user chose to launch the engine.
bool RunConfigDialog();
bool RunDevConfigDialog();

// True when the user went to get a newer version: the engine then doesn't start.
bool CheckVersionAtStart(uint32_t wordCount, char** words);
