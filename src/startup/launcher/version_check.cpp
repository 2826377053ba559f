/*
 * Compares the version from the online script with the program's own and, through a message box,
 * lets the user open the update's location in a browser. The box's words come from a text table
 * that is loaded and freed around each message.
 */
#include "startup/launcher/version_check.h"

#include "exec/exec_base.h"
#include "exec/language/language.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "network/online/service_settings.h"

constexpr uint32_t TEXT_NEWER_VERSION = 568;
constexpr uint32_t TEXT_UP_TO_DATE    = 569;

// The game doesn't run yet, so its texts are read just for this.
static MessageAnswer ShowGameText(uint32_t number, MessageButtons buttons)
{
    T_MTEXT texts{};
    InitMText(&texts);
    InstallMTextByName(&texts, "Game", "Common");
    const MessageAnswer answer = ShowMessageBox(_ExecBase.internalName, GetFieldInMText(&texts, number), buttons, MessageIcon::Information);
    FreeMText(&texts);
    return answer;
}

bool CheckOnlineVersion(bool quiet)
{
    T_SERVICE_SETTINGS online;
    if (!OnlineScript(&online))
        return false;
    // Versions compare as one packed number: 1.2 is 1 << 24 | 2 << 16 = 16908288, above 16777216
    // for 1.0. An equal one counts as up to date.
    if (online.version <= _ExecBase.programVersion)
    {
        if (!quiet)
            ShowGameText(TEXT_UP_TO_DATE, MessageButtons::Ok);
        return false;
    }
    const bool wanted = ShowGameText(TEXT_NEWER_VERSION, MessageButtons::YesNo) == MessageAnswer::Yes;
    return wanted && !online.updateLocation.empty() && OpenInBrowser(online.updateLocation.c_str());
}
