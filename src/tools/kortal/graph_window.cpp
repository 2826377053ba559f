// A window of graphs. Each source is looked up by its names in every pass, and copied into the graph's own sample.
#include <optional>

#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/kortal/kortal.h"

namespace
{
// The sample lies in the graph's own record, so the pointer in source stays good as long as the
// graph, whatever happens to the place the value came from.
struct T_KORTAL_GRAPH : T_GRAPH
{
    int32_t  sample;
    uint16_t timeSource;        // T_TIME_SOURCE
};

// --- Sources

std::optional<int32_t> TimeOfHandler(const t_List& handlers, const std::string& name)
{
    // A missing handler gives no value, which is not the same as a time of 0: ReadSources then
    // clears the graph's source, and DrawLabel shows the names as disabled.
    const auto* handler = static_cast<const t_Handler*>(FindNode(handlers.head, name.c_str()));
    return handler ? std::optional<int32_t>(handler->time.elapsed) : std::nullopt;
}

// The source decides which names count: a window is found by first, a part of a window by both,
// and the handlers and user times by second alone.
std::optional<int32_t> ReadTime(const T_GRAPH_SPEC& spec)
{
    if (spec.source == TIME_OF_DISPLAY_HANDLER)
        return TimeOfHandler(*_IntBase.displayHandlers, spec.second);
    if (spec.source == TIME_OF_WINDOW || spec.source == TIME_OF_WINDOW_PART)
    {
        const t_Window* window = FindWindowByHierarchy(spec.first.c_str());
        if (!window)
            return {};
        return spec.source == TIME_OF_WINDOW ? window->drawTime.elapsed : TimeOfHandler(window->parts, spec.second);
    }
    // Covers the control handlers and the user times. The number is copied into the result before
    // the lock is released.
    const cSemaphoreLock lock(&_ExecBase.control);
    if (spec.source == TIME_OF_CONTROL_HANDLER)
        return TimeOfHandler(_IntBase.controlHandlers, spec.second);
    const auto* time = static_cast<const T_USER_TIME*>(FindNode(_ExecBase.userTimes.head, spec.second.c_str()));
    return time ? std::optional<int32_t>(*time->value) : std::nullopt;
}

std::optional<int32_t> ReadValue(const T_GRAPH_SPEC& spec)
{
    // Lies below the largest int32_t, 2147483647, so the rounded number fits. 2.6 becomes 3, while
    // 3e9 and a NaN, which fails the comparison as well, become 0.
    constexpr float LARGEST = 2e9f;

    const cSemaphoreLock lock(&_ExecBase.control);
    const auto*          value = static_cast<const T_USER_VALUE*>(FindNode(_ExecBase.userValues.head, spec.first.c_str()));
    if (!value)
        return {};
    if (value->kind == USER_VALUE_INTEGER)
        return *static_cast<const int32_t*>(value->value);
    const float number = *static_cast<const float*>(value->value);
    return std::fabs(number) < LARGEST ? static_cast<int32_t>(std::lround(number)) : 0;
}

std::optional<int32_t> ReadCounter(const T_GRAPH_SPEC& spec)
{
    return *std::ranges::find(DRAW_COUNTERS, spec.first, &T_DRAW_COUNTER::name)->value;
}

// The stored form has red in its lowest byte and blue in its third: 0xDA9999 gives red 153, green
// 153 and blue 218. The channels stay on a scale of 0 to 255.
T_RGBA ColourOf(uint32_t stored)
{
    return {static_cast<float>(stored & 0xFF), static_cast<float>(stored >> 8 & 0xFF), static_cast<float>(stored >> 16 & 0xFF), 255.0f};
}
}

// --- The window

cGraphWindow::cGraphWindow(cTool* kortal, T_KORTAL_SETTINGS* settings, uint16_t kind) : m_kortal(kortal), m_settings(settings), m_kind(kind)
{
    InitList(&m_graphs, "Objects", RemoveGraph, 0);
}

