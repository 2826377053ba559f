// The computer driver of a car.
#pragma once

class cCar;

class cAutoPilot
{
};
