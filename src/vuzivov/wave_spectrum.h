// Waves of deep water: a square of complex amplitudes that a seed and the wind decide, moved on in time and transformed
// into heights. The heights repeat at the edges, so that squares can lie side by side.
//
//     T_WAVE_SPECTRUM* waves = NewWaveSpectrum({.windX = 15, .amplitude = 7e-7f, .directionalPower = 2, ...});
//     AnimateWaves(waves, seconds);
//     ... waves->heights[row * waves->columns + column].real ...
//
// The same seed and time give the same waves on every machine.
#pragma once

#include <cstdint>

#include "vuzivov/fft.h"
#include "vuzivov/matrix.h"

struct T_WAVE_SETTINGS
{
    float    choppiness;            // how far crests lean over; 0: vertices only rise and fall
    float    amplitude;             // of the spectrum
    float    speed;                 // factor of the time
    float    directionalPower;      // how strictly waves keep to the wind's direction
    fvector2 wind;                  // m/s
    float    tileX, tileY;          // size of the square, m
    bool     isOneWay;              // no waves against the wind
};

struct T_WAVE_STEP;

struct T_WAVE_SPECTRUM
{
    T_WAVE_SETTINGS settings;       // call UpdateWaves after a change
    uint32_t   columns, rows;       // powers of two
    int32_t    seed;
    T_FFT_PLAN plan;

    // Row by row. After AnimateWaves the real parts of the last three are metres.
    T_COMPLEX* random;
    T_COMPLEX* base;                // amplitudes at time 0
    T_COMPLEX* heights;
    T_COMPLEX* displacementX;
    T_COMPLEX* displacementY;
    T_WAVE_STEP* steps;             // what a wave needs to move on
};

T_WAVE_SPECTRUM* NewWaveSpectrum(const T_WAVE_SETTINGS& settings);      // 32 x 32
void             KillWaveSpectrum(T_WAVE_SPECTRUM* waves);
void             SetWaveResolution(T_WAVE_SPECTRUM* waves, uint32_t log2Columns, uint32_t log2Rows);
void             SeedWaves(T_WAVE_SPECTRUM* waves, int32_t seed);
void             UpdateWaves(T_WAVE_SPECTRUM* waves);
void             AnimateWaves(T_WAVE_SPECTRUM* waves, double seconds);
float            GetWaveHeightRange(const T_WAVE_SPECTRUM* waves);      // m, from the lowest point (at most 0) to the highest
