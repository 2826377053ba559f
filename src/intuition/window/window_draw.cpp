// One display pass over the windows: from the back to the front, each with its parts and then its children.
#include "intuition/intuition_base.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "intuition/window/release.h"
#include "intuition/window/window_pass.h"
#include "intuition/window/window_watcher.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

// --- Background

static void DrawBackgroundTexture(const t_Window* window)
{
    // The constant colour stays in force after this call, so it goes back to white once the pieces
    // are drawn; otherwise later textures would take on this window's background colour.
    SetTextureConstantColour(window->background);
    DrawTextureRegions(&window->texturePieces, window->texture, &window->user);
    SetTextureConstantColour(COLOUR_WHITE);
}

static void DrawBackgroundPicture(const t_Window* window)
{
    int32_t x, y;
    GetWindowImagePosition(window, &x, &y);
    DisplayRasterRegions(&window->imagePieces, &window->bitmap->raster, x, y);

    // Queued rasters are drawn after everything else: the picture must lie under the window's parts.
    FlushDrawBuffers(nullptr, nullptr, true);
}

// Without a graphics card a clear costs far less than a rectangle.
static void ClearBackground(const t_Window* window)
{
    // The clear knows only a colour, so the clip rectangle decides where it lands: it is set anew
    // for each piece of the fill table.
    for (const T_RPOS& region : window->fill)
    {
        ClipInsideWindowRect(&region);
        ClearColourBuffer(window->background);
    }
    // The loop leaves the clip on the last piece. The texture, the picture and the window's parts
    // need the whole user area again.
    ClipInsideWindowRect(&window->user);
}

static void DrawBackground(const t_Window* window)
{
    const T_RPOS& user = window->user;
    // Takes corners, not a size: a user area at 10, 20 of 300 by 200 is passed as 10, 20, 310,
    // 220.
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    if (window->flags & WF_CLEAR_ZBUFFER)
        ClearDepthBuffer(1.0f);
    // Depth handling comes before the WF_NO_BACK return, so a window without a background still
    // gets its depth buffer cleared on request and its parts drawn with depth off.
    SetDepthBufferMode(DEPTH_OFF);
    if (window->flags & WF_NO_BACK)
        return;

    // ComputeBackground has already taken the picture's area out of the fill table, and empties
    // the table when there is a texture, so this colours only what neither of them covers.
    if (IsOpaque(window->background))
        ClearBackground(window);
    else
        FillRegions(&window->fill, window->background);
    if (window->texture)
        DrawBackgroundTexture(window);
    if (window->bitmap)
        DrawBackgroundPicture(window);
    if (!IsOpaque(window->background))
        FlushDrawBuffers(nullptr, nullptr, true);
}

// --- One window

static void ChoosePointer(const T_WINDOW_HANDLER* handler, const t_Window* window)
{
    if (window != handler->underMouse)
        return;
    if (window->state & WINDOW_BLOCKED)
    {
        SetMouseImage(POINTER_BLOCKED);
        return;
    }
    // The loop goes on after a match, so where zones overlap the last one in the table decides the
    // pointer.
    for (const T_POINTER_ZONE& zone : window->pointerZones)
        if (PointBoxColl(&zone.area, window->mouseX, window->mouseY))
            SetMouseImage(zone.image);
}

// The callback is the owner's code and may close windows or ask for a new layout; DrawWindow
// therefore tests the window again after this call.
static void CallHeld(t_Window* window)
{
    if (window->heldCallback)
        window->heldCallback(window, window->held);
}

