// What lies behind all other windows: the application that the session names, or a plain window with the version.
#include "intuition/application/application.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/session/task_bar_internal.h"
#include "intuition/window/window.h"
#include "picasso/text/text.h"

namespace
{
constexpr uint32_t DESKTOP_MODE  = 1;           // tells the application that it opens as the desktop
constexpr uint32_t SHADOW_COLOUR = 0x404040;
constexpr uint32_t TEXT_COLOUR   = 0x989C00;

// Called twice for each drawing, so that shadow and text can't differ in their wording.
void PrintVersion(int32_t x, int32_t y, uint32_t colour)
{
    SetConsoleXY(x, y);
    SetConsoleColour(colour);
    Print("Version %d.%d", 0, 82);
}

void DrawVersion(t_Handler* part)
{
    // The window was given as user data when NewLightDesktop added this part.
    const t_Window* window = static_cast<t_Window*>(part->userData);
    // The text calls below work with the active font. Without a gadget font there is nothing to
    // measure or print with.
    _FontBase.activeFont   = _IntBase.prefs.gadgetFont;
    if (!_FontBase.activeFont)
        return;
    // In a user area 600 high that begins at 0, a font 12 high gives 582.
    const int32_t y = window->user.y + window->user.h - GetFontHeight(_FontBase.activeFont) - 6;
    SetFontStyle(FONT_BOLD);
    // The shadow lies two pixels to the right and below, and is drawn first so that the text
    // covers it.
    PrintVersion(window->user.x + 10, y, SHADOW_COLOUR);
    PrintVersion(window->user.x + 8, y - 2, TEXT_COLOUR);
    // The style is shared by all that print, so bold must not stay on.
    SetFontStyle(0);
}

uint32_t DesktopMessage(t_Window* window, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE)
        RemoveWindow(window);
    return 0;
}

t_Window* NewLightDesktop()
{
    // ACT_TERMINATE is the one message that DesktopMessage acts on.
    const T_WINDOWOBJINIT init{.flags = WF_BACKDROP | WF_OPEN_FULLSCREEN, .mask = IDCMP_TERMINATE, .message = DesktopMessage};
    t_Window* window = NewWindow("Light Desktop", init);
    if (!window)
        return nullptr;
    window->background = SchemeColour(COLOUR_DESKTOP);
    NewHandler(&window->parts, nullptr, DrawVersion, "SD", 0, sizeof(t_Handler), window);
    return window;
}
}

static void ShowBackdrop(t_Window* desktop)
{
    // Needs a desktop, the setting switched on and a name that isn't empty; otherwise the
    // background colour stays.
    const char* backdrop = TextOf(_SessionBase.backdrop);
    if (desktop && _SessionBase.displayBackdrop && *backdrop)
        SetWindowBitmap(desktop, backdrop);
}

// The application may open an ordinary window. Then the plain desktop lies behind that.
void OpenDesktop(const char* application)
{
    t_Window* desktop = nullptr;
    // An unregistered name is treated like none at all, and leads to the plain desktop.
    if (application && *application && FindRegisteredApplication(application))
    {
        T_CREATE_APPLICATION create = InFreeCorner();
        create.mode                 = DESKTOP_MODE;
        create.sessionFlags         = SESSION_START_UNSTORED;
        desktop                     = RunApplication(application, &create);
    }
    // Only a window with WF_BACKDROP can be the desktop. An application that opened another kind,
    // or failed, leaves the place to the plain one. The result may still be null if that fails
    // too.
    _SessionBase.desktop = desktop && (desktop->flags & WF_BACKDROP) ? desktop : NewLightDesktop();
    ShowBackdrop(_SessionBase.desktop);
}

// For a window that goes away: clears the pointers that the session and the task bar keep to it,
// which would dangle otherwise.
void ForgetSessionWindow(t_Window* window)
{
    if (_SessionBase.desktop == window)
        _SessionBase.desktop = nullptr;
    if (T_TASKBAR* bar = CurrentTaskBar(); bar && bar->quickLaunch == window)
        bar->quickLaunch = nullptr;
}

bool IsSessionWindow(const t_Window* window)
{
    const T_TASKBAR* bar = CurrentTaskBar();
    // Ask about a real window: null equals the desktop pointer while no desktop is open.
    return window == _SessionBase.desktop || (bar && window == bar->quickLaunch);
}

void CloseDesktop()
{
    t_Window* desktop    = _SessionBase.desktop;
    // Cleared before the message goes out, so that whatever runs during the closing no longer
    // finds a desktop.
    _SessionBase.desktop = nullptr;
    if (desktop)
        SendWindowMessage(desktop, 0, ACT_TERMINATE, desktop);
}
