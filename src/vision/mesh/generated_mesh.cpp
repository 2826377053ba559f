/*
 * Computes the vertices and faces of boxes, grids and domes and turns them into vertex tables.
 * Each shape is first collected in a T_GENERATED_MESH and then passed to Build, which puts all
 * faces into one group with one material for BuildMeshGroups. The functions that make a whole
 * object create it below its parent, fill it with the mesh and then add its bounding box. A grid
 * object also owns a copy of its parameters until its command routine is told to free it.
 */
#include "vision/mesh/generated_mesh.h"

#include <array>
#include <bit>
#include <cmath>
#include <numbers>

#include "exec/memory/memory.h"
#include "vision/mesh/mesh.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

namespace
{
constexpr float PI = std::numbers::pi_v<float>;

// A position is a vertex here, so uv is either empty or has an entry for each position.
struct T_GENERATED_MESH
{
    std::vector<fvector>              positions;
    std::vector<std::array<float, 2>> uv;
    std::vector<T_MESH_FACE>          faces;
    std::vector<uint32_t>             smoothing;        // empty: all faces together

    void AddFace(uint32_t a, uint32_t b, uint32_t c)
    {
        faces.push_back({{static_cast<uint16_t>(a), static_cast<uint16_t>(b), static_cast<uint16_t>(c)}, 0});
    }
};

t_vt* Build(t_scene* scene, t_object* object, T_MATERIAL* material, const T_GENERATED_MESH& mesh)
{
    // Face numbers and corners have 16 bits. A grid of side 128 has 43178 faces in all its levels
    // and fits, one of side 256 does not.
    std::vector<uint16_t> all(mesh.faces.size());
    for (size_t face = 0; face < all.size(); ++face)
        all[face] = static_cast<uint16_t>(face);
    const T_MESH_GROUP group = {material, all};
    return BuildMeshGroups(scene, object, {.format = VT_INDEXED | VT_TRIANGLE,
                                           .positions = mesh.positions,
                                           .uv = {reinterpret_cast<const float(*)[2]>(mesh.uv.data()), mesh.uv.size()},
                                           .faces = mesh.faces,
                                           .groups = {&group, 1},
                                           .smoothing = mesh.smoothing});
}

t_object* CreateGeneratedObject(t_object* parent, const char* name)
{
    T_OBJECT_INIT init;
    SetDefaultObjectInit(&init);
    return CreateSubObject(parent, name, &init);
}
}

// --- Boxes

t_vt* CreateBoxMesh(t_scene* scene, t_object* object, T_MATERIAL* material, const fvector* centre, const fvector* half)
{
    // Opposite sides share a smoothing group.
    constexpr uint8_t faces[12][3] = {{0, 1, 2}, {1, 3, 2}, {4, 6, 5}, {5, 6, 7}, {0, 4, 1}, {1, 4, 5},
                                      {2, 3, 6}, {3, 7, 6}, {1, 5, 7}, {1, 7, 3}, {2, 6, 0}, {0, 6, 4}};
    T_GENERATED_MESH mesh;
    for (int corner = 0; corner < 8; ++corner)
    {
        // A set bit means the negative side: corner 5 lies at -x, +y, -z.
        const fvector way = {corner & 1 ? -half->x : half->x, corner & 2 ? -half->y : half->y, corner & 4 ? -half->z : half->z};
        mesh.positions.push_back(*centre + way);
    }
    for (size_t face = 0; face < std::size(faces); ++face)
    {
        mesh.AddFace(faces[face][0], faces[face][1], faces[face][2]);
        // Faces 0 to 3 get mask 1, 4 to 7 get 2 and 8 to 11 get 4. Opposite sides have no corner
        // in common, so normals are not averaged round an edge and the sides stay flat.
        mesh.smoothing.push_back(1u << face / 4);
    }
    return Build(scene, object, material, mesh);
}

// --- Grids, whose faces stand in the list several times: each level has half the lines of the one before

static void AddGridLevel(T_GENERATED_MESH* mesh, uint32_t side, uint32_t step)
{
    std::vector<uint32_t> lines;
    for (uint32_t line = 0; line < side; line += step)
        lines.push_back(line);
    // The last line keeps a coarse level as wide as the grid: with side 8 and step 2 the lines are
    // 0, 2, 4, 6 and 7.
    if (lines.back() != side - 1)
        lines.push_back(side - 1);
    for (size_t row = 1; row < lines.size(); ++row)
    {
        for (size_t column = 1; column < lines.size(); ++column)
        {
            // All levels use the same vertices, which are numbered row by row.
            const uint32_t lower = lines[row - 1] * side, upper = lines[row] * side, left = lines[column - 1], right = lines[column];
            mesh->AddFace(lower + left, upper + right, upper + left);
            mesh->AddFace(lower + left, lower + right, upper + right);
        }
    }
}

