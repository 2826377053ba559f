// What the recording wheel is sent while it drives a truck.
#include "vehicles/input/driver_scene.h"

class ForceFeedback : public DriverScene
{
protected:
    cCar* Drive(float kmh)
    {
        T_FORCE_SETTINGS settings;
        ResetDeviceRanges(&settings);
        SetDeviceEffect(device, 100, 0, 0, &settings);
        // Without this flag the forces stay at 0, whatever the truck does.
        GameLink.flags |= GAME_FEEDBACK;
        return SeatAtWheel(kmh);
    }

    // The base class has set up the fake devices by the time this is looked up, and forces in turn
    // needs the device.
    t_device*            device = FindDevice("Wheel");
    const T_FORCE_INPUT& forces = device->forceInput;
};

TEST_F(ForceFeedback, HeavyAtRestAndLightOnceItRolls)
{
    cCar* truck = Drive(0);
    Frames(130);
    const int32_t resting = wheel.running[ForceKind::Damper].coefficient;
    EXPECT_EQ(std::tuple(forces.vibration.x, forces.springCentre.x), std::tuple(0, 0));

    wheel.state.axes[1] = 65535;
    Frames(120);
    // The truck coasts for the last 30 frames, so the damper is measured while it rolls with no
    // throttle.
    wheel.state.axes[1] = 0;
    Frames(30);
    EXPECT_GT(Kmh(truck), 20);
    EXPECT_GT(wheel.running[ForceKind::Damper].coefficient, 0);
    EXPECT_LT(wheel.running[ForceKind::Damper].coefficient, resting / 3);
}

TEST_F(ForceFeedback, PullsAgainstTheBendAndStaysWithinTheWheelsRange)
{
    cCar* truck = Drive(49);
    for (const int side : {1, -1})
    {
        // The offset is about a quarter of the travel, some 32 of 127, first to the right and then
        // to the left.
        wheel.state.axes[0] = 32767 + side * 8256;
        Frames(90);
        // Multiplying by the side folds both bends into one check, here and for the constant force
        // below.
        EXPECT_LT(float(side) * truck->body->mLocalRotVel.z, -0.1);
        EXPECT_THAT(side * wheel.running[ForceKind::Constant].magnitude, testing::AllOf(testing::Gt(1000), testing::Lt(FULL_FORCE)));
        EXPECT_GT(forces.spring.x, 0);
    }
}

// In a device's scale of 10,000: a kerb hums, grass and gravel are irregular, and gravel is the rougher.
TEST_F(ForceFeedback, EachGroundShakesTheWheelInItsOwnWay)
{
    cCar* truck = Drive(80);
    Frames(5);
    EXPECT_EQ(std::tuple(forces.vibration.x, forces.noise.x), std::tuple(0, 0));

    const struct { T_SURFACE_TYPE surface; int32_t vibration, noise, hertz; } grounds[] = {
        {SURFACE_BUMPER, 3000, 0, 55}, {SURFACE_GRAVEL, 600, 2400, 33}, {SURFACE_GRASS, 300, 1000, 18}};
    for (const auto& ground : grounds)
    {
        truck->chassis.surfaceType[1] = static_cast<uint8_t>(ground.surface);
        // Called directly, with no step in between, so that it sees the surface set by hand.
        truck->feedback.Update(truck, {});
        EXPECT_NEAR(forces.vibration.x, ground.vibration, 0.15 * ground.vibration) << ground.hertz;
        // The tolerance is a share of the expected value, so the kerb, with 0 expected, must give
        // no noise at all.
        EXPECT_NEAR(forces.noise.x, ground.noise, 0.15 * ground.noise) << ground.hertz;
        // Periods are in microseconds: 55 Hz is about 18,180.
        EXPECT_NEAR(1e6 / forces.vibrationPeriod.x, ground.hertz, 2);
        EXPECT_EQ(forces.noisePeriod.x, forces.vibrationPeriod.x / 16);
    }
}

// With this gain the knock would grow from step to step, were it kept as it is felt.
TEST_F(ForceFeedback, AKnockDiesAway)
{
    cCar* truck = Drive(60);
    Frames(5);
    // Noted first, because the knock is added to the vibration that is already there.
    const int32_t calm = forces.vibration.x;
    GameLink.raceOptions |= RACE_COLLISION_VIBRATION;
    truck->feedback.ffBumpGain    = 3;
    truck->chassis.previousImpact = 10;
    truck->feedback.Update(truck, {});
    // At 60 km/h, 16.7 m/s, the knock adds about 500.
    EXPECT_NEAR(forces.vibration.x - calm, 30000 * truck->ForwardSpeed() * 0.001, 5);
    EXPECT_EQ(forces.vibrationPeriod.x, 200000);
    Frames(20);
    EXPECT_NEAR(forces.vibration.x, calm, 20);
}

TEST_F(ForceFeedback, AJumpKeepsSomeResistanceAndPointsIntoTheWind)
{
    cCar* truck = Drive(72);
    truck->body->mQ.z += 10;
    truck->body->mDQ.x = 4;
    // The velocity was changed by hand, so the values derived from it have to be brought up to
    // date before the next step.
    UpdateBodyDerived(truck->body);
    Frames(2);
    EXPECT_EQ(std::tuple(forces.vibration.x, forces.noise.x, forces.vibrationPeriod.x), std::tuple(0, 0, 100000));
    EXPECT_GT(forces.damping.x, 200);
    // The truck moves 4 m/s sideways at 20 m/s forward, an angle of 0.197; the spring is centred
    // on half of it, to the opposite side.
    EXPECT_NEAR(forces.springCentre.x, -std::atan2(4, 20) / 2, 0.01);
}

TEST_F(ForceFeedback, IsForTheLocalPlayerInARunningRace)
{
    cCar* truck = Drive(30);
    Frames(1);
    // Makes sure there is a force to lose, or the zeros below would prove nothing.
    ASSERT_GT(forces.damping.x, 0);
    GameLink.flags &= ~GAME_FEEDBACK;
    Frames(1);
    EXPECT_EQ(forces.damping.x, 0);

    // The flag is set again, so that only the kind of player can silence the wheel this time.
    GameLink.flags |= GAME_FEEDBACK;
    truck->device.playerKind = PLAYER_COMPUTER;
    Frames(1);
    EXPECT_EQ(forces.damping.x, 0);
}
