// The values that a car's instruments follow.
#pragma once

class cCar;

class cDashboard
{
};
