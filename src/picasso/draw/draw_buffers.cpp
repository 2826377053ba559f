/*
 * Owns the tables in which 2D and 3D drawing collect their vertices, runs and rasters until a
 * flush. InitDrawBuffers must come before any drawing and KillDrawBuffers after the last flush. In
 * between, ReserveVertices calls GrowVertexTable when a table is full. Both creation and growth
 * preset the depth of the free slots, so drawing code need not write it.
 */
#include "picasso/draw/draw_buffers.h"

#include <algorithm>

#include "exec/Platform/time.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

T_DRAW_BUFFERS DrawBuffers;

namespace
{
// The layout that all tables with a screen position share.
struct T_SCREEN_POSITION
{
    float x, y, z, rhw;
};

// The entry size tells the layouts apart: a T_3D_VERTEX has 24 bytes, less than a T_TEX_VERTEX,
// and no rhw. Run tables can be just as large as screen vertices, so they must not come through
// here.
bool HasScreenPosition(const T_TABLE* table)
{
    return table->entrySize >= sizeof(T_TEX_VERTEX);
}

void InitVertexTableDepth(T_TABLE* table, uint32_t first)
{
    if (!HasScreenPosition(table))
        return;
    for (uint32_t i = first; i < table->capacity; ++i)
    {
        auto* vertex = reinterpret_cast<T_SCREEN_POSITION*>(table->data + size_t{i} * table->entrySize);
        vertex->z = 0.0f;
        vertex->rhw = 1.0f;
    }
}

void AddVertexTable(T_TABLE* table, uint32_t entrySize, uint32_t capacity)
{
    AddTable(table, entrySize, capacity);
    InitVertexTableDepth(table, 0);
}

// A new table has to be listed here too, or KillDrawBuffers won't release it.
template <class Function>
void ForEachTable(Function function)
{
    T_DRAW_BUFFERS& buffers = DrawBuffers;
    for (int i = 0; i < 2; ++i)
    {
        for (T_TABLE* table : {&buffers.rectangles[i], &buffers.lines[i], &buffers.shaded[i].vertices, &buffers.shaded[i].runs,
                               &buffers.triangles3D[i]})
            function(table);
    }
    for (T_TABLE* table : T_TABLES{&buffers.lines3D, &buffers.textures.vertices, &buffers.textures.runs, &buffers.cubes.vertices,
                                   &buffers.cubes.runs, &buffers.rasters})
        function(table);
}
}

void InitDrawBuffers()
{
    T_DRAW_BUFFERS& buffers = DrawBuffers;
    for (int i = 0; i < 2; ++i)
    {
        AddVertexTable(&buffers.rectangles[i], sizeof(T_TEX_VERTEX), 256);
        AddVertexTable(&buffers.lines[i], sizeof(T_TEX_VERTEX), i ? 64 : 256);
        AddVertexTable(&buffers.shaded[i].vertices, sizeof(T_TEX_VERTEX), 256);
        AddTable(&buffers.shaded[i].runs, sizeof(T_TRIANGLE_RUN), 256);
        AddVertexTable(&buffers.triangles3D[i], sizeof(T_3D_VERTEX), 256);
    }
    AddVertexTable(&buffers.lines3D, sizeof(T_3D_VERTEX), 2048);
    AddVertexTable(&buffers.textures.vertices, sizeof(T_TEX_VERTEX), 256);
    AddTable(&buffers.textures.runs, sizeof(T_TEXTURE_RUN), 256);
    AddVertexTable(&buffers.cubes.vertices, sizeof(T_CUBE_VERTEX), 64);
    AddTable(&buffers.cubes.runs, sizeof(T_TEXTURE_RUN), 32);
    AddTable(&buffers.rasters, sizeof(T_QUEUED_RASTER), 32);
    AddUserTimeObject(&PrimitiveDrawTime.elapsed, "Primitive Draw time");
}

void KillDrawBuffers()
{
    ForEachTable(SubTable);
}

// The amount passed on is added to the capacity: a table of 256 asked for 300 more grows by 301.
// The extra one satisfies ReserveVertices, which wants a slot left over. Growth may move the data,
// so pointers reserved earlier must not be used afterwards.
bool GrowVertexTable(T_TABLE* table, uint32_t vertices)
{
    // Doubling keeps a first large frame cheap.
    if (!ResizeTable(table, std::max({TABLE_GROWTH, vertices + 1, table->capacity})))
        return false;
    InitVertexTableDepth(table, table->count);
    return true;
}
