// The program's periodic work, on a thread of its own. Started and stopped by the main thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <mutex>
#include <optional>

#include "server/core/worker.h"

class TimerThread
{
public:
    ~TimerThread() { Finish(); }

    // Calls at once, and then whenever so many milliseconds have passed. A timer that runs only takes the new period and callback.
    void StartTimer(uint32_t period, std::function<void()> callback);

    // False when it didn't run. A callback that takes more than two seconds is left to end by itself.
    bool StopTimer();

    void Finish();      // stops, and waits for such callbacks too

private:
    // Each thread has its own flag: one that was left behind never runs on beside its successor.
    struct T_RUN
    {
        std::atomic<bool>      running = true;
        std::optional<cWorker> thread;
    };

    bool IsRunning() const { return !m_runs.empty() && m_runs.back().running; }
    void Loop(const std::atomic<bool>& running);

    std::mutex            m_lock;       // of the callback
    std::function<void()> m_callback;
    std::atomic<uint32_t> m_period = 1000;
    std::list<T_RUN>      m_runs;       // the newest last
};
