/*
 * Runs what comes before the engine. The settings dialogs are a program of their own: the current
 * settings are stored for it, it runs while the window's events are watched for a request to end,
 * and then the settings are read back. The version check brings the core up for its question and
 * takes it down again.
 */
#include "startup/launcher_dialogs.h"

#include "host/files/files.h"
#include "host/process/library.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "host/window/window.h"
#include "startup/engine.h"
#include "startup/launcher/launcher_settings.h"
#include "startup/launcher/version_check.h"

// A termination signal arrives as an event of the window, which is still hidden.
static bool IsAskedToEnd()
{
    T_WINDOW_EVENT event;
    while (TakeWindowEvent(&event))
        if (event.kind == WindowEventKind::Terminate)
            return true;
    return false;
}

// The two programs meet in the stored settings.
static bool RunConfigProgram(const char* option)
{
    WriteLauncherSettings();
    const std::string program = GetProgramFolder() + "\\hvn-config";
    const int32_t     result  = RunProgramUntil(program.c_str(), {option}, IsAskedToEnd);
    if (result == PROGRAM_NOT_STARTED)
        ShowMessageBox("Launcher Error", (ToHostPath(program.c_str()) + " can't be started.").c_str(), MessageButtons::Ok,
                       MessageIcon::Error);
    // Read back even when the program didn't start; the result is then false, since only exit code
    // 10 means launch.
    ReadLauncherSettings();
    return result == CONFIG_PROGRAM_LAUNCH;
}

bool RunConfigDialog() { return RunConfigProgram("-CONFIG"); }
bool RunDevConfigDialog() { return RunConfigProgram("-CONFIGDEV"); }

bool CheckVersionAtStart(uint32_t wordCount, char** words)
{
    if (!InitCore(wordCount, words))
        return false;
    const bool wentToUpdate = CheckOnlineVersion(true);
    KillCore();
    return wentToUpdate;
}
