// What a wheel is sent for what the vehicle asks and the player allows.
#include "dynamics_device/device_scene.h"

class ForceScene : public DeviceScene
{
protected:
    // Enough refreshes for every effect to be sent, also in the longer first cycle.
    static constexpr uint32_t ALL_EFFECTS = 130;

    void StartWheel(int16_t level = FULL_FORCE)
    {
        Start();
        device = Use("Pad");
        T_FORCE_SETTINGS settings;
        // Fills the uninitialised settings, so it must run before the level is set or it would
        // overwrite it.
        ResetDeviceRanges(&settings);
        settings.level = level;
        SetDeviceEffect(device, 100, 30000, 30000, &settings);
    }

    // Plugged in while the fixture is constructed, before any test calls Start, so the wheel is
    // already there when the device system looks for controllers.
    T_FAKE_UNIT& wheel = Plug("Pad", true);
    t_device*    device = nullptr;
};

TEST_F(ForceScene, SettingsReachTheWheel)
{
    StartWheel(-4000);
    // The gain carries the level without its sign; the sign turns the single forces round instead,
    // as ANegativeLevelTurnsTheForcesRound shows.
    EXPECT_EQ(wheel.gain, 4000);
    EXPECT_EQ(device->axes[0].factor, 1.0f);
    SetDeviceEffect(device, 0, 15000, 0, nullptr);
    EXPECT_EQ(wheel.gain, 0);
    EXPECT_EQ(device->axes[0].factor, 11.0f);
    EXPECT_EQ(device->axes[1].factor, 0.5f);
    EXPECT_EQ(device->forceSettings.springGain, FULL_FORCE);
}

// A race may begin while the player looks at another window.
TEST_F(ForceScene, SettingsMadeWithoutTheFocusHoldOnceItIsBack)
{
    StartWheel(0);
    SetFocus(false);
    T_FORCE_SETTINGS settings;
    ResetDeviceRanges(&settings);
    SetDeviceEffect(device, 50, 0, 0, &settings);
    // Still the 0 from StartWheel: settings given without the focus are kept and reach the wheel
    // with SetFocus(true).
    EXPECT_EQ(wheel.gain, 0);
    SetFocus(true);
    EXPECT_EQ(wheel.gain, FULL_FORCE);
}

TEST_F(ForceScene, EachForceHasItsShareOfTheLevel)
{
    StartWheel(8000);
    device->forceInput.constantForce.x = 5000;
    device->forceInput.spring.x = 2500;
    device->forceInput.damping.x = 10000;
    device->forceInput.vibration.x = 3000;
    device->forceInput.vibrationPeriod.x = 40000;
    Refresh(ALL_EFFECTS);
    // Vibration takes 3000 of the 8000 first; friction gets what constant force, spring and vibration leave: nothing.
    EXPECT_EQ(wheel.running[ForceKind::Constant].magnitude, 2500);
    // The 5000 that vibration leaves of 8000 scale the other forces: spring 2500 * 5000 / 10000 =
    // 1250, and likewise constant force 5000 gives 2500 and damping 10000 gives 5000.
    EXPECT_EQ(wheel.running[ForceKind::Spring].gain, 1250);
    EXPECT_EQ(wheel.running[ForceKind::Damper].coefficient, 5000);
    EXPECT_EQ(wheel.running[ForceKind::Friction].gain, 0);
    EXPECT_EQ(wheel.running[ForceKind::Sine].gain, 3000);
    EXPECT_EQ(wheel.running[ForceKind::Sine].magnitude, 8000);
    EXPECT_EQ(wheel.running[ForceKind::Sine].period, 40000u);

    // Noise is scaled by the whole level and keeps its sign: -7000 * 8000 / 10000 = -5600. With
    // the 3000 of vibration that is more than 8000, so constant force and damper get nothing.
    device->forceInput.noise.x = -7000;
    Refresh(ALL_EFFECTS);
    EXPECT_EQ(wheel.running[ForceKind::Constant].magnitude, 0);
    EXPECT_EQ(wheel.running[ForceKind::Damper].coefficient, 0);
    EXPECT_EQ(wheel.running[ForceKind::Custom].gain, -5600);
}

