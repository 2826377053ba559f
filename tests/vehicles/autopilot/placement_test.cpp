// Cars put on the track, and put back on it.
#include "circuit.h"

// Sets trucks down on tracks and grounds, and respawns them, checking where they land, how they
// stand and whether they can roll on. Placement takes height and tilt from the ground under the
// truck, and position and heading from the track. Respawning first looks for a point that allows
// it and then places the truck there at speed, which is why the tests compare point, lap, offset
// and speed together. Points are 6 m apart here too.
TEST(Placement, ACarLandsSoftlyAndRollsOnAnywhereOnRidge)
{
    cProvingGround ground({.track = "Ridge"});
    cCar*          car = HandToComputer(ground.AddTruckOnGrid("Anvil", 1));
    for (uint32_t index = 0; index < car->autopilot.track->points.count; index += 7)
    {
        const T_TRACK_INFO& point = PointsOf(car->autopilot.track)[index];
        PlaceCarOnTrack(car, index, 15, PLACE_ON_IDEAL_LINE, 0);
        const fvector onTheLine = PositionBeside(point, point.idealOffset);
        EXPECT_LT(FDist(&car->body->mQ, &onTheLine), 0.5f) << index;
        EXPECT_NEAR(car->ForwardSpeed(), 15, 0.1);

        // At 15 m/s this is 12 m, enough for a bad landing to show as a lifted wheel or lost
        // speed.
        ground.Run(0.8f);
        EXPECT_EQ(car->chassis.mNbWheelContact, 4) << index;
        EXPECT_GT(car->ForwardSpeed(), 14) << index;
        EXPECT_NEAR(car->autopilot.mT, car->autopilot.point->idealOffset, 1.5) << index;
    }
}

TEST(Placement, ACarIsFittedToGroundThatTheTrackKnowsNothingOf)
{
    // A plane tilted both ways, so its normal is (-0.2, -0.1, 1) before scaling. The track itself
    // stays flat: at point 10, y is 60, and 2 m to the side the ground is at 3.4.
    const auto height = [](float x, float y) { return 3 + 0.2f * x + 0.1f * (y - 60); };
    cCircuit   circuit({.ground = GroundMesh(40, 10, height)});
    circuit.AddMain(cLine().Straight(60));
    for (const int8_t direction : {1, -1})
    {
        cCar* car = circuit.AddDriver(0);
        car->autopilot.mDirection = direction;
        PlaceCarOnTrack(car, 10, 10, PLACE_AT_OFFSET, 2);
        // A cosine of 0.9999 allows less than one degree of tilt between truck and ground.
        EXPECT_GT(FDotProduct(AxisOf(car->body->worldMatrix, 2), Normalised({-0.2f, -0.1f, 1})), 0.9999f);
        EXPECT_NEAR(car->body->mQ.z - height(car->body->mQ.x, car->body->mQ.y), 0.35, 0.05);
        EXPECT_GT(car->body->mDQ.y * direction, 9.5f);

        PlaceCarOnTrack(car, 999, 10, PLACE_AT_OFFSET, 2);      // the last point, beyond the ground's edge
        EXPECT_NEAR(car->body->mQ.y, 360, 0.01);
        // Without ground the height comes from the track, 1 m above it. The plane continued to
        // here would give more than 30.
        EXPECT_FLOAT_EQ(car->body->mQ.z, 1);
    }
}

