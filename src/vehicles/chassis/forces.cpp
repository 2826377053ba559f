// A substep of the chassis: from the driver's controls and the ground to the forces on the car's body.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "dynamics/geometry/geom_point_set.h"
#include "dynamics/parameters.h"
#include "dynamics/timing.h"
#include "vehicles/car.h"
#include "vehicles/chassis/helps.h"
#include "vehicles/units.h"
#include "vision/scene/material.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/fixed_angle.h"

namespace
{

struct T_HELP_LEVELS
{
    uint32_t abs, asr, esp;
};

}

// --- What the car is doing

static void SumDamage(float* damage)
{
    const float* springs = damage + DAMAGE_SUSPENSION;
    damage[DAMAGE_TOTAL] = std::max({damage[DAMAGE_TOTAL], 2.0f * (damage[DAMAGE_WHEEL] + damage[DAMAGE_WHEEL + 1]),
                                     springs[0] + springs[1] + springs[2] + springs[3], 4.0f * damage[DAMAGE_CHASSIS],
                                     4.0f * damage[DAMAGE_MOTOR]});
}

static void MeasureSlipAngle(cChassis* chassis)
{
    constexpr float leastSpeed = 1.0f;          // m/s
    const float speed = std::fabs(chassis->car->ForwardSpeed());
    const float beta = speed >= leastSpeed ? ExactAtan2(chassis->car->body->localVelocity.x, speed) : 0.0f;
    chassis->betaChange = beta - chassis->mBeta;
    chassis->mBeta = beta;
}

// The autopilot has levels of its own. To get off the grid its wheels may spin.
static T_HELP_LEVELS HelpLevels(const cChassis& chassis)
{
    constexpr uint16_t lastStepOfStart = 7;
    if (chassis.car->device.mode != DRIVING_AUTOPILOT)
        return {chassis.mABS, chassis.mASR, chassis.mESP};
    const bool starts = GameLink.countdownApplies && GameLink.countdown.CountDownCount <= lastStepOfStart;
    return {.abs = 2, .asr = starts ? 0u : 2u, .esp = 1};
}

// --- Steering

// From -1 to 1, positive to the left. A power curve makes it fine around the middle.
static float ReadSteering(cCar* car)
{
    cCarDevice& device = car->device;
    const float exponent = car->autopilotDrives ? 1.0f : device.steeringExponent;
    const float travel = static_cast<float>(std::abs(device.record.mTurn)) / 128.0f;
    const float amount = exponent == 1.0f ? travel : std::min(1.0f, ExactPow(travel, exponent));
    const float steering = device.record.mTurn > 0 ? -amount : amount;
    device.steerCommand = steering * FULL_LOCK;
    device.appliedTurn = device.record.mTurn;
    return steering;
}

// A rider in place of the real thing's countersteering: a PID controller holds the lean that the steering asks for, and the
// bars turn less with the speed. Returns what is left of the steering.
static float BalanceTwoWheeler(cChassis* chassis, float steering)
{
    constexpr float mostLean = 0.8f;            // its sine
    constexpr float mostLeanSpeed = 80.0f;      // m/s
    constexpr float integration = 0.01f;
    constexpr float damping = 200.0f;           // N m s, against pitch and yaw
    constexpr float fullBars = 45.0f * RAD_PER_DEGREE;

    cCar*         car = chassis->car;
    T_RIGID_BODY* body = car->body;
    const float   speed = FVectorNorm(&body->mDQ);
    const bool    rides = chassis->mNbWheelContact == 2 && car->ForwardSpeed() > 0.0f;
    const float   asked = rides ? 0.001f * GetDynParam(DYN_LEAN_GAIN) * std::min(speed, mostLeanSpeed) * steering * FULL_LOCK : 0.0f;
    const float   error = std::clamp(asked, -mostLean, mostLean) + AxisOf(body->worldMatrix, 0).z;
    chassis->bikeLeanIntegral = std::clamp(chassis->bikeLeanIntegral + error * integration, -mostLean, mostLean);
    const fvector& spin = body->mLocalRotVel;
    const float    righting = error * GetDynParam(DYN_KC) + chassis->bikeLeanIntegral * GetDynParam(DYN_KI) - spin.y * GetDynParam(DYN_KV);
    body->torque += {-spin.x * damping, righting, -spin.z * damping};

    steering /= std::max(0.01f * GetDynParam(DYN_FACTOR) * ExactPow(speed, 0.01f * GetDynParam(DYN_SPEED_FACTOR)), 1.0f);
    car->device.appliedTurn = static_cast<int8_t>(std::clamp(WholePart(-steering * INT8_MAX / fullBars), -INT8_MAX, INT8_MAX));
    return steering;
}

