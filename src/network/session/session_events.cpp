// Reliable events. The receiver polls for the next number until it comes; a trigger only makes it poll sooner.
// The host polls each client and each client the host, which passes forwards on through its own queue.
// The host's events go out before they are asked for: fetched one by one, many would take seconds over a slow line.
#include <algorithm>
#include <utility>

#include "network/clock.h"
#include "network/message/messages.h"
#include "network/session/session.h"
#include "network/session/session_times_internal.h"

// Few enough for a home connection to take them at once.
constexpr uint32_t EVENTS_UNDER_WAY = 16;

// --- Sending

bool CUDPSession::SendEvent(const CNetObject& event)
{
    const std::scoped_lock guard(m_lock);
    if (!IsConnected() || !m_events.Add(event))
        return false;

    CNetObjectMTU trigger(NET_EVENT_TRIGGER);
    trigger.WriteU32(m_game.ownSlot);
    if (!m_game.isHost)
    {
        SendToHost(trigger);
        return true;
    }
    for (const CUDPSessionClient& member : m_slots)
        if (member.active && member.lastFetch != 0)
            SendWaitingEvents(EndOf(member));
    SendToOthers(trigger);      // for those who lose one
    return true;
}

bool CUDPSession::QueueForward(int32_t from, int32_t to, const CNetObject& object)
{
    CNetObjectMTU event(NET_EVENT_FORWARD);
    event.WriteU32(from);
    event.WriteU32(to);
    event.WriteObject(object);
    return SendEvent(event);
}

bool CUDPSession::SendForward(const CNetObject& object, int32_t to)
{
    const std::scoped_lock guard(m_lock);
    if (!IsConnected() || !object.Good() || object.Bytes().size() < NET_ID_SIZE)
        return false;

    const bool staysHere = m_game.isHost && to == HOST_SLOT;
    if (!staysHere && !QueueForward(m_game.ownSlot, to, object))
        return false;
    if (m_game.isHost && (to == HOST_SLOT || to == TO_ALL))
    {
        CNetObject view;
        view.AttachBuffer(object.Bytes().data(), object.Bytes().size());
        Tell(&CUDPSessionListener::OnForwardedObject, HOST_SLOT, to, &view);
    }
    return true;
}

void CUDPSession::AnswerPoll(const T_SENDER& sender, uint32_t wantedId, uint32_t answerId)
{
    const CNetEvent* event = m_events.Find(wantedId);
    if (!event)
        return;
    CNetObjectMTU answer(answerId);
    answer.WriteU32(event->eventId);
    answer.WriteU32(m_events.NextId());
    answer.WriteObject(*event);
    SendData(sender, answer);
}

void CUDPSession::SendWaitingEvents(const T_SENDER& sender)
{
    CUDPSessionClient& member = m_slots[sender.slot];
    uint32_t&          next   = member.unsentHostEvent;
    for (; next != m_events.NextId() && next - member.wantedHostEvent < EVENTS_UNDER_WAY; next = EventIdAfter(next))
        AnswerPoll(sender, next, NET_ANSWER_NEXT_EVENT);
}

// A member takes events only in their order: with one that got lost it has lost all that were sent behind it. Nobody knows whether the
// one that it asks for is lost or still on its way, so all are sent again, but no more than once in a round trip.
void CUDPSession::OnHostEventPoll(const T_SENDER& sender, CNetObject* message)
{
    CUDPSessionClient& member = m_slots[sender.slot];
    member.wantedHostEvent    = message->ReadU32();
    member.lastFetch          = NetworkClock();

    const bool isSent = int32_t(member.unsentHostEvent - member.wantedHostEvent) > 0;
    if (isSent && TimeSince(member.lastFetch, member.lastRepeat) < member.lastPing)
        AnswerPoll(sender, member.wantedHostEvent, NET_ANSWER_NEXT_EVENT);
    else
    {
        member.unsentHostEvent = member.wantedHostEvent;
        if (isSent)
            member.lastRepeat = member.lastFetch;
    }
    SendWaitingEvents(sender);
}

void CUDPSession::OnClientEventPoll(const T_SENDER& sender, CNetObject* message)
{
    AnswerPoll(sender, message->ReadU32(), NET_ANSWER_NEXT_CLIENT_EVENT);
}

// --- Receiving

// Returns the event's id; 0 for a damaged answer.
static uint32_t ReadPollAnswer(CNetObject* message, CNetObject* event)
{
    const uint32_t id = message->ReadU32();
    message->ReadU32();     // the sender's next id
    return message->ViewObject(event) ? id : 0;
}

bool CUDPSession::IsFetched(uint32_t hostEvent) const
{
    return std::ranges::none_of(m_slots, [=](const CUDPSessionClient& member)
    {
        return member.active && member.index != HOST_SLOT && int32_t(member.wantedHostEvent - hostEvent) <= 0;
    });
}

