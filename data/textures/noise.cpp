/*
 * Derives noise from the numbers of grid cells alone, with no stored state, so pixels can be
 * computed in any order or at once. NumberOf mixes a cell and a seed into one number through
 * Scramble. Clouds blends such numbers between cell corners, and NearestStone uses them to place a
 * point in each cell. Both wrap cell numbers with Wrap, which makes the pattern repeat.
 */
#include "noise.h"

#include <algorithm>
#include <cmath>

uint32_t Scramble(uint32_t value)
{
    value = (value ^ value >> 16) * 0x7FEB352D;
    value = (value ^ value >> 15) * 0x846CA68B;
    return value ^ value >> 16;
}

float Random(uint32_t number)
{
    // A float holds 24 bits exactly, so the largest result stays just below 1 instead of rounding
    // up to it.
    constexpr float steps = 1 << 24;
    return static_cast<float>(Scramble(number) >> 8) / steps;
}

static uint32_t NumberOf(int32_t x, int32_t y, uint32_t seed)
{
    // Scrambling y before x joins in keeps a cell and its mirror image, such as 2, 5 and 5, 2,
    // from sharing a number.
    return Scramble(static_cast<uint32_t>(x) * 0x9E3779B1 ^ Scramble(static_cast<uint32_t>(y) + seed * 0x85EBCA6B));
}

float Random(int32_t x, int32_t y, uint32_t seed)
{
    return Random(NumberOf(x, y, seed));
}

static int32_t Wrap(int32_t value, int32_t count)
{
    // In C++ the rest takes the sign of the value: -1 % 4 is -1, which becomes 3.
    const int32_t rest = value % count;
    return rest < 0 ? rest + count : rest;
}

static float OneOctave(float u, float v, T_CELLS cells, uint32_t seed)
{
    const float   x = u * static_cast<float>(cells.across), y = v * static_cast<float>(cells.down);
    const float   left = std::floor(x), top = std::floor(y);
    const int32_t x0 = Wrap(static_cast<int32_t>(left), cells.across), x1 = (x0 + 1) % cells.across;
    const int32_t y0 = Wrap(static_cast<int32_t>(top), cells.down), y1 = (y0 + 1) % cells.down;
    // Flat at both ends, so no creases show along the cell borders.
    const auto    soft = [](float part) { return part * part * (3 - 2 * part); };
    const float   right = soft(x - left), down = soft(y - top);
    const float   upper = std::lerp(Random(x0, y0, seed), Random(x1, y0, seed), right);
    const float   lower = std::lerp(Random(x0, y1, seed), Random(x1, y1, seed), right);
    return std::lerp(upper, lower, down);
}

float Clouds(float u, float v, T_CELLS cells, int octaves, uint32_t seed)
{
    float sum = 0, strength = 1, total = 0;
    for (int octave = 0; octave < octaves; ++octave)
    {
        // Another seed for each octave, or the finer patterns would repeat the coarse one.
        sum += strength * OneOctave(u, v, cells, seed + static_cast<uint32_t>(octave));
        total += strength;
        strength /= 2;
        // Doubling keeps the cells whole, so the finer octaves tile too.
        cells = {cells.across * 2, cells.down * 2};
    }
    // Three octaves add up to at most 1 + 0.5 + 0.25 = 1.75; dividing by that brings the sum back
    // to 0 to 1. At least one octave is needed.
    return sum / total;
}

T_STONE NearestStone(float u, float v, T_CELLS cells, uint32_t seed)
{
    const float   x = u * static_cast<float>(cells.across), y = v * static_cast<float>(cells.down);
    const int32_t column = static_cast<int32_t>(std::floor(x)), row = static_cast<int32_t>(std::floor(y));
    // Farther than a point in the nine cells can be, which is less than 3, so the first one
    // replaces it.
    T_STONE       nearest = {9, 0, 0};
    float         second = 9;
    for (int32_t cellY = row - 1; cellY <= row + 1; ++cellY)
    {
        for (int32_t cellX = column - 1; cellX <= column + 1; ++cellX)
        {
            // The number comes from the wrapped cell, the position from the unwrapped one. With 4
            // cells across, column -1 has the stone of column 3, but to the left of column 0.
            const uint32_t number = NumberOf(Wrap(cellX, cells.across), Wrap(cellY, cells.down), seed);
            const float    stoneX = static_cast<float>(cellX) + Random(number), stoneY = static_cast<float>(cellY) + Random(number + 1);
            const float    distance = std::hypot(stoneX - x, stoneY - y);
            if (distance < nearest.distance)
            {
                // The former nearest is now the second. Without this step the edge would be too
                // wide.
                second = nearest.distance;
                nearest = {distance, 0, number};
            }
            else
                second = std::min(second, distance);
        }
    }
    nearest.edge = second - nearest.distance;
    return nearest;
}
