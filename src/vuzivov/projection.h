// Points to the screen: of scene vertices, and of the vertices that the polygon clipper cuts.
#pragma once

#include <cstddef>
#include <cstdint>

#include "vuzivov/vector.h"

struct T_CLIP_TEXTURE
{
    float u, v;
    float spare[2];
    float one;              // 1.0: the texture's divisor
};

// A vertex as it is clipped and drawn. Tables keep as many texture sets of it as their format has.
struct T_CLIP_VERTEX
{
    float          x, y, z;         // in the viewer's space, on the screen once projected
    float          rhw;
    uint8_t        colour[4];       // b, g, r, a
    uint8_t        specular[4];
    const void*    source;          // the owner's static vertex
    uint16_t       clip;            // the owner's clip word
    T_CLIP_TEXTURE texture[3];
};

// Distance in bytes between vertices that keep this many texture sets.
constexpr uint32_t ClipVertexBytes(uint32_t textureSets)
{
    const size_t end = offsetof(T_CLIP_VERTEX, texture) + textureSets * sizeof(T_CLIP_TEXTURE);
    return static_cast<uint32_t>((end + alignof(T_CLIP_VERTEX) - 1) / alignof(T_CLIP_VERTEX) * alignof(T_CLIP_VERTEX));
}

// The polygon clipper's state; the display task's own.
extern uint32_t ClipVertexSize;     // bytes of the current clip vertices
extern uint32_t ClipPlaneMask;      // bit i: clip against plane i (x0, x1, y0, y1, near, far)
constexpr uint32_t CLIP_NEAR = 0x10;

void SetGeomOffset(int32_t x, int32_t y);

// Moves the vertex by total_mat and projects it. At or behind the eye rhw becomes 0, the view position holds the
// unprojected x and y and w as its z, and the screen position stays as it was.
void VRotTransPers(T_VERTICE* vertex);
void VRotTransPersN(T_VERTICE* vertices, uint32_t count);       // trusts all to lie before the eye unless CLIP_NEAR is set
void VPersChecked(T_VERTICE* vertex, float w);                  // the projection alone

// The same for clip vertices, whose w is known to be positive.
void VPers(T_CLIP_VERTEX* vertex, float w);
void VPersUV(T_CLIP_VERTEX* vertex, float u0, float v0, float w);
void VPersUV2(T_CLIP_VERTEX* vertex, float u0, float v0, float u1, float v1, float w);
void VRotTransPersAttr(const T_CLIP_VERTEX* source, T_CLIP_VERTEX* destination);   // unprojected at or behind the eye

// A projected point with the texture coordinates of one of its uses.
struct T_VERTEX_REFERENCE
{
    const T_VERTICE* vertex;
    float            uv[2][2];
};

// Completes a clip vertex after clipping: one that lies before near_z takes over the point's screen position.
void CopyVertexScreen(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex);
void CopyVertexScreenUV(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex);
void CopyVertexScreenUV2(const T_VERTEX_REFERENCE* reference, T_CLIP_VERTEX* vertex);
