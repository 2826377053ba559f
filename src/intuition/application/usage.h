// What a step of the start took: the memory and time since the object was made, as the log shows them.
#pragma once

#include "exec/Platform/time.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"

struct T_UNIT_TEXT
{
    char text[64];
};

class cUsage
{
public:
    cUsage() : m_free(AvailableMem(MEM_MAIN)) { StartTimeUnit(&m_watch); }

    // The step may also have given memory back.
    T_UNIT_TEXT Memory() const
    {
        const uint64_t free = AvailableMem(MEM_MAIN);
        T_UNIT_TEXT    unit;
        MemUnitExact(m_free > free ? m_free - free : 0, unit.text);
        return unit;
    }

    T_UNIT_TEXT Time() const
    {
        T_TIMEUNIT  watch = m_watch;
        T_UNIT_TEXT unit;
        TimeUnit(StopTimeUnit(&watch), unit.text);
        return unit;
    }

private:
    uint64_t   m_free;
    T_TIMEUNIT m_watch{};
};
