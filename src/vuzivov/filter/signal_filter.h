// A filter for one signal, run sample by sample. Its owner clears the record and sets the gain before the first
// InitFilter; changed settings take effect with the next DesignFilter.
#pragma once

#include <cstdint>

enum T_FILTER_BAND : int32_t
{
    FILTER_LOWPASS,
    FILTER_BANDPASS,
    FILTER_BANDSTOP,
    FILTER_HIGHPASS,
    FILTER_ALLPASS,
    FILTER_PROPORTIONAL_INTEGRAL,
};

enum T_FILTER_DESIGN : int32_t
{
    FILTER_BESSEL,
    FILTER_BUTTERWORTH,
    FILTER_CHEBYSHEV,
    FILTER_RESONATOR,
    FILTER_BIQUAD,
    FILTER_COEFFICIENTS,
    FILTER_BLACKMAN,
    FILTER_HAMMING,
    FILTER_HANN,
    FILTER_BARTLET,
};

struct T_FILTER_RUN;

struct T_FILTER
{
    float         f0;           // Hz; the lower edge of a band
    float         f1;           // Hz; the upper edge
    float         sampleRate;   // Hz
    float         value;        // Chebyshev: passband ripple, dB; resonator and biquad: Q
    float         gain;         // of every output
    T_FILTER_RUN* run;          // null before the first design, owned
    int32_t       order;        // 0: no filter
    float         lastInput;
    float         lastOutput;
    int32_t       band;         // T_FILTER_BAND
    int32_t       design;       // T_FILTER_DESIGN
};

void   InitFilter(T_FILTER* filter, int32_t band, int32_t design, int32_t order, float f0, float f1, float value, float sampleRate);
void   DesignFilter(T_FILTER* filter);                          // what can't be designed leaves the last filter running
void   DesignFilterLimited(T_FILTER* filter, float limit);      // with the upper frequency at most the limit
double RunFilter(T_FILTER* filter, double input);
void   ResetFilter(T_FILTER* filter);                           // the next output still comes from the old samples
double GetFilterResponse(const T_FILTER* filter, double frequency, double* phase = nullptr);   // of the sample rate; no gain
void   ReleaseFilter(T_FILTER* filter);
