// Value graphs as lines and as bars.
#include <algorithm>

#include "intuition/gadget/value_graph.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

constexpr int32_t  SCALE_WIDTH     = 80;            // least width of the column of labels
constexpr int32_t  SCALE_HEIGHT    = 40;            // lower graphs have no labels
constexpr int32_t  BAR_TOP         = 16;
constexpr uint32_t OUT_OF_SCALE    = 0xFF0000FF;
constexpr uint32_t WITHOUT_SOURCE  = 3;             // graphs without a source are this much darker

// Red, green and blue divided.
static uint32_t Dimmed(uint32_t colour, uint32_t by)
{
    return GetConstantRGBA(static_cast<uint8_t>((colour >> 16 & 0xFF) / by), static_cast<uint8_t>((colour >> 8 & 0xFF) / by),
                           static_cast<uint8_t>((colour & 0xFF) / by), 0xFF);
}

// --- Lines

static int32_t WidthOfLabels(const T_GRAPH* graph)
{
    constexpr int32_t MARGIN = 8;
    char              label[64];
    return GetStringWidth(graph->format(graph->maximum, label)) + MARGIN;
}

static void DrawScale(const T_GRAPH* graph, const T_RPOS* area, int32_t plotWidth)
{
    const int32_t fontHeight = GetActiveFontHeight();
    const int32_t rows       = std::max(area->h / (3 * fontHeight), 1);
    const int32_t bottom     = area->y + area->h;
    const int64_t range      = int64_t{graph->maximum} - graph->minimum;
    int64_t       previous   = INT64_MIN;
    for (int32_t t = 0; t <= rows; ++t)
    {
        const int32_t y     = bottom - t * area->h / rows;
        const int64_t value = graph->minimum + range * t / rows;
        DrawLine(area->x, y, area->x + plotWidth, y, COLOUR_BLACK);
        if (value == previous)
            continue;
        previous = value;

        char          label[64];
        const int32_t up = t == 0 ? fontHeight : t == rows ? 0 : fontHeight / 2;
        SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
        SetConsoleXY(area->x + plotWidth + 2, y - up);
        Print("%s", graph->format(static_cast<int32_t>(value), label));
    }
}

static void DrawCurve(const T_GRAPH* graph, const T_RPOS* area, int32_t plotWidth, uint32_t flags)
{
    const T_RBUFFER& ring    = graph->samples;
    const int32_t*   samples = reinterpret_cast<const int32_t*>(ring.data);
    const int64_t    range   = std::max<int64_t>(int64_t{graph->maximum} - graph->minimum, 1);
    const int32_t    bottom  = area->y + area->h;
    const uint32_t   colour  = graph->source ? graph->colour : Dimmed(graph->colour, WITHOUT_SOURCE);
    const auto       height  = [&](int64_t value) {
        return bottom - static_cast<int32_t>((std::clamp<int64_t>(value, graph->minimum, graph->maximum) - graph->minimum) * area->h /
                                             range);
    };
    const int32_t zero = height(0);

    // The oldest sample lies where the next one will be written.
    uint32_t index = ring.writeIndex;
    for (uint32_t i = 0; i + 1 < ring.count; ++i)
    {
        const int32_t from = samples[index];
        index              = RBufferNextFrom(&ring, index);
        const int32_t to   = samples[index];
        const int32_t x0   = area->x + static_cast<int32_t>(int64_t{plotWidth} * i / ring.count);
        const int32_t x1   = area->x + static_cast<int32_t>(int64_t{plotWidth} * (i + 1) / ring.count);
        const bool    out  = std::min(from, to) < graph->minimum || std::max(from, to) > graph->maximum;
        uint32_t      line = out ? OUT_OF_SCALE : colour;
        if (flags & GRAPH_FILLED)
        {
            DrawTriangle(x0, height(from), x1, height(to), x0, zero, line);
            DrawTriangle(x1, height(to), x1, zero, x0, zero, line);
            line = COLOUR_BLACK;
        }
        DrawLine(x0, height(from), x1, height(to), line);
    }
}

void DisplayGraph(T_GRAPH* graph, const T_RPOS* area, uint32_t flags)
{
    graph->rect = *area;
    if (graph->maximum == 0 && graph->minimum == 0)
        return;
    const bool    hasScale  = area->w > SCALE_WIDTH && area->h >= SCALE_HEIGHT;
    const int32_t plotWidth = hasScale ? area->w - std::max(SCALE_WIDTH, WidthOfLabels(graph)) : area->w;
    if (graph->source)
        DrawRectangle(area->x, area->y, plotWidth, area->h, SchemeColour(COLOUR_SYSTEM_BACK));
    if (hasScale)
        DrawScale(graph, area, plotWidth);
    DrawCurve(graph, area, plotWidth, flags);
}

