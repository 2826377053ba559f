// Graphs of values of the running program, as lines or as bars. The scale follows the values.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/ring_buffer.h"
#include "exec/core/text.h"
#include "exec/core/types.h"

struct t_Window;
struct T_RGBA;

enum T_GRAPH_TYPE : uint16_t
{
    GRAPH_DECIMAL = 0,
    GRAPH_TIME    = 1,
    GRAPH_MEMORY  = 2,
};

enum T_GRAPH_FLAGS : uint16_t
{
    GRAPH_FIXED_SCALE = 0x1,
    GRAPH_SLOW_SCALE  = 0x2,            // the scale grows only after four samples above it
};

enum T_GRAPH_DISPLAY : uint32_t
{
    GRAPH_LINES   = 0x1,                // RefreshGraphList: lines, not bars
    GRAPH_FILLED  = 0x2,
    GRAPH_AVERAGE = 0x4,                // bars show the mean of the last samples
};

struct T_GRAPH : t_Node
{
    T_RPOS         rect;                // where it was drawn last
    uint32_t       colour;
    STRING         text;                // also the node's name
    STRING         unit;
    T_RBUFFER      samples;             // int32_t
    char*        (*format)(int32_t value, char* buffer);
    int32_t      (*value)(const int32_t* source, bool force);      // or null: the source itself
    const int32_t* source;
    int32_t        minimum, maximum;    // the scale
    int32_t        peak;
    int32_t        peakHold;            // samples until the scale is taken anew
    int32_t        skip, skipPeriod;    // one call in period + 1 takes a sample
    uint32_t       recordSize;
    uint16_t       graphType;           // T_GRAPH_TYPE
    uint16_t       flags;               // T_GRAPH_FLAGS
    uint16_t       overCount;           // samples above the scale in a row
};

// Null when a graph of the list shows that source already.
T_GRAPH* NewGraph(t_List* list, const T_RGBA* colour, const char* name, const char* unit, const int32_t* source,
                  uint32_t samples, int32_t skipPeriod, uint32_t recordSize, uint16_t type);
void     UpdateGraph(T_GRAPH* graph, bool force);
void     ResetGraph(T_GRAPH* graph);
void     RemoveGraph(t_Node* graph);            // a graph list's destructor
int32_t  GraphAverage(const T_GRAPH* graph, uint32_t samples);
void     DisplayGraph(T_GRAPH* graph, const T_RPOS* area, uint32_t flags);
void     DisplayGraphBar(T_GRAPH* graph, const T_RPOS* area, uint32_t flags, uint32_t samples);

using T_GRAPH_CALLBACK = void (*)(t_Window* window, T_GRAPH* graph, int16_t width);
void RefreshGraphList(t_Window* window, t_List* list, uint32_t flags, T_GRAPH_CALLBACK line, T_GRAPH_CALLBACK eachGraph,
                      uint32_t samples);
