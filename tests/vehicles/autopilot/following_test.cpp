// Where the autopilot takes its car to be.
#include "circuit.h"

// Checks which point, track, lap and distance the autopilot believes in while trucks are carried,
// lost, turned round or sent along an alternate track. Mostly the truck is moved by hand and the
// autopilot has to follow from its last point, so the order and length of the jumps matter. The
// last tests load states and use tracks that leave it little to hold on to.
TEST_F(Autopilot, RaceDistanceCountsLapsInBothDirections)
{
    AddMain();
    cCar*             car = AddParked(150);
    const cAutoPilot& pilot = car->autopilot;
    const auto        carryOver = [&](std::initializer_list<uint32_t> points)
    {
        for (const uint32_t point : points)
            Carry(car, Point(point));
        return pilot.mRaceTotLen;
    };
    // Point 150 of 160 plus the metre added by Carry is 901 m, or 59 m before the line, and 500 m
    // are taken off before the start. Point 10 is 61 - 500 = -439.
    EXPECT_NEAR(carryOver({150}), -559, 0.1) << "before the start";
    EXPECT_NEAR(carryOver({10}), -439, 0.1);

    car->race.mOnLap = 1;
    // From here on 61 m are taken off instead, so point 10 counts as 0 and point 150 as -59 - 61 =
    // -120.
    car->autopilot.mInitTotLen = 61;
    EXPECT_NEAR(carryOver({150}), -120, 0.1) << "back over point 0 in the first lap";
    EXPECT_NEAR(carryOver({20, 40, 60}), 300, 0.1);
    EXPECT_STREQ(pilot.turn->name.text, "Turn_02");
    // Carried in stages, because from 60 straight to 10 the shorter way would be backwards. A full
    // lap after point 10 makes 960 m.
    EXPECT_NEAR(carryOver({100, 120, 140, 10}), 960, 0.1);
    EXPECT_STREQ(pilot.turn->name.text, "Turn_01");
}

TEST_F(Autopilot, ALostCarIsFoundAgainWithItsLapCounted)
{
    // The end of the lap runs beside its beginning, 190 m away.
    AddMain(cLine().Straight(30).Bend(50, 180).Straight(60).Bend(50, 180).Straight(30));
    cCar* car = AddParked(200);
    car->race.mOnLap = 1;
    Step();
    T_TRACK_INFO across = Point(100);
    // Moved straight across to the middle straight, which runs the other way. At this height its
    // nearest point is 130, not the 100 it was taken from.
    across.position.y = car->body->mQ.y;
    Carry(car, across);
    const uint32_t believed = car->autopilot.mCurrentTi;
    EXPECT_GT(believed, 190u);

    Run(4.5f);
    // For some seconds the autopilot holds on to its old point, and only then searches the whole
    // track.
    EXPECT_EQ(car->autopilot.mCurrentTi, believed);
    Run(1);
    EXPECT_NEAR(car->autopilot.mCurrentTi, 130, 3);
    EXPECT_EQ(car->autopilot.mNbRaceLap, 0);

    SetAutoPilotPoint(&car->autopilot, 215);
    // The body's matrix and its position must agree, as both are set without UpdateBody. From 215
    // to 5 on 220 points is 10 forward over the line, so a lap is added.
    PositionOf(car->body->worldMatrix) = car->body->mQ = Point(5).position;
    LocateNearestPoint(&car->autopilot, car);
    EXPECT_EQ(car->autopilot.mNbRaceLap, 1);
}

TEST_F(Autopilot, ACarThatFacesTheWrongWayDoesSoHoweverLongItStands)
{
    AddMain();
    cCar* car = AddParked(10);
    Carry(car, Point(10), -1);
    Run(40);
    // The counter stops at the largest 16-bit value, since wrapping round would make it negative
    // and the truck seem to face the right way. The slow counter passes that value, so it needs a
    // wider type.
    EXPECT_EQ(car->autopilot.mWrongWayCnt, INT16_MAX);
    EXPECT_GT(car->autopilot.mDrivingSlowCounter, 38000);
    Carry(car, Point(10));
    EXPECT_EQ(car->autopilot.mWrongWayCnt, 0);
}

