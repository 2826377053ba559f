#include "dynamics/geometry/geom_hull.h"

#include "dynamics/geometry/geom_static.h"
#include "dynamics/geometry/sweep.h"
#include "vision/object.h"
#include "vision/vertex_table.h"

// --- Making

float TetrahedronVolume(const fvector& apex, const fvector& a, const fvector& b, const fvector& c)
{
    constexpr float sixth = 1.0f / 6.0f;
    return std::fabs(FDotProduct(apex - a, FCrossProduct(b - a, c - a))) * sixth;
}

cGeomHull::cGeomHull(t_object* object, uint32_t capacity) : cGeomPointSet(object, capacity)
{
    type = GEOM_HULL;
    InitRayQuery(&centre);
    centre.localPosition = MovePoint(object->relativeMatrix, object->centre.position);

    const t_vt* table = object->vertexTables ? FirstOf<t_vt>(*object->vertexTables) : nullptr;
    if (!table || !(table->format & VT_INDEXED))
        return;
    faces.resize(table->faceCount);
    for (uint32_t i = 0; i < table->faceCount; ++i)
    {
        T_HULL_FACE& face = faces[i];
        for (uint32_t corner = 0; corner < 3; ++corner)
            face.corners[corner] = static_cast<uint32_t>(FaceCorner(table, i, corner)->point - object->vertices);
        const fvector& a = points[face.corners[0]].localPosition;
        const fvector& b = points[face.corners[1]].localPosition;
        const fvector& c = points[face.corners[2]].localPosition;
        face.centroid = (a + b + c) * (1.0f / 3.0f);
        face.centreVolume = TetrahedronVolume(centre.localPosition, a, b, c);
    }
}

// --- Places

void cGeomHull::UpdateWorld()
{
    cGeomPointSet::UpdateWorld();
    centre.mLastWorldPos = centre.mWorldPos;
    centre.mWorldPos = centre.hitPoint = MovePoint(*matrix, centre.localPosition);
}

void cGeomHull::ResetHistory()
{
    cGeomPointSet::ResetHistory();
    centre.mLastWorldPos = centre.mWorldPos;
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
