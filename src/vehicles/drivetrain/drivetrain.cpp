/*
 * Ties the gearbox and the differentials to the car. CarGearBoxStep tells the automatic whether it
 * may shift and who drives, StepTransmission runs the wheels' spins through the differentials, and
 * DriveShare finds the share that this left for a wheel.
 */
#include "vehicles/drivetrain/drivetrain.h"

#include <cmath>

#include "vehicles/car.h"

// The automatic waits while the car jumps or its wheels spin: the rpm says nothing about its speed then.
static bool WheelsGrip(cChassis& chassis)
{
    constexpr float mostSlip = 0.1f;
    float slip = 0.0f;
    for (const cWheel& wheel : chassis.Wheels())
        slip += wheel.tire.mSr;
    // One of four wheels may hang in the air, but a two-wheeler needs both on the ground.
    const int32_t needed = chassis.wheelCount > 2 ? chassis.wheelCount - 1 : chassis.wheelCount;
    return chassis.mNbWheelContact >= needed && slip < mostSlip;
}

void CarGearBoxStep(cGearBox* gearbox, cCar* car)
{
    gearbox->mMode &= ~(GEARBOX_WHEELS_GRIP | GEARBOX_DRIVER);
    if (WheelsGrip(car->chassis))
        gearbox->mMode |= GEARBOX_WHEELS_GRIP;
    if (!car->autopilotDrives)
        gearbox->mMode |= GEARBOX_DRIVER;

    T_DEVICE_RECORD& controls = car->device.record;
    gearbox->Update(&car->motor, std::fabs(car->ForwardSpeed()), controls.mAccel, controls.mBrake, &controls.mClutch);
}

float StepTransmission(cCar* car, float torque)
{
    cChassis& chassis = car->chassis;
    float     spins[MAX_WHEELS];
    // The transmission takes four spins, so all slots are copied, but just the car's own wheels
    // get theirs back.
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
        spins[slot] = chassis.wheels[slot].Spin();
    const float mean = car->drivetrain.transmission.Step(torque, spins);
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
        chassis.wheels[slot].SetSpin(spins[slot]);
    return chassis.IsTwoWheeler() ? spins[1] : mean;
}

float& DriveShare(cCar* car, uint32_t slot)
{
    cTransmission&  transmission = car->drivetrain.transmission;
    const cChassis& chassis = car->chassis;
    if (chassis.IsFront(slot))
        return transmission.front.mTransCoef[slot % 2];
    // With two front wheels, slots 2 and 3 become sides 0 and 1 of the rear.
    return transmission.rear.mTransCoef[(slot - chassis.frontWheelCount) % 2];
}
