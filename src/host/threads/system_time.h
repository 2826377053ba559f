// Clocks whose readings mean the same to every program on this machine, and after a restart of this one.
#pragma once

#include <cstdint>

uint32_t GetMillisecondsSinceBoot();        // wraps after 49 days
int64_t  GetSecondsSince1970();
