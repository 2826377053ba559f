// The task bar: its window, its part and its messages.
#include "intuition/session/task_bar.h"

#include <algorithm>

#include "exec/exec.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/parts/title_bar.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/hover.h"
#include "intuition/window/regions.h"
#include "intuition/window/window.h"
#include "intuition/window/window_pass.h"
#include "picasso/text/text.h"

// Creates the task bar's window and runs it through two callbacks that share one T_TASKBAR.
// TaskBarCommand serves the bar as a handler part: mouse, layout, fonts, tips and its end.
// TaskBarMessage serves it as a window: it deals with keys and window buttons and passes the rest
// to the owner given to NewTaskBar. Hiding, showing and a change of font all end in PlaceAnew,
// which lays out the bar before maximised windows are refitted.
constexpr uint32_t PLACEMENTS = TASKBAR_LEFT | TASKBAR_RIGHT | TASKBAR_TOP | TASKBAR_BOTTOM;

// --- Finding

T_TASKBAR* CurrentTaskBar()
{
    // Both the window handler and its bar may be missing, so callers have to expect null.
    const T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    return handler && handler->taskBar ? TaskBarOf(handler->taskBar) : nullptr;
}

T_TASKBAR* FindTaskBarHandler()
{
    T_TASKBAR* bar = CurrentTaskBar();
    if (!bar)
        myprintf(1, "FindTaskBarHandler: Warning,No Taskbar.");
    return bar;
}

// Passing states such as hidden or retracted are masked out. Without a bar the answer is the
// bottom edge, not hiding by itself.
uint16_t GetTaskBarPlacement()
{
    const T_TASKBAR* bar = CurrentTaskBar();
    return bar ? bar->flags & (PLACEMENTS | TASKBAR_AUTO_HIDE) : static_cast<uint16_t>(TASKBAR_BOTTOM);
}

// --- Its place

static int16_t HeightForFont()
{
    // A font 12 pixels high gives a bar of 20.
    return static_cast<int16_t>(GetFontHeight(_IntBase.prefs.gadgetFont) + 8);
}

static void PlaceAnew(T_TASKBAR* bar)
{
    bar->screenWidth = 0;
    LayoutTaskBar(bar);
    RefitMaximisedWindows();
    AskForLayout();
}

// The order matters: the layout needs the new height, and the quick-launch window takes its height
// from its parent's rectangle, so it is sized last. Its width stays.
static void FitToFont(T_TASKBAR* bar)
{
    bar->barHeight = HeightForFont();
    RenewWindowButtons(bar);
    PlaceAnew(bar);
    if (t_Window* quickLaunch = bar->quickLaunch)
        SizeWindow(quickLaunch, quickLaunch->rect.w, quickLaunch->parent->rect.h);
}

// Returns the state before the call, so a caller can put it back later. False can also mean that
// there is no bar. The layout is renewed even if the state stays the same.
static bool SetHidden(bool hidden)
{
    T_TASKBAR* bar = FindTaskBarHandler();
    if (!bar)
        return false;
    const bool wasHidden = (bar->flags & TASKBAR_HIDDEN) != 0;
    bar->flags           = static_cast<uint16_t>(hidden ? bar->flags | TASKBAR_HIDDEN : bar->flags & ~TASKBAR_HIDDEN);
    PlaceAnew(bar);
    return wasHidden;
}

bool HideTaskBar()
{
    return SetHidden(true);
}

bool ShowTaskBar()
{
    return SetHidden(false);
}

// --- The part

static const char* TipAt(const T_TASKBAR* bar, int16_t x, int16_t y)
{
    if (const T_TASKBAR_VIEW* view = ViewAt(bar, x, y))
        return view->viewName;
    // An entry may have no button, so that is tested before its box is read. A hit on a button
    // without a name returns null, and ShowTip then shows nothing.
    for (const T_TASKBAR_WINDOW* entry : bar->windows)
        if (entry->button && PointBoxColl(&entry->button->screen, x, y))
            return entry->button->name;
    return bar->startMenu->name;
}

// The name of a view, or of a window whose button is too short for it; elsewhere that of the menu which a click opens.
static uint32_t ShowTip(const T_TASKBAR* bar, const T_MOUSE_MSG* message)
{
    constexpr uint32_t TIME  = 1500;        // ms
    constexpr int16_t  ABOVE = 16;          // pixels

    const char* text = TipAt(bar, message->x, message->y);
    // No tip while the start menu is open; 0 reports the hover as not handled.
    if (!text || (bar->flags & TASKBAR_START_MENU))
        return 0;
    ShowHoverText({.text = text, .time = TIME, .x = message->x, .y = static_cast<int16_t>(message->y - ABOVE)});
    return 1;
}

// Each screen that points to this bar's window must forget it, or CurrentTaskBar would go on
// finding a bar that is gone. The three lists are emptied here because they belong to the bar.
static void KillTaskBar(T_TASKBAR* bar)
{
    for (T_SCREEN& screen : _IntBase.screens)
        if (screen.windowHandler && screen.windowHandler->taskBar == bar->userData)
            screen.windowHandler->taskBar = nullptr;
    EmptyList(&bar->windows, sizeof(T_TASKBAR_WINDOW));
    EmptyList(&bar->views, sizeof(T_TASKBAR_VIEW));
    EmptyList(&bar->viewTypes, sizeof(T_TASKBAR_VIEW_TYPE));
}

