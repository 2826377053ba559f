// The two seats on the network, against a listener on loopback; and what all seats share.
#include <numbers>

#include "host/net/udp_socket.h"
#include "support/stepped_clock.h"
#include "vehicles/seat/seat_frame.h"
#include "vehicles/seat/seat_scene.h"

// Points a seat at a listener on loopback, moves the truck frame by frame and reads the raw
// datagrams back. Open comes first, then Begin, then frames; Received empties the queue, so what
// it returns was sent since the last call. Four bytes precede the words, which puts word n at
// offset 4 + 4n: 184 is the first actuator, 196 the seat's yaw. Actuators travel a limited way
// each frame, so many tests tell from one position whether the seat went on from its place or from
// level.
class UdpSeat : public SeatScene
{
protected:
    void Open(T_SEAT_TYPE type, const char* address = "127.0.0.1")
    {
        // Port 0 lets the system pick a free one. A failed ASSERT leaves this method, not the test
        // that called it.
        ASSERT_TRUE(m_listener.ListenUDPPort(0));
        ASSERT_TRUE(CreateMotionSeat(type, nullptr)->Init("", 77, address, m_listener.GetLocalPort()));
    }

    // All that was sent so far: a marker follows it through the same queue.
    std::vector<std::vector<uint8_t>> Received()
    {
        m_listener.UdpSendTo(ADDRESS_LOOPBACK, m_listener.GetLocalPort(), "!", 1);
        std::vector<std::vector<uint8_t>> datagrams;
        uint8_t                           bytes[500];
        for (int32_t size; m_listener.UdpWaitReadable(5, 0) > 0 && (size = m_listener.UdpReceiveFrom(nullptr, nullptr, bytes, 500)) > 1;)
            datagrams.emplace_back(bytes, bytes + size);
        return datagrams;
    }

    // Empties the queue after each frame and keeps the last datagram. back() needs one per frame,
    // so a seat that is silent during a pause cannot be read this way.
    std::vector<uint8_t> AfterFrames(int frames)
    {
        std::vector<uint8_t> last;
        while (frames-- > 0)
        {
            Frame();
            last = Received().back();
        }
        return last;
    }

private:
    cUdpSocket m_listener;
};

TEST_F(UdpSeat, ForceDynamicsGetsTheBodyAsItIsUntilTheMotionHasFadedOut)
{
    Open(SEAT_FORCE_DYNAMICS);
    Begin();
    EXPECT_TRUE(MotionSeat->IsSettled());
    // A pause does not silence this seat: the paused frame is the one datagram expected below.
    // Fading out does.
    DynamicsWorld->flags |= DYN_PAUSED;
    Frame();
    const auto datagrams = Received();
    ASSERT_EQ(datagrams.size(), 1u);
    // The position goes out in 1/65536 of a unit: 1.5 becomes 98304 and -2.25 becomes -147456. The
    // acceleration along y is -2 times its boost of 1.5.
    ExpectWords(datagrams[0], {0.1, 0.2, 0.0, 0.0, 0.0, -0.1, 1.0, -3.0, 3.0, 4.0, -20.0, 0.0, 98304, -147456, 196608, 77}, 4);

    // With this speed along y the word for mDQ.x drops to 0, though the body still holds 4.
    truck->body->localVelocity.y = 1.9f;
    EXPECT_EQ(WordAt<float>(AfterFrames(1), 40), 0);

    MotionSeat->FadeOut();
    Ramps(120);
    Frame();
    EXPECT_EQ(Received().size(), 0u);
}

