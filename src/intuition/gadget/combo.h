// Scrollable areas with gadgets inside: make its list the current one, create the gadgets, restore the list.
#pragma once

#include "intuition/gadget/gadget_handler.h"

enum T_COMBO_BARS : uint16_t
{
    COMBO_HORIZONTAL_BAR = 0x1,         // needed
    COMBO_VERTICAL_BAR   = 0x2,
};

struct T_COMBO
{
    T_GADGET_LIST contents;
    t_gadget      horizontal;
    t_gadget      vertical;
    T_RPOS        view;                     // the combo less its bars, on the screen
    int32_t       scrollX, scrollY;
    int32_t       minX, minY, maxX, maxY;   // extent of the contents
    uint16_t      bars;                     // T_COMBO_BARS
    int16_t       dragX, dragY;             // pointer at the last step of a drag
};

inline T_COMBO* ComboOf(const t_gadget* gadget)
{
    return static_cast<T_COMBO*>(gadget->data);
}

t_Node*   InitCombo(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
bool      IsCombo(const t_gadget* gadget);
void      UpdateComboUserArea(t_gadget* gadget);        // measures the contents, decides on the bars and keeps the offsets in range
void      SetComboScrollSteps(t_gadget* gadget, int32_t horizontal, int32_t vertical);
void      SetComboScrollPos(t_gadget* gadget, int32_t x, int32_t y);
void      UpdateComboPosToScrollBar(T_COMBO* combo);
void      SetComboViewRect(t_gadget* gadget);
t_gadget* ComboGadgetCollisionCheck(t_Window* window, t_List* gadgets, int16_t x, int16_t y);      // the innermost one at a point
