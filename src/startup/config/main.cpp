// The program that shows the launcher's dialogs: "hvn-config [-CONFIGDEV]".
// They have a program of their own so that the game never loads their toolkit.
#include <QApplication>
#include <clocale>
#include <cstdio>

#include "exec/exec.h"
#include "host/process/background.h"
#include "host/window/window.h"
#include "picasso/picasso_base.h"
#include "startup/config/config_dialog.h"
#include "startup/launcher/launcher_settings.h"
#include "startup/launcher/version_check.h"
#include "vuzivov/vuzivov.h"

static bool StartLauncherEngine()
{
    T_EXEC_INIT options{.mainMemory = 32 << 20, .debugMemory = 256, .memoryFlags = MEM_THREAD_SAFE, .hostHeap = 1};
    options.language = static_cast<uint16_t>(LauncherSettings.languages.active);
    snprintf(options.systemPath, sizeof(options.systemPath), "%s", GetOptionChoiceText(LauncherSettings.systemPath));
    snprintf(options.logPath, sizeof(options.logPath), "%s", options.systemPath);
    if (!InitExec(&options))
        return false;
    InitVuzivov();
    return true;
}

static void StopLauncherEngine()
{
    KillExec();
}

// None where nobody could see a dialog. The display layer is gone again before the toolkit takes over the screen and the signals.
static std::vector<T_ADAPTOR> FindAdapters()
{
    std::vector<T_ADAPTOR> adapters;
    if (OpenHostWindow(_ExecBase.internalName) && PersonCanSee() && InitPicasso(GetHostWindowHandle()))
    {
        while (const T_ADAPTOR* adapter = GetAdaptor(static_cast<uint32_t>(adapters.size())))
            adapters.push_back(*adapter);
        KillPicasso();
    }
    CloseHostWindow();
    return adapters;
}

static int RunDialog(char* programName, bool forDeveloper)
{
    std::vector<T_ADAPTOR> adapters = FindAdapters();
    if (IsTerminationRequested())       // the display layer has caught the signal
        return EXIT_SUCCESS;
    if (adapters.empty())
        return fputs("The configuration needs a display.\n", stderr), EXIT_FAILURE;

    int                count = 1;
    const QApplication application(count, &programName);
    setlocale(LC_NUMERIC, "C");
    UseDialogsForMessageBoxes();
    if (!forDeveloper && LauncherSettings.launcherFlags.value & LAUNCHER_CHECK_VERSION && CheckOnlineVersion(true))
        return EXIT_SUCCESS;

    cConfigForm form(std::move(adapters), forDeveloper);
    return cConfigDialog(&form).exec() == QDialog::Accepted ? CONFIG_PROGRAM_LAUNCH : EXIT_SUCCESS;
}

int main(int count, char** words)
{
    InitLauncherSettings();
    ReadCompanionLauncherInfo();
    ReadLauncherSettings();
    if (!StartLauncherEngine())
        return EXIT_FAILURE;
    const int result = RunDialog(words[0], count > 1 && CompareNoCase(words[1], "-CONFIGDEV") == 0);
    StopLauncherEngine();
    return result;
}
