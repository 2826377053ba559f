// Where windows are: position, size, user area, maximised state.
#include <algorithm>
#include <cstring>

#include "intuition/intuition_base.h"
#include "intuition/session/task_bar.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/stored_place.h"
#include "intuition/window/window_pass.h"
#include "picasso/images/bitmap.h"

// The receiver of the size message may close the window, so its state is asked for before the move
// message follows.
static void SendPlaceMessages(t_Window* window)
{
    SendWindowMessage(window, 0, ACT_WINDOW_RESIZE, nullptr);
    if (IsWindowOpen(window))
        SendWindowMessage(window, 0, ACT_WINDOW_MOVE, nullptr);
}

// --- User area

void RecalcUserSize(t_Window* window)
{
    window->state |= WINDOW_REBUILT;
    AskForLayout();

    // Starts from the outer rectangle and hands it to the rebuild functions one after the other.
    // What they leave of it becomes the user area, so their order in the list matters.
    T_RPOS rect = window->rect;
    for (T_REBUILD_NODE* node : window->rebuild)
        node->function(window, node->part, &rect);
    window->user = rect;

    for (t_Window* child : window->children)
    {
        if (!(child->flags & WF_CLIP_PARENT))
            continue;
        // A clipped child keeps its offset from the parent's user area: with the area at x = 100
        // and relative.x = 20 it comes to 120. The recursion carries grandchildren along; none of
        // them gets a move message from here.
        child->rect.x = static_cast<int16_t>(rect.x + child->relative.x);
        child->rect.y = static_cast<int16_t>(rect.y + child->relative.y);
        RecalcUserSize(child);
    }
}

// Only enters the function in the list: it has its effect on the user area at the next
// RecalcUserSize. Null when no node could be made.
T_REBUILD_NODE* NewWindowRebuild(t_Window* window, t_Handler* part, int16_t priority, T_WINDOW_REBUILD function)
{
    T_REBUILD_NODE* node = static_cast<T_REBUILD_NODE*>(NewQueue(&window->rebuild, sizeof(T_REBUILD_NODE), "Rebuild", priority));
    if (node)
    {
        node->part     = part;
        node->function = function;
    }
    return node;
}

void RemoveWindowRebuild(T_REBUILD_NODE* node)
{
    DelNode(node);
}

// --- Moving and sizing

void RefitMaximisedChildren(t_Window* parent)
{
    for (t_Window* child : LiveNodesOf<t_Window>(parent->children))
        if (child->state & WINDOW_MAXIMISED)
            FitMaximisedWindow(child);
}

void IMoveWindow(t_Window* window, int16_t x, int16_t y, bool absolute)
{
    // For a window placed in its parent, absolute coordinates count from the parent's user area,
    // not from the screen.
    if (absolute && IsInParent(window))
    {
        window->relative.x = x;
        window->relative.y = y;
        window->rect.x     = static_cast<int16_t>(window->parent->user.x + x);
        window->rect.y     = static_cast<int16_t>(window->parent->user.y + y);
    }
    else if (absolute)
    {
        window->rect.x = x;
        window->rect.y = y;
    }
    else
    {
        // Both places shift by the same amount, so a clipped window's rect stays the parent's user
        // origin plus relative.
        window->rect.x += x;
        window->rect.y += y;
        window->relative.x += x;
        window->relative.y += y;
    }
    // The size stays, so maximised children need no new fit as they do in SizeWindow; clipped ones
    // move along in here.
    RecalcUserSize(window);
    SendWindowMessage(window, 0, ACT_WINDOW_MOVE, nullptr);
}

void SizeWindow(t_Window* window, int16_t width, int16_t height)
{
    window->rect.w = width;
    window->rect.h = height;
    RecalcUserSize(window);
    RefitMaximisedChildren(window);
    SendWindowMessage(window, 0, ACT_WINDOW_RESIZE, nullptr);
}

void ResizeWindow(t_Window* window, const T_RPOS* rect)
{
    const T_RPOS to = *rect;        // often the window's own
    // The shift is measured against the old rect and must be taken before that is overwritten.
    // From x = 50 to 80, a relative.x of 10 becomes 40.
    window->relative.x += static_cast<int16_t>(to.x - window->rect.x);
    window->relative.y += static_cast<int16_t>(to.y - window->rect.y);
    window->relative.w = to.w;
    window->relative.h = to.h;
    window->rect       = to;
    RecalcUserSize(window);
    RefitMaximisedChildren(window);
    SendPlaceMessages(window);
}

