/*
 * Runs a car's motor and jet for a substep, and can set the car rolling at a given speed. Both
 * engines go through RunEngine. JetStep also deals with the motor's damage: the jet's heat adds to
 * it, and the damage brings misfires, which cut the motor's ignition and hold back the automatic
 * gearbox. SetCarSpeed brings body, wheels, gear and engines to values that match.
 */
#include "vehicles/engines.h"

#include <algorithm>

#include "dynamics/timing.h"
#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vuzivov/random.h"

constexpr uint8_t FULL_THROTTLE = 255;

void InitJet(T_JET* jet)
{
    *jet = {};
    InitEngineParams(jet);
    jet->overRev = 0;
    jet->inertiaFactor = 1.0f;
}

bool HasJet(const cCar* car)
{
    return car->jet.idleTorque > 0.0f;
}

// --- A substep

// A race is too short to run out of anything.
static void RunEngine(T_ENGINE* engine, uint8_t throttle, const cCar* car)
{
    UpdateEngine(engine, throttle, car->ForwardSpeed());
    // Filled up again after each update, so neither runs down from one substep to the next.
    engine->fuel.value = engine->fuel.refill;
    engine->boostReserve.value = engine->boostReserve.refill;
}

void MotorStep(T_ENGINE* motor, cCar* car)
{
    const T_DEVICE_RECORD& controls = car->device.record;
    const uint8_t pedal = car->drivetrain.gearbox.mMode & GEARBOX_PEDALS_SWAPPED ? controls.mBrake : controls.mAccel;
    // With no wheel on the ground the motor gets no throttle, whatever the pedal.
    RunEngine(motor, car->chassis.mNbWheelContact != 0 ? pedal : 0, car);
}

static void Overheat(cCar* car, float excess)
{
    constexpr float damageByExcess = 0.00001f;      // in a substep, for each K
    float& damage = car->chassis.damage[DAMAGE_MOTOR];
    damage = std::min(damage + excess * damageByExcess, 1.0f);
    car->dashboard.FlashDamage(DAMAGE_MOTOR, 1.0f);
}

// A broken motor misfires about once a second, for up to a quarter of one.
static void Misfire(cCar* car)
{
    constexpr float chance = 150.0f;                // of 32768, in a substep
    constexpr float longest = 15.0f * SUBSTEPS;
    const float damage = std::min(car->chassis.damage[DAMAGE_MOTOR], 1.0f);
    if (!(damage * chance > static_cast<float>(RandomSeeded(&GameLink.misfireSeed))))
        return;
    // The added 1 keeps the divisor above 0 when light damage makes the product less than 1.
    car->motor.mCutCnt = static_cast<int16_t>(RandomSeeded(&GameLink.misfireSeed) % (WholePart(longest * damage) + 1));
    car->drivetrain.gearbox.mCnt = car->motor.mCutCnt;
}

void JetStep(T_JET* jet, cCar* car)
{
    constexpr float boiling = 373.0f;               // K
    constexpr float afterburner = 0.8f;             // of its highest rpm, from where it lights

    // Taken before the jet runs, so the damage follows the heat that the last substep left.
    const float excess = jet->temperature - boiling;
    if (jet->boostTimer > 0)
    {
        --jet->boostTimer;
        jet->jetThrottle = FULL_THROTTLE;
        if (static_cast<float>(jet->mRpm) > afterburner * static_cast<float>(jet->maxRpm))
            jet->boostRequest = 1.0f;
    }
    RunEngine(jet, jet->jetThrottle, car);

    if (!TakesDamage(car))
        return;
    if (excess > 0.0f)
        Overheat(car, excess);
    Misfire(car);
}

// --- A flying start

static int16_t LowestGearFor(const cCar* car, float speed)
{
    const cGearBox& gearbox = car->drivetrain.gearbox;
    // At 6000 rpm and a radius of 0.3 m this is about 188 m/s. At 50 m/s a total ratio of 4 asks
    // for 200 and is too short, while 3 asks for 150 and fits.
    const float     topSpeed = static_cast<float>(car->motor.maxRpm) / RPM_PER_RAD_S * car->chassis.wheelRadiusRef;     // at a ratio of 1
    for (int16_t gear = GEAR_FIRST; gear < gearbox.mMaxGear; ++gear)
        if (topSpeed > speed * gearbox.TotalRatio(gear))
            return gear;
    return gearbox.mMaxGear;
}

static void StartJet(T_JET* jet)
{
    jet->mState = ENGINE_RUNNING;
    jet->boostRequest = 1.0f;
    jet->jetThrottle = FULL_THROTTLE;
    UpdateEngineCutoff(jet, jet->maxRpm);
}

void SetCarSpeed(cCar* car, float speed)
{
    cGearBox& gearbox = car->drivetrain.gearbox;
    // The gear comes first, since TotalRatio below uses it; likewise the wheels must have their
    // spin before StepTransmission reads it.
    gearbox.mGear = LowestGearFor(car, speed);
    gearbox.mMode &= ~GEARBOX_PEDALS_SWAPPED;
    car->body->localVelocity = {0.0f, -speed, 0.0f};
    ApplyFMatrixRotFV(&car->body->worldMatrix, &car->body->localVelocity, &car->body->mDQ);
    for (cWheel& wheel : car->chassis.Wheels())
    {
        wheel.tire.mSr = 0.0f;
        wheel.SetSpin(speed / wheel.tire.mRl);
    }
    // A car that is to stand still keeps its engines as they are.
    if (!(speed > 0.0f))
        return;

    car->body->mFlags |= BODY_AWAKE;
    car->motor.mState = ENGINE_RUNNING;
    gearbox.clutch.Lock();
    // No torque is shared out here; the call is for the mean spin, from which the motor's rpm
    // follows.
    UpdateEngineCutoff(&car->motor, WholePart(gearbox.TotalRatio() * StepTransmission(car, 0.0f) * RPM_PER_RAD_S));
    if (HasJet(car))
        StartJet(&car->jet);
}
