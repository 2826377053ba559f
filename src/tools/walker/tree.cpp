/*
 * Fills a tree gadget with items from the engine's lists, and brings the user's place back after a
 * rebuild. cBranch adds an item and its entry as a pair that point at each other, while the tree
 * keeps the items. Rebuild saves the open branches and the selection as paths of names, empties
 * the gadget's tree, lets the callback fill it and follows the paths again. Attach comes first, as
 * the rest works on its tree.
 */
#include "tools/walker/tree.h"

#include <algorithm>
#include <utility>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "intuition/gadget/tree.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"

cEngineHold::cEngineHold() : m_control(&_ExecBase.control)
{
    if (DynamicsWorld)
        m_dynamics.emplace(&DynamicsWorld->lock);
}

// --- Building

cBranch cBranch::Add(const std::string& name, T_ENTRY_ICON icon, T_WALKER_ITEM newItem) const
{
    T_TEXTURE_BANK* bank = tree->Keep(icon.bank);
    // A deque, because adding at its end moves no item: the entry, the branches and the items
    // below all hold pointers to this one.
    T_WALKER_ITEM&  added = tree->m_items.emplace_back(std::move(newItem));
    added.above = item;
    added.entry = NewBranch(item ? &item->entry->children : &tree->m_tree->root, bank ? bank : tree->m_icons, name.c_str(), icon.icon);
    added.entry->context = &added;
    return {tree, &added};
}

cBranch cBranch::AddNode(const t_List& list, t_Node* node, T_ENTRY_ICON icon, T_WALKER_ITEM newItem) const
{
    newItem.object = node;
    newItem.listName = list.name ? list.name : "";
    // The list is captured by reference, so it must last as long as this item may be asked. A list
    // that can be replaced needs a test of the caller's own.
    if (!newItem.isThere)
        newItem.isThere = [&list, node] { return GetNodePosition(&list, node) >= 0; };
    return Add(node->name, icon, std::move(newItem));
}

void cBranch::Sort() const
{
    if (tree->m_isSorted)
        SortListByName(item->entry->children.head);
}

T_ENTRY_ICON cBranch::Icon(const char* name, uint16_t icon) const
{
    const auto hasName = [name](const T_TEXTURE_BANK* bank) { return CompareNoCase(bank->name, name) == 0; };
    const auto kept = std::ranges::find_if(tree->m_banks, hasName);
    if (kept != tree->m_banks.end())
        return {icon, *kept};
    auto* bank = OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, name, RES_SHARE | RES_OWN_NAME | RES_ACTIVATE | RES_QUIET);
    if (!bank)
        return {};
    // Opening may yield a bank that is kept already, if the search missed its name. The set stands
    // for one use of each, so the second goes back.
    if (!tree->m_banks.insert(bank).second)
        RemoveResource(bank);
    return {icon, bank};
}

T_TEXTURE_BANK* cWalkerTree::Keep(T_TEXTURE_BANK* bank)
{
    if (!bank || m_banks.contains(bank))
        return bank;
    // Found by address before it is touched, as the engine may have freed it since.
    if (GetNodePosition(&_PicassoBase->textureBanks, bank) < 0)
        return nullptr;
    ++bank->useCount;
    m_banks.insert(bank);
    return bank;
}

void cWalkerTree::Attach(t_Tree* tree, T_TEXTURE_BANK* icons)
{
    m_tree = tree;
    m_icons = icons;
}

void cWalkerTree::Clear()
{
    // The entries go first: they point at the items and show the banks.
    EmptyList(&m_tree->root, 0);
    m_items.clear();
    for (T_TEXTURE_BANK* bank : std::exchange(m_banks, {}))
        RemoveResource(bank);
}

static void CollectOpenBranches(const t_List& level, std::vector<T_TREE_ENTRY*>* open)
{
    for (T_TREE_ENTRY* entry : NodesOf<T_TREE_ENTRY>(level))
    {
        // What is open below a closed branch is passed over, and comes back closed.
        if (!(entry->flags & TREE_OPEN))
            continue;
        open->push_back(entry);
        CollectOpenBranches(entry->children, open);
    }
}

static int32_t CountLines(const t_Tree* tree)
{
    uint32_t found;
    return static_cast<int32_t>(GetBranchOffset(FirstOf(tree->root), nullptr, &found));
}

