/*
 * Reduces pictures to at most 256 colours by cutting up a cube of 32 x 32 x 32 colour cells. The
 * pixels are counted by cell, then the box whose colours vary most is split again and again until
 * 256 boxes exist or the worst cannot be split. Each box gives one palette entry, its mean colour,
 * and each occupied cell remembers its box, so the pixels are translated by a lookup. The working
 * data sits in one T_QUANTISER made for each reduction. QuantiseMipChain does this for several
 * levels with one shared palette, and ConvertRasterToP8 wraps it for a single raster.
 */
#include "picasso/raster/palette.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "picasso/raster/convert.h"
#include "picasso/raster/owned_block.h"
#include "picasso/raster/raster_internal.h"

namespace
{
constexpr uint32_t COLOURS = 256;
constexpr uint32_t LEVELS = 32;                     // a channel's, of 5 bits
constexpr uint32_t CELLS = LEVELS * LEVELS * LEVELS;
constexpr float    LEVEL_TO_BYTE = 255.0f / 31.0f;
constexpr double   CANNOT_SPLIT = 1e38;

uint32_t CellOf(uint32_t colour)
{
    // Keeps the top 5 bits of each channel and ignores alpha: 0xFFFF8000 gives cell 0x7E00. This
    // equals (r * 32 + g) * 32 + b, the index used with the levels elsewhere.
    return (colour >> 9 & 0x7C00) | (colour >> 6 & 0x03E0) | (colour >> 3 & 0x001F);
}

// A box of the colour cube, with how many pixels lie on each level of each channel.
struct T_COLOUR_BOX
{
    double   variance;              // of its colours, as a part of all pixels
    uint32_t mean[3];               // red, green and blue, levels
    uint32_t count;                 // pixels
    uint32_t marginal[3][LEVELS];
    // Lower is inside the box and upper is not, so two halves can share the cut value without
    // sharing a cell.
    uint32_t lower[3];
    uint32_t upper[3];              // just outside
};

// The state of one reduction.
struct T_QUANTISER
{
    // Counts are added without clearing, so this and the total must be zero before the first
    // picture is counted.
    uint32_t     histogram[CELLS];
    uint8_t      indices[CELLS];
    T_COLOUR_BOX boxes[COLOURS];
    uint32_t     total;             // pixels
};

void AddToColourHistogram(T_QUANTISER* state, const uint32_t* colours, size_t count)
{
    // Adds to what is there, so it can be called once for each level of a chain.
    for (size_t i = 0; i < count; ++i)
        ++state->histogram[CellOf(colours[i])];
    state->total += uint32_t(count);
}

// Calls the function with each occupied cell of the box: the level of each channel and the pixels.
template <class Function>
void ForEachCell(const T_QUANTISER* state, const T_COLOUR_BOX& box, Function function)
{
    for (uint32_t r = box.lower[0]; r < box.upper[0]; ++r)
    {
        for (uint32_t g = box.lower[1]; g < box.upper[1]; ++g)
        {
            const uint32_t* row = &state->histogram[(r * LEVELS + g) * LEVELS];
            for (uint32_t b = box.lower[2]; b < box.upper[2]; ++b)
            {
                if (row[b])
                    function(std::array<uint32_t, 3>{r, g, b}, row[b]);
            }
        }
    }
}

void UpdateBoxStats(const T_QUANTISER* state, T_COLOUR_BOX* box)
{
    // An empty box keeps a variance of 0, which also marks it as not to be split.
    box->variance = 0;
    if (!box->count)
        return;

    // Sums are whole numbers that a double holds exactly: a single colour has no variance at all.
    const double count = box->count;
    for (uint32_t channel = 0; channel < 3; ++channel)
    {
        double sum = 0, squares = 0;
        for (uint32_t level = box->lower[channel]; level < box->upper[channel]; ++level)
        {
            const double weight = double(box->marginal[channel][level]) * level;
            sum += weight;
            squares += weight * level;
        }
        const double mean = sum / count;
        // Cut down to a whole level; the variance below still uses the exact mean.
        box->mean[channel] = uint32_t(mean);
        // The sum of squared distances from the mean. Two pixels at level 10 and two at 20 give
        // 1000 - 15 * 15 * 4 = 100, and with 4 pixels in total that makes 25 for this channel.
        box->variance += squares - mean * mean * count;
    }
    box->variance /= state->total;
}

// The left half's cells are counted anew; what they hold leaves the right half.
void RebuildBoxMarginals(const T_QUANTISER* state, T_COLOUR_BOX* left, T_COLOUR_BOX* right)
{
    // Both halves come in as copies of the whole box. The left one's counts are cleared and built
    // up from its cells, while the right one loses the same pixels, which saves walking its cells
    // as well.
    std::fill_n(&left->marginal[0][0], 3 * LEVELS, 0);
    ForEachCell(state, *left, [=](const std::array<uint32_t, 3>& levels, uint32_t pixels)
    {
        for (uint32_t channel = 0; channel < 3; ++channel)
        {
            left->marginal[channel][levels[channel]] += pixels;
            right->marginal[channel][levels[channel]] -= pixels;
        }
    });
    // The statistics come last, as they read the finished counts.
    UpdateBoxStats(state, left);
    UpdateBoxStats(state, right);
}

// A score still at CANNOT_SPLIT means that no cut was found and that the halves hold nothing
// usable.
struct T_SPLIT
{
    T_COLOUR_BOX left, right;
    double       score = CANNOT_SPLIT;
};

void SplitBoxOnChannel(const T_QUANTISER* state, const T_COLOUR_BOX& box, uint32_t channel, T_SPLIT* split)
{
    const uint32_t low = box.lower[channel], high = box.upper[channel], count = box.count;

    // Where the means of the halves lie farthest apart for their pixels, about the middle of the box.
    const uint32_t* marginal = box.marginal[channel];
    const double    mean = box.mean[channel];
    // With low 0, mean 10 and high 32, the cuts after levels 5 to 21 are tried. The mean is at
    // most high - 1, so last stays inside the box too.
    const uint32_t  first = (low + box.mean[channel]) / 2, last = (box.mean[channel] + high) / 2;
    uint32_t        below = std::accumulate(marginal + low, marginal + first, 0u), bestCut = 0, bestCount = 0;
    double          bestScore = -1, share = 0;
    // Stops before the left side would hold all the pixels. That leaves some for the right half
    // and keeps count - below from reaching 0.
    for (uint32_t level = first; level <= last && below + marginal[level] < count; ++level)
    {
        below += marginal[level];
        share += double(marginal[level]) * level / count;
        const double score = (mean - share) * (mean - share) * below / (count - below);
        // A cut with nothing on its left is passed over, so bestCount stays 0 if no real cut
        // exists. On equal scores the lower cut stays.
        if (below && score > bestScore)
        {
            bestScore = score;
            bestCut = level;
            bestCount = below;
        }
    }
    if (!bestCount)
        return;

    // Both halves start as the whole box, because RebuildBoxMarginals subtracts from the right
    // one's counts.
    split->left = split->right = box;
    split->left.count = bestCount;
    // The level of the cut belongs to the left half, and the bound lies just outside it.
    split->left.upper[channel] = bestCut + 1;
    split->right.count = count - bestCount;
    split->right.lower[channel] = bestCut + 1;
    RebuildBoxMarginals(state, &split->left, &split->right);
    // Both variances are parts of the same pixel total, so they can be added and compared between
    // channels; the lower sum is the better split.
    split->score = split->left.variance + split->right.variance;
}

bool SplitBox(const T_QUANTISER* state, T_COLOUR_BOX* box, T_COLOUR_BOX* slot)
{
    if (box->variance == 0 || !box->count)
        return false;
    // The three splits are tried on copies, so the box stays whole until the best channel is known
    // and is untouched on failure.
    T_SPLIT splits[3];
    for (uint32_t channel = 0; channel < 3; ++channel)
        SplitBoxOnChannel(state, *box, channel, &splits[channel]);
    const T_SPLIT* best = std::min_element(std::begin(splits), std::end(splits),
                                           [](const T_SPLIT& a, const T_SPLIT& b) { return a.score < b.score; });
    if (best->score == CANNOT_SPLIT)
        return false;
    *box = best->left;
    *slot = best->right;
    // The caller's box has become the left half and the slot the right one, so one more box
    // exists.
    return true;
}

uint32_t BuildColourBoxes(T_QUANTISER* state)
{
    T_COLOUR_BOX* boxes = state->boxes;
    // The first box is the whole cube and holds all the pixels; its lower bounds stay at the zero
    // the state began with.
    boxes[0].count = state->total;
    std::fill_n(boxes[0].upper, 3, LEVELS);
    ForEachCell(state, boxes[0], [=](const std::array<uint32_t, 3>& levels, uint32_t pixels)
    {
        for (uint32_t channel = 0; channel < 3; ++channel)
            boxes[0].marginal[channel][levels[channel]] += pixels;
    });
    UpdateBoxStats(state, &boxes[0]);

    uint32_t made = 1;
    for (; made < COLOURS; ++made)
    {
        T_COLOUR_BOX* worst = std::max_element(boxes, boxes + made,
                                               [](const T_COLOUR_BOX& a, const T_COLOUR_BOX& b) { return a.variance < b.variance; });
        // This was the box with the largest variance. When it is down to one colour, the variance
        // of the others is 0 as well and further splits would gain nothing.
        if (!SplitBox(state, worst, &boxes[made]))
            break;
    }
    return made;
}

uint32_t BoxColour(const T_COLOUR_BOX& box)
{
    // Begins with full alpha, which the three shifts carry to the top byte. Means of 31, 16 and 0
    // become 255, 132 and 0, so 0xFFFF8400.
    uint32_t colour = 0xFF;
    for (const uint32_t mean : box.mean)
        colour = colour << 8 | std::min(uint32_t(float(mean) * LEVEL_TO_BYTE + 0.5f), 255u);
    return colour;
}

// The size of a level: the first one's, halved down to 1.
size_t LevelPixels(const T_RASTER* levels, uint32_t level)
{
    // A side that runs out stays at 1: a 64 x 16 picture has 2 x 1 pixels at level 5.
    return size_t(std::max(levels->width >> level, 1)) * size_t(std::max(levels->height >> level, 1));
}
}

