// How computer drivers deal with what is in their way, and how the tuner improves them.
#include "circuit.h"

// Runs computer drivers against parked, slower, pushing and oncoming trucks, a wall, worn tyres
// and a broken command, and then lets the tuner work on a turn. The tests place trucks by track
// point, let simulated time pass, and read the wish and the position from the autopilot. Points
// lie 6 m apart, so differences between point numbers give distances. Extremes are gathered in a
// callback during the run, since the state at its end would not show a brief touch or a wheel off
// the road.
TEST_F(Autopilot, SwervesRoundAParkedTruck)
{
    AddMain();
    const cCar* parked = AddParked(85);
    const cCar* car = AddDriver(55, 70);
    // The parked truck settles on its springs first, or that movement would count as a push.
    Run(1);
    const fvector place = parked->body->mQ;
    EXPECT_LT(RunUntil([&] { return car->autopilot.mCurrentTi > 95; }), 11);
    EXPECT_LT(FDist(&place, &parked->body->mQ), 0.1f);
}

TEST_F(Autopilot, FollowsWithoutTouchingWhereThereIsNoRoomToPass)
{
    // This shape makes the road 5 m wide, too narrow for two trucks abreast.
    AddChild(AddMain(), "MainShape01", {{-2.5f, 0, 0}, {2.5f, 0, 0}});
    cCar*       slow = AddDriver(10, 60);
    const cCar* quick = AddDriver(5, 60);
    slow->autopilot.speedFactor = 0.8f;
    float nearest = INFINITY;
    Run(45, [&] { nearest = std::min(nearest, FDist(&slow->body->mQ, &quick->body->mQ)); });
    // Measured between the middles of the trucks, so their length is part of it. The upper bound
    // below shows that the quick one did catch up from 30 m and not just fall back.
    EXPECT_GT(nearest, 6.5f);
    EXPECT_LT(FDist(&slow->body->mQ, &quick->body->mQ), 20);
}

// Or who drives into a slower one's tail would be held there, however he steers.
TEST_F(Autopilot, DrivesAwayFromWhoPushesHim)
{
    AddMain();
    GameLink.stage = STAGE_RACE;
    GameLink.difficulty = 50;
    // With both ends of the range equal, the factor is 0.6 wherever the driver stands between
    // them, which leaves him room to go faster when pushed.
    GameLink.drivers.bestEasy = GameLink.drivers.worstEasy = 0.6f;
    cCar* slow = AddDriver(10, 60);
    cCar* pusher = AddParked(5);
    Run(0.5f);
    const float alone = slow->autopilot.mWSpeed;
    // One point behind is 6 m, in the same lane and 6 m/s faster, so the pusher arrives within
    // about a second.
    PlaceCarOnTrack(pusher, slow->autopilot.mCurrentTi - 1, slow->ForwardSpeed() + 6, PLACE_AT_OFFSET, slow->autopilot.mT);
    EXPECT_LT(RunUntil([&] { return slow->autopilot.mWSpeed > 1.3f * alone; }, 1), 1);
}

// Abreast into a bend and out of it, the faster truck outside or inside.
TEST_F(Autopilot, LeavesRoomForATruckBesideIt)
{
    AddMain();
    for (const float side : {2.0f, -2.0f})
    {
        cCar* quick = AddDriver(15, 80, side);
        cCar* slow = AddDriver(15, 80, -side);
        slow->autopilot.speedFactor = 0.95f;
        float hardest = 0, widest = -INFINITY;
        Run(12, [&]
        {
            for (const cCar* car : {quick, slow})
            {
                hardest = std::max(hardest, car->chassis.previousImpact);
                // Negative while the truck's middle is on the road. The right limit serves for
                // both sides, so the road must be symmetrical.
                widest = std::max(widest, std::fabs(car->autopilot.mT) - car->autopilot.point->rightLimit);
            }
        });
        EXPECT_EQ(hardest, 0) << side;
        EXPECT_LT(widest, 0) << side;
        // Both must go, or they would be in the way of the next pair.
        delete quick;
        delete slow;
    }
}

TEST(Blockage, ATruckAtAWallReversesAfterThreeSecondsAndDrivesOn)
{
    cProvingGround    ground({.track = "Ridge"});
    cCar*             car = HandToComputer(ground.AddTruckOnGrid("Anvil", 1));
    const cAutoPilot& pilot = car->autopilot;
    const auto&       uphill = PointsOf(pilot.track)[85];        // on the flat it would scrape along the wall and away
    const fvector     place = PositionBeside(uphill, 16) + fvector{0, 0, 0.2f}, wall = place + uphill.lateral;
    FMATRIX           frame = *GetIdentityMatrix();
    LookAtFrame(&frame, &place, &wall);
    UpdateBody(car->body, &frame);

    // Each of these times counts from the event before it, not from the start.
    EXPECT_NEAR(ground.RunUntil([&] { return pilot.mState == AUTOPILOT_REVERSING; }), 3.1, 0.1);
    EXPECT_LT(ground.RunUntil([&] { return Kmh(car) < -5; }), 3);
    EXPECT_LT(ground.RunUntil([&] { return std::fabs(pilot.mT) < 6 && Kmh(car) > 50; }), 20);
}

