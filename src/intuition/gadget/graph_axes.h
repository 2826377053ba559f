// A sample graph as a plot: axes with units of the application's choice, in place of its own scales.
#pragma once

#include <cstdint>

struct t_gadget;

struct T_GRAPH_AXIS
{
    double      first = 0, last = 0;    // at the two ends of all samples, or of all values; equal: there is no such axis
    const char* title = "";             // its quantity and unit
    uint32_t    colour = 0;             // of the title; 0: that of the scales
};

struct T_GRAPH_AXES
{
    T_GRAPH_AXIS across, left, right;
};

void DrawGraphAxes(const t_gadget* graph, const T_GRAPH_AXES& axes);    // for its after function
void ShowFirstGraphSamples(t_gadget* graph, uint32_t count);            // zooms so that they fill it
