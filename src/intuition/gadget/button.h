// Push buttons, buttons that show a texture, and areas that the application draws itself.
#pragma once

#include "intuition/gadget/gadget.h"

t_Node*  InitButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
uint32_t ControlButton(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
void     DisplayButton(t_Window* window, t_gadget* gadget);

struct T_IMAGE_BUTTON
{
    T_RESOURCE* texture;            // the application's; null draws nothing
};
t_Node* InitImageButton(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
void    SetImageButtonTexture(t_gadget* gadget, T_RESOURCE* texture);

t_Node*  InitUserGadget(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
uint32_t ControlUserGadget(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);

void HoldWhileOver(t_Window* window, void* gadget);     // held callback: pressed only while the pointer is on it
