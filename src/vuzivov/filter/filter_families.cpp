/*
 * Computes the coefficients of each filter family and appends them to the caller's list. The
 * classic designs move a prototype's poles to the wanted band, map poles and zeros to the unit
 * circle's plane, turn them into stages and then scale the whole to a gain of 1. Resonators place
 * their poles and zeros in that plane directly, biquads fill in closed formulas from values
 * prepared by MakeBiquad, and windows sum a cosine series. Frequencies are fractions of the sample
 * rate, so 2 pi times one is its angle on the unit circle.
 */
#include "vuzivov/filter/filter_families.h"

#include <cmath>
#include <cstdio>
#include <numbers>

using std::numbers::pi;

// --- Prototypes in four bands

static constexpr int32_t MAX_BAND_ORDER = 32;
static constexpr int16_t OUTER_CONSTANT = 5;        // coefficients 0 and 2

// Where the response is largest between two frequencies that enclose one peak.
static double FindPeak(const cFilterList& filter, double low, double high)
{
    // The two points lie just beside the middle, 0.149 and 0.151 for a range of 0.1 to 0.2, and
    // each step keeps 51 percent. Twenty steps leave about 1.4 millionths of the range.
    constexpr int steps = 20;
    for (int i = 0; i < steps && low != high; ++i)
    {
        const double left = 0.51 * low + 0.49 * high;
        const double right = 0.49 * low + 0.51 * high;
        if (std::abs(ResponseOf(filter.Get(), left)) > std::abs(ResponseOf(filter.Get(), right)))
            high = right;
        else
            low = left;
    }
    return (low + high) * 0.5;
}

static T_POLES_ZEROS MoveToBand(const T_ROOTS& prototype, T_PASS pass, const T_FILTER_SPEC& spec)
{
    switch (pass)
    {
    case LOWPASS:  return ToLowpass(prototype, spec.f0);
    case HIGHPASS: return ToHighpass(prototype, spec.f0);
    case BANDPASS: return ToBandpass(prototype, spec.f0, spec.f1);
    case BANDSTOP: break;
    }
    return ToBandstop(prototype, spec.f0, spec.f1);
}

// The frequency that passes unchanged.
static double PassedFrequency(const cFilterList& filter, T_PASS pass, const T_FILTER_SPEC& spec)
{
    if (pass == BANDPASS)
        return FindPeak(filter, spec.f0, spec.f1);
    return pass == HIGHPASS ? 0.5 : 0.0;
}

bool DesignClassic(T_PROTOTYPE prototype, T_PASS pass, T_MAPPING mapping, const T_FILTER_SPEC& spec, cFilterList* out)
{
    const bool isBand = pass == BANDPASS || pass == BANDSTOP;
    if (isBand && spec.order > MAX_BAND_ORDER)
    {
        fid_error("Maximum order for %s filters is %d", pass == BANDPASS ? "bandpass" : "bandstop", MAX_BAND_ORDER);
        return false;
    }
    const T_ROOTS poles = prototype(spec);
    if (poles.empty())
        return false;

    T_POLES_ZEROS design = MoveToBand(poles, pass, spec);
    const auto map = mapping == BILINEAR ? MapBilinear : MapMatched;
    map(&design.poles);
    map(&design.zeros);

    // A list of its own, so that the gain is measured on this design alone and not on filters
    // already in out.
    cFilterList filter;
    // A bandstop's zeros follow the stopped frequency and change the middle coefficient with it;
    // the outer two stay.
    AddStages(design, pass == BANDSTOP ? OUTER_CONSTANT : ALL_CONSTANT, &filter);
    // If the stages give 4 at the passed frequency, the value becomes 0.25.
    filter.SetFirstValue(1.0 / std::abs(ResponseOf(filter.Get(), PassedFrequency(filter, pass, spec))));
    out->Append(filter);
    return true;
}

// --- Resonators

