// The flush: every buffer in its order, with as few draw calls as the batches allow.
#include <algorithm>

#include "exec/Platform/time.h"
#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

namespace
{
// Whole primitives a draw call.
constexpr uint32_t TRIANGLE_BATCH = 21845 / 3 * 3;
// Rounding down to an even 32766 keeps both ends of a line in one call; triangles likewise stop at
// 21843, a multiple of 3.
constexpr uint32_t LINE_BATCH = 32767 / 2 * 2;

using T_LIST_DRAWER = void (*)(const void* vertices, uint32_t count, uint32_t stride);

// Splits a table into calls of at most one batch, then empties it: 50000 line vertices go out as
// 32766 and 17234. An empty table makes no call.
void DrawBatches(T_TABLE* table, uint32_t batch, T_LIST_DRAWER draw)
{
    for (uint32_t first = 0; first < table->count; first += batch)
        draw(table->data + size_t{first} * table->entrySize, std::min(batch, table->count - first), table->entrySize);
    EmptyTable(table);
}

void DrawTriangles(T_TABLE* table)
{
    DrawBatches(table, TRIANGLE_BATCH, DrawTriangleListUP);
}

void DrawLines(T_TABLE* table)
{
    DrawBatches(table, LINE_BATCH, DrawLineListUP);
}

// Lines of the interface meet at their ends: each leaves its last pixel to the next.
void DrawOpenLines(T_TABLE* table)
{
    SetLastPixel(false);
    DrawLines(table);
    SetLastPixel(true);
}

// The runs lie back to back in the vertex table and store only their lengths, so a run starts
// where the lengths before it end. After a run of 6 the next begins at vertex 6. Vertices
// committed without a matching run would shift all later shapes.
void DrawShadedRuns(T_SHADED_BUFFER* buffer)
{
    const uint8_t* vertices = buffer->vertices.data;
    for (const T_TRIANGLE_RUN& run : EntriesOf<T_TRIANGLE_RUN>(buffer->runs))
    {
        (run.kind == RUN_LIST ? DrawTriangleListUP : DrawTriangleFanUP)(vertices, run.vertices, buffer->vertices.entrySize);
        vertices += size_t{run.vertices} * buffer->vertices.entrySize;
    }
    EmptyTable(&buffer->vertices);
    EmptyTable(&buffer->runs);
}

// Each entry carries the states it was queued with, and they are set again before it is drawn.
// Only the raster's record was copied, so its pixels must stay in place until this point.
void DrawQueuedRasters()
{
    for (const T_QUEUED_RASTER& entry : DrawBuffers.rasters)
    {
        // The entry stores a size but SetClip takes corners: x 10 and width 100 give a right edge
        // of 110.
        SetClip(entry.clip.x, entry.clip.y, entry.clip.x + entry.clip.w, entry.clip.y + entry.clip.h);
        SetDrawingMode(entry.drawingMode);
        SetColourKey(entry.colourKey);
        _PicassoBase->writeMode = entry.writeMode;
        DrawRasterClipped(&entry.raster, entry.x, entry.y, &entry.clip);
    }
    EmptyTable(&DrawBuffers.rasters);
}

void BindPrograms(const T_PROGRAM_RESOURCE* vertexProgram, const T_PROGRAM_RESOURCE* fragmentProgram)
{
    // Setting the format unbinds the vertex program, so it has to come before the caller's program
    // is bound.
    SetFixedFormat2D();
    if (vertexProgram)
        SetVertexProgram(vertexProgram);
    SetFragmentProgram(fragmentProgram);
}

// Empties what a flush would have drawn, so the tables don't pile up while drawing is skipped. The
// 3D tables stay, as Flush3DPrimitives sees to them.
void Discard2D()
{
    T_DRAW_BUFFERS& buffers = DrawBuffers;
    for (int i = 0; i < 2; ++i)
    {
        for (T_TABLE* table : {&buffers.rectangles[i], &buffers.lines[i], &buffers.shaded[i].vertices, &buffers.shaded[i].runs})
            EmptyTable(table);
    }
    for (T_TABLE* table : T_TABLES{&buffers.textures.vertices, &buffers.textures.runs, &buffers.cubes.vertices,
                                   &buffers.cubes.runs, &buffers.rasters})
        EmptyTable(table);
    PrepareTextBuffer();
}

void DrawOpaque()
{
    DrawTriangles(&DrawBuffers.rectangles[0]);
    DrawShadedRuns(&DrawBuffers.shaded[0]);
    DrawOpenLines(&DrawBuffers.lines[0]);
}

// The text comes last among the textures, so it lies above them.
void DrawTextured(bool ownProgram)
{
    // The text has to be flushed before the texture runs are drawn, since it joins them at their
    // end.
    FlushTextBuffer();
    DrawTextureRuns(&DrawBuffers.textures, ownProgram);
    SetFixedFormatCube2D();
    DrawTextureRuns(&DrawBuffers.cubes, ownProgram);
}

// Blending depends on order: here the shaded shapes lie below the rectangles, the reverse of the
// opaque pass.
void DrawTranslucent()
{
    SetDrawingMode(DRAW_TRANSLUCENT);
    DrawShadedRuns(&DrawBuffers.shaded[1]);
    DrawTriangles(&DrawBuffers.rectangles[1]);
    DrawLines(&DrawBuffers.lines[1]);
}
}

