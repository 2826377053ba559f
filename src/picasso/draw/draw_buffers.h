// The vertex tables that 2D drawing fills and the flush draws. Only Picasso's own sources include this.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/table.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/raster/raster.h"

// A 2D vertex is a T_TEX_VERTEX. Every slot of its tables has z = 0 and rhw = 1 before it is handed out.

struct T_CUBE_VERTEX
{
    float    x, y, z, rhw;
    uint32_t colour;
    float    u, v, w;
};
static_assert(sizeof(T_CUBE_VERTEX) == 32);

struct T_3D_VERTEX
{
    float    x, y, z;
    uint32_t colour;
    float    u, v;
};
static_assert(sizeof(T_3D_VERTEX) == 24);

enum T_RUN_KIND : uint32_t
{
    RUN_LIST,
    RUN_FAN,
};

struct T_TRIANGLE_RUN
{
    uint32_t vertices;
    uint32_t kind;          // T_RUN_KIND
};

struct T_TEXTURE_RUN
{
    uint32_t   vertices;        // a multiple of 6
    T_TEXTURE* texture;
    uint32_t   mode;            // drawing-mode word
    uint32_t   filter;          // T_SAMPLE_FILTER
    uint32_t   factor;          // texture constant colour
    uint32_t   channelMask;
};

struct T_QUEUED_RASTER
{
    T_RASTER raster;                // the record, not the pixels
    int16_t  x, y;
    T_RPOS   clip;
    uint32_t drawingMode;
    uint32_t colourKey;
    uint32_t writeMode;
};

struct T_SHADED_BUFFER
{
    T_TABLE vertices;
    T_TABLE runs;                   // T_TRIANGLE_RUN
};

struct T_TEXTURE_BUFFER
{
    T_TABLE vertices;
    T_TABLE runs;                   // T_TEXTURE_RUN
};

// First the opaque ones, then the translucent ones.
struct T_DRAW_BUFFERS
{
    T_TABLE                     rectangles[2];
    T_TABLE                     lines[2];
    T_SHADED_BUFFER             shaded[2];
    T_TABLE                     lines3D;
    T_TABLE                     triangles3D[2];
    T_TEXTURE_BUFFER            textures;
    T_TEXTURE_BUFFER            cubes;  // T_CUBE_VERTEX
    T_TABLE_OF<T_QUEUED_RASTER> rasters;
};
extern T_DRAW_BUFFERS DrawBuffers;
extern T_TIMEUNIT     PrimitiveDrawTime;      // of the last flush

constexpr uint32_t TABLE_GROWTH = 256;         // entries, at least

bool GrowVertexTable(T_TABLE* table, uint32_t vertices);       // also sets the depth of the free slots

// Room for some vertices at the write position, or null without memory. They count once CommitVertices says so.
template <class Vertex = T_TEX_VERTEX>
Vertex* ReserveVertices(T_TABLE* table, uint32_t vertices)
{
    if (table->count + vertices >= table->capacity && !GrowVertexTable(table, vertices))
        return nullptr;
    return reinterpret_cast<Vertex*>(table->next);
}

inline void CommitVertices(T_TABLE* table, uint32_t vertices)
{
    table->next += size_t{vertices} * table->entrySize;
    table->count += vertices;
}

// --- Textured quads
constexpr uint32_t QUAD_VERTICES = 6;

// Pixel centres lie on whole coordinates: textures drawn half a pixel earlier keep their texels whole.
constexpr float PIXEL_CENTRE = 0.5f;

// Counts quads in the last run when texture and states are the same, else starts one. False without memory.
bool AddTextureBatch(T_TEXTURE_BUFFER* buffer, T_TEXTURE* texture, uint32_t mode, uint32_t filter, uint32_t quads = 1);
void DrawTextureRuns(T_TEXTURE_BUFFER* buffer, bool ownProgram);
