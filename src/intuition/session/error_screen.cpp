// Errors of the engine's base, shown in an interface of their own: the one that is running may be what is broken.
#include <cstdio>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "host/process/process.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/input/host_event.h"
#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/menu/menu.h"
#include "intuition/session/error_report.h"
#include "intuition/session/screenshot.h"
#include "intuition/session/session_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/hover.h"
#include "intuition/window/release.h"
#include "intuition/window/window.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

namespace
{
// Texts of the catalog "Error".
enum T_ERROR_TEXT : uint32_t
{
    TEXT_NO_MEMORY     = 10,
    TEXT_CLOSE_OTHERS  = 11,
    TEXT_FREE_MEMORY   = 12,
    TEXT_SECOND_ERROR  = 13,
    TEXT_SECOND_CODE   = 14,
    TEXT_HAS_HAPPENED  = 15,
    TITLE_MEMORY       = 16,
    TEXT_CODE          = 17,
    TEXT_GOES_ON       = 20,
    TITLE_LIST         = 21,
    TITLE_ERROR        = 23,
    TEXT_NO_MORE       = 24,
    TEXT_END           = 25,
};

enum class Kind
{
    NoMemory,
    WhileBusy,
    NoDebugMemory,
};

constexpr uint32_t OUT_OF_MEMORY = 6;           // code of ERROR_MEMORY
constexpr uint64_t ROOM_NEEDED   = 256 << 10;   // bytes of debug memory for a window

T_ENGINE_ERROR s_error;
bool           s_busy;

// --- Text alone

void PrintHeadline(Kind kind, const T_ENGINE_ERROR& error)
{
    char free[64];
    switch (kind)
    {
    case Kind::NoMemory:
        Print("%s\n%s\n", ErrorText(TEXT_NO_MEMORY), ErrorText(TEXT_CLOSE_OTHERS));
        Print(CheckedFormat(ErrorText(TEXT_FREE_MEMORY), "%s"), MemUnit(AvailableMem(MEM_MAIN), free));
        break;
    case Kind::WhileBusy:
        Print("%s\n", ErrorText(TEXT_SECOND_ERROR));
        Print(CheckedFormat(ErrorText(TEXT_SECOND_CODE), "%u %u"), error.module, error.code);
        break;
    case Kind::NoDebugMemory:
        Print("%s\n", ErrorText(TEXT_HAS_HAPPENED));
        if (error.module == ERROR_MEMORY)
        {
            Print("%s\n", ErrorText(TITLE_MEMORY));
            PrintMemoryError(error);
        }
        else
            Print(CheckedFormat(ErrorText(TEXT_CODE), "%u %u"), error.module, error.code);
        break;
    }
}

// Needs no memory.
void ShowTextScreen(Kind kind, const T_ENGINE_ERROR& error)
{
    constexpr uint32_t GREY         = 0x808080;
    constexpr uint32_t READING_TIME = 5000;     // milliseconds

    if (BeginScene())
    {
        SetClipFullScreen();
        ClearScreen(COLOUR_BLACK);
        _FontBase.activeFont = _IntBase.prefs.gadgetFont;
        SetFontStyle(0);
        SetConsoleColour(GREY);
        SetConsoleXY(8, 8);
        PrintHeadline(kind, error);
        Print("\n\n\n");
        PrintErrorPlace(error);
        Print("%s", ErrorText(TEXT_GOES_ON));
        FlushDrawBuffers(nullptr, nullptr, true);
        EndScene();
        SwapScreenBuffers();
    }
    ESleep(READING_TIME);
    SetExecErrorHook(ErrorFlash);
}

// --- The window

enum T_ERROR_ITEM : uint32_t
{
    ITEM_NO_MORE = 1,
    ITEM_END     = 2,
};

void DrawReport(t_Handler* part)
{
    constexpr int32_t MARGIN = 8;

    const T_RPOS& user = static_cast<t_Window*>(part->userData)->user;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetFontStyle(0);
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    SetConsoleXY(user.x + MARGIN, user.y + MARGIN);
    PrintErrorReport(s_error);
}

uint32_t ErrorMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_TERMINATE || (message == ACT_KEY && item == KEY_ESCAPE))
        RemoveWindow(window);
    else if (message < ACT_LOOSE_CONTEXT && item == ITEM_NO_MORE)
        SetExecErrorHook(static_cast<const t_gadget*>(data)->value ? ErrorFlash : ExecErrorScreen);
    else if (message < ACT_LOOSE_CONTEXT && item == ITEM_END)
        EndProcess(-1);
    return 0;
}

