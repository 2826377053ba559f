// A motion seat through a whole evening: the home page, where races attract, the options, a race and the end.
#include "game/level/title_loop.h"
#include "game/pages/page_player.h"
#include "game/system/race_options.h"
#include "host/net/udp_socket.h"
#include "vehicles/seat/fakes/motion_platform.h"

namespace
{
// Returns void because ASSERT_NE leaves with a plain return when it fails. That ends only this
// helper, and its caller carries on. Each page is closed with Escape before the next is opened, so
// the caller is back on the page it started from.
void OpenEveryOptionPage()
{
    for (const uint32_t id : {PAGE_OPTIONS, PAGE_SOUND, PAGE_DISPLAY, PAGE_DRIVING, PAGE_CONTROLS, PAGE_SEAT})
    {
        ASSERT_NE(OpenMenuPage(id), nullptr);
        cGameScope::Pass(2);
        // SpendAnEvening comes through here twice, so one evening takes the strength two steps
        // down.
        if (id == PAGE_SEAT)
            Step(TEXT_STRENGTH, -1);
        cGameScope::Key(KEY_ESCAPE);
    }
}

// The seat is there before the game, as at the program's start.
void SpendAnEvening(const cGameInstallation& installation, int8_t strengthAfterwards, const std::function<void()>& beforeTheEnd = [] {})
{
    cGameScope game(installation, "-NUMAI 1 -LAPS 1");
    OpenEveryOptionPage();
    Game_NextAttractReplay();
    game.Drive(300);
    game.Key(KEY_ESCAPE);
    ASSERT_EQ(Game_CurrentPageId(), PAGE_HOME);

    game.Pass(TIME_TO_READ);
    Choose({PAGE_RACE, TEXT_START});
    game.Drive(600);
    // Option pages are opened on top of the interrupted race. Each closes itself, so the Escape
    // after them answers this one and the race runs on for the last sixty frames.
    game.Key(KEY_ESCAPE);
    OpenEveryOptionPage();
    game.Key(KEY_ESCAPE);
    game.Drive(60);
    EXPECT_TRUE(HasGameFlag(GAME_FEEDBACK));
    EXPECT_EQ(_GameBase.system.config.motion.gains[MOTION_GAIN_MASTER], strengthAfterwards);
    // Runs while the game is still open. The game closes when this function returns, so a caller
    // can check the shutdown right afterwards.
    beforeTheEnd();
}

// Port 0 lets the system pick a free port, so the listener has to be bound before the seat can be
// told where to send.
void OpenSeat(T_SEAT_TYPE type, cUdpSocket* listener)
{
    ASSERT_TRUE(listener->ListenUDPPort(0));
    ASSERT_TRUE(CreateMotionSeat(type, nullptr)->Init("", 0, "127.0.0.1", listener->GetLocalPort()));
}

// Empties the socket without waiting and returns the newest datagram, or an empty string if
// nothing had arrived. Calling it therefore also discards everything sent so far, which several
// tests rely on.
std::string TakeLast(cUdpSocket* listener)
{
    std::string last;
    char        bytes[500];
    for (int32_t size; listener->UdpWaitReadable(0, 0) > 0 && (size = listener->UdpReceiveFrom(nullptr, nullptr, bytes, 500)) > 0;)
        last.assign(bytes, static_cast<size_t>(size));
    return last;
}
}

TEST(MotionSeat, OnTheNetworkFollowsTheRaceAndIsStoppedAtTheEnd)
{
    const cGameInstallation installation;
    for (const T_SEAT_TYPE type : {SEAT_GENERIC_UDP, SEAT_FORCE_DYNAMICS})
    {
        SCOPED_TRACE(type);
        cUdpSocket listener;
        OpenSeat(type, &listener);
        // Both evenings use the same installation, and each takes two steps down: -2 is expected
        // after the first and -4 after the second, so the order of the types matters. The lambda
        // also drains the socket before the game closes.
        SpendAnEvening(installation, type == SEAT_GENERIC_UDP ? -2 : -4, [&] { EXPECT_NE(TakeLast(&listener), ""); });
        // Whatever is found here was sent after that drain, thus while the game was closing. For
        // the other type the check passes without reading the socket.
        EXPECT_TRUE(type != SEAT_GENERIC_UDP || TakeLast(&listener).find("stop") != std::string::npos);
    }
}

