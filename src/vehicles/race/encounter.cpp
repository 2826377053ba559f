#include "vehicles/race/encounter.h"

#include <algorithm>

#include "dynamics/contact.h"
#include "vehicles/car.h"

static constexpr auto SECOND = static_cast<int32_t>(SUBSTEP_RATE);

float FastestPace(const cCar* car)
{
    constexpr float share = 1.3f;       // of its top speed
    return TopGearSpeed(car) * share;
}

void LetPassThrough(cCar* car, int32_t substeps)
{
    car->chassis.mNoColCnt = std::max(car->chassis.mNoColCnt, static_cast<int16_t>(substeps));
}

// Smoothed, since late states move it unevenly. It gains speed as by a motor, which gives less the faster the truck is. One that leaps,
// appears, or hurries on faster than any can drive passes through the others like one that was put back onto the road.
void cEncounters::MeasureSpeed(cCar* car)
{
    constexpr float smoothing = 0.2f * SUBSTEP_RATE;    // substeps
    constexpr float motor     = 8.0f * SUBSTEP_TIME;    // m/s in a substep, from a standstill
    constexpr float leap      = 1.5f;                   // metres more than it can have driven
    const fvector   way       = car->body->mQ - m_place;
    m_place = car->body->mQ;
    m_leapt = std::max(m_leapt + FVectorNorm(&way) - FastestPace(car) * SUBSTEP_TIME, 0.0f);
    if (m_leapt > leap)
    {
        LetPassThrough(car, 2 * SECOND);
        m_leapt = 0;
    }
    const fvector shown  = m_velocity + (way * SUBSTEP_RATE - m_velocity) * (1.0f / smoothing);
    const float   speed  = std::max(FVectorNorm(&shown), 0.001f);
    const float   before = std::max(FDotProduct(m_velocity, shown) / speed, 0.0f);
    const float   most   = before + motor * std::max(1.0f - before / FastestPace(car), 0.0f);
    m_velocity = shown * std::min(most / speed, 1.0f);
}

void cEncounters::Step(cCar* car)
{
    constexpr int32_t calm = SECOND / 2;
    MeasureSpeed(car);
    ++m_now;
    std::erase_if(m_open, [this](const T_ENCOUNTER& encounter) { return m_now - encounter.last > calm; });
}

bool cEncounters::HasJustMet(float seconds) const
{
    return std::ranges::any_of(m_open, [&](const T_ENCOUNTER& encounter) { return SecondsOf(encounter) < seconds; });
}

// The speeds are the straight ones alone: a spin brings nothing.
void cEncounters::Limit(cCar* car, const cCar* other, const T_CONTACT& contact, fvector* velocity, fvector* force)
{
    constexpr float   room = 1.0f, lean = 7.0f;     // m/s, and m/s²: as hard as trucks press by themselves
    constexpr int32_t shortest = 2 * SECOND, longest = 120 * SECOND, doublings = 6;

    auto encounter = std::ranges::find(m_open, other, &T_ENCOUNTER::other);
    if (encounter == m_open.end())
        encounter = m_open.insert(encounter, {.other = other, .first = m_now});
    encounter->last = m_now;

    const bool    isFirst = static_cast<const cGeom*>(contact.first)->owner == car;
    const fvector towards = AxisOf(contact.frame, 2) * (isFirst ? -1.0f : 1.0f);
    encounter->brought    = std::max(encounter->brought, FDotProduct(m_velocity - other->body->mDQ, towards));
    const float most      = encounter->brought + room + lean * SecondsOf(*encounter);
    const float left      = std::clamp(most - FVectorNorm(&encounter->given), 0.0f, encounter->brought);
    velocity->z           = std::max(velocity->z, -left);

    encounter->given += *force * (other->body->inverseMass * SUBSTEP_TIME);
    if (FVectorNorm(&encounter->given) <= most)
        return;
    *force = {};
    LetPassThrough(car, std::min(shortest << std::min(m_timesCut++, doublings), longest));
}
