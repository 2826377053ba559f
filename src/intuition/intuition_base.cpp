/*
 * Brings the windowing interface up and down around the global record _IntBase, and runs its
 * display passes. InitIntuition has to come first: it makes the handler lists that RefreshDisplay
 * walks, then the preferences, the texts and the two input rings. A display pass runs the handlers
 * of the current screen by priority; the one from NewScreenSwapHandler holds the frame back if
 * asked and then swaps the buffers. KillIntuition returns the fonts and the icon bank that
 * ApplyIntuitionPrefs opened, and clears the pointers to handlers and windows.
 */
#include "intuition/intuition_base.h"

#include "exec/Platform/main_thread.h"
#include "intuition/application/extension.h"
#include "intuition/hooks.h"
#include "intuition/input/clipboard.h"
#include "intuition/input/host_event.h"
#include "intuition/selectors/selector_texts.h"
#include "intuition/session/task_bar.h"
#include "intuition/window/clip.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "intuition/window/window_pass.h"
#include "intuition/window/window_watcher.h"
#include "picasso/display/display.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/text/font.h"
#include "picasso/texture/bank.h"

T_INTUITION_BASE  _IntBase;
T_INTUITION_HOOKS IntuitionHooks;

constexpr uint16_t LIST_TYPE_HANDLERS = 4;
constexpr uint32_t KEY_RING_SIZE      = 128;
constexpr uint32_t MOUSE_RING_SIZE    = 16;

// --- Screens

static void OpenScreenDisplay(T_SCREEN* screen)
{
    const T_SCREEN_DESC& desc = screen->desc;
    OpenDisplay(desc.mode, desc.windowed != 0, desc.adapter, desc.device, desc.presentationInterval, desc.multiSample);
    SetDitherMode(desc.flags & SCREEN_DITHER);
    UpdateScreenLimits();

    // Read back after OpenDisplay, so that desc.width and desc.height hold the size that was
    // really opened, not the one that was asked for.
    T_RECT display;
    GetScreenRect(&display);
    screen->desc.width  = static_cast<uint16_t>(display.x1 - display.x0);
    screen->desc.height = static_cast<uint16_t>(display.y1 - display.y0);
}

static void InitScreen(T_SCREEN* screen, const T_SCREEN_DESC& desc)
{
    InitList(&screen->displayHandlers, "DisplayHandlers", ReleaseHandler, LIST_TYPE_HANDLERS);
    _IntBase.displayHandlers = &screen->displayHandlers;
    screen->desc             = desc;
    OpenScreenDisplay(screen);
}

void ChangeScreenMode(const T_SCREEN_DESC* desc)
{
    T_SCREEN* screen = CurrentScreen();
    // This overwrites the old width and height too; they are right again only once
    // OpenScreenDisplay has returned, which is why the mouse limits are built after it.
    screen->desc     = *desc;
    OpenScreenDisplay(screen);

    const T_RPOS whole = {0, 0, static_cast<int16_t>(screen->desc.width), static_cast<int16_t>(screen->desc.height)};
    SetMouseLimits(&whole);
    NotifyDisplayHandlers(_IntBase.displayHandlers);
    FitWindowsToScreen();
}

// --- Start and stop

void LoadInterfaceTexts()
{
    for (T_MTEXT* texts : {&_IntBase.startMenuTexts, &_IntBase.titleBarTexts, &_IntBase.messageBoxTexts})
        InitMText(texts);
    InstallMTextByName(&_IntBase.startMenuTexts, "Intuition", "StartMenu");
    InstallMTextByName(&_IntBase.titleBarTexts, "Intuition", "TitleBar");
    InstallMTextByName(&_IntBase.messageBoxTexts, "Intuition", "MsgBox");
}

static void FreeInterfaceTexts()
{
    FreeMText(&_IntBase.startMenuTexts);
    FreeMText(&_IntBase.titleBarTexts);
    FreeMText(&_IntBase.messageBoxTexts);
}

