// The real input on controllers that SDL only pretends to have.
#include <SDL2/SDL.h>

#include <thread>

#include "dynamics_device/device_scene.h"
#include "host/input/axis_slots.h"
#include "host/input/sdl_forces.h"

class VirtualScene : public DeviceScene
{
protected:
    // SDL counts these calls, so the test holds the subsystem itself and can attach controllers
    // before InitDeviceSystem runs.
    VirtualScene() { SDL_InitSubSystem(SDL_INIT_JOYSTICK); }
    ~VirtualScene() override
    {
        // The device system goes first, so it no longer uses the controllers when they are
        // detached. Index 0 is detached each time because the rest move down.
        KillDeviceSystem();
        while (SDL_NumJoysticks() > 0)
            SDL_JoystickDetachVirtual(0);
        SDL_QuitSubSystem(SDL_INIT_JOYSTICK);
    }

    // Returns the instance id and not the device index that SDL gives, because the indices shift
    // when another controller goes while the id stays.
    static SDL_JoystickID PlugVirtual(const char* name, SDL_JoystickType type = SDL_JOYSTICK_TYPE_WHEEL)
    {
        SDL_VirtualJoystickDesc description{};
        description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        description.type = Uint16(type);
        description.naxes = 8;
        description.nbuttons = 28;
        description.nhats = 1;
        description.name = name;
        return SDL_JoystickGetDeviceInstanceID(SDL_JoystickAttachVirtualEx(&description));
    }
    // SDL detaches by device index, so the present index must be searched for by id.
    static void Unplug(SDL_JoystickID id)
    {
        for (int i = 0; i < SDL_NumJoysticks(); ++i)
            if (SDL_JoystickGetDeviceInstanceID(i) == id)
                SDL_JoystickDetachVirtual(i);
    }
    // SDL finds a joystick by its instance id only while it is open. The device system must
    // therefore have opened the controller before a button can be pressed.
    static void Press(SDL_JoystickID id, int button) { SDL_JoystickSetVirtualButton(SDL_JoystickFromInstanceID(id), button, 1); }
};

TEST_F(VirtualScene, ReadsAxesButtonsAndHat)
{
    const SDL_JoystickID id = PlugVirtual("Virtual wheel");
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    t_device* device = Use("Virtual wheel");
    SDL_Joystick* joystick = SDL_JoystickFromInstanceID(id);
    SDL_JoystickSetVirtualAxis(joystick, 0, -32768);
    SDL_JoystickSetVirtualAxis(joystick, 7, 32767);
    SDL_JoystickSetVirtualHat(joystick, 0, SDL_HAT_RIGHTDOWN);
    Press(id, 26);
    Refresh();
    EXPECT_EQ(device->kind, uint16_t(ControllerKind::Wheel));
    EXPECT_EQ(device->axes[0].value, 0);
    // SDL's -32768 to 32767 is moved up by 32768, so an untouched axis rests at 32768 and the ends
    // are 0 and 65535.
    EXPECT_EQ(device->axes[1].value, 32768);
    EXPECT_EQ(device->axes[7].value, 65535);
    // The 28 buttons fill bits 0 to 27 and the hat follows them: right and down together set bits
    // 28 and 29.
    EXPECT_EQ(device->buttons, 1u << 26 | 1u << 28 | 1u << 29);
}

TEST_F(VirtualScene, EqualControllersComeBackEachToItsDevice)
{
    const SDL_JoystickID first = PlugVirtual("Pad"), second = PlugVirtual("Pad");
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    // Equal names are told apart by a number, so the second controller is found as Pad(2).
    t_device* devices[] = {Use("Pad"), Use("Pad(2)")};
    Press(second, 3);
    Refresh();
    EXPECT_EQ(devices[0]->buttons, 0u);
    EXPECT_EQ(devices[1]->buttons, 8u);

    Unplug(first);
    // The loss must be seen before the next controller comes, so that the first device is free for
    // it.
    Refresh();
    const SDL_JoystickID again = PlugVirtual("Pad");
    Refresh();
    Press(again, 1);
    Refresh();
    EXPECT_EQ(devices[0]->buttons, 2u);
    // Button 3 is still held on the controller that stayed, so 8 shows that the newcomer didn't
    // take its device.
    EXPECT_EQ(devices[1]->buttons, 8u);
}

// To the system that is another product, under another name. A pad that sleeps is not meant.
TEST_F(VirtualScene, WirelessPadComesBackOnItsCable)
{
    const SDL_JoystickID asleep = PlugVirtual("Sleeper", SDL_JOYSTICK_TYPE_GAMECONTROLLER);
    const SDL_JoystickID empty  = PlugVirtual("Pad", SDL_JOYSTICK_TYPE_GAMECONTROLLER), wheel = PlugVirtual("Wheel");
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    for (const char* name : {"Sleeper", "Pad", "Wheel"})
        Use(name);
    for (const SDL_JoystickID id : {asleep, empty, wheel})
    {
        Unplug(id);
        // One refresh per controller gives the losses an order: Sleeper, Pad, Wheel. The new pad
        // gets the device of the game controller lost last; the wheel went later but is of another
        // type.
        Refresh();
    }
    PlugVirtual("Pad on a cable", SDL_JOYSTICK_TYPE_GAMECONTROLLER);
    Refresh();
    EXPECT_FALSE(IsDeviceAway(FindDevice("Pad")));
    EXPECT_TRUE(IsDeviceAway(FindDevice("Sleeper")));
    EXPECT_TRUE(IsDeviceAway(FindDevice("Wheel")));
}

