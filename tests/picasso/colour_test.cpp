/*
 * Checks the conversions between red, green, blue and hue, saturation, intensity, first against
 * known values, then there and back over a grid of colours, and last the packing into integers.
 * Hue is in degrees up to 359, the other parts run from 0 to 255, and alpha is passed through.
 */
#include <gtest/gtest.h>

#include "picasso/raster/colour.h"

TEST(Colour, HueSaturationIntensityOfKnownColours)
{
    // Intensity is the largest channel. For {100, 50, 0} that is 100, and the hue is 60 * 50 / 100
    // = 30. Pure red gives 359 and not 0, while greys have neither hue nor saturation.
    const struct { T_RGBA colour; T_HSIA hsia; } cases[] = {
        {{255, 255, 0, 9}, {60, 255, 255, 9}},
        {{0, 255, 0, 0}, {120, 255, 255, 0}},
        {{0, 0, 255, 0}, {240, 255, 255, 0}},
        {{255, 0, 0, 0}, {359, 255, 255, 0}},
        {{0, 0, 0, 0}, {0, 0, 0, 0}},
        {{80, 80, 80, 0}, {0, 0, 80, 0}},
        {{100, 50, 0, 0}, {30, 255, 100, 0}},       // a dark orange has the hue of a bright one
    };
    for (const auto& entry : cases)
    {
        T_HSIA out;
        RGBToHSI(&entry.colour, &out);
        EXPECT_FLOAT_EQ(out.hue, entry.hsia.hue);
        EXPECT_FLOAT_EQ(out.saturation, entry.hsia.saturation);
        EXPECT_FLOAT_EQ(out.intensity, entry.hsia.intensity);
        EXPECT_FLOAT_EQ(out.alpha, entry.hsia.alpha);
    }
}

// Moving one slider of the colour selector may not change the others.
TEST(Colour, ConversionThereAndBackKeepsTheColour)
{
    for (int r = 0; r < 256; r += 15)
        for (int g = 0; g < 256; g += 15)
            for (int b = 0; b < 256; b += 15)
            {
                const T_RGBA colour = {float(r), float(g), float(b), 255};
                T_HSIA       hsia;
                T_RGBA       back;
                RGBToHSI(&colour, &hsia);
                HSIToRGB(&hsia, &back);
                ASSERT_NEAR(back.r, r, 0.1);
                // One degree short of the full circle is worth 255 / 60 = 4.25 in a channel, hence
                // the tolerance of 5.
                ASSERT_NEAR(back.g, g, hsia.hue == 359 ? 5 : 0.1);     // hues end at 359
                ASSERT_NEAR(back.b, b, hsia.hue == 359 ? 5 : 0.1);
            }
}

TEST(Colour, PackingAndDarkening)
{
    // Each channel loses 10 and stops at 0, and alpha stays.
    EXPECT_EQ(DarkenColour(GetConstantRGBA(5, 10, 15, 255), 10), GetConstantRGBA(0, 0, 5, 255));
    const T_FCOLOUR half = {1.0f, 0.5f, 0.0f, 1.0f};
    EXPECT_EQ(FColourToInt(&half), 0xFFFF7F00u);
    // Fractions are cut off, so 1.9 becomes 1. The 256 leaves 0 in the red byte and doesn't spill
    // over into alpha.
    const T_RGBA tooMuch = {256.0f, 1.9f, 0.0f, 255.0f};
    EXPECT_EQ(GetConstantTRGBA(&tooMuch), 0xFF000100u);
    EXPECT_EQ(PackRGB565(255, 255, 255), 0xFFFF);
}