TEST(Respawn, GoesBackToAPlaceThatAllowsIt)
{
    // The section covers the points 8 to 12.
    const struct { const char* section; uint32_t from, reason, to; int laps; float offset; } cases[] = {
        {"", 20, RESPAWN_KEY, 14, 0, 2},
        {"", 24, RESPAWN_FORBIDDEN_PLACE, 6, 0, 2},
        {"", 2, RESPAWN_KEY, 156, -1, 2},
        {"NO_RESPAWN=1\nRESPAWN_CENTRE=1\n", 16, RESPAWN_KEY, 6, 0, 0},
        {"RESPAWN_FORWARD=1\n", 9, RESPAWN_KEY, 15, 0, 2},
        {"RESPAWN_FORWARD=1\n", 14, RESPAWN_FORBIDDEN_PLACE, 28, 0, 2}};
    for (const auto& [section, from, reason, to, laps, offset] : cases)
    {
        cCircuit  circuit;
        t_object* path = circuit.AddMain(Oval({0.01f, 0, 0}));
        // The ideal line runs 2 m beside the centre, so the offset tells which of the two the
        // respawn chose.
        circuit.AddChild(path, "Ideal", Oval({2, 0, 0}).vertices);
        circuit.AddSection(path, "Zone", {0, 60, 0}, {5, 13, 5}, std::string("TYPE=DUMMY\n") + section);
        cCar* car = circuit.AddParked(from);
        car->race.mOnLap = 1;
        RespawnCar(car, reason);
        EXPECT_NEAR(car->autopilot.mCurrentTi, to, 1) << section << from;
        EXPECT_EQ(car->autopilot.mNbRaceLap, laps);
        EXPECT_NEAR(car->autopilot.mT, offset, 0.2);
        EXPECT_GT(Kmh(car), 50);
    }
}

TEST_F(Autopilot, ARespawnLeavesAnAlternateTrackThatForbidsItAndStopsAtTheStartOfAnOpenOne)
{
    AddMain(cLine(Oval().vertices[56]).Bend(1, 180).Straight(60));
    AddBypass("NO_RESPAWN=1\n");
    cCar* car = AddParked(0);
    Carry(car, Point(20, 1));
    Run(0.5f);
    // The truck must really be known on the bypass, or the respawn would have nothing to leave.
    ASSERT_EQ(car->autopilot.groundTrack, Track(1));

    RespawnCar(car, RESPAWN_KEY);
    // The main track is open, so there are no points before the first to go back to.
    EXPECT_EQ(car->autopilot.point, &Point(0));
    EXPECT_EQ(car->autopilot.returnDepth, 0);

    // Now the whole main track forbids it, and with no place to be found the truck stays where it
    // is.
    Track()->header.flags |= TRACK_NO_RESPAWN;
    PlaceCarOnTrack(car, 30, 0, PLACE_ON_CENTRE, 0);
    Run(0.5f);
    RespawnCar(car, RESPAWN_KEY);
    EXPECT_NEAR(car->autopilot.mCurrentTi, 30, 1);
}

TEST_F(Autopilot, ARespawnedCarPassesThroughOthersForFiveSeconds)
{
    AddMain();
    cCar*       car = AddParked(16);
    const cCar* other = AddParked(12);
    GameLink.raceOptions = RACE_RESPAWN;
    // From 16 it goes back to 10, which is behind the other at 12, and must drive through it.
    RequestRespawn(car, RESPAWN_KEY);
    Run(1.5f);
    EXPECT_GT(car->body->mQ.y, other->body->mQ.y + 10);
    // Point 12 is at 72 m, so the other was not pushed.
    EXPECT_NEAR(other->body->mQ.y, 72, 0.2);
    Run(4);
    // By now 5.5 s have passed, and the truck can be touched again.
    EXPECT_EQ(car->chassis.mNoColCnt, 0);
}

// Nobody would drive it away from the road.
TEST_F(Autopilot, WhoIsOnHisRoofIsPutBackUnlessHisTruckIsAWreck)
{
    AddMain();
    GameLink.raceOptions = RACE_RESPAWN;
    // The places are far apart, because the first truck is still there when the second is set
    // down.
    for (const auto& [place, result] : {std::pair{16u, RACE_MESSAGE_NONE}, {40u, RACE_MESSAGE_MOTOR}})
    {
        cCar*   car = AddParked(place);
        FMATRIX onItsRoof = *GetIdentityMatrix();
        FMatMakeYRot(&onItsRoof, std::numbers::pi_v<float>);
        // Lifted by 3 m, so that the turned truck does not start inside the ground.
        PositionOf(onItsRoof) = car->body->mQ + fvector{0, 0, 3};
        UpdateBody(car->body, &onItsRoof);
        car->resultMessage = result;
        Run(5);
        // The upward axis points up again only for the truck whose motor still runs.
        EXPECT_EQ(AxisOf(car->body->worldMatrix, 2).z > 0, result == RACE_MESSAGE_NONE);
    }
}
