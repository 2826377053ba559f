// The frame and what it carries: engine cover, fifth wheel, exhausts, tail, and the arches that the wheels turn in.
#pragma once

#include "cab.h"

void AddChassis(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
fvector GetExhaustMouth(const T_TRUCK& truck);         // of the left pipe

// The outer half of a tail lamp, which is red. It lies so far behind the truck.
T_MODEL_MESH MakeRedLens(const T_TRUCK& truck, float distance);

void AddWheelArches(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
