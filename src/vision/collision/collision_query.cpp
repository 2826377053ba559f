/*
 * Collects the static triangles that matter to a sphere, a moving box, a camera's view or a point.
 * Each query pairs a coarse test, which picks octree cells, with a finer one for the triangles in
 * the leaves reached. VisitLeaves tests the root's box, descends through the touched children and
 * hands leaves to a callback, which ends the walk by returning false when the output is full. The
 * three list queries share AddMattering, which also drops duplicates; FindTrianglesNearPoint walks
 * the leaves itself. The swept box test at the end decides for the box query.
 */
#include "vision/collision/collision_query.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "vision/scene/object.h"
#include "vision/scene/scene.h"

// --- Cells

uint32_t cOctreeFindInfo::TestChildren(const T_OCTREE_CELL& cell) const
{
    uint32_t touched = 0;
    for (uint32_t index = 0; index < 8; ++index)
    {
        const T_OCTREE_CELL child = cell.Child(index);
        // The bit's place is the child's index, as VisitLeaves expects: children 0 and 5 give
        // 0b100001.
        touched |= static_cast<uint32_t>(Test(child.min, child.max)) << index;
    }
    return touched;
}

bool cSphereFindInfo::Test(const fvector& min, const fvector& max) const
{
    // Bounds that just meet count as touching.
    return centre.x - radius <= max.x && min.x <= centre.x + radius && centre.y - radius <= max.y &&
           min.y <= centre.y + radius && centre.z - radius <= max.z && min.z <= centre.z + radius;
}

// The cube touches the cell, so only the planes between the eighths can keep it away from one.
uint32_t cSphereFindInfo::TestChildren(const T_OCTREE_CELL& cell) const
{
    // Bit 0 of a child's index means the upper half in x, bit 1 in y, bit 2 in z. So the upper x
    // half is children 1, 3, 5 and 7.
    constexpr uint32_t upperX = 0b10101010, upperY = 0b11001100, upperZ = 0b11110000, all = 0b11111111;
    const fvector middle = cell.Middle();
    const auto sides = [this](float place, float plane, uint32_t upper)
    {
        // Both halves are kept when the cube reaches across the plane: place 4, radius 2 and plane
        // 5 give 2 <= 5 and 6 >= 5.
        return (place - radius <= plane ? all & ~upper : 0) | (place + radius >= plane ? upper : 0);
    };
    // A child must be on a touched side in each axis. Both sides in x, the lower in y (0b00110011)
    // and the upper in z (0b11110000) leave 0b00110000, children 4 and 5.
    return sides(centre.x, middle.x, upperX) & sides(centre.y, middle.y, upperY) & sides(centre.z, middle.z, upperZ);
}

