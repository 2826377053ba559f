// A dry friction clutch with two states: locked it passes whatever torque it can hold, slipping it passes what it rubs.
#pragma once

#include <cstdint>

enum T_CLUTCH_STATE : uint32_t
{
    CLUTCH_SLIPPING,
    CLUTCH_LOCKED,
};

struct cClutch
{
    void Set(float newRadius, float newForce, float newStaticFriction, float newDynamicFriction);    // also locks it
    void Lock() { state = CLUTCH_LOCKED; }

    // The torque in N m that passes of the demanded one. The engagement goes from 0 to 1, the rates are in rad/s.
    float Transmit(float engagement, float demand, float engineRate, float gearboxRate);

    // Settings
    float radius = 0.15f;           // m, of the disc
    float force = 10000.0f;         // N, of its spring
    float staticFriction = 0.9f;
    float dynamicFriction = 0.6f;

    uint32_t state = CLUTCH_LOCKED; // T_CLUTCH_STATE
};
