// The sample graph: creation and look.
#include "intuition/gadget/sample_graph.h"

#include <algorithm>
#include <cmath>

#include "exec/core/log.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/sample_graph_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/hooks.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

// Lays out, draws and creates a gadget that shows sample channels as waveforms, with optional
// scales and three scroll bars of its own. InitSampleGraph fills the state and installs
// DisplaySampleGraph, which on a drawing calls the refresh hook, asks PlaceGraph for the areas,
// then draws bars, scales, selection and waves. The position bar holds the first visible column
// and samplesPerPixel the zoom; time scale, selection, waves and cursor all calculate from these
// two, so they stay aligned. GetGraphView does the same for the vertical direction, shared by the
// value scale and the waves.
constexpr int32_t BAR_WIDTH = 30;       // of the zoom and amplitude bars: no more than their arrows

// --- Place

static int32_t ValueScaleWidth(const t_gadget* gadget)
{
    constexpr int32_t MARGIN = 5;
    const char*       sample = gadget->options & GRAPH_OPTION_DECIBELS ? "-90" : "-32768";
    // The widest expected number plus the unit, measured in the active font. The minimum keeps the
    // column as wide as the amplitude bar that stands under it.
    return std::max(GetStringWidth(sample) + GetStringWidth(TextOf(SampleGraphOf(gadget)->unit)) + MARGIN, BAR_WIDTH);
}

// Drawing and DrawGraphCursor both take their areas from here, so a change of layout reaches both.
// Without scales, left and scale are 0 and the two scale areas are empty. For a gadget of 400 by
// 200 without scales, with a 12 pixel font and 60 pixels for zoom, the wave is 400 by 185, and the
// row below holds the amplitude bar from 0, the position bar from 30 (280 wide), the zoom text
// from 313 and the zoom bar from 370.
T_GRAPH_PLACE PlaceGraph(const t_gadget* gadget)
{
    constexpr int32_t USUAL_BAR = 15;

    const T_RPOS& r      = gadget->screen;
    const bool    scales = (gadget->flags & GADGET_FLAGS_SCALES) != 0;
    const int32_t left   = scales ? ValueScaleWidth(gadget) : 0;
    const int32_t scale  = scales ? GetActiveFontHeight() + 2 : 0;
    const int32_t bar    = std::max<int32_t>(USUAL_BAR, GetActiveFontHeight());      // the zoom stands in it as a text
    const int32_t zoom   = GetStringWidth("1:00000") + 6;
    const int32_t barX   = std::max(left, BAR_WIDTH);
    const int32_t barY   = r.y + r.h - bar;
    const int32_t waveH  = r.h - bar - scale;
    return {.wave       = AreaAt(r.x + left, r.y, r.w - left, waveH),
            .timeScale  = AreaAt(r.x + left, r.y + waveH, r.w - left, scale),
            .valueScale = AreaAt(r.x, r.y, left, waveH),
            .position   = AreaAt(r.x + barX, barY, r.w - barX - BAR_WIDTH - zoom, bar),
            .zoom       = AreaAt(r.x + r.w - BAR_WIDTH, barY, BAR_WIDTH, bar),
            .zoomText   = AreaAt(r.x + r.w - BAR_WIDTH - zoom + 3, barY, zoom - 3, bar),
            .amplitude  = AreaAt(r.x, barY - scale, barX, bar + scale)};
}

T_VALUE_VIEW GetGraphView(const t_gadget* gadget)
{
    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    const T_VALUE_VIEW    range = GetGraphRange(gadget);
    // Each step of the bar below HIGHEST_AMPLITUDE halves the visible span, down to 1 so that
    // divisions by it remain possible.
    const int64_t         span  = std::max<int64_t>(range.span >> (HIGHEST_AMPLITUDE - ScrollBarOf(&graph->amplitude)->position), 1);
    // The view is pushed back inside the range when the centre is near an end. With a range from
    // -32768 of span 65536, two steps of magnification give a span of 16384; a centre of 30000
    // would start at 21808, but the view starts at 16384.
    return {std::clamp(graph->centre - span / 2, range.low, range.low + range.span - span), span};
}

