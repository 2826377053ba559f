/*
 * Turns the settings in a T_FILTER into a running filter. DesignFilter writes them as a spec
 * string, has it designed, and builds a T_FILTER_RUN that replaces the old one once it is
 * complete, so a failed design leaves the previous run at work. RunFilter sends samples through
 * the run, or past it when the order is 0 or there is no run, and applies the gain in both cases.
 */
#include "vuzivov/filter/signal_filter.h"

#include <cstdio>
#include <iterator>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "vuzivov/filter/filter_design.h"

// Owns its three blocks, which FreeRun gives back. The design is kept after compiling because
// GetFilterResponse reads it.
struct T_FILTER_RUN
{
    fid_filter*     filter;
    fid_run_object* object;
    fid_step        step;
    fid_run_buffer* buffer;
    // Set by ResetFilter and cleared by StepFilterRun.
    uint32_t        resetPending;
};

// Indexed by the band setting, so the order must follow the band numbers.
static const char* const BAND_NAMES[] = {"Lp", "Bp", "Bs", "Hp", "Ap", "Pi"};

struct T_DESIGN_TEXT
{
    const char* name;
    bool hasOrder;
    bool hasValue;
    bool isAlwaysSingle;        // one frequency, whatever the band
};
// Indexed by the design setting. An empty name adds nothing, so that the band "Pi" gives
// "Pi/50.000000".
static const T_DESIGN_TEXT DESIGNS[] = {
    {"Be", true, false, false},
    {"Bu", true, false, false},
    {"Ch", true, true, false},
    {"Re", false, true, true},
    {"Bq", true, true, true},
    {"", false, false, false},
    {"Bl", false, false, false},
    {"Hm", false, false, false},
    {"Hn", false, false, false},
    {"Ba", false, false, false},
};

static void FilterError(const char* text)
{
    myprintf(0, "Filter error : %s", text);
}

// --- From the settings to a filter

static bool IsRange(const T_FILTER* filter)
{
    return filter->band == FILTER_BANDPASS || filter->band == FILTER_BANDSTOP;
}

// Such as "LpBu2/50.000000" or "BpCh2/-1.000000/10.000000-20.000000".
static void WriteSpecString(const T_FILTER* filter, char* spec, size_t size)
{
    // A setting outside its table leaves its part of the text empty instead of reading past the
    // end.
    const bool isBand = filter->band >= 0 && filter->band < static_cast<int32_t>(std::size(BAND_NAMES));
    const bool isDesign = filter->design >= 0 && filter->design < static_cast<int32_t>(std::size(DESIGNS));
    const T_DESIGN_TEXT design = isDesign ? DESIGNS[filter->design] : T_DESIGN_TEXT{""};

    // The largest float has 39 digits before the point and six behind it, so a signed value with
    // its slash takes 48 characters and a range 96.
    char order[16] = "", value[64] = "", frequency[128] = "";
    if (design.hasOrder)
        snprintf(order, sizeof order, "%d", filter->order);
    // The designer counts the ripple down from the top of the passband.
    if (design.hasValue)
        snprintf(value, sizeof value, "/%f", filter->design == FILTER_CHEBYSHEV ? -filter->value : filter->value);
    // Resonators and biquads take one frequency even for a bandpass, as in "BpRe/#V/#F".
    if (design.isAlwaysSingle || (isBand && !IsRange(filter)))
        snprintf(frequency, sizeof frequency, "/%f", filter->f0);
    else if (isBand)
        snprintf(frequency, sizeof frequency, "/%f-%f", filter->f0, filter->f1);
    snprintf(spec, size, "%s%s%s%s%s", isBand ? BAND_NAMES[filter->band] : "", design.name, order, value, frequency);
}

// The error's text, or null.
static char* ReadSpec(const T_FILTER* filter, const char* spec, fid_filter** designed)
{
    // The designer gets the address of this function's own pointer, so the caller's is not moved.
    return fid_read_spec(filter->sampleRate, &spec, designed);
}

static fid_filter* DesignFromSettings(const T_FILTER* filter)
{
    char        spec[256];
    fid_filter* designed = nullptr;
    WriteSpecString(filter, spec, sizeof spec);
    // The error text is a block that belongs to this function and has to be freed, also for the
    // second attempt, whose text is not logged.
    if (char* error = ReadSpec(filter, spec, &designed))
    {
        myprintf(0, "Filter parsing error : %s", error);
        FreeMem(error);

        // Half the rate lets everything through.
        snprintf(spec, sizeof spec, "LpBe1/%f", filter->sampleRate * 0.5f);
        if (char* second = ReadSpec(filter, spec, &designed))
            FreeMem(second);
    }
    return designed;
}

