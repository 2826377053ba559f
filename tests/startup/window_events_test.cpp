// Keys of the host window on their way to the interface.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "exec/Platform/main_thread.h"
#include "host/window/window.h"
#include "intuition/input/host_event.h"
#include "intuition/intuition_base.h"

namespace
{
using Message = std::pair<uint16_t, uint16_t>;      // key code, qualifiers

constexpr uint16_t DOWN = QUALIFIER_KEYBOARD | QUALIFIER_DOWN;
constexpr uint16_t UP   = QUALIFIER_KEYBOARD | QUALIFIER_UP;

// Sends key events through MainWindowProc, as the host window would, and reads what arrives in the
// key buffer of _IntBase. Both the buffer and the keyboard flags are global, so each test sets
// them up anew.
class WindowKeys : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_TRUE(InitRBuffer(&_IntBase.keys, 16, sizeof(T_KEY_MSG)));
        // A test may end with a modifier still held, which would change the codes of the next one.
        SetKeyboardFlags(0);
    }
    void TearDown() override { FreeRBuffer(&_IntBase.keys); }

    static void Press(uint16_t key, uint32_t character = 0, bool extended = false) { Send(key, character, extended, true); }
    static void Release(uint16_t key, uint32_t character = 0, bool extended = false) { Send(key, character, extended, false); }
    static void Send(uint16_t key, uint32_t character, bool extended, bool down)
    {
        const T_WINDOW_EVENT event{.kind = WindowEventKind::Key, .down = down, .key = key, .extended = extended, .character = character};
        MainWindowProc(&event);
    }

    static std::vector<Message> Posted()
    {
        std::vector<Message> messages;
        while (KeyMessagePending())
        {
            Message message;
            GetKeyMessage(&message.first, &message.second);
            messages.push_back(message);
        }
        return messages;
    }
};
}

TEST_F(WindowKeys, ModifiersChooseTheCode)
{
    // Function keys count up from 266, and Control or Alt don't change that: Control+F12 gives 266
    // + 11 = 277, Alt+F4 gives 266 + 3 = 269. Shift moves F1 to 350.
    const struct
    {
        uint16_t modifier, key, code;
    } cases[] = {
        {0, HOST_KEY_F1, 266},              {HOST_KEY_SHIFT, HOST_KEY_F1, 350},       {HOST_KEY_CONTROL, HOST_KEY_F1 + 11, 277},
        {HOST_KEY_SHIFT, HOST_KEY_INSERT, 328}, {HOST_KEY_CONTROL, HOST_KEY_INSERT, 327}, {HOST_KEY_CONTROL, HOST_KEY_HOME, 329},
        {HOST_KEY_CONTROL, HOST_KEY_A, 281}, {HOST_KEY_CONTROL, HOST_KEY_NUMPAD_0 + 9, 322}, {HOST_KEY_ALT, HOST_KEY_F1 + 3, 269},
        {0, HOST_KEY_DOWN, 263},            {HOST_KEY_SHIFT, HOST_KEY_DELETE, 265},
    };
    for (const auto& test : cases)
    {
        if (test.modifier)
            Press(test.modifier);
        Press(test.key);
        if (test.modifier)
            Release(test.modifier);
        // The modifier's own press and release must post nothing. Posted also empties the buffer
        // for the next case.
        const std::vector<Message> posted = Posted();
        ASSERT_EQ(posted.size(), 1u) << test.code;
        EXPECT_EQ(posted[0].first, test.code);
    }
}

TEST_F(WindowKeys, CharactersArriveAsMarkedBytes)
{
    // A character arrives as its UTF-8 bytes. Each carries 0x0200, the first also 0x0400 and the
    // last also 0x0800, so a single byte has 0x0E00 and the middle one of three only 0x0200.
    Press(HOST_KEY_A, 'a');
    Release(HOST_KEY_A, 'a');
    Press(HOST_KEY_A + 4, 0xE9);
    Press(0, 0x20AC);
    EXPECT_THAT(Posted(), testing::ElementsAre(Message{'a', DOWN | 0x0E00}, Message{'a', UP | 0x0E00}, Message{0xC3, DOWN | 0x0600},
                                               Message{0xA9, DOWN | 0x0A00}, Message{0xE2, DOWN | 0x0600}, Message{0x82, DOWN | 0x0200},
                                               Message{0xAC, DOWN | 0x0A00}));
}

