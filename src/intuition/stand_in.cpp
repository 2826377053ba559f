// Stands in for what of the interface isn't there yet; the real functions take precedence.
#include "exec/main_thread.h"
#include "intuition/application/application.h"
#include "intuition/intuition.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"

#define UNTIL_BUILT __attribute__((weak))

UNTIL_BUILT T_INTUITION_BASE   _IntBase;
UNTIL_BUILT T_SESSION_BASE     _SessionBase;

// --- Start and stop
UNTIL_BUILT uint32_t InitIntuition(const T_INTUITION_INIT* init)
{
    _IntBase.multiTask       = init->multiTask;
    _IntBase.displayHandlers = &_IntBase.screens[0].displayHandlers;
    MainLoop.controlSwitch   = 1;
    InitList(_IntBase.displayHandlers, "DisplayHandlers", DelHandler, 0);
    InitList(&_IntBase.controlHandlers, "ControlHandlers", DelHandler, 0);
    return 1;
}
UNTIL_BUILT void KillIntuition() {}
UNTIL_BUILT void InitGadgetTypes() {}
UNTIL_BUILT void RefreshDisplay() { RefreshHandlers(_IntBase.displayHandlers->head); }

// --- Handlers
UNTIL_BUILT t_Handler*          NewKeyboardHandler(t_List*) { return nullptr; }
UNTIL_BUILT t_Handler*          NewScreenSwapHandler(t_List*) { return nullptr; }
UNTIL_BUILT T_MENU_BOX_HANDLER* NewMenuBoxHandler(t_List*) { return nullptr; }
UNTIL_BUILT T_HOVER_HANDLER*    NewHoverHandler(t_List*) { return nullptr; }
UNTIL_BUILT T_WINDOW_HANDLER*   NewWindowHandler(t_List*) { return nullptr; }
UNTIL_BUILT t_Handler*          NewMouseDisplayHandler(t_List*, const char*) { return nullptr; }
UNTIL_BUILT t_Handler*          NewMouseReadHandler(t_List*) { return nullptr; }
UNTIL_BUILT t_Handler*          NewScreenSaverHandler(t_List*, uint8_t, uint8_t) { return nullptr; }
UNTIL_BUILT void                SetScreenSaverModule(t_HandlerRefresh, const char*) {}
UNTIL_BUILT void                EmptyScreenSaverModules() {}

// --- Mouse and keyboard
UNTIL_BUILT void     SetMouseImage(uint16_t) {}
UNTIL_BUILT void     SetMouseActive(bool) {}
UNTIL_BUILT void     SetHostMousePosition(int16_t, int16_t) {}
UNTIL_BUILT void     PostMouseEvent(uint16_t, int16_t, int16_t, uint16_t) {}
UNTIL_BUILT void     PostKeyMessage(uint16_t, uint16_t) {}
UNTIL_BUILT uint16_t GetKeyboardFlags() { return 0; }
UNTIL_BUILT void     SetKeyboardFlags(uint16_t) {}
UNTIL_BUILT void     ReleaseKeyboardFlags() {}

// --- Applications, sessions and users
UNTIL_BUILT void           _InitApplicationSystem() {}
UNTIL_BUILT void           KillApplicationSystem() {}
UNTIL_BUILT T_APPLICATION* RegisterApplication(const char*, T_OPEN_APPLICATION, const char*) { return nullptr; }
UNTIL_BUILT t_Window*      RunApplication(const char*, T_CREATE_APPLICATION*) { return nullptr; }
UNTIL_BUILT T_EXTENSION*   FindExtension(const char*) { return nullptr; }
UNTIL_BUILT void           MaxiFFWindow(t_Window*, bool) {}
UNTIL_BUILT void           _InitSessionSystem() {}
UNTIL_BUILT void           KillSessionSystem() {}
UNTIL_BUILT t_Window*      OpenLoginWindow(const char*) { return nullptr; }
UNTIL_BUILT void           OpenDesktop(const char*) {}
UNTIL_BUILT void           SetCurrentUser(const char*) {}
