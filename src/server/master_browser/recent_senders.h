// The senders heard of lately, with what is known of each. A flood of forged ones only drives out those who have been silent for as long
// as it takes to fill a list of MOST.
#pragma once

#include <cstddef>
#include <map>
#include <utility>

#include "server/core/server_role.h"

template <class T, size_t MOST>
class cRecentSenders
{
public:
    T* Find(const T_ENDPOINT& sender)       // null for a stranger. Good until the next Set
    {
        auto found = m_now.find(sender);
        if (found == m_now.end())
            found = m_now.insert(m_before.extract(sender)).position;
        return found != m_now.end() ? &found->second : nullptr;
    }

    void Set(const T_ENDPOINT& sender, T known)
    {
        if (m_now.size() >= MOST)
            m_before = std::exchange(m_now, {});
        m_now[sender] = std::move(known);
    }

private:
    std::map<T_ENDPOINT, T> m_now, m_before;
};
