// List boxes: lines of text with icons or colour swatches, one or several of them selected.
//
//     t_gadget* list = NewGadget(handler, "Files", {.type = GADGET_TYPE_LIST_BOX, .base_height = 160, .base_width = 120});
//     NewListEntry(handler, "readme.txt", {.type = GADGET_TYPE_LIST_BOX, .icon = NO_ICON, .entry_list = &ListBoxOf(list)->entries});
#pragma once

#include "intuition/gadget/gadget.h"
#include "intuition/input/keyboard.h"

struct T_LISTBOX_ENTRY;

constexpr uint16_t NO_ICON = 0xFFFF;

enum T_LIST_BOX_FLAGS : uint16_t
{
    LIST_MULTIPLE       = 0x1,          // several entries may be selected
    LIST_CHANGED        = 0x8,          // measure again
    LIST_FOLLOW_POINTER = 0x10,         // while the list is held, the entry under the pointer is the current one
};

struct T_LIST_BOX
{
    T_LIST_OF<T_LISTBOX_ENTRY> entries;
    T_KEY_REPEAT               repeat;
    t_gadget                   vertical;
    t_gadget                   horizontal;
    int32_t                    current;             // entry with the cursor
    int32_t                    top;                 // first visible entry
    int32_t                    count;
    int16_t                    pointerX, pointerY;  // when LIST_FOLLOW_POINTER looked last
    uint16_t                   visibleLines;
    uint16_t                   widest;              // text, pixels; 0: measure again
    int16_t                    rangeSize;           // entries of the last Shift selection
    uint16_t                   defaultIcon;
    uint16_t                   flags;               // T_LIST_BOX_FLAGS
    int16_t                    lineSpacing;         // pixels
};

enum T_LIST_ENTRY_FLAGS : uint16_t
{
    ENTRY_SELECTED = 0x1,
    ENTRY_BORROWED = 0xF000,            // all four set: the text is another's
};

struct T_LISTBOX_ENTRY : t_Node
{
    T_TEXTURE_BANK* iconBank;
    char*           text;               // also the node's name
    uintptr_t       userWord;           // for RefreshListBoxEntries the node it was made from
    uint16_t        textSize;           // bytes
    uint16_t        icon;               // NO_ICON: a swatch
    uint16_t        flags;              // T_LIST_ENTRY_FLAGS
    int16_t         indent;             // pixels
    uint32_t        colour;             // of the swatch
};

inline T_LIST_BOX* ListBoxOf(const t_gadget* gadget)
{
    return static_cast<T_LIST_BOX*>(gadget->data);
}

t_Node* InitListBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
t_Node* AddListBoxEntry(const T_GADGETOBJECTINIT* init, t_List* entries);
t_Node* InitListBoxEntry(t_Node* entry, T_TEXTURE_BANK* iconBank, uint16_t icon);
void    SetListBoxEntryText(T_LISTBOX_ENTRY* entry, const char* text);          // a copy of it, on one line
void    EmptyListBox(t_gadget* gadget);

void             RefreshListBoxEntries(t_List* names, t_gadget* gadget);        // one entry a node
void             SetListBoxEntry(t_gadget* gadget, int32_t index);
int32_t          SetListBoxCurrentEntry(t_gadget* gadget);                      // selects it and keeps it in view; the new top
void             SetListBoxFlags(T_LIST_BOX* box, uint16_t flags);
T_LISTBOX_ENTRY* GetListBoxEntry(t_gadget* gadget, int32_t index);
T_LISTBOX_ENTRY* GetListBoxCurrentEntry(t_gadget* gadget);
uint16_t         GetListBoxMaxWidth(T_LIST_BOX* box);
void             ResetListBoxWidth(t_gadget* gadget);
void             SelectListBoxEntriesByPrefix(t_gadget* gadget, const char* text);
void             FollowPointerInList(t_Window* window, t_gadget* gadget);       // as while a button is held
