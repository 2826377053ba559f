/*
 * Allocates and frees pictures in main memory, copies parts of one into another, and mirrors,
 * flips and turns them. A raster owns its data and palette, so InitRaster must come before the
 * first AllocRaster or FreeRaster, which look at the old pointers. Blits bring the source to the
 * destination's mode in a scratch raster, clip each axis and copy row by row; tiling repeats such
 * blits. Turning works on an ARGB_8888 copy, looks up a source position for each new pixel and
 * hands the finished raster over at the end.
 */
#include "picasso/raster/raster.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/dxt.h"
#include "picasso/raster/raster_internal.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr uint32_t PALETTE_BYTES = 1024;

uint64_t RasterBytes(uint32_t mode, uint32_t width, uint32_t height)
{
    // Widened before multiplying, so that AllocRaster sees the true size: 40000 by 40000 at 4
    // bytes is 6400000000, which 32 bits would wrap to a size that looks acceptable.
    return IsCompressedMode(mode) ? GetDXTSize(mode, width, height) : uint64_t{width} * height * GetModeBytesPerPixel(mode);
}
}

// Only the pointers are set. Size, width, height and mode keep whatever they held, which is why
// AllocRaster tests data before it compares them.
void InitRaster(T_RASTER* raster)
{
    raster->data = nullptr;
    raster->palette = nullptr;
}

bool AllocRaster(T_RASTER* raster, uint32_t mode, uint32_t width, uint32_t height)
{
    // The resolved mode is compared and stored, so raster->mode may differ from the mode asked
    // for.
    mode = ResolveRasterMode(mode);
    const uint64_t size = RasterBytes(mode, width, height);
    // On a match both the pixels and the palette stay.
    if (raster->data && raster->mode == mode && raster->width == width && raster->height == height && raster->size == size)
        return true;

    // Leaves data null, so a size refused by the next test ends in the same failure branch as a
    // failed allocation. Width and height fit 16 bits in the record, hence the limits. After a
    // failure the raster is empty: its old pixels and palette are gone.
    FreeRaster(raster);
    if (width <= UINT16_MAX && height <= UINT16_MAX && size <= UINT32_MAX)
        raster->data = static_cast<uint8_t*>(AllocMem(size));
    if (!raster->data)
    {
        ENGINE_FAULT("Could not allocate raster %d %d", int(width), int(height));
        return false;
    }
    raster->size = uint32_t(size);
    raster->width = uint16_t(width);
    raster->height = uint16_t(height);
    raster->mode = uint16_t(mode);
    return true;
}

bool SetRasterPalette(T_RASTER* raster, const uint32_t* palette)
{
    auto* copy = static_cast<uint32_t*>(AllocMem(PALETTE_BYTES));
    if (copy && palette)
        memcpy(copy, palette, PALETTE_BYTES);
    // Freed only after the copy is made, so the raster's own palette may be passed in. If the
    // allocation failed, the old palette goes all the same and the raster has none.
    if (raster->palette)
        FreeMem(raster->palette);
    raster->palette = copy;
    if (!copy)
        ENGINE_FAULT("Could not allocate raster palette");
    return copy != nullptr;
}

void FreeRaster(T_RASTER* raster)
{
    if (raster->data)
        FreeMem(raster->data);
    if (raster->palette)
        FreeMem(raster->palette);
    // With null pointers a second call frees nothing, and with zero sides loops over the pixels do
    // nothing. Mode and size keep their old values.
    InitRaster(raster);
    raster->width = raster->height = 0;
}

// Afterwards both records point to the same data and palette, yet only one may free them.
// T_SCRATCH_RASTER::GiveTo therefore frees the target first and then resets its own record.
void CopyRasterRecord(const T_RASTER* from, T_RASTER* to)
{
    *to = *from;
}

// --- Blitting

namespace
{
// Where the pixels of a blit come from and go to, in pixels.
struct T_BLIT
{
    int32_t sourceX, sourceY;
    int32_t x, y;
    int32_t w, h;
};

// One axis: what lies before the start or past the end on either side is left out.
void ClipSpan(int32_t& from, int32_t& to, int32_t& length, int32_t sourceSize, int32_t size)
{
    // Both starts move by the same amount, so pixels stay paired. With from 0, to -10 and length
    // 64 in a source of 64 and a destination of 100, before is 10: from becomes 10, to 0 and
    // length 54. A span wholly outside gives a length of zero or less, which the caller must
    // expect.
    const int32_t before = std::max({-from, -to, 0});
    from += before;
    to += before;
    length = std::min({length - before, sourceSize - from, size - to});
}
}

