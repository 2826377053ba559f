// The entries of a tree: making, finding and opening them, and search indexes.
#include <cstddef>

#include "exec/memory/memory.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/line_view.h"
#include "intuition/gadget/tree_internal.h"
#include "intuition/window/release.h"

// --- Entries

void RemoveTreeContents(t_Node* node)
{
    T_TREE_ENTRY* entry = static_cast<T_TREE_ENTRY*>(node);
    EmptyList(&entry->children, 0);
    FreeLater(entry->text.text);
    ReleaseNode(entry);
}

T_TREE_ENTRY* NewBranch(t_List* list, T_TEXTURE_BANK* iconBank, const char* text, uint16_t icon)
{
    T_TREE_ENTRY* entry = NewTailOf<T_TREE_ENTRY>(list, nullptr);
    if (!entry)
        return nullptr;
    AllocString(&entry->text, text ? text : "");
    InitList(&entry->children, "Tree contents", RemoveTreeContents, 0);
    entry->name       = TextOf(entry->text);
    entry->parentList = list;
    entry->iconBank   = iconBank;
    entry->icon       = icon;
    entry->flags      = TREE_BRANCH;
    return entry;
}

bool OpenTreeBranch(T_TREE_ENTRY* entry)
{
    if (IsListEmpty(&entry->children))
        return false;
    entry->flags |= TREE_OPEN;
    for (T_TREE_ENTRY* child : entry->children)
        child->flags &= static_cast<uint16_t>(~TREE_OPEN);
    return true;
}

T_TREE_ENTRY* FindTreeEntry(T_TREE_ENTRY* parent, const char* name)
{
    for (T_TREE_ENTRY* child : parent->children)
    {
        if (CompareNoCase(child->name, name) == 0)
            return child;
        T_TREE_ENTRY* found = child->flags & TREE_BRANCH ? FindTreeEntry(child, name) : nullptr;
        if (found)
            return found;
    }
    return nullptr;
}

// --- Lines

T_TREE_ENTRY* ParentOf(const t_Tree* tree, const T_TREE_ENTRY* entry)
{
    if (entry->parentList == &tree->root)
        return nullptr;
    return reinterpret_cast<T_TREE_ENTRY*>(reinterpret_cast<char*>(entry->parentList) - offsetof(T_TREE_ENTRY, children));
}

T_TREE_ENTRY* NextTreeLine(const t_Tree* tree, T_TREE_ENTRY* entry)
{
    if (IsOpenBranch(entry))
        return FirstOf(entry->children);
    for (; entry; entry = ParentOf(tree, entry))
        if (T_TREE_ENTRY* next = NextOf(entry))
            return next;
    return nullptr;
}

int32_t CountTreeLines(const t_Tree* tree)
{
    int32_t count = 0;
    for (T_TREE_ENTRY* entry = FirstOf(tree->root); entry; entry = NextTreeLine(tree, entry))
        ++count;
    return count;
}

T_TREE_ENTRY* TreeLineAt(const t_Tree* tree, int32_t line)
{
    T_TREE_ENTRY* entry = FirstOf(tree->root);
    for (; entry && line > 0; --line)
        entry = NextTreeLine(tree, entry);
    return entry;
}

// Counts line down to the entry on it.
static T_TREE_ENTRY* FindLine(T_TREE_ENTRY* first, uint32_t* line, T_BRANCHINFO* info, uint32_t depth)
{
    for (T_TREE_ENTRY* entry = first; entry; entry = NextOf(entry))
    {
        if (depth < MAX_TREE_DEPTH)
        {
            info->path[depth] = entry;
            info->depth       = depth;
        }
        if ((*line)-- == 0)
            return entry;
        T_TREE_ENTRY* found = IsOpenBranch(entry) ? FindLine(FirstOf(entry->children), line, info, depth + 1) : nullptr;
        if (found)
            return found;
    }
    return nullptr;
}

T_TREE_ENTRY* GetBranchEntry(T_TREE_ENTRY* first, uint32_t line, T_BRANCHINFO* info)
{
    *info = {};
    return FindLine(first, &line, info, 0);
}

