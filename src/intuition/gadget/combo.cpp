/*
 * Scrolls a group of gadgets behind a smaller view. UpdateComboUserArea measures the contents,
 * picks the bars, cuts them off the view and then clamps the offsets, each step reading what the
 * one before stored in T_COMBO. Bars, wheel, keys, drags and ScrollToGadget all end in
 * SetComboScrollPos, which keeps the offsets in range, asks for a layout when they change and
 * brings the bars up to date. Mouse input is offered to the bars and the contents before a press
 * may start a drag of the whole view.
 */
#include "intuition/gadget/combo.h"

#include <algorithm>

#include "intuition/gadget/gadget_type.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

static void DisplayCombo(t_Window* window, t_gadget* gadget);

// A combo is known by its display function alone, so a gadget given another one stops being a
// combo for scrolling and for GetContents.
bool IsCombo(const t_gadget* gadget)
{
    return gadget->display == DisplayCombo;
}

// On false the output is left as it was, and GetContents can go on to ask the tabs.
bool GetComboContents(const t_gadget* gadget, T_CONTENTS* contents)
{
    if (!IsCombo(gadget))
        return false;
    T_COMBO* combo = ComboOf(gadget);
    *contents      = {&combo->contents, combo->view, combo->scrollX, combo->scrollY};
    return true;
}

// --- Extent and bars

// By the places that were asked for: what is anchored to the right or bottom edge moves with the view.
static void MeasureContents(T_COMBO* combo)
{
    // The extent starts at the origin, so contents lying between 10 and 50 still measure 0 to 50,
    // and an empty combo measures 0 by 0.
    combo->minX = combo->minY = combo->maxX = combo->maxY = 0;
    for (const t_gadget* gadget : NodesOf<t_gadget>(combo->contents))
    {
        int16_t right, bottom;
        GetGadgetMaxPos(gadget, &right, &bottom);
        combo->minX = std::min<int32_t>(combo->minX, gadget->base.x);
        combo->minY = std::min<int32_t>(combo->minY, gadget->base.y);
        // Subtracting the screen position leaves only the gadget's span, which is then added to
        // the place asked for, so the present scroll offset drops out. With base.x 20, screen.x
        // 120 and right 180 the edge is at 80.
        combo->maxX = std::max(combo->maxX, gadget->base.x + right - gadget->screen.x);
        combo->maxY = std::max(combo->maxY, gadget->base.y + bottom - gadget->screen.y);
    }
}

// Example with bars 16 thick and a 100 by 100 gadget that allows both: contents of 95 by 120 need
// the vertical bar, which leaves 84 across, so the second test adds the horizontal one. No third
// test is needed, because that second test can add a bar only when the vertical one is already
// there.
static void ChooseBars(const t_gadget* gadget, T_COMBO* combo)
{
    const int32_t thickness = _IntBase.prefs.scrollBarWidth;
    const int32_t width     = combo->maxX - combo->minX;
    const int32_t height    = combo->maxY - combo->minY;
    bool          across    = (gadget->flags & GADGET_FLAGS_HORIZONTAL) && width > gadget->screen.w;
    const bool    down      = (gadget->flags & GADGET_FLAGS_VERTICAL) && height > gadget->screen.h - (across ? thickness : 0);

    // One bar takes room that may make the other necessary.
    across      = across || ((gadget->flags & GADGET_FLAGS_HORIZONTAL) && down && width > gadget->screen.w - thickness);
    combo->bars = static_cast<uint16_t>((across ? COMBO_HORIZONTAL_BAR : 0) | (down ? COMBO_VERTICAL_BAR : 0));
}

// Needs the bars to be chosen already. A gadget thinner than a bar gets a view of size zero, not a
// negative one.
void SetComboViewRect(t_gadget* gadget)
{
    T_COMBO*      combo     = ComboOf(gadget);
    const int32_t thickness = _IntBase.prefs.scrollBarWidth;
    combo->view             = gadget->screen;
    if (combo->bars & COMBO_HORIZONTAL_BAR)
        combo->view.h = static_cast<int16_t>(std::max(combo->view.h - thickness, 0));
    if (combo->bars & COMBO_VERTICAL_BAR)
        combo->view.w = static_cast<int16_t>(std::max(combo->view.w - thickness, 0));
}

