#include "vehicles/wheel/tyre.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dynamics/body.h"
#include "dynamics/described_fields.h"
#include "dynamics/world.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/matrix.h"

// Slip is a velocity over the rolling speed, and means nothing near a standstill. Below this speed, in m/s, the side slip is
// measured against it instead, which makes the tyre a damper, and the wheel always grips lengthways.
constexpr float CREEP_SPEED = 0.5f;
constexpr float MOST_SLIP_RATIO = 4.0f;

// --- Settings

void cTire::Reset()
{
    static_cast<T_TYRE_STATE&>(*this) = {.mRl = RU, .mT = ambient, .mTd = TD0, .pressure = P0};
}

void cTire::WidthChange(float width)
{
    constexpr float stiffnessByWidth = 0.3f;    // exponent: a wider patch is shorter in its sticking part
    C0 *= ExactPow(width / W, stiffnessByWidth);
    W = width;
}

void cTire::RadiusChange(float radius)
{
    const float scale = radius / RU;
    L0 *= scale;
    C0 *= std::sqrt(scale);
    RU = mRl = radius;
}

// --- Grip and stiffness

float T_TEMPERATURE_CURVE::At(float temperature) const
{
    const bool  isCold = temperature <= reference;
    const float way = (temperature - reference) / ((isCold ? COLD : HOT) - reference);
    return warm + ((isCold ? cold : hot) - warm) * way;
}

// Load sensitivity: friction follows a power of the load. That has no end towards no load, so a line goes on from a quarter.
static float LoadSensitivity(float relativeLoad, float exponent)
{
    constexpr float lightLoad = 0.25f, slope = 0.4f;
    return ExactPow(std::max(relativeLoad, lightLoad), exponent) + slope * std::max(lightLoad - relativeLoad, 0.0f);
}

// The grip is that of a thin layer of soft rubber, of which nobody misses the first. What lies below it lasts for ever.
float cTire::Worn() const
{
    constexpr float felt = 0.012f, bald = 0.08f;        // of the tread worn off
    return std::clamp((1.0f - mTd / TD0 - felt) / (bald - felt), 0.0f, 1.0f);
}

float cTire::Condition() const
{
    return KUSTT.At(mT) * (1.0f - KUSTD * Worn());
}

T_TYRE_GRIP cTire::Coefficients(float wheelLoad, float speed) const
{
    constexpr float mostRelativeLoad = 8.0f;
    constexpr float leastStiffness = 100.0f;    // N/rad

    const float friction = UC0 * LoadSensitivity(wheelLoad / FV0, PUC) * gripFactor * Condition();

    // The air inside is an ideal gas in a fixed volume.
    const float hotPressure = pressure * mT / ambient;
    const float byPressure = 1.0f + KCSP * (hotPressure - P0) / P0;
    const float bySpeed = speed > V0 && KCSV != 0.0f ? 1.0f + KCSV * ExactLog(speed / V0) * std::numbers::log10e_v<float> : 1.0f;
    const float byLoad = ExactExp(KCSFV * (1.0f - std::min(wheelLoad / FV1, mostRelativeLoad)));
    const float treadStiffness = C0 * byPressure * bySpeed * KCSTT.At(mT);

    // The shear of a sticking tread grows evenly from the leading edge: its integral over the patch is c L^2 / 2.
    const float stiffness = 0.5f * L0 * L0 * treadStiffness * byLoad * (1.0f - KCSTD * Worn()) * stiffnessFactor;
    return {wheelLoad, std::max(friction, 0.0f), std::max(stiffness, leastStiffness)};
}

// --- Sideways

