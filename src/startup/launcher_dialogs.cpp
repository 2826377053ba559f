#include "startup/launcher_dialogs.h"

// Nothing to configure and nothing to fetch yet: the engine starts with the stored settings.
bool RunConfigDialog() { return true; }
bool RunDevConfigDialog() { return true; }
bool CheckVersionAtStart() { return false; }
