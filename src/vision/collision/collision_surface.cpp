/*
 * Translates surface codes to names and back through one table that serves both directions.
 */
#include "vision/collision/collision_surface.h"

// The rows are not in the order of the codes, so a code is no index here: Rubber is the second row
// but has code 16.
const T_VAL2STRING SurfaceNames[] = {
    {SURFACE_UNDEFINED, "Undefined"},
    {SURFACE_RUBBER, "Rubber"},
    {SURFACE_METAL, "Metal"},
    {SURFACE_ASPHALT, "Asphalt"},
    {SURFACE_BUMPER, "Bumper"},
    {SURFACE_MUD, "Mud"},
    {SURFACE_SAND, "Sand"},
    {SURFACE_GRAVEL, "Gravel"},
    {SURFACE_ROCK, "Rock"},
    {SURFACE_PAINT, "Paint"},
    {SURFACE_POOL, "Pool"},
    {SURFACE_SNOW, "Snow"},
    {SURFACE_ICE, "Ice"},
    {SURFACE_GRASS, "Grass"},
    {SURFACE_BUSH, "Bush"},
    {SURFACE_BARRIER, "Barrier"},
    {SURFACE_WATER, "Water"},
    {SURFACE_GAME_OVER, "Game Over"},
    {SURFACE_WALL_RUBBER, "Wall Rubber"},
    {},
};

const char* GetSurfaceTypeName(uint32_t type)
{
    // Codes from 19 up skip the search.
    return type < SURFACE_TYPES ? FindV2SByCode(SurfaceNames, type) : "Unknown";
}

uint32_t GetSurfaceTypeFromName(const char* name)
{
    return FindV2SByString(SurfaceNames, name);
}
