/*
 * Cuts lines and triangles to the clip rectangle one plane at a time and hands what is left to the
 * drawing routines. Both vertex types are handled through T_POINT, their common beginning, with a
 * byte stride to step and a format that says which attributes a cut interpolates.
 * SetClipVertexFormat and SetClipPlanes leave their choice in file-wide state, so they have to run
 * before the routines for T_CLIP_VERTEX; the 2D routines use a fixed setup. The last part moves
 * texture coordinates by a period for the length of one draw call and then puts them back.
 */
#include "picasso/draw/polygon_clip.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <span>

#include "picasso/display/clip.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"

namespace
{
// Clipping goes back and forth between a polygon's own slots and a second half behind them.
constexpr uint32_t SCRATCH_VERTICES = 20;

// What clip vertices and the vertices of the 2D tables begin with.
struct T_POINT
{
    float   x, y, z, rhw;
    uint8_t colour[4];
};
// The casts to T_POINT rest on this layout. If colour moved in either type, a cut would write its
// colour over another field.
static_assert(offsetof(T_CLIP_VERTEX, colour) == offsetof(T_POINT, colour) && offsetof(T_TEX_VERTEX, colour) == offsetof(T_POINT, colour));

struct T_CLIPPER
{
    uint32_t format;        // T_CLIP_FORMAT
    uint32_t vertexSize;    // bytes from vertex to vertex
    // Bit i stands for ClipRectangle.planes[i]: bits 0 and 1 bound x, 2 and 3 bound y, 4 and 5
    // bound z.
    uint32_t planeMask;
};

uint32_t currentFormat;
uint32_t clipPlanes = 4;

T_CLIPPER CurrentClipper()
{
    // With clipPlanes at 4 the mask is 15, so the z bits drop out even if ClipPlaneMask has them
    // set.
    return {currentFormat, ClipVertexSize, ClipPlaneMask & ((1u << clipPlanes) - 1)};
}

constexpr T_CLIPPER CLIPPER_2D = {CLIP_COLOUR, sizeof(T_TEX_VERTEX), CLIP_SIDES};

T_POINT* VertexAt(T_POINT* first, uint32_t index, uint32_t size)
{
    // Steps in bytes, because the real vertices are larger than T_POINT.
    return reinterpret_cast<T_POINT*>(reinterpret_cast<uint8_t*>(first) + size_t{index} * size);
}

float Coordinate(const T_POINT* vertex, uint32_t axis)
{
    return (&vertex->x)[axis];
}

// --- Attributes

uint8_t MixByte(uint8_t a, uint8_t b, float share)
{
    // The bytes are subtracted as int, so a falling channel works: from 200 to 100 at share 0.5
    // gives 200 - 50 = 150.
    return static_cast<uint8_t>(a + static_cast<int>(float(b - a) * share));
}

void InterpolateAttributes(uint32_t format, const T_POINT* a, const T_POINT* b, float share, T_POINT* out)
{
    if (format == CLIP_POSITION)
        return;
    for (int i = 0; i < 4; ++i)
        out->colour[i] = MixByte(a->colour[i], b->colour[i], share);
    // CLIP_UV1 gives one round, CLIP_UV2 two and CLIP_UV3 three; CLIP_COLOUR gives none.
    for (uint32_t set = 0; set + CLIP_UV1 <= format; ++set)
    {
        const T_CLIP_TEXTURE from = reinterpret_cast<const T_CLIP_VERTEX*>(a)->texture[set];
        const T_CLIP_TEXTURE to = reinterpret_cast<const T_CLIP_VERTEX*>(b)->texture[set];
        reinterpret_cast<T_CLIP_VERTEX*>(out)->texture[set] = {from.u + (to.u - from.u) * share,
                                                               from.v + (to.v - from.v) * share, {}, 1.0f};
    }
}

void Interpolate(uint32_t format, const T_POINT* a, const T_POINT* b, float share, T_POINT* out)
{
    // Worked out in full before anything is written, which keeps a and b whole while out is one of
    // them.
    const float position[4] = {a->x + (b->x - a->x) * share, a->y + (b->y - a->y) * share, a->z + (b->z - a->z) * share,
                               a->rhw + (b->rhw - a->rhw) * share};
    InterpolateAttributes(format, a, b, share, out);
    memcpy(&out->x, position, sizeof(position));
}

// Where the edge from a to b meets the plane; that coordinate is exactly the plane's.
void IntersectEdge(uint32_t format, uint32_t axis, float plane, const T_POINT* a, const T_POINT* b, T_POINT* out)
{
    const float from = Coordinate(a, axis);
    // The ends must lie on different sides of the plane, or the divisor could be zero; both
    // callers check that first. From 50 to 150 with the plane at 100 the share is 0.5. The
    // coordinate is then set outright, since a rounded one could count as outside again.
    Interpolate(format, a, b, (plane - from) / (Coordinate(b, axis) - from), out);
    (&out->x)[axis] = plane;
}

// --- Polygons

struct T_PLANE
{
    uint32_t axis;
    float    value;
    float    sign;      // 1 keeps what lies above, -1 what lies below

