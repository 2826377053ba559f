// Making, moving and freeing animated water.
#include "vision/water/water.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "exec/core/log.h"
#include "vision/hooks.h"
#include "vision/scene/animation.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vision/vision_base.h"
#include "vision/water/water_record.h"

// Runs animated water through the callbacks of its animation kind. NewWaterAnimation makes the
// wave model and the shared surface; InitWaterAnimation then measures a cell of the object's mesh,
// builds the fine grid and fits the wave tile to it. From there UpdateWaterAnimation passes data
// one way: waves to grid positions, positions to normals, normals to the vertex table, and last a
// copy of the positions to cWaterSurface, which others read under its lock. Until the grid exists,
// updates do nothing.
constexpr uint32_t CONFIG_ONE_WAY = 16;

static T_WATER* WaterOf(const T_SCENE_ITEM* item)
{
    return static_cast<T_WATER*>(item->animation->kind->data);
}

// --- Moving the surface

static void MoveVertices(const T_WATER* water)
{
    // Grid and wave arrays share the index row * side + column, so params.vertices must stay equal
    // to the waves' columns, as InitWaterAnimation sets it. The waves also push vertices sideways,
    // so x and y are computed anew from the resting place; adding to the old position would pile
    // up the displacements.
    const T_WAVE_SPECTRUM* waves = water->waves;
    const uint32_t side = water->params.vertices;
    const float    spacing = water->params.spacing;
    const float    edge = -0.5f * spacing * static_cast<float>(side);
    T_VERTICE*     vertex = water->grid->vertices;
    for (uint32_t row = 0; row < side; ++row)
        for (uint32_t column = 0; column < side; ++column, ++vertex)
        {
            const size_t i = size_t{row} * side + column;
            vertex->position = {edge + static_cast<float>(column) * spacing + waves->displacementX[i].real,
                                edge + static_cast<float>(row) * spacing + waves->displacementY[i].real, waves->heights[i].real};
        }
}

// The last row and column repeat the first, so the ways to the neighbours go on behind the edge.
static void CalcNormals(const T_WATER* water)
{
    const uint32_t side = water->params.vertices;
    T_VERTICE*     vertices = water->grid->vertices;
    const auto wayTo = [&](uint32_t row, uint32_t column, uint32_t toRow, uint32_t toColumn)
    {
        return vertices[toRow * side + toColumn].position - vertices[row * side + column].position;
    };
    for (uint32_t row = 0; row < side; ++row)
        for (uint32_t column = 0; column < side; ++column)
        {
            // With side 5, column 4 has no right neighbour and takes the way from 0 to 1; column 0
            // has no left one and takes the way from 4 to 3. Opposite edges thus use the same ways
            // and get the same normals, so no seam shows where cells meet. Rows work alike.
            const uint32_t fromColumn = column == side - 1 ? 0 : column, fromRow = row == side - 1 ? 0 : row;
            const uint32_t toColumn = column == 0 ? side - 1 : column, toRow = row == 0 ? side - 1 : row;
            const fvector  right = wayTo(row, fromColumn, row, fromColumn + 1);
            const fvector  up = wayTo(fromRow, column, fromRow + 1, column);
            const fvector  left = wayTo(row, toColumn, row, toColumn - 1);
            const fvector  down = wayTo(toRow, column, toRow - 1, column);
            // Taken anticlockwise, so that flat water gives a normal along +z. The products aren't
            // normalized before the sum: larger neighbouring faces weigh more.
            fvector normal = FCrossProduct(right, up) + FCrossProduct(up, left) + FCrossProduct(left, down) + FCrossProduct(down, right);
            FVectorNormal(&normal, &vertices[row * side + column].normal);
        }
}

