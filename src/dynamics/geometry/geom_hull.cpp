/*
 * Builds the faces of a closed mesh over the points of cGeomPointSet and gathers the ground along
 * its way. The base makes one point per vertex in the same order, so a vertex index also serves as
 * a point index.
 */
#include "dynamics/geometry/geom_hull.h"

#include <utility>

#include "dynamics/geometry/geom_static.h"
#include "dynamics/geometry/sweep.h"
#include "vision/scene/object.h"
#include "vision/scene/vertex_table.h"

// --- Making

// Six times the volume that the faces enclose; negative when they are seen from inside.
static float SignedVolumeOf(const cGeomHull& hull)
{
    float volume = 0.0f;
    for (const T_HULL_FACE& face : hull.faces)
    {
        // Each face adds the signed volume of its tetrahedron with the offset as the tip; in a
        // closed mesh the parts outside cancel.
        const auto corner = [&](int i) { return hull.points[face.corners[i]].localPosition - hull.offset; };
        volume += FDotProduct(corner(0), FCrossProduct(corner(1), corner(2)));
    }
    return volume;
}

cGeomHull::cGeomHull(t_object* object, uint32_t capacity) : cGeomPointSet(object, capacity)
{
    type = GEOM_HULL;
    const t_vt* table = object->vertexTables ? FirstOf(*object->vertexTables) : nullptr;
    // Without an indexed table the hull keeps its points but has no faces.
    if (!table || !(table->format & VT_INDEXED))
        return;
    faces.resize(table->faceCount);
    for (uint32_t i = 0; i < table->faceCount; ++i)
        for (uint32_t corner = 0; corner < 3; ++corner)
            faces[i].corners[corner] = static_cast<uint32_t>(FaceCorner(table, i, corner)->point - object->vertices);
    // Swapping two corners reverses a face, so the corners end up counter-clockwise seen from
    // outside whichever way the mesh was wound.
    if (SignedVolumeOf(*this) < 0.0f)
        for (T_HULL_FACE& face : faces)
            std::swap(face.corners[1], face.corners[2]);
}

void cGeomHull::UpdateWorld()
{
    cGeomPointSet::UpdateWorld();
    // The points have moved, so what was found for the water tested last no longer holds.
    m_water = nullptr;
}

void cGeomHull::CollectTriangles(const cGeom* other)
{
    if (other->type != GEOM_OCTREE)
        return;
    fvector boxCentre, boxHalf;
    GetShapeWorldBox(this, &halfExtents, &boxCentre, &boxHalf);
    const fvector motion = GroundMotion(this) * SWEEP_RESERVE;
    OctreeBoxQuery(static_cast<const cGeomOctree*>(other)->octree, &boxCentre, &boxHalf, &motion, &triangles);
}