void BlitRaster(T_RASTER* source, T_RASTER* destination, const T_RPOS* rectangle, bool placement)
{
    // Blocks of pixels can't be cut.
    if (!source->data || !destination->data || IsCompressedMode(destination->mode))
        return;
    T_SCRATCH_RASTER converted;
    // Between equal modes the bytes are copied as they are. For palette pixels that means the
    // indices; the destination keeps its own palette.
    if (source->mode != destination->mode && !ConvertRaster(source, &converted, destination->mode))
        return;
    const T_RASTER* from = converted.data ? &converted : source;

    T_BLIT blit = {0, 0, 0, 0, source->width, source->height};
    if (rectangle && placement)
        blit = {0, 0, rectangle->x, rectangle->y, rectangle->w, rectangle->h};
    else if (rectangle)
        blit = {rectangle->x, rectangle->y, 0, 0, rectangle->w, rectangle->h};
    ClipSpan(blit.sourceX, blit.x, blit.w, source->width, destination->width);
    ClipSpan(blit.sourceY, blit.y, blit.h, source->height, destination->height);
    // A height of zero or less just runs no rows, but a negative width would turn into a huge
    // size_t in the copy below.
    if (blit.w <= 0)
        return;

    const size_t   bytes = GetModeBytesPerPixel(destination->mode);
    const uint8_t* in = from->data + (size_t(blit.sourceY) * from->width + size_t(blit.sourceX)) * bytes;
    uint8_t*       out = destination->data + (size_t(blit.y) * destination->width + size_t(blit.x)) * bytes;
    for (int32_t row = 0; row < blit.h; ++row)
        CopyMem(in + size_t(row) * from->width * bytes, out + size_t(row) * destination->width * bytes, size_t(blit.w) * bytes);
}

void TileRaster(T_RASTER* big, T_RASTER* small)
{
    if (!small->width || !small->height)
        return;
    // Only whole tiles are laid: a tile 32 wide goes three times into 100, and the last 4 columns
    // keep their old pixels. If the modes differ, BlitRaster converts the small raster anew for
    // each tile.
    for (int32_t row = 0; row < big->height / small->height; ++row)
    {
        for (int32_t column = 0; column < big->width / small->width; ++column)
        {
            const T_RPOS place = {int16_t(column * small->width), int16_t(row * small->height),
                                  int16_t(small->width), int16_t(small->height)};
            BlitRaster(small, big, &place, true);
        }
    }
}

// --- Mirrored, flipped, rotated

void FlipRasterByMode(T_RASTER* raster, uint32_t mode)
{
    if (mode == 1 || mode == 3)
        MirrorRaster(raster);
    if (mode == 2 || mode == 3)
        FlipRaster(raster);
}

void MirrorRaster(T_RASTER* raster)
{
    const size_t bytes = GetModeBytesPerPixel(raster->mode), rowBytes = raster->width * bytes;
    if (!raster->data || !raster->width || IsCompressedMode(raster->mode))
        return;
    for (uint32_t row = 0; row < raster->height; ++row)
    {
        uint8_t* left = raster->data + row * rowBytes;
        // Swaps whole pixels, so the bytes within each keep their order. Of five pixels, 0 and 4
        // change places, then 1 and 3; the two pointers meet at 2 and the loop ends.
        for (uint8_t* right = left + rowBytes - bytes; left < right; left += bytes, right -= bytes)
            std::swap_ranges(left, left + bytes, right);
    }
}

void FlipRaster(T_RASTER* raster)
{
    const size_t rowBytes = raster->width * GetModeBytesPerPixel(raster->mode);
    if (!raster->data || IsCompressedMode(raster->mode))
        return;
    // Bottom is one past the last row still to swap. Written as top + 1 < bottom because bottom -
    // 1 would wrap round at height 0. The middle row of an odd height stays.
    for (uint32_t top = 0, bottom = raster->height; top + 1 < bottom; ++top)
    {
        --bottom;
        std::swap_ranges(raster->data + top * rowBytes, raster->data + (top + 1) * rowBytes, raster->data + bottom * rowBytes);
    }
}

namespace
{
// The colour at a position, whose whole parts are pixel centres: of the nearest pixel, or mixed from four. Transparent
// black lies around the picture.
class cPictureSampler
{
public:
    // Keeps a pointer to the pixels, not a copy, so the raster must be MODE_ARGB_8888 and outlive
    // the sampler.
    explicit cPictureSampler(const T_RASTER* raster) : m_colours(ColoursOf(raster)), m_width(raster->width), m_height(raster->height) {}

