// Forces and seats are told in integers. Converting a float outside the integer's range is undefined, so it is limited first.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

inline int32_t Truncate(double value, int32_t lowest = INT32_MIN, int32_t highest = INT32_MAX)
{
    return int32_t(std::clamp<double>(std::isnan(value) ? 0 : value, lowest, highest));
}
