/*
 * Measures time in ticks, whose length each timer sets by its resolution, and waits for a given
 * tick. InitTimers picks the default clock and has to come before CreateTimer, which copies it.
 * ResetTimer notes the host's counter and the cycle counter together, so that ReadTimer can begin
 * with the first and later change to the second without a jump. Both waits are loops around
 * ReadTimer.
 */
#include "exec/Platform/hr_timer.h"

#include <new>

#if defined(__x86_64__)
#include <cpuid.h>
#include <x86intrin.h>
#endif

#include "host/threads/clock.h"
#include "host/threads/threads.h"

enum T_TIMER_RESULT : int32_t
{
    TIMER_OK            = 0,
    TIMER_BAD_PARAMETER = 12,
    TIMER_NO_MEMORY     = 14,
};

enum T_TIMER_MODE : uint32_t
{
    TIMER_CYCLES  = 1,      // the processor's cycle counter, once its rate is known
    TIMER_COUNTER = 2,      // the host's counter
};

enum T_TIMER_PARAMETER : uint32_t
{
    TIMER_RESOLUTION      = 3,
    TIMER_MODE            = 4,
    TIMER_SLEEP_THRESHOLD = 5,
    TIMER_SPIN_THRESHOLD  = 6,
};

// The newest host known to the version table, on a 64-bit processor.
constexpr int32_t HOST_VERSION_NEWEST_64_BIT = 13;

static uint32_t s_defaultMode = TIMER_COUNTER;

int32_t GetHostVersion()
{
    return HOST_VERSION_NEWEST_64_BIT;
}

int32_t InitTimers()
{
    // Cycle counters of several processors need not agree, so they serve only where there is a
    // single one.
    s_defaultMode = GetHostProcessorCount() == 1 ? TIMER_CYCLES : TIMER_COUNTER;
    return TIMER_OK;
}

int32_t KillTimers()
{
    return TIMER_OK;
}

int32_t CreateTimer(T_HR_TIMER** timer)
{
    *timer = new (std::nothrow) T_HR_TIMER{
        .calibrationTime = 2000, .resolution = 1000, .mode = s_defaultMode, .sleepThreshold = 4, .spinThreshold = 1};
    return *timer ? ResetTimer(*timer) : TIMER_NO_MEMORY;
}

int32_t DestroyTimer(T_HR_TIMER* timer)
{
    delete timer;
    return TIMER_OK;
}

int32_t ResetTimer(T_HR_TIMER* timer)
{
    timer->zeroCycles = ReadCycleCounter();
    timer->zeroCount  = GetHostCounter();
    timer->cycleRate  = 0;
    return TIMER_OK;
}

// A new resolution also rescales the time already passed, as ReadTimer converts the whole span
// since the reset. It must not be 0, because WaitTimerUntil divides by it. Once the cycle rate is
// known, the mode is not looked at until ResetTimer.
int32_t SetTimerParam(T_HR_TIMER* timer, uint32_t number, uint32_t value)
{
    switch (number)
    {
    case TIMER_RESOLUTION:      timer->resolution = value; break;
    case TIMER_MODE:            timer->mode = value; break;
    case TIMER_SLEEP_THRESHOLD: timer->sleepThreshold = value; break;
    case TIMER_SPIN_THRESHOLD:  timer->spinThreshold = value; break;
    default:                    return TIMER_BAD_PARAMETER;
    }
    return TIMER_OK;
}

// value * factor / divisor; the product may need more than 64 bits.
static uint64_t Scale(uint64_t value, uint64_t factor, uint64_t divisor)
{
    // For example, a count of 10^17 times 1000 is 10^20, while 64 bits end near 1.8 * 10^19. The
    // result is rounded down.
    return static_cast<uint64_t>(static_cast<unsigned __int128>(value) * factor / divisor);
}

// Never below what any thread has read before.
static uint64_t ReadCount(T_HR_TIMER* timer)
{
    const uint64_t count = GetHostCounter();
    const uint64_t last  = timer->lastCount;
    if (count <= last)
        return last;
    timer->lastCount = count;
    return count;
}

uint64_t ReadTimer(T_HR_TIMER* timer)
{
    if (const uint64_t rate = timer->cycleRate)
        return Scale(ReadCycleCounter() - timer->zeroCycles, timer->resolution, rate);

    const uint64_t count = ReadCount(timer) - timer->zeroCount;
    // With 2000 milliseconds, count must reach twice the host's frequency. If 6,000,000,000 cycles
    // passed in that time, the rate is 3,000,000,000 a second. This reading still comes from the
    // host's counter, the next one from the cycles.
    if (timer->mode == TIMER_CYCLES && count >= timer->calibrationTime * (HOST_COUNTER_FREQUENCY / 1000))
        timer->cycleRate = Scale(ReadCycleCounter() - timer->zeroCycles, HOST_COUNTER_FREQUENCY, count);
    return Scale(count, timer->resolution, HOST_COUNTER_FREQUENCY);
}

void WaitTimerTicks(T_HR_TIMER* timer, uint64_t ticks)
{
    WaitTimerUntil(timer, ReadTimer(timer) + ticks);
}

void WaitTimerUntil(T_HR_TIMER* timer, uint64_t ticks)
{
    for (uint64_t now = ReadTimer(timer); now < ticks; now = ReadTimer(timer))
    {
        // At a resolution of 1,000,000 and the default thresholds, 10,000 ticks are 10
        // milliseconds: sleep 2 and look again. At 3,000 it yields; below 1,000 left is 0 and the
        // loop spins. Sleeping only half the threshold leaves room for a late wake-up.
        const uint64_t left = Scale(ticks - now, 1000, timer->resolution);     // milliseconds
        if (left >= timer->sleepThreshold)
            HostSleep(timer->sleepThreshold / 2);
        else if (left >= timer->spinThreshold)
            HostYield();
    }
}

// The identification request keeps earlier instructions from being counted late.
uint64_t ReadCycleCounter()
{
#if defined(__x86_64__)
    uint32_t a, b, c, d;
    __cpuid(0, a, b, c, d);
    return __rdtsc();
#else
    return GetHostCounter();
#endif
}
