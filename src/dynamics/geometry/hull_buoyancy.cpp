#include <algorithm>
#include <cmath>

#include "dynamics/body.h"
#include "dynamics/geometry/geom_grid.h"
#include "dynamics/geometry/geom_hull.h"
#include "vision/object.h"
#include "vision/vertex_table.h"

// --- Which points are under water

// The segment against a triangle that the offset moves.
static bool SegmentHitsTriangle(const T_COLLISION_TRIANGLE& triangle, const fvector& from, const fvector& to, const fvector& offset, fvector* hit)
{
    const fvector way = to - from;
    const float   along = FDotProduct(triangle.normal, way);
    if (along == 0.0f)
        return false;
    const fvector corner = triangle.corners[0] + offset;
    const float   share = FDotProduct(triangle.normal, corner - from) / along;
    if (!(share >= 0.0f && share <= 1.0f))
        return false;
    const fvector crossing = from + way * share;
    if (!IsInsideTriangle(triangle, crossing - corner))
        return false;
    *hit = crossing;
    return true;
}

// True when the surface lies between the point and the place above the hull.
static bool ProbeWaterFaces(T_PROBE* point, const fvector& above, const T_TRIANGLE_LIST& surface, const fvector& offset)
{
    for (uint32_t i = 0; i < surface.count; ++i)
    {
        const T_COLLISION_TRIANGLE& triangle = *surface.entries[i];
        if (!SegmentHitsTriangle(triangle, above, point->mWorldPos, offset, &point->hitPoint))
            continue;
        point->normal = triangle.normal;
        point->depth = -FDist(&point->mWorldPos, &point->hitPoint);
        return true;
    }
    return false;
}

bool cGeomHull::FloatHullPoints(const fvector& waterOffset)
{
    constexpr float height = 10.0f;             // m above the hull's centre, out of the water
    constexpr float leastUpright = 0.5f;        // a hull that leans more has its own top under water
    fvector up = AxisOf(owner->body->worldMatrix, 2);
    if (up.z < leastUpright)
        up = {0, 0, 1};

    const fvector above = centre.mWorldPos + up * height;
    bool isAnyWet = false;
    for (T_PROBE& point : points)
        isAnyWet |= ProbeWaterFaces(&point, above, waterTriangles, waterOffset);
    return isAnyWet;
}

// --- What the water does to a face

namespace
{

struct T_BUOYANCY
{
    float   volume;         // displaced by the face
    fvector centre;         // of that volume, in the world
};

}

// Where the edge from a wet corner leaves the water, whose surface is known above that corner.
static fvector LeavingPoint(const T_PROBE& wet, const T_PROBE& dry)
{
    constexpr float parallel = 1e-19f;
    const fvector edge = dry.mWorldPos - wet.mWorldPos;
    const float   rise = FDotProduct(wet.normal, edge);
    if (!(rise > parallel))
        return wet.mWorldPos;
    return wet.mWorldPos + edge * (FDotProduct(wet.normal, wet.hitPoint - wet.mWorldPos) / rise);
}

static T_BUOYANCY OneCornerWet(const T_PROBE& wet, const T_PROBE& next, const T_PROBE& last)
{
    const fvector exit1 = LeavingPoint(wet, next);
    const fvector exit2 = LeavingPoint(wet, last);
    return {TetrahedronVolume(wet.mWorldPos, wet.hitPoint, exit1, exit2),
            wet.mWorldPos * 0.25f + (exit2 + wet.hitPoint + exit1) * 0.25f};
}

static T_BUOYANCY TwoCornersWet(const T_PROBE& dry, const T_PROBE& wet1, const T_PROBE& wet2)
{
    const fvector exit1 = LeavingPoint(wet1, dry);
    const fvector exit2 = LeavingPoint(wet2, dry);
    const float   volume = TetrahedronVolume(wet1.mWorldPos, wet2.hitPoint, exit1, exit2) +
                         TetrahedronVolume(wet1.mWorldPos, wet1.hitPoint, exit2, wet2.mWorldPos) +
                         TetrahedronVolume(wet2.mWorldPos, wet2.hitPoint, wet1.hitPoint, exit2);
    const fvector sum = wet2.mWorldPos + exit2 + exit1 + wet1.hitPoint + wet2.hitPoint + wet1.mWorldPos;
    return {volume, sum * (1.0f / 6.0f)};
}

