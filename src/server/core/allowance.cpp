#include "server/core/allowance.h"

#include "server/core/clock.h"

bool cAllowance::Take(uint32_t address)
{
    const uint32_t now           = ServerClock.milliseconds();
    uint32_t&      whenAllAreBack = m_whenAllAreBack[address];
    const uint32_t wait          = whenAllAreBack - now;
    const uint32_t taken         = wait <= m_longest ? wait : 0;       // a longer one is a time that has passed
    if (taken + m_period > m_longest)
        return false;
    whenAllAreBack = now + taken + m_period;
    return true;
}
