// The default controls, each player's own, and controllers in the menus.
#include <gmock/gmock.h>

#include "support/game_scope.h"
#include "vehicles/car.h"

namespace
{
using testing::ElementsAre;
using testing::HasSubstr;

// Buttons are bits of one number. The hat is an angle in hundredths of a degree, so 13500 lies
// halfway between right (9000) and down (18000), and -1 means that it is let go.
constexpr uint32_t PAD_A = 0x1, PAD_B = 0x2, PAD_START = 0x80;
constexpr int32_t  HAT_DOWN = 18000, HAT_RIGHT = 9000, HAT_BETWEEN = 13500, HAT_CENTRE = -1;

// Returns the entry in use and no copy: what a test writes through the pointer changes the binding
// of the active player.
T_BINDING_ENTRY* CarEntry(const char* device, uint16_t command)
{
    return FindDeviceMapperEntry(FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device, 0), command);
}

class Controllers : public testing::Test
{
protected:
    cGameScope Start(const char* commandLine = "") const
    {
        // The tests rely on this order: the pad is unit 0 of the machine and the wheel is unit 1.
        // Both stick axes begin at 32768, the middle of 0 to 65535, so that the pad is at rest.
        const T_FAKE_UNIT pad{.name = "A pad", .kind = ControllerKind::Pad, .state = {{32768, 32768}, 0, HAT_CENTRE}};
        return cGameScope(installation, commandLine, DisplayBackend::Null, "1024x768x32", {pad, {.name = "Wheel", .forces = true}});
    }

    // What one keyboard pass posts.
    static std::vector<uint16_t> KeysOf(cGameScope& game, uint32_t buttons, int32_t hat = HAT_CENTRE)
    {
        // The state has to be set before the devices are refreshed, and they before the keys are
        // posted. The queue is then emptied, so that the next call returns nothing but the keys of
        // its own pass.
        game.machine.units[0].state.buttons = buttons;
        game.machine.units[0].state.hat     = hat;
        ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
        PostControllerKeys();
        std::vector<uint16_t> keys;
        for (uint16_t qualifiers; KeyMessagePending();)
            GetKeyMessage(&keys.emplace_back(), &qualifiers);
        return keys;
    }

    const cGameInstallation     installation;
    // Uses the installation to form its path and therefore has to stand behind it.
    const std::filesystem::path file = installation.User("Default", "Controllers_config.ini");
};
}

TEST_F(Controllers, APadLeadsThroughThePagesAndBecomesTheDevice)
{
    cGameScope game = Start();
    ASSERT_TRUE(Game_IsMenuOpen());
    EXPECT_THAT(KeysOf(game, 0, HAT_DOWN), ElementsAre(KEY_DOWN));
    // Without the delay a held direction repeats on the very next pass, so the test needs no
    // waiting.
    _GameBase.players.controllers.repeat.delay = 0;
    EXPECT_THAT(KeysOf(game, 0, HAT_DOWN), ElementsAre(KEY_DOWN));
    EXPECT_THAT(KeysOf(game, PAD_A), ElementsAre(GAME_KEY_OK));
    // PAD_A is still down from the pass before and is no new press, so only PAD_B gives a key.
    EXPECT_THAT(KeysOf(game, PAD_A | PAD_B), ElementsAre(KEY_ESCAPE));
    EXPECT_EQ(Game_GetPlayerDevice(Game_LocalPlayer()), FindDevice("A pad"));

    // The button that was just bound is no press for the page.
    KeysOf(game, 0);
    // One pass with the flag set is enough: PAD_B shows up only after the flag is cleared, and
    // still gives no key.
    _GameBase.players.controllers.captured = true;
    EXPECT_THAT(KeysOf(game, 0), ElementsAre());
    _GameBase.players.controllers.captured = false;
    EXPECT_THAT(KeysOf(game, PAD_B), ElementsAre());

    // The player has now chosen the wheel himself, so a press on the pad no longer changes his
    // device. Further down deviceChosen is cleared, and the same press takes the pad again.
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    KeysOf(game, PAD_A);
    EXPECT_EQ(Game_GetPlayerDevice(Game_LocalPlayer()), FindDevice("Wheel"));

    KeysOf(game, 0);
    Game_LocalPlayer()->deviceChosen = false;       // as with the next player, who found it there
    Game_TakeDevice(FindDevice("Keyboard"));
    EXPECT_EQ(Game_GetPlayerDevice(Game_LocalPlayer()), FindDevice("Wheel")) << "beside which it stands";
    KeysOf(game, PAD_A);
    EXPECT_EQ(Game_GetPlayerDevice(Game_LocalPlayer()), FindDevice("A pad"));
}

