/*
 * Walks a list while its nodes may leave through LeaveUpdateList, which moves the walk's shared
 * next pointer past a leaving node.
 */
#include "sound/update_list.h"

static t_Node* s_next;      // in the walk; null outside one

void WalkUpdateList(t_List* list, void (*function)(t_Node* node))
{
    s_next = list->head;
    while (s_next->succ)
    {
        t_Node* node = s_next;
        s_next       = node->succ;
        function(node);
    }
    s_next = nullptr;
}

void LeaveUpdateList(t_Node* node)
{
    if (node == s_next)
        s_next = node->succ;
    SubNode(node);
}
