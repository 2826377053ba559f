// An engine as a line of a script's section "Handlers".
#include <algorithm>

#include "dynamics/handler_line.h"
#include "dynamics/timing.h"
#include "dynamics/vehicle_engine.h"

constexpr int16_t  FIELDS = 35;
constexpr uint32_t UNUSED_FIELDS = 20;          // between the friction and the boost response
constexpr int32_t  FULL_TANK = 200000;

// The values in the order of the line: whole numbers, then factors, and behind the unused fields some more.
static constexpr int32_t T_ENGINE::*RPMS[] = {&T_ENGINE::idleRpm, &T_ENGINE::middleRpm, &T_ENGINE::maxRpm};
static constexpr float T_ENGINE::*FRICTION[] = {&T_ENGINE::frictionConstant, &T_ENGINE::frictionQuadratic};
static constexpr float T_ENGINE::*FACTORS[] = {
    &T_ENGINE::boostResponse, &T_ENGINE::inertia,   &T_ENGINE::heatFactor,  &T_ENGINE::idleTorque,
    &T_ENGINE::middleTorque,  &T_ENGINE::maxTorque, &T_ENGINE::boostFactor,
};
static constexpr int16_t T_ENGINE::*TIMES[] = {&T_ENGINE::ignitionSteps, &T_ENGINE::mCutDelay};

static void EngineCommand(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto* engine = UserOf<T_ENGINE>(cursor);
    engine->type = static_cast<uint16_t>(GetScriptNumber(&cursor));
    for (const auto rpm : RPMS)
        engine->*rpm = GetScriptNumber(&cursor);
    for (const auto factor : FRICTION)
        engine->*factor = GetScriptFloat(&cursor);
    for (uint32_t i = 0; i < UNUSED_FIELDS; ++i)
        GetScriptString(&cursor);
    for (const auto factor : FACTORS)
        engine->*factor = GetScriptFloat(&cursor);

    // Times are written with six decimals: a substep must not get lost by that.
    constexpr float rounding = 0.001f;
    for (const auto time : TIMES)
    {
        const float substeps = GetScriptFloat(&cursor) * SUBSTEP_RATE + rounding;
        engine->*time = static_cast<int16_t>(substeps > 0.0f ? std::min<float>(substeps, INT16_MAX) : 0.0f);
    }
    engine->fuel = engine->boostReserve = {FULL_TANK, FULL_TANK};
}

void RegisterEngineHandlers(T_ENGINE* engine, t_Script* script, const char* name)
{
    ReadHandlerLine(script, name, FIELDS, EngineCommand, engine);
    ResetEngine(engine);
}

void WriteEngineSection(const T_ENGINE* engine, t_Script* script, const char* name)
{
    T_SCRIPT_COMMAND_SAVE* command = AddScriptCommandName(script, name);
    WriteScriptULong(command, engine->type);
    for (const auto rpm : RPMS)
        WriteScriptLong(command, engine->*rpm);
    for (const auto factor : FRICTION)
        WriteScriptFloat(command, engine->*factor);
    for (uint32_t i = 0; i < UNUSED_FIELDS; ++i)
        WriteScriptULong(command, 0);
    for (const auto factor : FACTORS)
        WriteScriptFloat(command, engine->*factor);
    for (const auto time : TIMES)
        WriteScriptFloat(command, engine->*time * SUBSTEP_TIME);
}
