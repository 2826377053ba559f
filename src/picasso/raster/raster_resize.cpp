// Rasters at other sizes: repeated or dropped pixels, or exact averages.
#include <algorithm>
#include <cstring>

#include "picasso/raster/convert.h"
#include "picasso/raster/owned_block.h"
#include "picasso/raster/raster.h"
#include "picasso/raster/raster_internal.h"

namespace
{
// --- Sampling: each new pixel is the one at its centre.

uint32_t SampleIndex(uint32_t index, uint32_t size, uint32_t newSize)
{
    return uint32_t((uint64_t{index} * 2 + 1) * size / (uint64_t{newSize} * 2));
}

template <uint32_t BYTES>
void SampleRow(const uint8_t* row, uint32_t width, uint8_t* out, uint32_t newWidth)
{
    // Twice the position of the new pixel's centre, in source pixels times the new width.
    uint64_t centre = width;
    for (uint32_t x = 0; x < newWidth; ++x, centre += uint64_t{width} * 2)
        memcpy(out + size_t{x} * BYTES, row + centre / (uint64_t{newWidth} * 2) * BYTES, BYTES);
}

using T_ROW_SAMPLER = void (*)(const uint8_t* row, uint32_t width, uint8_t* out, uint32_t newWidth);
constexpr T_ROW_SAMPLER ROW_SAMPLERS[] = {SampleRow<1>, SampleRow<2>, SampleRow<3>, SampleRow<4>};

// Both of one mode. A row that comes again is copied.
void SampleRaster(const T_RASTER* source, T_RASTER* destination)
{
    const uint32_t bytes = GetModeBytesPerPixel(source->mode);
    const size_t   rowBytes = size_t{source->width} * bytes, newRowBytes = size_t{destination->width} * bytes;
    uint32_t       lastRow = UINT32_MAX;
    for (uint32_t y = 0; y < destination->height; ++y)
    {
        uint8_t*       out = destination->data + y * newRowBytes;
        const uint32_t row = SampleIndex(y, source->height, destination->height);
        if (row == lastRow)
            memcpy(out, out - newRowBytes, newRowBytes);
        else
            ROW_SAMPLERS[bytes - 1](source->data + row * rowBytes, source->width, out, destination->width);
        lastRow = row;
    }
}

// --- Averaging. Weights and sums are whole numbers, so that every area is exact.

constexpr uint64_t LOW_CHANNELS = 0x000000FF000000FF;

// The sums of a colour's channels, two in a word: blue and red, green and alpha.
struct T_SUMS
{
    uint64_t blueRed;
    uint64_t greenAlpha;

    void Add(uint32_t colour, uint32_t weight)
    {
        blueRed += Spread(colour) * weight;
        greenAlpha += Spread(colour >> 8) * weight;
    }

private:
    static uint64_t Spread(uint64_t colour) { return (colour | colour << 16) & LOW_CHANNELS; }
};

// Divides sums of bytes whose weights add up to the divisor: exact below 2^24.
class cWeightDivider
{
public:
    explicit cWeightDivider(uint32_t divisor) : m_factor(((uint64_t{1} << SHIFT) + divisor - 1) / divisor) {}

    uint32_t Average(const T_SUMS& sums) const
    {
        return Divide(sums.blueRed & UINT32_MAX) | Divide(sums.greenAlpha & UINT32_MAX) << 8 | Divide(sums.blueRed >> 32) << 16 |
               Divide(sums.greenAlpha >> 32) << 24;
    }

private:
    static constexpr uint32_t SHIFT = 40;

    uint32_t Divide(uint64_t sum) const { return uint32_t(sum * m_factor >> SHIFT); }

