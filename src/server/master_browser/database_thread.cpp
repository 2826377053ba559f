/*
 * Runs posted jobs one at a time on a single worker, which shares the queue and the flags with its
 * callers under one lock. The lock is released while a job runs, so posting doesn't wait for the
 * database.
 */
#include "server/master_browser/database_thread.h"

#include "server/core/logs.h"

constexpr uint32_t STOP_PATIENCE = 5000;    // milliseconds

cDatabaseThread::~cDatabaseThread()
{
    std::unique_lock guard(m_lock);
    m_stopping = true;
    m_changed.notify_one();
    guard.unlock();

    m_thread.Join(STOP_PATIENCE);
    guard.lock();
    m_jobs.clear();
}

bool cDatabaseThread::Post(size_t limit, std::function<void()> job)
{
    const std::scoped_lock guard(m_lock);
    if (m_jobs.size() + m_working >= limit)
        return false;
    m_jobs.push_back([job = std::move(job), address = cLogAccount::Current()]
    {
        // Restores for the job the log account that was current when it was posted.
        const cLogAccount account(address);
        job();
    });
    m_changed.notify_one();
    return true;
}

void cDatabaseThread::Work()
{
    for (std::unique_lock guard(m_lock);;)
    {
        m_changed.wait(guard, [this] { return m_stopping || !m_jobs.empty(); });
        // Stopping ends the loop only once the queue is empty.
        if (m_jobs.empty())
            return;
        const std::function<void()> job = std::move(m_jobs.front());
        m_jobs.pop_front();

        m_working = true;
        guard.unlock();
        job();
        guard.lock();
        m_working = false;
    }
}