// The cross tells both neighbours when a thumb lies between them.
TEST_F(Controllers, AThumbThatSlipsOnTheCrossMovesOneWay)
{
    cGameScope game = Start();
    const auto keys = [&game](int32_t hat) { return KeysOf(game, 0, hat); };
    EXPECT_THAT(keys(HAT_DOWN), ElementsAre(KEY_DOWN));
    // Down came first and stays the direction while the thumb is between the two: no new key at
    // once, but down repeats while it is held. Right alone then counts as the end of that slip and
    // gives nothing.
    EXPECT_THAT(keys(HAT_BETWEEN), ElementsAre());
    _GameBase.players.controllers.repeat.delay = 0;
    EXPECT_THAT(keys(HAT_BETWEEN), ElementsAre(KEY_DOWN)) << "held";
    EXPECT_THAT(keys(HAT_RIGHT), ElementsAre()) << "it is let go last";
    EXPECT_THAT(keys(HAT_CENTRE), ElementsAre());
    EXPECT_THAT(keys(HAT_DOWN), ElementsAre(KEY_DOWN));
    EXPECT_THAT(keys(HAT_BETWEEN), ElementsAre());
    // Four passes on the right are still taken for a thumb that is letting go. The fifth one makes
    // it a direction of its own.
    for (int pass = 0; pass < 4; ++pass)
        EXPECT_THAT(keys(HAT_RIGHT), ElementsAre());
    EXPECT_THAT(keys(HAT_RIGHT), ElementsAre(KEY_RIGHT)) << "it has rolled on";
    EXPECT_THAT(keys(HAT_BETWEEN), ElementsAre());
    EXPECT_THAT(keys(HAT_CENTRE), ElementsAre());
    // The hat comes from the centre, so there is no earlier direction to keep, and down goes
    // before right.
    EXPECT_THAT(keys(HAT_BETWEEN), ElementsAre(KEY_DOWN));
}

TEST_F(Controllers, APadDrivesWithoutSetUpAndOnlyPausesInARace)
{
    cGameScope game = Start("-TRACK 1 -MODE 0");
    Game_SetPlayerDevice(Game_LocalPlayer(), "A pad");
    // The first axis at 0 steers to the end, -127. The sixth at 65535 is element 5, which
    // ElementsHaveNames knows as the right trigger, and gives full throttle, 255.
    game.machine.units[0].state.axes = {0, 32768, 0, 32768, 32768, 65535};
    game.Drive(5);
    const T_DEVICE_RECORD& record = Game_LocalPlayer()->car->device.record;
    EXPECT_EQ(std::tuple(record.mTurn, record.mAccel, record.mBrake), std::tuple(-127, 255, 0));
    // All of them go down in the same pass, yet the buttons and the hat that lead through the
    // pages give no key during a race. Only PAD_START does.
    EXPECT_THAT(KeysOf(game, PAD_A | PAD_B | PAD_START, HAT_DOWN), ElementsAre(GAME_KEY_PAUSE));
}

// Between "Look right" and "Music".
TEST_F(Controllers, WhoLooksAsideHearsTheSameMusicThoughHisThumbSlips)
{
    cGameScope game    = Start("-TRACK 1 -MODE 0");
    // Goes through the positions, three passes each, and tells whether the music is another one at
    // the end.
    const auto changes = [&game](std::initializer_list<int32_t> hats)
    {
        const uint32_t before = _GameBase.audio.raceMusic;
        for (const int32_t hat : hats)
        {
            game.machine.units[0].state.hat = hat;
            game.Pass(3);
        }
        return _GameBase.audio.raceMusic != before;
    };
    Game_SetPlayerDevice(Game_LocalPlayer(), "A pad");
    // Down is reached here from the right by way of the diagonal and is a slip. The same position
    // reached from the centre, as in the next line, is a press and changes the music.
    EXPECT_FALSE(changes({HAT_RIGHT, HAT_BETWEEN, HAT_DOWN, HAT_CENTRE}));
    EXPECT_TRUE(changes({HAT_DOWN, HAT_CENTRE}));
}

