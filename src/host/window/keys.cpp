/*
 * Names a pressed key for the engine: a key code, a scan code and whether it is an extended key.
 * NameKey finds the physical place in a table, and KeyInLayout then adapts the key code to the
 * user's layout and to Num Lock, while scan code and extended flag stay those of the place.
 * ControlCharacter supplies the characters of the few keys for which SDL sends no text. Nothing
 * here keeps state, so the same press gives the same name each time.
 */
#include "host/window/keys.h"

#include "host/window/window.h"

namespace
{
// One physical key. Key and scan code needn't be unique by themselves: Return and the Enter key of
// the numeric pad share both, and only the extended flag tells them apart.
struct T_PLACED_KEY
{
    // What NameKey searches for; it depends on the position on the keyboard, not on what is
    // printed there.
    SDL_Scancode    place;
    // The code for a US layout with Num Lock on; KeyInLayout may replace it.
    uint16_t        key;
    // Passed on unchanged, whatever the layout.
    uint16_t        scanCode;
    // Separates keys with equal scan codes, such as Home (true) and 7 on the numeric pad (false),
    // both 0x47.
    bool            extended;
};

// Each place occurs once, so the order of the rows has no effect on the result. Letters are
// written as distances from A: Q is HOST_KEY_A + 16. A new row needs the flag opposite to that of
// any row with the same scan code, or the two keys can be told apart by their key codes at best.
constexpr T_PLACED_KEY PLACED_KEYS[] = {
    {SDL_SCANCODE_ESCAPE, HOST_KEY_ESCAPE, 0x01, false},
    {SDL_SCANCODE_1, HOST_KEY_0 + 1, 0x02, false},
    {SDL_SCANCODE_2, HOST_KEY_0 + 2, 0x03, false},
    {SDL_SCANCODE_3, HOST_KEY_0 + 3, 0x04, false},
    {SDL_SCANCODE_4, HOST_KEY_0 + 4, 0x05, false},
    {SDL_SCANCODE_5, HOST_KEY_0 + 5, 0x06, false},
    {SDL_SCANCODE_6, HOST_KEY_0 + 6, 0x07, false},
    {SDL_SCANCODE_7, HOST_KEY_0 + 7, 0x08, false},
    {SDL_SCANCODE_8, HOST_KEY_0 + 8, 0x09, false},
    {SDL_SCANCODE_9, HOST_KEY_0 + 9, 0x0A, false},
    {SDL_SCANCODE_0, HOST_KEY_0, 0x0B, false},
    {SDL_SCANCODE_MINUS, HOST_KEY_MINUS, 0x0C, false},
    {SDL_SCANCODE_EQUALS, HOST_KEY_PLUS, 0x0D, false},
    {SDL_SCANCODE_BACKSPACE, HOST_KEY_BACKSPACE, 0x0E, false},
    {SDL_SCANCODE_TAB, HOST_KEY_TAB, 0x0F, false},
    {SDL_SCANCODE_Q, HOST_KEY_A + 16, 0x10, false},
    {SDL_SCANCODE_W, HOST_KEY_A + 22, 0x11, false},
    {SDL_SCANCODE_E, HOST_KEY_A + 4, 0x12, false},
    {SDL_SCANCODE_R, HOST_KEY_A + 17, 0x13, false},
    {SDL_SCANCODE_T, HOST_KEY_A + 19, 0x14, false},
    {SDL_SCANCODE_Y, HOST_KEY_A + 24, 0x15, false},
    {SDL_SCANCODE_U, HOST_KEY_A + 20, 0x16, false},
    {SDL_SCANCODE_I, HOST_KEY_A + 8, 0x17, false},
    {SDL_SCANCODE_O, HOST_KEY_A + 14, 0x18, false},
    {SDL_SCANCODE_P, HOST_KEY_A + 15, 0x19, false},
    {SDL_SCANCODE_LEFTBRACKET, HOST_KEY_OEM_4, 0x1A, false},
    {SDL_SCANCODE_RIGHTBRACKET, HOST_KEY_OEM_6, 0x1B, false},
    {SDL_SCANCODE_RETURN, HOST_KEY_RETURN, 0x1C, false},
    {SDL_SCANCODE_LCTRL, HOST_KEY_CONTROL, 0x1D, false},
    {SDL_SCANCODE_A, HOST_KEY_A, 0x1E, false},
    {SDL_SCANCODE_S, HOST_KEY_A + 18, 0x1F, false},
    {SDL_SCANCODE_D, HOST_KEY_A + 3, 0x20, false},
    {SDL_SCANCODE_F, HOST_KEY_A + 5, 0x21, false},
    {SDL_SCANCODE_G, HOST_KEY_A + 6, 0x22, false},
    {SDL_SCANCODE_H, HOST_KEY_A + 7, 0x23, false},
    {SDL_SCANCODE_J, HOST_KEY_A + 9, 0x24, false},
    {SDL_SCANCODE_K, HOST_KEY_A + 10, 0x25, false},
    {SDL_SCANCODE_L, HOST_KEY_A + 11, 0x26, false},
    {SDL_SCANCODE_SEMICOLON, HOST_KEY_OEM_1, 0x27, false},
    {SDL_SCANCODE_APOSTROPHE, HOST_KEY_OEM_7, 0x28, false},
    {SDL_SCANCODE_GRAVE, HOST_KEY_OEM_3, 0x29, false},
    {SDL_SCANCODE_LSHIFT, HOST_KEY_SHIFT, 0x2A, false},
    {SDL_SCANCODE_BACKSLASH, HOST_KEY_OEM_5, 0x2B, false},
    {SDL_SCANCODE_Z, HOST_KEY_A + 25, 0x2C, false},
    {SDL_SCANCODE_X, HOST_KEY_A + 23, 0x2D, false},
    {SDL_SCANCODE_C, HOST_KEY_A + 2, 0x2E, false},
    {SDL_SCANCODE_V, HOST_KEY_A + 21, 0x2F, false},
    {SDL_SCANCODE_B, HOST_KEY_A + 1, 0x30, false},
    {SDL_SCANCODE_N, HOST_KEY_A + 13, 0x31, false},
    {SDL_SCANCODE_M, HOST_KEY_A + 12, 0x32, false},
    {SDL_SCANCODE_COMMA, HOST_KEY_COMMA, 0x33, false},
    {SDL_SCANCODE_PERIOD, HOST_KEY_PERIOD, 0x34, false},
    {SDL_SCANCODE_SLASH, HOST_KEY_OEM_2, 0x35, false},
    {SDL_SCANCODE_RSHIFT, HOST_KEY_SHIFT, 0x36, true},
    {SDL_SCANCODE_KP_MULTIPLY, HOST_KEY_MULTIPLY, 0x37, false},
    {SDL_SCANCODE_LALT, HOST_KEY_ALT, 0x38, false},
    {SDL_SCANCODE_SPACE, HOST_KEY_SPACE, 0x39, false},
    {SDL_SCANCODE_CAPSLOCK, HOST_KEY_CAPITAL, 0x3A, false},
    {SDL_SCANCODE_F1, HOST_KEY_F1, 0x3B, false},
    {SDL_SCANCODE_F2, HOST_KEY_F1 + 1, 0x3C, false},
    {SDL_SCANCODE_F3, HOST_KEY_F1 + 2, 0x3D, false},
    {SDL_SCANCODE_F4, HOST_KEY_F1 + 3, 0x3E, false},
    {SDL_SCANCODE_F5, HOST_KEY_F1 + 4, 0x3F, false},
    {SDL_SCANCODE_F6, HOST_KEY_F1 + 5, 0x40, false},
    {SDL_SCANCODE_F7, HOST_KEY_F1 + 6, 0x41, false},
    {SDL_SCANCODE_F8, HOST_KEY_F1 + 7, 0x42, false},
    {SDL_SCANCODE_F9, HOST_KEY_F1 + 8, 0x43, false},
    {SDL_SCANCODE_F10, HOST_KEY_F1 + 9, 0x44, false},
    {SDL_SCANCODE_NUMLOCKCLEAR, HOST_KEY_NUM_LOCK, 0x45, true},
    {SDL_SCANCODE_SCROLLLOCK, HOST_KEY_SCROLL, 0x46, false},
    {SDL_SCANCODE_KP_7, HOST_KEY_NUMPAD_0 + 7, 0x47, false},
    {SDL_SCANCODE_KP_8, HOST_KEY_NUMPAD_0 + 8, 0x48, false},
    {SDL_SCANCODE_KP_9, HOST_KEY_NUMPAD_0 + 9, 0x49, false},
    {SDL_SCANCODE_KP_MINUS, HOST_KEY_SUBTRACT, 0x4A, false},
    {SDL_SCANCODE_KP_4, HOST_KEY_NUMPAD_0 + 4, 0x4B, false},
    {SDL_SCANCODE_KP_5, HOST_KEY_NUMPAD_0 + 5, 0x4C, false},
    {SDL_SCANCODE_KP_6, HOST_KEY_NUMPAD_0 + 6, 0x4D, false},
    {SDL_SCANCODE_KP_PLUS, HOST_KEY_ADD, 0x4E, false},
    {SDL_SCANCODE_KP_1, HOST_KEY_NUMPAD_0 + 1, 0x4F, false},
    {SDL_SCANCODE_KP_2, HOST_KEY_NUMPAD_0 + 2, 0x50, false},
    {SDL_SCANCODE_KP_3, HOST_KEY_NUMPAD_0 + 3, 0x51, false},
    {SDL_SCANCODE_KP_0, HOST_KEY_NUMPAD_0, 0x52, false},
    {SDL_SCANCODE_KP_PERIOD, HOST_KEY_DECIMAL, 0x53, false},
    {SDL_SCANCODE_NONUSBACKSLASH, HOST_KEY_OEM_102, 0x56, false},
    {SDL_SCANCODE_F11, HOST_KEY_F1 + 10, 0x57, false},
    {SDL_SCANCODE_F12, HOST_KEY_F1 + 11, 0x58, false},
    {SDL_SCANCODE_KP_ENTER, HOST_KEY_RETURN, 0x1C, true},
    {SDL_SCANCODE_RCTRL, HOST_KEY_CONTROL, 0x1D, true},
    {SDL_SCANCODE_KP_DIVIDE, HOST_KEY_DIVIDE, 0x35, true},
    {SDL_SCANCODE_PRINTSCREEN, HOST_KEY_PRINT, 0x37, true},
    {SDL_SCANCODE_RALT, HOST_KEY_ALT, 0x38, true},
    {SDL_SCANCODE_PAUSE, HOST_KEY_PAUSE, 0x45, false},
    {SDL_SCANCODE_HOME, HOST_KEY_HOME, 0x47, true},
    {SDL_SCANCODE_UP, HOST_KEY_UP, 0x48, true},
    {SDL_SCANCODE_PAGEUP, HOST_KEY_PAGE_UP, 0x49, true},
    {SDL_SCANCODE_LEFT, HOST_KEY_LEFT, 0x4B, true},
    {SDL_SCANCODE_RIGHT, HOST_KEY_RIGHT, 0x4D, true},
    {SDL_SCANCODE_END, HOST_KEY_END, 0x4F, true},
    {SDL_SCANCODE_DOWN, HOST_KEY_DOWN, 0x50, true},
    {SDL_SCANCODE_PAGEDOWN, HOST_KEY_PAGE_DOWN, 0x51, true},
    {SDL_SCANCODE_INSERT, HOST_KEY_INSERT, 0x52, true},
    {SDL_SCANCODE_DELETE, HOST_KEY_DELETE, 0x53, true},
    {SDL_SCANCODE_LGUI, HOST_KEY_LEFT_WIN, 0x5B, true},
    {SDL_SCANCODE_RGUI, HOST_KEY_RIGHT_WIN, 0x5C, true},
    {SDL_SCANCODE_APPLICATION, HOST_KEY_APPS, 0x5D, true},
};

// The numeric pad without Num Lock: 0 to 9.
constexpr uint16_t PAD_WITHOUT_NUM_LOCK[] = {
    HOST_KEY_INSERT, HOST_KEY_END, HOST_KEY_DOWN, HOST_KEY_PAGE_DOWN, HOST_KEY_LEFT, 0,
    HOST_KEY_RIGHT, HOST_KEY_HOME, HOST_KEY_UP, HOST_KEY_PAGE_UP,
};

// Letters go where the layout has them; everything else keeps its place.
uint16_t KeyInLayout(const T_PLACED_KEY& placed, const SDL_Keysym& pressed)
{
    // On a German keyboard the place of the US Y types z, so the result is HOST_KEY_A + 25 instead
    // of the table's + 24, still with scan code 0x15. A layout without Latin letters falls through
    // and gets the letter of the table. This relies on the letter codes being consecutive, in SDL
    // and here.
    if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z)
        return static_cast<uint16_t>(HOST_KEY_A + (pressed.sym - SDLK_a));
    // With Num Lock on, the pad's digits and decimal key are just what the table says. What
    // follows matters only without it.
    if (pressed.mod & KMOD_NUM)
        return placed.key;
    // The decimal key lies outside the run of digits, so it can't be looked up in the array below.
    if (placed.key == HOST_KEY_DECIMAL)
        return HOST_KEY_DELETE;
    // The range check also guards the index. Pad 7 gives index 7, which is Home; its extended flag
    // stays false, so it still differs from the separate Home key. Pad 5 has no second meaning and
    // gives key 0, though its scan code remains.
    if (placed.key >= HOST_KEY_NUMPAD_0 && placed.key <= HOST_KEY_NUMPAD_0 + 9)
        return PAD_WITHOUT_NUM_LOCK[placed.key - HOST_KEY_NUMPAD_0];
    return placed.key;
}
}

