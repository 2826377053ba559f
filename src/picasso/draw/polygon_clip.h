// Clipping of lines and polygons on the processor, in place, with their colours and texture coordinates.
#pragma once

#include <cstdint>

#include "vuzivov/projection.h"

struct T_TEX_VERTEX;

// What a clip vertex carries beside its position.
enum T_CLIP_FORMAT : uint32_t
{
    CLIP_POSITION = 0,
    CLIP_COLOUR,
    CLIP_UV1,
    CLIP_UV2,
    CLIP_UV3,
};

constexpr uint32_t CLIP_SIDES = 15;             // the planes of the clip rectangle in ClipPlaneMask

void SetClipVertexFormat(uint32_t format);      // also sets ClipVertexSize, which a caller may lower afterwards
void SetClipPlanes(uint32_t dimensions);        // 2 or 3; ClipPlaneMask chooses among them

// Both ends may move. False when nothing is visible.
bool ClipLine(T_CLIP_VERTEX* vertex0, T_CLIP_VERTEX* vertex1);

// Three vertices in a row, with room for 40 in all. Returns the count; out is where they lie.
uint32_t ClipPolygon(T_CLIP_VERTEX* vertices, T_CLIP_VERTEX** out, uint32_t vertexSize);

// The same for the vertices of the 2D tables, whatever the format and planes of the moment.
bool     ClipLine2D(T_TEX_VERTEX* vertex0, T_TEX_VERTEX* vertex1);
uint32_t ClipPolygon2D(T_TEX_VERTEX* vertices, T_TEX_VERTEX** out);

// A whole vertex, with zeros for what the current format leaves out.
T_CLIP_VERTEX CopyClipVertex(const T_CLIP_VERTEX* vertex);

// The point at a share of the way from a to b, position and all that the format carries. Out may be a or b.
void InterpolateClipVertex(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, float share, T_CLIP_VERTEX* out);

// --- Drawn at once
void DrawClippedLine(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b);
void DrawClippedTriangle(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);

// Triangles whose texture coordinates cross the seam of a wrapping texture.
using T_TRIANGLE_ROUTINE = void (*)(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);
void DrawWrappedTriangle(T_TRIANGLE_ROUTINE draw, T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c);
void DrawWrappedTriangleFlat(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c);
void DrawWrappedTriangleZClip(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c);
void DrawWrappedTriangleWire(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c);
void DrawWrappedWireZClip(T_CLIP_VERTEX* a, T_CLIP_VERTEX* b, T_CLIP_VERTEX* c);