void UpdateComboPosToScrollBar(T_COMBO* combo)
{
    // SetScrollBar is passed only the position, the end and the visible length, so the start of
    // the range is written directly.
    ScrollBarOf(&combo->horizontal)->min = combo->minX;
    ScrollBarOf(&combo->vertical)->min   = combo->minY;
    SetScrollBar(&combo->horizontal, combo->scrollX, combo->maxX, combo->view.w);
    SetScrollBar(&combo->vertical, combo->scrollY, combo->maxY, combo->view.h);
}

void SetComboScrollPos(t_gadget* gadget, int32_t x, int32_t y)
{
    T_COMBO*      combo = ComboOf(gadget);
    // The lower limit also bounds the last offset: contents shorter than the view would otherwise
    // give std::clamp an upper bound below its lower one. With minY 0, maxY 300 and a view of 100,
    // a request for 250 becomes 200.
    const int32_t lastX = std::max(combo->maxX - combo->view.w, combo->minX);
    const int32_t lastY = std::max(combo->maxY - combo->view.h, combo->minY);
    // A direction without a bar goes back to offset 0, so contents cannot stay scrolled once their
    // bar is gone.
    x                   = combo->bars & COMBO_HORIZONTAL_BAR ? std::clamp(x, combo->minX, lastX) : 0;
    y                   = combo->bars & COMBO_VERTICAL_BAR ? std::clamp(y, combo->minY, lastY) : 0;
    if (x != combo->scrollX || y != combo->scrollY)
        AskForLayout();
    combo->scrollX = x;
    combo->scrollY = y;
    // Done even when the offset stays the same, since the extent or the view may have changed.
    UpdateComboPosToScrollBar(combo);
}

void UpdateComboUserArea(t_gadget* gadget)
{
    T_COMBO* combo = ComboOf(gadget);
    MeasureContents(combo);
    ChooseBars(gadget, combo);
    SetComboViewRect(gadget);
    SetComboScrollPos(gadget, combo->scrollX, combo->scrollY);
}

void SetComboScrollSteps(t_gadget* gadget, int32_t horizontal, int32_t vertical)
{
    ScrollBarOf(&ComboOf(gadget)->horizontal)->step = horizontal;
    ScrollBarOf(&ComboOf(gadget)->vertical)->step   = vertical;
}

// Serves both bars, so it reads both positions instead of finding out which one moved.
static void FollowBars(t_Window*, t_gadget* gadget)
{
    const T_COMBO* combo = ComboOf(gadget);
    SetComboScrollPos(gadget, ScrollBarOf(&combo->horizontal)->position, ScrollBarOf(&combo->vertical)->position);
}

// The start of a view of this length that shows a span and moves no farther than needed.
static int32_t ShowSpan(int32_t start, int32_t length, int32_t from, int32_t to)
{
    // With a view from 100 to 150, a span of 90 to 110 gives 90 and one of 140 to 170 gives 120. A
    // span of 120 to 200 does not fit, so its beginning wins and the result is 120.
    return from < start ? from : to > start + length ? std::min(to - length, from) : start;
}

void ScrollToGadget(t_Window* window, t_gadget* gadget)
{
    // Works from the innermost container outwards, passing over those that are not combos.
    for (t_gadget* container = ContainerOf(gadget); container; container = ContainerOf(container))
    {
        if (!IsCombo(container))
            continue;
        const T_COMBO* combo = ComboOf(container);
        // Turns the screen position into one within the contents: screen.x 130, view.x 100 and
        // scrollX 40 give 70.
        const int32_t  x     = gadget->screen.x - combo->view.x + combo->scrollX;
        const int32_t  y     = gadget->screen.y - combo->view.y + combo->scrollY;
        SetComboScrollPos(container, ShowSpan(combo->scrollX, combo->view.w, x - 1, x + gadget->screen.w + 2),
                    ShowSpan(combo->scrollY, combo->view.h, y - 1, y + gadget->screen.h + 2));
        // The next combo outwards computes from gadget->screen, which must therefore include the
        // scroll just made.
        UpdateScreenRect(window->gadgets, gadget);
    }
}

