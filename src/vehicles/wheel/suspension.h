// What a wheel hangs on: an upright slider with a spring and a damper, and the wheel's alignment. The wheel has no vertical
// mass of its own: it lies on the ground wherever its travel lets it. Everything is in the car's axes.
#pragma once

#include <cstdint>

#include "exec/core/bytes.h"
#include "vehicles/wheel/tyre.h"

class cWheel;

constexpr float BUMP_STOP_LENGTH = 0.02f;       // m at the end of the travel
constexpr float NO_GROUND_DEPTH = 2000.0f;      // m below the car, where a wheel in the air is told that the ground lies

// A progressive spring with a bump stop in the last centimetres of its travel.
struct cSpring
{
    float Force(float newCompression, float travel);    // N; negative while the wheel hangs

    float stiffness = 0.0f;         // N/m
    float progression = 0.0f;       // gain of the stiffness for each metre of compression
    float compression = 0.0f;       // m, at most the travel
};

struct cDamper
{
    float Force(float newCompression, float travel);    // N; once a substep

    float bumpRate = 0.0f;          // N s/m
    float reboundRate = 0.0f;
    float progression = 0.0f;       // gain of both for each metre of compression
    float lastCompression = 0.0f;   // m, 0 to the travel
    float velocity = 0.0f;          // m/s; positive while it is compressed
};

enum T_SUSPENSION_KIND : uint16_t
{
    SUSPENSION_RIGID_AXLE  = 0,     // a truck's: both wheels stay square to the line between them, whatever camber was set
    SUSPENSION_INDEPENDENT = 2,
};

struct cSuspension
{
    void  SetTravel(float low, float high);     // a range without length changes nothing
    float Travel() const { return highTravel - lowTravel; }
    void  Reset();                              // fully extended
    void  PlaceWheel(cWheel* wheel, float height) const;    // with its centre there, at its present angles

    // One substep: puts the wheel on the ground's plane, which is given in the world, runs its tyre and hands its force to
    // the car's body. Returns the load in N, which is negative for a wheel that hangs.
    float Step(T_RIGID_BODY* car, cWheel* wheel, const fvector& groundPoint, const fvector& groundNormal);

    static uint32_t GetStateSize();
    void            SaveState(cByteWriter& stream) const;
    void            LoadState(cByteReader& stream);

    // Settings
    T_SUSPENSION_KIND kind = SUSPENSION_INDEPENDENT;
    fvector mount = {};             // x and y: where the slider stands
    float   lowTravel = 0.0f;       // m: height of the wheel's centre when fully extended
    float   highTravel = 0.2f;      // and when fully compressed
    float   mCaster = 0.0f;         // rad
    float   mCamber = 0.0f;
    float   mToe = 0.0f;
    float   bumpSteerGain = 0.0f;   // rad for each metre of compression
    float   ratioExtended = 0.5f;   // the scrub that the driver feels in the steering, at the two ends of the travel
    float   ratioCompressed = 1.0f;
    cSpring spring;
    cDamper damper;

    // Running state
    float   mSteeringAngle = 0.0f;  // rad, positive to the left; set by the chassis
    float   barForce = 0.0f;        // N that the anti-roll bar adds to the load; set by the chassis
    float   mBs = 0.0f;             // rad of bump steer
    float   compression = 0.0f;     // m from full extension to the ground; about -2000 while there is no ground
    float   ratio = 0.5f;           // the scrub at that compression
    float   previousRatio = 0.5f;   // a substep before
    fvector mW = {};                // the ground point under the wheel; after a reset the wheel's centre
};
