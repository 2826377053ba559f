/*
 * Follows the pointer, queues its clicks and draws it. The host's position is recorded as events
 * arrive, and RefreshMouseRead turns it into the interface's position and movement in the control
 * pass. Button and wheel events go through PostMouseEvent into a ring, and RefreshMouseDisplay
 * hands out one of them in a display pass, after answering a hover request and drawing the
 * pointer. Both handlers are reached through the current screen, where either may be null.
 */
#include "intuition/input/mouse.h"

#include <algorithm>
#include <cstdlib>

#include "exec/core/log.h"
#include "host/window/window.h"
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/bank.h"

// Where the host window saw the pointer last.
static std::atomic<T_POINT> s_hostPosition;

// There is one place to save to: a second save overwrites the first. Only the pointers are kept,
// not the state behind them.
static T_MOUSE_READ* s_savedRead;
static T_MOUSE_DISPLAY* s_savedDisplay;

static T_POINT Difference(T_POINT a, T_POINT b)
{
    return {static_cast<int16_t>(a.x - b.x), static_cast<int16_t>(a.y - b.y)};
}

static T_POINT InsideLimits(const T_MOUSE_READ* mouse, T_POINT point)
{
    const T_POINT low  = mouse->limitMin;
    const T_POINT high = mouse->limitMax;
    // std::clamp needs a low end that is not above the high one. Limits of width 0 at x 10 have a
    // high end of 9; it is raised to 10, and the pointer stays at 10.
    return {std::clamp(point.x, low.x, std::max(low.x, high.x)), std::clamp(point.y, low.y, std::max(low.y, high.y))};
}

// --- Events

void SetHostMousePosition(int16_t x, int16_t y)
{
    // Both coordinates are stored as one atomic value, so a reader never gets the x of one event
    // with the y of another.
    s_hostPosition = T_POINT{x, y};
}

void SetMouseActive(bool active)
{
    // While frozen, RefreshMouseRead returns early and the position stays where it was.
    CurrentScreen()->mouseFrozen = !active;
}

static void TrackButtons(T_MOUSE_READ* mouse, uint16_t action)
{
    // A double click counts as a held button too. Left and right store it as their plain press,
    // the middle button under the action it came with, so its release clears both. Wheel actions
    // change nothing.
    switch (action)
    {
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_DBL:  mouse->buttons |= ACT_LMOUSE_DOWN; break;
    case ACT_LMOUSE_UP:   mouse->buttons &= static_cast<uint16_t>(~ACT_LMOUSE_DOWN); break;
    case ACT_RMOUSE_DOWN:
    case ACT_RMOUSE_DBL:  mouse->buttons |= ACT_RMOUSE_DOWN; break;
    case ACT_RMOUSE_UP:   mouse->buttons &= static_cast<uint16_t>(~ACT_RMOUSE_DOWN); break;
    case ACT_MMOUSE_DOWN:
    case ACT_MMOUSE_DBL:  mouse->buttons |= action; break;
    case ACT_MMOUSE_UP:   mouse->buttons &= static_cast<uint16_t>(~(ACT_MMOUSE_DOWN | ACT_MMOUSE_DBL)); break;
    }
}

void PostMouseEvent(uint16_t action, int16_t x, int16_t y, uint16_t qualifiers)
{
    T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    if (_IntBase.inputBlocked || !mouse)
        return;

    // The host position is kept without limits, while the message and the interface's position get
    // the limited one.
    SetHostMousePosition(x, y);
    const T_POINT position = InsideLimits(mouse, {x, y});
    mouse->position        = position;
    mouse->lastAction      = action;
    TrackButtons(mouse, action);

    // click still holds the position of the event before this one, be it press, release or wheel,
    // so the distance has to be taken before it is overwritten.
    const T_POINT moved = Difference(position, mouse->click);
    // The host's double click is judged again after the limits are applied; a left one too far
    // from the previous event is sent as a plain press.
    if (action == ACT_LMOUSE_DBL && (abs(moved.x) > DOUBLE_CLICK_DISTANCE || abs(moved.y) > DOUBLE_CLICK_DISTANCE))
        action = ACT_LMOUSE_DOWN;
    mouse->click = position;

    const T_MOUSE_MSG message{position.x, position.y, qualifiers, action};
    WriteToRBuffer(&_IntBase.mouseEvents, &message);
}

