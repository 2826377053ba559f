// A lock that its holder may take again, and may let go of entirely for the length of a call.
#pragma once

#include <cstdint>
#include <mutex>

class cSessionLock
{
public:
    void lock()
    {
        m_mutex.lock();
        ++m_depth;
    }

    void unlock()
    {
        --m_depth;
        m_mutex.unlock();
    }

    // For the holder only.
    void WhileReleased(auto call)
    {
        const uint32_t depth = m_depth;
        for (uint32_t i = 0; i < depth; ++i)
            unlock();
        call();
        for (uint32_t i = 0; i < depth; ++i)
            lock();
    }

private:
    std::recursive_mutex m_mutex;
    uint32_t             m_depth = 0;
};
