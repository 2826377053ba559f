/*
 * Opens, places and closes the window that WindowState holds. OpenHostWindow records its thread as
 * the main one; requests from any thread go through OnMainThread, which runs them at once on that
 * thread and otherwise queues them for RunQueuedWindowCalls. The size of the picture and the
 * cursor's position are atomics, so they can be read without waiting for the window.
 */
#include "host/window/window.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "host/process/background.h"
#include "host/process/process.h"
#include "host/window/screens.h"
#include "host/window/window_state.h"

T_HOST_WINDOW_STATE WindowState;

namespace
{
constexpr int32_t FIRST_WIDTH = 640, FIRST_HEIGHT = 480;

struct T_QUEUED_CALLS
{
    std::mutex                          lock;
    std::vector<std::function<void()>>  calls;
};
T_QUEUED_CALLS  queued;
std::thread::id mainThread;

// The window belongs to the main thread.
void OnMainThread(std::function<void()> call)
{
    // Without a window, or after its server has ended, a request is dropped, not kept for later.
    if (!WindowState.window || IsDisplayLost())
        return;
    if (IsWindowThread())
        return call();
    const std::lock_guard guard(queued.lock);
    // The calls look up WindowState.window when they run, so those queued before
    // LeaveDrawingToProcessor reach the new window.
    queued.calls.push_back(std::move(call));
}

SDL_Window* CreateHiddenWindow(const char* title)
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 5);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    const auto create = [title](uint32_t flags) {
        return SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, FIRST_WIDTH, FIRST_HEIGHT,
                                flags | SDL_WINDOW_HIDDEN);
    };
    SDL_Window* window = create(SDL_WINDOW_OPENGL);
    return window ? window : create(0);     // without OpenGL there are still events
}

bool OpenOnDisplay(const char* title)
{
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return false;
    WindowState.window = CreateHiddenWindow(title);
    // The handlers find the X connection through the window, and a new connection needs them anew.
    if (WindowState.window)
        EndInOrderWhenDisplayIsLost();
    return WindowState.window;
}
}

bool PersonCanSee()
{
    // Null while no video driver runs. The two named below work without showing anything.
    const char* driver = SDL_GetCurrentVideoDriver();
    return !IsDisplayLost() && driver && driver != std::string("offscreen") && driver != std::string("dummy");
}

bool OpenHostWindow(const char* title)
{
    mainThread = std::this_thread::get_id();
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_DOUBLE_CLICK_RADIUS, "4");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    // SDL would otherwise catch SIGINT and SIGTERM itself and turn them into quit events.
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    CatchTerminationSignals();
    // Started apart from the video, so that events go on without a display and while
    // LeaveDrawingToProcessor restarts the video.
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    if (!OpenOnDisplay(title))
        return false;
    WindowState.width   = FIRST_WIDTH;
    WindowState.height  = FIRST_HEIGHT;
    WindowState.numLock = (SDL_GetModState() & KMOD_NUM) != 0;
    if (PersonCanSee())
        InstallMessageBox();
    return true;
}

