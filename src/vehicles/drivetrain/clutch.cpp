/*
 * Passes the whole demanded torque while the clutch holds, else only its sliding friction; the
 * state kept from the last call decides how it may lock.
 */
#include "vehicles/drivetrain/clutch.h"

#include <cmath>

#include "vehicles/units.h"

void cClutch::Set(float newRadius, float newForce, float newStaticFriction, float newDynamicFriction)
{
    *this = {newRadius, newForce, newStaticFriction, newDynamicFriction, CLUTCH_LOCKED};
}

float cClutch::Transmit(float engagement, float demand, float engineRate, float gearboxRate)
{
    constexpr float lockingSlip = 200.0f / RPM_PER_RAD_S;

    // Under even pressure the friction of a full disc acts at two thirds of its radius.
    const float capacity = engagement * force * radius * 2.0f / 3.0f;
    const float held = staticFriction * capacity;
    // Once slipping, it locks again only within 200 rpm. At zero engagement a locked one still
    // holds a demand of 0.
    const bool  locks = state == CLUTCH_LOCKED ? std::fabs(demand) <= held
                                               : std::fabs(demand) < held && std::fabs(gearboxRate - engineRate) < lockingSlip;
    state = locks ? CLUTCH_LOCKED : CLUTCH_SLIPPING;
    if (locks)
        return demand;
    // Negative when the gearbox turns faster than the engine.
    return (gearboxRate > engineRate ? -dynamicFriction : dynamicFriction) * capacity;
}
