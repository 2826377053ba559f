// Whatever is done to a truck, its state stays numbers; and what a race makes of its mishaps.
#include "car_test_tools.h"
#include "vuzivov/random.h"

// Asphalt with a wall across it, 200 m ahead of the origin.
static T_TEST_MESH GroundWithWall()
{
    T_TEST_MESH mesh = FlatGround(20, 100);
    // The wall's corners are added behind those of the ground, so their indexes count from here.
    const auto  first = static_cast<uint16_t>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), {{-50, -200, -2}, {50, -200, -2}, {50, -200, 8}, {-50, -200, 8}});
    // Two triangles, 0-2-1 and 0-3-2, make up the wall. By the right-hand rule both face +y, the
    // side the truck comes from. The lower edge lies at -2, which leaves no gap above the ground.
    for (const auto& [b, c] : {std::pair{2, 1}, std::pair{3, 2}})
        mesh.faces.push_back({first, static_cast<uint16_t>(first + b), static_cast<uint16_t>(first + c)});
    return mesh;
}

class Trouble : public testing::Test
{
protected:
    void RunWatched(float seconds)
    {
        // RunUntil gives infinity when its condition has not come true in the time allowed, so any
        // other result is the moment at which the state stopped being finite.
        EXPECT_EQ(m_ground.RunUntil([&] { return !IsFinite(m_truck); }, seconds), INFINITY);
    }

    // The order of these three matters: the truck is made on the ground, and m_chassis refers into
    // the truck.
    cProvingGround m_ground{{.ground = GroundWithWall()}};
    cCar*          m_truck = m_ground.AddRollingTruck(0);
    cChassis&      m_chassis = m_truck->chassis;
};

TEST_F(Trouble, FullLockAndFullBrakeAtTopSpeed)
{
    SetCarSpeed(m_truck, 160 / 3.6f);
    m_truck->device.record = {.mBrake = 255, .mTurn = -127};
    RunWatched(8);
    EXPECT_EQ(m_chassis.mNbWheelContact, 4);
}

TEST_F(Trouble, ADropFromTwentyMetresHurtsTheSuspension)
{
    GameLink.raceOptions = RACE_DAMAGE;
    const float bumpRate = m_chassis.suspensions[0].damper.bumpRate;
    Put(m_truck, {0, 0, 20});
    m_truck->device.record.mAccel = 255;
    // A fall of 20 m takes about 2.0 s, so after 1.9 s the truck is still in the air.
    RunWatched(1.9f);
    EXPECT_EQ(m_truck->motor.mState, ENGINE_OFF);       // no throttle in the air
    EXPECT_GT(m_chassis.mFlyingCnt, 400);
    // Released before the landing, so that the truck can come to rest where its height is checked.
    m_truck->device.record.mAccel = 0;
    RunWatched(10);
    EXPECT_NEAR(m_truck->body->mQ.z, 0, 0.01f);
    EXPECT_GT(m_chassis.damage[DAMAGE_SUSPENSION], 0);
    EXPECT_LT(m_chassis.suspensions[0].damper.bumpRate, bumpRate);

    RepairCar(m_truck);
    EXPECT_THAT(m_chassis.damage, testing::Each(0));
    // The rate must be exactly the one noted before the drop, so the repair restores the original
    // value and does not merely scale the damaged one up.
    EXPECT_EQ(m_chassis.suspensions[0].damper.bumpRate, bumpRate);
}

TEST_F(Trouble, AWallAtTopSpeedStopsIt)
{
    GameLink.raceOptions = RACE_DAMAGE;
    // The wall is 50 m away, which takes little more than a second at 44 m/s. For the rest of the
    // six seconds the truck pushes against it at full throttle and must not get through.
    Put(m_truck, {0, -150, 0.02f});
    SetCarSpeed(m_truck, 160 / 3.6f);
    m_truck->device.record.mAccel = 255;
    RunWatched(6);
    EXPECT_GT(m_truck->body->mQ.y, -200);
}

TEST_F(Trouble, OnItsRoofItIsOutAfterASecond)
{
    GameLink.raceOptions = RACE_ELIMINATION;
    m_truck->body->pitchLimit = 1;
    Put(m_truck, {0, 0, 3}, 180);
    m_truck->device.record = {.mAccel = 255, .mTurn = 127};
    // One second, the fall included, is not enough to end the race; the five that follow are.
    RunWatched(1);
    EXPECT_FALSE(IsRaceOverFor(m_truck));
    RunWatched(5);
    EXPECT_TRUE(IsRaceOverFor(m_truck));
    EXPECT_EQ(m_truck->resultMessage, RACE_MESSAGE_OVERTURNED);
}

TEST_F(Trouble, RandomControlsWithEveryHelpAndAnyAttitude)
{
    GameLink.raceOptions = RACE_DAMAGE;
    // A fixed seed makes each run draw the same controls.
    int32_t    seed = 1;
    const auto any = [&] { return static_cast<uint8_t>(RandomSeeded(&seed)); };
    for (int round = 0; round < 24; ++round)
    {
        // The 24 rounds turn the starting attitude in steps of 15 degrees, from 0 to 345.
        Put(m_truck, {0, 0, 3}, static_cast<float>(round) * 15);
        const auto level = static_cast<uint8_t>(round % 3);
        // The level repeats after three rounds and the two switches after four, so twelve rounds
        // go through all combinations, and 24 do so twice.
        m_truck->SetDrivingHelps({level, level, level, level, round % 2 == 0, round % 4 < 2});
        SetCarSpeed(m_truck, 40);
        for (int change = 0; change < 10; ++change)
        {
            // Values in braces are evaluated from left to right, so each control gets the same
            // random number in every run. The shift puts the random buttons in bits 8 to 15.
            m_truck->device.record = {uint32_t{any()} << 8, any(), any(), any(), any(), static_cast<int8_t>(any()), any()};
            RunWatched(0.3f);
        }
    }
}

