// Floating: every part of a face that lies under water carries the column of water above it. Faces that look down are
// pushed up by it, those that look up are pushed down, and what is left is the weight of the displaced water.
#include <algorithm>
#include <cmath>

#include "dynamics/body.h"
#include "dynamics/geometry/geom_grid.h"
#include "dynamics/geometry/geom_hull.h"

constexpr float DENSITY = 1000.0f;              // kg/m^3
constexpr float GRAVITY = 9.81f;

namespace
{

// A corner of the part of a face that lies under water.
struct T_WET_CORNER
{
    fvector place;
    float   depth;          // below the surface, m
};

// Sums forces that act on a body, in the world's axes.
class cForceSum
{
public:
    explicit cForceSum(cGeomOwner* owner) : m_owner(owner), m_body(owner->body) {}

    fvector VelocityAt(const fvector& place) const { return m_body->mDQ + FCrossProduct(m_body->worldRotVel, place - m_body->mQ); }

    void Add(const fvector& place, const fvector& force)
    {
        m_force += force;
        m_torque += FCrossProduct(place - m_body->mQ, force);
        m_owner->RecordForce(MovePoint(m_body->inverseMatrix, place), Localize(force));
    }

    // Light bodies that fall onto the water would be thrown back.
    void Apply(float largestAcceleration)
    {
        const float size = FVectorNorm(&m_force), largest = largestAcceleration * m_body->mass;
        const float share = size > largest ? largest / size : 1.0f;
        m_body->force += Localize(m_force) * share;
        m_body->torque += Localize(m_torque) * share;
    }

private:
    fvector Localize(const fvector& v) const
    {
        fvector local;
        ApplyFMatrixRotFV(&m_body->inverseMatrix, &v, &local);
        return local;
    }

    cGeomOwner*   m_owner;
    T_RIGID_BODY* m_body;
    fvector       m_force = {}, m_torque = {};
};

}

// The part of a triangle below the surface has up to four corners. Returns their number.
static int CutAtSurface(const T_WET_CORNER (&triangle)[3], T_WET_CORNER (&wet)[4])
{
    int count = 0;
    for (int i = 0; i < 3; ++i)
    {
        const T_WET_CORNER& from = triangle[i];
        const T_WET_CORNER& to = triangle[(i + 1) % 3];
        if (from.depth > 0.0f)
            wet[count++] = from;
        if ((from.depth > 0.0f) != (to.depth > 0.0f))
            wet[count++] = {from.place + (to.place - from.place) * (from.depth / (from.depth - to.depth)), 0.0f};
    }
    return count;
}

static void AddWaterOn(const T_WET_CORNER& a, const T_WET_CORNER& b, const T_WET_CORNER& c, cForceSum* sum)
{
    constexpr float damping = 0.25f;            // seconds: a sinking face feels the depth that it will have then
    const float depthSum = a.depth + b.depth + c.depth;
    if (!(depthSum > 0.0f))
        return;
    const fvector area = FCrossProduct(b.place - a.place, c.place - a.place) * 0.5f;        // out of the hull
    const fvector centre = (a.place * (depthSum + a.depth) + b.place * (depthSum + b.depth) + c.place * (depthSum + c.depth)) *
                           (0.25f / depthSum);
    const fvector velocity = sum->VelocityAt(centre);
    const float   column = -area.z * (depthSum / 3.0f - velocity.z * damping);

    // Water that is in the way of a face that sinks or rises resists. Nothing brakes a hull along the surface.
    const float pushing = std::max(velocity.z * area.z, 0.0f);
    const float resistance = -0.5f * DENSITY * area.z * pushing * pushing / std::max(FDotProduct(area, area), 1e-12f);
    sum->Add(centre, {0, 0, resistance + column * DENSITY * GRAVITY});
}

bool cGeomHull::MeasureDepths(cGeomGrid* grid)
{
    bool isOverWater = false, isAnyWet = false;
    grid->ForEachCellNear(WorldCentre(), radius, [&](const fvector& cell)
    {
        if (!isOverWater)
            for (T_PROBE& point : points)
                point.depth = PROBE_MISSED;
        isOverWater = true;
        float height;
        for (T_PROBE& point : points)
            if (point.depth == PROBE_MISSED && grid->FindHeight(point.mWorldPos, cell, &height))
            {
                point.depth = point.mWorldPos.z - height;
                isAnyWet |= point.depth < 0.0f;
            }
    });
    return isAnyWet;
}

void cGeomHull::PushUp() const
{
    constexpr float largestAcceleration = 30.0f;        // m/s^2
    cForceSum sum(owner);
    for (const T_HULL_FACE& face : faces)
    {
        const auto corner = [&](int i) -> T_WET_CORNER { return {points[face.corners[i]].mWorldPos, -points[face.corners[i]].depth}; };
        T_WET_CORNER wet[4];
        const int    count = CutAtSurface({corner(0), corner(1), corner(2)}, wet);
        for (int i = 2; i < count; ++i)
            AddWaterOn(wet[0], wet[i - 1], wet[i], &sum);
    }
    sum.Apply(largestAcceleration);
}

bool cGeomHull::CollideGrid(cGeom* other)
{
    // Both directions of a pair come here, but water carries a hull once.
    if (m_water == other || !owner || !owner->body)
        return m_isWet;
    m_water = other;
    m_isWet = MeasureDepths(static_cast<cGeomGrid*>(other));
    if (m_isWet)
        PushUp();
    return m_isWet;
}
