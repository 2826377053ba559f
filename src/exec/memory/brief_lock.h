// A lock for work of a few dozen instructions: a thread that finds it taken looks again for a moment before it sleeps.
// Use it with std::lock_guard.
#pragma once

#include <atomic>
#include <cstdint>

class cBriefLock
{
public:
    bool try_lock()
    {
        uint32_t expected = OPEN;
        return m_state.compare_exchange_strong(expected, TAKEN, std::memory_order_acquire, std::memory_order_relaxed);
    }
    void lock()
    {
        if (!try_lock())
            Wait();
    }
    void unlock()
    {
        if (m_state.exchange(OPEN, std::memory_order_release) == WAITED_FOR)
            m_state.notify_one();
    }

private:
    enum : uint32_t
    {
        OPEN,
        TAKEN,
        WAITED_FOR,
    };
    void Wait();

    std::atomic<uint32_t> m_state = OPEN;
};