void cWalkerTree::Rebuild(bool sorted, const std::function<void(const cBranch& top)>& build)
{
    std::vector<T_TREE_ENTRY*> openEntries;
    std::vector<T_TREE_PATH>   open;
    CollectOpenBranches(m_tree->root, &openEntries);
    for (T_TREE_ENTRY* entry : openEntries)
        open.push_back(PathOf(entry));
    const bool    hadSelection = SelectedEntry() != nullptr;
    const int32_t top = m_tree->top;
    m_wanted = SelectedPath();

    // The banks stay, so that none is loaded again.
    EmptyList(&m_tree->root, 0);
    m_items.clear();
    m_isSorted = sorted;
    m_isStale = false;
    build({this, nullptr});

    // Before the selection, which is held as a line number and so depends on what is open above
    // it.
    for (const T_TREE_PATH& path : open)
        if (T_TREE_ENTRY* entry = EntryAt(path))
            entry->flags |= TREE_OPEN;
    m_tree->current = 0;
    m_tree->flags |= TREE_RECOUNT;
    // The old scroll position returns, unless a wanted entry has only now come back. With 40 lines
    // of which 15 show, a top of 30 becomes 25.
    if (!Select(m_wanted) || hadSelection)
        m_tree->top = std::clamp(top, 0, std::max(CountLines(m_tree) - m_tree->visibleLines, 0));
}

// --- The selection

T_TREE_ENTRY* cWalkerTree::SelectedEntry() const
{
    T_BRANCHINFO  way;
    T_TREE_ENTRY* entry = GetBranchEntry(FirstOf(m_tree->root), m_tree->current, &way);
    // The current line can name an entry even when none is selected; only the flag tells.
    return entry && entry->flags & TREE_SELECTED ? entry : nullptr;
}

static bool IsThere(const T_WALKER_ITEM* item)
{
    // From the top down: an item's own test may read the object above it, so it must not run once
    // that is gone.
    return !item || (IsThere(item->above) && (!item->isThere || item->isThere()));
}

const T_WALKER_ITEM* cWalkerTree::Selected()
{
    const T_TREE_ENTRY* entry = SelectedEntry();
    const auto*         item = entry ? static_cast<const T_WALKER_ITEM*>(entry->context) : nullptr;
    if (IsThere(item))
        return item;
    m_isStale = true;
    return nullptr;
}

T_TREE_PATH cWalkerTree::PathOf(T_TREE_ENTRY* entry) const
{
    T_TREE_PATH path;
    t_List*     index = MakeTreeSearchIndex(m_tree, entry);
    for (const T_TREE_INDEX_NODE* node : NodesOf<T_TREE_INDEX_NODE>(*index))
        path.push_back({node->name, node->occurrence});
    RemoveTreeSearchIndex(index);
    return path;
}

T_TREE_PATH cWalkerTree::SelectedPath() const
{
    T_TREE_ENTRY* entry = SelectedEntry();
    return entry ? PathOf(entry) : m_wanted;
}

static T_TREE_ENTRY* FindStep(const t_List& level, const T_PATH_STEP& step)
{
    uint32_t passed = 0;
    // Only an entry of that name raises the count: for occurrence 1 the first match is passed at
    // 0, and the second is taken.
    for (T_TREE_ENTRY* entry : NodesOf<T_TREE_ENTRY>(level))
        if (CompareNoCase(entry->name, step.name.c_str()) == 0 && passed++ == step.occurrence)
            return entry;
    return nullptr;
}

T_TREE_ENTRY* cWalkerTree::EntryAt(const T_TREE_PATH& path) const
{
    T_TREE_ENTRY* entry = nullptr;
    for (const T_PATH_STEP& step : path)
        if (!(entry = FindStep(entry ? entry->children : m_tree->root, step)))
            break;
    return entry;
}

bool cWalkerTree::SelectEntry(T_TREE_ENTRY* entry)
{
    if (!entry)
        return false;
    uint32_t complete;
    t_List*  index = MakeTreeSearchIndex(m_tree, entry);
    SetTreeFromSearchIndex(m_tree, index, &complete);
    RemoveTreeSearchIndex(index);
    return true;
}

bool cWalkerTree::Select(const T_TREE_PATH& path)
{
    return SelectEntry(EntryAt(path));
}

bool cWalkerTree::Select(const std::function<bool(const T_WALKER_ITEM&)>& matches)
{
    const auto item = std::ranges::find_if(m_items, matches);
    return item != m_items.end() && SelectEntry(item->entry);
}
