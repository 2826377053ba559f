// Turns what a driver does into a car's controls.
#pragma once

#include "vehicles/input/device_record.h"
#include "vehicles/vehicle.h"

class cCarDevice : public cVehicleDevice
{
public:
    T_DEVICE_RECORD record{};
};
