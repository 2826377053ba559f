// What the parts of the list box share with each other and with the drop box.
#pragma once

#include "intuition/gadget/list_box.h"

uint32_t         ControlListBox(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
int32_t          ListLineHeight(const t_gadget* gadget);        // pixels
T_LISTBOX_ENTRY* AddBorrowedListEntry(t_gadget* gadget, const char* text, T_TEXTURE_BANK* iconBank, uint16_t icon);

inline void SelectListEntry(T_LISTBOX_ENTRY* entry, bool on)
{
    entry->flags = static_cast<uint16_t>(on ? entry->flags | ENTRY_SELECTED : entry->flags & ~ENTRY_SELECTED);
}
