// A session's life: its socket, its settings and its log.
#include "network/session/session.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "network/clock.h"

namespace
{
constexpr uint32_t EVENTS_KEPT = 256;
constexpr uint32_t PORTS_TRIED = 16;

constexpr uint32_t LINES_A_SECOND = 10;     // of the log, that what one sender says may cause
}

// The data belongs to the listener, so an override has to free it in its turn.
void CUDPSessionListener::OnCustomDataReceived(int32_t, uint32_t, const char*, const char*, uint8_t* data, uint32_t)
{
    FreeMem(data);
}

// Players behind one router differ in their last number, and so in their ports: many routers then keep those ports.
uint16_t CUDPSession::DefaultPort() const
{
    // A last number of 20 gives port 5575; a machine that has the public address itself gets 5555.
    return m_network.address == m_network.publicAddress ? SESSION_PORT : SESSION_PORT + (m_network.address & 0xFF);
}

bool CUDPSession::BindFirstFreePort()
{
    const uint32_t first = DefaultPort();
    for (uint32_t port = first; port < first + PORTS_TRIED; ++port)
    {
        if (m_socket.ListenUDPPort(uint16_t(port)))
            return true;
        Log("CUDPSession::Init() => FAILED (UDP) ListenUDPPort(%u) trying %u", port, port + 1);
    }
    Log("CUDPSession::Init() => FAILED (UDP) ListenUDPPort(%u)", SESSION_PORT);
    return false;
}

void CUDPSession::OnPortBound()
{
    // Asked from the socket, because after a bind to port 0 only the socket knows the number.
    m_port = m_socket.GetLocalPort();
    m_socket.UdpAllowBroadcast();
    m_events.Alloc(EVENTS_KEPT);
    Reset();
}

bool CUDPSession::Init(uint32_t localAddressHint)
{
    const std::scoped_lock guard(m_lock);
    m_localAddressHint = localAddressHint;
    GetLocalNetworkInfo(&m_network, localAddressHint);

    const bool bound = BindFirstFreePort();
    // Runs after a failure too: Reset then derives the state from whether the socket is open.
    OnPortBound();
    return bound;
}

uint16_t CUDPSession::ReopenPort(uint16_t port)
{
    const std::scoped_lock guard(m_lock);
    // Port 0 lets the system choose any free one.
    if (!m_socket.ListenUDPPort(port != 0 ? port : DefaultPort()))
        m_socket.ListenUDPPort(0);
    OnPortBound();
    return m_port;
}

void CUDPSession::FollowAdapter()
{
    T_LOCAL_NETWORK network;
    GetLocalNetworkInfo(&network, m_localAddressHint);
    // Replaces only the adapter's part; whatever else m_network holds is kept.
    static_cast<T_HOST_ADAPTER&>(m_network) = network;
}

void CUDPSession::FollowLocalAddress()
{
    const std::scoped_lock guard(m_lock);
    // Must be taken before FollowAdapter, which changes the address that DefaultPort works from.
    const uint16_t         formerPort = DefaultPort();
    FollowAdapter();
    // Only a session on its former default port moves, say from 5575 to 5585 when the last number
    // goes from 20 to 30. Reopening also resets the session.
    if (m_port == formerPort && formerPort != DefaultPort())
        ReopenPort(0);
}

void CUDPSession::Reset()
{
    // Init and ReopenPort already hold the lock when they get here, so it must allow being taken
    // again by the same task.
    const std::scoped_lock guard(m_lock);
    for (int32_t slot = 0; slot < SESSION_SLOTS; ++slot)
        EmptySlot(slot);
    m_game = {.state = m_socket.IsOpen() ? active_not_connected : e_inactive};
    m_events.Reset();
}

void CUDPSession::Close()
{
    const std::scoped_lock guard(m_lock);
    m_socket.Close();
    for (CUDPSessionClient& member : m_slots)
        member.Desactivate();
    m_game = {};
    // Frees the events; the next Init or ReopenPort allocates them again.
    m_events.Alloc(0);
    m_customData.Clear();
}

void CUDPSession::SetListener(CUDPSessionListener* listener, uintptr_t user)
{
    const std::scoped_lock guard(m_lock);
    m_listener = listener;
    if (listener)
        listener->user = user;
}

void CUDPSession::SetUserDigest(const char* text, uint32_t length)
{
    const std::scoped_lock guard(m_lock);
    Sha1(text, length, &m_userDigest);
}

void CUDPSession::SetPassword(const char* text)
{
    const std::scoped_lock guard(m_lock);
    Sha1(text, strlen(text), &m_passwordDigest);
}

bool CUDPSession::MayLog(cBudget* causersLines)
{
    // Each causer has a budget of his own, so a noisy one can't use up the lines of the others.
    return !causersLines || causersLines->Spend(1, LINES_A_SECOND, NetworkClock());
}

void CUDPSession::Log(const char* format, ...)
{
    // Checked before formatting, so a suppressed line costs little.
    if (!MayLog(m_speakersLines))
        return;
    // Longer lines are cut to 511 characters. The buffer is local because Tell releases the lock,
    // and another task may log meanwhile.
    char    line[512];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(line, sizeof(line), format, arguments);
    va_end(arguments);
    Tell(&CUDPSessionListener::SessionLog, line);
}