TEST(AlternateTrack, IsTakenByThoseWhomItsConditionsAllow)
{
    constexpr int32_t FREE = -1;
    // The forced track is an index: 0 keeps to the main track and 1 takes the bypass, whatever the
    // conditions say. Free choice is left to chance, hence the wide range of 5 to 15 out of 20. A
    // vehicle that is forced goes even where the speed condition fails.
    const struct { const char* conditions; uint32_t options; int32_t forced; int least, most; } cases[] = {
        {"", RACE_ALTERNATE_TRACKS, FREE, 5, 15},
        {"", 0, FREE, 0, 0},
        {"DENY_VEHICLE=Anvil\n", RACE_ALTERNATE_TRACKS, 1, 20, 20},
        {"FORCE_VEHICLE=Anvil\n", RACE_ALTERNATE_TRACKS, 0, 0, 0},
        {"FORCE_VEHICLE=Badger,Anvil\nSPEED_HIGHER=200\n", RACE_ALTERNATE_TRACKS, FREE, 20, 20},
        {"ALLOW_VEHICLE=Badger\n", RACE_ALTERNATE_TRACKS, FREE, 0, 0},
        {"DENY_VEHICLE=Anvil\n", RACE_ALTERNATE_TRACKS, FREE, 0, 0},
        {"SPEED_LOWER=40\n", RACE_ALTERNATE_TRACKS, FREE, 0, 0},
        {"DAMAGE_HIGHER=WHEELS,30\n", RACE_ALTERNATE_TRACKS, FREE, 0, 0},
        {"DAMAGE_HIGHER=WHEELS,20\n", RACE_ALTERNATE_TRACKS, FREE, 5, 15}};
    for (const auto& [conditions, options, forced, least, most] : cases)
    {
        cCircuit circuit;
        circuit.AddMain();
        circuit.AddBypass(conditions);
        GameLink.raceOptions = options;
        GameLink.forcedTrack = forced;
        cCar* car = circuit.AddDriver(59);
        // This damage lies between the two thresholds in the table: 20 lets the truck in and 30
        // keeps it out.
        car->chassis.damage[DAMAGE_WHEEL] = 0.5f;

        int taken = 0;
        for (int lap = 0; lap < 20; ++lap)
        {
            // Forgets the decision of the lap before, so that each approach decides anew.
            ResetAutoPilot(&car->autopilot);
            PlaceCarOnTrack(car, 59, 20, PLACE_ON_CENTRE, 0);
            circuit.Run(1);
            taken += car->autopilot.track == circuit.Track(1);
        }
        EXPECT_TRUE(taken >= least && taken <= most) << conditions << taken;
    }
}

TEST_F(Autopilot, DrivesAlongAnAlternateTrackAndComesBackAlsoFromASavedState)
{
    AddMain();
    AddBypass("FORCE_VEHICLE=Anvil\n");
    GameLink.raceOptions = RACE_ALTERNATE_TRACKS;
    const cCar*       car = AddDriver(55, 60);
    const cAutoPilot& pilot = car->autopilot;
    ASSERT_LT(RunUntil([&] { return pilot.track == Track(1) && pilot.mCurrentTi == 20; }), 15);
    // The bypass leaves at point 60, so its point 20 runs beside point 80, 20 m to the side.
    EXPECT_NEAR(car->body->mQ.x, Point(80).position.x + 20, 1.5);

    const std::vector<uint8_t> halfway = SaveState();
    Run(8);
    EXPECT_EQ(pilot.track, Track(0));
    EXPECT_EQ(pilot.returnDepth, 0);
    const std::vector<uint8_t> end = SaveState();
    LoadState(halfway);
    Run(8);
    // Equal bytes show that the saved state holds everything the next 8 seconds depend on.
    EXPECT_EQ(SaveState(), end);
}

TEST_F(Autopilot, AForgedStateStaysWithinTheTracks)
{
    AddMain();
    AddBypass();
    cCar* car = AddDriver(5);
    // The forged buffers below have exactly this size, so a change of the format must stop the
    // test here.
    ASSERT_EQ(GetAutoPilotStateSize(), 100u);
    for (const uint8_t byte : {0xFF, 0x7F, 0x01})
    {
        const std::vector<uint8_t> forged(100, byte);
        cByteReader                stream(forged.data(), forged.size());
        LoadAutoPilotState(&car->autopilot, stream);
        // Even 0x01 repeated makes 257 in two bytes, beyond the end of the bypass, so the index is
        // held at its last point.
        EXPECT_EQ(car->autopilot.point, &Point(40, 1));
        EXPECT_LT(car->autopilot.mSkill, SKILL_COUNT);
        Run(0.5f);
        RespawnCar(car, RESPAWN_KEY);
        EXPECT_TRUE(std::isfinite(car->body->mQ.x));
    }
}

TEST_F(Autopilot, WithoutATrackItDoesNothingAndOnAnOpenOneItStaysAtTheEnd)
{
    // Not through AddDriver, which would build the tracks.
    cCar* stray = HandToComputer(AddTruck("Anvil", fvector{500, 0, 0}));
    RespawnCar(stray, RESPAWN_KEY);
    PlaceCarOnTrack(stray, 3, 10, PLACE_ON_CENTRE, 0);
    Run(1);
    EXPECT_NEAR(stray->body->mQ.x, 500, 0.1);

    AddMain(cLine().Straight(20));      // no turns
    cCar* car = AddDriver(2);
    Run(12);
    EXPECT_EQ(car->autopilot.mCurrentTi, 20);
    EXPECT_EQ(OptimizeSpeeds(&car->autopilot.tuner, car), 0);
}
