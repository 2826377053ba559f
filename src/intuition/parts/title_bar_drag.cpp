// The mouse on a title bar: buttons, dragging with snapping, double clicks.
#include <cstdlib>

#include "intuition/intuition_base.h"
#include "intuition/parts/title_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/hover.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"

// --- Snapping. All positions are those of the dragged window.

static int16_t Snap(int16_t value, int32_t to, int32_t distance)
{
    // The distance is exclusive: with distance 10 and an edge at 100, 91 becomes 100 but 90 stays.
    return abs(value - to) < distance ? static_cast<int16_t>(to) : value;
}

// The window's outer edges against the facing edges of a neighbour.
static void SnapToNeighbour(T_RPOS* rect, const T_RPOS& other, int32_t distance)
{
    // Puts the right edge on the neighbour's left one: a neighbour at 500 and a width of 200 give
    // x 300. Each later step starts from the result of the one before.
    rect->x = Snap(rect->x, other.x - rect->w, distance);
    rect->y = Snap(rect->y, other.y - rect->h, distance);
    rect->x = Snap(rect->x, other.x + other.w, distance);
    rect->y = Snap(rect->y, other.y + other.h, distance);
}

// Against the same edges of an area that it lies in.
static void SnapInside(T_RPOS* rect, const T_RPOS& area, int32_t distance)
{
    rect->x = Snap(rect->x, area.x, distance);
    rect->y = Snap(rect->y, area.y, distance);
    rect->x = Snap(rect->x, area.x + area.w - rect->w, distance);
    rect->y = Snap(rect->y, area.y + area.h - rect->h, distance);
}

// Tries the other windows of the list, then the parent's user area, then the screen. Each step
// works on the rectangle left by the one before, so a later edge can override an earlier one.
static void SnapWindow(const t_Window* window, T_RPOS* rect)
{
    const int32_t distance = _IntBase.prefs.stickyDistance;
    // Snapping works only near the window's present place: with distance 10, a target more than 20
    // pixels off on either axis is left as the pointer gave it.
    if (distance == 0 || abs(rect->x - window->rect.x) > 2 * distance || abs(rect->y - window->rect.y) > 2 * distance)
        return;

    for (const t_Node* node = FindFirstNode(window); node->succ; node = node->succ)
    {
        const t_Window* other = static_cast<const t_Window*>(node);
        if (other == window || (other->state & WINDOW_HIDDEN) || (other->flags & WF_BACKDROP))
            continue;
        // Grown by the distance on each side, so a neighbour just short of touching still counts
        // as met, while one far away on the other axis is not snapped to.
        const T_RPOS near = {static_cast<int16_t>(other->rect.x - distance), static_cast<int16_t>(other->rect.y - distance),
                             static_cast<int16_t>(other->rect.w + 2 * distance), static_cast<int16_t>(other->rect.h + 2 * distance)};
        if (RectanglesOverlap(rect, &near))
            SnapToNeighbour(rect, other->rect, distance);
    }
    if (window->parent)
        SnapInside(rect, window->parent->user, distance);
    SnapInside(rect, {static_cast<int16_t>(ScreenMinX), static_cast<int16_t>(ScreenMinY),
                      static_cast<int16_t>(ScreenMaxX - ScreenMinX), static_cast<int16_t>(ScreenMaxY - ScreenMinY)}, distance);
}

// --- Held callbacks

static void MoveWithPointer(t_Window* window, const T_TITLEBAR_HANDLER* bar, int16_t x, int16_t y)
{
    if (!(window->flags & WF_MOVE))
        return;
    T_RPOS target = window->rect;
    // The position comes from the offset at the press, not from the last step, so snapping adds no
    // drift. Pressed at 130 in a window at 100, dragX is -30, and a pointer at 150 asks for x 120.
    target.x      = static_cast<int16_t>(x + bar->dragX);
    target.y      = static_cast<int16_t>(y + bar->dragY);
    SnapWindow(window, &target);
    if (target.x != window->rect.x || target.y != window->rect.y)
        IMoveWindow(window, target.x - window->rect.x, target.y - window->rect.y, false);
}

static void DragWindow(t_Window* window, void* part)
{
    if (GetMouseButtons() & ACT_LMOUSE_DOWN)
        MoveWithPointer(window, static_cast<T_TITLEBAR_HANDLER*>(part), window->mouseX, window->mouseY);
}

static void HoldButton(t_Window* window, void* part)
{
    // PressTitleBar sets pressed before it installs this callback, and EndTitleBarDrag takes the
    // callback away before clearing pressed, so there is a button to look at here.
    t_TitleBar_Object* object = static_cast<T_TITLEBAR_HANDLER*>(part)->pressed;
    // Sliding off the button lets it spring up and sliding back presses it again; pressed itself
    // stays until the press ends.
    if (PointBoxColl(&object->rect, window->mouseX, window->mouseY))
        object->state |= TITLE_OBJECT_PRESSED;
    else
        object->state &= ~uint32_t{TITLE_OBJECT_PRESSED};
}

// --- Presses and releases

void EndTitleBarDrag(T_TITLEBAR_HANDLER* bar)
{
    t_Window* window = WindowOf(bar);
    if (bar->pressed)
        bar->pressed->state &= ~uint32_t{TITLE_OBJECT_PRESSED};
    // The held callback may belong to another part by now, so it is cleared only when it is this
    // bar's.
    if (window->held == bar)
        ClearHeldCallback(window);
    if (bar->flags & TITLE_DRAGGED)
        FreeMousePointer();
    bar->pressed = nullptr;
    bar->flags &= static_cast<uint16_t>(~(TITLE_DRAGGED | TITLE_PRESSED));
}

