// The clock behind every period and time-out of the network, in milliseconds.
#pragma once

#include <cstdint>

#include "host/threads/system_time.h"

// The clock goes on while the machine sleeps, as everybody else's does: the others tell by it how old this one's messages are. Counted from
// one second before the first call, since 0 means "never".
inline uint32_t GetNetworkMilliseconds()
{
    static const uint32_t origin = GetMillisecondsSinceBoot() - 1000;
    return GetMillisecondsSinceBoot() - origin;
}

// Replaced only while no session, server or drone link runs.
inline uint32_t (*NetworkClock)() = GetNetworkMilliseconds;

// Right across the wrap of the clock, and negative for a time that was taken after "now".
constexpr int32_t TimeSince(uint32_t now, uint32_t then)
{
    return static_cast<int32_t>(now - then);
}
