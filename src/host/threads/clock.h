// Clocks and dates. The counter and the millisecond clock have the same origin.
#pragma once

#include <cstdint>

constexpr uint64_t HOST_COUNTER_FREQUENCY = 10'000'000;     // a second

uint64_t GetHostCounter();          // never goes backwards
uint32_t GetHostMilliseconds();

struct T_HOST_DATE
{
    int32_t year, month, dayOfWeek, day, hour, minute, second, milliseconds;    // month from 1, Sunday is 0
};
void GetHostDate(T_HOST_DATE* date, bool local);