static void Steer(cChassis* chassis)
{
    float steering = ReadSteering(chassis->car);
    if (chassis->IsTwoWheeler())
        steering = BalanceTwoWheeler(chassis, steering);
    for (uint32_t slot = 0; slot < chassis->wheelCount; ++slot)
        chassis->suspensions[slot].mSteeringAngle = chassis->steeringGain[slot] * steering;
}

// --- Braking and driving

// The pedal follows a quarter of a cosine: gentle at first, and a little over 1 on the floor.
static float BrakePedalShare(const cCar* car)
{
    constexpr int32_t one = 4096, anglePerStep = 4;
    constexpr float   fullShare = 4000.0f;
    if (car->drivetrain.gearbox.mMode & GEARBOX_PEDALS_SWAPPED)
        return 0.0f;
    return static_cast<float>(one - FixedCos(anglePerStep * car->device.record.mBrake)) / fullShare;
}

// Air takes its time: it fills the brake chambers through long pipes, and leaves them again through valves beside them.
static void FillBrakeChambers(cChassis* chassis)
{
    constexpr float filling = 0.3f, emptying = 0.08f;      // s to two thirds of the way
    const float missing = BrakePedalShare(chassis->car) - chassis->brakePressure;
    chassis->brakePressure += missing * SUBSTEP_TIME / (missing > 0.0f ? filling : emptying);
}

// The hand brake's springs act at once, and on the rear wheels alone.
static void Brake(cChassis* chassis, uint32_t absLevel)
{
    FillBrakeChambers(chassis);
    const float share = chassis->mNbWheelContact == 0 ? 0.0f : chassis->handbrake ? 1.0f : chassis->brakePressure;
    const float balance = chassis->handbrake ? 0.0f : chassis->brakeBalance;
    for (uint32_t slot = 0; slot < chassis->wheelCount; ++slot)
        chassis->brakeTorque[slot] = chassis->FullBrakeTorque() * share * (chassis->IsFront(slot) ? balance : 1.0f - balance);
    if (!chassis->handbrake)
        ApplyABS(chassis, absLevel);
}

static void FireJet(cCar* car)
{
    constexpr float thrustByTorque = 10.0f;     // N for each N m, out of every pipe
    AccelerateEngine(&car->jet, car->jet.mTorque);
    if (car->jet.mTorque <= 0.0f)
        return;
    for (const T_PIPE& pipe : std::span(car->display.pipes, car->display.pipeCount))
        AddLocalForce(car->body, pipe.position, pipe.direction * (-thrustByTorque * car->jet.mTorque));
}

// Returns the torque that the differentials share, in N m. A car that stands for a real model has none.
static float Drive(cChassis* chassis, const T_HELP_LEVELS& levels)
{
    cCar*       car = chassis->car;
    cGearBox&   gearbox = car->drivetrain.gearbox;
    const float spin = StepTransmission(car, gearbox.TotalRatio() * car->motor.mTorque);
    if (chassis->mNbWheelContact != 0)
    {
        ApplyASR(chassis, levels.asr);
        ApplyESP(chassis, levels.esp);
    }
    if (chassis->handbrake && car->drivetrain.transmission.layout != DRIVE_FRONT)
        car->drivetrain.transmission.centre.Clear();
    if (car->device.link.type != LINK_NONE)
        return 0.0f;
    const float torque = gearbox.Couple(&car->motor, spin, car->device.record.mClutch);
    return car->device.mode != DRIVING_AUTOPILOT ? torque * std::max(GameLink.driveTorqueFactor, 1.0f) : torque;
}

