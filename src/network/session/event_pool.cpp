/*
 * A ring of numbered events: Add overwrites the oldest slot and Find looks an event up by its id.
 * Alloc must have given it slots before Add takes anything.
 */
#include "network/session/event_pool.h"

void CNetEventPool::Alloc(uint32_t count)
{
    m_events = count > 0 ? std::make_unique<CNetEvent[]>(count) : nullptr;
    m_count  = count;
    Reset();
}

void CNetEventPool::Reset()
{
    // Clearing the ids is enough to make old events unfindable.
    for (CNetEvent& event : std::span(m_events.get(), m_count))
        event.eventId = 0;
    m_nextSlot = 0;
    m_nextId   = FIRST_EVENT_ID;
}

bool CNetEventPool::Add(const CNetObject& event)
{
    const size_t size = event.Bytes().size();
    // An empty pool must refuse here, or the modulo below would divide by zero.
    if (m_count == 0 || !event.Good() || size < NET_ID_SIZE || size > NET_EVENT_MAX)
        return false;

    m_events[m_nextSlot].Assign(event.Bytes());
    m_events[m_nextSlot].eventId = m_nextId;
    m_nextSlot                   = (m_nextSlot + 1) % m_count;
    m_nextId                     = EventIdAfter(m_nextId);
    return true;
}

// An id of 0 is refused because it would match any unused slot.
const CNetEvent* CNetEventPool::Find(uint32_t id) const
{
    // Nearly every poll asks for the event that is yet to come.
    if (id == 0 || id == m_nextId)
        return nullptr;
    for (const CNetEvent& event : std::span(m_events.get(), m_count))
        if (event.eventId == id)
            return &event;
    return nullptr;
}
