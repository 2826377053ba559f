/*
 * Runs a picking session on a window: starting one captures the mouse, sets and locks the
 * pointer's picture and makes a handler among the window's parts the keyboard target. That handler
 * undoes these steps both on Escape and when it is killed, so ending a session only means finding
 * it by name and releasing it. A start ends a running session first, so that handlers of one name
 * don't pile up on a window.
 */
#include "intuition/selectors/colour_picker.h"

#include <algorithm>

#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"

constexpr const char* CANCEL_NAME = "cancel";

static uintptr_t CancelCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS* args)
{
    const bool isEscape = command == COMMAND_KEY && reinterpret_cast<const T_KEY_MSG*>(args->value)->key == KEY_ESCAPE;
    if (!isEscape && command != HANDLER_KILL)
        return 1;
    t_Window* window = WindowOf(handler);
    if (CurrentScreen()->windowHandler->capture == window)
        ReleaseMouse(window);
    UnLockMouseImage();
    if (_IntBase.keyboardTarget == handler)
        SetKeyboardTarget(nullptr);
    if (isEscape)
        ReleaseHandler(handler);
    return 1;
}

t_Handler* NewCancelHandler(t_Window* window)
{
    t_Handler* handler = NewHandler(&window->parts, CancelCommand, nullptr, CANCEL_NAME, 0, sizeof(t_Handler), window);
    if (handler)
        SetKeyboardTarget(handler);
    return handler;
}

void StartColourPicking(t_Window* window)
{
    EndColourPicking(window);
    // Without the handler nothing would answer Escape, so the mouse is not captured either.
    if (!NewCancelHandler(window))
        return;
    CaptureMouse(window);
    SetMouseImage(POINTER_PICK);
    LockMouseImage();
}

void EndColourPicking(t_Window* window)
{
    if (t_Node* handler = FindNode(window->parts.head, CANCEL_NAME))
        ReleaseHandler(handler);
}

bool IsPickingColour(const t_Window* window)
{
    return CurrentScreen()->windowHandler->capture == window;
}

uint32_t ReadPickedColour(const T_MOUSE_MSG* message)
{
    constexpr int32_t BELOW = 2;        // the pointer's own tip covers the place itself
    // With a ScreenMaxY of 480, a message at y 100 reads row 102; one at y 479 stays on row 479
    // instead of reading 481.
    return ALPHA_OPAQUE | ReadPixel(message->x, std::min<int32_t>(message->y + BELOW, ScreenMaxY - 1));
}
