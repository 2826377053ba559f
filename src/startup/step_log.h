// How long each step of the start and kill sequence takes, at log level 3. Measured with the millisecond clock, which
// is there before the engine's own clock starts and after it has stopped.
#pragma once

#include "exec/Platform/time.h"
#include "exec/core/log.h"

class cStepLog
{
public:
    explicit cStepLog(const char* kind) : m_kind(kind) { StartTimeUnitMs(&m_watch); }     // "-----------------Init"

    // The step just done; the next one begins.
    void Done(const char* step)
    {
        myprintf(3, "%s %s : %lu ms", m_kind, step, static_cast<unsigned long>(StopTimeUnitMs(&m_watch) / 1000));
        StartTimeUnitMs(&m_watch);
    }

private:
    const char* m_kind;
    T_TIMEUNIT  m_watch{};
};

constexpr char INIT_STEP[] = "-----------------Init";
constexpr char KILL_STEP[] = "------------Kill";
