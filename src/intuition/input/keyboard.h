// Keys on their way from the host window to the active window. They wait in a ring of 128; the display handler
// "Keyboard" hands all of them on at the start of each display pass.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/time.h"
#include "exec/core/handler.h"
#include "intuition/window/message.h"

// Below 256: characters, one message a UTF-8 byte, and the four control keys.
enum T_KEY_CODE : uint16_t
{
    KEY_BACKSPACE  = 8,
    KEY_TAB        = 9,
    KEY_CTRL_ENTER = 10,
    KEY_ENTER      = 13,
    KEY_ESCAPE     = 27,
    KEY_SPACE      = 32,
    KEY_PAGE_UP    = 256,
    KEY_PAGE_DOWN  = 257,
    KEY_END        = 258,
    KEY_HOME       = 259,
    KEY_LEFT       = 260,
    KEY_UP         = 261,
    KEY_RIGHT      = 262,
    KEY_DOWN       = 263,
    KEY_INSERT     = 264,
    KEY_DELETE     = 265,
    KEY_F1         = 266,       // to KEY_F12
    KEY_F2         = 267,
    KEY_F3         = 268,
    KEY_F4         = 269,
    KEY_F10        = 275,
    KEY_F11        = 276,
    KEY_F12        = 277,
    KEY_CTRL_A     = 281,       // to KEY_CTRL_Z
    KEY_CTRL_C     = 283,
    KEY_CTRL_V     = 302,
    KEY_CTRL_X     = 304,
    KEY_CTRL_Y     = 305,
    KEY_CTRL_Z     = 306,
    KEY_CTRL_SPACE = 312,
    KEY_CTRL_0     = 313,       // to KEY_CTRL_9
    KEY_CTRL_3     = 316,
    KEY_CTRL_9     = 322,
    KEY_LEFT_CTRL  = 323,
    KEY_RIGHT_CTRL = 324,
    KEY_LEFT_SHIFT = 325,
    KEY_RIGHT_SHIFT = 326,
    KEY_CTRL_INSERT  = 327,
    KEY_SHIFT_INSERT = 328,
    KEY_CTRL_HOME  = 329,
    KEY_CTRL_END   = 330,
    KEY_SHIFT_F1   = 350,       // to KEY_SHIFT_F12
    KEY_SHIFT_F12  = 361,
};
constexpr uint16_t FIRST_KEY_CODE = 256;    // of the keys that type nothing

using T_KEY_HOOK = uint32_t (*)(const T_KEY_MSG* message);     // non-zero ends the pass: the other keys wait

// A held key or button: fires after the first delay, then once an interval.
struct T_KEY_REPEAT
{
    T_TIMEUNIT watch;
    uint16_t   delay;           // milliseconds
    uint16_t   interval;        // milliseconds
    uint16_t   phase;           // 0 waiting for the first delay, 1 repeating
};

void InitKeyRepeat(T_KEY_REPEAT* repeat, uint16_t delay, uint16_t interval);
bool TestKeyRepeat(T_KEY_REPEAT* repeat);           // true each time it fires

t_Handler* NewKeyboardHandler(t_List* displayHandlers);

// --- From the host window and the game's controllers; from any thread
void PostKeyMessage(uint16_t key, uint16_t qualifiers, uint16_t letter = 0);
void SetKeyboardFlags(uint16_t qualifiers);
void ReleaseKeyboardFlags();                        // the focus is lost: no modifier and no mouse button stays down

uint16_t GetKeyboardFlags();
bool     KeyMessagePending();
void     GetKeyMessage(uint16_t* key, uint16_t* qualifiers);     // leaves both alone when no key waits
void     FlushKeyBuffer();

void SetKeyboardHook(T_KEY_HOOK hook);
void SetKeyboardTarget(t_Handler* handler);         // null: the window handler while a window is active