// --- Position

static void Store(T_POINT point, int16_t* x, int16_t* y)
{
    *x = point.x;
    *y = point.y;
}

void GetMouseXY(int16_t* x, int16_t* y)
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    Store(mouse ? mouse->position.load() : T_POINT{}, x, y);
}

void SetMouseXY(int16_t x, int16_t y)
{
    // All three positions change together. If the host position were left out, the next
    // RefreshMouseRead would pull the pointer back to the old place. The limits are not applied
    // until that pass.
    SetHostMousePosition(x, y);
    SetHostCursorPosition(x, y);
    if (T_MOUSE_READ* mouse = CurrentScreen()->mouseRead)
        mouse->position = T_POINT{x, y};
}

void GetMouseClickXY(int16_t* x, int16_t* y)
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    Store(mouse ? mouse->click.load() : T_POINT{}, x, y);
}

void SetMouseClickXY(int16_t x, int16_t y)
{
    if (T_MOUSE_READ* mouse = CurrentScreen()->mouseRead)
        mouse->click = T_POINT{x, y};
}

void GetMouseRelClickXY(int16_t* dx, int16_t* dy)
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    Store(mouse ? Difference(mouse->position, mouse->click) : T_POINT{}, dx, dy);
}

void GetMouseRelXY(int16_t* dx, int16_t* dy)
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    Store(mouse ? mouse->movement.load() : T_POINT{}, dx, dy);
}

void ResetMouseRelative()
{
    if (T_MOUSE_READ* mouse = CurrentScreen()->mouseRead)
    {
        // Makes the present position the new starting point, so no movement is reported until the
        // next control pass.
        mouse->previous = mouse->position.load();
        mouse->movement = T_POINT{};
    }
}

void SetMouseLimits(const T_RPOS* limits)
{
    if (T_MOUSE_READ* mouse = CurrentScreen()->mouseRead)
    {
        mouse->limitMin = T_POINT{limits->x, limits->y};
        // The limits are inclusive: x 0 and width 640 allow 0 to 639. The pointer itself moves
        // inside them at the next control pass or mouse event.
        mouse->limitMax = T_POINT{static_cast<int16_t>(limits->x + limits->w - 1), static_cast<int16_t>(limits->y + limits->h - 1)};
    }
}

uint16_t GetMouseButtons()
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    return mouse ? mouse->buttons.load() : 0;
}

// --- Picture

void SetMouseImage(uint16_t image)
{
    T_MOUSE_DISPLAY* display = CurrentScreen()->mouseDisplay;
    // A locked image ignores requests, so an image that is to stay has to be set before it is
    // locked.
    if (display && !(display->flags & MOUSE_IMAGE_LOCKED))
        display->image = image;
}

static void ChangeDisplayFlags(uint16_t flag, bool set)
{
    T_MOUSE_DISPLAY* display = CurrentScreen()->mouseDisplay;
    if (!display)
        return;
    if (set)
        display->flags |= flag;
    else
        display->flags &= static_cast<uint16_t>(~flag);
}

void LockMouseImage()
{
    ChangeDisplayFlags(MOUSE_IMAGE_LOCKED, true);
}

void UnLockMouseImage()
{
    ChangeDisplayFlags(MOUSE_IMAGE_LOCKED, false);
}

void FreeMousePointer()
{
    const T_SCREEN_DESC& screen = CurrentScreen()->desc;
    // Takes back what confines the pointer: the limits return to the whole screen and the image
    // may change again.
    const T_RPOS         whole  = {0, 0, static_cast<int16_t>(screen.width), static_cast<int16_t>(screen.height)};
    SetMouseLimits(&whole);
    UnLockMouseImage();
}

