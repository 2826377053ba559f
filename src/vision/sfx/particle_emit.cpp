// Bursts of particles.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "exec/exec_base.h"
#include "picasso/texture/texture.h"
#include "vision/sfx/sfx_base.h"
#include "vuzivov/random.h"

namespace
{
// The first three have a step that changes the picture at each update. The random one is chosen by
// StartAnimation and then stays, as does the first picture under any other mode.
enum T_PARTICULE_ANIMATION : uint16_t
{
    ANIMATION_ONCE   = 1,           // all pictures over the life, or faster
    ANIMATION_LOOP   = 2,
    ANIMATION_SWING  = 3,           // there and back
    ANIMATION_RANDOM = 4,           // one picture each
};

// The shortest life keeps the divisions by life finite. A particle that aged past its end within
// its own burst is left with the spent time, so it still counts as live.
constexpr float SHORTEST_LIFE = 0.001f, SPENT = 0.01f;      // seconds

// --- Colours

constexpr uint16_t LAST_STATE = PARTICULE_COLOURS - 2;      // the one between the last two colours

// The change per second: from 255 to 55 within 2 seconds is -100. Needs colourDuration to be set
// and colourState + 1 to be a colour.
void SetColourStep(const t_Particule_base* system, T_PARTICULE* particle)
{
    const T_RGBA &from = system->colours[particle->colourState], &to = system->colours[particle->colourState + 1];
    const float   parts[4] = {to.r - from.r, to.g - from.g, to.b - from.b, to.a - from.a};
    for (int i = 0; i < 4; ++i)
        particle->colourStep[i] = parts[i] / particle->colourDuration;
}

uint16_t StatesOf(const t_Particule_base* system)
{
    // A state is the way from one colour to the next, so 7 colours make at most 6. A system with 0
    // counts as 1, which also keeps the divisions by this number valid.
    return std::clamp<uint16_t>(system->colourStates, 1, LAST_STATE + 1);
}
}

void UpdateParticuleColour(const t_Particule_base* system, T_PARTICULE* particle, float seconds)
{
    particle->colourTime += seconds;
    if (particle->colourTime >= particle->colourDuration)
    {
        // The last state is held at its full duration, which is its end colour. Otherwise what ran
        // over counts for the next state: 1.1 of 1 second leaves 0.1. However long the update, it
        // moves on by one state at most.
        const bool isLast = particle->colourState + 1 >= StatesOf(system);
        particle->colourTime = isLast ? particle->colourDuration
                                      : std::min(particle->colourTime - particle->colourDuration, particle->colourDuration);
        particle->colourState += !isLast;
        SetColourStep(system, particle);
    }
    const T_RGBA& from = system->colours[particle->colourState];
    const float*  step = particle->colourStep;
    const float   time = particle->colourTime;
    T_RGBA        colour = {from.r + step[0] * time, from.g + step[1] * time, from.b + step[2] * time, from.a + step[3] * time};
    ClampRGBA(&colour);
    particle->colour = GetConstantTRGBA(&colour);
}

void StepParticuleColourState(const t_Particule_base* system, T_PARTICULE* particle, float seconds)
{
    particle->colourTime += seconds;
    if (particle->colourTime < particle->colourDuration)
        return;
    // Starting from 0 keeps the share that WriteQuad derives from it below 1. The colour itself is
    // not worked out here, because the quad carries both colours and the share.
    particle->colourTime = 0.0f;
    particle->colourState = static_cast<uint16_t>((particle->colourState + 1) % StatesOf(system));
}

// --- Pictures