TEST_F(UdpSeat, TheGenericSeatGetsItsActuatorsAndADashboard)
{
    Open(SEAT_GENERIC_UDP);
    settings.gains[MOTION_GAIN_LATERAL] = 10;
    Begin();
    std::vector<T_WORD> command(53, 0);
    command[51] = "strt";
    ExpectWords(Received().at(0), command, 4);

    truck->drivetrain.gearbox.mGear = GEAR_FIRST + 2;
    truck->motor.temperature        = 363;
    truck->motor.fuel               = {50000, 200000};
    truck->race.mCurrentLap         = 12345;
    truck->race.mLapBest            = 70000;
    truck->race.mCarsAhead          = 2;
    for (const uint32_t lap : {70000, 71000})
        AddTableEntryResize(&truck->race.mLapTimes, &lap, 4);
    EXPECT_EQ(WordAt<float>(AfterFrames(1), 184), 1270);

    // An axis moves by at most 1270 a frame. The farthest target is the second axis, 750 + 3000 -
    // 10000 + 9983 + 1136 = 4869, which takes four frames, so ten are enough for all three.
    const double lateral = 10000, longitudinal = -3000, heave = 750, roll = 2 * std::sin(-0.1) * 50000, stroke = 0.02 * 227272.734375;
    const auto frame = AfterFrames(10);
    ExpectWords(frame,
                {0.1, 0.2, 0.0, 0.4, 0.5, 0.6, 0.0, 0.0, -0.1, lateral, longitudinal, 3.0, 1.0, -20.0, 0.5, 1.5, -2.25, 3.0,
                 3, 1800, 2500, 40.0, 41.0, 42.0, 43.0, 27.0, 27.0, 27.0, 28.0, 28.0, 28.0, 29.0, 29.0, 29.0, 30.0, 30.0, 30.0,
                 20.0, 90.0, 25.0, 12345, 70000, 71000, 3, 0,
                 lateral - longitudinal + heave + roll, heave - longitudinal - lateral - roll + stroke / 4,
                 heave + longitudinal + stroke * 0.75, 0.0, 0.0, 0.0, "strt", 77}, 4);

    DynamicsWorld->flags |= DYN_PAUSED;
    Frame();
    // This seat sends nothing for the paused frame, so the stop command is the first datagram to
    // read.
    MotionSeat->Stop();
    for (const size_t axis : {45, 46, 47})      // a seat that moves stays in its place
        command[axis] = double(WordAt<float>(frame, 4 + 4 * axis));
    command[51] = "stop";
    ExpectWords(Received().at(0), command, 4);
}

TEST_F(UdpSeat, OnlyABroadcastThatWasAskedForMovesTheNeighbours)
{
    // If an unknown name fell back to a broadcast, the listener would hear it, as the second half
    // shows.
    Open(SEAT_FORCE_DYNAMICS, "no-such-seat");
    Begin();
    Frame();
    EXPECT_EQ(Received().size(), 0u);
    Open(SEAT_FORCE_DYNAMICS, "255.255.255.255");
    Begin();
    Frame();
    EXPECT_EQ(Received().size(), 1u);
}

TEST_F(UdpSeat, ActuatorsKeepTheirSpeedAndTheirStroke)
{
    Open(SEAT_GENERIC_UDP);
    truck->body->meanLocalAcceleration = {500, 0, 0};
    // An axis moves ten units a frame per step of speed: 5 gives 50 * 50 = 2500, while 127 would
    // give 63500 and is held at the stroke's end, 50000. Zero and less stand still. Those rows
    // come first, because each row starts from the place the last one left.
    for (const auto& [speed, position] : {std::pair{0, 0}, {-20, 0}, {5, 2500}, {127, 50000}})
    {
        settings.maximumAxisSpeed = int8_t(speed);
        Begin();
        EXPECT_EQ(WordAt<float>(AfterFrames(50), 184), position);
    }
}

TEST_F(UdpSeat, AfterABendTheSeatTurnsBackAndRests)
{
    Open(SEAT_GENERIC_UDP);
    Begin();
    constexpr size_t YAW = 196;
    truck->body->mLocalRotVel.z = 0.5f;
    EXPECT_LT(WordAt<float>(AfterFrames(120), YAW), -5);
    truck->body->mLocalRotVel.z = 0;
    AfterFrames(240);
    // Ten samples, ten frames apart, since a seat that swings through zero could pass a single
    // one.
    for (int i = 0; i < 10; ++i)
        EXPECT_NEAR(WordAt<float>(AfterFrames(10), YAW), 0, 0.1);
}

// A restart resets the filters that the seat's turn comes from.
TEST_F(UdpSeat, ARestartInABendDoesNotJerkTheSeatRound)
{
    Open(SEAT_GENERIC_UDP);
    Begin();
    constexpr size_t YAW = 196;
    truck->body->mLocalRotVel.z = 0.5f;
    const auto turned = WordAt<float>(AfterFrames(120), YAW);
    truck->body->mLocalRotVel.z = 0;
    Begin();
    // Begin must leave the seat where the bend had turned it; the way back to zero is spread over
    // the frames that follow.
    EXPECT_NEAR(WordAt<float>(AfterFrames(1), YAW), turned, 1.3);
    EXPECT_NEAR(WordAt<float>(AfterFrames(60), YAW), 0, 0.1);
}

