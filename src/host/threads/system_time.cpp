/*
 * Reads the system's boot clock, which also runs during suspend, and its calendar clock.
 */
#include "host/threads/system_time.h"

#include <ctime>

uint32_t GetMillisecondsSinceBoot()
{
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<uint32_t>(now.tv_sec * 1000 + now.tv_nsec / 1'000'000);
}

int64_t GetSecondsSince1970()
{
    return time(nullptr);
}
