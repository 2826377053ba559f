/*
 * Implements doubly linked lists whose header doubles as a marker node at both ends, so linking
 * and unlinking need no special case for the first or last node. An empty list has its head on the
 * tail marker and its tailPred on the head marker. Nodes carry their own links and can be in one
 * list at a time through them. The New functions allocate and link a record, and DelNode and
 * DelNameNode unlink and free it. Nothing here takes a lock, so callers that share a list must
 * hold one.
 */
#include "exec/core/list.h"

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"

constexpr uint16_t NODE_TYPE_LIST = 9;

// The header's words head, tail, tailPred seen as the node before the first one,
static t_Node* HeadNode(t_List* list)
{
    // Works only while succ and pred are the first two words of a node, matching head and tail
    // here and tail and tailPred below.
    return reinterpret_cast<t_Node*>(&list->head);
}

// and from the second word on as the node behind the last one.
static t_Node* TailNode(t_List* list)
{
    return reinterpret_cast<t_Node*>(&list->tail);
}

static void MakeEmpty(t_List* list)
{
    list->head     = TailNode(list);
    // This stays null for good: it is the succ of the tail marker, by which walks recognise the
    // end.
    list->tail     = nullptr;
    list->tailPred = HeadNode(list);
}

// --- Setting up and tearing down

void InitList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t listType)
{
    MakeEmpty(list);
    list->name       = name;
    list->destructor = destructor;
    list->user       = 0;
    list->flags      = 0;
    list->listType   = listType;
}

void InitSimpleList(t_List* list)
{
    InitList(list, "List", nullptr, 0);
}

void InitSList(t_sList* list)
{
    list->head     = reinterpret_cast<t_sNode*>(&list->tail);
    list->tail     = nullptr;
    list->tailPred = reinterpret_cast<t_sNode*>(&list->head);
}

void AddList(t_List* list, const char* name, t_NodeDestructor destructor, uint16_t listType)
{
    // Linking comes first, and InitList leaves the header's own succ and pred alone, so the list
    // stays in the anchor.
    AddTail(&_ExecBase.anchor, list);
    list->type     = NODE_TYPE_LIST;
    list->priority = 0;
    InitList(list, name, destructor, listType);
}

void EmptyList(t_List* list, size_t nodeSize)
{
    // Nobody here may free these nodes: they are let go.
    if (!list->destructor && nodeSize == 0)
        MakeEmpty(list);

    while (!IsListEmpty(list))
    {
        t_Node* node = list->head;
        if (list->destructor)
            list->destructor(node);
        // A destructor may have unlinked the node already, hence the look at the head. With
        // nodeSize 0 the destructor must unlink it itself, or the loop would meet the same node
        // again. The size is only tested for zero.
        if (nodeSize != 0 && list->head == node)
            DelNode(node);
    }
}

void EmptySList(t_sList* list, void (*function)(t_sNode*), size_t nodeSize)
{
    if (!function && nodeSize == 0)
        InitSList(list);

    while (t_sNode* node = list->head->succ ? list->head : nullptr)
    {
        if (function)
            function(node);
        if (nodeSize != 0 && list->head == node)
        {
            node->pred->succ = node->succ;
            node->succ->pred = node->pred;
            FreeMem(node);
        }
    }
}

void SubList(t_List* list, size_t nodeSize)
{
    // The header itself is not freed, only taken out of the list it was added to.
    EmptyList(list, nodeSize);
    SubNode(list);
}

// --- Linking

void InsertNode(t_Node* after, t_Node* node)
{
    // The old successor is read before after->succ is overwritten in the last step.
    node->succ        = after->succ;
    node->pred        = after;
    after->succ->pred = node;
    after->succ       = node;
}

void InsertNodeBefore(t_Node* node, t_Node* before)
{
    // Mind the argument order: here the new node comes first, in InsertNode it comes second.
    InsertNode(before->pred, node);
}

void AddHead(t_List* list, t_Node* node)
{
    InsertNode(HeadNode(list), node);
}

void AddTail(t_List* list, t_Node* node)
{
    InsertNode(list->tailPred, node);
}

