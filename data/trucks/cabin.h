// What is seen through a truck's windows, and from the driver's seat.
#pragma once

#include "body_mesh.h"
#include "description.h"
#include "materials.h"
#include "scene_writer.h"

constexpr fvector DRIVER_HEAD = {0.55f, -1.6f, 2.05f};

// The driver's body and head are objects of their own, which the game moves and hides.
void AddCabin(T_MODEL_SCENE* scene, cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials);
