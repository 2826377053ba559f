/*
 * Divides the box of a scene into equal cells and lists in each the solids and event zones whose
 * bounds reach it. InitBlockGrid works out the layout, AllocBlockGrid makes a copy with slots, and
 * one index calculation serves both the lookup by point and the walk over an object's cells.
 * FillSceneBlockGrid goes over the objects twice, first to count and then to store, and both
 * passes must meet the same objects in the same cells. The grid belongs to the scene, and a
 * command on the scene's root frees it along with the scene.
 */
#include "vision/collision/collision_blocks.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "vision/scene/scene.h"

// --- Cells

static constexpr int32_t MAX_BLOCKS = 1 << 24;
// Also small enough that a clamped float converts to int32_t without overflow.
static constexpr float   FARTHEST_BLOCK = 1 << 24;      // beyond it a coordinate only has to stay outside

static float FloorToCell(float value, float cell)
{
    // Rounds down for negative values too: -3 with cells of 10 gives -10, where a cast would give
    // 0.
    return std::floor(value / cell) * cell;
}

// A flat world has a layer of cells too.
static int32_t CountCells(float extent, float cell)
{
    // An extent of 25 with cells of 10 gives 3. The lower bound of 1 is for an extent of zero.
    return static_cast<int32_t>(std::clamp(std::ceil(extent / cell), 1.0f, FARTHEST_BLOCK));
}

void InitBlockGrid(T_BLOCK_GRID* grid, const fvector* min, const fvector* max, float cell)
{
    *grid = {};
    // The counts below are measured from this snapped origin and not from min, so the last cell
    // still reaches max. On an axis from 3 to 25 with cells of 10, the origin is 0 and there are 3
    // cells.
    grid->origin = {FloorToCell(min->x, cell), FloorToCell(min->y, cell), FloorToCell(min->z, cell)};
    grid->max = *max;
    grid->cell = cell;
    grid->halfCell = cell * 0.5f;
    grid->nx = CountCells(max->x - grid->origin.x, cell);
    grid->ny = CountCells(max->y - grid->origin.y, cell);
    grid->nz = CountCells(max->z - grid->origin.z, cell);
    // Three counts of up to 2^24 overflow 32 bits when multiplied, so the product is made in
    // double and capped. A capped total is above MAX_BLOCKS, and AllocBlockGrid refuses it.
    const double total = static_cast<double>(grid->nx) * grid->ny * grid->nz;
    grid->total = static_cast<int32_t>(std::min(total, static_cast<double>(INT32_MAX)));
}

// Takes the layout alone from its argument, whose cells pointer is replaced. The caller owns the
// copy and its slot array, which are two separate allocations.
T_BLOCK_GRID* AllocBlockGrid(const T_BLOCK_GRID* grid)
{
    void** cells = nullptr;
    if (grid->total <= MAX_BLOCKS)
        cells = static_cast<void**>(AllocMemC(static_cast<size_t>(grid->total) * sizeof(void*)));
    if (!cells)
    {
        ENGINE_FAULT("Could not allocate collision database : world is too big !");
        return nullptr;
    }
    auto* copy = AllocRecord<T_BLOCK_GRID>();
    *copy = *grid;
    copy->cells = cells;
    return copy;
}

static int32_t CellCoordinate(float way, float cell)
{
    // A NaN must be caught before the cast, which is undefined for it, and std::clamp would let it
    // through.
    const float cells = way / cell;
    return std::isnan(cells) ? -1 : static_cast<int32_t>(std::clamp(cells, -FARTHEST_BLOCK, FARTHEST_BLOCK));
}

void GetBlockCoords(const T_BLOCK_GRID* grid, const fvector* point, int32_t* ix, int32_t* iy, int32_t* iz)
{
    const fvector way = *point - grid->origin;
    *ix = CellCoordinate(way.x, grid->cell);
    *iy = CellCoordinate(way.y, grid->cell);
    *iz = CellCoordinate(way.z, grid->cell);
}

static int32_t IndexOf(const T_BLOCK_GRID* grid, int32_t ix, int32_t iy, int32_t iz)
{
    // X runs fastest, then y, then z. In a grid of 4 by 3 cells a layer, the cell (1, 2, 1) gets
    // (1 * 3 + 2) * 4 + 1 = 21. The sum is made in double because far coordinates would overflow
    // an int32_t.
    const double index = (static_cast<double>(iz) * grid->ny + iy) * grid->nx + ix;
    return static_cast<int32_t>(std::clamp(index, -1.0, static_cast<double>(INT32_MAX)));
}

