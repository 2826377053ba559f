// Tool windows docked along the sides of a window.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/types.h"

struct t_Window;
struct T_REBUILD_NODE;

enum T_DOCK_SIDE : uint32_t
{
    DOCK_TOP      = 1,
    DOCK_RIGHT    = 2,
    DOCK_BOTTOM   = 4,
    DOCK_LEFT     = 8,
    DOCK_RELAYOUT = 0x100000,       // the docked windows are fitted in the next display pass
};

struct T_DOCK : t_Handler           // "DockTop", "DockRight", "DockBottom" or "DockLeft" among the owner's parts
{
    uint32_t        side;           // T_DOCK_SIDE
    t_Window*       container;      // its children are the docked windows
    t_Window*       current;        // the one in front
    T_REBUILD_NODE* rebuild;
    T_RPOS          place;          // that the owner leaves for the container, on the screen
    int16_t         width, height;  // the largest of the docked windows
};

bool      DockWindow(t_Window* window, uint32_t side, uint32_t containerFlags);
t_Window* FindDockedWindow(t_Window* owner, const char* name);      // and brings it to the front

// --- For the windows themselves
T_DOCK* DockOf(const t_Window* container);                  // null for any other window
void    LeaveDock(t_Window* window, t_Window* container);   // it closes or has got another parent; the last one closes the container
void    RemoveDockOf(t_Window* container);                  // it closes: its owner has the room again
