// A tyre. Sideways it is a brush model with even pressure along the contact patch: the tread sticks at the leading edge and
// slides from where its shear stress reaches the friction limit. Lengthways it is a spring in the slip ratio, which saturates.
// The two meet in the friction circle. Grip and stiffness depend on load, speed, pressure, temperature, wear and the ground.
//
// Its frame: "long" lies in the road along the wheel's plane and points BACK, "lat" lies across it. A tyre that rolls
// forward therefore has a negative longVelocity, and a positive longitudinalForce brakes.
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"
#include "vuzivov/vector.h"

struct t_Script;
struct T_RIGID_BODY;

// A factor by temperature: straight lines from freezing over the reference to boiling, and on beyond them.
struct T_TEMPERATURE_CURVE
{
    static constexpr float COLD = 273.0f, HOT = 373.0f;     // K

    float At(float temperature) const;

    float reference;                // K
    float cold = 1.0f;              // the factors at the three temperatures
    float warm = 1.0f;
    float hot  = 1.0f;
};

// The section "Tire" of a tyre script, by its keys. The defaults are those of a truck's tyre.
struct T_TYRE_SETTINGS
{
    // Shape
    float W   = 0.32f;              // m, width
    float H   = 0.18f;              // m, section height: the greatest deflection
    float RU  = 0.48f;              // m, radius without load
    float L0  = 0.24f;              // m, length of the contact patch
    float P0  = 850000.0f;          // Pa, reference pressure
    float TD0 = 100.0f;             // tread depth when new, in percent

    // Carrying
    float KT0   = 1.0e6f;           // N/m, vertical stiffness
    float KKTV  = 0.0f;             // its gain for each m/s
    float KKTCY = 0.0f;             // its loss for each unit of lateral force over load
    float UR    = 0.01f;            // rolling resistance over load

    // Friction
    float UC0   = 1.0f;             // coefficient at the load FV0
    float FV0   = 13000.0f;         // N
    float PUC   = 0.0f;             // exponent of the load; negative, since rubber grips less under pressure
    float KUSTD = 0.0f;             // what a bald tyre has lost
    T_TEMPERATURE_CURVE KUSTT = {313.0f};

    // Cornering stiffness
    float C0    = 5.2e6f;           // N/m^2: of the tread, for each metre of the patch and metre of shear
    float FV1   = 13000.0f;         // N, reference load
    float KCSFV = 0.0f;             // falls by e^KCSFV for each FV1 of load
    float V0    = 20.0f;            // m/s, above which the speed counts
    float KCSV  = 0.0f;             // gain for ten times that speed
    float KCSP  = 0.0f;             // gain for twice the pressure
    float KCSTD = 0.0f;             // what a bald tyre has lost
    T_TEMPERATURE_CURVE KCSTT = {333.0f};

    // Camber thrust
    float KCCCS      = 0.0f;        // camber stiffness over cornering stiffness
    float MAX_CAMBER = 0.0f;        // rad; more gives no more thrust
    float ROLL_OFF   = 0.0f;        // share of it that a sliding tyre keeps

    // Combined slip
    float KCSXALPHA  = 20.0f;       // gain of the longitudinal compliance for each rad of slip angle
    float KCSSRACC   = 0.8f;        // lateral grip lost at a slip ratio of 1
    float KCSSRBRAKE = 0.6f;        // and by a locked wheel
    float KCSSRPOWER = 1.0f;        // exponent of what is left

    // Heat and wear
    float WearSpeed     = 0.1f;     // tread lost for each K of friction heat
    float CoolingFactor = 2.5f;
    float ambient       = 293.0f;   // K; of the air when the script was read
};

struct T_TYRE_STATE
{
    float mRl = 0.0f;               // m, loaded radius
    float mT  = 0.0f;               // K
    float mTd = 0.0f;               // tread depth
    float mSr = 0.0f;               // slip ratio: 0 rolls freely, -1 is locked, above 0 it spins
    float pressure = 0.0f;          // Pa, when cold

    // Of the ground under it
    float stiffnessFactor = 1.0f;
    float gripFactor      = 1.0f;
    float rollingFactor   = 1.0f;

    // Results of the last step
    float latVelocity       = 0.0f; // m/s, of the wheel over the ground
    float longVelocity      = 0.0f;
    float lateralForce      = 0.0f; // N
    float longitudinalForce = 0.0f;
    float load              = 0.0f; // negative while the wheel hangs
};

// Where a tyre meets the ground, in the car's axes.
struct T_TYRE_CONTACT
{
    fvector point;                  // any point of the ground's plane
    fvector normal;
    fvector velocity;               // of the wheel's carrier over the ground
};

// What the tyre can give under one load and at one speed.
struct T_TYRE_GRIP
{
    float load;                     // N
    float friction;                 // coefficient
    float corneringStiffness;       // N/rad
};

struct T_CORNERING
{
    float force;                    // N
    float aligningTorque;           // N m
};

class cTire : public T_TYRE_SETTINGS, public T_TYRE_STATE
{
public:
    cTire() { Reset(); }

    void ReadSection(t_Script* script);     // values that can't be a tyre's are reported and replaced by the defaults
    void Reset();                           // new and cold
    void WidthChange(float width);
    void RadiusChange(float radius);

    // One substep. Adds the tyre's forces to the wheel's body and gives that its new spin. Torques in N m.
    void Step(T_RIGID_BODY* wheel, float wheelLoad, float driveTorque, float brakeTorque, const T_TYRE_CONTACT& contact);

    // The parts of a step, which also serve to plot it. The forces follow from latVelocity, longVelocity and mSr.
    T_TYRE_GRIP Coefficients(float wheelLoad, float speed) const;
    float       Worn() const;                                       // 0 to 1 for a bald tyre
    float       Condition() const;                                  // what heat and wear have left of its friction
    T_CORNERING LateralForce(const T_TYRE_GRIP& grip, float camber) const;
    float       LongitudinalForce(T_RIGID_BODY* wheel, const T_TYRE_GRIP& grip, float driveTorque, float brakeTorque);
    float       SlipCompliance(const T_TYRE_GRIP& grip) const;      // slip ratio for each N of longitudinal force
    float       LoadedRadius(float wheelLoad, float sideForce, float speed) const;

    // For the helps, at their levels 0 to 2: the factor of the wheel's drive torque. A wheel that spins is held at the limit.
    float SlipLimit(uint32_t level);

    static uint32_t GetStateSize();
    void            SaveState(cByteWriter& stream) const;
    void            LoadState(cByteReader& stream);              // resets the rest
    bool            CompareState(cByteReader& recorded) const;   // true when equal; logs what differs

private:
    float SlipRatioAt(float spin) const { return -1.0f - spin * mRl / longVelocity; }
    float SpinAt(float slipRatio) const { return -(slipRatio + 1.0f) * longVelocity / mRl; }
    void  SpinFreely(T_RIGID_BODY* wheel, float netBraking);
    void  ResistRolling(T_RIGID_BODY* wheel, float driveTorque) const;
    void  WearAndCool(float frictionForce, const fvector& velocity);
};
