/*
 * Supplies microsecond time from a high-resolution timer, or from the host's millisecond clock
 * while s_timer is null. Stopwatches store a start and compute the elapsed time from it at each
 * stop. Live values are kept in two lists of _ExecBase, where an entry is looked up by name before
 * a new one is made. Race times are split into minutes, seconds and milliseconds once, and each
 * text format picks from those parts.
 */
#include "exec/Platform/time.h"

#include <cstdio>
#include <cstdlib>

#include "exec/Platform/hr_timer.h"
#include "exec/exec_base.h"
#include "host/threads/clock.h"
#include "host/threads/threads.h"

constexpr uint32_t TICKS_A_SECOND      = 10'000;
constexpr uint32_t MICROSECONDS_A_TICK = 100;
constexpr uint32_t TICKS_A_MILLISECOND = 10;

static T_HR_TIMER* s_timer;     // null while the engine's base is down

// --- The engine's clock

void InitHighResTimer()
{
    InitTimers();
    // On failure the timer is left without its settings; as long as s_timer is null, GetTimeMicro
    // and WaitMilli use the millisecond clock instead.
    if (CreateTimer(&s_timer) != 0)
        return;
    SetTimerParam(s_timer, 4, 2);
    SetTimerParam(s_timer, 3, TICKS_A_SECOND);

    // Counted from the millisecond clock's origin: a stopwatch may start on one clock and stop on the other.
    s_timer->zeroCount = 0;
}

void KillHighResTimer()
{
    DestroyTimer(s_timer);
    // From here on GetTimeMicro takes the coarse clock, so a stopwatch can still be stopped during
    // shutdown.
    s_timer = nullptr;
    KillTimers();
}

static uint32_t GetCoarseTimeMicro()
{
    return GetHostMilliseconds() * 1000;
}

uint32_t GetTimeMicro()
{
    // One tick is 100 microseconds, so 25 ticks read as 2500. The cut to 32 bits makes the result
    // wrap after about 71 minutes.
    return s_timer ? static_cast<uint32_t>(ReadTimer(s_timer) * MICROSECONDS_A_TICK) : GetCoarseTimeMicro();
}

void WaitMilli(uint32_t milliseconds)
{
    if (s_timer)
        WaitTimerTicks(s_timer, uint64_t{milliseconds} * TICKS_A_MILLISECOND);
    else
        HostSleep(milliseconds);
}

void Pause(uint32_t milliseconds)
{
    HostSleep(milliseconds);
}

// --- Stopwatches

void InitTimeUnit(T_TIMEUNIT* watch)
{
    *watch = {};
}

void ClearTimeUnit(T_TIMEUNIT* watch)
{
    *watch = {};
}

static uint32_t StopAt(T_TIMEUNIT* watch, uint32_t now)
{
    watch->stop    = now;
    // Unsigned subtraction carries over one wrap: start 4,294,967,000 and now 704 give 1000. The
    // start is left alone, so a second stop measures from the same beginning.
    watch->elapsed = now - watch->start;
    return watch->elapsed;
}

void StartTimeUnit(T_TIMEUNIT* watch)
{
    watch->start = GetTimeMicro();
}

uint32_t StopTimeUnit(T_TIMEUNIT* watch)
{
    return StopAt(watch, GetTimeMicro());
}

void StartTimeUnitMs(T_TIMEUNIT* watch)
{
    watch->start = GetCoarseTimeMicro();
}

uint32_t StopTimeUnitMs(T_TIMEUNIT* watch)
{
    return StopAt(watch, GetCoarseTimeMicro());
}

// --- Dates

static void ReadDate(T_DATE_TIME* date, bool local)
{
    T_HOST_DATE now;
    GetHostDate(&now, local);
    *date = {now.year, now.month, now.dayOfWeek, now.day, now.hour, now.minute, now.second, now.milliseconds};
}

void GetSystemDate(T_DATE_TIME* date)
{
    ReadDate(date, false);
}

void GetLocalDate(T_DATE_TIME* date)
{
    ReadDate(date, true);
}

