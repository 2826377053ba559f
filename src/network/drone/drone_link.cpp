// Starting and stopping the link, and the configuration that the drone is given meanwhile.
#include "network/drone/drone_link.h"

#include <cstdio>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "exec/file/file.h"
#include "host/net/tcp_connection.h"
#include "host/process/programs.h"
#include "network/drone/drone_internal.h"
#include "network/drone/drone_protocol.h"

T_DRONE_ADDRESS DroneAddress;

namespace
{
constexpr uint32_t CONNECT_PATIENCE = 1000;     // milliseconds
constexpr uint32_t ASK_PERIOD       = 200;      // milliseconds without a state, before the drone is asked again

struct T_SETTING
{
    const char* key;
    const char* value;
};

constexpr T_SETTING CONFIGURATION[] = {
    {"general:navdata_demo", "FALSE"},      // all of the navigation data
};

struct T_LINK
{
    std::mutex               lock;          // of start and stop
    std::atomic<bool>        running = false;
    std::vector<std::thread> threads;

    ~T_LINK() { Stop(); }

    void Stop()
    {
        if (!running.exchange(false))
            return;
        LandDrone();
        for (std::thread& thread : threads)
            thread.join();
        threads.clear();
        CloseDroneCommands();
        printf("Custom ardrone tool ended\n");
    }
};

// Made at its first use, and so gone before what its threads work with.
T_LINK& Link()
{
    static T_LINK link;
    return link;
}

// False when the drone hangs up or the link stops.
bool AwaitAcknowledgement(cTcpConnection* control, const std::atomic<bool>& running)
{
    uint32_t state  = 0;
    size_t   filled = 0;
    for (uint32_t waited = 0; running;)
    {
        const int32_t length = control->Receive(reinterpret_cast<uint8_t*>(&state) + filled, sizeof(state) - filled, DRONE_THREAD_WAIT);
        if (length == TCP_TIMED_OUT)
        {
            if (waited % ASK_PERIOD == 0)
                QueueDroneControl(DRONE_CONTROL_ASK);
            waited += DRONE_THREAD_WAIT;
            continue;
        }
        if (length <= 0)
            return false;
        filled = (filled + size_t(length)) % sizeof(state);
        if (filled == 0 && state == DRONE_ACKNOWLEDGED)
            return true;
    }
    return false;
}

// The first setting is on its way already; each further one follows when the drone has taken the last.
void Configure(uint32_t address, const std::atomic<bool>& running)
{
    cTcpConnection control;
    if (!control.Connect(address, DroneAddress.controlPort, CONNECT_PATIENCE))
        return;
    for (auto left = std::span<const T_SETTING>(CONFIGURATION).subspan(1); AwaitAcknowledgement(&control, running) && !left.empty();
         left      = left.subspan(1))
        QueueDroneConfiguration(left.front().key, left.front().value);
}
}

void SetUpDrone()
{
    QueueDroneConfiguration(CONFIGURATION[0].key, CONFIGURATION[0].value);
    QueueDroneFlightSettings();
}

int32_t DroneLinkInit()
{
    T_LINK&                link = Link();
    const std::scoped_lock guard(link.lock);
    if (link.running)
        return 0;
    if (DroneVersionProbe() != DRONE_PROBE_OK)
    {
        printf("Error : Could not detect the drone version\n");
        return -1;
    }

    const uint32_t address = AnsweringAddress(ResolveHostAddress(DroneAddress.host));
    if (!OpenDroneCommands(address))
    {
        printf("Failed to open AT\n");
        return -1;
    }
    SetUpDrone();

    link.running = true;
    for (const auto body : {ReceiveDroneVideo, ReceiveDroneNavigation, Configure})
        link.threads.emplace_back(body, address, std::cref(link.running));
    return 0;
}

void DroneLinkShutdown()
{
    T_LINK&                link = Link();
    const std::scoped_lock guard(link.lock);
    link.Stop();
}

static std::string ToolsFolder()
{
    return MakePathFromRoot("Tools")->text;
}

static std::string RestartScript()
{
    return ToolsFolder() + "restart_drone";
}

bool HasDroneRestart()
{
    return PlainFileExists(RestartScript().c_str());
}

void DroneRestart()
{
    StartProgram(RestartScript().c_str(), {}, ToolsFolder().c_str());
}
