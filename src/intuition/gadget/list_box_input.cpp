// Mouse and keyboard on a list box.
#include <algorithm>
#include <utility>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/line_view.h"
#include "intuition/gadget/list_box_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"

// Turns mouse and key messages into changes of a list box's selection, current entry and first
// visible line. ControlListBox is the way in: it counts the entries anew, then offers the message
// to the keys, the wheel, the scroll bars and the press and release functions, in that order. A
// press holds the gadget, and HoldListBox then follows the pointer or scrolls while the hold
// lasts. These steps share current, top and count in the box, and those behind ControlListBox rely
// on a count of at least 1.
static int32_t LineAt(const t_gadget* gadget, int32_t y)
{
    const T_LIST_BOX* box = ListBoxOf(gadget);
    return std::clamp((y - gadget->screen.y - 1) / ListLineHeight(gadget) + box->top, 0, std::max(box->count - 1, 0));
}

// --- Keys

// Where several may be selected, this is a choice like a click.
static void ToggleCurrent(t_Window* window, t_gadget* gadget)
{
    if (T_LISTBOX_ENTRY* entry = GetListBoxCurrentEntry(gadget))
        SelectListEntry(entry, !(entry->flags & ENTRY_SELECTED));
    if (ListBoxOf(gadget)->flags & LIST_MULTIPLE)
        ReportGadgetAction(window, gadget, ACT_LMOUSE_DOWN);
}

static uint32_t KeyOnListBox(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    const T_LIST_BOX* box   = ListBoxOf(gadget);
    const int32_t     last  = box->count - 1;
    int64_t           index = box->current;
    switch (message->action)
    {
    case KEY_ENTER:     ReportGadgetAction(window, gadget, ACT_LMOUSE_DBL); return 1;
    case KEY_SPACE:     ToggleCurrent(window, gadget); return 1;
    case KEY_PAGE_UP:   index -= box->visibleLines; break;
    case KEY_PAGE_DOWN: index += box->visibleLines; break;
    case KEY_HOME:      index = 0; break;
    case KEY_END:       index = last; break;
    case KEY_UP:        --index; break;
    case KEY_DOWN:      ++index; break;
    default:            return ReportGadgetKey(window, gadget, message);
    }
    // Page Up from entry 3 with 10 visible lines gives -7, which becomes 0. last is at least 0
    // here, because ControlListBox turns empty lists away.
    SetListBoxEntry(gadget, static_cast<int32_t>(std::clamp<int64_t>(index, 0, last)));
    ReportGadgetAction(window, gadget, ACT_LMOUSE_DOWN);
    return 1;
}

// --- Selecting with the mouse

static void SelectSpan(T_LIST_BOX* box, int32_t from, int32_t to, bool on)
{
    int32_t index = 0;
    for (T_LISTBOX_ENTRY* entry : box->entries)
    {
        if (index >= from && index <= to)
            SelectListEntry(entry, on);
        ++index;
    }
}

static void SelectInMultiple(t_gadget* gadget, int32_t line, int32_t previous, uint16_t qualifiers)
{
    T_LIST_BOX*      box      = ListBoxOf(gadget);
    T_LISTBOX_ENTRY* entry    = GetListBoxEntry(gadget, line);
    // Read before the spans below change it: Shift gives the whole span the opposite of the
    // clicked entry's old state.
    const bool       selected = (entry->flags & ENTRY_SELECTED) != 0;
    const uint16_t   keys     = qualifiers & (QUALIFIER_SHIFT | QUALIFIER_CTRL);
    if (keys == QUALIFIER_SHIFT)
    {
        SelectSpan(box, std::min(line, previous), std::max(line, previous), !selected);
        box->rangeSize = static_cast<int16_t>(std::min(abs(line - previous) + 1, INT16_MAX));
        return;
    }
    if (keys != QUALIFIER_CTRL)
        SelectSpan(box, 0, box->count, false);
    // A plain click on a selected entry deselects it, except right after a Shift selection. If
    // Shift has selected 4 to 7, rangeSize is 4, and a plain click on 5 leaves 5 alone selected.
    SelectListEntry(entry, !selected || (keys == 0 && box->rangeSize != 0));
    box->rangeSize = 0;
}

