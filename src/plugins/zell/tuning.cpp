/*
 * Turns slider positions into a car's suspension, brakes, gear ratios and grip. The first Apply
 * for a car remembers its values, and each later one computes from those, so repeated tuning
 * doesn't add up. TakeOff puts them back and forgets the car. Cars are known by address, so
 * ForgetCars has to be called when they go.
 */
#include "plugins/zell/tuning.h"

#include <algorithm>

#include "dynamics/world.h"
#include "vehicles/car.h"

namespace zell
{
// What a slider does at either end.
constexpr float HEIGHT_REACH  = 0.1f;       // m
constexpr float BRAKES_REACH  = 0.5f;       // of the front wheels' share
constexpr float DAMPERS_REACH = 0.5f;       // of the script's value, as the next
constexpr float RATIO_REACH   = 0.25f;

// From -1 to 1.
static float Offset(const T_TUNING& tuning, uint32_t slider)
{
    // Divides by the upper half of the range, so the lower end gives -1 only because each usual
    // value lies in the middle. For the height, 0 gives -1 and 150 gives 0.5.
    const T_RANGE& range = TUNE_RANGES[slider];
    return static_cast<float>(tuning[slider] - range.usual) / static_cast<float>(range.most - range.usual);
}

void cTuner::Apply(cCar* car, const T_TUNING& tuning, float grip)
{
    // Held to the end, so that others who take this lock don't meet a half-tuned car.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    cChassis&            chassis = car->chassis;
    cGearBox&            gearbox = car->drivetrain.gearbox;
    std::vector<float>   grips;
    for (const cWheel& wheel : chassis.Wheels())
        grips.push_back(wheel.tire.UC0);
    const T_UNTUNED  now     = {{std::begin(chassis.suspensions), std::end(chassis.suspensions)}, grips, gearbox, chassis.brakeBalance};
    // For a car already known, try_emplace leaves the remembered values alone and "now" is
    // dropped.
    const T_UNTUNED& untuned = m_untuned.try_emplace(car, now).first->second;

    // The body rises as the wheels hang lower.
    const float rise = HEIGHT_REACH * Offset(tuning, TUNE_HEIGHT), damping = 1.0f + DAMPERS_REACH * Offset(tuning, TUNE_DAMPERS);
    for (size_t wheel = 0; wheel < untuned.suspensions.size(); ++wheel)
    {
        const cSuspension& from = untuned.suspensions[wheel];
        cSuspension&       to   = chassis.suspensions[wheel];
        // Both limits move by the same amount, so the length of the travel stays.
        to.SetTravel(from.lowTravel - rise, from.highTravel - rise);
        // Uses the new lowTravel, so it must come after SetTravel.
        chassis.probes[wheel].localPosition.z = to.lowTravel - chassis.wheels[wheel].radius;        // where it looks for the ground
        to.damper.bumpRate    = from.damper.bumpRate * damping;
        to.damper.reboundRate = from.damper.reboundRate * damping;
    }
    for (size_t wheel = 0; wheel < untuned.grips.size(); ++wheel)
        chassis.Wheels()[wheel].tire.UC0 = untuned.grips[wheel] * grip;
    // Added to the share, not multiplied: 0.6 with the slider at 128 would be 1.1 and is held at
    // 1.
    chassis.brakeBalance = std::clamp(untuned.brakeBalance + BRAKES_REACH * Offset(tuning, TUNE_BRAKES), 0.0f, 1.0f);

    gearbox.finalRatio = untuned.gearbox.finalRatio * (1.0f + RATIO_REACH * Offset(tuning, TUNE_FINAL_RATIO));
    // Six sliders for six gears in a row from GEAR_FIRST; each end changes a ratio by a quarter,
    // so 1000 gives 1.25 times the script's.
    for (uint32_t slider = TUNE_FIRST_GEAR, gear = GEAR_FIRST; slider < TUNES; ++slider, ++gear)
        gearbox.ratio[gear] = untuned.gearbox.ratio[gear] * (1.0f + RATIO_REACH * Offset(tuning, slider));
}

void cTuner::TakeOff(cCar* car)
{
    if (!m_untuned.contains(car))
        return;
    // An empty tuning has all sliders at their usual places, which gives offsets of 0. It must
    // come before the erase, which drops the values it restores.
    Apply(car, {}, 1);
    m_untuned.erase(car);
}
}