// The kerb's wave goes on smoothly while the frequency falls with the speed, however long the machine has been running.
TEST_F(UdpSeat, AKerbLiftsAWheelInWavesAndNotInJumps)
{
    Open(SEAT_GENERIC_UDP);
    const T_COLLISION_TRIANGLE kerb = {};
    truck->chassis.surfaceType[0]   = SURFACE_BUMPER;
    truck->chassis.contacts[0]      = {.triangle = &kerb, .gap = -1};
    truck->feedback.motion.filters[MOTION_ROAD_VIBRATION].gain = 0.2f;
    Begin();
    AfterFrames(60);

    std::vector<float> heights;
    for (int frame = 0; frame < 120; ++frame)
    {
        truck->body->localVelocity.y = -10 + 0.02f * float(frame);
        heights.push_back(WordAt<float>(AfterFrames(1), 184));
    }
    int waves = 0;
    // A local minimum counts as one wave: 120 frames with 13 waves make some nine frames each. A
    // phase that jumped as the speed falls from 10 to 7.62 would add or drop minima.
    for (size_t i = 1; i + 1 < heights.size(); ++i)
        waves += heights[i] < heights[i - 1] && heights[i] < heights[i + 1];
    EXPECT_NEAR(waves, 13, 1);
}

// The race goes on, its replay plays, or it is left and the next one begins.
TEST_F(UdpSeat, AfterAPauseTheSeatSetsOutFromLevel)
{
    const cSteppedClock clock;
    Open(SEAT_GENERIC_UDP);
    truck->body->meanLocalAcceleration = {50, 0, 0};
    for (const auto& [isHeld, starts] : {std::pair{true, true}, {true, false}, {false, true}})
    {
        Begin();
        EXPECT_GT(WordAt<float>(AfterFrames(20), 184), 20000);
        MotionSeat->FadeOut();
        DynamicsWorld->flags |= DYN_PAUSED;
        if (isHeld)
            Frame();
        Ramps(120);
        clock.Step(2000);
        Received();
        DynamicsWorld->flags &= ~DYN_PAUSED;
        if (starts)
            MotionSeat->Start();
        // One step from level is 1270; going on from the old place would leave it far above 2000.
        EXPECT_LT(WordAt<float>(AfterFrames(1), 184), 2000) << isHeld << starts;
    }
}

// It levels itself only when it hears nothing for a second.
TEST_F(UdpSeat, AfterAShortPauseTheSeatGoesOnFromItsPlace)
{
    const cSteppedClock clock;
    Open(SEAT_GENERIC_UDP);
    truck->body->meanLocalAcceleration = {50, 0, 0};
    Begin();
    const auto place = WordAt<float>(AfterFrames(20), 184);
    MotionSeat->FadeOut();
    DynamicsWorld->flags |= DYN_PAUSED;
    Frame();
    Ramps(40);
    clock.Step(1000);
    DynamicsWorld->flags &= ~DYN_PAUSED;
    // The fade has only come down to 79/120 and the silence is no longer than the limit, so one
    // frame may move the axis by one step at most.
    EXPECT_NEAR(WordAt<float>(AfterFrames(1), 184), place, 1270);
}

// A group restarts, or an operator ends the game in the midst of a race.
TEST_F(UdpSeat, NoCommandMovesTheSeat)
{
    Open(SEAT_GENERIC_UDP);
    truck->body->meanLocalAcceleration = {50, 0, 0};
    Begin();
    AfterFrames(20);
    MotionSeat->FadeOut();
    Ramps(60);
    const auto place = WordAt<float>(AfterFrames(1), 184);
    // Start and the release each send a datagram of their own, which has to repeat the place; a
    // zero in it would send the seat to level.
    MotionSeat->Start();
    EXPECT_EQ(WordAt<float>(Received().back(), 184), place);
    ReleaseMotionSeat();
    EXPECT_EQ(WordAt<float>(Received().back(), 184), place);
}

