// The radio link on a pseudo-terminal, a drone, and one that the launch client flies.
#include "network/message/messages.h"
#include "network/network.h"
#include "support/fake_drone.h"
#include "support/fake_radio.h"
#include "support/stepped_clock.h"
#include "vehicles/input/driver_scene.h"

using namespace std::string_literals;

class RadioLink : public DriverScene
{
protected:
    // The link type and the helps must be set before Attach, because attaching already sends a
    // settings frame made from them.
    RadioLink()
    {
        truck                          = SeatAtWheel();
        truck->chassis.mESP            = 2;
        truck->chassis.esp.yawRateGain = 0.25f;
        truck->device.link.type        = LINK_SERIAL;
        truck->device.Attach(nullptr);
    }

    std::string Received(size_t size) const { return m_radio.Received(size); }

    // Plays the radio's side of one exchange: SendLinkOutput also reads what has come in, so
    // ModelTelemetry is up to date afterwards.
    void Answer(const std::string& bytes)
    {
        m_radio.Answer(bytes);
        SendLinkOutput(truck);
    }

    cCar* truck;

private:
    cFakeRadio m_radio;
};

TEST_F(RadioLink, SendsItsSettingsThenAServoFrameAFrame)
{
    // The gain of 0.25 arrives as 50 (0x32) at level 2, and below as 25 (0x19) at level 1.
    EXPECT_EQ(Received(6), "C\x32\x07\0\0\0"s);
    truck->SetDrivingHelps({.esp = 1});
    EXPECT_EQ(Received(6), "C\x19\x07\0\0\0"s);
    GameLink.flags |= GAME_FEEDBACK;
    wheel.state.axes = {65535, 65535, 0};
    Frames(1);
    // Four 16-bit pulses follow the 04 00, low byte first. Full steering moves the first by 508 (4
    // x 127) from 3000, and a full pedal moves the second by 765 (3 x 255), up here and down for
    // the other pedal below.
    EXPECT_EQ(Received(11), "S\x04\0\xBC\x09\xB5\x0E\xB8\x0B\xB8\x0B"s);        // 2492, 3765, 3000, 3000
    EXPECT_EQ(truck->device.device->forceInput.spring.x, 32767);

    // A servo frame sent during the replay would lie in front of the one that is read below, and
    // the comparison would fail.
    GameLink.flags |= GAME_REPLAYING;
    Frames(3);
    GameLink.flags &= ~GAME_REPLAYING;
    wheel.state.axes = {32767, 0, 65535};
    Frames(1);
    EXPECT_EQ(Received(11), "S\x04\0\xB8\x0B\xBB\x08\xB8\x0B\xB8\x0B"s);        // 3000, 2235, 3000, 3000
    EXPECT_EQ(ModelTelemetry.errorCount, 2u);
}

TEST_F(RadioLink, TakesWholeRepliesOnly)
{
    // The accelerations come first, with 100 for 1 g and the signs of x and y turned: 100, -200
    // and 300 become -9.81, 19.62 and 29.43.
    const std::string reply = "DT\x64\0\x38\xFF\x2C\x01\x10\x27\0\0\xFB\0\xE8\x03\x87\x50\x60\0"s;
    Answer(reply);
    EXPECT_FLOAT_EQ(ModelTelemetry.acceleration.x, -9.81f);
    EXPECT_FLOAT_EQ(ModelTelemetry.acceleration.y, 19.62f);
    EXPECT_FLOAT_EQ(ModelTelemetry.acceleration.z, 29.43f);
    EXPECT_FLOAT_EQ(ModelTelemetry.yaw, 0.1f);
    EXPECT_EQ(std::tuple(ModelTelemetry.current, ModelTelemetry.battery, ModelTelemetry.rxRssi, ModelTelemetry.txRssi[0]),
              std::tuple(-5, 50, 0x50, 0x60));
    EXPECT_EQ(truck->motor.mRpm, 1000 + truck->motor.idleRpm);

    const std::string zeros(18, '\0');
    // None of these may replace the battery's 50. Only the wrong first letter counts as an error,
    // and the reply that is a byte short isn't completed by the next one.
    for (const auto& [bad, errors] : {std::pair{"DX" + zeros, 0u}, {"DT" + zeros.substr(1), 0u}, {"XT" + zeros, 1u}})
    {
        Answer(bad);
        EXPECT_EQ(std::tuple(ModelTelemetry.battery, ModelTelemetry.errorCount), std::tuple(50, errors));
    }
    Answer("DT" + zeros);
    EXPECT_EQ(ModelTelemetry.battery, 0);
}

