/*
 * Gathers the collision triangles near a sphere, a box, a point or a camera's view from an octree.
 * Each query wraps its shape in a cell test, FindLeaves walks the tree with it, and a finer test
 * then judges the triangles of those leaves. AddMattering joins these steps for the queries that
 * fill a T_TRIANGLE_LIST. The leaf list and the met marks belong to the thread, so one query must
 * end before the same thread begins another.
 */
#include "vision/collision_query.h"

#include <algorithm>
#include <vector>

#include "vision/object.h"
#include "vision/scene.h"

// --- Cells

bool cSphereFindInfo::Test(const fvector& min, const fvector& max) const
{
    // Compares the cell with the cube around the sphere. With radius 1 at the origin a cell that
    // begins at (0.9, 0.9, 0.9) passes, although its corner is about 1.56 away; the triangle tests
    // sort that out.
    return centre.x - radius <= max.x && min.x <= centre.x + radius && centre.y - radius <= max.y &&
           min.y <= centre.y + radius && centre.z - radius <= max.z && min.z <= centre.z + radius;
}

bool cCameraFindInfo::Test(const fvector& min, const fvector& max) const
{
    const fvector centre = (min + max) * 0.5f;
    return SphereMayBeSeen(viewPlanes, &centre, FDist(&min, &max) * 0.5f);
}

bool SphereMayBeSeen(const FPLANE* viewPlanes, const fvector* centre, float radius)
{
    // Right, left, bottom, top, far, near: what lies beyond the far plane is asked for all the same.
    for (const int plane : {0, 1, 2, 3, 5})
        if (IsBehindFPlane(&viewPlanes[plane], centre, radius))
            return false;
    return true;
}

static void CollectOctreeLeaves(const T_OCTREE_BRANCH* branch, const T_OCTREE_CELL& cell, const cOctreeFindInfo& test,
                                std::vector<const T_OCTREE_LEAF*>* leaves)
{
    for (uint32_t index = 0; index < 8; ++index)
    {
        // Nodes don't hold their bounds: a child's cell follows from its parent's and the index,
        // so children must stand in the order in which Child() counts. A rejected cell drops its
        // whole subtree.
        const T_OCTREE_NODE* child = branch->children[index];
        const T_OCTREE_CELL  childCell = cell.Child(index);
        if (!child || !test.Test(childCell.min, childCell.max))
            continue;
        if (child->kind == OCTREE_LEAF)
            leaves->push_back(static_cast<const T_OCTREE_LEAF*>(child));
        else
            CollectOctreeLeaves(static_cast<const T_OCTREE_BRANCH*>(child), childCell, test, leaves);
    }
}

// Good until the thread's next call.
static const std::vector<const T_OCTREE_LEAF*>& FindLeaves(const T_OCTREE* octree, const cOctreeFindInfo& test)
{
    static thread_local std::vector<const T_OCTREE_LEAF*> leaves;
    leaves.clear();
    if (octree)
        CollectOctreeLeaves(octree->root, {octree->min, octree->max}, test, &leaves);
    return leaves;
}

// --- Triangles

namespace
{

// Tells which triangles a query has met before. Each thread keeps its own marks, since several ask the same octree.
class cMetTriangles
{
public:
    explicit cMetTriangles(const T_OCTREE* octree) : m_octree(octree)
    {
        // Marks left from another octree need no clearing: their numbers are older than s_query,
        // so the triangle counts as not met.
        if (s_marks.size() < octree->triangleCount)
            s_marks.resize(octree->triangleCount);
        // Fresh marks are 0, so no query may bear that number. When the counter wraps, old marks
        // could equal new numbers: all are cleared and counting starts again at 1.
        if (++s_query == 0)
        {
            std::fill(s_marks.begin(), s_marks.end(), 0);
            s_query = 1;
        }
    }

    // Marks the triangle while it asks, so a second call in the same query says false. The
    // triangle must lie in this octree's array.
    bool IsNew(const T_COLLISION_TRIANGLE* triangle) const
    {
        uint32_t& mark = s_marks[triangle - m_octree->triangles];
        const bool isNew = mark != s_query;
        mark = s_query;
        return isNew;
    }

private:
    const T_OCTREE* m_octree;
    static thread_local std::vector<uint32_t> s_marks;      // number of the last query that met the triangle
    static thread_local uint32_t              s_query;
};
thread_local std::vector<uint32_t> cMetTriangles::s_marks;
thread_local uint32_t              cMetTriangles::s_query;

}

// Returns how many triangles this call added, as the list may hold some from earlier queries.
// IsNew comes first, so a triangle that didn't matter isn't tested again in the next leaf. A full
// list ends the search.
template <class T_MATTERS>
static uint32_t AddMattering(const T_OCTREE* octree, const cOctreeFindInfo& test, T_MATTERS matters, T_TRIANGLE_LIST* list)
{
    if (!octree)
        return 0;
    const uint32_t before = list->count;
    const cMetTriangles met(octree);
    for (const T_OCTREE_LEAF* leaf : FindLeaves(octree, test))
        for (const T_COLLISION_TRIANGLE* triangle : *leaf)
            if (met.IsNew(triangle) && matters(*triangle) && !AddTriangle(list, triangle))
                return list->count - before;
    return list->count - before;
}

