// What the parts of the sample graph share.
#pragma once

#include "intuition/gadget/sample_graph.h"
#include "intuition/window/window.h"

constexpr int32_t HIGHEST_AMPLITUDE = 6;        // of the amplitude bar: all values are in view; each step below doubles them

// The parts of a graph on the screen. Sizes are never negative.
struct T_GRAPH_PLACE
{
    T_RPOS wave;
    T_RPOS timeScale;
    T_RPOS valueScale;
    T_RPOS position, zoom, zoomText, amplitude;
};
T_GRAPH_PLACE PlaceGraph(const t_gadget* gadget);           // with the gadget's font active

struct T_VALUE_VIEW
{
    int64_t low, span;
};
T_VALUE_VIEW GetGraphRange(const t_gadget* gadget);         // all values
T_VALUE_VIEW GetGraphView(const t_gadget* gadget);          // those in view
bool         IsLogarithmic(const t_gadget* gadget);

double GridStep(double least);      // between the marks of a scale: 1, 2 or 5 times a power of ten

int32_t CountGraphSamples(const T_SAMPLE_GRAPH* graph);
int32_t CountGraphColumns(const T_SAMPLE_GRAPH* graph);     // that all samples take at the present zoom
void    FillGraphColumns(t_gadget* gadget, uint32_t width);

void     ScrollGraph(t_gadget* gadget, int32_t column);
void     SetGraphZoom(t_gadget* gadget, uint32_t samplesPerPixel);
void     SetGraphCentre(t_gadget* gadget, int64_t value);
void     FollowGraphBars(t_Window* window, t_gadget* gadget);
uint32_t ControlSampleGraph(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message);
