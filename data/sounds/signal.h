// Samples, noise and filters. A loop is a ring: everything here runs round it, so that its end joins its beginning.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

using T_SAMPLES = std::vector<double>;

struct T_FRAME
{
    size_t length;      // samples
    double rate;        // a second
    bool   loops;
};

// The same numbers in every build.
class cRandom
{
public:
    explicit cRandom(uint64_t seed) : m_state(seed) {}
    double Next();                  // from -1 to below 1

private:
    uint64_t m_state;
};

struct T_BIQUAD
{
    double b0, b1, b2, a1, a2;
};
T_BIQUAD LowPass(double pitch, double width, double rate);      // width: octaves of the slope's bend
T_BIQUAD HighPass(double pitch, double width, double rate);
T_BIQUAD Peak(double pitch, double width, double gain, double rate);    // Hz and decibels

void Filter(const T_BIQUAD& filter, const T_FRAME& frame, T_SAMPLES* samples);

T_SAMPLES Noise(const T_FRAME& frame, cRandom* random);

// A slow random course around 0, as much above as below, and about the amount away from it.
T_SAMPLES Stray(const T_FRAME& frame, double amount, double rate, cRandom* random);

double FromDecibels(double gain);
double Highest(const T_SAMPLES& samples);
