/*
 * Two tables, filled once by InitFixedAngles, serve the arctangents; until then every lookup gives
 * 0. FixedAtan2 turns y / x into a ratio, lets FixedAtanLookup find its angle in the right half of
 * the circle and moves that by half a turn for a negative x. The remaining functions need no
 * tables.
 */
#include "vuzivov/fixed_angle.h"

#include <algorithm>
#include <bit>
#include <cmath>

constexpr int32_t QUARTER_TURN = FIXED_TURN / 4;
constexpr int32_t HALF_TURN = FIXED_TURN / 2;
constexpr int32_t FINE_RATIOS = 4 * FIXED_ONE;      // ratios below 4 are looked up in steps of 1/4096
constexpr int32_t LARGEST_RATIO = 4096;             // the others in steps of 1

static int32_t fineAngles[FINE_RATIOS + 1];
static int32_t coarseAngles[LARGEST_RATIO + 1];

static int32_t AngleOfRatio(float ratio)
{
    constexpr double stepsPerRadian = 651.898646904403295;      // 2048 / pi
    return static_cast<int32_t>(std::atan(static_cast<double>(ratio)) * stepsPerRadian);
}

void InitFixedAngles()
{
    for (int32_t i = 0; i <= FINE_RATIOS; ++i)
        fineAngles[i] = AngleOfRatio(static_cast<float>(i) / FIXED_ONE);
    for (int32_t i = 0; i <= LARGEST_RATIO; ++i)
        coarseAngles[i] = AngleOfRatio(static_cast<float>(i));
}

int32_t FixedAtanLookup(int32_t ratio)
{
    if (ratio >= FINE_RATIOS)
        return coarseAngles[std::min(ratio >> 12, LARGEST_RATIO)];
    if (ratio >= 0)
        return fineAngles[ratio];
    if (ratio > -FINE_RATIOS)
        return -fineAngles[-ratio];
    // Shifting before negating keeps INT32_MIN, which FixedAtan2's clamp can produce, from
    // overflowing.
    return -coarseAngles[std::min(-(ratio >> 12), LARGEST_RATIO)];
}

int32_t FixedAtan2(int32_t y, int32_t x)
{
    if (x == 0)
        return y > 0 ? QUARTER_TURN : -QUARTER_TURN;
    const int64_t ratio = int64_t{y} * FIXED_ONE / x;
    const int32_t angle = FixedAtanLookup(static_cast<int32_t>(std::clamp<int64_t>(ratio, INT32_MIN, INT32_MAX)));
    if (x > 0)
        return angle;
    // y = 5, x = -1: the ratio -20480 gives -895, and half a turn more makes 1153.
    return y > 0 ? angle + HALF_TURN : angle - HALF_TURN;
}

int32_t FixedCos(int32_t angle)
{
    constexpr float radiansPerStep = 0.0015339808f;
    return static_cast<int32_t>(std::cos(static_cast<double>(static_cast<float>(angle) * radiansPerStep)) * FIXED_ONE);
}

int32_t PositiveModulo(int32_t a, int32_t b)
{
    // The rest takes the sign of a: -1 % 4 is -1, which becomes 3.
    const int32_t rest = a % b;
    return rest < 0 ? rest + b : rest;
}

int32_t FloorPow2(int32_t a)
{
    if (a > 0)
        return static_cast<int32_t>(std::bit_floor(static_cast<uint32_t>(a)));
    if (a == 0)
        return -1;

    // A hundredth of an octave above a power of two still counts as that power.
    const double   octaves = std::log2(-static_cast<double>(a)) + 0.99;
    // -5 has 2.32 octaves, 3.31 with the 0.99, cut to 3: the result is -8. -4 reaches 2.99, cut to
    // 2, and stays -4.
    const uint32_t power = 1u << (static_cast<uint32_t>(octaves) % 32);
    return static_cast<int32_t>(0u - power);
}
