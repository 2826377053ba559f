/*
 * Hands messages to a server process through shared memory, using named locks to tell who is there
 * and named events to take turns. Send hands over on the calling thread and waits for a limited
 * time, whereas Queue only stores a copy that the sender thread passes on later. Both ways end in
 * HandOver, which waits until the area is free, copies the message behind the header and signals
 * it. Close wakes the sender from either of its waits and joins it before the shared objects go.
 */
#include "motion_client/link.h"

#include <cstring>

namespace {

bool ServerTakesOurSize()
{
    cSharedMemory area;
    if (!area.Open(LINK_RECEIVE_AREA, LINK_AREA))
        return false;
    uint32_t largest;
    memcpy(&largest, area.Data(), sizeof(largest));
    return largest == LINK_MESSAGE;
}

}

// The server has made all of these and set their first states.
bool cMotionLink::OpenObjects()
{
    cSharedEvent serverAvailable;
    // Stops at the first step that fails and may leave earlier objects open, so Connect calls
    // CloseObjects after a failure too.
    return cSharedLock::IsTaken(LINK_SERVER_LOCK) && m_clientLock.Take(LINK_CLIENT_LOCK) && ServerTakesOurSize() &&
           m_sendArea.Open(LINK_SEND_AREA, LINK_AREA) && m_written.Open(LINK_WRITTEN) && m_taken.Open(LINK_TAKEN) &&
           serverAvailable.Open(LINK_SERVER_AVAILABLE) && serverAvailable.IsSet() && m_clientAvailable.Open(LINK_CLIENT_AVAILABLE);
}

void cMotionLink::CloseObjects()
{
    m_clientAvailable.Close();
    m_written.Close();
    m_taken.Close();
    m_sendArea.Close();
    m_clientLock.Release();
}

bool cMotionLink::Connect()
{
    if (m_connected)
        return false;
    if (!OpenObjects())
    {
        CloseObjects();
        return false;
    }
    m_clientAvailable.Set();
    // A former Close leaves both marks set; unless they are reset before the thread starts, it
    // would end at once.
    m_disconnected.Clear();
    m_closing = false;
    m_sender = std::thread([this] { RunSender(); });
    m_connected = true;
    return true;
}

// The last message may still lie in the send area: it and its events stay as they are.
void cMotionLink::Close()
{
    if (!m_connected)
        return;
    m_connected = false;
    {
        std::lock_guard lock(m_queueLock);
        m_closing = true;
        m_queue.clear();
    }
    m_queueChanged.notify_one();
    // Ends a HandOver that waits without limit in the sender; otherwise the join would hang.
    m_disconnected.Set();
    m_sender.join();
    m_clientAvailable.Clear();
    CloseObjects();
}

LinkResult cMotionLink::Send(const uint8_t* message, size_t length, int milliseconds)
{
    return m_connected ? HandOver(message, length, milliseconds) : LinkResult::Disconnected;
}

LinkResult cMotionLink::HandOver(const uint8_t* message, size_t length, int milliseconds)
{
    if (!cSharedLock::IsTaken(LINK_SERVER_LOCK))
        return LinkResult::NoServer;
    if (length > LINK_MESSAGE)
        return LinkResult::TooLong;
    switch (TakeEvent(m_taken, m_disconnected, milliseconds))
    {
    case IpcWait::Taken:    break;
    case IpcWait::Broken:   return LinkResult::Disconnected;
    case IpcWait::TimedOut: return LinkResult::TimedOut;
    default:                return LinkResult::Failed;
    }
    memcpy(m_sendArea.Data() + LINK_HEADER, message, length);
    m_written.Set();
    return LinkResult::Sent;
}

LinkResult cMotionLink::Queue(const T_LINK_MESSAGE& message)
{
    if (!m_connected)
        return LinkResult::Disconnected;
    if (!cSharedLock::IsTaken(LINK_SERVER_LOCK))
        return LinkResult::NoServer;
    {
        std::lock_guard lock(m_queueLock);
        m_queue.push_back(message);
    }
    m_queueChanged.notify_one();
    return LinkResult::Sent;
}

void cMotionLink::RunSender()
{
    std::unique_lock lock(m_queueLock);
    for (;;)
    {
        m_queueChanged.wait(lock, [this] { return m_closing || !m_queue.empty(); });
        if (m_closing)
            return;
        // Copied out, so that the lock is free during the hand-over and Queue never waits for the
        // server.
        const T_LINK_MESSAGE message = m_queue.front();
        m_queue.pop_front();
        lock.unlock();
        // The result goes nowhere: Queue has long answered Sent, which there means no more than
        // stored.
        HandOver(message.data(), message.size(), WAIT_FOR_EVER);
        lock.lock();
    }
}
