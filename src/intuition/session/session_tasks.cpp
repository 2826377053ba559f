// What the session does on the engine's tasks: a reload or another screen mode, asked for by a tool.
#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "host/process/background.h"
#include "intuition/dialog/requester.h"
#include "intuition/intuition_base.h"
#include "intuition/session/close_request.h"
#include "intuition/session/session_internal.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"

constexpr uint32_t SETTLE_TIME = 50;        // milliseconds
constexpr uint32_t POLL_TIME   = 5;         // milliseconds

static std::atomic<bool> s_hasUnsavedWork;      // as of the last display pass
static std::atomic<bool> s_closeRequested;
static std::atomic<bool> s_closeBegun;

void RequestClose()
{
    if (s_hasUnsavedWork)
        s_closeRequested = true;
    else
        RequestQuit();
}

void RequestTermination(bool canAsk)
{
    if (canAsk && !s_closeRequested)
        RequestClose();
    else
        RequestQuit();
}

bool IsCloseWaiting()
{
    return s_closeRequested && !s_closeBegun;
}

// --- Display task

// The control task opens the device anew, for which it needs "Display". Nobody draws meanwhile.
static void StandStill()
{
    if (BeginScene())
        EndScene();
    SwapScreenBuffers();
    ESleep(SETTLE_TIME);

    XReleaseSemaphore(&_ExecBase.display);
    _SessionBase.screenRequest = SCREEN_REQUEST_READY;
    while (_SessionBase.screenRequest == SCREEN_REQUEST_READY && MainLoop.running)
        ESleep(POLL_TIME);
    ObtainSemaphore(&_ExecBase.display);
}

static void RefreshSessionDisplay(t_Handler*)
{
    const T_WINDOW_HANDLER* windows = CurrentScreen()->windowHandler;
    s_hasUnsavedWork                = windows && FindModifiedWindow(windows->windows);

    // A pass inside another one belongs to a question, whose windows must stay.
    if (DisplayPassDepth() > 1)
        return;
    if (s_closeRequested)
    {
        s_closeBegun = true;
        if (CloseSession(true))
            RequestQuit();
        else
            RefuseTermination();
        s_closeRequested = s_closeBegun = false;
    }
    if (_SessionBase.reloadRequest.exchange(0) != 0)
        ReloadCurrentSession();
    if (_SessionBase.screenRequest == SCREEN_REQUEST_TOLD)
        StandStill();
}

// --- Control task

// Never waits here: the display task may need the mouse, which this task reads, to get ready.
static void RefreshSessionControl(t_Handler*)
{
    const uint32_t request = _SessionBase.screenRequest;
    if (request == SCREEN_REQUEST_NEW && _IntBase.multiTask)
        _SessionBase.screenRequest = SCREEN_REQUEST_TOLD;
    else if (request == SCREEN_REQUEST_NEW || request == SCREEN_REQUEST_READY)
    {
        ChangeScreenMode(&CurrentScreen()->desc);
        _SessionBase.screenRequest = SCREEN_REQUEST_NONE;
    }
}

void AddSessionHandlers()
{
    constexpr const char* DISPLAY = "Session Display";
    constexpr const char* CONTROL = "Session Control";

    if (!FindNode(_IntBase.displayHandlers->head, DISPLAY))
    {
        s_hasUnsavedWork = s_closeRequested = s_closeBegun = false;
        NewHandler(_IntBase.displayHandlers, nullptr, RefreshSessionDisplay, DISPLAY, DISPLAY_SESSION);
    }
    if (!FindNode(_IntBase.controlHandlers.head, CONTROL))
        NewHandler(&_IntBase.controlHandlers, nullptr, RefreshSessionControl, CONTROL, CONTROL_SESSION);
}
