// Messages between two ends that arrive once and in order, over datagrams that may not. Each is sent until the other end has
// confirmed it; one that comes too early is dropped and comes again.
#pragma once

#include <deque>
#include <optional>
#include <span>

#include "tools/frame/record.h"

class cReliableLink
{
public:
    explicit cReliableLink(uint32_t now) : m_heardAt(now), m_sentAt(now) {}

    void Queue(std::span<const uint8_t> message) { m_unconfirmed.emplace_back(message.begin(), message.end()); }

    std::vector<cRecordWriter>              TakeDatagrams(uint32_t now);                    // what is due
    std::optional<std::span<const uint8_t>> Receive(cByteReader datagram, uint32_t now);    // the next message, inside the datagram

    bool IsSilentFor(uint32_t milliseconds, uint32_t now) const { return now - m_heardAt > milliseconds; }
    bool IsClogged() const;

private:
    std::deque<std::vector<uint8_t>> m_unconfirmed;
    uint32_t                         m_confirmed = 0;       // messages of ours; the number of the first that isn't
    size_t                           m_underWay  = 0;       // of the unconfirmed ones
    uint32_t                         m_received  = 0;
    bool                             m_owesAnswer = false;
    uint32_t                         m_heardAt, m_sentAt;   // ms
    uint32_t                         m_waitingSince = 0;    // for the first message under way
};