// --- A wheel on the ground

const T_WHEEL_CONTACT& cChassis::ProbeWheel(uint32_t slot)
{
    const FMATRIX& pose = car->body->worldMatrix;
    T_PROBE&       probe = probes[slot];
    probe.mWorldPos = MovePoint(pose, probe.localPosition);
    probe.mLastWorldPos = probe.mWorldPos + AxisOf(pose, 2) * (2.0f * wheels[slot].radius);

    static constexpr T_TRIANGLE_LIST nothing = {};
    const T_TRIANGLE_LIST& ground = wheelShapes[slot] ? wheelShapes[slot]->triangles : nothing;
    const uint32_t         place = FindTouch(&probe, ground);
    if (place == ground.count)
    {
        surfaceType[slot] = NO_SURFACE;
        return contacts[slot] = {.point = car->body->mQ - fvector{0.0f, 0.0f, NO_GROUND_DEPTH}};
    }
    const fvector normal = NormalAt(ground, place);
    surfaceType[slot] = static_cast<uint8_t>(SurfaceAt(ground, place));
    return contacts[slot] = {ground.entries[place], probe.mWorldPos - normal * probe.depth, normal, probe.depth};
}

// Without damage a tyre is always new and at its working temperature.
static void PrepareTyre(cTire* tire, const T_SURFACE_PAIR& ground)
{
    constexpr float highSpeed = 100.0f;         // m/s
    if (!HasRaceOption(RACE_DAMAGE))
    {
        tire->mTd = tire->TD0;
        tire->mT = 0.5f * (tire->KCSTT.reference + tire->KUSTT.reference);
    }
    tire->stiffnessFactor = ground.g_cs;
    tire->gripFactor = ground.g_uC;
    tire->rollingFactor = ground.g_uR + (ground.g_uR_HighSpeed - ground.g_uR) * std::min(std::fabs(tire->longVelocity) / highSpeed, 1.0f);
}

// How loudly it slides: by its load, its speed sideways and its slip. A tyre that stands has a slip ratio as soon as it bears a force.
static int32_t SkidOf(const cCar* car, const cWheel& wheel, const cSuspension& suspension)
{
    constexpr float   fullLoad = 500.0f;
    constexpr float   slipSpeed = 50.0f;        // m/s that a locked wheel counts as
    constexpr float   slidesFrom = 1.0f;        // m/s that the truck drives
    constexpr int32_t quietest = 500;
    const float   load = fullLoad * suspension.spring.compression / suspension.Travel();
    const float   sideways = FDotProduct(car->body->localVelocity, AxisOf(wheel.body->worldMatrix, 0));
    const float   slip = wheel.tire.mSr * std::min(std::fabs(wheel.tire.longVelocity) / slidesFrom, 1.0f);
    const int32_t skid = WholePart(std::fabs(sideways) * load) + WholePart(std::fabs(slip * load * slipSpeed));
    return skid >= quietest && car->device.link.type == LINK_NONE ? skid : 0;
}

// A hit on the bump stop hurts with its energy.
static void BottomOut(cCar* car, uint32_t slot)
{
    constexpr float damageBySpeed = 0.005f;     // for each (m/s)^2
    const cSuspension& suspension = car->chassis.suspensions[slot];
    const float        speed = suspension.damper.velocity;
    if (suspension.spring.compression > suspension.Travel() - BUMP_STOP_LENGTH && speed > 0.0f && TakesDamage(car))
        CarWheelDamage(car, slot, speed * speed * damageBySpeed);
}

