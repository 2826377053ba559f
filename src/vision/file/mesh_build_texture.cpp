// Texture coordinates of a mesh, from the file's to those of its vertices.
#include <cmath>
#include <numbers>

#include "vision/file/mesh_build.h"

// Of a material: turned about its offset, scaled, with the origin in a corner of the picture.
static std::array<float, 2> MapCoordinate(const T_MATERIAL* material, const std::array<float, 2>& uv)
{
    const float angle = material->angle * std::numbers::pi_v<float> / 180.0f;
    const float s = std::sin(angle), c = std::cos(angle);
    const float u = uv[0] - material->uOffset, v = uv[1] - material->vOffset;
    return {material->uScale * (c * u - s * v) + 0.5f, material->vScale * (s * u + c * v) + 0.5f};
}

void MapMeshTextures(T_MESH_BUILD* build)
{
    T_FILE_MESH&      mesh = build->mesh;
    std::vector<bool> isMapped(mesh.uv.size());
    for (const T_MAT_GROUP& group : mesh.groups)
    {
        for (const uint16_t face : group.faces)
        {
            for (const uint16_t corner : mesh.faces[face].corners)
            {
                if (isMapped[corner])
                    continue;
                mesh.uv[corner] = MapCoordinate(group.material, mesh.uv[corner]);
                isMapped[corner] = true;
            }
        }
    }
}

// How many whole ranges the face's coordinates along one axis are moved back by: none when all lie in the same one.
static float FindShift(const T_FILE_MESH& mesh, const T_MESH_FACE& face, int axis)
{
    constexpr float range = 32768.0f;
    float highest = 0.0f;
    bool  differ = false;
    for (const uint16_t corner : face.corners)
    {
        const float number = std::trunc(mesh.uv[corner][axis] / range);
        differ = differ || number != std::trunc(mesh.uv[face.corners[0]][axis] / range);
        highest = std::max(highest, number);
    }
    return differ ? highest * range : 0.0f;
}

void SplitTextureRanges(T_MESH_BUILD* build)
{
    constexpr size_t mostVertices = 65535;
    T_FILE_MESH&     mesh = build->mesh;
    for (T_MESH_FACE& face : mesh.faces)
    {
        const float uShift = FindShift(mesh, face, 0), vShift = FindShift(mesh, face, 1);
        if ((uShift == 0.0f && vShift == 0.0f) || mesh.positions.size() + 3 > mostVertices)
            continue;
        for (uint16_t& corner : face.corners)
        {
            const fvector              position = mesh.positions[corner];
            const std::array<float, 2> uv = mesh.uv[corner];
            corner = static_cast<uint16_t>(mesh.positions.size());
            mesh.positions.push_back(position);
            mesh.uv.push_back({uv[0] - uShift, uv[1] - vShift});
        }
    }
}
