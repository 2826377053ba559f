// The UDP server of every network mode: a socket, the thread that receives from it, and the list of sessions. It answers who it
// is and keeps the chat log; all other messages are its role's.
#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <shared_mutex>
#include <string_view>

#include "host/net/udp_socket.h"
#include "network/message/messages.h"
#include "network/message/net_object.h"
#include "server/core/allowance.h"
#include "server/core/server_role.h"
#include "server/core/session_list.h"
#include "server/core/worker.h"

class cMasterBrowser
{
public:
    ~cMasterBrowser() { Stop(); }

    // Port 0 takes any. The role must live until Stop. A failure is logged and leaves all as it was.
    bool Init(uint16_t port, cServerRole* role);
    void Stop();        // frees the port and empties the list; Init may follow

    // --- One datagram each, from any thread; ADDRESS_BROADCAST reaches the local network. The bytes sent, or below 0.
    int32_t Send(const T_ENDPOINT& to, const CNetObject& message) const;
    int32_t SendEmpty(const T_ENDPOINT& to, T_MESSAGE_ID id) const;
    int32_t SendU32(const T_ENDPOINT& to, T_MESSAGE_ID id, uint32_t value) const;
    int32_t SendU32Pair(const T_ENDPOINT& to, T_MESSAGE_ID id, uint32_t first, uint32_t second) const;
    int32_t SendString(const T_ENDPOINT& to, T_MESSAGE_ID id, std::string_view text) const;

    // One datagram, as the receive thread hands it in.
    void Thread_OnRecv(const T_ENDPOINT& sender, const void* data, size_t length);

    cSessionList sessions;

private:
    bool OpenPort(uint16_t port);
    void MBReceiveThread();
    void AnswerAlive(const T_ENDPOINT& sender) const;
    void AnswerMacAddress(const T_ENDPOINT& sender) const;

    mutable std::shared_mutex m_socketLock;         // held alone to open and close, shared to send
    cUdpSocket                m_socket;
    cServerRole*              m_role = nullptr;     // once it has started
    std::atomic<bool>         m_running = false;
    std::optional<cWorker>    m_thread;
    cAllowance                m_datagrams{20'000, 1};   // enough for 16 players behind one router who read a long list
    uint32_t                  m_latestVersion = 0;  // of the game: a.b.c.d, a byte each, a the highest
};
