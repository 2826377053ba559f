// Angles and ratios in whole numbers: a full turn has 4096 steps, and 4096 stands for the ratio 1.0.
#pragma once

#include <cstdint>

constexpr int32_t FIXED_TURN = 4096;
constexpr int32_t FIXED_ONE  = 4096;

void    InitFixedAngles();                      // fills the tables behind the two arctangents
int32_t FixedAtanLookup(int32_t ratio);
int32_t FixedAtan2(int32_t y, int32_t x);       // -2048 to 2048
int32_t FixedCos(int32_t angle);

int32_t PositiveModulo(int32_t a, int32_t b);   // 0 to b - 1
int32_t FloorPow2(int32_t a);                   // the power of two at or below a; further from 0 for a negative a
