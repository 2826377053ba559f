// The mapper alone, on the fake keyboard and wheel.
#include "vehicles/input/driver_scene.h"

class DeviceMapper : public DriverScene
{
protected:
    static int32_t Read(T_BINDING_ENTRY* entry, void* target)
    {
        // The device is polled and refreshed first, so the entry is worked out from the state the
        // test has just set. A ramping key continues from the value in the target, so callers keep
        // that variable between calls.
        SetDevicePolled(entry->device, true);
        ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
        entry->target = target;
        return UpdateBindingEntry(entry, nullptr);
    }
};

TEST_F(DeviceMapper, ScalesAxesBetweenTheirDeadZones)
{
    // With a centre zone of 4000 the left half ends at 32767 - 4000 = 28767. From the low zone at
    // 1000, the raw value 14883 lies half way, and half of -127 is cut to -63. A pedal is scaled
    // the same way over its single range, 5000 to 60535 giving 0 to 255.
    const struct { uint16_t command; bool inverted; uint16_t low, centre, high; int32_t raw, value; } cases[] = {
        {IOCMD_TURN, false, 0, 0, 0, 0, -127},
        {IOCMD_TURN, false, 0, 0, 0, 32767, 0},
        {IOCMD_TURN, false, 0, 0, 0, 65535, 127},
        {IOCMD_TURN, false, 0, 4000, 0, 36700, 0},
        {IOCMD_TURN, false, 1000, 4000, 1000, 14883, -63},      // half way from the dead centre to the dead end
        {IOCMD_TURN, false, 1000, 4000, 1000, 50651, 63},
        {IOCMD_TURN, false, 40000, 40000, 40000, 40001, 127},   // zones that overlap divide by nothing
        {IOCMD_BRAKE, false, 5000, 0, 5000, 5000, 0},
        {IOCMD_BRAKE, false, 5000, 0, 5000, 60535, 255},
        {IOCMD_BRAKE, false, 5000, 0, 5000, 32768, 127},
        {IOCMD_BRAKE, true, 5000, 0, 0, 61000, 0},              // mirrored before the dead zones
        {IOCMD_BRAKE, true, 5000, 0, 0, 0, 255},
        {IOCMD_HORN, false, 0, 0, 5000, 60000, 0},              // as a button it counts at the end of its travel only
        {IOCMD_HORN, false, 0, 0, 5000, 61000, 1},
    };
    for (const auto& row : cases)
    {
        T_BINDING_ENTRY* entry = Bind("Wheel", row.command, {3});
        // Assigns the row's four settings to the entry in one go, as the ties hold references; the
        // order on both sides must match.
        std::tie(entry->inverted, entry->deadLow, entry->deadCentre, entry->deadHigh) =
            std::tie(row.inverted, row.low, row.centre, row.high);
        wheel.state.axes[3] = row.raw;
        uint32_t target     = 0;
        EXPECT_EQ(Read(entry, &target), row.value) << "command " << row.command << " at " << row.raw;
    }
}

// The next player's bindings may be read while the wheel is switched off.
TEST_F(DeviceMapper, AnAxisIsOneAlsoWhileItsWheelIsAway)
{
    constexpr uint16_t FIRST_BUTTON = 8;
    SetDevicePolled(FindDevice("Wheel"), true);
    wheel.plugged = false;
    // One frame lets the device system find the wheel gone. The bindings below are made after
    // that, and must still tell an axis from a button.
    Frames(1);
    EXPECT_TRUE(Bind("Wheel", IOCMD_TURN, {0})->analog);
    EXPECT_FALSE(Bind("Wheel", IOCMD_HORN, {FIRST_BUTTON})->analog);
    EXPECT_FALSE(Bind("Keyboard", IOCMD_HORN, {3})->analog);
}

TEST_F(DeviceMapper, AKeyRampsAPedalAndSnapsAtItsEnds)
{
    T_BINDING_ENTRY* entry = Bind("Keyboard", IOCMD_ACCELERATE, {SCAN_UP});
    uint8_t          pedal = 0;
    std::vector<int> values;
    for (int frame = 0; frame < 11; ++frame)
    {
        // Held for four frames, then released for seven.
        Key(SCAN_UP, frame < 4);
        Read(entry, &pedal);
        values.push_back(pedal);
    }
    // Each frame covers half of what is left, rounded down: 0, 127, 191, 223. The next would be
    // 239, which is close enough to jump to 255. On release 3 would halve to 1, and becomes 0.
    EXPECT_THAT(values, testing::ElementsAre(127, 191, 223, 255, 127, 63, 31, 15, 7, 3, 0));
}

TEST_F(DeviceMapper, OnlyExclusiveControlsLoseTheirKey)
{
    // In the first two rows the earlier command loses its key. In the third both may share it, and
    // the 3 is the key that row has reached.
    const struct { uint16_t first, second, kept; } cases[] = {
        {IOCMD_UP_GEAR, IOCMD_HORN, NO_ELEMENT}, {IOCMD_HANDBRAKE, IOCMD_CAMERA, NO_ELEMENT}, {IOCMD_FLAPS, IOCMD_BOOST, 3},
    };
    uint16_t key = 0;
    for (const auto& row : cases)
    {
        // A new key for each row keeps the bindings of earlier rows out of the conflict.
        ++key;
        Bind("Keyboard", row.first, {key});
        Bind("Keyboard", row.second, {key});
        UnbindConflictingElements("car", FindDevice("keyboard"), 0, row.second, ELEMENT_MAIN, key);
        const T_DEVICE_BINDING* binding = FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), "Keyboard", 0);
        EXPECT_EQ(FindDeviceMapperEntry(binding, row.first)->elements[0], row.kept);
        // The command passed to UnbindConflictingElements is the one that keeps the key.
        EXPECT_EQ(FindDeviceMapperEntry(binding, row.second)->elements[0], key);
    }
}

TEST_F(DeviceMapper, WhatIsAbsentChangesNothing)
{
    // The car mapper has no such command, so there is no entry to return.
    EXPECT_EQ(Bind("Keyboard", IOCMD_CHAT, {1}), nullptr);
    BindDeviceMapper("No such mapper", FindDevice("Keyboard"), 0, nullptr);
    EXPECT_FALSE(FindDevice("Keyboard")->flags & DEVICE_POLLED);

    // Any value but 0 will do: a device that is absent must leave the target alone and not write a
    // released pedal into it.
    uint8_t pedal = 99;
    Bind("Unplugged", IOCMD_BRAKE, {1})->target = &pedal;
    RefreshDeviceBinding(FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), "Unplugged", 0));
    EXPECT_EQ(pedal, 99);
}
