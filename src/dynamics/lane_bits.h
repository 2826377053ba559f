// Which of four comparisons hold, as bits: LaneBits(a < b) for two float4.
#pragma once

#include <cstdint>

#include "vuzivov/float4.h"

inline uint32_t LaneBits(decltype(float4{} < float4{}) lanes)
{
    uint64_t halves[2];
    memcpy(halves, &lanes, sizeof halves);
    if ((halves[0] | halves[1]) == 0)       // nearly always, where this is used
        return 0;
    return static_cast<uint32_t>((halves[0] & 1) | (halves[0] >> 32 & 1) << 1 | (halves[1] & 1) << 2 | (halves[1] >> 32 & 1) << 3);
}
