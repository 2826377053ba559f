/*
 * Runs an engine in substeps of 1/240 s. UpdateEngine makes torque from the throttle, the boost
 * and the revolutions that the last substep left; AccelerateEngine then turns the net torque into
 * new revolutions, which pass through UpdateEngineCutoff. The limiter there acts back on the
 * torque by a count of cut substeps that UpdateEngine works off. One field table serves the size,
 * saving and loading of the state.
 */
#include "dynamics/vehicle_engine.h"

#include <algorithm>
#include <numbers>

#include "dynamics/described_fields.h"
#include "dynamics/forced_engine.h"
#include "dynamics/timing.h"
#include "dynamics/world.h"

constexpr float FULL_THROTTLE = 255.0f;

// Between two points of a curve. A section without length has the value of its end.
static float Interpolate(int32_t x, int32_t from, int32_t to, float atStart, float atEnd)
{
    if (to == from)
        return atEnd;
    // Not clamped: an x outside the section follows the same line on. Between 100 N m at 1000 rpm
    // and 300 at 5000, 2000 rpm gives 100 + 200 * 1000 / 4000 = 150.
    return atStart + (atEnd - atStart) * static_cast<float>(x - from) / static_cast<float>(to - from);
}

static float Friction(const T_ENGINE* engine, int32_t rpm)
{
    // With the default constants, 5000 rpm costs 1 + 0.88 * 25 = 23 N m.
    const float thousands = static_cast<float>(rpm) * 0.001f;
    return engine->frictionConstant + engine->frictionQuadratic * thousands * thousands;
}

// --- Making

void InitEngineParams(T_ENGINE* engine)
{
    *engine = {
        .mCutDelay = 25,
        .fuel = {200000, 200000},
        .boostReserve = {200000, 200000},
        .ignitionSteps = 90,
        .idleRpm = 1000,
        .maxRpm = 10000,
        .overRev = 100,
        .frictionConstant = 1.0f,
        .frictionQuadratic = 0.88f,
        .boostFactor = 1.0f,
        .boostResponse = 4.0f,
        .inertia = 255.0f,
        .heatFactor = 6.0f,
    };
}

void ResetEngine(T_ENGINE* engine)
{
    engine->mState = ENGINE_OFF;
    engine->mIgniCnt = 0;
    engine->mCutCnt = 0;
    engine->mBoost = 0.0f;
    engine->mRpm = 0;
    engine->mTorque = 0.0f;
    engine->boostRequest = 0.0f;
    // Refills come from the settings, so those must be in place before a reset.
    engine->fuel.value = engine->fuel.refill;
    engine->boostReserve.value = engine->boostReserve.refill;
    engine->temperature = DynamicsWorld->air.temperature;
}

// --- A substep

static void Ignite(T_ENGINE* engine)
{
    // Held at 0 until the engine runs, because UpdateEngineCutoff lifts an igniting engine to its
    // idle speed in between.
    engine->mRpm = 0;
    // An engine that is off returns before the count is touched. With 90 ignition steps the 90th
    // call starts it, after 0.375 s; a count of 0 or 1 starts it at once.
    if (engine->mState != ENGINE_IGNITING || --engine->mIgniCnt > 0)
        return;
    engine->mState = ENGINE_RUNNING;
    engine->mRpm = engine->idleRpm;
}

static void Use(T_VALUE_PAIR* store, float amount)
{
    // Whole units only: 3.19 takes 3, and the store stops at 0.
    store->value = std::max(store->value - static_cast<int32_t>(amount), 0);
}

static void UpdateBoost(T_ENGINE* engine, float throttle, float target)
{
    float response = engine->boostResponse;
    if (engine->type == ENGINE_JET)
    {
        // A jet answers up to three times as fast between middle and top speed, twice as fast
        // again when the throttle is shut, and takes no notice of the boost request.
        constexpr float slowest = 1.0f, fastest = 3.0f;
        if (engine->mRpm >= engine->middleRpm)
            response *= Interpolate(engine->mRpm, engine->middleRpm, engine->maxRpm, slowest, fastest);
        if (throttle == 0.0f)
            response *= 2.0f;
        target = 1.0f;
    }
    // Must follow the jet's branch, which would otherwise set the target back to 1.
    if (engine->boostReserve.value == 0)
        target = 0.0f;
    // Closes a share of the gap in each substep: a response of 4 gives 4 / 240, or a sixtieth. The
    // clamp keeps a large response from overshooting.
    engine->mBoost += (target * throttle / FULL_THROTTLE - engine->mBoost) * std::clamp(response * SUBSTEP_TIME, 0.0f, 1.0f);

    constexpr float use = 500.0f;               // a second
    // Full boost at full throttle takes 531 units a substep, so a reserve of 200000 lasts about
    // 1.6 s.
    Use(&engine->boostReserve, engine->mBoost * throttle * SUBSTEP_TIME * use);
}

