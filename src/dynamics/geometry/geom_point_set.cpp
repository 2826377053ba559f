#include "dynamics/geometry/geom_point_set.h"

#include <algorithm>
#include <cmath>

#include "dynamics/contact.h"
#include "dynamics/described_fields.h"
#include "dynamics/geometry/geom_grid.h"
#include "dynamics/geometry/geom_static.h"
#include "vision/collision_frame.h"
#include "vision/object.h"
#include "vuzivov/float4.h"

// --- Making

cGeomPointSet::cGeomPointSet(t_object* object, uint32_t capacity) : cGeomOOBB(object, capacity)
{
    type = GEOM_POINT_SET;
    if (!object)
        return;
    points.resize(object->vertexCount);
    for (uint32_t i = 0; i < object->vertexCount; ++i)
    {
        InitRayQuery(&points[i]);
        points[i].localPosition = object->vertices[i].position;
    }
}

cGeomPointSet::cGeomPointSet(const cGeomPointSet& other) : cGeomOOBB(other), points(other.points)
{
}

cGeomPointSet::~cGeomPointSet()
{
    FreeTriangleList(&waterTriangles);
}

// --- Places

void cGeomPointSet::UpdateWorld()
{
    m_hasProbed = false;
    for (T_PROBE& point : points)
    {
        point.mLastWorldPos = point.mWorldPos;
        point.mWorldPos = MovePoint(*matrix, point.localPosition);
    }
}

void cGeomPointSet::ResetHistory()
{
    UpdateWorld();
    for (T_PROBE& point : points)
        point.mLastWorldPos = point.hitPoint = point.mWorldPos;
}

void cGeomPointSet::CollectTriangles(const cGeom* other)
{
    cGeom::CollectTriangles(other);
}

// --- Against triangles

namespace
{

// Where a point stands against one triangle.
struct T_TRIANGLE_TOUCH
{
    float   depth;          // behind the plane
    fvector onPlane;        // where it crossed the plane, or the nearest point of it
};

}

static constexpr float DEEPEST_TOUCH = 2.0f;        // m; what lies deeper belongs to another surface

static bool TouchTriangle(const T_COLLISION_TRIANGLE& triangle, const fvector& corner, const fvector& now, const fvector& before,
                          T_TRIANGLE_TOUCH* touch)
{
    const fvector& normal = triangle.normal;
    touch->depth = FDotProduct(normal, corner - now);
    if (!(touch->depth >= 0.0f && touch->depth < DEEPEST_TOUCH))
        return false;

    const float depthBefore = FDotProduct(normal, corner - before);
    if (depthBefore >= 0.0f)
        touch->onPlane = now + normal * touch->depth;
    else
        touch->onPlane = before + (now - before) * (depthBefore / FDotProduct(normal, now - before));
    return IsInsideTriangle(triangle, touch->onPlane - corner);
}

// Whether the point may lie behind one of four planes, near enough to touch. Errs on the safe side by what rounding can
// do to a place some kilometres from the origin.
static bool MayTouch(const T_PLANE_GROUP& group, const fvector& point)
{
    constexpr float rounding = 0.01f;
    const float4 depth = LoadFloat4(group.distance) - LoadFloat4(group.x) * point.x - LoadFloat4(group.y) * point.y -
                         LoadFloat4(group.z) * point.z;
    const auto near = (depth >= -rounding) & (depth < DEEPEST_TOUCH + rounding);
    uint64_t halves[2];
    memcpy(halves, &near, sizeof halves);
    return (halves[0] | halves[1]) != 0;
}

const T_COLLISION_TRIANGLE* ProbeTriangles(T_PROBE* point, const T_TRIANGLE_LIST& list, FMATRIX* frame, const fvector* offset)
{
    const fvector moved = offset ? *offset : fvector{};
    const fvector fromOffset = point->mWorldPos - moved;
    for (uint32_t first = 0; first < list.count; first += 4)
    {
        if (!MayTouch(list.planes[first / 4], fromOffset))
            continue;
        for (uint32_t i = first; i < std::min(first + 4, list.count); ++i)
        {
            const T_COLLISION_TRIANGLE& triangle = *list.entries[i];
            T_TRIANGLE_TOUCH touch;
            if (!TouchTriangle(triangle, triangle.corners[0] + moved, point->mWorldPos, point->mLastWorldPos, &touch))
                continue;
            const fvector tangent = (triangle.corners[1] - triangle.corners[0]) * triangle.inverseEdge1;
            *frame = MakeContactFrame(tangent, FCrossProduct(triangle.normal, tangent), triangle.normal, point->mWorldPos);
            point->depth = -touch.depth;
            point->normal = triangle.normal;
            point->hit = 1;
            return &triangle;
        }
    }
    point->depth = PROBE_MISSED;
    point->hit = 0;
    return nullptr;
}