T_CORNERING cTire::LateralForce(const T_TYRE_GRIP& grip, float camber) const
{
    constexpr float trailGain = 40.0f;          // only the steering wheel feels the aligning torque, and this is its scale
    constexpr float camberFade = 0.2f;          // of the thrust, for each critical slip

    // Combined slip: tread that spins or skids has less left for the side.
    const float used = mSr >= 0.0f ? KCSSRACC * std::min(mSr, 1.0f) : KCSSRBRAKE * std::min(-mSr, 1.0f);
    const float rest = std::max(1.0f - used, 0.0f);
    const float left = KCSSRPOWER == 1.0f ? rest : ExactPow(rest, KCSSRPOWER);
    const float stiffness = grip.corneringStiffness * left;
    const float limit = grip.friction * left * grip.load;
    if (!(stiffness > 0.0f && limit > 0.0f))
        return {};

    // The trailing edge begins to slide when the force of a fully sticking patch is half the friction limit.
    const float slip = std::fabs(latVelocity) / std::max(std::fabs(longVelocity), CREEP_SPEED);     // tangent of the slip angle
    const float sticking = stiffness * slip;
    const float overCritical = 2.0f * sticking / limit;
    const float against = latVelocity > 0.0f ? -1.0f : 1.0f;

    // A leaning tyre pushes towards its lean, less so the more of it slides.
    const float camberStiffness = grip.corneringStiffness * KCCCS * std::max(1.0f - camberFade * overCritical, ROLL_OFF);
    const float thrust = camberStiffness * std::clamp(-camber, -MAX_CAMBER, MAX_CAMBER);

    // All of it sticks: the shear is a triangle, whose centre lies L / 6 behind the wheel's. That is the pneumatic trail.
    if (overCritical <= 1.0f)
        return {against * sticking + thrust, against * trailGain * sticking * L0 / 6.0f};

    // Only this share of the patch still sticks. The force nears the limit while the trail shrinks: the steering goes light.
    const float stuck = 1.0f / overCritical;
    const float force = limit * (1.0f - 0.5f * stuck);
    const float torque = L0 * (limit * stuck * (1.0f / 4.0f - stuck / 6.0f) + thrust / 6.0f);
    return {against * force + thrust, against * trailGain * torque};
}

// --- Lengthways

// Stiffest when it rolls straight ahead, and up to nine times softer at an angle or backwards.
float cTire::SlipCompliance(const T_TYRE_GRIP& grip) const
{
    constexpr float mostSoftening = 8.0f;
    constexpr float referenceLoad = 10000.0f;   // N, at which it is as stiff lengthways as sideways
    const float travelAngle = ExactAtan2(longVelocity, latVelocity) + 0.5f * std::numbers::pi_v<float>;
    const float softening = std::min(std::fabs(KCSXALPHA * travelAngle), mostSoftening);
    return (1.0f + softening) * referenceLoad / (grip.corneringStiffness * grip.load);
}

void cTire::SpinFreely(T_RIGID_BODY* wheel, float netBraking)
{
    float&      spin = wheel->mLocalRotVel.x;
    const float before = spin;
    spin -= wheel->inverseInertia.x * netBraking * SUBSTEP_TIME;
    if (netBraking > 0.0f && before * spin <= 0.0f)
        spin = 0.0f;
    mSr = longVelocity != 0.0f ? std::clamp(SlipRatioAt(spin), -MOST_SLIP_RATIO, MOST_SLIP_RATIO) : 0.0f;
}

namespace
{
// What the ground gives a wheel lengthways. The more a braked one slides, the less it grips: a locked wheel brakes worse than one
// that still turns.
struct T_HOLD
{
    float direction;        // of the way: 1 forwards, -1 backwards
    float compliance;       // slip ratio for each N
    float limit;            // N
    bool  isBraked;

    float ForceAt(float slipRatio) const
    {
        constexpr float slidingLoss = 0.1f;     // of the limit, at a slip ratio of 1
        const float     left = isBraked ? limit * (1.0f - slidingLoss * std::min(std::fabs(slipRatio), 1.0f)) : limit;
        return std::clamp(slipRatio * direction / compliance, -left, left);
    }
};
}

