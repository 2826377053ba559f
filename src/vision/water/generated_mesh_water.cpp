// The surface of animated water: coarse cells far away, a fine grid in place of those that are near.
#include <algorithm>
#include <bit>
#include <cmath>

#include "exec/memory/memory.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/texture/card_texture.h"
#include "vision/mesh/generated_mesh.h"
#include "vision/render/vertex_handler.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vision/water/water.h"
#include "vuzivov/matrix.h"

namespace
{
// Draws water by choosing a level of detail for each cell of a coarse mesh at every drawing.
// CreateWaterGrid makes one fine grid and hangs it, with a table of levels, on the water object.
// DrawWaterGrid fills that table, then FillCoarseFaces gathers the faces of far cells into the
// coarse index buffer and DrawGridCells repeats the fine grid at the nearer ones. GetWaterGrid
// lets other code reach the grid, which is in no object tree.
constexpr uint16_t CELL_HIDDEN = 1000;
constexpr uint16_t FIRST_COARSE_LEVEL = 3;      // from here on the cell's own two faces are drawn
constexpr uint16_t GRID_LEVELS = 4;             // at most so many levels of the grid are used
constexpr int16_t  COARSE_BIAS = 2;             // of the level of detail: no grid at all
constexpr uint32_t TRIANGLES = 4;

// Overwritten by each drawing, so the levels hold for the view drawn last.
struct T_WATER_GRID                             // the water object's user data
{
    t_object* grid;                             // in no tree
    uint32_t  cells;
    // Really as long as there are cells: CreateWaterGrid allocates the rest behind the record.
    uint16_t  levels[1];                        // of each cell of the coarse mesh
};

T_WATER_GRID* GridOf(const t_object* water)
{
    return reinterpret_cast<T_WATER_GRID*>(water->userData);
}

void ReleaseWaterGrid(t_object* water, uint32_t command)
{
    if (command != RESOURCE_COMMAND_FREE)
        return;
    // The grid goes first, since its pointer is in the block freed next. No tree holds it, so
    // nothing else here releases it.
    RemoveResource(GridOf(water)->grid);
    FreeMem(GridOf(water));
}

void SetWorld(const FMATRIX& world)
{
    SetWorldMatrix(&world);
    SetWorldConstants(&world, &world);
}

fvector CentreOfCell(const t_vt* table, uint32_t cell, const FMATRIX& placement)
{
    fvector centre = CentreOfWaterCell(table, cell);
    ApplyFMatrixFV(&placement, &centre, &centre);
    return centre;
}

uint16_t ChooseLevel(const fvector& centre, float radius, uint32_t gridLevels)
{
    constexpr float biasStep = 0.1f, smallestFactor = 0.001f, levelDistance2 = 2250000.0f;
    const T_CAMERA& camera = _VisionBase.context->camera;
    // Hidden cells get a value above every level, which both FillCoarseFaces and DrawGridCells
    // pass over.
    if (!SphereTouchesFrustum(&camera, &centre, radius))
        return CELL_HIDDEN;
    fvector     projected;
    const float depth = ApplyFMatrixFV(&ViewState.worldToScreen, &centre, &projected);
    float       level;
    if (depth > 0.0f)
    {
        const float height = static_cast<float>(camera.viewport.y1 - camera.viewport.y0);
        const float size = 4.0f * gtecam_scalex * proj_mat.m[0] * radius / depth;       // pixels, twice the diameter
        // The smaller a cell looks, the higher its level: in a view 600 pixels high, 1200 pixels
        // give 0.5, thus level 0, and 300 give level 2. A bias of 1 raises this by a tenth. A bias
        // of -100 would turn the factor negative, so it stops at 0.001, which means the finest
        // level for all but tiny cells.
        level = height * std::max(smallestFactor, 1.0f + biasStep * _VisionBase.lodBias) / std::max(size, 1.0e-19f);
    }
    else
    {
        // The cell's centre is behind the camera though its sphere still touches the view, so a
        // projected size is no use. The distance decides instead: level 1 begins at 1500 metres.
        const fvector way = centre - PositionOf(camera.matrix);
        level = FDotProduct(way, way) / levelDistance2;
    }
    // Limited before the conversion, because a huge value wouldn't fit 16 bits. The fraction is
    // cut off.
    return static_cast<uint16_t>(std::min(level, static_cast<float>(gridLevels - 1)));
}

// The two faces of every cell that is far away. Returns how many there are.
uint32_t FillCoarseFaces(const t_vt* table, const T_WATER_GRID* water)
{
    void* indices;
    // If the lock fails, the count is 0 and no coarse face is drawn. The old contents are
    // discarded, as the buffer is filled from its start each time.
    if (!LockIndexBuffer(BufferIn(table->indexBuffer), &indices, 0, table->faceCount * 3 * sizeof(uint16_t), LOCK_DISCARD))
        return 0;
    auto*    next = static_cast<uint16_t*>(indices);
    uint32_t faces = 0;
    for (uint32_t face = 0; face < water->cells * 2; ++face)
    {
        // Two faces in a row make a cell: faces 10 and 11 belong to cell 5.
        const uint16_t level = water->levels[face / 2];
        if (level < FIRST_COARSE_LEVEL || level == CELL_HIDDEN)
            continue;
        // Packs the chosen faces without gaps, so a single draw call from face 0 covers them.
        next = std::copy_n(table->faces[face].corners, 3, next);
        ++faces;
    }
    UnlockIndexBuffer(BufferIn(table->indexBuffer));
    return faces;
}

void DrawFaces(const t_vt* table, uint32_t firstFace, uint32_t count)
{
    if (count > 0)
        DrawIndexedPrimitives(TRIANGLES, 0, 0, table->vertexCount, firstFace * 3, count);
}

void SelectBuffers(const t_vt* table)
{
    SetVertexStream(BufferIn(table->vertexBuffer), table->hardwareStride);
    SetIndexBuffer(BufferIn(table->indexBuffer));
}

// Faces of a level of the grid: the list holds them all, finest first.
uint32_t CountLevelFaces(uint32_t side, uint32_t level)
{
    // With 64 vertices a side, level 0 has 63 squares a side and 7938 faces, level 1 has 32 and
    // 2048. Level 2 therefore starts at face 9986.
    const uint32_t squares = level == 0 ? side - 1 : side >> level;
    return 2 * squares * squares;
}

void DrawGridCells(const t_vt* water, const T_WATER_GRID* data, uint32_t side, const FMATRIX& placement)
{
    const t_vt* grid = FirstOf(*data->grid->vertexTables);
    const auto  used = std::min<uint32_t>(GRID_LEVELS, std::bit_width(side) - 1);
    SelectBuffers(grid);
    for (uint32_t cell = 0; cell < data->cells; ++cell)
    {
        const uint32_t level = data->levels[cell];
        // Leaves out hidden cells too, as 1000 is above any number of levels. Level 3 can be drawn
        // here as well as by the coarse faces.
        if (level >= used)
            continue;
        FMATRIX world = *GetIdentityMatrix();
        // Just the position is taken over; the grid isn't turned with the water.
        PositionOf(world) = CentreOfCell(water, cell, placement);
        SetWorld(world);
        uint32_t first = 0;
        for (uint32_t finer = 0; finer < level; ++finer)
            first += CountLevelFaces(side, finer);
        DrawFaces(grid, first, CountLevelFaces(side, level));
    }
}
}

