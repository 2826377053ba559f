// What the game finds in a truck's scene besides the body: collision shapes, cameras, and where smoke comes from.
#pragma once

#include "description.h"
#include "scene_writer.h"

void AddVolumes(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material);
void AddCameras(T_MODEL_SCENE* scene, const T_TRUCK& truck);
void AddEmitters(T_MODEL_SCENE* scene, const T_TRUCK& truck);
void AddBrakeLights(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material);
void AddGroundShadow(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material);

T_MODEL_SCENE MakeWings();          // one scene for all trucks