static void UpdateTemperature(T_ENGINE* engine, float throttle, float airSpeed)
{
    constexpr float wind = 0.0002f;             // how much more the air cools with the square of its speed
    constexpr float warming = 1.2e-7f;          // of the work done
    constexpr float pace = 4.0f;                // a second

    const cGas& air = DynamicsWorld->air;
    const float boost = engine->mTorque > 0.0f ? engine->boostFactor * engine->mBoost + 1.0f : 1.0f;
    const float heat = Friction(engine, engine->mRpm) + boost * throttle * static_cast<float>(engine->mRpm) * engine->heatFactor;
    // An airSpeed of 50 makes the cooling 1 + 0.0002 * 2500 = 1.5 times that of still air.
    const float cooling = air.conductivity * (1.0f + wind * airSpeed * airSpeed);
    engine->temperature += ((air.temperature - engine->temperature) * cooling + heat * warming) * pace * SUBSTEP_TIME;
}

void UpdateEngine(T_ENGINE* engine, int32_t throttle, float airSpeed)
{
    // Cleared first, so an engine that is off or igniting gives no torque.
    engine->mTorque = 0.0f;
    if (engine->mState == ENGINE_OFF && throttle != 0)
    {
        engine->mState = ENGINE_IGNITING;
        engine->mIgniCnt = engine->ignitionSteps;
    }
    if (engine->mState != ENGINE_RUNNING)
    {
        Ignite(engine);
        return;
    }

    float boostTarget = engine->boostRequest;
    // During a cut the engine only brakes by its friction and its boost fades. A jet ignores the
    // zero target, but the zero throttle has the same effect.
    if (engine->mCutCnt != 0)
    {
        --engine->mCutCnt;
        throttle = 0;
        boostTarget = 0.0f;
    }
    const float gas = static_cast<float>(throttle);
    UpdateBoost(engine, gas, boostTarget);
    // Uses the boost just updated but the revolutions of the last substep; the new ones need the
    // load, which only the caller knows.
    engine->mTorque = EngineTorque(engine, throttle, engine->mRpm, engine->mBoost);

    constexpr float use = 0.0005f;              // a second and revolution
    Use(&engine->fuel, SUBSTEP_TIME * gas * static_cast<float>(engine->mRpm) * use);
    UpdateTemperature(engine, gas, airSpeed);
}

void UpdateEngineCutoff(T_ENGINE* engine, int32_t newRpm)
{
    constexpr float   boostMargin = 4000.0f;    // rpm by which full boost lifts the limit
    constexpr int32_t leastMargin = 200;        // rpm
    if (engine->mState == ENGINE_OFF || engine == ForcedEngine.engine)
    {
        engine->mRpm = engine->mState == ENGINE_OFF ? 0 : ForcedEngine.rpm;
        return;
    }
    if (engine->limiterMargin >= 1)
    {
        // Boost narrows the margin. With a maximum of 10000 and a margin of 3000 the limit is 7000
        // without boost, 9000 at half boost and 9800 at full, where the least margin holds.
        const int32_t margin = engine->limiterMargin - static_cast<int32_t>(boostMargin * engine->mBoost);
        const int32_t limit = engine->maxRpm - std::max(margin, leastMargin);
        // Tests the speed from before this substep, so the revolutions can pass the limit once
        // before they are set back to it. The cut then lasts four substeps, one whole step.
        if (engine->mRpm > limit)
        {
            engine->mCutCnt = SUBSTEPS;
            engine->mRpm = limit;
            return;
        }
    }
    // The idle speed wins over everything else, so load can't stall a running engine.
    engine->mRpm = std::max(std::min(newRpm, engine->maxRpm + engine->overRev), engine->idleRpm);
}

void AccelerateEngine(T_ENGINE* engine, float netTorque)
{
    constexpr float leastInertia = 0.01f;       // kg m^2
    constexpr float rpm = 30.0f / std::numbers::pi_v<float>;    // of 1 rad/s
    constexpr float mostChange = 1e6f;          // rpm; beyond every engine's range, and well inside an integer's
    const float inertia = engine->inertia != 0.0f ? engine->inertia : leastInertia;
    // With an inertia of 0.25, 100 N m give 400 / 240 * 9.55 = 15.9, cut to 15 rpm. The limits
    // keep the cast in range, and this order of arguments turns a NaN into mostChange.
    const float change = std::max(-mostChange, std::min(mostChange, SUBSTEP_TIME * netTorque / inertia * rpm));
    UpdateEngineCutoff(engine, engine->mRpm + static_cast<int32_t>(change));
}

// --- What it can do

