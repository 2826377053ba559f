// A car's 3D model.
#pragma once

class cCar;

class cCarDisplay
{
};
