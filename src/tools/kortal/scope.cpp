/*
 * Turns a block of 16-bit samples into what a sample graph, a level meter and a lamp display.
 * AddGadgets comes first, as the other calls use the gadgets it makes. Show then measures the
 * level, fills m_shown with either a curve or a spectrum, and hands that buffer to the graph. The
 * graph gets a pointer into m_shown and the meter one to m_level, so the scope has to stay where
 * it is while its gadgets are in use.
 */
#include "tools/kortal/scope.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "intuition/intuition.h"
#include "picasso/picasso.h"

constexpr int32_t FULL_SCALE  = 32768;
constexpr int32_t LAMP_HEIGHT = 10;

static void DrawLamp(t_Window*, t_gadget* lamp)
{
    // Show sets userWord; anything but 0 lights the lamp.
    const T_RPOS& r = lamp->screen;
    DrawRectangle(r.x, r.y, r.w, r.h, lamp->userWord ? 0xFFFF0000 : 0xFF500000);
    DrawInverseWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

void cScope::AddGadgets(cToolWindow* window, uint32_t graphItem, uint32_t meterItem, uint32_t lampItem)
{
    m_graph = window->Add(GADGET_TYPE_SAMPLE_GRAPH, "", graphItem, Area(0, 0, 230, 75),
                          {.min = -FULL_SCALE, .max = FULL_SCALE - 1, .step = sizeof(int16_t), .flags = GADGET_FLAGS_SCALES,
                           .data_type = SAMPLE_S16});
    m_meter = window->Add(GADGET_TYPE_VU_32, "", meterItem, Area(0, 0, 15, 160),
                          {.value_count = 1, .max = FULL_SCALE, .type_data = &m_level, .bar_colour = 0xFF00C000});
    m_lamp  = window->Add(GADGET_TYPE_USER, "", lampItem, Area(0, 0, 15, LAMP_HEIGHT),
                          {.flags = GADGET_FLAGS_PASSIVE, .user_display = DrawLamp});
}

void cScope::PlaceGadgets(cToolWindow* window, const T_RPOS& graph, const T_RPOS& meter)
{
    window->Place(m_graph, Area(graph.x, graph.y, std::max<int32_t>(graph.w, 1), std::max<int32_t>(graph.h, 1)));
    window->Place(m_lamp, Area(meter.x, meter.y));
    // The lamp and a gap of 4 come off the top: of a height of 283 the meter gets 269, and never
    // less than 1.
    window->Place(m_meter, Area(meter.x, meter.y + LAMP_HEIGHT + 4, 0, std::max(meter.h - LAMP_HEIGHT - 4, 1)));
}

// --- What the graph is given

void cScope::TakeCurve(std::span<const int16_t> samples, const T_SCOPE_VIEW& view)
{
    // A pair that ends on 0 counts as a crossing, one that starts on 0 doesn't.
    const auto crosses = [&](int16_t a, int16_t b) { return view.falling ? a > 0 && b <= 0 : a < 0 && b >= 0; };
    const auto start   = view.trigger ? std::ranges::adjacent_find(samples, crosses) : samples.end();
    // Starts at the second sample of the pair: -3, -1, 2, 5 becomes 2, 5. Without a crossing the
    // whole signal is kept.
    m_shown.assign(start == samples.end() ? samples.begin() : start + 1, samples.end());
    // Zeros restore the length, so that Show doesn't see a new size and reset the zoom at each
    // trigger point.
    m_shown.resize(samples.size());
    m_peakFrequency = 0;
}

// The published windows as sums of cosines. The variable one goes from Hann at 0 to none at 4096.
static double WindowAt(double phase)
{
    // A parameter of 2048 gives 0.75 and 0.25, halfway.
    const double variable                 = 0.5 + 0.5 * std::clamp(_VuzivovBase.windowParameter, 0, 4096) / 4096.0;
    const double terms[FFT_WINDOW_KINDS][3] = {{1, 0, 0}, {0.54, 0.46, 0}, {0.5, 0.5, 0}, {variable, 1 - variable, 0}, {0.42, 0.5, 0.08}};
    // The remainder keeps any kind inside the table.
    const auto& [a0, a1, a2]              = terms[_VuzivovBase.windowKind % FFT_WINDOW_KINDS];
    return a0 - a1 * std::cos(phase) + a2 * std::cos(2 * phase);
}

// One point a hertz, so that the graph's scale reads as frequencies. Its range of values stands for -90 to 0 dB.
void cScope::TakeSpectrum(std::span<const int16_t> samples, uint32_t rate)
{
    constexpr float  DECIBELS = 90.0f;
    constexpr size_t BINS     = SCOPE_TRANSFORM_SIZE / 2;

    // Made at the first spectrum and kept for later ones; 2048 samples are passed as the power 11.
    if (!m_plan.plan)
        CreateFFTPlan(&m_plan, std::countr_zero(SCOPE_TRANSFORM_SIZE), 0, -1);
    const size_t           count = std::min<size_t>(samples.size(), SCOPE_TRANSFORM_SIZE);
    std::vector<T_COMPLEX> bins(SCOPE_TRANSFORM_SIZE);
    // Not quite 0, so that an empty signal doesn't divide by zero.
    double                 weight = 1e-9;
    for (size_t i = 0; i < count; ++i)
    {
        const double window = WindowAt(2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(count));
        bins[i].real        = static_cast<float>(samples[i] * window);
        weight += window;
    }
    RunFFTPlan(&m_plan, bins.data());

    std::array<int16_t, BINS> levels;
    for (size_t bin = 0; bin < BINS; ++bin)
    {
        // A sine puts half its amplitude times the window's sum into its bin. Undoing both makes a
        // sine at full scale 1 with any of the windows.
        const double share = std::hypot(bins[bin].real, bins[bin].imaginary) * 2 / (weight * FULL_SCALE);
        // 0 dB gives 1, -45 dB gives 0, and -90 dB or less gives -1. The tiny addend keeps the
        // logarithm of silence finite.
        levels[bin]        = static_cast<int16_t>(std::clamp(1 + 2 * 20 * std::log10(share + 1e-9) / DECIBELS, -1.0, 1.0) *
                                                  (FULL_SCALE - 1));
    }
    // Exact to one bin: at 44100 Hz, bin 100 reads as 2153 Hz. Silence gives the first bin, so 0.
    m_peakFrequency = static_cast<uint32_t>(std::ranges::max_element(levels) - levels.begin()) * rate / SCOPE_TRANSFORM_SIZE;
    m_shown.resize(rate / 2);
    for (size_t hertz = 0; hertz < m_shown.size(); ++hertz)
        m_shown[hertz] = levels[hertz * SCOPE_TRANSFORM_SIZE / rate];
}

void cScope::Show(std::span<const int16_t> samples, const T_SCOPE_VIEW& view)
{
    m_level = 0;
    for (const int16_t sample : samples)
        m_level = std::max(m_level, std::abs(sample));
    // Lights at both ends of the range, 32767 and -32768.
    m_lamp->userWord = m_level >= FULL_SCALE - 1;
    if (view.spectrum)
        TakeSpectrum(samples, view.rate);
    else
        TakeCurve(samples, view);

    // A column reaches from its lowest to its highest point.
    for (size_t i = 1; view.solid && i < m_shown.size(); i += 2)
        m_shown[i] = view.spectrum ? 1 - FULL_SCALE : 0;

    T_SAMPLE_GRAPH* graph = SampleGraphOf(m_graph);
    // Set anew each time, as resizing may have moved the buffer.
    graph->samples        = m_shown.data();
    graph->size           = static_cast<uint32_t>(m_shown.size() * sizeof(int16_t));
    graph->mode           = GRAPH_MODE_VALUES;
    graph->flags |= GRAPH_REDRAW;
    m_graph->options = view.spectrum ? m_graph->options | GRAPH_OPTION_DECIBELS : m_graph->options & ~GRAPH_OPTION_DECIBELS;
    // Size and width together make the key, so the zoom is chosen anew when either changes and
    // otherwise left alone.
    if (const uint64_t fitted = uint64_t{graph->size} << 16 | static_cast<uint16_t>(m_graph->screen.w); fitted != m_fitted)
    {
        m_fitted = fitted;
        ZoomExtendGraph(m_graph);
    }
}
