// The high-resolution timers under the engine's clock, and the host's version code.
#pragma once

#include <atomic>
#include <cstdint>

struct T_HR_TIMER
{
    std::atomic<uint64_t> lastCount;        // of the host's counter; readings never go backwards
    uint64_t              zeroCount;        // the host's counter and the processor's cycles at the last reset
    uint64_t              zeroCycles;
    std::atomic<uint64_t> cycleRate;        // cycles a second, 0 until measured (mode 1)
    uint32_t              calibrationTime;  // milliseconds over which the rate is measured
    uint32_t              resolution;       // ticks a second
    uint32_t              mode;             // 1 processor cycles, 2 the host's counter
    uint32_t              sleepThreshold;   // milliseconds left from which a wait sleeps
    uint32_t              spinThreshold;    // milliseconds left from which a wait yields
};

int32_t  GetHostVersion();

int32_t  InitTimers();
int32_t  KillTimers();
int32_t  CreateTimer(T_HR_TIMER** timer);   // 0, or 14 without memory
int32_t  DestroyTimer(T_HR_TIMER* timer);
int32_t  ResetTimer(T_HR_TIMER* timer);
int32_t  SetTimerParam(T_HR_TIMER* timer, uint32_t number, uint32_t value);     // 12 for an unknown number
uint64_t ReadTimer(T_HR_TIMER* timer);
void     WaitTimerTicks(T_HR_TIMER* timer, uint64_t ticks);
void     WaitTimerUntil(T_HR_TIMER* timer, uint64_t ticks);
uint64_t ReadCycleCounter();
