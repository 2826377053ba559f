// What breaks on a car, its repair, and the message with which its race ends.
#pragma once

#include <cstdint>

class cCar;

// The numbers of the game's texts for them.
enum T_RACE_MESSAGE : uint32_t
{
    RACE_MESSAGE_NONE          = 0,
    RACE_MESSAGE_DEADLY_GROUND = 447,
    RACE_MESSAGE_OVERTURNED    = 448,
    RACE_MESSAGE_MOTOR         = 449,
    RACE_MESSAGE_CHASSIS       = 450,
    RACE_MESSAGE_FRONT_WHEELS  = 451,
    RACE_MESSAGE_SUSPENSION    = 452,
    RACE_MESSAGE_TIME_OUT      = 511,
};

bool TakesDamage(const cCar* car);                              // in a race with damage, until that is over for it
void CarWheelDamage(cCar* car, uint32_t slot, float amount);    // to its suspension; 40 breaks it
void RepairCar(cCar* car);

// A truck that can't drive on where it is gets put back onto the road, unless the race allows no respawn: then its driver is out.
bool IsPutBack();

// Says why the car's race is over; a network game hears of it when report is set. False when that was refused: the car has
// finished, or the race knows no elimination.
bool SetCarRaceMessage(cCar* car, uint32_t message, bool report);
