// Meshes as scene files, generators and water hand them over, and how they become an object's vertex tables.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_vt;
struct T_MATERIAL;

struct T_MESH_FACE
{
    uint16_t corners[3];                // mesh vertices; 0xFFFF: none
    uint16_t flags;                     // 0x2000, 0x4000, 0x8000: this corner's vertex stays out of the tables
};

struct T_MESH_GROUP
{
    T_MATERIAL*               material;
    std::span<const uint16_t> faces;
};

// A mesh vertex is a position with its texture coordinates; several may share a position. The arrays are the caller's.
struct T_MESH_DESC
{
    uint32_t                      format;           // T_VT_FORMAT, added to the material's
    std::span<const fvector>      positions;
    std::span<const uint16_t>     positionOf;       // by mesh vertex; empty: each position is a vertex
    std::span<const float[2]>     uv;               // by mesh vertex, or empty
    std::span<const T_MESH_FACE>  faces;
    std::span<const T_MESH_GROUP> groups;           // empty: all faces with the default material
    std::span<const uint32_t>     smoothing;        // mask of each face; empty: 1 for all

    size_t   VertexCount() const { return positionOf.empty() ? positions.size() : positionOf.size(); }
    uint32_t PositionOf(uint32_t vertex) const { return positionOf.empty() ? vertex : positionOf[vertex]; }
};

// Normals of all positions for each smoothing bit that a face has.
class cMeshNormals
{
public:
    // Faces marked in leftOut (one byte a face, or null) don't count. The object's name goes into the log.
    cMeshNormals(const t_object* object, const T_MESH_DESC& mesh, const uint8_t* leftOut = nullptr);

    uint32_t       SmoothingUnion() const { return m_union; }
    const fvector* OfGroup(uint32_t bit) const;     // by position; bit is a single bit of the union

private:
    uint32_t             m_union = 0;
    size_t               m_positions;
    std::vector<fvector> m_normals;                 // a block for each bit of the union, lowest first
};

// The mesh's positions, behind those that the object has.
T_VERTICE* AddMeshPositions(t_object* object, const T_MESH_DESC& mesh);

// One table: the faces of a group that the smoothing bit holds, or null without any. The normals and the object's points
// are by the mesh's positions. Its buffers are still empty.
t_vt* CreateMeshTable(t_scene* scene, t_object* object, const T_MESH_DESC& mesh, const T_MESH_GROUP& group, uint32_t smoothingBit,
                      const fvector* normals, T_VERTICE* points);

// Small objects are always drawn, others when they are in view.
void ChooseVisibilityTest(t_object* object);

// Adds the mesh to the object, a table for each material and smoothing bit. Returns the first one.
t_vt* BuildMeshGroups(t_scene* scene, t_object* object, const T_MESH_DESC& mesh);
