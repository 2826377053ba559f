/*
 * Turns a member's description into a message and back, fills and empties its slot, and keeps the
 * figures of its round trips. Writing and reading walk one shared field list, so the two can't
 * differ in order. Activate gives a slot fresh state, each AddPing then renews the figures derived
 * from the window, and Desactivate clears the state again.
 */
#include "network/session/session_client.h"

#include <algorithm>
#include <cmath>

#include "network/message/messages.h"
#include "network/session/record_fields_internal.h"

constexpr int32_t ASSUMED_PING = 30;    // milliseconds, until one is measured

void cPingWindow::Add(float sample)
{
    m_samples[m_next] = sample;
    // Grows to 30 and stays there: the 31st sample replaces the oldest in place 0, and max(30, 1)
    // keeps the count.
    m_count           = std::max(m_count, m_next + 1);
    m_next            = (m_next + 1) % CAPACITY;
}

float cPingWindow::Mean() const
{
    float sum = 0;
    for (uint32_t i = 0; i < m_count; ++i)
        sum += m_samples[i];
    return m_count > 0 ? sum / float(m_count) : 0;
}

float cPingWindow::Deviation() const
{
    const float mean    = Mean();
    float       squares = 0;
    for (uint32_t i = 0; i < m_count; ++i)
        squares += (m_samples[i] - mean) * (m_samples[i] - mean);
    return m_count > 0 ? std::sqrt(squares / float(m_count)) : 0;
}

float cPingWindow::Least() const
{
    return m_count > 0 ? *std::min_element(m_samples, m_samples + m_count) : 0;
}

// This order is the message format, not the order of the struct: moving a field breaks the
// exchange with games that keep the old one. The plate stays out, as a message may end before it.
static void WalkFields(auto& member, auto field)
{
    field(member.name);
    field(member.vehicle);
    field(member.skin);
    field(member.index);
    field(member.userDigest);
    field(member.publicAddress);
    field(member.publicPort);
    field(member.privateAddress);
    field(member.privatePort);
    field(member.userId);
    field(member.profileId);
    field(member.gameWord);
    field(member.rating);
    field(member.playerFlags);
    field(member.country);
}

bool T_MEMBER_DESCRIPTION::Serialize(CNetObject* object) const
{
    object->Begin(NET_OBJECT_SESSION_CLIENT);
    WalkFields(*this, T_FIELD_WRITER{object});
    if (plate[0])
        object->WriteString(plate);         // older games stop reading before it
    return object->Good();
}

bool T_MEMBER_DESCRIPTION::Unserialize(CNetObject* object)
{
    // Filled aside, so that a message that breaks off halfway can't leave a mixed record.
    T_MEMBER_DESCRIPTION read;
    if (object->IsType(NET_OBJECT_SESSION_CLIENT))
        WalkFields(read, T_FIELD_READER{object});
    if (object->HasMoreData())
        T_FIELD_READER{object}(read.plate);
    if (object->Good())
        *this = read;
    return object->Good();
}

bool CUDPSessionClient::Activate(const T_MEMBER_DESCRIPTION& description, uint32_t now)
{
    if (active)
        return false;
    *this = {description, {.active = true, .lastPing = ASSUMED_PING, .activationTime = now, .lastReceive = now, .lastRepeat = now}};
    return true;
}

void CUDPSessionClient::Desactivate()
{
    // Resets the state's half alone, which is why the description survives.
    static_cast<T_MEMBER_STATE&>(*this) = {};
    publicAddress                       = 0;
}

void CUDPSessionClient::AddPing(int32_t milliseconds)
{
    // The sample goes in first, as both figures are computed from the window: after 20 and 40 the
    // mean is 30 and the deviation 10.
    pings.Add(float(milliseconds));
    lastPing      = milliseconds;
    meanPing      = pings.Mean();
    pingDeviation = pings.Deviation();
}
