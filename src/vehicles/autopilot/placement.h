// Putting a car on its track: on the ground, facing the way it should go, and rolling.
#pragma once

#include <cstdint>

class cCar;

enum T_PLACEMENT_MODE : uint32_t
{
    PLACE_ON_CENTRE,
    PLACE_ON_IDEAL_LINE,
    PLACE_AT_OFFSET,
};

enum T_RESPAWN_REASON : uint32_t
{
    RESPAWN_NONE,
    RESPAWN_KEY,
    RESPAWN_ROUGH_GROUND,
    RESPAWN_FORBIDDEN_PLACE,    // deadly ground, or the wrong one of a pair of gates: it goes further back
    RESPAWN_WRONG_WAY,
    RESPAWN_TOO_SLOW,
};

// At a point of the track that its autopilot follows; without one nothing happens. The speed is m/s, and no more than the point
// and the car allow. The offset counts only in its own mode, in metres to the right. Takes the "Dynamics" lock.
void PlaceCarOnTrack(cCar* car, uint32_t index, float speed, T_PLACEMENT_MODE mode, float offset);

// Some way before where it is, at a place that allows it. For five seconds other cars pass through it.
void RespawnCar(cCar* car, uint32_t reason);

// Well after the start: a driver who stands now doesn't wait for the lights, nor for those before him on the grid.
bool IsFieldAway();
