// The buttons of the task bar, one a window.
#include <algorithm>
#include <cstring>

#include "exec/exec.h"
#include "intuition/dialog/requester.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/window.h"
#include "picasso/text/font.h"
#include "picasso/text/text.h"

// --- Entries

void AddTaskBarWindow(t_Window* window)
{
    T_TASKBAR* bar = CurrentTaskBar();
    // Only windows that ask for it by their flag get an entry. Its button is made later, by
    // LayoutWindowButtons.
    if (!bar || !(window->flags & WF_TASKBAR))
        return;
    if (T_TASKBAR_WINDOW* entry = NewTailOf<T_TASKBAR_WINDOW>(&bar->windows, window->name))
        entry->window = window;
}

static void RemoveButton(T_TASKBAR* bar, T_TASKBAR_WINDOW* entry)
{
    // currentButton must not go on pointing to a gadget that is removed.
    if (entry->button == bar->currentButton)
        bar->currentButton = nullptr;
    RemoveGadget(static_cast<t_Window*>(bar->userData), entry->button);
    // Null is the sign for LayoutWindowButtons to make a new button.
    entry->button = nullptr;
}

void RenewWindowButtons(T_TASKBAR* bar)
{
    // The entries stay in the list, so order and windows are kept while the buttons are made anew.
    for (T_TASKBAR_WINDOW* entry : bar->windows)
        RemoveButton(bar, entry);
}

void RemoveTaskBarWindow(t_Window* window)
{
    T_TASKBAR* bar = CurrentTaskBar();
    if (!bar)
        return;
    for (T_TASKBAR_WINDOW* entry : bar->windows)
        if (entry->window == window)
        {
            // The button is reached through the entry, so it has to go before the node does.
            RemoveButton(bar, entry);
            DelNode(entry);
        }
}

static T_TASKBAR_WINDOW* FindEntry(const T_TASKBAR* bar, const t_gadget* button)
{
    // Null if no entry has this button.
    for (T_TASKBAR_WINDOW* entry : bar->windows)
        if (entry->button == button)
            return entry;
    return nullptr;
}

// --- Clicks

// Activation shows a hidden window: here the click decides on that.
static void Activate(t_Window* window)
{
    window->state |= WINDOW_KEEP_HIDDEN;
    SetActiveWindow1(window);
    // The bit holds for this one activation only; left set, it would also keep later ones from
    // showing the window.
    window->state &= ~uint32_t{WINDOW_KEEP_HIDDEN};
}

static void Show(T_TASKBAR* bar, T_TASKBAR_WINDOW* entry)
{
    // The call toggles, so it is made only for a hidden window; a visible one would vanish.
    if (entry->window->state & WINDOW_HIDDEN)
        ToggleWindowHidden(entry->window);
    bar->currentButton = entry->button;
    ISetActiveWindow(entry->window);
}

static void HideAndGoOn(T_TASKBAR* bar, T_TASKBAR_WINDOW* entry)
{
    ToggleWindowHidden(entry->window);
    // Goes on with the next entry and from the last to the first: of A, B and C, hiding C shows A.
    // Show also brings back a neighbour that was hidden. If the window is the only entry, the bar
    // itself becomes active.
    T_TASKBAR_WINDOW* next = NextOf(entry);
    if (!next)
        next = FirstOf(bar->windows);
    if (next != entry)
        Show(bar, next);
    else
        SetActiveWindow1(static_cast<t_Window*>(bar->userData));
    NoteWindowListChanged();
}

void ClickWindowButton(T_TASKBAR* bar, const t_gadget* button, uint32_t action)
{
    T_TASKBAR_WINDOW* entry = FindEntry(bar, button);
    // Clicks on a button without an entry, or for a window that is no longer open, do nothing.
    if (!entry || !IsWindowOpen(entry->window))
        return;
    // A window with an open question can't be hidden from here and gets no menu. It is shown, and
    // the question is activated last so that it has the input.
    if (t_Window* question = FindQuestionIn(entry->window))
    {
        Show(bar, entry);
        ISetActiveWindow(question);
        return;
    }
    // Read before the activation below, so that it tells how things stood when the button was
    // clicked.
    const bool wasCurrent = button == bar->currentButton;
    Activate(entry->window);
    // The right button opens the title's menu at the place of the bar's button. Otherwise a click
    // on the current, visible window hides it, and any other click shows the window: the first
    // click on B brings it up, the second puts it away.
    if (action == ACT_RMOUSE_UP)
        OpenTitleContextMenu(entry->window, button->screen.x, button->screen.y);
    else if (wasCurrent && !(entry->window->state & WINDOW_HIDDEN))
        HideAndGoOn(bar, entry);
    else
        Show(bar, entry);
}

// --- Layout

