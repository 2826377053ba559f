// What a drone sends back. Commands to it are lines of text (drone_commands.cpp); these three are little-endian fields.
#pragma once

#include <cstdint>

#include "network/drone/drone_link.h"

// Sent to the navigation port and the video port, it makes the drone stream to the sender.
constexpr uint32_t DRONE_WAKE_UP = 1;

// --- Navigation port: one datagram a reading
constexpr uint32_t DRONE_NAVIGATION_MARK = 0x3156414E;      // "NAV1"
constexpr uint32_t DRONE_WATCHDOG        = 0x1;             // of the status: it misses commands, and wants to be told that all is well

struct T_DRONE_READING
{
    uint32_t mark;
    uint32_t status;
    uint32_t state;
    uint32_t battery;           // percent
    float    pitch, roll, yaw;  // thousandths of a degree
    int32_t  altitude;          // millimetres
    int16_t  sensors[3];
    uint8_t  motors[4];
};

// The one list of the fields in their order on the wire, for whoever reads or writes them.
void WalkDroneReading(auto& reading, auto field)
{
    field(reading.mark);
    field(reading.status);
    field(reading.state);
    field(reading.battery);
    field(reading.pitch);
    field(reading.roll);
    field(reading.yaw);
    field(reading.altitude);
    for (auto& sensor : reading.sensors)
        field(sensor);
    for (auto& motor : reading.motors)
        field(motor);
}

// --- Control port: a stream of 32-bit states, one for each control command in mode DRONE_CONTROL_ASK
constexpr int32_t  DRONE_CONTROL_ASK  = 4;
constexpr uint32_t DRONE_ACKNOWLEDGED = 16385;              // it has taken the last configuration command

// --- Video port: one datagram a line, of the mark, the line's number (16 bits) and its pixels as red, green, blue.
// A picture is complete with its last line; a line that was lost stays as it was.
constexpr uint32_t DRONE_VIDEO_MARK = 0x31444956;           // "VID1"
constexpr uint32_t DRONE_LINE_SIZE  = 3 * DRONE_FRAME_WIDTH;