// Events must not get lost, so a sender waits until the slowest member has taken his. But a member that fetches nothing can't hold up the
// others for long.
bool CUDPSession::HasRoomAfter(const T_QUEUED* oldest, int32_t shortestTime) const
{
    const int32_t age = oldest ? TimeSince(NetworkClock(), oldest->time) : 0;
    return !oldest || age > QUEUE_PATIENCE || (age >= shortestTime && IsFetched(oldest->hostEvent));
}

void CUDPSession::OnTrigger(const T_SENDER& sender, CNetObject*)
{
    (m_game.isHost ? m_slots[sender.slot].lastEventPoll : m_game.lastEventPoll) = 0;
}

void CUDPSession::OnClientEvent(const T_SENDER& sender, CNetObject* message)
{
    CNetObject     event;
    const uint32_t id = ReadPollAnswer(message, &event);

    CUDPSessionClient& member = m_slots[sender.slot];
    if (id != member.nextEventId || !std::exchange(member.isPolled, false))
        return;
    member.events.Note({NetworkClock(), m_events.NextId()});
    member.lastEventPoll = 0;
    member.nextEventId   = EventIdAfter(id);
    if (event.Id() == NET_EVENT_FORWARD)
        RelayForward(sender.slot, &event);
    else
        Tell(&CUDPSessionListener::OnClientEvent, sender.slot, &event);
}

// Queued before the listener hears of it, so that what the host answers comes after it for everybody.
void CUDPSession::RelayForward(int32_t from, CNetObject* event)
{
    CNetObject object;
    event->ReadU32();       // the slot that it claims to come from
    const int32_t to = int32_t(event->ReadU32());
    if (!event->ViewObject(&object))
        return;
    if (to != HOST_SLOT)
        QueueForward(from, to, object);
    if (to == HOST_SLOT || to == TO_ALL)
        Tell(&CUDPSessionListener::OnForwardedObject, from, to, &object);
}

void CUDPSession::OnHostEvent(const T_SENDER&, CNetObject* message)
{
    CNetObject     event;
    const uint32_t id = ReadPollAnswer(message, &event);
    if (id == 0)
        return;

    m_game.lastEventAnswer = NetworkClock();
    m_game.lastEventPoll   = 0;
    if (id != m_game.nextHostEvent)
        return;
    m_game.nextHostEvent = EventIdAfter(id);
    HandleHostEvent(&event);
}

void CUDPSession::HandleHostEvent(CNetObject* event)
{
    switch (event->Id())
    {
    case NET_EVENT_PLAYER_INFOS: return TakeMemberInfo(event);
    case NET_EVENT_LEAVE_PLAYER: return TakeLeave(event);
    case NET_EVENT_FORWARD:      return TakeForward(event);
    case NET_EVENT_KEEPALIVE:    return;
    default:                     return Tell(&CUDPSessionListener::OnHostEvent, event);
    }
}

// A newcomer takes all that is meant for it, the others only the slot that is new to them.
void CUDPSession::TakeMemberInfo(CNetObject* event)
{
    const T_SHA1         newcomer = event->ReadDigest();
    const uint32_t       slot     = event->ReadU32();
    T_MEMBER_DESCRIPTION description;
    if (!ReadRecord(event, &description) || slot >= SESSION_SLOTS)
        return;

    CUDPSessionClient& member       = m_slots[slot];
    const bool         isForThisOne = CompareSha1(&newcomer, &m_userDigest);
    if (member.active && !isForThisOne)
        return;
    description.index = int32_t(slot);
    if (!member.active)
    {
        ActivateSlot(description.index, description, false);
        member.cameLater = !isForThisOne;
    }
    else
    {
        // The host doesn't know which port his router has given him for this machine, nor by which of his adapters it reaches him.
        description.publicPort = member.publicPort;
        if (slot == HOST_SLOT && description.publicAddress == m_network.publicAddress)
        {
            description.privateAddress = m_game.loginTo.address;
            description.privatePort    = m_game.loginTo.port;
        }
        static_cast<T_MEMBER_DESCRIPTION&>(member) = description;
    }
    m_game.peerCheckStart = NetworkClock();
    Tell(&CUDPSessionListener::OnSessionClientAdded, description.index);
}

void CUDPSession::TakeLeave(CNetObject* event)
{
    const int32_t slot = int32_t(event->ReadU32());
    if (!event->Good() || !IsClientActive(slot))
        return;
    Log("[EVENT_LEAVE_PLAYER] from host for player %d (%s)", slot, m_slots[slot].name);
    if (slot == m_game.ownSlot)
        LoseSession();
    else
        RemoveClient(slot);
}

void CUDPSession::TakeForward(CNetObject* event)
{
    CNetObject     object;
    const uint32_t from = event->ReadU32();
    const int32_t  to   = int32_t(event->ReadU32());
    if (event->ViewObject(&object) && from < SESSION_SLOTS && (to == TO_ALL || to == m_game.ownSlot))
        Tell(&CUDPSessionListener::OnForwardedObject, int32_t(from), to, &object);
}
