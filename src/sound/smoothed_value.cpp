/*
 * Steps a value toward its target, one step a call, or sets it there at once without a ramp.
 */
#include "sound/smoothed_value.h"

#include <algorithm>

void InitSmoothedValue(T_SMOOTHED_VALUE* value)
{
    *value = {.current = 0.0f, .target = 1.0f, .step = 0.1f, .ramp = false};
}

float UpdateSmoothedValue(T_SMOOTHED_VALUE* value)
{
    // The min and max stop overshoot: 0.95 with a step of 0.1 ends on 1.
    if (!value->ramp)
        value->current = value->target;
    else if (value->current < value->target)
        value->current = std::min(value->current + value->step, value->target);
    else
        value->current = std::max(value->current - value->step, value->target);
    return value->current;
}
