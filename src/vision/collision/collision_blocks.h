// A uniform grid of cubic cells over a box. The scene keeps one that lists, by cell, its simple collision objects and
// its event zones, so that a vehicle finds the zones around it with one index.
#pragma once

#include <cstdint>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;

struct T_BLOCK_GRID
{
    void**  cells;          // one slot a cell, null for an empty one
    fvector origin;         // lowest corner, on a multiple of the cell size
    fvector max;
    int32_t nx, ny, nz;
    int32_t total;
    float   cell;           // edge
    float   halfCell;
};

// What lies in a cell of the scene's grid. The objects follow in the same block, group by group.
struct T_BLOCK
{
    uint16_t total;
    uint16_t first;         // always 0
    uint16_t solids;        // collision objects that are no mesh and no event
    uint16_t events;

    t_object**       Objects() { return reinterpret_cast<t_object**>(this + 1); }
    t_object* const* Objects() const { return reinterpret_cast<t_object* const*>(this + 1); }
    t_object* const* Events() const { return Objects() + first + solids; }
};

void          InitBlockGrid(T_BLOCK_GRID* grid, const fvector* min, const fvector* max, float cell);
T_BLOCK_GRID* AllocBlockGrid(const T_BLOCK_GRID* grid);             // a copy with cells; null when the world is too big
void          GetBlockCoords(const T_BLOCK_GRID* grid, const fvector* point, int32_t* ix, int32_t* iy, int32_t* iz);
int32_t       GetBlockIndex(const T_BLOCK_GRID* grid, const fvector* point);    // may lie outside the grid
void**        GetBlockSlot(const T_BLOCK_GRID* grid, const fvector* point);     // null outside

struct T_BLOCK_RANGE
{
    int32_t low[3];
    int32_t high[3];        // inclusive; may lie one beyond the grid
};
void GetObjectBlockRange(const T_BLOCK_GRID* grid, const t_object* object, T_BLOCK_RANGE* range);

using T_BLOCK_FUNCTION = void (*)(void** slot, t_object* object);
void ApplyFuncToObjectBlocks(const T_BLOCK_GRID* grid, t_object* object, T_BLOCK_FUNCTION function);
void ApplyFuncToSceneBlocks(t_scene* scene, T_BLOCK_FUNCTION function);

// --- The scene's grid
T_BLOCK_GRID* GetSceneBlockGrid(t_scene* scene, float cell);        // made at the first call
void          FillSceneBlockGrid(t_scene* scene, float cell);       // sorts the scene's objects into a new one
void          FreeSceneBlockGrid(t_scene* scene);

// --- Event zones, T_EVENT_TEST each
bool BoxEventTest(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth);
bool PlaneEventTest(const FMATRIX* placement, const t_object* object, FMATRIX* contact, float* depth);
