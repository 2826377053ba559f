// The chassis' start, its watched values and its saved state.
#include "vehicles/chassis/chassis.h"

#include <utility>

#include "dynamics/described_fields.h"
#include "vehicles/car.h"
#include "vehicles/units.h"

// --- The start

void cChassis::Reset()
{
    // The right side is complete before it is assigned, so the four helps' levels can be read from
    // the object that is being overwritten. Whatever isn't named here falls back to its default:
    // damage to 0, surfaceType to NO_SURFACE.
    static_cast<T_CHASSIS_STATE&>(*this) = {.mABS = mABS, .mASR = mASR, .mESP = mESP, .mASC = mASC};
    // Only now is the damage zero, so toe, springs and dampers come out as on an intact car.
    ApplyDamage();
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        wheels[slot].Reset();
        suspensions[slot].mSteeringAngle = 0.0f;
        ExtendWheel(slot);
        contacts[slot] = {};
        brakeTorque[slot] = 0.0f;
    }
    sway = {};
    aero.slipstream = 0.0f;
    car->drivetrain.transmission.Clear();
    Watch();
}

void cChassis::ExtendWheel(uint32_t slot)
{
    cSuspension& suspension = suspensions[slot];
    suspension.Reset();
    suspension.PlaceWheel(&wheels[slot], suspension.lowTravel);
    // The wheel's body must be in place first: MoveWheelShape copies its position to the collision
    // sphere.
    MoveWheelShape(slot);
}

void cChassis::ResetWheels()
{
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
    {
        cTire& tire = wheels[slot].tire;
        tire.mSr = tire.latVelocity = tire.longVelocity = 0.0f;
        contacts[slot] = {};
    }
}

// The tools show the car that was reset last.
void cChassis::Watch()
{
    constexpr const char* slips[MAX_WHEELS] = {"FL Slip", "FR Slip", "BL Slip", "BR Slip"};
    cGearBox& gearbox = car->drivetrain.gearbox;
    // Refresh fills the slip angle, the spin differences and the tyres' slips once a step; the
    // lock and the torques are watched where the drivetrain keeps them.
    AddUserValueCallback(&watched.beta, "Beta", -180, 180);
    AddUserValueCallback(&watched.esp, "ESP", -1000, 1000);
    AddUserValue(&car->drivetrain.transmission.rear.lock, "Rear Lock", 0, 1);
    AddUserValue(&watched.rearSpinDifference, "Rear Spd diff", -100, 100);
    AddUserValue(&watched.frontSpinDifference, "Front Spd diff", -100, 100);
    AddUserValueCallback(&gearbox.torqueIn, "Torque in", -8000, 8000);
    AddUserValueCallback(&gearbox.torqueOut, "Torque out", -10000, 10000);
    AddUserValueCallback(&gearbox.torqueDiff, "Torque diff", -20000, 20000);
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
        AddUserValue(&watched.slip[slot], slips[slot], -100, 800);
}

// --- Running

float cChassis::FullBrakeTorque() const
{
    return brakeFactor * car->body->mass;
}

void cChassis::Refresh()
{
    // Hands this step's hardest impact on and starts the next step from 0. A second call in the
    // same step would lose it, as previousImpact would become 0 too.
    previousImpact = std::exchange(impact, 0.0f);
    watched.beta = WholePart(mBeta / RAD_PER_DEGREE);
    watched.frontSpinDifference = wheels[1].Spin() - wheels[0].Spin();
    watched.rearSpinDifference = wheels[3].Spin() - wheels[2].Spin();
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
        watched.slip[slot] = 100.0f * wheels[slot].tire.mSr;
}

// --- State

