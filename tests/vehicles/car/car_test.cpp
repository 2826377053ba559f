// A car among others, in its worlds and on the screen.
#include "car_test_tools.h"
#include "dynamics/geometry/geom_aggregate.h"

// Puts whole cars into the world of a proving ground, sets their controls or fields, lets the
// world step and then reads the result from body, wheels and chassis. GoogleTest builds the
// fixture anew for each test, so m_ground isn't shared, while GameLink is global and some tests
// write its hooks and flags. The order matters within a test: settings of the chassis come first,
// then SetupWheels to derive the wheels from them, then the run.
class Car : public testing::Test
{
protected:
    cProvingGround m_ground;
};

TEST_F(Car, IsNumberedAndMovesBetweenTheStoreAndTheRace)
{
    T_DYNAMICS_SCENE* store = GameLink.storeWorld = InitDynamicsScene(nullptr);
    m_ground.AddTruck();
    cCar* second = new cCar("Anvil", "NoSuchLevel", 2, 2);
    EXPECT_STREQ(second->node->name, "Anvil_02");
    EXPECT_EQ(CarScriptName(second), "Anvil.ini");
    EXPECT_EQ(second->chassis.rear.tyre, "TruckRearTyre");      // from the folder "Default"
    EXPECT_EQ(FirstCarOf(store), second);

    second->InsertVehicleInWorld(m_ground.world, store);
    EXPECT_EQ(CountObjectsOfKind(&m_ground.world->objects, OBJECT_KIND_VEHICLE), 2u);
    // The source is the store, but the car is in the ground's world by now, so the call must not
    // put it into the store either.
    second->InsertVehicleInWorld(store, store);                 // which doesn't hold it
    EXPECT_EQ(FirstCarOf(store), nullptr);
    // The exchange clears the global pointer before the scene is destroyed, so GameLink never
    // holds a dead world.
    KillDynamicsScene(std::exchange(GameLink.storeWorld, nullptr));
}

TEST_F(Car, WithoutAModelItHasNoWheelsAndHarmsNothing)
{
    const cLogLines log;
    cCar* nothing = m_ground.AddTruck("NoSuchTruck");
    EXPECT_THAT(log.text, testing::HasSubstr("Could not open car model"));
    EXPECT_EQ(nothing->chassis.wheelCount, 0);
    cCar* truck = m_ground.AddRollingTruck(50);
    m_ground.Run(1);
    // Saving and loading at once takes the car without wheels through both directions of the state
    // as well.
    m_ground.LoadState(m_ground.SaveState());
    UpdateDynamics(m_ground.world);
    // IsFinite adds up many values of a car, and a NaN or an infinity in one of them survives the
    // sum.
    EXPECT_TRUE(IsFinite(nothing) && IsFinite(truck));
}

TEST_F(Car, TakesItsWatchedValuesWithItAndIsForgottenByItsPlayer)
{
    // Static, so that the hook below can write it without a capture.
    static const cCar* freed;
    freed = nullptr;
    GameLink.carFreed = [](T_PLAYER*, const cCar* car) { freed = car; };
    GameLink.drivingHelpsOf = [](const T_PLAYER*) { return T_DRIVING_HELPS{.asr = 2}; };
    cCar* truck = m_ground.AddTruck();
    // Both hooks ignore their player, so the address of a local variable will do as one that isn't
    // null.
    truck->SetPlayer(reinterpret_cast<T_PLAYER*>(&freed));
    truck->Reset();
    EXPECT_EQ(truck->chassis.mASR, 2);
    EXPECT_FALSE(truck->drivetrain.gearbox.mMode & GEARBOX_AUTOMATIC);
    EXPECT_TRUE(FindNode(_ExecBase.userValues.head, "FL Slip"));
    delete truck;
    EXPECT_TRUE(freed);
    EXPECT_FALSE(FindNode(_ExecBase.userValues.head, "FL Slip"));
}

TEST_F(Car, ItsStateHasTheStoredSizes)
{
    cCar* truck = m_ground.AddTruck();
    EXPECT_EQ(cGearBox::GetStateSize(), 16u);
    EXPECT_EQ(cTransmission::GetStateSize(), 24u);
    EXPECT_EQ(cSuspension::GetStateSize(), 36u);
    EXPECT_EQ(truck->chassis.wheels[0].GetStateSize(), 100u);

    // The buffer has exactly the size that the car reports: writing less ends short of it, writing
    // more finds no room.
    std::vector<uint8_t> state(truck->GetStateSize());
    cByteWriter stream(state.data(), state.size());
    truck->SaveState(stream);
    EXPECT_TRUE(stream.Good());
    EXPECT_EQ(stream.Position(), state.size());
}

