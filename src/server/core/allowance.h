// How much of one thing each address may have from the server. What it has taken comes back with time, one after the other.
// Any number of addresses share a fixed number of places, so a flood of forged senders makes nothing grow. A secret hash finds the place:
// nobody can aim at somebody else's, and two who share one by chance share its allowance.
#pragma once

#include <cstdint>
#include <vector>

class cAllowance
{
public:
    cAllowance(uint32_t most, uint32_t milliseconds);       // the whole of it must come back within three weeks

    bool Take(uint32_t address);        // false when nothing is left

private:
    const uint32_t        m_period, m_longest;      // until one is back, and until all are
    const uint64_t        m_factor, m_offset;       // of the hash
    std::vector<uint32_t> m_whenAllAreBack;         // milliseconds since boot
};