void cGeomPointSet::ProbePoints(const T_TRIANGLE_LIST& list, const fvector* triangleOffset)
{
    m_touches.clear();
    FMATRIX frame;
    for (T_PROBE& point : points)
        if (const T_COLLISION_TRIANGLE* triangle = ProbeTriangles(&point, list, &frame, triangleOffset))
            m_touches.push_back({triangle, frame, point.depth});
}

bool cGeomPointSet::ReportTouches() const
{
    for (const T_TOUCH& touch : m_touches)
        AddTriangleContact(this, touch.triangle, &touch.frame, touch.depth);
    return !m_touches.empty();
}

bool cGeomPointSet::CollideOctree(cGeom* other)
{
    // Both directions of a pair come here, and the contacts count twice: the springs are tuned to that. The points need
    // to be tested only once.
    if (!m_hasProbed)
        ProbePoints(triangles, nullptr);
    m_hasProbed = true;
    return ReportTouches();
}

void cGeomPointSet::SetTriangleCount(uint32_t count)
{
    cGeom::SetTriangleCount(count);
    m_hasProbed = false;
}

// --- Against boxes

bool ProbeBox(T_PROBE* point, const cGeomOOBB* box, const FMATRIX& intoBox, FMATRIX* frame)
{
    point->depth = PROBE_MISSED;
    const fvector local = MovePoint(intoBox, point->mWorldPos) - box->offset;
    if (!IsInsideBox(local, box->halfExtents))
        return false;
    const T_BOX_FACE face = NearestUprightFace(local, box->halfExtents);
    point->depth = DepthAtFace(face, local, box->halfExtents);
    *frame = MakeFaceFrame(face, *box->matrix, point->mWorldPos);
    return true;
}

bool cGeomPointSet::CollideBox(cGeom* other)
{
    const auto* box = static_cast<const cGeomOOBB*>(other);
    FMATRIX intoBox, frame;
    InverseRigidFMatrix(box->matrix, &intoBox);
    bool hasTouched = false;
    for (T_PROBE& point : points)
        if (ProbeBox(&point, box, intoBox, &frame))
            hasTouched = AddContact(this, box, &frame, point.depth) != nullptr;
    return hasTouched;
}

// --- Against the water

T_TRIANGLE_LIST* cGeomPointSet::EmptyWaterTriangles()
{
    if (waterTriangles.capacity != triangles.capacity)
    {
        FreeTriangleList(&waterTriangles);
        InitTriangleList(&waterTriangles, triangles.capacity);
    }
    waterTriangles.count = 0;
    return &waterTriangles;
}

bool cGeomPointSet::CollideGrid(cGeom* other)
{
    auto* grid = static_cast<cGeomGrid*>(other);
    if (!grid->water.coarse || grid->water.coarse->vertexCount == 0)
        return false;
    const fvector centre = WorldCentre();
    const fvector origin = grid->water.coarse->vertices[0].position;
    const float   cell = grid->water.cellSize;
    const fvector cellCentre = {std::floor((centre.x - origin.x) / cell) * cell + origin.x + cell * 0.5f,
                                std::floor((centre.y - origin.y) / cell) * cell + origin.y + cell * 0.5f, origin.z};
    grid->GatherGridTriangles(centre, radius, cellCentre, EmptyWaterTriangles());
    ProbePoints(waterTriangles, &cellCentre);
    m_hasProbed = false;
    return ReportTouches();
}

// --- State

static constexpr T_FIELD_DESC POINT_FIELDS[] = {
    {"mWorldPos", DESCRIBE_FIELD(T_PROBE, mWorldPos, FIELD_FLOAT)},
    {"mLastWorldPos", DESCRIBE_FIELD(T_PROBE, mLastWorldPos, FIELD_FLOAT)},
};
static constexpr T_FIELD_TABLE POINT_TABLE = {POINT_FIELDS, std::size(POINT_FIELDS)};
static constexpr uint32_t      POINT_STATE_SIZE = 24;

uint32_t cGeomPointSet::GetStateSize() const
{
    return POINT_STATE_SIZE * static_cast<uint32_t>(points.size());
}

void cGeomPointSet::SaveState(uint8_t*& stream) const
{
    for (const T_PROBE& point : points)
        SaveDescribedFields(POINT_TABLE, &point, stream);
}

void cGeomPointSet::LoadState(const uint8_t*& stream)
{
    for (T_PROBE& point : points)
        LoadDescribedFields(POINT_TABLE, &point, stream);
}

void cGeomPointSet::CompareState(const uint8_t*& current, const uint8_t*& recorded) const
{
    for (size_t i = 0; i < points.size(); ++i)
    {
        CompareDescribedFields(POINT_TABLE, current, recorded);
        current += POINT_STATE_SIZE;
        recorded += POINT_STATE_SIZE;
    }
}
