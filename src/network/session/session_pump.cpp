// The pump: everything that the session does because a datagram came or time has passed.
#include <algorithm>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

namespace
{
// Far more than a full receive buffer holds: only a flood reaches it, and must not stop the display.
constexpr uint32_t MOST_DATAGRAMS_A_PUMP = 4096;

bool TakePollTurn(uint32_t* lastPoll, uint32_t now)
{
    const bool due = *lastPoll == 0 || TimeSince(now, *lastPoll) >= EVENT_POLL_PERIOD;
    if (due)
        *lastPoll = now;
    return due;
}
}

void CUDPSession::Manage(uint32_t milliseconds)
{
    const uint32_t now = NetworkClock();
    ReceiveAll();

    const std::scoped_lock guard(m_lock);
    for (CUDPSessionClient& member : m_slots)
        if (member.active)
            member.timeInSession = int32_t(uint32_t(member.timeInSession) + milliseconds);
    ExcuseOwnAbsence(now);
    RefreshBrowser(now);
    WatchMembers(now);
    WatchHost(now);
    PingMembers(now);
    AdvanceTimedState(now);
    CountTraffic(now);
}

// The lock is taken for one datagram at a time, so that the control task never waits for long.
void CUDPSession::ReceiveAll()
{
    uint8_t    buffer[NET_MTU];
    CNetObject message;
    for (uint32_t count = 0; count < MOST_DATAGRAMS_A_PUMP; ++count)
    {
        const std::scoped_lock guard(m_lock);
        uint32_t               address = 0;
        uint16_t               port    = 0;
        const int32_t          length  = m_socket.UdpReceiveFrom(&address, &port, buffer, sizeof(buffer));
        if (length < 0)
            return;
        m_received.counted += uint32_t(length);
        message.AttachBuffer(buffer, size_t(length));
        if (message.Good())
            _OnCNetObjectReceived(address, port, &message);
    }
}

// The host only answers polls, so a client that was too busy to poll can't hold the silence against him.
void CUDPSession::ExcuseOwnAbsence(uint32_t now)
{
    if (m_game.lastPump != 0 && TimeSince(now, m_game.lastPump) > PUMP_GAP_ALERT)
        m_game.lastEventAnswer = m_game.peerCheckStart = now;
}

void CUDPSession::WatchMembers(uint32_t now)
{
    double   pingSum = 0;
    uint32_t members = 0;
    for (int32_t slot = HOST_SLOT + 1; slot < SESSION_SLOTS && m_game.isHost; ++slot)
    {
        CUDPSessionClient& member = m_slots[slot];
        if (!member.active)
            continue;
        if (TimeSince(now, member.lastReceive) > MEMBER_TIMEOUT)
        {
            Log("CUDPSession::Manage() -> Client(%d,%s) TIMED OUT ", slot, member.name);
            DropClient(slot);
            continue;
        }
        if (HasRoomAfter(member.events.Oldest(), EVENTS_TIME) && TakePollTurn(&member.lastEventPoll, now))
        {
            CNetObjectMTU poll(NET_REQUEST_NEXT_CLIENT_EVENT);
            poll.WriteU32(member.nextEventId);
            SendToClient(slot, poll);
            member.isPolled = true;
        }
        pingSum += member.meanPing;
        ++members;
    }
    if (m_game.isHost)
        m_description.averagePing = members > 0 ? uint32_t(pingSum / members) : 0;
}

void CUDPSession::WatchHost(uint32_t now)
{
    if (!IsConnectedClient())
        return;
    if (TakePollTurn(&m_game.lastEventPoll, now))
    {
        CNetObjectMTU poll(NET_REQUEST_NEXT_EVENT);
        poll.WriteU32(m_game.nextHostEvent);
        SendToHost(poll);
    }

    // A host that loads a level may be silent for long.
    if (m_description.raceState != 1)
        return;
    if (TimeSince(now, m_game.lastEventAnswer) >= HOST_TIMEOUT)
    {
        Log("Session Lost : UDPSESSION_GET_NEXT_EVENT_ANSWER_TIMEOUT");
        LoseSession();
    }
    else if (!m_game.peerCheckDone && TimeSince(now, m_game.peerCheckStart) >= PEER_CHECK_DELAY)
        CheckPeers();
}

