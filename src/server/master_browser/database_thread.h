// The one thread that waits for the database, so that nobody else does. Jobs run in the order in which they came.
#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <mutex>

#include "server/core/worker.h"

class cDatabaseThread
{
public:
    cDatabaseThread() : m_thread([this] { Work(); }) {}
    ~cDatabaseThread();     // jobs that wait get a few seconds more; then they are dropped

    bool HasStarted() const { return m_thread.HasStarted(); }

    // Refused when so many are waiting or running already: a caller that can ask again gives way to one that can't.
    bool Post(size_t limit, std::function<void()> job);

private:
    void Work();

    std::mutex                        m_lock;
    std::condition_variable           m_changed;
    std::deque<std::function<void()>> m_jobs;
    bool                              m_working  = false;
    bool                              m_stopping = false;
    cWorker                           m_thread;     // last, since it works with the others
};