t_Window* OpenErrorWindow()
{
    constexpr int16_t GAP = 8;

    t_Window* window = NewWindow(ErrorText(TITLE_ERROR), {.rect = {0, 0, 640, 400}, .flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER,
                                                          .mask = IDCMP_TERMINATE | IDCMP_KEY, .message = ErrorMessage});
    if (!window)
        return nullptr;
    if (s_error.module == ERROR_MEMORY || s_error.module == ERROR_LIST)
        SetWindowSubTitle(window, ErrorText(s_error.module == ERROR_MEMORY ? TITLE_MEMORY : TITLE_LIST));
    NewHandler(&window->parts, nullptr, DrawReport, "Error", 0, sizeof(t_Handler), window);
    t_Gaget_Handler* gadgets = NewGadgetHandler(window);
    NewGadget(gadgets, ErrorText(TEXT_NO_MORE), {.x = GAP, .y = GAP, .type = GADGET_TYPE_CHECK_BOX, .item_code = ITEM_NO_MORE,
                                                 .flags = GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM});
    NewGadget(gadgets, ErrorText(TEXT_END), {.x = GAP, .y = GAP, .type = GADGET_TYPE_BUTTON, .item_code = ITEM_END,
                                             .flags = GADGET_FLAGS_AUTOSIZE | GADGET_FLAGS_FROM_BOTTOM});
    SetCurrentGadget(window, nullptr);          // no key alone ends the program
    return window;
}

// --- An interface of its own, in place of the running one while it lives

class cErrorInterface
{
public:
    cErrorInterface() : m_displayHandlers(_IntBase.displayHandlers), m_screen{}, m_active(_IntBase.activeWindow),
                        m_keyboardTarget(_IntBase.keyboardTarget), m_desktop(_SessionBase.desktop), m_control(MainLoop.controlSwitch)
    {
        constexpr uint16_t LIST_TYPE_HANDLERS = 4;

        SaveScreen();
        SaveMouseState();
        MainLoop.controlSwitch = m_control & ~1u;
        InitList(&m_errorDisplay, "Error display Handlers", ReleaseHandler, LIST_TYPE_HANDLERS);
        InitList(&m_errorControl, "Error Control Handlers", ReleaseHandler, LIST_TYPE_HANDLERS);
        _IntBase.displayHandlers = &m_errorDisplay;
        NewKeyboardHandler(&m_errorDisplay);
        NewScreenSwapHandler(&m_errorDisplay);
        NewMenuBoxHandler(&m_errorDisplay);
        NewHoverHandler(&m_errorDisplay);
        NewWindowHandler(&m_errorDisplay);
        NewMouseReadHandler(&m_errorControl);
        NewMouseDisplayHandler(&m_errorDisplay, "MousePointers");
        SetMouseImage(POINTER_NORMAL);
        OpenDesktop(nullptr);
    }

    ~cErrorInterface()
    {
        EmptyList(&m_errorDisplay, 0);
        EmptyList(&m_errorControl, 0);
        _IntBase.displayHandlers = m_displayHandlers;
        RestoreScreen();
        RestoreMouseState();
        _IntBase.activeWindow   = m_active;
        _IntBase.keyboardTarget = m_keyboardTarget;
        _SessionBase.desktop    = m_desktop;
        MainLoop.controlSwitch  = m_control;
    }

