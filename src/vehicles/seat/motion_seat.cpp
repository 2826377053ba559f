/*
 * Keeps the one motion seat that may exist and turns a car's movement into frames for it. Update
 * filters the acceleration at each call, and in one substep of a frame it hands the result to the
 * driver's SendFrame, which can ask back for gains, wheel heave and engine shake. Two ramps run
 * beside this, moved by StepRamps: one fades the motion, the other counts the platform's rise.
 * Nothing is sent while the seat isn't open.
 */
#include "vehicles/seat/motion_seat.h"

#include <algorithm>
#include <cmath>

#include "dynamics/world.h"
#include "exec/core/bytes.h"
#include "network/clock.h"
#include "vehicles/car.h"
#include "vehicles/seat/seat_drivers_internal.h"

constexpr int16_t RAMP_IN  = -2;        // a frame
constexpr int16_t RAMP_OUT = 1;
constexpr float   CRAWL    = 3;         // (m/s)^2 below which the acceleration fades out: a braked car trembles

cMotionSeat* MotionSeat;

cMotionSeat* CreateMotionSeat(uint32_t type, cMotionSeat* custom)
{
    // The old seat is deleted before the new one is chosen, so custom has to be another object
    // than the present seat.
    ReleaseMotionSeat();
    switch (type)
    {
    case SEAT_GENERIC_UDP:      return MotionSeat = NewGenericUDPSeat();
    case SEAT_FORCE_DYNAMICS:   return MotionSeat = NewForceDynamicsSeat();
    case SEAT_DBOX:             return MotionSeat = NewDBoxSeat();
    case SEAT_SARVOK:           return MotionSeat = NewSarvokSeat();
    case SEAT_CUSTOM:           return MotionSeat = custom;
    default:                    return nullptr;
    }
}

void ReleaseMotionSeat()
{
    if (MotionSeat)
    {
        MotionSeat->FadeOut();
        MotionSeat->Stop();
    }
    delete MotionSeat;
    MotionSeat = nullptr;
}

// --- Settings

void WriteMotionSettings(const T_MOTION_SETTINGS& settings, cByteWriter* writer)
{
    // 11 gains, 1 speed and 4 floats of 4 bytes make the 28 of MOTION_SETTINGS_SIZE.
    // ReadMotionSettings has to take them in the same order.
    writer->Write(settings.gains, sizeof(settings.gains));
    writer->Write(settings.maximumAxisSpeed);
    for (const float limit : {settings.rollLimit, settings.pitchLimit, settings.heaveLimit, settings.yawLimit})
        writer->Write(limit);
}

void ReadMotionSettings(T_MOTION_SETTINGS* settings, cByteReader* reader)
{
    reader->Read(settings->gains, sizeof(settings->gains));
    settings->maximumAxisSpeed = reader->Read<int8_t>();
    for (float* limit : {&settings->rollLimit, &settings->pitchLimit, &settings->heaveLimit, &settings->yawLimit})
        *limit = reader->Read<float>();
}

float cMotionSeat::GainFactor(T_MOTION_GAIN gain) const
{
    // Divided as a float: a gain of 5 gives 10^0.5, about 3.16, where whole numbers would give
    // 10^0 = 1.
    return std::pow(10.0f, float(settings.gains[gain]) / 10);
}

// --- Ramps

static void StepRamp(T_SEAT_RAMP* ramp)
{
    // Stops at both ends, so a finished ramp can go on being stepped: 1 with a step of -2 gives 0,
    // not -1.
    ramp->value = int16_t(std::clamp<int32_t>(ramp->value + ramp->step, 0, ramp->maximum));
}

static void StartRamp(T_SEAT_RAMP* ramp, int16_t step)
{
    ramp->step = step;
    StepRamp(ramp);
}

void cMotionSeat::FadeIn()
{
    if (opened)
        StartRamp(&fadeRamp, RAMP_IN);
}

void cMotionSeat::FadeOut()
{
    if (opened)
        StartRamp(&fadeRamp, RAMP_OUT);
}

