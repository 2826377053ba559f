// A packet is the mark, its type, a token and the type's own data. On a link a guest sends bare messages, the host orders.
#include "tools/net_session/net_session.h"

#include <algorithm>
#include <chrono>
#include <random>
#include <utility>

namespace
{
// Keeps a session in which one host puts all events in order and the guests follow. Pump reads the
// packets, repeats searches and joins, sends what the links owe and then hands the waiting events
// to the hook. A guest's message goes over its one link to the host, where PassOn makes an order
// of it; Announce queues an order for all links and has the host obey it too, so both sides change
// m_players through Obey. AddressOf and TokenOf depend on the role and on m_players, so a host's
// link needs its player's entry before anything is sent or matched on it.
constexpr uint32_t MARK = 0x534E5648;       // "HVNS"

// Several programs on one machine take the ports in turn, and a search asks at all of them.
constexpr uint16_t FIRST_PORT = 5570;
constexpr uint16_t PORTS      = 8;

constexpr uint32_t CALL_PERIOD  = 500;      // ms, as the next three
constexpr uint32_t FORGET_AFTER = 3000;
constexpr uint32_t JOIN_TIMEOUT = 5000;
constexpr uint32_t LINK_TIMEOUT = 30'000;   // a program that loads doesn't pump

constexpr size_t LONGEST_NAME   = 127;      // bytes
constexpr size_t MOST_FOUND     = 256;
constexpr size_t MOST_AT_A_TIME = 1000;     // packets in one pump

constexpr uint32_t TO_HOST = 0;             // a guest's link

enum T_PACKET : uint8_t { PACKET_SEARCH, PACKET_ANSWER, PACKET_JOIN, PACKET_LINK, PACKET_LEAVE };
enum T_ORDER : uint8_t { ORDER_WELCOME, ORDER_JOINED, ORDER_LEFT, ORDER_MESSAGE };

// Only a view: the record must outlive its use. A temporary one lasts until the end of the call it
// is an argument of.
std::span<const uint8_t> BytesOf(const cRecordWriter& record)
{
    return {record.Data(), record.Size()};
}

std::span<const uint8_t> RestOf(cByteReader& reader)
{
    const size_t size = reader.Left();
    return {reader.Take(size), size};
}

std::string ReadName(cByteReader& reader)
{
    return ReadCountedText(reader).substr(0, LONGEST_NAME);
}

cRecordWriter NameRecord(const std::string& name)
{
    cRecordWriter record;
    record.Text(name);
    return record;
}

cRecordWriter Order(T_ORDER type, uint32_t player)
{
    cRecordWriter order;
    order.Write(type);
    order.Write(player);
    return order;
}

// With all that a successor of the host needs to go on.
cRecordWriter JoinedOrder(uint32_t id, const T_NET_PLAYER& player, bool migrates)
{
    cRecordWriter order = Order(ORDER_JOINED, id);
    order.Text(player.name);
    order.Write(player.address.address);
    order.Write(player.address.port);
    order.Write(migrates ? player.token : 0);
    return order;
}
}

// --- The socket

bool cNetSession::InitialiseConnection()
{
    // Stops at the first port that opens, from 5570 to 5577. The result is also false when the
    // socket is open but broadcasts are refused.
    for (uint16_t port = FIRST_PORT; port < FIRST_PORT + PORTS && !m_socket.IsOpen(); ++port)
        m_socket.ListenUDPPort(port);
    return m_socket.IsOpen() && m_socket.UdpAllowBroadcast();
}

void cNetSession::SendTo(const T_NET_ADDRESS& to, uint8_t type, uint32_t token, std::span<const uint8_t> body) const
{
    cRecordWriter packet;
    packet.Write(MARK);
    packet.Write(type);
    packet.Write(token);
    packet.Write(body.data(), body.size());
    m_socket.UdpSendTo(to.address, to.port, packet.Data(), packet.Size());
}

void cNetSession::Pump()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    Pump(static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()));
}

