// From the motor to the wheels and back:
//
//     torque    motor -> clutch -> gearbox -> differentials -> wheels
//     speed     wheels -> differentials -> gearbox -> clutch -> motor
#pragma once

#include "vehicles/drivetrain/gearbox.h"
#include "vehicles/drivetrain/transmission.h"

class cCar;

struct cDrivetrain
{
    cGearBox      gearbox;
    cTransmission transmission;
};

// Once a substep, before the forces: the automatic gearbox and clutch, with the car's pedals and speed.
void CarGearBoxStep(cGearBox* gearbox, cCar* car);
