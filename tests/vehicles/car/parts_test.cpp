// The formulas of tyre, suspension, drivetrain and wing, where a whole truck doesn't show them.
#include <gmock/gmock.h>

#include "dynamics/medium.h"
#include "dynamics/timing.h"
#include "vehicles/chassis/aero_surface.h"
#include "vehicles/drivetrain/drivetrain.h"
#include "vehicles/units.h"
#include "vehicles/wheel/suspension.h"

// --- Tyre and suspension

static T_CORNERING CorneringAt(float slip, float slipRatio = 0)
{
    // The linear part ends at friction * load / (2 * stiffness) = 10000 / 200000 = 0.05.
    constexpr T_TYRE_GRIP grip = {.load = 10000, .friction = 1, .corneringStiffness = 100000};     // begins to slide at 0.05
    cTire tire;
    // Forward is negative here. Both velocities share the factor -20, so their quotient is the
    // slip that was asked for.
    tire.longVelocity = -20;
    tire.latVelocity = -20 * slip;
    tire.mSr = slipRatio;
    return tire.LateralForce(grip, 0);
}

TEST(Tyre, CornersAlongTheBrushModelsCurve)
{
    // Up to 0.05 the force is stiffness * slip, such as 100000 * 0.01 = 1000. Beyond it is 10000 *
    // (1 - 10000 / (4 * 100000 * slip)): 7500 at 0.1, and 9950 at 5, where it nears the full grip.
    // The pair around 0.05 shows that the two parts meet without a jump.
    const struct { float slip, force; } curve[] = {
        {0.01f, 1000}, {0.0499f, 4990}, {0.0501f, 5010}, {0.1f, 7500}, {5, 9950}, {-0.1f, -7500},
    };
    for (const auto& point : curve)
        EXPECT_NEAR(CorneringAt(point.slip).force, point.force, 1) << point.slip;
    // Slip along the wheel uses up grip: a locked wheel keeps 0.4 of its side force, 3000 N, and
    // one that spins at a ratio of 3 keeps 0.2, 1500 N.
    EXPECT_NEAR(CorneringAt(0.1f, -1).force, 0.4f * 7500, 1);
    EXPECT_NEAR(CorneringAt(0.1f, 3).force, 0.2f * 7500, 1);
}

TEST(Tyre, ItsSteeringGoesLightBeforeItsGripEnds)
{
    EXPECT_NEAR(CorneringAt(0.0499f).aligningTorque, CorneringAt(0.0501f).aligningTorque, 40);
    EXPECT_GT(CorneringAt(0.066f).aligningTorque, CorneringAt(0.05f).aligningTorque);
    // By the curve above the side force still grows from about 6200 N at 0.066 to 9170 N at 0.3,
    // while the torque at the steering wheel more than halves. This is the warning the driver
    // feels.
    EXPECT_LT(CorneringAt(0.3f).aligningTorque, 0.5f * CorneringAt(0.066f).aligningTorque);
}

TEST(Tyre, GripsLessUnderLoadAwayFromItsTemperatureAndWorn)
{
    cTire tire;
    tire.PUC = -0.5f;
    tire.KUSTT = {.reference = 353, .cold = 0.6f, .warm = 1, .hot = 0.8f};
    tire.KUSTD = 0.5f;
    // Each row departs from 13000 N, 353 K and full tread in one value. Four times the load gives
    // 4 to the power of -0.5, which is 0.5; at no load that power would be infinite, so 2.1 shows
    // a bound. 40 K too cold costs 0.2, 40 K too hot 0.4, and far too hot ends at 0 and not below.
    // Wear ends at the 0.5 of KUSTD.
    const struct { float load, temperature, tread, friction; } cases[] = {
        {13000, 353, 100, 1},  {52000, 353, 100, 0.5f}, {0, 353, 100, 2.1f},      {13000, 313, 100, 0.8f}, {13000, 393, 100, 0.6f},
        {13000, 1000, 100, 0}, {13000, 353, 99, 1},     {13000, 353, 95.4f, 0.75f}, {13000, 353, 50, 0.5f},
    };
    for (const auto& each : cases)
    {
        tire.mT = each.temperature;
        tire.mTd = each.tread;
        EXPECT_NEAR(tire.Coefficients(each.load, 10).friction, each.friction, 0.001f)
            << each.load << " N, " << each.temperature << " K, " << each.tread << " %";
    }
}

