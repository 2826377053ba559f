// Picking colours from the screen: the window captures the mouse until a colour is taken or Escape is pressed.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "intuition/window/message.h"

void     StartColourPicking(t_Window* window);
void     EndColourPicking(t_Window* window);            // does nothing when the window isn't picking
bool     IsPickingColour(const t_Window* window);
uint32_t ReadPickedColour(const T_MOUSE_MSG* message);  // 0xAARRGGBB, opaque

// Escape gives the captured mouse and the pointer's picture back. All other keys are kept from the windows meanwhile.
t_Handler* NewCancelHandler(t_Window* window);
