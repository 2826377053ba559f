/*
 * Lays the controls of a page out in blocks and creates their gadgets. AddTrackControls cuts the
 * list wherever a control starts a new block and hands the pieces in order to one cTrackLayout,
 * which remembers the next place and the right and bottom edges reached so far. The cells of a
 * block share one width, measured from its texts in the gadget font, so a change of font calls for
 * a new layout.
 */
#include "tools/walker/track_controls.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/intuition_base.h"
#include "picasso/text/text.h"
#include "tools/controls/controls.h"
#include "tools/frame/page.h"

namespace
{
constexpr int32_t TOP = 2, GAP = 6, SHORTEST_SLIDER = 84;      // pixels

using T_BLOCK = std::span<const T_TRACK_CONTROL>;

int32_t TextWidth(const char* text)
{
    return GetFontStringWidth(_IntBase.prefs.gadgetFont, text);
}

int32_t WidthOf(const T_TRACK_CONTROL& control)
{
    const int32_t text = TextWidth(control.text);
    // A slider's cell holds its label, the bar and the number, with room for a number as wide as
    // "0000.0".
    if (control.type == GADGET_TYPE_SLIDER)
        return text + SHORTEST_SLIDER + TextWidth("0000.0") + 2 * GAP;
    return text + (control.type == GADGET_TYPE_CHECK_BOX ? LineHeight() + 4 : 2 * GAP);
}

class cTrackLayout
{
public:
    cTrackLayout(cToolWindow& page, int32_t left) : m_page(page), m_left(left), m_x(left) {}

    // BELOW_BLOCK needs no case: m_x still holds the column and m_y already stands at the end of
    // the block before.
    void Add(T_BLOCK block)
    {
        const T_TRACK_CONTROL& first = block.front();
        if (first.start == BESIDE_ALL)
        {
            m_x = m_right + GAP;
            m_y = TOP;
        }
        else if (first.start == BELOW_ALL)
        {
            m_x = m_left;
            m_y = m_bottom + GAP;
        }
        const T_RPOS area = first.type == GADGET_TYPE_GROUP ? AddFramed(block) : AddRows(block, m_x, m_y + GAP / 2);
        m_y      = area.y + area.h;
        m_right  = std::max<int32_t>(m_right, area.x + area.w);
        m_bottom = std::max(m_bottom, m_y);
    }

private:
    T_RPOS AddFramed(T_BLOCK block)
    {
        const T_TRACK_CONTROL& group = block.front();
        // Added as 1 by 1, because the rows that decide its size are not laid out yet;
        // ResizeGadget sets the real size.
        t_gadget*              frame = m_page.Add(GADGET_TYPE_GROUP, group.text, group.item, Area(m_x, m_y, 1, 1));
        T_RPOS                 area = AddRows(block, m_x + GAP, m_y + LineHeight() + GAP / 2);
        area = Area(m_x, m_y, std::max<int32_t>(area.w, TextWidth(group.text) + GAP) + 2 * GAP, area.y + area.h - m_y);
        ResizeGadget(frame, area.w, area.h);
        return area;
    }

    // Gives what they cover.
    T_RPOS AddRows(T_BLOCK block, int32_t x, int32_t y)
    {
        // Only the first control's inRow counts, and it must be at least 1, since it divides
        // below.
        const int32_t inRow = block.front().inRow, rowHeight = LineHeight() + GAP;
        if (block.front().type == GADGET_TYPE_GROUP)
            block = block.subspan(1);
        int32_t width = 0, labels = 0;
        for (const T_TRACK_CONTROL& control : block)
        {
            width  = std::max(width, WidthOf(control));
            labels = std::max(labels, TextWidth(control.text) + GAP);
        }
        int32_t count = 0;
        for (const T_TRACK_CONTROL& control : block)
        {
            // With two in a row, the fifth control has count 4 and goes to column 0 of row 2.
            AddControl(control, Area(x + count % inRow * (width + GAP), y + count / inRow * rowHeight, width, rowHeight - GAP / 3), labels);
            ++count;
        }
        // Rows are rounded up: five controls, two in a row, take (5 + 1) / 2 = 3 rows.
        return Area(x, y, inRow * (width + GAP) - GAP, (count + inRow - 1) / inRow * rowHeight);
    }

    void AddControl(const T_TRACK_CONTROL& control, const T_RPOS& area, int32_t labels)
    {
        if (control.type == GADGET_TYPE_CHECK_BOX)
            AddCheckBox(m_page, control.text, control.item, Area(area.x, area.y));
        else if (control.type != GADGET_TYPE_SLIDER)
            m_page.Add(control.type, control.text, control.item, area);
        else
        {
            AddLabel(m_page, control.text, 0, Area(area.x, area.y));
            // Bars line up because labels is the widest of the block. With sliders alone, the
            // longest text leaves text + 84 + number + 12 - (text + 6) - number - 6 = 84 pixels
            // for the bar.
            const T_RPOS bar = Area(area.x + labels, area.y, area.w - labels - TextWidth("0000.0") - GAP);
            t_gadget* slider = AddSlider(m_page, control.text, control.item, bar, control.min, control.max, control.step);
            m_page.Place(slider, Area(bar.x, bar.y + (LineHeight() - slider->base.h) / 2));
        }
    }

    cToolWindow&  m_page;
    const int32_t m_left;
    int32_t       m_x, m_y = TOP;       // where the next block below this one begins
    int32_t       m_right = 0, m_bottom = TOP;
};
}

T_TRACK_CONTROL T_TRACK_CONTROL::Starts(T_BLOCK_START place, int32_t controlsInRow) const
{
    T_TRACK_CONTROL first = *this;
    first.start = place;
    first.inRow = controlsInRow;
    return first;
}

void AddTrackControls(cToolWindow& page, std::span<const T_TRACK_CONTROL> controls, int32_t left)
{
    cTrackLayout layout(page, left);
    while (!controls.empty())
    {
        // The search skips the first control, whose own start would end the block at once, so each
        // pass takes at least one control and the loop ends.
        const auto next = std::ranges::find_if(controls.subspan(1), [](const T_TRACK_CONTROL& control) { return control.start != IN_BLOCK; });
        const T_BLOCK block(controls.begin(), next);
        layout.Add(block);
        controls = controls.subspan(block.size());
    }
}