uint32_t InitIntuition(const T_INTUITION_INIT* init)
{
    InitExtensions();
    // More screens than the record has room for, or than the display layer offers, end the start
    // here, before a list or a display exists.
    if (init->screenCount > INTUITION_SCREENS || init->screenCount > GetScreenCount())
        return 0;

    _IntBase.multiTask     = init->multiTask;
    MainLoop.controlSwitch = 1;
    InitList(&_IntBase.controlHandlers, "ControlHandlers", DelHandler, LIST_TYPE_HANDLERS);

    for (uint16_t i = 0; i < init->screenCount; ++i)
        InitScreen(&_IntBase.screens[i], init->screens[i]);
    // InitScreen left displayHandlers on the last screen it set up, so the pointer goes back to
    // screen 0 to agree with currentScreen.
    _IntBase.currentScreen   = 0;
    _IntBase.displayHandlers = &_IntBase.screens[0].displayHandlers;
    _IntBase.screenCount     = init->screenCount;

    ApplyIntuitionPrefs(init);
    LoadInterfaceTexts();
    InitSelectorTexts();
    InitClipboard();
    WindowWatchers[WATCHER_TASK_BAR]   = {AddTaskBarWindow, RemoveTaskBarWindow, LetTaskBarFollowPointer};
    WindowWatchers[WATCHER_REQUESTERS] = {.closed = ForgetRequesterWindow};
    // The result is that of the rings alone. When the key ring fails, the mouse ring is not tried.
    return InitRBuffer(&_IntBase.keys, KEY_RING_SIZE, sizeof(T_KEY_MSG))
        && InitRBuffer(&_IntBase.mouseEvents, MOUSE_RING_SIZE, sizeof(T_MOUSE_MSG));
}

// Takes the address of the pointer so that it can be cleared: a null one is skipped, and a second
// call does nothing.
template <class T>
static void GiveBack(T** resource)
{
    if (*resource)
        RemoveResource(*resource);
    *resource = nullptr;
}

void KillIntuition()
{
    FreeReleased();
    SubTable(&_IntBase.gadgetTypes);
    KillClipboard();
    KillSelectorTexts();
    FreeInterfaceTexts();

    GiveBack(&_IntBase.prefs.iconBank);
    GiveBack(&_IntBase.prefs.menuFont);
    GiveBack(&_IntBase.prefs.titleFont);
    GiveBack(&_IntBase.prefs.hoverFont);
    GiveBack(&_IntBase.prefs.gadgetFont);
    KillExtensions();
    FreeRBuffer(&_IntBase.keys);
    FreeRBuffer(&_IntBase.mouseEvents);

    // Goes over all INTUITION_SCREENS entries, used or not. The handlers are not deleted here,
    // only the pointers to them are dropped.
    for (T_SCREEN& screen : _IntBase.screens)
    {
        screen.windowHandler  = nullptr;
        screen.hoverHandler   = nullptr;
        screen.menuBoxHandler = nullptr;
        screen.mouseRead      = nullptr;
        screen.mouseDisplay   = nullptr;
    }
    _IntBase.activeWindow   = nullptr;
    _IntBase.keyboardTarget = nullptr;
}

void SetIntuitionSelectionHandler(T_SELECTION_HANDLER handler)
{
    _IntBase.selectionHandler = handler;
}

// --- The display pass

void RefreshDisplay()
{
    EnterDisplayPass();
    RefreshHandlers(_IntBase.displayHandlers->head);
    LeaveDisplayPass();
}

void RefreshWhileWaiting()
{
    RefreshDisplay();
    // With control on its own thread and the start over, this block is skipped: input is read
    // there, and this thread only draws and sleeps.
    if (!_IntBase.multiTask || MainLoop.starting)
    {
        // The loop that reads the input is the one that waits, or there is none yet.
        while (PumpWindowsMessage())
            continue;
        RefreshHandlers(_IntBase.controlHandlers.head);
    }
    ESleep(MainLoop.displaySleep);
}

// The preferences may ask that each frame stays for so many sixtieths of a second.
static void HoldFrame()
{
    constexpr uint32_t SIXTIETH = 16'667;       // microseconds
    constexpr uint16_t MOST     = 16;

    static uint32_t s_lastSwap;
    // A videoSync of 2 wants 33334 microseconds; if 20000 have passed, the sleep is 13334 / 1000 =
    // 13 milliseconds. 0 never waits, and values above 16 count as 16. The unsigned difference
    // stays right when the 32-bit time wraps around.
    const uint32_t  wanted = std::min(_IntBase.prefs.videoSync, MOST) * SIXTIETH, passed = GetTimeMicro() - s_lastSwap;
    if (passed < wanted)
        ESleep((wanted - passed) / 1000);
    // Taken after the sleep, so the next frame is measured from the end of this wait.
    s_lastSwap = GetTimeMicro();
}

static void RefreshScreenSwap(t_Handler*)
{
    HoldFrame();
    // While drawing is skipped there is no swap, only the check of the device. Otherwise the check
    // follows just a failed swap, with false as its second argument.
    if (_PicassoBase->skipDrawing)
        ValidateDisplayDevice(0, true);
    else if (!SwapScreenBuffers())
        ValidateDisplayDevice(0, false);
}

t_Handler* NewScreenSwapHandler(t_List* displayHandlers)
{
    // DISPLAY_SWAP lies one below DISPLAY_POINTER, so the pointer is already in the picture when
    // it is presented.
    return NewHandler(displayHandlers, nullptr, RefreshScreenSwap, "ScreenSwap", DISPLAY_SWAP);
}
