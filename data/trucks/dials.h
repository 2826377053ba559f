// Round instruments: their faces, and needles that follow a value of the truck.
#pragma once

#include <string>

#include "model_mesh.h"
#include "painting.h"

struct T_DIAL
{
    int         highest;        // the last mark, in the units of its numbers
    int         markEvery;
    int         numberEvery;
    int         redFrom;
    const char* source;         // of the truck's values
    float       sourceShare;    // of that value's range, which the last mark stands for
};

constexpr T_DIAL REV_COUNTER = {26, 1, 5, 23, "RPM", 1};                        // hundreds
constexpr T_DIAL SPEEDOMETER = {180, 10, 30, 180, "SPEED", 180.0f / 999};

cPainting PaintDial(const T_DIAL& dial, const T_FCOLOUR& ground);               // clear around it

// The needle points up along z between these two distances from its axis, and is seen along y.
T_MODEL_MESH MakeNeedle(float from, float to, float halfWidth);
std::string  NeedleProperties(const T_DIAL& dial);