// "Resume" is confirmed with what is also the hand brake, and the way back looks back.
TEST_F(Controllers, ThePressThatLeadsOutOfThePagesIsNoneForTheTruck)
{
    cGameScope game = Start("-TRACK 1 -MODE 0");
    Game_SetPlayerDevice(Game_LocalPlayer(), "A pad");
    // Holds exactly these buttons for five passes and returns what then arrives at the truck. A
    // button stays down until the next call, so press(0) is needed to let it go.
    const auto press = [&game](uint32_t buttons)
    {
        game.machine.units[0].state.buttons = buttons;
        game.Pass(5);
        return Game_LocalPlayer()->car->device.record.mButtons;
    };
    for (const auto& [button, control] : {std::pair{PAD_A, CAR_BUTTON_HAND_BRAKE}, {PAD_B, CAR_BUTTON_REAR_VIEW}})
    {
        press(PAD_START);
        press(0);
        ASSERT_TRUE(Game_IsPaused());
        // This press closes the pause page. It is still held when the race goes on, but the truck
        // must not see it until it has been let go and pressed again.
        EXPECT_EQ(press(button), 0u);
        EXPECT_FALSE(Game_IsPaused());
        press(0);
        EXPECT_EQ(press(button), +control);
        // The button is still held over the restart, and again counts for nothing until it is let
        // go.
        Game_RestartLevel();
        EXPECT_EQ(press(button), 0u);
        press(0);
    }
}

TEST_F(Controllers, AnotherDeviceStaysWithATruckThatWasOutOfTime)
{
    cGameScope game = Start("-TRACK 1 -MODE 2");
    cCar*      car  = Game_LocalPlayer()->car;
    game.Drive(400);
    car->body->mDQ       = {0, -20, 0};
    // With no time left, one more step puts the truck into DRIVING_OVERTIME. The device is changed
    // in that state, so restoring has to give the mode of the new device and not the one from
    // before.
    car->race.mTimeLeft  = 0;
    game.Drive(1);
    ASSERT_EQ(car->device.mode, DRIVING_OVERTIME);
    Game_SetPlayerDevice(Game_LocalPlayer(), "A pad");
    car->device.RestoreVehicleDeviceMode();     // as the next checkpoint does
    EXPECT_EQ(std::pair(car->device.device, car->device.mode), std::pair(FindDevice("A pad"), uint32_t{DEVICE_CONTROLLER}));
}

TEST_F(Controllers, WhatIsTypedIntoAToolDrivesNoTruck)
{
    cGameScope game = Start("-TRACK 1 -MODE 0");
    t_Window*  tool = NewWindow("Tool", {.rect = {10, 10, 300, 200}});
    NewGadget(NewGadgetHandler(tool), "", {.type = GADGET_TYPE_STRING, .base_width = 200, .max = 31});
    ISetActiveWindow(tool);
    // Called for its pass alone; the keys are dropped. The hold follows the active tool with its
    // text field, and ends with the first pass after the window is gone.
    KeysOf(game, 0);
    EXPECT_TRUE(GameLink.inputHold);
    RemoveWindow(tool);
    KeysOf(game, 0);
    EXPECT_FALSE(GameLink.inputHold);
}

// "Multiple" would overwrite the force that the truck builds up from frame to frame.
TEST_F(Controllers, AllAsOneAreReadOnlyForWhoDrivesWithThem)
{
    const cGameScope game = Start();
    // Only who drives with "Multiple" has it polled, and only who drives with the wheel has that
    // set apart. With the keyboard neither is the case.
    for (const auto& [device, polled] : {std::pair{"Wheel", false}, {"Multiple", true}, {"Keyboard", false}})
    {
        Game_SetPlayerDevice(Game_LocalPlayer(), device);
        EXPECT_EQ(bool(FindDevice("Multiple")->flags & DEVICE_POLLED), polled) << device;
        EXPECT_EQ(bool(FindDevice("Wheel")->flags & DEVICE_APART), std::string_view(device) == "Wheel") << device;
    }
}

