// The link to a drone that a car's controls fly: commands go out, telemetry and pictures come back.
//
//     DroneLinkInit, then each frame DronePilot and DroneLinkUpdate, at last DroneLinkShutdown, which lands it
//
// Commands may come from any task; while the link doesn't run they are dropped.
#pragma once

#include <cstddef>
#include <cstdint>

// Plain 32-bit fields without padding: a launch client passes the first DRONE_RELAYED_SIZE bytes on to its game.
struct T_DRONE_TELEMETRY
{
    uint32_t state;             // the drone's control state; from DRONE_STATE_FLYING on its motors run
    uint32_t battery;           // percent
    uint32_t reserved[3];
    float    pitch, roll, yaw;  // radians
    float    altitude;          // metres
    float    sensors[3];        // three further readings, as the drone gives them
    uint8_t  motors[4];         // power, 0 to 255
    uint32_t newFrame;          // 1 while a picture waits for CopyDroneFrame
    uint32_t reservedEnd;
};
constexpr size_t   DRONE_RELAYED_SIZE = 56;
constexpr uint32_t DRONE_STATE_FLYING = 3;

struct T_DRONE_ADDRESS
{
    const char* host           = "192.168.1.1";     // as the drone leaves the factory
    uint16_t    versionPort    = 5551;
    uint16_t    navigationPort = 5554;
    uint16_t    videoPort      = 5555;
    uint16_t    commandPort    = 5556;
    uint16_t    controlPort    = 5559;
};
extern T_DRONE_ADDRESS DroneAddress;        // read when the link starts

enum T_DRONE_PROBE : int32_t
{
    DRONE_PROBE_OK             = 0,
    DRONE_PROBE_UNKNOWN_HOST   = -1,
    DRONE_PROBE_REFUSED        = -2,
    DRONE_PROBE_NO_ANSWER      = -3,
    DRONE_PROBE_NO_PASSIVE     = -4,    // the answer names no port for the version file
    DRONE_PROBE_BAD_PASSIVE    = -5,    // or one that can't be read
    DRONE_PROBE_DATA_REFUSED   = -7,
};
T_DRONE_PROBE DroneVersionProbe();      // blocks for a few seconds at most

int32_t DroneLinkInit();                // 0 when the link runs, also when it already did; else -1
void    DroneLinkUpdate();              // sends the collected commands, at most every 20 ms
void    DroneLinkShutdown();            // takes half a second

// What a game asks of the launch client that flies a drone for it, each with 1 for on and 0 for off.
enum T_DRONE_COMMAND : uint32_t
{
    DRONE_COMMAND_TAKEOFF,
    DRONE_COMMAND_EMERGENCY,
};

void DroneSetTakeoff(bool on);
void DroneSetEmergency(bool on);
void DronePilot(int32_t flag, float roll, float pitch, float lift, float yaw);      // each -1 to 1; flag 0 hovers
void DroneSetVideoChannel(int32_t channel);

// By a script of the installation, "Tools\restart_drone", which belongs to the drone: none comes with the game.
bool HasDroneRestart();
void DroneRestart();

T_DRONE_TELEMETRY GetDroneTelemetry();  // the last, however old
bool              IsDroneHeard();       // within the last two seconds
void              SetDroneTelemetry(const void* bytes, size_t size);    // the record's first bytes, from a launch client

constexpr uint32_t DRONE_FRAME_WIDTH  = 640;
constexpr uint32_t DRONE_FRAME_HEIGHT = 480;
constexpr uint32_t DRONE_FRAME_PITCH  = 4096;   // bytes from line to line of the picture below

// A picture that nobody has copied yet, as blue, green, red, alpha. False without one, and while a callback takes the pictures.
bool CopyDroneFrame(uint8_t* pixels);

// Called on the link's own threads. Either may be null. A picture has three bytes a pixel: red, green, blue.
using T_DRONE_NAVIGATION_CALLBACK = void (*)(const T_DRONE_TELEMETRY* telemetry, void* user);
using T_DRONE_VIDEO_CALLBACK      = void (*)(const uint8_t* pixels, uint32_t width, uint32_t height, void* user);
void DroneSetCallbacks(T_DRONE_NAVIGATION_CALLBACK navigation, T_DRONE_VIDEO_CALLBACK video, void* user);