// The pole for which the response at the frequency is real, and so the largest there.
static std::complex<double> ResonatorPole(double frequency, double q)
{
    const double angle = 2.0 * pi * frequency;
    // A Q of 0 stands for no damping: the pole sits on the unit circle, and the division by q is
    // avoided.
    if (q == 0.0)
        return std::polar(1.0, angle);

    constexpr int    maxSteps = 60;
    constexpr double nearlyReal = 1e-10;
    // The radius is fixed, 0.939 for a frequency of 0.1 and a Q of 5; only the angle is searched.
    // It differs from the frequency's own angle because the zeros at 1 and -1 and the conjugate
    // pole shift the peak.
    const double     radius = std::exp(-angle / (2.0 * q));
    const std::complex<double> unit = std::polar(1.0, angle);
    double low = 0.0, high = pi;
    for (int i = 0; i < maxSteps; ++i)
    {
        const std::complex<double> pole = std::polar(radius, (low + high) * 0.5);
        const std::complex<double> response = (unit * unit - 1.0) / ((unit - pole) * (unit - std::conj(pole)));
        if (std::fabs(response.imag() / response.real()) < nearlyReal)
            return pole;
        (response.imag() > 0.0 ? high : low) = (low + high) * 0.5;
    }
    // The callers don't learn of this: they go on with the last midpoint.
    fputs("Resonator binary search failed to converge\n", stderr);
    return std::polar(radius, (low + high) * 0.5);
}

bool BandpassResonator(const T_FILTER_SPEC& spec, cFilterList* out)
{
    const std::complex<double> pole = ResonatorPole(spec.f0, spec.values[0]);
    AddStages({{{pole, true}}, {{1.0, false}, {-1.0, false}}}, ALL_CONSTANT, out);
    return true;
}

bool BandstopResonator(const T_FILTER_SPEC& spec, cFilterList* out)
{
    const std::complex<double> pole = ResonatorPole(spec.f0, spec.values[0]);
    // Zeros on the unit circle at the frequency's own angle silence it completely when the pole
    // lies inside.
    AddStages({{{pole, true}}, {{std::polar(1.0, 2.0 * pi * spec.f0), true}}}, 0, out);
    return true;
}

bool AllpassResonator(const T_FILTER_SPEC& spec, cFilterList* out)
{
    const std::complex<double> pole = ResonatorPole(spec.f0, spec.values[0]);
    // Dividing by the squared radius mirrors the pole at the unit circle, 0.939 to 1.065 at the
    // same angle, which makes the magnitude equal at all frequencies.
    AddStages({{{pole, true}}, {{pole / std::norm(pole), true}}}, 0, out);
    return true;
}

// --- Proportional-integral

static void AddProportionalIntegral(double frequency, void (*map)(T_ROOTS*), cFilterList* out)
{
    // The pole at 0 maps to 1, which makes an integrator. The tangent makes up for the bilinear
    // map's bending of the frequency axis; at 0.1 the zero starts at -0.65.
    T_POLES_ZEROS design = {{{0.0, false}}, {{-2.0 * std::tan(pi * frequency), false}}};
    map(&design.poles);
    map(&design.zeros);
    AddStages(design, 0, out);
}

bool ProportionalIntegral(const T_FILTER_SPEC& spec, cFilterList* out)
{
    AddProportionalIntegral(spec.f0, MapBilinear, out);
    return true;
}

bool ProportionalIntegralMatched(const T_FILTER_SPEC& spec, cFilterList* out)
{
    AddProportionalIntegral(spec.f0, MapMatched, out);
    return true;
}

// --- Biquads

T_BIQUAD MakeBiquad(const T_FILTER_SPEC& spec)
{
    const double angle = 2.0 * pi * spec.f0;
    // Dividing by 40 instead of 20 gives the square root of the gain: 6 dB makes 1.41, whose
    // square is 2.
    const double amplitude = std::pow(10.0, spec.values[1] / 40.0);
    const double steepness = (amplitude * amplitude + 1.0) / spec.values[0] - (amplitude - 1.0) * (amplitude - 1.0);
    return {std::cos(angle), std::sin(angle) / (2.0 * spec.values[0]), amplitude, std::sqrt(steepness) * std::sin(angle)};
}

static void AddPoles(const T_BIQUAD& biquad, cFilterList* out)
{
    // Must come before the FIR entry of its stage, since the two share a delay line only in that
    // order.
    out->Add(FID_IIR, 0, {1.0 + biquad.alpha, -2.0 * biquad.cosine, 1.0 - biquad.alpha});
}

void LowpassStage(const T_BIQUAD& biquad, cFilterList* out)
{
    AddPoles(biquad, out);
    out->Add(FID_FIR, 7, {1.0, 2.0, 1.0});
    // The factor is an entry of its own because it depends on the frequency, while 1, 2, 1 is
    // marked constant (7 sets bits 0 to 2). At frequency 0 this gives 2 (1 - cosine) over 2 - 2
    // cosine, a gain of 1.
    out->Add(FID_FIR, 0, {(1.0 - biquad.cosine) * 0.5});
}

