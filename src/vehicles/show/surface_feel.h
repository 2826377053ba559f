// What the ground under a wheel does to the driver's hands and seat.
#pragma once

#include <cstdint>

class cCar;
struct T_SURFACE_PAIR;

enum T_VIBRATION_KIND : uint32_t
{
    VIBRATION_NONE,
    VIBRATION_REGULAR,
    VIBRATION_RANDOM,
};

struct T_WHEEL_VIBRATION
{
    T_VIBRATION_KIND kind = VIBRATION_NONE;
    uint32_t         surface = 0;           // T_SURFACE_TYPE; undefined in the air
    float            amplitude = 0.0f;      // 0 to 1
    float            frequency = 1.0f;      // Hz
};

T_WHEEL_VIBRATION GetWheelVibration(const cCar* car, uint32_t slot);
