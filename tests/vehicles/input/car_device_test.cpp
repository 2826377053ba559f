// Drivers at their controls, and what the device does in each mode.
#include <SDL2/SDL.h>

#include "vehicles/autopilot/placement.h"
#include "vehicles/input/driver_scene.h"

using CarDevice = DriverScene;

// The truck faces -y, so its right is -x.
TEST_F(CarDevice, KeysDriveSteerAndStopATruck)
{
    cCar* truck = SeatAtKeys();
    Key(SCAN_UP);
    Frames(180);
    EXPECT_GT(Kmh(truck), 40);
    // Without steering the truck must keep its line along -y.
    EXPECT_NEAR(truck->body->mQ.x, 0, 0.2);

    Key(SCAN_UP, false);
    Key(SCAN_RIGHT);
    Frames(1);
    // The key does not give full lock at once: one frame brings 12 of 127.
    EXPECT_EQ(truck->device.record.mTurn, 12);
    Frames(40);
    // Turning right from -y towards -x is clockwise seen from above, hence a negative rate about
    // z.
    EXPECT_LT(truck->body->mLocalRotVel.z, -0.1);
    EXPECT_FLOAT_EQ(truck->device.steeringExponent, 2.4f);

    Key(SCAN_RIGHT, false);
    Key(SCAN_DOWN);
    Frames(50);
    // Letting go of the key brings the steering back to exactly 0, not just near it.
    EXPECT_EQ(truck->device.record.mTurn, 0);
    Frames(60);
    EXPECT_LT(Kmh(truck), 3);
}

TEST_F(CarDevice, APadDrivesWithStickAndTriggers)
{
    // The fixture has installed its fake input, which must go before the real device system can be
    // started.
    KillDeviceSystem();
    SDL_InitSubSystem(SDL_INIT_JOYSTICK);
    // The virtual pad is attached before InitDeviceSystem, so that it is there when the devices
    // are looked for.
    const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_TRUE(InitDeviceSystem(nullptr));
    SDL_Joystick* pad  = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
    const char*   name = SDL_JoystickName(pad);
    Bind(name, IOCMD_TURN, {0});
    Bind(name, IOCMD_BRAKE, {2});
    Bind(name, IOCMD_ACCELERATE, {5});
    Bind(name, IOCMD_HANDBRAKE, {15});
    Bind(name, IOCMD_HORN, {38});
    cCar* truck = Seat(ground.AddRollingTruck(0), name);

    // A trigger travels from -32768 to 32767, so one left at 0 would count as half pressed. The
    // brake has to be released explicitly.
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERLEFT, -32768);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTX, -8192);
    Frames(180);
    EXPECT_GT(Kmh(truck), 30);
    // A quarter of the stick's travel is 31.75 of 127, and the fraction is dropped.
    EXPECT_EQ(truck->device.record.mTurn, -31);
    EXPECT_GT(truck->body->mQ.x, 2);
    EXPECT_FLOAT_EQ(truck->device.steeringExponent, 1);

    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_START, 1);
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_DPAD_LEFT, 1);
    Frames(1);
    EXPECT_EQ(truck->device.record.mButtons, CAR_BUTTON_HAND_BRAKE | CAR_BUTTON_HORN);

    // Taken down in reverse: the truck that uses the pad, then the device system that reads it,
    // and only then the pad itself.
    delete truck;
    KillDeviceSystem();
    SDL_JoystickDetachVirtual(index);
    SDL_QuitSubSystem(SDL_INIT_JOYSTICK);
}

TEST_F(CarDevice, PedalsHaveADeadBandAtBothEnds)
{
    cCar* truck = SeatAtWheel();
    for (const auto& [pressed, taken] : {std::pair{19, 0}, {20, 20}, {240, 240}, {241, 255}})
    {
        // The factor 257 stretches a byte over the 16 bits of an axis: 255 becomes 65535 and 20
        // becomes 5140.
        wheel.state.axes[1] = pressed * 257;
        Frames(1);
        EXPECT_EQ(truck->device.record.mAccel, taken);
    }
}