void cGraphWindow::Open()
{
    // In the order of the kinds, with KORTAL_COUNTERS at entry 0, so the kinds of graph window
    // must keep following one another from there.
    constexpr const char* TITLES[]      = {"Display statistics", "CPU Usage", "User graphs"};
    constexpr int16_t     REBUILD_STRIP = -128;

    if (!OpenPage(m_kortal, TITLES[m_kind - KORTAL_COUNTERS], m_kind, {32, 32, 280, 250}, ICON_SCREEN, IDCMP_HOVER | IDCMP_RECEIVE_OBJECT,
                  PAGE_FLAGS | WF_RESIZE | WF_MAXIMISE | WF_IN_FRONT_MODIFY))
        return;
    m_isSizedByFont = false;        // opened anew, it would lose its graphs
    // The callback has to be in place before the sizes are worked out again, or the first user
    // area would still cover the strip.
    NewWindowRebuild(Window(), nullptr, REBUILD_STRIP, TakeRoomForStrip);
    RecalcUserSize(Window());
    // These specs are already in the set, so the graphs are made directly; AddGraph would find
    // each source there and make nothing.
    for (const T_GRAPH_SPEC& spec : Set().graphs)
        MakeGraph(spec);
}

void cGraphWindow::TakeRoomForStrip(t_Window* window, t_Handler*, T_RPOS* rect)
{
    // A low window gives the strip what there is: with 10 left and a strip of 20, the strip gets
    // 10 and the graphs 0. A negative height counts as 0.
    const int32_t height = std::clamp<int32_t>(rect->h, 0, LineHeight() + 4);
    rect->h -= static_cast<int16_t>(height);
    if (cGraphWindow* graphs = ToolOf<cGraphWindow>(window))
        graphs->m_strip = Area(rect->x, rect->y + rect->h, rect->w, height);
}

// Times and values are kept only while their window is open.
void cGraphWindow::OnTerminate()
{
    if (m_kind != KORTAL_COUNTERS)
        Set().graphs.clear();
    RemoveWindow(Window());
}

void cGraphWindow::OnClosed()
{
    EmptyList(&m_graphs, 0);
}

// --- Graphs

T_GRAPH* cGraphWindow::GraphOf(size_t index) const
{
    // Graph number n belongs to spec number n in Set().graphs. Adding, dropping, resetting and
    // reading all rely on the two lists having the same order and length.
    return static_cast<T_GRAPH*>(StepListEntries(&m_graphs, static_cast<uint32_t>(index)));
}

void cGraphWindow::MakeGraph(const T_GRAPH_SPEC& spec)
{
    constexpr uint32_t LARGEST_DIVIDER = 1000;

    const T_RGBA colour = ColourOf(spec.colour);
    auto*        graph  =
        static_cast<T_KORTAL_GRAPH*>(NewGraph(&m_graphs, &colour, spec.first.c_str(), spec.second.c_str(), nullptr, spec.history,
                                              static_cast<int32_t>(std::min(spec.divider, LARGEST_DIVIDER)), sizeof(T_KORTAL_GRAPH),
                                              m_kind == KORTAL_TIMES ? GRAPH_TIME : GRAPH_DECIMAL));
    graph->timeSource   = spec.source;
    graph->minimum      = spec.minimum;
    graph->maximum      = spec.maximum;
    // A minimum and maximum that are both 0 mean that no range was given. With 0 and 100 the scale
    // is fixed.
    graph->flags        = spec.minimum != 0 || spec.maximum != 0 ? GRAPH_FIXED_SCALE : 0;
}

void cGraphWindow::AddGraph(const T_GRAPH_SPEC& spec)
{
    std::vector<T_GRAPH_SPEC>& specs = Set().graphs;
    // A source has at most one graph. Asking for it again changes nothing, not even which graph is
    // current.
    if (std::ranges::any_of(specs, [&](const T_GRAPH_SPEC& has) { return has.HasSourceOf(spec); }))
        return;
    // Taken before the spec is added, when the size is still the position of the new one: with
    // three graphs there, the new one is number 3.
    m_current = specs.size();
    specs.push_back(spec);
    MakeGraph(spec);
}

