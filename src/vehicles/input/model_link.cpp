#include "vehicles/input/model_link.h"

#include "dynamics/device/serial.h"
#include "exec/Platform/time.h"
#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "host/net/address.h"
#include "network/drone/drone_link.h"
#include "network/message/messages.h"
#include "network/network.h"
#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vuzivov/exact_math.h"

T_MODEL_TELEMETRY ModelTelemetry;

// --- The radio link. In every frame the servos' positions go out, and the model answers with its telemetry.

constexpr uint32_t RADIO_BAUD      = 115200;
constexpr float    SERVO_CENTRE    = 3000;
constexpr uint32_t TELEMETRY_SIZE  = 18;            // behind "DT"
constexpr float    CENTI_G         = 0.0981f;       // m/s^2
constexpr float    YAW_UNIT        = 0.00001f;      // radians
constexpr int32_t  BATTERY_EMPTY   = 110;           // as the model measures it
constexpr int32_t  BATTERY_FULL    = 160;

static T_SERIAL_PORT radioPort;

void OpenRadioPort(uint8_t comPort)
{
    SerialOpen(&radioPort, comPort, RADIO_BAUD);
}

void CloseRadioPort()
{
    SerialClose(&radioPort);
}

void SendSerialDeviceCommand(const cCar* car)
{
    if (car->device.link.type != LINK_SERIAL || HasGameFlag(GAME_REPLAYING))
        return;
    const uint8_t gyroGain   = uint8_t(WholePart(float(car->chassis.mESP) * car->chassis.esp.yawRateGain * 100, 0, UINT8_MAX));
    const uint8_t command[6] = {'C', gyroGain, car->device.link.rfPower};
    SerialWrite(&radioPort, command, sizeof(command));
}

static void WatchTelemetry(cCar* car)
{
    AddUserValueCallback(&car->motor.mRpm, "Rpm", 0, 18000);
    AddUserValueCallback(&ModelTelemetry.current, "Current", -128, 128);
    const struct { int32_t* value; const char* name; } bytes[] = {
        {&ModelTelemetry.rxRssi, "Rx RSSI"},      {&ModelTelemetry.battery, "VBatt"},       {&ModelTelemetry.battery2, "VBatt2"},
        {&ModelTelemetry.txRssi[0], "Tx RSSI"},   {&ModelTelemetry.txRssi[1], "Tx RSSI 1"}, {&ModelTelemetry.txRssi[2], "Tx RSSI 2"},
        {&ModelTelemetry.txRssi[3], "Tx RSSI 3"},
    };
    for (const auto& [value, name] : bytes)
        AddUserValueCallback(value, name, 0, UINT8_MAX);
}

static void StartRadioLink(cCar* car)
{
    OpenRadioPort(car->device.link.comPort);
    SendSerialDeviceCommand(car);
    ModelTelemetry.errorCount = 0;
    WatchTelemetry(car);
}

static uint16_t ServoPulse(const T_SERVO_CHANNEL& channel, float control, float direction = 1)
{
    return uint16_t(WholePart(SERVO_CENTRE + direction * (control + channel.trim) * channel.gain, 0, UINT16_MAX));
}

// An electric model answers at once: the curve makes the first half of the pedal gentle.
static float ShapeThrottle(const T_DEVICE_RECORD& record, uint8_t exponent)
{
    const float pedal = float(record.mAccel - record.mBrake);
    return std::copysign(ExactPow(std::abs(pedal) / UINT8_MAX, 0.7f + 0.03f * exponent) * UINT8_MAX, pedal);
}

static void SendServoFrame(const cCar* car)
{
    const T_DEVICE_RECORD& record = car->device.record;
    const T_LINK_SETTINGS& link   = car->device.link;
    const uint16_t pulses[] = {
        ServoPulse(link.steering, record.mTurn, -1),
        ServoPulse(link.throttle, ShapeThrottle(record, link.throttleExponent)),
        ServoPulse(link.roll, record.mRoll),
        ServoPulse(link.pitch, float(record.mPitchUp - record.mPitchDown)),
    };
    SerialSendServoFrame(&radioPort, pulses, std::size(pulses), car->sound.hornOn);
}

static void DecodeTelemetry(cCar* car, cByteReader reply)
{
    T_MODEL_TELEMETRY& model = ModelTelemetry;
    model.acceleration.x = float(-reply.Read<int16_t>()) * CENTI_G;
    model.acceleration.y = float(-reply.Read<int16_t>()) * CENTI_G;
    model.acceleration.z = float(reply.Read<int16_t>()) * CENTI_G;
    model.yaw            = float(reply.Read<int16_t>()) * YAW_UNIT;
    reply.Skip(2);
    model.current = reply.Read<int8_t>();
    reply.Skip(1);
    car->motor.mRpm   = int16_t(reply.Read<uint16_t>() + car->motor.idleRpm);
    car->motor.mState = ENGINE_RUNNING;
    model.battery     = std::clamp((reply.Read<uint8_t>() - BATTERY_EMPTY) * 100 / (BATTERY_FULL - BATTERY_EMPTY), 0, 100);
    model.rxRssi      = reply.Read<uint8_t>();
    model.txRssi[0]   = reply.Read<uint8_t>();
}