static void DrawContents(t_Window* window)
{
    if (!BeginScene())
        return;
    // The limits are shared by all windows. They are saved here and put back before the scene
    // ends, so that the next window doesn't inherit this one's.
    const T_RECT outerLimits = WindowClip.limits;
    if (window->flags & WF_CLIP_PARENT)
    {
        // Starts as wide as the coordinates allow and is cut down by each parent: with one parent
        // whose user area is 50, 40, 200, 100, exactly that remains.
        T_RPOS allowed = {0, 0, INT16_MAX, INT16_MAX};
        ClipToParents(window, &allowed);
        RposToRect(&allowed, &WindowClip.limits);
    }

    StartTimeUnit(&window->drawTime);
    DrawBackground(window);
    RefreshHandlers(window->parts.head);
    FlushDrawBuffers(nullptr, nullptr, true);
    StopTimeUnit(&window->drawTime);

    SetFontScale(_IntBase.prefs.globalScale);       // this window may have its own
    WindowClip.limits = outerLimits;
    EndScene();
}

static void SendFirstRun(t_Window* window)
{
    if (window->state & WINDOW_STARTED)
        return;
    // Set before the message goes out, so a receiver that leads back here can't cause a second
    // one. A WF_DEPENDANT window is marked as started too, but gets no message.
    window->state |= WINDOW_STARTED;
    if (!(window->flags & WF_DEPENDANT))
        SendWindowMessage(window, 0, ACT_FIRSTTIME_RUN, window);
}

static void DrawList(T_WINDOW_HANDLER* handler, t_List* windows);

static void DrawWindow(T_WINDOW_HANDLER* handler, t_Window* window)
{
    SendFirstRun(window);
    if (!IsWindowOpen(window) || (window->state & WINDOW_HIDDEN))
        return;

    _IntBase.drawnWindow = window;
    GetMouseXY(&window->mouseX, &window->mouseY);
    // The active window had its callback in PrepareActiveWindow, before the pass began; calling it
    // here would run it twice in a frame.
    if (window != _IntBase.activeWindow)
        CallHeld(window);
    // The first-run message or the callback may have changed the arrangement, and the pieces drawn
    // below must match the new one.
    if (handler->layoutNeeded)
        RebuildScreenLayout();

    if (IsWindowOpen(window) && !(window->state & WINDOW_COVERED))
    {
        ChoosePointer(handler, window);
        DrawContents(window);
    }
    // Children are visited even when the window itself is covered, because a child that isn't
    // confined to its parent may still show. A hidden window has returned above, and its children
    // with it.
    if (IsWindowOpen(window))
        DrawList(handler, &window->children);
}

static void DrawList(T_WINDOW_HANDLER* handler, t_List* windows)
{
    for (t_Window* window : LiveNodesBackwards<t_Window>(*windows))
        DrawWindow(handler, window);
}

// --- The pass

static void PrepareActiveWindow()
{
    t_Window* active = _IntBase.activeWindow;
    if (!IsWindowOpen(active))
        return;
    // Done ahead of the layout, so whatever the callback moves is in its new place for every
    // window of this frame, including those drawn before the active one.
    GetMouseXY(&active->mouseX, &active->mouseY);
    CallHeld(active);
}

void DrawWindows(t_Handler* base)
{
    T_WINDOW_HANDLER* handler = static_cast<T_WINDOW_HANDLER*>(base);
    if (_PicassoBase->skipDrawing)
        return;
    cSemaphoreLock lock(&handler->semaphore);

    for (const T_WINDOW_WATCHER& watcher : WindowWatchers)
        if (watcher.frameBegins)
            watcher.frameBegins();

    int16_t x, y;
    GetMouseXY(&x, &y);
    handler->underMouse = FindWindowAtPoint(&handler->windows, x, y);
    if (handler->listChanged)
    {
        // Cleared before the message is sent: a list change made by a receiver sets it again and
        // is announced in the next pass.
        handler->listChanged  = false;
        handler->layoutNeeded = true;
        SendMessageToWindowList(&handler->windows, 0, ACT_EXTERNAL_REBUILD, nullptr);
    }
    PrepareActiveWindow();
    if (handler->layoutNeeded)
        RebuildScreenLayout();

    ResetPixelCounters();
    DrawList(handler, &handler->windows);
    _IntBase.drawnWindow = nullptr;
    ReadPixelCounters(&DrawStats);
}
