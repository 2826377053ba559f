// The network's clock stands still for as long as this lives, and moves when the test says so.
#pragma once

#include <atomic>

#include "network/clock.h"

class cSteppedClock
{
public:
    explicit cSteppedClock(uint32_t start = 100'000) : m_before(NetworkClock)
    {
        s_now        = start;
        NetworkClock = Now;
    }
    ~cSteppedClock() { NetworkClock = m_before; }

    static uint32_t Now() { return s_now; }
    static void     Step(uint32_t milliseconds) { s_now += milliseconds; }

private:
    inline static std::atomic<uint32_t> s_now;
    uint32_t (*m_before)();
};
