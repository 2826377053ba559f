#include "server/core/timer_thread.h"

#include <algorithm>

#include "server/core/clock.h"

constexpr uint32_t LONGEST_SLEEP = 200;     // milliseconds until a stop or a new period is seen
constexpr uint32_t STOP_PATIENCE = 2000;    // milliseconds

void TimerThread::StartTimer(uint32_t period, std::function<void()> callback)
{
    {
        const std::scoped_lock guard(m_lock);
        m_period   = period;
        m_callback = std::move(callback);
    }
    if (IsRunning())
        return;
    T_RUN& run = m_runs.emplace_back();
    if (!run.thread.emplace([this, &run] { Loop(run.running); }).HasStarted())
        m_runs.pop_back();
}

bool TimerThread::StopTimer()
{
    if (!IsRunning())
        return false;
    m_runs.back().running = false;
    if (m_runs.back().thread->Join(STOP_PATIENCE))
        m_runs.pop_back();
    return true;
}

void TimerThread::Finish()
{
    StopTimer();
    m_runs.clear();
}

void TimerThread::Loop(const std::atomic<bool>& running)
{
    for (std::optional<uint32_t> last; running;)
    {
        const uint32_t now = ServerClock.milliseconds(), period = m_period;
        if (last && now - *last <= period)
        {
            HostSleep(std::min(period - (now - *last) + 1, LONGEST_SLEEP));
            continue;
        }
        last = now;

        std::unique_lock            guard(m_lock);
        const std::function<void()> callback = m_callback;
        guard.unlock();
        callback();
    }
}