void HideMouse(t_Window*)
{
    // This is a flag and not a count: one UnHideMouse undoes any number of calls.
    ChangeDisplayFlags(MOUSE_HIDDEN, true);
}

void UnHideMouse()
{
    ChangeDisplayFlags(MOUSE_HIDDEN, false);
}

void SetMouseDisplayExtra(void (*draw)(void* data), void* data)
{
    if (T_MOUSE_DISPLAY* display = CurrentScreen()->mouseDisplay)
    {
        display->extra     = draw;
        display->extraData = data;
    }
}

// --- Capture and hover

void CaptureMouse(t_Window* window)
{
    CurrentScreen()->windowHandler->capture = window;
}

void ReleaseMouse(t_Window* window)
{
    T_WINDOW_HANDLER* handler = CurrentScreen()->windowHandler;
    // Only the window that holds the capture can release it; null is refused as well while a
    // window holds it. With no capture the call does nothing harmful.
    if (handler->capture && handler->capture != window)
    {
        myprintf(1, "ReleaseMouse: Different window tried to release mouse %s capture,%s release", handler->capture->name,
                 window ? window->name : "");
        return;
    }
    handler->capture = nullptr;
}

void HoverAt(int16_t x, int16_t y)
{
    // Action 0 marks a message that carries a position but no button or wheel event.
    const T_MOUSE_MSG message{x, y, GetKeyboardFlags(), 0};
    OfferToHandlers(_IntBase.displayHandlers, COMMAND_HOVER, &message);
}

void SaveMouseState()
{
    s_savedRead    = CurrentScreen()->mouseRead;
    s_savedDisplay = CurrentScreen()->mouseDisplay;
}

void RestoreMouseState()
{
    CurrentScreen()->mouseRead    = s_savedRead;
    CurrentScreen()->mouseDisplay = s_savedDisplay;
}

// --- Control handler

static void AskForHover(T_MOUSE_READ* mouse, bool active)
{
    // Movement or a held button starts the rest time anew. idleReported limits this to one request
    // for each rest.
    if (active)
    {
        StartTimeUnit(&mouse->idle);
        mouse->idleReported = false;
    }
    else if (!mouse->idleReported && StopTimeUnit(&mouse->idle) / 1000 > _IntBase.prefs.hoverDelay)
    {
        mouse->idleReported = true;
        // Only the request is noted here; the display handler sends the hover in its own pass.
        // While the pointer is hidden, the request waits.
        ChangeDisplayFlags(MOUSE_HOVER_REQUESTED, true);
    }
}

static void RefreshMouseRead(t_Handler* handler)
{
    T_MOUSE_READ* mouse = static_cast<T_MOUSE_READ*>(handler);
    if (CurrentScreen()->mouseFrozen)
        return;

    // Movement counts from the present position, which SetMouseXY or PostMouseEvent may have
    // changed since the last pass; such a jump is not counted.
    const T_POINT previous = mouse->position;
    const T_POINT position = InsideLimits(mouse, s_hostPosition);
    const T_POINT movement = Difference(position, previous);
    mouse->previous        = previous;
    mouse->position        = position;
    mouse->movement        = movement;
    AskForHover(mouse, movement.x != 0 || movement.y != 0 || mouse->buttons != 0);
}

static uintptr_t MouseReadCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS*)
{
    // The screen may already point to another handler, whose entry must stay.
    if (command == HANDLER_KILL && CurrentScreen()->mouseRead == handler)
        CurrentScreen()->mouseRead = nullptr;
    return 0;
}

t_Handler* NewMouseReadHandler(t_List* controlHandlers)
{
    T_MOUSE_READ* mouse = static_cast<T_MOUSE_READ*>(
        NewHandler(controlHandlers, MouseReadCommand, RefreshMouseRead, "mouseread", CONTROL_MOUSE, sizeof(T_MOUSE_READ)));
    if (!mouse)
        return nullptr;
    T_SCREEN*    screen = CurrentScreen();
    const T_RPOS whole  = {0, 0, static_cast<int16_t>(screen->desc.width), static_cast<int16_t>(screen->desc.height)};
    // SetMouseLimits finds the handler through the screen, so this has to be set first, or the
    // limits would not reach it.
    screen->mouseRead   = mouse;
    SetMouseLimits(&whole);
    // The pointer starts in the middle, at 320, 240 on a 640 by 480 screen. Host and interface
    // agree on it, so the first pass sees no movement unless the host reports one.
    SetHostMousePosition(whole.w / 2, whole.h / 2);
    mouse->position = s_hostPosition.load();
    StartTimeUnit(&mouse->idle);
    return mouse;
}