TEST(Suspension, SpringAndDamperEndWithTheTravel)
{
    cSpring spring = {.stiffness = 1000, .progression = 10};
    // 1000 * 0.1 * (1 + 10 * 0.1) = 200.
    EXPECT_FLOAT_EQ(spring.Force(0.1f, 0.2f), 200);
    // Near the end of the travel a stop adds its force to the spring's own 1000 * 0.19 * 2.9 =
    // 551.
    EXPECT_NEAR(spring.Force(0.19f, 0.2f), 551 + 1000, 0.1f);
    // The spring itself counts no more than the travel of 0.2, which gives 600; the rest comes
    // from the stop.
    EXPECT_FLOAT_EQ(spring.Force(1, 0.2f), 600 + 10000);
    EXPECT_LT(spring.Force(-NO_GROUND_DEPTH, 0.2f), 0);

    cDamper damper = {.bumpRate = 7, .reboundRate = 3};
    // However far the wheel is said to move, the damper sees at most the travel, 0.2 within one
    // substep; times SUBSTEP_RATE that is a speed. The next call goes the other way on the same
    // damper, with the rebound rate.
    EXPECT_FLOAT_EQ(damper.Force(1, 0.2f), 7 * 0.2f * SUBSTEP_RATE);
    EXPECT_FLOAT_EQ(damper.Force(-NO_GROUND_DEPTH, 0.2f), -3 * 0.2f * SUBSTEP_RATE);
}

// --- Drivetrain

TEST(Gearbox, ShiftsByHandThroughThePositionsThatItHas)
{
    constexpr uint32_t neutral = GEARBOX_HAS_NEUTRAL, reverse = GEARBOX_HAS_REVERSE;
    // A gearbox without neutral and reverse stops at first gear, and 7 is the highest. Neutral is
    // reached from first only up to 1200 rpm, hence the pair 1200 and 1201. Without a neutral,
    // first and reverse follow each other directly. In automatic mode a shift by hand does
    // nothing.
    const struct { uint32_t mode; int32_t rpm; int16_t from; T_SHIFT direction; int16_t to; } cases[] = {
        {0, 1000, GEAR_FIRST, SHIFT_UP, GEAR_FIRST + 1},
        {0, 1000, 7, SHIFT_UP, 7},
        {0, 1000, GEAR_FIRST, SHIFT_DOWN, GEAR_FIRST},
        {neutral, 1200, GEAR_FIRST, SHIFT_DOWN, GEAR_NEUTRAL},
        {neutral, 1201, GEAR_FIRST, SHIFT_DOWN, GEAR_FIRST},
        {neutral, 5000, GEAR_NEUTRAL, SHIFT_DOWN, GEAR_REVERSE},
        {reverse, 1000, GEAR_FIRST, SHIFT_DOWN, GEAR_REVERSE},
        {reverse, 1000, GEAR_REVERSE, SHIFT_DOWN, GEAR_REVERSE},
        {reverse, 1000, GEAR_REVERSE, SHIFT_UP, GEAR_FIRST},
        {GEARBOX_AUTOMATIC, 1000, GEAR_FIRST, SHIFT_UP, GEAR_FIRST},
    };
    for (const auto& each : cases)
    {
        T_ENGINE engine;
        InitEngineParams(&engine);
        engine.mRpm = each.rpm;
        cGearBox box;
        box.mMode = each.mode;
        box.mGear = each.from;
        box.Shift(&engine, each.direction);
        EXPECT_EQ(box.mGear, each.to) << "case " << &each - cases;
        // The motor is cut for a real shift only; a refused one must leave the counter alone.
        EXPECT_EQ(engine.mCutCnt, each.to != each.from ? 80 : 0);
    }
}

TEST(Gearbox, ShiftsByItselfForADriverWhoLeavesItThatAndForTheAutopilot)
{
    // Without GEARBOX_DRIVER the autopilot drives, and the box shifts for it even when
    // GEARBOX_AUTOMATIC isn't set.
    const struct { uint32_t mode; int16_t to; } cases[] = {
        {GEARBOX_DRIVER, GEAR_FIRST}, {GEARBOX_DRIVER | GEARBOX_AUTOMATIC, GEAR_FIRST + 1}, {0, GEAR_FIRST + 1}};
    for (const auto& each : cases)
    {
        T_ENGINE engine;
        InitEngineParams(&engine);
        cGearBox box;
        // Twice the upshift speed, so that the mode alone decides whether it shifts.
        engine.mRpm = 2 * box.upshiftRpm;
        box.mMode = each.mode | GEARBOX_WHEELS_GRIP;
        box.mGear = GEAR_FIRST;
        uint8_t clutchPedal = 0;
        box.Update(&engine, 20, 255, 0, &clutchPedal);
        EXPECT_EQ(box.mGear, each.to) << "case " << &each - cases;
    }
}

TEST(Clutch, SlipsUnderTooMuchTorqueAndLocksAgainOnlyAtNearlyTheSameSpeed)
{
    // The calls build on each other through the clutch's state, so their order matters.
    cClutch clutch;     // holds 900 N m, rubs 600
    EXPECT_FLOAT_EQ(clutch.Transmit(1, 899, 300, 100), 899);
    // Half engaged it holds only 450, so 500 breaks it loose and it passes on half of the 600.
    EXPECT_FLOAT_EQ(clutch.Transmit(0.5f, 500, 300, 100), 300);
    // 100 would be little enough to hold, but the speeds are 200 apart, so it goes on slipping;
    // the sign turns because the far side is the faster one.
    EXPECT_FLOAT_EQ(clutch.Transmit(1, 100, 100, 300), -600);
    EXPECT_FLOAT_EQ(clutch.Transmit(1, 100, 300, 280), 100);
    EXPECT_EQ(clutch.state, CLUTCH_LOCKED);
}

