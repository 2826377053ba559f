// A car's motor, which drives its wheels, and its jet, which the boost button fires.
#pragma once

#include "dynamics/vehicle_engine.h"

class cCar;

struct T_JET : T_ENGINE
{
    int32_t boostTimer;         // substeps of full power left
    uint8_t jetThrottle;
    float   inertiaFactor;      // the game's, by which its inertia differs from its script's
};

void InitJet(T_JET* jet);
bool HasJet(const cCar* car);       // most have one without torque, which never burns

// --- Once a substep
void MotorStep(T_ENGINE* motor, cCar* car);
void JetStep(T_JET* jet, cCar* car);

// Lets the car roll straight ahead at so many m/s, in a gear that fits and with its engines running.
void SetCarSpeed(cCar* car, float speed);