static void FreeRun(T_FILTER_RUN* run)
{
    // The buffer goes before the object it points to. Null blocks are skipped, so a half-built run
    // can be freed too.
    for (void* block : {static_cast<void*>(run->buffer), static_cast<void*>(run->object), static_cast<void*>(run->filter)})
        if (block)
            FreeMem(block);
    FreeMem(run);
}

// Takes over the design: on failure FreeRun releases it along with the rest.
static T_FILTER_RUN* MakeRun(fid_filter* designed)
{
    T_FILTER_RUN* run = AllocRecord<T_FILTER_RUN>();
    run->filter = designed;
    run->object = fid_run_new(designed, &run->step);
    if (run->object)
        run->buffer = fid_run_newbuf(run->object);
    // Reached without a buffer when compiling failed, so this relies on the fresh record holding
    // null there.
    if (run->buffer)
        return run;
    FreeRun(run);
    return nullptr;
}

// Leaves run as it finds it, and a successful design releases the old one, so run must be null or
// valid before the call.
void InitFilter(T_FILTER* filter, int32_t band, int32_t design, int32_t order, float f0, float f1, float value, float sampleRate)
{
    filter->band = band;
    filter->design = design;
    filter->order = order;
    filter->f0 = f0;
    filter->f1 = f1;
    filter->value = value;
    filter->sampleRate = sampleRate;
    // Set before designing, so that messages from this very design reach the log.
    fid_error_hook = FilterError;
    DesignFilter(filter);
}

void DesignFilter(T_FILTER* filter)
{
    if (filter->order == 0)
        return;
    if (filter->design == FILTER_CHEBYSHEV && filter->value < 0.0f)
        filter->value = 0.0f;
    if (filter->design == FILTER_COEFFICIENTS)
    {
        myprintf(0, "FIR parsing error");       // the settings hold no coefficients
        return;
    }

    fid_filter* designed = DesignFromSettings(filter);
    if (!designed)
        return;
    // The new run is finished before the old one is released.
    if (T_FILTER_RUN* run = MakeRun(designed))
    {
        ReleaseFilter(filter);
        filter->run = run;
    }
}

void DesignFilterLimited(T_FILTER* filter, float limit)
{
    // A range is limited at its upper edge. The setting is changed just for the design and then
    // put back: with 20000 stored and a limit of 11025 the filter is made for 11025, and a later
    // call with a higher limit can still use 20000.
    float&      frequency = IsRange(filter) ? filter->f1 : filter->f0;
    const float stored = frequency;
    if (frequency > limit)
        frequency = limit;
    DesignFilter(filter);
    frequency = stored;
}

void ReleaseFilter(T_FILTER* filter)
{
    if (filter->run)
        FreeRun(filter->run);
    // Makes a second release harmless.
    filter->run = nullptr;
}

// --- Running

static double StepFilterRun(T_FILTER_RUN* run, double input)
{
    // The sample that follows a reset still passes through the old history; the one after it
    // starts from zeros.
    const double output = run->step(run->buffer, input);
    if (run->resetPending)
    {
        fid_run_clear(run->buffer);
        run->resetPending = 0;
    }
    return output;
}

double RunFilter(T_FILTER* filter, double input)
{
    const double filtered = filter->order != 0 && filter->run ? StepFilterRun(filter->run, input) : input;
    const double output = filter->gain * filtered;
    filter->lastInput = static_cast<float>(input);
    filter->lastOutput = static_cast<float>(output);
    return output;
}

void ResetFilter(T_FILTER* filter)
{
    // Leaves the history alone and just asks StepFilterRun to clear it.
    if (filter->run)
        filter->run->resetPending = 1;
    filter->lastInput = 0.0f;
    filter->lastOutput = 0.0f;
}

double GetFilterResponse(const T_FILTER* filter, double frequency, double* phase)
{
    // A bypassed filter has the same response at all frequencies, its gain, with no phase shift.
    if (filter->order == 0 || !filter->run)
    {
        if (phase)
            *phase = 0.0;
        return filter->gain;
    }
    // Frequency is a fraction of the sample rate and phase a fraction of a turn; null means that
    // the phase is not wanted.
    return phase ? fid_response_pha(filter->run->filter, frequency, phase) : fid_response(filter->run->filter, frequency);
}