TEST_F(Car, AWheelNamesWhatDiffersFromItsRecordedState)
{
    cWheel&     wheel = m_ground.AddRollingTruck(50)->chassis.wheels[0];
    uint8_t     recorded[100];
    cByteWriter writer(recorded, sizeof recorded);
    wheel.SaveState(writer);
    cByteReader stream(recorded, sizeof recorded);
    EXPECT_TRUE(wheel.CompareState(stream));
    // The comparison must also consume the whole record, or whatever is read after it from the
    // same stream would be out of step.
    EXPECT_EQ(stream.Left(), 0u);

    // Begins after the comparison that succeeds, so the text comes from the one that fails.
    const cLogLines log;
    wheel.SetSpin(1);
    stream.Seek(0);
    EXPECT_FALSE(wheel.CompareState(stream));
    EXPECT_THAT(log.text, testing::HasSubstr("LocalRotVel(C_X)"));
}

// An editor derives everything again at every move of a slider.
TEST_F(Car, SettingItsWheelsUpAgainChangesNothing)
{
    cCar* truck = m_ground.AddRollingTruck(80);
    truck->device.record = {.mAccel = 255, .mTurn = 60};
    const auto start = m_ground.SaveState();
    m_ground.Run(2);
    const auto end = m_ground.SaveState();
    // Three times, because an error that builds on the previous result, such as scaling a value in
    // place, grows with every call.
    for (int i = 0; i < 3; ++i)
        truck->SetupWheels();
    m_ground.LoadState(start);
    m_ground.Run(2);
    EXPECT_EQ(m_ground.SaveState(), end);
}

TEST_F(Car, FollowsSettingsThatChangeWhileItRuns)
{
    cCar* truck = m_ground.AddRollingTruck(0);
    truck->chassis.comFraction = 0.7f;
    truck->chassis.travelLength = 0.4f;
    truck->SetupWheels();
    m_ground.Run(3);
    // 0.7 of the weight rests on the front axle, half of that on each wheel: 0.35 * 5300 kg * 9.81
    // is about 18200 N.
    EXPECT_NEAR(truck->chassis.wheels[0].tire.load, 0.35f * 5300 * 9.81f, 200);
    EXPECT_NEAR(truck->body->mQ.z, 0.055f, 0.005f);
}

TEST_F(Car, StaysOnTheGridDuringTheCountdown)
{
    cCar* truck = m_ground.AddTruck();
    GameLink.flags |= GAME_COUNTDOWN;
    truck->device.record = {.mAccel = 255, .mTurn = 100};
    m_ground.Run(3);
    // Exactly 0, not nearly: with the throttle fully down for three seconds the truck may not
    // creep at all.
    EXPECT_EQ(truck->body->mQ.y, 0);
    EXPECT_EQ(truck->chassis.wheels[2].Spin(), 0);
    GameLink.flags &= ~GAME_COUNTDOWN;
    m_ground.Run(1);
    EXPECT_GT(Kmh(truck), 15);
}

TEST_F(Car, KnowsWhenItsAutopilotDrives)
{
    cCar* truck = m_ground.AddTruck();
    // The comma takes a step first and reads the flag after it, so each check sees what that step
    // decided.
    const auto drives = [&] { return m_ground.Step(), truck->autopilotDrives; };
    EXPECT_FALSE(drives());
    // The conditions pile up from here on, as none is taken back: the duel turns the autopilot on
    // although the replay flag is still set, and the first lap turns it off again.
    GameLink.stepsPerFrame = 2;
    EXPECT_TRUE(drives());
    GameLink.flags |= GAME_REPLAYING;
    EXPECT_FALSE(drives());
    GameLink.mode = GAME_MODE_DUEL;
    EXPECT_TRUE(drives());
    truck->race.mOnLap = 1;
    EXPECT_FALSE(drives());
}

TEST_F(Car, LosesLessSpeedInASlipstream)
{
    // Forward is -y, so the leader is 10 m ahead of the second truck, and the third drives 8 m to
    // the left, outside the wake.
    cCar* leader = m_ground.AddTruck("Anvil", fvector{0, -10, 0});
    cCar* behind = m_ground.AddTruck("Anvil");
    cCar* aside = m_ground.AddTruck("Anvil", fvector{8, 0, 0});
    m_ground.Run(1.5f);
    for (cCar* truck : CarsOf(m_ground.world))
        SetCarSpeed(truck, 40);
    m_ground.Run(2);
    EXPECT_EQ(leader->chassis.aero.slipstream, 0);
    EXPECT_NEAR(behind->chassis.aero.slipstream, 0.7f, 0.05f);
    EXPECT_NEAR(Kmh(aside), Kmh(leader), 0.01f);
    EXPECT_GT(Kmh(behind), Kmh(leader) + 1.5f);
}

