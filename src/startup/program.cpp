#include "startup/program.h"

#include <algorithm>
#include <cstdlib>

#include "exec/core/text.h"
#include "game/game_options.h"
#include "host/process/background.h"
#include "host/process/process.h"
#include "host/settings/settings.h"
#include "host/window/window.h"
#include "intuition/application/application.h"
#include "intuition/application/extension.h"
#include "intuition/input/host_event.h"
#include "intuition/window/window.h"
#include "startup/command_line.h"
#include "startup/engine.h"
#include "startup/launcher_dialogs.h"
#include "startup/launcher/launcher_settings.h"

constexpr char    INSTANCE_LOCK[] = "WOProgramInstance";
constexpr int32_t NORMAL_END      = 1;
constexpr int32_t NOT_STARTED     = -1;

static bool IsOnlyOption(const T_COMMAND_LINE& line, const char* option)
{
    return line.count == 2 && CompareNoCase(line.words[1], option) == 0;
}

// Where there is no screen, as over SSH, the platform draws all the same. That is meant when its driver was chosen; else somebody
// waits for a picture, and a launch manager's customer would pay for it.
static bool IsDrawnInVain(const T_COMMAND_LINE& line)
{
    if (PersonCanSee() || getenv("SDL_VIDEODRIVER"))
        return false;
    ShowMessageBox(_ExecBase.internalName, "No screen was found, so nothing can be seen. Start this from the machine's own desktop.",
                   MessageButtons::Ok, MessageIcon::Warning);
    return std::any_of(line.words, line.words + line.count, [](const char* word) { return CompareNoCase(word, "-REMOTE") == 0; });
}

// The launcher has its say first.
static bool ShouldEngineStart(const T_COMMAND_LINE& line)
{
    if (IsOnlyOption(line, "-CONFIG"))
        return RunConfigDialog();
    if (IsOnlyOption(line, "-CONFIGDEV"))
        return RunDevConfigDialog();
    if ((LauncherSettings.launcherFlags.value & LAUNCHER_CHECK_VERSION) && CheckVersionAtStart(line.count, line.words))
        return false;
    return !IsDrawnInVain(line) && !IsTerminationRequested();       // there may have been a question
}

static int32_t RunWithWindow(T_COMMAND_LINE line)
{
    int32_t result = NORMAL_END;
    ReadLauncherSettings();
    if (ShouldEngineStart(line))
    {
        if (IsOnlyOption(line, "-CONFIG") || IsOnlyOption(line, "-CONFIGDEV"))
            line.count = 1;     // the engine doesn't know it
        if (!RunEngine(line.count, line.words))
            result = NOT_STARTED;
        WriteLauncherSettings();
    }
    return result;
}

int32_t WinMain(const char* commandLine)
{
    // A call for help alone needs no engine, and disturbs none that runs.
    const T_COMMAND_LINE line = SplitCommandLine(commandLine);
    if (IsOnlyOption(line, "-H") || IsOnlyOption(line, "?"))
    {
        PrintHelp();
        return NORMAL_END;
    }

    GameOptions.resultStatus     = 0;
    GameOptions.resultFinishTime = 0;
    GameOptions.resultPlace      = 0;

    int32_t result = NOT_STARTED;
    InitLauncherSettings();
    ReadCompanionLauncherInfo();
    const InstanceLock lock = TakeInstanceLock(INSTANCE_LOCK);
    if (lock == InstanceLock::Failed)
    {
        OpenHostWindow(_ExecBase.internalName);     // without it the box is but a line in a terminal, which nobody may see
        const std::string text = "The settings folder " + GetSettingsFolder() +
                                 " can't be written or locked. HVN_SETTINGS names another one.";
        ShowMessageBox(_ExecBase.internalName, text.c_str(), MessageButtons::Ok, MessageIcon::Error);
    }
    if (lock == InstanceLock::Taken && OpenHostWindow(_ExecBase.internalName))
        result = RunWithWindow(line);
    WriteRaceResult(static_cast<uint8_t>(GameOptions.resultStatus), GameOptions.resultFinishTime,
                    static_cast<uint8_t>(GameOptions.resultPlace));
    FreeLauncherSettings();
    ReleaseInstanceLock();
    return result;
}

t_Window* OpenCommandLineFile(const char* path)
{
    std::string type = path;
    GetExtension(type.data(), path);
    const T_EXTENSION* extension = FindExtension(type.c_str());
    if (!extension || !extension->application)
        return nullptr;

    T_CREATE_APPLICATION create{};
    create.iconBank     = extension->iconBank;
    create.file         = path;
    create.w            = 640;
    create.h            = 400;
    create.sessionFlags = SESSION_START_UNSTORED;
    t_Window* window    = RunApplication(extension->application->name, &create);
    if (window)
        MaxiFFWindow(window, true);
    return window;
}
