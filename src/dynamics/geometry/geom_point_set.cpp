/*
 * Collides a body through the vertices of its mesh, each a probe that remembers its present and
 * last place in the world. UpdateWorld moves the probes, after which they are tested against
 * ground triangles, boxes or water, and each touch becomes a contact. Ground touches are kept as a
 * range of the contact table and repeated until the points move or the triangles change. Water
 * triangles go into a list of their own, refilled for each cell. The state that is saved consists
 * of the two places of each point.
 */
#include "dynamics/geometry/geom_point_set.h"

#include <algorithm>
#include <cmath>

#include "dynamics/described_fields.h"
#include "dynamics/geometry/geom_grid.h"
#include "dynamics/geometry/geom_static.h"
#include "vision/collision/collision_frame.h"
#include "vision/scene/object.h"

// --- Making

cGeomPointSet::cGeomPointSet(t_object* object, uint32_t capacity) : cGeomOOBB(object, capacity)
{
    type = GEOM_POINT_SET;
    if (!object)
        return;
    // One point per vertex in the same order; cGeomHull relies on this for its faces.
    points.resize(object->vertexCount);
    for (uint32_t i = 0; i < object->vertexCount; ++i)
    {
        InitRayQuery(&points[i]);
        points[i].localPosition = object->vertices[i].position;
    }
}

// The list of water triangles is left out on purpose: the destructor frees it, and a shared one
// would be freed twice.
cGeomPointSet::cGeomPointSet(const cGeomPointSet& other) : cGeomOOBB(other), points(other.points)
{
}

cGeomPointSet::~cGeomPointSet()
{
    FreeTriangleList(&waterTriangles);
}

// --- Places

static void PrefetchBytes(const void* start, size_t size)
{
    // One hint per 64 bytes, so 200 bytes take four. A prefetch changes no data.
    constexpr size_t line = 64;
    for (size_t offset = 0; offset < size; offset += line)
        __builtin_prefetch(static_cast<const uint8_t*>(start) + offset);
}

void cGeomPointSet::Prefetch() const
{
    // Triangles are stored in groups of four, so a quarter of a group is the share of one.
    constexpr size_t triangleSize = sizeof(T_TRIANGLE_GROUP) / 4;
    PrefetchBytes(points.data(), points.size() * sizeof(T_PROBE));
    PrefetchBytes(triangles.groups, triangles.count * triangleSize);
}

void cGeomPointSet::UpdateWorld()
{
    m_hasProbed = false;
    const FMATRIX place = *matrix;
    for (T_PROBE& point : points)
    {
        // The old place must be saved before the next line overwrites it.
        point.mLastWorldPos = point.mWorldPos;
        point.mWorldPos = MovePoint(place, point.localPosition);
    }
}

void cGeomPointSet::ResetHistory()
{
    // Brings the points to where the matrix now stands; the loop then drops the old places, so a
    // body that was set down elsewhere has no path from there.
    UpdateWorld();
    for (T_PROBE& point : points)
        point.mLastWorldPos = point.mWorldPos;
}

void cGeomPointSet::CollectTriangles(const cGeom* other)
{
    // Names cGeom because the version of cGeomOOBB in between does nothing.
    cGeom::CollectTriangles(other);
}

// --- Against triangles

static FMATRIX TouchFrame(const T_PROBE& point, const T_TRIANGLE_LIST& list, uint32_t place)
{
    const fvector normal = NormalAt(list, place);
    // Place 6 is the third triangle of the second group: group 1, slot 2.
    const fvector tangent = list.groups[place / 4].tangent.Get(place % 4);
    return MakeContactFrame(tangent, FCrossProduct(normal, tangent), normal, point.mWorldPos);
}

const T_COLLISION_TRIANGLE* ProbeTriangles(T_PROBE* point, const T_TRIANGLE_LIST& list, FMATRIX* frame, const fvector* offset)
{
    // FindTouch answers list.count when nothing is touched; the frame is then left unwritten. A
    // null offset means the triangles are already in world places.
    const uint32_t place = FindTouch(point, list, offset ? *offset : fvector{});
    if (place == list.count)
        return nullptr;
    *frame = TouchFrame(*point, list, place);
    return list.entries[place];
}

