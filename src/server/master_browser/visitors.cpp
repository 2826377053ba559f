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

static uint64_t KeyOf(const T_ENDPOINT& sender)
{
    return uint64_t{sender.address} << 16 | sender.port;
}

T_VISITOR* cVisitors::Find(const T_ENDPOINT& sender)
{
    T_VISITOR& visitor = m_visitors[KeyOf(sender)];
    return visitor.end == sender && TimeSinceAnswer(visitor) <= LONGEST_STAY ? &visitor : nullptr;
}

bool cVisitors::ShouldPing(const T_ENDPOINT& sender)
{
    const T_VISITOR* visitor = Find(sender);
    return !visitor || TimeSinceAnswer(*visitor) > PING_TIME;
}

void cVisitors::Hold(const T_ENDPOINT& stranger, std::span<const uint8_t> request)
{
    m_waiting[KeyOf(stranger)] = {stranger, {request.begin(), request.end()}};
}

std::vector<uint8_t> cVisitors::TakeAnswer(const T_ENDPOINT& sender)
{
    T_VISITOR* visitor = Find(sender);
    if (visitor)
        visitor->lastAnswer = ServerClock.milliseconds();

    T_WAITING& waiting = m_waiting[KeyOf(sender)];
    if (visitor || waiting.sender != sender || waiting.request.empty())
        return {};
    m_visitors[KeyOf(sender)] = {sender, ServerClock.milliseconds()};
    return std::exchange(waiting.request, {});
}
