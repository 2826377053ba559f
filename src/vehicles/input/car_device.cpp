// The mapper "Car", and where a car's controls come from in each driving mode.
#include "vehicles/input/car_device.h"

#include <algorithm>
#include <cmath>

#include "dynamics/device/device.h"
#include "dynamics/device/lamps.h"
#include "dynamics/world.h"
#include "exec/Platform/main_thread.h"
#include "exec/core/bytes.h"
#include "vehicles/car.h"
#include "vehicles/input/commands.h"
#include "vehicles/input/device_mapper.h"
#include "vehicles/script_line.h"
#include "vehicles/units.h"

constexpr int32_t FULL_TURN  = 127;
constexpr int32_t FULL_PEDAL = 255;

// A pedal that is nearly up or nearly down counts as all the way.
constexpr uint8_t PEDAL_RELEASED_BELOW = 20;
constexpr uint8_t PEDAL_FLOORED_ABOVE  = 240;

constexpr float    IDLE_BRAKE_GAIN = 20;    // pedal for each m/s of a car that is out
constexpr float    PARKING_SPEED   = 4;     // m/s below which its hand brake holds it: by the pedal alone it would roll down a hill
constexpr uint32_t STATE_SIZE      = 8 + DEVICE_RECORD_SIZE;

// --- Steering by keys

constexpr float KEY_STEERING_EXPONENT = 2.4f;       // a short tap steers gently
constexpr float FASTEST_KEY_RATE      = 0.1f;       // share of the way that the axis covers in a frame
constexpr float SLOWEST_KEY_RATE      = 0.01f;

// A first-order lag towards full lock or the centre. Towards full lock it slows down with the speed: at a sensitivity of 1
// from 200 km/h on.
static int8_t FilterKeys(float* axis, const cCar* car, bool left, bool right)
{
    if (!left && !right)
    {
        *axis -= *axis * FASTEST_KEY_RATE;
        const int8_t value = int8_t(*axis);
        return std::abs(value) == 1 ? 0 : value;
    }
    const float inertia = (car->device.device->axes[0].factor + 9) * std::abs(car->ForwardSpeed() * KMH_PER_M_S);
    const float rate    = inertia > 0 ? std::clamp(200 / inertia, SLOWEST_KEY_RATE, FASTEST_KEY_RATE) : FASTEST_KEY_RATE;
    *axis += (float(left ? -FULL_TURN : FULL_TURN) - *axis) * rate;
    return int8_t(*axis);
}

struct T_KEY_FILTERS
{
    static void SteerKeyFilter(void* user, bool left, bool right)
    {
        cCar* car = static_cast<cCar*>(user);
        car->device.record.mTurn = FilterKeys(&car->device.steerFilter, car, left, right);
    }

    static void RollKeyFilter(void* user, bool left, bool right)
    {
        cCar* car = static_cast<cCar*>(user);
        car->device.record.mRoll = FilterKeys(&car->device.rollFilter, car, left, right);
    }
};

// A wheel is linear at the sensitivity 1, and finer round its centre above that.
float SteeringExponentOf(const T_DEVICE_BINDING* binding)
{
    const T_BINDING_ENTRY* turn = binding ? FindDeviceMapperEntry(binding, IOCMD_TURN) : nullptr;
    if (!turn || !binding->device)
        return 1;
    const bool isAxis = GetDeviceValue(binding->device, turn->elements[ELEMENT_MAIN]) < 0;
    return isAxis ? 0.7f + 0.3f * binding->device->axes[0].factor : KEY_STEERING_EXPONENT;
}

// --- The mapper

constexpr bool SHARED = false, EXCLUSIVE = true;

