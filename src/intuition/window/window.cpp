// The window handler; opening and closing windows.
#include "intuition/window/window.h"

#include <algorithm>
#include <vector>

#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "intuition/intuition_base.h"
#include "intuition/parts/border.h"
#include "intuition/parts/dock.h"
#include "intuition/parts/title_bar.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "intuition/window/window_watcher.h"
#include "picasso/images/bitmap.h"
#include "picasso/texture/texture.h"

// Places may be empty: opened and closed are each tested before they are called, in AddWindowParts
// and ForgetWindowEverywhere.
T_WINDOW_WATCHER WindowWatchers[WATCHER_PLACES];

constexpr uint16_t LIST_TYPE_PARTS    = 4;
constexpr uint16_t LIST_TYPE_WINDOWS  = 9;
constexpr uint16_t LIST_TYPE_CHILDREN = 32;

constexpr int16_t PRIORITY_IN_FRONT = 20000;
constexpr int16_t DEFAULT_ICON      = 11;
constexpr int16_t MIN_WIDTH         = 80;

// WF_OPEN is set by InitWindow and taken away by CloseWindow, so a window that CreateWindow has
// just linked doesn't count as open yet. The type is tested as well, since a released window stays
// readable for a while.
bool IsWindowOpen(const t_Window* window)
{
    return window && window->type == NODE_WINDOW && (window->flags & WF_OPEN);
}

// --- Opening

// Inside the classes that QueueWindow keeps apart, a new window comes behind the first of its kind.
static int16_t PriorityOfNewWindow(const t_List* windows, uint32_t flags)
{
    // One below the last window of the list, whatever its class, so a new backdrop goes to the
    // very back.
    if (flags & WF_BACKDROP)
        return IsListEmpty(windows) ? 0 : static_cast<int16_t>(windows->tailPred->priority - 1);
    if (flags & WF_IN_FRONT)
        return PRIORITY_IN_FRONT;
    // If the frontmost window without WF_IN_FRONT has priority 5, the new one gets 4. When that
    // window is a backdrop the number does no harm, as QueueWindow sorts by class first.
    for (const t_Window* window : NodesOf<t_Window>(*windows))
        if (!(window->flags & WF_IN_FRONT))
            return static_cast<int16_t>(window->priority - 1);
    return 0;
}

// First half of opening: allocates the record, links it and makes it active, all under the
// handler's semaphore. InitWindow fills in the rest when HANDLER_INIT comes. A failed allocation
// returns null before the list or the focus is changed.
static t_Window* CreateWindow(T_WINDOW_HANDLER* handler, const T_WINDOWOBJINIT* init)
{
    cSemaphoreLock lock(&handler->semaphore);
    LooseAllContext();

    t_Window* window = AllocRecord<t_Window>();
    if (!window)
        return nullptr;
    // The parent counts only with WF_CHILD. With that flag but a null parent, the window becomes a
    // top-level one.
    t_Window* parent = init->flags & WF_CHILD ? init->parent : nullptr;
    t_List*   list   = parent ? &parent->children : &handler->windows;
    // Flags and priority have to be set before QueueWindow, which finds the place in the list by
    // them.
    window->flags    = init->flags;
    window->priority = PriorityOfNewWindow(list, init->flags);
    QueueWindow(list, window);

    window->parent = parent;
    if (parent)
        ++parent->childCount;
    // Read before activeWindow is overwritten below, or the window would name itself as its
    // predecessor.
    window->activeBefore    = _IntBase.activeWindow;
    handler->previous       = window;
    handler->listChanged    = true;
    _IntBase.activeWindow   = window;
    _IntBase.keyboardTarget = handler;
    return window;
}

// Emptying parts and children during closing runs the destructors given here. The rebuild list has
// none, so FreeWindowContents removes its nodes one by one.
static void InitWindowLists(t_Window* window)
{
    InitList(&window->parts, "Window handlers", ReleaseHandler, LIST_TYPE_PARTS);
    InitList(&window->children, "Child windows", CloseWindow, LIST_TYPE_CHILDREN);
    InitList(&window->rebuild, "WorkAreaRebuildList", nullptr, 0);
    for (T_TABLE* table : {&window->visible, &window->fill, &window->solid, &window->imagePieces, &window->texturePieces})
        InitTable(table, sizeof(T_RPOS));
    InitTable(&window->pointerZones, sizeof(T_POINTER_ZONE));
}

