// Mouse events, keys and hovers on their way from the window handler to windows and their parts.
#include "intuition/dialog/requester.h"
#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "intuition/window/window_pass.h"

static bool IsBlocked(const t_Window* window)
{
    return window && (window->state & WINDOW_BLOCKED);
}

// --- Mouse

static void RememberTopWindow(const T_WINDOW_HANDLER* handler)
{
    t_Window* top = _IntBase.activeWindow;
    while (top && top->parent)
        top = top->parent;
    if (top && top != handler->taskBar)
        _IntBase.lastTopWindow = top;
}

static uint32_t OfferTo(t_Window* window, T_MOUSE_MSG* message)
{
    return IsWindowOpen(window) && !IsBlocked(window) && OfferToHandlers(&window->parts, COMMAND_MOUSE, message);
}

// A window that hands the focus to a child at once keeps its frame: a press there, and the release that belongs to it, are its own.
static bool OfferToFrame(t_Window* pressed, T_MOUSE_MSG* message)
{
    if (message->action != ACT_LMOUSE_UP)
        return pressed != _IntBase.activeWindow && !PointBoxColl(&pressed->user, message->x, message->y) && OfferTo(pressed, message);

    t_Window* held = IsWindowOpen(_IntBase.activeWindow) ? _IntBase.activeWindow->parent : nullptr;
    while (held && !held->heldCallback)
        held = held->parent;
    return OfferTo(held, message);
}

static uint32_t RouteOutsideClick(T_MOUSE_MSG* message)
{
    if (message->action == ACT_LMOUSE_UP)
    {
        if (!OfferTo(_IntBase.activeWindow, message))
            OfferToFrame(nullptr, message);
        return _IntBase.activeWindow != nullptr;
    }
    SetActiveWindow1(nullptr);
    RebuildScreenLayout();
    return 0;
}

uint32_t RouteMouse(T_WINDOW_HANDLER* handler, T_MOUSE_MSG* message)
{
    if (t_Window* capture = handler->capture)
        return capture->message ? capture->message(capture, 0, ACT_CAPTURED_MOUSE, message) : 0;

    // While a frame is drawn the pointer may move on and press: the window of that frame is not the one that was meant.
    t_Window* window = handler->underMouse = FindWindowAtPoint(&handler->windows, message->x, message->y);
    if (!window)
        return RouteOutsideClick(message);

    // A release belongs to the window in which the press was, wherever the pointer is now.
    if (message->action != ACT_LMOUSE_UP)
    {
        RememberTopWindow(handler);
        if (IsBlocked(window))
            return 1;
        ISetActiveWindow(window);
    }
    if (!_IntBase.activeWindow || IsBlocked(_IntBase.activeWindow) || OfferToFrame(window, message)
        || OfferTo(_IntBase.activeWindow, message))
        return 1;

    LooseAllContext();
    if (IsWindowOpen(window) && !IsBlocked(window))
        SendWindowMessage(window, 0, message->action, message);
    return 1;
}

// --- Keys

static t_Window* NextWindowAround(t_Window* window)
{
    if (t_Window* next = NextOf(window))
        return next;
    return static_cast<t_Window*>(FindFirstNode(window));
}

// Keys held with Alt that belong to the windows themselves. True when the key goes no further.
static bool HandleAltKey(t_Window* window, uint16_t key)
{
    switch (key)
    {
    case KEY_F4:
        if (!(window->flags & WF_ALTF4) || IsBlocked(window))
            return false;
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
        return true;
    case KEY_F2:
        ActivateOrItsQuestion(NextWindowAround(window));
        return false;
    case KEY_F3:
        ActivateOrItsQuestion(window->parent ? window->parent : static_cast<t_Window*>(FindFirstNode(window)));
        return false;
    default:
        return false;
    }
}

uint32_t RouteKey(uint32_t command, T_KEY_MSG* message)
{
    t_Window* window = _IntBase.activeWindow;
    if (!window)
        return 0;
    if (command == COMMAND_KEY && (message->qualifiers & QUALIFIER_ALT) && HandleAltKey(window, message->key))
        return 1;
    if (!IsWindowOpen(window) || IsBlocked(window))
        return 0;
    if (const uintptr_t taken = OfferToHandlers(&window->parts, command, message))
        return static_cast<uint32_t>(taken);
    if (!IsWindowOpen(window))
        return 1;
    return SendWindowMessage(window, CommandOf(*message), command == COMMAND_KEY ? ACT_KEY : ACT_KEY_UP, message);
}

// --- Hover

uint32_t RouteHover(T_WINDOW_HANDLER* handler, T_MOUSE_MSG* message)
{
    t_Window* window = handler->underMouse;
    if (!window)
        return 0;
    if (const uintptr_t taken = OfferToHandlers(&window->parts, COMMAND_HOVER, message))
        return static_cast<uint32_t>(taken);
    return SendWindowMessage(window, 0, ACT_HOVER, message);
}
