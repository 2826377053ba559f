#include "startup/launcher_dialogs.h"

#include "startup/engine.h"
#include "startup/version_check.h"

// Nothing to configure yet: the engine starts with the stored settings.
bool RunConfigDialog() { return true; }
bool RunDevConfigDialog() { return true; }

bool CheckVersionAtStart(uint32_t wordCount, char** words)
{
    if (!InitCore(wordCount, words))
        return false;
    const bool wentToUpdate = CheckOnlineVersion(true);
    KillCore();
    return wentToUpdate;
}
