// Stands in for the input devices until they are there: the list stays empty.
#include "dynamics/device/device.h"

T_DEVICE_BASE _DeviceBase;

bool InitDeviceSystem(void*)
{
    InitList(&_DeviceBase.devices, "Devices", nullptr, 8);
    _DeviceBase.running = 1;
    return true;
}

void      KillDeviceSystem() { _DeviceBase.running = 0; }
void      AcquireAllDevices() {}
void      RefreshAllDevices() {}
uintptr_t RefreshDevice(t_Node*) { return 0; }
