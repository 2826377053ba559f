// Animated water: a scene object whose surface follows the wave model.
#pragma once

#include <cstdint>

#include "exec/script.h"

struct t_object;
struct t_scene;
struct T_ANIM_KIND;
struct T_WATER;                 // wave model, material and grid of one surface

struct T_WATER_CONFIG
{
    uint32_t flags;             // 16: the waves run one way
    float    sizeX, sizeY;      // of the grid, metres
    float    directionalPower;
    float    waveSpeed;
    float    amplitude;
    float    choppiness;
    float    wind[2];           // metres a second
    int32_t  powerX, powerY;    // log2 of the vertices a side; equal
    uint32_t seed;
};

T_ANIM_KIND* NewWaterAnimation(t_scene* scene, const char* name, t_object* object, const T_WATER_CONFIG* config);

T_WATER* FindWaterSurface(const t_scene* scene);            // the first one, or null
void     SetWaterWindSpeed(T_WATER* water, float speed);            // km/h
void     SetWaterWindDirection(T_WATER* water, float direction);    // degrees
void     SetWaterTimeScale(T_WATER* water, float scale);
void     RebuildWaterBump(T_WATER* water);
void     ReadWaterSettings(T_WATER* water, t_Script* script);       // its section "Water"
void     WriteWaterSettings(const T_WATER* water, t_Script* script);
