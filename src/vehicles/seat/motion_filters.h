// How a car's motion is smoothed and weighted on its way to a seat.
#pragma once

#include <cstdint>

#include "vuzivov/filter/signal_filter.h"

struct t_Script;

// Scripts hold eleven; those without a name serve no seat.
enum T_MOTION_FILTER : uint32_t
{
    MOTION_LATERAL        = 0,      // accelerations
    MOTION_LONGITUDINAL   = 1,
    MOTION_VERTICAL       = 2,
    MOTION_HEAVE          = 5,      // washes the height out
    MOTION_YAW            = 8,      // and the heading
    MOTION_SUSPENSION     = 9,      // of these two only the gain counts
    MOTION_ROAD_VIBRATION = 10,
    MOTION_FILTERS        = 11,
};

class cMotionFilters
{
public:
    cMotionFilters();
    ~cMotionFilters();
    cMotionFilters(const cMotionFilters&) = delete;
    cMotionFilters& operator=(const cMotionFilters&) = delete;

    // The line "Motion".
    void InitHandlers(t_Script* script);
    void WriteHandlers(t_Script* script);

    void ResetMotionFilters();

    T_FILTER filters[MOTION_FILTERS] = {};
    float    engineVibrationGain = 0;
    float    accelerationBoost   = 1.0f;    // on the push forward, not on braking
};