// A gripping wheel settles at its slip within a millisecond, far too quickly to be integrated at 240 Hz. So it is solved as
// settled: the ground takes the force that the torques ask for, and the spin follows from the slip that this force needs.
// Only a wheel beyond the limit, or on its way back from there, is integrated with its inertia.
float cTire::LongitudinalForce(T_RIGID_BODY* wheel, const T_TYRE_GRIP& grip, float driveTorque, float brakeTorque)
{
    constexpr float settling = 0.95f;           // of the way to the settled slip, in a substep
    constexpr float braked = 0.9f;              // of the friction: no brake acts evenly round a turn, and the hardest moment counts

    float&      spin = wheel->mLocalRotVel.x;
    const float direction = longVelocity >= 0.0f ? 1.0f : -1.0f;
    const float drive = driveTorque > 0.0f ? std::max(driveTorque + direction * UR * rollingFactor * grip.load / mRl, 0.0f) : driveTorque;
    const float brake = spin < 0.0f ? -brakeTorque : brakeTorque;
    if (grip.load <= 0.0f)
    {
        SpinFreely(wheel, brake - drive);
        return 0.0f;
    }

    const float asked = (brake - drive) / mRl;
    const bool  isBraked = std::fabs(brake) > std::fabs(drive);
    const float limit = grip.friction * grip.load * (isBraked ? braked : 1.0f);
    const float compliance = SlipCompliance(grip);
    const T_HOLD hold = {direction, compliance, limit, isBraked};
    const bool  canHold = std::fabs(asked) <= limit;
    const bool  rolls = std::fabs(longVelocity) > CREEP_SPEED;
    const float slip = rolls ? SlipRatioAt(spin) : mSr;
    if (!rolls || (canHold && slip <= compliance * limit && std::fabs(slip) <= std::fabs(mSr)))
    {
        const float force = std::clamp(asked, -limit, limit);
        mSr += (force * direction * compliance - mSr) * settling;
        spin = SpinAt(mSr);
        return force;
    }

    const float given = hold.ForceAt(slip);
    const float before = spin;
    spin += (given - asked) * mRl * wheel->inverseInertia.x * SUBSTEP_TIME;

    // Brakes stop a wheel, they don't turn it round.
    const bool isSlowed = before >= 0.0f ? asked > given : asked < given;
    if (isSlowed && isBraked && before * spin <= 0.0f)
        spin = 0.0f;

    // A wheel that has passed through free rolling has found its grip again.
    mSr = SlipRatioAt(spin);
    if (canHold && mSr * slip <= 0.0f)
        mSr = asked * direction * compliance;
    mSr = std::clamp(mSr, -MOST_SLIP_RATIO, MOST_SLIP_RATIO);
    spin = SpinAt(mSr);
    return hold.ForceAt(mSr);
}

float cTire::SlipLimit(uint32_t level)
{
    constexpr float loose = 0.4f, tight = 0.1f;
    const float limit = level == 1 ? loose : tight;
    if (level == 0 || mSr <= limit)
        return 1.0f;
    mSr = limit;
    return 0.0f;
}

// --- Carrying, rolling and wearing

// The carcass is a spring, which the speed stiffens and a side force softens. It bottoms out on the rim.
float cTire::LoadedRadius(float wheelLoad, float sideForce, float speed) const
{
    constexpr float deepest = 0.9f;             // of the radius, whatever the section's height says
    const float bottom = std::min(H, deepest * RU);
    if (wheelLoad <= 0.0f)
        return RU;
    const float stiffness = KT0 * (1.0f + KKTV * speed) * (1.0f - KKTCY * sideForce / wheelLoad);
    return RU - (stiffness > 0.0f ? std::min(wheelLoad / stiffness, bottom) : bottom);
}

// The rubber's hysteresis. It holds a car back only while that rolls forward; a gently driven wheel pays it from its torque.
void cTire::ResistRolling(T_RIGID_BODY* wheel, float driveTorque) const
{
    const float resistance = UR * rollingFactor * load;
    const float paid = mRl * driveTorque;
    if (longVelocity < 0.0f && resistance > 0.0f)
        wheel->force.y += paid > 0.0f && resistance > paid ? resistance - paid : resistance;
}

