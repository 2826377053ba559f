// Upright textured quads: cut to the clip rectangle, then written as two triangles.
#pragma once

#include "picasso/display/clip.h"
#include "picasso/draw/draw_buffers.h"

struct T_UV_RECT
{
    // The coordinates at the left, top, right and bottom edges, in that order.
    float u0, v0, u1, v1;
};
constexpr T_UV_RECT WHOLE_TEXTURE = {0.0f, 0.0f, 1.0f, 1.0f};

struct T_QUAD
{
    float     x0, y0, x1, y1;       // pixels
    T_UV_RECT uv;
};

// Moves an edge to the limit and its texture coordinate along in proportion.
inline void CutEdge(float* edge, float limit, float otherEdge, float* coordinate, float otherCoordinate)
{
    *coordinate += (otherCoordinate - *coordinate) * (limit - *edge) / (otherEdge - *edge);
    *edge = limit;
}

// False when nothing of the quad lies within the clip rectangle.
inline bool ClipQuad(T_QUAD* quad)
{
    const float* planes = ClipRectangle.planes;
    // The comparisons are strict, so a quad that only touches the border is dropped. Written as a
    // negation, the test also rejects NaN.
    if (!(quad->x0 < planes[1] && quad->x1 > planes[0] && quad->y0 < planes[3] && quad->y1 > planes[2]))
        return false;
    // The tests here put the limit strictly between the two edges, so CutEdge does not divide by
    // zero. A quad from 0 to 100 with u from 0 to 1 and a limit of 25 gets x0 25 and u0 0.25.
    if (quad->x0 < planes[0])
        CutEdge(&quad->x0, planes[0], quad->x1, &quad->uv.u0, quad->uv.u1);
    if (quad->x1 > planes[1])
        CutEdge(&quad->x1, planes[1], quad->x0, &quad->uv.u1, quad->uv.u0);
    if (quad->y0 < planes[2])
        CutEdge(&quad->y0, planes[2], quad->y1, &quad->uv.v0, quad->uv.v1);
    if (quad->y1 > planes[3])
        CutEdge(&quad->y1, planes[3], quad->y0, &quad->uv.v1, quad->uv.v0);
    return true;
}

inline void SetCorner(T_TEX_VERTEX* vertex, float x, float y, uint32_t colour, float u, float v)
{
    // Anything else the vertex holds stays as it was.
    vertex->x = x;
    vertex->y = y;
    vertex->colour = colour;
    vertex->u = u;
    vertex->v = v;
}

inline void FillTexturedQuad(T_TEX_VERTEX* out, const T_QUAD& quad, uint32_t colour)
{
    const float left = quad.x0 - PIXEL_CENTRE, top = quad.y0 - PIXEL_CENTRE;
    const float right = quad.x1 - PIXEL_CENTRE, bottom = quad.y1 - PIXEL_CENTRE;
    const auto& [u0, v0, u1, v1] = quad.uv;
    // Out needs room for six vertices. The two triangles share the diagonal from bottom left to
    // top right and run the same way round.
    SetCorner(&out[0], left, top, colour, u0, v0);
    SetCorner(&out[1], right, top, colour, u1, v0);
    SetCorner(&out[2], left, bottom, colour, u0, v1);
    SetCorner(&out[3], right, bottom, colour, u1, v1);
    SetCorner(&out[4], left, bottom, colour, u0, v1);
    SetCorner(&out[5], right, top, colour, u1, v0);
}
