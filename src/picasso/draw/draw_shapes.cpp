// Rectangles, lines, triangles and circles, appended to the draw buffers.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "picasso/display/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/draw/polygon_clip.h"
#include "picasso/raster/colour.h"

namespace
{
// Room for a triangle and for what clipping makes of it.
constexpr uint32_t CLIP_ROOM = 40;

constexpr float PI = std::numbers::pi_v<float>;

void SetVertex(T_TEX_VERTEX* vertex, float x, float y, uint32_t colour)
{
    vertex->x = x;
    vertex->y = y;
    vertex->colour = colour;
}

// Neighbouring lists become one run; a fan stays alone.
void AppendTriangleRun(T_TABLE* runs, uint32_t vertices)
{
    // Three vertices can join a list; more come from clipping and only make sense as a fan of
    // their own. Triangles of 3, 3, 5 and 3 vertices give a list of 6, a fan of 5 and a list of 3.
    const T_RUN_KIND kind = vertices == 3 ? RUN_LIST : RUN_FAN;
    if (kind == RUN_LIST && runs->count)
    {
        T_TRIANGLE_RUN& last = EntriesOf<T_TRIANGLE_RUN>(*runs)[runs->count - 1];
        if (last.kind == RUN_LIST)
        {
            last.vertices += vertices;
            return;
        }
    }
    const T_TRIANGLE_RUN run = {vertices, kind};
    AddTableEntryResize(runs, &run, TABLE_GROWTH);
}

struct T_CORNER
{
    float    x, y;
    uint32_t colour;
};

// Writes the triangle into reserved room, clips it there and commits what is left. Until
// CommitVertices nothing counts as queued, so the early returns add no vertices and no run.
void AppendTriangle(T_SHADED_BUFFER* buffer, const T_CORNER& a, const T_CORNER& b, const T_CORNER& c)
{
    T_TEX_VERTEX* out = ReserveVertices(&buffer->vertices, CLIP_ROOM);
    if (!out)
        return;
    SetVertex(&out[0], a.x, a.y, a.colour);
    SetVertex(&out[1], b.x, b.y, b.colour);
    SetVertex(&out[2], c.x, c.y, c.colour);

    T_TEX_VERTEX*  clipped;
    const uint32_t count = ClipPolygon2D(out, &clipped);
    // Fewer than three points enclose no area: the triangle lies outside the clip rectangle.
    if (count < 3)
        return;
    // The clipper may return its result in other storage, but the vertices must lie in the
    // reserved room to be committed.
    if (clipped != out)
        std::copy_n(clipped, count, out);
    // The run and the commit must take the same count, so that the runs together cover exactly the
    // vertices in the table.
    AppendTriangleRun(&buffer->runs, count);
    CommitVertices(&buffer->vertices, count);
}

void AppendShadedTriangle(const T_CORNER& a, const T_CORNER& b, const T_CORNER& c)
{
    // One translucent corner is enough to put the whole triangle into the translucent buffer,
    // index 1, because its colour blends across the face.
    const bool translucent = !(IsOpaque(a.colour) && IsOpaque(b.colour) && IsOpaque(c.colour));
    AppendTriangle(&DrawBuffers.shaded[translucent], a, b, c);
}

void DrawFlatTriangle(float x0, float y0, float x1, float y1, float x2, float y2, uint32_t colour)
{
    AppendTriangle(&DrawBuffers.shaded[0], {x0, y0, colour}, {x1, y1, colour}, {x2, y2, colour});
}

// A quad whose corners a and b are the outer edge, c and d the inner one.
void DrawShadedQuad(const T_CORNER& a, const T_CORNER& b, const T_CORNER& c, const T_CORNER& d)
{
    // Both triangles share the edge from b to c. The corners therefore go in pairs, a beside b and
    // c beside d, not round the outline.
    AppendShadedTriangle(a, b, c);
    AppendShadedTriangle(b, d, c);
}
}

void DrawRectangle(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t colour)
{
    // Clips by plain arithmetic, without the polygon clipper. With a clip rectangle from 0 to 640,
    // x -10 and w 50 become the span from 0 to 40. A negative width or height ends with x1 below
    // x0 or y1 below y0 and draws nothing.
    const int32_t x0 = std::max<int32_t>(x, ClipRectangle.x0), y0 = std::max<int32_t>(y, ClipRectangle.y0);
    const int32_t x1 = std::min<int32_t>(x + w, ClipRectangle.x1), y1 = std::min<int32_t>(y + h, ClipRectangle.y1);
    if (x1 < x0 || y1 < y0)
        return;

    T_TABLE*      table = &DrawBuffers.rectangles[!IsOpaque(colour)];
    T_TEX_VERTEX* out = ReserveVertices(table, QUAD_VERTICES);
    if (!out)
        return;
    const float left = float(x0), top = float(y0), right = float(x1), bottom = float(y1);
    // Two triangles share the diagonal from top left to bottom right. A list has no shared
    // vertices, so those two corners are written twice.
    SetVertex(&out[0], left, top, colour);
    SetVertex(&out[1], right, top, colour);
    SetVertex(&out[2], right, bottom, colour);
    SetVertex(&out[3], left, top, colour);
    SetVertex(&out[4], right, bottom, colour);
    SetVertex(&out[5], left, bottom, colour);
    CommitVertices(table, QUAD_VERTICES);
}

void DrawLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, uint32_t colour)
{
    T_TABLE*      table = &DrawBuffers.lines[!IsOpaque(colour)];
    T_TEX_VERTEX* out = ReserveVertices(table, 2);
    if (!out)
        return;
    SetVertex(&out[0], float(x0), float(y0), colour);
    SetVertex(&out[1], float(x1), float(y1), colour);
    // A line wholly outside returns before the commit, so its two reserved vertices are not
    // queued.
    if (!ClipLine2D(&out[0], &out[1]))
        return;

    // Between exact pixel centres, rounding decides which end the software renderer leaves out. Beside them there is no doubt.
    constexpr float BESIDE = 1.0f / 64;
    // The shift comes after clipping, so that the clipper sees the exact coordinates. Both ends
    // move alike, which keeps the slope: 10 becomes 10.015625.
    for (T_TEX_VERTEX* end : {&out[0], &out[1]})
    {
        end->x += BESIDE;
        end->y += BESIDE;
    }
    CommitVertices(table, 2);
}

void DrawTriangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2, uint32_t colour)
{
    DrawFlatTriangle(float(x0), float(y0), float(x1), float(y1), float(x2), float(y2), colour);
}

void DrawShadedTriangle(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                        uint32_t colour0, uint32_t colour1, uint32_t colour2)
{
    AppendShadedTriangle({float(x0), float(y0), colour0}, {float(x1), float(y1), colour1}, {float(x2), float(y2), colour2});
}

void DrawGradientRectangle(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t topLeft, uint32_t topRight,
                           uint32_t bottomLeft, uint32_t bottomRight, bool otherDiagonal)
{
    // The size must shrink while x and y still hold their negative values: x -10 and w 50 give w
    // 40, then x 0. The corner colours go to the corners of the shortened rectangle. The clipper
    // in AppendTriangle takes care of the right and bottom edges.
    w += std::min(x, 0);
    h += std::min(y, 0);
    x = std::max(x, 0);
    y = std::max(y, 0);
    if (w < 1 || h < 1)
        return;

    const float    left = float(x), top = float(y), right = float(x + w), bottom = float(y + h);
    const T_CORNER tl = {left, top, topLeft}, tr = {right, top, topRight};
    const T_CORNER bl = {left, bottom, bottomLeft}, br = {right, bottom, bottomRight};
    // Colours blend within each triangle, so the diagonal shows: the two corners on it set the
    // colours along the middle, here top right and bottom left, otherwise top left and bottom
    // right.
    if (otherDiagonal)
    {
        AppendShadedTriangle(tl, tr, bl);
        AppendShadedTriangle(tr, bl, br);
    }
    else
    {
        AppendShadedTriangle(tl, tr, br);
        AppendShadedTriangle(tl, bl, br);
    }
}

void DrawBevelRectangle(int32_t x, int32_t y, int32_t w, int32_t h, int32_t bevelWidth, int32_t bevelHeight,
                        uint32_t faceColour, uint32_t edgeColour)
{
    // A 100 by 40 rectangle with bevels of 4 gets a face of 92 by 32, set in by 4. If the bevels
    // leave a negative size, DrawRectangle drops the face.
    DrawRectangle(x + bevelWidth, y + bevelHeight, w - 2 * bevelWidth, h - 2 * bevelHeight, faceColour);

    const auto outer = [&](int32_t cornerX, int32_t cornerY) { return T_CORNER{float(cornerX), float(cornerY), edgeColour}; };
    const auto inner = [&](int32_t cornerX, int32_t cornerY) { return T_CORNER{float(cornerX), float(cornerY), faceColour}; };
    const int32_t  x1 = x + w, y1 = y + h;
    const T_CORNER tl = outer(x, y), tr = outer(x1, y), bl = outer(x, y1), br = outer(x1, y1);
    const T_CORNER faceTl = inner(x + bevelWidth, y + bevelHeight), faceTr = inner(x1 - bevelWidth, y + bevelHeight);
    const T_CORNER faceBl = inner(x + bevelWidth, y1 - bevelHeight), faceBr = inner(x1 - bevelWidth, y1 - bevelHeight);
    // Each quad blends from the edge colour outside to the face colour at the face's border, and
    // neighbouring quads meet along the slanted corner. A bevel of 0 would give quads without
    // area, so that pair is left out.
    if (bevelHeight > 0)
    {
        DrawShadedQuad(tl, tr, faceTl, faceTr);
        DrawShadedQuad(bl, br, faceBl, faceBr);
    }
    if (bevelWidth > 0)
    {
        DrawShadedQuad(tr, br, faceTr, faceBr);
        DrawShadedQuad(tl, bl, faceTl, faceBl);
    }
}

void DrawThickLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1, float width, uint32_t colour)
{
    const float dx = float(x1 - x0), dy = float(y1 - y0);
    // Dividing by twice the length makes a and b half the width long. A line without length has no
    // direction and would divide by zero, so it draws nothing.
    const float doubleLength = 2.0f * std::hypot(dx, dy);
    if (doubleLength == 0.0f)
        return;

    // Half the width along the line; the start reaches back by that much.
    const float a = dx * width / doubleLength, b = dy * width / doubleLength;
    // From 0, 0 to 10, 0 with width 4, a is 2 and b is 0. The start moves to -1.5, 0.5 and the end
    // to 10.5, 0.5. The offset (-b, a) is at right angles to the line, so the corners lie at y 2.5
    // and -1.5.
    const float startX = std::trunc(float(x0) - a) + 0.5f, startY = std::trunc(float(y0) - b) + 0.5f;
    const float endX = float(x1) + 0.5f, endY = float(y1) + 0.5f;
    DrawFlatTriangle(startX - b, startY + a, endX - b, endY + a, startX + b, startY - a, colour);
    DrawFlatTriangle(startX + b, startY - a, endX - b, endY + a, endX + b, endY - a, colour);
}

// --- Circles

namespace
{
// Lines between points at equal steps, over the angles from start to end.
void DrawArc(int32_t x, int32_t y, float radius, float start, float end, float step, float shift, uint32_t colour)
{
    // Cosine and sine are subtracted: angle 0 is the leftmost point, and growing angles pass over
    // the top to the right.
    const auto pointX = [=](float angle) { return int32_t(std::lround(float(x) - radius * std::cos(angle))); };
    const auto pointY = [=](float angle) { return int32_t(std::lround(float(y) - radius * std::sin(angle))); };
    // The loop tests the angle without the shift, so the shift turns the arc but does not change
    // the number of lines.
    for (float angle = start; angle < end; angle += step)
    {
        const float from = angle + shift + step, to = angle + shift;
        DrawLine(pointX(from), pointY(from), pointX(to), pointY(to), colour);
    }
}
}

void DrawCircle(int32_t x, int32_t y, float radius, uint32_t colour, uint32_t segments)
{
    // Zero segments would make the step infinite. Eight give a step of a quarter of PI.
    if (segments)
        DrawArc(x, y, radius, 0.0f, 2.0f * PI, 2.0f * PI / float(segments), 0.0f, colour);
}

void DrawTwoToneCircle(int32_t x, int32_t y, float radius, uint32_t colour1, uint32_t colour2, uint32_t segments)
{
    // Light falls from above on the left.
    constexpr float TURN = -0.55f;
    if (!segments)
        return;
    const float step = 2.0f * PI / float(segments);
    // Turned by -0.55, the first half starts a little below the leftmost point, passes over the
    // top and ends above the rightmost one. So colour1 gets the lit side and colour2 the shadow.
    DrawArc(x, y, radius, 0.0f, PI, step, TURN, colour1);
    DrawArc(x, y, radius, PI, 2.0f * PI, step, TURN, colour2);
}

void DrawFilledCircle(int32_t x, int32_t y, float radius, uint32_t colour, uint32_t quality)
{
    constexpr float QUADRANTS[4][2] = {{-1, -1}, {1, 1}, {1, -1}, {-1, 1}};
    if (!quality)
        return;
    // As wide as the outline of the same radius.
    radius += 0.5f;
    // There are 8 steps round the circle for each unit of quality, so 2 in a quadrant. Quality 1
    // gives 8 triangles in all.
    const float step = 2.0f * PI / float(8 * quality);
    const float centreX = float(x), centreY = float(y);
    for (float angle = 0.0f; angle < PI / 2.0f; angle += step)
    {
        const float x0 = radius * std::cos(angle), y0 = radius * std::sin(angle);
        const float x1 = radius * std::cos(angle + step), y1 = radius * std::sin(angle + step);
        // Only one quadrant is computed; the signs mirror its slice into the other three.
        for (const auto& [signX, signY] : QUADRANTS)
            DrawFlatTriangle(centreX, centreY, centreX + signX * x1, centreY + signY * y1, centreX + signX * x0,
                             centreY + signY * y0, colour);
    }
}

// --- World space

void Draw3DLine(const fvector* from, const fvector* to, uint32_t colour)
{
    // World positions go in as they are, with no 2D clipping, and opaque and translucent lines
    // share one table.
    auto* out = ReserveVertices<T_3D_VERTEX>(&DrawBuffers.lines3D, 2);
    if (!out)
        return;
    out[0] = {from->x, from->y, from->z, colour, 0.0f, 0.0f};
    out[1] = {to->x, to->y, to->z, colour, 0.0f, 0.0f};
    CommitVertices(&DrawBuffers.lines3D, 2);
}

void Draw3DTriangle(const fvector* a, const fvector* b, const fvector* c, uint32_t colour)
{
    T_TABLE* table = &DrawBuffers.triangles3D[!IsOpaque(colour)];
    auto*    out = ReserveVertices<T_3D_VERTEX>(table, 3);
    if (!out)
        return;
    // The loop moves out past the last vertex, so the commit goes by table and count.
    for (const fvector* corner : {a, b, c})
        *out++ = {corner->x, corner->y, corner->z, colour, 0.0f, 0.0f};
    CommitVertices(table, 3);
}
