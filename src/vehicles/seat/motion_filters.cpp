#include "vehicles/seat/motion_filters.h"

#include "dynamics/handler_line.h"
#include "dynamics/timing.h"
#include "exec/core/log.h"

constexpr char     MOTION_LINE[]   = "Motion";
constexpr uint32_t FIELDS_A_FILTER = 8;

// Of order 0 a filter only has a gain.
constexpr struct
{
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
        InitFilter(&filters[i], DEFAULTS[i].band, FILTER_BESSEL, DEFAULTS[i].order, DEFAULTS[i].f0, DEFAULTS[i].f1, 0, SUBSTEP_RATE);
    }
}

cMotionFilters::~cMotionFilters()
{
    for (T_FILTER& filter : filters)
        ReleaseFilter(&filter);
}

static void ReadFilter(T_FILTER* filter, T_FIELD_CURSOR* cursor)
{
    const int32_t band       = GetScriptNumber(cursor);
    const int32_t design     = GetScriptNumber(cursor);
    const int32_t order      = GetScriptNumber(cursor);
    const float   f0         = GetScriptFloat(cursor);
    const float   f1         = GetScriptFloat(cursor);
    const float   sampleRate = GetScriptFloat(cursor);
    const float   ripple     = GetScriptFloat(cursor);
    InitFilter(filter, band, design, order, f0, f1, ripple, sampleRate);
    filter->gain = GetScriptFloat(cursor);
}

static void ReadMotionLine(uint16_t, t_sList* fields)
{
    if (CountSListEntries(fields) < MOTION_FILTERS * FIELDS_A_FILTER)
    {
        myprintf(1, "Motion: The line is too short for its %u filters", uint32_t(MOTION_FILTERS));
        return;
    }
    T_FIELD_CURSOR  cursor = FirstField(fields);
    cMotionFilters* motion = PartOf<cMotionFilters>(cursor);
    for (T_FILTER& filter : motion->filters)
        ReadFilter(&filter, &cursor);
    for (float* value : {&motion->engineVibrationGain, &motion->accelerationBoost})
        if (cursor->succ)
            *value = GetScriptFloat(&cursor);
}

void cMotionFilters::InitHandlers(t_Script* script)
{
    ReadHandlerLine(script, MOTION_LINE, SCRIPT_ALL_FIELDS, ReadMotionLine, this);
}

void cMotionFilters::WriteHandlers(t_Script* script) const
{
    T_SCRIPT_COMMAND_SAVE* line = AddScriptCommandName(script, MOTION_LINE);
    for (const T_FILTER& filter : filters)
    {
        for (const int32_t number : {filter.band, filter.design, filter.order})
            WriteScriptLong(line, number);
        for (const float value : {filter.f0, filter.f1, filter.sampleRate, filter.value, filter.gain})
            WriteScriptFloat(line, value);
    }
    WriteScriptFloat(line, engineVibrationGain);
    WriteScriptFloat(line, accelerationBoost);
}

void cMotionFilters::ResetMotionFilters()
{
    for (T_FILTER& filter : filters)
        ResetFilter(&filter);
}