// Servo pulses of 3000 are neutral, and the trim counts in them.
TEST_F(RadioLink, IsNeutralWhileNobodyDrives)
{
    const cSteppedClock clock;
    // Each step of trim adds 3 to the throttle pulse: 3765 becomes 3771 (0x0EBB), and the neutral
    // 3000 becomes 3006 (0x0BBE).
    truck->device.link.throttle.trim = 2;
    wheel.state.axes                 = {65535, 65535, 0};
    Frames(1);
    EXPECT_EQ(Received(17).substr(6), "S\x04\0\xBC\x09\xBB\x0E\xB8\x0B\xB8\x0B"s);
    UpdateModelLink();
    clock.Step(60);
    UpdateModelLink();
    const std::string neutral = "S\x04\0\xB8\x0B\xBE\x0B\xB8\x0B\xB8\x0B"s;
    EXPECT_EQ(Received(11), neutral);

    // This driving frame is read and dropped, so that the next eleven bytes can only come from
    // EndModelLink, which doesn't wait for the clock.
    Frames(1);
    Received(11);
    EndModelLink(truck);
    EXPECT_EQ(Received(11), neutral);
}

class RemoteLink : public DriverScene
{
protected:
    cCar* SeatPilot(T_LINK_TYPE type)
    {
        cCar* truck             = SeatAtKeys();
        truck->device.link.type = type;
        truck->device.Attach(nullptr);
        return truck;
    }
};

TEST_F(RemoteLink, ADroneObeysItsDriverAndHoversWithoutHim)
{
    using T_ORDERS = cFakeDrone::T_ORDERS;
    const cSteppedClock clock;
    cFakeDrone          drone;
    cCar*               truck = SeatPilot(LINK_DRONE);
    const auto          heard = [&]
    {
        clock.Step(20);
        UpdateModelLink();
        return drone.TakeOrders();
    };
    const int gear = truck->drivetrain.gearbox.mGear;
    SetDrivetrainFlags(&truck->drivetrain.gearbox.mMode, false, true);
    Frames(1);
    Key(SCAN_A);
    Key(SCAN_UP);
    Frames(10);
    // A full throttle of 255 becomes a pitch of about -0.5. The ten frames before let the held key
    // reach that value.
    const T_ORDERS ahead = {.flies = true, .pitch = -255 / 512.0f};
    EXPECT_EQ(heard(), ahead);
    EXPECT_EQ(truck->drivetrain.gearbox.mGear, gear);

    // Another truck of that kind isn't its pilot, and neither is the computer.
    cCar* other             = ground.AddTruck("Anvil", fvector{20, 0, 0});
    other->device.link.type = LINK_DRONE;
    other->device.Attach(nullptr);
    // These orders differ from the pilot's, so the drone would show it if they got through.
    other->device.record = {.mButtons = CAR_BUTTON_GEAR_DOWN, .mBrake = 255};
    SendLinkOutput(other);
    EndModelLink(other);
    EXPECT_EQ(heard(), ahead);
    truck->device.mode = DRIVING_AUTOPILOT;
    Frames(1);
    // With the 20 in heard, 60 pass without the driver's orders, and the drone hovers: it still
    // flies, but the pitch is gone. A gap of 20 alone keeps the last orders.
    clock.Step(40);
    EXPECT_EQ(heard(), (T_ORDERS{.flies = true}));

    truck->device.RestoreVehicleDeviceMode();
    Frames(10);
    EXPECT_EQ(heard(), ahead);
    EndModelLink(truck);
    EXPECT_EQ(drone.TakeOrders(), T_ORDERS{});
    clock.Step(1000);
    EXPECT_EQ(heard(), std::nullopt);
}