static float CurveTorque(const T_ENGINE* engine, int32_t rpm)
{
    if (rpm <= engine->idleRpm)
        return Interpolate(rpm, 0, engine->idleRpm, 0.0f, engine->idleTorque);
    if (rpm <= engine->middleRpm)
        return Interpolate(rpm, engine->idleRpm, engine->middleRpm, engine->idleTorque, engine->middleTorque);
    return Interpolate(rpm, engine->middleRpm, engine->maxRpm, engine->middleTorque, engine->maxTorque);
}

float EngineTorque(const T_ENGINE* engine, int32_t throttle, int32_t rpm, float boost)
{
    const float friction = Friction(engine, rpm);
    float torque = -friction;
    // The throttle blends from pure friction to the curve, which is thus what remains after
    // friction. With a friction of 20 and a curve of 200, throttle 51 gives -20 + 220 / 5 = 24 N
    // m. Above the maximum speed only friction is left, and boost never strengthens braking.
    if (rpm <= engine->maxRpm)
        torque += (CurveTorque(engine, rpm) + friction) * static_cast<float>(throttle) / FULL_THROTTLE;
    return torque > 0.0f ? torque * (engine->boostFactor * boost + 1.0f) : torque;
}

float EngineMaxValue(const T_ENGINE* engine)
{
    // The curve is straight between its points, so its peak is at one of them.
    return (engine->boostFactor + 1.0f) * std::max({engine->idleTorque, engine->middleTorque, engine->maxTorque});
}

float EngineMaxPower(const T_ENGINE* engine)
{
    constexpr float horsepower = 60.0f * 736.0f;        // W, for revolutions a minute
    float most = 0.0f;
    // Power can peak between the curve's points, so every speed is tried: 300 N m at 5000 rpm make
    // about 213 horsepower. That is thousands of torque calculations a call, too many for a
    // substep.
    for (int32_t rpm = 0; rpm < engine->maxRpm; ++rpm)
        most = std::max(most, static_cast<float>(rpm) * EngineTorque(engine, static_cast<int32_t>(FULL_THROTTLE), rpm, 1.0f));
    return most * 2.0f * std::numbers::pi_v<float> / horsepower;
}

// --- State

static constexpr T_FIELD_DESC ENGINE_FIELDS[] = {
    {"mState", DESCRIBE_FIELD(T_ENGINE, mState, FIELD_S16)},
    {"mIgniCnt", DESCRIBE_FIELD(T_ENGINE, mIgniCnt, FIELD_S16)},
    {"mCutCnt", DESCRIBE_FIELD(T_ENGINE, mCutCnt, FIELD_S16)},
    {"mCutDelay", DESCRIBE_FIELD(T_ENGINE, mCutDelay, FIELD_S16)},
    {"mBoost", DESCRIBE_FIELD(T_ENGINE, mBoost, FIELD_FLOAT)},
    {"mRpm", DESCRIBE_FIELD(T_ENGINE, mRpm, FIELD_S32)},
    {"mTurboRpm", DESCRIBE_FIELD(T_ENGINE, mTurboRpm, FIELD_S32)},
    {"mTorque", DESCRIBE_FIELD(T_ENGINE, mTorque, FIELD_FLOAT)},
    {"temperature", DESCRIBE_FIELD(T_ENGINE, temperature, FIELD_FLOAT)},
    {"fuel", DESCRIBE_FIELD(T_ENGINE, fuel.value, FIELD_S32)},
    {"boostReserve", DESCRIBE_FIELD(T_ENGINE, boostReserve.value, FIELD_S32)},
};
// Holds running state only: the curve and limits must already be set when a state is loaded.
static constexpr T_FIELD_TABLE ENGINE_TABLE = {ENGINE_FIELDS, std::size(ENGINE_FIELDS)};

uint32_t EngineStateSize()
{
    return DescribedFieldsSize(ENGINE_TABLE);
}

void SaveEngineState(const T_ENGINE* engine, cByteWriter& stream)
{
    SaveDescribedFields(ENGINE_TABLE, engine, stream);
}

void LoadEngineState(T_ENGINE* engine, cByteReader& stream)
{
    LoadDescribedFields(ENGINE_TABLE, engine, stream);

    // The state may come from anybody's replay.
    constexpr int32_t mostRpm   = 1'000'000;
    constexpr float   mostBoost = 100.0f;
    // Keeps the sum with AccelerateEngine's largest change far inside an int32_t.
    engine->mRpm                = std::clamp(engine->mRpm, 0, mostRpm);
    // In this order a NaN becomes 0; std::clamp would let it through.
    engine->mBoost              = std::max(0.0f, std::min(engine->mBoost, mostBoost));
    engine->fuel.value          = std::max(engine->fuel.value, 0);
    // UpdateBoost takes only exactly 0 as empty.
    engine->boostReserve.value  = std::max(engine->boostReserve.value, 0);
}
