// The families of filters that a text can name. Each appends its entries; false when there is no such filter, which the error
// hook then knows.
#pragma once

#include "vuzivov/filter/filter_list.h"
#include "vuzivov/filter/filter_roots.h"

// The numbers of a spec string. Frequencies are fractions of the sample rate.
struct T_FILTER_SPEC
{
    int32_t order;
    double  values[2];      // ripple in dB, Q, shelf slope, gain in dB or share in percent, as the design has it
    double  f0;
    double  f1;             // upper edge of a band
    bool    isBand;
};

using T_FILTER_DESIGNER = bool (*)(const T_FILTER_SPEC& spec, cFilterList* out);

// --- Prototypes in four bands
enum T_PASS { LOWPASS, HIGHPASS, BANDPASS, BANDSTOP };
enum T_MAPPING { BILINEAR, MATCHED };
using T_PROTOTYPE = T_ROOTS (*)(const T_FILTER_SPEC& spec);

bool DesignClassic(T_PROTOTYPE prototype, T_PASS pass, T_MAPPING mapping, const T_FILTER_SPEC& spec, cFilterList* out);

template <T_PROTOTYPE PROTOTYPE, T_PASS PASS, T_MAPPING MAPPING>
bool Classic(const T_FILTER_SPEC& spec, cFilterList* out)
{
    return DesignClassic(PROTOTYPE, PASS, MAPPING, spec, out);
}

inline T_ROOTS Bessel(const T_FILTER_SPEC& spec) { return BesselPoles(spec.order); }
inline T_ROOTS Butterworth(const T_FILTER_SPEC& spec) { return ButterworthPoles(spec.order); }
inline T_ROOTS Chebyshev(const T_FILTER_SPEC& spec) { return ChebyshevPoles(spec.order, spec.values[0]); }
inline T_ROOTS ButterworthBessel(const T_FILTER_SPEC& spec) { return ButterworthBesselPoles(spec.order, spec.values[0]); }

// --- Resonators and the proportional-integral filter
bool BandpassResonator(const T_FILTER_SPEC& spec, cFilterList* out);
bool BandstopResonator(const T_FILTER_SPEC& spec, cFilterList* out);
bool AllpassResonator(const T_FILTER_SPEC& spec, cFilterList* out);
bool ProportionalIntegral(const T_FILTER_SPEC& spec, cFilterList* out);
bool ProportionalIntegralMatched(const T_FILTER_SPEC& spec, cFilterList* out);

// --- Biquads: one stage, repeated as often as the order says
struct T_BIQUAD
{
    double cosine;          // of the frequency's angle
    double alpha;           // half the bandwidth: sine / (2 Q)
    double amplitude;       // square root of the gain at the frequency
    double slope;           // of a shelf
};
using T_BIQUAD_STAGE = void (*)(const T_BIQUAD& biquad, cFilterList* out);

T_BIQUAD MakeBiquad(const T_FILTER_SPEC& spec);

template <T_BIQUAD_STAGE STAGE>
bool Biquad(const T_FILTER_SPEC& spec, cFilterList* out)
{
    const T_BIQUAD biquad = MakeBiquad(spec);
    for (int32_t i = 0; i < spec.order; ++i)
        STAGE(biquad, out);
    return true;
}

void LowpassStage(const T_BIQUAD& biquad, cFilterList* out);
void HighpassStage(const T_BIQUAD& biquad, cFilterList* out);
void BandpassStage(const T_BIQUAD& biquad, cFilterList* out);
void BandstopStage(const T_BIQUAD& biquad, cFilterList* out);
void AllpassStage(const T_BIQUAD& biquad, cFilterList* out);
void PeakingStage(const T_BIQUAD& biquad, cFilterList* out);
void LowShelfStage(const T_BIQUAD& biquad, cFilterList* out);
void HighShelfStage(const T_BIQUAD& biquad, cFilterList* out);

// --- Windows: symmetric FIR filters
struct T_WINDOW
{
    double reach;           // taps to each side, times the frequency
    double terms[3];        // of the cosine series
    double decline;         // lost in a straight line from the centre to the end
};
constexpr T_WINDOW BLACKMAN = {0.4109205, {0.42, 0.5, 0.08}, 0.0};
constexpr T_WINDOW HAMMING = {0.3262096, {0.54, 0.46, 0.0}, 0.0};
constexpr T_WINDOW HANN = {0.360144, {0.5, 0.5, 0.0}, 0.0};
constexpr T_WINDOW BARTLET = {0.3189435, {1.0, 0.0, 0.0}, 1.0};

bool DesignWindow(const T_WINDOW& window, double frequency, cFilterList* out);

template <const T_WINDOW& WINDOW>
bool Window(const T_FILTER_SPEC& spec, cFilterList* out)
{
    return DesignWindow(WINDOW, spec.f0, out);
}
