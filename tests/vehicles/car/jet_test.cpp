// The truck with jets: how its boost drives, and what it costs.
#include <gtest/gtest.h>

#include "support/proving_ground.h"

namespace
{
class Jet : public testing::Test
{
protected:
    // Seconds until it held, with the accelerator and these buttons down.
    float DriveUntil(const std::function<bool()>& holds, uint32_t buttons = CAR_BUTTON_BOOST)
    {
        truck->device.record.mAccel = 255;
        truck->device.record.mButtons = buttons;
        return ground.RunUntil(holds, 60);
    }

    cProvingGround ground;
    cCar*          truck = ground.AddRollingTruck(60, "Cinder");
};

TEST_F(Jet, PushesAtOnceAndOnlyWhileItsButtonIsDown)
{
    const auto gain = [this](uint32_t buttons)
    {
        SetCarSpeed(truck, 100 / 3.6f);
        truck->jet.mRpm = truck->jet.idleRpm;
        DriveUntil([steps = 0]() mutable { return ++steps > 2 * STEPS_PER_SECOND; }, buttons);
        return Kmh(truck) - 100;
    };
    const float alone = gain(0), boosted = gain(CAR_BUTTON_BOOST);
    EXPECT_GT(boosted, alone + 12) << alone;
    EXPECT_GT(truck->jet.mTorque, 0);
    DriveUntil([] { return true; }, 0);
    EXPECT_LE(truck->jet.mTorque, 0);
}

// A boost for a straight costs nothing, one without end the motor.
TEST_F(Jet, OverheatsWhenItIsHeldTooLong)
{
    GameLink.raceOptions = RACE_DAMAGE;
    const float boiling = DriveUntil([this] { return truck->jet.temperature > 373; });
    EXPECT_GT(boiling, 5);
    EXPECT_LT(boiling, 12);
    const float burning = boiling + DriveUntil([this] { return truck->chassis.damage[DAMAGE_MOTOR] >= 1; });
    EXPECT_GT(burning, 18);
    EXPECT_LT(burning, 40);
}
}