// The shear stress in the patch heats the tread and wears it. The air cools it, more with the square of the speed.
void cTire::WearAndCool(float frictionForce, const fvector& velocity)
{
    constexpr float heatByStress = 1e-7f;       // K in a substep for each Pa
    constexpr float leastSpeed = 1.0f;          // m/s
    constexpr float mostWorn = -100.0f;
    constexpr float cooling = 0.001f, wind = 0.0001f;

    const float heat = std::fabs(longVelocity) > leastSpeed ? frictionForce * heatByStress / (L0 * W) : 0.0f;
    mTd = std::max(mTd - WearSpeed * heat, mostWorn);

    const cGas& air = DynamicsWorld->air;
    mT += cooling * CoolingFactor * (1.0f + wind * FDotProduct(velocity, velocity)) * air.conductivity * (air.temperature - mT) + heat;
}

// --- A substep

void cTire::Step(T_RIGID_BODY* wheel, float wheelLoad, float driveTorque, float brakeTorque, const T_TYRE_CONTACT& contact)
{
    lateralForce = longitudinalForce = load = 0.0f;
    const float    carried = std::max(wheelLoad, 0.0f);
    const fvector& axle = AxisOf(wheel->worldMatrix, 0);
    fvector        lengthways = FCrossProduct(contact.normal, axle);
    if (FVectorNormal(&lengthways, &lengthways) == 0.0f)        // it lies on its side
    {
        mRl = LoadedRadius(carried, 0.0f, std::fabs(contact.velocity.y));
        WearAndCool(0.0f, contact.velocity);
        return;
    }
    const fvector sideways = FCrossProduct(lengthways, contact.normal);
    latVelocity = FDotProduct(sideways, contact.velocity);
    longVelocity = FDotProduct(lengthways, contact.velocity);
    load = wheelLoad;

    const T_TYRE_GRIP grip = Coefficients(carried, std::fabs(longVelocity));
    const T_CORNERING cornering = LateralForce(grip, ExactAsin(FDotProduct(contact.normal, axle)));
    const float       traction = LongitudinalForce(wheel, grip, driveTorque, brakeTorque);

    // The friction circle: both forces shrink alike until together they fit.
    const float asked = std::sqrt(cornering.force * cornering.force + traction * traction);
    const float limit = grip.friction * carried;
    const float scale = asked > limit ? limit / asked : 1.0f;
    lateralForce = cornering.force * scale;
    longitudinalForce = traction * scale;
    if (wheelLoad > 0.0f)
    {
        wheel->force += sideways * lateralForce + lengthways * longitudinalForce + contact.normal * wheelLoad;
        wheel->torque.z += cornering.aligningTorque;
        ResistRolling(wheel, driveTorque);
    }
    mRl = LoadedRadius(carried, lateralForce, std::fabs(longVelocity));
    WearAndCool(asked, contact.velocity);
}

// --- State

static constexpr T_FIELD_DESC TYRE_FIELDS[] = {
    {"mRl", DESCRIBE_FIELD(T_TYRE_STATE, mRl, FIELD_FLOAT)},
    {"mT", DESCRIBE_FIELD(T_TYRE_STATE, mT, FIELD_FLOAT)},
    {"mTd", DESCRIBE_FIELD(T_TYRE_STATE, mTd, FIELD_FLOAT)},
    {"mSr", DESCRIBE_FIELD(T_TYRE_STATE, mSr, FIELD_FLOAT)},
};
static constexpr T_FIELD_TABLE TYRE_TABLE = {TYRE_FIELDS, std::size(TYRE_FIELDS)};

uint32_t cTire::GetStateSize()
{
    return DescribedFieldsSize(TYRE_TABLE);
}

void cTire::SaveState(cByteWriter& stream) const
{
    SaveDescribedFields(TYRE_TABLE, static_cast<const T_TYRE_STATE*>(this), stream);
}

void cTire::LoadState(cByteReader& stream)
{
    Reset();
    LoadDescribedFields(TYRE_TABLE, static_cast<T_TYRE_STATE*>(this), stream);
}

bool cTire::CompareState(cByteReader& recorded) const
{
    return CompareWithRecorded(TYRE_TABLE, static_cast<const T_TYRE_STATE*>(this), recorded);
}