static void PlaceNewWindow(t_Window* window, const T_WINDOWOBJINIT* init)
{
    const bool inParent = (init->flags & WF_CLIP_PARENT) && window->parent;
    window->rect        = init->rect;
    // The requested rectangle is replaced by the parent's user area or by the maximise area.
    // AddWindowParts later calls MaxiFFWindow for the same flag.
    if (init->flags & WF_OPEN_FULLSCREEN)
    {
        if (inParent)
            window->rect = window->parent->user;
        else
            GetMaximiseArea(&window->rect);
        return;
    }
    if (!inParent)
        return;
    // With the parent's user area at 100, 50 and a requested place of 10, 20, relative keeps 10,
    // 20 and rect becomes 110, 70 on the screen.
    window->relative = init->rect;
    window->rect.x += window->parent->user.x;
    window->rect.y += window->parent->user.y;
}

static void AddWindowParts(t_Window* window)
{
    // Watchers run first, before the window has a border or title bar and while its message
    // function is still unset.
    for (const T_WINDOW_WATCHER& watcher : WindowWatchers)
        if (watcher.opened)
            watcher.opened(window);
    if (window->flags & WF_BORDER)
        NewBorderHandler(window);
    if (window->flags & WF_TITLE)
        NewTitleBarHandler(window);
    // MaxiFFWindow toggles; true keeps a window that is already maximised as it is.
    if (window->flags & WF_OPEN_FULLSCREEN)
        MaxiFFWindow(window, true);
    if (window->flags & WF_IN_FRONT)
        WindowToFront(window);
}

static t_Window* InitWindow(t_Window* window, const T_WINDOWOBJINIT* init)
{
    // Passes on a failed CreateWindow.
    if (!window)
        return nullptr;
    window->type           = NODE_WINDOW;
    window->flags          = init->flags | WF_OPEN;
    window->imageAlignment = ALIGN_CENTRE;
    window->background     = SchemeColour(COLOUR_SYSTEM_AREA);
    window->identifier     = init->identifier;
    window->mask           = init->mask ? init->mask : static_cast<uint32_t>(IDCMP_TERMINATE);
    window->iconBank       = init->iconBank ? init->iconBank : _IntBase.prefs.iconBank;
    // The icon number belongs to the caller's bank. Without a bank it is ignored, even when it is
    // -1, and the default icon is used.
    window->icon           = init->iconBank ? init->icon : DEFAULT_ICON;
    // The lists and tables must exist before AddWindowParts, which hangs handlers into them.
    InitWindowLists(window);
    PlaceNewWindow(window, init);
    if (init->bitmap && *init->bitmap)
        SetWindowBitmap(window, init->bitmap);

    int16_t noHeight = 0;
    // The starting value that AdjustSizeFromFont gets by pointer and may change for the title
    // font. The height is a dummy whose result is dropped.
    window->minWidth = MIN_WIDTH;
    AdjustSizeFromFont(&window->minWidth, &noHeight, _IntBase.prefs.titleFont);

    AddWindowParts(window);
    // After the parts, because each takes its share of the rectangle through a rebuild node and
    // the user area is what remains.
    RecalcUserSize(window);

    // From here on: nobody could answer a message for a window that isn't returned yet.
    window->message = init->message;
    return window;
}

t_Window* NewWindow(const char* name, const T_WINDOWOBJINIT& init)
{
    return static_cast<t_Window*>(CreateObject(CurrentScreen()->windowHandler, name, &init));
}

// --- Closing

static void ForgetWindow(t_Window** reference, const t_Window* window)
{
    if (*reference == window)
        *reference = nullptr;
}

// Goes down through all levels of children, since a nested window can also remember the closed
// one.
static void ForgetActiveBefore(const t_List& windows, const t_Window* closed)
{
    for (t_Window* window : NodesOf<t_Window>(windows))
    {
        ForgetWindow(&window->activeBefore, closed);
        ForgetActiveBefore(window->children, closed);
    }
}

// Nothing that outlives the window may point at it.
static void ForgetWindowEverywhere(t_Window* window)
{
    for (t_Window** reference : {&_IntBase.activeWindow, &_IntBase.lastTopWindow, &_IntBase.drawnWindow})
        ForgetWindow(reference, window);
    for (T_SCREEN& screen : _IntBase.screens)
    {
        T_WINDOW_HANDLER* handler = screen.windowHandler;
        if (!handler)
            continue;
        for (t_Window** reference : {&handler->previous, &handler->taskBar, &handler->underMouse, &handler->capture})
            ForgetWindow(reference, window);
        // Every screen's handler is searched, not just the current one.
        ForgetActiveBefore(handler->windows, window);
    }
    for (const T_WINDOW_WATCHER& watcher : WindowWatchers)
        if (watcher.closed)
            watcher.closed(window);
}

static void LeaveParent(t_Window* window)
{
    t_Window* parent = window->parent;
    if (!parent)
        return;
    --parent->childCount;
    // A parent that is closing itself is already marked NODE_RELEASED here, so it doesn't choose a
    // new maximised child while its children go.
    if (IsWindowOpen(parent))
        ChooseMaximisedChild(parent);
}

