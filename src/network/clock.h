// The clock behind every period and time-out of the network, in milliseconds.
#pragma once

#include <cstdint>

#include "host/threads/clock.h"

// Replaced only while no session, server or drone link runs.
inline uint32_t (*NetworkClock)() = GetHostMilliseconds;

// Right across the wrap of the clock, and negative for a time that was taken after "now".
constexpr int32_t TimeSince(uint32_t now, uint32_t then)
{
    return static_cast<int32_t>(now - then);
}
