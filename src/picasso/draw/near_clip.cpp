// Clipping at the near plane. A vertex in front of it carries its screen position, one behind it its position as the
// viewer sees it, which only becomes a place on the screen once the edge is cut.
#include "picasso/display/clip.h"
#include "picasso/draw/polygon_clip.h"
#include "picasso/draw/primitive_list.h"
#include "vuzivov/vector.h"

namespace
{
bool nearClipping = true;

// A split makes vertices 3 and 4 from the edges that lead to the pivot.
struct T_NEAR_CASE
{
    uint8_t triangles[2][3];
    uint8_t triangleCount;
    uint8_t pivot, towards0, towards1;
};

// By the vertices that lie behind: 4 the first, 2 the second, 1 the third.
constexpr T_NEAR_CASE NearClipCases[8] = {
    {{{0, 1, 2}}, 1, 0, 0, 0},
    {{{0, 1, 3}, {3, 1, 4}}, 2, 2, 0, 1},
    {{{2, 0, 3}, {4, 2, 3}}, 2, 1, 0, 2},
    {{{0, 3, 4}}, 1, 0, 1, 2},
    {{{1, 2, 3}, {3, 2, 4}}, 2, 0, 1, 2},
    {{{1, 3, 4}}, 1, 1, 2, 0},
    {{{2, 3, 4}}, 1, 2, 0, 1},
    {},
};

// Back to the coordinates before the division by w, with w in the place of its reciprocal.
T_CLIP_VERTEX Unproject(const T_CLIP_VERTEX* vertex, bool behind)
{
    T_CLIP_VERTEX out = CopyClipVertex(vertex);
    if (vertex->rhw > 0.0f)
    {
        out.rhw = 1.0f / vertex->rhw;
        if (!behind)
        {
            out.x = (vertex->x - geom_offsetx) / gtecam_scalex * out.rhw;
            out.y = (vertex->y - geom_offsety) / gtecam_scaley * out.rhw;
        }
        return out;
    }
    // At or behind the eye x and y are free of the projection, and z is the distance.
    out.x = vertex->x * proj_mat.m[0];
    out.y = vertex->y * proj_mat.m[5];
    out.z = vertex->z * proj_mat.m[10] + proj_mat.m[14];
    out.rhw = vertex->z;
    return out;
}

// The point of the edge that lies on the plane, on the screen.
T_CLIP_VERTEX SplitEdge(const T_CLIP_VERTEX* from, const T_CLIP_VERTEX* to, float plane)
{
    const T_CLIP_VERTEX a = Unproject(from, from->z < plane), b = Unproject(to, to->z < plane);
    T_CLIP_VERTEX       out = a;
    InterpolateClipVertex(&a, &b, (plane - a.z) / (b.z - a.z), &out);
    out.z = plane;
    VPers(&out, out.rhw);
    return out;
}
}

void SetNearClipping(bool on)
{
    nearClipping = on;
}

void DrawPointWithZClip(const T_CLIP_VERTEX* vertex)
{
    const T_CLIP& clip = ClipRectangle;
    if (vertex->z >= near_z && vertex->x >= clip.planes[0] && vertex->x <= clip.planes[1] && vertex->y >= clip.planes[2] &&
        vertex->y <= clip.planes[3])
        DrawPointUP(vertex);
}

void zzDrawLineWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b)
{
    const bool aBehind = a->z < 0.0f, bBehind = b->z < 0.0f;
    if (aBehind && bBehind)
        return;
    if (!aBehind && !bBehind)
        return DrawClippedLine(a, b);

    const T_CLIP_VERTEX cut = SplitEdge(a, b, 0.0f);
    DrawClippedLine(aBehind ? b : a, &cut);
}

void DrawTriangleWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    const uint32_t      behind = nearClipping ? (near_z > a->z) * 4 + (near_z > b->z) * 2 + (near_z > c->z) : 0;
    const T_NEAR_CASE&  split = NearClipCases[behind];
    const T_CLIP_VERTEX* vertices[5] = {a, b, c};
    T_CLIP_VERTEX        made[2];
    if (behind && split.triangleCount)
    {
        made[0] = SplitEdge(vertices[split.towards0], vertices[split.pivot], near_z);
        made[1] = SplitEdge(vertices[split.towards1], vertices[split.pivot], near_z);
        vertices[3] = &made[0];
        vertices[4] = &made[1];
    }
    for (uint32_t i = 0; i < split.triangleCount; ++i)
        DrawClippedTriangle(vertices[split.triangles[i][0]], vertices[split.triangles[i][1]], vertices[split.triangles[i][2]]);
}

void zzDrawWireFrameWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c)
{
    zzDrawLineWithZClip(a, b);
    zzDrawLineWithZClip(b, c);
    zzDrawLineWithZClip(c, a);
}

void SelectPolygonRasteriser(uint32_t drawingMode)
{
    constexpr uint32_t COMBINE = 0x70, ALPHA_AND_BLEND = 0x1FC00;
    const uint32_t     combine = drawingMode & COMBINE, blend = drawingMode & ALPHA_AND_BLEND;

    uint32_t format = CLIP_COLOUR;
    if (combine == 0x30 || combine == 0x40)
        format = CLIP_UV2;
    else if ((combine >= 0x10 && combine <= 0x50) || blend == 0x15000)
        format = CLIP_UV1;
    else if ((drawingMode & 8) && blend != 0x14800)
        format = CLIP_POSITION;
    SetClipVertexFormat(format);
}
