// What drawing and editing of text fields share.
#pragma once

#include "intuition/gadget/string_gadget.h"

constexpr int32_t TEXT_X = 3;                   // pixels from the field's left edge to its text

void    FitToText(const t_gadget* gadget);      // after the application has changed the buffer
void    ShowTextCursor(T_STRING_GADGET* string);        // now, whatever the blink phase
int32_t TextRoom(const t_gadget* gadget);       // pixels for the text
