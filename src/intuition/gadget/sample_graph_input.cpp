// Scrolling, zooming and selecting in a sample graph.
#include <algorithm>
#include <bit>
#include <cmath>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/sample_graph_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/input/mouse.h"
#include "intuition/window/regions.h"
#include "picasso/text/text.h"

// --- View

static T_GRAPH_PLACE PlaceWithFont(const t_gadget* gadget)
{
    // The font object lives until the return, so the font is still active while PlaceGraph
    // measures.
    const cGadgetFont font(gadget);
    return PlaceGraph(gadget);
}

void ScrollGraph(t_gadget* gadget, int32_t column)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    // One position of the bar is one column, which is one pixel of the wave, so the wave's width
    // is the page. SetScrollBar limits the column, and callers may pass one that is negative or
    // too large.
    SetScrollBar(&graph->position, column, CountGraphColumns(graph), PlaceWithFont(gadget).wave.w);
    graph->flags |= GRAPH_REDRAW;
}

// At which all samples just fit.
static uint32_t ZoomOfAll(const t_gadget* gadget)
{
    const uint32_t width = static_cast<uint32_t>(std::max<int32_t>(PlaceWithFont(gadget).wave.w, 1));
    const uint32_t count = static_cast<uint32_t>(CountGraphSamples(SampleGraphOf(gadget)));
    // Rounded up: 1000 samples in 300 pixels need 4 per pixel, as 3 would leave 100 out of view.
    // Without samples the result is 1, never 0, because it is used as a divisor.
    return std::max((count + width - 1) / width, 1u);
}

// The power of two that is at least as large: 1 gives level 0, 2 gives 1, 3 and 4 give 2, 5 gives
// 3. The argument must be at least 1, or the subtraction wraps.
static int32_t LevelOf(uint32_t samplesPerPixel)
{
    return static_cast<int32_t>(std::bit_width(samplesPerPixel - 1));
}

// Keeps the first visible sample where it is.
void SetGraphZoom(t_gadget* gadget, uint32_t samplesPerPixel)
{
    T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    // Worked out before samplesPerPixel changes, since the bar's position counts columns of the
    // old zoom.
    const int64_t   sample = int64_t{ScrollBarOf(&graph->position)->position} * graph->samplesPerPixel;
    graph->samplesPerPixel = std::clamp(samplesPerPixel, 1u, ZoomOfAll(gadget));

    // Set directly and not by way of the bar's input, so its moved callback isn't called from
    // here.
    ScrollBarOf(&graph->zoom)->position = LevelOf(graph->samplesPerPixel);
    // Rounded down to a whole column: sample 40 at 16 per pixel becomes column 2, which begins at
    // sample 32.
    ScrollGraph(gadget, static_cast<int32_t>(sample / graph->samplesPerPixel));
}

void SetGraphCentre(t_gadget* gadget, int64_t value)
{
    const T_VALUE_VIEW range      = GetGraphRange(gadget);
    // The limits are 64-bit sums, so a value from far outside is cut to the range before the cast
    // narrows it.
    SampleGraphOf(gadget)->centre = static_cast<int32_t>(std::clamp(value, range.low, range.low + range.span));
}

void FollowGraphBars(t_Window*, t_gadget* gadget)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    const int32_t   level = ScrollBarOf(&graph->zoom)->position;
    graph->flags |= GRAPH_SCROLLED;
    // Levels are compared, not zooms: at 3 samples per pixel the bar stands at level 2, and mere
    // scrolling must not turn the 3 into 4. A level beyond the whole graph is limited by
    // SetGraphZoom, which also puts the bar back.
    if (level != LevelOf(graph->samplesPerPixel))
        SetGraphZoom(gadget, 1u << level);
}

static void RememberView(T_SAMPLE_GRAPH* graph)
{
    graph->savedPosition = ScrollBarOf(&graph->position)->position;
    graph->savedZoom     = graph->samplesPerPixel;
}