T_TIMEUNIT PrimitiveDrawTime;

void FlushDrawBuffers(const T_PROGRAM_RESOURCE* vertexProgram, const T_PROGRAM_RESOURCE* fragmentProgram, bool fullViewport)
{
    if (_PicassoBase->skipDrawing)
        return Discard2D();

    // Timing starts after the skip test, so a discarded flush leaves the earlier time standing.
    StartTimeUnit(&PrimitiveDrawTime);
    // The queued rasters set clips of their own, so the caller's is kept and put back at the end.
    const T_CLIP clip = ClipRectangle;
    if (fullViewport)
    {
        const T_RECT limits = GetDrawingLimits();
        SetViewport(limits.x0, limits.y0, limits.x1 - limits.x0, limits.y1 - limits.y0);
    }

    BindPrograms(vertexProgram, fragmentProgram);
    DrawOpaque();
    DrawTextured(fragmentProgram != nullptr);
    // The cube format has unbound the vertex program and set a larger vertex, so both are set up
    // again for the translucent shapes.
    BindPrograms(vertexProgram, fragmentProgram);
    DrawTranslucent();
    DrawQueuedRasters();

    PrepareTextBuffer();
    // This also unbinds the vertex program, and must do so before the drawing mode is reset, or
    // the colour and alpha groups would not reach the device.
    SetFixedFormatDefault();
    SetFragmentProgram(nullptr);
    // While a vertex program is bound, colour and alpha groups are noted but don't reach the device.
    if (vertexProgram)
        ResetDrawingMode();
    SetDefaultDrawingMode();
    ClipRectangle = clip;
    // Texture runs carry their own tint; white keeps the last one from colouring later textures.
    SetTextureConstantColour(COLOUR_WHITE);
    StopTimeUnit(&PrimitiveDrawTime);
}

void Flush3DPrimitives()
{
    T_DRAW_BUFFERS& buffers = DrawBuffers;
    if (_PicassoBase->skipDrawing)
    {
        for (T_TABLE* table : {&buffers.lines3D, &buffers.triangles3D[0], &buffers.triangles3D[1]})
            EmptyTable(table);
        return;
    }

    SetFixedFormat3D();
    SetDefaultDrawingMode();
    // The vertices are already in world space, so a world matrix left by a model would move them.
    SetWorldMatrix(GetIdentityMatrix());
    DrawLines(&buffers.lines3D);
    DrawTriangles(&buffers.triangles3D[0]);
    SetDrawingMode(DRAW_TRANSLUCENT);
    // Translucent triangles come last, to blend over the opaque lines and triangles.
    DrawTriangles(&buffers.triangles3D[1]);
}
