// Finding, visiting, sorting and checking the nodes of a list.
#include "exec/core/list.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "exec/core/text.h"
#include "exec/exec_base.h"

// --- Finding

t_Node* FindNode(const t_Node* start, const char* name)
{
    if (!name)
        return nullptr;
    // The head of an empty list is its tail node, whose succ is null, so the loop ends before it
    // reads a name. To search on after a match, start at the match's succ.
    for (const t_Node* node = start; node->succ; node = node->succ)
    {
        if (node->name && CompareNoCase(node->name, name) == 0)
            return const_cast<t_Node*>(node);
    }
    return nullptr;
}

// Looks only where the text's first character first occurs in the name.
static bool NameHolds(const char* name, const char* text)
{
    while (*name && ToLowerChar(*name) != ToLowerChar(*text))
        ++name;
    while (*text && ToLowerChar(*name) == ToLowerChar(*text))
    {
        ++name;
        ++text;
    }
    // An empty text passes for every name, so FindNodePartial then returns the first node that has
    // a name at all.
    return *text == 0;
}

t_Node* FindNodePartial(const t_Node* start, const char* text)
{
    if (!text)
        return nullptr;
    for (const t_Node* node = start; node->succ; node = node->succ)
    {
        if (node->name && NameHolds(node->name, text))
            return const_cast<t_Node*>(node);
    }
    return nullptr;
}

// A record whose first word after the node is a pointer.
struct T_DATA_NODE : t_Node
{
    void* data;
};

t_Node* FindNodeFromData(const t_List* list, const void* data)
{
    for (T_DATA_NODE* node : NodesOf<T_DATA_NODE>(*list))
    {
        if (node->data == data)
            return node;
    }
    return nullptr;
}

// Looks to both sides at once: most nodes asked about were just added at an end.
t_List* FindListFromNode(const t_Node* node)
{
    const t_Node* before = node;
    const t_Node* after  = node;
    // The node must be linked. The walk ends because the head node's pred and the tail node's succ
    // are both the header's null tail field: from the third of 100 nodes, the head node is reached
    // in three steps.
    while (before->pred && after->succ)
    {
        before = before->pred;
        after  = after->succ;
    }
    const bool  atHead = !before->pred;
    const char* end    = reinterpret_cast<const char*>(atHead ? before : after);
    // The end nodes lie inside the header, the head node at field head and the tail node at field
    // tail, so taking off that field's offset gives the list's address.
    return reinterpret_cast<t_List*>(const_cast<char*>(end) - (atHead ? offsetof(t_List, head) : offsetof(t_List, tail)));
}

t_Node* FindFirstNode(const t_Node* node)
{
    const t_List* list = FindListFromNode(node);
    // Only an end node can lead to an empty list, for instance when list.head of an empty list was
    // passed. It comes back unchanged.
    return IsListEmpty(list) ? const_cast<t_Node*>(node) : list->head;
}

t_Node* FindLastNode(const t_Node* node)
{
    const t_List* list = FindListFromNode(node);
    return IsListEmpty(list) ? const_cast<t_Node*>(node) : list->tailPred;
}

// --- Counting

template <class Node, class List>
static uint32_t CountNodes(const List* list)
{
    uint32_t count = 0;
    for (const Node* node = list->head; node->succ; node = node->succ)
        ++count;
    return count;
}

// Counts from 0 and stops at the last node: of three nodes, index 1 gives the second and index 7
// the third. Null only for an empty list.
template <class Node, class List>
static Node* StepNodes(const List* list, uint32_t index)
{
    Node* node = list->head;
    if (!node->succ)
        return nullptr;
    while (index-- > 0 && node->succ->succ)
        node = node->succ;
    return node;
}

uint32_t CountListEntries(const t_List* list)
{
    return CountNodes<t_Node>(list);
}

uint32_t CountSListEntries(const t_sList* list)
{
    return CountNodes<t_sNode>(list);
}

t_Node* StepListEntries(const t_List* list, uint32_t index)
{
    return StepNodes<t_Node>(list, index);
}

t_sNode* StepSListEntries(const t_sList* list, uint32_t index)
{
    return StepNodes<t_sNode>(list, index);
}

int32_t GetNodePosition(const t_List* list, const t_Node* node)
{
    // Null gives 0, just as the first node does; -1 means a node that was looked for and not
    // found.
    if (!node)
        return 0;

    int32_t position = 0;
    for (const t_Node* each : NodesOf<t_Node>(*list))
    {
        if (each == node)
            return position;
        ++position;
    }
    return -1;
}

// --- Visiting and sorting

uintptr_t ApplyFuncToList(t_List* list, uintptr_t (*function)(t_Node*))
{
    uintptr_t result = 0;
    // The range holds the next node before the call, so the function may free its own node but not
    // the one after it. The last call's result is returned, 0 for an empty list.
    for (t_Node* node : NodesOf<t_Node>(*list))
        result = function(node);
    return result;
}

uintptr_t ApplyFuncToListData(t_List* list, uintptr_t (*function)(t_Node*, void*), void* data)
{
    uintptr_t result = 0;
    for (t_Node* node : NodesOf<t_Node>(*list))
        result = function(node, data);
    return result;
}

uintptr_t ApplyFuncToPtrList(t_List* list, uintptr_t (*function)(void*))
{
    uintptr_t result = 0;
    for (T_DATA_NODE* node : NodesOf<T_DATA_NODE>(*list))
        result = function(node->data);
    return result;
}

void SortList(t_Node* first, bool (*outOfOrder)(const t_Node* earlier, const t_Node* later))
{
    std::vector<t_Node*> nodes;
    t_Node*              tail = first;
    for (; tail->succ; tail = tail->succ)
        nodes.push_back(tail);

    // Read before the relinking overwrites it. Nodes in front of first keep their places, so a
    // list can be sorted from the middle on.
    t_Node* last = first->pred;
    // a belongs before b when the order b, a would be wrong. The function must return false for
    // equals, or the sort's behavior is undefined.
    std::stable_sort(nodes.begin(), nodes.end(), [=](const t_Node* a, const t_Node* b) { return outOfOrder(b, a); });
    for (t_Node* node : nodes)
    {
        last->succ = node;
        node->pred = last;
        last       = node;
    }
    // When tail is the list's tail node, setting its pred also updates the header's tailPred.
    last->succ = tail;
    tail->pred = last;
}

static bool CompareNodeNames(const t_Node* earlier, const t_Node* later)
{
    return CompareNoCase(earlier->name ? earlier->name : "", later->name ? later->name : "") > 0;
}

void SortListByName(t_Node* first)
{
    SortList(first, CompareNodeNames);
}

// --- Integrity

uintptr_t CheckAllListIntegrity(uintptr_t (*function)(t_Node* list))
{
    return ApplyFuncToList(&_ExecBase.anchor, function);
}

t_Node* TestListIntegrity(t_List* list)
{
    for (t_Node* node = list->head; node->succ; node = node->succ)
    {
        // For the first node pred is the head node, so this also checks the header's own head and
        // tailPred.
        if (node->pred->succ != node || node->succ->pred != node)
        {
            // Set first, so that GetErrorList already names the list while ExecError runs.
            SetErrorList(list);
            ExecError(ERROR_LIST, 1, node);
            return node;
        }
    }
    return nullptr;
}

void SetErrorList(t_List* list)
{
    _ExecBase.errorList = list;
}

t_List* GetErrorList()
{
    return _ExecBase.errorList;
}