static uintptr_t TaskBarCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    // The cast holds because NewTaskBar creates this part with the size of T_TASKBAR.
    T_TASKBAR* bar = static_cast<T_TASKBAR*>(part);
    switch (command)
    {
    case HANDLER_KILL:          KillTaskBar(bar); return 0;
    case COMMAND_MOUSE:         return TaskBarMouse(bar, reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    case COMMAND_LOOSE_CONTEXT: EndSeparatorDrag(bar); return 0;
    case COMMAND_LAYOUT:        LayoutTaskBar(bar); return 0;
    case COMMAND_SCREEN_CHANGED: LayoutTaskBar(bar); AskForLayout(); return 0;      // it may lie outside the new screen
    case COMMAND_FONTS_CHANGED: FitToFont(bar); return 0;
    case COMMAND_HOVER:         return ShowTip(bar, reinterpret_cast<const T_MOUSE_MSG*>(args->value));
    default:                    return 0;
    }
}

// --- Messages

static uint32_t TaskBarKey(t_Window* window, const T_KEY_MSG* key)
{
    constexpr uint32_t FROM_KEYBOARD = 1;
    constexpr int16_t  INSET         = 4;

    T_TASKBAR* bar = TaskBarOf(window);
    // Alt+F4 reaches the owner as the menu choice to quit, but with null data: the owner must not
    // read a menu item for it.
    if (key->key == KEY_F4 && (key->qualifiers & QUALIFIER_ALT))
        return bar->owner(window, CHOICE_QUIT, FROM_KEYBOARD, nullptr);
    if (key->key == KEY_F10 && (key->qualifiers & QUALIFIER_CTRL))
    {
        // The menu opens 4 pixels inside the window's corner: a bar at 0,580 gives 4,584.
        OpenStartMenu(bar, static_cast<int16_t>(window->rect.x + INSET), static_cast<int16_t>(window->rect.y + INSET));
        return 1;
    }
    return bar->owner(window, key->key, ACT_KEY, const_cast<T_KEY_MSG*>(key));
}

static uint32_t TaskBarMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    T_TASKBAR* bar = TaskBarOf(window);
    // NewTaskBar can return a window whose part could not be made, and such a window has no bar to
    // ask.
    if (!bar)
        return 0;
    if (message == ACT_KEY)
        return TaskBarKey(window, static_cast<const T_KEY_MSG*>(data));
    // Clicks on window buttons end here and count as handled; the owner does not hear of them.
    if (item == ITEM_WINDOW_BUTTON)
    {
        ClickWindowButton(bar, static_cast<const t_gadget*>(data), message);
        return 1;
    }
    return bar->owner(window, item, message, data);
}

// --- Creation

// One edge of the screen, whatever a damaged session says.
static uint16_t OnePlacement(uint32_t flags)
{
    // The first match wins: left and top together (0xA) give left. No known edge at all gives
    // bottom.
    for (const uint16_t placement : {TASKBAR_LEFT, TASKBAR_RIGHT, TASKBAR_TOP})
        if (flags & placement)
            return placement;
    return TASKBAR_BOTTOM;
}

static void InitTaskBar(T_TASKBAR* bar, t_WindowMessage owner, uint16_t placement)
{
    constexpr uint32_t FIRST_ITEM_CODE = 0xC000;
    constexpr int16_t  VERTICAL_WIDTH  = 120;

    InitList(&bar->windows, "Taskbar windows", nullptr, 0);
    InitList(&bar->viewTypes, "View types", nullptr, 0);
    InitList(&bar->views, "Views", nullptr, 0);
    bar->owner            = owner;
    // Only one edge and the wish to hide by itself are taken over: 0x40A becomes 0x402. Other bits
    // are dropped, so a new bar never starts hidden or with its menu open.
    bar->flags            = static_cast<uint16_t>(OnePlacement(placement) | (placement & TASKBAR_AUTO_HIDE));
    bar->nextItemCode     = FIRST_ITEM_CODE;
    bar->barHeight        = HeightForFont();
    bar->barWidth         = VERTICAL_WIDTH;
    // Both widths start as a quarter of the screen: with ScreenMaxX at 1919, each is 479.
    bar->quickLaunchWidth = static_cast<int16_t>(ScreenMaxX / 4);
    bar->viewsWidth       = static_cast<int16_t>(ScreenMaxX / 4);
}

t_Window* NewTaskBar(T_WINDOW_HANDLER* windows, t_WindowMessage owner, uint16_t placement)
{
    constexpr uint32_t MASK = IDCMP_KEY | IDCMP_MENU_OPEN | IDCMP_REQUESTER_OK | IDCMP_REQUESTER_CANCEL | IDCMP_REQUESTER_PREVIEW;

    t_Window* window = NewWindow("TaskBar", {.flags = WF_IN_FRONT | WF_BORDER, .mask = MASK, .message = TaskBarMessage});
    if (!window)
        return nullptr;
    window->borderWidth = 1;
    NewGadgetHandler(window);
    T_TASKBAR* bar = static_cast<T_TASKBAR*>(
        NewHandler(&window->parts, TaskBarCommand, DrawTaskBar, "TaskBar", 0, sizeof(T_TASKBAR), window));
    // The window is returned all the same, but it is not entered as the screen's task bar.
    if (!bar)
        return window;
    // PlaceOfTaskBar is given nothing but the bar, so edge and sizes must be filled in before it
    // is called.
    InitTaskBar(bar, owner, placement);
    window->userData = bar;
    window->rect     = PlaceOfTaskBar(bar);
    windows->taskBar = window;
    BuildTaskBarMenus(window, bar);
    RecalcUserSize(window);
    return window;
}
