// Which processors the process and its threads may use.
#include "host/threads/processors.h"

#include <pthread.h>

#include <algorithm>
#include <bit>
#include <cstdlib>

#include "host/threads/threads.h"

// Read once, at the first call, so that call must come before any affinity is changed.
const cpu_set_t& StartProcessors()
{
    static const cpu_set_t start = []
    {
        cpu_set_t set;
        CPU_ZERO(&set);
        // If the system doesn't tell, processor 0 alone is assumed.
        if (sched_getaffinity(0, sizeof set, &set) != 0)
            CPU_SET(0, &set);
        return set;
    }();
    return start;
}

uint64_t MaskFromSet(const cpu_set_t& set)
{
    uint64_t mask = 0;
    // Processors from 64 on have no bit in the mask and are left out.
    for (uint32_t processor = 0; processor < 64; ++processor)
        if (CPU_ISSET(processor, &set))
            mask |= uint64_t{1} << processor;
    return mask;
}

cpu_set_t SetFromMask(uint64_t mask)
{
    cpu_set_t set;
    CPU_ZERO(&set);
    // Each round clears the lowest set bit: 0b1010 gives processors 1 and 3.
    for (; mask; mask &= mask - 1)
        CPU_SET(std::countr_zero(mask), &set);
    return set;
}

uint64_t GetHostProcessMask()
{
    return MaskFromSet(StartProcessors());
}

uint32_t GetHostProcessorCount()
{
    const char* given = getenv("HVN_PROCESSORS");
    const int   count = given ? atoi(given) : CPU_COUNT(&StartProcessors());
    // Text that isn't a number counts as 0 and so becomes 1.
    return static_cast<uint32_t>(std::max(count, 1));
}
