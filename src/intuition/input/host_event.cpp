/*
 * Turns host window events into key messages, mouse events and focus changes. PumpWindowsMessage
 * takes one event at a time on the main thread and MainWindowProc sends it on by kind; when none
 * waits, the held key gets its chance to repeat. A key first updates the shared qualifiers, then
 * becomes either a special code or the UTF-8 bytes of its character. The last key pressed is kept
 * between calls in s_held, which a loss of focus clears.
 */
#include "intuition/input/host_event.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "exec/Platform/main_thread.h"
#include "exec/core/utf8.h"
#include "host/window/window.h"
#include "intuition/hooks.h"
#include "intuition/intuition_base.h"
#include "intuition/session/close_request.h"

// --- Keys

namespace
{
// A run of neighbouring host keys whose codes run in the same order. The third function key with
// shift held gives KEY_SHIFT_F1 + 2, which is 352.
struct T_SPECIAL_KEY
{
    uint16_t first, last;       // T_HOST_KEY
    uint16_t plain, shift, ctrl;    // codes of the first one; 0: the key types a character
};

// The first range that holds the key decides. Ranges such as left to down work only while the host
// numbers those keys in the same order as the KEY_ codes.
constexpr T_SPECIAL_KEY SPECIAL_KEYS[] = {
    {HOST_KEY_F1, HOST_KEY_F1 + 11, KEY_F1, KEY_SHIFT_F1, KEY_F1},
    {HOST_KEY_INSERT, HOST_KEY_INSERT, KEY_INSERT, KEY_SHIFT_INSERT, KEY_CTRL_INSERT},
    {HOST_KEY_HOME, HOST_KEY_HOME, KEY_HOME, KEY_HOME, KEY_CTRL_HOME},
    {HOST_KEY_END, HOST_KEY_END, KEY_END, KEY_END, KEY_CTRL_END},
    {HOST_KEY_0, HOST_KEY_0 + 9, 0, 0, KEY_CTRL_0},
    {HOST_KEY_NUMPAD_0, HOST_KEY_NUMPAD_0 + 9, 0, 0, KEY_CTRL_0},
    {HOST_KEY_A, HOST_KEY_A + 25, 0, 0, KEY_CTRL_A},
    {HOST_KEY_PAGE_UP, HOST_KEY_PAGE_DOWN, KEY_PAGE_UP, KEY_PAGE_UP, KEY_PAGE_UP},
    {HOST_KEY_LEFT, HOST_KEY_DOWN, KEY_LEFT, KEY_LEFT, KEY_LEFT},
    {HOST_KEY_DELETE, HOST_KEY_DELETE, KEY_DELETE, KEY_DELETE, KEY_DELETE},
};

// The bit of a modifier key, or 0 for any other key.
uint16_t ModifierBit(const T_WINDOW_EVENT* event)
{
    switch (event->key)
    {
    // Left and right are tracked apart, so that letting go of one shift does not release the
    // other.
    case HOST_KEY_SHIFT:   return event->extended ? QUALIFIER_RIGHT_SHIFT : QUALIFIER_LEFT_SHIFT;
    case HOST_KEY_CONTROL: return event->extended ? QUALIFIER_RIGHT_CTRL : QUALIFIER_LEFT_CTRL;
    case HOST_KEY_ALT:     return QUALIFIER_ALT;
    default:               return 0;
    }
}

// Shift and control count as held while either one of the two keys is.
uint16_t WithEitherSide(uint32_t qualifiers)
{
    // The combined bits are worked out afresh from the sided ones: when the left shift goes up
    // while the right one is down, QUALIFIER_SHIFT stays set.
    qualifiers &= ~uint32_t{QUALIFIER_SHIFT | QUALIFIER_CTRL};
    if (qualifiers & (QUALIFIER_LEFT_SHIFT | QUALIFIER_RIGHT_SHIFT))
        qualifiers |= QUALIFIER_SHIFT;
    if (qualifiers & (QUALIFIER_LEFT_CTRL | QUALIFIER_RIGHT_CTRL))
        qualifiers |= QUALIFIER_CTRL;
    return static_cast<uint16_t>(qualifiers);
}

// 0 for a key that types Latin itself, or has no letter. The third level's characters are nobody's commands.
uint16_t LatinLetter(const T_WINDOW_EVENT* event, uint16_t qualifiers)
{
    constexpr uint32_t FIRST_BEYOND_ASCII = 0x80;
    const bool         isLetter           = event->key >= HOST_KEY_A && event->key < HOST_KEY_A + 26;
    // Only characters beyond ASCII need the letter. A key in the place of C that types a Cyrillic
    // character gives 'c', or 'C' with shift, so a command can still be matched by its Latin
    // letter.
    if (!isLetter || event->character < FIRST_BEYOND_ASCII || (qualifiers & QUALIFIER_ALT))
        return 0;
    return static_cast<uint16_t>(event->key - HOST_KEY_A + (qualifiers & QUALIFIER_SHIFT ? 'A' : 'a'));
}

// Serves presses, repeats and releases alike; the flags tell them apart. Special codes come first,
// so control with a letter is sent as its command code and not as a character. Num lock posts
// nothing and only refreshes the stored state.
void TranslateKey(const T_WINDOW_EVENT* event, uint16_t qualifiers)
{
    const uint16_t flags = qualifiers | QUALIFIER_KEYBOARD;
    if (const uint16_t code = MapSpecialKey(event->key, qualifiers))
        PostKeyMessage(code, flags);
    else if (event->key == HOST_KEY_NUM_LOCK)
        _IntBase.numLock = IsNumLockOn() ? 0xFF : 0;
    else if (event->key == HOST_KEY_RETURN && (qualifiers & QUALIFIER_CTRL))
        PostUtf8Key(KEY_CTRL_ENTER, flags);
    else if (event->character != 0)
        PostUtf8Key(event->character, flags, LatinLetter(event, qualifiers));
}

// The key that was pressed last, until it is let go.
struct T_HELD_KEY
{
    T_WINDOW_EVENT press;
    T_KEY_REPEAT   repeat;
};
// A press with key 0 means that no key is held.
T_HELD_KEY s_held;

void NoteHeldKey(const T_WINDOW_EVENT* event)
{
    if (event->down)
    {
        // The event is copied because the caller's one lasts only for the call. A new press
        // replaces the key held before and starts the delay anew.
        s_held.press = *event;
        InitKeyRepeat(&s_held.repeat, _IntBase.prefs.keyDelay, _IntBase.prefs.keyRepeat);
    }
    else if (event->key == s_held.press.key)
        s_held.press = {};
}

void RepeatHeldKey()
{
    // Repeats carry the modifiers held now, not those of the press. The stored flags may still say
    // "up" from the release of another key, so the direction is set again here.
    const uint32_t flags = (GetKeyboardFlags() & ~uint32_t{QUALIFIER_UP}) | QUALIFIER_DOWN | QUALIFIER_REPEATED;
    if (s_held.press.key != 0 && TestKeyRepeat(&s_held.repeat))
        TranslateKey(&s_held.press, static_cast<uint16_t>(flags));
}

void HandleKey(const T_WINDOW_EVENT* event)
{
    const uint16_t modifier = ModifierBit(event);
    // Down and up belong to a single event, so those of the previous one are removed before this
    // one's is set.
    uint32_t       flags    = GetKeyboardFlags() & ~uint32_t{QUALIFIER_DOWN | QUALIFIER_UP};
    if (event->down)
    {
        // Some layouts report their third-level key as Alt behind a left control that nobody pressed.
        if (modifier == QUALIFIER_ALT)
            flags &= ~uint32_t{QUALIFIER_LEFT_CTRL};
        flags |= modifier | QUALIFIER_DOWN;
    }
    else
        flags = (flags & ~uint32_t{modifier}) | QUALIFIER_UP;

    // The flags are stored before modifiers return, since mouse events and repeats read them
    // later. A modifier posts no message of its own and leaves the held key repeating.
    SetKeyboardFlags(WithEitherSide(flags));
    if (modifier)
        return;
    NoteHeldKey(event);
    TranslateKey(event, WithEitherSide(flags));
}
}

