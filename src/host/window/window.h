// The main window: its events, its cursor and its place. All calls but those marked come from the main thread.
#pragma once

#include <cstdint>

enum class WindowEventKind
{
    None,
    Activate,       // active says whether the window has become the active one
    FocusGained,
    FocusLost,
    Key,            // once, however long it is held down
    MouseMove,      // consecutive moves arrive as one
    MouseButton,
    MouseWheel,
    Close,          // the close button
    Terminate,      // a termination signal or Ctrl+C; active says whether somebody can see the window
};

struct T_WINDOW_EVENT
{
    WindowEventKind kind;
    bool            active;         // Activate, Terminate
    bool            down;           // Key, MouseButton
    uint8_t         button;         // MouseButton: 0 left, 1 middle, 2 right
    int16_t         wheel;          // MouseWheel: above 0 away from the user
    int32_t         x, y;           // window coordinates
    uint16_t        key;            // Key: a T_HOST_KEY
    uint16_t        scanCode;       // of a PC keyboard, below 0x80
    bool            extended;       // the right one of two equal keys, or of the cursor block
    uint32_t        character;      // Key: what it types with the current layout and qualifiers, 0 for nothing; a release
                                    // repeats that of its press. Enter 13, Tab 9, Backspace 8, Escape 27
};

// Virtual key codes as the engine knows them.
enum T_HOST_KEY : uint16_t
{
    HOST_KEY_BACKSPACE = 0x08, HOST_KEY_TAB = 0x09, HOST_KEY_RETURN = 0x0D, HOST_KEY_SHIFT = 0x10, HOST_KEY_CONTROL = 0x11,
    HOST_KEY_ALT = 0x12, HOST_KEY_PAUSE = 0x13, HOST_KEY_CAPITAL = 0x14, HOST_KEY_ESCAPE = 0x1B, HOST_KEY_SPACE = 0x20,
    HOST_KEY_PAGE_UP = 0x21, HOST_KEY_PAGE_DOWN = 0x22, HOST_KEY_END = 0x23, HOST_KEY_HOME = 0x24, HOST_KEY_LEFT = 0x25,
    HOST_KEY_UP = 0x26, HOST_KEY_RIGHT = 0x27, HOST_KEY_DOWN = 0x28, HOST_KEY_PRINT = 0x2C, HOST_KEY_INSERT = 0x2D,
    HOST_KEY_DELETE = 0x2E, HOST_KEY_0 = 0x30, HOST_KEY_A = 0x41, HOST_KEY_LEFT_WIN = 0x5B, HOST_KEY_RIGHT_WIN = 0x5C,
    HOST_KEY_APPS = 0x5D, HOST_KEY_NUMPAD_0 = 0x60, HOST_KEY_MULTIPLY = 0x6A, HOST_KEY_ADD = 0x6B, HOST_KEY_SUBTRACT = 0x6D,
    HOST_KEY_DECIMAL = 0x6E, HOST_KEY_DIVIDE = 0x6F, HOST_KEY_F1 = 0x70, HOST_KEY_F24 = 0x87, HOST_KEY_NUM_LOCK = 0x90,
    HOST_KEY_SCROLL = 0x91, HOST_KEY_OEM_1 = 0xBA, HOST_KEY_PLUS = 0xBB, HOST_KEY_COMMA = 0xBC, HOST_KEY_MINUS = 0xBD,
    HOST_KEY_PERIOD = 0xBE, HOST_KEY_OEM_2 = 0xBF, HOST_KEY_OEM_3 = 0xC0, HOST_KEY_OEM_4 = 0xDB, HOST_KEY_OEM_5 = 0xDC,
    HOST_KEY_OEM_6 = 0xDD, HOST_KEY_OEM_7 = 0xDE, HOST_KEY_OEM_102 = 0xE2,
};

// False when there is no display at all; everything below then does nothing, but a termination signal still arrives.
bool OpenHostWindow(const char* title);
void CloseHostWindow();
bool LeaveDrawingToProcessor();                     // when the card can't: opens another window; false when that wouldn't help
bool IsDisplayLost();                               // its server has ended: nothing may be drawn or shown any more
bool TakeWindowEvent(T_WINDOW_EVENT* event);        // at most one; false when none is pending
bool PersonCanSee();                                // false where nobody could answer a question: nothing may wait for one there

// From any thread: queued to the main thread's next TakeWindowEvent. A size is that of the picture; a screen of another
// size shows it enlarged, and positions are always those in the picture.
void ShowHostWindow();
void PlaceHostWindow(int32_t w, int32_t h, bool fullScreen);
void ShowHostCursor(bool show);
void SetHostCursorPosition(int32_t x, int32_t y);

// From any thread.
void GetHostCursorPosition(int32_t* x, int32_t* y);
bool IsNumLockOn();
void GetHostWindowSize(int32_t* w, int32_t* h);

// Where the picture stands in the window, in the screen's own pixels.
struct T_HOST_PLACE { int32_t x, y, w, h; };
T_HOST_PLACE GetHostPicturePlace();

void* GetHostWindowHandle();        // the SDL_Window, for the display, input and message box of this layer
