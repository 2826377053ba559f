// How a mesh becomes the vertex tables of an object.
#include <algorithm>
#include <cstring>

#include "vision/mesh/mesh.h"
#include "vision/scene/material.h"
#include "vision/scene/vertex_table.h"

constexpr uint32_t MOST_UNTESTED_VERTICES = 16;     // objects up to that size are always drawn
constexpr uint16_t UNUSED = 0xFFFF;

namespace
{
// The part of a material group that one smoothing bit holds, with vertices numbered anew.
struct T_TABLE_PLAN
{
    std::vector<uint16_t> faces;
    std::vector<uint16_t> numberOf;         // by mesh vertex; UNUSED
    std::vector<uint16_t> vertices;         // mesh vertices in the table's order
};

// The flags 0x2000, 0x4000 and 0x8000 leave out corners 0, 1 and 2.
bool IsCornerUsed(const T_MESH_FACE& face, int corner)
{
    constexpr uint16_t firstCornerLeftOut = 0x2000;
    return !(face.flags & firstCornerLeftOut << corner);
}

// Works in two passes: the first marks the vertices that the chosen faces use, the second numbers
// them in mesh order. If the faces use vertices 7, 2 and 5, then 2 becomes 0, 5 becomes 1 and 7
// becomes 2.
T_TABLE_PLAN PlanTable(const T_MESH_DESC& mesh, std::span<const uint16_t> group, uint32_t smoothingBit)
{
    T_TABLE_PLAN plan;
    plan.numberOf.assign(mesh.VertexCount(), UNUSED);
    for (const uint16_t face : group)
    {
        const uint16_t* corners = mesh.faces[face].corners;
        // Must come before the marking, which uses the corners as indices into numberOf.
        const bool      isWhole = std::all_of(corners, corners + 3, [&](uint16_t corner) { return corner < mesh.VertexCount(); });
        if (!isWhole || !((mesh.smoothing.empty() ? 1 : mesh.smoothing[face]) & smoothingBit))
            continue;
        plan.faces.push_back(face);
        // The 0 is only a mark that differs from UNUSED; the next loop replaces it with the real
        // number.
        for (int corner = 0; corner < 3; ++corner)
            if (IsCornerUsed(mesh.faces[face], corner))
                plan.numberOf[corners[corner]] = 0;
    }
    for (size_t vertex = 0; vertex < plan.numberOf.size(); ++vertex)
    {
        if (plan.numberOf[vertex] == UNUSED)
            continue;
        plan.numberOf[vertex] = static_cast<uint16_t>(plan.vertices.size());
        plan.vertices.push_back(static_cast<uint16_t>(vertex));
    }
    return plan;
}

void FillTable(t_vt* table, const T_TABLE_PLAN& plan, const T_MESH_DESC& mesh, const fvector* normals, T_VERTICE* points)
{
    for (size_t i = 0; i < plan.vertices.size(); ++i)
    {
        // Points and normals go by position, but texture coordinates by mesh vertex, so vertices
        // at one position can differ in their uv and still share a point.
        const uint32_t   vertex = plan.vertices[i], position = mesh.PositionOf(vertex);
        T_STATIC_VERTEX& out = table->vertices[i];
        // The table refers to the object's vertex and holds no position of its own here.
        out.point = &points[position];
        out.normal = normals[position];
        if (!mesh.uv.empty())
            memcpy(out.uv[0], mesh.uv[vertex], sizeof(out.uv[0]));
    }
    // A corner that is left out, and that no other chosen face uses, gets UNUSED as its number.
    for (size_t i = 0; i < plan.faces.size(); ++i)
        for (int corner = 0; corner < 3; ++corner)
            table->faces[i].corners[corner] = plan.numberOf[mesh.faces[plan.faces[i]].corners[corner]];
}
}

// The result points to the first added vertex, so it can be indexed with the mesh's own position
// numbers.
T_VERTICE* AddMeshPositions(t_object* object, const T_MESH_DESC& mesh)
{
    // Read before the resize, so that the new vertices go behind those that the object already
    // has.
    const uint32_t first = object->vertexCount;
    T_VERTICE*     added = ResizeObjectVertices(object, first + static_cast<uint32_t>(mesh.positions.size())) + first;
    for (size_t i = 0; i < mesh.positions.size(); ++i)
        added[i].position = mesh.positions[i];
    return added;
}

// Returns null when the material group has no whole face with this smoothing bit, so that no empty
// table arises.
t_vt* CreateMeshTable(t_scene* scene, t_object* object, const T_MESH_DESC& mesh, const T_MESH_GROUP& group, uint32_t smoothingBit,
                      const fvector* normals, T_VERTICE* points)
{
    const T_TABLE_PLAN plan = PlanTable(mesh, group.faces, smoothingBit);
    if (plan.faces.empty())
        return nullptr;
    const T_VT_INIT init = {.format = group.material->mode | mesh.format, .vertexCount = static_cast<uint32_t>(plan.vertices.size()),
                            .faceCount = static_cast<uint32_t>(plan.faces.size()), .smoothingMask = smoothingBit,
                            .material = group.material};
    t_vt* table = CreateVertexTable(scene, object, &init);
    FillTable(table, plan, mesh, normals, points);
    return table;
}

// Replaces just the two visibility bits and keeps the other flags. An object with 16 vertices is
// always clipped, one with 17 gets the sphere test.
void ChooseVisibilityTest(t_object* object)
{
    object->objectFlags = (object->objectFlags & ~uint32_t{OBJ_VISIBILITY_MASK}) |
                          (object->vertexCount > MOST_UNTESTED_VERTICES ? OBJ_SPHERE_TEST : OBJ_ALWAYS_CLIPPED);
}

// Makes one table for each pair of material group and smoothing bit that has faces, and returns
// the first, or null if there is none.
t_vt* BuildMeshGroups(t_scene* scene, t_object* object, const T_MESH_DESC& mesh)
{
    // This and the next variable live as long as the function because the spans below only refer
    // to them.
    std::vector<uint16_t> allFaces;
    T_MESH_GROUP          whole = {GetDefaultMaterial(), {}};
    std::span<const T_MESH_GROUP> groups = mesh.groups;
    if (groups.empty())
    {
        // Face numbers have 16 bits, so this counts on at most 65536 faces.
        for (size_t face = 0; face < mesh.faces.size(); ++face)
            allFaces.push_back(static_cast<uint16_t>(face));
        whole.faces = allFaces;
        groups = {&whole, 1};
    }

    // Calculated over the whole mesh and not for each material, so the shading runs on smoothly
    // where two materials meet within a smoothing group.
    const cMeshNormals normals(object, mesh);
    T_VERTICE*         points = AddMeshPositions(object, mesh);
    t_vt*              first = nullptr;
    for (const T_MESH_GROUP& group : groups)
    {
        for (uint32_t bits = normals.SmoothingUnion(); bits; bits &= bits - 1)
        {
            const uint32_t bit = bits & -bits;
            t_vt*          table = CreateMeshTable(scene, object, mesh, group, bit, normals.OfGroup(bit), points);
            if (!table)
                continue;
            CalcTangentSpace(table);
            BuildVertexTableBuffers(table);
            first = first ? first : table;
        }
    }
    // Counts a face once, even if its smoothing bits put it into several tables.
    object->faceCount += static_cast<uint32_t>(mesh.faces.size());
    // Reads the object's vertex count, so it has to follow AddMeshPositions.
    ChooseVisibilityTest(object);
    return first;
}
