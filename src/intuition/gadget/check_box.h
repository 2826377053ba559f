// Check boxes and radio buttons. A radio group is all radio buttons of one list with the same item code.
#pragma once

#include "intuition/gadget/gadget.h"

t_Node* InitCheckBox(t_gadget* gadget, const T_GADGETOBJECTINIT* init);        // value: 0 or 1
t_Node* InitRadioButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init);     // value: 0, or the chosen one's place in its group from 1
void    SelectRadioButton(t_gadget* gadget);
