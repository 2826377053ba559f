#include "server/core/allowance.h"

#include <random>

#include "server/core/clock.h"

constexpr int PLACE_BITS = 16;

static uint64_t Random()
{
    std::random_device source;
    return uint64_t{source()} << 32 | source();
}

cAllowance::cAllowance(uint32_t most, uint32_t milliseconds)
    : m_period(milliseconds), m_longest(most * milliseconds), m_factor(Random() | 1), m_offset(Random()),
      m_whenAllAreBack(size_t{1} << PLACE_BITS)
{
}

bool cAllowance::Take(uint32_t address)
{
    const uint32_t now            = ServerClock.milliseconds();
    uint32_t&      whenAllAreBack = m_whenAllAreBack[(address * m_factor + m_offset) >> (64 - PLACE_BITS)];
    const uint32_t wait           = whenAllAreBack - now;
    const uint32_t taken          = wait <= m_longest ? wait : 0;       // a longer one is a time that has passed
    if (taken + m_period > m_longest)
        return false;
    whenAllAreBack = now + taken + m_period;
    return true;
}
