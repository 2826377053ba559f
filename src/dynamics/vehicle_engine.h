// The engine of a vehicle: its torque curve and limits, and the state that its control step advances in every substep.
//
//     UpdateEngine(&engine, throttle, airSpeed);                 // gives mTorque
//     AccelerateEngine(&engine, engine.mTorque - load);          // turns what is left into revolutions
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"

struct t_Script;

enum T_ENGINE_TYPE : uint16_t
{
    ENGINE_ORDINARY = 0,
    ENGINE_JET      = 1,        // its boost follows the throttle
};

enum T_ENGINE_STATE : int16_t
{
    ENGINE_OFF,
    ENGINE_IGNITING,
    ENGINE_RUNNING,
};

struct T_VALUE_PAIR
{
    int32_t value;
    int32_t refill;             // what a reset gives
};

struct T_ENGINE
{
    uint16_t type;              // T_ENGINE_TYPE

    // Running state
    int16_t  mState;            // T_ENGINE_STATE
    int16_t  mIgniCnt;          // substeps left until it runs
    int16_t  mCutCnt;           // substeps left without ignition
    int16_t  mCutDelay;         // substeps; for cuts that the vehicle makes
    float    mBoost;            // 0 to 1
    int32_t  mRpm;
    int32_t  mTurboRpm;
    float    mTorque;           // N m, of the last update
    float    temperature;       // K
    float    boostRequest;      // target of the ordinary kind, set by the vehicle
    T_VALUE_PAIR fuel;
    T_VALUE_PAIR boostReserve;

    // Settings
    int16_t  ignitionSteps;     // substeps
    int32_t  idleRpm;
    int32_t  middleRpm;
    int32_t  maxRpm;
    int32_t  limiterMargin;     // rpm below the maximum at which the limiter cuts; 0 no limiter
    int32_t  overRev;           // rpm allowed above the maximum
    float    idleTorque;        // N m at the three points
    float    middleTorque;
    float    maxTorque;
    float    frictionConstant;  // N m
    float    frictionQuadratic; // N m for (1000 rpm)^2
    float    boostFactor;       // more torque by full boost
    float    boostResponse;     // a second
    float    inertia;           // kg m^2
    float    heatFactor;
};

void InitEngineParams(T_ENGINE* engine);
void ResetEngine(T_ENGINE* engine);         // off, cold and full

// The line "MOTOR" or "JET" of a vehicle script's section "Handlers". Reading resets the engine.
void RegisterEngineHandlers(T_ENGINE* engine, t_Script* script, const char* name);
void WriteEngineSection(const T_ENGINE* engine, t_Script* script, const char* name);

// --- Once a substep. The throttle goes from 0 to 255.
void UpdateEngine(T_ENGINE* engine, int32_t throttle, float airSpeed);
void AccelerateEngine(T_ENGINE* engine, float netTorque);       // N m
void UpdateEngineCutoff(T_ENGINE* engine, int32_t newRpm);      // through the rev limiter

// --- What it can do
float EngineTorque(const T_ENGINE* engine, int32_t throttle, int32_t rpm, float boost);
float EngineMaxValue(const T_ENGINE* engine);                   // N m, with full boost
float EngineMaxPower(const T_ENGINE* engine);                   // metric horsepower, with full boost

// --- What replays and network states keep of it
uint32_t EngineStateSize();
void     SaveEngineState(const T_ENGINE* engine, cByteWriter& stream);
void     LoadEngineState(T_ENGINE* engine, cByteReader& stream);