void cNetSession::Pump(uint32_t now)
{
    m_now = now;
    // The extra 64 bytes hold the heads round a full message: 9 of the packet, 8 of the link and 5
    // of the order.
    uint8_t       buffer[MAX_NET_MESSAGE + 64];
    T_NET_ADDRESS from;
    // The limit lets the links and the hook have their turn even when packets arrive faster than
    // they are read.
    for (size_t count = 0; count < MOST_AT_A_TIME && m_socket.IsOpen(); ++count)
    {
        const int32_t size = m_socket.UdpReceiveFrom(&from.address, &from.port, buffer, sizeof(buffer));
        if (size < 0)
            break;
        Receive(from, {buffer, static_cast<size_t>(size)});
    }
    // The unsigned difference survives the wrap of the clock: from 0xFFFFFF00 to 0x100 it is 512,
    // and the call is due.
    if (m_callsAtOnce || now - m_calledAt >= CALL_PERIOD)
        Call();
    SendLinks();
    // The list is taken out before the loop, so what a hook causes, by sending or leaving, goes to
    // a new list and waits for the next Pump. The data belongs to the old list: a hook that wants
    // to keep it must copy it.
    for (const T_WAITING_EVENT& event : std::exchange(m_events, {}))
        if (m_hook)
            m_hook({event.kind, event.player, event.data});
}

// Searches and joins are repeated until they are over.
void cNetSession::Call()
{
    m_calledAt    = m_now;
    m_callsAtOnce = false;
    // Answers age only during a search; once it is stopped, the last results stay as they are.
    std::erase_if(m_found, [&](const T_FOUND_SESSION& session) { return m_searching && m_now - session.seenAt > FORGET_AFTER; });
    for (uint16_t port = FIRST_PORT; m_searching && port < FIRST_PORT + PORTS; ++port)
        for (const uint32_t address : {ADDRESS_BROADCAST, ADDRESS_LOOPBACK})
            SendTo({address, port}, PACKET_SEARCH, 0);
    if (m_state != NetState::Joining)
        return;
    // An existing link is left alone, so repeating the join doesn't postpone JOIN_TIMEOUT, which
    // counts from the first call or the last datagram heard.
    m_links.try_emplace(TO_HOST, m_now);
    SendTo(m_host, PACKET_JOIN, m_token, BytesOf(NameRecord(m_ownName)));
}

void cNetSession::Receive(const T_NET_ADDRESS& from, cByteReader packet)
{
    const uint32_t mark  = packet.Read<uint32_t>();
    const uint8_t  type  = packet.Read<uint8_t>();
    const uint32_t token = packet.Read<uint32_t>();
    if (!packet.Good() || mark != MARK)
        return;
    if (type == PACKET_SEARCH && IsHost())
        SendTo(from, PACKET_ANSWER, m_sessionId, BytesOf(NameRecord(m_name)));
    if (type == PACKET_ANSWER && m_searching)
        TakeAnswer(from, token, packet);
    if (type == PACKET_JOIN && IsHost())
        Admit(from, token, ReadName(packet));
    if (type == PACKET_LINK || type == PACKET_LEAVE)
        ReceiveOnLink(from, token, type, packet);
}

void cNetSession::Tell(T_NET_EVENT_KIND kind, uint32_t player, std::span<const uint8_t> data)
{
    // Copied, because the data may lie in Pump's buffer, which the next packet overwrites.
    m_events.push_back({kind, player, {data.begin(), data.end()}});
}

// --- Searching

void cNetSession::EnumNetworkSessions(bool search)
{
    m_searching = m_callsAtOnce = search;
    if (search)
        m_found.clear();
}

void cNetSession::TakeAnswer(const T_NET_ADDRESS& from, uint32_t id, cByteReader packet)
{
    // One host can answer by several addresses. The first to arrive is kept, and later answers
    // with the same id only renew the time.
    if (const auto known = std::ranges::find(m_found, id, &T_FOUND_SESSION::id); known != m_found.end())
        known->seenAt = m_now;
    else if (m_found.size() < MOST_FOUND)
        m_found.push_back({ReadName(packet), from, id, m_now});
}

// --- Coming and going

void cNetSession::Begin(const std::string& player, const std::string& session, NetState state)
{
    // Must come first: the farewell to the old peers still needs the old state, token and players.
    TerminateNetworkSession();
    std::random_device random;
    m_token     = random();
    // A guest draws an id as well, and answers searches with it if he becomes the host later.
    m_sessionId = random();
    m_ownName   = player.substr(0, LONGEST_NAME);
    m_name      = session.substr(0, LONGEST_NAME);
    m_state     = state;
}

