/*
 * Keeps the selected objects in a list without duplicates, in the order in which they were added.
 */
#include "plugins/dovrik/scene/selection.h"

#include "vision/scene/object.h"

void cSelection::Add(t_object* object)
{
    if (!Has(object))
        NewNameTail(&m_list, object->name, object);
}

void cSelection::Toggle(t_object* object)
{
    if (t_Node* node = FindNodeFromData(&m_list, object))
        DelNameNode(node);
    else
        Add(object);
}

std::vector<t_object*> cSelection::Objects() const
{
    // A copy, so the selection may change while the caller goes through it.
    std::vector<t_object*> objects;
    for (const T_NAME_NODE* node : NodesOf<T_NAME_NODE>(m_list))
        objects.push_back(static_cast<t_object*>(node->data));
    return objects;
}