TEST_F(CarDevice, AHeldButtonShiftsOnceAndTheGameHearsOfItsRelease)
{
    // Static because the callback is a lambda without captures and could not reach a local vector.
    // It is cleared since it outlives the test.
    static std::vector<uint32_t> heard;
    heard.clear();
    cCar* truck = SeatAtKeys();
    SetDrivetrainFlags(&truck->drivetrain.gearbox.mMode, false, true);
    truck->eventCallback = [](cVehicle*, T_VEHICLE_EVENT event, uint32_t buttons, void*) {
        if (event == VEHICLE_CONTROLS)
            heard.push_back(buttons);
    };
    const int gear = truck->drivetrain.gearbox.mGear;
    for (const bool paused : {false, true})
    {
        GameLink.flags |= paused ? GAME_PAUSED : 0u;
        Key(SCAN_A);
        Frames(2);
        Key(SCAN_A, false);
        Frames(30);
        // The same gear is expected after both rounds: the first press shifts up once although it
        // is held for two frames, and the press during the pause does not shift.
        EXPECT_EQ(truck->drivetrain.gearbox.mGear, gear + 1);
    }
    // Each round reports three times: the two frames with the button held, then one with 0 for the
    // release. The other 29 idle frames report nothing, and the pause changes none of this.
    EXPECT_THAT(heard, testing::ElementsAre(0x100, 0x100, 0, 0x100, 0x100, 0));
}

TEST_F(CarDevice, RespawnAndBoostHaveTheirConditions)
{
    // Speed decides in a free run, 10 km/h being slow enough and 60 not. In a race the countdown
    // matters as well: step 10 still refuses what step 11 allows.
    const struct { float kmh; T_RUN_STAGE stage; uint16_t countdown; bool respawns; } cases[] = {
        {10, STAGE_FREE_RUN, 0, true}, {60, STAGE_FREE_RUN, 0, false}, {10, STAGE_RACE, 10, false}, {10, STAGE_RACE, 11, true},
    };
    cCar* truck            = ground.AddRollingTruck(0, "Cinder");
    GameLink.mode          = GAME_MODE_ARCADE;
    GameLink.boostDuration = 500;
    GameLink.raceOptions   = RACE_RESPAWN;
    const auto press = [&](uint32_t buttons) {
        DynamicsWorld->substep = 0;
        // An update with no button comes first, so that the second one sees a fresh press and not
        // a button still held from the previous call.
        for (const uint32_t held : {0u, buttons})
        {
            truck->device.record.mButtons = held;
            truck->device.Update(truck);
        }
    };
    for (const auto& row : cases)
    {
        SetCarSpeed(truck, row.kmh / 3.6f);
        GameLink.stage                    = row.stage;
        GameLink.countdown.CountDownCount = row.countdown;
        // Cleared so that a respawn granted in one row is not taken for the result of the next.
        truck->pendingRespawn             = RESPAWN_NONE;
        press(CAR_BUTTON_RESPAWN);
        EXPECT_EQ(truck->pendingRespawn == RESPAWN_KEY, row.respawns) << row.kmh << " km/h at step " << row.countdown;
    }

    truck->jet.mRpm = truck->jet.maxRpm;
    press(CAR_BUTTON_BOOST);
    // The timer starts from the boostDuration set above.
    EXPECT_EQ(std::tuple(truck->jet.jetThrottle, truck->jet.boostTimer, truck->jet.boostRequest), std::tuple(255, 500, 1));
    // With the reserve empty the same press is refused, and the jet throttle falls back to 0.
    truck->jet.boostReserve.value = 0;
    press(CAR_BUTTON_BOOST);
    EXPECT_EQ(std::tuple(truck->jet.jetThrottle, truck->jet.boostRequest), std::tuple(0, 0));
}

// The driver holds the accelerator and the right key at 5 m/s.
TEST_F(CarDevice, EachModeTakesWhatItNeedsOfTheDriver)
{
    // The same two keys are down in all rows; only the mode, the flags or the hold decides what
    // reaches the record. A finished driver brakes with 100, a stopped one with 255, and overtime
    // leaves only the steering.
    const struct { const char* what; uint32_t mode, flags, hold; int accel, brake, turn; } cases[] = {
        {"driving", DEVICE_KEYBOARD, 0, 0, 127, 0, 12},
        {"chatting", DEVICE_KEYBOARD, 0, 1, 0, 0, 0},
        {"replay", DEVICE_KEYBOARD, GAME_REPLAYING, 0, 0, 0, 0},
        {"set-up", DEVICE_KEYBOARD, GAME_PREPARING, 0, 0, 0, 0},
        {"finished", DRIVING_OUT, 0, 0, 0, 100, 0},
        {"overtime", DRIVING_OVERTIME, 0, 0, 0, 0, 12},
        {"stopped", DRIVING_STOPPED, 0, 0, 0, 255, 0},
        {"network", DRIVING_NETWORK, 0, 0, 0, 0, 0},
    };
    cCar* truck = SeatAtKeys();
    Key(SCAN_UP);
    Key(SCAN_RIGHT);
    for (const auto& row : cases)
    {
        // Starts each row afresh, before the mode is set by hand. The steering ramps up over
        // several frames, and 12 is what its first frame gives.
        truck->device.InitByType(truck);
        truck->body->localVelocity.y = -5;
        truck->device.mode           = row.mode;
        GameLink.flags               = row.flags;
        GameLink.inputHold           = row.hold;
        DynamicsWorld->substep       = 0;
        ApplyFuncToList(&_DeviceBase.devices, RefreshDevice);
        truck->device.Update(truck);
        const T_DEVICE_RECORD& record = truck->device.record;
        EXPECT_EQ(std::tuple(record.mAccel, record.mBrake, record.mTurn), std::tuple(row.accel, row.brake, row.turn)) << row.what;
    }
}