void AddQueue(t_List* list, t_Node* node)
{
    t_Node* lower = list->head;
    // Keeps priorities descending and equals in order of arrival: adding a 3 to 5, 3, 3, 1 puts it
    // just before the 1.
    while (lower->succ && lower->priority >= node->priority)
        lower = lower->succ;
    InsertNodeBefore(node, lower);
}

void AddSTail(t_sList* list, t_sNode* node)
{
    node->succ           = reinterpret_cast<t_sNode*>(&list->tail);
    node->pred           = list->tailPred;
    list->tailPred->succ = node;
    list->tailPred       = node;
}

void ReplaceNode(t_Node* node, t_Node* old)
{
    // The old node keeps its links but no longer belongs to the list, so it must not be unlinked
    // afterwards.
    node->succ      = old->succ;
    node->pred      = old->pred;
    old->pred->succ = node;
    old->succ->pred = node;
}

void SubNode(t_Node* node)
{
    // The node's own links stay as they were, so the node must be in a list when this is called.
    node->pred->succ = node->succ;
    node->succ->pred = node->pred;
}

t_Node* SubHead(t_List* list)
{
    if (IsListEmpty(list))
        return nullptr;
    t_Node* node = list->head;
    SubNode(node);
    return node;
}

void TransferList(t_List* from, t_List* to)
{
    // An empty source has its head and tailPred on its own markers, and joining those would tie
    // its header into the target.
    if (IsListEmpty(from))
        return;

    // Moves the whole chain without visiting its nodes: A, B in the target and C, D in the source
    // give A, B, C, D.
    from->head->pred     = to->tailPred;
    to->tailPred->succ   = from->head;
    from->tailPred->succ = TailNode(to);
    to->tailPred         = from->tailPred;
    MakeEmpty(from);
}

// --- Records from engine memory

static t_Node* AllocNode(size_t size, const char* name)
{
    t_Node* node = static_cast<t_Node*>(AllocMemC(size));
    // The pointer is stored as it is, so the text must live as long as the node.
    if (node)
        node->name = name;
    return node;
}

t_Node* NewHead(t_List* list, size_t size, const char* name)
{
    t_Node* node = AllocNode(size, name);
    if (node)
        AddHead(list, node);
    else
        ENGINE_FAULT("NewHead: Could not allocate %d in list %s", static_cast<int>(size), list->name);
    return node;
}

t_Node* NewTail(t_List* list, size_t size, const char* name)
{
    t_Node* node = AllocNode(size, name);
    if (node)
        AddTail(list, node);
    else
        ENGINE_FAULT("NewTail: Could not allocate %d in list %s", static_cast<int>(size), list->name);
    return node;
}

t_Node* NewQueue(t_List* list, size_t size, const char* name, int16_t priority)
{
    t_Node* node = AllocNode(size, name);
    if (node)
    {
        node->priority = priority;
        AddQueue(list, node);
    }
    // Null when allocation failed; unlike NewHead and NewTail, this raises no ENGINE_FAULT itself.
    return node;
}

t_sNode* NewSTail(t_sList* list, size_t size)
{
    t_sNode* node = static_cast<t_sNode*>(AllocMemC(size));
    if (node)
        AddSTail(list, node);
    return node;
}

T_NAME_NODE* NewNameTail(t_List* list, const char* name, void* data)
{
    T_NAME_NODE* node = NewTailOf<T_NAME_NODE>(list, nullptr);
    if (!node)
        return nullptr;

    // The copy belongs to the node and is freed by DelNameNode; DelNode alone would leave it
    // allocated.
    char* copy = nullptr;
    allocString(name, &copy, &node->nameSize);
    node->name = copy;
    node->data = data;
    return node;
}

void DelNode(t_Node* node)
{
    SubNode(node);
    node->type = NODE_RELEASED;
    FreeMem(node);
}

void DelNameNode(t_Node* node)
{
    // The name must come from engine memory, so nodes that carry a literal go to DelNode instead.
    if (node->name)
        FreeMem(const_cast<char*>(node->name));
    node->name = nullptr;
    DelNode(node);
}
