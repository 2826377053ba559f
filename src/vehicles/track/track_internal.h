// What the files of the tracks share.
#pragma once

#include <numbers>

#include "exec/script/script.h"
#include "vehicles/track/track.h"
#include "vuzivov/exact_math.h"

constexpr float LEAST_BEND = RAD_PER_DEGREE;       // a point with less curvature lies on a straight

inline constexpr T_VAL2STRING SECTION_TYPE_NAMES[] = {
    {SECTION_STRAIGHT, "STRAIGHT"}, {SECTION_TURN, "TURN"},   {SECTION_JUMP, "JUMP"}, {SECTION_LOOP, "LOOP"},
    {SECTION_SLOPE, "SLOPE"},       {SECTION_DUMMY, "DUMMY"}, {}};

inline fvector Level(const fvector& v)
{
    return {v.x, v.y, 0};
}

// Level, and as long as the level part of the direction.
inline fvector RightOf(const fvector& direction)
{
    return {direction.y, -direction.x, 0};
}

// Seen from above, between two unit directions; positive to the right.
inline float TurningAngle(const fvector& before, const fvector& after)
{
    return ExactAsin(FDotProduct(after, RightOf(before)));
}
