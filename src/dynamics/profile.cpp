/*
 * Measures how long the phases take and publishes the sums for the tools. A clock is started once,
 * then End charges the time since the last reading to a phase, and Publish converts the sums.
 */
#include "dynamics/profile.h"

#include <atomic>

#include "exec/Platform/time.h"
#include "host/threads/clock.h"

static uint32_t s_times[PHASES];
static constexpr const char* NAMES[PHASES] = {"Prepare Collision", "Dyn Control", "Collision", "Dyn Contacts", "Dyn Forces", "Dyn Display"};

void AddPhaseTimes()
{
    for (uint32_t phase = 0; phase < PHASES; ++phase)
        AddUserTimeObject(&s_times[phase], NAMES[phase]);
}

cPhaseClock::cPhaseClock(bool isMeasured) : m_isMeasured(isMeasured)
{
    Start();
}

void cPhaseClock::Start()
{
    if (m_isMeasured)
        m_last = GetHostCounter();
}

void cPhaseClock::End(T_PHASE phase)
{
    if (!m_isMeasured)
        return;
    const uint64_t now = GetHostCounter();
    m_counts[phase] += now - m_last;
    // The next phase begins at this same reading, so no time falls between two phases.
    m_last = now;
}

void cPhaseClock::Publish(T_PHASE first, T_PHASE last) const
{
    constexpr uint64_t countsInMicrosecond = HOST_COUNTER_FREQUENCY / 1'000'000;
    if (!m_isMeasured)
        return;
    // Both ends are included and fractions of a microsecond are dropped. Without measuring, the
    // last published times stay on show.
    for (uint32_t phase = first; phase <= last; ++phase)
        std::atomic_ref(s_times[phase]).store(static_cast<uint32_t>(m_counts[phase] / countsInMicrosecond), std::memory_order_relaxed);
}
