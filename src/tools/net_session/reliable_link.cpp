// A datagram: how many messages its sender has received; then, unless it only says that, a message's number and the message.
#include "tools/net_session/reliable_link.h"

// Numbers the messages, keeps each until it is confirmed, and accepts only the one expected next.
// Receive drops confirmed messages from the queue and notes an owed answer, which TakeDatagrams
// sends along with the next messages or alone.
constexpr uint32_t REPEAT_AFTER = 200;      // ms, as the next
constexpr uint32_t SIGN_OF_LIFE = 1000;
constexpr size_t   WINDOW       = 32;       // messages under way
constexpr size_t   MOST_WAITING = 4096;

bool cReliableLink::IsClogged() const
{
    return m_unconfirmed.size() > MOST_WAITING;
}

std::vector<cRecordWriter> cReliableLink::TakeDatagrams(uint32_t now)
{
    // After 200 ms without progress the whole window is sent again from the first unconfirmed
    // message.
    if (m_underWay == 0 || now - m_waitingSince >= REPEAT_AFTER)
    {
        m_underWay     = 0;
        m_waitingSince = now;
    }
    std::vector<cRecordWriter> datagrams;
    for (; m_underWay < std::min(m_unconfirmed.size(), WINDOW); ++m_underWay)
    {
        cRecordWriter& datagram = datagrams.emplace_back();
        datagram.Write(m_received);
        datagram.Write(static_cast<uint32_t>(m_confirmed + m_underWay));
        datagram.Write(m_unconfirmed[m_underWay].data(), m_unconfirmed[m_underWay].size());
    }
    if (datagrams.empty() && (m_owesAnswer || now - m_sentAt >= SIGN_OF_LIFE))
        datagrams.emplace_back().Write(m_received);
    if (!datagrams.empty())
        m_sentAt = now;
    m_owesAnswer = false;
    return datagrams;
}

std::optional<std::span<const uint8_t>> cReliableLink::Receive(cByteReader datagram, uint32_t now)
{
    // With 5 confirmed and 4 waiting, an 8 removes three; a late 4 wraps to a huge number and is
    // ignored.
    const uint32_t newlyConfirmed = datagram.Read<uint32_t>() - m_confirmed;
    if (!datagram.Good())
        return {};
    m_heardAt = now;
    if (newlyConfirmed > 0 && newlyConfirmed <= m_unconfirmed.size())
    {
        m_unconfirmed.erase(m_unconfirmed.begin(), m_unconfirmed.begin() + newlyConfirmed);
        m_confirmed += newlyConfirmed;
        m_underWay -= std::min<size_t>(m_underWay, newlyConfirmed);
        m_waitingSince = now;
    }

    const uint32_t number = datagram.Read<uint32_t>();
    // Repeated messages are answered too, as the earlier confirmation may have been lost.
    m_owesAnswer |= datagram.Good();
    if (!datagram.Good() || number != m_received)
        return {};
    ++m_received;
    const size_t size = datagram.Left();
    return std::span(datagram.Take(size), size);
}