bool cCameraFindInfo::Test(const fvector& min, const fvector& max) const
{
    const fvector centre = (min + max) * 0.5f;
    // Half the diagonal reaches the cell's corners, so the sphere holds the whole cell. It may
    // keep a cell that is just out of view.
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

// Until the function returns false, which is the result then.
template <class T_TEST, class T_FUNCTION>
static bool VisitLeaves(const T_OCTREE_BRANCH* branch, const T_OCTREE_CELL& cell, const T_TEST& test, const T_FUNCTION& function)
{
    // Clears the lowest bit each time, so children come by rising index. That fixed order makes
    // the results the same in every run.
    for (uint32_t touched = test.TestChildren(cell); touched != 0; touched &= touched - 1)
    {
        const auto index = static_cast<uint32_t>(std::countr_zero(touched));
        const T_OCTREE_NODE* child = branch->children[index];
        // An eighth without a node has nothing to visit.
        if (!child)
            continue;
        const bool goesOn = child->kind == OCTREE_LEAF
                                ? function(*static_cast<const T_OCTREE_LEAF*>(child))
                                : VisitLeaves(static_cast<const T_OCTREE_BRANCH*>(child), cell.Child(index), test, function);
        // Passes the stop up through every level of the recursion.
        if (!goesOn)
            return false;
    }
    return true;
}

template <class T_TEST, class T_FUNCTION>
static void VisitLeaves(const T_OCTREE* octree, const T_TEST& test, const T_FUNCTION& function)
{
    // The root needs a test of its own: the sphere's TestChildren compares with the middle planes
    // alone and takes for granted that the cell is touched.
    if (octree && test.Test(octree->min, octree->max))
        VisitLeaves(octree->root, {octree->min, octree->max}, test, function);
}

// --- Triangles

namespace
{

// Tells most of the triangles that a query has looked at before: large ones stand in many leaves. It has no memory of its own
// to ask for, and may forget some.
class cLookedAt
{
public:
    bool IsKnown(const T_COLLISION_TRIANGLE* triangle)
    {
        // Dividing by the alignment drops the part of the address that is the same for all
        // triangles, which would leave places unused.
        const size_t place = reinterpret_cast<uintptr_t>(triangle) / alignof(T_COLLISION_TRIANGLE) % std::size(m_latest);
        // Each place remembers its latest triangle. Two that share a place push each other out, so
        // true is reliable, while false may be given for one seen before.
        return std::exchange(m_latest[place], triangle) == triangle;
    }

private:
    const T_COLLISION_TRIANGLE* m_latest[256] = {};
};

}

template <class T_TEST, class T_MATTERS>
static uint32_t AddMattering(const T_OCTREE* octree, const T_TEST& test, const T_MATTERS& matters, T_TRIANGLE_LIST* list)
{
    const uint32_t before = list->count;
    cLookedAt      lookedAt;
    // Makes up for what cLookedAt forgets. It searches from where this query began, so a triangle
    // that an earlier query put in the list can be added again.
    const auto     isNew = [&](const T_COLLISION_TRIANGLE* triangle)
    { return std::find(list->entries + before, list->entries + list->count, triangle) == list->entries + list->count; };
    VisitLeaves(octree, test, [&](const T_OCTREE_LEAF& leaf)
    {
        // The quick memory comes first and the search through the list after the geometric test,
        // so it runs for few triangles. A failed AddTriangle means a full list and ends the walk.
        for (const T_COLLISION_TRIANGLE* triangle : leaf)
            if (!lookedAt.IsKnown(triangle) && matters(*triangle) && isNew(triangle) && !AddTriangle(list, triangle))
                return false;
        return true;
    });
    return list->count - before;
}

uint32_t OctreeSphereQuery(const T_OCTREE* octree, const fvector* centre, float radius, T_TRIANGLE_LIST* list)
{
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle)
    {
        const fvector distance = triangle.centroid - *centre;
        const float   reach = triangle.radius + radius;
        // The sphere must reach the triangle's plane and also the sphere around the triangle. With
        // radii 1 and 3 the reach is 4, and the squared distance is compared with 16, which saves
        // a root.
        return std::fabs(FDotProduct(distance, triangle.normal)) <= radius && FDotProduct(distance, distance) <= reach * reach;
    };
    return AddMattering(octree, cSphereFindInfo(*centre, radius), matters, list);
}

uint32_t OctreeBoxQuery(const T_OCTREE* octree, const fvector* boxCentre, const fvector* boxHalf,
                        const fvector* motion, T_TRIANGLE_LIST* list)
{
    // Built once per query, so that the box around the whole way is not worked out again for each
    // triangle.
    const cBoxSweep sweep({*boxCentre, *boxHalf}, *motion);
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle) { return sweep.Meets(triangle); };
    return AddMattering(octree, cSphereFindInfo(*boxCentre, FVectorNorm(boxHalf)), matters, list);
}

uint32_t OctreeCameraQuery(const T_OCTREE* octree, const FPLANE* viewPlanes, T_TRIANGLE_LIST* list)
{
    const auto matters = [&](const T_COLLISION_TRIANGLE& triangle)
    {
        // Reads the owner without a check, so triangles in the octree need one.
        return !(triangle.owner->objectFlags & OBJ_DONT_RCV_SHADOW) && SphereMayBeSeen(viewPlanes, &triangle.centroid, triangle.radius);
    };
    return AddMattering(octree, cCameraFindInfo(viewPlanes), matters, list);
}

