// The place of the screen saver among the display handlers, and its modules.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"

enum T_SCREEN_SAVER_STATE : uint16_t
{
    SCREEN_SAVER_OFF = 0,
    SCREEN_SAVER_ON  = 2,
};

struct T_SCREEN_SAVER : t_Handler
{
    uint32_t         delay;         // from the preferences
    uint32_t         idle;
    uint8_t          values[2];
    t_HandlerRefresh module;        // the one that SetScreenSaverModule chose
    const char*      moduleName;
};

t_Handler* NewScreenSaverHandler(t_List* displayHandlers, uint8_t value1, uint8_t value2);
void       SetScreenSaverModule(t_HandlerRefresh function, const char* name);
t_Handler* AddScreenSaverModule(t_HandlerRefresh refresh, const char* name);
void       EmptyScreenSaverModules();
void       ResetScreenSaverIdle(t_Handler* saver);
void       StartScreenSaver();
void       ResetScreenSaver();
uint16_t   GetScreenSaverState();       // T_SCREEN_SAVER_STATE