TEST_F(Autopilot, EasesOffByItsLeadOverThePlayer)
{
    AddMain(cLine().Straight(200));
    GameLink.stage = STAGE_RACE;
    GameLink.drivers = {.bestEasy = 0.5f, .catchUpDistance = 100, .catchUpFactor = 0.005f};
    AddParked(0, 8)->race.mOnLap = 1;
    cCar* car = AddDriver(0);
    car->race.mOnLap = 1;
    // The player stands at point 0, so the lead is 6 m per point. Point 10 is 60 m ahead, within
    // the 100 m that are free, and keeps 130. Point 33 is 198 m ahead: 98 * 0.005 = 0.49 of the
    // way down to the factor 0.5, thus 130 * 0.755 = 98. Point 60 would give 1.3, which is capped
    // at 1, thus 65.
    for (const auto& [point, kmh] : {std::pair(10, 130.0f), {33, 98.0f}, {60, 65.0f}})
    {
        PlaceCarOnTrack(car, point, 20, PLACE_ON_CENTRE, 0);
        Step();
        EXPECT_NEAR(car->autopilot.mWSpeed * KMH_PER_M_S, kmh, 0.5) << point;
    }

    // A race can ask for it whatever the script says.
    GameLink.drivers.catchUpFactor = 0;
    GameLink.raceOptions = RACE_DRIVERS_WAIT;
    PlaceCarOnTrack(car, 33, 20, PLACE_ON_CENTRE, 0);
    Step();
    EXPECT_NEAR(car->autopilot.mWSpeed * KMH_PER_M_S, 65, 0.5);
}

// At the speeds of new tyres he would leave the road.
TEST_F(Autopilot, TakesBendsMoreSlowlyOnWornTyres)
{
    AddMain();
    GameLink.raceOptions = RACE_DAMAGE;
    // Indexed by areWorn. The widest offset is shared, so neither run may leave the road.
    float slowest[2] = {INFINITY, INFINITY}, widest = -INFINITY;
    for (const bool areWorn : {false, true})
    {
        cCar* car = AddDriver(5, 60);
        for (cWheel& wheel : car->chassis.wheels)
            wheel.tire.mTd = areWorn ? 40 : 100;
        Run(40, [&]
        {
            slowest[areWorn] = std::min(slowest[areWorn], Kmh(car));
            widest = std::max(widest, std::fabs(car->autopilot.mT) - car->autopilot.point->rightLimit);
        });
        delete car;
    }
    EXPECT_LT(slowest[true], 0.9f * slowest[false]);
    EXPECT_LT(widest, 0);
}

TEST_F(Autopilot, TrafficKeepsToItsSideAndComesBackAheadOfThePlayer)
{
    AddMain(cLine().Straight(300));
    AddParked(100, -9);
    cCar* oncoming = AddDriver(150);
    oncoming->autopilot.mMode = AUTOPILOT_TRAFFIC;
    oncoming->autopilot.mDirection = -1;
    // Placed again, because the direction set above decides which way the truck faces.
    PlaceCarOnTrack(oncoming, 90, 15, PLACE_ON_CENTRE, 0);

    RunUntil([&] { return oncoming->autopilot.mCurrentTi < 70; });
    EXPECT_NEAR(oncoming->autopilot.mT, -5.5, 0.5);
    EXPECT_LT(RunUntil([&] { return oncoming->autopilot.mCurrentTi > 100; }), 2);
    // The player is at 600 m, so the truck returns about 50 m ahead of him, driving towards him.
    EXPECT_NEAR(oncoming->body->mQ.y, 650, 7);
    EXPECT_NEAR(oncoming->body->mDQ.y, -60 / KMH_PER_M_S, 1);
}

TEST_F(Autopilot, ACommandThatIsNoNumberIsNotWritten)
{
    AddMain();
    cCar* car = AddDriver(5, 50);
    car->autopilot.mTurnC = NAN;
    Step();
    // NaN equals nothing, not even itself, so this would also fail if it got through.
    EXPECT_EQ(car->device.record.mTurn, 0);
    Run(2);
    EXPECT_GT(Kmh(car), 60);
}

TEST_F(Autopilot, TheTunerTriesTenMadnessesOfATurnAndKeepsTheFastest)
{
    AddMain(Oval(), "MADNESS=0.04\n");
    cCar*         car = AddDriver(0);
    T_TUNER&      tuner = car->autopilot.tuner;
    const T_TURN& turn = TurnsOf(Track())[0];
    // The trials begin at 95 % of the turn's own madness and rise by 1 % of it: 0.038 for the
    // first, 0.0416 for the tenth.
    TunerRestart(&tuner, car);
    for (uint32_t trial = 1; trial <= 10; ++trial)
    {
        ASSERT_LT(RunUntil([&] { return tuner.trial == trial; }), 60);
        EXPECT_NEAR(turn.config.madness, 0.038f + 0.0004f * static_cast<float>(trial - 1), 1e-6);
        EXPECT_EQ(car->autopilot.mCurrentTi, 0);
    }
    RunUntil([&] { return tuner.turn != &turn; });
    EXPECT_NEAR(turn.config.madness, 0.0416, 1e-6);     // so far from the limit, the boldest wins
    EXPECT_FALSE(turn.config.flags & TRACK_DETECTED);
}
