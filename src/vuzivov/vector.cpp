/*
 * Turns directions into angles and colours, and builds planes from three points or from a normal
 * and a point. MakeFPlane works out its normal and leaves d to MakeFPlaneFromNormal.
 */
#include "vuzivov/vector.h"

#include <algorithm>

#include "vuzivov/exact_math.h"

void CalcAnglesFromPos(const fvector* v, float* heading, float* elevation)
{
    const float distance = std::sqrt(v->x * v->x + v->y * v->y);
    *heading = ExactAtan2(v->y, v->x);
    *elevation = ExactAtan2(v->z, distance);
}

static uint32_t DirectionToByte(float component)
{
    // 0 becomes 127, as the cast cuts 127.5; the clamp keeps a component from spilling into its
    // neighbour's byte.
    return static_cast<uint32_t>(std::clamp((component + 1.0f) * 127.5f, 0.0f, 255.0f));
}

uint32_t FVectorToRGB(const fvector* unit)
{
    return DirectionToByte(unit->x) << 16 | DirectionToByte(unit->y) << 8 | DirectionToByte(unit->z);
}

void MakeFPlane(FPLANE* plane, const fvector* a, const fvector* b, const fvector* c)
{
    fvector normal = FCrossProduct(*b - *a, *c - *a);
    FVectorNormal(&normal, &normal);
    MakeFPlaneFromNormal(plane, &normal, a);
}

void MakeFPlaneFromNormal(FPLANE* plane, const fvector* normal, const fvector* point)
{
    *plane = {*normal, -FDotProduct(*normal, *point)};
}
