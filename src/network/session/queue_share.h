// The last entries that one sender has caused in the host's queue of events, which all members empty at their own pace.
#pragma once

#include <cstdint>

struct T_QUEUED
{
    uint32_t time;          // on the network's clock
    uint32_t hostEvent;     // whoever wants a later one has got it
};

template <uint32_t MOST>
class cQueueShare
{
public:
    void Note(const T_QUEUED& entry) { m_last[m_count++ % MOST] = entry; }

    // That must be through before there is room for one more; null while there is.
    const T_QUEUED* Oldest() const { return m_count < MOST ? nullptr : &m_last[m_count % MOST]; }

private:
    T_QUEUED m_last[MOST]{};
    uint32_t m_count = 0;
};
