// What the static collision holds near a shape, in a camera's view or under a point. Results are in the octree's order,
// each triangle once, and the same in every run.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "vision/collision/collision_octree.h"

// --- Which cells a query may touch
struct cOctreeFindInfo
{
    virtual ~cOctreeFindInfo() = default;
    virtual bool Test(const fvector& min, const fvector& max) const = 0;

    // A bit for each eighth of a cell that is touched itself.
    virtual uint32_t TestChildren(const T_OCTREE_CELL& cell) const;
};

struct cSphereFindInfo final : cOctreeFindInfo
{
    cSphereFindInfo(const fvector& queryCentre, float queryRadius) : centre(queryCentre), radius(queryRadius) {}
    bool     Test(const fvector& min, const fvector& max) const override;   // with the sphere's bounding cube
    uint32_t TestChildren(const T_OCTREE_CELL& cell) const override;

    fvector centre;
    float   radius;
};

struct cCameraFindInfo final : cOctreeFindInfo
{
    explicit cCameraFindInfo(const FPLANE* planes) : viewPlanes(planes) {}
    bool Test(const fvector& min, const fvector& max) const override;       // with the cell's bounding sphere

    const FPLANE* viewPlanes;
};

// Each adds to the list until it is full and returns how many it added.
uint32_t OctreeSphereQuery(const T_OCTREE* octree, const fvector* centre, float radius, T_TRIANGLE_LIST* list);

// The motion is that of the scene against the box: the box's own, negated.
uint32_t OctreeBoxQuery(const T_OCTREE* octree, const fvector* boxCentre, const fvector* boxHalf, const fvector* motion,
                        T_TRIANGLE_LIST* list);

// Triangles in view whose objects receive shadows. The six view planes of a 3D context.
uint32_t OctreeCameraQuery(const T_OCTREE* octree, const FPLANE* viewPlanes, T_TRIANGLE_LIST* list);

// True unless the sphere lies behind a side or the near plane. The far plane is not tested.
bool SphereMayBeSeen(const FPLANE* viewPlanes, const fvector* centre, float radius);

struct T_SWEPT_BOX
{
    fvector centre;
    fvector half;
};

// Whether b meets a while it moves by the motion. Enter and exit are times from 0 to 1; both are 0 for boxes that overlap.
bool SweptBoxTest(const T_SWEPT_BOX& a, const T_SWEPT_BOX& b, const fvector& motion, float* enter, float* exit);

// The same test of one box against many triangles. Most of them lie outside the box around its whole way, which takes one
// branch to tell.
class cBoxSweep
{
public:
    cBoxSweep(const T_SWEPT_BOX& box, const fvector& motion);

    bool Meets(const T_COLLISION_TRIANGLE& triangle) const
    {
        const fvector way = triangle.boxCentre - m_middle, most = triangle.boxHalf + m_reach;
        if (std::max({std::fabs(way.x) - most.x, std::fabs(way.y) - most.y, std::fabs(way.z) - most.z}) > 0.0f)
            return false;
        float enter, exit;
        return SweptBoxTest(m_box, {triangle.boxCentre, triangle.boxHalf}, m_motion, &enter, &exit);
    }

private:
    T_SWEPT_BOX m_box;
    fvector     m_motion;
    fvector     m_middle, m_reach;      // of the box around the whole way
};

// Triangles of the leaves around a sphere; one that stands in several leaves may come several times. Returns their number.
uint32_t FindTrianglesNearPoint(const t_scene* scene, const fvector* point, float radius, const T_COLLISION_TRIANGLE** out, uint32_t max);

// --- A point on its way through the tests
struct T_PROBE
{
    fvector localPosition;
    fvector mWorldPos;
    fvector mLastWorldPos;      // of the update before
    float   depth;              // signed distance, negative below the surface; PROBE_MISSED when nothing was hit
};
constexpr float PROBE_MISSED = 1.0e10f;

// Clears the positions and the depth. Needed before the first use.
void InitRayQuery(T_PROBE* probe);

// The triangle on the vertical through the probe's mWorldPos that lies nearest to it in steps of half a cell, or null.
// Fills a contact frame (tangent, binormal, normal, the point) and the probe's depth; outPosition, when given, gets the
// position at which the search ended.
const T_COLLISION_TRIANGLE* OctreeRayCast(T_PROBE* probe, const t_scene* scene, FMATRIX* frame, fvector* outPosition);
