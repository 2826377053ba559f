// A value that moves to its target in equal steps, one a frame: volumes that fade.
#pragma once

struct T_SMOOTHED_VALUE
{
    float current;      // ends exactly on the target
    float target;
    float step;         // a frame
    bool  ramp;         // off: the value follows its target at once
};

void  InitSmoothedValue(T_SMOOTHED_VALUE* value);       // 0, bound for 1 in steps of 0.1, with the ramp off
float UpdateSmoothedValue(T_SMOOTHED_VALUE* value);     // the new current value
