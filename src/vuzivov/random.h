// The engine's random numbers, 0 to 32767. The shared sequence is the same after every program start; what must not
// depend on other callers keeps a seed of its own.
#pragma once

#include <cstdint>

int32_t Random();
void    SetRandomSeed(uint32_t seed);       // of the shared sequence
int32_t RandomSeeded(int32_t* seed);
float   RandomUnit();                       // 0 to a little above 1
float   RandomRange(float a, float b);
