/*
 * Gathers child windows into containers along the four sides of an owner window. Each side in use
 * has one dock part among the owner's parts and one container window whose children are the docked
 * windows. The owner's rebuild step reserves a strip for each dock, the layout command moves the
 * container there, and a flag stored in side defers fitting the docked windows to the next drawing
 * pass. When the last docked window leaves, the container is removed, and its closing is meant to
 * go through RemoveDockOf, which releases the part.
 */
#include "intuition/parts/dock.h"

#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"

// The name is also the key by which FindDock looks up the part. Zero or a combination of sides
// gives null, which DockWindow uses to refuse it.
static const char* DockName(uint32_t side)
{
    switch (side)
    {
    case DOCK_TOP:    return "DockTop";
    case DOCK_RIGHT:  return "DockRight";
    case DOCK_BOTTOM: return "DockBottom";
    case DOCK_LEFT:   return "DockLeft";
    default:          return nullptr;
    }
}

// The relayout flag shares the field with the side, so comparisons have to go through this mask.
static uint32_t SideOf(const T_DOCK* dock)
{
    return dock->side & ~uint32_t{DOCK_RELAYOUT};
}

static t_Window* OwnerOf(const T_DOCK* dock)
{
    return WindowOf(dock);
}

// --- Place

// Each dock takes its strip off what the parts and docks before it have left of the owner.
static void RebuildDock(t_Window*, t_Handler* part, T_RPOS* rect)
{
    constexpr int16_t GAP = 1;

    T_DOCK*       dock   = static_cast<T_DOCK*>(part);
    // A dock gets at most what is left minus the gap, and never less than zero. With 50 pixels
    // left, a dock of 80 gets 49.
    const int16_t width  = std::max<int16_t>(std::min<int16_t>(dock->width, rect->w - GAP), 0);
    const int16_t height = std::max<int16_t>(std::min<int16_t>(dock->height, rect->h - GAP), 0);
    dock->place          = *rect;
    if (SideOf(dock) == DOCK_TOP || SideOf(dock) == DOCK_BOTTOM)
    {
        dock->place.h = height;
        rect->h -= height + GAP;
    }
    else
    {
        dock->place.w = width;
        rect->w -= width + GAP;
    }
    // The remaining size was already reduced above, so its far end plus the gap is where a bottom
    // or right dock starts. From y 0 and height 100, a bottom dock of 30 leaves 69 and starts at
    // 70, while a top dock of 30 moves the rest to y 31.
    switch (SideOf(dock))
    {
    case DOCK_TOP:    rect->y += height + GAP; break;
    case DOCK_LEFT:   rect->x += width + GAP; break;
    case DOCK_BOTTOM: dock->place.y = static_cast<int16_t>(rect->y + rect->h + GAP); break;
    case DOCK_RIGHT:  dock->place.x = static_cast<int16_t>(rect->x + rect->w + GAP); break;
    }
}

static void PlaceContainer(T_DOCK* dock)
{
    const T_RPOS& rect = dock->place;
    const T_RPOS  old  = dock->container->rect;
    // An unchanged place must not set the flag, or each layout would fit the docked windows again.
    if (rect.x == old.x && rect.y == old.y && rect.w == old.w && rect.h == old.h)
        return;
    ResizeWindow(dock->container, &rect);
    dock->side |= DOCK_RELAYOUT;
}

// Every docked window fills the container.
static void FitDockedWindows(T_DOCK* dock)
{
    // Cleared first, so that a request raised while the windows are being resized survives for the
    // next pass.
    dock->side &= ~uint32_t{DOCK_RELAYOUT};
    RecalcUserSize(dock->container);
    const T_RPOS user = dock->container->user;
    for (t_Window* window : LiveNodesOf<t_Window>(dock->container->children))
        ResizeWindow(window, &user);
}

// Serves as the part's drawing callback but paints nothing; it only carries out a pending fit.
static void RefreshDock(t_Handler* part)
{
    T_DOCK* dock = static_cast<T_DOCK*>(part);
    if ((dock->side & DOCK_RELAYOUT) && IsWindowOpen(dock->container))
        FitDockedWindows(dock);
}

// --- The part and its container

static uintptr_t DockCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS*)
{
    T_DOCK* dock = static_cast<T_DOCK*>(part);
    if (command == COMMAND_LAYOUT && IsWindowOpen(dock->container))
        PlaceContainer(dock);
    else if (command == HANDLER_KILL)
        RemoveWindowRebuild(dock->rebuild);
    return 0;
}

// Closes the container on request and passes a rebuild on to the docked windows after marking them
// for fitting. Its address also identifies containers in DockOf.
static uint32_t ContainerMessage(t_Window* window, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        RemoveWindow(window);
    else if (message == ACT_INTERNAL_REBUILD && IsWindowOpen(window))
    {
        static_cast<T_DOCK*>(window->userData)->side |= DOCK_RELAYOUT;
        SendMessageToWindowList(&window->children, 0, ACT_INTERNAL_REBUILD, nullptr);
    }
    return 0;
}