static void FreeWindowContents(t_Window* window)
{
    // Parts go first. ReleaseHandler marks them but leaves them readable, which is what lets the
    // next test notice that the keyboard target was one of them.
    EmptyList(&window->parts, 0);
    if (_IntBase.keyboardTarget && _IntBase.keyboardTarget->type == NODE_RELEASED)
        SetKeyboardTarget(nullptr);
    while (T_REBUILD_NODE* node = FirstOf(window->rebuild))
        RemoveWindowRebuild(node);
    for (T_TABLE* table : T_TABLES{&window->visible, &window->fill, &window->solid, &window->pointerZones, &window->imagePieces,
                                   &window->texturePieces})
        SubTable(table);
    if (window->bitmap)
        RemoveResource(window->bitmap);
    if (window->texture)
        RemoveResource(window->texture);
    FreeString(&window->subTitle);
    // The record outlives this call until the display pass ends, so the pointers are cleared for
    // code that still looks at it.
    window->bitmap  = nullptr;
    window->texture = nullptr;
    window->gadgets = nullptr;
    window->menu    = nullptr;
}

// Runs as the destructor of window lists and may be entered again for the same window. The
// NODE_RELEASED mark makes repeated calls return early.
void CloseWindow(t_Node* node)
{
    t_Window* window = static_cast<t_Window*>(node);
    if (window->type == NODE_RELEASED)
        return;
    LooseAllContext();
    // Letting go of the context can run code that closes this very window, so the mark is tested
    // again.
    if (window->type == NODE_RELEASED)
        return;
    if (window->state & WINDOW_DOCKED)
    {
        // The container closes with its last window: with this one, that is.
        LeaveDock(window, window->parent);
        if (window->type == NODE_RELEASED)
            return;
    }
    // Marked before anything else is torn down, so that calls coming back from children, parts or
    // watchers find it closed.
    window->type = NODE_RELEASED;
    window->flags &= ~uint32_t{WF_OPEN};
    SubNode(window);
    RemoveDockOf(window);
    NoteWindowListChanged();

    // Children that want to know are told; those that stay go with their parent.
    TerminateWindowList(&window->children);
    // Calls CloseWindow for each child still in the list, so whole subtrees are closed the same
    // way.
    EmptyList(&window->children, 0);
    FreeWindowContents(window);

    ForgetWindowEverywhere(window);
    LeaveParent(window);
    // Comes last; the steps above still use the record.
    FreeLater(window);
}

static void RemoveFromHandler(T_WINDOW_HANDLER* handler, t_Window* window)
{
    cSemaphoreLock lock(&handler->semaphore);
    if (window->type == NODE_RELEASED)
        return;
    // The neighbours and the parent are noted before the window is unlinked. A node whose pred is
    // null is the list's own head and not a window, so the first window has no predecessor.
    t_Window* predecessor = window->pred->pred ? static_cast<t_Window*>(window->pred) : nullptr;
    t_Window* successor   = NextOf(window);
    t_Window* parent      = window->parent;
    CloseWindow(window);
    // Closing the last docked window also closes its container, and then there is nobody here to
    // hand the focus to.
    if (parent && !IsWindowOpen(parent))
        return;

    // The active window is null only if it was forgotten in closing or none was active before.
    // Then the window in front is asked first, next the one behind, then the parent; once one is
    // active the others are skipped.
    for (t_Window* next : {predecessor, successor, parent})
        if (!_IntBase.activeWindow && TakesOverFocus(next))
            SetActiveWindow1(next);
    RebuildScreenLayout();
}

void RemoveWindow(t_Window* window)
{
    if (window)
        RemoveObject(CurrentScreen()->windowHandler, window);
}

// --- The handler

static void FreeWindowSemaphore(void* handler)
{
    FreeSemaphore(&static_cast<T_WINDOW_HANDLER*>(handler)->semaphore);
}

static void KillWindowHandler(T_WINDOW_HANDLER* handler)
{
    EmptyList(&handler->windows, 0);
    // Queued before ReleaseHandler queues the handler's own memory. As the queue runs in order,
    // the semaphore is freed while the record around it still exists.
    CallLater(FreeWindowSemaphore, handler);        // the running display pass holds it
    for (T_SCREEN& screen : _IntBase.screens)
        if (screen.windowHandler == handler)
            screen.windowHandler = nullptr;
    if (_IntBase.keyboardTarget == handler)
        _IntBase.keyboardTarget = nullptr;
}

std::vector<t_Window*> WindowsIn(const t_List& windows)
{
    // Copies the pointers, not the windows. A caller that sends messages while walking the copy
    // must test for NODE_RELEASED, as SendToAllParts does.
    std::vector<t_Window*> all;
    for (t_Window* window : NodesOf<t_Window>(windows))
        all.push_back(window);
    return all;
}