// --- Scales

double GridStep(double least)
{
    // The power of ten at or below least; 1, 2, 5 or 10 times it is the result. For 30 the power
    // is 10 and the step 50, for 70 it is 100. The lower limit of 1e-9 keeps the logarithm defined
    // for zero.
    const double power = std::pow(10.0, std::floor(std::log10(std::max(least, 1e-9))));
    for (const double step : {1.0, 2.0, 5.0})
        if (step * power >= least)
            return step * power;
    return 10.0 * power;
}

static const char* LabelOf(const T_SAMPLE_GRAPH* graph, double value)
{
    const bool whole = value == std::floor(value);
    // 0.5 is shown as 0.50, while 12.7 becomes 13: from 10 on, decimals are dropped.
    return FormatText(whole || std::fabs(value) >= 10 ? "%2.0f%s" : "%1.2f%s", value, TextOf(graph->unit));
}

static void DrawTimeScale(const t_gadget* gadget, const T_RPOS& area)
{
    constexpr double LABEL_DISTANCE = 60;       // pixels

    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    const bool            sound = graph->mode == GRAPH_MODE_SOUND || graph->mode == GRAPH_MODE_SOUND_2;
    const int32_t         rate  = sound && IntuitionHooks.mixingRate ? IntuitionHooks.mixingRate() : 0;
    // What one pixel is worth: seconds if the mixing rate is known, otherwise sample numbers. With
    // 441 samples per pixel at 44100 it is 0.01 s, so 60 pixels need at least 0.6 s and GridStep
    // chooses 1 s, a mark every 100 pixels.
    const double          pixel = graph->samplesPerPixel / (rate > 0 ? double(rate) : 1.0);
    const double          step  = GridStep(pixel * LABEL_DISTANCE);
    const double          start = ScrollBarOf(&graph->position)->position * pixel;
    DrawRectangle(area.x, area.y, area.w, area.h, graph->scaleBackground);
    ClipInsideWindowRect(&area);
    SetConsoleColour(graph->scaleColour);
    // Begins at the first multiple of step inside the view, so the marks keep round values and
    // move with the wave when it scrolls.
    for (double value = std::ceil(start / step) * step; (value - start) / pixel < area.w; value += step)
    {
        const int32_t x = area.x + static_cast<int32_t>((value - start) / pixel);
        DrawLine(x, area.y, x, area.y + 4, graph->scaleColour);
        SetConsoleXY(x + 2, area.y + 1);
        Print(value == std::floor(value) ? "%1.0f" : "%1.3g", value);
    }
}

static void DrawValueLabel(const T_SAMPLE_GRAPH* graph, const T_RPOS& area, int32_t y, const char* label)
{
    const int32_t height = GetActiveFontHeight();
    // At least area.y + 1, so the limits of the clamp stay in order when the area is lower than a
    // line of text. The tick remains at y even where its label is shifted.
    const int32_t lowest = std::max(area.y + area.h - height, area.y + 1);
    DrawLine(area.x + area.w - 3, y, area.x + area.w, y, graph->scaleColour);
    SetConsoleXY(area.x + area.w - 4 - GetStringWidth(label), std::clamp(y - height / 2, area.y + 1, lowest));
    Print("%s", label);
}

