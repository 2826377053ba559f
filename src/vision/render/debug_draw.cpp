/*
 * Draws helper shapes into the 3D view: boxes, spheres, crosses, arrows and axes. Each shape is
 * reduced to points in the world, which go to Draw3DLine or, for arrows, to Draw3DTriangle;
 * DrawProjectedLine alone starts from vertices that are projected already. The functions for
 * objects take their place from the object's matrices, and those with a matrix send their points
 * through Carry. The plain cross and box are the matrix versions with the identity.
 */
#include "vision/render/debug_draw.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <iterator>
#include <numbers>

#include "picasso/draw/draw.h"
#include "picasso/draw/primitive_list.h"
#include "vision/scene/object.h"
#include "vision/scene/vertex_table.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

namespace
{
constexpr float PI = std::numbers::pi_v<float>;

// The twelve edges of a box whose corner i lies on the upper side of x, y, z for the bits 0, 1, 2 of i.
constexpr uint8_t BOX_EDGE_CORNERS[12][2] = {{0, 4}, {1, 5}, {3, 7}, {2, 6}, {0, 1}, {1, 3}, {3, 2}, {2, 0},
                                             {4, 5}, {5, 7}, {7, 6}, {6, 4}};

// Divides by w where it isn't 1, so a matrix with a perspective part works as well.
fvector Carry(const FMATRIX* matrix, const fvector& point)
{
    fvector     out;
    const float w = ApplyFMatrixFV(matrix, &point, &out);
    return w == 1.0f ? out : out * (1.0f / w);
}

// The corners must be numbered as BOX_EDGE_CORNERS expects, or the lines run across the box.
void DrawBoxEdges(const fvector corners[8], uint32_t colour, uint32_t style)
{
    // Both functions take the same arguments, so the style is decided once; anything but
    // BOX_CORNERS gives full edges.
    const auto drawEdge = style == BOX_CORNERS ? DrawCornerBrackets : Draw3DLine;
    for (const auto& edge : BOX_EDGE_CORNERS)
        drawEdge(&corners[edge[0]], &corners[edge[1]], colour);
}

// Any direction that isn't the arrow's own.
fvector UpFor(const fvector& direction)
{
    constexpr float nearlyUpright = 0.9f;
    fvector way = direction;
    FVectorNormal(&way, &way);
    return way.z > nearlyUpright ? fvector{1, 0, 0} : fvector{0, 0, 1};
}

// A circle of lines through points of the function, which gets the angle.
template <class Function>
void DrawArc(float from, float to, uint32_t colour, const Function& pointAt)
{
    // A hundredth of a turn: a full circle has 100 lines, a half circle 50.
    constexpr float step = 2.0f * PI / 100.0f;
    fvector last = pointAt(from);
    // The extra half step absorbs the rounding errors that add up in the angle, so the last line
    // isn't lost and the arc closes.
    for (float angle = from + step; angle <= to + step / 2.0f; angle += step)
    {
        const fvector next = pointAt(angle);
        Draw3DLine(&last, &next, colour);
        last = next;
    }
}
}

// --- Of objects

void DrawObjectBoundingBox(t_object* object, uint32_t colour, uint32_t style)
{
    // Other resource types and models without a box draw nothing.
    if (object->type != RESOURCE_MODEL || !object->boundingBox)
        return;
    fvector corners[8];
    GetObjectBoxCorners(object, corners);
    DrawBoxEdges(corners, colour, style);
}

void DrawObjectSphere(const t_object* object, uint32_t colour)
{
    if (object->type != RESOURCE_MODEL)
        return;
    FMATRIX matrix;
    // For a frozen object this is the identity, which fits because its centre is in world space
    // too.
    CalcAbsoluteMatrix(object, &matrix);
    DrawWireSphere(&matrix, &object->centre.position, object->radius, colour);
}

void DrawObjectAxes(const t_object* object, bool atCentre)
{
    FMATRIX placement;
    GetObjectPlacement(object, &placement);
    // Only the position is replaced; the directions of the axes stay those of the object.
    if (atCentre)
        GetObjectWorldPos(object, &PositionOf(placement));
    // False even when atCentre is set: the matrix stands at the centre already, and true would add
    // the centre a second time.
    DrawDebugAxes(&placement, object, false);
}

