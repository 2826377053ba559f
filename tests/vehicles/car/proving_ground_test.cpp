// Anvil on level asphalt, without helps or damage. The figures were worked out apart from this code, from its scripts and the
// formulas; one wrong sign anywhere between the pedals and the road fails here.
#include "support/proving_ground.h"

#include <gmock/gmock.h>

#include "vehicles/units.h"

using testing::DoubleNear;
using testing::Pointwise;

class ProvingGround : public testing::Test, protected cProvingGround
{
protected:
    using cProvingGround::Run;

    // With the accelerator, for as long as it takes to settle in a bend.
    void HoldSpeed(cCar* truck, float kmh)
    {
        Run(8, [&] { truck->device.record.mAccel = static_cast<uint8_t>(std::clamp(40 + 60 * (kmh - Kmh(truck)), 0.0f, 255.0f)); });
    }

    // Of its path; positive to the left.
    static float Radius(const cCar* truck) { return FVectorNorm(&truck->body->mDQ) / truck->body->mLocalRotVel.z; }
};

TEST_F(ProvingGround, StandsOnItsSpringsAndFallsAsleep)
{
    const cCar* truck = AddTruck();
    Run(2);
    EXPECT_THAT(cExecScope::boxes, testing::IsEmpty());
    EXPECT_NEAR(truck->body->mQ.z, 0, 0.003f);
    EXPECT_LT(FVectorNorm(&truck->body->mQ), 0.01f);
    EXPECT_FALSE(truck->body->mFlags & BODY_AWAKE);
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        EXPECT_NEAR(truck->chassis.suspensions[slot].compression, 0.1355f, 0.001f);
        EXPECT_NEAR(truck->chassis.wheels[slot].tire.load, slot < 2 ? 14290 : 11690, 150);
        EXPECT_EQ(truck->chassis.surfaceType[slot], SURFACE_ASPHALT);
    }
}

TEST_F(ProvingGround, RollsOutStraight)
{
    cCar* truck = AddRollingTruck(36);
    truck->SetDrivingHelps({});
    truck->drivetrain.gearbox.mGear = GEAR_NEUTRAL;
    Run(10);
    EXPECT_NEAR(truck->ForwardSpeed(), 8.3f, 0.2f);
    EXPECT_NEAR(truck->body->mQ.x, 0, 0.01f);
    for (const cWheel& wheel : truck->chassis.wheels)
        EXPECT_NEAR(wheel.Spin() * wheel.tire.mRl, truck->ForwardSpeed(), 0.01f);
}

TEST_F(ProvingGround, AcceleratesThroughItsGearsToTheLimiter)
{
    cCar* truck = AddRollingTruck(0.001f);
    truck->device.record.mAccel = 255;
    std::vector<double> upshifts;
    float time = 0, toHundred = 0, quarterMile = 0;
    Run(40, [&]
    {
        time += STEP_TIME;
        toHundred = Kmh(truck) < 100 ? time : toHundred;
        quarterMile = truck->body->mQ.y > -400 ? time : quarterMile;
        if (truck->drivetrain.gearbox.mGear > GEAR_FIRST + std::ssize(upshifts))
            upshifts.push_back(Kmh(truck));
    });
    EXPECT_NEAR(toHundred, 6.2f, 0.4f);
    EXPECT_NEAR(quarterMile, 14.3f, 0.3f);
    EXPECT_THAT(upshifts, Pointwise(DoubleNear(2), {41, 55, 73, 97, 126}));
    EXPECT_NEAR(Kmh(truck), 159, 3);
}

TEST_F(ProvingGround, StartsItsMotorWithTheFirstThrottle)
{
    cCar* truck = AddTruck("Badger");
    Run(2);
    EXPECT_EQ(truck->motor.mState, ENGINE_OFF);
    truck->device.record.mAccel = 255;
    EXPECT_NEAR(RunUntil([&] { return Kmh(truck) > 100; }), 0.8f + 6.0f, 0.4f);
}

TEST_F(ProvingGround, BrakesThenReversesAndDrivesOn)
{
    cCar* truck = AddRollingTruck(100);
    truck->device.record.mBrake = 255;
    EXPECT_NEAR(RunUntil([&] { return Kmh(truck) < 0.5f; }), 3, 0.1f);
    EXPECT_NEAR(-truck->body->mQ.y, 42, 2);
    Run(15);
    EXPECT_NEAR(Kmh(truck), -39, 2);
    truck->device.record = {.mAccel = 255};
    EXPECT_LT(RunUntil([&] { return Kmh(truck) > 30; }), 6);
}

