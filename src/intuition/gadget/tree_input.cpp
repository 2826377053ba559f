// Mouse and keyboard on a tree.
#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/line_view.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/gadget/tree_internal.h"

static void ChooseLine(t_Tree* tree, int64_t line)
{
    const int32_t count = CountTreeLines(tree);
    tree->current       = static_cast<int32_t>(std::clamp<int64_t>(line, 0, count - 1));
    SelectTreeEntry(TreeLineAt(tree, tree->current), true);
    tree->top = TopToShowLine(tree->current, tree->top, count, tree->visibleLines);
}

// --- Keys

// Closes an open branch, else goes to the parent: it stands before the first entry of the level.
static int32_t LineToTheLeft(const t_Tree* tree, T_TREE_ENTRY* entry)
{
    if (IsOpenBranch(entry))
    {
        entry->flags &= static_cast<uint16_t>(~TREE_OPEN);
        return tree->current;
    }
    uint32_t found;
    return static_cast<int32_t>(GetBranchOffset(FirstOf(tree->root), FirstOf<T_TREE_ENTRY>(*entry->parentList), &found)) - 1;
}

static int32_t LineToTheRight(const t_Tree* tree, T_TREE_ENTRY* entry)
{
    return !IsOpenBranch(entry) && OpenTreeBranch(entry) ? tree->current : tree->current + 1;
}

static uint32_t KeyOnTree(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    t_Tree*       tree  = TreeOf(gadget);
    T_TREE_ENTRY* entry = TreeLineAt(tree, tree->current);
    int64_t       line  = tree->current;
    if (message->action == KEY_ENTER)
    {
        tree->flags |= TREE_RECOUNT;
        SendGadgetMessage(window, gadget, ACT_LMOUSE_DBL);
        return 1;
    }
    if (message->action == KEY_SPACE)
    {
        SelectTreeEntry(entry, !(entry->flags & TREE_SELECTED));
        return 1;
    }
    switch (message->action)
    {
    case KEY_PAGE_UP:   line -= tree->visibleLines; break;
    case KEY_PAGE_DOWN: line += tree->visibleLines; break;
    case KEY_HOME:      line = 0; break;
    case KEY_END:       line = INT32_MAX; break;
    case KEY_DOWN:      ++line; break;
    case KEY_LEFT:      line = LineToTheLeft(tree, entry); break;
    case KEY_RIGHT:     line = LineToTheRight(tree, entry); break;
    case KEY_UP:
        if (line == 0)
            return 0;
        --line;
        break;
    default:
        return 0;
    }
    SelectTreeEntry(entry, false);
    ChooseLine(tree, line);
    return 1;
}

// --- Mouse

static bool IsOnBranchBox(const t_gadget* gadget, const T_TREE_ENTRY* entry, int16_t x)
{
    const t_Tree* tree  = TreeOf(gadget);
    int32_t       start = gadget->screen.x + TREE_BOX_X - ScrollBarOf(&tree->horizontal)->position;
    for (const T_TREE_ENTRY* parent = ParentOf(tree, entry); parent; parent = ParentOf(tree, parent))
        start += TREE_INDENT;
    return !IsListEmpty(&entry->children) && x >= start && x <= start + TREE_BOX_SIZE;
}

static void ToggleBranch(T_TREE_ENTRY* entry)
{
    if (IsOpenBranch(entry))
        entry->flags &= static_cast<uint16_t>(~TREE_OPEN);
    else
        OpenTreeBranch(entry);
}

static void PressTree(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    t_Tree*       tree  = TreeOf(gadget);
    const int32_t line  = (message->y - gadget->screen.y - 1) / TreeLineHeight(gadget) + tree->top;
    T_TREE_ENTRY* entry = TreeLineAt(tree, line);
    if (!entry)
        return;
    const bool isDouble = message->action == ACT_LMOUSE_DBL;
    DeselectTreeCurrentEntry(tree);
    tree->current = line;
    SelectTreeEntry(entry, true);
    if (!isDouble && IsOnBranchBox(gadget, entry, message->x))
        ToggleBranch(entry);
    else if (isDouble && !IsListEmpty(&entry->children))
    {
        ToggleBranch(entry);
        return;
    }
    ReportGadgetAction(window, gadget, message->action);
}

uint32_t ControlTree(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    t_Tree* tree = TreeOf(gadget);
    if (IsListEmpty(&tree->root))
        return !IsKeyMessage(message);

    // Entries may have gone since the last event.
    tree->current = std::clamp(tree->current, 0, CountTreeLines(tree) - 1);
    if (IsKeyMessage(message))
        return KeyOnTree(window, gadget, message);
    if (message->action == ACT_WHEEL_UP || message->action == ACT_WHEEL_DOWN)
        return TurnLineWheel(&tree->top, CountTreeLines(tree), tree->visibleLines, message);
    if (GiveToScrollBar(window, &tree->vertical, message) || GiveToScrollBar(window, &tree->horizontal, message))
        return 1;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
    case ACT_RMOUSE_DOWN: PressTree(window, gadget, message); break;
    default:              ReportGadgetAction(window, gadget, message->action); break;
    }
    return 1;
}
