// What makes a cab's face: grille, lamps, bumper, wipers, mirrors.
#pragma once

#include "cab.h"

void AddFront(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
fvector GetMirrorPlace(const T_TRUCK& truck);       // of the left one