// --- Display handler

static void DrawPointer(const T_MOUSE_DISPLAY* display, int16_t x, int16_t y)
{
    if (!BeginScene())
        return;
    // The clip is opened to the full screen so that an area set by earlier drawing does not cut
    // the pointer off.
    SetClipFullScreen();
    // Without a pointer bank a small black triangle with its corner at the position takes its
    // place.
    if (display->pointers)
        DrawImage(display->pointers, display->image, x, y);
    else
        DrawTriangle(x, y, x + 8, y + 8, x, y + 8, COLOUR_BLACK);
    FlushDrawBuffers(nullptr, nullptr, true);
    EndScene();
}

static void HandOutMouseEvent()
{
    T_MOUSE_MSG message;
    // One event is taken in a pass; the others wait in the ring for later passes.
    if (!TakeFromRBuffer(&_IntBase.mouseEvents, &message))
        return;
    // The last handler in the list is asked first, and the first one to return non-zero keeps the
    // event from the rest.
    for (t_Handler* handler : LiveNodesBackwards<t_Handler>(*_IntBase.displayHandlers))
        if (SendHandlerCommand(handler, COMMAND_MOUSE, &message))
            return;
}

static void RefreshMouseDisplay(t_Handler* handler)
{
    T_MOUSE_DISPLAY* display = static_cast<T_MOUSE_DISPLAY*>(handler);
    // This skips more than the drawing: hover requests and queued mouse events wait as well.
    if (_PicassoBase->skipDrawing)
        return;

    if (!(display->flags & MOUSE_HIDDEN))
    {
        int16_t x, y;
        GetMouseXY(&x, &y);
        if (display->flags & MOUSE_HOVER_REQUESTED)
        {
            // Hover goes out before the drawing, so an image chosen in answer to it shows in this
            // same pass.
            HoverAt(x, y);
            ChangeDisplayFlags(MOUSE_HOVER_REQUESTED, false);
        }
        DrawPointer(display, x, y);
    }
    // The image lasts for one drawing unless it is locked, so whoever wants another must set it
    // again in each pass. The reset comes before the mouse event is handed out, so an image set in
    // answer to a click survives until the next drawing.
    if (!(display->flags & MOUSE_IMAGE_LOCKED))
        display->image = POINTER_NORMAL;
    HandOutMouseEvent();
}

static uintptr_t MouseDisplayCommand(t_Handler* handler, uint32_t command, T_HANDLER_ARGS*)
{
    T_MOUSE_DISPLAY* display = static_cast<T_MOUSE_DISPLAY*>(handler);
    if (command != HANDLER_KILL)
        return 0;
    // The bank was opened by NewMouseDisplayHandler for this handler and goes with it.
    if (display->pointers)
        RemoveResource(display->pointers);
    if (CurrentScreen()->mouseDisplay == display)
        CurrentScreen()->mouseDisplay = nullptr;
    return 0;
}

t_Handler* NewMouseDisplayHandler(t_List* displayHandlers, const char* pointerBank)
{
    T_MOUSE_DISPLAY* display = static_cast<T_MOUSE_DISPLAY*>(
        NewHandler(displayHandlers, MouseDisplayCommand, RefreshMouseDisplay, "mousedisplay", DISPLAY_POINTER, sizeof(T_MOUSE_DISPLAY)));
    if (!display)
        return nullptr;
    display->pointers             = OpenIconBank(pointerBank);
    CurrentScreen()->mouseDisplay = display;
    return display;
}