static T_DOCK* FindDock(t_Window* owner, uint32_t side)
{
    return static_cast<T_DOCK*>(FindNode(owner->parts.head, DockName(side)));
}

static T_DOCK* NewDock(t_Window* owner, const t_Window* window, uint32_t side, uint32_t containerFlags)
{
    // The caller's flags are limited to these. WF_RESIZE is not among them, so a container's
    // border cannot be dragged.
    constexpr uint32_t ALLOWED = WF_THIN_BORDER | WF_SEETHROUGH | WF_BORDER | WF_TITLE | WF_CLOSE;

    T_DOCK* dock = static_cast<T_DOCK*>(NewHandler(&owner->parts, DockCommand, RefreshDock, DockName(side), 0, sizeof(T_DOCK), owner));
    if (!dock)
        return nullptr;
    dock->side   = side;
    dock->width  = window->rect.w;
    dock->height = window->rect.h;

    // Side docks get a priority one apart from top and bottom docks, so which of them takes its
    // strip first does not depend on the order of docking.
    const bool    isBeside = side == DOCK_LEFT || side == DOCK_RIGHT;
    const int16_t priority = isBeside ? REBUILD_DOCK - 1 : REBUILD_DOCK;
    dock->rebuild          = NewWindowRebuild(owner, dock, priority, RebuildDock);
    dock->container        = NewWindow(DockName(side), {.rect = window->rect, .flags = WF_CHILD | (containerFlags & ALLOWED),
                                                        .mask = IDCMP_TERMINATE | IDCMP_INTERNAL_REBUILD, .message = ContainerMessage,
                                                        .parent = owner});
    // The part is already in the owner's list with a rebuild entry, so it is released again.
    if (!dock->container)
    {
        ReleaseHandler(dock);
        return nullptr;
    }
    dock->container->userData = dock;
    return dock;
}

// --- Docking

bool DockWindow(t_Window* window, uint32_t side, uint32_t containerFlags)
{
    constexpr uint32_t SIDES = DOCK_TOP | DOCK_RIGHT | DOCK_BOTTOM | DOCK_LEFT;

    // Read before SetWindowParent below, after which the parent is the container.
    t_Window* owner = window->parent;
    side &= SIDES;
    if (!owner || !DockName(side))
        return false;
    T_DOCK* dock = FindDock(owner, side);
    if (!dock)
        dock = NewDock(owner, window, side, containerFlags);
    if (!dock)
        return false;

    // The dock only grows: 120 wide and joined by a window of 200, it becomes 200, and it stays so
    // when that window leaves. containerFlags matter only for the first window on a side.
    dock->side |= DOCK_RELAYOUT;
    dock->width   = std::max(dock->width, window->rect.w);
    dock->height  = std::max(dock->height, window->rect.h);
    dock->current = window;
    SetWindowParent(window, dock->container);
    window->state |= WINDOW_DOCKED;

    // The size is unchanged; the call has the owner laid out again with the new strip.
    const T_RPOS rect = owner->rect;
    ResizeWindow(owner, &rect);
    WindowToFront(window);
    return true;
}

t_Window* FindDockedWindow(t_Window* owner, const char* name)
{
    // If the same name is docked on two sides, the first in this order wins.
    for (const uint32_t side : {DOCK_TOP, DOCK_BOTTOM, DOCK_LEFT, DOCK_RIGHT})
    {
        T_DOCK*   dock   = FindDock(owner, side);
        t_Window* window = dock ? static_cast<t_Window*>(FindNode(dock->container->children.head, name)) : nullptr;
        if (!window)
            continue;
        WindowToFront(window);
        dock->current = window;
        return window;
    }
    return nullptr;
}

// --- Leaving

T_DOCK* DockOf(const t_Window* container)
{
    // Also null for a container whose dock has already been detached by RemoveDockOf.
    return container->message == ContainerMessage ? static_cast<T_DOCK*>(container->userData) : nullptr;
}

void LeaveDock(t_Window* window, t_Window* container)
{
    T_DOCK* dock = DockOf(container);
    // Cleared even if the container is no dock.
    window->state &= ~uint32_t{WINDOW_DOCKED};
    if (!dock)
        return;
    t_Window* next = nullptr;
    // Picks the first other window that is still marked as docked, both as the new current one and
    // as proof that the container is still needed.
    for (t_Window* other : container->children)
        if (!next && other != window && (other->state & WINDOW_DOCKED))
            next = other;
    if (dock->current == window)
        dock->current = next;
    if (!next)
        RemoveWindow(container);
}

void RemoveDockOf(t_Window* container)
{
    T_DOCK* dock = DockOf(container);
    if (!dock)
        return;
    // The owner is read through the dock, so this must come before the release. Clearing userData
    // makes a second call return early.
    t_Window* owner     = OwnerOf(dock);
    container->userData = nullptr;
    ReleaseHandler(dock);
    // An owner that is itself closing needs no new layout.
    if (IsWindowOpen(owner))
    {
        const T_RPOS rect = owner->rect;
        ResizeWindow(owner, &rect);
    }
}