bool LeaveDrawingToProcessor()
{
    constexpr char processorDraws[] = "LIBGL_ALWAYS_SOFTWARE";
    // The variable is also set below, so a second call returns false instead of opening yet
    // another window.
    if (!PersonCanSee() || getenv(processorDraws))
        return false;
    WriteDebugOutput("The graphics card or its driver lacks OpenGL 4.5, so the processor draws.\n");
    setenv(processorDraws, "1", true);
    setenv("__GLX_VENDOR_LIBRARY_NAME", "mesa", true);      // a vendor's own library knows no processor

    // Both are read once for each connection to the display.
    const std::string title = SDL_GetWindowTitle(WindowState.window);
    SDL_DestroyWindow(std::exchange(WindowState.window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    // The new window is hidden and 640 x 480 again, whatever the old one was.
    return OpenOnDisplay(title.c_str());
}

void CloseHostWindow()
{
    SetMessageBoxFunction(nullptr);
    // SDL is left as it is here, since closing the window would use the lost connection.
    if (IsDisplayLost())
        return;
    if (WindowState.window)
        SDL_DestroyWindow(WindowState.window);
    WindowState.window = nullptr;
    queued.calls.clear();
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
    ReleaseTerminationSignals();
}

bool IsWindowThread()
{
    return std::this_thread::get_id() == mainThread;
}

// Where no window manager does it.
void TakeKeyboardBack()
{
    OnMainThread([] {
        // An X server answers with an error when a window that isn't shown is to get the focus.
        if (!(SDL_GetWindowFlags(WindowState.window) & SDL_WINDOW_HIDDEN))
            SDL_SetWindowInputFocus(WindowState.window);
    });
}

void RunQueuedWindowCalls()
{
    std::vector<std::function<void()>> calls;
    {
        // Taken out under the lock but run without it, so other threads can queue more meanwhile.
        // The calls run in the order in which they were queued.
        const std::lock_guard guard(queued.lock);
        calls.swap(queued.calls);
    }
    for (const auto& call : calls)
        call();
}

void ShowHostWindow()
{
    OnMainThread([] { SDL_ShowWindow(WindowState.window); });
}

void PlaceHostWindow(int32_t w, int32_t h, bool fullScreen)
{
    // Stored at once, so GetHostWindowSize gives the new size before the window has it. At least
    // 1, since the conversions divide by it.
    WindowState.width  = std::max(w, 1);
    WindowState.height = std::max(h, 1);
    OnMainThread([=] {
        // Without a window manager nobody enlarges a full-screen window, so it gets the screen's size first.
        SDL_Rect place{0, 0, std::max(w, 1), std::max(h, 1)};
        if (fullScreen)
            SDL_GetDisplayBounds(std::max(SDL_GetWindowDisplayIndex(WindowState.window), 0), &place);
        else
        {
            // Full screen ends before the size and position are set, so that they apply to an
            // ordinary window.
            SDL_SetWindowFullscreen(WindowState.window, 0);
            place = PlaceOnScreens(ListScreens(), place.w, place.h);
        }
        SDL_SetWindowSize(WindowState.window, place.w, place.h);
        SDL_SetWindowPosition(WindowState.window, place.x, place.y);
        if (fullScreen)
            SDL_SetWindowFullscreen(WindowState.window, SDL_WINDOW_FULLSCREEN_DESKTOP);
    });
}

void ShowHostCursor(bool show)
{
    OnMainThread([show] { SDL_ShowCursor(show ? SDL_ENABLE : SDL_DISABLE); });
}

void SetHostCursorPosition(int32_t x, int32_t y)
{
    if (!WindowState.window)
        return;
    WindowState.cursorX = x;
    WindowState.cursorY = y;
    // Converted only when the call runs, so that a PlaceHostWindow queued earlier already counts.
    OnMainThread([x, y]() mutable {
        PictureToWindow(&x, &y);
        SDL_WarpMouseInWindow(WindowState.window, x, y);
    });
}

void GetHostCursorPosition(int32_t* x, int32_t* y)
{
    *x = WindowState.cursorX;
    *y = WindowState.cursorY;
}

bool IsNumLockOn()
{
    return WindowState.numLock;
}

void GetHostWindowSize(int32_t* w, int32_t* h)
{
    *w = WindowState.width;
    *h = WindowState.height;
}

void* GetHostWindowHandle()
{
    return WindowState.window;
}

T_HOST_PLACE GetHostPicturePlace()
{
    const int32_t width = WindowState.width, height = WindowState.height;
    int32_t       screenWidth = width, screenHeight = height;
    if (WindowState.window)
        SDL_GetWindowSize(WindowState.window, &screenWidth, &screenHeight);

    // As large as the shape allows, in the middle. An odd line belongs to the picture: nothing else would be drawn there.
    const float   scale = std::min(static_cast<float>(screenWidth) / width, static_cast<float>(screenHeight) / height);
    // A picture of 640 x 480 in a window of 1920 x 1080 has a scale of 2.25, so it is 1440 wide
    // and x is 240. In a window 1921 wide x stays 240 and the width becomes 1441.
    const int32_t x     = (screenWidth - static_cast<int32_t>(width * scale + 0.5f)) / 2;
    const int32_t y     = (screenHeight - static_cast<int32_t>(height * scale + 0.5f)) / 2;
    return {x, y, screenWidth - 2 * x, screenHeight - 2 * y};
}

// Between the middles of pixels. Else a pointer that is put back during a drag would come to rest beside its place, always to the left.
void WindowToPicture(int32_t* x, int32_t* y)
{
    // Positions beside the picture are not clamped: with the picture at 240 and 1440 wide for 640,
    // window x 0 gives -479 * 640 / 2880 = -106.
    const T_HOST_PLACE place = GetHostPicturePlace();
    *x                       = (2 * (*x - place.x) + 1) * WindowState.width / std::max(2 * place.w, 1);
    *y                       = (2 * (*y - place.y) + 1) * WindowState.height / std::max(2 * place.h, 1);
}

void PictureToWindow(int32_t* x, int32_t* y)
{
    // With the same picture, x 1 becomes 240 + 3 * 1440 / 1280 = 243, and WindowToPicture turns
    // that back into 7 * 640 / 2880 = 1. Counted from the pixels' left edges it would be 242,
    // which comes back as 0.
    const T_HOST_PLACE place = GetHostPicturePlace();
    *x                       = place.x + (2 * *x + 1) * place.w / (2 * WindowState.width);
    *y                       = place.y + (2 * *y + 1) * place.h / (2 * WindowState.height);
}