// --- Bars

static void DrawTicks(const T_GRAPH* graph, const T_RPOS* area, int32_t length)
{
    constexpr int32_t TICK_DISTANCE = 64;

    // The labels stand in the bar's row: the one above belongs to the graph's name.
    const int32_t ticks = length / TICK_DISTANCE;
    for (int32_t r = 1; r < ticks; ++r)
    {
        const int32_t x = area->x + r * length / ticks;
        DrawLine(x, area->y, x, area->y + area->h, COLOUR_BLACK);
        DrawLine(x + 1, area->y, x + 1, area->y + area->h, COLOUR_WHITE);

        char label[64];
        DecimalUnit(int64_t{graph->maximum} * r / ticks, label);
        SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
        SetConsoleXY(x + 4, area->y + BAR_TOP);
        Print("%s", label);
    }
}

void DisplayGraphBar(T_GRAPH* graph, const T_RPOS* area, uint32_t flags, uint32_t samples)
{
    constexpr int32_t END_ROOM   = 32;      // behind long bars
    constexpr int32_t BAR_HEIGHT = 14;
    constexpr int32_t PEAK_WIDTH = 4;
    constexpr int16_t LABEL_ROOM = 8;

    graph->rect          = *area;
    const int64_t value  = flags & GRAPH_AVERAGE ? GraphAverage(graph, samples) : GraphAverage(graph, 1);
    const int32_t length = area->w > 2 * END_ROOM ? area->w - END_ROOM : area->w;
    if (graph->source)
    {
        DrawRectangle(area->x, area->y, area->w, area->h, SchemeColour(COLOUR_SYSTEM_BACK));
        DrawTicks(graph, area, length);
    }
    if (graph->maximum > 0)
    {
        const int32_t filled = static_cast<int32_t>(std::clamp<int64_t>(value, 0, graph->maximum) * length / graph->maximum);
        const int32_t peak   = static_cast<int32_t>(std::clamp<int64_t>(graph->peak, 0, graph->maximum) * length / graph->maximum);
        DrawRectangle(area->x, area->y + BAR_TOP, filled, BAR_HEIGHT, graph->source ? graph->colour : Dimmed(graph->colour, 2));
        DrawRectangle(area->x + peak, area->y + BAR_TOP, PEAK_WIDTH, BAR_HEIGHT, graph->colour);
    }
    DrawOutLineBox(area->x, area->y, area->w, area->h, graph->colour);
    graph->rect.y += LABEL_ROOM;
}

// --- A whole list

struct T_GRAPH_GRID
{
    int32_t rows;                   // filled downwards, column by column
    int32_t width, rowHeight;       // of a cell
};

static T_GRAPH_GRID ArrangeGraphs(const T_RPOS& area, int32_t count, uint32_t flags)
{
    constexpr int32_t ROW_HEIGHT = 32;

    const int32_t rows    = area.h < count * ROW_HEIGHT ? std::max(area.h / ROW_HEIGHT, 1) : count;
    const int32_t columns = (count + rows - 1) / rows;
    return {rows, area.w / columns, flags & GRAPH_LINES ? area.h / rows : ROW_HEIGHT};
}

void RefreshGraphList(t_Window* window, t_List* list, uint32_t flags, T_GRAPH_CALLBACK line, T_GRAPH_CALLBACK eachGraph, uint32_t samples)
{
    constexpr int32_t SMALLEST    = 4;
    constexpr int32_t SCALE_SHARE = 50;

    const int32_t count = static_cast<int32_t>(CountListEntries(list));
    const T_RPOS& user  = window->user;
    if (count == 0)
        return;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);

    const auto [rows, width, rowHeight] = ArrangeGraphs(user, count, flags);
    if (width < SMALLEST || rowHeight < SMALLEST)
        return;

    int32_t index = 0;
    for (T_GRAPH* graph : NodesOf<T_GRAPH>(*list))
    {
        const int32_t x    = user.x + index / rows * width + 1;
        const int32_t y    = user.y + index % rows * rowHeight + 1;
        const T_RPOS  area = {static_cast<int16_t>(x), static_cast<int16_t>(y), static_cast<int16_t>(width),
                              static_cast<int16_t>(rowHeight)};
        ++index;
        if (line)
            line(window, graph, static_cast<int16_t>(width));
        if (flags & GRAPH_LINES)
            DisplayGraph(graph, &area, flags);
        else
            DisplayGraphBar(graph, &area, flags, samples);

        const bool hasScale = width > SCALE_WIDTH && rowHeight > SCALE_HEIGHT;
        SetConsoleXY(x, y);
        if (eachGraph)
            eachGraph(window, graph, static_cast<int16_t>(hasScale ? width - SCALE_SHARE : width));
    }
}