// --- Look

static void DrawBars(t_Window* window, T_COMBO* combo)
{
    const int32_t thickness = _IntBase.prefs.scrollBarWidth;
    const T_RPOS& v         = combo->view;
    const T_RPOS  below     = AreaAt(v.x, v.y + v.h, v.w, thickness);
    const T_RPOS  beside    = AreaAt(v.x + v.w, v.y, thickness, v.h);
    ShowOwnScrollBar(window, &combo->horizontal, combo->bars & COMBO_HORIZONTAL_BAR ? &below : nullptr);
    ShowOwnScrollBar(window, &combo->vertical, combo->bars & COMBO_VERTICAL_BAR ? &beside : nullptr);
}

// The view is taken afresh from gadget->screen, because both the bars and the contents are placed
// by it. The background has to come first, or it would cover them.
static void DisplayCombo(t_Window* window, t_gadget* gadget)
{
    T_COMBO*      combo = ComboOf(gadget);
    const T_RPOS& r     = gadget->screen;
    SetComboViewRect(gadget);
    if (gadget->flags & GADGET_FLAGS_SOLID)
        DrawRectangle(r.x, r.y, r.w, r.h, gadget->colour[0]);
    DrawBars(window, combo);
    DisplayContents(window, gadget);
}

// --- Dragging the contents

static void DragContents(t_Window* window, void* held)
{
    t_gadget*     gadget = static_cast<t_gadget*>(held);
    T_COMBO*      combo  = ComboOf(gadget);
    const int32_t speed  = GetKeyboardFlags() & QUALIFIER_CTRL ? 2 : 1;
    // The offset runs against the pointer so that the contents follow it: 10 pixels down takes
    // scrollY from 50 to 40, or to 30 with Ctrl. Each step is measured from the last one, so
    // turning back at the end of the range takes effect at once.
    const int32_t x      = combo->scrollX - speed * (window->mouseX - combo->dragX);
    const int32_t y      = combo->scrollY - speed * (window->mouseY - combo->dragY);
    combo->dragX         = window->mouseX;
    combo->dragY         = window->mouseY;
    SetComboScrollPos(gadget, x, y);
}

static void StartDrag(t_Window* window, t_gadget* gadget, const T_MOUSE_MSG* message)
{
    T_COMBO* combo = ComboOf(gadget);
    combo->dragX   = message->x;
    combo->dragY   = message->y;
    SetMouseImage(POINTER_HAND);
    LockMouseImage();
    HoldGadget(window, gadget, DragContents);
    window->gadgets->pressed |= ACT_LMOUSE_DOWN;
}

// --- Input

static bool ScrollByWheel(t_gadget* gadget, const T_MOUSE_MSG* message)
{
    constexpr int32_t PART = 5;         // of the view

    const T_COMBO* combo = ComboOf(gadget);
    // A view of 100 moves by 20; the minimum of 1 keeps the wheel working in views lower than five
    // pixels.
    const int32_t  step  = std::max(combo->view.h / PART, 1);
    if (!(message->action & ACT_MOUSE_WHEEL) || !(combo->bars & COMBO_VERTICAL_BAR))
        return false;
    SetComboScrollPos(gadget, combo->scrollX, combo->scrollY + (message->action == ACT_WHEEL_UP ? -step : step));
    return true;
}

