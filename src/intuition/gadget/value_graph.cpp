#include "intuition/gadget/value_graph.h"

#include <algorithm>
#include <cstdlib>

#include "picasso/raster/colour.h"

constexpr int32_t SLOW_SCALE_SAMPLES = 3;

// --- Texts of the values

static char* FormatDecimal(int32_t value, char* buffer)
{
    return DecimalUnit(value, buffer);
}

static char* FormatTime(int32_t value, char* buffer)
{
    return TimeUnit(static_cast<uint32_t>(std::max(value, 0)), buffer);
}

static char* FormatMemory(int32_t value, char* buffer)
{
    return MemUnit(static_cast<uint32_t>(std::max(value, 0)), buffer);
}

// --- Making and freeing

T_GRAPH* NewGraph(t_List* list, const T_RGBA* colour, const char* name, const char* unit, const int32_t* source,
                  uint32_t samples, int32_t skipPeriod, uint32_t recordSize, uint16_t type)
{
    for (const T_GRAPH* graph : NodesOf<T_GRAPH>(*list))
        if (source && graph->source == source)
            return nullptr;

    const uint32_t size  = std::max<uint32_t>(recordSize, sizeof(T_GRAPH));
    T_GRAPH*       graph = static_cast<T_GRAPH*>(NewTail(list, size, nullptr));
    if (!graph)
        return nullptr;
    graph->name = AllocString(&graph->text, name);
    AllocString(&graph->unit, unit ? unit : "");
    InitRBuffer(&graph->samples, std::max(samples, 2u), sizeof(int32_t));
    graph->colour     = GetConstantTRGBA(colour);
    graph->format     = type == GRAPH_TIME ? FormatTime : type == GRAPH_MEMORY ? FormatMemory : FormatDecimal;
    graph->source     = source;
    graph->skipPeriod = skipPeriod;
    graph->recordSize = size;
    graph->graphType  = type;
    return graph;
}

void RemoveGraph(t_Node* node)
{
    T_GRAPH* graph = static_cast<T_GRAPH*>(node);
    FreeRBuffer(&graph->samples);
    FreeString(&graph->text);
    FreeString(&graph->unit);
    DelNode(graph);
}

void ResetGraph(T_GRAPH* graph)
{
    graph->maximum = 0;
    graph->peak    = 0;
    ClearRBuffer(&graph->samples);
}

// --- Samples

// The n-th sample back from the latest one.
static int32_t SampleBack(const T_GRAPH* graph, uint32_t n)
{
    const T_RBUFFER& ring  = graph->samples;
    const uint32_t   index = (ring.writeIndex + 2 * ring.count - 1 - n % ring.count) % ring.count;
    return reinterpret_cast<const int32_t*>(ring.data)[index];
}

static void TakeScaleAnew(T_GRAPH* graph)
{
    graph->maximum = 1;
    graph->minimum = -1;
    for (uint32_t i = 0; i < graph->samples.count; ++i)
    {
        graph->maximum = std::max(graph->maximum, SampleBack(graph, i));
        graph->minimum = std::min(graph->minimum, SampleBack(graph, i));
    }
    graph->peak = 0;
}

static void FollowPeak(T_GRAPH* graph, int32_t value)
{
    if (value > graph->peak)
    {
        graph->peak     = value;
        graph->peakHold = static_cast<int32_t>(graph->samples.count);
    }
    else if (graph->peakHold > 0 && --graph->peakHold == 0 && !(graph->flags & GRAPH_FIXED_SCALE))
        TakeScaleAnew(graph);
}

static void FollowScale(T_GRAPH* graph, int32_t value)
{
    graph->minimum = std::min(graph->minimum, value);
    if (value <= graph->maximum)
    {
        graph->overCount = 0;
        return;
    }
    if (graph->maximum == 0)
        graph->maximum = value;
    else if (++graph->overCount > SLOW_SCALE_SAMPLES || !(graph->flags & GRAPH_SLOW_SCALE))
        graph->maximum = static_cast<int32_t>(std::min<int64_t>(int64_t{value} + (value > 7 ? value / 8 : 1), INT32_MAX));
}

void UpdateGraph(T_GRAPH* graph, bool force)
{
    if (!force && graph->skip > 0)
    {
        --graph->skip;
        return;
    }
    graph->skip = graph->skipPeriod;
    if (!graph->source)
        return;
    const int32_t value = graph->value ? graph->value(graph->source, force) : *graph->source;
    FollowPeak(graph, value);
    if (!(graph->flags & GRAPH_FIXED_SCALE))
        FollowScale(graph, value);
    WriteToRBuffer(&graph->samples, &value);
}

int32_t GraphAverage(const T_GRAPH* graph, uint32_t samples)
{
    if (samples < 2)
        return SampleBack(graph, 0);
    samples     = std::min(samples, graph->samples.count);
    int64_t sum = 0;
    for (uint32_t i = 0; i < samples; ++i)
        sum += SampleBack(graph, i);
    return static_cast<int32_t>(sum / samples);
}
