// Wheels that turn about x, their outer side towards +x. The tread lies on a sphere: the game takes a wheel's radius from
// the sphere around it.
#pragma once

#include "materials.h"
#include "model_mesh.h"

enum class WHEEL { FRONT, REAR };       // front rims bulge, the rear ones are deep

constexpr float WHEEL_RADIUS = 0.48f;

struct T_WHEEL_DETAIL
{
    uint32_t sides = 32;
    float    shortest = 0;      // metres between two points of the profile
};

// The blur lies over the rim's holes; the game shows it when the wheel turns fast.
T_MODEL_MESH MakeWheel(WHEEL kind, const T_TRUCK_MATERIALS& materials, uint16_t blur, const T_WHEEL_DETAIL& detail = {});
