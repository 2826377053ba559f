// What the sources of the title bar share.
#pragma once

#include "intuition/parts/title_bar.h"
#include "intuition/window/window.h"

void AddStandardTitleObjects(t_Window* window, T_TITLEBAR_HANDLER* bar);
bool IsMaximisedChild(const t_Window* window);      // its buttons are in the parent's menu strip

T_RPOS   GetTitleRect(const t_Window* window, const T_TITLEBAR_HANDLER* bar);
void     DrawTitleBar(t_Handler* bar);
uint32_t TitleBarMouse(T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message);
void     EndTitleBarDrag(T_TITLEBAR_HANDLER* bar);
