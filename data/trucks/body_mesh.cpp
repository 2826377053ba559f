#include "body_mesh.h"

#include <algorithm>

#include "livery_map.h"
#include "vuzivov/matrix.h"

fvector MirrorPoint(const fvector& point)
{
    return {-point.x, point.y, point.z};
}

static void MirrorMesh(T_MODEL_MESH* mesh)
{
    for (T_MODEL_VERTEX& vertex : mesh->vertices)
        vertex.position = MirrorPoint(vertex.position);
    for (T_MODEL_FACE& face : mesh->faces)
        std::swap(face.corners[1], face.corners[2]);
}

void cBodyMesh::AddPanel(std::initializer_list<fvector> corners, uint16_t material, uint8_t smoothing)
{
    const fvector* corner = corners.begin();
    const fvector  outwards = corners.size() == 4 ? FCrossProduct(corner[2] - corner[0], corner[3] - corner[1])
                                                  : FCrossProduct(corner[1] - corner[0], corner[2] - corner[0]);
    const LIVERY   zone = FindLiveryZone(outwards, corner[0]);
    const auto     first = static_cast<uint32_t>(mesh.vertices.size());
    const size_t   firstFace = mesh.faces.size();
    for (const fvector& place : corners)
    {
        const T_PICTURE_PLACE on = material == m_skin ? FindOnLivery(zone, place) : T_PICTURE_PLACE{};
        mesh.vertices.push_back({place, on.u, on.v});
    }
    mesh.AddTriangle(first, first + 1, first + 2, smoothing);
    if (corners.size() == 4)
        mesh.AddTriangle(first, first + 2, first + 3, smoothing);
    for (size_t face = firstFace; face < mesh.faces.size(); ++face)
        mesh.faces[face].material = material;
}

void cBodyMesh::AddPanelPair(std::initializer_list<fvector> corners, uint16_t material, uint8_t smoothing)
{
    AddPanel(corners, material, smoothing);
    const fvector* corner = corners.begin();
    if (corners.size() == 4)
        AddPanel({MirrorPoint(corner[3]), MirrorPoint(corner[2]), MirrorPoint(corner[1]), MirrorPoint(corner[0])}, material, smoothing);
    else
        AddPanel({MirrorPoint(corner[2]), MirrorPoint(corner[1]), MirrorPoint(corner[0])}, material, smoothing);
}

void cBodyMesh::AddPart(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement)
{
    mesh.Add(part, material, placement);
}

void cBodyMesh::AddPartPair(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement)
{
    T_MODEL_MESH placed;
    placed.Add(part, material, placement);
    mesh.Add(placed);
    MirrorMesh(&placed);
    mesh.Add(placed);
}