// --- Stored places

T_RPOS FitInto(const T_RPOS& place, const T_RPOS& room)
{
    // The size is cut first, which keeps each clamp's upper bound from falling below its lower
    // one, as std::clamp demands. In a room 800 wide from x = 0, a place at 700 with width 300
    // moves to 500; one 1000 wide becomes 800 wide at 0.
    const int16_t w = std::min(place.w, room.w);
    const int16_t h = std::min(place.h, room.h);
    return {std::clamp(place.x, room.x, static_cast<int16_t>(room.x + room.w - w)),
            std::clamp(place.y, room.y, static_cast<int16_t>(room.y + room.h - h)), w, h};
}

void BringOntoScreen(t_Window* window)
{
    if (window->state & WINDOW_MAXIMISED)
        return;
    T_RPOS room;
    GetMaximiseArea(&room);
    if (IsInParent(window))
    {
        const t_Window* parent = window->parent;
        // The room is what the parent's user area would measure if the parent filled the whole
        // maximise area: with 1024 available, a parent 400 wide and 390 inside gives 1014. A child
        // may therefore still lie beyond a small parent's present edge.
        room = {parent->user.x, parent->user.y, static_cast<int16_t>(room.w - (parent->rect.w - parent->user.w)),
                static_cast<int16_t>(room.h - (parent->rect.h - parent->user.h))};
    }
    T_RPOS place = FitInto(window->rect, room);
    // A window of fixed size takes only the new position. One that is larger than the room ends up
    // at the room's left or upper edge and reaches beyond the other.
    if (!(window->flags & WF_RESIZE))
    {
        place.w = window->rect.w;
        place.h = window->rect.h;
    }
    if (memcmp(&place, &window->rect, sizeof(place)) != 0)
        ResizeWindow(window, &place);
}

// --- Maximised windows

void GetMaximiseArea(T_RPOS* area)
{
    *area = {static_cast<int16_t>(ScreenMinX), static_cast<int16_t>(ScreenMinY),
             static_cast<int16_t>(ScreenMaxX - ScreenMinX), static_cast<int16_t>(ScreenMaxY - ScreenMinY)};

    const T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    const t_Window*         bar     = handler ? handler->taskBar : nullptr;
    const T_TASKBAR*        taskBar = bar ? static_cast<const T_TASKBAR*>(bar->userData) : nullptr;
    // Without a bar, or with one that is hidden or retracted, the whole screen is the area.
    if (!taskBar || (taskBar->flags & (TASKBAR_HIDDEN | TASKBAR_RETRACTED)))
        return;

    // A bar at either side takes width, but only one at the left also moves the start.
    if (taskBar->flags & (TASKBAR_LEFT | TASKBAR_RIGHT))
        area->w -= bar->user.w;
    if (taskBar->flags & TASKBAR_LEFT)
        area->x += bar->user.w;
    if (taskBar->flags & TASKBAR_TOP)
    {
        area->y += bar->user.h;
        area->h -= bar->user.h;
    }
    if (taskBar->flags & TASKBAR_BOTTOM)
        area->h = static_cast<int16_t>(bar->user.y - area->y);
}

void KeepPointerInReach(const t_Window* window)
{
    T_RPOS area;
    if (IsInParent(window))
    {
        // A copy, so that clipping it to the screen leaves the parent's own user area alone.
        area = window->parent->user;
        ClipRectangleToScreen(&area);
    }
    else
        GetMaximiseArea(&area);
    SetMouseLimits(&area);
}

// The border lies outside of the area.
static T_RPOS MaximisedRect(const t_Window* window)
{
    T_RPOS area;
    if (IsInParent(window))
        area = window->parent->user;
    else
        GetMaximiseArea(&area);
    const int16_t border = static_cast<int16_t>(window->borderWidth);
    // With a border of 4, an area of 800 by 600 at 0, 0 gives a window of 808 by 608 at -4, -4.
    return {static_cast<int16_t>(area.x - border), static_cast<int16_t>(area.y - border),
            static_cast<int16_t>(area.w + 2 * border), static_cast<int16_t>(area.h + 2 * border)};
}

// The window's place where it counts from: in the parent's user area, or on the screen.
static T_RPOS OwnPlace(const t_Window* window)
{
    T_RPOS place = window->rect;
    if (IsInParent(window))
    {
        place.x -= window->parent->user.x;
        place.y -= window->parent->user.y;
    }
    return place;
}

