// An X server that ends before the program, as at a logout. The X library would then end the program at once, in whatever thread
// finds out, which may hold the card. So it goes on, unseen, until it has saved and ended as after a termination signal.
#include "host/process/background.h"
#include "host/window/window_state.h"

#include <SDL2/SDL_syswm.h>     // last, since the X library defines names such as None

static std::atomic<bool>        isLost;
static thread_local Display*    lockedConnection;
static thread_local uint32_t    lockCount;
static XErrorHandler            earlierHandler;

// At a logout a signal has often arrived just before, and the program asks about unsaved work. Nobody can answer any more: this second
// request ends it.
static void OnLoss(Display* connection, void*)
{
    lockedConnection = connection;
    ++lockCount;
    if (!isLost.exchange(true))
        AddTerminationRequest();
}

// A thread that was drawing just then has lost its context, too. That is no reason to end at once, either.
static int OnError(Display* connection, XErrorEvent* error)
{
    return isLost ? 0 : earlierHandler(connection, error);
}

// SDL asks for the name of each property that changes on the desktop, and crashes when there is no answer. At a logout the window
// manager changes many just before its server ends. They could only tell of a colour profile, which nobody here wants to know.
static void IgnoreDesktopProperties(Display* connection)
{
    const Window      desktop = DefaultRootWindow(connection);
    XWindowAttributes attributes;
    if (XGetWindowAttributes(connection, desktop, &attributes))
        XSelectInput(connection, desktop, attributes.your_event_mask & ~PropertyChangeMask);
}

void EndInOrderWhenDisplayIsLost()
{
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    if (!SDL_GetWindowWMInfo(WindowState.window, &system) || system.subsystem != SDL_SYSWM_X11)
        return;

    // Each of the library's own functions ends the program.
    if (XErrorHandler handler = XSetErrorHandler(OnError); handler != OnError)
        earlierHandler = handler;
    XSetIOErrorHandler([](Display*) { return 0; });
    XSetIOErrorExitHandler(system.info.x11.display, OnLoss, nullptr);
    IgnoreDesktopProperties(system.info.x11.display);
}

bool IsDisplayLost()
{
    // Each call that fails locks the connection for its thread for good, and one picture makes several. The others may wait for it.
    for (; lockCount > 0; --lockCount)
        XUnlockDisplay(lockedConnection);
    return isLost;
}
