// What a seat's driver is given once a frame, and what the drivers derive from it alike.
#pragma once

#include <cstdint>

#include "vehicles/show/surface_feel.h"
#include "vuzivov/vector.h"

class cByteWriter;
class cCar;
struct cSuspension;

struct T_SEAT_FRAME
{
    cCar*    car;
    fvector  acceleration;      // m/s^2 in the car's axes, filtered
    uint32_t time;              // milliseconds, which pass while this machine sleeps, too
    bool     worldRuns;         // and is not paused

    double Seconds() const { return time * 0.001; }
};

// Radians. Pitch and roll count against the turns about the car's x and y axes.
struct T_MOTION_ANGLES
{
    float yaw, pitch, roll;
};
T_MOTION_ANGLES QuatToMotionAngles(const FQUATERNION& orientation);

float SuspensionDeflection(const cSuspension& suspension);                  // metres, 0 to its travel

// Both give -1 to 1; 0 on another kind of ground. The kerb's wave goes on from *turns, whatever its frequency becomes.
float RoughGround(const T_WHEEL_VIBRATION& vibration, double seconds);
float KerbWave(const T_WHEEL_VIBRATION& vibration, double* turns);
float StepWave(double* turns, double frequency);        // by a frame

// Corners: 0 front left, 1 front right, 2 back left, 3 back right. A wheel alone on its axle moves both.
constexpr uint32_t SEAT_CORNERS = 4;
void AddWheelToCorner(float (&corners)[SEAT_CORNERS], const cCar* car, uint32_t slot, float value);

void WriteVector(cByteWriter* writer, const fvector& vector);
