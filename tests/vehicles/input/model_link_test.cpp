// The radio link on a pseudo-terminal, and the link to a program on this machine.
#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "host/files/files.h"
#include "host/settings/settings.h"
#include "network/drone/drone_link.h"
#include "network/message/messages.h"
#include "network/network.h"
#include "vehicles/input/driver_scene.h"

using namespace std::string_literals;

class RadioLink : public DriverScene
{
protected:
    RadioLink()
    {
        grantpt(m_model);
        unlockpt(m_model);
        m_watch = open(ptsname(m_model), O_RDONLY | O_NOCTTY);
        cHostSettings settings("Devices");
        settings.SetText("SerialPort1", ToEnginePath(ptsname(m_model)).c_str());
        settings.Save();

        truck                          = SeatAtWheel();
        truck->chassis.mESP            = 2;
        truck->chassis.esp.yawRateGain = 0.25f;
        truck->device.link.type        = LINK_SERIAL;
        truck->device.InitByType(truck);
    }
    ~RadioLink() override
    {
        close(m_watch);
        close(m_model);
    }

    std::string Received(size_t size)
    {
        std::string bytes;
        char        byte;
        for (pollfd wait{m_model, POLLIN, 0}; bytes.size() < size && poll(&wait, 1, 10000) > 0 && read(m_model, &byte, 1) == 1;)
            bytes += byte;
        return bytes;
    }

    // The terminal passes bytes on in its own time.
    void Answer(const std::string& bytes)
    {
        ASSERT_EQ(write(m_model, bytes.data(), bytes.size()), ssize_t(bytes.size()));
        for (int waiting = 0; ioctl(m_watch, FIONREAD, &waiting) == 0 && size_t(waiting) < bytes.size();)
            std::this_thread::yield();
        SendLinkOutput(truck);
    }

    cCar* truck;

private:
    int m_model = posix_openpt(O_RDWR | O_NOCTTY);
    int m_watch;        // on the game's end, only to see what waits there
};

TEST_F(RadioLink, SendsItsSettingsThenAServoFrameAFrame)
{
    EXPECT_EQ(Received(6), "C\x32\x07\0\0\0"s);
    truck->SetDrivingHelps({.esp = 1});
    EXPECT_EQ(Received(6), "C\x19\x07\0\0\0"s);
    GameLink.flags |= GAME_FEEDBACK;
    wheel.state.axes = {65535, 65535, 0};
    Frames(1);
    EXPECT_EQ(Received(11), "S\x04\0\xBC\x09\xB5\x0E\xB8\x0B\xB8\x0B"s);        // 2492, 3765, 3000, 3000
    EXPECT_EQ(truck->device.device->forceInput.spring.x, 32767);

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
    for (const auto& [bad, errors] : {std::pair{"DX" + zeros, 0u}, {"DT" + zeros.substr(1), 0u}, {"XT" + zeros, 1u}})
    {
        Answer(bad);
        EXPECT_EQ(std::tuple(ModelTelemetry.battery, ModelTelemetry.errorCount), std::tuple(50, errors));
    }
    Answer("DT" + zeros);
    EXPECT_EQ(ModelTelemetry.battery, 0);
}

using RemoteLink = DriverScene;

TEST_F(RemoteLink, ADronesMotorsStandInForTheTrucks)
{
    cCar* truck             = SeatAtKeys();
    truck->device.link.type = LINK_DRONE;
    for (const auto& [state, rpm] : {std::pair{DRONE_STATE_FLYING, 8000}, {DRONE_STATE_FLYING - 1, 0}})
    {
        const T_DRONE_TELEMETRY drone{.state = state, .motors = {10, 200, 30, 40}};
        SetDroneTelemetry(&drone, DRONE_RELAYED_SIZE);
        SendLinkOutput(truck);
        EXPECT_EQ(std::tuple(truck->motor.mRpm, truck->motor.mState == ENGINE_RUNNING), std::tuple(rpm, rpm > 0));
    }

    // The gears are its take-off and landing.
    const int gear = truck->drivetrain.gearbox.mGear;
    SetDrivetrainFlags(&truck->drivetrain.gearbox.mMode, false, true);
    Key(SCAN_A);
    Frames(1);
    EXPECT_EQ(truck->drivetrain.gearbox.mGear, gear);
}

TEST_F(RemoteLink, PassesTheControlsToAProgramOnThisMachine)
{
    cUdpSocket program;
    ASSERT_TRUE(program.ListenUDPPort(5656));
    ASSERT_TRUE(StartNetwork(0));
    cCar* truck             = SeatAtWheel();
    truck->device.link.type = LINK_UDP;
    truck->device.InitByType(truck);
    wheel.state.axes = {65535, 65535, 0};
    Frames(1);
    StopNetwork();

    const auto next = [&] {
        std::vector<uint8_t> bytes(100);
        program.UdpWaitReadable(5, 0);
        bytes.resize(size_t(std::max(program.UdpReceiveFrom(nullptr, nullptr, bytes.data(), bytes.size()), 0)));
        return bytes;
    };
    CNetObject controls(NET_REQUEST_REMOTE_DEVICE);
    for (const float value : {127 / 130.0f, -255 / 512.0f, 0.0f, 0.0f})
        controls.WriteFloat(value);
    EXPECT_THAT(next(), testing::ElementsAreArray(CNetObject(NET_REQUEST_REMOTE_CONTROL).Bytes()));
    EXPECT_THAT(next(), testing::ElementsAreArray(controls.Bytes()));
}
