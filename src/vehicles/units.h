// Units and roundings that all parts of a vehicle share.
#pragma once

#include <algorithm>
#include <cstdint>
#include <numbers>

constexpr float RAD_PER_DEGREE = std::numbers::pi_v<float> / 180.0f;
constexpr float RPM_PER_RAD_S = 30.0f / std::numbers::pi_v<float>;
constexpr float KMH_PER_M_S = 3.6f;
constexpr float PEDAL_TRAVEL = 255.0f;      // a pedal pressed to the floor

// The whole part, held far enough inside an integer's range to be added to another one. No number gives 0.
inline int32_t WholePart(float value)
{
    constexpr int32_t most = 1'000'000'000;
    if (value > -most && value < most)
        return static_cast<int32_t>(value);
    return value > 0.0f ? most : value < 0.0f ? -most : 0;
}

inline int32_t WholePart(float value, int32_t lowest, int32_t highest)
{
    return std::clamp(WholePart(value), lowest, highest);
}
