// Rasters: pixel modes, sizes and operations on pixels.
#include <cmath>

#include "picasso/raster/filter.h"
#include "picture_context.h"

namespace
{
using Rasters = cPictureTest;

// Converts in place, since no target is given, and reads the result back as ARGB. What returns is
// the colour after the round trip and not the stored bits.
uint32_t ConvertedThere(uint32_t colour, uint32_t mode)
{
    T_PICTURE picture(1, 1, {colour});
    EXPECT_TRUE(ConvertRaster(&picture, nullptr, mode)) << format_names[mode];
    return ColoursIn(picture).at(0);
}

// The target starts as 1 x 1 and ends with three pixels, so the filter gives it the size of its
// source.
TEST_F(Rasters, SmoothingSpreadsAPixelAndKeepsAnEvenChannel)
{
    T_PICTURE picture(3, 1, {0xFF000000, 0xFF000000, 0xFF00005A}), smooth(1, 1, T_COLOURS{0});
    ASSERT_TRUE(FilterRaster(&picture, &smooth, MakeFilterMatrix(0)));
    // The blue values are 0, 0 and 90. The results 0, 30 and 60 fit an average of three in which
    // an end pixel also stands in for its missing neighbour: (0 + 90 + 90) / 3 = 60. Alpha is the
    // same in each pixel and must stay 0xFF exactly.
    EXPECT_EQ(ColoursIn(smooth), (std::vector<uint32_t>{0xFF000000, 0xFF00001E, 0xFF00003C}));
}

// Each mode keeps of a colour what its bits can hold.
TEST_F(Rasters, ColoursThroughEveryMode)
{
    // Lost low bits come back in different ways. RGB_332 and RGB_565 fill them with ones: 0x80
    // keeps five bits and returns as 0x87. ARGB_1555 and the four-bit modes leave zeros, so 0xFF
    // returns as 0xF8 or 0xF0. P_8 keeps five bits and repeats the upper ones, which turns 0x20
    // into 0x21.
    const struct
    {
        // Modes without colour store brightness: pure red gives 0x4C and pure blue 0x1D. A_8 puts
        // that into alpha and returns white. One bit of alpha splits between 0x7F and 0x80, and
        // modes without alpha come back opaque.
        uint32_t mode, colour, expected;
    } cases[] = {
        {MODE_RGB_332, 0xFF80C040, 0xFF9FDF7F},
        {MODE_RGB_332, 0xFFFFFFFF, 0xFFFFFFFF},
        {MODE_A_8, 0xFFFF0000, 0x4CFFFFFF},
        {MODE_I_8, 0xFFFF0000, 0xFF4C4C4C},
        {MODE_I_8, 0xFF0000FF, 0xFF1D1D1D},
        {MODE_I_8, 0xFFFFFFFF, 0xFFFFFFFF},
        {MODE_AI_44, 0x80FFFFFF, 0x80F0F0F0},
        {MODE_16BIT, 0xFF80C040, 0xFF87C347},
        {MODE_RGB_565, 0xFF80C040, 0xFF87C347},
        {MODE_ARGB_1555, 0x80FF8000, 0xFFF88000},
        {MODE_ARGB_1555, 0x7FFF8000, 0x00F88000},
        {MODE_ARGB_4444, 0xFF204080, 0xFF204080},
        {MODE_ARGB_4444, 0x80204080, 0x80204080},
        {MODE_AI_88, 0x12FFFFFF, 0x12FFFFFF},
        {MODE_BGR_888, 0x00123456, 0xFF123456},
        {MODE_RGB_888, 0x00123456, 0xFF123456},
        {MODE_ARGB_8332, 0x12FFFFFF, 0x12FFFFFF},
        {MODE_D24S8, 0x12345678, 0x12345678},
        {MODE_P_8, 0xFF204080, 0xFF214284},
    };
    for (const auto& [mode, colour, expected] : cases)
        EXPECT_EQ(ConvertedThere(colour, mode), expected) << format_names[mode] << std::hex << " " << colour;
}

// A mode that can't be written leaves the picture as it is.
TEST_F(Rasters, ModesWithoutAWriterAreRefused)
{
    for (uint32_t mode : {MODE_YIQ_422, MODE_AYIQ_8422, MODE_AP_88, MODE_DXT2, MODE_DXT4, MODE_Q8W8V8U8, MODE_W11V11U10, MODE_R16F})
    {
        // A new picture for each mode, so that one refusal can't hide damage done by another.
        T_PICTURE picture(4, 4, SpreadColour);
        EXPECT_FALSE(HasRasterWriter(mode));
        EXPECT_FALSE(ConvertRaster(&picture, nullptr, mode)) << format_names[mode];
        EXPECT_EQ(picture.mode, MODE_ARGB_8888);
        // Index 5 in a row length of 4 is the pixel at (1, 1).
        EXPECT_EQ(ColoursOf(&picture)[5], SpreadColour(1, 1));
    }
}

TEST_F(Rasters, ResizedToAveragesOrSamples)
{
    const T_COLOURS ramp = {0xFF000000, 0xFF5A5A5A, 0xFFB4B4B4};
    T_PICTURE       picture(3, 1, ramp);
    // The three greys 0, 90 and 180 average to 90, which is 0x5A.
    ResizeRaster(&picture, nullptr, 1, 1, RESIZE_AVERAGE);
    EXPECT_EQ(ColoursIn(picture), (T_COLOURS{0xFF5A5A5A}));

    T_PICTURE uneven(3, 1, ramp);
    // Each target pixel covers one and a half source pixels, so the middle one is shared: (0 + 45)
    // / 1.5 = 30 and (45 + 180) / 1.5 = 150, or 0x1E and 0x96.
    ResizeRaster(&uneven, nullptr, 2, 1, RESIZE_AVERAGE);
    EXPECT_EQ(ColoursIn(uneven), (T_COLOURS{0xFF1E1E1E, 0xFF969696}));

    T_PICTURE doubled(2, 2, {1, 2, 3, 4});
    // Enlarging in this mode doesn't blend: each pixel becomes a block of 2 x 2.
    ResizeRaster(&doubled, nullptr, 4, 4, RESIZE_AVERAGE);
    EXPECT_EQ(ColoursIn(doubled), (T_COLOURS{1, 1, 2, 2, 1, 1, 2, 2, 3, 3, 4, 4, 3, 3, 4, 4}));

    T_PICTURE sampled(4, 1, {1, 2, 3, 4});
    // Samples are taken at the middle of each target pixel: 0.5 * 2 = 1 and 1.5 * 2 = 3 pick the
    // second and fourth pixels.
    ResizeRaster(&sampled, nullptr, 2, 1, RESIZE_POINT);
    EXPECT_EQ(ColoursIn(sampled), (T_COLOURS{2, 4}));

    T_PICTURE padded(2, 1, {5, 6});
    // Nothing is scaled: the picture stays in the top-left corner and the new room is filled with
    // 0.
    ResizeRaster(&padded, nullptr, 3, 2, RESIZE_CORNER);
    EXPECT_EQ(ColoursIn(padded), (T_COLOURS{5, 6, 0, 0, 0, 0}));

    T_PICTURE both(4, 1, {0xFF000000, 0xFF202020, 0xFF404040, 0xFF606060});
    // One direction shrinks while the other grows: pairs average to 0x10 and 0x50, and the row is
    // repeated three times.
    ResizeRaster(&both, nullptr, 2, 3, RESIZE_AVERAGE);
    EXPECT_EQ(ColoursIn(both), (T_COLOURS{0xFF101010, 0xFF505050, 0xFF101010, 0xFF505050, 0xFF101010, 0xFF505050}));
}

// The widest pictures reduce without a sum running over.
TEST_F(Rasters, AveragesOfTheWidestRowsAreExact)
{
    T_PICTURE wide(65535, 1, [](uint32_t, uint32_t) { return 0xFFFFFFFF; });
    // 65535 / 30000 is about 2.18, so target pixels have uneven shares of their neighbours. White
    // must still come out as exactly white.
    ResizeRaster(&wide, nullptr, 30000, 1, RESIZE_AVERAGE);
    const T_COLOURS colours = ColoursIn(wide);
    EXPECT_EQ(std::count(colours.begin(), colours.end(), 0xFFFFFFFF), 30000);
}

TEST_F(Rasters, ResizedIntoAPictureOfAnotherMode)
{
    T_PICTURE        picture(4, 4, [](uint32_t, uint32_t) { return 0xFF80C040; });
    T_SCRATCH_RASTER target;
    AllocRaster(&target, MODE_RGB_565, 2, 2);
    // With a target given, the source stays as it was and the target keeps its own mode. The
    // colour is the one RGB_565 gives in the mode table above.
    ResizeRaster(&picture, &target, 2, 2, RESIZE_AVERAGE);
    EXPECT_EQ(target.mode, MODE_RGB_565);
    EXPECT_EQ(ColoursIn(target), T_COLOURS(4, 0xFF87C347));
    EXPECT_EQ(picture.width, 4);
}

TEST_F(Rasters, BlittedWithinBothPictures)
{
    // With placement, the rectangle says where the small picture goes in the big one. Without it,
    // the rectangle names the part of the small picture to copy to the big one's top-left corner.
    const auto blit = [](T_RPOS rectangle, bool placement)
    {
        T_PICTURE small(2, 2, {1, 2, 3, 4}), big(3, 3, T_COLOURS(9, 0));
        BlitRaster(&small, &big, &rectangle, placement);
        return ColoursIn(big);
    };
    EXPECT_EQ(blit({1, 1, 2, 2}, true), (T_COLOURS{0, 0, 0, 0, 1, 2, 0, 3, 4}));
    // One column hangs over the left side and one row over the bottom, so pixel 2 alone remains.
    EXPECT_EQ(blit({-1, 2, 2, 2}, true), (T_COLOURS{0, 0, 0, 0, 0, 0, 2, 0, 0}));
    // A rectangle larger than the source doesn't stretch it: the copy ends with the 2 x 2 pixels
    // there are.
    EXPECT_EQ(blit({0, 0, 30, 30}, true), (T_COLOURS{1, 2, 0, 3, 4, 0, 0, 0, 0}));
    EXPECT_EQ(blit({1, 0, 1, 2}, false), (T_COLOURS{2, 0, 0, 4, 0, 0, 0, 0, 0}));
    // A part that lies outside the source copies nothing.
    EXPECT_EQ(blit({9, 9, 1, 1}, false), T_COLOURS(9, 0));

    T_PICTURE small(1, 2, {7, 8}), big(3, 5, T_COLOURS(15, 0));
    // Only whole tiles are laid: two tiles of height 2 fit into 5 rows, and the last row keeps its
    // 0.
    TileRaster(&big, &small);
    EXPECT_EQ(ColoursIn(big), (T_COLOURS{7, 7, 7, 8, 8, 8, 7, 7, 7, 8, 8, 8, 0, 0, 0}));
}

TEST_F(Rasters, MirroredFlippedAndTurned)
{
    const auto changed = [](auto change)
    {
        T_PICTURE picture(3, 2, {1, 2, 3, 4, 5, 6});
        change(&picture);
        return ColoursIn(picture);
    };
    // Bit 1 mirrors left to right and bit 2 top to bottom, so mode 3 is the same as the half turn
    // tested below.
    EXPECT_EQ(changed([](T_RASTER* raster) { FlipRasterByMode(raster, 1); }), (T_COLOURS{3, 2, 1, 6, 5, 4}));
    EXPECT_EQ(changed([](T_RASTER* raster) { FlipRasterByMode(raster, 2); }), (T_COLOURS{4, 5, 6, 1, 2, 3}));
    EXPECT_EQ(changed([](T_RASTER* raster) { FlipRasterByMode(raster, 3); }), (T_COLOURS{6, 5, 4, 3, 2, 1}));
    EXPECT_EQ(changed([](T_RASTER* raster) { RotateRaster(raster, nullptr, float(M_PI), 0, false); }), (T_COLOURS{6, 5, 4, 3, 2, 1}));
    // A quarter turn exchanges the sides: the 3 x 2 picture becomes 2 x 3, and its first row is
    // the old left column read upwards, 4 then 1.
    EXPECT_EQ(changed([](T_RASTER* raster) { RotateRaster(raster, nullptr, float(M_PI / 2), 0, false); }), (T_COLOURS{4, 1, 5, 2, 6, 3}));
}

TEST_F(Rasters, OperationsOnEveryPixel)
{
    const auto changed = [](uint32_t colour, auto change)
    {
        T_PICTURE picture(1, 1, {colour});
        change(&picture);
        return ColoursIn(picture).at(0);
    };
    // Wraps an operation on two rasters so that it fits changed, which passes one. The second
    // picture is made inside the call and lives as long as the operation needs it.
    const auto with = [](uint32_t colour, void (*change)(T_RASTER*, const T_RASTER*))
    {
        return [=](T_RASTER* raster)
        {
            T_PICTURE other(1, 1, {colour});
            change(raster, &other);
        };
    };
    // 0x13 is 19, below the limit of 20 in each channel, so the pixel turns black and keeps its
    // alpha.
    EXPECT_EQ(changed(0x80131313, [](T_RASTER* raster) { ClampRasterColour(raster, 0, 20); }), 0x80000000u);
    // A single channel at the limit, 0x14 = 20, is enough to leave the whole pixel alone.
    EXPECT_EQ(changed(0x80131413, [](T_RASTER* raster) { ClampRasterColour(raster, 0, 20); }), 0x80131413u);
    // Alpha takes no part in the comparison, and the pixel keeps its own 0x80 instead of taking
    // the new colour's 0xFF.
    EXPECT_EQ(changed(0x80123456, [](T_RASTER* raster) { ReplaceRasterColour(raster, 0x123456, 0xFFABCDEF); }), 0x80ABCDEFu);
    EXPECT_EQ(changed(0x40202020, with(0xFF606060, BlendRaster)), 0x40606060u);
    // Alpha 0x7F takes about half the difference: 32 + 64 * 127 / 255 rounds to 64, or 0x40. The
    // target's alpha isn't blended.
    EXPECT_EQ(changed(0x40202020, with(0x7F606060, BlendRaster)), 0x40404040u);
    EXPECT_EQ(changed(0x40202020, with(0x00606060, BlendRaster)), 0x40202020u);
    // Products are divided by 256, not 255, so 0xFF * 0x80 gives 0x7F. Alpha is multiplied as
    // well.
    EXPECT_EQ(changed(0xFF80FF40, with(0x80808080, ModulateRaster)), 0x7F407F20u);
    // Alpha 0xFE already counts as transparent here, and the fill replaces the whole pixel, alpha
    // included.
    EXPECT_EQ(changed(0xFE123456, [](T_RASTER* raster) { FillTransparentPixels(raster, 0xFF00FF00); }), 0xFF00FF00u);
    // The three numbers are the shifts from which red, green and blue are read: red takes the
    // lowest byte, 0x56. Alpha ends as 0.
    EXPECT_EQ(changed(0xFF123456, [](T_RASTER* raster) { ShuffleRasterChannels(raster, 0, 8, 16); }), 0x00563412u);
    // The flag decides what happens to a pixel of the given colour: false spares it, true inverts
    // it, 0xFF - 0x12 = 0xED. Alpha stays in both cases.
    EXPECT_EQ(changed(0x80123456, [](T_RASTER* raster) { InvertRaster(raster, 0x123456, false); }), 0x80123456u);
    EXPECT_EQ(changed(0x80123456, [](T_RASTER* raster) { InvertRaster(raster, 0x123456, true); }), 0x80EDCBA9u);
}

TEST_F(Rasters, TransparentPixelsTakeTheNearestColour)
{
    T_PICTURE picture(8, 1, {0xFFFF0000, 0, 0x12345678, 0, 0, 0, 0, 0xFF0000FF});
    ColourTransparentPixels(&picture);
    // Filled pixels take a colour but keep alpha 0, and a faint pixel with alpha 0x12 serves as a
    // source and isn't changed. Distance alone doesn't decide: the fifth pixel turns blue from
    // three steps to its right, although 0x345678 stands two to its left.
    EXPECT_EQ(ColoursIn(picture), (T_COLOURS{0xFFFF0000, 0xFF0000, 0x12345678, 0x345678, 0xFF, 0xFF, 0xFF, 0xFF0000FF}));
}

// --- Palettes

TEST_F(Rasters, PalettesHoldTheColoursThatDiffer)
{
    const auto count = [](T_PICTURE picture)
    {
        T_SCRATCH_RASTER reduced;
        AllocRaster(&reduced, MODE_P_8, picture.width, picture.height);
        SetRasterPalette(&reduced, nullptr);
        // The result is the number of palette entries used.
        return QuantiseRaster(&picture, &reduced);
    };
    EXPECT_EQ(count({8, 8, [](uint32_t, uint32_t) { return 0xFFABCDEF; }}), 1u);
    // Eight blues from 0 to 7 share one entry, as they differ only in the three low bits.
    EXPECT_EQ(count({8, 8, [](uint32_t x, uint32_t) { return 0xFF000000 + x % 8; }}), 1u);
    EXPECT_EQ(count({8, 8, [](uint32_t x, uint32_t) { return x ? 0xFF000010 : 0xFF0000F0; }}), 2u);
    // This picture has 4096 different colours, far more than a palette holds, so the count must
    // stop at 256.
    EXPECT_EQ(count({64, 64, [](uint32_t x, uint32_t y) { return 0xFF000000 | x << 18 | y << 10 | (x ^ y) << 2; }}), 256u);
}

// All levels of a texture share one palette, each with its own picture.
TEST_F(Rasters, MipChainsShareAPalette)
{
    T_PICTURE large(4, 4, T_COLOURS(16, 0xFFFF0000)), small(2, 2, T_COLOURS(4, 0xFF0000FF));
    // These are copies of the raster headers that point at the same pixels, so both pictures must
    // outlive them.
    T_RASTER  levels[2] = {large, small};
    // The indices of the levels follow one another: 16 for the 4 x 4 picture, then 4 for the 2 x
    // 2, which begins at index 16.
    uint8_t   indices[20];
    uint32_t  palette[256];
    ASSERT_EQ(QuantiseMipChain(levels, indices, palette, 2), 2u);
    EXPECT_EQ(palette[indices[0]], 0xFFFF0000);
    EXPECT_EQ(palette[indices[15]], 0xFFFF0000);
    EXPECT_EQ(palette[indices[16]], 0xFF0000FF);
    EXPECT_EQ(palette[indices[19]], 0xFF0000FF);
}

// --- Blocks

double SignalToNoise(const T_COLOURS& a, const T_COLOURS& b)
{
    // Squared differences are summed over the four channels, alpha included, and set against the
    // largest possible error in decibels. Equal pictures give infinity, which passes a lower limit
    // too.
    double error = 0;
    for (size_t i = 0; i < a.size(); ++i)
    {
        for (uint32_t shift = 0; shift < 32; shift += 8)
            error += std::pow(double(a[i] >> shift & 0xFF) - double(b[i] >> shift & 0xFF), 2);
    }
    return 10 * std::log10(255.0 * 255.0 * 4 * double(a.size()) / error);
}

// Smooth pictures survive compression, also at sizes that fill no whole blocks.
TEST_F(Rasters, CompressedPicturesLookTheSame)
{
    // Ranges from 1 to 255, so it can't leave a channel's eight bits.
    const auto wave = [](float at) { return uint32_t(128 + 127 * std::sin(at)); };
    for (uint32_t mode : {MODE_DXT1, MODE_DXT3, MODE_DXT5})
    {
        const bool hasAlpha = mode != MODE_DXT1;
        T_PICTURE  picture(61, 30, [&](uint32_t x, uint32_t y)
                           { return (hasAlpha ? wave(x / 9.0f) : 255) << 24 | wave(x / 20.0f) << 16 | wave(y / 15.0f) << 8 | wave((x + y) / 30.0f); });
        // Has to be taken before the conversion, which replaces the pixels in place.
        const T_COLOURS before = ColoursIn(picture);
        ASSERT_TRUE(ConvertRaster(&picture, nullptr, mode));
        // 61 x 30 is rounded up to 16 x 8 blocks, and the size must count the partly filled ones.
        EXPECT_EQ(picture.size, GetDXTSize(mode, 61, 30));
        // 30 dB is a mean squared error of about 65, or some 8 steps out of 255 in a channel.
        EXPECT_GT(SignalToNoise(before, ColoursIn(picture)), 30) << format_names[mode];
    }
}

TEST_F(Rasters, HolesSurviveTheSmallestBlocks)
{
    // The picture is exactly one block, so transparent and red pixels have to share its two end
    // colours.
    T_PICTURE picture(4, 4, [](uint32_t x, uint32_t) { return x < 2 ? 0x00000000 : 0xFFFF0000; });
    ASSERT_TRUE(ConvertRaster(&picture, nullptr, MODE_DXT1));
    const T_COLOURS colours = ColoursIn(picture);
    EXPECT_EQ(colours[0] >> 24, 0u);
    EXPECT_EQ(colours[3], 0xFFFF0000);
}

// --- Normal maps

TEST_F(Rasters, HeightsBecomeNormals)
{
    // Builds the whole map and returns one normal. The index runs row by row: in a picture 4 wide,
    // 5 is the pixel at (1, 1).
    const auto normalAt = [](const T_PICTURE& heights, uint32_t index, uint32_t wrap = 0)
    {
        T_COLOURS normals(PixelCount(&heights));
        BuildNormalMap(heights.data, reinterpret_cast<uint8_t*>(normals.data()), MODE_AXYZ_8888, heights.width, heights.height, 1, wrap);
        return normals[index];
    };
    // Gives a black picture with one white pixel in row 1, at the column asked for. Its alpha of
    // 0x80 must turn up unchanged in the normals.
    const auto white = [](uint32_t at) { return [=](uint32_t x, uint32_t y) { return x == at && y == 1 ? 0x80FFFFFF : 0x80000000; }; };

    EXPECT_EQ(normalAt({1, 1, {0xFF606060}}, 0), 0xFF7F7FFFu);
    const T_PICTURE peak(4, 4, white(1));
    // The peak itself is flat, since its neighbours on both sides are equally low.
    EXPECT_EQ(normalAt(peak, 5), 0x807F7FFFu);
    EXPECT_EQ(normalAt(peak, 4), 0x800D7FB8u);      // (-2, 0, 1) normalised
    EXPECT_EQ(normalAt(peak, 6), 0x80F17FB8u);
    // Two pixels from the peak the slope is gone.
    EXPECT_EQ(normalAt(peak, 7), 0x807F7FFFu);

    const T_PICTURE edge(4, 4, white(0));
    // Pixel 7 is the right end of row 1 and the white pixel the left end. Without wrapping they
    // aren't neighbours; with it the slope is the same as beside the peak above.
    EXPECT_EQ(normalAt(edge, 7), 0x807F7FFFu);
    EXPECT_EQ(normalAt(edge, 7, NORMAL_MAP_WRAP_X), 0x800D7FB8u);

    // Too colourful for heights: the colours are the normals.
    EXPECT_EQ(normalAt({1, 1, {0xFF667060}}, 0), 0xFF667060u);
}

TEST_F(Rasters, NormalsInEveryBumpMode)
{
    const auto encoded = [](uint32_t mode)
    {
        T_PICTURE picture(1, 1, {0xC0FF8080});      // along x
        EXPECT_TRUE(ConvertRaster(&picture, nullptr, mode));
        // Starts at 0 because some modes fill just two of the four bytes.
        uint32_t bits = 0;
        memcpy(&bits, picture.data, picture.size);
        return bits;
    };
    // U lies in the low bits and comes out one below the largest value, 126 of 127, while V is 0.
    EXPECT_EQ(encoded(MODE_V8U8), 0x007Eu);
    // The picture's alpha becomes the brightness: the top six bits of 0xC0 stand above V and U,
    // which gives 0xC000 + 15.
    EXPECT_EQ(encoded(MODE_L6V5U5), 0xC00Fu);
    EXPECT_EQ(encoded(MODE_X8L8V8U8), 0xFFC0007Eu);
    EXPECT_EQ(encoded(MODE_V16U16) & 0xFFFF, 0x7FFEu);
}

TEST_F(Rasters, DrawnRastersAreCutToTheirRectangle)
{
    T_PICTURE picture(4, 4, SpreadColour);
    // Columns 11 and 12 from row 10 down. The picture covers 10 to 13, so its first and last
    // columns are cut while its pixels keep their places: the screen's (11, 10) shows the
    // picture's (1, 0).
    const T_RPOS clip = {11, 10, 2, 20};
    ClearScreen(COLOUR_BLACK);
    WriteRasterClip(&picture, 10, 10, &clip);
    FlushDrawBuffers(nullptr, nullptr, true);
    EXPECT_EQ(PixelAt(11, 10), SpreadColour(1, 0) & 0xFFFFFF);
    EXPECT_EQ(PixelAt(12, 13), SpreadColour(2, 3) & 0xFFFFFF);
    EXPECT_EQ(PixelAt(13, 13), 0u);
    EXPECT_EQ(PixelAt(10, 10), 0u);
}
}
