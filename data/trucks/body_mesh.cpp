/*
 * Gathers the panels and ready-made parts of a truck in one mesh, alone or with their mirror image
 * across the plane x = 0. A mirrored face would look inwards, so the corners' order is turned
 * round as well, for panels before they are added and for parts by swapping two corners of each
 * face. Panels in the skin's material also get their places on the livery.
 */
#include "body_mesh.h"

#include <algorithm>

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

void cBodyMesh::AddPanel(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing, std::optional<LIVERY> zone)
{
    // The cross product of the diagonals points outwards for counter-clockwise corners. With three
    // corners back() is corners[2], which then counts twice in the middle.
    const fvector outwards = FCrossProduct(corners[2] - corners[0], corners.back() - corners[1]);
    const fvector middle = (corners[0] + corners[1] + corners[2] + corners.back()) * 0.25f;
    const LIVERY  seen = zone.value_or(FindLiveryZone(outwards, middle));
    const auto    first = static_cast<uint32_t>(mesh.vertices.size());
    const size_t  firstFace = mesh.faces.size();
    for (const fvector& place : corners)
    {
        const T_PICTURE_PLACE on = material == m_skin ? FindOnLivery({seen, place}) : T_PICTURE_PLACE{};
        mesh.vertices.push_back({place, on.u, on.v});
    }
    mesh.AddTriangle(first, first + 1, first + 2, smoothing);
    if (corners.size() == 4)
        mesh.AddTriangle(first, first + 2, first + 3, smoothing);
    for (size_t face = firstFace; face < mesh.faces.size(); ++face)
        mesh.faces[face].material = material;
}

void cBodyMesh::AddPanelPair(const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing, std::optional<LIVERY> zone)
{
    AddPanel(corners, material, smoothing, zone);
    std::vector<fvector> mirrored(corners.rbegin(), corners.rend());
    std::transform(mirrored.begin(), mirrored.end(), mirrored.begin(), MirrorPoint);
    AddPanel(mirrored, material, smoothing, zone);
}

uint8_t cBodyMesh::NewSurface()
{
    constexpr uint8_t groups = 32;
    // Runs from 6 to 31 and then starts at 6 again: after 31 the remainder is 0, which the maximum
    // lifts past the cab's own groups.
    m_surface = std::max(CAB_SURFACES, static_cast<uint8_t>((m_surface + 1) % groups));
    return m_surface;
}

void cBodyMesh::AddPart(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement)
{
    mesh.Add(part, material, placement);
}

void cBodyMesh::AddPartPair(const T_MODEL_MESH& part, uint16_t material, const FMATRIX& placement)
{
    T_MODEL_MESH placed;
    // Placed before it is mirrored, as the mirror plane is the truck's and not the part's.
    placed.Add(part, material, placement);
    mesh.Add(placed);
    MirrorMesh(&placed);
    mesh.Add(placed);
}
