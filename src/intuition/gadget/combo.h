// Scrollable areas with gadgets inside: make its list the current one, create the gadgets, restore the list.
#pragma once

#include "intuition/gadget/gadget.h"

enum T_COMBO_BARS : uint16_t
{
    COMBO_HORIZONTAL_BAR = 0x1,         // needed
    COMBO_VERTICAL_BAR   = 0x2,
};

struct T_COMBO
{
    t_List    contents;                 // t_gadget
    t_gadget  horizontal;
    t_gadget  vertical;
    t_gadget* pressedChild;             // took the last press; gets the keys
    t_gadget* owner;
    T_RPOS    view;                     // the combo less its bars, on the screen
    int32_t   scrollX, scrollY;
    int32_t   minX, minY, maxX, maxY;   // extent of the contents
    uint16_t  bars;                     // T_COMBO_BARS
    int16_t   dragX, dragY;             // pointer at the last step of a drag
};

inline T_COMBO* ComboOf(const t_gadget* gadget)
{
    return static_cast<T_COMBO*>(gadget->data);
}

t_Node*   InitCombo(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void      UpdateComboUserArea(t_gadget* gadget);        // measures the contents and decides on the bars
void      SetComboScrollSteps(t_gadget* gadget, int32_t horizontal, int32_t vertical);
void      UpdateComboPosToScrollBar(T_COMBO* combo);
void      SetComboViewRect(t_gadget* gadget);
t_gadget* ComboGadgetCollisionCheck(t_Window* window, t_List* gadgets, int16_t x, int16_t y);      // nested combos first