int32_t GetBlockIndex(const T_BLOCK_GRID* grid, const fvector* point)
{
    int32_t ix, iy, iz;
    GetBlockCoords(grid, point, &ix, &iy, &iz);
    return IndexOf(grid, ix, iy, iz);
}

void** GetBlockSlot(const T_BLOCK_GRID* grid, const fvector* point)
{
    const int32_t index = GetBlockIndex(grid, point);
    // A slot that is found may itself hold null, for a cell without objects, so the caller has two
    // things to test.
    return index >= 0 && index < grid->total ? &grid->cells[index] : nullptr;
}

// --- Objects in cells

void GetObjectBlockRange(const T_BLOCK_GRID* grid, const t_object* object, T_BLOCK_RANGE* range)
{
    // The range starts inside out, low at the count and high at 0, so that the first corner can
    // pull in both ends.
    const int32_t counts[3] = {grid->nx, grid->ny, grid->nz};
    *range = {{grid->nx, grid->ny, grid->nz}, {0, 0, 0}};
    fvector corners[8];
    GetObjectBoxCorners(object, corners);
    for (const fvector& corner : corners)
    {
        int32_t place[3];
        GetBlockCoords(grid, &corner, &place[0], &place[1], &place[2]);
        for (int axis = 0; axis < 3; ++axis)
        {
            // The upper bound is the count and not the last cell. An object wholly beyond 10 cells
            // gets low = high = 10, and the loops of VisitObjectBlocks then skip it.
            range->low[axis] = std::clamp(std::min(range->low[axis], place[axis]), 0, counts[axis]);
            range->high[axis] = std::clamp(std::max(range->high[axis], place[axis]), 0, counts[axis]);
        }
    }
}

// Visits the whole box of cells around the object's corners, so a turned object can also be met in
// cells that it doesn't touch. The inclusive upper end is cut to the last cell here, because the
// range may go one beyond.
template <class T_VISIT>
static void VisitObjectBlocks(const T_BLOCK_GRID* grid, const t_object* object, T_VISIT visit)
{
    T_BLOCK_RANGE range;
    GetObjectBlockRange(grid, object, &range);
    for (int32_t ix = range.low[0]; ix <= std::min(range.high[0], grid->nx - 1); ++ix)
        for (int32_t iy = range.low[1]; iy <= std::min(range.high[1], grid->ny - 1); ++iy)
            for (int32_t iz = range.low[2]; iz <= std::min(range.high[2], grid->nz - 1); ++iz)
                visit(IndexOf(grid, ix, iy, iz));
}

void ApplyFuncToObjectBlocks(const T_BLOCK_GRID* grid, t_object* object, T_BLOCK_FUNCTION function)
{
    // The function gets the address of the slot, so it can replace what the cell points to.
    VisitObjectBlocks(grid, object, [&](int32_t index) { function(&grid->cells[index], object); });
}

void ApplyFuncToSceneBlocks(t_scene* scene, T_BLOCK_FUNCTION function)
{
    if (scene->blockGrid)
        for (t_object* object : NodesOf<t_object>(scene->root.subResources))
            ApplyFuncToObjectBlocks(scene->blockGrid, object, function);
}

// --- The scene's grid

static void ReleaseSceneGrid(t_object* root, uint32_t command)
{
    constexpr uint32_t aboutToBeFreed = 3;
    // The root is a member inside t_scene, so taking its offset from its address gives the scene.
    // Other commands are ignored.
    if (command == aboutToBeFreed)
        FreeSceneBlockGrid(reinterpret_cast<t_scene*>(reinterpret_cast<uint8_t*>(root) - offsetof(t_scene, root)));
}

T_BLOCK_GRID* GetSceneBlockGrid(t_scene* scene, float cell)
{
    // An existing grid is returned whatever cell size is asked for. To change the size, free the
    // grid first, as FillSceneBlockGrid does.
    if (scene->blockGrid)
        return scene->blockGrid;
    fvector centre, half;
    CalcSceneBoundingVolume(scene, &centre, &half);
    const fvector min = centre - half;
    const fvector max = centre + half;
    T_BLOCK_GRID grid;
    InitBlockGrid(&grid, &min, &max, cell);
    scene->blockGrid = AllocBlockGrid(&grid);
    // Ties the grid's life to the scene. FreeSceneBlockGrid takes the command off again.
    scene->root.command = ReleaseSceneGrid;
    return scene->blockGrid;
}

// What a cell lists of an object, if anything.
enum T_BLOCK_GROUP
{
    GROUP_NONE,
    GROUP_SOLIDS,
    GROUP_EVENTS,
};