// --- Lines

void DrawProjectedLine(const T_VERTICE* a, const T_VERTICE* b)
{
    const auto clipVertex = [](const T_VERTICE* from)
    {
        // The z is the depth in view space, while x and y are on the screen.
        T_CLIP_VERTEX vertex = {.x = from->screenX, .y = from->screenY, .z = from->view.z, .rhw = from->rhw};
        for (uint8_t& part : vertex.colour)
            part = 0xFF;
        return vertex;
    };
    const T_CLIP_VERTEX from = clipVertex(a), to = clipVertex(b);
    zzDrawLineWithZClip(&from, &to);
}

// Draws the first and last quarter of the edge: from 0 to 8 that is 0 to 2 and 6 to 8. Where three
// edges of a box meet, this leaves a bracket at the corner.
void DrawCornerBrackets(const fvector* a, const fvector* b, uint32_t colour)
{
    const fvector quarter = (*b - *a) * 0.25f;
    const fvector afterA = *a + quarter, beforeB = *b - quarter;
    Draw3DLine(a, &afterA, colour);
    Draw3DLine(b, &beforeB, colour);
}

void DrawTriangleLines(const fvector* a, const fvector* b, const fvector* c, uint32_t colour)
{
    Draw3DLine(a, b, colour);
    Draw3DLine(b, c, colour);
    Draw3DLine(c, a, colour);
}

void DrawWireSphere(const FMATRIX* matrix, const fvector* centre, float radius, uint32_t colour)
{
    // The meridians are half circles from pole to pole, 45 degrees apart. The parallels lie at
    // latitudes from -67.5 to 67.5 degrees in steps of 22.5; dividing by parallels + 1 leaves out
    // the poles, where a circle would shrink to a point.
    constexpr int meridians = 8, parallels = 7;
    const auto pointAt = [&](float longitude, float latitude)
    {
        const fvector way = {std::cos(latitude) * std::cos(longitude), std::cos(latitude) * std::sin(longitude), std::sin(latitude)};
        // The radius is applied before the matrix, so a scaling matrix stretches the sphere as it
        // does the object.
        return Carry(matrix, *centre + way * radius);
    };
    for (int i = 0; i < meridians; ++i)
        DrawArc(-PI / 2.0f, PI / 2.0f, colour, [&](float latitude) { return pointAt(i * 2.0f * PI / meridians, latitude); });
    for (int i = 1; i <= parallels; ++i)
        DrawArc(0.0f, 2.0f * PI, colour, [&](float longitude) { return pointAt(longitude, -PI / 2.0f + i * PI / (parallels + 1)); });
}

void DrawDebugCross(const fvector* point, uint32_t colour, float radius)
{
    DrawDebugCrossMatrix(GetIdentityMatrix(), point, colour, radius);
}

void DrawDebugCrossMatrix(const FMATRIX* matrix, const fvector* point, uint32_t colour, float radius)
{
    // Each line reaches the radius to both sides of the point. The ends are carried separately, so
    // the cross turns and scales with the matrix.
    for (const fvector& way : {fvector{radius, 0, 0}, fvector{0, radius, 0}, fvector{0, 0, radius}})
    {
        const fvector from = Carry(matrix, *point - way), to = Carry(matrix, *point + way);
        Draw3DLine(&from, &to, colour);
    }
}

void DrawDebugTriangleMatrix(const FMATRIX* matrix, const fvector* a, const fvector* b, const fvector* c, uint32_t colour)
{
    const fvector corners[3] = {Carry(matrix, *a), Carry(matrix, *b), Carry(matrix, *c)};
    DrawTriangleLines(&corners[0], &corners[1], &corners[2], colour);
}

void DrawDebugBox(const fvector* centre, const fvector* halfExtents, uint32_t colour, uint32_t style)
{
    DrawDebugBoxMatrix(GetIdentityMatrix(), centre, halfExtents, colour, style);
}

