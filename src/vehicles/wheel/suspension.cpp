/*
 * Turns the ground's plane under a wheel into a load, and the tyre's answer into a force on the
 * car. Step leads: it finds the compression in the car's axes, poses the wheel, sums spring,
 * damper and anti-roll bar, then runs the wheel. That compression also sets bump steer and scrub,
 * and may lie outside the travel. The damper remembers its last stroke, so Step must run once a
 * substep.
 */
#include "vehicles/wheel/suspension.h"

#include <algorithm>

#include "dynamics/described_fields.h"
#include "dynamics/timing.h"
#include "vehicles/units.h"
#include "vehicles/wheel/wheel.h"
#include "vuzivov/exact_math.h"

// --- Spring and damper

float cSpring::Force(float newCompression, float travel)
{
    constexpr float stopStiffness = 100000.0f;  // N/m
    constexpr float mostStopForce = 10000.0f;   // N; what is harder is left to the hull
    // With 0.2 m of travel the stop begins at 0.18 m, so a compression of 0.19 m adds 0.01 *
    // 100000 = 1000 N.
    const float stop = std::clamp((newCompression - (travel - BUMP_STOP_LENGTH)) * stopStiffness, 0.0f, mostStopForce);
    compression = std::min(newCompression, travel);
    // Progression counts only under compression; a hanging wheel gets a plain linear pull.
    return compression * stiffness * (1.0f + progression * std::max(compression, 0.0f)) + stop;
}

float cDamper::Force(float newCompression, float travel)
{
    // A wheel in the air reports about -2000 m. Unclamped, its landing would read as an enormous
    // velocity.
    const float stroke = std::clamp(newCompression, 0.0f, travel);
    velocity = (stroke - lastCompression) * SUBSTEP_RATE;
    lastCompression = stroke;
    return velocity * (velocity > 0.0f ? bumpRate : reboundRate) * (1.0f + progression * stroke);
}

// --- The element

void cSuspension::SetTravel(float low, float high)
{
    // Keeps the travel above zero, since Step divides by it.
    if (high <= low)
        return;
    lowTravel = low;
    highTravel = high;
}

void cSuspension::Reset()
{
    compression = spring.compression = damper.lastCompression = damper.velocity = mBs = 0.0f;
    ratio = previousRatio = ratioExtended;
    mW = {mount.x, mount.y, lowTravel};
    if (kind == SUSPENSION_RIGID_AXLE)
        mCamber = 0.0f;
}

// The wheel steers about the kingpin, which the camber leans to the side and the caster to the back.
void cSuspension::PlaceWheel(cWheel* wheel, float height) const
{
    const auto turn = [](float angle) { return angle != 0.0f ? ExactSinCos(angle) : T_SINE_COSINE{0.0f, 1.0f}; };
    const T_SINE_COSINE caster = turn(mCaster), camber = turn(mCamber), steering = turn(mSteeringAngle + mToe + mBs);
    // These three are perpendicular unit vectors, so steering only has to mix left and back. With
    // all angles at zero they are the car's x, y and z.
    const fvector kingpin = {camber.sine, camber.cosine * caster.sine, camber.cosine * caster.cosine};
    const fvector left = {camber.cosine, -camber.sine * caster.sine, -camber.sine * caster.cosine};
    const fvector back = {0.0f, caster.cosine, -caster.sine};

    FMATRIX& pose = wheel->body->worldMatrix;
    AxisOf(pose, 0) = left * steering.cosine + back * steering.sine;
    AxisOf(pose, 1) = back * steering.cosine - left * steering.sine;
    AxisOf(pose, 2) = kingpin;
    PositionOf(pose) = wheel->body->mQ = {mount.x, mount.y, height};
}

