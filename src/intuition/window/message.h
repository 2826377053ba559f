// What windows are told, and how. A window is driven only through its message function; the windowing layer drives
// the display handlers of a screen and the parts of a window with handler commands.
#pragma once

#include <cstdint>

#include "exec/core/handler.h"

struct t_Window;

// Messages 0x8000 to 0x801A reach a window only when their bit is set in its mask (IDCMP_); all others always pass.
enum T_WINDOW_MESSAGE : uint32_t
{
    ACT_LOOSE_CONTEXT       = 0x8000,   // another window becomes the active one
    ACT_GAIN_CONTEXT        = 0x8001,   // data: the window
    ACT_TERMINATE           = 0x8002,   // the user or the closing parent asks the window to close
    ACT_HOVER               = 0x8003,   // the pointer rests on the window; data: T_MOUSE_MSG
    ACT_KEY                 = 0x8004,   // item: CommandOf the data, a T_KEY_MSG
    ACT_WINDOW_MOVE         = 0x8005,
    ACT_WINDOW_RESIZE       = 0x8006,
    ACT_MENU_OPEN           = 0x8007,   // item: the menu's item code; data: the t_Menu, whose items may be changed now
    ACT_RECEIVE_OBJECT      = 0x8008,   // item: kind of object, 1 or 2; data: what was dropped
    ACT_QUERY_OBJECT        = 0x8009,   // as the last, while it is dragged; the result 0 refuses the drop
    ACT_FIRSTTIME_RUN       = 0x800A,   // once, before the window is drawn for the first time; data: the window
    ACT_TITLEBAR            = 0x800B,   // double click on the title; data: the window
    ACT_CAPTURED_MOUSE      = 0x800C,   // every mouse event while the window holds the capture; data: T_MOUSE_MSG
    ACT_REFRESH_DAMAGED     = 0x800D,   // a title-bar drag has ended
    ACT_REQUESTER_OK        = 0x800E,   // this and the next six: item: the requester's id; data: its data
    ACT_REQUESTER_CANCEL    = 0x800F,
    ACT_REQUESTER_RETRY     = 0x8010,
    ACT_REQUESTER_ABORT     = 0x8011,
    ACT_REQUESTER_PREVIEW   = 0x8012,   // the current choice of a selector has changed
    ACT_REQUESTER_SELECT    = 0x8013,   // a choice was confirmed; follows ACT_REQUESTER_PREVIEW
    ACT_REQUESTER_TERMINATE = 0x8014,   // the requester was closed
    ACT_EXTERNAL_REBUILD    = 0x8015,   // windows were opened or closed
    ACT_INTERNAL_REBUILD    = 0x8016,   // the contents must be laid out again
    ACT_KEY_UP              = 0x8019,   // as ACT_KEY
    ACT_SCREENSHOT          = 0x801A,   // to the active window, just before the picture is taken
};
constexpr uint32_t LAST_MASKED_MESSAGE = 0x801A;

// The bit of a message in a window's mask.
constexpr uint32_t MaskOf(uint32_t message)
{
    return 1u << (message & 31);
}

enum T_IDCMP : uint32_t
{
    IDCMP_LOOSE_CONTEXT       = MaskOf(ACT_LOOSE_CONTEXT),
    IDCMP_GAIN_CONTEXT        = MaskOf(ACT_GAIN_CONTEXT),
    IDCMP_TERMINATE           = MaskOf(ACT_TERMINATE),
    IDCMP_HOVER               = MaskOf(ACT_HOVER),
    IDCMP_KEY                 = MaskOf(ACT_KEY),
    IDCMP_WINDOW_MOVE         = MaskOf(ACT_WINDOW_MOVE),
    IDCMP_WINDOW_RESIZE       = MaskOf(ACT_WINDOW_RESIZE),
    IDCMP_MENU_OPEN           = MaskOf(ACT_MENU_OPEN),
    IDCMP_RECEIVE_OBJECT      = MaskOf(ACT_RECEIVE_OBJECT),
    IDCMP_QUERY_OBJECT        = MaskOf(ACT_QUERY_OBJECT),
    IDCMP_FIRSTTIME_RUN       = MaskOf(ACT_FIRSTTIME_RUN),
    IDCMP_TITLEBAR            = MaskOf(ACT_TITLEBAR),
    IDCMP_CAPTURED_MOUSE      = MaskOf(ACT_CAPTURED_MOUSE),
    IDCMP_REFRESH_DAMAGED     = MaskOf(ACT_REFRESH_DAMAGED),
    IDCMP_REQUESTER_OK        = MaskOf(ACT_REQUESTER_OK),
    IDCMP_REQUESTER_CANCEL    = MaskOf(ACT_REQUESTER_CANCEL),
    IDCMP_REQUESTER_RETRY     = MaskOf(ACT_REQUESTER_RETRY),
    IDCMP_REQUESTER_ABORT     = MaskOf(ACT_REQUESTER_ABORT),
    IDCMP_REQUESTER_PREVIEW   = MaskOf(ACT_REQUESTER_PREVIEW),
    IDCMP_REQUESTER_SELECT    = MaskOf(ACT_REQUESTER_SELECT),
    IDCMP_REQUESTER_TERMINATE = MaskOf(ACT_REQUESTER_TERMINATE),
    IDCMP_EXTERNAL_REBUILD    = MaskOf(ACT_EXTERNAL_REBUILD),
    IDCMP_INTERNAL_REBUILD    = MaskOf(ACT_INTERNAL_REBUILD),
    IDCMP_KEY_UP              = MaskOf(ACT_KEY_UP),
    IDCMP_SCREENSHOT          = MaskOf(ACT_SCREENSHOT),
};

