// The device list, the keyboard and game controllers.
#include "dynamics_device/device_scene.h"

// Drives the device system from fake controllers and keys and checks what arrives in its device
// list. A test plugs units in before Start, which builds the list, marks devices as polled with
// Use, changes the fake state, and lets Refresh carry it over. Values are read back by item
// number: on a controller 0 to 7 are axes and buttons follow, so button 27 is item 35.
constexpr uint32_t FIRST_BUTTON = 8;        // item behind the axes of a controller

TEST_F(DeviceScene, WithoutInputOnlyNullIsThere)
{
    // Start-up reports failure without an input, yet the Null device is there to fall back on.
    // Names are found whatever their case.
    EXPECT_FALSE(InitDeviceSystem(nullptr, nullptr));
    ASSERT_NE(FindDevice("null"), nullptr);
    EXPECT_EQ(CountListEntries(&_DeviceBase.devices), 1u);
    EXPECT_EQ(GetDeviceValue(FindDevice("Null"), 3), 0);
    // The fixture's destructor calls this once more, so a second call must do no harm.
    KillDeviceSystem();
    EXPECT_EQ(FindDevice("Null"), nullptr);
}

TEST_F(DeviceScene, EqualControllersAllHaveNamesOfTheirOwn)
{
    Plug("Pad");
    Plug("Wheel", true);
    T_FAKE_UNIT& other = Plug("Wheel", true);
    Plug("Wheel");
    Start();

    std::vector<std::string> names;
    for (t_device* device : _DeviceBase.devices)
        names.push_back(device->name);
    // Controllers with forces come before those without, and equal names are numbered in that
    // order. So the wheel without forces, plugged in last, becomes Wheel(3) behind the pad.
    EXPECT_EQ(names, (std::vector<std::string>{"Keyboard", "Wheel", "Wheel(2)", "Pad", "Wheel(3)", "Multiple", "Null"}));

    other.state.buttons = 1;
    Use("Wheel");
    Use("Wheel(2)");
    Refresh();
    // The numbered name must lead to the right unit: the button is held on the second wheel alone.
    EXPECT_EQ(GetDeviceValue(FindDevice("Wheel"), FIRST_BUTTON), 0);
    EXPECT_EQ(GetDeviceValue(FindDevice("Wheel(2)"), FIRST_BUTTON), 1);
}

TEST_F(DeviceScene, OnlyPolledDevicesAreRead)
{
    T_FAKE_UNIT& pad = Plug();
    Start();
    pad.state.axes[0] = 40000;
    Refresh();
    EXPECT_EQ(FindDevice("Pad")->axes[0].value, 0);
    Use("Pad");
    Refresh();
    // An axis value carries a flag in the sign bit, so it is compared unsigned; as int32_t it
    // would be negative.
    EXPECT_EQ(uint32_t(GetDeviceValue(FindDevice("Pad"), 0)), 40000u | DEVICE_VALUE_IS_AXIS);
    EXPECT_EQ(GetDeviceMaximum(FindDevice("Pad"), 0), 65535);
}

TEST_F(DeviceScene, HatDirectionsAreButtons)
{
    constexpr uint32_t UP = 1u << 27, RIGHT = 1u << 28, DOWN = 1u << 29, LEFT = 1u << 30;
    // Angles are hundredths of a degree clockwise from up, and -1 is a centred hat. Others go to
    // the nearest eighth: 35000 / 4500 is about 7.8, which rounds to 8 and wraps round to up.
    const struct { int32_t angle; uint32_t bits; } hats[] = {
        {-1, 0}, {0, UP}, {4500, UP | RIGHT}, {9000, RIGHT}, {13500, RIGHT | DOWN}, {18000, DOWN}, {22500, DOWN | LEFT}, {27000, LEFT},
        {31500, LEFT | UP}, {35000, UP},
    };
    T_FAKE_UNIT& pad = Plug();
    Start();
    t_device* device = Use("Pad");
    for (const auto& hat : hats)
    {
        pad.state.hat = hat.angle;
        Refresh();
        EXPECT_EQ(device->buttons, hat.bits) << hat.angle;
    }
    // A button reads as its own bit, not as 1.
    EXPECT_EQ(GetDeviceValue(device, FIRST_BUTTON + 27), int32_t(UP));
}

TEST_F(DeviceScene, ItemsThatADeviceLacksReadNothing)
{
    T_FAKE_UNIT& pad = Plug();
    pad.state.buttons = 0xFFFFFFF;
    pad.state.hat = 31500;
    memset(machine.keys, 0x80, sizeof(machine.keys));
    Start();
    Use("Pad");
    Use("Keyboard");
    Refresh();
    // Item 40 would be button 32, one past the 32 bits of the button word, where a shift without a
    // range check is undefined.
    for (uint32_t item : {40u, 1000u, 0xFFFFFFu})
        EXPECT_EQ(GetDeviceValue(FindDevice("Pad"), item), 0) << item;
    for (uint32_t item : {256u, 1000u, 0xFFFFFFu})
        EXPECT_EQ(GetDeviceValue(FindDevice("Keyboard"), item), 0) << item;
    EXPECT_NE(GetDeviceValue(FindDevice("Keyboard"), 255), 0);
}

