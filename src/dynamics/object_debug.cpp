/*
 * Draws what the physics knows about an object over its model, as far as the world's debug flags
 * ask for it. DrawObjectDebug takes the world's lock and calls the other functions under it.
 * Aggregates are handled by recursion: DrawShapeDebug visits all children, DrawShapeBounds a
 * single chosen one. Some data is in world space already and some is local and goes through the
 * model's matrix, so the two can lie slightly apart while the model is interpolated.
 */
#include "dynamics/object_debug.h"

#include <algorithm>

#include "dynamics/geometry/geometry.h"
#include "dynamics/object.h"
#include "dynamics/parameters.h"
#include "dynamics/world.h"
#include "vision/render/debug_draw.h"
#include "vision/scene/object.h"

constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF, WHITE = 0xFFFFFFFF;
constexpr float    CROSS_RADIUS = 0.2f;     // m

// --- Shapes

static void DrawPoints(const FMATRIX* matrix, const cGeomPointSet* shape)
{
    // The crosses stand where the points were last moved to, whereas the box follows the given
    // matrix.
    for (const T_PROBE& point : shape->points)
        DrawDebugCross(&point.mWorldPos, GREEN, CROSS_RADIUS);
    DrawDebugBoxMatrix(matrix, &shape->offset, &shape->halfExtents, WHITE, BOX_EDGES);
}

static void DrawFaces(const FMATRIX* matrix, const cGeomHull* hull)
{
    // Returns an address inside the hull's own array, valid as long as the points aren't resized.
    const auto corner = [hull](uint32_t point) { return &hull->points[point].localPosition; };
    for (const T_HULL_FACE& face : hull->faces)
        DrawDebugTriangleMatrix(matrix, corner(face.corners[0]), corner(face.corners[1]), corner(face.corners[2]), RED);
}

void DrawShapeDebug(const FMATRIX* matrix, const cGeom* shape)
{
    if (shape->type == GEOM_SPHERE)
        DrawWireSphere(matrix, &shape->offset, shape->radius, RED);
    else if (shape->type == GEOM_BOX)
    {
        const fvector half = shape->HalfExtents();
        DrawDebugBoxMatrix(matrix, &shape->offset, &half, RED, BOX_EDGES);
    }
    else if (shape->type == GEOM_AGGREGATE)
        for (const cGeom* child : static_cast<const cGeomAggregate*>(shape)->children)
            DrawShapeDebug(matrix, child);
    else if (shape->type == GEOM_HULL)
        DrawFaces(matrix, static_cast<const cGeomHull*>(shape));

    // A hull comes here as well, after its faces, and shows both. The cast relies on a hull being
    // a point set too.
    if (shape->type == GEOM_POINT_SET || shape->type == GEOM_HULL)
        DrawPoints(matrix, static_cast<const cGeomPointSet*>(shape));
}

static void DrawTriangles(const T_TRIANGLE_LIST& list)
{
    for (uint32_t i = 0; i < list.count; ++i)
    {
        const T_COLLISION_TRIANGLE& triangle = *list.entries[i];
        DrawTriangleLines(&triangle.corners[0], &triangle.corners[1], &triangle.corners[2], RED);
        DrawDebugBox(&triangle.boxCentre, &triangle.boxHalf, GREEN, BOX_EDGES);
    }
}

void DrawShapeBounds(const cGeom* shape)
{
    constexpr float roomAboveAndBelow = 1.0f;       // in which an aggregate gathers triangles
    const bool isAggregate = shape->type == GEOM_AGGREGATE;
    fvector half = shape->HalfExtents();
    // A half height of 0.5 m becomes 1.5 m, so the box drawn is 3 m high before it is turned into
    // the world.
    if (isAggregate)
        half.z += roomAboveAndBelow;
    fvector boxCentre, boxHalf;
    GetShapeWorldBox(shape, &half, &boxCentre, &boxHalf);
    DrawDebugBox(&boxCentre, &boxHalf, isAggregate ? WHITE : BLUE, BOX_EDGES);
    if (!isAggregate)
    {
        DrawTriangles(shape->triangles);
        return;
    }
    const auto& children = static_cast<const cGeomAggregate*>(shape)->children;
    // Negative values are raised to 0 first, since converting them to an unsigned number is
    // undefined. Fractions are cut off: 1.9 picks child 1. A number past the last child leaves
    // just the aggregate's box.
    const auto  chosen = static_cast<uint32_t>(std::max(GetDynParam(DYN_GEOM), 0.0f));
    if (chosen < children.size())
        DrawShapeBounds(children[chosen]);
}

// --- Objects

static void DrawForces(const cObject* object, uint32_t colour)
{
    constexpr float    longestHead = 1.0f, headShare = 0.1f;
    constexpr uint32_t segments = 6;
    // Needs a model, which DrawObjectDebug has checked.
    const FMATRIX& place = object->model->relativeMatrix;
    if (object->body)
    {
        DrawDebugCrossMatrix(&place, &object->body->centreOfMass, WHITE, CROSS_RADIUS);
        if (object->body->mFlags & BODY_REMOTE)
            DrawDebugCross(&object->body->target.motion.position, GREEN, CROSS_RADIUS);
    }
    for (const T_FORCE_ARROW& arrow : object->forces)
    {
        const fvector start = MovePoint(place, arrow.start);
        // Taking the difference of two moved points cancels the translation and leaves the turned
        // vector.
        const fvector direction = MovePoint(place, arrow.end) - start;
        // The head grows with the arrow up to a length of 1 m: 0.5 m gives 0.05, 8 m gives 0.1.
        DrawDebugArrow(&start, &direction, colour, std::min(FVectorNorm(&direction), longestHead) * headShare, segments);
    }
}

void DrawObjectDebug(const cObject* object, uint32_t arrowColour)
{
    // Read once, so a flag that changes meanwhile can't take effect halfway. With nothing to show,
    // the lock is never taken and the physics isn't held up.
    const uint32_t shown = DynamicsWorld->debugFlags;
    if (!object->model || shown == 0)
        return;

    // Forces and gathered triangles are those of the last substep: no step may run meanwhile.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (shown & DYN_SHOW_MODELS)
        DrawObjectAxes(object->model, false);
    if (shown & DYN_SHOW_FORCES)
        DrawForces(object, arrowColour);
    if (shown & DYN_SHOW_SHAPES && object->shape)
        DrawShapeDebug(&object->model->relativeMatrix, object->shape);
    if (shown & DYN_SHOW_BOUNDS && object->shape)
        DrawShapeBounds(object->shape);
}
