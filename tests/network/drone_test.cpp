#include <numbers>

#include "network/wire.h"
#include "support/fake_drone.h"

using testing::ContainsRegex;

TEST(Drone, TheProbeSaysWhatIsWrong)
{
    const std::pair<const char*, int32_t> cases[] = {
        {"220 Hi\r\n227 PASV ok (127,0,0,1,%s)\r\n", 0}, {"", -3}, {"220 Hi\r\n500 What\r\n", -4},
        {"220 Hi\r\n227 PASV ok (127,0,0,1,300,1)\r\n", -5}, {"220 Hi\r\n227 PASV ok (127,0,0,1,0,1)\r\n", -7},
    };
    for (const auto& [answer, result] : cases)
    {
        const cFakeDrone drone(answer);
        EXPECT_EQ(DroneVersionProbe(), result) << answer;
        EXPECT_EQ(DroneLinkInit(), result == 0 ? 0 : -1) << answer;
    }
    EXPECT_EQ(DroneVersionProbe(), -2);
}

TEST(Drone, CommandsAreNumberedAndGoOutEverySecondFrame)
{
    const cSteppedClock clock;
    cFakeDrone          drone;
    drone.acknowledges = false;
    DroneSetEmergency(true);
    DronePilot(1, 1, 1, 1, 1);
    ASSERT_EQ(DroneLinkInit(), 0);
    EXPECT_EQ(DroneLinkInit(), 0);

    DroneSetTakeoff(true);
    for (int frame = 0; frame < 6; ++frame, clock.Step(17))
    {
        DronePilot(1, 0.5f, -0.5f, 0, 1);
        DroneLinkUpdate();
    }
    const std::vector<std::string> datagrams = drone.TakeCommands();
    ASSERT_EQ(datagrams.size(), 3u);
    EXPECT_THAT(datagrams[0],
                    testing::StartsWith("AT*CONFIG=1,\"general:navdata_demo\",\"FALSE\"\rAT*PMODE=2,2\rAT*MISC=3,2,20,2000,3000\r"));
    EXPECT_THAT(datagrams[2], ContainsRegex("PCMD=[0-9]+,1,1056964608,-1090519040,0,1065353216\r.*REF=[0-9]+,290718208\r$"));

    const auto sends = [&](const char* command)
    {
        return Eventually([&]
        {
            clock.Step(20);
            DroneLinkUpdate();
            return drone.TakeCommands().at(0).find(command) != std::string::npos;
        });
    };
    EXPECT_TRUE(sends("AT*CTRL="));
    drone.acknowledges = true;
    EXPECT_TRUE(Eventually([&] { return drone.configured.load(); }));
    drone.SendReading({.status = DRONE_WATCHDOG});
    EXPECT_TRUE(sends("AT*COMWDG="));
}

TEST(Drone, OneThatWasAwayStaysDownAndIsSetUpAgain)
{
    const cSteppedClock clock;
    cFakeDrone          drone;
    ASSERT_EQ(DroneLinkInit(), 0);
    drone.SendReading({.battery = 1});
    ASSERT_TRUE(Eventually(IsDroneHeard));
    const auto sends = [&](const char* command) { return Eventually([&]
    {
        clock.Step(20);
        DroneLinkUpdate();
        const std::vector<std::string> datagrams = drone.TakeCommands();
        return !datagrams.empty() && datagrams.back().find(command) != std::string::npos;
    }); };
    for (const char* pressed : {"in flight", "while it is away"})
    {
        DroneSetTakeoff(true);
        EXPECT_TRUE(sends(",290718208\r")) << pressed;
        EXPECT_TRUE(sends(",290717696\r")) << pressed;
    }
    EXPECT_FALSE(IsDroneHeard());
    drone.SendReading({.battery = 100});
    EXPECT_TRUE(Eventually(IsDroneHeard));
    EXPECT_TRUE(sends("AT*CONFIG="));
}

TEST(Drone, WhenItsPilotsMachineWakesUpItStaysDown)
{
    const cSteppedClock clock;
    cFakeDrone          drone;
    ASSERT_EQ(DroneLinkInit(), 0);
    const auto fliesAfter = [&](uint32_t milliseconds)
    {
        clock.Step(milliseconds);
        DroneLinkUpdate();
        return drone.TakeOrders().value().flies;
    };
    DroneSetTakeoff(true);
    EXPECT_TRUE(fliesAfter(20));
    EXPECT_TRUE(fliesAfter(2000));
    EXPECT_FALSE(fliesAfter(60'000));
    DroneSetTakeoff(true);
    EXPECT_TRUE(fliesAfter(20));
}

TEST(Drone, TelemetryAndPicturesComeBack)
{
    std::atomic<uint32_t> battery = 0;
    cFakeDrone            drone;
    DroneSetCallbacks([](const T_DRONE_TELEMETRY* telemetry,
                    void* user) { *static_cast<std::atomic<uint32_t>*>(user) = telemetry->battery; },
                      nullptr, &battery);
    ASSERT_EQ(DroneLinkInit(), 0);

    drone.SendReading({.state = 3, .battery = 80, .pitch = 90'000, .altitude = 1500, .sensors = {0, 0, -4}, .motors = {1, 2, 3, 200}});
    ASSERT_TRUE(Eventually([&] { return battery == 80; }));
    const T_DRONE_TELEMETRY telemetry = GetDroneTelemetry();
    EXPECT_FLOAT_EQ(telemetry.pitch, std::numbers::pi_v<float> / 2);
    EXPECT_FLOAT_EQ(telemetry.altitude, 1.5f);
    EXPECT_TRUE(telemetry.state == 3 && telemetry.sensors[2] == -4 && telemetry.motors[3] == 200);

    std::vector<uint8_t> pixels(DRONE_FRAME_PITCH * DRONE_FRAME_HEIGHT);
    drone.SendLine(480, std::string(DRONE_LINE_SIZE, 9));
    drone.SendLine(479, "\x01\x02\x03" + std::string(DRONE_LINE_SIZE - 3, 0));
    ASSERT_TRUE(Eventually([&] { return CopyDroneFrame(pixels.data()); }));
    EXPECT_FALSE(CopyDroneFrame(pixels.data()));
    EXPECT_EQ(HexOf(std::span(pixels).subspan(479 * 4096, 8)), "030201ff000000ff");
    DroneSetTakeoff(true);
    DroneLinkShutdown();
    DroneSetCallbacks(nullptr, nullptr, nullptr);
    EXPECT_EQ(drone.TakeOrders(), cFakeDrone::T_ORDERS{});
}