TEST_F(Controllers, EachPlayerHasHisOwnKeys)
{
    {
        const cGameScope game = Start();
        Game_CreateNewLocalPlayer("Ada", 4, 0);
        // The default is 48, as the switch back to the other player shows below. Both changes
        // belong to Ada, who is the local player at this point.
        CarEntry("Keyboard", IOCMD_BOOST)->elements[0] = 49;
        CarEntry("A pad", IOCMD_TURN)->deadCentre      = 77;
        ASSERT_TRUE(Game_SaveControllerScript());
        EXPECT_THAT(installation.Read(file), testing::AllOf(HasSubstr("ADD=\"A pad\",32"), HasSubstr("CMD=IOCMD_BOOST,49,0,0,0,0"),
                                                            HasSubstr("CMDM=IOCMD_TURN,1000,203,205,0,0,0,0")));
        Game_SetActivePlayer(Game_FindPlayer("Default"), 0);
        EXPECT_EQ(CarEntry("Keyboard", IOCMD_BOOST)->elements[0], 48);
    }
    {
        // Ada is active in a session in which her pad is not plugged in. What she has set for it
        // must not be lost there, as the third session proves.
        const cGameScope withoutPad(installation);
        Game_SetActivePlayer(Game_FindPlayer("Ada"), 0);
    }
    const cGameScope game = Start();
    EXPECT_EQ(std::tuple(CarEntry("Keyboard", IOCMD_BOOST)->elements[0], CarEntry("A pad", IOCMD_TURN)->deadCentre), std::tuple(49, 77));
}

TEST_F(Controllers, AWheelKeepsItsPedalsForWhoNeverBoundThem)
{
    const cGameScope game = Start();
    Game_CreateNewLocalPlayer("Ada", 4, 0);
    // Looks the entry up on each call and so reads the bindings of whoever is active at that
    // moment.
    const auto throttle = [] { return CarEntry("Wheel", IOCMD_ACCELERATE)->elements[ELEMENT_MAIN]; };
    CarEntry("Wheel", IOCMD_ACCELERATE)->elements[ELEMENT_MAIN] = 3;
    ASSERT_TRUE(Game_SaveControllerScript());
    Game_SetActivePlayer(Game_FindPlayer("Default"), 0);
    // Unlike the keyboard's keys, a wheel's pedals pass to a player who has never bound them: the
    // default player finds Ada's 3. Once he has bound 5 himself, each keeps his own.
    EXPECT_EQ(throttle(), 3);

    CarEntry("Wheel", IOCMD_ACCELERATE)->elements[ELEMENT_MAIN] = 5;
    ASSERT_TRUE(Game_SaveControllerScript());
    Game_SetActivePlayer(Game_FindPlayer("Ada"), 0);
    EXPECT_EQ(throttle(), 3);
}

TEST_F(Controllers, AllAsOneAreFoundAgainAtOtherPlaces)
{
    const T_FAKE_UNIT pad{.name = "Pad", .forces = true, .kind = ControllerKind::Pad};
    const cGameScope  game(installation, "", DisplayBackend::Null, "1024x768x32",
                           {pad, {.name = "Shifter"}, {.name = "Wheel", .forces = true}, {.name = "The pedals"}});
    // An axis of "Multiple" is stored as 8 times the controller's place plus its own number. 9 is
    // axis 1 at place 1, where the file names the pedals; they are now at place 2, so it becomes
    // 17. A controller that is away goes behind the four that are there: 4 * 8 + 1 = 33. A place
    // without a name beside others that have one gives NO_ELEMENT. With no names at all 9 stays,
    // but 25, at place 3, is dropped. 64 is a button of the wheel, which keeps place 0.
    const struct { const char* controllers; uint32_t stored, placed; } cases[] = {
        {",Wheel,\"The pedals\"", 9, 17}, {",Wheel,\"The pedals\"", 64, 64}, {",Wheel,Away", 9, 33}, {",Wheel", 9, NO_ELEMENT},
        {"", 9, 9},                     {"", 25, NO_ELEMENT},
    };
    for (const auto& row : cases)
    {
        installation.Write(file, FormatText("[OBJECT CONFIG]\nOBJECT=Car\nDEVICE=Multiple%s\nCMD=IOCMD_BRAKE,%u,0,0,0,0\n",
                                            row.controllers, row.stored));
        _SessionBase.locked = 1;        // the file rules
        Game_OpenControllerScript();
        _SessionBase.locked = 0;
        EXPECT_EQ(CarEntry("Multiple", IOCMD_BRAKE)->elements[ELEMENT_MAIN], row.placed) << row.controllers << row.stored;
    }
    CarEntry("Multiple", IOCMD_BRAKE)->elements[ELEMENT_MAIN] = 1;
    ASSERT_TRUE(Game_SaveControllerScript());
    // The places differ from the order in which the units are plugged in: the wheel comes first
    // and the pad last. These names are what lets the numbers be found again, so they are saved
    // with them. One with a space in it is put in quotes.
    EXPECT_THAT(installation.Read(file), HasSubstr("DEVICE=Multiple,Wheel,Shifter,\"The pedals\",Pad\r"));
}