void ZoomInGraph(t_gadget* gadget)
{
    T_SAMPLE_GRAPH* graph    = SampleGraphOf(gadget);
    const int32_t   selected = graph->selectionEnd - graph->selectionStart;
    const int32_t   width    = std::max<int32_t>(PlaceWithFont(gadget).wave.w, 1);
    // A negative start means that nothing is selected, and a click without a drag leaves an empty
    // selection.
    if (graph->selectionStart < 0 || selected <= 0)
        return;
    SetGraphZoom(gadget, static_cast<uint32_t>((selected + width - 1) / width));
    // Divides by the zoom that SetGraphZoom has settled on, which may be smaller than the one
    // asked for.
    ScrollGraph(gadget, graph->selectionStart / static_cast<int32_t>(graph->samplesPerPixel));
    // Saved after the change, so that ToggleWhole comes back to the selection.
    RememberView(graph);
}

void ZoomOutGraph(t_gadget* gadget)
{
    SetGraphZoom(gadget, 2 * SampleGraphOf(gadget)->samplesPerPixel);
}

void ZoomExtendGraph(t_gadget* gadget)
{
    // Must come first, as the next two calls overwrite the position and zoom that it saves.
    RememberView(SampleGraphOf(gadget));
    SetGraphZoom(gadget, ZoomOfAll(gadget));
    ScrollGraph(gadget, 0);
}

// --- Dragging

static int32_t SampleUnder(const t_gadget* gadget, int32_t x)
{
    const T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    const int64_t         column = int64_t{ScrollBarOf(&graph->position)->position} + x - PlaceWithFont(gadget).wave.x;
    // The upper limit is the count itself, one behind the last sample, so that a selection's end
    // can include the last one.
    return static_cast<int32_t>(std::clamp<int64_t>(column * graph->samplesPerPixel, 0, CountGraphSamples(graph)));
}

// By how much the pointer is beside a span.
static int32_t BesideSpan(int32_t value, int32_t start, int32_t length)
{
    // Gives the side only, not the distance: for start 10 and length 5, 9 gives -1, 10 to 14 give
    // 0 and 15 gives 1.
    return value < start ? -1 : value >= start + length ? 1 : 0;
}

static void ScrollBy(t_gadget* gadget, int32_t columns)
{
    if (columns != 0)
        ScrollGraph(gadget, ScrollBarOf(&SampleGraphOf(gadget)->position)->position + columns);
}

static void DragSelection(t_Window* window, void* held)
{
    constexpr int32_t SCROLL = 10;      // columns a pass

    t_gadget*       gadget = static_cast<t_gadget*>(held);
    T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    const T_RPOS    wave   = PlaceWithFont(gadget).wave;
    // Scrolls before the sample is looked up, so that the selection grows along with the view
    // while the pointer is held beside the wave.
    ScrollBy(gadget, SCROLL * BesideSpan(window->mouseX, wave.x, wave.w));
    const int32_t sample  = SampleUnder(gadget, std::clamp<int32_t>(window->mouseX, wave.x, wave.x + wave.w));
    // The anchor stays where the press was. Taking the smaller and larger of the two keeps start
    // at or below end in either direction.
    graph->selectionStart = std::min(graph->selectionAnchor, sample);
    graph->selectionEnd   = std::max(graph->selectionAnchor, sample);
}

static void DragTimeScale(t_Window* window, void* held)
{
    constexpr int32_t SCROLL = 20;

    t_gadget*       gadget = static_cast<t_gadget*>(held);
    T_SAMPLE_GRAPH* graph  = SampleGraphOf(gadget);
    const T_RPOS    wave   = PlaceWithFont(gadget).wave;
    const int32_t   beside = BesideSpan(window->mouseX, wave.x, wave.w);
    // Within the wave's width the samples follow the pointer: from 100 to 107 scrolls by -7
    // columns. Beside it the view runs on by 20 columns a pass.
    ScrollBy(gadget, beside != 0 ? SCROLL * beside : graph->dragX - window->mouseX);
    // Updated on every pass, so the next difference holds new movement only and doesn't jump when
    // the pointer comes back from beside the wave.
    graph->dragX = window->mouseX;
}

static void DragValueScale(t_Window* window, void* held)
{
    constexpr int32_t SCROLL = 20;

    t_gadget*          gadget = static_cast<t_gadget*>(held);
    T_SAMPLE_GRAPH*    graph  = SampleGraphOf(gadget);
    const T_RPOS       wave   = PlaceWithFont(gadget).wave;
    const T_VALUE_VIEW view   = GetGraphView(gadget);
    const int32_t      beside = BesideSpan(window->mouseY, wave.y, wave.h);
    const int32_t      pixels = beside != 0 ? -SCROLL * beside : window->mouseY - graph->dragY;
    // Pixels become values by the view's scale: with low 0, span 1000 and height 200, 10 pixels
    // down move the centre from 500 to 550. The product is 64-bit because span is.
    SetGraphCentre(gadget, view.low + view.span / 2 + pixels * view.span / std::max<int32_t>(wave.h, 1));
    graph->dragY = window->mouseY;
}

