/*
 * Lays the rows out as a scrolling column of gadgets and carries values both ways between them.
 * Show compares the shape of the table with the last one and builds all gadgets anew when it
 * differs; then it brings each control up to date. Take goes the other way, from a gadget or its
 * text field into the row. The two meet in the controls, kept by item, which remember the position
 * and the text last shown, so that only a change by the user is written.
 */
#include "editors/controls/row_pane.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "intuition/gadget/combo.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/intuition_base.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"
#include "tools/controls/controls.h"
#include "tools/frame/texts.h"

// --- Where the controls stand

// Pixels.
constexpr int32_t MARGIN = 6, LINE_GAP = 3, BLOCK_GAP = 7, CELL_GAP = 6;
constexpr int32_t SHORTEST_LIST = 90;

using T_ROW_SPAN = std::span<const T_EDITOR_ROW>;

static bool BeginsBlock(const T_EDITOR_ROW& row)
{
    return row.kind == ROW_GROUP || row.kind == ROW_GAP;
}

static bool StandsAside(const T_EDITOR_ROW& row)
{
    // Build looks for such a graph at the end of the table alone. Elsewhere it is laid out like
    // any other cell.
    return row.kind == ROW_GRAPH && row.isBeside;
}

static bool HasLabelBefore(const T_EDITOR_ROW& row)
{
    return row.kind == ROW_SLIDER || row.kind == ROW_CHOICE || row.kind == ROW_SWATCH || (row.kind == ROW_BUTTON && row.text);
}

// Takes the first row off, with all that follow up to one that begins anew.
template <class T_PREDICATE>
static T_ROW_SPAN TakeRun(T_ROW_SPAN& rows, const T_PREDICATE& beginsAnew)
{
    // The search starts at the second row, so a run is never empty and the callers' loops come to
    // an end. The rows must not be empty. Group, A, B, Gap, C gives Group, A, B and leaves Gap, C.
    const T_ROW_SPAN run(rows.begin(), std::find_if(rows.begin() + 1, rows.end(), beginsAnew));
    rows = rows.subspan(run.size());
    return run;
}

// The cursor that goes down the column.
class cRowPane::cLayout
{
public:
    cLayout(cRowPane& pane, int32_t width) : m_pane(pane), m_width(width) {}

    void AddBlock(T_ROW_SPAN rows)
    {
        const int32_t top   = m_y;
        // The frame is made before its contents, with a height of 1, and gets its real height once
        // the lines are laid out.
        t_gadget*     frame = rows[0].kind == ROW_GROUP ? AddFrame(rows[0]) : nullptr;
        m_indent            = frame ? MARGIN : 0;
        m_labelWidth        = 0;
        for (const T_EDITOR_ROW& row : rows)
            if (HasLabelBefore(row))
                m_labelWidth = std::max(m_labelWidth, GetStringWidth(row.label.c_str()) + CELL_GAP);

        for (rows = rows.subspan(BeginsBlock(rows[0]) ? 1 : 0); !rows.empty();)
            AddLine(TakeRun(rows, [](const T_EDITOR_ROW& row) { return !row.isBeside; }));
        // With a top of 6 and a font of 14 the lines start at 23. One line of 16 leads to 42, the
        // 4 added here to 46, and the frame is 40 high.
        if (frame)
            ResizeGadget(frame, m_width, (m_y += LINE_GAP + 1) - top);
        m_y += frame ? LINE_GAP : BLOCK_GAP;
    }

private:
    t_gadget* AddFrame(const T_EDITOR_ROW& row)
    {
        t_gadget* frame = m_pane.m_window.Add(GADGET_TYPE_GROUP, row.label.c_str(), 0, Area(MARGIN, m_y, m_width, 1));
        m_y += GetActiveFontHeight() + LINE_GAP;
        return frame;
    }

