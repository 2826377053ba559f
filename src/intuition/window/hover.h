// Hover texts: one small text a screen, shown for a while or until the pointer moves on.
#pragma once

#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "exec/core/text.h"

struct T_HOVER_INIT
{
    const char* text;           // empty: hides the one shown
    uint32_t    time;           // ms
    int16_t     x, y;
};

struct T_HOVER_HANDLER : t_Handler
{
    STRING     text;
    int16_t    x, y;
    bool       showing;
    uint16_t   stillness;       // passes until a hover is asked for again
    uint16_t   grace;           // passes without a look at the pointer
    int16_t    width, height;   // of the text
    T_TIMEUNIT watch;
    uint32_t   time;            // ms
};

T_HOVER_HANDLER* NewHoverHandler(t_List* displayHandlers);
void             ShowHoverText(const T_HOVER_INIT& init);