// The texture drifts with the wind.
static void FillGridTable(const T_WATER* water)
{
    constexpr float drift = 0.02f;              // textures for each metre
    const auto shift = [water](float wind)
    {
        // Only the fraction is kept: a wind of 10 m/s after 8 s gives 1.6 textures, so 0.6, and
        // -1.6 gives 0.4. On a repeating texture the whole steps don't show, and the float
        // coordinates stay small and precise however long the water runs.
        const double way = wind * water->time * drift;
        return static_cast<float>(way - std::floor(way));
    };
    const fvector2& wind = water->waves->settings.wind;
    const float     u = shift(wind.x), v = shift(wind.y);
    const uint32_t  side = water->params.vertices;
    t_vt*           table = FirstOf(*water->grid->vertexTables);
    for (uint32_t i = 0; i < table->vertexCount; ++i)
    {
        T_STATIC_VERTEX& vertex = table->vertices[i];
        // Table vertices needn't lie in grid order: the pointer to the grid vertex tells row and
        // column. The texture coordinates grow by one for each grid cell.
        const auto       place = static_cast<uint32_t>(vertex.point - water->grid->vertices);
        vertex.normal = vertex.point->normal;
        vertex.uv[0][0] = static_cast<float>(place % side) + u;
        vertex.uv[0][1] = static_cast<float>(place / side) + v;
    }
    BuildVertexBuffer(table);
}

static void UpdateWaterAnimation(T_SCENE_ITEM* item, float)
{
    constexpr int16_t coarseBias = 2;           // of the level of detail: no grid is drawn
    auto*    object = static_cast<t_object*>(item);
    T_WATER* water = WaterOf(item);
    if (!water->grid || _VisionBase.lodBias >= coarseBias)
        return;
    // Time advances by the difference since the last update that ran, so a new timeScale causes no
    // jump in the waves. Skipped updates are made up for: if the set went from 10 s to 15 s
    // meanwhile, a scale of 2 adds 10 s at once.
    const double animated = GetSceneAnimSet(GetSceneFromDObject(object))->seconds;
    water->time += (animated - water->animated) * water->timeScale;
    water->animated = animated;

    AnimateWaves(water->waves, water->time);
    MoveVertices(water);
    CalcNormals(water);
    FillGridTable(water);
    water->surface->Write(water->grid->vertices, water->params.vertices * water->params.vertices);
}

// --- Making

// The first two vertices of the coarse mesh lie as far apart as a cell is wide.
static float CellSizeOf(const t_object* object)
{
    const fvector way = object->vertices[1].position - object->vertices[0].position;
    // The larger of the two works whether the first edge runs along x or y: from (0, 0) to (0, 50)
    // gives 50. The caller must make sure that there are two vertices.
    return std::max(std::fabs(way.x), std::fabs(way.y));
}

static void InitWaterAnimation(T_ANIM* anim)
{
    auto*    object = static_cast<t_object*>(anim->item);
    T_WATER* water = WaterOf(object);
    t_vt*    coarse = FirstOf(*object->vertexTables);
    // An existing grid makes a second call do nothing. The vertex count is tested before
    // CellSizeOf reads two vertices, and a size of 0 is refused because the spacing and the wave
    // tile are made from it.
    if (water->grid || !coarse || object->vertexCount < 2 || !(CellSizeOf(object) > 0.0f))
        return;
    const uint32_t side = water->waves->columns;
    const float    size = CellSizeOf(object);
    water->material = coarse->material;
    // Between side vertices lie side - 1 gaps: a 100 m cell with 5 vertices a side has a spacing
    // of 25 m.
    water->params = {size, size / static_cast<float>(side - 1), static_cast<uint16_t>(side)};
    water->grid = CreateWaterGrid(object, water->material, "WaterGrid", &water->params, nullptr, true);
    coarse->draw = DrawWaterGrid;
    coarse->format |= VT_LOCKED_ROUTINE;

    // The waves must repeat after exactly one cell, since the one grid stands for every cell and
    // its edges have to meet. The bump map is built from these settings and needs the material set
    // above, so it follows.
    water->waves->settings.tileX = water->waves->settings.tileY = size;
    UpdateWaves(water->waves);
    RebuildWaterBump(water);
    // Puts the grid into its first shape before the hook gets the water. At a coarse level of
    // detail this returns early, and the surface stays empty until a later update.
    UpdateWaterAnimation(object, 0.0f);
    if (object->collisionType == COLLISION_MULTI_GRID && VisionHooks.makeWaterObject)
        VisionHooks.makeWaterObject(GetSceneFromDObject(object), object, water);
}

