// From the motor to the wheels: clutch, gearbox and differentials.
#pragma once

class cCar;

class cDrivetrain
{
};
