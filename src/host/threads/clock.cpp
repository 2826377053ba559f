#include "host/threads/clock.h"

#include <ctime>

namespace
{
constexpr int64_t NANOSECONDS_A_TICK   = 1'000'000'000 / HOST_COUNTER_FREQUENCY;
constexpr int64_t TICKS_A_MILLISECOND  = HOST_COUNTER_FREQUENCY / 1000;

uint64_t MonotonicTicks()
{
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<uint64_t>(now.tv_sec) * HOST_COUNTER_FREQUENCY + static_cast<uint64_t>(now.tv_nsec / NANOSECONDS_A_TICK);
}
}

uint64_t GetHostCounter()
{
    // Counted from one second before the first call: 32-bit milliseconds then last for 49 days of play, however long
    // the machine has been up, and no time is 0, which callers use for "never".
    static const uint64_t origin = MonotonicTicks() - HOST_COUNTER_FREQUENCY;
    return MonotonicTicks() - origin;
}

uint32_t GetHostMilliseconds()
{
    return static_cast<uint32_t>(GetHostCounter() / TICKS_A_MILLISECOND);
}

void GetHostDate(T_HOST_DATE* date, bool local)
{
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm parts;
    if (local)
        localtime_r(&now.tv_sec, &parts);
    else
        gmtime_r(&now.tv_sec, &parts);
    *date = {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_wday, parts.tm_mday,
             parts.tm_hour,        parts.tm_min,     parts.tm_sec,  static_cast<int32_t>(now.tv_nsec / 1'000'000)};
}
