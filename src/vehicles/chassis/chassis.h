// What carries a car: its wheels on their springs, steering, brakes and the air round it.
#pragma once

class cCar;

class cChassis
{
};
