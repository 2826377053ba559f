/*
 * Draws the scales of a plot on top of a sample graph's wave area. Each side first works out two
 * shares of its whole range: how much is hidden before the view and how much one pixel covers.
 * ForEachMark turns these into round values in the axis's own units and hands label and pixel
 * distance back to the side that asked. The shares come from the graph's current zoom, scroll
 * position and value view, so the marks follow these at each drawing.
 */
#include "intuition/gadget/graph_axes.h"

#include <algorithm>
#include <cmath>

#include "exec/core/log.h"
#include "intuition/gadget/sample_graph_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

constexpr int32_t TICK = 3;     // pixels

// Calls the function for each round value in view, with its label and its distance in pixels from where the view begins.
template <class T_FUNCTION>
static void ForEachMark(const T_GRAPH_AXIS& axis, double hiddenShare, double sharePerPixel, int32_t pixels, int32_t apart,
                        const T_FUNCTION& mark)
{
    // An axis from 0 to 10 with a hidden share of 0.25 and 0.001 per pixel starts at 2.5 and gains
    // 0.01 per pixel.
    const double span = axis.last - axis.first, start = axis.first + hiddenShare * span, perPixel = sharePerPixel * span;
    // Written as a negation so that NaN fails too. Equal or falling ends and a division by zero
    // samples also stop here.
    if (!(perPixel > 0) || !std::isfinite(perPixel))
        return;
    const double step = GridStep(perPixel * apart);
    // Multiplying the count avoids adding up rounding errors. Adding 0.0 turns a negative zero
    // into plain zero, so no label reads "-0".
    for (double count = std::ceil(start / step); count * step - start < perPixel * pixels; ++count)
        mark(FormatText("%g", count * step + 0.0), static_cast<int32_t>((count * step - start) / perPixel));
}

static void PrintAt(int32_t x, int32_t y, const char* text, uint32_t colour)
{
    SetConsoleXY(x, y);
    SetConsoleColour(colour);
    Print("%s", text);
}

static void DrawAcross(const T_SAMPLE_GRAPH* graph, const T_RPOS& wave, const T_GRAPH_AXIS& axis)
{
    constexpr int32_t apart = 40;
    const double      perPixel = static_cast<double>(graph->samplesPerPixel) / CountGraphSamples(graph);
    const int32_t     bottom = wave.y + wave.h, top = bottom - TICK - GetActiveFontHeight();
    const int32_t     titleX = wave.x + wave.w - TICK - GetStringWidth(axis.title);
    ForEachMark(axis, ScrollBarOf(&graph->position)->position * perPixel, perPixel, wave.w, apart, [&](const char* label, int32_t at)
    {
        // Only the label is pushed right, to stay inside the left edge; its tick keeps the true
        // place.
        const int32_t half = GetStringWidth(label) / 2, x = wave.x + std::max(at, half + TICK);
        DrawLine(wave.x + at, bottom - TICK, wave.x + at, bottom, graph->scaleColour);
        if (x + half + TICK < titleX)
            PrintAt(x - half, top, label, graph->scaleColour);
    });
    PrintAt(titleX, top, axis.title, graph->scaleColour);
}

static void DrawUpright(const t_gadget* gadget, const T_RPOS& wave, const T_GRAPH_AXIS& axis, bool isRight)
{
    const uint32_t     colour = axis.colour ? axis.colour : SampleGraphOf(gadget)->scaleColour;
    const T_VALUE_VIEW view = GetGraphView(gadget), range = GetGraphRange(gadget);
    const int32_t      line = GetActiveFontHeight(), edge = isRight ? wave.x + wave.w - TICK : wave.x;
    const auto         xOf = [&](const char* text) { return isRight ? edge - 2 - GetStringWidth(text) : edge + TICK + 2; };
    const double       all = static_cast<double>(range.span);
    ForEachMark(axis, (view.low - range.low) / all, view.span / all / wave.h, wave.h, line + 4, [&](const char* label, int32_t at)
    {
        // The corners belong to the title and to the other axis.
        const int32_t y = wave.y + wave.h - 1 - at;
        DrawLine(edge, y, edge + TICK, y, colour);
        // With a line of 12 pixels, marks less than 19 pixels from either end get a tick but no
        // label.
        if (std::min(at, wave.h - at) > line * 3 / 2)
            PrintAt(xOf(label), y - line / 2, label, colour);
    });
    PrintAt(xOf(axis.title), wave.y + 1, axis.title, colour);
}

void DrawGraphAxes(const t_gadget* graph, const T_GRAPH_AXES& axes)
{
    const T_RPOS wave = PlaceGraph(graph).wave;
    if (wave.w <= 0 || wave.h <= 0)
        return;
    DrawAcross(SampleGraphOf(graph), wave, axes.across);
    DrawUpright(graph, wave, axes.left, false);
    DrawUpright(graph, wave, axes.right, true);
}

void ShowFirstGraphSamples(t_gadget* graph, uint32_t count)
{
    const auto width = static_cast<uint32_t>(std::max<int32_t>(graph->rect.w, 1));
    // Rounds up so that the last samples fit: 1000 samples on 300 pixels give 4 per pixel and fill
    // 250.
    SetGraphZoom(graph, (count + width - 1) / width);
    ScrollGraph(graph, 0);
}
