// The last events of one sender, numbered, for the others to take in their order. That is all the reliability there is:
// whoever misses an event asks for it again, and whoever falls behind by the whole pool is lost.
#pragma once

#include <cstdint>
#include <memory>

#include "network/message/net_object.h"
#include "network/session/session_client.h"

constexpr size_t NET_EVENT_MAX   = NET_MTU - 16;        // bytes: the answer that carries an event takes the rest
constexpr size_t NET_FORWARD_MAX = NET_EVENT_MAX - 16;  // and the event that carries a forwarded object

// Neither 0 nor 0xFFFFFFFF is ever an id.
constexpr uint32_t EventIdAfter(uint32_t id)
{
    return id >= 0xFFFFFFFE ? FIRST_EVENT_ID : id + 1;
}

struct CNetEvent : CNetObjectFixed<NET_EVENT_MAX>
{
    uint32_t eventId = 0;       // 0: unused
};

class CNetEventPool
{
public:
    void Alloc(uint32_t count);         // 0 releases the events
    void Reset();

    bool             Add(const CNetObject& event);      // in place of the oldest; refuses one that is bad or too large
    const CNetEvent* Find(uint32_t id) const;
    uint32_t         NextId() const { return m_nextId; }

private:
    std::unique_ptr<CNetEvent[]> m_events;
    uint32_t                     m_count    = 0;
    uint32_t                     m_nextSlot = 0;
    uint32_t                     m_nextId   = FIRST_EVENT_ID;
};