static void DrawValueScale(const t_gadget* gadget, const T_RPOS& area)
{
    constexpr double DECIBELS = 90;

    const T_SAMPLE_GRAPH* graph    = SampleGraphOf(gadget);
    const bool            decibels = (gadget->options & GRAPH_OPTION_DECIBELS) != 0;
    const T_VALUE_VIEW    view     = GetGraphView(gadget);
    const T_VALUE_VIEW    range    = GetGraphRange(gadget);
    // With decibels the range is spread evenly over 90: its low end becomes -90, its middle -45
    // and its top 0. zero is the offset that brings this about. Otherwise the factor of the graph
    // applies, without an offset.
    const double          factor   = decibels ? DECIBELS / static_cast<double>(range.span) : graph->factor;
    const double          zero     = decibels ? -DECIBELS - static_cast<double>(range.low) * factor : 0;
    const double          pixel    = static_cast<double>(view.span) * factor / std::max<int32_t>(area.h, 1);
    const double          step     = GridStep(pixel * (GetActiveFontHeight() + 2));
    const double          low      = static_cast<double>(view.low) * factor + zero;
    DrawRectangle(area.x, area.y, area.w, area.h, graph->scaleBackground);
    ClipInsideWindowRect(&area);
    SetConsoleColour(graph->scaleColour);
    // A factor of 0 or less leaves no usable scale: the loop below divides by pixel and counts
    // upwards.
    if (pixel <= 0)
        return;
    for (double value = std::ceil(low / step) * step; (value - low) / pixel <= area.h; value += step)
    {
        const int32_t y = area.y + area.h - static_cast<int32_t>((value - low) / pixel);
        DrawValueLabel(graph, area, y, decibels && value <= -DECIBELS ? "-inf" : LabelOf(graph, value));
    }
}

// --- Waveform

static void DrawSelection(const T_SAMPLE_GRAPH* graph, const T_RPOS& wave)
{
    if (graph->selectionStart < 0 || graph->selectionEnd <= graph->selectionStart)
        return;
    const int32_t first = ScrollBarOf(&graph->position)->position;
    // Signed, because a selection that begins left of the view gives a negative column, which the
    // clamp turns into 0. With 100 samples per pixel and first column 20, samples 1500 to 3000
    // give -5 and 10, so columns 0 to 9 are filled.
    const int32_t spp   = static_cast<int32_t>(graph->samplesPerPixel);
    const int32_t x0    = std::clamp(graph->selectionStart / spp - first, 0, int32_t{wave.w});
    const int32_t x1    = std::clamp(graph->selectionEnd / spp - first, 0, int32_t{wave.w});
    if (x1 > x0)
        DrawRectangle(wave.x + x0, wave.y, x1 - x0, wave.h, SchemeColour(COLOUR_MENU_HI));
}

static void DrawChannel(const t_gadget* gadget, const T_RPOS& wave, uint32_t channel)
{
    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    const T_VALUE_VIEW    view  = GetGraphView(gadget);
    // The top of the view falls on the first row and view.low on the last. Values outside end one
    // pixel beyond the area, where the clip set by DrawWave cuts them off; clamping before the
    // cast keeps far values within int32_t.
    const auto            yOf   = [&](int64_t value)
    { return wave.y + static_cast<int32_t>(std::clamp<int64_t>((view.low + view.span - value) * (wave.h - 1) / view.span, -1, wave.h)); };

    const int64_t first    = ScrollBarOf(&graph->position)->position;
    int32_t       previous = 0;
    for (int32_t i = 0; i < static_cast<int32_t>(graph->columnCount); ++i)
    {
        const T_SAMPLE_COLUMN& column = graph->columns[channel][i];
        // A lowest above the highest marks a column without samples, and drawing of the channel
        // ends there.
        if (column.lowest > column.highest)
            break;
        // The first sample of a column decides the colour of the whole column. The product is 64
        // bits wide, as column times zoom can exceed 32.
        const int64_t  sample   = (first + i) * graph->samplesPerPixel;
        const bool     selected = sample >= graph->selectionStart && sample < graph->selectionEnd;
        const uint32_t colour   = selected ? graph->selectionColour : graph->channelColour[channel];
        const int32_t  top      = yOf(column.highest);
        const int32_t  bottom   = yOf(column.lowest);
        const int32_t  middle   = (top + bottom) / 2;
        // Joins the middles of neighbouring columns, so that steep changes show as a connected
        // line and not as separate dots.
        if (i > 0)
            DrawLine(wave.x + i - 1, previous, wave.x + i, middle, colour);
        // One pixel further than bottom, so a column with equal highest and lowest still gets a
        // line of some length.
        DrawLine(wave.x + i, top, wave.x + i, bottom + 1, colour);
        previous = middle;
    }
}