    void AddLine(T_ROW_SPAN cells)
    {
        // A gap is added because the last cell needs none: a width of 300 with an indent of 6 and
        // two cells gives (300 - 12 + 6) / 2 = 147, so each cell is 141 wide.
        const int32_t pitch  = (m_width - 2 * m_indent + CELL_GAP) / static_cast<int32_t>(cells.size());
        int32_t       x      = MARGIN + m_indent;
        int32_t       height = 0;
        for (const T_EDITOR_ROW& row : cells)
            height = std::max(height, AddCell(row, std::exchange(x, x + pitch), pitch - CELL_GAP));
        m_y += height + LINE_GAP;
    }

    // Gives its height.
    int32_t AddCell(const T_EDITOR_ROW& row, int32_t x, int32_t width)
    {
        cToolWindow&   window  = m_pane.m_window;
        // This makes the entry. Two rows with the same item would share one control, so items must
        // differ within a table.
        T_ROW_CONTROL& control = m_pane.m_controls[row.item];
        const int32_t  skipped = HasLabelBefore(row) ? m_labelWidth : 0;
        const int32_t  rest    = std::max(window.Window()->user.h - m_y - 3 * MARGIN, SHORTEST_LIST);
        MakeRowControl(window, row, Area(x + skipped, m_y, width - skipped, row.kind == ROW_LIST ? rest : 0), control);

        const int32_t height = control.gadget->rect.h;
        if (HasLabelBefore(row))
            control.label = AddLabel(window, row.label.c_str(), 0, Area(x, m_y + (height - GetActiveFontHeight()) / 2));
        // A gadget that was set lower than its line, as a check box is by 2 pixels, adds that to
        // the height.
        return control.field ? control.field->rect.h : control.gadget->base.y - m_y + height;
    }

    cRowPane& m_pane;
    int32_t   m_width;
    int32_t   m_y = MARGIN;
    int32_t   m_indent = 0;         // of this block, as the next
    int32_t   m_labelWidth = 0;
};

void cRowPane::Build(const T_EDITOR_ROWS& rows)
{
    t_Window*     window = m_window.Window();
    const int32_t scroll = m_column ? ComboOf(m_column)->scrollY : 0;
    RemoveGadget(window, m_column);
    // The gadgets go first, since they point into these controls.
    m_controls.clear();
    m_column = m_window.Add(GADGET_TYPE_COMBO, "Rows", 0, Area(0, 0, window->user.w, window->user.h),
                            {.flags = GADGET_FLAGS_VERTICAL | GADGET_FLAGS_NO_BORDER});
    {
        // While this lives, new gadgets go into the column and not straight into the window.
        const cCurrentList inside(window->gadgets, &ComboOf(m_column)->contents);
        const cGadgetFont  font(m_column);
        T_ROW_SPAN         rest = rows;
        int32_t            width = window->user.w - 2 * MARGIN - _IntBase.prefs.scrollBarWidth;
        if (!rows.empty() && StandsAside(rows.back()))
        {
            width = window->user.w * 2 / 5;
            rest  = rest.first(rest.size() - 1);
            // In a window 1000 wide the column gets 400, and the graph goes from 412 to 994, which
            // leaves the margin.
            MakeRowControl(m_window, rows.back(), Area(width + 2 * MARGIN, MARGIN, window->user.w - width - 3 * MARGIN),
                           m_controls[rows.back().item]);
        }
        for (cLayout layout(*this, width); !rest.empty();)
            layout.AddBlock(TakeRun(rest, BeginsBlock));
    }
    m_window.Rearrange();
    UpdateComboUserArea(m_column);
    // The old scroll position comes last, when the column knows the extent of its contents.
    SetComboScrollPos(m_column, 0, scroll);
}

// --- From the values to the gadgets

static std::string ShapeOf(const T_EDITOR_ROWS& rows, const T_RPOS& area)
{
    // Whatever is missing here brings no rebuild. A row that changes its kind, field or height
    // must therefore change its item or label as well.
    std::string shape = Formatted("%d %d %s", area.w, area.h, _IntBase.prefs.gadgetFont->name);
    for (const T_EDITOR_ROW& row : rows)
    {
        shape.append("\n").append(std::to_string(row.item)).append(row.label);
        for (const std::string& choice : row.choices)
            shape.append("\t").append(choice);
    }
    return shape;
}

