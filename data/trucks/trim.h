// The small things on roof, doors and sides.
#pragma once

#include "cab.h"

void AddTrim(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
