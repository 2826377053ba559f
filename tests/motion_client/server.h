// The motion platform's server as the client sees it: makes the shared objects and keeps every message it takes.
#pragma once

#include <atomic>
#include <cstring>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "motion_client/link.h"

class cMotionServer
{
public:
    explicit cMotionServer(uint32_t largest = LINK_MESSAGE, bool available = true)
    {
        m_lock.Take(LINK_SERVER_LOCK);
        m_receive.Create(LINK_SEND_AREA, LINK_AREA);
        m_announce.Create(LINK_RECEIVE_AREA, LINK_AREA);
        memcpy(m_announce.Data(), &largest, sizeof(largest));
        for (auto [event, name, set] : {std::tuple(&m_written, LINK_WRITTEN, false), std::tuple(&m_taken, LINK_TAKEN, true),
                                        std::tuple(&m_available, LINK_SERVER_AVAILABLE, available),
                                        std::tuple(&m_client, LINK_CLIENT_AVAILABLE, false)})
        {
            event->Create(name);
            event->Clear();
            if (set)
                event->Set();
        }
        m_thread = std::thread([this] { Run(); });
    }
    ~cMotionServer()
    {
        m_ending = true;
        m_thread.join();
    }

    void Pause(bool pause)
    {
        std::lock_guard lock(m_guard);
        m_paused = pause;
    }
    bool SeesClient() const { return m_client.IsSet(); }

    // Waits until so many have come, at most 5 seconds.
    std::vector<T_LINK_MESSAGE> Take(size_t count)
    {
        for (int i = 0; i < 5000 && Count() < count; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        std::lock_guard lock(m_guard);
        return std::exchange(m_messages, {});
    }
    size_t Count()
    {
        std::lock_guard lock(m_guard);
        return m_messages.size();
    }

private:
    void Run()
    {
        while (!m_ending)
            if (!TakeMessage())
                std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    bool TakeMessage()
    {
        std::lock_guard lock(m_guard);
        if (m_paused || !m_written.Clear())
            return false;
        memcpy(m_messages.emplace_back().data(), m_receive.Data() + LINK_HEADER, LINK_MESSAGE);
        m_taken.Set();
        return true;
    }

    cSharedLock       m_lock;
    cSharedMemory     m_receive, m_announce;
    cSharedEvent      m_written, m_taken, m_available, m_client;
    std::atomic<bool> m_ending{false};
    std::thread       m_thread;
    std::mutex        m_guard;          // of the two below
    bool              m_paused = false;
    std::vector<T_LINK_MESSAGE> m_messages;
};
