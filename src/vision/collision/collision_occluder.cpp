/*
 * Hides objects behind a closed mesh. Init copies the owner's triangles into a Hull; BuildPlanes
 * then bounds the hidden volume for one eye by the planes of the faces that look at it and by
 * planes from the eye through the silhouette. TestSphere and TestObject only read those planes, so
 * they answer for the eye of the last BuildPlanes, and before the first one nothing is hidden.
 */
#include "vision/collision/collision_occluder.h"

#include <algorithm>

#include "picasso/draw/draw.h"
#include "vision/scene/scene.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"

// --- The hull

bool Hull::Init(const t_object* hullOwner)
{
    // Adds to the lists without clearing them, so a hull is meant to be set up once.
    owner = hullOwner;
    for (uint32_t i = 0; i < owner->vertexCount; ++i)
        vertices.push_back(owner->vertices[i].position);
    if (!owner->vertexTables)
        return false;
    for (const t_vt* table : *owner->vertexTables)
    {
        if (!(table->format & VT_INDEXED))
            continue;
        for (uint32_t face = 0; face < table->faceCount; ++face)
        {
            T_TRIANGLE triangle = {};
            // The distance from the start of the owner's vertices is the index, which fits the
            // copy made above because that keeps their order.
            for (uint32_t corner = 0; corner < 3; ++corner)
                triangle.corners[corner] = static_cast<uint16_t>(FaceCorner(table, face, corner)->point - owner->vertices);
            triangles.push_back(triangle);
        }
    }
    return !triangles.empty();
}

std::vector<fvector> Hull::WorldVertices() const
{
    FMATRIX matrix;
    CalcAbsoluteMatrix(owner, &matrix);
    std::vector<fvector> moved(vertices.size());
    for (size_t i = 0; i < vertices.size(); ++i)
        ApplyFMatrixFV(&matrix, &vertices[i], &moved[i]);
    return moved;
}

// --- The volume behind it

bool HullOccluder::Init(const t_object* owner)
{
    GetObjectWorldPos(owner, &m_centre);
    return m_hull.Init(owner);
}

// An edge that two visible faces share is no part of the silhouette.
void HullOccluder::ToggleEdge(uint16_t from, uint16_t to)
{
    // The direction is ignored, because two neighbouring faces usually run along their common edge
    // in opposite ways.
    const auto isSame = [&](const Hull::T_EDGE& edge)
    {
        return (edge.from == from && edge.to == to) || (edge.from == to && edge.to == from);
    };
    const auto found = std::find_if(m_silhouette.begin(), m_silhouette.end(), isSame);
    // An edge seen once stays, one seen twice goes. For a cube viewed squarely from the front, the
    // diagonal of the front face cancels out and its four sides remain.
    if (found == m_silhouette.end())
        m_silhouette.push_back({from, to});
    else
        m_silhouette.erase(found);
}

void HullOccluder::BuildPlanes(const fvector* eye)
{
    m_planes.clear();
    m_silhouette.clear();
    const std::vector<fvector> vertices = m_hull.WorldVertices();
    for (const Hull::T_TRIANGLE& triangle : m_hull.triangles)
    {
        FPLANE plane;
        MakeFPlane(&plane, &vertices[triangle.corners[0]], &vertices[triangle.corners[1]], &vertices[triangle.corners[2]]);
        // Faces turned away or seen edge-on add nothing. When no face looks at the eye, no planes
        // are left and the occluder hides nothing.
        if (FPlaneDistance(&plane, eye) <= 0.0f)
            continue;
        m_planes.push_back(plane);
        for (int i = 0; i < 3; ++i)
            ToggleEdge(triangle.corners[i], triangle.corners[(i + 1) % 3]);
    }

    for (const Hull::T_EDGE& edge : m_silhouette)
    {
        const fvector& from = vertices[edge.from];
        FPLANE& plane = m_planes.emplace_back();
        MakeFPlane(&plane, &from, &vertices[edge.to], eye);
        // Which way the new plane faces depends on the order of the edge's ends, so it is turned
        // until the owner's centre lies behind it. Normal and distance change sign together to
        // keep the same plane.
        if (FPlaneDistance(&plane, &m_centre) > 0.0f)
            plane = {-plane.normal, -plane.d};
    }
}

T_OCCLUSION HullOccluder::TestSphere(const fvector* centre, float radius) const
{
    if (m_planes.empty())
        return OCCLUSION_VISIBLE;
    for (const FPLANE& plane : m_planes)
    {
        const float distance = FPlaneDistance(&plane, centre);
        if (distance > radius)
            return OCCLUSION_VISIBLE;
        // Returns at the first plane the sphere cuts; a later plane might still have shown it to
        // be wholly outside. With radius 2, distances of -5 and -3 give hidden, -5 and -1 partly.
        if (distance > -radius)
            return OCCLUSION_PARTLY;
    }
    return OCCLUSION_HIDDEN;
}

bool HullOccluder::TestObject(const t_object* object) const
{
    fvector corners[8];
    GetObjectBoxCorners(object, corners);
    // The box is convex, so eight corners behind a plane put all of it behind. A corner exactly on
    // the plane counts as hidden.
    for (const FPLANE& plane : m_planes)
        for (const fvector& corner : corners)
            if (FPlaneDistance(&plane, &corner) > 0.0f)
                return false;
    // Without planes the loops reject nothing, so the empty volume has to be ruled out here.
    return !m_planes.empty();
}

// --- What the tools show

void HullOccluder::Draw() const
{
    constexpr uint32_t edgeColour = 0xFF606060;
    constexpr uint32_t silhouetteColour = 0xFFFF0000;
    constexpr float    normalLength = 5.0f;
    const std::vector<fvector> vertices = m_hull.WorldVertices();
    for (size_t i = 0; i < m_hull.triangles.size(); ++i)
    {
        const Hull::T_TRIANGLE& triangle = m_hull.triangles[i];
        const fvector corners[3] = {vertices[triangle.corners[0]], vertices[triangle.corners[1]], vertices[triangle.corners[2]]};
        for (int corner = 0; corner < 3; ++corner)
            Draw3DLine(&corners[corner], &corners[(corner + 1) % 3], edgeColour);
        // The low three bits of the index pick the colour, to tell neighbours apart: triangle 5
        // sets bits 1 and 4 and gets 0x3FFF00FF.
        const uint32_t fill = 0x3F000000u | (i & 1 ? 0x0000FF : 0) | (i & 2 ? 0x00FF00 : 0) | (i & 4 ? 0xFF0000 : 0);
        Draw3DTriangle(&corners[0], &corners[1], &corners[2], fill);

        const fvector centroid = (corners[0] + corners[1] + corners[2]) * (1.0f / 3.0f);
        FPLANE plane;
        MakeFPlane(&plane, &corners[0], &corners[1], &corners[2]);
        const fvector tip = centroid + plane.normal * normalLength;
        Draw3DLine(&centroid, &tip, silhouetteColour);
    }
    for (const Hull::T_EDGE& edge : m_silhouette)
        Draw3DLine(&vertices[edge.from], &vertices[edge.to], silhouetteColour);
}