uint16_t MapSpecialKey(uint16_t key, uint16_t qualifiers)
{
    for (const T_SPECIAL_KEY& special : SPECIAL_KEYS)
    {
        if (key < special.first || key > special.last)
            continue;
        // Control goes before shift: insert with both held gives KEY_CTRL_INSERT.
        const uint16_t code = qualifiers & QUALIFIER_CTRL ? special.ctrl : qualifiers & QUALIFIER_SHIFT ? special.shift : special.plain;
        // A code of 0 must stay 0 and not get the offset. The key HOST_KEY_A + 2 gives 281 + 2 =
        // 283, KEY_CTRL_C, with control, and 0 without.
        return code ? static_cast<uint16_t>(code + key - special.first) : 0;
    }
    return 0;
}

void PostUtf8Key(uint32_t character, uint16_t qualifiers, uint16_t letter)
{
    const std::string bytes = Utf8Encode(character);
    // "é" becomes two messages: C3 marked as the first byte and A9 marked as the last, which also
    // carries the letter. An ASCII character has both marks on its only message.
    for (size_t i = 0; i < bytes.size(); ++i)
    {
        uint32_t flags = qualifiers | QUALIFIER_CHARACTER;
        if (i == 0)
            flags |= QUALIFIER_FIRST_BYTE;
        if (i + 1 == bytes.size())
            flags |= QUALIFIER_LAST_BYTE;
        PostKeyMessage(static_cast<uint8_t>(bytes[i]), static_cast<uint16_t>(flags), i + 1 == bytes.size() ? letter : uint16_t{0});
    }
}

// --- Mouse