    // A vertex exactly on the plane is kept, so the points made by IntersectEdge pass this test.
    bool Keeps(const T_POINT* vertex) const { return (Coordinate(vertex, axis) - value) * sign >= 0.0f; }
};

T_PLANE PlaneAt(uint32_t index)
{
    // Even indices are lower bounds and odd ones upper bounds. Index 3 gives axis 1 with sign -1,
    // which keeps y up to planes[3].
    return {index / 2, ClipRectangle.planes[index], index & 1 ? -1.0f : 1.0f};
}

bool KeepsAll(const T_PLANE& plane, T_POINT* polygon, uint32_t count, uint32_t size)
{
    for (uint32_t i = 0; i < count; ++i)
    {
        if (!plane.Keeps(VertexAt(polygon, i, size)))
            return false;
    }
    return true;
}

// Walks the edges in order, starting with the one from the last vertex to the first. With x of 0,
// 10, 10 and a lower bound of 5, the first vertex is replaced by two cuts and the count becomes 4.
// Count must not be 0, as count - 1 would wrap; ClipTriangle stops before that.
uint32_t ClipAgainst(const T_PLANE& plane, const T_CLIPPER& clipper, T_POINT* source, uint32_t count, T_POINT* destination)
{
    uint32_t       made = 0;
    T_POINT* previous = VertexAt(source, count - 1, clipper.vertexSize);
    bool           previousKept = plane.Keeps(previous);
    for (uint32_t i = 0; i < count; ++i)
    {
        T_POINT* current = VertexAt(source, i, clipper.vertexSize);
        const bool     kept = plane.Keeps(current);
        // The cut is stored ahead of the current vertex, which keeps the order around the outline.
        if (kept != previousKept)
            IntersectEdge(clipper.format, plane.axis, plane.value, previous, current, VertexAt(destination, made++, clipper.vertexSize));
        if (kept)
            memcpy(static_cast<void*>(VertexAt(destination, made++, clipper.vertexSize)), current, clipper.vertexSize);
        previous = current;
        previousKept = kept;
    }
    return made;
}

uint32_t ClipTriangle(const T_CLIPPER& clipper, T_POINT* vertices, T_POINT** out)
{
    uint32_t       count = 3;
    // The two halves take turns as source and destination. A triangle gains at most one vertex a
    // plane, so six planes make at most 9, well within a half.
    T_POINT* other = VertexAt(vertices, SCRATCH_VERTICES, clipper.vertexSize);
    *out = vertices;
    // Ends after the highest plane in the mask, or as soon as nothing is left of the polygon.
    for (uint32_t i = 0; clipper.planeMask >> i && count; ++i)
    {
        const T_PLANE plane = PlaneAt(i);
        if (!(clipper.planeMask >> i & 1) || KeepsAll(plane, *out, count, clipper.vertexSize))
            continue;
        count = ClipAgainst(plane, clipper, *out, count, other);
        // Makes out name the newest result, which may therefore end in either half.
        std::swap(*out, other);
    }
    return count;
}

// --- Lines

// On which sides of the clip rectangle a point lies.
constexpr uint32_t OUT_LEFT = 1, OUT_RIGHT = 2, OUT_BELOW = 4, OUT_ABOVE = 8;

uint32_t OutCode(const T_POINT* vertex)
{
    const float* planes = ClipRectangle.planes;
    // Above means a smaller y. A point beyond the left and the top gets 1 + 8 = 9; one inside or
    // on the border gets 0.
    return (vertex->x < planes[0] ? OUT_LEFT : 0) | (vertex->x > planes[1] ? OUT_RIGHT : 0) |
           (vertex->y < planes[2] ? OUT_ABOVE : 0) | (vertex->y > planes[3] ? OUT_BELOW : 0);
}

// The boundary on which an end that lies outside is cut first.
T_PLANE FirstBoundary(uint32_t code)
{
    // Code must not be 0, which would be taken for the top boundary.
    const float* planes = ClipRectangle.planes;
    if (code & OUT_BELOW)
        return {1, planes[3], -1.0f};
    if (code & OUT_RIGHT)
        return {0, planes[1], -1.0f};
    if (code & OUT_LEFT)
        return {0, planes[0], 1.0f};
    return {1, planes[2], 1.0f};
}

// Moves one outside end at a time onto a boundary, the first end until it is inside, then the
// second. In a rectangle from 0 to 100, a line from (-50, 50) to (50, 50) has its first end moved
// to (0, 50). On false the ends may already have moved.
bool ClipLineEnds(uint32_t format, T_POINT* vertex0, T_POINT* vertex1)
{
    // Two cuts an end are enough; rounding on a nearly parallel line could ask for more without end.
    constexpr int MAX_CUTS = 8;
    uint32_t      code0 = OutCode(vertex0), code1 = OutCode(vertex1);
    for (int cuts = 0; code0 | code1; ++cuts)
    {
        // A common bit means that both ends lie beyond the same boundary.
        if ((code0 & code1) || cuts == MAX_CUTS)
            return false;
        const T_PLANE  plane = FirstBoundary(code0 ? code0 : code1);
        T_POINT* moved = code0 ? vertex0 : vertex1;
        IntersectEdge(format, plane.axis, plane.value, vertex0, vertex1, moved);
        (code0 ? code0 : code1) = OutCode(moved);
    }
    return true;
}
}