static void DrawWave(t_gadget* gadget, const T_RPOS& wave)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    if (wave.w <= 0 || wave.h <= 1)
        return;
    // The columns are kept between drawings and filled again after a change, a scroll or a new
    // width.
    if ((graph->flags & (GRAPH_REDRAW | GRAPH_SCROLLED)) || graph->columnCount != static_cast<uint32_t>(wave.w))
        FillGraphColumns(gadget, static_cast<uint32_t>(wave.w));
    ClipInsideWindowRect(&wave);
    // Before the channels, which would otherwise be covered by the filled rectangle.
    DrawSelection(graph, wave);
    for (uint32_t channel = 0; channel < graph->channels; ++channel)
        if (graph->columns[channel])
            DrawChannel(gadget, wave, channel);
}

// --- The whole

static void ChoosePointer(const t_Window* window, const t_gadget* gadget, const T_GRAPH_PLACE& place)
{
    const auto isOn = [window](const T_RPOS& area) { return PointBoxColl(&area, window->mouseX, window->mouseY); };
    // Windows that are not under the mouse are drawn too and must leave the pointer image alone.
    if (window != CurrentScreen()->windowHandler->underMouse || (gadget->flags & GADGET_FLAGS_DISABLED))
        return;
    if (isOn(place.wave))
        SetMouseImage(POINTER_TEXT);
    else if (isOn(place.timeScale) || isOn(place.valueScale))
        SetMouseImage(POINTER_MOVE);
}

static void DrawBars(t_Window* window, T_SAMPLE_GRAPH* graph, const T_GRAPH_PLACE& place)
{
    const int32_t columns = CountGraphColumns(graph);
    // Zoom and buffer size change the number of columns, so the bar is set anew before the scales
    // and the wave read its position. 1000 columns in a wave 400 wide give it a place; 300 columns
    // give it none.
    SetScrollBar(&graph->position, ScrollBarOf(&graph->position)->position, columns, place.wave.w);
    ShowOwnScrollBar(window, &graph->position, columns > place.wave.w ? &place.position : nullptr);
    ShowOwnScrollBar(window, &graph->zoom, &place.zoom);
    ShowOwnScrollBar(window, &graph->amplitude, &place.amplitude);
    ClipInsideWindowRect(&place.zoomText);
    SetConsoleXY(place.zoomText.x, place.zoomText.y + 1);
    SetConsoleColour(graph->scaleColour);
    Print("1:%u", graph->samplesPerPixel);
}

static void DisplaySampleGraph(t_Window* window, t_gadget* gadget)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    const T_RPOS&   r     = gadget->screen;
    // Comes before the areas, the sample count and the flags are read, so what the hook changes,
    // GRAPH_REDRAW included, counts in this drawing.
    if (graph->refresh)
        graph->refresh(graph, gadget);
    const T_GRAPH_PLACE place = PlaceGraph(gadget);
    DrawRectangle(r.x, r.y, r.w, r.h, graph->scaleBackground);
    DrawRectangle(place.wave.x, place.wave.y, place.wave.w, place.wave.h, graph->background);
    DrawFlatWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    // Without samples there is only background and border. The flags stay set, so the columns are
    // filled once samples arrive.
    if (CountGraphSamples(graph) == 0)
        return;

    ChoosePointer(window, gadget, place);
    DrawBars(window, graph, place);
    if (gadget->flags & GADGET_FLAGS_SCALES)
    {
        DrawTimeScale(gadget, place.timeScale);
        DrawValueScale(gadget, place.valueScale);
    }
    DrawWave(gadget, place.wave);
    // DrawWave has narrowed the clip to the wave; the after hook gets the whole gadget to draw on.
    ClipInsideWindowRect(&r);
    if (graph->after)
        graph->after(window, gadget);
    graph->flags &= ~uint32_t{GRAPH_REDRAW | GRAPH_SCROLLED};
}

// --- Creation

static void FreeSampleGraph(t_Window* window, t_gadget* gadget)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    SetGraphChannels(gadget, 1);
    FreeString(&graph->unit);
    for (t_gadget* bar : {&graph->position, &graph->zoom, &graph->amplitude})
        FreeOwnScrollBar(window, bar);
    // Last, because the unit and the three bars are part of the graph's own data.
    FreeTypeData(window, gadget);
}

