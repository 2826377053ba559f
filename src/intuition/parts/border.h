// Window borders: a frame on the chosen edges; dragging an edge or a corner resizes the window.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/table.h"
#include "exec/core/types.h"

struct T_REBUILD_NODE;
struct T_TITLEBAR_HANDLER;
struct t_Window;

enum T_EDGES : uint16_t
{
    EDGE_TOP    = 0x1,
    EDGE_LEFT   = 0x2,
    EDGE_RIGHT  = 0x4,
    EDGE_BOTTOM = 0x8,
    EDGES_ALL   = 0xF,
};

struct T_BORDER_HANDLER : t_Handler
{
    T_TABLE_OF<T_RPOS>  top, left, right, bottom;   // visible pieces, T_RPOS
    T_TITLEBAR_HANDLER* titleBar;                   // looked up at a press
    T_REBUILD_NODE*     rebuild;
    int16_t             dragX, dragY;               // grabbed edge minus pointer
    uint16_t            zone;                       // T_BORDER_ZONE being dragged
    uint16_t            edges;                      // T_EDGES that are there
};

T_BORDER_HANDLER* NewBorderHandler(t_Window* window);
void              RemoveBorderEdge(t_Window* window, uint16_t edges);

// Drags the sides of a zone to a point while the others stay. Returns how far the top-left corner moved up and left.
uint32_t GenericResize(T_RPOS* rect, int16_t minWidth, int16_t minHeight, int16_t x, int16_t y, uint16_t zone);    // dx << 16 | dy
