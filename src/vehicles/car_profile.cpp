/*
 * Adds up what the phases of a step cost, over all cars, and stores the sums in microseconds for
 * display. A clock reads the host counter when it is made and at the end of each phase, and adds
 * the difference to sums that all cars share. Publishing empties them.
 */
#include "vehicles/car_profile.h"

#include <atomic>
#include <utility>

#include "dynamics/world.h"
#include "exec/Platform/time.h"
#include "host/threads/clock.h"

constexpr uint32_t MEASURED_EVERY = 16;     // steps
static constexpr const char* NAMES[CAR_PHASES] = {"CarAutoPilot", "CarDevice", "CarMotor", "CarGearBox", "CarForce"};

static uint64_t s_counts[CAR_PHASES];       // of the step being measured
static bool     s_hasCounts;
static uint32_t s_times[CAR_PHASES];

void AddCarPhaseTimes()
{
    for (uint32_t phase = 0; phase < CAR_PHASES; ++phase)
        AddUserTimeObject(&s_times[phase], NAMES[phase]);
}

void PublishCarPhaseTimes()
{
    constexpr uint64_t countsInMicrosecond = HOST_COUNTER_FREQUENCY / 1'000'000;
    // Each car's Refresh calls this. The first call takes the sums, and the others leave the
    // published times alone instead of zeroing them.
    if (!std::exchange(s_hasCounts, false))
        return;
    for (uint32_t phase = 0; phase < CAR_PHASES; ++phase)
    {
        const uint64_t time = std::exchange(s_counts[phase], 0) / countsInMicrosecond;
        std::atomic_ref(s_times[phase]).store(static_cast<uint32_t>(time), std::memory_order_relaxed);
    }
}

cCarClock::cCarClock()
{
    if (DynamicsWorld->poseStores % MEASURED_EVERY == 0)
        m_last = GetHostCounter();
}

void cCarClock::Count(T_CAR_PHASE phase)
{
    const uint64_t now = GetHostCounter();
    s_counts[phase] += now - std::exchange(m_last, now);
    s_hasCounts = true;
}
