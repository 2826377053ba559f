// Operations on every pixel of a raster.
#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

#include "picasso/raster/colour.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster.h"
#include "picasso/raster/raster_internal.h"

namespace
{
// Colours are handled as words with alpha in the top byte, then red, green and blue, whatever the
// raster's own mode.
constexpr uint32_t RGB = 0x00FFFFFF;
constexpr uint32_t ALPHA = 0xFF000000;

// Replaces each colour by the function's result. The function also gets the pixel's byte offset.
template <class Function>
void ForEachPixel(T_RASTER* raster, Function function)
{
    const uint32_t       bytes = GetModeBytesPerPixel(raster->mode);
    // The mode is a direct index here, so it must be a resolved one below RASTER_MODES.
    const T_PIXEL_READER read = RasterPixelReaders[raster->mode];
    const T_PIXEL_WRITER write = RasterPixelWriters[raster->mode];
    // Without the test of bytes, a mode that counts 0 would never advance. An incomplete pixel at
    // the end is left alone: with 3 bytes each and a size of 10, the last offset is 6.
    for (size_t offset = 0; bytes && offset + bytes <= raster->size; offset += bytes)
    {
        const uint32_t colour = read(raster->data + offset), changed = function(colour, offset);
        // Pixels that the function passes through keep their stored bits, even if writing the
        // colour back would round it.
        if (changed != colour)
            write(changed, raster->data + offset);
    }
}

// The same with a second raster of the same mode and size.
template <class Function>
void ForEachPixelPair(T_RASTER* raster, const T_RASTER* other, Function function)
{
    // One offset serves both rasters, which needs equal modes and sizes; otherwise nothing is
    // changed and nothing is reported.
    if (other->mode != raster->mode || other->size != raster->size)
        return;
    const T_PIXEL_READER read = RasterPixelReaders[raster->mode];
    ForEachPixel(raster, [=](uint32_t colour, size_t offset) { return function(colour, read(other->data + offset)); });
}

// Function takes the channels of both colours, 0 to 255, and gives the new one.
template <class Function>
uint32_t MixChannels(uint32_t a, uint32_t b, Function function)
{
    // The function must return at most 255, or its result spills into the next channel.
    uint32_t mixed = 0;
    for (uint32_t shift = 0; shift < 32; shift += 8)
        mixed |= function(a >> shift & 0xFF, b >> shift & 0xFF) << shift;
    return mixed;
}

// Alpha is ignored and the limit itself is outside: tolerance 8 accepts a difference of 7 but not
// 8, 1 accepts only equal colours and 0 none.
bool IsNear(uint32_t a, uint32_t b, uint32_t tolerance)
{
    for (uint32_t shift = 0; shift < 24; shift += 8)
    {
        if (uint32_t(std::abs(int32_t(a >> shift & 0xFF) - int32_t(b >> shift & 0xFF))) >= tolerance)
            return false;
    }
    return true;
}
}

void ClampRasterColour(T_RASTER* raster, uint32_t colour, uint32_t tolerance)
{
    ForEachPixel(raster,
                 [=](uint32_t pixel, size_t) { return IsNear(pixel, colour, tolerance) ? (pixel & ALPHA) | (colour & RGB) : pixel; });
}

// The alpha bytes of both arguments are ignored; each pixel keeps its own.
void ReplaceRasterColour(T_RASTER* raster, uint32_t from, uint32_t to)
{
    ForEachPixel(raster, [=](uint32_t pixel, size_t) { return (pixel & RGB) == (from & RGB) ? (pixel & ALPHA) | (to & RGB) : pixel; });
}

void BlendRaster(T_RASTER* raster, const T_RASTER* over)
{
    ForEachPixelPair(raster, over, [](uint32_t below, uint32_t above)
    {
        const uint32_t alpha = above >> 24;
        // The formula below would darken here: 200 under a clear black pixel gives 200 * 255 >> 8
        // = 199.
        if (alpha == 0)
            return below;
        // The weights add up to 256, so the shift is exact at full alpha and no channel passes
        // 255. With alpha 128, 200 over 100 gives (200 * 129 + 100 * 127) >> 8 = 150.
        const uint32_t blended = MixChannels(above, below,
                                             [=](uint32_t a, uint32_t b) { return (a * (alpha + 1) + b * (255 - alpha)) >> 8; });
        return (below & ALPHA) | (blended & RGB);
    });
}