// The trucks come to rest on the grid within one frame.
TEST(MotionSeat, StandsStillWhileARaceIsSetUp)
{
    const cGameInstallation installation;
    cUdpSocket              listener;
    OpenSeat(SEAT_GENERIC_UDP, &listener);
    cGameScope game(installation, "-TRACK 1 -MODE 0");
    game.Drive(60);
    // Proves that the seat was being driven and empties the socket, so the next check sees only
    // what the restart itself sends.
    EXPECT_NE(TakeLast(&listener), "");
    Game_RestartLevel();
    EXPECT_EQ(TakeLast(&listener), "");
}

// At a venue with automatic parking. The seat follows each datagram.
TEST(MotionSeat, SinksWithoutAJerkWhenThePaidTimeIsUp)
{
    constexpr size_t FRONT_LEFT = 184;      // the actuator's place in a datagram
    constexpr float  FASTEST    = 1270;     // units a frame

    const cGameInstallation installation;
    cUdpSocket              listener;
    OpenSeat(SEAT_GENERIC_UDP, &listener);
    cGameScope game(installation, "-STYLE 1 -TRACK 1 -MODE 0 -TIME 8");
    Game_SetSeatLevel(RACE_PARK_SEAT_AT_TIME | SEAT_LEVEL_MAX);
    game.Hold(SCAN_UP);
    float height = 0, largestStep = 0;
    for (uint32_t frame = 0; frame < 900; ++frame)
    {
        game.Drive(1);
        uint8_t bytes[500];
        // A frame may bring several datagrams or none, so steps are measured from one datagram to
        // the next.
        while (listener.UdpWaitReadable(0, 0) > 0 && listener.UdpReceiveFrom(nullptr, nullptr, bytes, sizeof(bytes)) > 0)
        {
            // The old height comes back as the new one is stored: going from 5080 to 3810 counts
            // as a step of 1270. The first datagram is compared with 0.
            const float former = std::exchange(height, cByteReader(bytes + FRONT_LEFT, sizeof(height)).Read<float>());
            largestStep        = std::max(largestStep, std::abs(height - former));
        }
    }
    EXPECT_EQ(Game_LocalPlayer()->car->resultMessage, RACE_MESSAGE_TIME_OUT);
    EXPECT_EQ(height, 0);
    // Fails in both directions: a jump exceeds the limit, and a seat that never reaches full speed
    // falls short of it.
    EXPECT_NEAR(largestStep, FASTEST, 1);
}

// The driver of a replay's truck isn't in the seat.
TEST(MotionSeat, HearsOfAPausedRaceButNotOfASavedReplay)
{
    const cGameInstallation installation;
    cUdpSocket              listener;
    OpenSeat(SEAT_FORCE_DYNAMICS, &listener);
    cGameScope game(installation, "-TRACK 1 -MODE 0");
    // The drain comes after the change of pause, so only datagrams from the following thirty
    // frames count as heard.
    const auto hears = [&](uint8_t pause)
    {
        Game_SetPause(pause);
        TakeLast(&listener);
        game.Drive(30);
        return TakeLast(&listener) != "";
    };
    EXPECT_TRUE(hears(PAUSE_OFF));
    EXPECT_TRUE(hears(PAUSE_ON));

    const std::string path = installation.Path() + "/Race.rpl";
    ASSERT_TRUE(Game_SaveReplayFile(path.c_str()));
    ASSERT_TRUE(Game_PlaySavedReplay(path.c_str(), false));
    EXPECT_FALSE(hears(PAUSE_OFF));
    EXPECT_FALSE(hears(PAUSE_ON));
}

TEST(MotionSeat, BehindALibraryIsStoppedAtTheEnd)
{
    const cGameInstallation installation;
    T_FAKE_MOTION_PLATFORM  platform;
    ASSERT_TRUE(platform.Open(platform.digest));
    SpendAnEvening(installation, -2);
    EXPECT_THAT(platform.log.calls, testing::Contains("post 1001"));
    EXPECT_THAT(platform.log.calls, testing::Contains("stop"));
    // The other two calls may come anywhere in the log, but nothing may follow this one.
    EXPECT_EQ(platform.log.calls.back(), "terminate");
}
