// The Ferwick's tree. It is built on request, and the engine frees what it likes meanwhile. So an entry copies its name, and its
// item is only handed out after all the items above it, and then itself, have been found in their lists again.
#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <set>

#include "exec/Platform/task.h"
#include "tools/walker/columns.h"

class cWalkerPage;
class cWalkerTree;
struct t_Tree;
struct T_TEXTURE_BANK;
struct T_TREE_ENTRY;

// Nothing of the race moves, and no list of the control task changes, while it lives. The loading task waits for the display anyway.
class cEngineHold
{
public:
    cEngineHold();

private:
    cSemaphoreLock                m_control;
    std::optional<cSemaphoreLock> m_dynamics;
};

// What an entry stands for. Any of the functions may be empty; the first two are called with the engine held.
struct T_WALKER_ITEM
{
    std::function<bool()>              isThere;     // may rely on the items above it being there
    std::function<T_COLUMNS()>         describe;
    std::function<void(const T_RPOS&)> draw;        // into what the description leaves free
    std::function<void()>              remove;      // by the Delete key
    cWalkerPage*                       page = nullptr;      // that shows it; null: the Ferwick's own window
    t_Node*                            object = nullptr;
    int32_t                            number = -1;         // these two are the page's own
    int32_t                            subNumber = -1;
    std::string                        listName;
    const T_WALKER_ITEM*               above = nullptr;
    T_TREE_ENTRY*                      entry = nullptr;
};

// Of the bank "AppWalkerIcons".
enum T_WALKER_ICON : uint16_t { WALKER_ICON_HANDLER = 1, WALKER_ICON_LIST, WALKER_ICON_ANCHOR, WALKER_ICON_NODE = 5, WALKER_ICON_FOLDER };

struct T_ENTRY_ICON
{
    uint16_t        icon = WALKER_ICON_NODE;
    T_TEXTURE_BANK* bank = nullptr;     // null: the Ferwick's own
};

// The usual one where there is no bank or no icon.
inline T_ENTRY_ICON IconIn(T_TEXTURE_BANK* bank, int32_t icon)
{
    return bank && icon >= 0 ? T_ENTRY_ICON{static_cast<uint16_t>(icon), bank} : T_ENTRY_ICON{};
}

// A place in the tree while it is built.
struct cBranch
{
    cBranch Add(const std::string& name, T_ENTRY_ICON icon, T_WALKER_ITEM newItem = {}) const;
    cBranch AddNode(const t_List& list, t_Node* node, T_ENTRY_ICON icon, T_WALKER_ITEM newItem = {}) const;
    void    Sort() const;       // its entries by name, if the user wants that

    T_ENTRY_ICON Icon(const char* bank, uint16_t icon) const;

    cWalkerTree*         tree;
    const T_WALKER_ITEM* item;      // null: the top level
};

// The nodes that can have an entry.
template <class T>
std::vector<T*> NamedNodesOf(const t_List& list)
{
    std::vector<T*> nodes;
    for (T* node : NodesOf<T>(list))
        if (node->t_Node::name)
            nodes.push_back(node);
    return nodes;
}

struct T_PATH_STEP
{
    std::string name;
    uint32_t    occurrence;     // entries of that name before it

    auto operator<=>(const T_PATH_STEP&) const = default;
};
using T_TREE_PATH = std::vector<T_PATH_STEP>;       // from the top level down

class cWalkerTree
{
public:
    void Attach(t_Tree* tree, T_TEXTURE_BANK* icons);
    void Clear();

    // Open branches stay open. A selection that is gone is kept as wanted, until it is back or the user chooses another.
    void Rebuild(bool sorted, const std::function<void(const cBranch& top)>& build);
    void AskForRebuild() { m_isStale = true; }
    bool IsStale() const { return m_isStale; }

    // With the engine held. Null without a selection, and for one that is gone: the tree is stale then.
    const T_WALKER_ITEM* Selected();

    T_TREE_PATH SelectedPath() const;                   // or the wanted one
    void        Want(const T_TREE_PATH& path) { m_wanted = path; }
    bool        Select(const T_TREE_PATH& path);        // changes nothing when it leads nowhere
    bool        Select(const std::function<bool(const T_WALKER_ITEM&)>& matches);

private:
    friend struct cBranch;

    T_TREE_ENTRY*   SelectedEntry() const;
    T_TREE_PATH     PathOf(T_TREE_ENTRY* entry) const;
    T_TREE_ENTRY*   EntryAt(const T_TREE_PATH& path) const;
    bool            SelectEntry(T_TREE_ENTRY* entry);
    T_TEXTURE_BANK* Keep(T_TEXTURE_BANK* bank);

    t_Tree*                   m_tree = nullptr;
    T_TEXTURE_BANK*           m_icons = nullptr;
    std::deque<T_WALKER_ITEM> m_items;
    std::set<T_TEXTURE_BANK*> m_banks;      // one use of each that an entry shows
    T_TREE_PATH               m_wanted;
    bool                      m_isSorted = false;
    bool                      m_isStale = true;
};
