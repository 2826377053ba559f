// Input devices: keyboard, wheels and game controllers. They are read while the main window has the focus.
#pragma once

#include <cstdint>

#include "exec/list.h"

struct T_DEVICE_BASE
{
    t_List   devices;       // "Devices"
    uint32_t running;
};
extern T_DEVICE_BASE _DeviceBase;

bool      InitDeviceSystem(void* window);
void      KillDeviceSystem();
void      AcquireAllDevices();              // after every change of the focus
void      RefreshAllDevices();              // at most once in 16,667 microseconds
uintptr_t RefreshDevice(t_Node* device);
