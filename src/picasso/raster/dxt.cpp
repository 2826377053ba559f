/*
 * Compresses and unpacks pictures in blocks of 4 x 4 pixels, using stb_dxt and squish.
 * ForEachBlock walks the picture, TakeBlock gathers sixteen pixels with red first, and the writer
 * chosen by WriterOf encodes them. Unpacking takes the same walk backwards through squish and
 * swaps red and blue back. Both directions move their block pointer on by one block a step, so
 * they depend on the walk's order: left to right, then down.
 */
#include "picasso/raster/dxt.h"

#include <algorithm>
#include <cstring>
#include <squish.h>

#define STB_DXT_IMPLEMENTATION
#define STB_DXT_STATIC
#include <stb/stb_dxt.h>

#include "picasso/raster/raster_mode.h"

namespace
{
constexpr uint32_t BLOCK_SIDE = 4;
constexpr uint32_t BLOCK_PIXELS = 16;
constexpr uint32_t COLOUR_BYTES = 8;        // of a block: end colours and indices; its alpha, if any, takes as many before them
constexpr uint32_t HALF_ALPHA = 128;        // below, a pixel of DXT1 is transparent

uint32_t BlockBytes(uint32_t mode)
{
    return mode == MODE_DXT1 ? COLOUR_BYTES : 2 * COLOUR_BYTES;
}

// The compressors take red first.
constexpr uint32_t SwapRedBlue(uint32_t colour)
{
    // Its own inverse, so one function serves both directions: 0x11223344 becomes 0x11443322 and
    // comes back the same way.
    return (colour & 0xFF00FF00) | (colour >> 16 & 0xFF) | (colour & 0xFF) << 16;
}

// Sixteen pixels, red first. Blocks at the edge repeat the last row and column.
struct T_BLOCK
{
    uint32_t pixels[BLOCK_PIXELS];

    const uint8_t* Bytes() const { return reinterpret_cast<const uint8_t*>(pixels); }
};

T_BLOCK TakeBlock(const uint32_t* colours, uint32_t width, uint32_t height, uint32_t x, uint32_t y)
{
    T_BLOCK    block;
    // Only the width is tested, because rows are clamped one by one anyway. With a width of 6, the
    // block at x = 4 takes columns 4, 5, 5 and 5.
    const bool isWhole = x + BLOCK_SIDE <= width;
    for (uint32_t row = 0; row < BLOCK_SIDE; ++row)
    {
        const uint32_t* from = colours + size_t{std::min(y + row, height - 1)} * width;
        for (uint32_t column = 0; column < BLOCK_SIDE; ++column)
            block.pixels[row * BLOCK_SIDE + column] = SwapRedBlue(from[isWhole ? x + column : std::min(x + column, width - 1)]);
    }
    return block;
}

bool IsTransparent(uint32_t pixel)
{
    return pixel >> 24 < HALF_ALPHA;
}

// Two end colours and two between them. The compressor wants one alpha in all pixels.
void WriteColours(T_BLOCK block, uint8_t* out)
{
    // The block is passed by value, so making it opaque here leaves the caller's alpha alone.
    for (uint32_t& pixel : block.pixels)
        pixel |= 0xFF000000;
    // The 0 asks for colours without alpha, which fills exactly 8 bytes.
    stb_compress_dxt_block(out, block.Bytes(), 0, STB_DXT_HIGHQUAL);
}

void WriteOpaqueOrClear(const T_BLOCK& block, uint8_t* out)
{
    // One pixel with alpha below 128 is enough to send the block to squish, whose DXT1 mode can
    // mark pixels as transparent; WriteColours makes everything opaque.
    if (std::none_of(block.pixels, block.pixels + BLOCK_PIXELS, IsTransparent))
        WriteColours(block, out);
    else
        squish::Compress(block.Bytes(), out, squish::kDxt1 | squish::kColourRangeFit);
}

// Four bits of alpha a pixel, then the colours.
void WritePlainAlpha(const T_BLOCK& block, uint8_t* out)
{
    // Two pixels share a byte, the first in the low half: alphas 0x80 and 0xFF give 0xF8.
    for (uint32_t i = 0; i < BLOCK_PIXELS; i += 2)
        out[i / 2] = uint8_t(block.pixels[i] >> 28 | (block.pixels[i + 1] >> 24 & 0xF0));
    WriteColours(block, out + COLOUR_BYTES);
}

// Eight steps of alpha between two ends. Most blocks have one alpha only, which needs no search.
void WriteMixedAlpha(const T_BLOCK& block, uint8_t* out)
{
    const uint32_t alpha = block.pixels[0] >> 24;
    // With mixed alpha the library writes all 16 bytes, alpha and colours, in one call.
    if (std::any_of(block.pixels, block.pixels + BLOCK_PIXELS, [=](uint32_t pixel) { return pixel >> 24 != alpha; }))
        return stb_compress_dxt_block(out, block.Bytes(), 1, STB_DXT_HIGHQUAL);
    // Index 0 picks the first end, so cleared indices give each pixel the alpha stored in out[0].
    // The clearing must come before the ends are set, since it covers them too.
    memset(out, 0, COLOUR_BYTES);
    out[0] = out[1] = uint8_t(alpha);
    WriteColours(block, out + COLOUR_BYTES);
}

using T_BLOCK_WRITER = void (*)(const T_BLOCK& block, uint8_t* out);

// The null for other modes is what makes CompressRasterToDXT refuse them before it writes
// anything.
T_BLOCK_WRITER WriterOf(uint32_t mode)
{
    switch (mode)
    {
    case MODE_DXT1: return WriteOpaqueOrClear;
    case MODE_DXT3: return WritePlainAlpha;
    case MODE_DXT5: return WriteMixedAlpha;
    default: return nullptr;
    }
}

int SquishFlags(uint32_t mode)
{
    switch (mode)
    {
    case MODE_DXT1: return squish::kDxt1;
    case MODE_DXT2:
    case MODE_DXT3: return squish::kDxt3;
    default: return squish::kDxt5;
    }
}

template <class Function>
void ForEachBlock(uint32_t width, uint32_t height, Function function)
{
    // Steps by whole blocks, so a last block that sticks out is visited too; the callbacks deal
    // with the pixels outside.
    for (uint32_t y = 0; y < height; y += BLOCK_SIDE)
    {
        for (uint32_t x = 0; x < width; x += BLOCK_SIDE)
            function(x, y);
    }
}
}

