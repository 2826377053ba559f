/*
 * Designs digital filters from short texts, compares their response with known values, and runs
 * signals through them. cDesigned parses a text and keeps the filter or the error; the tests then
 * ask At() for the response or step a compiled filter sample by sample. The second half does the
 * same through T_FILTER, where InitFilter designs, RunFilter processes one sample and
 * GetFilterResponse tells the theory. Frequencies passed to the response functions are fractions
 * of the sampling rate.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "exec/memory/memory.h"
#include "vuzivov/filter/filter_design.h"
#include "vuzivov/filter/signal_filter.h"

// Outside the class because the error hook is a lambda without captures and can't reach an object.
static std::string s_hookText;

// Designs from a text, with everything that was said about it.
class cDesigned
{
public:
    cDesigned(double rate, const char* text)
    {
        // Removes what an earlier design reported, which would otherwise show up as this one's
        // error.
        s_hookText.clear();
        fid_error_hook = [](const char* error) { s_hookText = error; };
        cursor = text;
        // Errors come in two ways: as a returned text, which the caller has to free, or through
        // the hook. On return the cursor stands where reading stopped.
        if (char* error = fid_read_spec(rate, &cursor, &filter))
        {
            errorText = error;
            FreeMem(error);
        }
        else
            errorText = s_hookText;
    }
    ~cDesigned()
    {
        if (filter)
            FreeMem(filter);
    }

    // A response is never negative, so -1 can't be taken for the result of a design.
    double At(double fraction) const { return filter ? fid_response(filter, fraction) : -1.0; }

    fid_filter* filter = nullptr;
    const char* cursor;
    std::string errorText;
};

TEST(FilterDesign, ButterworthIsMadeOfTwoStages)
{
    const cDesigned designed(1000, "LpBu4/100");
    ASSERT_TRUE(designed.filter) << designed.errorText;
    std::string kinds;
    // The entries lie one after another and end with one of kind FID_END. F1 is a single factor;
    // each I3F3 is a stage of second order, and two of them make order 4.
    for (const fid_filter* entry = designed.filter; entry->kind != FID_END; entry = entry->Next())
        kinds += static_cast<char>(entry->kind) + std::to_string(entry->count);
    EXPECT_EQ(kinds, "F1I3F3I3F3");
}

// What each design promises about its response.
TEST(FilterDesign, Responses)
{
    // The amplitude at half power, about -3 dB, where most designs have their corner frequency.
    constexpr double half = std::numbers::sqrt2 / 2.0;
    // Values in dB become factors: -1 dB is 10^(-1/20) = 0.891, and 6 dB is 10^(6/20) = 1.9953.
    // HpBq2 runs two stages, so 0.7071 squared gives 0.5. At frequency 0 the coefficients simply
    // add up: "1 1" gives 2, and 0.1 / (1 - 0.9) gives 1. A "=" before the frequency makes the
    // corner exact, hence the tighter tolerance.
    const struct { const char* text; double frequency, response, tolerance; } cases[] = {
        {"LpBu4/100", 0, 1, 1e-9},      {"LpBu4/100", 100, half, 1e-6},   {"LpBu4/100", 300, 0, 1e-2},
        {"HpBu3/100", 500, 1, 1e-9},    {"HpBu3/100", 100, half, 1e-6},   {"HpBu3/100", 0, 0, 1e-9},
        {"BpBu2/50-80", 50, half, 1e-4}, {"BpBu2/50-80", 80, half, 1e-4}, {"BpBu2/50-80", 10, 0, 0.01},
        {"BpBu1/10-200", 10, half, 1e-3}, {"BpBu1/10-200", 200, half, 1e-3},       // so wide that the poles are real
        {"BpBu3/10-200", 10, half, 1e-3}, {"BpBu3/10-200", 200, half, 1e-3},
        {"BsBu2/50-80", 0, 1, 1e-9},    {"BsBu2/50-80", 80, half, 1e-4},  {"BsBu2/50-80", 63.4, 0, 0.02},
        {"BsBu1/10-200", 10, half, 1e-3}, {"BsBu1/10-200", 200, half, 1e-3},
        {"LpBe5/100", 100, half, 1e-3}, {"HpBe2/100", 100, half, 1e-3},   {"LpCh3/-1/100", 100, 0.891, 1e-3},
        {"LpBuBe4/0/100", 100, half, 1e-6}, {"LpBuZ2/10", 10, half, 0.01}, {"LpBe1/500", 100, 1, 1e-9},
        {"BsRe/5/100", 100, 0, 1e-9},
        {"LpBq/0.7071/100", 100, half, 1e-3}, {"HpBq2/0.7071/100", 100, 0.5, 1e-3}, {"BpBq/5/100", 100, 1, 1e-9},
        {"BsBq/5/100", 100, 0, 1e-9},   {"ApBq/5/100", 37, 1, 1e-9},      {"PkBq/2/6/100", 100, 1.9953, 1e-3},
        {"LsBq/1/6/100", 0, 1.9953, 1e-3}, {"HsBq/1/6/100", 500, 1.9953, 1e-3}, {"HsBq/1/6/100", 0, 1, 1e-3},
        {"LpBl/100", 100, half, 0.01},  {"LpHm/10", 10, half, 0.01},      {"LpHn/10", 10, half, 0.01},
        {"LpBa/10", 10, half, 0.01},    {"LpHn/=10", 10, half, 1e-6},     {"LpBe3/=100", 100, half, 1e-6},
        {"BpBe2/=50-80", 50, half, 1e-6}, {"BpBe2/=50-80", 80, half, 1e-6}, {"BsBe2/=50-80", 80, half, 1e-6},
        {"1 1 x LpBu4/100", 0, 2, 1e-9}, {"0.1 / 1 -0.9  # smooth", 0, 1, 1e-9},
    };
    for (const auto& c : cases)
    {
        const cDesigned designed(1000, c.text);
        ASSERT_TRUE(designed.filter) << c.text << ": " << designed.errorText;
        // The table is in Hz and the rate is 1000, so 100 Hz becomes 0.1.
        EXPECT_NEAR(designed.At(c.frequency / 1000), c.response, c.tolerance) << c.text << " at " << c.frequency;
    }
}

TEST(FilterDesign, ResonatorPeaksAtItsFrequency)
{
    const cDesigned designed(1000, "BpRe/20/100");
    // The peak is narrow enough that 2 Hz to either side is already lower.
    EXPECT_GT(designed.At(0.1), designed.At(0.098));
    EXPECT_GT(designed.At(0.1), designed.At(0.102));
    const cDesigned allpass(1000, "ApRe/5/100");
    // An allpass changes only the phase, so two frequencies far apart must have the same response.
    EXPECT_NEAR(allpass.At(0.03), allpass.At(0.2), 1e-9);
}

TEST(FilterDesign, WhatIsWrongIsSaid)
{
    // The texts must match to the letter. A frequency may not exceed half the rate, so 600 Hz
    // fails at 1000 Hz, and at a rate of 0 even 5 Hz does.
    const struct { double rate; const char* text; const char* error; } cases[] = {
        {1000, "LpBe11/100", "Maximum Bessel order is 10"},
        {1000, "LpBu65/100", "Maximum butterworth/chebyshev order is 64"},
        {1000, "BpBu33/10-20", "Maximum order for bandpass filters is 32"},
        {1000, "LpCh2/1/100", "Chebyshev ripple in dB should be -ve"},
        {1000, "LpBu4/600", "Frequency of 600Hz out of range with sampling rate of 1000Hz"},
        {0, "LpBu4/5", "Frequency of 5Hz out of range with sampling rate of 0Hz"},
        {1000, "LpBu4/nan", "Frequency of nanHz out of range with sampling rate of 1000Hz"},
        {1000, "LpHn/0", "Frequency of 0Hz out of range with sampling rate of 1000Hz"},
        {1000, "BpBu2/20-10", "Backwards frequency range in spec-string \"BpBu2/20-10\""},
        {1000, "LpBu0/10", "Bad order 0 in spec-string \"LpBu0/10\""},
        {1000, "LpBu2", "Frequency omitted from filter-spec, and no default provided"},
        {1000, "LpXx2/10", "Spec-string \"LpXx2/10\" matches no known format"},
        {1000, "BpBu2/50-50", "Filter has coefficients that can't be computed"},
        {1000, "/ 0 1", "Filter has coefficients that can't be computed"},
        {1000, "LpBu2/10 LpBu2/10", "Expecting a 'x' or '/' before this"},
        {1000, "1 2 / LpBu2/10", "Predefined filters cannot be used with '/'"},
        {1000, "x 1 2", "Filter syntax error; unexpected 'x'"},
        {1000, "1 / / 2", "Filter syntax error; unexpected '/'"},
        {1000, "1 2 x", "Filter syntax error; unexpected 'x'"},
    };
    for (const auto& c : cases)
    {
        const cDesigned designed(c.rate, c.text);
        EXPECT_EQ(designed.errorText, c.error) << c.text;
        EXPECT_EQ(designed.filter, nullptr) << c.text;
    }
    // The text is a temporary that lives to the end of this statement, long enough since only the
    // copied error is read.
    EXPECT_EQ(cDesigned(1000, std::string(200, 'a').c_str()).errorText, "Filter element unexpectedly long -- syntax error?");
}

TEST(FilterDesign, DescriptionEndsAtABracket)
{
    // With a rate of 1 the frequency in the text is already a fraction of the rate.
    const cDesigned designed(1, "LpHn/0.1); more");
    ASSERT_TRUE(designed.filter);
    EXPECT_STREQ(designed.cursor, "); more");
    EXPECT_EQ(designed.filter->count, 7);
    EXPECT_NEAR(designed.At(0), 1.0, 1e-12);
}

// Runs a sine through the compiled filter and compares its height with the promised response.
TEST(FilterDesign, RunningMatchesTheResponse)
{
    for (const char* text : {"LpBu5/100", "BpCh3/-1/60-90", "LpHn/100", "1 2 3 x LpBq2/2/70 x 0.5", "0.5 / 1 -0.5 0.25 -0.1", "2"})
    {
        const cDesigned designed(1000, text);
        ASSERT_TRUE(designed.filter) << text << designed.errorText;
        fid_step        step;
        fid_run_object* run = fid_run_new(designed.filter, &step);
        // The state of the signal is in the buffer, apart from the compiled filter, and both are
        // freed separately.
        fid_run_buffer* buffer = fid_run_newbuf(run);
        // 80 Hz at a rate of 1000, within the band from 60 to 90 of the second text.
        constexpr double frequency = 0.08;
        double largest = 0.0;
        for (int i = 0; i < 4000; ++i)
        {
            const double output = step(buffer, std::sin(2.0 * std::numbers::pi * frequency * i));
            // The first half is left out, as the filter is still settling. The sine repeats after
            // 25 samples, and one of them comes within 3.6 degrees of a peak, so at most 0.2
            // percent of the height is missed.
            if (i >= 2000)
                largest = std::max(largest, std::fabs(output));
        }
        EXPECT_NEAR(largest, designed.At(frequency), 0.01 * designed.At(frequency)) << text;
        FreeMem(buffer);
        FreeMem(run);
    }
}

// --- The engine's filter record

class SignalFilter : public testing::Test
{
protected:
    ~SignalFilter() { ReleaseFilter(&filter); }

    double Settle(int samples = 5000)
    {
        double output = 0.0;
        // A constant input is a signal of frequency 0, so the output settles at the response
        // there.
        for (int i = 0; i < samples; ++i)
            output = RunFilter(&filter, 1.0);
        return output;
    }

    // The gain is set here because InitFilter leaves it to the caller; a gain of zero would
    // silence the output.
    T_FILTER filter{.gain = 1.0f};
};

TEST_F(SignalFilter, EveryDesignWorksInEveryBandItHas)
{
    const struct { int32_t band, design; float value; double atRest; } cases[] = {
        {FILTER_LOWPASS, FILTER_BESSEL, 0, 1},       {FILTER_HIGHPASS, FILTER_BUTTERWORTH, 0, 0},
        {FILTER_BANDPASS, FILTER_BUTTERWORTH, 0, 0}, {FILTER_BANDSTOP, FILTER_CHEBYSHEV, 1, 1},
        {FILTER_BANDPASS, FILTER_RESONATOR, 3, 0},   {FILTER_LOWPASS, FILTER_BIQUAD, 0.7f, 1},
        {FILTER_LOWPASS, FILTER_BLACKMAN, 0, 1},     {FILTER_LOWPASS, FILTER_BARTLET, 0, 1},
    };
    for (const auto& c : cases)
    {
        // Needed because a failed design keeps the previous filter, which would then pass the
        // check for run. The first time there is nothing to release.
        ReleaseFilter(&filter);
        InitFilter(&filter, c.band, c.design, 2, 5, 20, c.value, 240);
        ASSERT_TRUE(filter.run) << c.design;
        // What lets low frequencies through has 1 at rest, highpass and bandpass have 0; theory
        // and running must agree.
        EXPECT_NEAR(GetFilterResponse(&filter, 0.0), c.atRest, 1e-6) << c.band << " " << c.design;
        EXPECT_NEAR(Settle(), c.atRest, 1e-6) << c.band << " " << c.design;
    }
}

TEST_F(SignalFilter, WithoutAnOrderPassesThroughTimesTheGain)
{
    filter.gain = 3.0f;
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BESSEL, 0, 5, 0, 0, 240);
    // Order 0 designs nothing, so only the gain acts: 2 * 3 = 6.
    EXPECT_EQ(RunFilter(&filter, 2.0), 6.0);
    EXPECT_EQ(GetFilterResponse(&filter, 0.3), 3.0);
    EXPECT_EQ(filter.lastOutput, 6.0f);
}

TEST_F(SignalFilter, ImpossibleFrequencyLetsEverythingThrough)
{
    // 500 Hz is above 120, half the rate of 240, and so can't be designed.
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BUTTERWORTH, 2, 500, 0, 0, 240);
    EXPECT_NEAR(GetFilterResponse(&filter, 0.3), 1.0, 1e-9);
    EXPECT_NEAR(RunFilter(&filter, 5.0), 5.0, 1e-9);
}

TEST_F(SignalFilter, WhatCannotBeDesignedLeavesTheLastFilter)
{
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BESSEL, 1, 5, 0, 0, 240);
    const T_FILTER_RUN* last = filter.run;
    // A negative ripple is stored as 0. Neither this nor the two attempts below, without a rate
    // and without coefficients, may replace the filter in use.
    InitFilter(&filter, FILTER_LOWPASS, FILTER_CHEBYSHEV, 2, 5, 0, -3, 240);
    EXPECT_EQ(filter.value, 0.0f);
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BESSEL, 1, 5, 0, 0, 0);
    InitFilter(&filter, FILTER_LOWPASS, FILTER_COEFFICIENTS, 1, 5, 0, 0, 240);
    EXPECT_EQ(filter.run, last);
}

TEST_F(SignalFilter, LimitGovernsTheDesignAlone)
{
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BUTTERWORTH, 1, 50, 0, 0, 240);
    DesignFilterLimited(&filter, 10);
    // The record keeps the 50 Hz it was given, while the corner of the filter in use lies at 10.
    EXPECT_EQ(filter.f0, 50.0f);
    EXPECT_NEAR(GetFilterResponse(&filter, 10.0 / 240), std::numbers::sqrt2 / 2, 1e-6);
}

TEST_F(SignalFilter, ResetShowsFromTheSampleAfterTheNext)
{
    InitFilter(&filter, FILTER_LOWPASS, FILTER_BUTTERWORTH, 2, 5, 0, 0, 240);
    const double first = RunFilter(&filter, 1.0);
    Settle();
    ResetFilter(&filter);
    // The sample after the reset still gets the settled answer near 1; the one after that matches
    // the very first output of a new filter.
    EXPECT_NEAR(RunFilter(&filter, 1.0), 1.0, 1e-6);
    EXPECT_EQ(RunFilter(&filter, 1.0), first);
}
