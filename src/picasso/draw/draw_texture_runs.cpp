// The runs of queued quads: one a texture and state, drawn by the flush.
#include <algorithm>

#include "picasso/display/drawing_mode.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_buffers.h"
#include "picasso/draw/primitive_list.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"

// Keeps the list of runs beside the queued vertices and draws from both. A run stores only a
// number of vertices, not where they start: its place is the sum of the runs before it. So
// AddTextureBatch, RemoveRuns and DrawTextureRuns must keep runs and vertices in the same order
// and of the same total. Drawing walks them once and empties both tables.
T_PROGRAM_RESOURCE* ChannelFilterProgram;

namespace
{
T_TEXTURE_BUFFER* BufferOf(const T_TEXTURE* texture)
{
    return texture->textureFlags & TEXTURE_CUBE ? &DrawBuffers.cubes : &DrawBuffers.textures;
}

// Shows the masked channels alone: as colours, or white when alpha is among them.
void BindChannelFilter(uint32_t channelMask)
{
    constexpr float ONES[4] = {1, 1, 1, 1}, ZEROS[4] = {};
    T_FCOLOUR       mask;
    IntToFColour(channelMask, &mask);
    SetFragmentProgram(ChannelFilterProgram);
    SetFragmentProgramConstants(1, &mask.r, 1);
    SetFragmentProgramConstants(0, channelMask != 0xFFFFFF ? ONES : ZEROS, 1);
}

void DrawRun(const T_TEXTURE_RUN& run, const uint8_t* vertices, uint32_t stride, bool ownProgram)
{
    // A caller's own program must stay bound, so the channel filter gives way to it. Cube textures
    // are not filtered either.
    const bool filtered = !ownProgram && ChannelFilterProgram && run.channelMask != CHANNELS_ALL &&
                          !(run.texture->textureFlags & TEXTURE_CUBE);
    SetDrawingMode(run.mode);
    if (filtered)
        BindChannelFilter(run.channelMask);
    BindTexture(0, run.texture);
    SetTextureAddressMode(0, run.texture->addressU, run.texture->addressV);
    SetTextureConstantColour(run.factor);
    SetTextureFilter(0, run.filter, run.filter);
    DrawTriangleListUP(vertices, run.vertices, stride);
    // Without this the next run, which may need no filter, would still go through the program.
    if (filtered)
        SetFragmentProgram(nullptr);
}

// Takes the quads of one texture out of the middle of a buffer. A buffer without any is left alone: textures that are
// not being drawn may be freed by any thread.
void RemoveRuns(T_TEXTURE_BUFFER* buffer, const T_TEXTURE* texture)
{
    const auto queued = EntriesOf<T_TEXTURE_RUN>(buffer->runs);
    if (std::none_of(queued.begin(), queued.end(), [=](const T_TEXTURE_RUN& run) { return run.texture == texture; }))
        return;

    const uint32_t size = buffer->vertices.entrySize;
    // Closes the gaps in place. With runs of 6, 12 and 6 vertices, removing the middle one moves
    // the last 6 down by 12.
    uint8_t*       kept = buffer->vertices.data;
    const uint8_t* source = kept;
    uint32_t       runs = 0;
    // The run is a copy, because the loop writes kept runs back into the table it reads.
    for (const T_TEXTURE_RUN run : EntriesOf<T_TEXTURE_RUN>(buffer->runs))
    {
        const size_t bytes = size_t{run.vertices} * size;
        if (run.texture != texture)
        {
            // kept never gets ahead of source, so copying forwards overwrites no vertices still to
            // be read.
            std::copy_n(source, bytes, kept);
            kept += bytes;
            EntriesOf<T_TEXTURE_RUN>(buffer->runs)[runs++] = run;
        }
        source += bytes;
    }
    // Both tables hold a count and a write position, and the two must agree or the next quad would
    // land in the wrong place.
    buffer->vertices.next = kept;
    buffer->vertices.count = uint32_t((kept - buffer->vertices.data) / size);
    buffer->runs.count = runs;
    buffer->runs.next = buffer->runs.data + size_t{runs} * sizeof(T_TEXTURE_RUN);
}
}

bool AddTextureBatch(T_TEXTURE_BUFFER* buffer, T_TEXTURE* texture, uint32_t mode, uint32_t filter, uint32_t quads)
{
    const uint32_t factor = GetTextureConstantColour();
    if (buffer->runs.count)
    {
        T_TEXTURE_RUN& last = EntriesOf<T_TEXTURE_RUN>(buffer->runs)[buffer->runs.count - 1];
        // Only the last run can grow, since joining an earlier one would change the drawing order.
        // Textures A, B, A therefore make three runs.
        if (last.texture == texture && last.mode == mode && last.factor == factor && last.filter == filter &&
            last.channelMask == TextureChannelMask)
        {
            last.vertices += quads * QUAD_VERTICES;
            return true;
        }
    }
    const T_TEXTURE_RUN run = {quads * QUAD_VERTICES, texture, mode, filter, factor, TextureChannelMask};
    return AddTableEntryResize(&buffer->runs, &run, TABLE_GROWTH);
}

void DrawTextureRuns(T_TEXTURE_BUFFER* buffer, bool ownProgram)
{
    const uint8_t* vertices = buffer->vertices.data;
    for (const T_TEXTURE_RUN& run : EntriesOf<T_TEXTURE_RUN>(buffer->runs))
    {
        // Without a copy on the card there is nothing to show.
        if (HasCardTexture(run.texture->card))
            DrawRun(run, vertices, buffer->vertices.entrySize, ownProgram);
        // Skipped runs move the position on too, otherwise the next run would draw their vertices.
        vertices += size_t{run.vertices} * buffer->vertices.entrySize;
    }
    EmptyTable(&buffer->vertices);
    EmptyTable(&buffer->runs);
}

void SetLastTextureBatchMode(const T_TEXTURE* texture, uint32_t mode)
{
    T_TABLE& runs = BufferOf(texture)->runs;
    // The texture only picks the buffer, so call this directly after queueing. The new mode holds
    // for the whole last run, including earlier quads that were joined to it.
    if (runs.count)
        EntriesOf<T_TEXTURE_RUN>(runs)[runs.count - 1].mode = mode;
}

void ForgetTexture(const T_TEXTURE* texture)
{
    RemoveRuns(&DrawBuffers.textures, texture);
    RemoveRuns(&DrawBuffers.cubes, texture);
    // Clears the recorded bindings as well, so that no stage keeps a pointer to the freed texture.
    std::ranges::replace(_PicassoBase->boundTextures, const_cast<T_TEXTURE*>(texture), nullptr);
}