size_t GetDXTSize(uint32_t mode, uint32_t width, uint32_t height)
{
    // Both sides round up: 5 x 4 pixels in DXT1 make 2 x 1 blocks, 16 bytes. The first factor is a
    // size_t so that the product does not wrap at 32 bits.
    return size_t{(width + BLOCK_SIDE - 1) / BLOCK_SIDE} * ((height + BLOCK_SIDE - 1) / BLOCK_SIDE) * BlockBytes(mode);
}

bool CompressRasterToDXT(const uint8_t* pixels, uint8_t* destination, uint32_t mode, uint32_t width, uint32_t height)
{
    const T_BLOCK_WRITER write = WriterOf(mode);
    if (!write)
        return false;
    ForEachBlock(width, height, [&](uint32_t x, uint32_t y)
    {
        write(TakeBlock(reinterpret_cast<const uint32_t*>(pixels), width, height, x, y), destination);
        destination += BlockBytes(mode);
    });
    return true;
}

void DecompressDXT(const uint8_t* blocks, uint8_t* pixels, uint32_t mode, uint32_t width, uint32_t height)
{
    auto* colours = reinterpret_cast<uint32_t*>(pixels);
    ForEachBlock(width, height, [&](uint32_t x, uint32_t y)
    {
        T_BLOCK block;
        squish::Decompress(reinterpret_cast<uint8_t*>(block.pixels), blocks, SquishFlags(mode));
        blocks += BlockBytes(mode);
        for (uint32_t i = 0; i < BLOCK_PIXELS; ++i)
        {
            const uint32_t column = x + i % BLOCK_SIDE, row = y + i / BLOCK_SIDE;
            // A block is always unpacked whole, and its pixels outside the picture are dropped.
            // With a width of 6, the block at x = 4 keeps columns 4 and 5; storing the others
            // would run into the next row.
            if (column < width && row < height)
                colours[size_t{row} * width + column] = SwapRedBlue(block.pixels[i]);
        }
    });
}
