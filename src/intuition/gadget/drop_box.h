// Drop boxes: one choice of a list that opens below the field. Entries are created like those of a list box.
#pragma once

#include "exec/core/text.h"
#include "intuition/gadget/gadget.h"

struct T_DROP_BOX_ENTRY;

enum T_DROP_BOX_FLAGS : uint16_t
{
    DROP_IGNORE_OPENING = 0x1,          // the press that closed the popup lay on the field
    DROP_LEFT_RIGHT     = 0x2,          // Left and Right change the choice, not Up and Down
};

struct T_DROP_BOX
{
    T_LIST_OF<T_DROP_BOX_ENTRY> entries;
    t_gadget*                   popupList;      // null while closed, as the next two
    t_Window*                   popup;
    t_Window*                   window;         // that the drop box is in
    int32_t                     current;
    uint16_t                    popupLines;     // most of them
    uint16_t                    flags;          // T_DROP_BOX_FLAGS
};

struct T_DROP_BOX_ENTRY : t_Node
{
    T_TEXTURE_BANK* iconBank;
    STRING          text;               // also the node's name
    uint16_t        icon;
};

inline T_DROP_BOX* DropBoxOf(const t_gadget* gadget)
{
    return static_cast<T_DROP_BOX*>(gadget->data);
}

t_Node*           InitDropBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
t_Node*           NewDropBoxEntry(const T_GADGETOBJECTINIT* init, t_List* entries);
t_Node*           InitDropBoxEntry(t_Node* entry, T_TEXTURE_BANK* iconBank, uint16_t icon);
T_DROP_BOX_ENTRY* UpdateDropBox(t_gadget* gadget, int32_t index);      // the last one when the index is too large
T_DROP_BOX_ENTRY* GetDropBoxEntry(const t_gadget* gadget);              // the chosen one; null when there is none
void              EmptyDropBox(t_gadget* gadget);