// Car states go straight from member to member: who can't reach one of those who were there before him can't race with them.
void CUDPSession::CheckPeers()
{
    m_game.peerCheckDone = true;
    const auto isUnreached = [](const CUDPSessionClient& member) { return member.active && !member.peerToPeer && !member.cameLater; };
    const auto unreached   = std::ranges::find_if(m_slots, isUnreached);
    if (unreached == std::end(m_slots))
        return;
    Log("Session Lost : Client(%d,%s) is not p2pEnabled ", unreached->index, unreached->name);
    LoseSession();
}

void CUDPSession::PingMembers(uint32_t now)
{
    if (!IsConnected() || TimeSince(now, m_game.lastPingCycle) <= PING_PERIOD)
        return;
    m_game.lastPingCycle = now;

    const CNetObjectMTU keepAlive(NET_EVENT_KEEPALIVE);
    if (m_game.isHost)
        SendEvent(keepAlive);
    else
        SendToHost(keepAlive);

    for (const CUDPSessionClient& member : m_slots)
    {
        if (!member.active || member.index == m_game.ownSlot)
            continue;
        SendPeerPing(member);

        // A member that is behind with its events doesn't know this one yet and ignores its pings, but answers the open one.
        if (!member.peerToPeer)
            SendToClient(member.index, CNetObjectMTU(NET_REQUEST_PING));
    }
    RepeatCustomRequests();
}

// A failure is told after the reset, so that the listener may try again at once.
void CUDPSession::AdvanceTimedState(uint32_t now)
{
    const T_NET_STATE     state   = m_game.state;
    const int32_t         spent   = TimeSince(now, m_game.phaseStart);
    const bool            waiting = state == e_active_joining_nat_wait || state == e_active_joining_nat_forward_received;
    if (state == e_active_joining_nat_relay && spent < RELAY_TIME)
        KnockAtHost(now);
    else if (state == e_active_joining_nat_relay)
    {
        m_game.state      = e_active_joining_nat_wait;
        m_game.phaseStart = now;
    }
    else if (waiting && spent > JOIN_TIMEOUT)
    {
        Reset();
        Tell(&CUDPSessionListener::OnSessionJoinFailed);
    }
    else if (state == e_active_joining_nat_forward_received)
        RepeatLogin(now);
    else if (state == e_active_creating_game && spent > CREATE_TIMEOUT)
    {
        Reset();
        Tell(&CUDPSessionListener::OnHostGameFailed);
    }
    else if (state == e_active_creating_game && TimeSince(now, m_game.lastRequest) >= REQUEST_PERIOD)
        RequestGame(now);
    else if (state == e_enumeration_in_progress && spent > ENUMERATION_TIME)
    {
        m_game.state = e_enumeration_complete;
        Log("CUDPSession::Manage() STATE  e_enumeration_in_progress *-> e_enumeration_complete");
        Tell(&CUDPSessionListener::OnEnumerationComplete);
    }
}

void CUDPSession::T_TRAFFIC::Update(uint32_t now)
{
    const uint32_t passed = now - start;
    if (passed >= TRAFFIC_PERIOD)
        *this = {.perSecond = uint32_t(uint64_t{counted} * 1000 / passed), .start = now};
}

void CUDPSession::CountTraffic(uint32_t now)
{
    m_sent.Update(now);
    m_received.Update(now);

    const int32_t gap = m_game.lastPump != 0 ? TimeSince(now, m_game.lastPump) : 0;
    m_game.lastPump   = now;
    char text[32];
    if (gap > PUMP_GAP_ALERT)
        m_lock.WhileReleased([&] { myprintf(2, "-------- delta_t_manage time alert : %s", FormatRaceTime(text, sizeof(text), gap)); });
}
