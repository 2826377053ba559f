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

// Counts the time since the last reading for the phase that just ended.
class cPhaseClock
{
public:
    cPhaseClock();
    void Start();
    void End(T_PHASE phase);
    void Publish(T_PHASE first, T_PHASE last) const;

private:
    uint64_t m_last;                // host counter
    uint64_t m_counts[PHASES] = {};
};
