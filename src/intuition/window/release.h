// Giving memory back late. A message function may close the very window, gadget or menu that called it, so what is
// closed is marked and unlinked at once, but stays readable until the outermost display pass ends.
#pragma once

#include "exec/core/list.h"

void FreeLater(void* block);            // engine memory; null does nothing
void CallLater(void (*function)(void* data), void* data);       // before blocks given to FreeLater after this are freed
void ReleaseNode(t_Node* node);         // marks it NODE_RELEASED, unlinks it, frees it later

// Deletes a window part or a display handler, in place of DelHandler; fits as a list's destructor.
// Until its memory goes it answers nothing.
void ReleaseHandler(t_Node* handler);

void EnterDisplayPass();
void LeaveDisplayPass();                // the outermost one frees what was released
void FreeReleased();                    // at shut-down
uint32_t DisplayPassDepth();            // 0 outside of all passes

// The nodes that are still in their list when their turn comes: the body may close any of them.
// Works because a released node keeps its links.
template <class T, t_Node* t_Node::*Step>
struct T_LIVE_NODES
{
    struct Iterator
    {
        t_Node* node;

        void SkipReleased()
        {
            while (node->*Step && node->type == NODE_RELEASED)
                node = node->*Step;
        }
        T*        operator*() const { return static_cast<T*>(node); }
        bool      operator!=(const Iterator&) const { return node->*Step != nullptr; }
        Iterator& operator++()
        {
            node = node->*Step;
            SkipReleased();
            return *this;
        }
    };

    t_Node* first;

    Iterator begin() const
    {
        Iterator iterator{first};
        iterator.SkipReleased();
        return iterator;
    }
    Iterator end() const { return {}; }
};

template <class T>
T_LIVE_NODES<T, &t_Node::succ> LiveNodesOf(const t_List& list)
{
    return {list.head};
}

template <class T>
T_LIVE_NODES<T, &t_Node::pred> LiveNodesBackwards(const t_List& list)
{
    return {list.tailPred};
}