// A group's vote on the track ends its race without a pause, or the computer sleeps.
TEST_F(UdpSeat, AfterALongSilenceTheSeatSetsOutFromLevel)
{
    const cSteppedClock clock;
    Open(SEAT_GENERIC_UDP);
    truck->body->meanLocalAcceleration = {50, 0, 0};
    Begin();
    EXPECT_GT(WordAt<float>(AfterFrames(20), 184), 20000);
    clock.Step(2000);
    EXPECT_LT(WordAt<float>(AfterFrames(1), 184), 2000);
}

TEST_F(UdpSeat, ADrivenTruckSendsOnceAFrameAndBehindTheMenusOnlyRest)
{
    Open(SEAT_FORCE_DYNAMICS);
    delete truck;
    truck = ground.AddRollingTruck(50);
    Begin();
    Received();
    ground.Run(0.5f);
    // Half a second at 60 frames gives 30, however many substeps a frame has.
    EXPECT_EQ(Received().size(), 30u);

    GameLink.stage = STAGE_PREVIEW;
    ground.Run(0.5f);
    // The truck still drives, nearly 13.9 m in the whole second at 50 km/h, but its velocity is
    // reported as 0.
    EXPECT_EQ(WordAt<float>(Received().back(), 44), 0);
    EXPECT_LT(truck->body->mQ.y, -12);
}

TEST_F(UdpSeat, ARadioControlledModelStandsInForTheTruck)
{
    Open(SEAT_GENERIC_UDP);
    Begin();
    truck->device.link.type = LINK_SERIAL;
    ModelTelemetry          = {.acceleration = {0, 0, 7}, .yaw = 0.25f, .battery = 58};
    const auto datagram     = AfterFrames(1);
    EXPECT_FLOAT_EQ(WordAt<float>(datagram, 28), -0.25f);
    EXPECT_FLOAT_EQ(WordAt<float>(datagram, 48), 7);
    EXPECT_EQ(WordAt<int32_t>(datagram, 76), 5);
    EXPECT_EQ(truck->drivetrain.gearbox.mGear, GEAR_FIRST);
}

TEST_F(UdpSeat, FadesInOverASecondAndOutOverTwo)
{
    cMotionSeat* closed = CreateMotionSeat(SEAT_GENERIC_UDP, nullptr);
    closed->FadeIn();
    EXPECT_EQ(closed->GetMotionGain(), 0);
    EXPECT_TRUE(closed->IsSettled());
    EXPECT_EQ(CreateMotionSeat(SEAT_CUSTOM, nullptr), nullptr);

    Open(SEAT_GENERIC_UDP);
    MotionSeat->Start();
    MotionSeat->FadeIn();
    // FadeIn takes the first step of 2/120 itself, so 59 more end at 1. FadeOut steps by 1/120,
    // its first step included: 60 of them leave 0.5.
    EXPECT_FLOAT_EQ(MotionSeat->GetMotionGain(), 2 / 120.0f);
    Ramps(58);
    EXPECT_FALSE(MotionSeat->IsSettled());
    Ramps(1);
    EXPECT_TRUE(MotionSeat->IsSettled());
    MotionSeat->FadeOut();
    Ramps(59);
    EXPECT_FLOAT_EQ(MotionSeat->GetMotionGain(), 0.5f);
}

TEST(SeatAngles, YawTurnsWithZAndTheOthersAgainstTheirAxes)
{
    constexpr float PI = std::numbers::pi_v<float>, half = std::numbers::sqrt2_v<float> / 2;
    const float     c = std::cos(0.15f), s = std::sin(0.15f);
    // The quaternions run w, x, y, z and hold half the angle, so c and s of 0.15 make a turn of
    // 0.3.
    const struct { FQUATERNION turn; T_MOTION_ANGLES angles; } cases[] = {
        {{c, 0, 0, s}, {0.3f, 0, 0}}, {{c, s, 0, 0}, {0, -0.3f, 0}}, {{c, 0, s, 0}, {0, 0, -0.3f}},
        {{half, 0, half, 0}, {0, 0, -PI / 2}},      // on its side
    };
    for (const auto& [turn, expected] : cases)
    {
        const T_MOTION_ANGLES angles = QuatToMotionAngles(turn);
        EXPECT_NEAR(angles.yaw, expected.yaw, 1e-5);
        EXPECT_NEAR(angles.pitch, expected.pitch, 1e-5);
        EXPECT_NEAR(angles.roll, expected.roll, 1e-5);
    }
}
