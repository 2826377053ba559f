// A car's race: laps, checkpoints, times and what ends it.
#pragma once

class cCar;

class cRaceState
{
};