TEST_F(ForceScene, ANegativeLevelTurnsTheForcesRound)
{
    StartWheel(-10000);
    device->forceInput.constantForce.x = 5000;
    // The centre is a fraction from the middle, so -1 becomes an offset of -10000. The negative
    // level turns the coefficient but not this offset.
    device->forceInput.springCentre.x = -1;
    Refresh(ALL_EFFECTS);
    EXPECT_EQ(wheel.running[ForceKind::Constant].magnitude, -5000);
    EXPECT_EQ(wheel.running[ForceKind::Spring].coefficient, -10000);
    EXPECT_EQ(wheel.running[ForceKind::Spring].offset, -10000);
}

TEST_F(ForceScene, WithoutNoiseOfItsOwnTheVibrationWavers)
{
    // Set before StartWheel, so the device system meets a wheel without custom forces from the
    // start and must put the noise into the sine.
    wheel.cutsCustomForce = true;
    StartWheel();
    device->forceInput.noise.x = 10000;
    Refresh(ALL_EFFECTS);
    // The gain changes from one refresh to the next, so the test can only hold it to a range 5000
    // wide.
    EXPECT_GE(wheel.running[ForceKind::Sine].gain, 4882);
    EXPECT_LE(wheel.running[ForceKind::Sine].gain, 9882);
}

TEST_F(ForceScene, ForcesStopOnLostFocusAndAtTheEnd)
{
    StartWheel();
    device->forceInput.constantForce.x = 5000;
    Refresh(ALL_EFFECTS);
    // One effect for each of constant, spring, damper, friction, sine and custom: they run even
    // when, as here, only the constant force is asked for.
    EXPECT_EQ(wheel.running.size(), 6u);

    SetFocus(false);
    Refresh(ALL_EFFECTS);
    EXPECT_TRUE(wheel.running.empty());

    SetFocus(true);
    Refresh(ALL_EFFECTS);
    EXPECT_EQ(wheel.running.size(), 6u);

    KillDeviceSystem();
    EXPECT_TRUE(wheel.running.empty());
}

TEST_F(ForceScene, ForcesReturnWithAnUnpluggedWheel)
{
    StartWheel();
    Refresh(ALL_EFFECTS);
    wheel.plugged = false;
    Refresh();
    EXPECT_TRUE(wheel.running.empty());
    wheel.plugged = true;
    Refresh(ALL_EFFECTS);
    EXPECT_EQ(wheel.running.size(), 6u);
}

TEST_F(ForceScene, RefreshesOfTheSettingsPagesLeaveTheEffectsAlone)
{
    StartWheel();
    Refresh();
    const uint32_t sent = wheel.sent;
    // With this at 0 a refresh still reads the devices but sends no effect, so the count must
    // stand still for all 20 refreshes.
    _DeviceBase.updateForces = 0;
    Refresh(20);
    EXPECT_EQ(wheel.sent, sent);
    _DeviceBase.updateForces = 1;
    Refresh(8);
    EXPECT_GT(wheel.sent, sent);
}

TEST_F(ForceScene, MultiplePassesForcesAndSettingsOn)
{
    StartWheel();
    t_device* all = Use("Multiple");
    // The wheel is no longer polled for itself, so what it gets must come through Multiple. The
    // cast is needed because ~ widens the flag to int.
    device->flags &= uint16_t(~DEVICE_POLLED);
    T_FORCE_SETTINGS settings{5000, 0, 0, 10000, 0};
    SetDeviceEffect(all, 50, 0, 0, &settings);
    EXPECT_EQ(wheel.gain, 5000);
    // A strength of 50 gives 6, where 100 gave 1 and 0 gave 11 in SettingsReachTheWheel: 1 + (100
    // - strength) / 10.
    EXPECT_EQ(device->axes[0].factor, 6.0f);
    all->forceInput.constantForce.x = 10000;
    Refresh(2);
    EXPECT_EQ(wheel.running[ForceKind::Constant].magnitude, 5000);
}