// One code an event; gadgets and menus report with these same codes as messages.
enum T_MOUSE_ACTION : uint16_t
{
    ACT_RMOUSE_UP    = 0x0001,
    ACT_RMOUSE_DOWN  = 0x0002,
    ACT_RMOUSE_DBL   = 0x0004,      // the second press, in place of down
    ACT_RMOUSE_DROP  = 0x0008,
    ACT_LMOUSE_UP    = 0x0010,
    ACT_LMOUSE_DOWN  = 0x0020,
    ACT_LMOUSE_DBL   = 0x0040,
    ACT_LMOUSE_DROP  = 0x0080,
    ACT_WHEEL_UP     = 0x0100,      // away from the user
    ACT_WHEEL_DOWN   = 0x0200,
    ACT_MOUSE_WHEEL  = ACT_WHEEL_UP | ACT_WHEEL_DOWN,
    ACT_MMOUSE_UP    = 0x0800,
    ACT_MMOUSE_DOWN  = 0x1000,
    ACT_MMOUSE_DBL   = 0x2000,
};

enum T_QUALIFIER : uint16_t
{
    QUALIFIER_SHIFT       = 0x0001,     // either one
    QUALIFIER_LEFT_SHIFT  = 0x0002,
    QUALIFIER_RIGHT_SHIFT = 0x0004,
    QUALIFIER_CTRL        = 0x0008,     // either one
    QUALIFIER_LEFT_CTRL   = 0x0010,
    QUALIFIER_RIGHT_CTRL  = 0x0020,
    QUALIFIER_ALT         = 0x0040,
    QUALIFIER_MODIFIERS   = 0x007F,     // all of the above
    QUALIFIER_KEYBOARD    = 0x0080,     // the record carries a key, not a mouse event
    QUALIFIER_DOWN        = 0x0100,
    QUALIFIER_CHARACTER   = 0x0200,     // the code is one byte of a typed UTF-8 character
    QUALIFIER_FIRST_BYTE  = 0x0400,
    QUALIFIER_LAST_BYTE   = 0x0800,
    QUALIFIER_UP          = 0x1000,
    QUALIFIER_REPEATED    = 0x2000,     // the key is held down
};

// A mouse event. Gadgets get their keys in the same record, and key and action codes share numbers:
// ask IsKeyMessage first.
struct T_MOUSE_MSG
{
    int16_t  x, y;          // screen pixels
    uint16_t qualifiers;    // T_QUALIFIER
    uint16_t action;        // T_MOUSE_ACTION, or a key code
};

struct T_KEY_MSG
{
    uint16_t key;           // a character byte or a T_KEY_CODE
    uint16_t qualifiers;    // T_QUALIFIER
    uint16_t letter = 0;    // the Latin one of a key that types another alphabet
};

// What a key means where nobody types: Russians, too, save a replay with S.
inline uint16_t CommandOf(const T_KEY_MSG& key)
{
    return key.letter ? key.letter : key.key;
}

inline bool IsKeyMessage(const T_MOUSE_MSG* message)
{
    return (message->qualifiers & QUALIFIER_KEYBOARD) != 0;
}

// Commands to display handlers and window parts, beside the general ones. args->value carries the argument.
enum T_WINDOW_COMMAND : uint32_t
{
    COMMAND_INDEX          = 6,     // get the n-th object
    COMMAND_MOUSE          = 32,    // T_MOUSE_MSG; non-zero: taken, nobody else sees it
    COMMAND_LOOSE_CONTEXT  = 33,    // close menus and hover texts, let go of what is pressed or dragged
    COMMAND_LAYOUT         = 35,    // recompute rectangles and visibility
    COMMAND_KEY            = 36,    // T_KEY_MSG; non-zero: taken
    COMMAND_KEY_UP         = 37,    // T_KEY_MSG; non-zero: taken
    COMMAND_HOVER          = 38,    // T_MOUSE_MSG; non-zero: a hover text is shown
    COMMAND_DROP           = 39,
    COMMAND_SCREEN_CHANGED = 41,    // the handler list
    COMMAND_FONTS_CHANGED  = 42,    // the handler list
};

using t_WindowMessage = uint32_t (*)(t_Window* window, uint32_t item, uint32_t message, void* data);

// The message function's result, or 0 when the window's mask keeps the message out. Nothing is queued:
// the window may be closed when this returns.
uint32_t SendWindowMessage(t_Window* window, uint32_t item, uint32_t message, void* data);
uint32_t SendWindowMessageTo(t_WindowMessage function, t_Window* window, uint32_t item, uint32_t message, void* data);

void SendMessageToWindowList(t_List* windows, uint32_t item, uint32_t message, void* data);   // but not to WF_DEPENDANT ones or children
void SendMessageToAllWindowList(t_List* windows, uint32_t message);                             // to each window, then to its children
void TerminateWindowList(t_List* windows);                                                      // ACT_TERMINATE

uintptr_t SendHandlerCommand(t_Handler* handler, uint32_t command, const void* argument);
uintptr_t OfferToHandlers(t_List* handlers, uint32_t command, const void* argument);            // up to the first that takes it
void      SendToHandlers(t_List* handlers, uint32_t command, const void* argument);             // to all

// To every display handler of the current screen or of the list.
void LooseAllContext();
void RebuildScreenLayout();
void NotifyDisplayHandlers(t_List* handlers);       // the screen mode has changed
void SendFontChangedMessage(t_List* handlers);
