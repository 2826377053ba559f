// The device system on a fake machine: Plug controllers in, Start, then let refreshes pass.
#pragma once

#include <gtest/gtest.h>

#include "dynamics_device/fake_input.h"
#include "exec/Platform/main_thread.h"

class DeviceScene : public testing::Test
{
protected:
    ~DeviceScene() override { KillDeviceSystem(); }

    T_FAKE_UNIT& Plug(const char* name = "Pad", bool forces = false)
    {
        T_FAKE_UNIT& unit = machine.units.emplace_back();
        unit.name = name;
        unit.forces = forces;
        return unit;
    }
    void Start()
    {
        InitDeviceSystem(nullptr, std::make_unique<cFakeInput>(&machine));
    }
    t_device* Use(const char* name)
    {
        t_device* device = FindDevice(name);
        EXPECT_NE(device, nullptr) << name;
        device->flags |= DEVICE_POLLED;
        return device;
    }
    // As the program does: in the background it reads no device.
    void Refresh(uint32_t times = 1)
    {
        for (uint32_t i = 0; i < times && MainLoop.windowActive; ++i)
            ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
    }
    void SetFocus(bool focus)
    {
        MainLoop.windowActive = focus;
        AcquireAllDevices();
    }

    T_FAKE_MACHINE machine;
};
