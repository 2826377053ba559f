// One-line text fields over a buffer of the application. Offsets are bytes and lie at character starts.
#pragma once

#include "intuition/gadget/gadget.h"
#include "intuition/gadget/text_span.h"
#include "intuition/input/keyboard.h"

enum T_STRING_FLAGS : uint16_t
{
    STRING_CURSOR_ON = 0x1,             // blink phase
    STRING_NO_TEXT   = 0x4,             // the text is not drawn
    STRING_TELLS_END = 0x8,             // what was typed is reported when the keyboard goes elsewhere, too, as by Enter
    STRING_IS_EDITED = 0x10,            // since the last such report
};

struct T_STRING_GADGET
{
    T_KEY_REPEAT      blink;
    T_KEY_REPEAT      scroll;           // while the selection is dragged beyond an edge
    char*             text;             // the application's, which may change it at any time
    int16_t           anchor, end;      // of the selection; equal: none
    int16_t           firstVisible;
    int16_t           cursor;
    uint16_t          flags;            // T_STRING_FLAGS
    uint16_t          size;             // bytes of the buffer
    uint16_t          maxCharacters;
    T_TYPED_CHARACTER typed;
};

t_Node*  InitStringGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
uint32_t ControlStringGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
void     ActivateStringGadget(t_Window* window, t_gadget* gadget);     // takes the focus with all of its text selected
void     LeaveStringGadget(t_Window* window);       // before the keyboard goes elsewhere
void     CopyStringInit(const t_gadget* gadget, T_GADGETOBJECTINIT* init);     // for a duplicate; leaves other types alone

inline T_STRING_GADGET* StringOf(const t_gadget* gadget)
{
    return static_cast<T_STRING_GADGET*>(gadget->data);
}