void DrawDebugBoxMatrix(const FMATRIX* matrix, const fvector* centre, const fvector* halfExtents, uint32_t colour, uint32_t style)
{
    fvector corners[8];
    // The bits of i choose the sides in the order that BOX_EDGE_CORNERS needs: corner 3 is +x, +y,
    // -z.
    for (int i = 0; i < 8; ++i)
        corners[i] = Carry(matrix, *centre + fvector{i & 1 ? halfExtents->x : -halfExtents->x, i & 2 ? halfExtents->y : -halfExtents->y,
                                                     i & 4 ? halfExtents->z : -halfExtents->z});
    DrawBoxEdges(corners, colour, style);
}

// --- Arrows

void DrawDebugArrow(const fvector* origin, const fvector* direction, uint32_t colour, float radius, uint32_t segments)
{
    const fvector up = UpFor(*direction);
    DrawDebugArrowMesh(origin, direction, &up, colour, radius, segments);
}

// Turns a profile round the arrow's axis and joins each ring of points to the one before. The
// length of direction is the length of the arrow, and up must not be parallel to it, or there is
// no side to start from.
void DrawDebugArrowMesh(const fvector* origin, const fvector* direction, const fvector* up, uint32_t colour,
                        float radius, uint32_t segments)
{
    // Along the arrow and away from its axis: a shaft, then a cone.
    constexpr fvector2 profile[] = {{0.0f, 0.0f}, {0.0f, 0.2f}, {0.9f, 0.2f}, {0.9f, 1.0f}, {1.0f, 0.0f}};
    constexpr size_t   points = std::size(profile);
    // Zero segments would divide by zero below, and with one the first and last ring would
    // coincide and enclose nothing.
    segments = std::max(segments, 2u);

    fvector axis = *direction, side = FCrossProduct(*up, *direction);
    FVectorNormal(&axis, &axis);
    FVectorNormal(&side, &side);
    // Together with side it spans the plane across the arrow; both have length 1, so the rings are
    // round.
    const fvector other = FCrossProduct(axis, side);
    fvector last[points], ring[points];
    // One ring more than there are segments: the last falls on the first and closes the surface.
    // Eight segments make nine rings and 64 triangles.
    for (uint32_t segment = 0; segment <= segments; ++segment)
    {
        const float   angle = 2.0f * PI * segment / segments;
        const fvector outwards = side * std::cos(angle) + other * std::sin(angle);
        // A profile's x is a share of the arrow's length and its y a share of the radius, so the
        // shaft has a fifth of the cone's width and ends at nine tenths of the length.
        for (size_t i = 0; i < points; ++i)
            ring[i] = *origin + *direction * profile[i].x + outwards * (profile[i].y * radius);
        // The first ring has none before it, so it is only stored.
        for (size_t i = 1; segment > 0 && i < points; ++i)
        {
            // The two triangles fill the four-sided patch between neighbouring profile points on
            // the two rings.
            Draw3DTriangle(&last[i - 1], &last[i], &ring[i], colour);
            Draw3DTriangle(&last[i - 1], &ring[i], &ring[i - 1], colour);
        }
        std::copy_n(ring, points, last);
    }
}

// For a model the axes are one and a half times its radius long, so from the centre they stick out
// of it. For anything else, or a null object, they have length 1 and start at the matrix's origin.
void DrawDebugAxes(const FMATRIX* matrix, const t_object* object, bool atCentre)
{
    constexpr float    lengthByRadius = 1.5f, thickness = 0.1f;
    constexpr uint32_t segments = 8, colours[3] = {0x80FF0000, 0x8000FF00, 0x800000FF};
    const bool    isObject = object && object->type == RESOURCE_MODEL;
    const float   length = isObject ? lengthByRadius * object->radius : 1.0f;
    const fvector start = isObject && atCentre ? object->centre.position : fvector{};
    const fvector origin = Carry(matrix, start);
    for (int axis = 0; axis < 3; ++axis)
    {
        const fvector end = Carry(matrix, start + fvector{axis == 0 ? length : 0, axis == 1 ? length : 0, axis == 2 ? length : 0});
        // As the difference of two carried points it loses the matrix's translation but keeps its
        // turn and scale. The thickness isn't carried, so scaling changes an arrow's length alone.
        const fvector direction = end - origin;
        DrawDebugArrow(&origin, &direction, colours[axis], thickness * length, segments);
    }
}
