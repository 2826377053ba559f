// A dynamics object that somebody drives: it knows its player, its input device and how to tell the game what happened.
#pragma once

#include "dynamics/scene.h"

class cVehicle;
struct t_device;
struct T_DEVICE_BINDING;
struct T_PLAYER;

constexpr uint16_t OBJECT_KIND_VEHICLE = 1;     // type of its node in a world

enum T_PLAYER_KIND : uint32_t
{
    PLAYER_LOCAL    = 1,
    PLAYER_GHOST    = 3,
    PLAYER_NETWORK  = 4,
    PLAYER_COMPUTER = 5,
};

// Lower values are the class of the attached input device.
enum T_DRIVING_MODE : uint32_t
{
    DRIVING_RECORD    = 5,      // the record as it stands; for a computer driver, what its autopilot says
    DRIVING_GHOST     = 6,
    DRIVING_NETWORK   = 7,
    DRIVING_AUTOPILOT = 8,      // also behind the finish
    DRIVING_OUT       = 9,      // out of the race: it brakes and stands
    DRIVING_OVERTIME  = 10,     // in checkpoint racing
    DRIVING_STOPPED   = 11,     // full brake
};

enum T_VEHICLE_EVENT : uint32_t
{
    VEHICLE_CONTROLS   = 1,     // data: the button word
    VEHICLE_LAP        = 2,     // data: T_LAP_PASSAGE
    VEHICLE_SEND_STATE = 3,     // to the other players of a network race
};

struct T_LAP_PASSAGE
{
    int32_t lap;                // just completed
    int32_t time;               // milliseconds, as the next
    int32_t bestTime;
};

// Runs on the control task, inside the physics step.
using T_VEHICLE_CALLBACK = void (*)(cVehicle* vehicle, T_VEHICLE_EVENT event, uint32_t tag, void* data);

// Ties a vehicle to an input device, and says who drives.
class cVehicleDevice
{
public:
    virtual ~cVehicleDevice();

    virtual uint32_t GetStateSize() { return 0; }
    virtual void     SaveState(cByteWriter& stream) {}
    virtual void     LoadState(cByteReader& stream) {}
    virtual void     Attach(const char* name);

    t_device* AttachVehicleDevice(const char* name);    // null changes nothing; gives the device that is attached
    void      SetVehicleDeviceMode(uint32_t newMode) { mode = initialMode = newMode; }
    void      RestoreVehicleDeviceMode() { mode = initialMode; }

    t_device*         device = nullptr;
    T_DEVICE_BINDING* binding = nullptr;
    T_PLAYER_KIND     playerKind = PLAYER_LOCAL;
    uint32_t          initialMode = 0;          // T_DRIVING_MODE, as the next
    uint32_t          mode = 0;
};

class cVehicle : public cObject
{
public:
    using cObject::cObject;

    virtual void     SetupWheels() {}
    virtual void     LoadScript(const char* folder, uint32_t mode) {}
    virtual bool     SaveScript(const char* folder, uint32_t mode) { return true; }
    virtual void     BindDeviceMapper(t_device* controller) {}
    virtual void     SetPlayer(T_PLAYER* newPlayer) { player = newPlayer; }
    virtual void     SetSkill(uint32_t skill) {}
    virtual uint32_t CheckRaceStatus() { return 0; }

    // From the previous world, when one is given and holds it.
    void InsertVehicleInWorld(T_DYNAMICS_SCENE* world, T_DYNAMICS_SCENE* previous);

    // None of these is owned, and any may be null.
    uint32_t           instanceNumber = 0;      // vehicles that existed before it
    T_VEHICLE_CALLBACK eventCallback = nullptr;
    t_scene*           displayScene = nullptr;
    t_scene*           dashboardScene = nullptr;
    T_PLAYER*          player = nullptr;

protected:
    void LinkVehicle(T_DYNAMICS_SCENE* world);      // without its model
};
