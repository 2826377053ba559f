#include "network/session/sender_budget.h"

#include <algorithm>

#include "network/clock.h"

namespace
{
constexpr size_t  MOST_STRANGERS = 64;
constexpr int32_t LEAVE_TIME     = 5000;        // milliseconds until a leave is forgotten, one after the other
constexpr int32_t FREE_LEAVES    = 4;           // friends at home, one of whom has trouble with his game
}

bool cBudget::Spend(uint32_t cost, uint32_t perSecond, uint32_t now)
{
    const uint64_t earned = uint64_t{now - m_last} * perSecond;
    m_spent               = m_spent > earned ? m_spent - earned : 0;
    m_last                = now;
    if (m_spent + uint64_t{cost} * 1000 > uint64_t{perSecond} * 1000)
        return false;
    m_spent += uint64_t{cost} * 1000;
    return true;
}

cStrangerBudgets::T_STRANGER& cStrangerBudgets::Find(uint32_t address, uint32_t now)
{
    const auto known = std::ranges::find(m_strangers, address, &T_STRANGER::address);
    if (known != m_strangers.end())
        return *known;

    const T_STRANGER unknown{address, {}, now};
    if (m_strangers.size() < MOST_STRANGERS)
    {
        m_strangers.push_back(unknown);
        return m_strangers.back();
    }
    const auto silence = [now](const T_STRANGER& stranger) { return TimeSince(now, stranger.messages.LastSpent()); };
    return *std::ranges::max_element(m_strangers, {}, silence) = unknown;
}

bool cStrangerBudgets::Spend(uint32_t address, uint32_t cost, uint32_t now)
{
    return Find(address, now).messages.Spend(cost, ONE_ADDRESS, now) && m_all.Spend(cost, ALL_ADDRESSES, now);
}

void cStrangerBudgets::NoteLeave(uint32_t address, uint32_t now)
{
    uint32_t& forgotten = Find(address, now).leavesForgotten;
    forgotten           = now + std::max(TimeSince(forgotten, now), 0) + LEAVE_TIME;
}

bool cStrangerBudgets::MayJoin(uint32_t address, uint32_t now)
{
    return TimeSince(Find(address, now).leavesForgotten, now) <= FREE_LEAVES * LEAVE_TIME;
}
