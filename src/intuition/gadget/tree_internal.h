// Walking along the lines of a tree: every entry, and what lies below the open ones.
#pragma once

#include "intuition/gadget/tree.h"

inline bool IsOpenBranch(const T_TREE_ENTRY* entry)
{
    return (entry->flags & TREE_OPEN) && !IsListEmpty(&entry->children);
}

inline void SelectTreeEntry(T_TREE_ENTRY* entry, bool on)
{
    entry->flags = static_cast<uint16_t>(on ? entry->flags | TREE_SELECTED : entry->flags & ~TREE_SELECTED);
}

T_TREE_ENTRY* ParentOf(const t_Tree* tree, const T_TREE_ENTRY* entry);      // null on the top level
T_TREE_ENTRY* NextTreeLine(const t_Tree* tree, T_TREE_ENTRY* entry);        // null behind the last line
int32_t       CountTreeLines(const t_Tree* tree);
T_TREE_ENTRY* TreeLineAt(const t_Tree* tree, int32_t line);                 // null when there is none

uint32_t ControlTree(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
int32_t  TreeLineHeight(const t_gadget* gadget);

// Places in a line, in pixels from its indent.
constexpr int32_t TREE_INDENT   = 16;       // of a level
constexpr int32_t TREE_BOX_X    = 19;
constexpr int32_t TREE_BOX_SIZE = 8;
