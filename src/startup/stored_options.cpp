// The start-up options as the launcher's settings have them.
#include <cstdio>

#include "exec/exec.h"
#include "intuition/session/user.h"
#include "startup/engine.h"
#include "startup/launcher/launcher_settings.h"

namespace
{
// The field's size comes from its type, so text that is too long is cut to fit and still ends in a
// zero. The "%s" keeps a percent sign in a path from being read as a format.
template <size_t SIZE>
void CopyChoice(char (&field)[SIZE], const T_LAUNCHER_OPTION& option)
{
    snprintf(field, SIZE, "%s", GetOptionChoiceText(option));
}

// With a field of 16, at most 14 characters are copied, so that both the backslash and the closing
// zero still fit.
template <size_t SIZE>
void CopyFolderChoice(char (&field)[SIZE], const T_LAUNCHER_OPTION& option)
{
    snprintf(field, SIZE - 1, "%s", GetOptionChoiceText(option));       // room for the backslash
    AddBackSlashToPath(field);
}

// Until the launcher has listed the users, "Default" only means that nobody chose: then no user is given, and whoever was here last
// goes on.
void CopyUser(T_EXEC_INIT* options, const T_LAUNCHER_OPTION& option)
{
    // In a list of one entry that reads "Default", userName is left as the caller had it.
    if (option.choices.size() > 1 || CompareNoCase(GetOptionChoiceText(option), DEFAULT_USER) != 0)
        CopyChoice(options->userName, option);
}

// Widened to 64 bits before the shift: 4096 MB become 4294967296 bytes, which 32 bits couldn't
// hold.
uint64_t ChosenMegabytes(const T_LAUNCHER_OPTION& option)
{
    return static_cast<uint64_t>(GetActiveChoiceNumber(option)) << 20;
}

void CopyTaskMode(T_EXEC_INIT* options, uint32_t flags)
{
    // Capture wins: with both flags set, multiTask stays off.
    options->capture   = (flags & DEBUG_CAPTURE) != 0;
    options->multiTask = (flags & DEBUG_MULTI_TASK) && !options->capture;
}

// "800x600x32,0"
void CopyScreenMode(T_EXEC_INIT* options, uint32_t flags)
{
    // The last number is 1 for a window. Full screen gives 0, unless a capture runs, which forces
    // the window.
    const bool window = !(flags & RENDER_FULL_SCREEN) || options->capture;
    snprintf(options->screenMode, sizeof(options->screenMode), "%sx%lu,%d", GetOptionChoiceText(LauncherSettings.resolution),
             static_cast<unsigned long>(LauncherSettings.renderDepth.value), window);
}
}

void CopyLauncherSettings(T_EXEC_INIT* options)
{
    const T_LAUNCHER_SETTINGS& settings = LauncherSettings;
    options->language      = static_cast<uint16_t>(settings.languages.active);
    options->mainMemory    = ChosenMegabytes(settings.mainRam);
    options->debugMemory   = ChosenMegabytes(settings.debugRam);
    options->soundMemory   = ChosenMegabytes(settings.soundRam);
    options->debugLevel    = settings.logDebugLevel.value;
    options->logMode       = static_cast<uint16_t>(settings.logMode.value);
    options->memoryFlags   = settings.memoryFlags.value;
    CopyFolderChoice(options->logPath, settings.logPath);
    CopyFolderChoice(options->systemPath, settings.systemPath);
    CopyChoice(options->mapFile, settings.mapFile);
    CopyUser(options, settings.user);

    options->adapter       = static_cast<uint16_t>(settings.adapter.active);
    options->adapterDevice = static_cast<uint16_t>(settings.adapterDevice.active);
    options->soundDevice   = static_cast<uint32_t>(settings.soundDevices.active);
    // The text is read as a fraction and cut to its whole part: "3.0" gives 3.
    options->shaderMode    = static_cast<int32_t>(ParseFloat(GetOptionChoiceText(settings.shaderModel)));
    options->antiAliasing  = static_cast<uint32_t>(GetActiveChoiceNumber(settings.antiAliasing));
    options->presentationInterval = (settings.renderFlags.value & RENDER_SYNC) != 0;
    // Must come before CopyScreenMode, which reads the capture option set here.
    CopyTaskMode(options, settings.debugFlags.value);
    CopyScreenMode(options, settings.renderFlags.value);
}
