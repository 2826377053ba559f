/*
 * Passes points, lines and triangles to the device, from memory, from buffers or out of lists.
 * Single primitives are first turned into T_SCREEN_VERTEX, while raw arrays and buffers go through
 * as they are. A list entry is split into a group, which picks a table of routines and tells
 * vertices from pointers, and a kind, which picks the loop that feeds them. The tables decide
 * whether a primitive is cut at the near plane and whether its texture coordinates are unwrapped
 * first.
 */
#include "picasso/draw/primitive_list.h"

#include <cstring>

#include "picasso/display/device.h"
#include "picasso/draw/polygon_clip.h"

namespace
{
// A vertex of FORMAT_DEFAULT.
struct T_SCREEN_VERTEX
{
    float    x, y, z, rhw;
    uint32_t colour;
    uint32_t specular;
    float    uv[2][2];
};
// The device steps through memory by this size: 16 bytes of position, 8 of colours and 16 of
// texture coordinates.
static_assert(sizeof(T_SCREEN_VERTEX) == 40);

T_SCREEN_VERTEX ScreenVertex(const T_CLIP_VERTEX* vertex)
{
    // The copy fills what the current format lacks with zeros, so both texture sets can be read
    // below.
    const T_CLIP_VERTEX whole = CopyClipVertex(vertex);
    // Depth is divided by w only here: z 50 with rhw 0.01 becomes 0.5. Clipping before this works
    // on the undivided z.
    T_SCREEN_VERTEX     out = {whole.x, whole.y, whole.z * whole.rhw, whole.rhw, 0, 0,
                               {{whole.texture[0].u, whole.texture[0].v}, {whole.texture[1].u, whole.texture[1].v}}};
    memcpy(&out.colour, whole.colour, sizeof(out.colour));
    memcpy(&out.specular, whole.specular, sizeof(out.specular));
    return out;
}
}

void DrawPointUP(const T_CLIP_VERTEX* vertex)
{
    const T_SCREEN_VERTEX point = ScreenVertex(vertex);
    Device().DrawMemory(PRIMITIVE_POINTS, 1, &point, sizeof(point));
}

void DrawLineUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b)
{
    const T_SCREEN_VERTEX ends[] = {ScreenVertex(a), ScreenVertex(b)};
    Device().DrawMemory(PRIMITIVE_LINES, 1, ends, sizeof(ends[0]));
}

void DrawTriangleUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    const T_SCREEN_VERTEX corners[] = {ScreenVertex(a), ScreenVertex(b), ScreenVertex(c)};
    Device().DrawMemory(PRIMITIVE_TRIANGLES, 1, corners, sizeof(corners[0]));
}

void DrawWireTriangleUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    DrawLineUP(a, b);
    DrawLineUP(b, c);
    DrawLineUP(c, a);
}

void DrawTriangleListUP(const void* vertices, uint32_t count, uint32_t stride)
{
    // Count is in vertices; a remainder is dropped, so 7 vertices make 2 triangles.
    if (count >= 3)
        Device().DrawMemory(PRIMITIVE_TRIANGLES, count / 3, vertices, stride);
}

void DrawTriangleFanUP(const void* vertices, uint32_t count, uint32_t stride)
{
    // Each vertex after the second adds a triangle, so 5 make 3. The test also keeps count - 2
    // from wrapping.
    if (count >= 3)
        Device().DrawMemory(PRIMITIVE_FAN, count - 2, vertices, stride);
}

void DrawLineListUP(const void* vertices, uint32_t count, uint32_t stride)
{
    // Separate pairs, unlike LIST_LINES over vertices, which is a strip: 5 vertices make 2 lines
    // here.
    if (count >= 2)
        Device().DrawMemory(PRIMITIVE_LINES, count / 2, vertices, stride);
}

void DrawPrimitives(uint32_t kind, uint32_t first, uint32_t count)
{
    Device().Draw(kind, first, count);
}

void DrawIndexedPrimitives(uint32_t kind, int32_t baseVertex, uint32_t minIndex, uint32_t vertexCount, uint32_t startIndex, uint32_t count)
{
    // A negative base vertex keeps its bit pattern in the cast.
    Device().DrawIndexed(kind, uint32_t(baseVertex), minIndex, vertexCount, startIndex, count);
}

// --- Lists

