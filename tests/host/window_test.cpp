/*
 * Checks how the host window turns SDL's events into its own, and where it puts a picture on the
 * window and the screens. Tests push raw events into SDL's queue and then drain the translated
 * ones, and the draining also carries out work that other threads or signals have left for the
 * main thread. Cursor position and window size are state behind the host functions, so several
 * tests read them only after draining. The placement of a picture on several screens is a plain
 * calculation and is tested without a window.
 */
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <csignal>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "host/window/screens.h"
#include "host/window/window.h"

namespace
{
// A window on the offscreen driver; events come through SDL's own queue, as the real ones do.
struct WindowEvents : testing::Test
{
    // Opening may queue events of its own; they are drained so that a test counts only what it
    // pushed.
    void SetUp() override { ASSERT_TRUE(OpenHostWindow("test")); Take(); }
    void TearDown() override { CloseHostWindow(); }

    // The text follows the press as a separate event, the way SDL reports typing. A key that types
    // nothing passes an empty text and pushes only the key event.
    static void Key(SDL_Scancode place, SDL_Keycode meaning, bool down, const char* text = "", uint16_t qualifiers = 0)
    {
        SDL_Event event{};
        event.type                = down ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.state           = down ? SDL_PRESSED : SDL_RELEASED;
        event.key.keysym.scancode = place;
        event.key.keysym.sym      = meaning;
        event.key.keysym.mod      = qualifiers;
        SDL_PushEvent(&event);
        if (*text)
            Text(text);
    }

    static void Text(const char* text)
    {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        // The event starts out zeroed and one byte is held back, so a text that is too long is cut
        // but still terminated.
        strncpy(event.text.text, text, sizeof event.text.text - 1);
        SDL_PushEvent(&event);
    }

    static void Move(int x, int y)
    {
        SDL_Event event{};
        event.type     = SDL_MOUSEMOTION;
        event.motion.x = x;
        event.motion.y = y;
        SDL_PushEvent(&event);
    }

    static void Press(uint8_t button, int x, int y)
    {
        SDL_Event event{};
        event.type          = SDL_MOUSEBUTTONDOWN;
        event.button.state  = SDL_PRESSED;
        event.button.button = button;
        event.button.x      = x;
        event.button.y      = y;
        SDL_PushEvent(&event);
    }

    // Where SDL 2 is a layer over SDL 3, it crashes on text that a program sends. There the tests of real windows type some.
    static bool TakesText()
    {
        // The layer is told by its patch number, which is 50 or higher.
        SDL_version version;
        SDL_GetVersion(&version);
        return version.patch < 50;
    }

    static std::vector<T_WINDOW_EVENT> Take()
    {
        std::vector<T_WINDOW_EVENT> events;
        for (T_WINDOW_EVENT event; TakeWindowEvent(&event);)
            events.push_back(event);
        return events;
    }
};
}

