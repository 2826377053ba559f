// Clipping of lines and polygons on the processor, in place, with their colours and texture coordinates.
#pragma once

#include <cstdint>

#include "vuzivov/projection.h"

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
bool ClipLine(void* vertex0, void* vertex1);

// Three vertices in a row, with room for 40 behind them. Returns the count; out is where they lie.
uint32_t ClipPolygon(void* vertices, void** out, uint32_t vertexSize);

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