// The friend may be a player who waits for it.
TEST_F(VirtualScene, WhoseOwnPadWakesUpGivesAFriendsBack)
{
    const SDL_JoystickID asleep = PlugVirtual("Own", SDL_JOYSTICK_TYPE_GAMECONTROLLER);
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    const t_device* device = Use("Own");
    Unplug(asleep);
    Refresh();
    const SDL_JoystickID friends = PlugVirtual("Friend's", SDL_JOYSTICK_TYPE_GAMECONTROLLER);
    Refresh();
    // Open means that the friend's pad has taken the place of the absent one. Without this the
    // checks below could pass with nothing to give back.
    ASSERT_TRUE(SDL_JoystickFromInstanceID(friends));
    const SDL_JoystickID awake = PlugVirtual("Own", SDL_JOYSTICK_TYPE_GAMECONTROLLER);
    Refresh();
    EXPECT_TRUE(SDL_JoystickFromInstanceID(awake));
    // SDL no longer finds the friend's pad by its id, so it was closed when the owner's came back.
    EXPECT_FALSE(SDL_JoystickFromInstanceID(friends));
    EXPECT_FALSE(IsDeviceAway(device));
}

// The control task reads while the main thread answers to the window.
TEST_F(VirtualScene, FocusChangesWhileDevicesAreRead)
{
    const SDL_JoystickID id = PlugVirtual("Pad");
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    Press(id, 0);
    Use("Pad");
    Use("Multiple");
    Use("Keyboard");
    std::thread control([this] { Refresh(500); });
    for (int i = 0; i < 200; ++i)
        SetFocus(i & 1);
    // The thread must end before the focus is taken for good, or its last refreshes would race
    // with the check.
    control.join();
    SetFocus(false);
    // The virtual button is still pressed, so the 0 comes from the lost focus alone.
    EXPECT_EQ(FindDevice("Pad")->buttons, 0u);
}

TEST_F(VirtualScene, KeysHaveTheirPlaceOnAPcKeyboard)
{
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    t_device* keyboard = Use("Keyboard");
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    for (SDL_Scancode key : {SDL_SCANCODE_A, SDL_SCANCODE_UP, SDL_SCANCODE_KP_8})
    {
        event.key.keysym.scancode = key;
        SDL_PushEvent(&event);
    }
    Refresh();
    EXPECT_EQ(keyboard->keys[0x1E], 0x80);
    // The arrow and the 8 of the number pad share the code 0x48; the arrow has 0x80 added. Both
    // are pressed so that neither can stand in for the other.
    EXPECT_EQ(keyboard->keys[0xC8], 0x80);
    EXPECT_EQ(keyboard->keys[0x48], 0x80);
    event.type = SDL_KEYUP;
    // The event still holds the last key of the loop, so this releases the 8 of the number pad and
    // the arrow must stay down.
    SDL_PushEvent(&event);
    Refresh();
    EXPECT_EQ(keyboard->keys[0x48], 0);
    EXPECT_EQ(keyboard->keys[0xC8], 0x80);
    // The queue belongs to the whole process, so key events left in it could reach a later test.
    SDL_FlushEvents(SDL_KEYDOWN, SDL_KEYUP);
}

// Pedals that the kernel calls gas and brake go to the sliders, hats aren't axes.
TEST(ControllerAxes, HaveFixedSlots)
{
    // Each text is a bit mask in hex, with the highest word first. In 30027 bits 0, 1, 2 and 5 are
    // axes and bits 16 and 17 a hat. In 601 bits 9 and 10 go to slots 6 and 7, but in 7c1 bits 6
    // and 7 hold those, so bits 8 to 10 take the free slots 1 to 3.
    const struct { const char* codes; std::vector<uint8_t> slots; } cases[] = {
        {"3003f\n", {0, 1, 2, 3, 4, 5}}, {"30027", {0, 1, 2, 5}}, {"f 601", {0, 6, 7}}, {"1 7c1", {0, 6, 7, 1, 2, 3}}, {"", {}}, {"3fff", {0, 1, 2, 3, 4, 5, 6, 7, NO_SLOT, NO_SLOT, NO_SLOT, NO_SLOT, NO_SLOT, NO_SLOT}},
    };
    for (const auto& entry : cases)
        EXPECT_EQ(AxisSlotsOf(ParseAxisCodes(entry.codes)), entry.slots) << entry.codes;
}

TEST(ControllerForces, AreDescribedInTheirOwnUnits)
{
    SDL_HapticEffect description;
    T_FORCE_EFFECT force{};
    force.kind = ForceKind::Spring;
    force.gain = 5000;
    force.coefficient = -10000;
    force.offset = 5000;
    ASSERT_TRUE(DescribeForce(force, &description));
    EXPECT_EQ(description.condition.type, SDL_HAPTIC_SPRING);
    // Half the gain halves the coefficient: 32767 * 0.5, cut to 16383, with its sign kept. The
    // centre is half of 32767 because of its own offset and isn't scaled by the gain.
    EXPECT_EQ(description.condition.left_coeff[0], -16383);
    EXPECT_EQ(description.condition.center[0], 16383);
    EXPECT_EQ(description.condition.right_sat[0], 0xFFFF);

    force = {};
    force.kind = ForceKind::Sine;
    force.gain = 30000;
    force.magnitude = 10000;
    force.period = 300;
    ASSERT_TRUE(DescribeForce(force, &description));
    // Three times the full gain is cut to SDL's largest value instead of overflowing its 16 bits.
    EXPECT_EQ(description.periodic.magnitude, 32767);
    // SDL counts in milliseconds; a period shorter than one is raised to 1, as 0 would be no
    // period.
    EXPECT_EQ(description.periodic.period, 1);

    force.kind = ForceKind::Custom;
    EXPECT_FALSE(DescribeForce(force, &description));
}