constexpr struct
{
    const char*  name;
    uint16_t     id;
    size_t       target;        // in the device record
    bool         exclusive;
    float        pressRate, releaseRate;
    T_KEY_FILTER centred;       // the key filter of a centred axis
} CAR_AXES[] = {
    {"Turn",      IOCMD_TURN,       offsetof(T_DEVICE_RECORD, mTurn),      EXCLUSIVE, 0.1f, 0.1f, T_KEY_FILTERS::SteerKeyFilter},
    {"Roll",      IOCMD_ROLL,       offsetof(T_DEVICE_RECORD, mRoll),      EXCLUSIVE, 0.5f, 0.5f, T_KEY_FILTERS::RollKeyFilter},
    {"PitchUp",   IOCMD_PITCH_UP,   offsetof(T_DEVICE_RECORD, mPitchUp),   SHARED,    0.1f, 0.5f, nullptr},
    {"PitchDown", IOCMD_PITCH_DOWN, offsetof(T_DEVICE_RECORD, mPitchDown), SHARED,    0.1f, 0.5f, nullptr},
    {"Accel",     IOCMD_ACCELERATE, offsetof(T_DEVICE_RECORD, mAccel),     SHARED,    0.5f, 0.5f, nullptr},
    {"Clutch",    IOCMD_CLUTCH,     offsetof(T_DEVICE_RECORD, mClutch),    EXCLUSIVE, 0.1f, 0.5f, nullptr},
    {"Brake",     IOCMD_BRAKE,      offsetof(T_DEVICE_RECORD, mBrake),     SHARED,    0.5f, 0.5f, nullptr},
};

constexpr struct
{
    const char* name;
    uint16_t    id;
    uint32_t    mask;
    bool        exclusive;
} CAR_BUTTONS[] = {
    {"Gear Up",    IOCMD_UP_GEAR,    CAR_BUTTON_GEAR_UP,    EXCLUSIVE},
    {"Gear Down",  IOCMD_DOWN_GEAR,  CAR_BUTTON_GEAR_DOWN,  EXCLUSIVE},
    {"Start",      IOCMD_START,      CAR_BUTTON_START,      EXCLUSIVE},
    {"Camera",     IOCMD_CAMERA,     CAR_BUTTON_CAMERA,     EXCLUSIVE},
    {"Rear View",  IOCMD_REAR_VIEW,  CAR_BUTTON_REAR_VIEW,  EXCLUSIVE},
    {"Horn",       IOCMD_HORN,       CAR_BUTTON_HORN,       EXCLUSIVE},
    {"Hand brake", IOCMD_HANDBRAKE,  CAR_BUTTON_HAND_BRAKE, SHARED},
    {"Flaps",      IOCMD_FLAPS,      CAR_BUTTON_FLAPS,      SHARED},
    {"Boost",      IOCMD_BOOST,      CAR_BUTTON_BOOST,      SHARED},
    {"Look left",  IOCMD_LOOK_LEFT,  CAR_BUTTON_LOOK_LEFT,  EXCLUSIVE},
    {"Look right", IOCMD_LOOK_RIGHT, CAR_BUTTON_LOOK_RIGHT, EXCLUSIVE},
    {"Respawn",    IOCMD_RESPAWN,    CAR_BUTTON_RESPAWN,    EXCLUSIVE},
    {"Music",      IOCMD_MUSIC,      CAR_BUTTON_MUSIC,      EXCLUSIVE},
};

void InitCarDeviceMapper()
{
    T_DEVICE_MAPPER* mapper = FindDeviceMapper(CAR_MAPPER) ? nullptr : NewDeviceMapper(CAR_MAPPER);
    if (!mapper)
        return;
    for (const auto& axis : CAR_AXES)
        DefineAxisControl(mapper, axis.name, axis.exclusive, axis.centred, axis.id, axis.centred ? -FULL_TURN : 0,
                          axis.centred ? FULL_TURN : FULL_PEDAL, axis.pressRate, axis.releaseRate, axis.centred);
    for (const auto& button : CAR_BUTTONS)
        DefineButtonControl(mapper, button.name, button.exclusive, button.id, button.mask);
}

void FreeCarDeviceMapper()
{
    if (T_DEVICE_MAPPER* mapper = FindDeviceMapper(CAR_MAPPER))
        FreeDeviceMapper(mapper);
}

void cCar::BindDeviceMapper(t_device* controller)
{
    ::BindDeviceMapper(CAR_MAPPER, controller, 0, this);
}

