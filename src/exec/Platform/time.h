// Clocks, stopwatches, waits and the texts of race times.
#pragma once

#include <cstddef>
#include <cstdint>

#include "exec/core/list.h"

// A stopwatch, in microseconds. Differences stay right across the wrap of the 32-bit clock.
struct T_TIMEUNIT
{
    uint32_t start;
    uint32_t stop;
    uint32_t elapsed;
};

struct T_DATE_TIME
{
    int32_t year;
    int32_t month;          // 1 to 12
    int32_t dayOfWeek;      // 0 = Sunday
    int32_t day;
    int32_t hour, minute, second, milliseconds;
};

void     InitTimeUnit(T_TIMEUNIT* watch);
void     ClearTimeUnit(T_TIMEUNIT* watch);
void     StartTimeUnit(T_TIMEUNIT* watch);
uint32_t StopTimeUnit(T_TIMEUNIT* watch);       // elapsed microseconds; the stopwatch goes on from its start
void     StartTimeUnitMs(T_TIMEUNIT* watch);    // the same on the millisecond clock, for the time
uint32_t StopTimeUnitMs(T_TIMEUNIT* watch);     // before the high-resolution clock exists and after it is gone
uint32_t GetTimeMicro();

void InitHighResTimer();
void KillHighResTimer();
void WaitMilli(uint32_t milliseconds);          // exact to a tick of 100 microseconds
void Pause(uint32_t milliseconds);              // sleeps

void GetSystemDate(T_DATE_TIME* date);          // UTC
void GetLocalDate(T_DATE_TIME* date);

// --- Live values that the tools list by name (lists "UserTime" and "UserData")
struct T_USER_TIME : t_Node
{
    const uint32_t* value;  // microseconds
};

enum T_USER_VALUE_KIND : uint32_t
{
    USER_VALUE_INTEGER = 0,
    USER_VALUE_FLOAT   = 1,
};

struct T_USER_VALUE : t_Node
{
    uint32_t kind;                  // a T_USER_VALUE_KIND
    void*    value;                 // the owner's; tools show it and change it
    int32_t  minimum, maximum;      // that a tool shows
};

// A name that is there already goes over to the new value.
T_USER_TIME*  AddUserTimeObject(const uint32_t* value, const char* name);
T_USER_VALUE* AddUserValue(float* value, const char* name, int32_t minimum, int32_t maximum);
T_USER_VALUE* AddUserValueCallback(int32_t* value, const char* name, int32_t minimum, int32_t maximum);
void          RemoveUserValuesIn(const void* record, size_t size);      // those that point into it; before it is freed

// --- Race times: 01'23"456, 5"007 and +01"250
char* FormatRaceTime(char* buffer, size_t size, int32_t milliseconds);
char* FormatShortTime(char* buffer, size_t size, int32_t milliseconds);
char* FormatTimeGap(char* buffer, size_t size, int32_t milliseconds);
