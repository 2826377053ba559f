// The forces of one open controller.
#pragma once

#include <SDL2/SDL_haptic.h>

#include <array>

#include "host/input/input.h"

class cSdlForces
{
public:
    explicit cSdlForces(SDL_Joystick* joystick);
    ~cSdlForces();
    cSdlForces(const cSdlForces&) = delete;
    cSdlForces& operator=(const cSdlForces&) = delete;

    // Nothing but our effects moves the wheel from now on. Another program may have set it up for itself meanwhile.
    void TakeOver(int32_t gain);

    bool Send(const T_FORCE_EFFECT& effect, bool restart);
    void SetGain(int32_t gain);
    void Stop();

private:
    SDL_Haptic* m_haptic;
    std::array<int, size_t(ForceKind::Count)> m_effects;        // below 0: not made yet
};

// False for a kind that can't be expressed.
bool DescribeForce(const T_FORCE_EFFECT& effect, SDL_HapticEffect* description);