namespace
{
void ShowFrame(const t_Element* element, T_PARTICULE* particle, uint32_t frame)
{
    const T_TABLE* frames = element->frames;
    // A frame past the end shows the last cut. Without cuts the pointer is null and the whole
    // texture is drawn.
    particle->cut = frames && frames->count ? &EntriesOf<T_TEX_CUT>(*frames)[std::min(frame, frames->count - 1)] : nullptr;
}

uint32_t FramesPassed(T_PARTICULE* particle, float seconds)
{
    particle->animationTime += seconds;
    // Counted from the total time and not from step to step, so no fractions get lost: 10 pictures
    // a second after 0.25 seconds give 2.
    return static_cast<uint32_t>(particle->animationRate * particle->animationTime);
}

void AnimateOnce(const t_Element* element, T_PARTICULE* particle, float seconds)
{
    // Stays at the last picture, since animationTo itself is excluded. PrepareElement picks this
    // step only if the range has a picture, so 1 can be taken off.
    ShowFrame(element, particle, std::min<uint32_t>(particle->frame + FramesPassed(particle, seconds), element->animationTo - 1u));
}

void AnimateLoop(const t_Element* element, T_PARTICULE* particle, float seconds)
{
    // Never 0, for the same reason. From 4 to 8 with 6 pictures passed shows 4 + 6 % 4 = 6.
    const uint32_t count = element->animationTo - element->animationFrom;
    ShowFrame(element, particle, element->animationFrom + FramesPassed(particle, seconds) % count);
}

// The pictures at both ends show once a turn, as the others do each way.
void AnimateSwing(const t_Element* element, T_PARTICULE* particle, float seconds)
{
    const uint32_t last = element->animationTo - element->animationFrom - 1u;
    // Four pictures make last 3 and a turn of 6 steps: 0, 1, 2, 3, 2, 1. With a single picture the
    // turn would be 0 long, so the divisor is held at 1.
    const uint32_t step = FramesPassed(particle, seconds) % std::max(2 * last, 1u);
    ShowFrame(element, particle, element->animationFrom + (step <= last ? step : 2 * last - step));
}

void StartAnimation(const t_Particule_base* system, const t_Element* element, T_PARTICULE* particle)
{
    const int32_t count = system->animationTo - system->animationFrom;
    particle->frame = system->animationFrom;
    if (count > 0 && system->animationMode == ANIMATION_RANDOM)
        particle->frame = static_cast<uint16_t>(system->animationFrom + Random() % count);
    // Here the speed is a factor on one pass per life: 8 pictures in 4 seconds at speed 1 are 2 a
    // second, and at speed 2 the last one comes at half the life. SetLife must have run before,
    // for inverseLife.
    if (system->animationMode == ANIMATION_ONCE)
        particle->animationRate = static_cast<float>(count) * system->animationSpeed * particle->inverseLife;
    else
        particle->animationRate = system->animationSpeed;
    ShowFrame(element, particle, particle->frame);
}

// --- An element and its particles

void PrepareElement(const t_Particule_base* system, t_Element* element)
{
    // Rotations are given in units of which 4096 make half a turn.
    constexpr float turn = std::numbers::pi_v<float> / 4096.0f, smallest = 0.001f;
    // The lower limit keeps the division for sizeRate from meeting 0. A start of 8 and an end of
    // 24 give 2 with programs and 16 without.
    const float     startSize = std::max(system->startSize, smallest), growth = system->endSize - startSize;
    const bool      isMoving = system->animationTo > system->animationFrom;
    element->sizeRate = _SfxBase.usesPrograms ? growth / startSize : growth;
    element->rotationSpeed = system->startRotation * turn;
    element->rotationAcceleration = (system->endRotation - system->startRotation) * turn / 2.0f;
    // With one state no step is needed: the particle keeps the first colour, which SetLife has
    // set.
    element->stepColour = StatesOf(system) == 1 ? nullptr : _SfxBase.usesPrograms ? StepParticuleColourState : UpdateParticuleColour;
    element->stepFrame = !isMoving                                  ? nullptr
                         : system->animationMode == ANIMATION_ONCE  ? AnimateOnce
                         : system->animationMode == ANIMATION_LOOP  ? AnimateLoop
                         : system->animationMode == ANIMATION_SWING ? AnimateSwing
                                                                    : nullptr;
    element->animationFrom = system->animationFrom;
    element->animationTo = system->animationTo;
    element->trailCountdown = 0;
    // The texture must not be null here; EmitParticules has refused such systems.
    element->frames = system->texture->cuts;
}

float Spread(float range)
{
    constexpr float step = 0.01f;
    // Random values in steps of 0.01, centred on 0: with range 2 a random 350 gives 3.5, then 1.5,
    // then 0.5. A range of 0 is left out because fmod by 0 gives no number.
    return range != 0.0f ? std::fmod(static_cast<float>(Random()) * step, range) - range * 0.5f : 0.0f;
}

void SetLife(const t_Particule_base* system, T_PARTICULE* particle, float factor)
{
    const float life = system->randomLifetime != 0.0f ? system->lifetime + RandomUnit() * system->randomLifetime : system->lifetime;
    particle->life = particle->remainingLife = std::max(life, SHORTEST_LIFE) * factor;
    particle->inverseLife = 1.0f / particle->life;
    // The states share the life evenly. This comes before SetColourStep, which divides by it, and
    // the update by 0 seconds then works out the first colour.
    particle->colourDuration = particle->life / StatesOf(system);
    SetColourStep(system, particle);
    UpdateParticuleColour(system, particle, 0.0f);
}

// The later ones of a burst left earlier: as if they had come one by one since the last update.
void Age(const t_Particule_base* system, const t_Element* element, T_PARTICULE* particle, float* age)
{
    // An age beyond the life is cut to what the particle had left, and in the caller's variable
    // too, so later particles go on from there. With 0.02 seconds left and an age of 0.03, the age
    // becomes 0.02.
    const float before = particle->remainingLife;
    particle->remainingLife -= *age;
    if (particle->remainingLife <= 0.0f)
    {
        *age = std::max(before, 0.0f);
        particle->remainingLife = SPENT;
    }
    if (element->stepColour)
        element->stepColour(system, particle, *age);
    if (element->stepFrame)
        element->stepFrame(element, particle, *age);
}

void FillParticule(const t_Particule_base* system, const fvector& position, const fvector& velocity,
                   float lifeFactor, T_PARTICULE* particle)
{
    const fvector& spread = system->emissionSpread;
    *particle = {.position = position, .velocity = velocity + fvector{Spread(spread.x), Spread(spread.y), Spread(spread.z)},
                 .weight = system->weight, .size = std::max(system->startSize, 0.001f)};
    // Must follow the assignment above, which clears every field not named, and precede the
    // scaling below, which needs the life.
    SetLife(system, particle, lifeFactor);
    if (system->randomWeight != 0.0f)
        particle->weight += RandomUnit() * system->randomWeight;
    if (system->randomRotation > 0.0f)
        particle->rotation = RandomRange(0.0f, system->randomRotation);
    if (!_SfxBase.usesPrograms)
        return;
    // Turns speed and weight into units of the whole life, so that the way is velocity * age +
    // weight * age * age with age from 0 to 1. For a life of 4, speed 3 becomes 12 and weight -2
    // becomes -16.
    particle->velocity *= particle->life;
    particle->weight *= 0.5f * particle->life * particle->life;
}

// Fast particles live shorter, so that they get as far.
float LifeFactor(const t_Particule_base* system)
{
    // An emission of speed 5 lives a fifth as long; below speed 1 nothing changes. It goes by the
    // system's own emission, even when the caller of EmitParticules gives another velocity.
    return 1.0f / std::max(FVectorNorm(&system->emission), 1.0f);
}
}

