/*
 * Draws repeatable noise, measures peaks and filters samples with two-pole filters. LowPass,
 * HighPass and Peak work out a T_BIQUAD once, and Filter then carries two remembered values along
 * the samples. Stray joins these parts: it smooths noise with LowPass and sets its strength last.
 * The state of cRandom is shared by its callers, so an extra draw changes whatever is drawn after
 * it.
 */
#include "signal.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

constexpr double FULL_TURN = 2 * std::numbers::pi;

double cRandom::Next()
{
    m_state += 0x9E3779B97F4A7C15;
    uint64_t mixed = m_state;
    mixed          = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
    mixed          = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
    mixed ^= mixed >> 31;
    // The upper 53 bits are as many as a double holds exactly. Times 2^-52 they run from 0 to just
    // below 2, so the result can be -1 but not 1.
    return static_cast<double>(mixed >> 11) * 0x1p-52 - 1.0;
}

double FromDecibels(double gain)
{
    return std::pow(10.0, gain / 20);
}

double Highest(const T_SAMPLES& samples)
{
    double highest = 0;
    for (const double sample : samples)
        highest = std::max(highest, std::fabs(sample));
    return highest;
}

// --- Filters, after Robert Bristow-Johnson's equaliser formulas

static T_BIQUAD Scale(double a0, T_BIQUAD filter)
{
    return {filter.b0 / a0, filter.b1 / a0, filter.b2 / a0, filter.a1 / a0, filter.a2 / a0};
}

struct T_BEND
{
    double cosine;
    double alpha;
};

static T_BEND BendAt(double pitch, double octaves, double rate)
{
    // The cap at 0.49 of the rate keeps the angle below half a turn, where the sine that divides
    // below would be 0.
    const double angle = FULL_TURN * std::min(pitch / rate, 0.49);
    return {std::cos(angle), std::sin(angle) * std::sinh(std::numbers::ln2 / 2 * octaves * angle / std::sin(angle))};
}

T_BIQUAD LowPass(double pitch, double width, double rate)
{
    const auto [cosine, alpha] = BendAt(pitch, width, rate);
    return Scale(1 + alpha, {(1 - cosine) / 2, 1 - cosine, (1 - cosine) / 2, -2 * cosine, 1 - alpha});
}

T_BIQUAD HighPass(double pitch, double width, double rate)
{
    const auto [cosine, alpha] = BendAt(pitch, width, rate);
    return Scale(1 + alpha, {(1 + cosine) / 2, -1 - cosine, (1 + cosine) / 2, -2 * cosine, 1 - alpha});
}

T_BIQUAD Peak(double pitch, double width, double gain, double rate)
{
    const double angle  = FULL_TURN * std::min(pitch / rate, 0.49);
    const double cosine = std::cos(angle);
    // The width is in Hz here, not in octaves: 100 at a pitch of 1000 makes a quality of 10.
    const double alpha  = std::sin(angle) * width / (2 * pitch);
    // Half the decibels, because root multiplies in the numerator and divides in the denominator:
    // a gain of 6 is 3 from each.
    const double root   = FromDecibels(gain / 2);
    return Scale(1 + alpha / root, {1 + alpha * root, -2 * cosine, 1 - alpha * root, -2 * cosine, 1 - alpha / root});
}

void Filter(const T_BIQUAD& filter, const T_FRAME& frame, T_SAMPLES* samples)
{
    double     first  = 0;
    double     second = 0;
    const auto next   = [&](double in)
    {
        const double out = filter.b0 * in + first;
        first            = filter.b1 * in - filter.a1 * out + second;
        second           = filter.b2 * in - filter.a2 * out;
        return out;
    };

    // Before it counts, a loop runs through once, so that the filter begins as it will end.
    if (frame.loops)
        std::for_each(samples->begin(), samples->end(), next);
    for (double& sample : *samples)
        sample = next(sample);
}

// --- Noise

T_SAMPLES Noise(const T_FRAME& frame, cRandom* random)
{
    T_SAMPLES samples(frame.length);
    std::generate(samples.begin(), samples.end(), [random] { return random->Next(); });
    return samples;
}

T_SAMPLES Stray(const T_FRAME& frame, double amount, double rate, cRandom* random)
{
    // Leaves random untouched, so a layer that doesn't stray shifts no later numbers.
    if (amount == 0)
        return T_SAMPLES(frame.length);
    T_SAMPLES course = Noise(frame, random);
    Filter(LowPass(rate, 1.9, frame.rate), frame, &course);

    const double middle = std::accumulate(course.begin(), course.end(), 0.0) / static_cast<double>(course.size());
    double       power  = 0;
    for (double& value : course)
    {
        value -= middle;
        power += value * value;
    }
    // Brings the root mean square to the amount. With 4 values and a power of 16 it is 2, so an
    // amount of 0.1 gives a scale of 0.05.
    const double scale = amount * std::sqrt(static_cast<double>(course.size()) / power);
    for (double& value : course)
        value *= scale;
    return course;
}
