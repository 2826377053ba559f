// The triangle of the static collision under a point.
#include "vision/collision/collision_query.h"

#include "vision/collision/collision_frame.h"
#include "vision/scene/scene.h"

void InitRayQuery(T_PROBE* probe)
{
    // The depth is a mark for "no cast yet": OctreeRayCast overwrites it even when it finds
    // nothing.
    probe->localPosition = probe->mWorldPos = probe->mLastWorldPos = {};
    probe->depth = PROBE_MISSED;
}

// Seen from above.
static bool IsUnderPoint(const T_COLLISION_TRIANGLE& triangle, const fvector& point)
{
    constexpr float tolerance = 0.0001f;
    const fvector edge1 = triangle.corners[1] - triangle.corners[0];
    const fvector edge2 = triangle.corners[2] - triangle.corners[0];
    const fvector way = point - triangle.corners[0];
    // Solves way = along1 * edge1 + along2 * edge2 in x and y. For corners (0,0), (4,0), (0,4) the
    // point (1,2) gives 0.25 and 0.5, whose sum is below 1: a hit. An exactly upright triangle
    // divides by zero and fails the comparisons.
    const float along1 = (edge2.y * way.x - edge2.x * way.y) / (edge1.x * edge2.y - edge2.x * edge1.y);
    const float along2 = (edge1.x * way.y - edge1.y * way.x) / (edge1.x * edge2.y - edge2.x * edge1.y);
    return along1 >= -tolerance && along1 <= 1.0f + tolerance && along2 >= -tolerance && along2 <= 1.0f + tolerance - along1;
}

static const T_COLLISION_TRIANGLE* FindInLeaf(const t_scene* scene, const fvector& point)
{
    // The first match in the leaf's order wins, not the nearest in height.
    if (const T_OCTREE_LEAF* leaf = FindOctreeLeaf(scene, &point))
        for (const T_COLLISION_TRIANGLE* triangle : *leaf)
            if (IsUnderPoint(*triangle, point))
                return triangle;
    return nullptr;
}

static FMATRIX SurfaceFrame(const T_COLLISION_TRIANGLE& triangle, const fvector& point)
{
    fvector tangent = triangle.corners[1] - triangle.corners[0];
    FVectorNormal(&tangent, &tangent);
    // The normal crossed with the tangent completes a right-handed frame at the queried point.
    return MakeContactFrame(tangent, FCrossProduct(triangle.normal, tangent), triangle.normal, point);
}

static bool IsInside(const T_OCTREE* octree, const fvector& point)
{
    return point.x >= octree->min.x && point.x <= octree->max.x && point.y >= octree->min.y && point.y <= octree->max.y &&
           point.z >= octree->min.z && point.z <= octree->max.z;
}

const T_COLLISION_TRIANGLE* OctreeRayCast(T_PROBE* probe, const t_scene* scene, FMATRIX* frame, fvector* outPosition)
{
    constexpr int maxHeights = 50;
    const fvector start = probe->mWorldPos;
    if (outPosition)
        *outPosition = start;
    probe->depth = 0.0f;
    const T_OCTREE* octree = scene->octree;
    if (!octree)
        return nullptr;
    if (!IsInside(octree, start))
    {
        // Outside the cube the depth is the height above its floor, negative below it.
        probe->depth = start.z - octree->min.z;
        return nullptr;
    }

    // The point's own cell, then one step down, one up, two down, two up ...
    for (int i = 0; i < maxHeights; ++i)
    {
        // step.z is negative, so positive counts go down: i = 0, 1, 2, 3 gives 0, 1, -1, 2. Fifty
        // heights reach 25 steps down and 24 up, each half a finest cell.
        const float   steps = static_cast<float>((i + 1) / 2) * (i % 2 == 0 ? -1.0f : 1.0f);
        const fvector point = {start.x, start.y, start.z + steps * octree->step.z};
        // FindOctreeLeaf also answers for points outside, hence the check. The search goes on
        // after leaving the cube, as the other direction may still be inside.
        const T_COLLISION_TRIANGLE* triangle = IsInside(octree, point) ? FindInLeaf(scene, point) : nullptr;
        if (!triangle)
            continue;
        *frame = SurfaceFrame(*triangle, start);
        // Measured along the normal from the triangle's plane, not straight down; negative behind
        // the surface.
        probe->depth = FDotProduct(triangle->normal, start - triangle->corners[0]);
        // This is the height at which the triangle was found, whereas the frame keeps the starting
        // point.
        if (outPosition)
            *outPosition = point;
        return triangle;
    }
    // On a miss the depth stays 0 and frame is untouched, so only the null result tells.
    return nullptr;
}
