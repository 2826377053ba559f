/*
 * Limits senders by a debt that shrinks with time, for each address and for all strangers
 * together.
 */
#include "network/session/sender_budget.h"

#include <algorithm>

#include "network/clock.h"

constexpr size_t MOST_STRANGERS = 64;

bool cBudget::Spend(uint32_t cost, uint32_t perSecond, uint32_t now)
{
    // Milliseconds times units a second are thousandths: 5 ms at 1000 a second earn 5000, which is
    // 5 units.
    const uint64_t earned = uint64_t{now - m_last} * perSecond;
    m_spent               = m_spent > earned ? m_spent - earned : 0;
    // Moves on even when the cost is refused, since the time has already been credited above.
    m_last                = now;
    if (m_spent + uint64_t{cost} * 1000 > uint64_t{perSecond} * 1000)
        return false;
    m_spent += uint64_t{cost} * 1000;
    return true;
}

cBudget& cStrangerBudgets::BudgetOf(uint32_t address, uint32_t now)
{
    const auto known = std::ranges::find(m_strangers, address, &T_STRANGER::address);
    if (known != m_strangers.end())
        return known->budget;
    if (m_strangers.size() < MOST_STRANGERS)
        return m_strangers.emplace_back(address).budget;

    const auto silence = [now](const T_STRANGER& stranger) { return TimeSince(now, stranger.budget.LastSpent()); };
    T_STRANGER& oldest = *std::ranges::max_element(m_strangers, {}, silence);
    oldest             = {address, {}};
    return oldest.budget;
}

bool cStrangerBudgets::Spend(uint32_t address, uint32_t cost, uint32_t now)
{
    // The address pays first, so one that is over its own limit takes nothing from the shared
    // budget.
    return BudgetOf(address, now).Spend(cost, ONE_ADDRESS, now) && m_all.Spend(cost, ALL_ADDRESSES, now);
}
