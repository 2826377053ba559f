/*
 * Drives a real model from one car's controls: over a serial radio, straight to a drone, or by
 * messages to a launch client. StartModelLink claims the link for a car, SendLinkOutput passes on
 * that car's record, and EndModelLink sends neutral controls once more and closes. UpdateModelLink
 * steps in with neutral controls when no record has come for a while. On the way back, telemetry
 * from the radio or the directly flown drone overwrites the car's engine speed and state. One lock
 * guards the link's state; the public functions take it, and the static helpers expect it to be
 * held.
 */
#include "vehicles/input/model_link.h"

#include <mutex>
#include <utility>

#include "dynamics/device/serial.h"
#include "exec/Platform/time.h"
#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "host/net/address.h"
#include "network/clock.h"
#include "network/drone/drone_link.h"
#include "network/message/messages.h"
#include "network/network.h"
#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vuzivov/exact_math.h"

T_MODEL_TELEMETRY ModelTelemetry;

// --- The radio link. In every frame the servos' positions go out, and the model answers with its telemetry.

constexpr uint32_t TELEMETRY_SIZE  = 18;            // behind "DT"
// A hundredth of 9.81: a raw 100 is 1 g.
constexpr float    CENTI_G         = 0.0981f;       // m/s^2
constexpr float    YAW_UNIT        = 0.00001f;      // radians
constexpr int32_t  BATTERY_EMPTY   = 110;           // as the model measures it
constexpr int32_t  BATTERY_FULL    = 160;

static T_SERIAL_PORT radioPort;

static void SendRadioSettings(const cCar* car)
{
    // A factor of 0.8 goes out as 80, and anything above 2.55 as 255. With mESP at 0 the model's
    // gyro gain is 0 too. The last three bytes of the command stay zero.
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
    SerialOpen(&radioPort, car->device.link.comPort, RADIO_BAUD);       // a failure is silent: what is sent is dropped
    SendRadioSettings(car);
    ModelTelemetry.errorCount = 0;
    WatchTelemetry(car);
}

// The trim is in the control's units and is scaled and reversed with it: control 100, trim 5 and
// gain 2 give the centre plus 210, or minus 210 with direction -1.
static uint16_t ServoPulse(const T_SERVO_CHANNEL& channel, float control, float direction = 1)
{
    return uint16_t(WholePart(SERVO_CENTRE + direction * (control + channel.trim) * channel.gain, 0, UINT16_MAX));
}

// An electric model answers at once: the curve makes the first half of the pedal gentle.
static float ShapeThrottle(const T_DEVICE_RECORD& record, uint8_t exponent)
{
    const float pedal = float(record.mAccel - record.mBrake);
    // The power is taken of the size alone, since a negative base with a fractional exponent gives
    // no number; the sign returns afterwards. A setting of 10 is a straight line; 20 means a power
    // of 1.3, so half a pedal sends about 41 %.
    return std::copysign(ExactPow(std::abs(pedal) / UINT8_MAX, 0.7f + 0.03f * exponent) * UINT8_MAX, pedal);
}

static void SendServoFrame(const T_LINK_SETTINGS& link, const T_DEVICE_RECORD& record)
{
    // A pulse's place in the array is its channel, so the order must stay.
    const uint16_t pulses[] = {
        ServoPulse(link.steering, record.mTurn, -1),
        ServoPulse(link.throttle, ShapeThrottle(record, link.throttleExponent)),
        ServoPulse(link.roll, record.mRoll),
        ServoPulse(link.pitch, float(record.mPitchUp - record.mPitchDown)),
    };
    SerialSendServoFrame(&radioPort, pulses, std::size(pulses), (record.mButtons & CAR_BUTTON_HORN) != 0);
}

static void DecodeTelemetry(cCar* car, cByteReader reply)
{
    T_MODEL_TELEMETRY& model = ModelTelemetry;
    // The reads follow the packet's layout byte by byte, and the skips keep the later fields in
    // place.
    model.acceleration.x = float(-reply.Read<int16_t>()) * CENTI_G;
    model.acceleration.y = float(-reply.Read<int16_t>()) * CENTI_G;
    model.acceleration.z = float(reply.Read<int16_t>()) * CENTI_G;
    model.yaw            = float(reply.Read<int16_t>()) * YAW_UNIT;
    reply.Skip(2);
    model.current = reply.Read<int8_t>();
    reply.Skip(1);
    // The idle speed is added, so a model that stands still shows an idling engine.
    car->motor.mRpm   = int16_t(reply.Read<uint16_t>() + car->motor.idleRpm);
    car->motor.mState = ENGINE_RUNNING;
    // A raw 135 is 25 * 100 / 50 = 50 percent.
    model.battery     = std::clamp((reply.Read<uint8_t>() - BATTERY_EMPTY) * 100 / (BATTERY_FULL - BATTERY_EMPTY), 0, 100);
    model.rxRssi      = reply.Read<uint8_t>();
    model.txRssi[0]   = reply.Read<uint8_t>();
}