// The reverse of OwnPlace. Since savedRect counts from the parent's user area, a restored window
// follows a parent that has moved meanwhile: saved as 30, it returns to 130 under a parent at 100
// and to 330 under one at 300.
static T_RPOS SavedPlaceOnScreen(const t_Window* window)
{
    T_RPOS place = window->savedRect;
    if (IsInParent(window))
    {
        place.x += window->parent->user.x;
        place.y += window->parent->user.y;
    }
    return place;
}

static void PlaceAndTell(t_Window* window, const T_RPOS& rect)
{
    window->rect = rect;
    // The offset must follow rect, or the parent's next RecalcUserSize would put a clipped window
    // back to its former place.
    if (IsInParent(window))
        window->relative = OwnPlace(window);
    RecalcUserSize(window);
    SendPlaceMessages(window);
    // The messages just sent may have closed the window; its list of children is touched only
    // while it is open.
    if (IsWindowOpen(window))
        RefitMaximisedChildren(window);
}

void FitMaximisedWindow(t_Window* window)
{
    PlaceAndTell(window, MaximisedRect(window));
}

void FitToNewFrames(t_List* windows)
{
    for (t_Window* window : LiveNodesOf<t_Window>(*windows))
    {
        if (window->state & WINDOW_MAXIMISED)
            FitMaximisedWindow(window);
        else
            SendWindowMessage(window, 0, ACT_WINDOW_RESIZE, nullptr);
        if (IsWindowOpen(window))
            FitToNewFrames(&window->children);
    }
}

void ChooseMaximisedChild(t_Window* parent)
{
    t_Window* chosen = nullptr;
    for (t_Window* child : parent->children)
        if (!chosen && (child->state & WINDOW_MAXIMISED) && !(child->state & WINDOW_HIDDEN))
            chosen = child;
    // The same choice needs no new layout. Another one changes the parent's menu strip, and with
    // it the user area in which clipped children lie.
    if (parent->maximisedChild == chosen)
        return;
    parent->maximisedChild = chosen;
    RecalcUserSize(parent);
}

// Switches between maximised and normal; with keep, a window that is maximised already stays so
// and is only unhidden.
void MaxiFFWindow(t_Window* window, bool keep)
{
    // Must come before the parent chooses, since ChooseMaximisedChild passes over hidden windows.
    window->state &= ~uint32_t{WINDOW_HIDDEN};
    const bool wasMaximised = (window->state & WINDOW_MAXIMISED) != 0;
    if (wasMaximised && keep)
        return;

    window->state ^= WINDOW_MAXIMISED;
    // Saved only on the way to maximised. On the way back, rect holds the maximised place and
    // would spoil the one to return to.
    if (!wasMaximised)
        window->savedRect = OwnPlace(window);

    // First the parent: its menu strip grows by the child's buttons.
    if (window->parent)
        ChooseMaximisedChild(window->parent);
    PlaceAndTell(window, wasMaximised ? SavedPlaceOnScreen(window) : MaximisedRect(window));
}

void RefitMaximisedWindows()
{
    T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    if (!handler)
        return;
    for (t_Window* window : LiveNodesOf<t_Window>(handler->windows))
        if (window->state & WINDOW_MAXIMISED)
            FitMaximisedWindow(window);
}

static void BringAllOntoScreen(t_List* windows)
{
    T_RPOS room;
    GetMaximiseArea(&room);
    for (t_Window* window : LiveNodesOf<t_Window>(*windows))
    {
        // A maximised window on the screen stays put, but the place it will return to is
        // corrected. In a parent, savedRect has another origin than room, so it isn't fitted here,
        // and BringOntoScreen leaves such a window alone.
        if ((window->state & WINDOW_MAXIMISED) && !IsInParent(window))
            window->savedRect = FitInto(window->savedRect, room);
        else if (window->flags & WF_MOVE)
            BringOntoScreen(window);
        if (IsWindowOpen(window))
            BringAllOntoScreen(&window->children);
    }
}

void FitWindowsToScreen()
{
    // Comes first, because BringOntoScreen measures children by their parent's rect and user area,
    // which must already fit the new screen.
    RefitMaximisedWindows();
    T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    if (!handler)
        return;
    BringAllOntoScreen(&handler->windows);
    for (const t_Window* window : handler->windows)
        if (window->bitmap && (window->flags & WF_BACKDROP))
            ReOpen(window->bitmap);     // in the size of the screen
}