static void StartDrag(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message, T_HELD_CALLBACK callback)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    // The scale callbacks measure from these two, so they are set before the gadget is held.
    graph->dragX          = message->x;
    graph->dragY          = message->y;
    LockMouseImage();
    HoldGadget(window, gadget, callback);
}

// --- Events

static void ToggleWhole(t_gadget* gadget)
{
    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    if (graph->samplesPerPixel < ZoomOfAll(gadget))
    {
        ZoomExtendGraph(gadget);
        return;
    }
    // The zoom goes first, because ScrollGraph limits the position by the number of columns at the
    // current zoom.
    SetGraphZoom(gadget, graph->savedZoom);
    ScrollGraph(gadget, graph->savedPosition);
}

// As large as the loudest sample of the last drawing allows.
static void FitAmplitude(const t_gadget* gadget)
{
    const T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    int32_t               steps = 0;
    if (graph->mode == GRAPH_MODE_SOUND && graph->peak > 0)
        steps = static_cast<int32_t>(std::log2(static_cast<double>(GetGraphRange(gadget).span) / graph->peak) - 0.5);
    // Without a peak, steps stays 0 and the bar goes to its highest position. A very quiet peak
    // would ask for more steps than there are and ends at 0.
    ScrollBarOf(&graph->amplitude)->position = std::clamp(HIGHEST_AMPLITUDE - steps, 0, HIGHEST_AMPLITUDE);
}

static bool PressParts(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_SAMPLE_GRAPH*     graph = SampleGraphOf(gadget);
    const T_GRAPH_PLACE place = PlaceWithFont(gadget);
    const bool          twice = message->action == ACT_LMOUSE_DBL;
    if (PointBoxColl(&place.wave, message->x, message->y))
    {
        const int32_t sample = SampleUnder(gadget, message->x);
        // A double click selects what is in view. SampleUnder limits both ends, so empty space
        // behind the last sample isn't included.
        graph->selectionAnchor = graph->selectionStart = twice ? SampleUnder(gadget, place.wave.x) : sample;
        graph->selectionEnd    = twice ? SampleUnder(gadget, place.wave.x + place.wave.w) : sample;
        if (!twice)
            StartDrag(window, gadget, message, DragSelection);
        return true;
    }
    if (PointBoxColl(&place.timeScale, message->x, message->y))
    {
        if (twice)
            ToggleWhole(gadget);
        else
            StartDrag(window, gadget, message, DragTimeScale);
        return true;
    }
    if (PointBoxColl(&place.valueScale, message->x, message->y))
    {
        if (twice)
            FitAmplitude(gadget);
        else
            StartDrag(window, gadget, message, DragValueScale);
        return true;
    }
    return false;
}

uint32_t ControlSampleGraph(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_SAMPLE_GRAPH* graph = SampleGraphOf(gadget);
    // Keys go to the position bar wherever the pointer is. Those it has no use for return 0.
    if (IsKeyMessage(message))
        return ScrollBarInput(window, &graph->position, message);
    // The bars come before the graph's own parts, and one that takes the message ends the
    // handling, so the graph doesn't report it.
    for (t_gadget* bar : {&graph->position, &graph->zoom, &graph->amplitude})
        if (GiveToScrollBar(window, bar, message))
            return 1;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        PressParts(window, gadget, message);
        ReportGadgetAction(window, gadget, message->action);
        return 1;
    case ACT_LMOUSE_UP:
        SetGadgetFlag(gadget, GADGET_FLAGS_CURRENT, false);
        LetGadgetGo(window, gadget);
        // The hold has ended by now in any case; only a release on the gadget is reported.
        if (GadgetCollisionCheck(window, gadget, message->x, message->y, false))
            ReportGadgetAction(window, gadget, message->action);
        return 1;
    default:
        return ReportGadgetAction(window, gadget, message->action);
    }
}
