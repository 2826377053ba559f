/*
 * Adds up suspension damage, repairs the car and settles how its race ends: a car that can be put
 * back asks for a respawn, another keeps the message as its result.
 */
#include "vehicles/damage.h"

#include <algorithm>

#include "vehicles/car.h"

bool TakesDamage(const cCar* car)
{
    return HasRaceOption(RACE_DAMAGE) && !IsRaceOverFor(car);
}

void CarWheelDamage(cCar* car, uint32_t slot, float amount)
{
    constexpr float damageByAmount = 0.025f;
    float& damage = car->chassis.damage[DAMAGE_SUSPENSION + slot];
    // A hit on the bump stop at 10 m/s comes in as 0.5 and adds 0.0125; the sum stays at 1.
    damage = std::min(damage + amount * damageByAmount, 1.0f);
    car->chassis.SetSuspensionRates();
    car->dashboard.FlashDamage(DAMAGE_SUSPENSION + slot, amount);
}

void RepairCar(cCar* car)
{
    std::ranges::fill(car->chassis.damage, 0.0f);
    car->chassis.ApplyDamage();
}

bool IsPutBack()
{
    return GameLink.autoRespawn != 0 && HasRaceOption(RACE_RESPAWN);
}

bool SetCarRaceMessage(cCar* car, uint32_t message, bool report)
{
    if (IsRaceOverFor(car) || (!HasRaceOption(RACE_ELIMINATION) && message != RACE_MESSAGE_TIME_OUT))
        return false;
    if (IsPutBack() && (message == RACE_MESSAGE_DEADLY_GROUND || message == RACE_MESSAGE_OVERTURNED))
    {
        // This counts as accepted, though resultMessage stays as it was.
        RequestRespawn(car, RESPAWN_FORBIDDEN_PLACE);
        return true;
    }
    if (message != RACE_MESSAGE_NONE)
        ReportCarOut(car, message, report);
    car->resultMessage = message;
    return true;
}
