// The forces of a steering wheel, in the device's scale of 0 to 32767. They are worked out anew in every substep; only the
// lateral force and the bumps carry over.
#include "vehicles/input/force_feedback.h"

#include <numbers>

#include "dynamics/device/drivers.h"
#include "vehicles/car.h"
#include "vehicles/script_line.h"
#include "vehicles/units.h"

constexpr int32_t FULL                = 32767;
constexpr int32_t LEAST_RESISTANCE    = 200;
constexpr float   LOAD_PER_METRE      = 50000;      // of a wheel's compression
constexpr float   AIRBORNE_LOAD       = 1000;       // a jump doesn't let the wheel go slack
constexpr float   LARGEST_TYRE_TERM   = 37700;
constexpr int32_t BUMP_DECAY          = 200;        // a substep
constexpr float   BUMP_PER_IMPACT     = 1000;
constexpr int32_t RESTING_PERIOD      = 100000;     // microseconds, as the next two
constexpr int32_t SHORTEST_PERIOD     = 2000;
constexpr int32_t BUMP_PERIOD         = 200000;
constexpr int32_t NOISE_SAMPLES       = 16;         // in one period of the vibration
constexpr float   PARKING_SPEED       = 4;          // km/h
constexpr float   CENTRING_SPEED      = 3;          // m/s, below which the direction of travel means nothing
constexpr float   LATERAL_SMOOTHING   = 0.1f;       // share of the way to the new force in a substep

// --- The script

constexpr char FEEDBACK_LINE[] = "ForceFeedback";

static void NameFields(cScriptLine& line, T_FEEDBACK_GAINS* gains)
{
    for (float* gain : {&gains->ffResistanceGain, &gains->ffVibrationGain, &gains->ffSpringGain, &gains->ffWheelTorqueGain,
                        &gains->ffAeroFeelGain, &gains->ffBumpGain})
        line.Field(gain, ANY_FACTOR);
    if (line.HasMore())
        line.Field(&gains->ffTyreForceGain, ANY_FACTOR);
}

void cForceFeedback::InitHandlers(t_Script* script)
{
    ReadScriptLine(script, FEEDBACK_LINE, [this](cScriptLine& line) { NameFields(line, this); });
    motion.InitHandlers(script);
}

void cForceFeedback::WriteHandlers(t_Script* script)
{
    WriteScriptLine(script, FEEDBACK_LINE, [this](cScriptLine& line) { NameFields(line, this); });
    motion.WriteHandlers(script);
}

// --- What the front wheels feel

namespace {

struct T_ROAD_FEEL
{
    float   load;           // how hard the ground resists a turn of the wheels
    float   wheelTorque;    // N m that turn them back
    float   tyreForce;      // left less right
    float   angle;          // radians between where they point and where they go
    int32_t vibration;      // of the rougher side, as the next two
    float   frequency;      // a hundred times the waves in a metre
    int32_t noise;
};

}

// A tyre that brakes or drives pulls on the steering by its scrub; a change of the scrub kicks it through the caster.
static float TyreForceTerm(const cWheel& wheel, const cSuspension& suspension)
{
    if (suspension.compression <= 0)
        return 0;
    const float kick = (suspension.ratio - suspension.previousRatio) * suspension.mCaster * FULL;
    return std::clamp(kick + suspension.ratio * std::abs(wheel.tire.longitudinalForce), -LARGEST_TYRE_TERM, LARGEST_TYRE_TERM);
}

static bool FeelWheel(T_ROAD_FEEL* feel, const cChassis& chassis, uint32_t slot)
{
    const float press = -chassis.contacts[slot].gap * LOAD_PER_METRE;
    if (press <= 0 || !chassis.contacts[slot].triangle)
        return false;
    const T_SURFACE_PAIR& ground = chassis.SurfaceUnder(slot);
    const cWheel&         wheel  = chassis.wheels[slot];

    const int32_t vibration = WholePart(ground.vib_ampl * press);
    if (slot == 0 || vibration > feel->vibration)
    {
        feel->vibration = vibration;
        feel->frequency = ground.vib_freq;
    }
    feel->noise = std::max(feel->noise, WholePart(ground.vib_rnd * press));
    feel->load += ground.turn_friction * press * 0.001f;
    feel->wheelTorque += wheel.body->torque.z;
    feel->tyreForce += (slot == 0 ? 1.0f : -1.0f) * TyreForceTerm(wheel, chassis.suspensions[slot]);
    feel->angle += std::atan2(wheel.tire.latVelocity, wheel.tire.longVelocity);
    return true;
}

// Of a car without a rudder, the flow along its side.
static float RudderAngle(const cCar* car)
{
    const auto    surface  = car->display.wings[AERO_RUDDER].isGiven ? AERO_RUDDER : AERO_BODY_SIDE;
    const float*  rudder   = car->chassis.aero.surfaces[surface].orientation.m;
    const fvector position = {rudder[12], rudder[13], rudder[14]};
    const fvector flow     = car->body->localVelocity + FCrossProduct(car->body->mLocalRotVel, position);
    return std::atan2(FDotProduct({rudder[8], rudder[9], rudder[10]}, flow), -FDotProduct({rudder[0], rudder[1], rudder[2]}, flow));
}

// Rolling forward and rolling backward are alike to a wheel.
static float FoldAngle(float angle)
{
    constexpr float PI = std::numbers::pi_v<float>;
    return angle >= PI / 2 ? angle - PI : angle <= -PI / 2 ? angle + PI : angle;
}