    uint64_t m_factor;
};

// Hands out a row or column of source pixels to the new ones: each source pixel weighs as much as there are new ones,
// and each new one takes as much weight as there are source pixels.
// Take (weight) adds to the current new pixel, finish () completes it.
template <class Take, class Finish>
void ShareWeight(uint32_t& room, uint32_t size, uint32_t newSize, Take take, Finish finish)
{
    uint32_t weight = newSize;
    if (weight >= room)
    {
        take(room);
        finish();
        weight -= room;
        room = size;
    }
    if (weight)
    {
        take(weight);
        room -= weight;
    }
}

void ReduceRow(const uint32_t* row, uint32_t width, uint32_t* out, uint32_t newWidth, const cWeightDivider& divider)
{
    T_SUMS   sums = {};
    uint32_t room = width;
    for (uint32_t x = 0; x < width; ++x)
    {
        ShareWeight(room, width, newWidth, [&](uint32_t weight) { sums.Add(row[x], weight); },
                    [&] { *out++ = divider.Average(sums); sums = {}; });
    }
}

// Both in MODE_ARGB_8888, the destination no larger on either side.
void ReduceColours(const T_RASTER* source, T_RASTER* destination)
{
    const uint32_t width = source->width, newWidth = destination->width, height = source->height, newHeight = destination->height;
    const T_OWNED_BLOCK<T_SUMS[]> block(static_cast<T_SUMS*>(AllocMemC(newWidth * (sizeof(T_SUMS) + sizeof(uint32_t)))));
    if (!block)
        return;
    T_SUMS* const         sums = block.get();
    uint32_t* const       reduced = reinterpret_cast<uint32_t*>(sums + newWidth);
    const cWeightDivider  columns(width), rows(height);
    uint32_t*             out = ColoursOf(destination);
    uint32_t              room = height;
    const auto            take = [&](uint32_t weight)
    {
        for (uint32_t x = 0; x < newWidth; ++x)
            sums[x].Add(reduced[x], weight);
    };
    const auto finish = [&]
    {
        for (uint32_t x = 0; x < newWidth; ++x)
            *out++ = rows.Average(sums[x]);
        std::fill_n(sums, newWidth, T_SUMS{});
    };
    for (uint32_t y = 0; y < height; ++y)
    {
        ReduceRow(ColoursOf(source) + size_t{y} * width, width, reduced, newWidth, columns);
        ShareWeight(room, height, newHeight, take, finish);
    }
}

// --- The way from one size to another

bool Resize(T_RASTER* source, T_RASTER* destination, uint32_t filter)
{
    const uint32_t width = destination->width, height = destination->height;
    if (!source->width || !source->height || !width || !height)
        return false;
    if (filter == RESIZE_CORNER)
    {
        memset(destination->data, 0, destination->size);
        BlitRaster(source, destination, nullptr, false);
        return true;
    }
    if (filter == RESIZE_POINT || (width >= source->width && height >= source->height))
    {
        SampleRaster(source, destination);
        return true;
    }

    // A side that grows does so first; what is left is a reduction.
    if (width > source->width || height > source->height)
    {
        T_SCRATCH_RASTER enlarged;
        if (!AllocRaster(&enlarged, source->mode, std::max<uint32_t>(width, source->width), std::max<uint32_t>(height, source->height)))
            return false;
        SampleRaster(source, &enlarged);
        ReduceRasterBilin(&enlarged, destination);
        return true;
    }
    ReduceRasterBilin(source, destination);
    return true;
}

// Blocks and palettes are resized as colours.
bool NeedsColours(uint32_t mode, uint32_t filter)
{
    return IsCompressedMode(mode) || (mode == MODE_P_8 && filter == RESIZE_AVERAGE);
}
}

void ReduceRasterBilin(T_RASTER* source, T_RASTER* destination)
{
    T_SCRATCH_RASTER colours, reduced;
    const T_RASTER*  from = source;
    if (source->mode != MODE_ARGB_8888)
    {
        ConvertRaster(source, &colours, MODE_ARGB_8888);
        from = &colours;
    }
    if (!from->data || !destination->width || !destination->height || destination->width > from->width ||
        destination->height > from->height)
        return;
    if (destination->mode == MODE_ARGB_8888)
        return ReduceColours(from, destination);

    if (!AllocRaster(&reduced, MODE_ARGB_8888, destination->width, destination->height))
        return;
    ReduceColours(from, &reduced);
    ConvertRaster(&reduced, destination, destination->mode);
}

void ResizeRaster(T_RASTER* source, T_RASTER* destination, uint32_t width, uint32_t height, uint32_t filter)
{
    const uint32_t mode = destination && destination->data ? destination->mode : source->mode;
    if (source->width == width && source->height == height)
    {
        if (destination)
            ConvertRaster(source, destination, mode);
        return;
    }

    T_SCRATCH_RASTER colours, resized;
    T_RASTER*        from = source;
    if (NeedsColours(source->mode, filter) && ConvertRaster(source, &colours, MODE_ARGB_8888))
        from = &colours;
    if (!from->data || !AllocRaster(&resized, from->mode, width, height) || !Resize(from, &resized, filter))
        return;
    if (from->palette)
        SetRasterPalette(&resized, from->palette);
    if (resized.mode != mode && !ConvertRaster(&resized, nullptr, mode))
        return;
    resized.GiveTo(destination ? destination : source);
}
