// Text labels and titled frames around other gadgets.
#pragma once

#include "intuition/gadget/gadget.h"

t_Node* InitTextGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
t_Node* InitGroupGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    DisplayTextGadget(t_Window* window, t_gadget* gadget);
void    DisplayGroupGadget(t_Window* window, t_gadget* gadget);
