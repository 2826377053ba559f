// The link to the server: one message at a time lies in shared memory until the server has taken it.
#pragma once

#include <array>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <mutex>
#include <thread>

#include "host/ipc/ipc.h"

constexpr size_t LINK_MESSAGE = 200;            // bytes: the largest message, and every queued one
constexpr size_t LINK_HEADER = 4;               // before the message; what the server announces there is the size it takes
constexpr size_t LINK_AREA = LINK_HEADER + LINK_MESSAGE;

// Names of what both sides open.
constexpr const char* LINK_CLIENT_LOCK = "skeldalinkClientMutex";
constexpr const char* LINK_SERVER_LOCK = "skeldalinkServerMutex";
constexpr const char* LINK_SEND_AREA = "skeldalinkClientTx";
constexpr const char* LINK_RECEIVE_AREA = "skeldalinkClientRx";
constexpr const char* LINK_WRITTEN = "skeldalinkDataWritClientTx";
constexpr const char* LINK_TAKEN = "skeldalinkDataReadClientTx";
constexpr const char* LINK_SERVER_AVAILABLE = "skeldalinkServerAvailable";
constexpr const char* LINK_CLIENT_AVAILABLE = "skeldalinkClientAvailable";

using T_LINK_MESSAGE = std::array<uint8_t, LINK_MESSAGE>;

enum class LinkResult { Sent, Disconnected, TimedOut, NoServer, TooLong, Failed };

class cMotionLink
{
public:
    ~cMotionLink() { Close(); }

    bool Connect();             // false when there is no server, another client, or a connection already
    void Close();               // what is still queued is not sent

    LinkResult Send(const uint8_t* message, size_t length, int milliseconds);
    LinkResult Queue(const T_LINK_MESSAGE& message);

private:
    bool OpenObjects();
    void CloseObjects();
    LinkResult HandOver(const uint8_t* message, size_t length, int milliseconds);
    void RunSender();

    cSharedLock     m_clientLock;
    cSharedMemory   m_sendArea;
    cSharedEvent    m_written, m_taken, m_clientAvailable;
    cWaitBreaker    m_disconnected;

    std::thread                 m_sender;
    std::mutex                  m_queueLock;
    std::condition_variable     m_queueChanged;
    std::deque<T_LINK_MESSAGE>  m_queue;
    bool                        m_closing = false;
    bool                        m_connected = false;        // known to the calling thread only
};