void cGraphWindow::DropGraph(const T_GRAPH_SPEC& spec)
{
    std::vector<T_GRAPH_SPEC>& specs = Set().graphs;
    const auto                 found = std::ranges::find_if(specs, [&](const T_GRAPH_SPEC& has) { return has.HasSourceOf(spec); });
    if (found == specs.end())
        return;
    // The graph goes first, because its position comes from the iterator, which erase makes
    // invalid.
    RemoveGraph(GraphOf(static_cast<size_t>(found - specs.begin())));
    specs.erase(found);
    // The later graphs have moved up by one, so the old position may now mean another graph or lie
    // past the end.
    m_current = 0;
}

void cGraphWindow::ResetGraphs()
{
    const T_GRAPH_SPEC* spec = Set().graphs.data();
    for (T_GRAPH* graph : NodesOf<T_GRAPH>(m_graphs))
    {
        ResetGraph(graph);
        // Puts the maximum from the spec back after the reset, which a graph with a fixed scale
        // needs. The spec pointer moves on in step with the graph.
        graph->maximum = spec++->maximum;
    }
}

void cGraphWindow::ReadSources()
{
    const auto          read = m_kind == KORTAL_COUNTERS ? ReadCounter : m_kind == KORTAL_TIMES ? ReadTime : ReadValue;
    const T_GRAPH_SPEC* spec = Set().graphs.data();
    for (T_KORTAL_GRAPH* graph : NodesOf<T_KORTAL_GRAPH>(m_graphs))
    {
        const std::optional<int32_t> value = read(*spec++);
        graph->sample                      = value.value_or(0);
        // A source that is not found leaves the graph in place with a sample of 0 and no source.
        // It is looked up again in the next pass, so the graph revives when the source returns.
        graph->source                      = value ? &graph->sample : nullptr;
        UpdateGraph(graph, false);
    }
}

// --- Drawing

// As much of its two names as fits.
void cGraphWindow::DrawLabel(t_Window* window, T_GRAPH* graph, int16_t width)
{
    const char* second = TextOf(graph->unit);
    SetFontStyle(0);
    SetConsoleColour(SchemeColour(COLOUR_SYSTEM_TEXT));
    MoveConsoleXY(2, 1);
    if (graph->graphType != GRAPH_TIME)
    {
        // The name if it fits, else the second text if that fits, else nothing. At a width of 50,
        // a name of 60 gives way to a second text of 20.
        if (const char* name = GetStringWidth(graph->name) < width ? graph->name : second; GetStringWidth(name) < width)
            Print("%s", name);
        return;
    }
    // Indexed by timeSource, so the icons must keep the order of T_TIME_SOURCE.
    constexpr int16_t ICON_OF_SOURCE[TIME_SOURCES] = {ICON_WINDOW, ICON_HANDLER, ICON_CLOCK, ICON_WINDOW, ICON_HANDLER};

    int16_t x, y;
    GetConsoleXY(&x, &y);
    const int32_t icon = GetActiveFontHeight();
    DrawIconResize(window->iconBank, ICON_OF_SOURCE[static_cast<T_KORTAL_GRAPH*>(graph)->timeSource], x, y, icon);
    SetConsoleXY(x + icon + 2, y);
    // The first name is drawn when there is room for the icon and both names. With a width of 100,
    // an icon of 12 and names of 70 and 30 it is left out (112), and the second one still fits
    // (42).
    if (const std::string first = std::string(graph->name) + ':'; icon + GetStringWidth(first.c_str()) + GetStringWidth(second) < width)
        DisplayTextDisabled(first.c_str(), !graph->source);
    SetFontStyle(FONT_BOLD);
    if (icon + GetStringWidth(second) < width)
        DisplayTextDisabled(second, !graph->source);
    SetFontStyle(0);
}