t_vt* BuildLODGrid(t_scene* scene, t_object* object, T_MATERIAL* material, const T_GRID_PARAMS* params, const float* heights, bool dynamic)
{
    // Rounded down to a power of two and at least 2: 100 gives 64. If heights is given, it must
    // hold side * side values, row by row.
    const uint32_t   side = std::bit_floor(std::max<uint32_t>(params->vertices, 2));
    const float      edge = static_cast<float>(side) * params->spacing / 2.0f;
    T_GENERATED_MESH mesh;
    for (uint32_t row = 0; row < side; ++row)
    {
        for (uint32_t column = 0; column < side; ++column)
        {
            const auto x = static_cast<float>(column), y = static_cast<float>(row);
            mesh.positions.push_back({x * params->spacing - edge, y * params->spacing - edge,
                                      heights ? heights[row * side + column] : 0.0f});
            mesh.uv.push_back({x, y});
        }
    }
    // The finest level comes first. Side 8 gives the steps 1, 2 and 4 with 98, 32 and 8 faces.
    for (uint32_t step = 1; step < side; step *= 2)
        AddGridLevel(&mesh, side, step);
    t_vt* table = Build(scene, object, material, mesh);
    if (dynamic)
        SetVertexTableDynamic(table, VT_DYNAMIC_VB);
    return table;
}

static void ReleaseGridParams(t_object* grid, uint32_t command)
{
    // userData is the copy that CreateGridObject made; another command routine for the grid would
    // have to free it instead.
    if (command == RESOURCE_COMMAND_FREE)
        FreeMem(reinterpret_cast<T_GRID_PARAMS*>(grid->userData));
}

t_object* CreateGridObject(t_object* parent, T_MATERIAL* material, const char* name, const T_GRID_PARAMS* params,
                           const float* heights, bool dynamic)
{
    t_object* grid = CreateGeneratedObject(parent, name);
    BuildLODGrid(GetSceneFromDObject(parent), grid, material, params, heights, dynamic);
    CreateBoundingBoxObject(grid);
    auto* copy = AllocRecord<T_GRID_PARAMS>();
    *copy = *params;
    grid->userData = reinterpret_cast<uintptr_t>(copy);
    grid->command = ReleaseGridParams;
    return grid;
}

// --- Domes

t_vt* BuildDomeMesh(t_scene* scene, t_object* object, T_MATERIAL* material, const T_DOME_PARAMS* params)
{
    constexpr float nearly = 1.0e-4f;
    const auto      isNear = [](float a, float b) { return std::fabs(a - b) < nearly; };
    const uint32_t  slices = params->slices, rings = params->rings;
    // A full circle needs no column twice: 8 slices have 8 columns, and slice 7 joins column 0
    // again. An open arc of 8 slices has 9.
    const bool      closes = isNear(params->fromLongitude, 0.0f) && isNear(params->toLongitude, 2.0f * PI);
    const uint32_t  columns = closes ? slices : slices + 1;
    const float     longitudeStep = (params->toLongitude - params->fromLongitude) / static_cast<float>(slices);
    // rings counts the rows of vertices, so there is one gap fewer, and at least 2 rings are
    // needed.
    const float     latitudeStep = (params->toLatitude - params->fromLatitude) / static_cast<float>(rings - 1);

    T_GENERATED_MESH mesh;
    for (uint32_t ring = 0; ring < rings; ++ring)
    {
        const float latitude = params->fromLatitude + static_cast<float>(ring) * latitudeStep;
        // The radius shrinks to 0 at a pole, where all columns meet in one point.
        const float radius = std::cos(latitude) * params->width / 2.0f;
        for (uint32_t column = 0; column < columns; ++column)
        {
            const float longitude = params->fromLongitude + static_cast<float>(column) * longitudeStep;
            mesh.positions.push_back({std::cos(longitude) * radius, std::sin(longitude) * radius,
                                      std::sin(latitude) * params->height / 2.0f});
            mesh.uv.push_back({static_cast<float>(column) / static_cast<float>(slices),
                               1.0f - static_cast<float>(ring) / static_cast<float>(rings)});
        }
    }

    // At a pole one of the two triangles of each square has no area.
    const bool hasTop = isNear(params->toLatitude, PI / 2.0f), hasBottom = isNear(params->fromLatitude, -PI / 2.0f);
    for (uint32_t ring = 0; ring + 1 < rings; ++ring)
    {
        for (uint32_t slice = 0; slice < slices; ++slice)
        {
            const uint32_t lower = ring * columns, upper = lower + columns, next = (slice + 1) % columns;
            // In the strip below the top pole both upper corners of this triangle are the same
            // point. In the strip above the bottom pole that holds for the lower corners of the
            // other triangle.
            if (!(hasTop && ring + 2 == rings))
                mesh.AddFace(lower + slice, upper + slice, upper + next);
            if (!(hasBottom && ring == 0))
                mesh.AddFace(lower + slice, upper + next, lower + next);
        }
    }
    return Build(scene, object, material, mesh);
}

t_object* CreateDomeObject(t_scene* scene, T_MATERIAL* material, const char* name, const T_DOME_PARAMS* params)
{
    t_object* dome = CreateGeneratedObject(&scene->root, name);
    BuildDomeMesh(scene, dome, material, params);
    CreateBoundingBoxObject(dome);
    return dome;
}
