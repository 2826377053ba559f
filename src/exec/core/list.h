// The engine's one container: doubly linked lists whose header doubles as the two end nodes,
// so that no operation has a special case for the ends. Almost every engine record begins with a t_Node.
// Lists take no locks: whoever owns a list, or the semaphore that guards it, changes it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>

constexpr uint16_t NODE_RELEASED = 0xFFFF;

struct t_Node
{
    t_Node*     succ;       // null in the list's tail node only
    t_Node*     pred;
    const char* name;       // owned by whoever set it
    uint16_t    type;       // NODE_RELEASED once the record was given up
    int16_t     priority;   // higher comes first in a queue
};

using t_NodeDestructor = void (*)(t_Node* node);

struct t_List : t_Node
{
    t_Node*          head;          // first node, or the address of tail when the list is empty
    t_Node*          tail;          // always null
    t_Node*          tailPred;      // last node, or the address of head when the list is empty
    t_NodeDestructor destructor;    // called for each node when the list is emptied; may be null
    uintptr_t        user;
    uint16_t         flags;
    uint16_t         listType;
};

// A node and a list without name and type.
struct t_sNode
{
    t_sNode* succ;
    t_sNode* pred;
};

struct t_sList
{
    t_sNode* head;
    t_sNode* tail;
    t_sNode* tailPred;
};

// A node that owns its name.
struct T_NAME_NODE : t_Node
{
    void*    data;
    uint32_t nameSize;      // bytes of the name copy, terminator included
};

// Every node of a list as T, in order: for (t_Window* window : NodesOf<t_Window>(list)).
// The body may unlink or free the node it is given.
template <class T, class Node>
struct T_NODE_RANGE
{
    struct Iterator
    {
        Node* node;
        Node* next;

        T*        operator*() const { return static_cast<T*>(node); }
        bool      operator!=(const Iterator&) const { return next != nullptr; }
        Iterator& operator++()
        {
            node = next;
            next = node->succ;
            return *this;
        }
    };

    Node* first;

    Iterator begin() const { return {first, first->succ}; }
    Iterator end() const { return {}; }
};

template <class T>
T_NODE_RANGE<T, t_Node> NodesOf(const t_List& list)
{
    return {list.head};
}

template <class T>
T_NODE_RANGE<T, t_sNode> NodesOf(const t_sList& list)
{
    return {list.head};
}

// A list whose nodes are all T: for (t_Window* child : window->children).
template <class T>
struct T_LIST_OF : t_List
{
    auto begin() const { return T_NODE_RANGE<T, t_Node>{head}.begin(); }
    auto end() const { return T_NODE_RANGE<T, t_Node>{head}.end(); }
};

// Several, whatever is in them: for (t_List* list : T_LISTS{&windows, &scenes}).
using T_LISTS = std::initializer_list<t_List*>;

template <class T, class Known>
void NodesOf(const T_LIST_OF<Known>& list) = delete;        // it knows its nodes itself

// The first real node as T, or null when the list is empty.
template <class T = t_Node>
T* FirstOf(const t_List& list)
{
    return list.head->succ ? static_cast<T*>(list.head) : nullptr;
}

template <class T>
T* FirstOf(const T_LIST_OF<T>& list)
{
    return FirstOf<T>(static_cast<const t_List&>(list));
}

// The node after this one as T, or null after the last.
template <class T>
T* NextOf(const T* node)
{
    return node->succ->succ ? static_cast<T*>(node->succ) : nullptr;
}

inline bool IsListEmpty(const t_List* list)
{
    return list->head->succ == nullptr;
}

// --- Setting up and tearing down
void InitList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t listType);
void InitSimpleList(t_List* list);
void InitSList(t_sList* list);
void AddList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t listType);  // also listed in "Anchor"

// Calls the destructor for the first node until the list is empty. With a node size other than 0 the node is
// then unlinked and freed here; with 0 the destructor does that itself.
void EmptyList(t_List* list, size_t nodeSize);
void EmptySList(t_sList* list, void (*function)(t_sNode*), size_t nodeSize);
void SubList(t_List* list, size_t nodeSize);

// --- Linking
void    AddHead(t_List* list, t_Node* node);
void    AddTail(t_List* list, t_Node* node);
void    AddQueue(t_List* list, t_Node* node);           // by priority; among equals the newest comes last
void    AddSTail(t_sList* list, t_sNode* node);
void    InsertNode(t_Node* after, t_Node* node);
void    InsertNodeBefore(t_Node* node, t_Node* before);
void    ReplaceNode(t_Node* node, t_Node* old);
void    SubNode(t_Node* node);
t_Node* SubHead(t_List* list);                          // null when the list is empty
void    TransferList(t_List* from, t_List* to);

// --- Records from engine memory, cleared and linked. Null when no memory is left.
t_Node*      NewHead(t_List* list, size_t size, const char* name);
t_Node*      NewTail(t_List* list, size_t size, const char* name);
t_Node*      NewQueue(t_List* list, size_t size, const char* name, int16_t priority);
t_sNode*     NewSTail(t_sList* list, size_t size);
T_NAME_NODE* NewNameTail(t_List* list, const char* name, void* data = nullptr);
void         DelNode(t_Node* node);
void         DelNameNode(t_Node* node);

template <class T>
T* NewTailOf(t_List* list, const char* name)
{
    return static_cast<T*>(NewTail(list, sizeof(T), name));
}

template <class T>
T* NewSTailOf(t_sList* list)
{
    return static_cast<T*>(NewSTail(list, sizeof(T)));
}

// --- Finding. Names are compared without regard to ASCII case; start is a list's first node (list.head).
t_Node*  FindNode(const t_Node* start, const char* name);
t_Node*  FindNodePartial(const t_Node* start, const char* text);
t_Node*  FindNodeFromData(const t_List* list, const void* data);    // for records whose first word after the node is a pointer
t_Node*  FindFirstNode(const t_Node* node);
t_Node*  FindLastNode(const t_Node* node);
t_List*  FindListFromNode(const t_Node* node);
uint32_t CountListEntries(const t_List* list);
uint32_t CountSListEntries(const t_sList* list);
t_Node*  StepListEntries(const t_List* list, uint32_t index);       // the last node when the index is too large
t_sNode* StepSListEntries(const t_sList* list, uint32_t index);
int32_t  GetNodePosition(const t_List* list, const t_Node* node);   // -1 when absent

// --- Visiting and sorting. The function may unlink or free the node it is given.
uintptr_t ApplyFuncToList(t_List* list, uintptr_t (*function)(t_Node*));
uintptr_t ApplyFuncToListData(t_List* list, uintptr_t (*function)(t_Node*, void*), void* data);
uintptr_t ApplyFuncToPtrList(t_List* list, uintptr_t (*function)(void*));
void      SortList(t_Node* first, bool (*outOfOrder)(const t_Node* earlier, const t_Node* later));
void      SortListByName(t_Node* first);

// --- Integrity
uintptr_t CheckAllListIntegrity(uintptr_t (*function)(t_Node* list));
t_Node*   TestListIntegrity(t_List* list);      // null, or the first node with broken links
void      SetErrorList(t_List* list);
t_List*   GetErrorList();
