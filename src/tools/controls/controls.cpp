/*
 * Makes the controls of a tool window by filling in the arguments of its Add, and later changes
 * what they show through the gadget that Add returned. Most setters write flags or values straight
 * into the gadget or list entry. List boxes and drop boxes are made empty and get their lines one
 * by one through the window's gadget list. Selectors are separate windows, found by id among the
 * owner's children. An edited colour lends pointers to its two forms to both swatches and
 * selector, so it has to outlive them.
 */
#include "tools/controls/controls.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "intuition/intuition.h"
#include "intuition/window/stored_place.h"

// --- Making

void AddFixedControls(cToolWindow& window, std::span<const T_FIXED_CONTROL> controls)
{
    for (const T_FIXED_CONTROL& control : controls)
    {
        // Only texts and groups start enabled; the rest wait for SetEnabled.
        const bool isDecoration = control.type == GADGET_TYPE_TEXT || control.type == GADGET_TYPE_GROUP;
        SetEnabled(window.Add(control.type, control.text, control.item, control.area), isDecoration);
    }
}

t_gadget* AddLabel(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area)
{
    return window.Add(GADGET_TYPE_TEXT, text, item, area);
}

t_gadget* AddButton(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area)
{
    return window.Add(GADGET_TYPE_BUTTON, text, item, area, {.flags = GADGET_FLAGS_PUSH});
}

t_gadget* AddIconButton(cToolWindow& window, const char* hint, uint32_t item, const T_RPOS& area, uint16_t icon, uint32_t flags)
{
    // The button itself has an empty text; the hint appears only as hover text.
    return window.Add(GADGET_TYPE_BUTTON, "", item, area,
                      {.icon = icon, .flags = flags | GADGET_FLAGS_ICON | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_PUSH,
                       .icon_bank = window.Window()->iconBank, .hover_text = hint});
}

t_gadget* AddCheckBox(cToolWindow& window, const char* text, uint32_t item, const T_RPOS& area, bool checked)
{
    return window.Add(GADGET_TYPE_CHECK_BOX, text, item, area, {.init_val = checked});
}

// All buttons of a group share one item code, by which ChooseRadioButton finds them again. The
// exchange hands out the old y and moves on: from y 10 with height 20 they stand at 10, 30 and 50.
void AddRadioButtons(cToolWindow& window, T_TEXTS texts, uint32_t item, const T_RPOS& first)
{
    int32_t y = first.y;
    for (const char* text : texts)
        window.Add(GADGET_TYPE_RADIOBUTTON, text, item, Area(first.x, std::exchange(y, y + first.h)));
}

t_gadget* AddSlider(cToolWindow& window, const char* hint, uint32_t item, const T_RPOS& area, int32_t min, int32_t max, int32_t step)
{
    // The height of the given area is not used: the track is always 6 high, and the knob stands
    // out beyond it.
    constexpr int16_t track = 6, knobHeight = 14, knobWidth = 9;
    return window.Add(GADGET_TYPE_SLIDER, hint, item, Area(area.x, area.y, area.w, track),
                      {.mark_height = knobHeight, .mark_width = knobWidth, .min = min, .max = max, .step = step,
                       .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG | GADGET_FLAGS_NO_BORDER, .hover_text = hint});
}

// The field is given the caller's own buffer, which must hold at least one character: of 64, 63
// are for text and one for the closing zero.
t_gadget* AddTextField(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, std::span<char> text)
{
    const auto size = static_cast<uint32_t>(text.size());
    t_gadget*  field = window.Add(GADGET_TYPE_STRING, name, item, area,
                                  {.max = static_cast<int32_t>(size - 1), .type_data = text.data(), .data_size = size});
    StringOf(field)->flags |= STRING_TELLS_END;
    return field;
}

void AddChoice(cToolWindow& window, t_gadget* dropBox, const char* text)
{
    NewListEntry(window.Window()->gadgets, text, {.type = GADGET_TYPE_DROP_BOX, .entry_list = &DropBoxOf(dropBox)->entries});
}

t_gadget* AddDropBox(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, T_TEXTS choices)
{
    t_gadget* box = window.Add(GADGET_TYPE_DROP_BOX, name, item, area);
    for (const char* choice : choices)
        AddChoice(window, box, choice);
    return box;
}

t_gadget* AddListBox(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area, uint16_t flags)
{
    // Not the release: one click, one message.
    t_gadget* list = window.Add(GADGET_TYPE_LIST_BOX, name, item, area, {.icon = NO_ICON, .action = ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL});
    SetListBoxFlags(ListBoxOf(list), flags);
    return list;
}

// The entry gets only the address of the data, so whoever reads it back must have kept the data
// alive.
T_LISTBOX_ENTRY* AddListLine(cToolWindow& window, t_gadget* list, const char* text, uint16_t icon, const void* data)
{
    const T_GADGETOBJECTINIT init = {.type = GADGET_TYPE_LIST_BOX, .icon = icon,
                                     .icon_bank = icon == NO_ICON ? nullptr : window.Window()->iconBank,
                                     .user_word = reinterpret_cast<uintptr_t>(data), .entry_list = &ListBoxOf(list)->entries};
    // This flag belongs to the whole list, and the line added last decides it. Give either all
    // lines of a list an icon or none.
    SetFlagsFromCondition(&list->flags, icon != NO_ICON, GADGET_FLAGS_ICON);
    return static_cast<T_LISTBOX_ENTRY*>(NewListEntry(window.Window()->gadgets, text, init));
}

