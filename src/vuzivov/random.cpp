/*
 * Draws numbers from a linear congruential generator. Random runs RandomSeeded on a copy of the
 * shared seed and stores it back; RandomUnit and RandomRange scale what Random returns.
 */
#include "vuzivov/random.h"

#include <atomic>

constexpr float LARGEST = 32767.0f;

// Several tasks draw from it; a number given twice does no harm.
static std::atomic<int32_t> sharedSeed;

int32_t RandomSeeded(int32_t* seed)
{
    *seed = static_cast<int32_t>(static_cast<uint32_t>(*seed) * 214013u + 2531011u);
    return (*seed >> 16) & 0x7FFF;
}

void SetRandomSeed(uint32_t seed)
{
    sharedSeed.store(static_cast<int32_t>(seed), std::memory_order_relaxed);
}

int32_t Random()
{
    int32_t       seed = sharedSeed.load(std::memory_order_relaxed);
    const int32_t value = RandomSeeded(&seed);
    sharedSeed.store(seed, std::memory_order_relaxed);
    return value;
}

float RandomUnit()
{
    return static_cast<float>(Random()) * 3.0520372e-05f;
}

float RandomRange(float a, float b)
{
    return a + static_cast<float>(Random()) / LARGEST * (b - a);
}
