// The order of windows in their lists, and which of them is active.
#include "intuition/intuition_base.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"

// Keeps every window list sorted from front to back, first by layer and then by falling priority,
// and moves the focus between windows. Raising or lowering a window takes it out, adjusts its
// priority and lets QueueWindow put it back. Activation tells the old window before the new one,
// and since either message may run code that activates or closes windows, the state is checked
// again after it. Changes in order only ask for a layout, which is computed later.
constexpr int16_t HIGHEST_PRIORITY = 32000;

// --- Order

enum class Layer
{
    // The order of the values matters: QueueWindow compares them, and a smaller one lies further
    // in front.
    InFront, Ordinary, Backdrop,
};

static Layer LayerOf(const t_Window* window)
{
    // With both flags set, backdrop wins.
    return window->flags & WF_BACKDROP ? Layer::Backdrop : window->flags & WF_IN_FRONT ? Layer::InFront : Layer::Ordinary;
}

void QueueWindow(t_List* windows, t_Window* window)
{
    const Layer layer = LayerOf(window);
    t_Node*     next  = windows->head;
    while (next->succ)
    {
        const t_Window* other = static_cast<t_Window*>(next);
        // Equal priorities don't stop the search, so a window goes behind its equals: 3 put into
        // 5, 3, 3, 1 lands just before the 1. In an empty list the loop never runs.
        if (LayerOf(other) > layer || (LayerOf(other) == layer && other->priority < window->priority))
            break;
        next = next->succ;
    }
    InsertNode(next->pred, window);
}

// Small numbers again, falling from the front; windows that were equal stay equal.
static void RenumberWindows(t_List* windows)
{
    // Priorities 32001, 7, 7, 2 become 2, 1, 1, 0: four windows start at 5 / 2 = 2, and the value
    // drops at each change. Longer lists run below zero. The list mustn't be empty, since its
    // first window is read.
    int16_t value = static_cast<int16_t>((CountListEntries(windows) + 1) / 2);
    int16_t old   = FirstOf(*windows)->priority;
    for (t_Window* window : NodesOf<t_Window>(*windows))
    {
        if (window->priority != old)
            --value;
        old              = window->priority;
        window->priority = value;
    }
}

void AskForLayout()
{
    // Only sets a flag, so several changes in a row can share one layout.
    if (T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler)
        handler->layoutNeeded = true;
}

void NoteWindowListChanged()
{
    if (T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler)
        handler->listChanged = true;
}

static t_List* ListOf(t_Window* window)
{
    return window->parent ? &window->parent->children : FindListFromNode(window);
}

static t_Window* FirstOfLayer(const t_List& windows, Layer layer)
{
    for (t_Window* window : NodesOf<t_Window>(windows))
        if (LayerOf(window) == layer)
            return window;
    return nullptr;
}

void WindowToFront(t_Window* window)
{
    if (!IsWindowOpen(window) || (window->flags & WF_BACKDROP))
        return;
    if (window->parent)
        WindowToFront(window->parent);

    // The list has to be found while the window is still in it; for a window without a parent the
    // search starts from its own node.
    t_List* windows = ListOf(window);
    SubNode(window);
    const t_Window* first = FirstOfLayer(*windows, LayerOf(window));
    // Being equal to the first isn't enough, as QueueWindow would put the window behind it. With
    // the first at 5, a window at 3 becomes 6, while one at 8 keeps its value.
    if (first && first->priority >= window->priority)
        window->priority = static_cast<int16_t>(first->priority + 1);
    QueueWindow(windows, window);
    // The limit lies far enough below the largest int16_t that adding one can't overflow before
    // the renumbering.
    if (window->priority > HIGHEST_PRIORITY)
        RenumberWindows(windows);
    if (window->parent)
        ChooseMaximisedChild(window->parent);
    AskForLayout();
}

