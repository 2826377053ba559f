// A thread that runs one function, in the current folder of its maker.
#pragma once

#include <cstdint>
#include <functional>

#include "host/threads/threads.h"

class cWorker
{
public:
    explicit cWorker(std::function<void()> body) : m_body(std::move(body)), m_thread(StartHostThread(Enter, this, 0, 0)) {}

    // Waits for the function's end, however long that takes.
    ~cWorker()
    {
        while (!Join(1000)) {}
        if (m_thread)
            ReleaseHostThread(m_thread);
    }

    cWorker(const cWorker&) = delete;
    cWorker& operator=(const cWorker&) = delete;

    bool HasStarted() const { return m_thread != nullptr; }
    bool Join(uint32_t milliseconds) { return !m_thread || JoinHostThread(m_thread, milliseconds); }    // false while it still runs

private:
    static uint32_t Enter(void* self)
    {
        static_cast<cWorker*>(self)->m_body();
        return 0;
    }

    std::function<void()> m_body;
    T_HOST_THREAD*        m_thread;
};
