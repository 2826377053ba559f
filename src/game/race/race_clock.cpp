// Stopwatches on the race's clock.
#include <algorithm>

#include "game/game_base.h"

void BeginRaceTimer(T_TIMEUNIT* timer)
{
    timer->start = _GameBase.race.clock;
}

uint32_t ReadRaceTimer(T_TIMEUNIT* timer)
{
    timer->stop = _GameBase.race.clock;
    timer->start = std::min(timer->start, timer->stop);     // a restart and a replay set the clock back
    return timer->elapsed = timer->stop - timer->start;
}
