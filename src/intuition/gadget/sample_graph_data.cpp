// From the application's samples to the columns of a graph.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "exec/memory/memory.h"
#include "intuition/gadget/sample_graph_internal.h"
#include "intuition/gadget/scroll_bar.h"

constexpr int32_t LOGARITHMIC_TOP = 32767;

template <class T>
static T ReadAs(const void* address)
{
    // Copied as bytes, because the stride may put a sample at an address that isn't aligned for T.
    T value;
    memcpy(&value, address, sizeof(value));
    return value;
}

int32_t ReadGraphSample(uint32_t type, const void* address)
{
    switch (type)
    {
    case SAMPLE_U8:    return ReadAs<uint8_t>(address);
    case SAMPLE_U16:   return ReadAs<uint16_t>(address);
    case SAMPLE_S8:    return ReadAs<int8_t>(address);
    case SAMPLE_S16:   return ReadAs<int16_t>(address);
    // Clamped as double, because INT32_MAX has no exact float and a cast from beyond the range of
    // int32_t is undefined.
    case SAMPLE_FLOAT: return static_cast<int32_t>(std::clamp<double>(ReadAs<float>(address), INT32_MIN, INT32_MAX));
    default:           return ReadAs<int32_t>(address);
    }
}

static bool IsSound(const T_SAMPLE_GRAPH* graph)
{
    return graph->mode == GRAPH_MODE_SOUND || graph->mode == GRAPH_MODE_SOUND_2;
}

// The sound modes read signed 16-bit samples whatever graph->type says, so sizes and reads must
// both take the type from here.
static uint32_t TypeOf(const T_SAMPLE_GRAPH* graph)
{
    return IsSound(graph) ? uint32_t{SAMPLE_S16} : graph->type;
}

static uint32_t SizeOf(uint32_t type)
{
    return type == SAMPLE_U8 || type == SAMPLE_S8 ? 1 : type == SAMPLE_U16 || type == SAMPLE_S16 ? 2 : 4;
}

// --- Values

T_VALUE_VIEW GetGraphRange(const t_gadget* gadget)
{
    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    // This comes before min and max, since ToLogarithmic turns samples into values from 0 to
    // LOGARITHMIC_TOP.
    if (IsLogarithmic(gadget))
        return {0, LOGARITHMIC_TOP};
    if (graph->min < graph->max)
        return {graph->min, int64_t{graph->max} - graph->min};
    // Without a usable min and max the type decides: INT8_MIN with a span of 255 ends at 127.
    // Float and 32-bit samples get the signed 16-bit range.
    switch (TypeOf(graph))
    {
    case SAMPLE_U8:  return {0, UINT8_MAX};
    case SAMPLE_U16: return {0, UINT16_MAX};
    case SAMPLE_S8:  return {INT8_MIN, UINT8_MAX};
    default:         return {INT16_MIN, UINT16_MAX};
    }
}

bool IsLogarithmic(const t_gadget* gadget)
{
    return (gadget->options & GRAPH_OPTION_LOGARITHMIC) != 0;
}

// Decibels below the largest value; 90 of them reach down to 0.
static int32_t ToLogarithmic(const T_SAMPLE_GRAPH* graph, int32_t value)
{
    constexpr double DECADES = 4.5;

    const double full = graph->max > 0 ? graph->max : INT16_MAX;
    if (value <= 0)
        return 0;
    // With full at 1000, a value of 100 is one decade down: (-1 / 4.5 + 1) * 32767 gives 25485.
    // Values above full stay at the top.
    return static_cast<int32_t>(std::clamp((std::log10(value / full) / DECADES + 1) * LOGARITHMIC_TOP, 0.0, double{LOGARITHMIC_TOP}));
}

// --- Samples

int32_t CountGraphSamples(const T_SAMPLE_GRAPH* graph)
{
    const uint32_t one = SizeOf(TypeOf(graph)) * graph->channels;
    if (!graph->samples || graph->size < one)
        return 0;
    // The last frame needs only its own bytes, not a whole stride: 10 bytes with a 2-byte frame
    // every 4 bytes hold (10 - 2) / 4 + 1 = 3. The subtraction can't wrap, as a smaller size has
    // already returned 0.
    return static_cast<int32_t>(std::min<uint32_t>((graph->size - one) / std::max(graph->stride, 1u) + 1, INT32_MAX));
}

int32_t CountGraphColumns(const T_SAMPLE_GRAPH* graph)
{
    // Rounded up, so that a partly filled last column counts: 1001 samples at 10 per pixel take
    // 101.
    return static_cast<int32_t>((int64_t{CountGraphSamples(graph)} + graph->samplesPerPixel - 1) / graph->samplesPerPixel);
}