void SetClipVertexFormat(uint32_t format)
{
    currentFormat = format;
    // The size counts texture sets: CLIP_UV1 gives 1, CLIP_UV2 gives 2, and the formats below them
    // 0.
    ClipVertexSize = ClipVertexBytes(format >= CLIP_UV1 ? format - CLIP_COLOUR : 0);
}

void SetClipPlanes(uint32_t dimensions)
{
    clipPlanes = 2 * dimensions;
}

bool ClipLine(T_CLIP_VERTEX* vertex0, T_CLIP_VERTEX* vertex1)
{
    // Only x and y are tested here, whatever SetClipPlanes and ClipPlaneMask say.
    return ClipLineEnds(currentFormat, reinterpret_cast<T_POINT*>(vertex0), reinterpret_cast<T_POINT*>(vertex1));
}

uint32_t ClipPolygon(T_CLIP_VERTEX* vertices, T_CLIP_VERTEX** out, uint32_t vertexSize)
{
    T_CLIPPER clipper = CurrentClipper();
    // The caller's stride replaces ClipVertexSize, as its vertices may lie further apart than the
    // format needs.
    clipper.vertexSize = vertexSize;
    return ClipTriangle(clipper, reinterpret_cast<T_POINT*>(vertices), reinterpret_cast<T_POINT**>(out));
}

bool ClipLine2D(T_TEX_VERTEX* vertex0, T_TEX_VERTEX* vertex1)
{
    return ClipLineEnds(CLIPPER_2D.format, reinterpret_cast<T_POINT*>(vertex0), reinterpret_cast<T_POINT*>(vertex1));
}

uint32_t ClipPolygon2D(T_TEX_VERTEX* vertices, T_TEX_VERTEX** out)
{
    return ClipTriangle(CLIPPER_2D, reinterpret_cast<T_POINT*>(vertices), reinterpret_cast<T_POINT**>(out));
}

void InterpolateClipVertex(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, float share, T_CLIP_VERTEX* out)
{
    Interpolate(currentFormat, reinterpret_cast<const T_POINT*>(a), reinterpret_cast<const T_POINT*>(b), share,
                reinterpret_cast<T_POINT*>(out));
}

// --- Drawn at once