TEST_F(CarDevice, CarsOnOneDeviceNeitherStealItNorLeaveItDangling)
{
    cCar* first  = SeatAtKeys();
    // Both trucks name the same device, so the second takes over the binding the first was using.
    cCar* second = Seat(ground.AddTruck("Badger", fvector{20, 0, 0}), "Keyboard");
    const T_DEVICE_BINDING* binding = second->device.binding;
    delete second;
    EXPECT_EQ(binding->user, nullptr);
    // The targets are where the mapper writes its values. Left in place, they would point into the
    // truck just deleted.
    for (const T_BINDING_ENTRY& entry : binding->entries)
        EXPECT_EQ(entry.target, nullptr) << entry.control->name;

    Key(SCAN_H);
    Frames(1);
    // The first truck is not seated again: one frame is enough for it to get the keyboard back.
    EXPECT_TRUE(first->sound.hornOn);
}

TEST_F(CarDevice, ItsStateHasItsOwnOrder)
{
    const std::vector<uint8_t> stored = {9, 8, 0, 0, 1, 1, 0x2C, 0x01, 0, 4, 0, 0, 11, 12, 13, 14, 15, 0xF0, 17, 18};
    cCarDevice     device;
    cByteReader    from(stored.data(), stored.size());
    device.LoadState(from);
    const T_DEVICE_RECORD& record = device.record;
    EXPECT_EQ(std::tuple(device.autopilotHoldCount, record.mButtons, record.mClutch, record.mTurn, record.mRoll),
              std::tuple(300, CAR_BUTTON_HAND_BRAKE, 15, -16, 17));

    std::vector<uint8_t> saved(device.GetStateSize());
    cByteWriter          to(saved.data(), saved.size());
    device.SaveState(to);
    // Loading and saving must give the same bytes, and both positions must agree, so that
    // GetStateSize, SaveState and LoadState count alike.
    EXPECT_EQ(saved, stored);
    EXPECT_EQ(to.Position(), from.Position());
}

TEST_F(CarDevice, ShortScriptLinesKeepTheRest)
{
    // The second DEVICE line has one field and so changes the type alone; port 7, trim -5 and gain
    // 2.5 remain from the first.
    const std::string text   = "[Handlers]\nDEVICE=3,7,-5,6,1.5,2.5,20\nDEVICE=0\nForceFeedback=2,3,4,5,6,7\nMotion=3,1,2,4,0,240,0,0.5\n";
    t_Script*         script = OpenScript("lines", 0, text.data(), uint32_t(text.size()));
    cCar*             truck  = ground.AddTruck();
    truck->device.InitHandlers(truck, script);
    truck->feedback.InitHandlers(script);
    // Both InitHandlers calls need the script, so it is removed after them.
    RemoveResource(script);

    const T_LINK_SETTINGS& link   = truck->device.link;
    const cMotionFilters&  motion = truck->feedback.motion;
    EXPECT_EQ(std::tuple(link.type, link.comPort, link.steering.trim, link.throttle.gain), std::tuple(LINK_NONE, 7, -5, 2.5f));
    // The line's last number, 7, goes to the bump gain; the tyre force gain lies beyond its end
    // and stays 1.
    EXPECT_EQ(std::tuple(truck->feedback.ffBumpGain, truck->feedback.ffTyreForceGain), std::tuple(7, 1));
    EXPECT_LT(GetFilterResponse(&motion.filters[MOTION_LATERAL], 0), 1e-6);         // a high-pass now
    EXPECT_EQ(std::tuple(motion.filters[0].gain, motion.filters[MOTION_HEAVE].gain, motion.accelerationBoost), std::tuple(0.5f, 0.2f, 1));
}
