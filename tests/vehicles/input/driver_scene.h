// A truck on the proving ground with a driver at a fake keyboard or a fake wheel, read through the real mapper.
#pragma once

#include <gmock/gmock.h>

#include "dynamics_device/fake_input.h"
#include "support/proving_ground.h"
#include "vehicles/input/commands.h"

// The same numbers serve as elements in the bindings and as indexes into the fake machine's keys.
enum T_SCAN_CODE : uint16_t { SCAN_A = 30, SCAN_H = 35, SCAN_UP = 200, SCAN_LEFT = 203, SCAN_RIGHT = 205, SCAN_DOWN = 208 };

class DriverScene : public testing::Test
{
protected:
    DriverScene()
    {
        wheel.name       = "Wheel";
        wheel.forces     = true;
        // Centres the steering; the axes not listed become 0, which is a released pedal.
        wheel.state.axes = {32767};
        KillDeviceSystem();
        // The wheel is described before this call, so that the new device system finds it under
        // its name. The machine is handed over by address and must outlive the system's use of it.
        InitDeviceSystem(nullptr, std::make_unique<cFakeInput>(&machine));
        InitCarDeviceMapper();
    }
    ~DriverScene() override { FreeCarDeviceMapper(); }

    // Elements not given become 0, which is a valid element; NO_ELEMENT is what marks an empty
    // place. The result is null if the mapper lacks the command.
    static T_BINDING_ENTRY* Bind(const char* device, uint16_t command, std::array<uint16_t, 3> elements)
    {
        T_DEVICE_MAPPER* mapper = FindDeviceMapper(CAR_MAPPER);
        return BindControl(mapper, GetDeviceBinding(mapper, device, 0, nullptr), nullptr, command, elements.data(), command == IOCMD_TURN);
    }

    static cCar* Seat(cCar* truck, const char* device)
    {
        truck->BindDeviceMapper(FindDevice(device));
        truck->device.Attach(device);
        return truck;
    }

    cCar* SeatAtKeys(float kmh = 0)
    {
        // No main element, but a key for each direction.
        Bind("Keyboard", IOCMD_TURN, {NO_ELEMENT, SCAN_LEFT, SCAN_RIGHT});
        Bind("Keyboard", IOCMD_ACCELERATE, {SCAN_UP});
        Bind("Keyboard", IOCMD_BRAKE, {SCAN_DOWN});
        Bind("Keyboard", IOCMD_UP_GEAR, {SCAN_A});
        Bind("Keyboard", IOCMD_HORN, {SCAN_H});
        return Seat(ground.AddRollingTruck(kmh), "Keyboard");
    }

    // The wheel's axes: 0 steering, 1 accelerator, 2 brake.
    cCar* SeatAtWheel(float kmh = 0)
    {
        Bind("Wheel", IOCMD_TURN, {0});
        Bind("Wheel", IOCMD_ACCELERATE, {1});
        Bind("Wheel", IOCMD_BRAKE, {2});
        return Seat(ground.AddRollingTruck(kmh), "Wheel");
    }

    void Key(uint16_t key, bool down = true) { machine.keys[key] = down ? 0x80 : 0; }

    // As the control task does it.
    void Frames(int count)
    {
        for (int frame = 0; frame < count; ++frame)
        {
            // Devices are read before the step, so a key or axis set by a test already acts in the
            // next frame.
            ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
            ground.Step();
        }
    }

    // Declared before wheel, which refers to a unit created inside it.
    T_FAKE_MACHINE machine;
    T_FAKE_UNIT&   wheel = machine.units.emplace_back();
    cProvingGround ground;
};
