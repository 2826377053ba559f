/*
 * Redesigns a filter at shifted frequencies until its response at the wanted ones is 1 / sqrt(2).
 * DesignExactly first makes the plain design, then lets a bisection (one frequency) or a downhill
 * walk (a band) change a copy of the spec, and designs once more from that copy into the caller's
 * list. Trials are complete designs in local lists, so a failed search leaves the caller's list as
 * it was.
 */
#include "vuzivov/filter/filter_adjust.h"

#include <cmath>
#include <numbers>

static constexpr double HALF_POWER = std::numbers::sqrt2 / 2.0;

static double ResponseAt(const T_FILTER_FORMAT& format, const T_FILTER_SPEC& trial, double frequency)
{
    // The verdict of the design isn't read: DesignExactly has already seen one succeed with the
    // same order and values.
    cFilterList filter;
    format.design(trial, &filter);
    return std::abs(ResponseOf(filter.Get(), frequency));
}

// --- One frequency: enclosed between two trials, then halved

// A frequency whose design misses half power on the other side than the wanted one; 0 when none is near.
static double FindOtherSide(const T_FILTER_FORMAT& format, T_FILTER_SPEC trial, double wanted, bool isAbove)
{
    // Lowpass and highpass need opposite shifts, so each factor tries one frequency below and one
    // above. For 0.1 these are 0.05, 0.3, 0.025, 0.4 and so on up to 0.475.
    for (double factor = 2.0; factor < 32.0; factor *= 2.0)
    {
        for (const double frequency : {wanted / factor, 0.5 - (0.5 - wanted) / factor})
        {
            trial.f0 = frequency;
            if ((ResponseAt(format, trial, wanted) > HALF_POWER) != isAbove)
                return frequency;
        }
    }
    return 0.0;
}

static bool IsHalfPower(double response)
{
    return response >= 0.7071064 && response <= 0.7071071;
}

static bool AdjustSingle(const T_FILTER_FORMAT& format, T_FILTER_SPEC* spec)
{
    constexpr int maxHalvings = 100;
    const double  wanted = spec->f0;
    const double  response = ResponseAt(format, *spec, wanted);
    if (IsHalfPower(response))
        return true;

    const bool isAbove = response > HALF_POWER;
    // sameSide keeps a frequency whose design misses like the first one, otherSide one that misses
    // the other way. If a lowpass at 0.1 lets too much through and one at 0.05 too little, the
    // next trial is 0.075.
    double     sameSide = wanted;
    double     otherSide = FindOtherSide(format, *spec, wanted, isAbove);
    for (int i = 0; otherSide != 0.0 && i < maxHalvings; ++i)
    {
        spec->f0 = (sameSide + otherSide) * 0.5;
        const double trial = ResponseAt(format, *spec, wanted);
        if (IsHalfPower(trial))
            return true;
        ((trial > HALF_POWER) == isAbove ? sameSide : otherSide) = spec->f0;
    }
    fid_error("auto_adjust_single internal error -- can't establish enclosing range");
    return false;
}

// --- Two frequencies: centre and half-width of the band walk downhill

struct T_BAND_TRIAL
{
    double centre;
    double halfWidth;
    double miss;            // of both edges together, from half power
};

static T_BAND_TRIAL TryBand(const T_FILTER_FORMAT& format, const T_FILTER_SPEC& wanted, double centre, double halfWidth)
{
    T_FILTER_SPEC trial = wanted;
    trial.f0 = centre - halfWidth;
    trial.f1 = centre + halfWidth;
    // An impossible band counts as a miss of 1.0, as much as two silent edges give: hypot(0.7071,
    // 0.7071).
    if (trial.f0 <= 0.0 || trial.f1 >= 0.5 || halfWidth <= 0.0)
        return {centre, halfWidth, 1.0};

    cFilterList filter;
    format.design(trial, &filter);
    const double low = std::abs(ResponseOf(filter.Get(), wanted.f0)) - HALF_POWER;
    const double high = std::abs(ResponseOf(filter.Get(), wanted.f1)) - HALF_POWER;
    return {centre, halfWidth, std::hypot(low, high)};
}

static bool AdjustDual(const T_FILTER_FORMAT& format, T_FILTER_SPEC* spec)
{
    constexpr double closeEnough = 4.99e-7;
    constexpr double shrink = 0.51;
    constexpr int    maxRounds = 1000;

    const T_FILTER_SPEC wanted = *spec;
    // For 0.1 to 0.2 the walk starts at centre 0.15 and half-width 0.05, with a step of 0.025.
    T_BAND_TRIAL best = TryBand(format, wanted, (wanted.f0 + wanted.f1) * 0.5, (wanted.f1 - wanted.f0) * 0.5);
    double       step = best.halfWidth * 0.5;
    for (int round = 0; round < maxRounds; ++round)
    {
        if (best.miss < closeEnough)
        {
            spec->f0 = best.centre - best.halfWidth;
            spec->f1 = best.centre + best.halfWidth;
            return true;
        }
        // All four neighbours are measured from this point, though best may move meanwhile.
        const T_BAND_TRIAL from = best;
        for (const auto& [alongCentre, alongWidth] : {std::pair{-1, 0}, {1, 0}, {0, -1}, {0, 1}})
        {
            const T_BAND_TRIAL trial = TryBand(format, wanted, from.centre + alongCentre * step, from.halfWidth + alongWidth * step);
            if (trial.miss < best.miss)
                best = trial;
        }
        // best changes only for a smaller miss, so equality means that no neighbour was better and
        // the step is too long.
        if (best.miss == from.miss)
            step *= shrink;
    }
    fid_error("auto_adjust_dual -- design not converging");
    return false;
}

bool DesignExactly(const T_FILTER_FORMAT& format, const T_FILTER_SPEC& spec, cFilterList* out)
{
    // A first design tells whether there is such a filter at all.
    cFilterList first;
    if (!format.design(spec, &first))
        return false;
    T_FILTER_SPEC adjusted = spec;
    return (spec.isBand ? AdjustDual : AdjustSingle)(format, &adjusted) && format.design(adjusted, out);
}
