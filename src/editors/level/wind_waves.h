// The rows for a water surface's wind and waves.
#pragma once

#include "editors/controls/row.h"

struct T_WATER;

T_EDITOR_ROWS WindWavesPage(T_WATER* water);        // without water they are disabled

int32_t BeaufortForce(int32_t kmh);
