/*
 * Starts, stops and restarts what the run mode serves: for a console by running a script, for a
 * network mode by opening the server on the mode's own port with a role made by MakeRole. The
 * outcome is kept in app.serviceRunning, which decides what the next call does. All three calls
 * hold app.serviceLock, so they don't overlap between threads.
 */
#include "server/service.h"

#include "host/process/programs.h"
#include "server/application.h"
#include "server/launch_client/launch_client.h"
#include "server/master_browser/lobby.h"

namespace
{
constexpr char START_SCRIPT[] = "Tools\\Start_GameServer.sh";
constexpr char STOP_SCRIPT[]  = "Tools\\Stop_GameServer.sh";

uint32_t PortOffset(const MarvaneApp& app)
{
    switch (app.mode)
    {
    case ModeMB:     return 1;
    // Panels that begin at different cabinets get different ports: with a base of 9000,
    // firstCabinet 3 gives 9005.
    case ModeLMM:    return 2 + app.options.firstCabinet;
    case ModeLMULTI: return 100;
    case ModeLMDIR:  return 200;
    default:         return 0;
    }
}

cServerRole* MakeRole(MarvaneApp& app)
{
    if (app.mode == ModeMB)
        app.role = std::make_unique<cLobby>(app.network, ReadDatabaseSettings(app.recordsDatabase));
    else if (app.mode == ModeLC)
        app.role = std::make_unique<cLaunchClient>(app.network);
    // A venue's modes make no role here. The launch manager is theirs, and app keeps owning it.
    return app.role ? app.role.get() : app.launchManager.get();
}
}

uint16_t GetServicePort(const MarvaneApp& app)
{
    return uint16_t(app.basePort + PortOffset(app));
}

T_SERVICE_RESULT StartService(MarvaneApp& app)
{
    const std::scoped_lock guard(app.serviceLock);
    if (app.serviceRunning)
        return SERVICE_ALREADY_RUNNING;
    if (IsConsoleMode(app.mode))
    {
        app.serviceRunning = RunProgram(START_SCRIPT);
        return app.serviceRunning ? SERVICE_STARTED : SERVICE_FAILED;
    }
    app.serviceRunning = IsNetworkMode(app.mode) && app.network.Init(GetServicePort(app), MakeRole(app));
    app.serviceStatus  = app.serviceRunning ? SERVICE_RUNS : 0;
    return app.serviceRunning ? SERVICE_STARTED : SERVICE_NOT_STARTED;
}

T_SERVICE_RESULT StopService(MarvaneApp& app)
{
    const std::scoped_lock guard(app.serviceLock);
    if (!IsConsoleMode(app.mode))
    {
        // The network has to let go of the role first: on a restart MakeRole replaces and deletes
        // it.
        app.network.Stop();
        app.serviceRunning = false;
        app.serviceStatus  = 0;
        return SERVICE_NOT_RUNNING;
    }

    // Somebody else may have started it.
    const bool runsHere = app.serviceStatus == SERVICE_RUNS && app.console.IsLocal();
    // A service that the console sees on another host is left alone, as the script runs on this
    // machine.
    if (!app.serviceRunning && !runsHere)
        return SERVICE_NOT_RUNNING;
    if (!RunProgram(STOP_SCRIPT))
        return SERVICE_FAILED;
    app.serviceRunning = false;
    return SERVICE_STOPPED;
}

T_SERVICE_RESULT RestartService(MarvaneApp& app)
{
    // StartService and StopService take the lock again on this thread, so it has to be a recursive
    // one.
    const std::scoped_lock guard(app.serviceLock);
    if (!app.serviceRunning)
        return StartService(app);

    const bool isConsole = IsConsoleMode(app.mode);
    if (isConsole)
        app.console.AllDisconnect();
    // Clears serviceRunning; while that is set, StartService would only answer
    // SERVICE_ALREADY_RUNNING.
    StopService(app);
    app.serviceRunning = StartService(app) == SERVICE_STARTED;
    return !app.serviceRunning ? SERVICE_FAILED : isConsole ? SERVICE_STARTED : SERVICE_RESTARTED;
}