// Shortcuts are letters of the Latin alphabet, which a Russian keyboard doesn't type.
TEST_F(WindowKeys, LettersOfAnotherAlphabetKeepTheirCommands)
{
    constexpr uint32_t CYRILLIC_ER = 0x440, E_ACUTE = 0xE9;
    // For a Cyrillic letter the key decides, with Shift for the capital. An accented Latin letter
    // keeps its own command, the last of its bytes C3 A9, whichever key types it.
    const struct
    {
        uint16_t modifier, key;
        uint32_t character;
        uint16_t command;
    } cases[] = {
        {0, HOST_KEY_A + 7, CYRILLIC_ER, 'h'}, {HOST_KEY_SHIFT, HOST_KEY_A + 7, CYRILLIC_ER, 'H'}, {0, HOST_KEY_A + 7, 'h', 'h'},
        {0, HOST_KEY_0 + 2, E_ACUTE, 0xA9},    {HOST_KEY_ALT, HOST_KEY_A + 4, E_ACUTE, 0xA9},
    };
    for (const auto& test : cases)
    {
        // The modifiers of a case are not released, so Shift would otherwise reach the next one.
        SetKeyboardFlags(0);
        if (test.modifier)
            Press(test.modifier);
        Press(test.key, test.character);
        T_KEY_MSG last;
        // Keeps the last message, the final byte of a longer character. This counts on a failed
        // take leaving the variable as it was.
        while (TakeFromRBuffer(&_IntBase.keys, &last))
            ;
        EXPECT_EQ(CommandOf(last), test.command);
    }
}

TEST_F(WindowKeys, ShiftIsHeldUntilBothAreReleased)
{
    Press(HOST_KEY_SHIFT);
    // The extended flag tells the second Shift from the first, so the release of one must not
    // clear the qualifier.
    Press(HOST_KEY_SHIFT, 0, true);
    Release(HOST_KEY_SHIFT);
    EXPECT_TRUE(GetKeyboardFlags() & QUALIFIER_SHIFT);
    Release(HOST_KEY_SHIFT, 0, true);
    EXPECT_FALSE(GetKeyboardFlags() & QUALIFIER_MODIFIERS);
}

TEST_F(WindowKeys, AHeldKeyRepeatsInThePreferredTimes)
{
    constexpr Message REPEATED = {'a', DOWN | QUALIFIER_REPEATED | 0x0E00};
    const auto        pump     = [] { PumpWindowsMessage(); return Posted(); };
    _IntBase.prefs.keyDelay    = UINT16_MAX;
    Press(HOST_KEY_A, 'a');
    // Takes the message of the press itself away, so that the pump shows repeats only.
    Posted();
    EXPECT_THAT(pump(), testing::IsEmpty());

    // With no delay at all, each pump still gives one repeat, not a flood.
    _IntBase.prefs.keyDelay = _IntBase.prefs.keyRepeat = 0;
    Press(HOST_KEY_A, 'a');
    Posted();
    EXPECT_THAT(pump(), testing::ElementsAre(REPEATED));
    EXPECT_THAT(pump(), testing::ElementsAre(REPEATED));
    Release(HOST_KEY_A, 'a');
    Posted();
    EXPECT_THAT(pump(), testing::IsEmpty());
}

// Alt+Tab takes the release away: Alt must not stay down, or the next F4 closes a window.
TEST_F(WindowKeys, LosingTheFocusReleasesModifiers)
{
    Press(HOST_KEY_ALT);
    const T_WINDOW_EVENT lost{.kind = WindowEventKind::FocusLost};
    MainWindowProc(&lost);
    EXPECT_FALSE(GetKeyboardFlags() & QUALIFIER_MODIFIERS);
    EXPECT_EQ(MainLoop.windowActive, 0u);
}

TEST(WindowEvents, CloseRequestStopsTheEngine)
{
    // Set first, since a 0 from before would let the check pass without the event.
    MainLoop.running = 1;
    const T_WINDOW_EVENT close{.kind = WindowEventKind::Close};
    MainWindowProc(&close);
    EXPECT_EQ(MainLoop.running, 0u);
}
