// Trees of entries that open and close, and search indexes that find an entry again after the tree was rebuilt.
#pragma once

#include "exec/core/text.h"
#include "intuition/gadget/gadget.h"

struct T_TREE_ENTRY;

constexpr uint32_t MAX_TREE_DEPTH = 32;     // of a recorded path; trees may be deeper

enum T_TREE_FLAGS : uint16_t
{
    TREE_RECOUNT = 0x40,                // entries were renamed: measure at the next display
};

struct t_Tree : t_Node
{
    T_LIST_OF<T_TREE_ENTRY> root;       // "Tree contents": T_TREE_ENTRY; lies where an entry has its children
    t_gadget                horizontal;
    t_gadget                vertical;
    int32_t                 current;    // line with the cursor, among those of open branches
    int32_t                 top;        // first visible line
    int32_t                 count;      // lines, at the last display
    uint16_t                visibleLines;
    uint16_t                widest;     // pixels; 0: measure again
    uint16_t                flags;      // T_TREE_FLAGS
};

enum T_TREE_ENTRY_FLAGS : uint16_t
{
    TREE_BRANCH   = 0x1,                // searched by FindTreeEntry
    TREE_OPEN     = 0x2,
    TREE_SELECTED = 0x4,
    TREE_BOLD     = 0x80,
    TREE_ITALICS  = 0x100,
};

struct T_TREE_ENTRY : t_Node
{
    T_LIST_OF<T_TREE_ENTRY> children;       // "Tree contents"
    t_List*                 parentList;     // that holds the entry
    STRING                  text;           // also the node's name
    T_TEXTURE_BANK*         iconBank;
    void*                   context;        // these two are the creator's own
    void*                   object;
    uint16_t                flags;          // T_TREE_ENTRY_FLAGS
    uint16_t                icon;
};

// The way down to an entry, from the top level.
struct T_BRANCHINFO
{
    T_TREE_ENTRY* path[MAX_TREE_DEPTH];
    uint32_t      depth;
};

struct T_TREE_INDEX_NODE : t_Node
{
    STRING   text;                      // also the node's name
    uint32_t occurrence;                // entries of that name before it
};

inline t_Tree* TreeOf(const t_gadget* gadget)
{
    return static_cast<t_Tree*>(gadget->data);
}

t_Node*       InitTree(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
T_TREE_ENTRY* NewBranch(t_List* list, T_TEXTURE_BANK* iconBank, const char* text, uint16_t icon);
void          RemoveTreeContents(t_Node* entry);        // destructor of entry lists, for EmptyList(list, 0)
T_TREE_ENTRY* GetBranchEntry(T_TREE_ENTRY* first, uint32_t line, T_BRANCHINFO* info);      // null behind the last line
uint32_t      GetBranchOffset(T_TREE_ENTRY* first, const T_TREE_ENTRY* entry, uint32_t* found);
T_TREE_ENTRY* FindTreeEntry(T_TREE_ENTRY* parent, const char* name);
void          DeselectTreeCurrentEntry(t_Tree* tree);
bool          OpenTreeBranch(T_TREE_ENTRY* entry);

t_List*       MakeTreeSearchIndex(t_Tree* tree, T_TREE_ENTRY* entry);
void          RemoveTreeSearchIndex(t_List* index);
T_TREE_ENTRY* SetTreeFromSearchIndex(t_Tree* tree, const t_List* index, uint32_t* complete);
