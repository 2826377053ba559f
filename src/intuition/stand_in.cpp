// Stands in for what of the interface isn't there yet; the real functions take precedence.
#include "intuition/intuition.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_SESSION_BASE _SessionBase;

// --- Applications, sessions and users
UNTIL_BUILT void           _InitApplicationSystem() {}
UNTIL_BUILT void           KillApplicationSystem() {}
UNTIL_BUILT T_APPLICATION* RegisterApplication(const char*, T_OPEN_APPLICATION, const char*) { return nullptr; }
UNTIL_BUILT t_Window*      RunApplication(const char*, T_CREATE_APPLICATION*) { return nullptr; }
UNTIL_BUILT void           _InitSessionSystem() {}
UNTIL_BUILT void           KillSessionSystem() {}
UNTIL_BUILT t_Window*      OpenLoginWindow(const char*) { return nullptr; }
UNTIL_BUILT void           SetCurrentUser(const char*) {}
