// Everything between a car's body and the ground: wheels, suspension, steering, brakes, the driving helps, the air, and what
// of them is damaged. Wheels are counted by slots, the front ones first and left before right.
//
// The settings are plain fields. Code that changes one calls the operation named beside it, or cCar::SetupWheels for all.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "exec/core/bytes.h"
#include "vehicles/chassis/aerodynamics.h"
#include "vehicles/wheel/suspension.h"
#include "vehicles/wheel/wheel.h"
#include "vision/collision/collision_query.h"
#include "vision/collision/collision_surface_pairs.h"

constexpr uint32_t MAX_WHEELS = 4;
constexpr float    FULL_LOCK = 0.4712389f;      // rad, 27 degrees: what the full steering control asks for
constexpr uint8_t  NO_SURFACE = 255;

// Each from 0 (intact) to 1 (broken), the total to 4.
enum T_DAMAGE_SLOT : uint32_t
{
    DAMAGE_WHEEL      = 0,      // plus the wheel's slot, as the next
    DAMAGE_SUSPENSION = 4,
    DAMAGE_CHASSIS    = 8,
    DAMAGE_MOTOR      = 9,
    DAMAGE_TOTAL      = 10,
    DAMAGE_SLOTS      = 11,
};

// How the four outermost points of the collision hull are moved.
enum T_HULL_OPTIONS : uint8_t
{
    HULL_TO_SIDES          = 0x1,   // of the model
    HULL_TO_ENDS           = 0x2,
    HULL_TO_CENTRE_OF_MASS = 0x4,   // its height: a wall then doesn't tip the car over
};

// The line "Helps". ESP holds the slip angle at the one that the driver asks for.
struct T_ESP_SETTINGS
{
    float betaThreshold = 0.5235988f;   // rad of slip from which level 1 also brakes a rear wheel
    float turnGain = 0.005f;            // rad asked for by each step of steering
    float turnBrakeGain = 0.01f;        // the same while braking, for each step of the pedal
    float yawRateGain = 0.2f;           // s
    float betaGain = 1.0f;
    float betaChangeGain = 5.0f;
};

struct T_AXLE_SETTINGS
{
    std::string rim, tyre;              // names of their scripts
    float       springFactor = 0.0f;    // tenths of m/s^2 beyond gravity that use up a wheel's travel; SetSuspensionRates
    float       antiRoll = 0.0f;        // N m/rad
    float       toe = 0.0f;             // rad; SetWheelToe
};

struct T_CHASSIS_SETTINGS
{
    T_AXLE_SETTINGS front, rear;
    float   steeringGain[MAX_WHEELS] = {FULL_LOCK, FULL_LOCK};      // rad at full steering
    float   brakeBalance = 0.5f;        // the front wheels' share
    float   brakeFactor = 0.0f;         // N m for each kg of the car, on a front and a rear wheel together
    float   comFraction = 0.5f;         // of the weight on the front axle; SetCentreOfMass, as the next
    float   comHeight = 0.0f;           // m
    float   travelLength = 0.2f;        // m; SetTravelLength
    float   dampingRatio = 0.1f;        // s: bump and rebound rate together, over the stiffness; SetSuspensionRates
    float   wheelInertia = 1.0f;        // kg m^2 of the driveline, on every wheel; SetChassisWheelInertia
    uint8_t wheelScaleOption = 0;       // not 0: a rim's mass grows with the model's wheel
    uint8_t hullOptions = HULL_TO_SIDES | HULL_TO_ENDS | HULL_TO_CENTRE_OF_MASS;
    uint8_t contactOption = 0;          // not 0: against another truck only the boxes count, not hull against hull
    T_ESP_SETTINGS esp;
};

struct T_CHASSIS_STATE
{
    // The helps' levels, 0 (off) to 2. A reset keeps them.
    uint8_t mABS = 0;
    uint8_t mASR = 0;
    uint8_t mESP = 0;
    uint8_t mASC = 0;                   // holds a flying car level

    bool    handbrake = false;          // set by the device, as the next
    bool    airBrake = false;

    float   brakePressure = 0.0f;       // of the pedal's full one, as it has arrived at the wheels

    float   mBeta = 0.0f;               // rad, the body's slip angle; positive slides to the left
    float   betaChange = 0.0f;          // in the last substep
    float   bikeLeanIntegral = 0.0f;    // of a two-wheeler's balance
    int32_t mNbWheelContact = 0;        // wheels that carried load in the last substep
    int16_t mNbContact = 0;             // contacts of the body since then
    int16_t mIdleCnt = 0;               // substeps on its roof
    int16_t mNoColCnt = 0;              // substeps left in which it passes through other cars
    int16_t mFlyingCnt = 0;             // substeps that a local player has flown
    int32_t mIsSlowCounter = 0;         // milliseconds below 20 km/h
    int32_t mAutoTurnFactor = 0;        // 0 to 1000; grows while the body touches something
    float   impact = 0.0f;              // the hardest of this step
    float   previousImpact = 0.0f;      // and of the step before
    float   damage[DAMAGE_SLOTS] = {};
    uint8_t surfaceType[MAX_WHEELS] = {NO_SURFACE, NO_SURFACE, NO_SURFACE, NO_SURFACE};     // T_SURFACE_TYPE under each wheel
};

