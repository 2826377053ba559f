// Geometry that is made, not modelled: boxes, sky domes and the grids of water.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_MATERIAL;

struct T_GRID_PARAMS
{
    float    tileSize;              // of a cell of the water's coarse mesh, metres
    float    spacing;               // of the vertices
    uint16_t vertices;              // a side; a power of two
};

struct T_DOME_PARAMS
{
    uint32_t slices;
    uint32_t rings;
    float    width, height;         // diameters
    float    fromLongitude, toLongitude;    // radians
    float    fromLatitude, toLatitude;
};

t_vt*     CreateBoxMesh(t_scene* scene, t_object* object, T_MATERIAL* material, const fvector* centre, const fvector* half);
t_vt*     BuildLODGrid(t_scene* scene, t_object* object, T_MATERIAL* material, const T_GRID_PARAMS* params, const float* heights,
                       bool dynamic);
t_object* CreateGridObject(t_object* parent, T_MATERIAL* material, const char* name, const T_GRID_PARAMS* params,
                           const float* heights, bool dynamic);
t_vt*     BuildDomeMesh(t_scene* scene, t_object* object, T_MATERIAL* material, const T_DOME_PARAMS* params);
t_object* CreateDomeObject(t_scene* scene, T_MATERIAL* material, const char* name, const T_DOME_PARAMS* params);

// --- Water: its fine grid is drawn in place of the coarse cells that are near
t_object* CreateWaterGrid(t_object* water, T_MATERIAL* material, const char* name, const T_GRID_PARAMS* params,
                          const float* heights, bool dynamic);
t_object* GetWaterGrid(const t_object* water);      // it hangs in no tree; null for an object that has none
void      DrawWaterGrid(t_vt* table);       // the draw routine of the water object's table
