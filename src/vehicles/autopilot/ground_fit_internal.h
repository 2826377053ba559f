// Finding how a car would stand on the level's ground, without moving it. A frame is a car's place in the world.
#pragma once

#include "vehicles/autopilot/autopilot_internal.h"

constexpr float NO_GROUND = 1000;

// Heights are metres from the ground to the bottom of a fully extended wheel, along the frame's up axis.
struct T_GROUND_PROBE
{
    float heights[MAX_WHEELS] = {NO_GROUND, NO_GROUND, NO_GROUND, NO_GROUND};
    float lowest = NO_GROUND;
    float highest = -NO_GROUND;
    float tilt = 0;             // of the ground under the wheels; 0 when none has any
};

// Deadly ground counts as none.
T_GROUND_PROBE ProbeWheelGround(const cCar* car, const FMATRIX& frame);

// Moves the frame along its up axis to the nearest ground that lies about at that height of the world. False, with the frame as
// it was, when not all wheels that find ground are near it.
bool FitCarToGround(const cCar* car, FMATRIX* frame, float groundZ);

void AlignWithGround(const cCar* car, FMATRIX* frame, float groundZ);      // rolls and pitches a frame that fits
void LowerOntoGround(const cCar* car, FMATRIX* frame);                     // to just above it

// Radians, limited to a quarter turn. A tilt is positive when the right side is higher, a turn to the left.
void TurnFrame(FMATRIX* frame, float angle);
void TiltFrame(FMATRIX* frame, float angle);        // to that tilt
