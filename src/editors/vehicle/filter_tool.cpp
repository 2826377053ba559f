/*
 * Designs one filter in a floating window and draws its response beside the settings. The window
 * keeps a function instead of a pointer and asks it for the filter whenever rows are built, so a
 * filter that has gone leads to an empty window that asks to close. A changed setting first
 * repairs crossed band edges and then designs the filter anew; the next build of the rows notices
 * the difference and computes the curve again. Opening looks for a tool with the same title first,
 * so the title serves as its key.
 */
#include "editors/vehicle/filter_tool.h"

#include "editors/controls/editor.h"
#include "editors/vehicle/characteristics.h"
#include "exec/Platform/time.h"
#include "vuzivov/filter/signal_filter.h"

namespace
{
enum T_FILTER_ITEM : uint32_t { ITEM_CLASS = 300, ITEM_TYPE, ITEM_GAIN, ITEM_ORDER, ITEM_VALUE, ITEM_FREQ0, ITEM_FREQ1, ITEM_GRAPH = 400 };

constexpr int32_t WIDTH = 612, HEIGHT = 162;

bool HasBand(const T_FILTER& filter)
{
    return filter.band == FILTER_BANDPASS || filter.band == FILTER_BANDSTOP;
}

// A band whose edges have crossed becomes a narrow one.
void RepairBand(T_FILTER& filter)
{
    // Without an order there is nothing to design, and edges that merely meet are left as they
    // are.
    if (!HasBand(filter) || filter.order == 0 || filter.f0 <= filter.f1)
        return;
    // Five per cent to each side of the middle: edges of 0.6 and 0.4 become 0.475 and 0.525.
    const float centre = std::min((filter.f0 + filter.f1) / 2.0f, 0.95f);
    filter.f0 = centre * 0.95f;
    filter.f1 = centre * 1.05f;
}

class cFilterTool : public cEditor
{
public:
    explicit cFilterTool(std::function<T_FILTER*()> filter) : m_filter(std::move(filter)) {}

    // Beside the editor, below those that are open.
    t_Window* Open(t_Window* editor, const char* name)
    {
        constexpr int32_t gap = 8, pitch = HEIGHT + 30, mostOutput = 50000;
        const auto        others = static_cast<int32_t>(ToolsIn<cFilterTool>(editor->children).size());
        // At least 1, since it divides below: an editor no taller than one tool would otherwise
        // give a remainder by zero or less.
        const int32_t     room   = std::max(editor->rect.h - pitch, 1);
        // The filter is used unchecked here, so the caller must have seen that the function
        // answers one.
        AddUserValue(&m_filter()->lastOutput, name, -mostOutput, mostOutput);
        // Tools stack downwards and wrap: beside an editor 600 high the room is 408, so the first
        // three open at 0, 192 and 384 and the fourth at 576 % 408 = 168.
        return OpenFloating(editor, name,
                            Area(editor->rect.x + editor->rect.w + gap, editor->rect.y + others * pitch % room, WIDTH, HEIGHT));
    }

private:
    void Follow() override
    {
        if (!m_filter())
            AskToClose();
    }

    T_EDITOR_ROWS Rows() override
    {
        T_FILTER* filter = m_filter();
        // The filter can vanish before Follow has had the window closed.
        if (!filter)
            return {};
        T_EDITOR_ROWS rows = SettingRows(*filter);
        rows.push_back(GraphRow(ITEM_GRAPH, HEIGHT - 12, Response(*filter)).Beside());
        return rows;
    }

    // Only those that count for its class and type.
    static T_EDITOR_ROWS SettingRows(T_FILTER& filter)
    {
        // The repair comes first, so that the design doesn't start from crossed edges.
        const T_ROW_ACTION design = [&filter]
        {
            RepairBand(filter);
            DesignFilter(&filter);
        };
        // The gain alone needs no new design; Response compares it too, so the curve still follows
        // it.
        T_EDITOR_ROWS rows = {
            ChoiceRow(ITEM_CLASS, "Class", {"Low Pass", "Band Pass", "Band Stop", "High Pass", "All Pass", "Prop Integral"}, &filter.band)
                .Then(design),
            ChoiceRow(ITEM_TYPE, "Type", {"Bessel", "Butterworth", "Chebychev", "Resonator", "Biquad"}, &filter.design).Then(design),
            SliderRow(ITEM_ORDER, "Order", {0, 12}, &filter.order).Then(design),
            FloatRow(ITEM_GAIN, "Gain", 0, 10, 0.01, &filter.gain),
        };
        if (filter.order == 0)
            return rows;
        // Compares by place in the enum: Chebychev and the designs listed after it use the value.
        if (filter.design >= FILTER_CHEBYSHEV)
            rows.push_back(FloatRow(ITEM_VALUE, "Value", -10, 10, 0.01, &filter.value).Then(design));
        // A digital filter can't tell frequencies above half its sample rate apart, so a filter at
        // 1000 Hz gets sliders up to 500.
        const double highest = std::min(filter.sampleRate / 2.0, 20000.0);
        rows.push_back(FloatRow(ITEM_FREQ0, "Freq0", 0.01, highest, 0.01, &filter.f0).Then(design));
        if (HasBand(filter))
            rows.push_back(FloatRow(ITEM_FREQ1, "Freq1", 0.01, highest, 0.01, &filter.f1).Then(design));
        return rows;
    }

    // Each design is a new block, made while the one before still exists; the seat's limits design it too.
    std::shared_ptr<const T_CURVES> Response(const T_FILTER& filter)
    {
        // Ties compare the settings without copying them. The last output is left out, as a
        // running filter would otherwise need a new curve at each build.
        const auto settingsOf = [](const T_FILTER& f) { return std::tie(f.run, f.order, f.gain, f.f0, f.f1, f.value, f.band, f.design); };
        // The null test covers the first call, when the shown copy is still blank. The copy is
        // taken within the call, so the curve and the settings it stands for can't drift apart.
        if (!m_response || settingsOf(filter) != settingsOf(m_shown))
            m_response = std::make_shared<T_CURVES>(FilterResponseCurve(m_shown = filter));
        return m_response;
    }

    std::function<T_FILTER*()>      m_filter;
    std::shared_ptr<const T_CURVES> m_response;
    T_FILTER                        m_shown = {};       // only to compare: its block is the filter's
};
}

// When a tool of that name is open, the function passed here is dropped and the tool keeps its
// own.
t_Window* OpenFilterTool(t_Window* editor, std::function<T_FILTER*()> filter, const char* name)
{
    for (const cFilterTool* tool : ToolsIn<cFilterTool>(editor->children))
        if (tool->Title() == name)
        {
            ISetActiveWindow(tool->Window());
            return tool->Window();
        }
    // Asked once before the window is made, because Open relies on a filter; without one nothing
    // opens and the result is null.
    return filter() ? (new cFilterTool(std::move(filter)))->Open(editor, name) : nullptr;
}

void CloseFilterTools(t_Window* editor)
{
    for (cFilterTool* tool : ToolsIn<cFilterTool>(editor->children))
        tool->AskToClose();
}