// --- What they show

void SetEnabled(t_gadget* gadget, bool enabled)
{
    SetFlagsFromCondition(&gadget->flags, !enabled, GADGET_FLAGS_DISABLED);
}

void SetPressed(t_gadget* button, bool pressed)
{
    SetFlagsFromCondition(&button->flags, pressed, GADGET_FLAGS_PUSHED | GADGET_FLAGS_HILIGHT);
}

void SetMarked(T_LISTBOX_ENTRY* entry, bool marked)
{
    entry->flags = static_cast<uint16_t>(marked ? entry->flags | ENTRY_SELECTED : entry->flags & ~ENTRY_SELECTED);
}

// Rounds, then keeps to the range: from 0 to 10, 7.6 gives 8, 12.3 gives 10 and -3 gives 0. The
// limit is applied before the cast, so a huge position can't overflow it. One that is not a number
// gives the minimum.
void SetSlider(t_gadget* gadget, float position)
{
    T_SLIDER* slider = SliderOf(gadget);
    slider->value = position > slider->min ? static_cast<int32_t>(std::min<float>(std::round(position), slider->max)) : slider->min;
}

// Text that is too long for the field is cut, and the closing zero always fits in a field that
// isn't empty.
void SetFieldText(std::span<char> field, const std::string& text)
{
    snprintf(field.data(), field.size(), "%s", text.c_str());
}

void ChooseRadioButton(cToolWindow& window, uint32_t item, uint32_t number)
{
    // Only gadgets with the item code count down: number 2 passes two of them and selects the
    // third. After that the number wraps to its largest value, so no later one matches. A number
    // past the last button selects nothing.
    for (t_gadget* gadget : window.Window()->gadgets->gadgets)
        if (gadget->itemCode == item && number-- == 0)
            SelectRadioButton(gadget);
}

uint32_t ChoiceOf(const t_gadget* gadget)
{
    // The value of a radio button counts from 1, the current entry of a drop box from 0.
    return static_cast<uint32_t>(gadget->gadgetType == GADGET_TYPE_DROP_BOX ? DropBoxOf(gadget)->current : gadget->value - 1);
}

// --- Selectors

t_Window* FindRequester(const t_Window* owner, uint32_t id)
{
    // Looks at direct children only, and passes over those that are no requesters.
    for (t_Window* child : owner->children)
        if (const T_REQUESTER* requester = RequesterOf(child); requester && requester->id == id)
            return child;
    return nullptr;
}

void CancelRequester(const t_Window* owner, uint32_t id)
{
    if (t_Window* requester = FindRequester(owner, id))
        SendWindowMessage(requester, REQUESTER_ITEM_CANCEL, ACT_LMOUSE_UP, nullptr);
}

// Both forms are set together; writing rgb alone would leave hsi with the old colour.
void T_EDITED_COLOUR::Set(const T_RGBA& colour)
{
    rgb = colour;
    RGBToHSI(&rgb, &hsi);
}

void T_EDITED_COLOUR::Set(uint32_t colour)
{
    IntToRGBA(colour, &rgb);
    RGBToHSI(&rgb, &hsi);
}

t_gadget* T_EDITED_COLOUR::AddSwatch(cToolWindow& window, const char* name, uint32_t item, const T_RPOS& area)
{
    // This struct is gone when the function returns. What may be kept are the two pointers in it,
    // which lead to the members.
    T_COLOUR_GADGET colour = {.rgb = &rgb, .hsi = &hsi};
    return window.Add(GADGET_TYPE_COLOUR_FLAT, name, item, area,
                      {.flags = GADGET_FLAGS_REPORT_DRAG, .action = ACT_LMOUSE_UP | ACT_RMOUSE_UP, .hover_text = name,
                       .type_data = &colour});
}

t_Window* T_EDITED_COLOUR::OpenSelector(const cToolWindow& owner, uint32_t id, const char* title)
{
    const T_COLOURSEL_INIT init = {.owner = owner.Window(), .colour = &rgb, .hsi = &hsi, .channel = CHANNEL_HUE, .id = id, .title = title};
    return AddColourSelector(&init);
}

void RemoveControls(const cToolWindow& window)
{
    // The loop removes nodes from the list it walks, hence LiveNodesOf instead of the plain list.
    // Gadget pointers that the window has stored are not valid afterwards.
    for (t_gadget* control : LiveNodesOf<t_gadget>(window.Window()->gadgets->gadgets))
        RemoveGadget(window.Window(), control);
}

void GrowToAtLeast(const cToolWindow& window, int32_t width, int32_t height)
{
    T_RPOS screen;
    GetMaximiseArea(&screen);
    const T_RPOS& now = window.Window()->rect;
    // Each side only grows: a window of 640 by 300 that needs 500 by 400 becomes 640 by 400,
    // before it is fitted into the screen's free area.
    const T_RPOS  grown = FitInto(Area(now.x, now.y, std::max<int32_t>(now.w, width), std::max<int32_t>(now.h, height)), screen);
    ResizeWindow(window.Window(), &grown);
}
