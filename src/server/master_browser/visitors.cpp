#include "server/master_browser/visitors.h"

#include <utility>

#include "server/core/clock.h"

// Later a router may have given the port to somebody else. A visitor who still speaks is pinged in time, and notices nothing.
constexpr uint32_t LONGEST_STAY = 10 * 60'000;      // milliseconds after an answer, as the next
constexpr uint32_t PING_TIME    = LONGEST_STAY / 2;

constexpr size_t MOST_VISITORS = 65'536, MOST_WAITING = 16'384;

static uint32_t TimeSinceAnswer(const T_VISITOR& visitor)
{
    return ServerClock.milliseconds() - visitor.lastAnswer;
}

// It takes a flood of forged senders to fill a list. All then begin anew, which costs everybody else a ping.
static void MakeRoom(auto* senders, size_t most)
{
    if (senders->size() >= most)
        senders->clear();
}

T_VISITOR* cVisitors::Find(const T_ENDPOINT& sender)
{
    const auto found = m_visitors.find(sender);
    return found != m_visitors.end() && TimeSinceAnswer(found->second) <= LONGEST_STAY ? &found->second : nullptr;
}

bool cVisitors::ShouldPing(const T_ENDPOINT& sender)
{
    const T_VISITOR* visitor = Find(sender);
    return !visitor || TimeSinceAnswer(*visitor) > PING_TIME;
}

void cVisitors::Hold(const T_ENDPOINT& stranger, std::span<const uint8_t> request)
{
    MakeRoom(&m_waiting, MOST_WAITING);
    m_waiting[stranger].assign(request.begin(), request.end());
}

std::vector<uint8_t> cVisitors::TakeAnswer(const T_ENDPOINT& sender)
{
    const uint32_t now = ServerClock.milliseconds();
    if (T_VISITOR* visitor = Find(sender))
    {
        visitor->lastAnswer = now;
        return {};
    }
    auto waiting = m_waiting.extract(sender);
    if (waiting.empty())
        return {};
    MakeRoom(&m_visitors, MOST_VISITORS);
    m_visitors[sender] = {sender, now};
    return std::move(waiting.mapped());
}