// The air needs a moment to fill the brakes; then the nose goes down by 2 to 3 degrees.
TEST_F(ProvingGround, BrakesWithAllItsWeight)
{
    const cCar* truck = AddRollingTruck(100);
    const auto  slowing = [&](float seconds)
    {
        const float before = truck->ForwardSpeed();
        Run(seconds);
        return (before - truck->ForwardSpeed()) / seconds;
    };
    const float level = AxisOf(truck->body->worldMatrix, 1).z;
    FirstCarOf(world)->device.record.mBrake = 255;
    EXPECT_LT(slowing(0.1f), 5);
    Run(0.5f);
    EXPECT_NEAR(slowing(1), 10, 0.5f);
    EXPECT_NEAR(AxisOf(truck->body->worldMatrix, 1).z - level, 0.035f, 0.005f);
}

TEST_F(ProvingGround, TurnsOnItsCircleToEitherSide)
{
    for (const int8_t turn : {127, -127})
    {
        cCar* truck = AddRollingTruck(14);
        truck->device.record.mTurn = turn;
        HoldSpeed(truck, 14);
        EXPECT_NEAR(Radius(truck), turn > 0 ? -9.3f : 9.3f, 0.4f);
        delete truck;
    }
}

TEST_F(ProvingGround, LeansOutOfABend)
{
    cCar* truck = AddRollingTruck(49);
    truck->device.record.mTurn = 32;
    HoldSpeed(truck, 49);
    EXPECT_NEAR(Radius(truck), -45, 3);
    EXPECT_NEAR(AxisOf(truck->body->worldMatrix, 0).z, -0.025f, 0.002f);
    EXPECT_GT(truck->chassis.wheels[0].tire.load, 1.5f * truck->chassis.wheels[1].tire.load);
}

// A steering key, held for a second.
TEST_F(ProvingGround, PushesWideAtTheLimitAndDoesNotSpin)
{
    cCar* truck = AddRollingTruck(100);
    truck->device.steeringExponent = 2.4f;
    float key = 0, mostSlip = 0;
    for (const float wanted : {127, 0, 0, 0})
        Run(1, [&]
        {
            key += (wanted - key) * 0.1f;
            truck->device.record.mTurn = static_cast<int8_t>(key);
            mostSlip = std::max(mostSlip, std::fabs(truck->chassis.mBeta));
        });
    EXPECT_LT(mostSlip, 10 * RAD_PER_DEGREE);
}

// Nobody steers round Ridge's first bend. The tyres take the speed and hold the truck; they don't turn it onto the track. But who has
// backed along them, and stands in them again, can drive away.
TEST(ProvingGroundOnRidge, ATyreWallIsNoWayRoundTheBend)
{
    cProvingGround ground({.track = "Ridge"});
    cCar*          truck = ground.AddTruckOnGrid("Badger", 1);
    truck->SetDrivingHelps({2, 2, 2, 2, true, true});
    truck->device.record.mAccel = 255;
    ASSERT_LT(ground.RunUntil([&] { return truck->chassis.previousImpact > 2; }), 15);
    ASSERT_GT(Kmh(truck), 100);
    ground.Run(0.5f);
    EXPECT_LT(Kmh(truck), 20);
    const fvector there = truck->body->mQ;
    ground.Run(5);
    EXPECT_LT(FDist(&truck->body->mQ, &there), 12);

    const std::vector<uint8_t> stuck = ground.SaveState();
    for (const float seconds : {5.0f, 6.0f, 7.0f, 8.0f})
    {
        ground.LoadState(stuck);
        truck->device.record = {.mBrake = 255};
        ground.Run(seconds);
        truck->device.record = {.mAccel = 255, .mTurn = -127};
        EXPECT_LT(ground.RunUntil([&] { return Kmh(truck) > 10; }), 5) << seconds;
    }
}

// On the track and with damage: kerbs, the grass and each other. The second run begins from wherever the first has ended.
TEST(ProvingGroundOnRidge, RepeatsARunFromItsSavedStateToTheLastBit)
{
    cProvingGround ground({.track = "Ridge"});
    GameLink.raceOptions = RACE_DAMAGE;
    cCar* trucks[] = {ground.AddTruckOnGrid("Anvil", 1), ground.AddTruckOnGrid("Badger", 2), ground.AddTruckOnGrid("Anvil", 3)};
    trucks[2]->SetDrivingHelps({2, 2, 2, 2, true, true});
    const auto drive = [&](int steps)
    {
        for (int step = 0; step < steps; ++step, ground.Step())
            for (int i = 0; i < 3; ++i)
                trucks[i]->device.record = {.mAccel = 255, .mTurn = static_cast<int8_t>(step > 200 ? 90 - 80 * i : 0)};
        return ground.SaveState();
    };
    const std::vector<uint8_t> start = drive(230);
    ASSERT_GT(Kmh(trucks[0]), 30);
    const std::vector<uint8_t> first = drive(300);
    ground.LoadState(start);
    EXPECT_EQ(ground.SaveState(), start);
    EXPECT_EQ(drive(300), first);
}