bool cNetSession::NewNetworkSession(const std::string& player, const std::string& session, bool migrate)
{
    if (!m_socket.IsOpen())
        return false;
    Begin(player, session, NetState::Joined);
    m_migrates = migrate;
    m_ownId = m_hostId = 1;
    // State and ids are set before this, so IsHost already holds. Obeying the order enters the
    // host among the players and raises m_lastId to 1, so the first guest gets 2. Its address
    // stays empty, as guests reach it through m_host.
    Announce(JoinedOrder(m_ownId, {m_ownName, {}, 0}, migrate));
    return true;
}

void cNetSession::JoinNetworkSession(const std::string& player, const T_FOUND_SESSION& session)
{
    Begin(player, session.name, NetState::Joining);
    m_host        = session.host;
    m_callsAtOnce = true;
}

void cNetSession::Admit(const T_NET_ADDRESS& from, uint32_t token, const std::string& name)
{
    const auto isHe = [&](const auto& player) { return player.second.address == from && player.second.token == token; };
    // A join is repeated until the welcome arrives, so one from a player already admitted is
    // ignored; his link repeats the welcome by itself.
    if (m_players.size() >= MAX_NET_PLAYERS || std::ranges::any_of(m_players, isHe))
        return;
    const uint32_t id      = m_lastId + 1;
    // The link exists before the announcement, so the newcomer hears of himself last. When host 1
    // with guest 2 admits 3, the new link holds the welcome, then joined 1, joined 2 and joined 3.
    cReliableLink& link    = m_links.try_emplace(id, m_now).first->second;
    cRecordWriter  welcome = Order(ORDER_WELCOME, id);
    welcome.Write(m_ownId);
    welcome.Write(uint8_t{m_migrates});
    link.Queue(BytesOf(welcome));
    for (const auto& [other, player] : m_players)
        link.Queue(BytesOf(JoinedOrder(other, player, m_migrates)));
    Announce(JoinedOrder(id, {name, from, token}, m_migrates));
    // Without migration the order carries 0 for the token, and Obey has stored that. The host
    // needs the real one, or TokenOf wouldn't match this player's packets.
    m_players[id].token = token;
}

// Said once: a player who misses it finds out by the silence.
void cNetSession::TerminateNetworkSession()
{
    // Before the clearing, since a host looks up addresses and tokens in m_players.
    for (const auto& [peer, link] : m_links)
        SendTo(AddressOf(peer), PACKET_LEAVE, TokenOf(peer));
    m_links.clear();
    m_players.clear();
    m_state = NetState::Idle;
    m_ownId = m_hostId = m_lastId = 0;
}

void cNetSession::LosePeer(uint32_t peer)
{
    // Erased first, so that the order about his leaving isn't queued for the one who left.
    m_links.erase(peer);
    if (IsHost())
        return Announce(Order(ORDER_LEFT, peer));
    if (m_state == NetState::Joining)
        m_state = NetState::JoinFailed;
    else if (m_migrates && m_players.contains(m_ownId) && m_ownId != m_hostId)
        FollowNextHost();
    else
    {
        TerminateNetworkSession();
        Tell(NET_SESSION_LOST, 0);
    }
}

void cNetSession::FollowNextHost()
{
    m_players.erase(m_hostId);
    Tell(NET_PLAYER_LEFT, m_hostId);
    // The map is sorted by id, so the first one left is the oldest. Guests with the same list
    // choose alike without asking: when 1 leaves 2 and 3, player 2 becomes host with a link to 3,
    // and 3 opens its link 0 to 2. LosePeer has checked that the own entry exists, so the map
    // isn't empty here.
    m_hostId = m_players.begin()->first;
    m_host   = m_players.begin()->second.address;
    for (const auto& [id, player] : m_players)
        if (id != m_ownId)
            m_links.try_emplace(IsHost() ? id : TO_HOST, m_now);
}

uint32_t cNetSession::HostAddress() const
{
    return IsHost() ? AnsweringAddress(ADDRESS_LOOPBACK) : m_host.address;
}

