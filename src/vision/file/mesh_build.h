// The steps that prepare a mesh of a scene file before it becomes the vertex tables of an object.
#pragma once

#include <functional>

#include "vision/file/scene_loader.h"

struct T_MESH_BUILD
{
    t_scene*              scene;
    t_object*             object;
    T_FILE_MESH           mesh;             // every face has its corners, every group its faces
    std::vector<uint16_t> positionOf;       // by mesh vertex, once some share a position; as T_MESH_DESC has it

    size_t VertexCount() const { return positionOf.empty() ? mesh.positions.size() : positionOf.size(); }
};

T_MESH_DESC DescribeMesh(const T_MESH_BUILD& build);

// Takes out the faces that the function refuses; the groups follow.
template <class Function>
void KeepFaces(T_FILE_MESH* mesh, const Function& isKept)
{
    constexpr uint16_t    gone = 0xFFFF;
    std::vector<uint16_t> numberOf(mesh->faces.size(), gone);
    uint16_t              kept = 0;
    for (size_t face = 0; face < mesh->faces.size(); ++face)
    {
        if (!isKept(mesh->faces[face]))
            continue;
        mesh->faces[kept] = mesh->faces[face];
        mesh->smoothing[kept] = mesh->smoothing[face];
        numberOf[face] = kept++;
    }
    mesh->faces.resize(kept);
    mesh->smoothing.resize(kept);
    for (T_MAT_GROUP& group : mesh->groups)
    {
        std::erase_if(group.faces, [&](uint16_t face) { return face >= numberOf.size() || numberOf[face] == gone; });
        for (uint16_t& face : group.faces)
            face = numberOf[face];
    }
}

void MapMeshTextures(T_MESH_BUILD* build);      // as the materials turn and scale them
void SplitTextureRanges(T_MESH_BUILD* build);   // faces whose coordinates lie too far out
void WeldMesh(T_MESH_BUILD* build, float tolerance);    // square of the distance

// Cuts the mesh into objects of their own and removes its object; false when it is too small for that.
bool CutMeshObject(T_SCENE_LOADER& loader, const T_MESH_BUILD& build, const cMeshNormals& normals);

// Normals are by position, a block for each bit of the smoothing mask.
using T_NORMALS_OF_GROUP = std::function<const fvector*(uint32_t bit)>;
void BuildMeshTables(T_SCENE_LOADER& loader, const T_MESH_BUILD& build, uint32_t smoothingMask, const T_NORMALS_OF_GROUP& normalsOf);