TEST_F(WindowEvents, KeysCarryTheirCodeAndWhatTheyType)
{
    // The first four fields are what SDL reports, the last four what both translated events must
    // hold.
    struct T_CASE
    {
        SDL_Scancode place;
        SDL_Keycode  meaning;
        const char*  text;
        uint16_t     qualifiers;
        uint16_t     key;
        uint16_t     scanCode;
        bool         extended;
        uint32_t     character;
    };
    // The key follows the meaning and the scan code follows the place. On another layout the place
    // of A means q, so the key is HOST_KEY_A + 16 while the scan code stays 0x1E. Extended
    // separates keys that share a code, such as Return and the keypad's Enter. Text typed with the
    // left Alt gives no character, but with the right Alt it does.
    const T_CASE cases[] = {
        {SDL_SCANCODE_A, SDLK_a, "a", 0, HOST_KEY_A, 0x1E, false, 'a'},
        {SDL_SCANCODE_A, SDLK_q, "Q", KMOD_LSHIFT, HOST_KEY_A + 16, 0x1E, false, 'Q'},       // another layout
        {SDL_SCANCODE_E, SDLK_e, "\u20AC", KMOD_RALT, HOST_KEY_A + 4, 0x12, false, 0x20AC},
        {SDL_SCANCODE_A, SDLK_a, "a", KMOD_LALT, HOST_KEY_A, 0x1E, false, 0},
        {SDL_SCANCODE_RETURN, SDLK_RETURN, "", 0, HOST_KEY_RETURN, 0x1C, false, 13},
        {SDL_SCANCODE_KP_ENTER, SDLK_KP_ENTER, "", 0, HOST_KEY_RETURN, 0x1C, true, 13},
        {SDL_SCANCODE_TAB, SDLK_TAB, "", 0, HOST_KEY_TAB, 0x0F, false, 9},
        {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE, "", 0, HOST_KEY_BACKSPACE, 0x0E, false, 8},
        {SDL_SCANCODE_ESCAPE, SDLK_ESCAPE, "", 0, HOST_KEY_ESCAPE, 0x01, false, 27},
        {SDL_SCANCODE_RALT, SDLK_MODE, "", 0, HOST_KEY_ALT, 0x38, true, 0},
        {SDL_SCANCODE_KP_4, SDLK_KP_4, "4", KMOD_NUM, HOST_KEY_NUMPAD_0 + 4, 0x4B, false, '4'},
        {SDL_SCANCODE_KP_4, SDLK_KP_4, "", 0, HOST_KEY_LEFT, 0x4B, false, 0},
        {SDL_SCANCODE_LEFT, SDLK_LEFT, "", 0, HOST_KEY_LEFT, 0x4B, true, 0},
    };
    for (const T_CASE& expected : cases)
    {
        // Only rows that type text are left out there; the others still run.
        if (*expected.text && !TakesText())
            continue;
        Key(expected.place, expected.meaning, true, expected.text, expected.qualifiers);
        Key(expected.place, expected.meaning, false, "", expected.qualifiers);
        const std::vector<T_WINDOW_EVENT> events = Take();
        // A row with text pushes three SDL events and gets two back, because the text joins its
        // press. The release brings no text of its own and still has to carry the same character,
        // so that must be remembered from the press.
        ASSERT_EQ(events.size(), 2u);
        for (const T_WINDOW_EVENT& event : events)
        {
            EXPECT_EQ(event.kind, WindowEventKind::Key);
            EXPECT_EQ(event.key, expected.key);
            EXPECT_EQ(event.scanCode, expected.scanCode);
            EXPECT_EQ(event.extended, expected.extended);
            EXPECT_EQ(event.character, expected.character);
        }
        EXPECT_TRUE(events[0].down);
        EXPECT_FALSE(events[1].down);
    }
}

// Text that an input method composed belongs to no key.
TEST_F(WindowEvents, ComposedTextComesCharacterByCharacter)
{
    if (!TakesText())
        GTEST_SKIP();
    // Two, three and one bytes of UTF-8 make three events, each with a whole code point and not
    // with a byte.
    Text("\u00E9\u65E5x");
    const std::vector<T_WINDOW_EVENT> events = Take();
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[0].character, 0xE9u);
    EXPECT_EQ(events[1].character, 0x65E5u);
    EXPECT_EQ(events[2].character, uint32_t{'x'});
    EXPECT_EQ(events[2].key, 0);
}

TEST_F(WindowEvents, MovesMergeUpToTheNextPress)
{
    // Seven events go in and five come out. The three moves become one at the last position, the
    // two equal presses both stay, and the move after them starts anew.
    Move(1, 1);
    Move(2, 5);
    Move(30, 40);
    Press(SDL_BUTTON_LEFT, 30, 40);
    Press(SDL_BUTTON_LEFT, 30, 40);
    Press(SDL_BUTTON_RIGHT, 31, 41);
    Move(7, 8);
    const std::vector<T_WINDOW_EVENT> events = Take();
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[0].kind, WindowEventKind::MouseMove);
    EXPECT_EQ(events[0].x, 30);
    EXPECT_EQ(events[0].y, 40);
    EXPECT_TRUE(events[1].down && events[2].down);
    // SDL numbers the right button 3, so the host's own numbering differs.
    EXPECT_EQ(events[3].button, 2);
    EXPECT_EQ(events[4].x, 7);

    int32_t x, y;
    // The position follows the moves that have been taken, here the last one.
    GetHostCursorPosition(&x, &y);
    EXPECT_EQ(x, 7);
    EXPECT_EQ(y, 8);
}

TEST_F(WindowEvents, TheCloseButtonAndASignalAreToldApart)
{
    SDL_Event button{};
    button.type         = SDL_WINDOWEVENT;
    button.window.event = SDL_WINDOWEVENT_CLOSE;
    SDL_PushEvent(&button);
    // raise returns only after the handler has run, so the request is waiting before Take begins.
    // With no handler, the signal would end the test program.
    raise(SIGTERM);
    const std::vector<T_WINDOW_EVENT> events = Take();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].kind, WindowEventKind::Close);
    EXPECT_EQ(events[1].kind, WindowEventKind::Terminate);
    EXPECT_FALSE(events[1].active);
}

