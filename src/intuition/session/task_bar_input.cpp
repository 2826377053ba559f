// The mouse on the task bar itself: menus, and the separator between buttons and views.
#include <algorithm>

#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/regions.h"
#include "intuition/window/window.h"
#include "intuition/window/window_pass.h"

// Tests the areas that PlaceViews stored, so the answer is as old as the last layout. The first
// view in the list that holds the point wins, and a point outside them gives null.
T_TASKBAR_VIEW* ViewAt(const T_TASKBAR* bar, int16_t x, int16_t y)
{
    for (T_TASKBAR_VIEW* view : bar->views)
        if (PointBoxColl(&view->area, x, y))
            return view;
    return nullptr;
}

// --- Menus

static void OpenBarMenu(T_TASKBAR* bar, t_Menu* menu, int16_t x, int16_t y)
{
    // Away from the pointer: the release that follows must choose nothing.
    int16_t menuX, menuY;
    GetNewMenuBoxPos(menu, &menuX, &menuY, x, y);
    OpenMenuBox({.root = menu, .window = static_cast<t_Window*>(bar->userData), .x = menuX, .y = menuY});
}

void OpenStartMenu(T_TASKBAR* bar, int16_t x, int16_t y)
{
    // The flag outlives the menu: PressBar uses it to tell that a press has just closed the menu,
    // and DrawTaskBar drops it once the menu is no longer open.
    OpenBarMenu(bar, bar->startMenu, x, y);
    bar->flags |= TASKBAR_START_MENU;
}

static void Check(t_Menu* item, bool checked)
{
    item->flags = static_cast<uint16_t>(checked ? item->flags | MENU_CHECKED : item->flags & ~MENU_CHECKED);
}

static void OpenViewsMenu(T_TASKBAR* bar, T_TASKBAR_VIEW* view, int16_t x, int16_t y)
{
    // One menu serves all the views, so the view it was opened for has to be noted here.
    bar->viewUnderMouse = view;
    // An item of a view type carries the type's number in value, so the tick moves to the type of
    // this view each time the menu opens.
    for (t_Menu* item : bar->viewsMenu->items)
        if (item->itemCode == CHOICE_VIEW_TYPE)
            Check(item, item->value == view->viewType);
    OpenBarMenu(bar, bar->viewsMenu, x, y);
}

static void OpenContextMenuOfBar(T_TASKBAR* bar, int16_t x, int16_t y)
{
    // A view under the pointer has its own menu; the rest of the bar gets the window controls.
    if (T_TASKBAR_VIEW* view = ViewAt(bar, x, y))
        return OpenViewsMenu(bar, view, x, y);
    const t_Window* window   = static_cast<t_Window*>(bar->userData);
    t_Menu*         controls = FindMenuInHandler(window->menu, MENU_WINDOW_CONTROLS);
    Check(FindMenuByItemCode(controls, CHOICE_AUTO_HIDE), bar->flags & TASKBAR_AUTO_HIDE);
    OpenBarMenu(bar, controls, x, y);
}

// --- The separator

static void DragSeparator(t_Window* window, void* held)
{
    constexpr int32_t LEAST = 8;

    T_TASKBAR* bar = static_cast<T_TASKBAR*>(held);
    int16_t    x, y;
    GetMouseXY(&x, &y);
    // Moving left widens the views by as many pixels. With a bar 1000 wide, views of 200 and a
    // press at 798, dragX is -2; at 748 the width is -2 - 748 + 1000 = 250. It stays between 8 and
    // half the bar.
    const int32_t width = std::clamp<int32_t>(bar->dragX - x + window->rect.w, LEAST, window->rect.w / 2);
    if (width == bar->viewsWidth)
        return;
    bar->viewsWidth = static_cast<int16_t>(width);
    AskForLayout();
}

static void StartSeparatorDrag(T_TASKBAR* bar, int16_t x)
{
    t_Window* window = static_cast<t_Window*>(bar->userData);
    bar->dragX       = static_cast<int16_t>(x - window->rect.w + bar->viewsWidth);
    SetHeldCallback(window, DragSeparator, bar);
    // The image is set before it is locked; EndSeparatorDrag has to unlock it again.
    SetMouseImage(POINTER_HORIZONTAL);
    LockMouseImage();
}

void EndSeparatorDrag(T_TASKBAR* bar)
{
    t_Window* window = static_cast<t_Window*>(bar->userData);
    // TaskBarMouse calls this at every left release, so without a drag there must be no unlocking.
    if (window->heldCallback != DragSeparator)
        return;
    ClearHeldCallback(window);
    UnLockMouseImage();
}

// --- Clicks

// A press while the start menu is open has just closed it.
static uint32_t PressBar(T_TASKBAR* bar, int16_t x, int16_t y)
{
    const T_RPOS separator = SeparatorOf(bar);
    if (PointBoxColl(&separator, x, y))
    {
        StartSeparatorDrag(bar, x);
        return 1;
    }
    // Clearing the flag and opening nothing makes a second press close the menu; the press after
    // that opens it again.
    if (bar->flags & TASKBAR_START_MENU)
    {
        bar->flags &= static_cast<uint16_t>(~TASKBAR_START_MENU);
        return 0;
    }
    if (PointBoxColl(&static_cast<t_Window*>(bar->userData)->user, x, y))
        OpenStartMenu(bar, x, y);
    return 1;
}

uint32_t TaskBarMouse(T_TASKBAR* bar, const T_MOUSE_MSG* message)
{
    switch (message->action)
    {
    case ACT_RMOUSE_UP:
        OpenContextMenuOfBar(bar, message->x, message->y);
        return 1;
    case ACT_LMOUSE_UP:
        EndSeparatorDrag(bar);
        return 1;
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:
        return PressBar(bar, message->x, message->y);
    default:
        return 0;
    }
}