static T_ROAD_FEEL FeelRoad(const cCar* car)
{
    T_ROAD_FEEL feel{};
    uint32_t    touching = 0;
    for (uint32_t slot = 0; slot < std::min<uint32_t>(2, car->chassis.wheelCount); ++slot)
        touching += FeelWheel(&feel, car->chassis, slot);
    if (touching > 0)
        feel.angle /= float(touching);
    if (car->chassis.mNbWheelContact == 0)
    {
        feel.load  = AIRBORNE_LOAD;
        feel.angle = RudderAngle(car);
    }
    feel.angle = FoldAngle(feel.angle);
    return feel;
}

// --- The forces

// The gain acts fully on what is felt, but never makes what is kept grow.
int32_t cForceFeedback::CountBumps(const cCar* car)
{
    const int32_t bumps = std::max(std::max(bumpCounter, 0) - BUMP_DECAY, WholePart(car->chassis.previousImpact * BUMP_PER_IMPACT));
    bumpCounter         = WholePart(std::min(ffBumpGain, 1.0f) * float(bumps));
    return WholePart(ffBumpGain * float(bumps));
}

// The ground's ripples pass at the speed of the car; a knock is a slow, strong shake.
static void SetVibrations(T_FORCE_INPUT* forces, const T_ROAD_FEEL& road, int32_t bumps, float speed, float gain)
{
    const float strength = speed * 0.001f * gain;
    forces->vibration.x  = WholePart(float(road.vibration + bumps) * strength, 0, FULL);
    forces->noise.x      = WholePart(float(road.noise) * strength, 0, FULL);

    const float   frequency   = road.frequency * speed * 0.01f;
    const int32_t period      = frequency > 0 ? std::max(WholePart(1e6f / frequency), SHORTEST_PERIOD) : RESTING_PERIOD;
    const float   knock       = std::clamp(float(bumps) / BUMP_PER_IMPACT, 0.0f, 1.0f);
    forces->vibrationPeriod.x = WholePart((1 - knock) * float(period) + knock * BUMP_PERIOD);
    forces->noisePeriod.x     = forces->vibrationPeriod.x / NOISE_SAMPLES;
}

// Heavy while the tyres scrub on the spot, light once they roll, a little firmer with the speed, and lighter when they slide.
static int32_t Resistance(const cChassis& chassis, float load, float speed, float gain)
{
    const float kmh       = speed * KMH_PER_M_S;
    const float stiffness = kmh < PARKING_SPEED ? FULL - kmh * 2000 : kmh * 30 + 2000;
    float       slide     = 0;
    for (const float slip : {chassis.wheels[0].tire.mSr, chassis.wheels[1].tire.mSr})
        slide += slip < 0 ? -4 * slip : slip;
    return WholePart((load * stiffness * 0.0002f - slide * 2000) * gain, LEAST_RESISTANCE, FULL);
}

// The force fades in up to 10 m/s, and acts against the torque. The pitch control's force comes on top.
static int32_t LateralForce(int32_t previous, float torque, float speed, float pitchFeel)
{
    const float target = -torque * std::min(1.0f, speed * 0.1f);
    const float force  = float(previous) + (target - float(previous)) * LATERAL_SMOOTHING;
    return WholePart(force, -FULL, FULL) + WholePart(pitchFeel, -FULL, FULL);
}

// Of a real model nothing is felt: the wheel only centres.
static void SetLinkForces(T_FORCE_INPUT* forces, T_LINK_TYPE link, float springGain)
{
    const int32_t spring = link == LINK_SERIAL ? WholePart(springGain * FULL, -FULL, FULL) : FULL;
    forces->damping      = {LEAST_RESISTANCE, LEAST_RESISTANCE, LEAST_RESISTANCE};
    forces->spring       = {spring, spring, spring};
    if (link == LINK_SERIAL)
        forces->constantForce.x = 0;
}

void cForceFeedback::SetRoadForces(T_FORCE_INPUT* forces, const cCar* car, const fvector2& feel)
{
    const float       speed = std::abs(car->ForwardSpeed());
    const T_ROAD_FEEL road  = FeelRoad(car);
    const int32_t     bumps = CountBumps(car);
    SetVibrations(forces, road, HasRaceOption(RACE_COLLISION_VIBRATION) ? bumps : 0, speed, ffVibrationGain);
    forces->damping.x = Resistance(car->chassis, road.load, speed, ffResistanceGain);

    // The caster pulls the wheels towards the direction of travel.
    const int32_t spring   = WholePart(car->chassis.suspensions[0].mCaster * GameLink.springFactor * ffSpringGain * FULL, 0, FULL);
    forces->spring         = {spring, spring, spring};
    forces->springCentre.x = speed < CENTRING_SPEED ? 0 : road.angle * 0.5f;

    const float torque      = feel.x * 10 * ffAeroFeelGain + ffWheelTorqueGain * road.wheelTorque + ffTyreForceGain * road.tyreForce;
    forces->constantForce.x = LateralForce(forces->constantForce.x, torque, speed, feel.y);
}

void cForceFeedback::SetForces(const cCar* car, const fvector2& feel)
{
    const std::lock_guard lock(deviceLock);
    T_FORCE_INPUT*        forces = &car->device.device->forceInput;
    ClearDeviceState(forces);
    if (!HasGameFlag(GAME_FEEDBACK))
        return;
    if (car->device.link.type == LINK_NONE)
        SetRoadForces(forces, car, feel);
    else
        SetLinkForces(forces, car->device.link.type, ffSpringGain);
}

void cForceFeedback::Update(cCar* car, const fvector2& feel)
{
    if (car->device.playerKind != PLAYER_LOCAL || !car->device.device || car->player != GameLink.localPlayer)
        return;
    SetForces(car, feel);
    UpdateMotionFeed(car);
}