static t_TitleBar_Object* ButtonAt(const T_TITLEBAR_HANDLER* bar, int16_t x, int16_t y)
{
    // The placed bit is tested too, because a rectangle can be left over from an earlier layout.
    for (t_TitleBar_Object* object : bar->objects)
        if ((object->state & TITLE_OBJECT_PLACED) && PointBoxColl(&object->rect, x, y))
            return object;
    return nullptr;
}

static bool IsOnIcon(const t_Window* window, const T_TITLEBAR_HANDLER* bar, int16_t x)
{
    return window->icon != -1 && x < window->rect.x + window->borderWidth + bar->height;
}

static void StartDrag(t_Window* window, T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    ShowHoverText({.text = ""});
    // An immovable window goes through the same drag states, but MoveWithPointer leaves it in
    // place.
    if (window->flags & WF_MOVE)
        KeepPointerInReach(window);
    LockMouseImage();
    bar->dragX = static_cast<int16_t>(window->rect.x - message->x);
    bar->dragY = static_cast<int16_t>(window->rect.y - message->y);
    bar->flags |= TITLE_DRAGGED;
    SetHeldCallback(window, DragWindow, bar);
}

static void OpenMenuBelowIcon(t_Window* window, const T_TITLEBAR_HANDLER* bar)
{
    // Below the bar, so that the release that follows chooses nothing.
    constexpr int32_t GAP = 6;

    const T_RPOS rect = GetTitleRect(window, bar);
    LooseAllContext();
    if (IsWindowOpen(window))
        OpenTitleContextMenu(window, rect.x, static_cast<int16_t>(rect.y + rect.h + GAP));
}

static uint32_t PressTitleBar(t_Window* window, T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    bar->flags |= TITLE_PRESSED;
    // Buttons come before the icon and the icon before dragging; a maximised window takes the
    // press but starts no drag.
    if (t_TitleBar_Object* button = ButtonAt(bar, message->x, message->y))
    {
        button->state |= TITLE_OBJECT_PRESSED;
        bar->pressed = button;
        SetHeldCallback(window, HoldButton, bar);
    }
    else if (IsOnIcon(window, bar, message->x))
        OpenMenuBelowIcon(window, bar);
    else if (!(window->state & WINDOW_MAXIMISED))
        StartDrag(window, bar, message);
    return 1;
}

static uint32_t ReleaseTitleBar(t_Window* window, T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    if (!(bar->flags & TITLE_PRESSED))
        return 0;
    const bool         wasDragged = (bar->flags & TITLE_DRAGGED) != 0;
    // Read before EndTitleBarDrag, which clears both the drag flag and this pointer.
    t_TitleBar_Object* button     = bar->pressed;
    // The last move uses the release position, which the held callback may not have seen yet.
    if (wasDragged)
        MoveWithPointer(window, bar, message->x, message->y);
    if (!IsWindowOpen(window))
        return 1;
    // The press is ended before the click runs, since the click may close the window and with it
    // this bar.
    EndTitleBarDrag(bar);
    if (wasDragged)
        SendWindowMessage(window, 0, ACT_REFRESH_DAMAGED, nullptr);
    else if (button && button == ButtonAt(bar, message->x, message->y))
        button->click(window, button, TITLE_CLICKED);
    return 1;
}

static uint32_t DoubleClickTitleBar(t_Window* window, T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    // The second press of a fast pair counts as an ordinary press, so two quick clicks on a button
    // act twice.
    if (ButtonAt(bar, message->x, message->y))
        return PressTitleBar(window, bar, message);
    LooseAllContext();
    if (!IsWindowOpen(window))
        return 1;
    // Set after LooseAllContext, since a COMMAND_LOOSE_CONTEXT for this bar would clear it through
    // EndTitleBarDrag. With it set, ReleaseTitleBar takes the release that follows.
    bar->flags |= TITLE_PRESSED;
    if (IsOnIcon(window, bar, message->x))
    {
        if (window->flags & WF_CLOSE)
            SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
        return 1;
    }
    if (window->flags & WF_MAXIMISE)
        MaxiFFWindow(window, false);
    if (IsWindowOpen(window))
        SendWindowMessage(window, 0, ACT_TITLEBAR, window);
    return 1;
}

uint32_t TitleBarMouse(T_TITLEBAR_HANDLER* bar, const T_MOUSE_MSG* message)
{
    t_Window* window = WindowOf(bar);
    // Handled before the hit test, so a drag or a held button also ends when the mouse button is
    // released outside the bar.
    if (message->action == ACT_LMOUSE_UP)
        return ReleaseTitleBar(window, bar, message);

    const T_RPOS rect = GetTitleRect(window, bar);
    if ((bar->flags & TITLE_HIDDEN) || IsMaximisedChild(window) || !PointBoxColl(&rect, message->x, message->y))
        return 0;
    switch (message->action)
    {
    case ACT_RMOUSE_UP:
        OpenTitleContextMenu(window, message->x, message->y);
        return 1;
    case ACT_LMOUSE_DOWN: return PressTitleBar(window, bar, message);
    case ACT_LMOUSE_DBL:  return DoubleClickTitleBar(window, bar, message);
    default:              return 0;
    }
}
