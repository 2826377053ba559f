// The clocks behind the server's periods and time-outs.
#pragma once

#include <cstdint>

#include "host/threads/clock.h"
#include "host/threads/system_time.h"

struct T_SERVER_CLOCK
{
    int64_t (*date)()          = GetSecondsSince1970;       // somebody may set it
    int64_t (*seconds)()       = [] { return int64_t(GetHostCounter() / HOST_COUNTER_FREQUENCY); };
    uint32_t (*milliseconds)() = GetMillisecondsSinceBoot;
};

inline T_SERVER_CLOCK ServerClock;      // replaced only while no server and no timer runs
