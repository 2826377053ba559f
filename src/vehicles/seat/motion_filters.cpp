/*
 * Holds the tuning of the filters that a car's motion passes through, and moves it to and from a
 * single script line. The constructor designs each filter from a table of defaults; a line that is
 * read later replaces these values and has the filters designed anew. Reading and writing run
 * through the same list of fields, so their order can't drift apart.
 */
#include "vehicles/seat/motion_filters.h"

#include "dynamics/timing.h"
#include "vehicles/script_line.h"

constexpr char MOTION_LINE[] = "Motion";

// Of order 0 a filter only has a gain.
constexpr struct
{
    // A row's place is its T_MOTION_FILTER value: index 5, the sixth row, is MOTION_HEAVE.
    T_FILTER_BAND band;
    int32_t       order;
    float         f0, f1;       // Hz
    float         gain;
} DEFAULTS[MOTION_FILTERS] = {
    {FILTER_LOWPASS, 1, 5, 0, 1},           // lateral
    {FILTER_LOWPASS, 1, 5, 0, 1},           // longitudinal
    {FILTER_LOWPASS, 1, 10, 0, 1},          // vertical
    {FILTER_LOWPASS, 0, 10, 0, 1},
    {FILTER_LOWPASS, 0, 10, 0, 1},
    {FILTER_HIGHPASS, 3, 1, 10, 0.2f},      // heave
    {FILTER_LOWPASS, 0, 10, 0, 1},
    {FILTER_LOWPASS, 0, 10, 0, 1},
    {FILTER_HIGHPASS, 1, 0.2f, 10, 1},      // yaw
    {FILTER_LOWPASS, 0, 10, 0, 1},          // suspension
    {FILTER_LOWPASS, 0, 10, 0, 1},          // road vibration
};

cMotionFilters::cMotionFilters()
{
    for (uint32_t i = 0; i < MOTION_FILTERS; ++i)
    {
        filters[i].gain = DEFAULTS[i].gain;
        // Cut-offs hold only at the rate designed for: run half as often, a 5 Hz low-pass would
        // cut at 2.5 Hz.
        InitFilter(&filters[i], DEFAULTS[i].band, FILTER_BESSEL, DEFAULTS[i].order, DEFAULTS[i].f0, DEFAULTS[i].f1, 0, SUBSTEP_RATE);
    }
}

cMotionFilters::~cMotionFilters()
{
    for (T_FILTER& filter : filters)
        ReleaseFilter(&filter);
}

static void NameFilterFields(cScriptLine& line, T_FILTER* filter)
{
    constexpr T_FIELD_RANGE ANY_FREQUENCY = {0, 1e5};
    line.Field(&filter->band, {FILTER_LOWPASS, FILTER_PROPORTIONAL_INTEGRAL});
    line.Field(&filter->design, {FILTER_BESSEL, FILTER_BARTLET});
    line.Field(&filter->order, {0, 20});
    line.Field(&filter->f0, ANY_FREQUENCY);
    line.Field(&filter->f1, ANY_FREQUENCY);
    line.Field(&filter->sampleRate, {1, 1e5});
    line.Field(&filter->value, ANY_FACTOR);
    line.Field(&filter->gain, ANY_FACTOR);
    // The design depends on the fields above, so it waits until they are all read. Writing leaves
    // the filter untouched.
    if (line.IsReading())
        DesignFilter(filter);
}

static void NameFields(cScriptLine& line, cMotionFilters* motion)
{
    // A filter takes eight fields, and the line may end after any of them as a whole: with 24
    // fields it sets filters 0 to 2, and the others keep their values.
    for (T_FILTER& filter : motion->filters)
        if (line.HasMore())
            NameFilterFields(line, &filter);
    for (float* value : {&motion->engineVibrationGain, &motion->accelerationBoost})
        if (line.HasMore())
            line.Field(value, ANY_FACTOR);
}

void cMotionFilters::InitHandlers(t_Script* script)
{
    ReadScriptLine(script, MOTION_LINE, [this](cScriptLine& line) { NameFields(line, this); });
}

void cMotionFilters::WriteHandlers(t_Script* script)
{
    WriteScriptLine(script, MOTION_LINE, [this](cScriptLine& line) { NameFields(line, this); });
}

void cMotionFilters::ResetMotionFilters()
{
    for (T_FILTER& filter : filters)
        ResetFilter(&filter);
}