// --- Messages

bool cNetSession::SendNetworkMessage(const void* data, size_t size)
{
    // True means queued, not delivered: the message leaves with a later SendLinks, and a guest
    // sees his own one only when the host sends it back.
    if (m_state != NetState::Joined || size > MAX_NET_MESSAGE)
        return false;
    const std::span message(static_cast<const uint8_t*>(data), size);
    if (IsHost())
        PassOn(m_ownId, message);
    else
        m_links.at(TO_HOST).Queue(message);
    return true;
}

void cNetSession::PassOn(uint32_t sender, std::span<const uint8_t> data)
{
    cRecordWriter order = Order(ORDER_MESSAGE, sender);
    // A guest's packet can hold somewhat more than MAX_NET_MESSAGE, so the length is cut here
    // again. The sender's id comes from the link, not from the packet.
    order.Write(data.data(), std::min(data.size(), MAX_NET_MESSAGE));
    Announce(order);
}

void cNetSession::Announce(const cRecordWriter& order)
{
    for (auto& [peer, link] : m_links)
        link.Queue(BytesOf(order));
    Obey({order.Data(), order.Size()});
}

void cNetSession::Obey(cByteReader order)
{
    const uint8_t  type = order.Read<uint8_t>();
    const uint32_t id   = order.Read<uint32_t>();
    if (type == ORDER_WELCOME && m_state == NetState::Joining)
    {
        m_hostId   = order.Read<uint32_t>();
        m_migrates = order.Read<uint8_t>() != 0;
        m_ownId    = id;
        // Equal ids would make a guest count as host, so such a welcome doesn't complete the join.
        if (m_ownId != m_hostId)
            m_state = NetState::Joined;
    }
    if (type == ORDER_JOINED && m_players.size() < MAX_NET_PLAYERS)
    {
        // Braces are evaluated from left to right, so the reads follow the order in which
        // JoinedOrder writes.
        T_NET_PLAYER player = {ReadName(order), {order.Read<uint32_t>(), order.Read<uint16_t>()}, order.Read<uint32_t>()};

        // A player at the host's machine is known there by an address that means something else here.
        if (!IsHost() && IsLoopbackAddress(player.address.address) && !IsLoopbackAddress(m_host.address))
            player.address.address = m_host.address;
        m_players[id] = player;
        m_lastId      = std::max(m_lastId, id);
        Tell(NET_PLAYER_JOINED, id);
    }
    if (type == ORDER_LEFT && m_players.erase(id) > 0)
        Tell(NET_PLAYER_LEFT, id);
    if (type == ORDER_MESSAGE)
        Tell(NET_MESSAGE, id, RestOf(order));
}

void cNetSession::ReceiveOnLink(const T_NET_ADDRESS& from, uint32_t token, uint8_t type, cByteReader packet)
{
    const auto link = std::ranges::find_if(m_links,
                                           [&](const auto& peer) { return AddressOf(peer.first) == from && TokenOf(peer.first) == token; });
    if (link == m_links.end())
        return;
    if (type == PACKET_LEAVE)
        return LosePeer(link->first);
    const auto message = link->second.Receive(packet, m_now);
    // What arrives at the host is a bare message to be passed on; at a guest it is an order.
    if (message && IsHost())
        PassOn(link->first, *message);
    else if (message)
        Obey({message->data(), message->size()});
}

void cNetSession::SendLinks()
{
    // Collected first, because LosePeer erases from m_links and may even fill it anew, which the
    // loop above wouldn't survive.
    std::vector<uint32_t> lost;
    for (auto& [peer, link] : m_links)
    {
        if (link.IsSilentFor(m_state == NetState::Joining ? JOIN_TIMEOUT : LINK_TIMEOUT, m_now) || link.IsClogged())
            lost.push_back(peer);
        for (const cRecordWriter& datagram : link.TakeDatagrams(m_now))
            SendTo(AddressOf(peer), PACKET_LINK, TokenOf(peer), BytesOf(datagram));
    }
    for (const uint32_t peer : lost)
    {
        SendTo(AddressOf(peer), PACKET_LEAVE, TokenOf(peer));       // he may only have stalled, with a join still to be read
        LosePeer(peer);
    }
}