static void SelectInSingle(t_gadget* gadget, int32_t line, int32_t previous)
{
    T_LISTBOX_ENTRY* entry    = GetListBoxEntry(gadget, line);
    // Taken before the old entry is cleared, since both may be the same one: a click on the
    // selected current entry then deselects it.
    const bool       selected = (entry->flags & ENTRY_SELECTED) != 0;
    if (T_LISTBOX_ENTRY* old = GetListBoxEntry(gadget, previous))
        SelectListEntry(old, false);
    SelectListEntry(entry, !selected);
}

static void FollowPointer(t_gadget* gadget, int16_t x, int16_t y)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    // A pointer at rest changes nothing, so the current entry can move by other means meanwhile.
    if (!(box->flags & LIST_FOLLOW_POINTER) || (x == box->pointerX && y == box->pointerY))
        return;
    box->pointerX = x;
    box->pointerY = y;
    SelectSpan(box, 0, box->count, false);
    box->current = LineAt(gadget, y);
    SelectSpan(box, box->current, box->current, true);
}

static void HoldListBox(t_Window* window, void* held)
{
    constexpr int32_t ABOVE = 4;        // pixels beyond which the list scrolls
    constexpr int32_t BELOW = 8;

    t_gadget*     gadget = static_cast<t_gadget*>(held);
    T_LIST_BOX*   box    = ListBoxOf(gadget);
    const int32_t y      = window->mouseY - gadget->screen.y;
    if (IsPointerOver(window, gadget))
        FollowPointer(gadget, window->mouseX, window->mouseY);
    // In a gadget 100 pixels high, y below -4 scrolls up and y above 92 scrolls down, so the
    // lowest few pixels inside already scroll.
    const int32_t step = y < -ABOVE ? -1 : y > gadget->screen.h - BELOW ? 1 : 0;
    if (step != 0 && (GetMouseButtons() & ACT_LMOUSE_DOWN) && TestKeyRepeat(&box->repeat))
        box->top = KeepTopInRange(box->top + step, box->count, box->visibleLines);
}

void FollowPointerInList(t_Window* window, t_gadget* gadget)
{
    // Holds the list without choosing an entry. The position is stored first because FollowPointer
    // compares with it.
    T_LIST_BOX* box = ListBoxOf(gadget);
    GetMouseXY(&box->pointerX, &box->pointerY);
    HoldGadget(window, gadget, HoldListBox);
}

static void PressListBox(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_LIST_BOX*   box      = ListBoxOf(gadget);
    const int32_t line     = LineAt(gadget, message->y);
    // current moves before the selection does; the old value is the other end of a Shift span or
    // the entry to clear.
    const int32_t previous = std::exchange(box->current, line);
    if (box->flags & LIST_MULTIPLE)
        SelectInMultiple(gadget, line, previous, message->qualifiers);
    else
        SelectInSingle(gadget, line, previous);
    HoldGadget(window, gadget, HoldListBox);
    ReportGadgetAction(window, gadget, message->action);
}

static void ReleaseListBox(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    // A popup goes on following the pointer after the click that has opened it.
    const bool isOver = GadgetCollisionCheck(window, gadget, message->x, message->y, false);
    if (isOver)
        FollowPointer(gadget, message->x, message->y);
    if (isOver || !(ListBoxOf(gadget)->flags & LIST_FOLLOW_POINTER))
        LetGadgetGo(window, gadget);
    if (isOver)
        ReportGadgetAction(window, gadget, message->action);
}

uint32_t ControlListBox(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_LIST_BOX* box = ListBoxOf(gadget);
    box->count      = static_cast<int32_t>(CountListEntries(&box->entries));
    if (box->count == 0)
        return 0;
    if (IsKeyMessage(message))
        return KeyOnListBox(window, gadget, message);

    InitKeyRepeat(&box->repeat, _IntBase.prefs.keyDelay, _IntBase.prefs.keyRepeat);
    if (message->action == ACT_WHEEL_UP || message->action == ACT_WHEEL_DOWN)
        return TurnLineWheel(&box->top, box->count, box->visibleLines, message);
    // The bars come before the lines, so a press one of them takes does not also select an entry.
    if (GiveToScrollBar(window, &box->vertical, message) || GiveToScrollBar(window, &box->horizontal, message))
        return 1;
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN: PressListBox(window, gadget, message); break;
    case ACT_LMOUSE_UP:   ReleaseListBox(window, gadget, message); break;
    default:              ReportGadgetAction(window, gadget, message->action); break;
    }
    return 1;
}
