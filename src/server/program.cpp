/*
 * Carries one run of the program from its options to its exit code. MarvaneMain opens the windows
 * if they are wanted and lets RunMode choose: the launch client and the launch manager go through
 * RunAlone, which holds the machine's instance lock, the others straight to RunEngine. There the
 * engine base is set up around Serve, which starts the network service and then stays in RunShown
 * or RunHidden until the run is over. On the way back the threads end first, then a venue's
 * windows and manager, then the engine base, and the lock last.
 */
#include "server/program.h"

#include <cstdio>

#include "dynamics/device/device.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "host/process/background.h"
#include "host/process/library.h"
#include "host/process/process.h"
#include "host/threads/threads.h"
#include "server/core/logs.h"
#include "server/main_dialog.h"
#include "server/service.h"
#include "server/texts.h"

namespace
{
constexpr uint64_t MAIN_MEMORY           = 32 << 20;    // bytes
constexpr uint32_t HIDDEN_REFRESH_PERIOD = 1000;        // milliseconds
constexpr uint32_t SIGNAL_POLL_PERIOD    = 200;         // milliseconds

int32_t Fail(int32_t code, const char* text)
{
    ShowMessageBox(GetServerText(TEXT_ERROR), text, MessageButtons::Ok, MessageIcon::Error);
    return code;
}

bool InitEngineBase()
{
    T_EXEC_INIT options = {.mainMemory = MAIN_MEMORY, .debugMemory = 256, .memoryFlags = MEM_THREAD_SAFE, .logMode = 2};
    snprintf(options.systemPath, sizeof(options.systemPath), "%s", MakePath(GetCurrentFolder().c_str())->text);
    // Copies the path that the line before has written, so the two have to stay in this order.
    snprintf(options.logPath, sizeof(options.logPath), "%s", options.systemPath);
    return InitExec(&options);
}

int32_t RunHidden(MarvaneApp& app)
{
    if (app.mode != ModeLC)
        app.timer.StartTimer(HIDDEN_REFRESH_PERIOD, [&app] { RefreshServerPage(app); });
    // There is no window to close here, so only a termination signal ends the loop, about 200 ms
    // after it came at the latest.
    while (!IsTerminationRequested())
        HostSleep(SIGNAL_POLL_PERIOD);
    return 0;
}

int32_t RunShown(MarvaneApp& app)
{
    // Serve has started the service by now, with the offset that PortOffset gives to ModeLMULTI.
    if (app.mode == ModeLMULTI)
        app.mode = ModeLMM;     // they differ only in their port
    if (!app.windows->OpenModeWindow())
        return 0;
    InitMainDialog(app);
    return app.windows->Run();
}

int32_t Serve(MarvaneApp& app)
{
    if (IsNetworkMode(app.mode) && StartService(app) != SERVICE_STARTED)
    {
        fprintf(stderr, "The server did not start on port %u: see logs/MBLog.txt\n", GetServicePort(app));
        // Hidden, the run ends here; with windows it goes on without the service.
        if (!app.windows)
            return EXIT_IN_USE;
    }
    const int32_t code = app.windows ? RunShown(app) : RunHidden(app);
    if (app.launchManager && IsTerminationRequested())
        app.launchManager->PrepareToClose(false);
    return code;
}

// Nothing else may end while these threads still work.
void StopThreads(MarvaneApp& app)
{
    // A venue's run comes here twice, from ServeVenue and again from RunEngine, so each of these
    // calls has to bear being repeated.
    app.console.GiveUp();
    app.questions.clear();
    app.timer.Finish();
    app.network.Stop();
}

int32_t ServeVenue(MarvaneApp& app)
{
    InitDeviceSystem(nullptr);      // the director chooses among them; a machine without any does as well
    // Before Serve, since MakeRole hands the manager to the network as its role.
    app.launchManager  = OpenLaunchManager(app);
    const int32_t code = Serve(app);
    // The network has the manager as its role, so it must be stopped before the manager leaves and
    // is deleted.
    StopThreads(app);
    app.launchManager->Leave();
    app.windows.reset();            // they show what the manager holds
    app.launchManager.reset();
    KillDeviceSystem();
    return code;
}

int32_t RunEngine(MarvaneApp& app)
{
    if (!InitEngineBase())
        return EXIT_CANNOT_START;
    MakeLogFolder();
    // With -CV the run ends here: 1 says that the engine base came up, EXIT_CANNOT_START that
    // something was lacking.
    const int32_t code = app.options.exitAtOnce ? 1 : IsLaunchManagerMode(app.mode) ? ServeVenue(app) : Serve(app);
    StopThreads(app);
    KillExec();
    return code;
}

// A machine has one launch client, and one launch manager in whichever of its forms.
int32_t RunAlone(MarvaneApp& app)
{
    // Before the lock is tried, as the box about another instance is shown in the operator's
    // language.
    ReadServerLanguage();
    // The four launch manager modes share one name, so each shuts out the others, while a launch
    // client can run beside them.
    const InstanceLock lock = TakeInstanceLock(app.mode == ModeLC ? "LaunchClient" : "LaunchManager");
    if (lock == InstanceLock::Failed)
        return Fail(EXIT_CANNOT_START, "The settings folder can't be written or locked. HVN_SETTINGS names another one.");
    if (lock == InstanceLock::AlreadyRunning)
        return Fail(EXIT_IN_USE, GetServerText(TEXT_CLOSE_OTHER_WINDOWS));
    const int32_t code = RunEngine(app);
    ReleaseInstanceLock();
    return code;
}

int32_t RunMode(MarvaneApp& app)
{
    if (app.mode == ModeNone)
        return Fail(0, GetServerText(TEXT_UNKNOWN_SERVER_TYPE));
    if (app.options.showWindow && !app.windows)
        return Fail(EXIT_CANNOT_START, "No window can be shown: that needs a display and Qt. -MB and -HIDE need neither.");
    return app.mode == ModeLC || IsLaunchManagerMode(app.mode) ? RunAlone(app) : RunEngine(app);
}
}

// The library stays until the process ends: Qt can't be unloaded.
cServerWindows* LoadServerWindows(MarvaneApp* app)
{
    T_HOST_LIBRARY* library = OpenHostLibrary(MakeFilename(GetProgramFolder().c_str(), "marvane_windows.so")->text);
    const auto      open    = library ? reinterpret_cast<T_OPEN_WINDOWS>(FindInLibrary(library, "Dll_OpenServerWindows")) : nullptr;
    return open ? open(app) : nullptr;
}

int32_t MarvaneMain(MarvaneApp& app, const std::vector<std::string>& words, T_OPEN_WINDOWS openWindows)
{
    SetServerLanguage(LANGUAGE_ID_ENGLISH);
    ParseMarvaneOptions(app, words);
    if (app.options.exitCode >= 0)
        return app.options.exitCode;

    CatchTerminationSignals();
    // ModeNone gets windows too, for the box in which RunMode reports it.
    if (app.options.showWindow || app.mode == ModeNone)
        app.windows.reset(openWindows(&app));
    const int32_t code = RunMode(app);
    app.windows.reset();
    return code;
}
