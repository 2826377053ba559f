// A rigid body: the motion of a dynamics object. Forces and torques gather in the body's own axes during a substep,
// position and velocity are kept in the world's, angular velocity in the body's.
#pragma once

#include <cstdint>

#include "exec/time.h"
#include "vuzivov/vector.h"

enum T_BODY_FLAGS : int32_t
{
    BODY_AWAKE          = 0x1,
    BODY_AUTO_SLEEP     = 0x2,
    BODY_REMOTE         = 0x8,      // follows targets that another machine sends
    BODY_TARGET_PENDING = 0x10,
};

// When a body counts as at rest. Copied from the scene when its object is linked.
struct T_SLEEP_SETTINGS
{
    float   speed;              // (m/s)^2
    float   angularSpeed;       // (rad/s)^2
    float   force;              // kN
    float   torque;             // kN m
    float   time;               // seconds
    int32_t steps;
};

struct T_BODY_TARGET
{
    FQUATERNION orientation;
    fvector     position;
    fvector     velocity;
    fvector     acceleration;
    fvector     localRotVel;
    T_TIMEUNIT  age;            // since the target came
    T_TIMEUNIT  interval;       // between the last two
    float       timeOffset;     // seconds to carry it forward, beside its age
    float       stepBias;       // seconds
};

struct T_RIGID_BODY
{
    int32_t     mFlags;                 // T_BODY_FLAGS
    fvector     centreOfMass;           // local
    fvector     inertia;                // kg m^2 about the centre of mass, one for each local axis
    fvector     inverseInertia;
    FQUATERNION mQuat;                  // orientation
    FMATRIX     worldMatrix;            // what shape and display follow
    FMATRIX     inverseMatrix;
    T_BODY_TARGET target;
    float       timerA;                 // seconds; -1 stopped
    float       timerB;
    float       stepBias;               // seconds that the substep is longer to catch up with the others

    fvector     meanLocalAcceleration;  // of the last step
    fvector     accelerationSum;        // sums over the substeps
    fvector     angularVelocitySum;
    fvector     force;                  // N, local; of the current substep
    fvector     torque;                 // N m, local, about the origin
    fvector     filteredForce;
    fvector     forceSum;
    fvector     filteredTorque;
    fvector     torqueSum;

    fvector     mQ;                     // position, world
    fvector     mDQ;                    // velocity, world
    fvector     mDDQ;                   // acceleration, world
    fvector     worldRotVel;            // angular velocity, world
    fvector     localVelocity;
    fvector     mLocalRotVel;           // angular velocity, local
    fvector     mLocalDRotVel;          // angular acceleration, local

    fvector     speedLimits;            // m/s for each world axis
    fvector     angularSpeedLimits;     // rad/s for each local axis
    float       rollLimit;              // sine of the largest lean; 1 no limit
    float       pitchLimit;
    float       mass;                   // kg
    float       inverseMass;
    T_SLEEP_SETTINGS sleep;
    float       mAdisTimeLeft;          // seconds until it may sleep
    int32_t     mAdisStepsLeft;
};
