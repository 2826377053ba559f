// Column headers across the top of a window's user area. Their edges can be dragged; a click reports the column's
// item code.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"
#include "exec/core/list.h"

struct t_Window;
struct T_REBUILD_NODE;

constexpr int16_t MIN_COLUMN_WIDTH = 8;

using T_DIVIDER_LAYOUT = void (*)(t_Window* window, const int16_t* widths);

struct T_DIVIDER_COLUMN : t_Node        // the name is the title; null marks a free column
{
    uint32_t itemCode;
    int16_t  width;                     // pixels
    uint16_t pressed;
};

struct T_DIVIDER_INIT
{
    uint32_t itemCode;
    int16_t  width;
};

struct T_DIVIDER_HANDLER : t_Handler
{
    int16_t                     x, y, w;
    int16_t                     height;
    T_LIST_OF<T_DIVIDER_COLUMN> columns;    // "Divider"
    T_DIVIDER_LAYOUT            layout;
    T_REBUILD_NODE*             rebuild;
    T_DIVIDER_COLUMN*           held;
    int16_t                     pressX;
    int16_t                     pressWidth;
    bool                        visible;
};

T_DIVIDER_HANDLER* NewDividerHandler(t_Window* window, T_DIVIDER_LAYOUT layout);    // hidden at first
T_DIVIDER_COLUMN*  NewDividerColumn(T_DIVIDER_HANDLER* divider, const char* title, const T_DIVIDER_INIT& init);
int16_t            GetDividerWidth(T_DIVIDER_HANDLER* divider, uint32_t index);
void               SetDividerSizeFromTable(T_DIVIDER_HANDLER* divider, const int16_t* widths);
void               WriteDividerPosToTable(const T_DIVIDER_HANDLER* divider, int16_t* widths);
void               EmptyDividerHandler(T_DIVIDER_HANDLER* divider);
void               SetDividerVisible(T_DIVIDER_HANDLER* divider, bool visible);