// What a wheel's probe found in the last substep, in the world.
struct T_WHEEL_CONTACT
{
    const T_COLLISION_TRIANGLE* triangle = nullptr;     // null in the air
    fvector point = {};                 // on the ground
    fvector normal = {0, 0, 1};
    float   gap = PROBE_MISSED;         // m: minus the compression
    int32_t skid = 0;                   // how loudly the tyre slides: 0, or 500 and more
};

// The body's accelerations as the driver's head follows them: m/s^2 in the car's axes, through three low-pass filters.
struct T_DRIVER_SWAY
{
    fvector quick = {};
    fvector settled = {};               // far slower: what the neck has braced against
    fvector shift = {};                 // a little slower than the first
    float   steer = 0.0f;               // rad by which the head looks into the bend
};

// For the tools' list of watched values.
struct T_WATCHED
{
    int32_t beta;                       // degrees
    int32_t esp;                        // its error, in thousandths of a rad
    float   frontSpinDifference;        // rad/s by which the right wheel is faster, as the next
    float   rearSpinDifference;
    float   slip[MAX_WHEELS];           // percent
};

class cChassis : public T_CHASSIS_SETTINGS, public T_CHASSIS_STATE
{
public:
    explicit cChassis(cCar* owner) : car(owner) {}

    void Reset();
    void ResetWheels();                 // forgets their slip and their ground
    void ExtendWheel(uint32_t slot);    // hangs it at the end of its travel, with the damper at rest

    bool     IsFront(uint32_t slot) const { return slot < frontWheelCount; }
    uint32_t RearWheelCount() const { return wheelCount - frontWheelCount; }
    bool     IsTwoWheeler() const { return wheelCount == 2; }
    float    FullBrakeTorque() const;   // N m
    std::span<cWheel>       Wheels() { return {wheels, wheelCount}; }
    std::span<const cWheel> Wheels() const { return {wheels, wheelCount}; }

    // What the ground under the wheel is to a tyre; in the air SURFACE_UNDEFINED.
    const T_SURFACE_PAIR& SurfaceUnder(uint32_t slot) const { return *GetSurfacePairProps(SURFACE_RUBBER, surfaceType[slot]); }

    // --- Its lines in a script's section "Handlers"
    void ReadOptions(t_Script* script);         // of the main script: "CHASSIS" and "Helps"
    void WriteOptions(t_Script* script);
    void ReadSetup(t_Script* script);           // of the set-up: "CHASSIS", "Steering", "SUSPENSION" and "AERODYNAMICS"
    void WriteSetup(t_Script* script);

    // --- What follows from the settings and the car's model
    void BindModel();                           // once: wheels, their shapes and the wings
    void SetCentreOfMass(float fraction, float height);
    void SetTravelLength(float length);
    void SetSuspensionRates();
    void SetWheelToe(uint32_t slot);
    void ApplyDamage();                         // both of these, for all wheels
    void SetupWheelDimensions();
    void SetEngineInertia(float inertia);
    void SetChassisWheelInertia(float inertia);
    float PlaceBetweenAxles(float fraction) const;      // y in the car's axes: 0 is the rear axle, 1 the front

    // --- Running
    void ChassisForceStep();                    // once a substep
    void Refresh();                             // once a step, last
    void MoveWheelShape(uint32_t slot);         // to where the wheel is

    // Looks for the ground under a wheel where the body stands now, among the triangles that the wheel's shape has
    // gathered. Fills its probe, its contact and its surfaceType.
    const T_WHEEL_CONTACT& ProbeWheel(uint32_t slot);

    // --- What replays and network states keep of it, with the transmission's
    uint32_t GetStateSize();
    void     SaveState(cByteWriter& stream);
    void     LoadState(cByteReader& stream);

    cCar* const     car;
    uint16_t        wheelCount = 0;             // 0, 2 or 4 when the car is built
    uint16_t        frontWheelCount = 0;
    float           wheelRadiusRef = 0.0f;      // m, of the first wheel
    cWheel          wheels[MAX_WHEELS];
    cSuspension     suspensions[MAX_WHEELS];
    cGeom*          wheelShapes[MAX_WHEELS] = {};   // in the car's collision shape; a wheel without one finds no ground
    T_PROBE         probes[MAX_WHEELS] = {};    // from the top of the fully extended wheel (mLastWorldPos) to its bottom
    T_WHEEL_CONTACT contacts[MAX_WHEELS];
    float           brakeTorque[MAX_WHEELS] = {};   // N m of the last substep
    cAerodynamics   aero;
    T_DRIVER_SWAY   sway;
    T_WATCHED       watched = {};

private:
    void Watch();
    void FindWheelShapes();
    void FitHull();

    std::vector<fvector*> m_hullCorners;        // in the car's collision shape
};

// Of the hull in the car's collision shape; none when it has no hull.
std::span<T_PROBE> HullPointsOf(const cCar* car);

// Of the tyre's band in the mesh of a model's wheel, in metres.
float MeasureWheelWidth(const t_object* wheel);
