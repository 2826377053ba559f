/*
 * Lays out a column of gadgets from calls that its caller repeats between Begin and End. In the
 * first pass after Create, Cell makes each gadget at a running x and y and keeps it by item; in
 * later passes the same calls find it there and refresh its state. Sliders also hold a pointer to
 * the number they edit, which Slider binds anew in each pass and TakeSlider writes.
 */
#include "tools/script_editor/control_pane.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/frame/page.h"
#include "tools/frame/texts.h"

constexpr uint32_t ITEM_PANE = 2;
constexpr int16_t  MARGIN = 8, GAP = 4;

void cControlPane::Create(int16_t usualWidth)
{
    const int32_t width = PaneWidth(m_window.Window(), usualWidth);
    if (m_combo)
    {
        // Read before the old combo is removed; End puts it back once the new one has its
        // contents.
        m_scroll = ComboOf(m_combo)->scrollY;
        RemoveGadget(m_window.Window(), m_combo);
    }
    m_controls.clear();
    m_sliders.clear();
    m_combo = m_window.Add(GADGET_TYPE_COMBO, "Combo", ITEM_PANE, Area(0, 0, width, m_window.Window()->user.h),
                           {.flags = GADGET_FLAGS_VERTICAL | GADGET_FLAGS_NO_BORDER});
    // With a width of 256 and a scroll bar of 16 a row gets 256 - 16 - 16 = 224.
    m_width = static_cast<int16_t>(width - 2 * MARGIN - _IntBase.prefs.scrollBarWidth);
    m_isNew = true;
}

t_gadget* cControlPane::Find(uint32_t item) const
{
    const auto found = m_controls.find(item);
    return found != m_controls.end() ? found->second : nullptr;
}

// --- The list of controls

void cControlPane::Begin()
{
    SaveSetGadgetList(m_window.Window()->gadgets, &ComboOf(m_combo)->contents);
    m_x = m_y = m_rowHeight = 0;
    m_enabled = true;
}

void cControlPane::End()
{
    NewRow(0);
    Label("");      // room below the last one
    RestoreGadgetList(m_window.Window()->gadgets);
    // Later passes stop here and so leave the user's scroll position alone.
    if (!std::exchange(m_isNew, false))
        return;
    UpdateComboUserArea(m_combo);
    SetComboScrollPos(m_combo, 0, m_scroll);
}

void cControlPane::NewRow(int32_t gap)
{
    // The height is taken once: a second call with no cell between adds its gap and nothing else.
    m_y += std::exchange(m_rowHeight, 0) + gap;
    m_x = 0;
}

void cControlPane::Gap()
{
    NewRow(GAP);
}

t_gadget* cControlPane::Cell(uint32_t item, int16_t width, const T_MAKE& make)
{
    if (m_isNew)
    {
        // In a row of 224, cells of 110 start at 0 and 112; a third would end at 334 and goes
        // below.
        if (m_x + width > m_width)
            NewRow(GAP / 2);
        const t_gadget* made = m_controls[item] = make(Area(MARGIN + m_x, m_y, width));
        m_x += width + GAP / 2;
        m_rowHeight = std::max<int32_t>(m_rowHeight, made->rect.h);
    }
    // Throws for an item that the building pass didn't list, so listing other controls needs a new
    // Create first.
    SetEnabled(m_controls.at(item), m_enabled);
    return m_controls.at(item);
}

t_gadget* cControlPane::Control(uint32_t item, const T_MAKE& make)
{
    NewRow(m_x > 0 ? GAP : 0);
    return Cell(item, m_width, make);
}

void cControlPane::Label(const char* text)
{
    NewRow(GAP);
    if (!m_isNew)
        return;
    t_gadget* label = AddLabel(m_window, text, 0, Area(MARGIN, m_y));
    ResizeGadget(label, m_width, label->rect.h);
    m_y += label->rect.h + 1;
}

bool cControlPane::Section(uint32_t item, const char* title, bool isOpen)
{
    NewRow(MARGIN);
    t_gadget* button = Control(item, [&](const T_RPOS& area)
    {
        return AddButton(m_window, title, item, Area(area.x, area.y, area.w, LineHeight() + 6));
    });
    // Whatever Enable said, a section can still be opened and closed.
    SetEnabled(button, true);
    SetPressed(button, isOpen);
    return isOpen;
}

// --- Sliders

static void ShowValue(t_gadget* text, cControlPane::T_FIELD field)
{
    const float value = std::visit([](auto* number) { return static_cast<float>(*number); }, field);
    // 0.12345 shows as 0.123, and 1234.6 as 1235, where the first format would give 1.23e+03.
    SetGadgetText(text, Formatted(std::abs(value) < 1000.0f ? "%.3g" : "%.0f", value).c_str());
}

void cControlPane::Slider(const T_SLIDER_ROW& row, T_FIELD field)
{
    if (row.label)
        Label(row.label);
    t_gadget* slider = Control(row.item, [&](const T_RPOS& area)
    {
        const int32_t valueWidth = GetFontStringWidth(_IntBase.prefs.gadgetFont, "-0.00000"), length = area.w - valueWidth;
        m_sliders[row.item].text = m_window.Add(GADGET_TYPE_TEXT, "", 0, Area(area.x + length, area.y, valueWidth),
                                                {.flags = GADGET_FLAGS_RIGHT_JUSTIFY});
        return AddSlider(m_window, row.hint, row.item, Area(area.x, area.y, length), row.min, row.max, row.step);
    });

    SliderOf(slider)->max = row.max;
    // The knob counts in steps: a field of 2.5 with a scale of 0.1 stands at 25.
    SetSlider(slider, std::visit([](auto* number) { return static_cast<float>(*number); }, field) / row.scale);
    T_BOUND_SLIDER& bound = m_sliders.at(row.item);
    // The position is read back from the gadget, so a value that it had to round or limit doesn't
    // count as a move.
    bound = {bound.text, field, row.scale, SliderOf(slider)->value};
    SetEnabled(bound.text, m_enabled);
    ShowValue(bound.text, field);
}

bool cControlPane::TakeSlider(uint32_t item)
{
    const auto found = m_sliders.find(item);
    if (found == m_sliders.end() || found->second.position == SliderOf(Find(item))->value)
        return false;

    T_BOUND_SLIDER& bound = found->second;
    bound.position = SliderOf(Find(item))->value;
    // Whole-number fields lose the fraction: position 5 with a scale of 0.5 stores 2.
    std::visit([&]<class T>(T* number) { *number = static_cast<T>(bound.position * bound.scale); }, bound.field);
    ShowValue(bound.text, bound.field);
    return true;
}