TEST_F(RemoteLink, ADroneTakesOffWhenItsPilotPressesNotWhereALeverRests)
{
    const cSteppedClock clock;
    cFakeDrone          drone;
    // The key is already down when the link is attached, so there is no press to see, only a lever
    // at rest.
    Key(SCAN_A);
    SeatPilot(LINK_DRONE);
    const auto expectFlight = [&](bool flies)
    {
        Frames(2);
        clock.Step(20);
        UpdateModelLink();
        EXPECT_EQ(drone.TakeOrders(), cFakeDrone::T_ORDERS{.flies = flies});
    };
    expectFlight(false);
    for (const bool isActive : {false, true})       // he looks at another window
    {
        // Taking the devices back while the key is held mustn't look like a new press either.
        MainLoop.windowActive = isActive;
        AcquireAllDevices();
        expectFlight(false);
    }
    Key(SCAN_A, false);
    expectFlight(false);
    Key(SCAN_A);
    expectFlight(true);
}

TEST_F(RemoteLink, ADronesMotorsStandInForTheTrucks)
{
    cFakeDrone drone;
    cCar*      truck = SeatPilot(LINK_DRONE);
    // 8000 is 40 times the fastest motor, which is 200. In the state just below flying, the same
    // motors give 0.
    for (const auto& [state, rpm] : {std::pair{DRONE_STATE_FLYING, 8000}, {DRONE_STATE_FLYING - 1, 0}})
    {
        const T_DRONE_TELEMETRY telemetry{.state = state, .motors = {10, 200, 30, 40}};
        SetDroneTelemetry(&telemetry, DRONE_RELAYED_SIZE);
        SendLinkOutput(truck);
        EXPECT_EQ(std::tuple(truck->motor.mRpm, truck->motor.mState == ENGINE_RUNNING), std::tuple(rpm, rpm > 0));
    }
}

TEST_F(RemoteLink, TheLaunchClientHearsAllThatADroneWould)
{
    const cSteppedClock clock;
    cUdpSocket          program;
    ASSERT_TRUE(program.ListenUDPPort(5656));
    ASSERT_TRUE(StartNetwork(0));
    const auto next = [&] {
        std::vector<uint8_t> bytes(100);
        program.UdpWaitReadable(5, 0);
        // A failed receive is raised to 0 bytes, so a missing message gives an empty vector and a
        // failed comparison, not a huge size.
        bytes.resize(size_t(std::max(program.UdpReceiveFrom(nullptr, nullptr, bytes.data(), bytes.size()), 0)));
        return bytes;
    };
    const auto steering = [](float steer, float forward) {
        CNetObject message(NET_REQUEST_REMOTE_DEVICE);
        for (const float value : {steer, forward, 0.0f, 0.0f})
            message.WriteFloat(value);
        return testing::ElementsAreArray(message.Bytes());
    };
    const auto command = [](T_DRONE_COMMAND number, uint32_t on) {
        CNetObject message(NET_REQUEST_REMOTE_CMD);
        message.WriteU32(number);
        message.WriteU32(on);
        return testing::ElementsAreArray(message.Bytes());
    };

    cCar* truck = SeatPilot(LINK_UDP);
    EXPECT_THAT(next(), testing::ElementsAreArray(CNetObject(NET_REQUEST_REMOTE_CONTROL).Bytes()));
    Frames(1);
    // The messages are compared by their bytes, and a released throttle is negated to -0.0f, whose
    // bytes differ from those of 0.0f.
    EXPECT_THAT(next(), steering(0, -0.0f));
    Key(SCAN_A);
    Frames(1);
    EXPECT_THAT(next(), command(DRONE_COMMAND_TAKEOFF, 1));
    EXPECT_THAT(next(), steering(0, -0.0f));
    truck->device.record = {.mButtons = CAR_BUTTON_REAR_VIEW, .mAccel = 255, .mTurn = 127};
    SendLinkOutput(truck);
    EXPECT_THAT(next(), command(DRONE_COMMAND_EMERGENCY, 1));
    // The new record lacks the button that SCAN_A pressed, so the take-off command is withdrawn.
    // Commands go out only when they change, and before the steering.
    EXPECT_THAT(next(), command(DRONE_COMMAND_TAKEOFF, 0));
    EXPECT_THAT(next(), steering(127 / 130.0f, -255 / 512.0f));
    clock.Step(60);
    UpdateModelLink();
    EXPECT_THAT(next(), command(DRONE_COMMAND_EMERGENCY, 0));
    EXPECT_THAT(next(), steering(0, -0.0f));
    EndModelLink(truck);
    EXPECT_THAT(next(), steering(0, -0.0f));
    EXPECT_THAT(next(), testing::ElementsAreArray(CNetObject(NET_ANSWER_REMOTE_SHUTDOWN).Bytes()));
    StopNetwork();
}