void WindowToBack(t_Window* window)
{
    if (!IsWindowOpen(window) || (window->flags & WF_IN_FRONT))
        return;
    t_List* windows = ListOf(window);
    SubNode(window);
    // Takes the lowest priority of its own layer: among 6, 4 and 2 the window ends up with 2.
    for (const t_Window* other : NodesOf<t_Window>(*windows))
        if (LayerOf(other) == LayerOf(window) && other->priority < window->priority)
            window->priority = other->priority;
    QueueWindow(windows, window);       // behind its equals
    AskForLayout();
}

// --- Activation

// Chosen, but not told yet: it has nothing to lose when a third window is activated meanwhile.
static const t_Window* s_gaining;

static void TakeFocusFrom(t_Window* window)
{
    CurrentScreen()->windowHandler->previous = window;
    SendToWindowParts(window, COMMAND_LOOSE_CONTEXT, nullptr);
    SendWindowMessage(window, 0, ACT_LOOSE_CONTEXT, nullptr);
}

static void GiveFocusTo(t_Window* window)
{
    // Activating a window shows it, unless it is marked to stay hidden.
    if (!(window->state & WINDOW_KEEP_HIDDEN))
        window->state &= ~uint32_t{WINDOW_HIDDEN};
    _IntBase.keyboardTarget = CurrentScreen()->windowHandler;
    SendWindowMessage(window, 0, ACT_GAIN_CONTEXT, window);
}

bool SetActiveWindow1(t_Window* window)
{
    // Null is allowed and leaves no window active.
    if (window == _IntBase.activeWindow || (window && !IsWindowOpen(window)))
        return false;

    t_Window*  old       = _IntBase.activeWindow;
    const bool oldLoses  = IsWindowOpen(old) && old != s_gaining;
    // Changed before the old window is told, so its code already sees the new one. Say A is active
    // and B is chosen: if A activates C on losing the focus, the inner call finds B still gaining
    // and sends it no loss. Back here C is active, so B gets no gain either and the result is
    // false.
    _IntBase.activeWindow = window;
    s_gaining             = window;
    if (oldLoses)
        TakeFocusFrom(old);
    s_gaining = nullptr;

    // The old window may have closed the new one or chosen another.
    const bool stands = window && _IntBase.activeWindow == window;
    if (stands)
        GiveFocusTo(window);
    else if (!_IntBase.activeWindow)
        _IntBase.keyboardTarget = nullptr;
    return stands;
}

bool ISetActiveWindow(t_Window* window)
{
    if (window && window->type != NODE_WINDOW)
        return false;
    const bool activated = SetActiveWindow1(window);
    // Also reached when the window was active already, which still brings it to the front. It is
    // tested again because the focus messages may have closed it.
    if (IsWindowOpen(window))
        WindowToFront(window);
    return activated;
}

bool TakesOverFocus(const t_Window* window)
{
    // Activating a hidden window would show it, and the task bar is no place to go on working.
    return IsWindowOpen(window) && !(window->state & WINDOW_HIDDEN) && window != CurrentScreen()->windowHandler->taskBar;
}

static bool IsActiveWithin(const t_Window* window)
{
    const t_Window* active = _IntBase.activeWindow;
    while (active && active != window)
        active = active->parent;
    return active != nullptr;
}

// To the front one of its neighbours that can be seen, else to its parent.
static void PassFocusOn(t_Window* window)
{
    // The window is already marked hidden when this runs, so TakesOverFocus passes over it. If no
    // neighbour will do and there is no parent, no window stays active.
    for (t_Window* next : NodesOf<t_Window>(*ListOf(window)))
        if (TakesOverFocus(next))
        {
            ISetActiveWindow(next);
            return;
        }
    SetActiveWindow1(window->parent);
}

void ToggleWindowHidden(t_Window* window)
{
    window->state ^= WINDOW_HIDDEN;
    NoteWindowListChanged();
    AskForLayout();
    // The active window may also be a descendant, which disappears along with this one. Showing a
    // window again leaves the focus where it is.
    if ((window->state & WINDOW_HIDDEN) && IsActiveWithin(window))
        PassFocusOn(window);
}

t_Window* IGetActiveWindow()
{
    return _IntBase.activeWindow;
}
