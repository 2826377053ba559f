// The differentials: they share the gearbox's torque among the wheels, and give it their mean spin.
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"

struct t_Script;

enum T_DIFFERENTIAL_TYPE : uint32_t
{
    DIFFERENTIAL_LOCKED,
    DIFFERENTIAL_OPEN,          // its friction gives the slower side a little more
    DIFFERENTIAL_VISCOUS,
    DIFFERENTIAL_CLUTCH_PACK,   // locks by torque and by the difference in speed
    DIFFERENTIAL_WORM_GEAR,     // locks by torque
    DIFFERENTIAL_IDEAL,         // as any higher number: halves the torque, whatever happens
};

struct cDifferential
{
    // Shares the torque (N m) between two sides, pulls their spins (rad/s) together as far as it locks, and returns their mean.
    float Step(float torque, float* spinA, float* spinB);
    void  Scale(float share);       // that its axle gets
    void  Clear();                  // shares and lock

    // Settings
    uint32_t type = DIFFERENTIAL_IDEAL;
    float    speedScale = 1.0f;     // rad/s of difference that would move the whole torque
    float    maxLock = 0.0f;        // 0 to 1
    float    lockFactor = 0.0f;     // open and viscous: share that friction moves; the others: lock for each N m
    float    bias = 0.0f;           // share that side A gets beyond its half

    // Running state
    float mTransCoef[2] = {};       // the sides' shares of the torque
    float lock = 0.0f;              // share of their difference in spin that the last substep took away
};

// Moves share from side B to side A, or back when negative, as far as there is any.
void ShiftDifferentialShares(cDifferential* differential, float amount);

enum T_DRIVE_LAYOUT : uint32_t
{
    DRIVE_FRONT,
    DRIVE_REAR,
    DRIVE_ALL,
};

struct cTransmission
{
    void Clear();

    // The spins are those of the four wheel slots. Returns the mean of the driven ones.
    float Step(float torque, float spins[4]);

    // The line "TRANSMISSION" of a script's section "Handlers".
    void Read(t_Script* script);
    void Write(t_Script* script);

    static uint32_t GetStateSize();
    void            SaveState(cByteWriter& stream) const;
    void            LoadState(cByteReader& stream);

    uint32_t      layout = DRIVE_ALL;   // T_DRIVE_LAYOUT
    cDifferential front;                // side A is the left wheel, as in the next
    cDifferential rear;
    cDifferential centre;               // side A is the front axle
};