static void DestroyWater(T_ANIM_KIND* kind)
{
    // The grid isn't freed here, as it belongs to the water object, nor is the material, which was
    // only borrowed from the coarse mesh.
    const auto* water = static_cast<T_WATER*>(kind->data);
    KillWaveSpectrum(water->waves);
    delete water->surface;
}

T_ANIM_KIND* NewWaterAnimation(t_scene* scene, const char* name, t_object* object, const T_WATER_CONFIG* config)
{
    constexpr float usualTile = 100.0f;         // m, until the mesh is there
    if (config->powerX != config->powerY)
        ENGINE_FAULT("X and Y power must be the same for this water type");
    T_ANIM_KIND* kind = NewAnimKind(ANIM_WATER, sizeof(T_WATER));
    kind->update = UpdateWaterAnimation;
    kind->prepare = InitWaterAnimation;
    kind->destroy = DestroyWater;
    NewAnim(scene, name, object, kind);

    auto* water = static_cast<T_WATER*>(kind->data);
    water->timeScale = 1.0f;
    water->surface = new cWaterSurface;
    water->waves = NewWaveSpectrum({.choppiness = config->choppiness, .amplitude = config->amplitude, .speed = 1.0f,
                                    .directionalPower = config->directionalPower, .wind = {config->wind[0], config->wind[1]},
                                    .tileX = usualTile, .tileY = usualTile, .isOneWay = (config->flags & CONFIG_ONE_WAY) != 0});
    // One power serves both directions, hence the test above. The waves get their resolution
    // before their seed.
    const auto power = static_cast<uint32_t>(config->powerX);
    SetWaveResolution(water->waves, power, power);
    SeedWaves(water->waves, static_cast<int32_t>(config->seed));
    return kind;
}

void SetWaterTimeScale(T_WATER* water, float scale)
{
    // Counts from the last update that ran, not from this call. 0 stops the waves, and a negative
    // scale runs them backwards.
    water->timeScale = scale;
}

T_WATER* FindWaterSurface(const t_scene* scene)
{
    if (scene->animations)
        for (const T_ANIM* anim : scene->animations->anims)
            if (anim->kind->kind == ANIM_WATER)
                return static_cast<T_WATER*>(anim->kind->data);
    return nullptr;
}

// --- For whatever floats

void cWaterSurface::Write(const T_VERTICE* vertices, uint32_t count)
{
    // The lock covers the resize too, as it may move the storage while a reader copies. With an
    // unchanged count nothing is allocated.
    const std::lock_guard lock(m_lock);
    m_positions.resize(count);
    for (uint32_t i = 0; i < count; ++i)
        m_positions[i] = vertices[i].position;
}

void cWaterSurface::Read(std::vector<fvector>* positions) const
{
    // The caller gets a copy and can work on it without holding up the writer. It is empty before
    // the first Write.
    const std::lock_guard lock(m_lock);
    *positions = m_positions;
}

const T_GRID_PARAMS* GetWaterGrid(const T_WATER* water)
{
    return &water->params;
}

const cWaterSurface* GetWaterSurface(const T_WATER* water)
{
    return water->surface;
}

// Whichever diagonal divides the cell: its middle is that of the corners' bounds.
fvector CentreOfWaterCell(const t_vt* coarse, uint32_t cell)
{
    fvector min = FaceCorner(coarse, 2 * cell, 0)->point->position, max = min;
    // Faces 2 * cell and 2 * cell + 1 make up the cell, and six steps visit their corners: for
    // cell 4, corner 4 is corner 1 of face 9. Corner 0 has already set the bounds.
    for (uint32_t corner = 1; corner < 6; ++corner)
    {
        const fvector& p = FaceCorner(coarse, 2 * cell + corner / 3, corner % 3)->point->position;
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    return (min + max) * 0.5f;
}
