// A seat on three actuators (front left, front right, back) that also turns. It is sent their positions, and all that a
// dashboard beside it might show.
#include <algorithm>
#include <numbers>
#include <utility>

#include "dynamics/world.h"
#include "exec/core/bytes.h"
#include "network/clock.h"
#include "vehicles/seat/udp_seat_internal.h"

namespace {

constexpr size_t DATAGRAM_SIZE  = 216;
constexpr size_t AXES_OFFSET    = 184;
constexpr size_t COMMAND_OFFSET = 208;
constexpr size_t COMMAND_SIZE   = 4;

constexpr float PI               = std::numbers::pi_v<float>;
constexpr float STROKE           = 50000;               // actuator units to either side of the middle
constexpr float UNITS_PER_METRE  = 227272.734375f;      // that is 22 cm
constexpr float YAW_STROKE       = 50;                  // for half a turn
constexpr float SWAY_UNITS       = 1000;                // for each m/s^2 sideways or lengthways
constexpr float HEAVE_UNITS      = 250;                 // and upwards
constexpr float LARGEST_HEAVE    = 0.2f;                // metres, as the next two
constexpr float ENGINE_AMPLITUDE = 0.005f;
constexpr float WHEEL_AMPLITUDE  = 0.02f;
constexpr float SPEED_UNITS      = 10;                  // of an actuator, a frame, for each step of the setting
constexpr float ZERO_CELSIUS     = 273;

// Small tilts are doubled; from 15 degrees on the curve flattens, to reach the full stroke when the car lies on its side.
float ShapeTilt(float angle)
{
    constexpr float KNEE = 0.26f;
    const float     size = std::abs(angle);
    if (size <= KNEE || size >= PI - KNEE)
        return 2 * std::sin(angle);
    return std::copysign(std::pow(std::sin(1.117f * size - 0.18f), 0.3f), angle);
}

// The car's turn, while the high-pass filter lets it drift back to 0: the seat can't go all the way that the car goes.
// Fed with its own output in place of the sum, the filter would swing on for a quarter of a minute.
float WashOutTurn(T_FILTER* filter, float speed)
{
    for (uint32_t substep = 0; substep < SUBSTEPS; ++substep)       // the rate that it is designed for
        RunFilter(filter, filter->lastInput + speed * SUBSTEP_TIME);
    return std::clamp(filter->lastOutput, -PI, PI);
}

void WriteDashboard(cByteWriter* writer, const cCar* car)
{
    const T_ENGINE& motor = car->motor;
    writer->Write(int32_t(car->drivetrain.gearbox.mGear - GEAR_NEUTRAL));
    writer->Write(motor.mRpm);
    writer->Write(motor.maxRpm);
    for (const cWheel& wheel : car->chassis.wheels)
        writer->Write(wheel.Spin());
    for (const cWheel& wheel : car->chassis.wheels)
    {
        const float temperature = wheel.tire.mT - ZERO_CELSIUS;
        WriteVector(writer, {temperature, temperature, temperature});       // inside, middle, outside
    }
    writer->Write(DynamicsWorld->air.temperature - ZERO_CELSIUS);
    writer->Write(motor.temperature - ZERO_CELSIUS);
    writer->Write(motor.fuel.refill > 0 ? float(motor.fuel.value) * 100 / float(motor.fuel.refill) : 0.0f);
}

void WriteRace(cByteWriter* writer, const cRaceState& race)
{
    const uint32_t laps = race.mLapTimes.count;
    writer->Write(race.mCurrentLap);
    writer->Write(laps > 0 ? race.mLapBest : 0);
    writer->Write(laps > 0 ? GetLapTime(&race, laps - 1) : 0);
    writer->Write(race.mCarsAhead + 1);
    writer->Write(uint32_t(0));
}

class cGenericUDPMotionSeat : public cUdpSeat
{
public:
    void ApplySettings(cCar* car, T_MOTION_SETTINGS* playerSettings) override;
    bool HasSettings() const override { return true; }
    void Start() override;
    void Stop() override;

private:
    void        SendFrame(const T_SEAT_FRAME& frame) override;
    void        FindSeat(uint32_t time);
    void        SendCommand();
    const char* Command() const { return started ? "strt" : "stop"; }
    float       Heave(const T_SEAT_FRAME& frame);
    void        MoveActuators(const T_SEAT_FRAME& frame, const T_MOTION_ANGLES& angles, float lateral, float longitudinal);
    void        Approach(float* position, float target, float stroke) const;

