// How much of one thing each address may have from the server. What it has taken comes back with time, one after the other.
#pragma once

#include <cstdint>

#include "server/core/sender_table.h"

class cAllowance
{
public:
    // The whole of it must come back within three weeks.
    cAllowance(uint32_t most, uint32_t milliseconds) : m_period(milliseconds), m_longest(most * milliseconds) {}

    bool Take(uint32_t address);        // false when nothing is left

private:
    const uint32_t         m_period, m_longest;     // until one is back, and until all are
    cSenderTable<uint32_t> m_whenAllAreBack;        // milliseconds since boot
};
