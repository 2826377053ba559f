#include "server/master_browser/visitors.h"

#include <utility>

#include "server/core/clock.h"

// Later a router may have given the port to somebody else. A visitor who still speaks is pinged in time, and notices nothing.
constexpr uint32_t LONGEST_STAY = 10 * 60'000;      // milliseconds after an answer, as the next
constexpr uint32_t PING_TIME    = LONGEST_STAY / 2;

static uint32_t TimeSinceAnswer(const T_VISITOR& visitor)
{
    return ServerClock.milliseconds() - visitor.lastAnswer;
}

T_VISITOR* cVisitors::Find(const T_ENDPOINT& sender)
{
    T_VISITOR* visitor = m_visitors.Find(sender);
    return visitor && TimeSinceAnswer(*visitor) <= LONGEST_STAY ? visitor : nullptr;
}

bool cVisitors::ShouldPing(const T_ENDPOINT& sender)
{
    const T_VISITOR* visitor = Find(sender);
    return !visitor || TimeSinceAnswer(*visitor) > PING_TIME;
}

void cVisitors::Hold(const T_ENDPOINT& stranger, std::span<const uint8_t> request)
{
    m_waiting.Set(stranger, {request.begin(), request.end()});
}

std::vector<uint8_t> cVisitors::TakeAnswer(const T_ENDPOINT& sender)
{
    const uint32_t now = ServerClock.milliseconds();
    if (T_VISITOR* visitor = Find(sender))
    {
        visitor->lastAnswer = now;
        return {};
    }
    std::vector<uint8_t>* waiting = m_waiting.Find(sender);
    if (!waiting || waiting->empty())
        return {};
    m_visitors.Set(sender, {sender, now});
    return std::exchange(*waiting, {});
}
