// One-line text fields over a buffer of the application. Offsets are bytes and lie at character starts.
#pragma once

#include "intuition/gadget/gadget.h"
#include "intuition/keyboard.h"

enum T_STRING_FLAGS : uint16_t
{
    STRING_CURSOR_ON = 0x1,             // blink phase
    STRING_WORD      = 0x2,             // a word was selected by double click
    STRING_NO_TEXT   = 0x4,             // the text is not drawn
    STRING_FULL      = 0x10,            // the rest of a refused character is still to come
};

struct T_STRING_GADGET
{
    T_KEY_REPEAT blink;
    char*        text;                  // the application's
    int16_t      anchor, end;           // of the selection; equal: none
    int16_t      firstVisible;
    int16_t      cursor;
    uint16_t     flags;                 // T_STRING_FLAGS
    uint16_t     size;                  // bytes of the buffer
    uint16_t     visibleCharacters;     // at the last display
    uint16_t     maxCharacters;
};

t_Node* InitStringGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    ActivateStringGadget(t_Window* window, t_gadget* gadget);      // takes the focus with all of its text selected

inline T_STRING_GADGET* StringOf(const t_gadget* gadget)
{
    return static_cast<T_STRING_GADGET*>(gadget->data);
}