void cGraphWindow::DrawStrip() const
{
    const T_RPOS& strip = m_strip;
    // The strip was cut off from the user area, so it needs a clip of its own.
    ClipWindow(strip.x, strip.y, strip.x + strip.w, strip.y + strip.h);
    DrawRectangle(strip.x, strip.y, strip.w, strip.h, SchemeColour(COLOUR_SYSTEM_AREA));
    DrawWorkLine(strip.x, strip.y, strip.x + strip.w, strip.y, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    if (IsListEmpty(&m_graphs))
        return;
    // Two buffers, because both texts are in use in the same Print.
    char           latest[64], most[64];
    const T_GRAPH* graph = GraphOf(m_current);
    StartPrinting(strip.x + 4, strip.y + 2);
    Print("%s current %s (max %s)", m_kind == KORTAL_TIMES ? TextOf(graph->unit) : graph->name,
          graph->format(GraphAverage(graph, 1), latest), graph->format(graph->maximum, most));
}

void cGraphWindow::Draw()
{
    // Reading comes first, so that this pass already shows the new samples. The strip comes last,
    // as it changes the clip.
    ReadSources();
    RefreshGraphList(Window(), &m_graphs, Set().flags, nullptr, DrawLabel, averagedSamples);
    DrawStrip();
}

// --- The user

int32_t cGraphWindow::GraphAt(int32_t x, int32_t y) const
{
    // Gives the position in the list, which is also that of the spec, or -1 between the graphs.
    for (const T_GRAPH* graph : NodesOf<T_GRAPH>(m_graphs))
        if (PointBoxColl(&graph->rect, x, y))
            return GetNodePosition(&m_graphs, graph);
    return -1;
}

uint32_t cGraphWindow::OnItem(uint32_t, uint32_t action, void*)
{
    // A press on a graph makes it the current one, whose numbers the strip shows.
    if (const int32_t index = GraphAt(Window()->mouseX, Window()->mouseY); index >= 0 && action == ACT_LMOUSE_DOWN)
        m_current = static_cast<size_t>(index);
    return 1;
}

uint32_t cGraphWindow::OnMessage(uint32_t item, uint32_t message, void* data)
{
    constexpr uint32_t HOVER_TIME = 400;        // ms

    const int16_t x = Window()->mouseX, y = Window()->mouseY;
    const int32_t index = GraphAt(x, y);
    if (index < 0)
        return 0;
    T_GRAPH* graph = GraphOf(static_cast<size_t>(index));
    if (message == ACT_HOVER)
    {
        char latest[64], most[64];
        ShowHoverText({Formatted("%s %s [%s Max]", graph->name, DecimalUnit(GraphAverage(graph, 1), latest),
                                 DecimalUnit(graph->maximum, most)).c_str(),
                       HOVER_TIME, x, static_cast<int16_t>(y - 32)});
    }
    if (message == ACT_RECEIVE_OBJECT && item == DROPPED_COLOUR)
    {
        const auto*   colour = static_cast<const T_RGBA*>(data);
        T_GRAPH_SPEC& spec   = Set().graphs[static_cast<size_t>(index)];
        graph->colour        = GetConstantTRGBA(colour) | ALPHA_OPAQUE;
        // Swaps red and blue to get the stored form that ColourOf reads: a graph colour of
        // 0xFF112233 is stored as 0x332211.
        spec.colour          = (graph->colour >> 16 & 0xFF) | (graph->colour & 0xFF00) | (graph->colour & 0xFF) << 16;
        // The list of counters gets the colour too. The picker offers its specs from there, so a
        // counter that is removed and added again keeps the colour it was given.
        for (T_GRAPH_SPEC& counter : m_settings->counters)
            if (m_kind == KORTAL_COUNTERS && counter.first == spec.first)
                counter.colour = spec.colour;
    }
    return 1;
}