static T_BLOCK_GROUP GroupOf(const t_object* object)
{
    // Objects marked Kill are gone once the level is loaded.
    if (!(object->objectFlags & OBJ_COLLISION) || object->objectFlags & OBJ_KILL)
        return GROUP_NONE;
    // Tested before the mesh type, so an event zone is listed even when its shape is a mesh.
    if (object->objectFlags & OBJ_EVENT)
        return GROUP_EVENTS;
    return object->collisionType == COLLISION_MESH ? GROUP_NONE : GROUP_SOLIDS;
}

namespace
{

struct T_BLOCK_COUNTS
{
    uint8_t solids;
    uint8_t events;
};

}

static constexpr uint8_t MAX_LISTED = 255;      // objects of a group in one cell

// Counting and storing both go through here, which is what makes the sizes from the first pass fit
// the second.
template <class T_VISIT>
static void VisitGroup(const t_scene* scene, T_BLOCK_GROUP group, T_VISIT visit)
{
    for (t_object* object : NodesOf<t_object>(scene->root.subResources))
        if (GroupOf(object) == group)
            VisitObjectBlocks(scene->blockGrid, object, [&](int32_t index) { visit(index, object); });
}

static void AllocBlocks(T_BLOCK_GRID* grid, const std::vector<T_BLOCK_COUNTS>& counts)
{
    for (int32_t i = 0; i < grid->total; ++i)
    {
        // At most 255 + 255 = 510, which a uint16_t holds.
        const uint16_t total = counts[i].solids + counts[i].events;
        if (total == 0)
            continue;
        // The header and its pointers share one allocation, so a single FreeMem releases both.
        // Only total is set here; solids and events have to start at zero, since the filling pass
        // counts them up.
        auto* block = static_cast<T_BLOCK*>(AllocMemC(sizeof(T_BLOCK) + total * sizeof(t_object*)));
        block->total = total;
        grid->cells[i] = block;
    }
}

void FillSceneBlockGrid(t_scene* scene, float cell)
{
    // Runs before the counting, because it also puts objects back into the scene's list, and those
    // must be sorted in again.
    FreeSceneBlockGrid(scene);
    T_BLOCK_GRID* grid = GetSceneBlockGrid(scene, cell);
    if (!grid)
        return;

    std::vector<T_BLOCK_COUNTS> counts(grid->total);
    // Adds 0 once the counter is full, so a crowded cell stays at 255 instead of wrapping to 0.
    const auto count = [](uint8_t* counter) { *counter += *counter < MAX_LISTED; };
    VisitGroup(scene, GROUP_SOLIDS, [&](int32_t index, t_object*) { count(&counts[index].solids); });
    VisitGroup(scene, GROUP_EVENTS, [&](int32_t index, t_object*) { count(&counts[index].events); });
    AllocBlocks(grid, counts);

    const auto add = [&](int32_t index, t_object* object, uint16_t T_BLOCK::*group)
    {
        auto* block = static_cast<T_BLOCK*>(grid->cells[index]);
        // The same limit as in the count, so no write goes past the allocated block. Objects of a
        // group beyond the 255th are left out of that cell.
        if (block->*group < MAX_LISTED)
        {
            block->Objects()[block->solids + block->events] = object;
            ++(block->*group);
        }
    };
    // Solids must all be in before the first event. With two solids and one event they take places
    // 0, 1 and 2, and Events() begins right behind the solids.
    VisitGroup(scene, GROUP_SOLIDS, [&](int32_t index, t_object* object) { add(index, object, &T_BLOCK::solids); });
    VisitGroup(scene, GROUP_EVENTS, [&](int32_t index, t_object* object) { add(index, object, &T_BLOCK::events); });
}

void FreeSceneBlockGrid(t_scene* scene)
{
    T_BLOCK_GRID* grid = scene->blockGrid;
    if (!grid)
        return;
    // The listed objects must still exist here, as each one is looked at. An object in several
    // cells goes back once: after AddTail it has a predecessor, and the next cell passes it by.
    for (int32_t i = 0; i < grid->total; ++i)
    {
        auto* block = static_cast<T_BLOCK*>(grid->cells[i]);
        if (!block)
            continue;
        // An object that was taken out of its list goes back, so that it is freed with the scene.
        for (t_object* object : std::span(block->Objects(), block->total))
            if (!object->pred)
                AddTail(&scene->root.subResources, object);
        FreeMem(block);
    }
    FreeMem(grid->cells);
    FreeMem(grid);
    // Lets the next GetSceneBlockGrid build a new grid.
    scene->blockGrid = nullptr;
    scene->root.command = nullptr;
}
