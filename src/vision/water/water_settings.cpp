// Wind and waves as the level scripts and the world editor know them: the command WATER.
#include <algorithm>
#include <numbers>

#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "vision/water/water_record.h"
#include "vuzivov/exact_math.h"

// Translates between the units of scripts and editor (km/h, degrees, scaled amplitude) and the
// wave settings, which hold the wind as a vector in metres a second. The setters change one
// property of the wind and update the waves at once. WaterCommand takes in a whole line of
// settings, then seeds the waves and rebuilds the bump map. WriteWaterSettings puts out the same
// fields in the same order, so the two must change together.
constexpr float KMH = 3.6f;                 // of 1 m/s
constexpr float DEGREE = std::numbers::pi_v<float> / 180.0f;
constexpr float AMPLITUDE_UNIT = 1e-7f;     // of the script's number

static constexpr char             SECTION[] = "Water";
static constexpr T_SCRIPT_COMMAND COMMANDS[] = {{"WATER", 0, 7}, {}};

// A wind that doesn't blow has no direction to blow in.
static void ScaleWind(fvector2* wind, float speed)
{
    // Wind (3, 4) set to speed 10 becomes (6, 8). The test keeps a zero wind from being divided by
    // its own length; it stays zero.
    const float before = SpeedOf(*wind);
    if (before > 0.0f)
        *wind = {wind->x / before * speed, wind->y / before * speed};
}

static void TurnWind(fvector2* wind, float direction)
{
    const auto [sine, cosine] = ExactSinCos(direction * DEGREE);
    // The speed is taken before the vector is overwritten. Direction 0 points along +x and 90
    // along +y: (3, 4) turned to 90 becomes (0, 5).
    const float speed = SpeedOf(*wind);
    *wind = {speed * cosine, speed * sine};
}

void SetWaterWindSpeed(T_WATER* water, float speed)
{
    // 36 km/h are stored as 10 m/s. The bump map keeps the former wind until RebuildWaterBump is
    // called; the same holds for the direction.
    ScaleWind(&water->waves->settings.wind, speed / KMH);
    UpdateWaves(water->waves);
}

void SetWaterWindDirection(T_WATER* water, float direction)
{
    TurnWind(&water->waves->settings.wind, direction);
    UpdateWaves(water->waves);
}

static void WaterCommand(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto* water = UserOf<T_WATER>(cursor);
    T_WAVE_SETTINGS& settings = water->waves->settings;
    // Each read moves the cursor on, so the order of these statements is the order of the fields
    // in the script.
    ScaleWind(&settings.wind, GetScriptFloat(&cursor) / KMH);
    TurnWind(&settings.wind, GetScriptFloat(&cursor));
    settings.amplitude = GetScriptFloat(&cursor) * AMPLITUDE_UNIT;
    settings.choppiness = GetScriptFloat(&cursor);
    settings.directionalPower = std::max(GetScriptFloat(&cursor), 0.0f);       // below, waves across the wind would be endless
    // Kept aside, because the one-way flag comes after it in the script and has to be set before
    // the waves are seeded.
    const int32_t seed = GetScriptNumber(&cursor);
    settings.isOneWay = GetScriptNumber(&cursor) != 0;
    SeedWaves(water->waves, seed);
    RebuildWaterBump(water);
}

void ReadWaterSettings(T_WATER* water, t_Script* script)
{
    // The script carries the water to WaterCommand in user1. The caller's own value is put back
    // afterwards.
    const uintptr_t user = script->user1;
    script->user1 = reinterpret_cast<uintptr_t>(water);
    ReadScriptCommands(script, SECTION, COMMANDS, WaterCommand);
    script->user1 = user;
}

bool WriteWaterSettings(const T_WATER* water, t_Script* script)
{
    const T_WAVE_SETTINGS& settings = water->waves->settings;
    const float direction = ExactAtan2(settings.wind.y, settings.wind.x) / DEGREE;
    T_SCRIPT_COMMAND_SAVE* command = WriteScriptCommand(StartWriteScript(script, SECTION), COMMANDS, 0);
    WriteScriptFloat(command, SpeedOf(settings.wind) * KMH);
    // The arc tangent gives -180 to 180, while the script gets 0 to 360: wind (0, -5) gives -90
    // and is written as 270.
    WriteScriptFloat(command, direction < 0.0f ? direction + 360.0f : direction);
    WriteScriptFloat(command, settings.amplitude / AMPLITUDE_UNIT);
    WriteScriptFloat(command, settings.choppiness);
    WriteScriptFloat(command, settings.directionalPower);
    WriteScriptULong(command, static_cast<uint32_t>(water->waves->seed));
    WriteScriptULong(command, settings.isOneWay);
    return FinishWriteScript(script);
}
