// A car's motor and its jet.
#pragma once

#include "dynamics/vehicle_engine.h"

struct T_JET : T_ENGINE
{
    int32_t boostTimer;         // substeps of full power left
    uint8_t jetThrottle;
};