    // A cast alone rounds towards zero: -0.7 + 0.5 would become column 0 and smear the edge
    // outwards. floor gives -1, which lies outside.
    uint32_t Nearest(fvector2 at) const { return ColourAt(int32_t(std::floor(at.x + 0.5f)), int32_t(std::floor(at.y + 0.5f))); }

    uint32_t Mixed(fvector2 at) const
    {
        const float   left = std::floor(at.x), top = std::floor(at.y);
        const int32_t x = int32_t(left), y = int32_t(top);
        // Shares of 256: at x = 2.25 the right share is 64, so pixel 2 counts three quarters and
        // pixel 3 one quarter.
        const auto    right = uint32_t((at.x - left) * 256.0f), below = uint32_t((at.y - top) * 256.0f);
        return Mix(Mix(ColourAt(x, y), ColourAt(x + 1, y), right), Mix(ColourAt(x, y + 1), ColourAt(x + 1, y + 1), right), below);
    }

private:
    uint32_t ColourAt(int32_t x, int32_t y) const
    {
        return x >= 0 && y >= 0 && x < m_width && y < m_height ? m_colours[size_t(y) * size_t(m_width) + size_t(x)] : 0;
    }

    // Share is the second colour's, of 256.
    static uint32_t Mix(uint32_t a, uint32_t b, uint32_t share)
    {
        uint32_t mixed = 0;
        // The two weights add up to 256, so a channel can't exceed 255 and spill into its
        // neighbour. Alpha is mixed like the colours, which makes the picture's edges fade out.
        for (uint32_t shift = 0; shift < 32; shift += 8)
            mixed |= ((a >> shift & 0xFF) * (256 - share) + (b >> shift & 0xFF) * share) >> 8 << shift;
        return mixed;
    }

    const uint32_t* m_colours;
    int32_t         m_width, m_height;
};

// Sides of the smallest upright rectangle that holds the turned picture, pixels.
struct T_TURNED_SIZE
{
    uint32_t width, height;
};

T_TURNED_SIZE TurnedSize(const T_RASTER* raster, const FMATRIX2& turn)
{
    // A hair below the exact value: a quarter turn keeps whole sides whole.
    constexpr float ROUNDING = 0.001f;
    // Absolute values, because the farthest corner counts whichever way the picture turns. For 100
    // by 50 at a quarter turn, the float cosine isn't quite zero and the width may come out just
    // over 50; without ROUNDING, ceil would make it 51.
    const float     width = std::fabs(turn.a) * raster->width + std::fabs(turn.c) * raster->height;
    const float     height = std::fabs(turn.b) * raster->width + std::fabs(turn.d) * raster->height;
    return {uint32_t(std::ceil(width - ROUNDING)), uint32_t(std::ceil(height - ROUNDING))};
}
}

void RotateRaster(T_RASTER* source, T_RASTER* destination, float angle, uint32_t mode, bool interpolate)
{
    const uint32_t   finalMode = mode ? ResolveRasterMode(mode) : source->mode;
    T_SCRATCH_RASTER picture, turned;
    ConvertRaster(source, &picture, MODE_ARGB_8888);
    FMATRIX2 turn, back;
    MakeRot2D(&turn, angle);
    MakeRot2D(&back, -angle);
    const T_TURNED_SIZE size = TurnedSize(source, turn);
    // Also catches a failed conversion, which leaves picture without data. The destination hasn't
    // been touched yet.
    if (!picture.data || !AllocRaster(&turned, MODE_ARGB_8888, size.width, size.height))
        return;

    const cPictureSampler sampler(&picture);
    // Whole positions are pixel centres, so the middle of 4 columns, 0 to 3, is 1.5 and not 2.
    const fvector2        centre = {float(source->width - 1) / 2, float(source->height - 1) / 2};
    const fvector2        newCentre = {float(size.width - 1) / 2, float(size.height - 1) / 2};
    uint32_t*             out = ColoursOf(&turned);
    for (uint32_t y = 0; y < size.height; ++y)
    {
        for (uint32_t x = 0; x < size.width; ++x)
        {
            const fvector2 offset = {float(x) - newCentre.x, float(y) - newCentre.y};
            fvector2       at;
            // Turns the new pixel back into the source instead of the source pixel forward: each
            // new pixel then gets exactly one colour, where the other way would leave holes.
            ApplyRot2D(&back, &offset, &at);
            at = {at.x + centre.x, at.y + centre.y};
            *out++ = interpolate ? sampler.Mixed(at) : sampler.Nearest(at);
        }
    }
    if (turned.mode != finalMode)
        ConvertRaster(&turned, nullptr, finalMode);
    // GiveTo frees the target's old pixels. The source may be the target, since everything was
    // read from picture.
    turned.GiveTo(destination ? destination : source);
}