T_CLIP_VERTEX CopyClipVertex(const T_CLIP_VERTEX* vertex)
{
    T_CLIP_VERTEX copy = {};
    // Reads only as many bytes as the format has, since the source may be shorter than a
    // T_CLIP_VERTEX.
    memcpy(static_cast<void*>(&copy), vertex, ClipVertexSize);
    return copy;
}

void DrawClippedLine(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b)
{
    T_CLIP_VERTEX ends[2] = {CopyClipVertex(a), CopyClipVertex(b)};
    if (ClipLine(&ends[0], &ends[1]))
        DrawLineUP(&ends[0], &ends[1]);
}

void DrawClippedTriangle(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    T_CLIP_VERTEX  polygon[2 * SCRATCH_VERTICES] = {CopyClipVertex(a), CopyClipVertex(b), CopyClipVertex(c)};
    T_CLIP_VERTEX* clipped;
    const uint32_t count = ClipPolygon(polygon, &clipped, sizeof(T_CLIP_VERTEX));
    // Plain LIST_FAN ends in DrawTriangleUP. The clipped group would lead through
    // DrawTriangleWithZClip back to this function.
    if (count >= 3)
        DrawPrimitiveList(LIST_FAN, count, clipped, sizeof(T_CLIP_VERTEX));
}

namespace
{
struct T_SHIFT
{
    uint32_t vertex;
    float    amount;        // 0: no vertex moved brings the coordinates closer
};

// The one shift by a period that brings the three coordinates closest to each other.
T_SHIFT FindBestShift(const float (&coordinates)[3], float period)
{
    // The sum of the three distances. With a period of 256, the values 250, 5, 10 have a spread of
    // 490; taking 256 from the first gives -6, 5, 10 and a spread of 32, so that shift wins.
    const auto spread = [](const float (&c)[3]) { return std::fabs(c[1] - c[0]) + std::fabs(c[2] - c[1]) + std::fabs(c[2] - c[0]); };
    T_SHIFT    best = {0, 0.0f};
    float      smallest = spread(coordinates);
    for (uint32_t vertex = 0; vertex < 3; ++vertex)
    {
        for (float amount : {period, -period})
        {
            float shifted[3] = {coordinates[0], coordinates[1], coordinates[2]};
            shifted[vertex] += amount;
            // A tie changes nothing, so coordinates that gain nothing stay unshifted.
            if (spread(shifted) >= smallest)
                continue;
            smallest = spread(shifted);
            best = {vertex, amount};
        }
    }
    return best;
}
}

void DrawWrappedTriangle(T_TRIANGLE_ROUTINE draw, T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c)
{
    constexpr uint32_t WRAPS_U = 1u << 29, WRAPS_V = 1u << 30;
    const float        period = float(_PicassoBase->texturePeriod);
    T_CLIP_TEXTURE*    sets[3] = {&a->texture[0], &b->texture[0], &c->texture[0]};

    T_SHIFT u = {}, v = {};
    if (GetTextureWrap() & WRAPS_U)
        u = FindBestShift({sets[0]->u, sets[1]->u, sets[2]->u}, period);
    if (GetTextureWrap() & WRAPS_V)
        v = FindBestShift({sets[0]->v, sets[1]->v, sets[2]->v}, period);

    // The old values are kept and restored, because subtracting the shift again could leave a
    // rounding error in the caller's vertices. U and v may move on different vertices.
    const float oldU = sets[u.vertex]->u, oldV = sets[v.vertex]->v;
    sets[u.vertex]->u += u.amount;
    sets[v.vertex]->v += v.amount;
    draw(a, b, c);
    sets[u.vertex]->u = oldU;
    sets[v.vertex]->v = oldV;
}

void DrawWrappedTriangleFlat(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c)
{
    DrawWrappedTriangle(DrawTriangleUP, a, b, c);
}

void DrawWrappedTriangleZClip(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c)
{
    // The shift comes before the near cut, so new vertices are interpolated from coordinates
    // already brought together.
    DrawWrappedTriangle(DrawTriangleWithZClip, a, b, c);
}

void DrawWrappedTriangleWire(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c)
{
    DrawWrappedTriangle(DrawWireTriangleUP, a, b, c);
}

void DrawWrappedWireZClip(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c)
{
    DrawWrappedTriangle(zzDrawWireFrameWithZClip, a, b, c);
}