void HighpassStage(const T_BIQUAD& biquad, cFilterList* out)
{
    AddPoles(biquad, out);
    out->Add(FID_FIR, 7, {1.0, -2.0, 1.0});
    out->Add(FID_FIR, 0, {(1.0 + biquad.cosine) * 0.5});
}

void BandpassStage(const T_BIQUAD& biquad, cFilterList* out)
{
    AddPoles(biquad, out);
    out->Add(FID_FIR, 7, {1.0, 0.0, -1.0});
    out->Add(FID_FIR, 0, {biquad.alpha});
}

void BandstopStage(const T_BIQUAD& biquad, cFilterList* out)
{
    AddPoles(biquad, out);
    out->Add(FID_FIR, OUTER_CONSTANT, {1.0, -2.0 * biquad.cosine, 1.0});
}

void AllpassStage(const T_BIQUAD& biquad, cFilterList* out)
{
    AddPoles(biquad, out);
    // The poles' coefficients in reverse order have the same magnitude at every frequency, so only
    // the phase changes.
    out->Add(FID_FIR, 0, {1.0 - biquad.alpha, -2.0 * biquad.cosine, 1.0 + biquad.alpha});
}

// At the frequency itself only the alpha terms remain, alpha * a over alpha / a, so the gain is a
// squared; at 0 and 0.5 it is 1.
void PeakingStage(const T_BIQUAD& biquad, cFilterList* out)
{
    const auto [c, alpha, a, slope] = biquad;
    out->Add(FID_IIR, 0, {1.0 + alpha / a, -2.0 * c, 1.0 - alpha / a});
    out->Add(FID_FIR, 0, {1.0 + alpha * a, -2.0 * c, 1.0 - alpha * a});
}

// The gain is a squared at frequency 0 and 1 at half the sample rate.
void LowShelfStage(const T_BIQUAD& biquad, cFilterList* out)
{
    const auto [c, alpha, a, h] = biquad;
    out->Add(FID_IIR, 0, {(a + 1) + (a - 1) * c + h, -2 * ((a - 1) + (a + 1) * c), (a + 1) + (a - 1) * c - h});
    out->Add(FID_FIR, 0, {a * ((a + 1) - (a - 1) * c + h), 2 * a * ((a - 1) - (a + 1) * c), a * ((a + 1) - (a - 1) * c - h)});
}

// The low shelf mirrored, with the signs of the cosine and of the middle coefficient turned, so
// the gain of a squared lies at half the sample rate.
void HighShelfStage(const T_BIQUAD& biquad, cFilterList* out)
{
    const auto [c, alpha, a, h] = biquad;
    out->Add(FID_IIR, 0, {(a + 1) - (a - 1) * c + h, 2 * ((a - 1) - (a + 1) * c), (a + 1) - (a - 1) * c - h});
    out->Add(FID_FIR, 0, {a * ((a + 1) + (a - 1) * c + h), -2 * a * ((a - 1) + (a + 1) * c), a * ((a + 1) + (a - 1) * c - h)});
}

// --- Windows

bool DesignWindow(const T_WINDOW& window, double frequency, cFilterList* out)
{
    const double reach = window.reach / frequency;
    // Hamming at 0.1 has a reach of 3.26, so 3 taps to each side and 7 in all. Once the reach
    // falls below 1 a single tap remains, which passes the signal unchanged.
    const int    side = static_cast<int>(reach);
    std::vector<double> taps(2 * side + 1);
    double sum = 0.0;
    for (int i = -side; i <= side; ++i)
    {
        // Divided by the uncut reach, so the shape follows the frequency smoothly although the
        // number of taps jumps.
        const double place = std::abs(i) / reach;
        const double tap = window.terms[0] + window.terms[1] * std::cos(pi * place) +
                           window.terms[2] * std::cos(2.0 * pi * place) - window.decline * place;
        taps[i + side] = tap;
        sum += tap;
    }
    // Taps that add up to 1 leave frequency 0 unchanged.
    for (double& tap : taps)
        tap /= sum;
    out->Add(FID_FIR, ALL_CONSTANT, taps);
    return true;
}