static const t_Window* TopLevelActive()
{
    // Climbs to the outermost parent, so that a child window counts as the window that has the
    // button. Null if no window is active.
    const t_Window* window = _IntBase.activeWindow;
    while (window && window->parent)
        window = window->parent;
    return window;
}

// While the user works in the bar, the window before it stays the current one.
static void ChooseCurrentButton(T_TASKBAR* bar)
{
    const t_Window* active = TopLevelActive();
    if (active == bar->userData)
        return;
    // Cleared first: an active window without an entry, or none at all, leaves no button current.
    bar->currentButton = nullptr;
    for (const T_TASKBAR_WINDOW* entry : bar->windows)
        if (entry->window == active)
            bar->currentButton = entry->button;
}

static t_gadget* NewButton(const T_TASKBAR* bar, const t_Window* window)
{
    t_Window* barWindow = static_cast<t_Window*>(bar->userData);
    // Both releases are asked for, because ClickWindowButton tells left from right by the action.
    return NewGadget(barWindow->gadgets, window->name,
                     {.type = GADGET_TYPE_BUTTON, .item_code = ITEM_WINDOW_BUTTON,
                      .flags = GADGET_FLAGS_ICON | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_LEFT_JUSTIFY,
                      .action = ACT_LMOUSE_UP | ACT_RMOUSE_UP});
}

static void ShowWindowOnButton(const T_TASKBAR* bar, const T_TASKBAR_WINDOW* entry)
{
    constexpr uint32_t CURRENT = GADGET_FLAGS_HILIGHT | GADGET_FLAGS_BOLD;

    const t_Window* window = entry->window;
    t_gadget*       button = entry->button;
    // A subtitle that isn't empty takes the place of the window's name.
    const char*     title  = *TextOf(window->subTitle) ? window->subTitle.text : window->name;
    const bool      shown  = button == bar->currentButton && !(window->state & WINDOW_HIDDEN);
    // The text is set only when it differs, as this runs for each button at every layout.
    if (strcmp(button->name, title) != 0)
        SetGadgetText(button, title);
    button->iconBank = window->iconBank;
    // A negative icon number becomes 0, since the button's field is unsigned.
    button->icon     = static_cast<uint16_t>(std::max<int16_t>(window->icon, 0));
    button->flags    = shown ? button->flags | CURRENT : button->flags & ~CURRENT;
}

static T_RPOS PlaceOfButton(const T_TASKBAR* bar, int32_t index, int32_t count)
{
    constexpr int16_t WIDTH = 96;
    constexpr int32_t TOP   = 4;

    const T_FONT* font   = _IntBase.prefs.gadgetFont;
    const T_RPOS& area   = bar->buttonArea;
    int16_t       width  = WIDTH;
    int16_t       height = 0;
    // The preset width is fitted to the font; the height is not used, as both cases below choose
    // their own.
    AdjustSizeFromFont(&width, &height, font);
    if (IsVertical(bar))
    {
        // In a vertical bar a font 12 pixels high gives buttons of 20, and the one with index 2
        // starts 4 + 2 * 20 = 44 pixels below the top of the area.
        height = static_cast<int16_t>(GetFontHeight(font) + 8);
        return {area.x, static_cast<int16_t>(area.y + TOP + index * height), area.w, height};
    }
    // Buttons that don't fit share the area, rounded down. Ten of 96 pixels in 600 become 60 wide,
    // and index 3 starts at 180. The caller has at least one entry, so count isn't 0 here.
    if (width * count > area.w)
        width = static_cast<int16_t>(area.w / count);
    return {static_cast<int16_t>(area.x + index * width), area.y, width, area.h};
}

void LayoutWindowButtons(T_TASKBAR* bar)
{
    t_Window*     window = static_cast<t_Window*>(bar->userData);
    const int32_t count  = static_cast<int32_t>(CountListEntries(&bar->windows));
    // Missing buttons are made before the current one is chosen, because ChooseCurrentButton
    // copies the pointer from the entry.
    for (T_TASKBAR_WINDOW* entry : bar->windows)
        if (!entry->button)
            entry->button = NewButton(bar, entry->window);
    ChooseCurrentButton(bar);

    int32_t index = 0;
    for (const T_TASKBAR_WINDOW* entry : bar->windows)
    {
        // An entry whose button couldn't be made takes no index, so it leaves no gap in the row.
        if (!entry->button)
            continue;
        const T_RPOS place  = PlaceOfButton(bar, index++, count);
        // The place is in the coordinates of the window's rectangle; taking off the origin of the
        // user area makes it relative to that area.
        entry->button->base = place;        // in the user area
        entry->button->base.x -= window->user.x;
        entry->button->base.y -= window->user.y;
        entry->button->rect = entry->button->base;
        ShowWindowOnButton(bar, entry);
    }
    // Once for all buttons, after each has its place, text and flags.
    ReconstructGadgets(window->gadgets);
}