// The answer to the last frame has had a whole frame to arrive. Waiting for that to this one would hold up the physics.
static void TakeTelemetry(cCar* car)
{
    uint8_t     bytes[SERIAL_BUFFER];
    cByteReader arrived(bytes, SerialReadArrived(&radioPort, bytes, sizeof(bytes)));
    do
    {
        if (arrived.Read<uint8_t>() != 'D')
        {
            ++ModelTelemetry.errorCount;
            return;
        }
        const uint8_t* reply = arrived.Read<uint8_t>() == 'T' ? arrived.Take(TELEMETRY_SIZE) : nullptr;
        if (!reply)
            return;
        DecodeTelemetry(car, {reply, TELEMETRY_SIZE});
    } while (arrived.Left() > 0);
}

// --- The drone, flown directly or by another program on this machine

constexpr uint16_t REMOTE_DEVICE_PORT   = 5656;
constexpr int32_t  DRONE_RPM_PER_POWER  = 40;

// Each from -1 to 1 at most.
struct T_DRONE_CONTROLS
{
    float steer, forward, roll, lift;
};

static T_DRONE_CONTROLS DroneControlsOf(const T_DEVICE_RECORD& record)
{
    return {
        .steer   = float(record.mTurn) / 130,
        .forward = float(record.mAccel - record.mBrake) / -512,
        .roll    = float(record.mRoll) / 512,
        .lift    = float(record.mPitchUp - record.mPitchDown) / 255,
    };
}

void ApplyDroneButtons(uint32_t held, uint32_t previous)
{
    if (HasGameFlag(GAME_REPLAYING))
        return;
    const uint32_t pressed = held & ~previous;
    if (pressed & CAR_BUTTON_REAR_VIEW)
        DroneSetTakeoff(false);
    if ((held ^ previous) & CAR_BUTTON_REAR_VIEW)
        DroneSetEmergency(held & CAR_BUTTON_REAR_VIEW);
    if (!HasGameFlag(GAME_PAUSED) && (pressed & (CAR_BUTTON_GEAR_UP | CAR_BUTTON_GEAR_DOWN)))
        DroneSetTakeoff(!(pressed & CAR_BUTTON_GEAR_DOWN));
}

static void FlyDrone(cCar* car)
{
    const T_DRONE_CONTROLS controls = DroneControlsOf(car->device.record);
    DronePilot(1, controls.roll, controls.forward, controls.lift, controls.steer);

    const T_DRONE_TELEMETRY drone  = GetDroneTelemetry();
    const bool              flying = drone.state >= DRONE_STATE_FLYING;
    car->motor.mRpm   = flying ? DRONE_RPM_PER_POWER * std::ranges::max(drone.motors) : 0;
    car->motor.mState = flying ? ENGINE_RUNNING : ENGINE_OFF;
}

static void SendRemoteControls(const T_DEVICE_RECORD& record)
{
    const T_DRONE_CONTROLS controls = DroneControlsOf(record);
    CNetObjectMTU           message(NET_REQUEST_REMOTE_DEVICE);
    for (float value : {controls.steer, controls.forward, controls.roll, controls.lift})
        message.WriteFloat(value);
    UDPSession.SendTo(ADDRESS_LOOPBACK, REMOTE_DEVICE_PORT, message);
}

// --- By type

void StartModelLink(cCar* car)
{
    switch (HasGameFlag(GAME_REPLAYING) ? LINK_NONE : car->device.link.type)
    {
    case LINK_NONE:
        return;
    case LINK_SERIAL:
        return StartRadioLink(car);
    case LINK_DRONE:
        myprintf(1, "%s", DroneLinkInit() == 0 ? "AR-Drone Initialised" : "Could not Initialise AR-Drone");
        return;
    case LINK_UDP:
        UDPSession.SendTo(ADDRESS_LOOPBACK, REMOTE_DEVICE_PORT, CNetObjectMTU(NET_REQUEST_REMOTE_CONTROL));
        return;
    }
}

void SendLinkOutput(cCar* car)
{
    switch (HasGameFlag(GAME_REPLAYING) ? LINK_NONE : car->device.link.type)
    {
    case LINK_NONE:
        return;
    case LINK_SERIAL:
        TakeTelemetry(car);
        return SendServoFrame(car);
    case LINK_DRONE:
        return FlyDrone(car);
    case LINK_UDP:
        return SendRemoteControls(car->device.record);
    }
}
