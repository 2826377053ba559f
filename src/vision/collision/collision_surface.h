// The surface types of the game. Their codes are the rows and columns of the surface-pair table.
#pragma once

#include <cstdint>

#include "exec/script/script.h"

enum T_SURFACE_TYPE : uint32_t
{
    SURFACE_UNDEFINED,
    SURFACE_ASPHALT,
    SURFACE_BUMPER,
    SURFACE_MUD,
    SURFACE_SAND,
    SURFACE_GRAVEL,
    SURFACE_ROCK,
    SURFACE_PAINT,
    SURFACE_POOL,
    SURFACE_SNOW,
    SURFACE_ICE,
    SURFACE_GRASS,
    SURFACE_BUSH,
    SURFACE_METAL,
    SURFACE_BARRIER,
    SURFACE_WATER,
    SURFACE_RUBBER,
    SURFACE_GAME_OVER,
    SURFACE_WALL_RUBBER,
    SURFACE_TYPES,              // 19
};

extern const T_VAL2STRING SurfaceNames[];

const char* GetSurfaceTypeName(uint32_t type);
uint32_t    GetSurfaceTypeFromName(const char* name);       // SURFACE_UNDEFINED for an unknown name
