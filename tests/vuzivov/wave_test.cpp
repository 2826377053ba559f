/*
 * Checks the wave spectrum, both the random base it starts from and the height and displacement
 * fields that AnimateWaves derives from it. The base depends on settings and seed alone, so tests
 * of wind and seed read it directly, while tests of edges, calm and choppiness animate first.
 * Unless a test sets another resolution, the grid is 32 by 32.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "vuzivov/wave_spectrum.h"

namespace
{

constexpr T_WAVE_SETTINGS BREEZE = {.choppiness = 1, .amplitude = 7e-7f, .speed = 1, .directionalPower = 2, .wind = {15, 0},
                                    .tileX = 100, .tileY = 100};

// Owns a spectrum and frees it through KillWaveSpectrum. At reads the current column count, so its
// indexing stays right after a change of resolution.
struct cWaves : std::unique_ptr<T_WAVE_SPECTRUM, decltype(&KillWaveSpectrum)>
{
    explicit cWaves(const T_WAVE_SETTINGS& settings) : unique_ptr(NewWaveSpectrum(settings), KillWaveSpectrum) {}

    const T_COMPLEX& At(const T_COMPLEX* field, uint32_t row, uint32_t column) const { return field[row * get()->columns + column]; }
};

}

TEST(Waves, SquaresJoinAtTheirEdges)
{
    cWaves waves(BREEZE);
    // The resolution is given as powers of two: 6 means 2^6 = 64 points a side.
    SetWaveResolution(waves.get(), 6, 6);
    AnimateWaves(waves.get(), 12.5);
    EXPECT_GT(GetWaveHeightRange(waves.get()), 0.1f);
    EXPECT_LT(GetWaveHeightRange(waves.get()), 10.0f);
    for (const T_COMPLEX* field : {waves->heights, waves->displacementX, waves->displacementY})
        for (uint32_t i = 0; i < 64; ++i)
        {
            // The last row and column repeat the first exactly, so squares laid side by side leave
            // no gap.
            EXPECT_EQ(waves.At(field, i, 0).real, waves.At(field, i, 63).real);
            EXPECT_EQ(waves.At(field, 0, i).real, waves.At(field, 63, i).real);
        }
}

TEST(Waves, SeedDecidesWithoutTheSharedRandomNumbers)
{
    cWaves a(BREEZE), b(BREEZE);
    SeedWaves(a.get(), 7);
    // Only a has been seeded with 7 so far, so the two still differ here.
    EXPECT_NE(a->base[100].real, b->base[100].real);
    SeedWaves(b.get(), 7);
    uint32_t hash = 2166136261u;
    for (uint32_t i = 0; i < 32 * 32; ++i)
    {
        uint32_t words[2];
        memcpy(words, &a->base[i], sizeof words);
        EXPECT_EQ(memcmp(words, &b->base[i], sizeof words), 0);
        hash = ((hash ^ words[0]) * 16777619u ^ words[1]) * 16777619u;
    }
    EXPECT_EQ(hash, 1247772586u) << "the same on every machine";
}

TEST(Waves, WindDecidesWhereTheyRun)
{
    T_WAVE_SETTINGS settings = BREEZE;
    settings.isOneWay = true;
    cWaves oneWay(settings), both(BREEZE);
    for (uint32_t row = 0; row < 32; ++row)
        for (uint32_t column = 0; column < 16; ++column)
        {
            EXPECT_EQ(oneWay.At(oneWay->base, row, column).real, 0.0f) << "against the wind";
            // Neither spectrum is seeded by the test, so this also needs new spectra to start from
            // the same random numbers.
            EXPECT_EQ(oneWay.At(oneWay->base, row, column + 16).real, both.At(both->base, row, column + 16).real);
        }
    // Index 16 is the middle of 32 and stands for wave number 0 in both directions. Column 14 lies
    // against the wind and is filled only when waves run both ways.
    EXPECT_EQ(both.At(both->base, 16, 16).real, 0.0f) << "a wave without length";
    EXPECT_NE(both.At(both->base, 16, 14).real, 0.0f);
}

TEST(Waves, NoWindAndNoChoppiness)
{
    T_WAVE_SETTINGS settings = BREEZE;
    settings.wind = {};
    cWaves calm(settings);
    AnimateWaves(calm.get(), 3);
    EXPECT_EQ(GetWaveHeightRange(calm.get()), 0.0f);

    settings = BREEZE;
    settings.choppiness = 0;
    cWaves upright(settings);
    AnimateWaves(upright.get(), 3);
    EXPECT_GT(GetWaveHeightRange(upright.get()), 0.1f);
    for (uint32_t i = 0; i < 32 * 32; ++i)
        EXPECT_EQ(upright->displacementX[i].real, 0.0f);
}