uint32_t QuantiseMipChain(const T_RASTER* levels, uint8_t* indices, uint32_t* palette, uint32_t levelCount)
{
    // The state takes well over 100 kilobytes, too much for the stack, and the owner frees it on
    // each way out.
    const T_OWNED_BLOCK<T_QUANTISER> state(AllocRecord<T_QUANTISER>());
    // A result of 0 means failure alone, since a successful run has at least one box.
    if (!state)
        return 0;
    // All levels are counted before any box is made, so the palette suits the whole chain.
    for (uint32_t level = 0; level < levelCount; ++level)
        AddToColourHistogram(state.get(), ColoursOf(&levels[level]), LevelPixels(levels, level));

    const uint32_t colours = BuildColourBoxes(state.get());
    std::fill(palette + colours, palette + COLOURS, 0);
    for (uint32_t i = 0; i < colours; ++i)
    {
        palette[i] = BoxColour(state->boxes[i]);
        // The boxes do not overlap and together cover the cube, so each occupied cell gets one
        // index. Empty cells are skipped, as no pixel will look them up.
        ForEachCell(state.get(), state->boxes[i], [&](const std::array<uint32_t, 3>& at, uint32_t)
                    { state->indices[(at[0] * LEVELS + at[1]) * LEVELS + at[2]] = uint8_t(i); });
    }
    for (uint32_t level = 0; level < levelCount; ++level)
    {
        const uint32_t* pixels = ColoursOf(&levels[level]);
        // The returned end is where the next level starts, so the indices of the levels lie one
        // behind the other without gaps.
        indices = std::transform(pixels, pixels + LevelPixels(levels, level), indices,
                                 [&](uint32_t colour) { return state->indices[CellOf(colour)]; });
    }
    return colours;
}

uint32_t QuantiseRaster(const T_RASTER* source, T_RASTER* destination)
{
    // The destination must already have room for its pixels and for 256 palette entries.
    return QuantiseMipChain(source, destination->data, destination->palette, 1);
}

void ConvertRasterToP8(T_RASTER* source, T_RASTER* destination)
{
    T_SCRATCH_RASTER colours, reduced;
    const T_RASTER*  from = source;
    if (source->mode != MODE_ARGB_8888)
    {
        // Goes into a scratch raster, so a source in another mode keeps its pixels if a later step
        // fails.
        ConvertRaster(source, &colours, MODE_ARGB_8888);
        from = &colours;
    }
    if (!from->data || !AllocRaster(&reduced, MODE_P_8, source->width, source->height) || !SetRasterPalette(&reduced, nullptr))
        return;
    // The result is handed over only when a palette was made; otherwise the target stays as it
    // was. The source's pixels have been read by now, so it may be the target itself.
    if (QuantiseRaster(from, &reduced))
        reduced.GiveTo(destination ? destination : source);
}
