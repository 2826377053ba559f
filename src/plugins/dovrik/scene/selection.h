// The selected objects, as the list that viewports centre and fit on.
#pragma once

#include <vector>

#include "exec/core/list.h"

struct t_object;

class cSelection
{
public:
    cSelection() { InitList(&m_list, "Active", DelNameNode, 0); }
    // A copied list would share its nodes with the first one, and a change through either would
    // upset the other.
    cSelection(const cSelection&) = delete;
    cSelection& operator=(const cSelection&) = delete;

    void Add(t_object* object);
    void Toggle(t_object* object);
    void Clear() { EmptyList(&m_list, 0); }

    bool                   Has(const t_object* object) const { return FindNodeFromData(&m_list, object); }
    bool                   IsEmpty() const { return IsListEmpty(&m_list); }
    std::vector<t_object*> Objects() const;
    // The list itself, not a copy: whatever is changed through it changes the selection.
    t_List*                List() { return &m_list; }

private:
    t_List m_list;
};