// The window is the main thread's: others only leave word.
TEST_F(WindowEvents, CallsFromOtherThreadsWaitForTheMainThread)
{
    SDL_Window* window = static_cast<SDL_Window*>(GetHostWindowHandle());
    std::thread([] { PlaceHostWindow(320, 200, false); }).join();
    int32_t w, h;
    // The host answers with the new size at once, while SDL's window keeps its old one until the
    // main thread next takes events.
    GetHostWindowSize(&w, &h);
    EXPECT_EQ(w, 320);
    SDL_GetWindowSize(window, &w, &h);
    EXPECT_NE(h, 200);

    Take();
    SDL_GetWindowSize(window, &w, &h);
    EXPECT_EQ(h, 200);
}

// Chosen for a monitor that is unplugged now, a picture still shows as a whole and in its shape.
TEST_F(WindowEvents, APictureLargerThanTheScreenFitsOntoIt)
{
    SDL_Rect screen;
    ASSERT_EQ(SDL_GetDisplayUsableBounds(0, &screen), 0);
    // The shape is 3:1 and three times too wide. On a screen 1000 wide, 3000x1000 is asked for.
    PlaceHostWindow(3 * screen.w, screen.w, false);
    const T_HOST_PLACE shown = GetHostPicturePlace();
    EXPECT_LT(shown.w, screen.w);
    // Rounding the height by one pixel shifts the product by three, hence the tolerance.
    EXPECT_NEAR(shown.w, 3 * shown.h, 3);
}

// A laptop beside a larger monitor, two alike with a dock on the first, and one above the other.
TEST(Screens, APictureLiesWhollyWhereItShowsLargest)
{
    // Each area is the whole screen followed by the part that bars leave free. The laptop's bar
    // takes 30 rows, 768 - 738.
    const T_SCREEN_AREA laptop{{0, 0, 1366, 768}, {0, 30, 1366, 738}}, beside{{1366, 0, 1920, 1080}, {1366, 30, 1920, 1050}};
    const T_SCREEN_AREA docked{{0, 0, 1920, 1080}, {70, 0, 1850, 1080}}, second{{1920, 0, 1920, 1080}, {1920, 0, 1920, 1080}};
    const T_SCREEN_AREA third{{3840, 0, 1920, 1080}, {3840, 0, 1920, 1080}}, above{{0, -1080, 1920, 1080}, {0, -1080, 1920, 1080}};
    // 1280x720 fits on both of the first two screens and stays on the first. 1600x900 is wider
    // than the laptop's 1366 and goes to the monitor. 3840x1080 fits on no single screen but spans
    // two that touch, from x = 1920, at full size.
    const struct
    {
        std::vector<T_SCREEN_AREA> screens;
        int                        width, height;
        SDL_Rect                   area;
        bool                       keepsSize;
    } cases[] = {
        {{laptop, beside}, 1280, 720, laptop.free, true},    {{laptop, beside}, 1600, 900, beside.free, true},
        {{laptop, beside}, 2560, 1440, beside.free, false},  {{docked, second}, 1920, 1080, docked.free, false},
        {{docked, above}, 2560, 1440, docked.free, false},   {{second, third}, 3840, 1080, {1920, 0, 3840, 1080}, true},
    };
    for (const auto& test : cases)
    {
        const SDL_Rect place = PlaceOnScreens(test.screens, test.width, test.height);
        SDL_Rect       seen;
        // The common part equals the place only if the place lies wholly inside the area. An empty
        // place fails too.
        EXPECT_TRUE(SDL_IntersectRect(&place, &test.area, &seen) && SDL_RectEquals(&seen, &place)) << test.width << ": " << place.x;
        EXPECT_EQ(place.w == test.width, test.keepsSize) << test.width;
    }
}

// As 1280x720 on a laptop's screen: the last column would show what the card's memory happens to hold.
TEST_F(WindowEvents, APictureLeavesNoSingleLineOfItsWindow)
{
    PlaceHostWindow(640, 360, false);
    SDL_SetWindowSize(static_cast<SDL_Window*>(GetHostWindowHandle()), 1366, 768);
    // The height allows a scale of 768 / 360, about 2.133, which makes the width 1365.3. Cut to
    // 1365 it would leave a column over, so it has to fill all 1366.
    EXPECT_EQ(GetHostPicturePlace().w, 1366);
}

TEST_F(WindowEvents, ThePointerStaysWhereItIsPutInAnEnlargedPicture)
{
    PlaceHostWindow(320, 200, false);
    SDL_SetWindowSize(static_cast<SDL_Window*>(GetHostWindowHandle()), 480, 300);
    // The window is 1.5 times the picture, so 101 lies at 151.5. Cut to 151 and divided again,
    // that is 100.7 and would come back as 100; the rounding must bring back the very number that
    // was set.
    SetHostCursorPosition(101, 51);
    // Any motion event that the placing caused is handled here, before the position is read.
    Take();
    int32_t x, y;
    GetHostCursorPosition(&x, &y);
    EXPECT_EQ(x, 101);
    EXPECT_EQ(y, 51);
}
