// Lists that each update of the sound system walks, while any call in it may take out any node.
#pragma once

#include "exec/core/list.h"

// Calls function(node) for all nodes of the list. Needs the sound system locked, and no other walk in progress.
void WalkUpdateList(t_List* list, void (*function)(t_Node* node));

void LeaveUpdateList(t_Node* node);
