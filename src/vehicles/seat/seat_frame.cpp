/*
 * Holds the arithmetic that seat drivers share: orientation to angles, the waves of ground and
 * engine, and the spreading of wheels over four corners. RoughGround depends only on its arguments
 * and the noise table, while the kerb and engine waves keep their phase with the caller and move
 * on at each call.
 */
#include "vehicles/seat/seat_frame.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dynamics/device/device.h"
#include "dynamics/timing.h"
#include "exec/core/bytes.h"
#include "vehicles/car.h"

constexpr float  PI                    = std::numbers::pi_v<float>;
constexpr float  GIMBAL_LOCK           = 0.4999f;       // half the sine of the roll
constexpr double NOISE_SAMPLES_A_CYCLE = 300;

T_MOTION_ANGLES QuatToMotionAngles(const FQUATERNION& orientation)
{
    const auto [w, x, y, z] = orientation;
    const float halfSine    = z * x - w * y;
    if (std::abs(halfSine) > GIMBAL_LOCK)
    {
        // Near 90 degrees of roll, yaw and pitch turn about the same axis, so yaw takes the whole
        // turn and pitch is 0. The branch also keeps asin away from an argument rounded past 1.
        const float side = std::copysign(1.0f, halfSine);
        return {side * 2 * std::atan2(x, w), 0, side * PI / 2};
    }
    // With w = 1 and the rest 0, atan2(0, -1) is PI; adding PI gives 2 PI, which the next line
    // brings back to 0.
    const float pitch = std::atan2(2 * (z * y + x * w), 1 - 2 * (z * z + w * w)) + PI;
    return {std::atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z)), pitch > PI ? pitch - 2 * PI : pitch, std::asin(2 * halfSine)};
}

// In the air the compression is hundreds of metres below 0, which would throw the actuators to their stops.
float SuspensionDeflection(const cSuspension& suspension)
{
    return std::clamp(suspension.compression, 0.0f, suspension.Travel());
}

float RoughGround(const T_WHEEL_VIBRATION& vibration, double seconds)
{
    if (vibration.kind != VIBRATION_RANDOM)
        return 0;
    // At 10 Hz, 2 seconds lead to sample 2 * 10 * 300 = 6000, wrapped to the table's length.
    return float(_DeviceBase.noise[uint64_t(seconds * vibration.frequency * NOISE_SAMPLES_A_CYCLE) % NOISE_VALUES]) / FULL_FORCE;
}

// A platform can't follow a kerb at speed: the frequency is pressed into the range that it can.
float KerbWave(const T_WHEEL_VIBRATION& vibration, double* turns)
{
    if (vibration.kind != VIBRATION_REGULAR)
        return 0;
    // 100 Hz becomes 5 * 2 = 10 Hz and 1000 Hz becomes 15; 1 Hz, whose logarithm is 0, is raised
    // to 1.
    return StepWave(turns, std::clamp(5 * std::log10(double(vibration.frequency)), 1.0, 15.0));
}

float StepWave(double* turns, double frequency)
{
    *turns = std::fmod(*turns + frequency * STEP_TIME, 1);
    // Only the fraction of a turn is kept: 0.9 and a step of 0.2 go on at 0.1, so the phase stays
    // small and a new frequency causes no jump.
    return float(std::sin(*turns * 2 * std::numbers::pi));
}

void AddWheelToCorner(float (&corners)[SEAT_CORNERS], const cCar* car, uint32_t slot, float value)
{
    const fvector& mount   = car->chassis.suspensions[slot].mount;
    const bool     isFront = mount.y < 0;
    const uint32_t onAxle  = isFront ? car->chassis.frontWheelCount : car->chassis.RearWheelCount();
    // Points at the left corner of the axle's pair, so index 1 is the right one: a back wheel with
    // x below 0 lands in corner 3.
    float*         axle    = &corners[isFront ? 0 : 2];
    if (onAxle == 1)
    {
        axle[0] += value;
        axle[1] += value;
    }
    else if (onAxle == 2)
        axle[mount.x > 0 ? 0 : 1] += value;
}

void WriteVector(cByteWriter* writer, const fvector& vector)
{
    for (const float value : {vector.x, vector.y, vector.z})
        writer->Write(value);
}
