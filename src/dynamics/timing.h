// The physics advances in steps of 1/60 s, each in four substeps. Every spring and limit of the vehicles is tuned to this.
#pragma once

#include <cstdint>

constexpr uint32_t SUBSTEPS = 4;                            // a step
constexpr float    STEPS_PER_SECOND = 60.0f;
constexpr float    STEP_TIME = 1.0f / STEPS_PER_SECOND;     // seconds
constexpr float    SUBSTEP_RATE = SUBSTEPS * STEPS_PER_SECOND;
constexpr float    SUBSTEP_TIME = 1.0f / SUBSTEP_RATE;      // seconds
