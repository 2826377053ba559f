// One step of a computer driver's thinking. It goes through these files and is forgotten afterwards:
//
//     neighbours.cpp    what the other cars ask of it; rivals.cpp, how it shares the road with those that race it
//     lanes.cpp         where across the road it wants to be
//     driving.cpp       how fast it wants to be, and the controls for both
#pragma once

#include "vehicles/autopilot/autopilot_internal.h"

constexpr float PASSING_ROOM = 1;       // metres between the sides of two cars
constexpr float AMPLE_MARGIN = 20;      // m/s below the possible speed: the line hardly matters then

struct T_DRIVE
{
    cAutoPilot*   pilot;
    cCar*         car;
    const T_TURN& turn;                 // on a track without turns, an empty one with the track's settings
    float         speed;                // m/s, forward
    float         kmh;                  // the same
    float         topSpeed;             // m/s, as the next two
    float         deficit;              // of its speed to the one that it wanted a step ago
    float         margin;               // and to the one that track and gears allow here
    float         halfWidth;            // m

    // --- From the other cars
    float lookTime = 0;                 // seconds to the place that it steers at
    float shiftGain = 0;                // share of its way back to the line that it takes in a step
    float push = 0;                     // added to the steering, away from them
    bool  coasts = false;
    bool  brakesHard = false;
    float speedLimit = INFINITY;        // m/s, behind a slower one
    uint32_t standing = 0;              // how many stand in the way; one who does so askew counts twice
    float sight = INFINITY;             // m, to the nearest of them
    float gapAhead = INFINITY;          // m, to the nearest rival right before it,
    const cCar* ahead = nullptr;        // which is this one
    float leftRoom = -INFINITY;         // these two: what others beside it leave of the road, for its middle
    float rightRoom = INFINITY;

    T_BETWEEN_POINTS here = {};            // from its point to the next in its direction
    T_BETWEEN_POINTS aim = {};
};

// Where another car is on the driver's track. Without a point it is on one of its own.
struct T_SPOT
{
    const T_TRACK_INFO* point = nullptr;
    float               distance = 0;   // m, from the track's first point
    float               across = 0;     // m, to the right
};

// m/s, in the driver's direction.
inline float SpeedAlong(const cCar* other, const cAutoPilot& own)
{
    const bool isOncoming = (other->autopilot.mWrongWayCnt > 0) != (own.mDirection < 0);
    return isOncoming ? -other->ForwardSpeed() : other->ForwardSpeed();
}

void  WatchNeighbours(T_DRIVE* drive);
void  ShareRoad(T_DRIVE* drive, const cCar* other, const T_SPOT& spot);
float LeadOf(const T_SPOT& other, const cAutoPilot& own);

// Sets the autopilot's target, and may lower its wanted speed.
void ChooseLane(const T_DRIVE& drive);