void cGeomHull::HullFaceBuoyancy(const fvector& worldCentre, const T_HULL_FACE& face)
{
    const T_PROBE* corners[3] = {&points[face.corners[0]], &points[face.corners[1]], &points[face.corners[2]]};
    const auto     isWet = [&](int corner) { return corners[corner % 3]->depth <= 0.0f; };
    const int      wetCorners = isWet(0) + isWet(1) + isWet(2);
    if (wetCorners == 0)
        return;

    // The corner that differs from the two others comes first.
    int first = 0;
    while (wetCorners < 3 && isWet(first) != (wetCorners == 1))
        ++first;
    const T_PROBE& a = *corners[first];
    const T_PROBE& b = *corners[(first + 1) % 3];
    const T_PROBE& c = *corners[(first + 2) % 3];

    T_RIGID_BODY* body = owner->body;
    T_BUOYANCY    buoyancy;
    fvector       localCentre;
    if (wetCorners == 3)
    {
        buoyancy = {face.centreVolume - TetrahedronVolume(worldCentre, a.hitPoint, b.hitPoint, c.hitPoint),
                    (a.hitPoint + b.hitPoint + c.hitPoint) * (1.0f / 3.0f)};
        localCentre = (MovePoint(body->inverseMatrix, buoyancy.centre) + face.centroid) * 0.5f;
    }
    else
    {
        buoyancy = wetCorners == 1 ? OneCornerWet(a, b, c) : TwoCornersWet(a, b, c);
        localCentre = MovePoint(body->inverseMatrix, buoyancy.centre);
    }
    if (!(buoyancy.volume > 0.0f))
        return;

    constexpr float weightOfWater = 1000.0f * 9.81f;        // N a cubic metre
    constexpr float largestAcceleration = 30.0f;            // m/s^2, from one face
    const float   size = std::min(buoyancy.volume * weightOfWater, largestAcceleration * body->mass);
    const FMATRIX& m = body->worldMatrix;
    const fvector force = fvector{m.m[2], m.m[6], m.m[10]} * size;      // upwards, in the body's axes
    body->force += force;
    body->torque += FCrossProduct(localCentre, force);
    owner->RecordForce(localCentre, force);
}

// --- The hull on the water

bool cGeomHull::CollideGrid(cGeom* other)
{
    constexpr float halfDiagonal = 0.5f * 1.4142135f;
    constexpr float reserve = 5.0f;             // m around the hull
    auto* grid = static_cast<cGeomGrid*>(other);
    const t_object* water = grid->water.coarse;
    const t_vt* table = water && water->vertexTables ? FirstOf<t_vt>(*water->vertexTables) : nullptr;
    if (!table || !owner || !owner->body)
        return false;

    for (T_PROBE& point : points)
        point.depth = PROBE_MISSED;
    const fvector worldCentre = WorldCentre();
    const float   reach = radius + grid->water.cellSize * halfDiagonal;
    bool isAnyWet = false;

    // Two triangles make a cell; the edge between them is its diagonal.
    for (uint32_t face = 0; face + 1 < table->faceCount; face += 2)
    {
        const fvector middle = (FaceCorner(table, face, 1)->point->position + FaceCorner(table, face, 2)->point->position) * 0.5f;
        const fvector cell = MovePoint(water->relativeMatrix, middle);
        if (FDist(&cell, &worldCentre) > reach)
            continue;
        const fvector cellOffset = {cell.x, cell.y, 0.0f};
        grid->GatherGridTriangles(centre.mWorldPos, radius + reserve, cellOffset, EmptyWaterTriangles());
        isAnyWet |= FloatHullPoints(cellOffset);
    }
    if (isAnyWet)
        for (const T_HULL_FACE& face : faces)
            HullFaceBuoyancy(worldCentre, face);
    return isAnyWet;
}