static constexpr T_FIELD_DESC CHASSIS_FIELDS[] = {
    {"mBeta", DESCRIBE_FIELD(T_CHASSIS_STATE, mBeta, FIELD_FLOAT)},
    {"mABS", DESCRIBE_FIELD(T_CHASSIS_STATE, mABS, FIELD_U8)},
    {"mASR", DESCRIBE_FIELD(T_CHASSIS_STATE, mASR, FIELD_U8)},
    {"mESP", DESCRIBE_FIELD(T_CHASSIS_STATE, mESP, FIELD_U8)},
    {"mASC", DESCRIBE_FIELD(T_CHASSIS_STATE, mASC, FIELD_U8)},
    {"mIdleCnt", DESCRIBE_FIELD(T_CHASSIS_STATE, mIdleCnt, FIELD_S16)},
    {"mNoColCnt", DESCRIBE_FIELD(T_CHASSIS_STATE, mNoColCnt, FIELD_S16)},
    {"mNbContact", DESCRIBE_FIELD(T_CHASSIS_STATE, mNbContact, FIELD_S16)},
    {"mFlyingCnt", DESCRIBE_FIELD(T_CHASSIS_STATE, mFlyingCnt, FIELD_S16)},
    {"mNbWheelContact", DESCRIBE_FIELD(T_CHASSIS_STATE, mNbWheelContact, FIELD_S32)},
    {"mIsSlowCounter", DESCRIBE_FIELD(T_CHASSIS_STATE, mIsSlowCounter, FIELD_S32)},
    {"mAutoTurnFactor", DESCRIBE_FIELD(T_CHASSIS_STATE, mAutoTurnFactor, FIELD_S32)},
};
static constexpr T_FIELD_DESC  DAMAGE_FIELD = {"damage", DESCRIBE_FIELD(T_CHASSIS_STATE, damage, FIELD_FLOAT)};
static constexpr T_FIELD_DESC  SURFACE_FIELD = {"surfaceType", DESCRIBE_FIELD(T_CHASSIS_STATE, surfaceType, FIELD_U8)};
// The stream has other blocks between these fields, hence three tables. A member that none of them
// names, such as brakePressure, handbrake or impact, is neither saved nor loaded.
static constexpr T_FIELD_TABLE CHASSIS_TABLE = {CHASSIS_FIELDS, std::size(CHASSIS_FIELDS)};
static constexpr T_FIELD_TABLE DAMAGE_TABLE = {&DAMAGE_FIELD, 1};
static constexpr T_FIELD_TABLE SURFACE_TABLE = {&SURFACE_FIELD, 1};

// Stored states have a word for the type of each wheel's shape. That is a sphere's, and loading never changes it.
constexpr uint32_t SHAPE_TYPES_SIZE = MAX_WHEELS * sizeof(int32_t);
// SaveState writes plain zeros for these types, which is right only while the sphere's number is
// 0.
static_assert(GEOM_SPHERE == 0);

// Must agree with SaveState and LoadState block for block. All four slots count, so the size
// doesn't depend on wheelCount.
uint32_t cChassis::GetStateSize()
{
    return DescribedFieldsSize(CHASSIS_TABLE) + cTransmission::GetStateSize() + DescribedFieldsSize(DAMAGE_TABLE) +
           MAX_WHEELS * (wheels[0].GetStateSize() + cSuspension::GetStateSize()) + SHAPE_TYPES_SIZE + DescribedFieldsSize(SURFACE_TABLE);
}

void cChassis::SaveState(cByteWriter& stream)
{
    // The tables' offsets count from T_CHASSIS_STATE. It is the second base class, so its address
    // differs from that of the chassis itself.
    const T_CHASSIS_STATE* state = this;
    SaveDescribedFields(CHASSIS_TABLE, state, stream);
    car->drivetrain.transmission.SaveState(stream);
    SaveDescribedFields(DAMAGE_TABLE, state, stream);
    for (cWheel& wheel : wheels)
        wheel.SaveState(stream);
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
        stream.Write(int32_t{0});
    for (const cSuspension& suspension : suspensions)
        suspension.SaveState(stream);
    SaveDescribedFields(SURFACE_TABLE, state, stream);
}

void cChassis::LoadState(cByteReader& stream)
{
    T_CHASSIS_STATE* state = this;
    LoadDescribedFields(CHASSIS_TABLE, state, stream);
    car->drivetrain.transmission.LoadState(stream);
    LoadDescribedFields(DAMAGE_TABLE, state, stream);
    for (cWheel& wheel : wheels)
        wheel.LoadState(stream);
    // Four words of 4 bytes, 16 in all; without the skip the suspensions would be read from the
    // wrong place.
    stream.Skip(SHAPE_TYPES_SIZE);
    for (cSuspension& suspension : suspensions)
        suspension.LoadState(stream);
    LoadDescribedFields(SURFACE_TABLE, state, stream);

    // Toe and rates follow from the damage, so they are worked out again once it is loaded; the
    // collision spheres then follow the loaded wheels.
    ApplyDamage();
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
        MoveWheelShape(slot);
}
