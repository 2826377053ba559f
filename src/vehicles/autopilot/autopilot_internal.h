// What the files of the autopilot share.
#pragma once

#include <algorithm>
#include <limits>
#include <numbers>

#include "vehicles/car.h"
#include "vehicles/world_cars.h"
#include "vuzivov/exact_math.h"
#include "vuzivov/matrix.h"

constexpr float PI = std::numbers::pi_v<float>;
constexpr float FRAMES_A_SECOND = 1000.0f / FRAME_PERIOD;       // by the race's clock

inline float Blend(float from, float to, float share)
{
    return (1 - share) * from + share * to;
}

// Unlike std::clamp it takes limits that have crossed, as on a road narrower than the car.
inline float Limited(float value, float low, float high)
{
    return std::min(std::max(value, low), high);
}

// A counter stops at its largest value.
template <class T>
void CountUp(T* counter, T amount = 1)
{
    *counter = static_cast<T>(std::min<int64_t>(int64_t{*counter} + amount, std::numeric_limits<T>::max()));
}

// --- The car
inline float          SpeedInKmh(const cCar* car) { return car->ForwardSpeed() * KMH_PER_M_S; }
inline bool           IsOnGround(const cCar* car) { return car->chassis.mNbWheelContact > 0; }
inline fvector        HalfExtentsOf(const cCar* car) { return car->shape ? car->shape->HalfExtents() : fvector{}; }
inline const fvector& BackOf(const cCar* car) { return AxisOf(car->body->worldMatrix, 1); }
inline const fvector& UpOf(const cCar* car) { return AxisOf(car->body->worldMatrix, 2); }
inline bool           IsHeldOnGrid(const cAutoPilot* pilot) { return HasGameFlag(GAME_COUNTDOWN) && pilot->mMode == AUTOPILOT_RACER; }

// Calls the function for each car of the race that is really there.
template <class Function>
void ForEachRacingCar(const Function& function)
{
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->device.playerKind != PLAYER_GHOST)
            function(car);
}

// The cars by which computer drivers and traffic go: the local player's, or those of all players of a network race.
struct T_PLAYER_CARS
{
    const cCar* cars[32];
    uint32_t    count = 0;
};
T_PLAYER_CARS FindPlayerCars();

// --- The tracks: autopilot.cpp
inline T_TRACK_INFO& PointBeyond(const cAutoPilot* pilot, int32_t offset)
{
    return PointsOf(pilot->track)[OffsetPointIndex(pilot->track, pilot->mCurrentTi, offset)];
}

// Changes of place that aren't driven point by point. Each keeps the count of laps right, and the way back to the main track.
void RelocateAutoPilot(cAutoPilot* pilot, const cCar* car, T_TRACK* track, const T_TRACK_INFO* point);
void LeaveAlternateTrack(cAutoPilot* pilot, const cCar* car, const T_TRACK_INFO& join);

// Before the first crossing of the lap line no lap counts.
inline void CountOriginCrossing(cAutoPilot* pilot, const cCar* car, int32_t direction)
{
    if (car->race.mOnLap != 0)
        pilot->mNbRaceLap = static_cast<int8_t>(pilot->mNbRaceLap + direction);
}

// --- Looking ahead: look_ahead.cpp

constexpr float LEAST_LOOK_AHEAD = 5;       // metres

// A place on the track, between two neighbouring points.
struct T_BETWEEN_POINTS
{
    const T_TRACK_INFO* from;
    const T_TRACK_INFO* to;
    float               fraction;       // 0 to 1
};

// So far from that point and distance, in the autopilot's direction.
T_BETWEEN_POINTS FindLookAheadPoints(const cAutoPilot* pilot, uint32_t index, float distance, float lookAhead);
float            LookAheadDistance(const cAutoPilot* pilot, const cCar* car, float timeFactor);

// The share of the track's speed; both arguments go from 0 (the best driver, a hard race) to 1.
float SkillSpeedCoefficient(const T_TRACK_INFO* point, float skillFraction, float easiness);

// --- Traffic: traffic.cpp
void RepositionTraffic(cCar* car);
