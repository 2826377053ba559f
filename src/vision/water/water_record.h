// What the files about water share.
#pragma once

#include <cmath>

#include "vision/water/water.h"
#include "vuzivov/wave_spectrum.h"

struct t_object;
struct T_MATERIAL;

// The data of an ANIM_WATER.
struct T_WATER
{
    T_WAVE_SPECTRUM* waves;
    T_MATERIAL*      material;
    t_object*        grid;          // "WaterGrid": the fine one. Owned by the water object
    T_GRID_PARAMS    params;
    cWaterSurface*   surface;
    float            timeScale;
    double           time;          // of the waves, seconds
    double           animated;      // seconds that the animation set had run then
};

inline float SpeedOf(const fvector2& wind)
{
    return std::sqrt(wind.x * wind.x + wind.y * wind.y);
}