static int16_t Coordinate(int32_t value)
{
    // A plain cast would wrap: 40000 would become -25536 instead of 32767.
    return static_cast<int16_t>(std::clamp<int32_t>(value, INT16_MIN, INT16_MAX));
}

static void PostMouse(uint16_t action, const T_WINDOW_EVENT* event)
{
    PostMouseEvent(action, Coordinate(event->x), Coordinate(event->y), GetKeyboardFlags());
}

// Whether this press is the second one of a double click. A third one begins anew.
static bool IsSecondPress(const T_WINDOW_EVENT* event)
{
    static T_WINDOW_EVENT s_first;
    static T_TIMEUNIT     s_since;

    // Each press takes the place of the one before, whichever button it was, so left followed by
    // right is not a double click.
    const T_WINDOW_EVENT first    = std::exchange(s_first, *event);
    const bool           isInTime = StopTimeUnit(&s_since) / 1000 <= _IntBase.prefs.doubleClick;
    // first.down is false before the first press and after a completed double click, so neither
    // can make a pair.
    const bool           isSecond = first.down && first.button == event->button && isInTime &&
                                    abs(event->x - first.x) <= DOUBLE_CLICK_DISTANCE && abs(event->y - first.y) <= DOUBLE_CLICK_DISTANCE;
    if (isSecond)
        s_first = {};
    StartTimeUnit(&s_since);
    return isSecond;
}

static void HandleMouseButton(const T_WINDOW_EVENT* event)
{
    struct T_BUTTON_ACTIONS
    {
        uint16_t up, down, twice;
    };
    constexpr T_BUTTON_ACTIONS BUTTONS[] = {
        {ACT_LMOUSE_UP, ACT_LMOUSE_DOWN, ACT_LMOUSE_DBL},
        {ACT_MMOUSE_UP, ACT_MMOUSE_DOWN, ACT_MMOUSE_DBL},
        {ACT_RMOUSE_UP, ACT_RMOUSE_DOWN, ACT_RMOUSE_DBL},
    };
    // Further buttons have no actions here and must not reach the table.
    if (event->button >= std::size(BUTTONS))
        return;
    const T_BUTTON_ACTIONS& actions = BUTTONS[event->button];
    // IsSecondPress remembers the event it is given, so it is asked for presses only; a release
    // would take the place of the first press.
    PostMouse(!event->down ? actions.up : IsSecondPress(event) ? actions.twice : actions.down, event);
}

// --- Focus

static void SetWindowActive(bool active)
{
    // The flag changes before the hook runs, so the hook finds the new state in place.
    MainLoop.windowActive = active;
    if (IntuitionHooks.acquireInputDevices)
        IntuitionHooks.acquireInputDevices();
}

static void HandleFocus(bool gained)
{
    SetWindowActive(gained);
    SetMouseActive(gained);
    ShowHostCursor(!gained);
    if (gained)
        ShowHostWindow();
    else
    {
        // The releases of keys held now will not arrive here. Without this the modifiers would
        // stay down and the last key would go on repeating.
        ReleaseKeyboardFlags();
        s_held.press = {};
    }
}

void MainWindowProc(const T_WINDOW_EVENT* event)
{
    switch (event->kind)
    {
    case WindowEventKind::Activate:    SetWindowActive(event->active); break;
    case WindowEventKind::FocusGained: HandleFocus(true); break;
    case WindowEventKind::FocusLost:   HandleFocus(false); break;
    case WindowEventKind::Key:         HandleKey(event); break;
    // A move only records the position and is not queued; the mouse's control handler picks up the
    // latest one in its next pass.
    case WindowEventKind::MouseMove:   SetHostMousePosition(Coordinate(event->x), Coordinate(event->y)); break;
    case WindowEventKind::MouseButton: HandleMouseButton(event); break;
    case WindowEventKind::MouseWheel:  PostMouse(event->wheel < 0 ? ACT_WHEEL_DOWN : ACT_WHEEL_UP, event); break;
    case WindowEventKind::Close:       RequestClose(); break;
    case WindowEventKind::Terminate:   RequestTermination(event->active); break;
    case WindowEventKind::None:        break;
    }
}

uintptr_t PumpWindowsMessage()
{
    // Other threads ask too, while they keep the screen busy: there the main thread goes on reading by itself.
    if (!IsMainThread())
        return 0;
    T_WINDOW_EVENT event;
    const bool     isAny = TakeWindowEvent(&event);
    if (isAny)
        MainWindowProc(&event);
    else
        RepeatHeldKey();        // after a busy moment its release may have waited behind other events
    // A repeat does not count as an event, so a loop that pumps until 0 ends even while a key is
    // held.
    return isAny;
}

void DropWaitingInput()
{
    // Events still waiting at the host are handled first, which keeps modifiers and buttons up to
    // date; then the messages they posted are thrown away with the rest. On other threads the pump
    // returns 0 at once and only the buffers are cleared.
    while (PumpWindowsMessage())
        continue;
    FlushKeyBuffer();
    ClearRBuffer(&_IntBase.mouseEvents);
}