uint32_t GetBranchOffset(T_TREE_ENTRY* first, const T_TREE_ENTRY* entry, uint32_t* found)
{
    uint32_t lines = 0;
    *found         = 0;
    for (T_TREE_ENTRY* other = first; other && !*found; other = NextOf(other))
    {
        *found = other == entry;
        if (*found)
            break;
        ++lines;
        if (IsOpenBranch(other))
            lines += GetBranchOffset(FirstOf(other->children), entry, found);
    }
    return lines;
}

void DeselectTreeCurrentEntry(t_Tree* tree)
{
    if (T_TREE_ENTRY* entry = TreeLineAt(tree, tree->current))
        SelectTreeEntry(entry, false);
}

// --- Search indexes

static void FreeIndexNode(t_Node* node)
{
    FreeString(&static_cast<T_TREE_INDEX_NODE*>(node)->text);
    DelNode(node);
}

// Entries of the same name before this one on its level.
static uint32_t OccurrenceOf(const T_TREE_ENTRY* entry)
{
    uint32_t count = 0;
    for (const t_Node* other = entry->pred; other->pred; other = other->pred)
        count += CompareNoCase(other->name, entry->name) == 0 ? 1 : 0;
    return count;
}

t_List* MakeTreeSearchIndex(t_Tree* tree, T_TREE_ENTRY* entry)
{
    t_List* index = AllocRecord<t_List>();
    if (!index)
        return nullptr;
    InitList(index, "Search index nodes", FreeIndexNode, 0);
    for (; entry; entry = ParentOf(tree, entry))
    {
        T_TREE_INDEX_NODE* node = static_cast<T_TREE_INDEX_NODE*>(NewHead(index, sizeof(T_TREE_INDEX_NODE), nullptr));
        if (!node)
            break;
        node->name       = AllocString(&node->text, entry->name);
        node->occurrence = OccurrenceOf(entry);
    }
    return index;
}

void RemoveTreeSearchIndex(t_List* index)
{
    if (!index)
        return;
    EmptyList(index, 0);
    FreeMem(index);
}

// The entry that the node names, or the last earlier one of that name when there are fewer now.
static T_TREE_ENTRY* FindIndexed(const t_List* level, const T_TREE_INDEX_NODE* node, bool* exact)
{
    T_TREE_ENTRY* found = nullptr;
    const t_Node* from  = level->head;
    for (uint32_t i = 0; i <= node->occurrence; ++i)
    {
        T_TREE_ENTRY* next = from->succ ? static_cast<T_TREE_ENTRY*>(FindNode(from, node->name)) : nullptr;
        *exact             = next != nullptr;
        if (!next)
            break;
        found = next;
        from  = next->succ;
    }
    return found;
}

T_TREE_ENTRY* SetTreeFromSearchIndex(t_Tree* tree, const t_List* index, uint32_t* complete)
{
    *complete = 0;
    if (IsListEmpty(index))
        return nullptr;
    DeselectTreeCurrentEntry(tree);

    T_TREE_ENTRY* reached = nullptr;
    const t_List* level   = &tree->root;
    for (const T_TREE_INDEX_NODE* node = FirstOf<T_TREE_INDEX_NODE>(*index); node; node = NextOf(node))
    {
        bool          exact = false;
        T_TREE_ENTRY* entry = FindIndexed(level, node, &exact);
        reached             = entry ? entry : reached;
        if (!exact)
            break;
        *complete = NextOf(node) == nullptr;
        entry->flags |= *complete ? TREE_SELECTED : TREE_OPEN;
        level = &entry->children;
    }

    uint32_t       found = 0;
    const uint32_t line  = reached ? GetBranchOffset(FirstOf(tree->root), reached, &found) : 0;
    tree->current        = found ? static_cast<int32_t>(line) : 0;
    tree->top            = TopToShowLine(tree->current, tree->top, CountTreeLines(tree), tree->visibleLines);
    tree->flags |= TREE_RECOUNT;
    return reached;
}