// Taken as they stand, these would divide 0 by 0, or throw a jumping truck into the sky.
TEST_F(Trouble, SettingsAtTheirEdges)
{
    m_truck->drivetrain.transmission.rear.speedScale = 0;
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        m_chassis.wheels[slot].tire.KCSSRBRAKE = m_chassis.wheels[slot].tire.KCSSRACC = 1;
        m_chassis.suspensions[slot].spring.progression = 2;
    }
    // Both surfaces have to point the same way before SetCarBalance works with them.
    m_chassis.aero.surfaces[AERO_ELEVATOR].orientation = m_chassis.aero.surfaces[AERO_LEFT_ELEVON].orientation;
    m_chassis.aero.SetCarBalance(m_truck, 0.5f, 2);
    Put(m_truck, {0, 0, 1});
    SetCarSpeed(m_truck, 20);
    m_truck->device.record = {.mButtons = CAR_BUTTON_HAND_BRAKE, .mTurn = 50};
    RunWatched(4);
    EXPECT_NEAR(m_truck->body->mQ.z, 0, 0.05f);
}

TEST_F(Trouble, AForgedStateIndexesNothingAndChangesNoShape)
{
    // The length is right, so only the contents are wrong. As a 32-bit float the repeated byte is
    // about 12.08, a finite number, but as an index it is far too large.
    m_ground.LoadState(std::vector<uint8_t>(m_ground.SaveState().size(), 0x41));
    EXPECT_LT(m_truck->drivetrain.gearbox.mGear, GEARS);
    EXPECT_LT(m_truck->drivetrain.gearbox.mMaxGear, GEARS);
    EXPECT_EQ(m_chassis.wheelShapes[0]->type, GEOM_SPHERE);
    // Stepping on shows that the state taken over can also be used.
    m_ground.Run(0.1f);
}

TEST_F(Trouble, AHotJetMakesTheMotorMisfireOnlyInARaceWithDamage)
{
    // The round without damage comes first, on a truck that has none yet.
    for (const uint32_t options : {0u, uint32_t{RACE_DAMAGE}})
    {
        GameLink.raceOptions = options;
        // Starting at 900 leaves 1100 m before the wall.
        Put(m_truck, {0, 900, 0.02f});
        m_truck->SetDrivingHelps({});
        SetCarSpeed(m_truck, 10);
        m_truck->jet.temperature = 473;
        int cutSteps = 0;
        m_ground.Run(10, [&] { cutSteps += m_truck->motor.mCutCnt > 0; });
        EXPECT_EQ(m_chassis.damage[DAMAGE_TOTAL], options ? 4 : 0);
        // Both sides are truth values: more than ten steps with the motor cut are required with
        // damage on, and forbidden with it off.
        EXPECT_EQ(cutSteps > 10, options != 0) << cutSteps;
    }
}

TEST_F(Trouble, AWornOutTyreCarriesNothing)
{
    GameLink.raceOptions = RACE_DAMAGE;
    SetCarSpeed(m_truck, 10);
    m_chassis.wheels[0].tire.mTd = 0;
    RunWatched(2);
    EXPECT_LE(m_chassis.mNbWheelContact, 3);
    // The body's first axis must dip by more than 0.02, about one degree: the truck leans towards
    // the corner that is no longer carried.
    EXPECT_LT(AxisOf(m_truck->body->worldMatrix, 0).z, -0.02f);
}

TEST_F(Trouble, RaceMessagesFollowTheRules)
{
    // Without elimination a motor failure is refused but a time-out is taken. Elimination stores
    // the message, even with autoRespawn set. Only together with RACE_RESPAWN does the deadly
    // ground become a request to respawn, with no message stored.
    const struct { uint32_t options, autoRespawn, message; bool isTaken; uint32_t stored, respawn; } cases[] = {
        {0, 0, RACE_MESSAGE_MOTOR, false, RACE_MESSAGE_NONE, RESPAWN_NONE},
        {0, 0, RACE_MESSAGE_TIME_OUT, true, RACE_MESSAGE_TIME_OUT, RESPAWN_NONE},
        {RACE_ELIMINATION, 1, RACE_MESSAGE_MOTOR, true, RACE_MESSAGE_MOTOR, RESPAWN_NONE},
        {RACE_ELIMINATION, 1, RACE_MESSAGE_OVERTURNED, true, RACE_MESSAGE_OVERTURNED, RESPAWN_NONE},
        {RACE_ELIMINATION | RACE_RESPAWN, 1, RACE_MESSAGE_DEADLY_GROUND, true, RACE_MESSAGE_NONE, RESPAWN_FORBIDDEN_PLACE},
    };
    for (const auto& each : cases)
    {
        // Clears what the row before has left: the last row expects no message right after one
        // that stores RACE_MESSAGE_OVERTURNED.
        m_truck->Reset();
        GameLink.raceOptions = each.options;
        GameLink.autoRespawn = each.autoRespawn;
        EXPECT_EQ(SetCarRaceMessage(m_truck, each.message, false), each.isTaken);
        EXPECT_EQ(m_truck->resultMessage, each.stored);
        EXPECT_EQ(m_truck->pendingRespawn, each.respawn);
    }
    TakeCarOut(m_truck);
    // The same message was taken in the second row; for a truck that is out it is refused.
    EXPECT_FALSE(SetCarRaceMessage(m_truck, RACE_MESSAGE_TIME_OUT, false));
}