void cCarDevice::BindControls()
{
    T_DEVICE_MAPPER* mapper = device ? FindDeviceMapper(CAR_MAPPER) : nullptr;
    binding = mapper ? GetDeviceBinding(mapper, device->name, 0, car) : nullptr;
    if (!binding)
        return;
    binding->user = car;
    for (const auto& axis : CAR_AXES)
        BindControl(mapper, binding, reinterpret_cast<uint8_t*>(&record) + axis.target, axis.id, nullptr, axis.centred);
    for (const auto& button : CAR_BUTTONS)
        BindControl(mapper, binding, &record.mButtons, button.id);
}

// --- Life

cCarDevice::~cCarDevice()
{
    ForgetMapperTargets(&record, sizeof(record));
    if (car)
        ForgetMapperTargets(car, sizeof(*car));
}

void cCarDevice::Attach(const char* name)
{
    cVehicleDevice::Attach(name);
    if (!car)
        return;
    InitByType(car);
    StartModelLink(car);
}

void cCarDevice::InitByType(cCar* owner)
{
    car    = owner;
    record = {};            // previousButtons stay: the game hears that they are let go
    steerCommand = steerFilter = rollFilter = 0;
    autopilotHold      = 0;
    autopilotHoldCount = 0;

    BindControls();
    if (!HasGameFlag(GAME_REPLAYING))
        steeringExponent = SteeringExponentOf(binding);
    for (const T_DEVICE_LAMP lamp : DEVICE_LAMPS)
        SetDeviceLamp(device, lamp, false);
}

// --- Script and state

constexpr char DEVICE_LINE[] = "DEVICE";

static void NameFields(cScriptLine& line, T_LINK_SETTINGS* link)
{
    constexpr T_FIELD_RANGE ANY_TRIM = {INT8_MIN, INT8_MAX};
    uint8_t                 type     = link->type;
    line.Field(&type, {LINK_NONE, LINK_UDP});
    link->type = T_LINK_TYPE(type);
    if (!line.HasMore())
        return;
    line.Field(&link->comPort, ANY_BYTE);
    line.Field(&link->steering.trim, ANY_TRIM);
    line.Field(&link->throttle.trim, ANY_TRIM);
    line.Field(&link->steering.gain, ANY_FACTOR);
    line.Field(&link->throttle.gain, ANY_FACTOR);
    line.Field(&link->throttleExponent, ANY_BYTE);
}

void cCarDevice::InitHandlers(cCar* owner, t_Script* script)
{
    InitByType(owner);
    ReadScriptLine(script, DEVICE_LINE, [this](cScriptLine& line) { NameFields(line, &link); });
}

void cCarDevice::WriteHandlers(t_Script* script)
{
    WriteScriptLine(script, DEVICE_LINE, [this](cScriptLine& line) { NameFields(line, &link); });
}

uint32_t cCarDevice::GetStateSize()
{
    return STATE_SIZE;
}

// The stored form has the hold twice.
void cCarDevice::SaveState(cByteWriter& stream)
{
    stream.Write(previousButtons);
    stream.Write(autopilotHold);
    stream.Write(autopilotHold);
    stream.Write(autopilotHoldCount);
    SaveDeviceRecord(&record, stream);
}

void cCarDevice::LoadState(cByteReader& stream)
{
    previousButtons = stream.Read<uint32_t>();
    stream.Skip(sizeof(autopilotHold));
    autopilotHold      = stream.Read<uint8_t>();
    autopilotHoldCount = stream.Read<int16_t>();
    LoadDeviceRecord(&record, stream);
}

// --- Every frame

// A replay has put the recorded controls into the record.
static bool IsInputHeld()
{
    return GameLink.inputHold && !HasGameFlag(GAME_REPLAYING);
}

static uint8_t WithDeadBand(uint8_t pedal)
{
    return pedal > PEDAL_FLOORED_ABOVE ? FULL_PEDAL : pedal < PEDAL_RELEASED_BELOW ? 0 : pedal;
}

