// The engine's beep signals.
#include <cmath>

#include "exec/exec_base.h"
#include "host/process/process.h"

constexpr uint32_t FIRST_HOST_SOUND = 16;

struct T_SIGNAL
{
    uint32_t beeps;
    uint32_t length;        // of each, in milliseconds
    uint32_t (*pitch)(uint32_t beep);
};

// Odd, but it is how the signal has always sounded: the distance from the middle is taken as an unsigned number.
static uint32_t WarblePitch(uint32_t beep)
{
    return 1000 - static_cast<int32_t>(-200.0 * std::sin(static_cast<double>(beep - 10)));
}

static const T_SIGNAL SIGNALS[] = {
    {},
    {1, 100, [](uint32_t) -> uint32_t { return 1000; }},
    {20, 5, WarblePitch},
    {5, 20, [](uint32_t beep) -> uint32_t { return beep % 2 == 0 ? 900 : 1100; }},
    {20, 5, [](uint32_t beep) -> uint32_t { return 1000 + 5 * beep % 50; }},
};

void PlaySystemSound(uint32_t kind)
{
    if (kind >= FIRST_HOST_SOUND)
        MessageBeep(kind);
    if (kind >= std::size(SIGNALS))
        return;
    for (uint32_t beep = 0; beep < SIGNALS[kind].beeps; ++beep)
        Beep(SIGNALS[kind].pitch(beep), SIGNALS[kind].length);
}