float GetParticulePeriod()
{
    // The period is in milliseconds: 20 gives 0.02.
    return static_cast<float>(_ExecBase.controlTaskPeriod) * 0.001f;
}

t_Element* EmitParticules(t_Particule_base* system, const fvector* position, const fvector* velocity, uint32_t count, uint32_t limit)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    // The limit itself is still allowed: with limit 10 a burst is refused once 11 elements are
    // live.
    if (!_SfxBase.isRunning || !system->texture || system->particles == 0 || (limit != 0 && limit < system->liveElements))
        return nullptr;
    t_Element* element = TakeParticuleElement(system);
    if (!element)
        return nullptr;
    PrepareElement(system, element);

    // More than the system's number is cut, because TakeParticuleElement made room for no more
    // than that.
    if (count == 0 || count > system->particles)
        count = system->particles;
    // Spreads the burst over one control period: 10 particles in 0.02 seconds are 0.002 apart. The
    // count cannot be 0, as systems without particles were refused.
    const float lifeFactor = LifeFactor(system), step = GetParticulePeriod() / static_cast<float>(count);
    fvector     speed = velocity ? *velocity : system->emission;
    float       age = 0.0f;
    for (uint32_t i = 0; i < count; ++i)
    {
        auto* particle = static_cast<T_PARTICULE*>(NewTableEntry(&element->particles, 0));
        // A full table only shortens the burst; live is taken below from what is really there.
        if (!particle)
            break;
        FillParticule(system, *position, speed, lifeFactor, particle);
        // The order matters: the animation needs the life from FillParticule, and Age runs the
        // animation and colour steps on both. The first particle has no age yet.
        StartAnimation(system, element, particle);
        if (i > 0)
            Age(system, element, particle, &age);
        // Each particle starts slower than the one before: with a friction of 0.1 at 1, 0.9, 0.81
        // of the speed.
        speed -= speed * system->airFriction;
        age += step;
    }
    element->live = static_cast<uint16_t>(element->particles.count);
    return element;
}

void InitParticuleEmitter(T_PARTICULE_EMITTER* emitter, t_Particule_base* system)
{
    *emitter = {.system = system};
}

t_Element* EmitParticulesTimed(T_PARTICULE_EMITTER* emitter, const fvector* position, const fvector* velocity,
                               uint32_t count, uint32_t limit)
{
    constexpr uint32_t microseconds = 1000;
    t_Particule_base*  system = emitter->system;
    // An emitter without a system is allowed and emits nothing. The chuck time is in milliseconds
    // and the watch is compared in microseconds, so 1000 waits for 1000000.
    if (!system || StopTimeUnit(&emitter->watch) <= system->chuckTime * microseconds)
        return nullptr;
    // Restarted before the emission, so one that is refused also waits for the whole time again.
    StartTimeUnit(&emitter->watch);
    return EmitParticules(system, position, velocity, count, limit);
}
