// Named sessions of a few players on the local network, for the tools: found by a search, joined, and then every message
// reaches all players, whole and in order. Each player talks to the host alone, who passes it on.
//
//     InitialiseConnection, then NewNetworkSession, or EnumNetworkSessions and JoinNetworkSession; Pump once a display pass
//
// It has no thread: everything happens inside Pump, also the calls of the hook.
#pragma once

#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "host/net/udp_socket.h"
#include "tools/net_session/reliable_link.h"

constexpr const char* NET_CONNECTION_NAME = "UDP/IP (local network)";       // the one kind there is
constexpr size_t      MAX_NET_MESSAGE     = 1024;       // bytes
constexpr size_t      MAX_NET_PLAYERS     = 32;

struct T_NET_ADDRESS
{
    uint32_t address = 0;
    uint16_t port    = 0;

    bool operator==(const T_NET_ADDRESS&) const = default;
};

struct T_FOUND_SESSION
{
    std::string   name;
    T_NET_ADDRESS host;
    uint32_t      id;           // the same by whichever address it answers
    uint32_t      seenAt;       // ms
};

struct T_NET_PLAYER
{
    std::string   name;
    T_NET_ADDRESS address;
    uint32_t      token;        // random, in each of his packets: somebody who only knows his address can't speak for him
};

enum T_NET_EVENT_KIND : uint32_t
{
    NET_PLAYER_JOINED = 2,      // also the own one and those who were there before
    NET_PLAYER_LEFT   = 3,
    NET_MESSAGE       = 4,      // also an own one, which comes back in its place among the others
    NET_SESSION_LOST  = 5,
};

struct T_NET_EVENT
{
    T_NET_EVENT_KIND         kind;
    uint32_t                 player;    // who came, went or sent
    std::span<const uint8_t> data;
};

enum class NetState { Idle, Joining, Joined, JoinFailed };

class cNetSession
{
public:
    ~cNetSession() { TerminateNetworkSession(); }

    bool InitialiseConnection();
    void SetNetMessageHook(std::function<void(const T_NET_EVENT&)> hook) { m_hook = std::move(hook); }
    void Pump(uint32_t now);            // ms of any steady clock
    void Pump();

    // --- Searching. A session that no longer answers drops out.
    void                                EnumNetworkSessions(bool search);       // a new search forgets the old results
    const std::vector<T_FOUND_SESSION>& FoundSessions() const { return m_found; }

    // --- Being in one. With migrate the oldest player takes over when the host leaves.
    bool     NewNetworkSession(const std::string& player, const std::string& session, bool migrate);
    void     JoinNetworkSession(const std::string& player, const T_FOUND_SESSION& session);     // State tells how it ends
    void     TerminateNetworkSession();
    bool     SendNetworkMessage(const void* data, size_t size);
    NetState State() const { return m_state; }

    const std::string&                      Name() const { return m_name; }
    const std::map<uint32_t, T_NET_PLAYER>& Players() const { return m_players; }      // by their ids, from 1, which rise
    uint32_t                                GetLocalNetID() const { return m_ownId; }
    uint32_t                                GetHostNetID() const { return m_hostId; }
    bool                                    IsHost() const { return m_state == NetState::Joined && m_ownId == m_hostId; }
    uint32_t                                HostAddress() const;

private:
    void Call();
    void Begin(const std::string& player, const std::string& session, NetState state);
    void Receive(const T_NET_ADDRESS& from, cByteReader packet);
    void TakeAnswer(const T_NET_ADDRESS& from, uint32_t id, cByteReader packet);
    void Admit(const T_NET_ADDRESS& from, uint32_t token, const std::string& name);
    void ReceiveOnLink(const T_NET_ADDRESS& from, uint32_t token, uint8_t type, cByteReader packet);
    void Obey(cByteReader order);
    void Announce(const cRecordWriter& order);      // the host: to all, itself included
    void PassOn(uint32_t sender, std::span<const uint8_t> data);
    void LosePeer(uint32_t peer);
    void FollowNextHost();
    void SendLinks();
    void SendTo(const T_NET_ADDRESS& to, uint8_t type, uint32_t token, std::span<const uint8_t> body = {}) const;
    void Tell(T_NET_EVENT_KIND kind, uint32_t player, std::span<const uint8_t> data = {});

    T_NET_ADDRESS AddressOf(uint32_t peer) const { return IsHost() ? m_players.at(peer).address : m_host; }
    uint32_t      TokenOf(uint32_t peer) const { return IsHost() ? m_players.at(peer).token : m_token; }

    struct T_WAITING_EVENT
    {
        T_NET_EVENT_KIND     kind;
        uint32_t             player;
        std::vector<uint8_t> data;
    };

    cUdpSocket                              m_socket;
    std::function<void(const T_NET_EVENT&)> m_hook;
    std::vector<T_WAITING_EVENT>            m_events;       // the hook hears them when all else is done, and may call anything
    uint32_t                                m_now = 0;

    bool                         m_searching   = false;
    bool                         m_callsAtOnce = false;
    uint32_t                     m_calledAt    = 0;     // ms
    std::vector<T_FOUND_SESSION> m_found;

    NetState                          m_state = NetState::Idle;
    std::string                       m_name, m_ownName;
    bool                              m_migrates = false;
    uint32_t                          m_sessionId = 0, m_token = 0, m_ownId = 0, m_hostId = 0, m_lastId = 0;
    T_NET_ADDRESS                     m_host;
    std::map<uint32_t, T_NET_PLAYER>  m_players;
    std::map<uint32_t, cReliableLink> m_links;      // the host's by player; a guest has one, at 0
};
