// The computer driver of a car: an opponent, traffic, or the stand-in of a player. Every car has one, and it always knows where
// on the track the car is, so that it can take over at once.
//
//     substep   AutoPilotStep      follows the car along the tracks and measures its race distance
//     step      AutoPilotDrive     when it drives: fills the record of the car's device, as a controller would
//
// Lengths are metres and speeds m/s; across the track, right is positive. Counters count steps unless they say otherwise.
#pragma once

#include "exec/core/bytes.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/autopilot/tuner.h"
#include "vehicles/track/track.h"

class cCar;
struct t_Script;

constexpr uint32_t MAX_RETURN_TRACKS = 4;
constexpr uint32_t MAX_OBSTACLES = 32;
constexpr uint32_t MAX_LANES = 64;

enum T_AUTOPILOT_MODE : uint8_t
{
    AUTOPILOT_TRAFFIC,          // keeps to its side of the road, near the players
    AUTOPILOT_RACER,
};

enum T_AUTOPILOT_STATE : int16_t
{
    AUTOPILOT_FORWARD,
    AUTOPILOT_REVERSING,        // away from what has blocked it
};

enum T_PROXIMITY : uint8_t
{
    PROXIMITY_NONE,
    PROXIMITY_SEEN,
    PROXIMITY_CLOSE,
};

// Another car that it may have to pass.
struct T_OBSTACLE
{
    float lateral;              // across the track
    float gap;                  // along it, between the two cars
    float time;                 // until it is reached: metres for each km/h of closing speed
    float halfWidth;            // across the track
    bool  stands;               // in the way of all, well after the start
};

// What it saw and weighed when it last drove. Nothing of this is carried to the next step; editors show it.
struct T_AUTOPILOT_VIEW
{
    T_PROXIMITY ahead, left, behind, right;
    int32_t     obstacleCount;
    int32_t     laneCount;
    int32_t     bestLane;                   // -1 when it chose none
    T_OBSTACLE  obstacles[MAX_OBSTACLES];
    float       laneCosts[MAX_LANES];       // the best lane's entry holds its place across the track instead
};

class cAutoPilot
{
public:
    // --- Settings: the line "AI" of the car's script
    float lookAheadTime = 0.4f;             // seconds of travel to the place that it steers at
    float lookAheadSpeedGain = 0;           // it looks less far when slower than it should be
    float throttleGain = 10;
    float speedFactor = 1;                  // on all speeds of the track
    float wearWeight = 5;                   // it looks further on worn tyres,
    float wearSlowdown = 0.9f;              // and takes turns more slowly
    float gripSlowdown = 0.9f;              // likewise on cold or hot ones

    // --- Its part in the race, set by the game; a reset keeps them
    uint8_t mMode = AUTOPILOT_RACER;
    uint8_t mSkill = 0;                     // 0 the best, to 15
    int8_t  mDirection = 1;                 // -1 against the track
    int32_t randomState = 0;                // for RandomSeeded: its choice of tracks, and how it revs on the grid

    // --- Where the car is. All pointers are null on a level without tracks.
    T_TRACK*      track = nullptr;
    T_TRACK*      mainTrack = nullptr;
    T_TRACK_INFO* point = nullptr;          // the one it has passed last
    T_TURN*       turn = nullptr;           // that it is in or comes to next; null on a track without turns
    T_TRACK*      groundTrack = nullptr;    // these two: when a wheel last touched the ground
    T_TRACK_INFO* groundPoint = nullptr;
    T_TRACK_INFO* branchPoint = nullptr;    // where it has decided against an alternate track
    T_TRACK*      returnTracks[MAX_RETURN_TRACKS] = {};     // left for alternate tracks, the latest last
    uint8_t       returnDepth = 0;
    uint8_t       mInitInfo = 0;            // 1: the next step looks for the nearest point
    uint16_t      mCurrentTi = 0;           // index of the point
    uint16_t      mCurrentTurn = 0;         // and of the turn
    int8_t        mNbRaceLap = 0;           // passages of point 0 since the lap line was first crossed
    float         mS = 0;                   // beyond the point
    float         mT = 0;                   // beside it
    float         mTotLen = 0;              // from the track's first point
    float         mInitTotLen = 0;          // that distance at the first crossing of the lap line
    float         mRaceTotLen = 0;          // raced since then; negative before
    int16_t       mLostCnt = 0;             // far off the track, or stuck
    int16_t       mWrongWayCnt = 0;         // milliseconds
    int32_t       mDrivingSlowCounter = 0;  // milliseconds

    // --- Driving
    fvector target = {};                    // in the world: where it steers to
    float   targetT = 0;                    // the target across the track
    float   mShiftT = 0;                    // from its line, to pass others; smoothed
    float   mWSpeed = 0;                    // wanted
    float   mIntegrator = 0;                // of its distance from the line
    float   mHeight = 0;                    // above the line, in a jump
    float   mTurnC = 0;                     // the smoothed commands, in the units of the device's record
    float   mAccelC = 0;
    float   mBrakeC = 0;
    float   mScnt = 0;                      // phase of the revving on the grid,
    float   mScntSpd = 0;                   // and its growth in a step
    int16_t mState = AUTOPILOT_FORWARD;
    int16_t mStateCnt = 0;                  // since the state changed
    int16_t mFreezeCnt = 0;                 // without getting anywhere
    int16_t mJumpCnt = 0;                   // in the air
    int16_t mOffRoadCnt = 0;                // these two only keep their places in the saved state
    int16_t mSpareCnt = 0;

    T_AUTOPILOT_VIEW view = {};
    T_TUNER          tuner = {};
};

// --- Settings and state
void ReadAutoPilotLine(cAutoPilot* pilot, t_Script* script);
void WriteAutoPilotLine(const cAutoPilot* pilot, t_Script* script);
void SetAutoPilotSkill(cAutoPilot* pilot, uint32_t skill);
void ResetAutoPilot(cAutoPilot* pilot);                             // onto the first of GameLink.tracks

uint32_t GetAutoPilotStateSize();
void     SaveAutoPilotState(const cAutoPilot* pilot, cByteWriter& stream);
void     LoadAutoPilotState(cAutoPilot* pilot, cByteReader& stream);     // keeps every index within its table

// --- Its place on the tracks; none of these moves the car
void SetAutoPilotTrack(cAutoPilot* pilot, T_TRACK* track);          // which may be null
void SetAutoPilotPoint(cAutoPilot* pilot, uint32_t index);
void SetAutoPilotTrackPoint(cAutoPilot* pilot, T_TRACK* track, const T_TRACK_INFO* point);
void LocateNearestPoint(cAutoPilot* pilot, const cCar* car);

// --- Racing
void AutoPilotStep(cAutoPilot* pilot, cCar* car);
void AutoPilotDrive(cAutoPilot* pilot, cCar* car);

// --- Road speeds at an engine speed, in a gear of that ratio
float GearSpeed(const cCar* car, float rpm, float gearRatio);
float LoadedGearSpeed(const cCar* car, float rpm, float gearRatio);     // on tyres that carry the car
float TopGearSpeed(const cCar* car);
