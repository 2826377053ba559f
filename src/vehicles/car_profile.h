// Where the cars' time goes: shown by the tools under the phases' names, in microseconds for all cars and one step.
#pragma once

#include <cstdint>

enum T_CAR_PHASE : uint32_t
{
    CAR_PHASE_AUTOPILOT,
    CAR_PHASE_DEVICE,
    CAR_PHASE_MOTOR,
    CAR_PHASE_GEARBOX,
    CAR_PHASE_FORCE,
    CAR_PHASES,
};

void AddCarPhaseTimes();
void PublishCarPhaseTimes();        // after a step

// Counts the time since its last reading for the phase that just ended. Reading the clock takes longer than some of the
// phases, so only a few steps a second are measured.
class cCarClock
{
public:
    cCarClock();

    void End(T_CAR_PHASE phase)
    {
        if (m_last != 0)
            Count(phase);
    }

private:
    void Count(T_CAR_PHASE phase);

    uint64_t m_last = 0;            // host counter; 0 in a step that isn't measured
};