// Each gets it once, though parts may close windows or bring them to the front.
static void SendToAllParts(t_List* windows, uint32_t command, const void* argument)
{
    for (t_Window* window : WindowsIn(*windows))
        if (window->type != NODE_RELEASED)
            SendToWindowParts(window, command, argument);
}

void SendToWindowParts(t_Window* window, uint32_t command, const void* argument)
{
    // The window's own parts come before its children. Together with SendToAllParts this recurses
    // through every level below.
    SendToHandlers(&window->parts, command, argument);
    SendToAllParts(&window->children, command, argument);
}

// Tools open windows anew and come forward with them: afterwards all lie as before.
static void ChangeFonts(t_List* windows, const void* displayHandlers)
{
    // With A, B, C from front to back, the reversed copy raises C, then B, then A, which leaves A
    // in front again.
    std::vector<t_Window*> backToFront = WindowsIn(*windows);
    std::ranges::reverse(backToFront);
    SendToAllParts(windows, COMMAND_FONTS_CHANGED, displayHandlers);
    for (t_Window* window : backToFront)
        WindowToFront(window);
    FitToNewFrames(windows);
}

static uintptr_t WindowHandlerCommand(t_Handler* base, uint32_t command, T_HANDLER_ARGS* args)
{
    T_WINDOW_HANDLER* handler = static_cast<T_WINDOW_HANDLER*>(base);
    // What value points to depends on the command: the init record for HANDLER_CREATE and
    // HANDLER_INIT, a window for HANDLER_REMOVE, a name for HANDLER_QUERY. COMMAND_INDEX uses the
    // plain number instead.
    void*             value   = reinterpret_cast<void*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(CreateWindow(handler, static_cast<T_WINDOWOBJINIT*>(value)));
    case HANDLER_KILL:
        KillWindowHandler(handler);
        return 0;
    case HANDLER_INIT:
        return reinterpret_cast<uintptr_t>(InitWindow(reinterpret_cast<t_Window*>(args->object), static_cast<T_WINDOWOBJINIT*>(value)));
    case HANDLER_REMOVE:
        RemoveFromHandler(handler, static_cast<t_Window*>(value));
        return 0;
    case HANDLER_QUERY:
        // Searches top-level windows only; children hang in their parents' lists.
        return reinterpret_cast<uintptr_t>(FindNode(handler->windows.head, static_cast<const char*>(value)));
    case COMMAND_INDEX:
        return reinterpret_cast<uintptr_t>(StepListEntries(&handler->windows, static_cast<uint32_t>(args->value)));
    case COMMAND_MOUSE:
        return RouteMouse(handler, static_cast<T_MOUSE_MSG*>(value));
    case COMMAND_KEY:
    case COMMAND_KEY_UP:
        return RouteKey(command, static_cast<T_KEY_MSG*>(value));
    case COMMAND_HOVER:
        return RouteHover(handler, static_cast<T_MOUSE_MSG*>(value));
    case COMMAND_LAYOUT:
        LayoutWindows(handler);
        return 0;
    case COMMAND_DROP:
        // The hook is optional, and without one a drop is answered with 0.
        return handler->dropHook ? handler->dropHook(&handler->windows, value) : 0;
    case COMMAND_LOOSE_CONTEXT:
    case COMMAND_SCREEN_CHANGED:
        SendToAllParts(&handler->windows, command, value);
        return 0;
    case COMMAND_FONTS_CHANGED:
        ChangeFonts(&handler->windows, value);
        return 0;
    default:
        return 0;
    }
}

T_WINDOW_HANDLER* NewWindowHandler(t_List* displayHandlers)
{
    // The size passed is that of the larger record, which makes the cast valid. DrawWindows
    // becomes the refresh function and WindowHandlerCommand answers the commands.
    T_WINDOW_HANDLER* handler = static_cast<T_WINDOW_HANDLER*>(
        NewHandler(displayHandlers, WindowHandlerCommand, DrawWindows, "Window", DISPLAY_WINDOWS, sizeof(T_WINDOW_HANDLER)));
    if (!handler)
        return nullptr;
    InitList(&handler->windows, "Window", CloseWindow, LIST_TYPE_WINDOWS);
    InitSemaphore(&handler->semaphore, "Window");
    AddLayoutTime();
    handler->displayHandlers       = displayHandlers;
    // From here NewWindow and RemoveWindow reach this handler through the current screen;
    // KillWindowHandler takes the pointer back.
    CurrentScreen()->windowHandler = handler;
    _IntBase.activeWindow          = nullptr;
    return handler;
}
