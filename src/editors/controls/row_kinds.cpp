// For each kind of row: how its gadget is made, and how it shows its value.
#include <algorithm>

#include "editors/controls/curves.h"
#include "editors/controls/row_pane.h"
#include "intuition/gadget/drop_box.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/sample_graph.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/intuition_base.h"
#include "picasso/text/text.h"
#include "tools/controls/controls.h"

namespace
{
constexpr uint16_t POPUP_LINES   = 20;

// What a maker gets. It is passed by value, so a maker may change the area for itself, while
// control refers to the pane's own entry.
struct T_MAKING
{
    cToolWindow&        window;
    const T_EDITOR_ROW& row;
    T_RPOS              area;
    T_ROW_CONTROL&      control;

    t_gadget* Add(uint16_t type, const T_GADGETOBJECTINIT& init) const { return window.Add(type, row.label.c_str(), row.item, area, init); }
};

int32_t HeightWithText(int32_t height)
{
    // Measured in the active font, which cRowPane::Build sets to the column's while it makes the
    // controls.
    return std::max<int32_t>(height, GetActiveFontHeight());
}

const T_ROW_CONTROL& ControlOf(const t_gadget* gadget)
{
    // MakeRowControl stores this address, so a control must stay where it is in memory as long as
    // its gadget lives, and no gadget may be drawn before it is stored.
    return *reinterpret_cast<const T_ROW_CONTROL*>(gadget->userWord);
}

void DrawControlText(const t_gadget* gadget, int32_t x, int32_t y)
{
    SetConsoleXY(x, y);
    SetConsoleColour(SchemeColour(gadget->flags & GADGET_FLAGS_DISABLED ? COLOUR_MENU_TEXTDISABLED : COLOUR_SYSTEM_TEXT));
    Print("%s", ControlOf(gadget).text.c_str());
}

// --- Sliders

// Behind the knob, or before it when there is more room.
void DrawSliderText(t_Window*, t_gadget* gadget)
{
    constexpr int32_t  gap = 4;
    const T_SCROLLBAR* bar = ScrollBarOf(gadget);
    const T_RPOS&      area = gadget->screen;
    const int32_t      arrow = _IntBase.prefs.scrollBarWidth, width = GetStringWidth(ControlOf(gadget).text.c_str());
    const int32_t      before = bar->knobPosition, behind = area.w - 2 * arrow - before - bar->knobLength;
    // Counted from the end of the left arrow. With a width of 200, arrows of 16, a knob of 14 at
    // 100 and a text of 60, 54 pixels are left behind and 100 before, so the text starts at 36.
    // With the knob at 40 there are 114 behind, and it starts at 58.
    const int32_t      x = width + gap > behind && before > behind ? before - gap - width : before + bar->knobLength + gap;
    DrawControlText(gadget, area.x + arrow + x, area.y + (area.h - GetActiveFontHeight()) / 2);
}

t_gadget* MakeSlider(T_MAKING making)
{
    constexpr int32_t gap = 4;
    const int32_t     height = HeightWithText(_IntBase.prefs.scrollBarWidth);
    if (const uint32_t item = making.row.fieldItem)
    {
        // The longest number expected sets the width. The bar gives up that much and a gap, so
        // both fit the cell.
        const int32_t fieldWidth = GetStringWidth("-00000.000") + 2 * gap;
        making.area.w -= fieldWidth + gap;
        const T_RPOS area = Area(making.area.x + making.area.w + gap, making.area.y - 1, fieldWidth, height + 2);
        // The field edits control.typed directly, which Take later compares with control.shown.
        making.control.field = AddTextField(making.window, making.row.label.c_str(), item, area, making.control.typed);
    }
    t_gadget* bar = making.Add(GADGET_TYPE_SCROLLBAR, {.flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER,
                                                       .user_display = DrawSliderText});
    // The layout passes no height for a slider and reads it from the gadget afterwards, so it has
    // to be right on return.
    ResizeGadget(bar, bar->rect.w, height);
    return bar;
}

// A scroll bar stops a page short of its maximum.
void ShowSlider(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    constexpr int32_t pages = 12;
    T_SCROLLBAR*      bar = ScrollBarOf(control.gadget);
    const int32_t     page = std::clamp((row.range.max - row.range.min) / pages, 1, int32_t{INT16_MAX});
    bar->min  = row.range.min;
    bar->step = row.range.step;
    // The page is added to the maximum so that the last position can be reached: 0 to 400 gives a
    // page of 33 and a bar up to 433, which stops at 400.
    SetScrollBar(control.gadget, row.Position(), row.range.max + page, page);
    // Read back from the bar, so that Take compares with what the bar really shows. A value beyond
    // the range stays as it is until the bar is moved.
    control.position = bar->position;
}

// --- Choices

t_gadget* MakeChoice(T_MAKING making)
{
    t_gadget* box = making.Add(GADGET_TYPE_DROP_BOX, {});
    DropBoxOf(box)->popupLines = POPUP_LINES;
    for (const std::string& choice : making.row.choices)
        AddChoice(making.window, box, choice.c_str());
    return box;
}

void ShowChoice(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    // An open popup is left alone, or each pass would reset the choice under the user's hand. A
    // position below 0 shows the first choice.
    if (!DropBoxOf(control.gadget)->popup && !row.choices.empty())
        UpdateDropBox(control.gadget, std::max(row.Position(), 0));
}

t_gadget* MakeList(T_MAKING making)
{
    t_gadget* list = AddListBox(making.window, "List", making.row.item, making.area, making.row.value.read ? 0 : LIST_MULTIPLE);
    for (const std::string& entry : making.row.choices)
        AddListLine(making.window, list, entry.c_str(), making.row.icon.value_or(NO_ICON));
    // Nothing is selected yet, so the first ShowList sets the entry if there is one.
    making.control.position = -1;
    return list;
}

void ShowList(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    // Such a list allows several entries, and its selection belongs to the user alone.
    if (!row.value.read)
        return;
    const int32_t selected = row.Position();
    // The entry is set just when the selection has changed, not in each pass. The marks below are
    // renewed every time, and -1 matches no index and so clears them all.
    if (std::exchange(control.position, selected) != selected && selected >= 0)
        SetListBoxEntry(control.gadget, selected);
    int32_t index = 0;
    for (T_LISTBOX_ENTRY* entry : ListBoxOf(control.gadget)->entries)
        SetMarked(entry, index++ == selected);
}

// --- Buttons

t_gadget* MakeCheck(T_MAKING making)
{
    return AddCheckBox(making.window, making.row.label.c_str(), making.row.item, Area(making.area.x, making.area.y + 2));
}

void ShowCheck(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    control.gadget->value = row.Position() != 0;
}

// A second click is one more, however soon it comes.
t_gadget* MakeButton(T_MAKING making)
{
    making.area.h = static_cast<int16_t>(GetActiveFontHeight() + 7);
    // It reports the release of the mouse, the one action for which cEditor::OnItem runs what the
    // row does.
    return making.Add(GADGET_TYPE_BUTTON, {.flags = GADGET_FLAGS_PUSH, .action = ACT_LMOUSE_UP});
}

void ShowButton(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    SetPressed(control.gadget, row.Position() != 0);
    // ShowRow has already put the new text into the control. Comparing first avoids setting the
    // same text in each pass.
    if (row.text && control.text != TextOf(control.gadget->text))
        SetGadgetText(control.gadget, control.text.c_str());
}

t_gadget* MakeSwatch(T_MAKING making)
{
    constexpr int32_t width = 48, height = 16;
    return making.row.colour->AddSwatch(making.window, making.row.label.c_str(), making.row.item,
                                        Area(making.area.x, making.area.y, width, HeightWithText(height)));
}

// --- What only shows

t_gadget* MakeGraph(T_MAKING making)
{
    making.area.h = static_cast<int16_t>(making.row.height);
    // The axes come from the curves that the control holds, so ShowGraph must have given it some
    // before this draws.
    const auto drawAxes = [](t_Window*, t_gadget* gadget) { DrawGraphAxes(gadget, ControlOf(gadget).curves->axes); };
    // One step covers all 8 places of a sample, 16 bytes, however many curves are in use, as
    // T_CURVES lays them out.
    return making.Add(GADGET_TYPE_SAMPLE_GRAPH, {.max = T_CURVES::TOP, .step = T_CURVES::MOST * sizeof(int16_t),
                                                 .flags = GADGET_FLAGS_NO_BORDER, .data_type = SAMPLE_S16, .user_display = drawAxes});
}

void ShowGraph(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    // The same pointer means the same curves, and the user's zoom stays untouched.
    if (!row.curves || row.curves == control.curves)
        return;
    const T_CURVES& curves = *row.curves;
    const bool      keepsZoom = control.curves && control.curves->inView == curves.inView;
    T_SAMPLE_GRAPH* graph = SampleGraphOf(control.gadget);
    // The graph gets a bare pointer to the samples, and this share keeps them alive. It may free
    // the old curves, so the zoom was compared before, and the graph is given its new samples
    // right after.
    control.curves = row.curves;
    graph->samples = curves.samples.data();
    // In bytes and with the unused places: 100 samples make 100 x 8 x 2 = 1600.
    graph->size    = static_cast<uint32_t>(curves.samples.size() * sizeof(int16_t));
    std::ranges::copy(curves.colours, graph->channelColour);
    SetGraphChannels(control.gadget, static_cast<uint32_t>(curves.colours.size()));
    if (!keepsZoom)
        ShowFirstGraphSamples(control.gadget, curves.inView);
}

t_gadget* MakePanel(T_MAKING making)
{
    making.area.h = static_cast<int16_t>(making.row.height * GetActiveFontHeight());
    // The text is renewed by ShowRow in each pass and printed from the control, so a panel needs
    // no show function.
    const auto draw = [](t_Window*, t_gadget* gadget) { DrawControlText(gadget, gadget->screen.x, gadget->screen.y); };
    return making.Add(GADGET_TYPE_USER, {.flags = GADGET_FLAGS_PASSIVE, .user_display = draw});
}

// By T_ROW_KIND.
constexpr struct
{
    t_gadget* (*make)(T_MAKING making);
    void (*show)(const T_EDITOR_ROW& row, T_ROW_CONTROL& control);      // may be null
} KINDS[] = {{MakeSlider, ShowSlider}, {MakeChoice, ShowChoice}, {MakeCheck, ShowCheck}, {MakeButton, ShowButton},
             {MakeList, ShowList},     {MakeSwatch, nullptr},    {MakeGraph, ShowGraph}, {MakePanel, nullptr}};
// Groups and gaps come after these kinds and have no entry, so neither may reach MakeRowControl or
// ShowRowControl. The count is checked here, but the order has to be kept by hand.
static_assert(std::size(KINDS) == ROW_GROUP);
}

void MakeRowControl(cToolWindow& window, const T_EDITOR_ROW& row, const T_RPOS& area, T_ROW_CONTROL& control)
{
    control.gadget           = KINDS[row.kind].make({window, row, area, control});
    control.gadget->userWord = reinterpret_cast<uintptr_t>(&control);
}

void ShowRowControl(const T_EDITOR_ROW& row, T_ROW_CONTROL& control)
{
    if (const auto show = KINDS[row.kind].show)
        show(row, control);
}
