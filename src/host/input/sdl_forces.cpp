/*
 * Translates the engine's force effects into SDL's haptic effects and keeps them running on one
 * device. Send describes the effect, then changes the one of that kind which the device already
 * has, or makes and starts it. There is one place for each kind, so a second effect of a kind
 * takes over from the first. If the device couldn't be opened, Send returns false and the other
 * calls do nothing.
 */
#include "host/input/sdl_forces.h"

#include <algorithm>

namespace {

constexpr int32_t  FULL = 10000;
constexpr int32_t  LARGEST = 32767;
constexpr uint16_t NO_LIMIT = 0xFFFF;

// Effects have no gain of their own here: it goes into their strength.
Sint16 Scaled(int32_t value, int32_t gain)
{
    // A value of 5000 at a gain of 5000 gives 8191, a quarter of the largest strength. The product
    // can reach 10000 * 10000 * 32767, hence the 64 bits.
    return Sint16(int64_t(std::clamp(value, -FULL, FULL)) * std::clamp(gain, 0, FULL) * LARGEST / (FULL * FULL));
}

void DescribeCondition(const T_FORCE_EFFECT& effect, uint16_t type, SDL_HapticCondition* condition)
{
    condition->type = type;
    condition->direction.type = SDL_HAPTIC_CARTESIAN;
    condition->direction.dir[0] = 1;
    condition->length = SDL_HAPTIC_INFINITY;
    condition->right_sat[0] = condition->left_sat[0] = NO_LIMIT;
    condition->right_coeff[0] = condition->left_coeff[0] = Scaled(effect.coefficient, effect.gain);
    // A place and not a strength, so the effect's gain must not move it.
    condition->center[0] = Scaled(effect.offset, FULL);
    // Uses the whole unsigned range: 500 gives 3276, and 10000 gives 65535.
    condition->deadband[0] = Uint16(std::clamp(effect.deadBand, 0, FULL) * int32_t(NO_LIMIT) / FULL);
}

}

bool DescribeForce(const T_FORCE_EFFECT& effect, SDL_HapticEffect* description)
{
    *description = {};
    switch (effect.kind)
    {
    case ForceKind::Friction:
        DescribeCondition(effect, SDL_HAPTIC_FRICTION, &description->condition);
        return true;
    case ForceKind::Damper:
        DescribeCondition(effect, SDL_HAPTIC_DAMPER, &description->condition);
        return true;
    case ForceKind::Spring:
        DescribeCondition(effect, SDL_HAPTIC_SPRING, &description->condition);
        return true;
    case ForceKind::Sine:
        description->periodic.type = SDL_HAPTIC_SINE;
        description->periodic.direction.type = SDL_HAPTIC_CARTESIAN;
        description->periodic.direction.dir[0] = 1;
        description->periodic.length = SDL_HAPTIC_INFINITY;
        // 20000 microseconds give 20. Anything below 1000 would give 0, and is raised to 1.
        description->periodic.period = Uint16(std::clamp(effect.period / 1000, 1u, 0xFFFFu));       // milliseconds
        description->periodic.magnitude = Scaled(effect.magnitude, effect.gain);
        return true;
    case ForceKind::Constant:
        description->constant.type = SDL_HAPTIC_CONSTANT;
        description->constant.direction.type = SDL_HAPTIC_CARTESIAN;
        description->constant.direction.dir[0] = 1;
        description->constant.length = SDL_HAPTIC_INFINITY;
        description->constant.level = Scaled(effect.magnitude, effect.gain);
        return true;
    default:
        return false;       // the kernel takes no samples
    }
}

cSdlForces::cSdlForces(SDL_Joystick* joystick) : m_haptic(SDL_HapticOpenFromJoystick(joystick))
{
    m_effects.fill(-1);
}

cSdlForces::~cSdlForces()
{
    Stop();
    if (m_haptic)
        SDL_HapticClose(m_haptic);
}

bool cSdlForces::Send(const T_FORCE_EFFECT& effect, bool restart)
{
    SDL_HapticEffect description;
    if (!m_haptic || !DescribeForce(effect, &description))
        return false;

    int& id = m_effects[size_t(effect.kind)];
    // Changed in place, so that a running effect goes on without a break.
    if (id >= 0)
        SDL_HapticUpdateEffect(m_haptic, id, &description);
    else
    {
        // The number stays below 0 if the device can't do it, and the next Send tries again.
        id = SDL_HapticEffectSupported(m_haptic, &description) == SDL_TRUE ? SDL_HapticNewEffect(m_haptic, &description) : -1;
        // A new effect doesn't run by itself, whatever the caller asked for.
        restart = true;
    }
    if (id >= 0 && restart)
        SDL_HapticRunEffect(m_haptic, id, SDL_HAPTIC_INFINITY);
    return id >= 0;
}

void cSdlForces::TakeOver(int32_t gain)
{
    // Not every device has a centring spring of its own that can be switched off.
    if (m_haptic && SDL_HapticQuery(m_haptic) & SDL_HAPTIC_AUTOCENTER)
        SDL_HapticSetAutocenter(m_haptic, 0);
    SetGain(gain);
}

void cSdlForces::SetGain(int32_t gain)
{
    // SDL counts in percent: 10000 becomes 100, and anything below 100 becomes 0.
    if (m_haptic && SDL_HapticQuery(m_haptic) & SDL_HAPTIC_GAIN)
        SDL_HapticSetGain(m_haptic, std::clamp(gain, 0, FULL) / 100);
}

// The effects stay on the device with their numbers. After this, Send sets one going again only
// with restart.
void cSdlForces::Stop()
{
    if (m_haptic)
        SDL_HapticStopAll(m_haptic);
}