// A linear search is enough for one key press at a time. The scancode decides first; the SDLK_MODE
// test is reached only by keys whose place isn't in the table.
T_KEY_NAME NameKey(const SDL_Keysym& pressed)
{
    for (const T_PLACED_KEY& placed : PLACED_KEYS)
        if (placed.place == pressed.scancode)
            return {KeyInLayout(placed, pressed), placed.scanCode, placed.extended};

    // The third level of a layout is the right Alt key, wherever it sits.
    if (pressed.sym == SDLK_MODE)
        return {HOST_KEY_ALT, 0x38, true};
    // An unknown key is no error: AddKey still queues its event, with key 0 and any character that
    // it typed.
    return {0, 0, false};
}

// AddKey asks this only when a press brought no text of its own, so typed text takes precedence.
uint32_t ControlCharacter(uint16_t key)
{
    switch (key)
    {
    // Also for Enter on the numeric pad, which has the same key code.
    case HOST_KEY_RETURN:    return '\r';
    case HOST_KEY_TAB:       return '\t';
    case HOST_KEY_BACKSPACE: return '\b';
    // The ASCII code of Escape.
    case HOST_KEY_ESCAPE:    return 27;
    // 0 means no character, as in TakeCharacter. Arrows, function keys and letters pressed with
    // Ctrl end up here.
    default:                 return 0;
    }
}
