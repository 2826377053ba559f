// A rigid body: the motion of a dynamics object. Forces and torques gather in the body's own axes during a substep,
// position and velocity are kept in the world's, angular velocity in the body's.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/bytes.h"
#include "exec/memory/memory.h"
#include "vuzivov/vector.h"

struct t_Script;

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

// How a body stands and moves.
struct T_BODY_MOTION
{
    FQUATERNION orientation;
    fvector     position;
    fvector     velocity;
    fvector     acceleration;
    fvector     localRotVel;
};

struct T_BODY_TARGET
{
    T_BODY_MOTION motion;
    T_TIMEUNIT    age;          // since the target came
    T_TIMEUNIT    interval;     // between the last two
    float         timeOffset;   // seconds to carry it forward, beside its age
    float         stepBias;     // seconds
};

struct T_RIGID_BODY : cPoolObject
{
    int32_t     mFlags;                 // T_BODY_FLAGS
    fvector     centreOfMass;           // local
    fvector     inertia;                // kg m^2 about the centre of mass, one for each local axis
    fvector     inverseInertia;
    FQUATERNION mQuat;                  // orientation
    FMATRIX     worldMatrix;            // what shape and display follow
    FMATRIX     inverseMatrix;
    T_BODY_TARGET target;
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

// --- Making. A new body is at rest in the origin, awake, with no limits but without mass.
void InitRigidBody(T_RIGID_BODY* body);
void SetBodyMass(T_RIGID_BODY* body, float mass);                       // of a cube of 1 m; stops it
void SetBodyInertia(T_RIGID_BODY* body, float x, float y, float z);
void SetBodyBoxInertia(T_RIGID_BODY* body, float x, float y, float z);  // by its full sizes
void SetBodyCylinderInertia(T_RIGID_BODY* body, float radius, float length, int axis);

// The line "BODY" of a script's section "Handlers".
void RegisterBodyHandlers(T_RIGID_BODY* body, t_Script* script);
void WriteBodySection(const T_RIGID_BODY* body, t_Script* script);

// --- Placing
void ResetBodyMotion(T_RIGID_BODY* body);                               // also the speed limits
void SetBodyMatrix(T_RIGID_BODY* body, const FMATRIX* matrix);
void UpdateBody(T_RIGID_BODY* body, const FMATRIX* matrix);             // both of these
void SetBodyPosition(T_RIGID_BODY* body, const fvector* position);
void UpdateBodyDerived(T_RIGID_BODY* body);                             // after mQuat, mQ or a velocity was set

// --- In every step, called by the world
void ClearBodyForces(T_RIGID_BODY* body);
void ClearBodySums(T_RIGID_BODY* body);
void IntegrateBody(T_RIGID_BODY* body);                                 // one substep
void AverageBodySums(T_RIGID_BODY* body);

// Adds a force that acts on a point, both in the body's axes.
inline void AddLocalForce(T_RIGID_BODY* body, const fvector& point, const fvector& force)
{
    body->force += force;
    body->torque += FCrossProduct(point, force);
}

// --- Following another machine
// The state that a body had there, latency seconds ago. A body with BODY_REMOTE takes it in its next substep, and until
// then no other one. Nonsense is ignored.
void SetBodyTargetState(T_RIGID_BODY* body, const T_BODY_MOTION& motion, float latency, float stepBias);

// --- What replays and network states keep of it
uint32_t BodyStateSize();
void     SaveBodyState(const T_RIGID_BODY* body, cByteWriter& stream);
void     LoadBodyState(T_RIGID_BODY* body, cByteReader& stream);

// --- Orientations: these turn the way that a body's quaternion says. Scenes and cameras have other ones.
void        QuatToFMatrix(const FQUATERNION* quaternion, FMATRIX* out);    // clears the translation
FQUATERNION FMatrixToQuat(const FMATRIX* matrix);
