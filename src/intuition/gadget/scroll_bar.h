// Scroll bars. List boxes, trees, combos and graphs hold theirs by value: such a bar has an owner, stands in no list
// and tells the owner of every move.
#pragma once

#include "intuition/gadget/gadget.h"
#include "intuition/input/keyboard.h"

enum T_SCROLL_PART : int16_t
{
    SCROLL_NONE, SCROLL_FIRST_ARROW, SCROLL_SECOND_ARROW, SCROLL_KNOB, SCROLL_PAGE_BEFORE, SCROLL_PAGE_AFTER,
};

enum T_SCROLL_STATE : uint16_t
{
    SCROLL_STATE_FIRST_ARROW  = 0x1,
    SCROLL_STATE_SECOND_ARROW = 0x2,
    SCROLL_STATE_DRAGGED      = 0x4,
    SCROLL_STATE_PAGE_BEFORE  = 0x8,
    SCROLL_STATE_PAGE_AFTER   = 0x10,
    SCROLL_STATE_WRAP         = 0x8000,     // the position goes round at both ends; kept by every reset
};

struct T_SCROLLBAR
{
    T_KEY_REPEAT    repeat;
    int32_t         min, max;
    int32_t         position;               // first visible unit
    int32_t         step;
    int16_t         pressed;                // T_SCROLL_PART
    uint16_t        state;                  // T_SCROLL_STATE
    int16_t         page;                   // units visible at once
    int16_t         knobLength;             // pixels along the track, as the next
    int16_t         knobPosition;
    int16_t         grabOffset;             // pointer minus knob start, at the press
    t_GadgetDisplay after;
    t_gadget*       owner;                  // null for a bar of its own
    t_GadgetDisplay moved;                  // called with the owner
};

t_Node* InitScrollBarGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    DisplayScrollBar(t_Window* window, t_gadget* gadget);
bool    ScrollBarInput(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);   // false: not used; else the message is the report

// --- Bars that are part of another gadget
bool InitOwnScrollBar(t_gadget* bar, t_gadget* owner, uint32_t orientation, t_GadgetDisplay moved);     // false when no memory is left
void FreeOwnScrollBar(t_Window* window, t_gadget* bar);
void SetScrollBar(t_gadget* bar, int32_t position, int32_t max, int32_t page);
void ShowOwnScrollBar(t_Window* window, t_gadget* bar, const T_RPOS* rect);        // draws it there; null hides it
bool GiveToScrollBar(t_Window* window, t_gadget* bar, T_MOUSE_MSG* message);       // true when the event is the bar's

inline T_SCROLLBAR* ScrollBarOf(const t_gadget* gadget)
{
    return static_cast<T_SCROLLBAR*>(gadget->data);
}