// Nobody tells a program in the background that a key or button was let go.
TEST_F(DeviceScene, LosingTheFocusLetsGoOfKeysAndButtons)
{
    T_FAKE_UNIT& pad = Plug();
    pad.state.buttons = 4;
    pad.state.axes[1] = 500;
    machine.keys[0x1E] = 0x80;
    Start();
    t_device* keyboard = Use("Keyboard");
    t_device* device = Use("Pad");
    t_device* all = Use("Multiple");
    Refresh(2);
    EXPECT_EQ(keyboard->keys[0x1E], 0x80);
    EXPECT_EQ(all->buttons, 4u);

    SetFocus(false);
    // Reads nothing, as the window is inactive. The keys and buttons must already have been
    // cleared by AcquireAllDevices in SetFocus.
    Refresh();
    EXPECT_EQ(keyboard->keys[0x1E], 0);
    EXPECT_EQ(device->buttons, 0u);
    EXPECT_EQ(all->buttons, 0u);
    // A controller that can't be read gives a plain 0, without the axis flag.
    EXPECT_EQ(GetDeviceValue(device, 1), 0);

    SetFocus(true);
    Refresh();
    EXPECT_EQ(keyboard->keys[0x1E], 0x80);
    EXPECT_EQ(device->buttons, 4u);
}

TEST_F(DeviceScene, AnUnpluggedControllerComesBackUnderItsOldPlace)
{
    T_FAKE_UNIT& pad = Plug();
    pad.state.buttons = 1;
    pad.state.axes[0] = 700;
    Start();
    t_device* device = Use("Pad");
    Refresh();
    pad.plugged = false;
    Refresh(3);
    EXPECT_EQ(device->buttons, 0u);
    EXPECT_EQ(GetDeviceValue(device, 0), 0) << "700 may be a floored pedal";
    pad.plugged = true;
    // One refresh has to both acquire the controller again and read it, into the same t_device as
    // before.
    Refresh();
    EXPECT_EQ(device->buttons, 1u);
}

// Full throttle and lock, and the pad's battery is empty.
TEST_F(DeviceScene, APadThatIsAwayRests)
{
    T_FAKE_UNIT& pad = Plug();
    pad.kind = ControllerKind::Pad;
    // Axis 0 is steering at full lock and axis 5 the throttle at its end. At rest they read 32768,
    // the middle, and 0.
    pad.state.axes = {0, 32768, 0, 32768, 32768, 65535, 0, 0};
    Start();
    const t_device* device = Use("Pad");
    const t_device* all = Use("Multiple");
    // Multiple must follow the pad to rest, or its last values would keep steering the car.
    const auto      expectAxes = [&](int32_t steering, int32_t throttle)
    {
        Refresh();
        for (const t_device* each : {device, all})
        {
            EXPECT_EQ(each->axes[0].value, steering);
            EXPECT_EQ(each->axes[5].value, throttle);
        }
    };
    expectAxes(0, 65535);
    pad.plugged = false;
    expectAxes(32768, 0);
    pad.plugged = true;
    expectAxes(0, 65535);
    SetFocus(false);
    expectAxes(32768, 0);
}

TEST_F(DeviceScene, MultipleIsAllControllersAsOne)
{
    T_FAKE_UNIT& friends = Plug("Pad");
    friends.kind = ControllerKind::Pad;
    friends.state.buttons = 4;
    T_FAKE_UNIT& first = Plug("Wheel");
    T_FAKE_UNIT& second = Plug("Pedals");
    Start();
    t_device* all = Use("Multiple");
    first.state.axes[7] = 11;
    second.state.axes[0] = 22;
    first.state.buttons = 1;
    second.state.buttons = 2;
    Refresh();
    // Each controller fills a block of 8 axes in list order. The pad was plugged in first but is
    // listed behind the other kind, so the wheel has 0 to 7, the pedals 8 to 15 and the pad 16 to
    // 23.
    ASSERT_EQ(all->axisCount, 64u);
    EXPECT_EQ(all->axes[7].value, 11);
    EXPECT_EQ(all->axes[8].value, 22);
    EXPECT_EQ(GetDeviceValue(all, 64), 1);
    EXPECT_EQ(GetDeviceValue(all, 65), 2);
    // The button words are joined by OR: 4 | 1 | 2 = 7. Without the pad 3 is left.
    EXPECT_EQ(all->buttons, 7u);
    // The pad's axis stands at 0, so only the flag in the sign bit tells it from an item that
    // isn't there.
    EXPECT_LT(GetDeviceValue(all, 16), 0);
    EXPECT_EQ(GetDeviceValue(all, 24), 0) << "no controller has it";
    SetDeviceApart(FindDevice("Pad"), true);
    Refresh();
    EXPECT_EQ(all->buttons, 3u);
    EXPECT_EQ(GetDeviceValue(all, 16), 0);
}

TEST_F(DeviceScene, PedalsThatWereNeverTouchedAreUp)
{
    T_FAKE_UNIT& pedals = Plug("ClubSport Pedals");
    pedals.state.axes = {0, 0, 32767, 32767, 32767, 32767, 0, 0};
    Start();
    t_device* device = Use("Clubsport pedals");
    Refresh();
    EXPECT_EQ(device->axes[2].value, 32767);
    // Until something moves, the middle value 32767 on these axes is taken for a pedal nobody
    // touched and read as 65535, which is up. Axis 2 is passed on as it is.
    EXPECT_EQ(device->axes[3].value, 65535);
    EXPECT_EQ(device->axes[5].value, 65535);
    // Moving one pedal by a single count is enough for axis 3 to show its real value too.
    pedals.state.axes[4] = 32768;
    Refresh();
    EXPECT_EQ(device->axes[3].value, 32767);
}

TEST_F(DeviceScene, NoiseStaysInRange)
{
    Start();
    const auto [least, most] = std::minmax_element(std::begin(_DeviceBase.noise), std::end(_DeviceBase.noise));
    EXPECT_GE(*least, -10000);
    EXPECT_LE(*most, 9999);
    // A table of equal or tiny values would pass the two limits above, so the spread is checked as
    // well.
    EXPECT_GT(*most - *least, 10000);
}