// Side B spins away: 10 against 14 rad/s.
TEST(Differential, EachTypeGivesTheSlowerSideItsShare)
{
    // The speeds differ by 4, and 12 is their mean. A lock of 0.3 moves side A by 0.3 of the 2
    // that it lacks, to 10.6. The clutch pack gets there by 4 / 20 + 0.01 * 10 under power, but
    // only by 4 / 20 when the torque is negative, which leaves 0.2 and 10.4.
    const struct { T_DIFFERENTIAL_TYPE type; float torque, shareA, spinA; } cases[] = {
        {DIFFERENTIAL_LOCKED, 10, 0.52f, 12},           {DIFFERENTIAL_OPEN, 10, 0.51f, 10},
        {DIFFERENTIAL_VISCOUS, 10, 0.7f, 10.4f},        {DIFFERENTIAL_IDEAL, 10, 0.5f, 10},
        {DIFFERENTIAL_CLUTCH_PACK, 10, 0.65f, 10.6f},   {DIFFERENTIAL_CLUTCH_PACK, -10, 0.6f, 10.4f},
        {DIFFERENTIAL_WORM_GEAR, 10, 0.55f, 10.2f},     {DIFFERENTIAL_WORM_GEAR, -10, 0.51f, 10},
    };
    for (const auto& each : cases)
    {
        cDifferential differential = {.type = each.type, .speedScale = 20, .maxLock = 0.8f, .lockFactor = 0.01f, .bias = 0.02f};
        float spinA = 10, spinB = 14;
        EXPECT_EQ(differential.Step(each.torque, &spinA, &spinB), 12);
        EXPECT_FLOAT_EQ(differential.mTransCoef[0], each.shareA) << "case " << &each - cases;
        EXPECT_FLOAT_EQ(spinA, each.spinA) << "case " << &each - cases;
        // What one side gains in speed the other loses.
        EXPECT_FLOAT_EQ(spinA + spinB, 24);
    }
}

TEST(Transmission, DrivesTheAxlesOfItsLayout)
{
    const struct { T_DRIVE_LAYOUT layout; float mean, front, rear; } cases[] = {
        {DRIVE_FRONT, 15, 0.5f, 0}, {DRIVE_REAR, 35, 0, 0.5f}, {DRIVE_ALL, 25, 0.15f, 0.35f}};
    // The locked centre gives the front 0.5 - 0.2 = 0.3 and the rear 0.7, and each wheel half of
    // that: 0.15 and 0.35.
    cTransmission transmission = {.centre = {.type = DIFFERENTIAL_LOCKED, .bias = -0.2f}};
    // One transmission serves all cases, so Step also has to set the undriven axle back to 0.
    for (const auto& each : cases)
    {
        float spins[] = {10, 20, 30, 40};
        transmission.layout = each.layout;
        EXPECT_EQ(transmission.Step(100, spins), each.mean);
        EXPECT_FLOAT_EQ(transmission.front.mTransCoef[1], each.front);
        EXPECT_FLOAT_EQ(transmission.rear.mTransCoef[0], each.rear);
    }
}

// --- A wing

TEST(AeroSurface, HasAPlatesLiftAndDragAllRound)
{
    const cAeroSurface plate;
    // A flat plate is the same from behind, so 200 degrees equals 20, and 340 mirrors it with the
    // opposite lift. 360 has to give the same as 0.
    const struct { float degrees, drag, lift; } cases[] = {
        {0, -0.015f, 0},   {20, -0.0725f, -1.5f},  {90, -1.18f, 0},       {160, -0.0725f, 1.5f},
        {180, -0.015f, 0}, {200, -0.0725f, -1.5f}, {340, -0.0725f, 1.5f}, {360, -0.015f, 0},
    };
    for (const auto& each : cases)
    {
        EXPECT_NEAR(plate.CoefficientsAt(each.degrees).drag, each.drag, 0.001f) << each.degrees;
        EXPECT_NEAR(plate.CoefficientsAt(each.degrees).lift, each.lift, 0.001f) << each.degrees;
    }
}

TEST(AeroSurface, LiftsWithItsLeadingEdgeUpAndFeelsNothingAlongItsSpan)
{
    const cGas   air;
    const float  pressure = 0.5f * air.density * 10 * 10;
    cAeroSurface wing;
    EXPECT_EQ(wing.Force(air, {0, 10, 0}).force.y, 0);

    wing.SetRotation(*GetIdentityMatrix(), -20 * RAD_PER_DEGREE);
    wing.flap = 3;
    const auto [force, flapLift] = wing.Force(air, {10, 0, 0});
    // Divided by the pressure the forces are coefficients again: 1.5 is the lift of the plate at
    // 20 degrees from the test above, and the flap adds 0.5 to the lift and as much to the drag.
    EXPECT_NEAR(force.z / pressure, 1.5f + 0.5f, 0.01f);
    EXPECT_NEAR(force.x / pressure, -0.0725f - 0.5f, 0.01f);
    EXPECT_NEAR(flapLift / pressure, 0.5f, 0.001f);
}
