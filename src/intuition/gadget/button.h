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

// --- Held callbacks
void HoldWhileOver(t_Window* window, void* gadget);     // pressed only while the pointer is on it

// With GADGET_FLAGS_REPORT_DRAG it also reports the press again in every display pass.
template <uint16_t press>
void HoldAndReport(t_Window* window, void* held)
{
    t_gadget* gadget = static_cast<t_gadget*>(held);
    HoldWhileOver(window, held);
    if (gadget->flags & GADGET_FLAGS_REPORT_DRAG)
        SendGadgetMessage(window, gadget, press);
}

// Enter clicks, Space presses and clicks when it comes up; the hold callback runs in between. False for other keys.
bool ClickByKey(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message, void (*hold)(t_Window* window, void* gadget));
