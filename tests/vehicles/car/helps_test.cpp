// Every help against the same manoeuvre without it.
#include "car_test_tools.h"

namespace
{
// What Drive has seen of one run, so that runs with and without a help can be compared. Drive
// starts it from zeros, hence leastSlipRatio is never above 0 and mostSlipRatio never below it; a
// ratio of -1 is a locked wheel.
struct T_OUTCOME
{
    float   slipAngle;          // degrees, the most
    float   leastSlipRatio;     // of any wheel, while the truck is faster than a walk
    float   mostSlipRatio;
    fvector position;           // at the end, as the next
    float   kmh;
};

// Builds a new ground and truck for each call, so two runs differ in nothing but the arguments.
// The controls are set once and held to the end; yawRate is only the spin at the start. The
// extremes are gathered by the callback during the run, position and speed are read after it.
T_OUTCOME Drive(uint8_t surface, const T_DRIVING_HELPS& helps, float kmh, const T_DEVICE_RECORD& controls, float seconds, float yawRate = 0)
{
    cProvingGround ground({.surface = surface});
    cCar* truck = ground.AddRollingTruck(kmh);
    truck->SetDrivingHelps(helps);
    truck->device.record = controls;
    truck->body->mLocalRotVel.z = yawRate;
    T_OUTCOME outcome = {};
    ground.Run(seconds, [&]
    {
        outcome.slipAngle = std::max(outcome.slipAngle, SlipDegrees(truck));
        // At walking pace the ratio is left out: it is relative to a speed near zero there, and
        // wheels that stop together with the truck would count as locked.
        for (const cWheel& wheel : truck->chassis.wheels)
            if (Kmh(truck) > 10)
            {
                outcome.leastSlipRatio = std::min(outcome.leastSlipRatio, wheel.tire.mSr);
                outcome.mostSlipRatio = std::max(outcome.mostSlipRatio, wheel.tire.mSr);
            }
    });
    outcome.position = truck->body->mQ;
    outcome.kmh = Kmh(truck);
    return outcome;
}
}

// In a bend the wheel inside of it locks first.
TEST(Helps, AbsKeepsTheWheelsTurningAndTheTruckSteering)
{
    // Full brakes in a right-hand bend; 2.2 s is short enough that the speeds at the end still
    // tell the levels apart.
    const auto brake = [](uint8_t level) { return Drive(SURFACE_ASPHALT, {.abs = level}, 100, {.mBrake = 255, .mTurn = 40}, 2.2f); };
    const T_OUTCOME without = brake(0), loose = brake(1), tight = brake(2);
    EXPECT_LT(without.leastSlipRatio, -0.99f);
    EXPECT_GT(tight.leastSlipRatio, -0.7f);
    for (const T_OUTCOME& with : {loose, tight})
    {
        EXPECT_LT(with.slipAngle, 10);
        // Left is +x, so a smaller x means that the truck came further round the bend to the
        // right.
        EXPECT_LT(with.position.x, without.position.x - 0.5f);
        EXPECT_LT(with.kmh, without.kmh);
    }
}

// A beginner starts with a key for the throttle and one for the steering held down, and turns round after a spin in the same way.
TEST(Helps, LetATruckPullAwayAtFullLock)
{
    const T_DRIVING_HELPS helps = {.abs = 2, .asr = 2, .esp = 2, .automaticGearbox = true, .automaticClutch = true};
    // Both locks, because a wrong sign in one of the helps would show on one side only.
    for (const int8_t turn : {-127, 127})
        EXPECT_GT(Drive(SURFACE_ASPHALT, helps, 0.001f, {.mAccel = 255, .mTurn = turn}, 5).kmh, 30) << int{turn};
}

TEST(Helps, AsrPullsOutOfABendOnGrass)
{
    const auto pull = [](uint8_t level)
    {
        return Drive(SURFACE_GRASS, {.asr = level, .automaticGearbox = true}, 20, {.mAccel = 255, .mTurn = 80}, 4);
    };
    const T_OUTCOME without = pull(0), loose = pull(1), tight = pull(2);
    EXPECT_GT(without.slipAngle, 45);
    EXPECT_LT(loose.slipAngle, 30);
    EXPECT_LT(tight.slipAngle, 10);
    // At 0.5 the tread runs one and a half times as fast as the road, at 0.15 only 15 % faster;
    // the higher level allows less.
    EXPECT_NEAR(loose.mostSlipRatio, 0.5f, 0.15f);
    EXPECT_NEAR(tight.mostSlipRatio, 0.15f, 0.1f);
    EXPECT_GT(tight.kmh, without.kmh + 20);
}

TEST(Helps, NoneKeepsATruckFromBackingOffTheGrass)
{
    // The brake pedal alone stops the truck and then drives it backwards, so the speed must end up
    // negative even with every help at its highest level.
    EXPECT_LT(Drive(SURFACE_GRASS, {2, 2, 2, 2, true, true}, 10, {.mBrake = 255}, 6).kmh, -10);
}

// A knock on the tail at 100 km/h, to either side.
TEST(Helps, EspCatchesASlide)
{
    for (const float yawRate : {1.1f, -1.1f})
    {
        const auto slide = [&](uint8_t level)
        {
            // No pedal and no steering: what straightens the truck has to come from the help.
            return Drive(SURFACE_GRASS, {.esp = level, .automaticGearbox = true}, 100, {}, 4, yawRate);
        };
        const T_OUTCOME without = slide(0), byDrive = slide(1), byBrakes = slide(2);
        EXPECT_LT(byDrive.slipAngle, without.slipAngle - 5);
        // The margins add up: level 2 has to stay more than 8 degrees below the slide without
        // help.
        EXPECT_LT(byBrakes.slipAngle, byDrive.slipAngle - 3);
    }
}