void cCarDevice::ReadController()
{
    if (playerKind == PLAYER_LOCAL && binding && !HasGameFlag(GAME_REPLAYING))
    {
        // All cars on one device share its binding, which writes into the one that was bound last.
        const T_BINDING_ENTRY* turn = FindDeviceMapperEntry(binding, IOCMD_TURN);
        if (binding->user != car || !turn || turn->target != &record.mTurn)
            BindControls();
        RefreshDeviceBinding(binding);
        const bool isAway = !MainLoop.windowActive || IsDeviceAway(binding->device);        // a lever at rest is no press afterwards
        ignoredButtons    = isAway ? ~0u : ignoredButtons & record.mButtons;
        record.mButtons &= ~ignoredButtons;
        steeringExponent = SteeringExponentOf(binding);
    }
    record.mAccel = WithDeadBand(record.mAccel);
    record.mBrake = WithDeadBand(record.mBrake);
}

void cCarDevice::ReadControls()
{
    if (IsInputHeld())
        return;
    ReadController();
    ApplyInput();
    SendLinkOutput(car);
}

// Cameras, looks and music drive nothing: they stay with the player.
uint32_t cCarDevice::TakeGameButtons()
{
    if (playerKind != PLAYER_LOCAL || IsInputHeld())
        return 0;
    ReadController();
    record      = {.mButtons = record.mButtons & CAR_BUTTONS_FOR_GAME};
    steerFilter = rollFilter = 0;       // what he held meanwhile turns nothing once he drives
    return record.mButtons;
}

void cCarDevice::LetAutopilotDrive()
{
    const uint32_t gameButtons = TakeGameButtons();
    AutoPilotDrive(&car->autopilot, car);
    record.mButtons |= gameButtons;
    ApplyInput();
}

// Out of time the driver still steers, but has neither pedals nor boost.
void cCarDevice::CoastInOvertime()
{
    if (!IsInputHeld())
        ReadController();
    record.mButtons &= ~CAR_BUTTON_BOOST;
    record.mAccel = record.mBrake = 0;
    ApplyInput();
}

void cCarDevice::SetIdle(bool brakeBySpeed)
{
    const float speed = std::abs(car->ForwardSpeed());
    const float brake = brakeBySpeed ? speed * IDLE_BRAKE_GAIN : 0;
    const bool  parks = brakeBySpeed && speed < PARKING_SPEED;
    record      = {.mButtons = parks ? CAR_BUTTON_HAND_BRAKE : 0u, .mBrake = uint8_t(std::min(float(FULL_PEDAL), brake))};
    steerFilter = rollFilter = 0;
    car->drivetrain.gearbox.mMode &= ~(GEARBOX_DRIVER | GEARBOX_PEDALS_SWAPPED);
    car->drivetrain.gearbox.mGear = GEAR_NEUTRAL;
    ApplyInput();
    car->chassis.handbrake = parks;     // behind a menu too, where a network race goes on
    SetDeviceLamp(device, LAMP_LEADING, false);
}

void cCarDevice::Update(cCar* owner)
{
    if (!device || DynamicsWorld->substep != 0)
        return;
    car = owner;
    if (autopilotHoldCount < 1)
        autopilotHold = 0;
    else
        --autopilotHoldCount;
    if (HasGameFlag(GAME_PREPARING))
        return SetIdle(false);

    switch (mode)
    {
    case DEVICE_KEYBOARD:
    case DEVICE_CONTROLLER:
        if (car->autopilotDrives)
            return LetAutopilotDrive();
        return ReadControls();
    case DRIVING_AUTOPILOT:
        return LetAutopilotDrive();
    case DRIVING_RECORD:
        return playerKind == PLAYER_COMPUTER ? LetAutopilotDrive() : ApplyInput();
    case DRIVING_OUT:
        return SetIdle(true);
    case DRIVING_OVERTIME:
        return CoastInOvertime();
    case DRIVING_STOPPED:
        record.mButtons = 0;
        record.mAccel   = 0;
        record.mBrake   = FULL_PEDAL;
        return ApplyInput();
    }
}
