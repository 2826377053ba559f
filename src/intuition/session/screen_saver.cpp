/*
 * Keeps one screen saver record among the display handlers, a separate list of modules, and an on
 * or off state that is merely stored here for callers to read. NewScreenSaverHandler has to run
 * first, because it sets up the module list that later calls empty or fill. Choosing a module
 * empties that list, so modules are added after the choice, not before.
 */
#include "intuition/session/screen_saver.h"

#include "intuition/intuition_base.h"
#include "intuition/window/release.h"

static T_SCREEN_SAVER* s_saver;
static t_List          s_modules;
static uint16_t        s_state;

static uintptr_t ScreenSaverCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS*)
{
    // From here on SetScreenSaverModule finds null and leaves the record alone.
    if (command == HANDLER_KILL)
        s_saver = nullptr;
    return 0;
}

t_Handler* NewScreenSaverHandler(t_List* displayHandlers, uint8_t value1, uint8_t value2)
{
    constexpr uint16_t LIST_TYPE = 4;

    InitList(&s_modules, "Screen Saver Handler Modules", ReleaseHandler, LIST_TYPE);
    s_state = SCREEN_SAVER_OFF;

    s_saver = static_cast<T_SCREEN_SAVER*>(
        NewHandler(displayHandlers, ScreenSaverCommand, nullptr, "Screen Saver", DISPLAY_SCREEN_SAVER, sizeof(T_SCREEN_SAVER)));
    if (s_saver)
    {
        s_saver->values[0] = value1;
        s_saver->values[1] = value2;
        s_saver->delay     = _IntBase.prefs.screenSaverDelay;
    }
    return s_saver;
}

void EmptyScreenSaverModules()
{
    EmptyList(&s_modules, 0);
}

void SetScreenSaverModule(t_HandlerRefresh function, const char* name)
{
    EmptyScreenSaverModules();
    if (!s_saver)
        return;
    s_saver->module     = function;
    // Only the pointer is kept, so the text must live as long as it is the chosen one.
    s_saver->moduleName = name;
}

t_Handler* AddScreenSaverModule(t_HandlerRefresh refresh, const char* name)
{
    return NewHandler(&s_modules, nullptr, refresh, name, 0);
}

void ResetScreenSaverIdle(t_Handler* saver)
{
    static_cast<T_SCREEN_SAVER*>(saver)->idle = 0;
}

void StartScreenSaver()
{
    s_state = SCREEN_SAVER_ON;
}

void ResetScreenSaver()
{
    s_state = SCREEN_SAVER_OFF;
}

uint16_t GetScreenSaverState()
{
    return s_state;
}
