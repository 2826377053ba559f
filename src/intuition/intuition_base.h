// Start and stop of the windowing interface, its screens and its one global record.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/task.h"
#include "exec/core/list.h"
#include "exec/core/ring_buffer.h"
#include "exec/core/table.h"
#include "exec/language/language.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/look/preferences.h"

struct T_CLIP_TYPE;
struct T_EXTENSION;
struct T_GADGET_TYPE;
struct T_HOVER_HANDLER;
struct T_MENU_BOX_HANDLER;
struct t_Window;
struct T_WINDOW_HANDLER;

constexpr uint16_t INTUITION_SCREENS = 4;

constexpr uint32_t SCREEN_DITHER = 0x1;

struct T_SCREEN_DESC
{
    uint32_t flags;                 // SCREEN_DITHER
    uint32_t presentationInterval;
    int32_t  shaderMode;
    uint32_t multiSample;
    uint16_t mode;                  // index of the display mode
    uint16_t windowed;
    uint16_t adapter;
    uint16_t device;
    uint16_t width, height;         // known once the display is open
};

struct T_INTUITION_INIT
{
    T_SCREEN_DESC            screens[INTUITION_SCREENS];
    const T_INTUITION_PREFS* prefs;         // null: the defaults
    const char*              menuFont;
    const char*              titleFont;
    const char*              gadgetFont;
    const char*              hoverFont;
    const char*              iconBank;
    uint16_t                 screenCount;
    uint8_t                  multiTask;     // control and display run on threads of their own
};

struct T_SCREEN
{
    T_SCREEN_DESC       desc;
    t_List              displayHandlers;    // "DisplayHandlers"
    T_WINDOW_HANDLER*   windowHandler;
    T_HOVER_HANDLER*    hoverHandler;
    T_MENU_BOX_HANDLER* menuBoxHandler;
    T_MOUSE_READ*       mouseRead;
    T_MOUSE_DISPLAY*    mouseDisplay;
    std::atomic<bool>   mouseFrozen;        // while the host window is inactive
};

// Shows the files of a file selector in place of its own browser; the finder installs one.
struct T_FILE_VIEW;
using T_SELECTION_HANDLER = uintptr_t (*)(T_FILE_VIEW* view, uint32_t command);

struct T_INTUITION_BASE
{
    T_SCREEN               screens[INTUITION_SCREENS];
    T_INTUITION_PREFS      prefs;
    T_LIST_OF<T_CLIP_TYPE> clipboard;           // "Clipboard types"
    t_List*                displayHandlers;     // of the current screen
    t_List                 controlHandlers;     // "ControlHandlers"
    T_LIST_OF<T_EXTENSION> extensions;          // "File extensions"

    t_Window*           activeWindow;
    t_Window*           lastTopWindow;      // the last top-level window that a click took the focus from
    t_Window*           drawnWindow;
    t_Handler*          keyboardTarget;

    T_RBUFFER           keys;               // T_KEY_MSG
    T_RBUFFER           mouseEvents;        // T_MOUSE_MSG

    T_TABLE_OF<T_GADGET_TYPE> gadgetTypes;          // by GADGET_TYPE_ number
    T_SELECTION_HANDLER       selectionHandler;
    T_KEY_HOOK                keyHook;
    uint32_t                  messageBoxResult;     // the message that closed the last message box; 0 while one is open
    uint16_t                  screenCount;
    uint16_t                  currentScreen;

    std::atomic<uint16_t> keyQualifiers;    // T_QUALIFIER
    std::atomic<uint8_t>  numLock;          // 0xFF on, 0 off
    std::atomic<uint8_t>  keyPending;       // the last keyboard pass found keys that went down
    std::atomic<uint8_t>  inputBlocked;     // posted keys and mouse events are dropped
    uint8_t               multiTask;

    T_MTEXT             startMenuTexts;     // the script "Intuition", one section each
    T_MTEXT             titleBarTexts;
    T_MTEXT             messageBoxTexts;
};
extern T_INTUITION_BASE _IntBase;

inline T_SCREEN* CurrentScreen()
{
    return &_IntBase.screens[_IntBase.currentScreen];
}

inline uint32_t SchemeColour(T_COLOUR_SLOT slot)
{
    return _IntBase.prefs.colours.colour[slot];
}

// A frame: the display handlers in the order in which a display pass runs them. Equal ones run as they were added.
enum T_DISPLAY_PRIORITY : int16_t
{
    DISPLAY_NETWORK       = 32767,
    DISPLAY_KEYBOARD      = 32767,      // hands the waiting keys to the active window
    DISPLAY_GAME_LAYOUT   = 600,        // the views of a race follow its window
    DISPLAY_EDITORS       = 590,        // make and remove their gadgets
    DISPLAY_GAME          = 512,
    DISPLAY_SESSION       = 256,        // changes of session and screen mode
    DISPLAY_MENU_TRACKING = 126,        // the open menu follows the pointer
    DISPLAY_TOOLS         = 1,
    DISPLAY_WINDOWS       = 0,          // with all that is in them: gadgets, 3D views, the game
    DISPLAY_MENUS         = -20,
    DISPLAY_HOVER         = -20,
    DISPLAY_FADE          = -120,
    DISPLAY_POINTER       = -127,       // hands on one mouse event, too
    DISPLAY_SWAP          = -128,       // the frame appears on the screen
    DISPLAY_SCREEN_SAVER  = -256,
    DISPLAY_PAINT_SHOP    = -700,
    DISPLAY_ZELL_LOBBY    = -28669,     // this and the next may load a level
    DISPLAY_GAME_NETWORK  = -28670,
    DISPLAY_GAME_QUIT     = -28671,
};

// The same for the control handlers, which run once a control pass.
enum T_CONTROL_PRIORITY : int16_t
{
    CONTROL_SESSION = 256,
    CONTROL_DEVICES = 128,
    CONTROL_MOUSE   = 127,
    CONTROL_WORLD   = 63,       // a race, or a particle system that is shown
    CONTROL_SOUND   = 60,
};

// 0 when the display layer offers fewer screens than asked for.
uint32_t InitIntuition(const T_INTUITION_INIT* init);
void     KillIntuition();

// One display pass of the current screen: every display handler runs once. Passes may nest, when a message
// function waits for a window. Whatever was closed stays readable until the outermost pass ends.
void RefreshDisplay();

// One pass while a message function waits for the user.
void RefreshWhileWaiting();

void LoadInterfaceTexts();          // again after a change of language

void ChangeScreenMode(const T_SCREEN_DESC* screen);
void SetIntuitionSelectionHandler(T_SELECTION_HANDLER handler);

// Presents the frame.
t_Handler* NewScreenSwapHandler(t_List* displayHandlers);