namespace
{
using T_LINE_ROUTINE = void (*)(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b);

// What draws the single primitives of a list.
struct T_ROUTINES
{
    void (*point)(const T_CLIP_VERTEX* vertex);
    T_LINE_ROUTINE     line;
    T_TRIANGLE_ROUTINE triangle;
    T_TRIANGLE_ROUTINE wire;
};
constexpr T_ROUTINES PLAIN = {DrawPointUP, DrawLineUP, DrawTriangleUP, DrawWireTriangleUP};
constexpr T_ROUTINES CLIPPED = {DrawPointWithZClip, zzDrawLineWithZClip, DrawTriangleWithZClip, zzDrawWireFrameWithZClip};

// Works on copies, because DrawWrappedTriangle writes to its corners and the list is const; in a
// fan the neighbours use the same vertices.
void DrawWrapped(T_TRIANGLE_ROUTINE draw, const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    T_CLIP_VERTEX corners[3] = {CopyClipVertex(a), CopyClipVertex(b), CopyClipVertex(c)};
    DrawWrappedTriangle(draw, &corners[0], &corners[1], &corners[2]);
}

// Only triangles and wire frames are unwrapped; points and lines go the plain way.
constexpr T_ROUTINES RASTERISED = {
    DrawPointUP, DrawLineUP,
    [](const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c) { DrawWrapped(DrawTriangleUP, a, b, c); },
    [](const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c) { DrawWrapped(DrawWireTriangleUP, a, b, c); }};
constexpr T_ROUTINES RASTERISED_CLIPPED = {
    DrawPointWithZClip, zzDrawLineWithZClip,
    [](const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c) { DrawWrapped(DrawTriangleWithZClip, a, b, c); },
    [](const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c) { DrawWrapped(zzDrawWireFrameWithZClip, a, b, c); }};

bool IsTriangleList(uint32_t kind)
{
    // Kinds 6, 7 and 8.
    return kind >= LIST_TRIANGLES && kind < LIST_WIRE;
}

void DrawVertexList(const T_ROUTINES& draw, uint32_t kind, uint32_t count, const uint8_t* vertices, uint32_t stride)
{
    const auto at = [=](uint32_t index) { return reinterpret_cast<const T_CLIP_VERTEX*>(vertices + size_t{index} * stride); };
    if (kind == LIST_POINTS)
    {
        for (uint32_t i = 0; i < count; ++i)
            draw.point(at(i));
    }
    else if (kind == LIST_LINE_LOOP || kind == LIST_LINES)
    {
        // A loop of count lines reads count + 1 vertices. A strip of 4 vertices makes 3 lines, and
        // an empty one stays at 0 instead of wrapping.
        const uint32_t lines = kind == LIST_LINE_LOOP ? count : count - (count > 0);
        for (uint32_t i = 0; i < lines; ++i)
            draw.line(at(i), at(i + 1));
    }
    else if (kind == LIST_FAN || kind == LIST_FAN_2)
    {
        // Five vertices give 0 1 2, 0 2 3 and 0 3 4; fewer than three give nothing.
        for (uint32_t i = 1; i + 1 < count; ++i)
            draw.triangle(at(0), at(i), at(i + 1));
    }
    else if (IsTriangleList(kind) || kind == LIST_WIRE)
    {
        const T_TRIANGLE_ROUTINE triangle = kind == LIST_WIRE ? draw.wire : draw.triangle;
        // One or two vertices left over at the end are ignored.
        for (uint32_t i = 0; i + 2 < count; i += 3)
            triangle(at(i), at(i + 1), at(i + 2));
    }
}

// Count vertices in records of two pointers for lines and three for triangles.
void DrawPointerList(const T_ROUTINES& draw, uint32_t kind, uint32_t count, const uint8_t* records, uint32_t stride)
{
    const uint32_t corners = kind == LIST_LINES ? 2 : 3;
    if (kind != LIST_LINES && kind != LIST_WIRE && !IsTriangleList(kind))
        return;
    // Count is in vertices but stride leads from record to record: 12 vertices of a triangle list
    // are 4 records.
    for (uint32_t i = 0; i < count / corners; ++i)
    {
        const auto* record = reinterpret_cast<const T_CLIP_VERTEX* const*>(records + size_t{i} * stride);
        if (kind == LIST_LINES)
            draw.line(record[0], record[1]);
        else
            (kind == LIST_WIRE ? draw.wire : draw.triangle)(record[0], record[1], record[2]);
    }
}

void DrawList(const T_ROUTINES& plain, const T_ROUTINES& clipped, uint32_t entry, uint32_t count, const void* vertices, uint32_t stride)
{
    // Entry 36 splits into kind 6 and group 30: triangles by pointers, clipped.
    const uint32_t    kind = entry % LIST_OF_POINTERS;
    const uint32_t    group = entry - kind;
    // Both clipped groups lie at 20 and above, so one comparison covers them.
    const T_ROUTINES& draw = group >= LIST_OF_VERTICES_CLIPPED ? clipped : plain;
    const auto*       bytes = static_cast<const uint8_t*>(vertices);
    if (group == LIST_OF_POINTERS || group == LIST_OF_POINTERS_CLIPPED)
        DrawPointerList(draw, kind, count, bytes, stride);
    else
        DrawVertexList(draw, kind, count, bytes, stride);
}
}

void DrawPrimitiveList(uint32_t entry, uint32_t count, const void* vertices, uint32_t stride)
{
    DrawList(PLAIN, CLIPPED, entry, count, vertices, stride);
}

void DrawRasterisedList(uint32_t entry, uint32_t count, const void* vertices, uint32_t stride)
{
    DrawList(RASTERISED, RASTERISED_CLIPPED, entry, count, vertices, stride);
}
