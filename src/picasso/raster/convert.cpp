/*
 * Converts a raster to another pixel mode, either in place or into a second raster. ConvertRaster
 * settles the cases of equal modes, refused modes and palettes, then has Convert fill a scratch
 * raster that replaces the target only on success. Convert picks one of three ways: building a
 * normal map, rewriting pixel by pixel, or going through MODE_ARGB_8888 when either side is block
 * compressed. That mode is the common middle form throughout.
 */
#include "picasso/raster/convert.h"

#include <algorithm>
#include <cstring>

#include "picasso/raster/dxt.h"
#include "picasso/raster/normal_map.h"
#include "picasso/raster/palette.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture_convert.h"

namespace
{
bool IsBlockTarget(uint32_t mode)
{
    // These must stay the modes that WriterOf in dxt.cpp has a writer for. Other compressed modes
    // can be a source but not a target.
    return mode == MODE_DXT1 || mode == MODE_DXT3 || mode == MODE_DXT5;
}

// Whether its pixels can become a normal map.
bool HoldsColours(uint32_t mode)
{
    return mode == MODE_ARGB_8888 || mode == MODE_AXYZ_8888;
}

bool CanConvert(uint32_t from, uint32_t to)
{
    // MODE_Q8W8V8U8 is turned away here even if it has a pixel writer, which leaves it just the
    // normal map test below.
    if (to == MODE_P_8 || IsBlockTarget(to) || (HasPixelWriter(to) && to != MODE_Q8W8V8U8))
        return true;
    return HoldsNormals(to) && HoldsColours(from);
}

void CopyRaster(const T_RASTER* source, T_RASTER* destination)
{
    if (!source->data || !AllocRaster(destination, source->mode, source->width, source->height))
        return;
    memcpy(destination->data, source->data, source->size);
    if (source->palette)
        SetRasterPalette(destination, source->palette);
}

// Both of the same size.
void ConvertPixels(const T_RASTER* source, T_RASTER* destination)
{
    constexpr size_t RUN = 1024;

    const size_t sourceBytes = GetModeBytesPerPixel(source->mode), bytes = GetModeBytesPerPixel(destination->mode),
                 count = PixelCount(source);
    // When one side already is 0xAARRGGBB a single pass does; the buffer below is for pairs where
    // neither is.
    if (source->mode == MODE_ARGB_8888)
        return WritePixels(destination->mode, ColoursOf(source), destination->data, count);
    if (destination->mode == MODE_ARGB_8888)
        return ReadPixels(source->mode, source->palette, source->data, ColoursOf(destination), count);

    uint32_t colours[RUN];
    // Runs keep the middle form in a small stack buffer instead of a whole raster: 2500 pixels go
    // as 1024, 1024 and 452.
    for (size_t first = 0; first < count; first += RUN)
    {
        const size_t run = std::min(RUN, count - first);
        ReadPixels(source->mode, source->palette, source->data + first * sourceBytes, colours, run);
        WritePixels(destination->mode, colours, destination->data + first * bytes, run);
    }
}

// The source as colours: itself when it has that mode, else converted into the scratch raster.
const T_RASTER* AsColours(const T_RASTER* source, T_SCRATCH_RASTER* scratch)
{
    // The result may be the source or the scratch raster, so the caller must keep both alive while
    // using it and must not free it.
    if (source->mode == MODE_ARGB_8888)
        return source;
    if (!AllocRaster(scratch, MODE_ARGB_8888, source->width, source->height))
        return nullptr;
    if (IsCompressedMode(source->mode))
        DecompressDXT(source->data, scratch->data, source->mode, source->width, source->height);
    else
        ConvertPixels(source, scratch);
    return scratch;
}

// Into a destination that has its mode and the source's size.
bool Convert(const T_RASTER* source, T_RASTER* destination)
{
    const uint32_t mode = destination->mode;
    // Tested before the plain rewrite, which would store the colours as they are instead of
    // turning them into vectors. Strength and wrapping come from the shared TextureConversion
    // settings.
    if (HoldsNormals(mode) && HoldsColours(source->mode))
    {
        BuildNormalMap(source->data, destination->data, mode, source->width, source->height, TextureConversion.scale,
                       TextureConversion.wrapFlags);
        return true;
    }
    if (!IsCompressedMode(source->mode) && !IsCompressedMode(mode))
    {
        ConvertPixels(source, destination);
        return true;
    }

    // Blocks are made from colours and become colours.
    T_SCRATCH_RASTER scratch;
    // Going from one block mode to another also passes here: DXT1 to DXT5 is unpacked into the
    // scratch raster and compressed again. A null result means that the scratch raster could not
    // be allocated.
    const T_RASTER*  colours = AsColours(source, &scratch);
    if (colours && IsCompressedMode(mode))
        return CompressRasterToDXT(colours->data, destination->data, mode, source->width, source->height);
    if (colours)
        ConvertPixels(colours, destination);
    return colours != nullptr;
}
}

bool HasRasterWriter(uint32_t mode)
{
    // The answer holds for a MODE_ARGB_8888 source. A mode reachable just as a normal map is still
    // refused for a compressed source.
    return CanConvert(MODE_ARGB_8888, mode);
}

bool ConvertRaster(T_RASTER* source, T_RASTER* destination, uint32_t mode)
{
    mode = ResolveRasterMode(mode);
    if (mode == source->mode)
    {
        if (destination)
            CopyRaster(source, destination);
        return false;
    }
    if (!source->data || !CanConvert(source->mode, mode))
        return false;
    // A palette is chosen from the whole picture, so this mode cannot be written pixel by pixel
    // like the others.
    if (mode == MODE_P_8)
    {
        ConvertRasterToP8(source, destination);
        return true;
    }

    T_SCRATCH_RASTER converted;
    if (!AllocRaster(&converted, mode, source->width, source->height) || !Convert(source, &converted))
        return false;
    // The target is touched only now, so a failure above leaves it as it was, and source and
    // target may be the same raster.
    converted.GiveTo(destination ? destination : source);
    return true;
}