// Gives at most one contact per point. The offset is for lists that lie around another origin,
// such as the water's.
bool cGeomPointSet::ReportTouches(const T_TRIANGLE_LIST& list, const fvector& triangleOffset)
{
    bool hasTouched = false;
    for (T_PROBE& point : points)
    {
        const uint32_t place = FindTouch(&point, list, triangleOffset);
        if (place == list.count)
            continue;
        const FMATRIX frame = TouchFrame(point, list, place);
        AddTriangleContact(this, list.entries[place], &frame, point.depth);
        hasTouched = true;
    }
    return hasTouched;
}

bool cGeomPointSet::CollideOctree(cGeom* other)
{
    // Both directions of a pair come here, and the contacts count twice: the springs are tuned to that. The points need
    // to be tested only once.
    if (m_hasProbed)
        RepeatContacts(m_groundContacts);
    else if (ContactTable)
    {
        // The range is half open: with 10 contacts before and 13 after, it holds 10 to 12, and the
        // next call repeats these three.
        m_groundContacts.first = ContactTable->count;
        ReportTouches(triangles);
        m_groundContacts.end = ContactTable->count;
        m_hasProbed = true;
    }
    return m_groundContacts.end > m_groundContacts.first;
}

void cGeomPointSet::SetTriangleCount(uint32_t count)
{
    cGeom::SetTriangleCount(count);
    // The touches were found with the old list, so the next test has to probe again.
    m_hasProbed = false;
}

// --- Against boxes

bool ProbeBox(T_PROBE* point, const cGeomOOBB* box, const FMATRIX& intoBox, FMATRIX* frame)
{
    // Set before the test, so a point outside the box does not keep the depth of an earlier probe.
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
    // The inverse is the same for all points and is worked out once, before the loop.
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
    // Follows the capacity of the ground list and allocates again only when that has changed;
    // otherwise the storage is reused.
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
    auto*         grid = static_cast<cGeomGrid*>(other);
    const fvector centre = WorldCentre();
    bool          hasTouched = false;
    grid->ForEachCellNear(centre, radius, [&](const fvector& cell)
    {
        // The cells share one list, so the touches of a cell must be reported before the next cell
        // empties it. The triangles lie around the origin, which is why the cell's centre goes
        // along as the offset.
        grid->GatherGridTriangles(centre, radius, cell, EmptyWaterTriangles());
        hasTouched |= ReportTouches(waterTriangles, cell);
    });
    return hasTouched;
}

// --- State

static constexpr T_FIELD_DESC POINT_FIELDS[] = {
    {"mWorldPos", DESCRIBE_FIELD(T_PROBE, mWorldPos, FIELD_FLOAT)},
    {"mLastWorldPos", DESCRIBE_FIELD(T_PROBE, mLastWorldPos, FIELD_FLOAT)},
};
static constexpr T_FIELD_TABLE POINT_TABLE = {POINT_FIELDS, std::size(POINT_FIELDS)};
// Two fields of three floats at 4 bytes each. This has to agree with POINT_FIELDS, since
// CompareState steps through the streams by it.
static constexpr uint32_t      POINT_STATE_SIZE = 24;

uint32_t cGeomPointSet::GetStateSize() const
{
    // 100 points take 2400 bytes. The number of points is not stored, so a state fits only a shape
    // with the same count.
    return POINT_STATE_SIZE * static_cast<uint32_t>(points.size());
}

void cGeomPointSet::SaveState(cByteWriter& stream) const
{
    for (const T_PROBE& point : points)
        SaveDescribedFields(POINT_TABLE, &point, stream);
}

void cGeomPointSet::LoadState(cByteReader& stream)
{
    for (T_PROBE& point : points)
        LoadDescribedFields(POINT_TABLE, &point, stream);
}

void cGeomPointSet::CompareState(cByteReader& current, cByteReader& recorded) const
{
    for (size_t i = 0; i < points.size(); ++i)
    {
        // Both streams are advanced for each point, even if one yields nothing, so they stay in
        // step.
        const uint8_t* states[] = {current.Take(POINT_STATE_SIZE), recorded.Take(POINT_STATE_SIZE)};
        if (states[0] && states[1])
            CompareDescribedFields(POINT_TABLE, states[0], states[1]);
    }
}
