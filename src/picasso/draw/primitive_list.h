// Primitives drawn at once: from memory, from buffers, and as lists with near-plane clipping.
#pragma once

#include <cstdint>

#include "vuzivov/projection.h"

// --- From memory, in the vertex format that is set; single ones in FORMAT_DEFAULT
void DrawPointUP(const T_CLIP_VERTEX* vertex);
void DrawLineUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b);
void DrawTriangleUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);
void DrawWireTriangleUP(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);
void DrawTriangleListUP(const void* vertices, uint32_t count, uint32_t stride);
void DrawTriangleFanUP(const void* vertices, uint32_t count, uint32_t stride);
void DrawLineListUP(const void* vertices, uint32_t count, uint32_t stride);

// --- From the buffers that are set. Kinds: T_PRIMITIVE points, lines and triangles.
void DrawPrimitives(uint32_t kind, uint32_t first, uint32_t count);
void DrawIndexedPrimitives(uint32_t kind, int32_t baseVertex, uint32_t minIndex, uint32_t vertexCount,
                           uint32_t startIndex, uint32_t count);

// --- Lists: an entry is a group plus a kind
enum T_LIST_KIND : uint32_t
{
    LIST_POINTS    = 0,
    LIST_LINE_LOOP = 1,        // one more vertex than lines
    LIST_LINES     = 2,        // a strip of vertices, or pairs of pointers
    LIST_FAN_2     = 3,        // the same as LIST_FAN
    LIST_FAN       = 5,
    LIST_TRIANGLES = 6,        // 7 and 8 too
    LIST_WIRE      = 9,        // the edges of a triangle list
};
enum T_LIST_GROUP : uint32_t
{
    LIST_OF_VERTICES         = 0,
    LIST_OF_POINTERS         = 10,    // records of two or three vertex pointers
    LIST_OF_VERTICES_CLIPPED = 20,    // clipped at the near plane, as the next
    LIST_OF_POINTERS_CLIPPED = 30,
};
void DrawPrimitiveList(uint32_t entry, uint32_t count, const void* vertices, uint32_t stride);
void DrawRasterisedList(uint32_t entry, uint32_t count, const void* vertices, uint32_t stride);    // with wrapping textures

// --- Near-plane clipping
void SetNearClipping(bool on);
void DrawPointWithZClip(const T_CLIP_VERTEX* vertex);
void zzDrawLineWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b);
void DrawTriangleWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);
void zzDrawWireFrameWithZClip(const T_CLIP_VERTEX* a, const T_CLIP_VERTEX* b, const T_CLIP_VERTEX* c);
void SelectPolygonRasteriser(uint32_t drawingMode);