TEST(Helps, EspAtItsHighestTurnsAStandingTruckToTheTrack)
{
    for (const uint8_t level : {1, 2})
    {
        cProvingGround ground({.track = "Ridge"});
        cCar*         truck = ground.AddTruckOnGrid("Anvil", 1);
        // The y axis of a truck points backwards, hence the minus; it is taken before the truck is
        // turned.
        const fvector trackAhead = -AxisOf(truck->body->worldMatrix, 1);
        FMATRIX       across = *GetIdentityMatrix();
        FMatMakeZRot(&across, 60 * RAD_PER_DEGREE);
        MulFMatrix(&truck->body->worldMatrix, &across, &across);
        UpdateBody(truck->body, &across);
        truck->Reset();
        truck->SetDrivingHelps({.esp = level});
        // With the clutch pedal down the motor can't drive the wheels, so a turn on the spot comes
        // from the help and not from driving.
        truck->device.record = {.mAccel = 255, .mClutch = 255};
        ground.Run(3);
        // The angle between the track and the nose, without a sign. It starts at 60 degrees: level
        // 2 has to bring it below 35, level 1 has to leave it above 59.
        const float degrees = std::acos(-FDotProduct(trackAhead, AxisOf(truck->body->worldMatrix, 1))) / RAD_PER_DEGREE;
        EXPECT_TRUE(level == 2 ? degrees < 35 : degrees > 59) << int{level} << ": " << degrees;
    }
}

// The trucks have no control surfaces, so this one is given some.
TEST(Helps, AscLevelsAFlyingTruck)
{
    cProvingGround ground;
    cCar* truck = ground.AddTruck();
    truck->body->pitchLimit = 1;
    truck->chassis.aero.controlArea = 12;
    truck->chassis.aero.rollHelp = 2;
    truck->SetupWheels();
    const auto leanAfterJump = [&](uint8_t level, float roll)
    {
        // From 50 m, rising at 3 m/s, the truck is still at about 49.7 m after 0.7 s, so no wheel
        // touches the ground during the run.
        Put(truck, {0, 0, 50}, roll);
        truck->SetDrivingHelps({.asc = level});
        // 50 m/s, because control surfaces need a stream of air to work.
        SetCarSpeed(truck, 50);
        truck->body->mDQ.z = 3;
        ground.Run(0.7f);
        return std::asin(std::fabs(AxisOf(truck->body->worldMatrix, 0).z)) / RAD_PER_DEGREE;
    };
    for (const float roll : {15.0f, -15.0f})
    {
        EXPECT_NEAR(leanAfterJump(0, roll), 15, 2);
        EXPECT_LT(leanAfterJump(1, roll), 10);
    }
}

// Drive never shifts by hand, so a truck without the help stays in its gear.
TEST(Helps, TheAutomaticGearboxShifts)
{
    EXPECT_NEAR(Drive(SURFACE_ASPHALT, {}, 10, {.mAccel = 255}, 8).kmh, 46, 2);       // first gear's end
    EXPECT_GT(Drive(SURFACE_ASPHALT, {.automaticGearbox = true}, 10, {.mAccel = 255}, 8).kmh, 110);
}

TEST(Helps, TheAutomaticClutchTakesThePedalAndSlipsItToPullAway)
{
    cProvingGround ground;
    cCar* truck = ground.AddRollingTruck(0.001f);
    // Without the help the pedal counts as the driver holds it: fully down, the motor revs up and
    // the truck stays where it is.
    truck->device.record = {.mAccel = 255, .mClutch = 255};
    truck->SetDrivingHelps({});
    ground.Run(1);
    EXPECT_LT(Kmh(truck), 0.5f);
    EXPECT_GT(truck->motor.mRpm, 2400);

    Put(truck, {0, 0, 0.07f});
    truck->SetDrivingHelps({.automaticClutch = true});
    truck->device.record = {.mAccel = 255, .mClutch = 255};
    ground.RunUntil([&] { return Kmh(truck) > 2; });
    // The help writes its own value over the 255 of the driver. While the truck pulls away the
    // clutch slips, so the pedal is somewhere in the middle; a second later it is released.
    EXPECT_THAT(truck->device.record.mClutch, testing::AllOf(testing::Gt(100), testing::Lt(200)));
    ground.Run(1);
    EXPECT_GT(Kmh(truck), 20);
    EXPECT_EQ(truck->device.record.mClutch, 0);
}

TEST(Helps, TheHandbrakeLocksTheRearWheelsWhateverTheAbs)
{
    cProvingGround ground;
    cCar* truck = ground.AddRollingTruck(60);
    truck->SetDrivingHelps({.abs = 2});
    truck->device.record.mButtons = CAR_BUTTON_HAND_BRAKE;
    ground.Run(0.5f);
    // The handbrake acts on the rear axle only: the front wheels, slots 0 and 1, roll on without
    // slip.
    EXPECT_NEAR(truck->chassis.wheels[0].tire.mSr, 0, 0.01f);
    for (const uint32_t rear : {2, 3})
        EXPECT_EQ(truck->chassis.wheels[rear].tire.mSr, -1);
    EXPECT_EQ(truck->chassis.contacts[0].skid, 0);
    EXPECT_GT(truck->chassis.contacts[2].skid, 500);

    // Once it stands, its tyres are silent, though they hold it.
    ground.RunUntil([&] { return Kmh(truck) < 0.1f; });
    ground.Run(1);
    EXPECT_EQ(truck->chassis.contacts[2].skid, 0);
}