TEST_F(Car, ItsJetPushesAgainstItsPipes)
{
    cCar* truck = m_ground.AddRollingTruck(0);
    truck->display.pipes[0].direction = truck->display.pipes[1].direction = {0, 1, 0};
    // With the same torque at all three points the thrust doesn't depend on how fast the jet
    // turns.
    truck->jet.idleTorque = truck->jet.middleTorque = truck->jet.maxTorque = 500;
    truck->SetDrivingHelps({});
    SetCarSpeed(truck, 10);
    truck->drivetrain.gearbox.mGear = GEAR_NEUTRAL;
    truck->jet.boostTimer = 2 * static_cast<int32_t>(SUBSTEP_RATE);
    m_ground.Run(3);
    // Two pipes push with 5000 N each on 5300 kg for 2 s, which adds 3.8 m/s; rolling and air take
    // about 0.6 in the 3 s, so some 13.2 m/s remain.
    EXPECT_NEAR(truck->ForwardSpeed(), 10 + 2 * 2 * 5000 / 5300.0f - 0.6f, 0.4f);
}

TEST_F(Car, ShowsItsWheelsSteeredAndTurnedBetweenTwoSteps)
{
    cCar* truck = m_ground.AddRollingTruck(20);
    truck->device.record.mTurn = 127;
    m_ground.Run(0.5f);
    const cWheel& wheel = truck->chassis.wheels[0];
    const float   before = wheel.mRa;
    m_ground.Step();
    truck->Interpolate(DynamicsWorld->poseIndex, 0.5f);

    const FMATRIX& shown = wheel.model->relativeMatrix;
    // Full lock to the right is a negative angle about the upward axis, here about 24 degrees.
    EXPECT_NEAR(std::atan2(AxisOf(shown, 0).y, AxisOf(shown, 0).x), -0.42f, 0.01f);
    EXPECT_NEAR(FDist(&PositionOf(shown), &wheel.body->mQ), 0, 0.003f);
    // The wheel rolls about its x axis, so the upward part of its y axis is the sine of the roll;
    // halfway between two steps that is the mean of the old and the new mRa.
    EXPECT_NEAR(FDotProduct(AxisOf(shown, 1), AxisOf(wheel.body->worldMatrix, 2)), std::sin(0.5f * (before + wheel.mRa)), 0.001f);
}

// No model has two wheels, so a truck is cut down to the size of a motorcycle.
TEST_F(Car, OnTwoWheelsItLeansIntoABend)
{
    cCar*     bike = m_ground.AddTruck();
    cChassis& chassis = bike->chassis;
    chassis.wheelCount = 2;
    chassis.frontWheelCount = 1;
    chassis.suspensions[0].mount = {0, -0.8f, 0};
    chassis.suspensions[1].mount = {0, 0.8f, 0};
    chassis.steeringGain[1] = chassis.suspensions[1].mCaster = 0;
    for (cWheel& wheel : chassis.Wheels())
        wheel.tire.C0 /= 20;
    SetBodyMass(bike->body, 300);
    SetBodyInertia(bike->body, 100, 100, 100);
    bike->body->pitchLimit = 1;
    chassis.comHeight = 0.5f;
    chassis.aero.drag = 0;
    chassis.travelLength = 0.2f;
    chassis.suspensions[0].highTravel = 0.63f;
    chassis.front.springFactor = chassis.rear.springFactor = 100;
    // Has to follow the changes above, since the wheels are derived from them; Put then resets the
    // truck at rest, so the speed is set last.
    bike->SetupWheels();
    bike->SetDrivingHelps({});
    Put(bike, {});
    SetCarSpeed(bike, 15);
    bike->drivetrain.gearbox.mGear = GEAR_NEUTRAL;
    bike->device.record.mTurn = 25;
    m_ground.Run(3);
    EXPECT_EQ(chassis.mNbWheelContact, 2);
    // Steering to the right gives a negative yaw rate.
    EXPECT_LT(bike->body->mLocalRotVel.z, -0.02f);
    EXPECT_GT(AxisOf(bike->body->worldMatrix, 0).z, 0.1f);      // its left side is up
}