// Alpha is multiplied like the other channels. The shift divides by 256, so 255 times 255 gives
// 254.
void ModulateRaster(T_RASTER* raster, const T_RASTER* by)
{
    ForEachPixelPair(raster, by,
                     [](uint32_t a, uint32_t b) { return MixChannels(a, b, [](uint32_t x, uint32_t y) { return x * y >> 8; }); });
}

// Alpha is the top byte, so every pixel with alpha 254 or less compares below ALPHA and takes the
// whole new word, alpha included.
void FillTransparentPixels(T_RASTER* raster, uint32_t colour)
{
    ForEachPixel(raster, [=](uint32_t pixel, size_t) { return pixel < ALPHA ? colour : pixel; });
}

// Each takes the colour of the smallest block around it that shows any.
static void ColourTransparent(std::span<T_COLOUR> pixels, uint32_t width, uint32_t height)
{
    // Ends the recursion, which halves the sides rounding up: 5x3, 3x2, 2x1, 1x1. An empty raster
    // stops here too, before height - 1 could wrap.
    if (pixels.size() <= 1)
        return;
    const uint32_t        across = (width + 1) / 2, down = (height + 1) / 2;
    std::vector<T_COLOUR> blocks(size_t{across} * down);
    for (uint32_t y = 0; y < down; ++y)
        for (uint32_t x = 0; x < across; ++x)
        {
            uint32_t b = 0, g = 0, r = 0, a = 0;
            // At an odd edge the last row or column counts twice, so that each block has four
            // samples.
            for (const uint32_t row : {2 * y, std::min(2 * y + 1, height - 1)})
                for (const uint32_t column : {2 * x, std::min(2 * x + 1, width - 1)})
                {
                    const T_COLOUR& pixel = pixels[size_t{row} * width + column];
                    b += pixel.b * pixel.a;
                    g += pixel.g * pixel.a;
                    r += pixel.r * pixel.a;
                    a += pixel.a;
                }
            // Weighting by alpha keeps the colour of invisible pixels out. The alpha is rounded
            // up, so that a block with a single pixel of alpha 1 still counts as visible one level
            // up.
            if (a)
                blocks[size_t{y} * across + x] = {uint8_t(b / a), uint8_t(g / a), uint8_t(r / a), uint8_t((a + 3) / 4)};
        }
    // Has to come before the loop below: it gives the blocks without any visible pixel a colour
    // from larger ones.
    ColourTransparent(blocks, across, down);

    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x)
            if (T_COLOUR& pixel = pixels[size_t{y} * width + x]; !pixel.a)
            {
                pixel   = blocks[size_t{y / 2} * across + x / 2];
                pixel.a = 0;
            }
}

void ColourTransparentPixels(T_RASTER* raster)
{
    // The data is taken as T_COLOUR in place, so other modes must be converted to MODE_ARGB_8888
    // first.
    ColourTransparent({reinterpret_cast<T_COLOUR*>(raster->data), size_t{raster->width} * raster->height}, raster->width, raster->height);
}

// Each shift is the new bit position of a channel: 16, 8, 0 keeps the order, and 0, 8, 16 turns
// 0x80112233 into 0x00332211. The old alpha is not carried over.
void ShuffleRasterChannels(T_RASTER* raster, uint32_t shiftR, uint32_t shiftG, uint32_t shiftB)
{
    ForEachPixel(raster, [=](uint32_t pixel, size_t)
    {
        return (pixel >> 16 & 0xFF) << shiftR | (pixel >> 8 & 0xFF) << shiftG | (pixel & 0xFF) << shiftB;
    });
}

// Without all, pixels whose red, green and blue equal the colour are spared. Alpha stays:
// 0xFF102030 becomes 0xFFEFDFCF.
void InvertRaster(T_RASTER* raster, uint32_t colour, bool all)
{
    ForEachPixel(raster, [=](uint32_t pixel, size_t) { return all || ((pixel ^ colour) & RGB) ? pixel ^ RGB : pixel; });
}
