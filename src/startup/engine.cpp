#include "startup/engine.h"

#include <algorithm>

#include "exec/exec.h"
#include "game/export/starter.h"
#include "host/files/files.h"
#include "host/files/folder_lock.h"
#include "host/process/process.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "startup/command_line.h"
#include "startup/launcher/launcher_settings.h"
#include "startup/main_loop.h"
#include "startup/modules.h"
#include "startup/step_log.h"
#include "vuzivov/vuzivov.h"

T_EXEC_INIT StartOptions;

constexpr uint64_t LEAST_MEMORY   = 32 << 20;
constexpr uint32_t DISPLAY_SLEEP  = 10;         // milliseconds
constexpr uint32_t CONTROL_PERIOD = 16;         // milliseconds

static T_TIMEUNIT totalWatch;                   // of the whole start, then of the whole end

static void LogTotal(const char* what)
{
    myprintf(3, "-----Total %s Time : %lu ms", what, static_cast<unsigned long>(StopTimeUnitMs(&totalWatch) / 1000));
}

// --- The engine's base

static void SetCoreDefaults(T_EXEC_INIT* options)
{
    *options             = {};
    options->mainMemory  = LEAST_MEMORY;
    options->debugMemory = 256;
    options->soundMemory = 2 << 20;
    options->memoryFlags = MEM_THREAD_SAFE;
    if (GetCurrentPath(options->systemPath))
        AddBackSlashToPath(options->systemPath);
    memcpy(options->logPath, options->systemPath, sizeof(options->logPath));
}

// The log isn't there yet when the path is read.
static void TellOfMissingPath()
{
    char path[sizeof(StartOptions.systemPath)];
    if (!GetCurrentPath(path))
        myprintf(0, "Could not get current path ! (it's probably too long)");
}

// Where two installations share their settings, both would run the one that these name.
static void TellOfOtherInstallation()
{
    std::string own;
    if (FindSystemScript(&own) && CompareNoCase(own.c_str(), StartOptions.systemPath) != 0)
        myprintf(0, "This is the installation in %s, as the settings say. -PATH %s is the one here",
                 ToHostPath(StartOptions.systemPath).c_str(), ToHostPath(own.c_str()).c_str());
}

// A player who may not write in the game's folder could keep nothing. In a folder that all may write to, the keys still belong to the
// player who came first. The next player can't read them, and would put his own players in the place of the first one's.
static bool IsSomebodyElses(const std::string& root)
{
    const std::string    secret = root + "System\\Resources\\Auth\\ExecCrypto_RW.secret";
    std::vector<uint8_t> bytes;
    return !MayWriteInFolder((root + "System").c_str()) || (PlainFileExists(secret.c_str()) && !ReadWholeFile(secret.c_str(), &bytes));
}

static bool MayPlayIn(const std::string& root)
{
    if (!HasSystemScript(root) || !IsSomebodyElses(root))
        return true;
    const std::string text = "The game in " + ToHostPath(root.c_str()) +
                             " isn't yours to change. Copy it to a folder of your own, and start it there.";
    ShowMessageBox(_ExecBase.internalName, text.c_str(), MessageButtons::Ok, MessageIcon::Error);
    return false;
}

// With settings of their own, two players may start one copy of the game at the same moment.
static void FillAtFirstStart(const std::string& root)
{
    const cFolderLock inTurn(ToHostPath(root.c_str()));
    TakeStarterIn(root);
    MakeOwnKeys((root + "System\\Resources\\Auth\\").c_str());
}

bool InitCore(uint32_t wordCount, char** words)
{
    cStepLog steps(INIT_STEP);
    StartTimeUnitMs(&totalWatch);

    SetCoreDefaults(&StartOptions);
    CopyLauncherSettings(&StartOptions);
    ParseCommandLine(wordCount, words, &StartOptions);
    StartOptions.mainMemory = std::max(StartOptions.mainMemory, LEAST_MEMORY);
    if (!MayPlayIn(StartOptions.systemPath))
        return false;
    FillAtFirstStart(StartOptions.systemPath);
    if (!InitExec(&StartOptions))
        return false;
    TellOfMissingPath();
    TellOfOtherInstallation();
    steps.Done("Exec");

    SetMemFitMode(0);
    InitVuzivov();
    steps.Done("Vuzivov");
    return true;
}

void KillCore()
{
    cStepLog steps(KILL_STEP);
    steps.Done("Vuzivov");
    KillExec();
    steps.Done("Exec");
    LogTotal("Kill");
}

// --- A whole run

static void KeepLanguage()
{
    LauncherSettings.languages.active = _ExecBase.language;
    LauncherSettings.language.value   = GetLanguageCode(_ExecBase.language);
}

// Where the launcher has listed the users, the one who was here last goes on by its choice, also when he is new to it.
static void KeepUser()
{
    T_LAUNCHER_OPTION* user = &LauncherSettings.user;
    if (user->choices.size() > 1 && _SessionBase.loggedIn[0])
        AddChoiceUnique(user, _SessionBase.loggedIn);
    SelectChoice(user, _SessionBase.loggedIn);
}

static void RunLoop()
{
    if (_IntBase.multiTask)
        MultiTaskLoop();
    else
        MonoTaskLoop();
}

bool RunEngine(uint32_t wordCount, char** words)
{
    MainLoop.displaySleep       = DISPLAY_SLEEP;
    _ExecBase.controlTaskPeriod = CONTROL_PERIOD;
    MainLoop.starting           = 1;
    MainLoop.running            = 1;
    if (!InitCore(wordCount, words))
        return false;
    InitModules();
    LogTotal("Init");
    MainLoop.starting = 0;

    if (MainLoop.running)
        RunLoop();

    // A user who closes the main window, or stops the engine while it starts, leaves a session open. Its windows still need the modules
    // that go next.
    CloseSession(true);

    myprintf(3, "Kill all 2");
    KeepLanguage();
    KeepUser();
    myprintf(3, "Kill all 2");
    StartTimeUnitMs(&totalWatch);
    KillModules();
    myprintf(3, "Kill all");
    KillCore();
    return true;
}