// Returns whether it carries load. An engine that drags acts as a brake, so that it can't turn a wheel backwards.
static bool RollWheel(cChassis* chassis, uint32_t slot, float driveTorque)
{
    constexpr float wornOut = 0.00001f;         // tread depth
    cCar*   car = chassis->car;
    cWheel& wheel = chassis->wheels[slot];
    PrepareTyre(&wheel.tire, chassis->SurfaceUnder(slot));
    if (car->motor.mTorque >= 0.0f)
        wheel.SetTorques(DriveShare(car, slot) * driveTorque, chassis->brakeTorque[slot]);
    else
        wheel.SetTorques(0.0f, chassis->brakeTorque[slot] + DriveShare(car, slot) * std::fabs(driveTorque));

    cSuspension&           suspension = chassis->suspensions[slot];
    const T_WHEEL_CONTACT& ground = chassis->contacts[slot];
    const bool carries = wheel.tire.mTd > wornOut && suspension.Step(car->body, &wheel, ground.point, ground.normal) > 0.0f;
    chassis->MoveWheelShape(slot);
    chassis->contacts[slot].skid = carries ? SkidOf(car, wheel, suspension) : 0;
    if (carries)
        BottomOut(car, slot);
    return carries;
}

// The anti-roll bar, a torsion bar between an axle's wheels: it presses the wheel that stands higher in the body to the ground,
// by as much as it takes from the other one's load. That is all that one has, so a bar never lifts a wheel. A broken chassis
// doesn't hold the bar.
static void TwistBar(cChassis* chassis, uint32_t left, float stiffness)
{
    cSuspension &one = chassis->suspensions[left], &other = chassis->suspensions[left + 1];
    const auto   springForce = [](const cSuspension& wheel) { return wheel.spring.stiffness * wheel.damper.lastCompression; };
    const float  spacing = one.mount.x - other.mount.x;
    const float  twist = (one.damper.lastCompression - other.damper.lastCompression) / spacing;
    const float  force = (1.0f - chassis->damage[DAMAGE_CHASSIS]) * stiffness * twist / spacing;
    one.barForce = std::clamp(force, -springForce(one), springForce(other));
    other.barForce = -one.barForce;
}

// Both wheels of a rigid axle lean with it, against the body.
static void LeanAxle(cChassis* chassis, uint32_t left)
{
    const fvector across = chassis->wheels[left].body->mQ - chassis->wheels[left + 1].body->mQ;
    if (chassis->suspensions[left].kind == SUSPENSION_RIGID_AXLE)
        chassis->suspensions[left].mCamber = chassis->suspensions[left + 1].mCamber = -ExactAtan2(across.z, across.x);
}

static void RollWheels(cChassis* chassis, float driveTorque, bool isHeld)
{
    const bool hasFrontAxle = chassis->frontWheelCount == 2, hasRearAxle = chassis->RearWheelCount() == 2;
    if (hasFrontAxle)
        TwistBar(chassis, 0, chassis->front.antiRoll);
    if (hasRearAxle)
        TwistBar(chassis, chassis->frontWheelCount, chassis->rear.antiRoll);

    chassis->mNbWheelContact = 0;
    for (uint32_t slot = 0; slot < chassis->wheelCount; ++slot)
    {
        chassis->mNbWheelContact += RollWheel(chassis, slot, driveTorque);
        if (isHeld)
            chassis->wheels[slot].SetSpin(0.0f);
    }
    if (hasFrontAxle)
        LeanAxle(chassis, 0);
    if (hasRearAxle)
        LeanAxle(chassis, chassis->frontWheelCount);
}

// --- The body

static void SwayDriver(cChassis* chassis)
{
    constexpr float fullSpeed = 50.0f, leastSpeed = 0.05f;      // m/s; a standing truck trembles, its driver doesn't
    constexpr float quick = 0.05f, settled = 0.01f, shift = 0.1f, steer = 0.005f;       // of the way, in a substep
    constexpr float lookAhead = 0.1f;                           // of the steering angle

    const T_RIGID_BODY& body = *chassis->car->body;
    const float speed = FVectorNorm(&body.mDQ);
    const float scale = speed >= leastSpeed && chassis->mNbWheelContact != 0 ? std::min(speed / fullSpeed, 1.0f) : 0.0f;
    fvector     acceleration;
    ApplyFMatrixRotFV(&body.inverseMatrix, &body.mDDQ, &acceleration);

    // Sideways the driver braces twice as hard as needed, and so leans into the bend.
    T_DRIVER_SWAY& sway = chassis->sway;
    sway.quick += (acceleration * scale - sway.quick) * quick;
    sway.settled += (fvector{2.0f * sway.quick.x, sway.quick.y, sway.quick.z} - sway.settled) * settled;
    sway.shift += (sway.quick - sway.shift) * shift;
    sway.steer += (chassis->car->device.steerCommand * lookAhead * scale - sway.steer) * steer;
}

