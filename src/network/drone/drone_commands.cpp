// Commands for the drone: numbered lines of text, collected and sent in one datagram.
#include <bit>
#include <cstdio>
#include <mutex>
#include <string>

#include "host/net/udp_socket.h"
#include "host/threads/threads.h"
#include "network/clock.h"
#include "network/drone/drone_internal.h"
#include "network/drone/drone_link.h"

namespace
{
constexpr int32_t  FLUSH_PERIOD   = 20;         // milliseconds
constexpr int32_t  LOST_PILOT     = 5000;       // milliseconds without a flush: this machine has slept
constexpr uint32_t LANDING_TIME   = 400;        // milliseconds
constexpr size_t   USUAL_SIZE     = 1024;       // bytes that a drone is sure to take at once
constexpr size_t   LARGEST_SIZE   = 8192;       // when nobody flushes, further commands are dropped
constexpr uint32_t REFERENCE_BASE = 0x11540000;
constexpr uint32_t TAKE_OFF       = 0x200;
constexpr uint32_t EMERGENCY      = 0x100;

struct
{
    std::mutex  lock;
    cUdpSocket  socket;
    uint32_t    address = 0;
    uint16_t    port    = 0;
    std::string lines;
    int32_t     sequence      = 0;
    uint32_t    reference     = REFERENCE_BASE;
    uint32_t    lastFlush     = 0;
    bool        wantsWatchdog = false;
} commands;

// Under the lock. The sequence number is every command's first value.
template <class... T>
void Append(const char* format, T... values)
{
    if (!commands.socket.IsOpen() || commands.lines.size() > LARGEST_SIZE)
        return;
    char line[256];
    snprintf(line, sizeof(line), format, ++commands.sequence, values...);
    commands.lines += line;
}

template <class... T>
void Queue(const char* format, T... values)
{
    const std::scoped_lock guard(commands.lock);
    Append(format, values...);
}

// Under the lock
void Flush()
{
    commands.lastFlush = NetworkClock();
    Append("AT*REF=%d,%d\r", int32_t(commands.reference));
    if (commands.wantsWatchdog)
        Append("AT*COMWDG=%d\r");
    commands.wantsWatchdog = false;

    if (commands.lines.size() > USUAL_SIZE)
        printf("ATcodec_Send_Messages : buf=%s, len=%zu\n", commands.lines.c_str(), commands.lines.size());
    commands.socket.UdpSendTo(commands.address, commands.port, commands.lines.data(), commands.lines.size());
    commands.lines.clear();
}

void SetReferenceBit(uint32_t bit, bool on)
{
    const std::scoped_lock guard(commands.lock);
    if (commands.socket.IsOpen())
        commands.reference = on ? commands.reference | bit : commands.reference & ~bit;
}

// The drone reads a fraction as the whole number that has the same bits.
int32_t Bits(float value)
{
    return std::bit_cast<int32_t>(value);
}
}

bool OpenDroneCommands(uint32_t address)
{
    const std::scoped_lock guard(commands.lock);
    commands.address       = address;
    commands.port          = DroneAddress.commandPort;
    commands.sequence      = 0;
    commands.reference     = REFERENCE_BASE;
    commands.lastFlush     = NetworkClock() - FLUSH_PERIOD;
    commands.wantsWatchdog = false;
    commands.lines.clear();
    return commands.socket.CreateUDPSocket();
}

void CloseDroneCommands()
{
    const std::scoped_lock guard(commands.lock);
    commands.socket.Close();
}

// Repeated, since a datagram may get lost and nobody sends another.
void LandDrone()
{
    for (uint32_t time = 0; time < LANDING_TIME; time += FLUSH_PERIOD)
    {
        DronePilot(0, 0, 0, 0, 0);
        {
            const std::scoped_lock guard(commands.lock);
            commands.reference = REFERENCE_BASE;
            Flush();
        }
        HostSleepMicro(FLUSH_PERIOD * 1000);
    }
}

void DroneLinkUpdate()
{
    const std::scoped_lock guard(commands.lock);
    const int32_t          silence = TimeSince(NetworkClock(), commands.lastFlush);
    if (!commands.socket.IsOpen() || silence < FLUSH_PERIOD)
        return;
    if (silence >= LOST_PILOT)      // the drone has landed by itself, and somebody may stand beside it
        commands.reference &= ~TAKE_OFF;
    Flush();
}

void DroneSetTakeoff(bool on)
{
    SetReferenceBit(TAKE_OFF, on);
}

void DroneSetEmergency(bool on)
{
    SetReferenceBit(EMERGENCY, on);
}

void DronePilot(int32_t flag, float roll, float pitch, float lift, float yaw)
{
    Queue("AT*PCMD=%d,%d,%d,%d,%d,%d\r", flag, Bits(roll), Bits(pitch), Bits(lift), Bits(yaw));
}

void DroneSetVideoChannel(int32_t channel)
{
    Queue("AT*ZAP=%d,%d\r", channel);
}

void QueueDroneConfiguration(const char* key, const char* value)
{
    Queue("AT*CONFIG=%d,\"%s\",\"%s\"\r", key, value);
}

void QueueDroneControl(int32_t mode)
{
    Queue("AT*CTRL=%d,%d,%d\r", mode, 0);
}

// The values that the drone's maker prescribes for piloting from outside.
void QueueDroneFlightSettings()
{
    Queue("AT*PMODE=%d,%d\r", 2);
    Queue("AT*MISC=%d,%d,%d,%d,%d\r", 2, 20, 2000, 3000);
}

void RequestDroneWatchdog()
{
    const std::scoped_lock guard(commands.lock);
    commands.wantsWatchdog = true;
}