// The answer to the last frame has had a whole frame to arrive. Waiting for that to this one would hold up the physics.
static void TakeTelemetry(cCar* car)
{
    uint8_t     bytes[SERIAL_BUFFER];
    cByteReader arrived(bytes, SerialReadArrived(&radioPort, bytes, sizeof(bytes)));
    // Several replies may have piled up; the newest is decoded last and wins. Each takes 20 bytes,
    // so 45 bytes give two replies and a rest of 5 that is dropped. A wrong first byte discards
    // everything left of this read and counts as an error; a wrong second byte or a short packet
    // ends the loop uncounted.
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

// --- The drone, flown directly or by the launch client

constexpr uint16_t LAUNCH_CLIENT_PORT  = 5656;
constexpr int32_t  ASK_PERIOD          = 5000;      // milliseconds: it may start later than the game, and so may the drone
constexpr int32_t  DRONE_RPM_PER_POWER = 40;

static uint32_t askedForDrone;

static void TellLaunchClient(const CNetObject& message)
{
    UDPSession.SendTo(ADDRESS_LOOPBACK, LAUNCH_CLIENT_PORT, message);
}

static void AskForDrone()
{
    // Noted at every request, so that PilotDrone waits a full ASK_PERIOD before it repeats one.
    askedForDrone = NetworkClock();
    TellLaunchClient(CNetObjectMTU(NET_REQUEST_REMOTE_CONTROL));
}

static void CommandDrone(T_LINK_TYPE type, T_DRONE_COMMAND command, bool on)
{
    if (type == LINK_DRONE)
        return command == DRONE_COMMAND_TAKEOFF ? DroneSetTakeoff(on) : DroneSetEmergency(on);
    CNetObjectMTU message(NET_REQUEST_REMOTE_CMD);
    message.WriteU32(command);
    message.WriteU32(on);
    TellLaunchClient(message);
}

static void ShowNextDroneCamera()
{
    constexpr int32_t cameras = 4;      // ahead, down, and each with the other in a corner
    static int32_t    shown;
    DroneSetVideoChannel(shown = (shown + 1) % cameras);
}

// The gears take off and land; "Rear View" stops the motors at once. A driver who changes the camera sees through the drone's next one,
// too.
static void PressDroneButtons(T_LINK_TYPE type, uint32_t held, uint32_t previous)
{
    // Only buttons that went down since the last send: held 0x2100 after 0x100 gives 0x2000.
    const uint32_t pressed = held & ~previous;
    // The emergency follows the button both ways, on when pressed and off when released, unlike
    // the commands below, which react to the press alone.
    if ((held ^ previous) & CAR_BUTTON_REAR_VIEW)
        CommandDrone(type, DRONE_COMMAND_EMERGENCY, held & CAR_BUTTON_REAR_VIEW);
    // The emergency press withdraws the takeoff order as well, so that none is left standing when
    // the button is released. Gear down wins if both gears are pressed in one frame.
    if (pressed & (CAR_BUTTON_REAR_VIEW | CAR_BUTTON_GEAR_DOWN))
        CommandDrone(type, DRONE_COMMAND_TAKEOFF, false);
    else if (pressed & CAR_BUTTON_GEAR_UP)
        CommandDrone(type, DRONE_COMMAND_TAKEOFF, true);
    if (pressed & CAR_BUTTON_CAMERA)
        ShowNextDroneCamera();
}

// Each from -1 to 1 at most.
static void PilotDrone(T_LINK_TYPE type, const T_DEVICE_RECORD& record)
{
    // Full steering gives 127 / 130 = 0.98, the full accelerator 255 / -512 = -0.5, full roll 0.25
    // and full lift 1. Forward is negative.
    const float steer   = float(record.mTurn) / 130;
    const float forward = float(record.mAccel - record.mBrake) / -512;
    const float roll    = float(record.mRoll) / 512;
    const float lift    = float(record.mPitchUp - record.mPitchDown) / 255;
    if (type == LINK_DRONE)
        return DronePilot(1, roll, forward, lift, steer);

    if (!IsDroneHeard() && TimeSince(NetworkClock(), askedForDrone) >= ASK_PERIOD)
        AskForDrone();
    CNetObjectMTU message(NET_REQUEST_REMOTE_DEVICE);
    // The message has its own order, steering first, while DronePilot takes it last.
    for (const float value : {steer, forward, roll, lift})
        message.WriteFloat(value);
    TellLaunchClient(message);
}

static void ShowDronesMotors(cCar* car)
{
    const T_DRONE_TELEMETRY drone  = GetDroneTelemetry();
    const bool              flying = drone.state >= DRONE_STATE_FLYING;
    // The strongest motor sets the speed: a power of 200 shows as 8000.
    car->motor.mRpm   = flying ? DRONE_RPM_PER_POWER * std::ranges::max(drone.motors) : 0;
    car->motor.mState = flying ? ENGINE_RUNNING : ENGINE_OFF;
}

// --- Who has the link, and when

constexpr int32_t DRIVERS_SILENCE = 50;     // milliseconds after which nobody drives

// A null car means that the link is free. LetGo leaves the type as it was, so type counts only
// together with car. The mutex isn't recursive: a function that holds it must not call another
// that locks it.
static struct
{
    std::mutex  lock;                       // levels load on another task
    cCar*       car = nullptr;
    T_LINK_TYPE type = LINK_NONE;
    uint32_t    buttons = 0;                // last sent
    uint32_t    sendTime = 0;
} modelLink;

static void Send(const T_DEVICE_RECORD& controls)
{
    cCar*          car      = modelLink.car;
    const uint32_t previous = std::exchange(modelLink.buttons, controls.mButtons);
    // Neutral controls renew the time too, so UpdateModelLink repeats them once per
    // DRIVERS_SILENCE and not on every call.
    modelLink.sendTime      = NetworkClock();
    if (modelLink.type == LINK_SERIAL)
    {
        TakeTelemetry(car);
        return SendServoFrame(car->device.link, controls);
    }
    PressDroneButtons(modelLink.type, controls.mButtons, previous);
    PilotDrone(modelLink.type, controls);
    if (modelLink.type == LINK_DRONE)
        ShowDronesMotors(car);
}

static void LetGo()
{
    // The neutral controls must go out before the connection closes. They also set the remembered
    // buttons to 0, so the next link starts with none held. Send still uses the car, which is why
    // it is cleared last.
    Send({});
    if (modelLink.type == LINK_SERIAL)
        SerialClose(&radioPort);
    else if (modelLink.type == LINK_DRONE)
        DroneLinkShutdown();
    else
        TellLaunchClient(CNetObjectMTU(NET_ANSWER_REMOTE_SHUTDOWN));
    modelLink.car = nullptr;
}

void StartModelLink(cCar* car)
{
    const std::scoped_lock guard(modelLink.lock);
    const T_LINK_TYPE      type = car->device.link.type;
    if (modelLink.car == car && modelLink.type != type)
        LetGo();
    // Worked out after LetGo, which may just have freed the link. Another car's link is left
    // alone; the owner may pass again and restart its own.
    const bool isFree = !modelLink.car || modelLink.car == car;
    if (type == LINK_NONE || !isFree || car->device.playerKind != PLAYER_LOCAL || GameLink.mode == GAME_MODE_REPLAY)
        return;
    modelLink.car  = car;
    modelLink.type = type;
    car->device.IgnoreHeldButtons();        // a gear lever may rest where a drone takes off
    // A failed DroneLinkInit is only logged, and the car keeps the link.
    if (type == LINK_SERIAL)
        StartRadioLink(car);
    else if (type == LINK_DRONE)
        myprintf(1, "%s", DroneLinkInit() == 0 ? "AR-Drone Initialised" : "Could not Initialise AR-Drone");
    else
        AskForDrone();
}

void SendLinkOutput(cCar* car)
{
    const std::scoped_lock guard(modelLink.lock);
    // Recorded controls don't move the model during a replay. The silence then makes
    // UpdateModelLink send neutral ones.
    if (modelLink.car == car && !HasGameFlag(GAME_REPLAYING))
        Send(car->device.record);
}

void UpdateModelLink()
{
    const std::scoped_lock guard(modelLink.lock);
    if (modelLink.car && TimeSince(NetworkClock(), modelLink.sendTime) >= DRIVERS_SILENCE)
        Send({});
    DroneLinkUpdate();
}

// The link keeps a bare pointer to its car, so this has to come before the car is destroyed.
void EndModelLink(const cCar* car)
{
    const std::scoped_lock guard(modelLink.lock);
    if (modelLink.car == car)
        LetGo();
}

void SendSerialDeviceCommand(const cCar* car)
{
    const std::scoped_lock guard(modelLink.lock);
    if (modelLink.car == car && modelLink.type == LINK_SERIAL && !HasGameFlag(GAME_REPLAYING))
        SendRadioSettings(car);
}

bool FliesDrone(const cCar* car)
{
    const std::scoped_lock guard(modelLink.lock);
    // True for the launch client's link as well. Without the null check, a null car would match a
    // free link.
    return car && modelLink.car == car && modelLink.type != LINK_SERIAL;
}
