// Stands in for what of the interface isn't there yet; the real functions take precedence.
#include "intuition/intuition.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_SESSION_BASE _SessionBase;

// --- Gadgets
UNTIL_BUILT void             InitGadgetTypes() {}
UNTIL_BUILT t_Gaget_Handler* NewGadgetHandler(t_Window*) { return nullptr; }
UNTIL_BUILT t_Gaget_Handler* FindGadgetHandler(const t_Window*) { return nullptr; }
UNTIL_BUILT t_gadget*        NewGadget(t_Gaget_Handler*, const char*, const T_GADGETOBJECTINIT&) { return nullptr; }
UNTIL_BUILT t_gadget*        FindGadgetByItemCode(t_Window*, uint32_t) { return nullptr; }
UNTIL_BUILT t_gadget*        SetCurrentGadget(t_Window*, t_gadget* gadget) { return gadget; }
UNTIL_BUILT t_gadget*        SetCurrentGadgetI(t_Window*, uint32_t) { return nullptr; }
UNTIL_BUILT t_gadget*        GetKeyGadget(t_Window*) { return nullptr; }

// --- Applications, sessions and users
UNTIL_BUILT void           _InitApplicationSystem() {}
UNTIL_BUILT void           KillApplicationSystem() {}
UNTIL_BUILT T_APPLICATION* RegisterApplication(const char*, T_OPEN_APPLICATION, const char*) { return nullptr; }
UNTIL_BUILT t_Window*      RunApplication(const char*, T_CREATE_APPLICATION*) { return nullptr; }
UNTIL_BUILT void           _InitSessionSystem() {}
UNTIL_BUILT void           KillSessionSystem() {}
UNTIL_BUILT t_Window*      OpenLoginWindow(const char*) { return nullptr; }
UNTIL_BUILT void           SetCurrentUser(const char*) {}