// What the user holds or types in stays as he has it.
void cRowPane::ShowRow(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    const t_Window* window = m_window.Window();
    for (t_gadget* gadget : {control.gadget, control.label, control.field})
        if (gadget)
            SetEnabled(gadget, row.isEnabled);
    // This comes before ShowRowControl, as a button compares this text with its own.
    if (row.text)
        control.text = row.text(row.Position());
    if (control.field && !HasFocus(window, control.field))
    {
        SetFieldText(control.shown, Formatted("%1.*f", row.decimals, row.value.read()));
        // Both texts are equal from here on, so Take sees a difference only after typing. A row
        // with a field needs a value that can be read.
        control.typed = control.shown;
    }
    if (window->held != control.gadget)
        ShowRowControl(row, control);
}

void cRowPane::Show(const T_EDITOR_ROWS& rows)
{
    const t_Window* window = m_window.Window();
    // A rebuild would remove the gadget in the user's hand, so it waits. The old shape is kept
    // meanwhile, and the next pass tries again.
    if (std::string shape = ShapeOf(rows, window->user); shape != m_shape && !window->held)
    {
        m_shape = std::move(shape);
        Build(rows);
    }
    for (const T_EDITOR_ROW& row : rows)
        if (const auto control = m_controls.find(row.item); control != m_controls.end())
            ShowRow(row, control->second);
}

// --- And back

static void TakeField(const T_EDITOR_ROW& row, const char* text)
{
    constexpr double most  = 1e9;
    const double     value = TypedNumber(text, NAN);
    // Text that is no number gives NAN, which fails this comparison, so nothing is written. The
    // value is not held to the slider's range.
    if (std::fabs(value) <= most)
        row.Write(value);
}

void cRowPane::DropTyped()
{
    // Done before the focus goes, so that Take finds nothing to write should the field still
    // report.
    for (auto& [item, control] : m_controls)
        control.typed = control.shown;
    SetCurrentGadget(m_window.Window(), nullptr);
}

void cRowPane::Take(const T_EDITOR_ROW& row, uint32_t item)
{
    const auto found = m_controls.find(row.item);
    if (found == m_controls.end())
        return;
    T_ROW_CONTROL&  control = found->second;
    const t_gadget* gadget  = control.gadget;
    if (item == row.fieldItem)
    {
        // If 1.23456 is shown as 1.235, merely visiting the field must not write 1.235.
        if (strcmp(control.typed.data(), control.shown.data()) != 0)        // which may be rounded
            TakeField(row, control.typed.data());
        SetCurrentGadget(m_window.Window(), nullptr);       // the keys drive again
    }
    else if (row.kind == ROW_SLIDER)
    {
        const int32_t position = ScrollBarOf(gadget)->position;
        // A click that does not move the bar writes nothing, so a value between two positions or
        // beyond the range is not altered by it.
        if (std::exchange(control.position, position) != position)
            row.MoveTo(position);
    }
    else if (row.kind == ROW_CHECK)
        row.MoveTo(gadget->value != 0);
    else if (!row.choices.empty())
    {
        const int32_t index = row.kind == ROW_LIST ? ListBoxOf(gadget)->current : static_cast<int32_t>(ChoiceOf(gadget));
        // An index outside the row's choices writes nothing. Kinds without choices, such as
        // buttons, have nothing to take at all.
        if (index >= 0 && index < std::ssize(row.choices))
            row.MoveTo(index);
    }
}

t_gadget* cRowPane::Find(uint32_t item) const
{
    // Controls are kept by the row's item, so a field is found by its gadget's own. The result
    // holds until the next Build.
    for (const auto& [own, control] : m_controls)
        if (own == item || (control.field && control.field->itemCode == item))
            return own == item ? control.gadget : control.field;
    return nullptr;
}

bool cRowPane::IsTyping() const
{
    // Text fields alone count. With the focus on another gadget the keys still drive.
    const auto hasKeyboard = [this](const auto& entry) { return entry.second.field && HasFocus(m_window.Window(), entry.second.field); };
    return std::ranges::any_of(m_controls, hasKeyboard);
}