// The channels lie side by side in a frame. The index isn't checked here, so callers keep it below
// CountGraphSamples.
static int32_t SampleAt(const T_SAMPLE_GRAPH* graph, uint32_t channel, int32_t index)
{
    const uint32_t type   = TypeOf(graph);
    const size_t   offset = size_t{graph->stride} * static_cast<size_t>(index) + size_t{channel} * SizeOf(type);
    return ReadGraphSample(type, static_cast<const uint8_t*>(graph->samples) + offset);
}

// The first sample behind a zero crossing, or 0.
static int32_t FindTrigger(const T_SAMPLE_GRAPH* graph)
{
    const bool falling = (graph->flags & GRAPH_TRIGGER_FALLING) != 0;
    if (!(graph->flags & GRAPH_TRIGGER))
        return 0;
    const int32_t count = CountGraphSamples(graph);
    for (int32_t i = 1; i < count; ++i)
    {
        const bool wasNegative = SampleAt(graph, 0, i - 1) < 0;
        const bool isNegative  = SampleAt(graph, 0, i) < 0;
        // 0 counts as not negative, so -3 followed by 0 is a rising crossing. Unsigned samples
        // never cross and leave the result at 0.
        if (wasNegative != isNegative && isNegative == falling)
            return i;
    }
    return 0;
}

static T_SAMPLE_COLUMN ReadColumn(t_gadget* gadget, uint32_t channel, int64_t from, int64_t to)
{
    T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    T_SAMPLE_COLUMN column = {INT32_MIN, INT32_MAX};
    for (int64_t i = from; i < to; ++i)
    {
        const int32_t sample = SampleAt(graph, channel, static_cast<int32_t>(i));
        const int32_t value  = IsLogarithmic(gadget) ? ToLogarithmic(graph, sample) : sample;
        column.highest       = std::max(column.highest, value);
        column.lowest        = std::min(column.lowest, value);
        // The absolute value of INT32_MIN doesn't fit in int32_t. The peak is taken from the raw
        // sample, on a logarithmic graph too.
        const int32_t size   = sample == INT32_MIN ? INT32_MAX : abs(sample);
        if (size > graph->peak)
        {
            graph->peak       = size;
            graph->peakSample = static_cast<int32_t>(i);
        }
    }
    return column;
}

static bool MakeColumns(T_SAMPLE_GRAPH* graph, uint32_t width)
{
    for (uint32_t i = 0; i < graph->channels; ++i)
    {
        FreeMem(graph->columns[i]);
        graph->columns[i] = static_cast<T_SAMPLE_COLUMN*>(AllocMemC(std::max(width, 1u) * sizeof(T_SAMPLE_COLUMN)));
        if (!graph->columns[i])
            return false;
    }
    graph->columnCount = width;
    return true;
}

// Columns behind the last sample have their lowest value above the highest.
void FillGraphColumns(t_gadget* gadget, uint32_t width)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    if (graph->columnCount != width && !MakeColumns(graph, width))
        return;
    const int64_t count = CountGraphSamples(graph);
    const int64_t start = FindTrigger(graph) + int64_t{ScrollBarOf(&graph->position)->position} * graph->samplesPerPixel;
    // ReadColumn raises the peak while it reads, so starting from 0 makes it cover just the
    // samples of this pass, over all channels.
    graph->peak         = 0;
    graph->peakSample   = 0;
    for (uint32_t channel = 0; channel < graph->channels; ++channel)
        for (uint32_t i = 0; i < width; ++i)
        {
            const int64_t from          = start + int64_t{i} * graph->samplesPerPixel;
            // With 100 samples at 30 per pixel and start 0, column 3 reads 90 to 99. Column 4
            // would go from 120 to 100, so its loop doesn't run.
            graph->columns[channel][i] = ReadColumn(gadget, channel, from, std::min(from + graph->samplesPerPixel, count));
        }
}

void SetGraphChannels(t_gadget* gadget, uint32_t count)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    for (T_SAMPLE_COLUMN*& columns : graph->columns)
    {
        FreeMem(columns);
        columns = nullptr;
    }
    graph->channels    = std::clamp(count, 1u, MAX_GRAPH_CHANNELS);
    // No width but 0 matches this count, so the next FillGraphColumns allocates buffers for the
    // new channels.
    graph->columnCount = 0;
    graph->flags |= GRAPH_REDRAW;
}
