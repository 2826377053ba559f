// When the control task's passes begin, and where the tasks run.
#include "startup/main_loop.h"

uint32_t GetPassDelay(T_PASS_GRID* grid, uint32_t now, uint32_t period)
{
    grid->next += period;
    const uint32_t ahead = grid->next - now, late = now - grid->next;
    if (ahead <= period)        // more: a clock that has wrapped while the program was stopped, or a capture, which waits for no pass
        return ahead;
    if (late > period)
        grid->next = now;
    return 0;
}

static uint64_t LowestBit(uint64_t mask)
{
    return mask & -mask;
}

T_TASK_PROCESSORS ChooseTaskProcessors(uint64_t allowed, uint32_t processorCount)
{
    const uint64_t main    = LowestBit(allowed);
    const uint64_t control = LowestBit(allowed & ~main);
    if (processorCount < 2 || control == 0)
        return {};
    const uint64_t third = LowestBit(allowed & ~main & ~control);
    return {main, control, third ? third : main};
}
