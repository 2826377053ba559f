// Where the physics' time goes: shown by the tools under the phases' names, in microseconds.
#pragma once

#include <cstdint>

enum T_PHASE : uint32_t
{
    PHASE_PREPARE,          // once a step
    PHASE_CONTROL,          // these four: sums over the substeps of the last step
    PHASE_COLLISION,
    PHASE_CONTACTS,
    PHASE_FORCES,
    PHASE_DISPLAY,
    PHASES,
};

void AddPhaseTimes();

// Counts the time since the last reading for the phase that just ended. Reading the clock takes as long as a small phase, so
// only a few steps a second are measured.
class cPhaseClock
{
public:
    explicit cPhaseClock(bool isMeasured);
    void Start();
    void End(T_PHASE phase);
    void Publish(T_PHASE first, T_PHASE last) const;

private:
    const bool m_isMeasured;
    uint64_t m_last = 0;            // host counter
    uint64_t m_counts[PHASES] = {};
};