    void RunUntilClosed(const t_Window* window)
    {
        while (MainLoop.running && IsWindowOpen(window))
        {
            if (IsMainThread())
                while (PumpWindowsMessage())
                    continue;
            RefreshHandlers(m_errorControl.head);
            RefreshDisplay();
            ESleep(MainLoop.displaySleep);
        }
    }

    cErrorInterface(const cErrorInterface&) = delete;
    cErrorInterface& operator=(const cErrorInterface&) = delete;

private:
    struct T_SAVED
    {
        T_WINDOW_HANDLER*   windows;
        T_HOVER_HANDLER*    hover;
        T_MENU_BOX_HANDLER* menuBox;
    };

    void SaveScreen()
    {
        const T_SCREEN* screen = CurrentScreen();
        m_screen               = {screen->windowHandler, screen->hoverHandler, screen->menuBoxHandler};
    }

    void RestoreScreen()
    {
        T_SCREEN* screen       = CurrentScreen();
        screen->windowHandler  = m_screen.windows;
        screen->hoverHandler   = m_screen.hover;
        screen->menuBoxHandler = m_screen.menuBox;
    }

    t_List     m_errorDisplay;
    t_List     m_errorControl;
    t_List*    m_displayHandlers;
    T_SAVED    m_screen;
    t_Window*  m_active;
    t_Handler* m_keyboardTarget;
    t_Window*  m_desktop;
    uint32_t   m_control;
};

void ShowErrorWindow()
{
    s_busy = true;
    SetCurrentMemType(MEM_DEBUG);

    // What is closed stays readable until all of it is.
    EnterDisplayPass();
    {
        cErrorInterface interface;
        interface.RunUntilClosed(OpenErrorWindow());
    }
    LeaveDisplayPass();
    SetCurrentMemType(MEM_MAIN);
    s_busy = false;
}

// --- The error

template <size_t SIZE>
void TakeName(char (&out)[SIZE], const t_Node* node)
{
    snprintf(out, SIZE, "%s", node && node->name ? node->name : "");
}

// Only the thread that draws may show windows: the display task, or the main thread while it does all the work.
bool MayShowWindows()
{
    return _IntBase.multiTask && !MainLoop.starting ? _ExecBase.display.owner == GetCurrentTask() && GetCurrentTask() : IsMainThread();
}
}

uintptr_t ErrorFlash(uint32_t, uint32_t, void*)
{
    constexpr uint32_t FLASHES = 4;
    constexpr uint32_t TIME    = 40;        // milliseconds

    if (!MayShowWindows())
        return 0;
    for (uint32_t i = 0; i < 2 * FLASHES; ++i)
    {
        if (BeginScene())
        {
            SetClipFullScreen();
            ClearScreen(i % 2 == 0 ? COLOUR_WHITE : COLOUR_BLACK);
            EndScene();
            SwapScreenBuffers();
        }
        ESleep(TIME);
    }
    return 0;
}

uintptr_t ExecErrorScreen(uint32_t module, uint32_t code, void* data)
{
    const std::string text = FormatText("Exec Error, class : %u, code : %u", module, code);
    ShowAssertBox("ErrorHandler", __LINE__, "FALSE", text.c_str());
    myprintf(0, "%s", text.c_str());
    if (!MayShowWindows())
        return 0;

    T_ENGINE_ERROR error{.module = module, .code = code, .data = data, .handler = {}, .window = {}};
    TakeName(error.handler, _ExecBase.handlerRefreshed);
    TakeName(error.window, _IntBase.drawnWindow);
    if (s_busy)
        ShowTextScreen(Kind::WhileBusy, error);
    else if (module == ERROR_MEMORY && code == OUT_OF_MEMORY)
        ShowTextScreen(Kind::NoMemory, error);
    else if (AvailableMem(MEM_DEBUG) < ROOM_NEEDED)
        ShowTextScreen(Kind::NoDebugMemory, error);
    else
    {
        s_error = error;
        ShowErrorWindow();
    }
    return 0;
}