// How far the wheel must come up its slider to just touch the ground's plane. Ground that faces away doesn't move it.
static float CompressionOn(const T_TYRE_CONTACT& ground, const cSuspension& element, float radius)
{
    if (ground.normal.z <= 0.0f)
        return 0.0f;
    const fvector bottom = {element.mount.x, element.mount.y, element.lowTravel - radius};
    // Dividing by normal.z turns a distance along the normal into one along the slider: 0.04 m at
    // a normal.z of 0.8 gives 0.05 m.
    return std::clamp(FDotProduct(ground.point - bottom, ground.normal) / ground.normal.z, -NO_GROUND_DEPTH, NO_GROUND_DEPTH);
}

float cSuspension::Step(T_RIGID_BODY* car, cWheel* wheel, const fvector& groundPoint, const fvector& groundNormal)
{
    constexpr float mostSpin = 10000.0f;        // rad/s
    constexpr float mostBumpSteer = 10.0f * RAD_PER_DEGREE;

    // The ground is taken relative to the car first: far from the world's origin a float has few digits left for it.
    T_TYRE_CONTACT contact;
    const fvector  fromCar = groundPoint - car->mQ;
    ApplyFMatrixRotFV(&car->inverseMatrix, &fromCar, &contact.point);
    ApplyFMatrixRotFV(&car->inverseMatrix, &groundNormal, &contact.normal);

    const float travel = Travel();
    compression = CompressionOn(contact, *this, wheel->radius);
    previousRatio = ratio;
    ratio = ratioExtended + (ratioCompressed - ratioExtended) * compression / travel;
    // Needs its limit in the air, where the compression is hugely negative, and must precede
    // PlaceWheel, which adds it to the steering.
    mBs = std::clamp(bumpSteerGain * compression, -mostBumpSteer, mostBumpSteer);

    // Only the pose is held within the travel. The spring gets the raw compression, so its stop
    // can push harder beyond the end.
    const float height = lowTravel + std::clamp(compression, 0.0f, travel);
    PlaceWheel(wheel, height);
    mW = {mount.x, mount.y, height - wheel->radius};
    contact.velocity = car->localVelocity + FCrossProduct(car->mLocalRotVel, mW);

    const float load = spring.Force(compression, travel) + damper.Force(compression, travel) + barForce;
    wheel->body->angularSpeedLimits = {car->mFlags & BODY_AWAKE ? mostSpin : 0.0f, 0.0f, 0.0f};
    wheel->body->mDQ = contact.velocity;
    // The tyre adds to the body's force, so the last substep's must be gone before the wheel runs.
    ClearBodyForces(wheel->body);
    wheel->Step(contact, load);
    AddLocalForce(car, mW, wheel->body->force);
    return load;
}

// --- State

static constexpr T_FIELD_DESC SUSPENSION_FIELDS[] = {
    {"mSteeringAngle", DESCRIBE_FIELD(cSuspension, mSteeringAngle, FIELD_FLOAT)},
    {"mToe", DESCRIBE_FIELD(cSuspension, mToe, FIELD_FLOAT)},
    {"mCaster", DESCRIBE_FIELD(cSuspension, mCaster, FIELD_FLOAT)},
    {"mCamber", DESCRIBE_FIELD(cSuspension, mCamber, FIELD_FLOAT)},
    {"mBs", DESCRIBE_FIELD(cSuspension, mBs, FIELD_FLOAT)},
    {"mW", DESCRIBE_FIELD(cSuspension, mW, FIELD_FLOAT)},
    {"lastCompression", DESCRIBE_FIELD(cSuspension, damper.lastCompression, FIELD_FLOAT)},
};
// The last stroke is stored because the damper's velocity is a difference from it; the compression
// is left out, since Step derives it anew.
static constexpr T_FIELD_TABLE SUSPENSION_TABLE = {SUSPENSION_FIELDS, std::size(SUSPENSION_FIELDS)};

uint32_t cSuspension::GetStateSize()
{
    return DescribedFieldsSize(SUSPENSION_TABLE);
}

void cSuspension::SaveState(cByteWriter& stream) const
{
    SaveDescribedFields(SUSPENSION_TABLE, this, stream);
}

void cSuspension::LoadState(cByteReader& stream)
{
    // Nothing is reset first, unlike in the tyre's LoadState.
    LoadDescribedFields(SUSPENSION_TABLE, this, stream);
}