uint32_t OctreeSphereQuery(const T_OCTREE* octree, const fvector* centre, float radius, T_TRIANGLE_LIST* list)
{
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle)
    {
        // The centroid lies in the plane and the normal has unit length, so their product is the
        // distance from the plane. The second test compares squares: radii 3 and 2 reach 5, so up
        // to 25 passes.
        const fvector distance = triangle.centroid - *centre;
        const float   reach = triangle.radius + radius;
        return std::fabs(FDotProduct(distance, triangle.normal)) <= radius && FDotProduct(distance, distance) <= reach * reach;
    };
    return AddMattering(octree, cSphereFindInfo(*centre, radius), matters, list);
}

uint32_t OctreeBoxQuery(const T_OCTREE* octree, const fvector* boxCentre, const fvector* boxHalf, const fvector* motion, T_TRIANGLE_LIST* list)
{
    const T_SWEPT_BOX box = {*boxCentre, *boxHalf};
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle)
    {
        float enter, exit;
        return SweptBoxTest(box, {triangle.boxCentre, triangle.boxHalf}, *motion, &enter, &exit);
    };
    return AddMattering(octree, cSphereFindInfo(*boxCentre, FVectorNorm(boxHalf)), matters, list);
}

uint32_t OctreeCameraQuery(const T_OCTREE* octree, const FPLANE* viewPlanes, T_TRIANGLE_LIST* list)
{
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle)
    {
        return !(triangle.owner->objectFlags & OBJ_DONT_RCV_SHADOW) && SphereMayBeSeen(viewPlanes, &triangle.centroid, triangle.radius);
    };
    return AddMattering(octree, cCameraFindInfo(viewPlanes), matters, list);
}

uint32_t FindTrianglesNearPoint(const t_scene* scene, const fvector* point, float radius, const T_COLLISION_TRIANGLE** out, uint32_t max)
{
    uint32_t count = 0;
    for (const T_OCTREE_LEAF* leaf : FindLeaves(scene->octree, cSphereFindInfo(*point, radius)))
        for (const T_COLLISION_TRIANGLE* triangle : *leaf)
        {
            const fvector distance = *point - triangle->centroid;
            const float   height = FDotProduct(triangle->normal, distance);
            const float   reach = triangle->radius + radius;
            if (height * height > triangle->gram * radius * radius || FDotProduct(distance, distance) > reach * reach)
                continue;
            if (count == max)
                return count;
            out[count++] = triangle;
        }
    return count;
}

// --- Boxes that move

namespace
{

// One axis of the sweep: b's interval moves against a's.
struct T_SWEEP_AXIS
{
    float centreA, halfA;
    float centreB, halfB;
    float motion;

    bool Overlaps() const { return std::fabs(centreB - centreA) <= halfA + halfB; }

    // Narrows the time in which the boxes meet; false when this axis leaves none.
    bool Narrow(float* enter, float* exit) const
    {
        if (motion == 0.0f)
            return Overlaps();
        // way is what b's centre has to cover to stand on a's. copysign turns the reach along the
        // motion, so first comes before last in either direction. With a at 10, b at 0, halves of
        // 1 and a motion of 16, first is (10 - 2) / 16 = 0.5 and last 12 / 16 = 0.75.
        const float way = centreA - centreB;
        const float reach = halfA + halfB;
        const float first = (way - std::copysign(reach, motion)) / motion;
        const float last = (way + std::copysign(reach, motion)) / motion;
        *enter = std::max(*enter, first);
        *exit = std::min(*exit, last);
        return last > 0.0f;
    }
};

}

bool SweptBoxTest(const T_SWEPT_BOX& a, const T_SWEPT_BOX& b, const fvector& motion, float* enter, float* exit)
{
    const T_SWEEP_AXIS axes[3] = {{a.centre.x, a.half.x, b.centre.x, b.half.x, motion.x},
                                  {a.centre.y, a.half.y, b.centre.y, b.half.y, motion.y},
                                  {a.centre.z, a.half.z, b.centre.z, b.half.z, motion.z}};
    *enter = 0.0f;
    *exit = 0.0f;
    // Boxes that overlap at the start get the times 0 and 0, whatever the motion. Otherwise 1 is
    // the end of the motion, so a meeting that would begin later fails at the last comparison.
    if (axes[0].Overlaps() && axes[1].Overlaps() && axes[2].Overlaps())
        return true;
    *exit = 1.0f;
    return axes[0].Narrow(enter, exit) && axes[1].Narrow(enter, exit) && axes[2].Narrow(enter, exit) && *enter <= *exit;
}
