// What the window handler does for its windows: handing out input, layout and drawing.
#pragma once

#include "intuition/window/window.h"

void AskForLayout();                            // before the next window is drawn
bool TakesOverFocus(const t_Window* window);    // when the active window goes away
void FitMaximisedWindow(t_Window* window);      // to its area, with the messages of a move
void RefitMaximisedChildren(t_Window* parent);
void FitToNewFrames(t_List* windows);           // title bars, menus and the task bar leave another area: as after a change of size
void ChooseMaximisedChild(t_Window* parent);    // the front one; its buttons are in the parent's menu strip
void KeepPointerInReach(const t_Window* window);        // while it is dragged: where the window may be
void ForgetRequesterWindow(t_Window* window);           // it closes: as an owner, and as a requester
void SendToWindowParts(t_Window* window, uint32_t command, const void* argument);      // its children's too

uint32_t RouteMouse(T_WINDOW_HANDLER* handler, T_MOUSE_MSG* message);
uint32_t RouteKey(uint32_t command, T_KEY_MSG* message);
uint32_t RouteHover(T_WINDOW_HANDLER* handler, T_MOUSE_MSG* message);

void LayoutWindows(T_WINDOW_HANDLER* handler);
void DrawWindows(t_Handler* handler);           // the refresh function: one display pass

void AddLayoutTime();                           // "Window reconstruct" among the times that the tools list

// Placed in its parent's user area, and clipped to it.
inline bool IsInParent(const t_Window* window) { return (window->flags & WF_CLIP_PARENT) && window->parent; }

// Cuts a rectangle to what the window may use of the screen.
void   ClipToParents(const t_Window* window, T_RPOS* rect);
void   GetWindowImagePosition(const t_Window* window, int32_t* x, int32_t* y);
