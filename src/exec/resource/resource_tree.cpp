// Walks over resources that have others below them.
#include "exec/resource/resource.h"

namespace
{
// Null for a resource without others below it.
t_List* SubResourcesOf(T_RESOURCE* resource)
{
    return resource->flags & RES_HIERARCHICAL ? &static_cast<T_HRESOURCE*>(resource)->subResources : nullptr;
}

// A record made from zero bytes has no list yet.
void PrepareSubResources(T_HRESOURCE* resource)
{
    // A list that is in use has a head. Initialising it again would lose the nodes in it.
    if (!resource->subResources.head)
        InitSimpleList(&resource->subResources);
}
}

void MoveToSubResources(T_HRESOURCE* parent, T_HRESOURCE* child)
{
    PrepareSubResources(parent);
    PrepareSubResources(child);
    // The child must stand in some list at this point. It leaves that list before AddTail, because
    // a node has one pair of links for both.
    SubNode(child);
    AddTail(&parent->subResources, child);
    // From now on SubResourcesOf hands out the child's list, which is why it was prepared above
    // even if it stays empty.
    child->flags |= RES_HIERARCHICAL;
    child->parent = parent;
}

// Every resource of such a list may have others below it, marked or not.
void ApplyFuncToHList(t_List* list, void (*function)(T_RESOURCE*))
{
    for (T_HRESOURCE* resource : NodesOf<T_HRESOURCE>(*list))
    {
        // A null head means a list that was not initialised, and walking it would follow a null
        // pointer.
        if (resource->subResources.head)
            ApplyFuncToHList(&resource->subResources, function);
        function(resource);
    }
}

void ApplyFuncToResourceTree(T_RESOURCE* resource, void (*function)(T_RESOURCE*))
{
    // Children go before their parent: for A with B and C below it, the order is B, C, A.
    if (t_List* subResources = SubResourcesOf(resource))
        ApplyFuncToResourceList(subResources, function);
    function(resource);
}

void ApplyFuncToResourceList(t_List* list, void (*function)(T_RESOURCE*))
{
    for (T_RESOURCE* resource : NodesOf<T_RESOURCE>(*list))
        ApplyFuncToResourceTree(resource, function);
}

void ApplyFuncToHListData(T_RESOURCE* resource, void (*function)(T_RESOURCE*, uintptr_t), uintptr_t user)
{
    if (t_List* subResources = SubResourcesOf(resource))
        for (T_RESOURCE* child : NodesOf<T_RESOURCE>(*subResources))
            ApplyFuncToHListData(child, function, user);
    function(resource, user);
}

T_RESOURCE* FindResourceInTree(t_Node* first, const char* name)
{
    // The whole level is searched before going deeper, so a name here wins over the same name
    // further down.
    if (t_Node* found = FindNode(first, name))
        return static_cast<T_RESOURCE*>(found);
    // The node without a successor is the list's end and no resource. An empty list therefore
    // gives no steps.
    for (t_Node* node = first; node->succ; node = node->succ)
        if (t_List* subResources = SubResourcesOf(static_cast<T_RESOURCE*>(node)))
            if (T_RESOURCE* found = FindResourceInTree(subResources->head, name))
                return found;
    return nullptr;
}

uint32_t CountResourcesInTree(t_List* list)
{
    uint32_t count = 0;
    for (T_RESOURCE* resource : NodesOf<T_RESOURCE>(*list))
    {
        const t_List* subResources = SubResourcesOf(resource);
        // One for the resource itself plus those below: two resources, one of them with three
        // children, make 5.
        count += 1 + (subResources ? CountResourcesInTree(const_cast<t_List*>(subResources)) : 0);
    }
    return count;
}