void cMotionSeat::Start()
{
    if (!opened)
        return;
    StartRamp(&startRamp, RAMP_IN);
    started = true;
}

void cMotionSeat::Stop()
{
    if (!opened)
        return;
    StartRamp(&startRamp, RAMP_OUT);
    started = false;
}

void cMotionSeat::StepRamps()
{
    StepRamp(&fadeRamp);
    StepRamp(&startRamp);
}

bool cMotionSeat::IsSettled() const
{
    // A seat that isn't open counts as settled, or a countdown would wait for ramps that never
    // start.
    return !opened || (startRamp.value == 0 && fadeRamp.value == 0);
}

float cMotionSeat::GetMotionFade() const
{
    // The ramp counts down towards full motion: 120 gives 0, 30 gives 0.75 and 0 gives 1.
    return float(fadeRamp.maximum - fadeRamp.value) / float(fadeRamp.maximum);
}

float cMotionSeat::GetMotionGain() const
{
    return GainFactor(MOTION_GAIN_MASTER) * GetMotionFade();
}

// --- The car's motion

static fvector GetSeatAcceleration(cCar* car)
{
    cMotionFilters& motion       = car->feedback.motion;
    const float     squaredSpeed = FDotProduct(car->body->mDQ, car->body->mDQ);
    // At 1.5 m/s the square is 2.25, which lets 2.25 / 3 = 75% through; from about 1.73 m/s on,
    // all of it passes.
    const fvector   raw          = car->body->meanLocalAcceleration * std::min(squaredSpeed / CRAWL, 1.0f);

    fvector filtered = {float(RunFilter(&motion.filters[MOTION_LATERAL], raw.x)),
                        float(RunFilter(&motion.filters[MOTION_LONGITUDINAL], raw.y)),
                        float(RunFilter(&motion.filters[MOTION_VERTICAL], raw.z))};
    if (filtered.y < 0)
        filtered.y *= motion.accelerationBoost;
    return filtered;
}

void cMotionSeat::Update(cCar* car)
{
    if (!opened)
        return;
    // Stands before the test of the substep so that the filters get a sample at every call; inside
    // it they would see one a frame.
    const fvector acceleration = GetSeatAcceleration(car);
    if (DynamicsWorld->substep == SEAT_SUBSTEP)
        SendFrame({car, acceleration, NetworkClock(), (DynamicsWorld->flags & (DYN_RUNNING | DYN_PAUSED)) == DYN_RUNNING});
}

float cMotionSeat::WheelHeave(const T_SEAT_FRAME& frame, uint32_t slot)
{
    static_assert(std::extent_v<decltype(kerbTurns)> == MAX_WHEELS);
    const T_FILTER*         filters    = frame.car->feedback.motion.filters;
    const cSuspension&      suspension = frame.car->chassis.suspensions[slot];
    const T_WHEEL_VIBRATION vibration  = GetWheelVibration(frame.car, slot);

    // At most one of the two waves isn't 0, as each answers to its own kind of ground. KerbWave
    // moves kerbTurns[slot] on, so a second call in a frame would double the wave's pace.
    const float wave   = RoughGround(vibration, frame.Seconds()) + KerbWave(vibration, &kerbTurns[slot]);
    const float road   = vibration.amplitude * filters[MOTION_ROAD_VIBRATION].gain * wave;
    const float spring = filters[MOTION_SUSPENSION].gain * SuspensionDeflection(suspension) / suspension.Travel();
    return GainFactor(MOTION_GAIN_ROAD) * road + GainFactor(MOTION_GAIN_SUSPENSION) * spring;
}

// One wave for each turn of the crankshaft.
float cMotionSeat::EngineShake(const T_SEAT_FRAME& frame)
{
    const float wave = StepWave(&engineTurns, frame.car->motor.mRpm / 60.0);
    return GainFactor(MOTION_GAIN_ENGINE) * frame.car->feedback.motion.engineVibrationGain * wave;
}