// The spin limit keeps a tumbling body from gaining energy. On the grid it may only settle on its springs.
static void LimitMotion(cChassis* chassis, bool isHeld)
{
    constexpr float mostSpeed = 1000.0f;                                // m/s
    constexpr float carSpin = 8.0f * std::numbers::pi_v<float>, bikeSpin = 230.0f * RAD_PER_DEGREE;     // a second
    const float spin = chassis->IsTwoWheeler() ? bikeSpin : carSpin;
    const float freedom = isHeld ? 0.0f : 1.0f;
    chassis->car->body->speedLimits = {mostSpeed * freedom, mostSpeed * freedom, mostSpeed};
    chassis->car->body->angularSpeedLimits = {spin, spin, spin * freedom};
}

// --- Off its wheels

constexpr int16_t SECOND = SUBSTEPS * 1000 / FRAME_PERIOD;      // substeps, by the race's clock

static void CountUp(int16_t* count)
{
    if (*count < INT16_MAX)
        ++*count;
}

static void CountFlight(cChassis* chassis)
{
    const bool counts = chassis->mNbContact == 0 && chassis->car->device.playerKind == PLAYER_LOCAL && !IsRaceOverFor(chassis->car);
    if (counts && chassis->mNbWheelContact == 0)
        CountUp(&chassis->mFlyingCnt);
    else if (!counts || (chassis->mNbWheelContact == chassis->wheelCount && chassis->mFlyingCnt > SECOND))
        chassis->mFlyingCnt = 0;
}

// Where it can be respawned nobody waits for it to stop sliding. A truck that leans on a wall can't get off its side either.
static bool LiesOverturned(const cChassis& chassis)
{
    constexpr float resting = 0.5f;             // m/s
    constexpr float onItsSide = 0.3f;           // of its up axis
    const T_RIGID_BODY& body = *chassis.car->body;
    return chassis.mNbContact > 1 && chassis.mNbWheelContact < chassis.wheelCount - 1 && AxisOf(body.worldMatrix, 2).z < onItsSide &&
           (FVectorNorm(&body.mDQ) < resting || HasRaceOption(RACE_RESPAWN));
}

static void GiveUp(cCar* car)
{
    if (HasRaceOption(RACE_RESPAWN))
        return RequestRespawn(car, RESPAWN_ROUGH_GROUND);
    SetCarRaceMessage(car, RACE_MESSAGE_OVERTURNED, true);
    TakeCarOut(car);
}

static void WatchForTrouble(cChassis* chassis)
{
    CountFlight(chassis);
    if (chassis->car->device.playerKind != PLAYER_NETWORK && LiesOverturned(*chassis))
        CountUp(&chassis->mIdleCnt);
    else
        chassis->mIdleCnt = 0;
    if (chassis->mIdleCnt == SECOND && chassis->car->resultMessage == RACE_MESSAGE_NONE)
        GiveUp(chassis->car);
    chassis->mNbContact = 0;
}

// --- The whole

void cChassis::ChassisForceStep()
{
    const bool          isHeld = HasGameFlag(GAME_COUNTDOWN) && car->autopilot.mMode == AUTOPILOT_RACER;
    const T_HELP_LEVELS levels = HelpLevels(*this);
    SumDamage(damage);
    MeasureSlipAngle(this);
    if (mNoColCnt > 0)
        --mNoColCnt;

    Steer(this);
    if (mESP == 2 && mNbWheelContact != 0)
        ApplyAutoTurn(this);
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
        ProbeWheel(slot);
    Brake(this, levels.abs);
    const fvector2 feel = aero.AeroStep(car);
    FireJet(car);
    RollWheels(this, Drive(this, levels), isHeld);

    car->feedback.Update(car, feel);
    if (car->display.head)
        SwayDriver(this);
    LimitMotion(this, isHeld);
    WatchForTrouble(this);
}
