#include "vehicles/chassis/helps.h"

#include <algorithm>
#include <cmath>

#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vuzivov/exact_math.h"

// --- One wheel

// Beyond the slip that the level allows, a wheel keeps as much of its brake as it has left of its spin.
static void EaseBrake(cChassis* chassis, uint32_t slot, uint32_t level)
{
    constexpr float loose = -0.6f, tight = -0.3f;
    const float slip = chassis->wheels[slot].tire.mSr;
    if (slip < (level == 1 ? loose : tight))
        chassis->brakeTorque[slot] *= 1.0f + std::max(slip, -1.0f);
}

static void EaseDrive(cChassis* chassis, uint32_t slot, uint32_t level)
{
    DriveShare(chassis->car, slot) *= chassis->wheels[slot].tire.SlipLimit(level);
}

void ApplyABS(cChassis* chassis, uint32_t level)
{
    for (uint32_t slot = 0; level != 0 && slot < chassis->wheelCount; ++slot)
        EaseBrake(chassis, slot, level);
}

void ApplyASR(cChassis* chassis, uint32_t level)
{
    for (uint32_t slot = 0; level != 0 && slot < chassis->wheelCount; ++slot)
        EaseDrive(chassis, slot, level);
}

// --- ESP

// In rad; positive when the car must turn further right. The steering asks for a slip angle, and the yaw rate and the
// growth of the slip angle damp the way there.
static float YawError(const cChassis& chassis, uint32_t level)
{
    constexpr uint8_t braking = 50;             // of the pedal
    constexpr float   mostAsked = 45.0f * RAD_PER_DEGREE;

    const T_ESP_SETTINGS&  esp = chassis.esp;
    const T_DEVICE_RECORD& controls = chassis.car->device.record;
    const float gain = controls.mBrake > braking ? esp.turnBrakeGain * controls.mBrake : esp.turnGain;
    const float asked = std::clamp(gain * controls.mTurn, -mostAsked, mostAsked);
    const float error = asked + esp.yawRateGain * chassis.car->body->mLocalRotVel.z - esp.betaGain * chassis.mBeta;
    return level == 2 ? error - 2.0f * esp.betaChangeGain * chassis.betaChange : error;
}

// To turn right, drive goes to the left wheel and the right one is braked. Engine braking goes the other way, and harder.
static void SteerByAxle(cChassis* chassis, cDifferential* differential, uint32_t left, float error, bool brakes, uint32_t level)
{
    constexpr float driveShift = 2.0f, dragShift = -10.0f;      // share for each rad
    constexpr float brakeShift = 2.0f;                          // full brakes for each rad

    ShiftDifferentialShares(differential, (chassis->car->motor.mTorque < 0.0f ? dragShift : driveShift) * error);
    const float fullBrake = chassis->FullBrakeTorque();
    const float shift = brakes ? brakeShift * error * fullBrake : 0.0f;
    float*      brake = chassis->brakeTorque;
    brake[left] = std::max(brake[left] - shift, 0.0f);
    brake[left + 1] = std::max(brake[left] + shift, 0.0f);      // from the left wheel's new torque: the handling counts on it
    for (const uint32_t slot : {left, left + 1})
    {
        EaseDrive(chassis, slot, level);
        EaseBrake(chassis, slot, level);
        brake[slot] = std::min(brake[slot], fullBrake);
    }
}

void ApplyESP(cChassis* chassis, uint32_t level)
{
    constexpr float deadBand = 15.0f * RAD_PER_DEGREE;
    constexpr float leastSpeed = 10.0f / KMH_PER_M_S;
    if (level == 0 || chassis->IsTwoWheeler())
        return;
    const float error = YawError(*chassis, level);
    chassis->watched.esp = WholePart(1000.0f * error);
    if (std::fabs(error) <= deadBand || chassis->car->ForwardSpeed() <= leastSpeed)
        return;

    cTransmission& transmission = chassis->car->drivetrain.transmission;
    const bool     slides = std::fabs(chassis->mBeta) > chassis->esp.betaThreshold;
    if (chassis->frontWheelCount == 2)
        SteerByAxle(chassis, &transmission.front, 0, error, level == 2, level);
    if (chassis->RearWheelCount() == 2)
        SteerByAxle(chassis, &transmission.rear, chassis->frontWheelCount, error, level == 2 || slides, level);
}

// --- The automatic turn

static void TurnAboutUpAxis(T_RIGID_BODY* body, float angle)
{
    const auto [s, c] = ExactSinCos(0.5f * angle);
    const auto [w, x, y, z] = body->mQuat;
    body->mQuat = {w * c - z * s, x * c + y * s, y * c - x * s, z * c + w * s};
    UpdateBodyDerived(body);
}

// No physics: a hand that helps a beginner off the wall. It pushes harder with the accelerator and while the body scrapes.
void ApplyAutoTurn(cChassis* chassis)
{
    constexpr float   slow = 20.0f, crawling = 5.0f, fastest = 40.0f;   // km/h
    constexpr int32_t period = FRAME_PERIOD, mostFactor = 1000, mostSlowTime = 1'000'000'000;
    constexpr float   aligned = 0.2f;           // sine of the angle to the track
    constexpr float   idleTurn = 0.01f, pedalTurn = 0.001f, scrapingTurn = 0.01f, mostTurn = 0.5f;      // degrees in a substep

    cCar*       car = chassis->car;
    const float speed = car->ForwardSpeed() * KMH_PER_M_S;
    chassis->mIsSlowCounter = speed < slow ? std::min(chassis->mIsSlowCounter, mostSlowTime) + period : 0;
    if (chassis->mNbWheelContact != chassis->wheelCount && speed >= crawling)
        return;
    const int64_t growth = chassis->mNbContact != 0 ? period * chassis->mNbContact : -period;
    chassis->mAutoTurnFactor = static_cast<int32_t>(std::clamp<int64_t>(chassis->mAutoTurnFactor + growth, 0, mostFactor));
    if (speed >= fastest || !car->autopilot.point)
        return;

    const fvector track = car->autopilot.point->direction * car->autopilot.mDirection;
    const float   toTheLeft = FDotProduct(track, AxisOf(car->body->worldMatrix, 0));
    const float   ahead = -FDotProduct(track, AxisOf(car->body->worldMatrix, 1));
    if (std::fabs(toTheLeft) < aligned)
        return;
    const float wanted = (idleTurn + pedalTurn * car->device.record.mAccel) * std::clamp(1.0f - ahead, 0.0f, 1.0f);
    const float degrees = std::min(wanted + scrapingTurn * static_cast<float>(chassis->mAutoTurnFactor), mostTurn);
    TurnAboutUpAxis(car->body, std::copysign(degrees * std::min(1.0f - speed / fastest, 1.0f) * RAD_PER_DEGREE, toTheLeft));
}
