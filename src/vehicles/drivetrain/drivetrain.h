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

// Lets the differentials share that torque among the car's wheels. Returns the spin that the gearbox feels, in rad/s.
float StepTransmission(cCar* car, float torque);

// The part of the gearbox's torque that goes to the wheel in that slot.
float& DriveShare(cCar* car, uint32_t slot);
