// A car's particles, lights and tyre marks.
#pragma once

class cCar;

class cCarEffects
{
};
