// Animated water in the physics of its scene, for hulls to float on.
#pragma once

struct t_object;
struct t_scene;
struct T_WATER;

void MakeWaterObject(t_scene* scene, t_object* object, T_WATER* water);