uint32_t FindTrianglesNearPoint(const t_scene* scene, const fvector* point, float radius, const T_COLLISION_TRIANGLE** out, uint32_t max)
{
    uint32_t count = 0;
    VisitLeaves(scene->octree, cSphereFindInfo(*point, radius), [&](const T_OCTREE_LEAF& leaf)
    {
        for (const T_COLLISION_TRIANGLE* triangle : leaf)
        {
            const fvector distance = *point - triangle->centroid;
            const float   height = FDotProduct(triangle->normal, distance);
            const float   reach = triangle->radius + radius;
            if (height * height > triangle->gram * radius * radius || FDotProduct(distance, distance) > reach * reach)
                continue;
            // Checked before writing, so out needs room for max entries and no more. Repeated
            // triangles use up places too.
            if (count == max)
                return false;
            out[count++] = triangle;
        }
        return true;
    });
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

    // Neither now nor later, and on the same side.
    bool StaysApart() const
    {
        // The offset changes evenly from now to then, so two ends beyond the same side mean no
        // contact between. With reach 2 and now 5, a motion of -2 ends at 3 and stays apart; -8
        // ends at -3 and has passed through.
        const float reach = halfA + halfB;
        const float now = centreB - centreA;
        const float then = now + motion;
        return std::min(now, then) > reach || std::max(now, then) < -reach;
    }

    // Narrows the time in which the boxes meet; false when this axis leaves none.
    bool Narrow(float* enter, float* exit) const
    {
        // Without motion the axis overlaps the whole time or not at all, and the divisions below
        // would be by zero.
        if (motion == 0.0f)
            return Overlaps();
        const float way = centreA - centreB;
        const float reach = halfA + halfB;
        // Copysign makes first the earlier time in either direction. With a at 0, b at 5, reach 2
        // and motion -4, first is (-5 + 2) / -4 = 0.75 and last is (-5 - 2) / -4 = 1.75.
        const float first = (way - std::copysign(reach, motion)) / motion;
        const float last = (way + std::copysign(reach, motion)) / motion;
        *enter = std::max(*enter, first);
        *exit = std::min(*exit, last);
        // A contact that ended before the start is refused here. One that begins after time 1
        // shows up as enter > exit in SweptBoxTest.
        return last > 0.0f;
    }
};

}

bool SweptBoxTest(const T_SWEPT_BOX& a, const T_SWEPT_BOX& b, const fvector& motion, float* enter, float* exit)
{
    // Box a stands still and b carries the whole motion. Enter and exit have a meaning only when
    // the result is true: boxes that stay apart leave them unwritten.
    const T_SWEEP_AXIS axes[3] = {{a.centre.x, a.half.x, b.centre.x, b.half.x, motion.x},
                                  {a.centre.y, a.half.y, b.centre.y, b.half.y, motion.y},
                                  {a.centre.z, a.half.z, b.centre.z, b.half.z, motion.z}};
    if (axes[0].StaysApart() || axes[1].StaysApart() || axes[2].StaysApart())
        return false;
    *enter = 0.0f;
    *exit = 0.0f;
    if (axes[0].Overlaps() && axes[1].Overlaps() && axes[2].Overlaps())
        return true;
    *exit = 1.0f;
    // The axes must overlap at the same time. Contact in x from 0.2 to 0.5 and in y from 0.6 to
    // 0.9 gives enter 0.6 and exit 0.5, so no meeting.
    return axes[0].Narrow(enter, exit) && axes[1].Narrow(enter, exit) && axes[2].Narrow(enter, exit) && *enter <= *exit;
}

cBoxSweep::cBoxSweep(const T_SWEPT_BOX& box, const fvector& motion) : m_box(box), m_motion(motion)
{
    constexpr float rounding = 0.01f;       // m
    // The box itself moves by the negated motion. With centre 0, half 1 and motion 4 it covers -5
    // to 1: the middle is -2 and the reach 3, plus the rounding that keeps Meets from refusing a
    // bare touch too early.
    m_middle = box.centre - motion * 0.5f;
    m_reach = box.half + fvector{std::fabs(motion.x), std::fabs(motion.y), std::fabs(motion.z)} * 0.5f +
              fvector{rounding, rounding, rounding};
}
