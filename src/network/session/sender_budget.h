// How much a sender may say. A sender who exceeds his budget is ignored until it has grown again, and nobody else notices.
#pragma once

#include <cstdint>
#include <vector>

class cBudget
{
public:
    // A second's worth may be spent at once. False when "cost" is more than what is left.
    bool Spend(uint32_t cost, uint32_t perSecond, uint32_t now);

    uint32_t LastSpent() const { return m_last; }

private:
    uint64_t m_spent = 0;       // thousandths
    uint32_t m_last  = 0;       // on the network's clock
};

// Those who are no members share a budget for each address, since a port costs nothing.
class cStrangerBudgets
{
public:
    static constexpr uint32_t ONE_ADDRESS   = 1000;     // short messages a second: several players at home who knock in every frame
    static constexpr uint32_t ALL_ADDRESSES = 20000;    // since a sender's address may be forged

    bool Spend(uint32_t address, uint32_t cost, uint32_t now);

    // All members of a race hear of each who comes and goes: an address that does so again and again must pause.
    void NoteLeave(uint32_t address, uint32_t now);
    bool MayJoin(uint32_t address, uint32_t now);

private:
    struct T_STRANGER
    {
        uint32_t address;
        cBudget  messages;
        uint32_t leavesForgotten = 0;       // when
    };

    T_STRANGER& Find(uint32_t address, uint32_t now);

    std::vector<T_STRANGER> m_strangers;
    cBudget                 m_all;
};
