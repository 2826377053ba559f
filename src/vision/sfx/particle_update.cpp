// What becomes of particles from one control period to the next.
#include <cmath>

#include "vision/sfx/sfx_base.h"

// Steps particles by one control period, emits trails and bursts from them, and hands back
// elements in which none is left alive. Without programs, position, velocity and size are advanced
// here; with programs only the remaining life counts down, and MotionOf works out the place from
// the start values when something must be emitted. DragOf supplies the braking for that formula.
// ControlParticuleSystem holds the particle lock for the whole pass.
T_PARTICULE_DRAG DragOf(const t_Particule_base* system, const T_PARTICULE* particle)
{
    constexpr float least = 0.001f;
    const float     drag = system->airFriction * (particle->life - particle->remainingLife);
    // Both formulas below approach 1 as drag goes to 0 but would divide by it, so tiny values get
    // the limit directly.
    if (drag < least)
        return {1.0f, 1.0f};
    // A drag of 1 gives a way of about 0.632 and a fall of about 0.736.
    const float way = (1.0f - std::exp(-drag)) / drag;
    return {way, 2.0f * (1.0f - way) / drag};
}

namespace
{
void MoveParticule(const t_Particule_base* system, const t_Element* element, T_PARTICULE* particle, float seconds)
{
    if (element->stepColour)
        element->stepColour(system, particle, seconds);
    if (element->stepFrame)
        element->stepFrame(element, particle, seconds);
    if (!_SfxBase.usesPrograms)
    {
        particle->velocity.z += particle->weight * seconds;
        particle->size += element->sizeRate * particle->inverseLife * seconds;
        particle->position += particle->velocity * seconds;
        particle->velocity -= particle->velocity * (system->airFriction * seconds);
    }
    particle->remainingLife -= seconds;
}

struct T_MOTION
{
    fvector position;
    fvector velocity;       // a second
};

// With programs only the card knows where a particle is by now.
T_MOTION MotionOf(const t_Particule_base* system, const T_PARTICULE* particle)
{
    if (!_SfxBase.usesPrograms)
        return {particle->position, particle->velocity};
    const T_PARTICULE_DRAG drag = DragOf(system, particle);
    const float            age = 1.0f - particle->inverseLife * particle->remainingLife;
    const float            speed = 1.0f - drag.way * system->airFriction * (particle->life - particle->remainingLife);
    const fvector          fall = {0.0f, 0.0f, particle->weight};
    // Here velocity and weight count for a whole life, not a second: age runs from 0 to 1, and
    // inverseLife turns the result into a speed per second.
    return {particle->position + particle->velocity * (drag.way * age) + fall * (drag.fall * age * age),
            (particle->velocity * speed + fall * (2.0f * age * drag.way)) * particle->inverseLife};
}

// The trail's turn comes every so many updates.
t_Particule_base* ChooseTrail(const t_Particule_base* system, t_Element* element)
{
    const T_PARTICULE_ATTACH& trail = system->attach[ATTACH_TRAIL];
    if (!trail.system)
        return nullptr;
    const bool isDue = element->trailCountdown == 0;
    // With a value of 2 the countdown goes 0, 2, 1, 0, so the trail is emitted at every third
    // update.
    element->trailCountdown = isDue ? trail.value : element->trailCountdown - 1;
    return isDue ? trail.system : nullptr;
}

void UpdateElement(t_Particule_base* system, t_Element* element, float seconds)
{
    t_Particule_base* trail = ChooseTrail(system, element);
    t_Particule_base* burst = system->attach[ATTACH_DEATH].system;
    for (T_PARTICULE& particle : element->particles)
    {
        if (particle.remainingLife <= 0.0f)
            continue;
        MoveParticule(system, element, &particle, seconds);
        const T_MOTION now = MotionOf(system, &particle);
        if (trail)
            EmitParticules(trail, &now.position, &now.velocity, 0, 0);
        // Reached only in the step in which the life runs out, so each particle bursts once and is
        // taken off the live count once.
        if (particle.remainingLife > 0.0f)
            continue;
        if (burst)
            EmitParticules(burst, &now.position, nullptr, 0, 0);
        --element->live;
    }
    if (element->live == 0)
        ReturnParticuleElement(system, element);
}
}

void ControlParticuleSystem(t_List* list)
{
    const cSemaphoreLock lock(&_SfxBase.lock);
    const float          seconds = GetParticulePeriod();
    for (t_Particule_base* system : NodesOf<t_Particule_base>(*list))
        for (t_Element* element : system->elements)
            UpdateElement(system, element, seconds);
}
