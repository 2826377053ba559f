// Poles and zeros of the classic filters: a prototype, moved to its band, mapped from the s- to the z-plane.
#pragma once

#include <complex>
#include <vector>

#include "vuzivov/filter/filter_list.h"

struct T_FILTER_ROOT
{
    std::complex<double> value;
    bool isPair;                // stands for the value and its conjugate
};
using T_ROOTS = std::vector<T_FILTER_ROOT>;     // single real values lie side by side, so that two make a stage

struct T_POLES_ZEROS
{
    T_ROOTS poles;
    T_ROOTS zeros;
};

// Poles for a cutoff of 1 rad/s. Empty, with the reason given to the error hook, when there is no such filter.
T_ROOTS BesselPoles(int32_t order);
T_ROOTS ButterworthPoles(int32_t order);
T_ROOTS ChebyshevPoles(int32_t order, double ripple);                       // dB, below 0
T_ROOTS ButterworthBesselPoles(int32_t order, double besselPercent);

// Frequencies are fractions of the sample rate.
T_POLES_ZEROS ToLowpass(const T_ROOTS& prototype, double frequency);
T_POLES_ZEROS ToHighpass(const T_ROOTS& prototype, double frequency);
T_POLES_ZEROS ToBandpass(const T_ROOTS& prototype, double low, double high);
T_POLES_ZEROS ToBandstop(const T_ROOTS& prototype, double low, double high);

void MapBilinear(T_ROOTS* roots);
void MapMatched(T_ROOTS* roots);

// A gain of 1, which the caller may change, then the stages.
void AddStages(const T_POLES_ZEROS& design, int16_t zeroConstants, cFilterList* out);
