// A wheel: a rim with its tyre. Its body is never linked into a world: the suspension places it, in the CAR's axes, and the
// tyre alone changes its spin. Its quaternion and inverse matrix are not kept up. Its model is the wheel of the car's model.
#pragma once

#include "dynamics/object.h"
#include "vehicles/wheel/tyre.h"

class cWheel : public cObject
{
public:
    cWheel();

    void     Reset() override;
    void     InitHandlers(t_Script* script) override;       // the section "Rim"
    uint32_t GetStateSize() override;
    void     SaveState(cByteWriter& stream) override;
    void     LoadState(cByteReader& stream) override;
    bool     CompareState(cByteReader& recorded) const;  // true when equal; logs what differs

    void SetRim(float newWidth, float newRadius, float mass);
    void Resize(float newWidth, float newRadius, bool scaleMass);
    void SetDrivelineInertia(float inertia);                // kg m^2 of what turns with it

    // --- Once a substep
    void SetTorques(float drive, float brake);              // N m
    void Step(const T_TYRE_CONTACT& contact, float load);

    // rad/s about the axle; positive rolls forward.
    float Spin() const { return body->mLocalRotVel.x; }
    void  SetSpin(float spin) { body->mLocalRotVel.x = spin; }

    // Settings
    float width = 0.0f;             // m
    float radius = 0.0f;
    float ownInertia = 0.0f;        // kg m^2 about the axle, without the driveline's
    cTire tire;

    // Running state
    float mRa = 0.0f;               // rad that it has turned
    float driveTorque = 0.0f;       // N m
    float brakeTorque = 0.0f;       // with the drag of its bearing
};
