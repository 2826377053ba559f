/*
 * Weighs each pixel with its eight neighbours, on a MODE_ARGB_8888 copy of the source. The copy
 * stays unchanged while the destination fills, so pixels already filtered do not feed into later
 * ones.
 */
#include "picasso/raster/filter.h"

#include <algorithm>

#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"

T_FILTER_MATRIX MakeFilterMatrix(float strength)
{
    // Eight outer weights and one of 1 + strength add up to 1: strength 7 gives 1/16 outside and
    // 8/16 in the middle. A strength of -9 would divide by zero.
    const float outer = 1 / (9 + strength);
    return {{{outer, outer, outer}, {outer, outer * (1 + strength), outer}, {outer, outer, outer}}};
}

static uint32_t FilterPixel(const T_RASTER& source, int32_t x, int32_t y, const T_FILTER_MATRIX& matrix)
{
    float sums[4] = {};
    for (int32_t row = 0; row < 3; ++row)
    {
        const uint32_t* line = ColoursOf(&source) + size_t{source.width} * std::clamp(y + row - 1, 0, source.height - 1);
        for (int32_t column = 0; column < 3; ++column)
        {
            const uint32_t colour = line[std::clamp(x + column - 1, 0, source.width - 1)];
            // Alpha is byte 3 and is smoothed like the colours.
            for (uint32_t channel = 0; channel < 4; ++channel)
                sums[channel] += matrix.weight[row][column] * float(colour >> 8 * channel & 0xFF);
        }
    }
    uint32_t colour = 0;
    // Adding 0.5 rounds, as the cast cuts; the clamp keeps a sum from spilling into the next byte.
    for (uint32_t channel = 0; channel < 4; ++channel)
        colour |= uint32_t(std::clamp(sums[channel] + 0.5f, 0.0f, 255.0f)) << 8 * channel;
    return colour;
}

bool FilterRaster(T_RASTER* source, T_RASTER* destination, const T_FILTER_MATRIX& matrix)
{
    T_SCRATCH_RASTER colours;
    // The result is not tested, because it is false also for a source that already has this mode
    // and was merely copied. Whether data is there tells success.
    ConvertRaster(source, &colours, MODE_ARGB_8888);
    if (!colours.data || !AllocRaster(destination, MODE_ARGB_8888, colours.width, colours.height))
        return false;
    uint32_t* out = ColoursOf(destination);
    for (int32_t y = 0; y < colours.height; ++y)
        for (int32_t x = 0; x < colours.width; ++x)
            *out++ = FilterPixel(colours, x, y, matrix);
    return true;
}
