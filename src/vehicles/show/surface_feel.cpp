#include "vehicles/show/surface_feel.h"

#include <algorithm>
#include <cmath>

#include "vehicles/car.h"

T_WHEEL_VIBRATION GetWheelVibration(const cCar* car, uint32_t slot)
{
    constexpr float loadPerCompression = 500000.0f;     // N/m
    constexpr float fullSpeed = 10.0f;                  // m/s from which the whole amplitude is felt
    constexpr float lowest = 5.0f, highest = 200.0f;    // Hz

    const cChassis& chassis = car->chassis;
    if (slot >= chassis.wheelCount || !chassis.contacts[slot].triangle)
        return {};
    const T_SURFACE_PAIR& ground = chassis.SurfaceUnder(slot);
    const bool            isRandom = ground.vib_rnd > 0.0f;
    if (!isRandom && ground.vib_ampl <= 0.0f)
        return {.surface = chassis.surfaceType[slot]};

    // The ground's bumps are a fixed way apart, so they come faster with the speed.
    const float load = std::max(-chassis.contacts[slot].gap * loadPerCompression, 0.0f);
    const float speed = std::fabs(car->ForwardSpeed());
    const float bumpsPerMetre = (load > 0.0f ? ground.vib_freq : 1.0f) * 0.01f;
    return {.kind = isRandom ? VIBRATION_RANDOM : VIBRATION_REGULAR,
            .surface = chassis.surfaceType[slot],
            .amplitude = std::min(load * (isRandom ? ground.vib_rnd : ground.vib_ampl), 1.0f) * std::min(speed / fullSpeed, 1.0f),
            .frequency = std::clamp(speed * bumpsPerMetre, lowest, highest)};
}