    fvector  m_actuators = {};          // the places of the three actuators
    float    m_yaw       = 0;           // how far the seat has turned
    uint32_t m_lastSent  = 0;
};

void cGenericUDPMotionSeat::ApplySettings(cCar* car, T_MOTION_SETTINGS* playerSettings)
{
    if (!opened)
        return;

    // This seat follows whatever the filters can pass.
    playerSettings->rollLimit = playerSettings->pitchLimit = playerSettings->heaveLimit = playerSettings->yawLimit = SUBSTEP_RATE / 2;
    settings = *playerSettings;

    cMotionFilters& motion = car->feedback.motion;
    DesignFilterLimited(&motion.filters[MOTION_LATERAL], settings.rollLimit);
    DesignFilterLimited(&motion.filters[MOTION_LONGITUDINAL], settings.pitchLimit);
    DesignFilterLimited(&motion.filters[MOTION_VERTICAL], settings.heaveLimit);
    DesignFilterLimited(&motion.filters[MOTION_YAW], settings.yawLimit);
    motion.ResetMotionFilters();
}

void cGenericUDPMotionSeat::Start()
{
    cMotionSeat::Start();
    SendCommand();
}

void cGenericUDPMotionSeat::Stop()
{
    cMotionSeat::Stop();
    SendCommand();
}

// A seat that has heard nothing for a second levels itself within the next: in a pause, while a track loads or this machine sleeps.
void cGenericUDPMotionSeat::FindSeat(uint32_t time)
{
    const float seconds = float(time - std::exchange(m_lastSent, time)) / 1000;
    const float left    = std::clamp(2 - seconds, 0.0f, 1.0f);
    m_actuators         = m_actuators * left;
    m_yaw *= left;
}

// A command holds zeros and the places of the axes: without these a seat would jerk to the middle when its game is restarted or quit.
void cGenericUDPMotionSeat::SendCommand()
{
    if (!opened)
        return;
    const uint32_t time = NetworkClock();
    FindSeat(time);
    uint8_t datagram[DATAGRAM_SIZE] = {};
    cByteWriter(datagram, sizeof(datagram)).Write(time);
    cByteWriter axes(datagram + AXES_OFFSET, COMMAND_OFFSET - AXES_OFFSET);
    WriteVector(&axes, m_actuators);
    axes.Write(m_yaw);
    memcpy(datagram + COMMAND_OFFSET, Command(), COMMAND_SIZE);
    Send(datagram);
}

float cGenericUDPMotionSeat::Heave(const T_SEAT_FRAME& frame)
{
    T_FILTER*   filter = &frame.car->feedback.motion.filters[MOTION_HEAVE];
    const float moved  = float(RunFilter(filter, filter->lastOutput + frame.car->body->mDQ.z * STEP_TIME));
    const float height = std::clamp(moved, -LARGEST_HEAVE, LARGEST_HEAVE);
    const float body   = GainFactor(MOTION_GAIN_HEAVE) * (HEAVE_UNITS * frame.acceleration.z + UNITS_PER_METRE * height);
    return (body + EngineShake(frame) * ENGINE_AMPLITUDE * UNITS_PER_METRE) * GetMotionGain();
}

void cGenericUDPMotionSeat::Approach(float* position, float target, float stroke) const
{
    const float step = SPEED_UNITS * std::max<float>(settings.maximumAxisSpeed, 0) * stroke / STROKE;
    *position += std::clamp(std::clamp(target, -stroke, stroke) - *position, -step, step);
}

void cGenericUDPMotionSeat::MoveActuators(const T_SEAT_FRAME& frame, const T_MOTION_ANGLES& angles, float lateral, float longitudinal)
{
    cCar*       car  = frame.car;
    const float gain = GetMotionGain();
    float       corners[SEAT_CORNERS] = {};
    for (uint32_t slot = 0; slot < car->chassis.wheelCount; ++slot)
        AddWheelToCorner(corners, car, slot, WheelHeave(frame, slot) * gain * WHEEL_AMPLITUDE * UNITS_PER_METRE);

    // The seat leans so that gravity stands in for the accelerations, and with the car; the second is never amplified.
    const float heave   = Heave(frame);
    const float leftUp  = lateral + ShapeTilt(angles.roll) * STROKE * std::min(gain, 1.0f);
    const float frontUp = ShapeTilt(angles.pitch) * STROKE * std::min(gain, 1.0f) - longitudinal;
    Approach(&m_actuators.x, heave + frontUp + leftUp + corners[0], STROKE);
    Approach(&m_actuators.y, heave + frontUp - leftUp + corners[1], STROKE);
    Approach(&m_actuators.z, heave - frontUp + (corners[2] + corners[3]) / 2, STROKE);

    const float yaw = WashOutTurn(&car->feedback.motion.filters[MOTION_YAW], car->body->mLocalRotVel.z);
    Approach(&m_yaw, -yaw * gain * YAW_STROKE / PI, YAW_STROKE);
}

void cGenericUDPMotionSeat::SendFrame(const T_SEAT_FRAME& frame)
{
    if (!frame.worldRuns)
        return;
    FindSeat(frame.time);

    const T_RIGID_BODY*   body         = frame.car->body;
    const T_MOTION_ANGLES angles       = QuatToMotionAngles(body->mQuat);
    const float           lateral      = frame.acceleration.x * GainFactor(MOTION_GAIN_LATERAL) * GetMotionGain() * SWAY_UNITS;
    const float           longitudinal = frame.acceleration.y * GainFactor(MOTION_GAIN_LONGITUDINAL) * GetMotionGain() * SWAY_UNITS;
    MoveActuators(frame, angles, lateral, longitudinal);

    uint8_t     datagram[DATAGRAM_SIZE];
    cByteWriter writer(datagram, sizeof(datagram));
    writer.Write(frame.time);
    WriteVector(&writer, body->mLocalRotVel);
    WriteVector(&writer, body->mLocalDRotVel);
    WriteVector(&writer, {angles.yaw, angles.pitch, angles.roll});
    WriteVector(&writer, {lateral, longitudinal, frame.acceleration.z});
    WriteVector(&writer, WithoutSlowDrift(frame.car, body->localVelocity));
    WriteVector(&writer, body->mQ);
    WriteDashboard(&writer, frame.car);
    WriteRace(&writer, frame.car->race);
    WriteVector(&writer, m_actuators);
    WriteVector(&writer, {m_yaw, 0, 0});     // there is room for six axes
    writer.Write(Command(), COMMAND_SIZE);
    writer.Write(m_value);
    Send(datagram);
}

}

cMotionSeat* NewGenericUDPSeat()
{
    return new cGenericUDPMotionSeat;
}