TEST_F(Controllers, LinesThatMakeNoSenseLeaveTheDefaults)
{
    // The brake commands fail for different reasons: no object or device yet, an object that is
    // not known, a device not yet named for the car, and too few numbers. The horn's line is in
    // order, so its 6 shows that the reader got past the bad lines before it.
    installation.Write(file, "[CONTROLLERS]\nADD\nADD=..\\x,4000000000\n[OBJECT CONFIG]\nCMD=IOCMD_BRAKE,1,0,0,0,0\n"
                             "OBJECT=Boat\nDEVICE=Keyboard\nCMD=IOCMD_BRAKE,2,0,0,0,0\n"
                             "OBJECT=Car\nCMD=IOCMD_BRAKE,3,0,0,0,0\nDEVICE=Keyboard\nCMD=IOCMD_BRAKE,4\nCMD=IOCMD_FLY,5,0,0,0,0\n"
                             "CMD=IOCMD_HORN,6,0,0,0,0\nCMDM=\xFF\xFE");
    const cGameScope game = Start();
    EXPECT_EQ(CarEntry("Keyboard", IOCMD_BRAKE)->elements[0], SCAN_DOWN);
    EXPECT_EQ(CarEntry("Keyboard", IOCMD_HORN)->elements[0], 6);
}

TEST_F(Controllers, WithLockedSessionsTheFileRulesAndStaysAsItIs)
{
    const cGameScope  game = Start();
    const std::string text = "[OBJECT CONFIG]\nOBJECT=Car\nDEVICE=Keyboard\nCMD=IOCMD_HORN,6,0,0,0,0\n";
    // Written after the start, so the script is opened by hand below. Neither installing the text
    // nor saving may then change the file, although saving still reports success.
    installation.Write(file, text);
    _SessionBase.locked = 1;
    Game_OpenControllerScript();
    Game_InstallControllerText();
    EXPECT_TRUE(Game_SaveControllerScript());
    _SessionBase.locked = 0;
    EXPECT_EQ(CarEntry("Keyboard", IOCMD_HORN)->elements[0], 6);
    EXPECT_EQ(installation.Read(file), text);
}

TEST_F(Controllers, AWheelPullsInABendAndIsSlackInThePause)
{
    cGameScope   game  = Start("-TRACK 1 -MODE 0");
    T_FAKE_UNIT& wheel = game.machine.units[1];
    Game_SetPlayerDevice(Game_LocalPlayer(), "Wheel");
    SetCarSpeed(Game_LocalPlayer()->car, 14);
    // Turned away from the middle at 32768 while the truck is moving, the wheel has to feel a
    // constant force. The pause must bring that force down to 0.
    wheel.state.axes[0] = 50000;
    game.Pass(30);
    EXPECT_GT(wheel.running[ForceKind::Constant].magnitude, 1000);

    Game_TogglePauseMenu();
    game.Pass(2);
    EXPECT_EQ(wheel.running[ForceKind::Constant].magnitude, 0);
}

TEST_F(Controllers, ElementsHaveNames)
{
    const cGameScope game = Start();
    // A controller's buttons begin at element 8, so the pad's Start, bit 7, is 8 + 7 = 15. Those
    // of "Multiple" begin at 64. An element without a name shows its number, and NO_ELEMENT a
    // dash.
    const struct { const char* device; uint32_t element; const char* name; } cases[] = {
        {"Keyboard", SCAN_UP, "Up arrow"}, {"Keyboard", 250, "#250"}, {"Keyboard", NO_ELEMENT, "-"}, {"A pad", 5, "Right trigger"},
        {"A pad", 15, "Start"},            {"Wheel", 8, "Button 1"},  {"Wheel", 38, "Hat left"},     {"Multiple", 64, "Button 1"},
    };
    for (const auto& row : cases)
        EXPECT_STREQ(Game_GetElementName(FindDevice(row.device), row.element), row.name);
}
