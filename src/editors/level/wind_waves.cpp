/*
 * Builds the rows that edit a water surface's wind and waves. WindWavesPage brings the waves up to
 * the water's time, hands their settings to WaterRows by reference, and then gives each returned
 * row the bump rebuild and its enabled state. Rows without a setter are given the address of their
 * setting, while the wind goes through functions of the water because speed and direction share
 * one vector.
 */
#include "editors/level/wind_waves.h"

#include <algorithm>

#include "tools/frame/texts.h"
#include "vehicles/units.h"
#include "vision/water/water_record.h"

int32_t BeaufortForce(int32_t kmh)
{
    constexpr int32_t upperLimits[] = {1, 7, 12, 22, 31, 40, 51, 62, 75, 88, 103, 118};
    // The index of the first limit that isn't below the speed is the force, so a limit still
    // belongs to the lower force: 7 gives 1, 8 gives 2, and 119 runs off the end to give 12.
    return static_cast<int32_t>(std::ranges::lower_bound(upperLimits, kmh) - upperLimits);
}

static double DirectionOf(const fvector2& wind)
{
    const double degrees = std::atan2(wind.y, wind.x) / RAD_PER_DEGREE;
    // atan2 gives negative angles for a negative y, which the slider from 0 to 360 can't show: the
    // wind (0, -1) is -90 and becomes 270.
    return degrees < 0 ? degrees + 360 : degrees;
}

static T_EDITOR_ROWS WaterRows(T_WATER* water, T_WAVE_SETTINGS& sea, int32_t* seed, float height)
{
    const auto setSpeed     = [water](double kmh) { SetWaterWindSpeed(water, static_cast<float>(kmh)); };
    const auto setDirection = [water](double degrees) { SetWaterWindDirection(water, static_cast<float>(degrees)); };
    const auto speedText    = [](int32_t kmh) { return Formatted("%d km/h (Force %d)", kmh, BeaufortForce(kmh)); };
    // Like the setters above, this dereferences a water that may be null, and relies on the rows
    // being disabled then.
    const auto update       = [water] { UpdateWaves(water->waves); };
    return {
        GroupRow("Wind"),
        SliderRow(80, "Speed :", {1, 120}, {SpeedOf(sea.wind) * KMH_PER_M_S, setSpeed}).Text(speedText),
        SliderRow(81, "Direction :", {0, 360, 5}, {DirectionOf(sea.wind), setDirection}).Text(ScaledText("%1.0f °")),
        GroupRow("Sea"),
        SliderRow(96, "ZScale :", {1, 20}, &sea.amplitude, 1e7).Then(update),
        SliderRow(97, "Lambda :", {0, 500}, &sea.choppiness, 100),
        SliderRow(98, "DirPower :", {0, 5}, &sea.directionalPower).Then(update),
        SliderRow(99, "Seed :", {0, 30000}, seed).Then([water, seed] { SeedWaves(water->waves, *seed); }),
        CheckRow(100, "OneWay", &sea.isOneWay).Then(update),
        PanelRow(102, 1, Formatted("Waves height : %1.2f", height)).Beside(),
    };
}

// The fine ripples take too long to follow a slider that is being dragged.
T_EDITOR_ROWS WindWavesPage(T_WATER* water)
{
    // Static because the rows are given addresses inside it and outlive this call.
    static T_WAVE_SPECTRUM calm = {};
    T_WAVE_SPECTRUM&       waves = water ? *water->waves : calm;
    if (water)
        AnimateWaves(&waves, water->time);      // with little scenery detail nothing else does
    T_EDITOR_ROWS          rows  = WaterRows(water, waves.settings, &waves.seed, water ? GetWaveHeightRange(&waves) : 0.0f);
    for (T_EDITOR_ROW& row : rows)
        row.Does([water] { RebuildWaterBump(water); }).EnabledIf(water != nullptr);
    return rows;
}