static void ChooseColours(T_SAMPLE_GRAPH* graph)
{
    constexpr uint32_t OTHER_CHANNELS[] = {0xFF0000FF, 0xFF804040};

    // Channel 0 has the text colour and the others take the two fixed colours in turn: 1, 3, 5 and
    // 7 the first, 2, 4 and 6 the second.
    for (uint32_t i = 0; i < MAX_GRAPH_CHANNELS; ++i)
        graph->channelColour[i] = i == 0 ? SchemeColour(COLOUR_WORK_TEXT) : OTHER_CHANNELS[(i - 1) % std::size(OTHER_CHANNELS)];
    graph->background      = SchemeColour(COLOUR_WORK_AREA);
    graph->scaleColour     = SchemeColour(COLOUR_WORK_TEXT);
    // The same as the background, so selected parts of a wave stand out against the selection
    // rectangle.
    graph->selectionColour = SchemeColour(COLOUR_WORK_AREA);
    graph->scaleBackground = SchemeColour(COLOUR_SYSTEM_AREA);
}

t_Node* InitSampleGraph(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr int32_t MAX_ZOOM = 24;

    T_SAMPLE_GRAPH* graph = NewTypeData<T_SAMPLE_GRAPH>(gadget);
    if (!graph || !InitOwnScrollBar(&graph->position, gadget, GADGET_FLAGS_HORIZONTAL, FollowGraphBars)
        || !InitOwnScrollBar(&graph->zoom, gadget, GADGET_FLAGS_HORIZONTAL, FollowGraphBars)
        || !InitOwnScrollBar(&graph->amplitude, gadget, GADGET_FLAGS_VERTICAL, FollowGraphBars))
        return nullptr;
    // One more than MAX_ZOOM with 1 visible gives the positions 0 to MAX_ZOOM. The amplitude bar
    // is built alike but starts at its highest position, which shows the full range.
    SetScrollBar(&graph->zoom, 0, MAX_ZOOM + 1, 1);
    SetScrollBar(&graph->amplitude, HIGHEST_AMPLITUDE, HIGHEST_AMPLITUDE + 1, 1);
    ChooseColours(graph);
    graph->mode    = GRAPH_MODE_START;
    graph->refresh = init->refresh;
    graph->after   = init->user_display;
    graph->samples = init->type_data;
    graph->size    = init->data_size;
    graph->type    = init->data_type;
    // Steps of 0 or less become 1 byte, so reading moves forward.
    graph->stride  = static_cast<uint32_t>(std::max(init->step, 1));
    graph->min     = init->min;
    graph->max     = init->max;
    graph->factor  = 1.0f;
    graph->samplesPerPixel = graph->savedZoom = 1;
    graph->selectionStart = graph->selectionEnd = graph->selectionAnchor = -1;
    SetGraphChannels(gadget, 1);
    // The range depends on the type, min and max, so those must be set above. A range from -32768
    // of span 65536 puts the centre at 0.
    const T_VALUE_VIEW range = GetGraphRange(gadget);
    SetGraphCentre(gadget, range.low + range.span / 2);

    gadget->display = DisplaySampleGraph;
    gadget->input   = ControlSampleGraph;
    gadget->free    = FreeSampleGraph;
    SetGadgetActionMask(gadget, init, ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL);
    return nullptr;
}

void DrawGraphCursor(const t_gadget* gadget, uint32_t sample, uint32_t colour)
{
    const T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    const T_RPOS          wave   = PlaceGraph(gadget).wave;
    // Signed 64 bits, so a sample left of the view gives a negative column and is not drawn. With
    // 100 samples per pixel and first column 20, sample 5000 lands in column 30.
    const int64_t         column = int64_t{sample / graph->samplesPerPixel} - ScrollBarOf(&graph->position)->position;
    if (column >= 0 && column < wave.w)
        DrawRectangle(wave.x + static_cast<int32_t>(column), wave.y, 1, wave.h, colour);
}