// --- Live values

template <class T>
static T* FindOrAdd(t_List* list, const char* name)
{
    // The cast relies on the list holding nothing but records of type T.
    t_Node* node = FindNode(list->head, name);
    return node ? static_cast<T*>(node) : NewTailOf<T>(list, name);
}

T_USER_TIME* AddUserTimeObject(const uint32_t* value, const char* name)
{
    T_USER_TIME* entry = FindOrAdd<T_USER_TIME>(&_ExecBase.userTimes, name);
    if (entry)
        entry->value = value;
    return entry;
}

static T_USER_VALUE* SetUserValue(const char* name, T_USER_VALUE_KIND kind, void* value, int32_t minimum, int32_t maximum)
{
    T_USER_VALUE* entry = FindOrAdd<T_USER_VALUE>(&_ExecBase.userValues, name);
    if (!entry)
        return nullptr;
    // Runs for found and new entries alike, so registering a name again replaces its kind, pointer
    // and limits together.
    entry->kind    = kind;
    entry->value   = value;
    entry->minimum = minimum;
    entry->maximum = maximum;
    return entry;
}

T_USER_VALUE* AddUserValue(float* value, const char* name, int32_t minimum, int32_t maximum)
{
    return SetUserValue(name, USER_VALUE_FLOAT, value, minimum, maximum);
}

T_USER_VALUE* AddUserValueCallback(int32_t* value, const char* name, int32_t minimum, int32_t maximum)
{
    // No function is registered here: the entry just points to the caller's integer, which must
    // outlive it or be taken out with RemoveUserValuesIn.
    return SetUserValue(name, USER_VALUE_INTEGER, value, minimum, maximum);
}

void RemoveUserValuesIn(const void* record, size_t size)
{
    // One unsigned comparison checks both ends. For a record at 1000 with size 16, addresses 1000
    // to 1015 match, while 996 wraps to a huge distance and stays. Size 0 matches nothing.
    for (T_USER_VALUE* entry : _ExecBase.userValues)
        if (reinterpret_cast<uintptr_t>(entry->value) - reinterpret_cast<uintptr_t>(record) < size)
            DelNode(entry);
}

// --- Race times

struct T_RACE_TIME
{
    long minutes, seconds, milliseconds;
};

static T_RACE_TIME SplitRaceTime(int32_t milliseconds)
{
    // The sign is dropped here, so the formats see only the magnitude: 83,456 and -83,456 both
    // give 1, 23 and 456.
    const long time = labs(milliseconds);
    return {time / 60'000, time / 1000 % 60, time % 1000};
}

char* FormatRaceTime(char* buffer, size_t size, int32_t milliseconds)
{
    const T_RACE_TIME time = SplitRaceTime(milliseconds);
    snprintf(buffer, size, "%02ld'%02ld\"%03ld", time.minutes, time.seconds, time.milliseconds);
    return buffer;
}

char* FormatShortTime(char* buffer, size_t size, int32_t milliseconds)
{
    const T_RACE_TIME time = SplitRaceTime(milliseconds);
    // 5007 becomes 5"007 and 83,456 becomes 1'23"456; the leading part is not padded, unlike in
    // FormatRaceTime.
    if (time.minutes == 0)
        snprintf(buffer, size, "%ld\"%03ld", time.seconds, time.milliseconds);
    else
        snprintf(buffer, size, "%ld'%02ld\"%03ld", time.minutes, time.seconds, time.milliseconds);
    return buffer;
}

char* FormatTimeGap(char* buffer, size_t size, int32_t milliseconds)
{
    constexpr int32_t    LONGEST_GAP = 60'000;
    const T_RACE_TIME    time        = SplitRaceTime(milliseconds);
    // 59,999 still gives +59"999, and from 60,000 on the fixed text stands in, since this format
    // has no place for minutes.
    if (milliseconds < LONGEST_GAP)
        snprintf(buffer, size, "+%02ld\"%03ld", time.seconds, time.milliseconds);
    else
        snprintf(buffer, size, "> 1 mn");
    return buffer;
}