t_object* CreateWaterGrid(t_object* water, T_MATERIAL* material, const char* name, const T_GRID_PARAMS* params,
                          const float* heights, bool dynamic)
{
    t_object* grid = CreateGridObject(water, material, name, params, heights, dynamic);
    t_vt*     coarse = FirstOf(*water->vertexTables);
    // FillCoarseFaces rewrites the indices at every drawing.
    SetVertexTableDynamic(coarse, VT_DYNAMIC_IB);
    const uint32_t cells = coarse->faceCount / 2;
    auto*          data = static_cast<T_WATER_GRID*>(AllocMemC(sizeof(T_WATER_GRID) + cells * sizeof(uint16_t)));
    data->grid = grid;
    data->cells = cells;
    water->userData = reinterpret_cast<uintptr_t>(data);
    // Serves twice: it releases the grid with the water, and GetWaterGrid knows a water object by
    // it.
    water->command = ReleaseWaterGrid;
    // Taken out of the tree, so that walks over the scene don't meet the grid as an object of its
    // own. From now on the water's user data leads to it.
    DetachObject(grid);
    return grid;
}

t_object* GetWaterGrid(const t_object* water)
{
    // The user data of other objects means something else, so it is read as a grid only after this
    // test.
    return water->command == ReleaseWaterGrid ? GridOf(water)->grid : nullptr;
}

void DrawWaterGrid(t_vt* table)
{
    constexpr float lowered = 10.0f;            // metres: beside the grid, the coarse cells never show through it
    const t_object* water = table->owner;
    T_WATER_GRID*   data = GridOf(water);
    const auto*     params = reinterpret_cast<const T_GRID_PARAMS*>(data->grid->userData);
    // The levels halve the side again and again, so it is rounded down to a power of two: 65 and
    // 100 both give 64.
    const uint32_t  side = std::bit_floor(std::max<uint32_t>(params->vertices, 2));
    const bool      isWireFrame = water->objectFlags & OBJ_WIRE_FRAME;
    const bool      isCoarse = _VisionBase.lodBias >= COARSE_BIAS;
    FMATRIX         coarse = water->absoluteMatrix;
    // Lowered just for drawing; the levels below are chosen at the true height. Without a grid the
    // coarse cells are the whole surface and stay where they are.
    PositionOf(coarse).z -= isCoarse ? 0.0f : lowered;

    if (isWireFrame)
        SetWireFrameMode(true);
    // Half the diagonal of a square tile, so the sphere reaches its corners: 100 metres give 70.7.
    const float radius = std::sqrt(2.0f) * params->tileSize / 2.0f;
    for (uint32_t cell = 0; cell < data->cells; ++cell)
    {
        const fvector centre = CentreOfCell(table, cell, water->absoluteMatrix);
        // A coarse surface gives every cell level 3, so FillCoarseFaces takes them all without
        // asking whether they are in view.
        data->levels[cell] = isCoarse ? FIRST_COARSE_LEVEL : ChooseLevel(centre, radius, std::bit_width(side) - 1);
    }
    const uint32_t faces = FillCoarseFaces(table, data);
    SelectBuffers(table);
    SetWorld(coarse);
    DrawFaces(table, 0, faces);
    if (!isCoarse)
        DrawGridCells(table, data, side, water->absoluteMatrix);
    // The matrix still holds the lowered position or that of the last grid cell; what is drawn
    // next gets the water's own.
    SetWorld(water->absoluteMatrix);
    if (isWireFrame)
        SetWireFrameMode(false);
}