// With nothing inside that takes the keys they move the view.
static uint32_t KeyOnCombo(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    // A key child inside has the last word: even if it answers 0, the key does not scroll the
    // view.
    const T_COMBO* combo = ComboOf(gadget);
    if (combo->contents.keyChild)
        return GiveKeyToContents(window, gadget, message);
    if (!(combo->bars & COMBO_VERTICAL_BAR))
        return 0;
    const int32_t step = ScrollBarOf(&combo->vertical)->step;
    switch (message->action)
    {
    case KEY_UP:        SetComboScrollPos(gadget, combo->scrollX, combo->scrollY - step); return 1;
    case KEY_DOWN:      SetComboScrollPos(gadget, combo->scrollX, combo->scrollY + step); return 1;
    case KEY_PAGE_UP:   SetComboScrollPos(gadget, combo->scrollX, combo->scrollY - combo->view.h); return 1;
    case KEY_PAGE_DOWN: SetComboScrollPos(gadget, combo->scrollX, combo->scrollY + combo->view.h); return 1;
    case KEY_HOME:      SetComboScrollPos(gadget, combo->scrollX, combo->minY); return 1;
    // maxY lies past the last valid offset; SetComboScrollPos brings it back to the one that shows
    // the end.
    case KEY_END:       SetComboScrollPos(gadget, combo->scrollX, combo->maxY); return 1;
    default:            return 0;
    }
}

static uint32_t ControlCombo(t_Window* window, t_gadget* gadget, T_MOUSE_MSG* message)
{
    if (IsKeyMessage(message))
        return KeyOnCombo(window, gadget, message);

    T_COMBO* combo = ComboOf(gadget);
    // The contents get the wheel first, so that a combo inside another scrolls before the outer
    // one.
    if (message->action & ACT_MOUSE_WHEEL)
        return GiveMouseToContents(window, gadget, message) || (gadget->type != NODE_RELEASED && ScrollByWheel(gadget, message));
    if (GiveToScrollBar(window, &combo->vertical, message) || GiveToScrollBar(window, &combo->horizontal, message))
        return 1;
    // Comes before the contents are asked, so the release that ends a drag is not also taken by a
    // gadget inside.
    if (message->action == ACT_LMOUSE_UP && window->held == gadget)
    {
        LetGadgetGo(window, gadget);
        return 1;
    }
    if (GiveMouseToContents(window, gadget, message))
        return 1;
    // Reached only when neither a bar nor a gadget inside took the message.
    if (gadget->type == NODE_RELEASED || message->action != ACT_LMOUSE_DOWN || !(gadget->flags & GADGET_FLAGS_REPORT_DRAG))
        return 0;
    StartDrag(window, gadget, message);
    return 1;
}

// --- Creation

static void FreeCombo(t_Window* window, t_gadget* gadget)
{
    // The contents list and both bars are members of the type data, so that is freed last.
    T_COMBO* combo = ComboOf(gadget);
    FreeContents(window, &combo->contents);
    FreeOwnScrollBar(window, &combo->horizontal);
    FreeOwnScrollBar(window, &combo->vertical);
    FreeTypeData(window, gadget);
}

// Returns null on success as well as on failure. The handlers are set only once the type data and
// both bars exist.
t_Node* InitCombo(t_gadget* gadget, const T_GADGETOBJECTINIT* init)
{
    constexpr uint16_t ACTIONS = ACT_RMOUSE_UP | ACT_RMOUSE_DOWN | ACT_RMOUSE_DBL | ACT_LMOUSE_UP | ACT_LMOUSE_DOWN | ACT_LMOUSE_DBL;

    T_COMBO* combo = NewTypeData<T_COMBO>(gadget);
    if (!combo || !InitOwnScrollBar(&combo->horizontal, gadget, GADGET_FLAGS_HORIZONTAL, FollowBars)
        || !InitOwnScrollBar(&combo->vertical, gadget, GADGET_FLAGS_VERTICAL, FollowBars))
        return nullptr;
    InitContents(&combo->contents, "Combo gadget list", gadget, nullptr);
    gadget->display = DisplayCombo;
    gadget->input   = ControlCombo;
    gadget->free    = FreeCombo;
    SetGadgetActionMask(gadget, init, ACTIONS);

    const int32_t line = GetActiveFontHeight() + 4;
    SetComboScrollSteps(gadget, line, line);
    return nullptr;
}
