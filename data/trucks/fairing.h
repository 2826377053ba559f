// The painted panels between the cab and the tail, with the arches of the rear wheels.
#pragma once

#include "body_mesh.h"
#include "description.h"
#include "materials.h"

constexpr float BEHIND_WHEEL = 0.46f;           // height of their lower edge there

float FairingSideAt(float height);              // x of the outer side
float DeckHeightAt(const T_TRUCK& truck, float y);

void AddFairing(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
