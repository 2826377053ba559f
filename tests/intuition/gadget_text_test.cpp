// Text fields and the text editor.
#include "gadget_context.h"
#include "intuition/application/application.h"
#include "intuition/application/command.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace
{
// Drives text gadgets with keys, clicks and drags as a user would, then compares the resulting
// text, clipboard, scroll position and reports. The string gadget edits the caller's buffer in
// place, so its tests read m_text directly and sometimes change it behind the field's back. The
// editor is read through Text() instead, which joins its lines with \r\n. A field or editor that
// was just added takes the keys that follow without a click, so the tests add one and start typing
// at its front. Text is UTF-8, and many expectations depend on a character being longer than a
// byte.
class cStringTest : public cGadgetTest
{
protected:
    // The field works on m_text itself, so a second field in the same test overwrites the text of
    // the first and shares it from then on. Two limits apply: max counts characters, size counts
    // bytes with the terminator.
    t_gadget* AddField(const char* text, uint32_t flags = 0, int32_t max = 40, uint32_t size = ROOM, int16_t width = 200)
    {
        // The text must be in the buffer before the gadget is made, because the gadget gets only
        // the pointer and the size.
        snprintf(m_text, sizeof(m_text), "%s", text);
        return Add("Field", {.x = 10, .y = 10, .type = GADGET_TYPE_STRING, .base_width = width, .item_code = ITEM, .max = max,
                             .flags = flags,
                             .type_data = m_text, .data_size = size});
    }

    // The cursor starts at the front.
    void Keys(std::initializer_list<uint16_t> keys, uint16_t qualifiers = 0)
    {
        for (const uint16_t key : keys)
            Key(key, qualifiers);
    }

    static constexpr uint32_t ROOM = 64;

    // One byte larger than the largest size a field is given, so that a test can put a guard byte
    // at m_text[size] even when size is ROOM.
    char m_text[ROOM + 1] = {};
};

TEST_F(cStringTest, EditsByWholeCharacters)
{
    AddField("Zoé");
    Key(KEY_END);
    Type(" €1");
    EXPECT_STREQ(m_text, "Zoé €1");
    // Left steps over the 1. Three backspaces then take €, the blank and é, which are three, one
    // and two bytes long; working by bytes would leave broken characters behind.
    Keys({KEY_LEFT, KEY_BACKSPACE, KEY_BACKSPACE, KEY_BACKSPACE});
    EXPECT_STREQ(m_text, "Zo1");
    Keys({KEY_HOME, KEY_DELETE});
    EXPECT_STREQ(m_text, "o1");
}

TEST_F(cStringTest, TypingReplacesTheSelection)
{
    t_gadget* field = AddField("one two three");
    Key(KEY_END);
    // Selects backwards from the end to the front, so the one letter typed next replaces all
    // thirteen characters.
    Key(KEY_HOME, QUALIFIER_SHIFT);
    Type("é");
    EXPECT_STREQ(m_text, "é");

    // This field lies exactly where the first one does and uses the same m_text, so the older
    // pointer still serves to aim the double click.
    AddField("one two three");
    DoubleClickOn(field, 30, 6);          // the whole word under the pointer
    Type("2");
    EXPECT_STREQ(m_text, "one 2 three");
}

// Capacities in bytes, terminator included.
TEST_F(cStringTest, NeverHoldsMoreThanFits)
{
    struct T_CASE
    {
        const char* typed;
        int32_t     max;
        uint32_t    size;
        const char* expected;
    };
    // A character that does not fit whole is dropped whole: "éèà" needs six bytes, so size 6, with
    // one byte gone for the terminator, holds only "éè". With max 2 and plenty of room it is the
    // character count that stops the typing. Size 1 has room for the terminator alone.
    const T_CASE cases[] = {
        {"abcdef", 40, 5, "abcd"}, {"éèà", 40, 5, "éè"}, {"éèà", 40, 6, "éè"},
        {"aé", 40, 3, "a"},        {"éèà", 2, 64, "éè"}, {"a", 40, 1, ""},
    };
    for (const T_CASE& test : cases)
    {
        t_gadget* field = AddField("", 0, test.max, test.size);
        // Leaves m_text[0] as the terminator of the empty text and fills the rest. The field has
        // to write its own terminator after each edit, or the comparison would run on into the
        // marks.
        memset(m_text + 1, '#', sizeof(m_text) - 1);
        Type(test.typed);
        EXPECT_STREQ(m_text, test.expected);
        // The first byte past the size the field was given must still hold its mark.
        EXPECT_EQ(m_text[test.size], '#');

        memset(m_text + 1, '#', sizeof(m_text) - 1);
        // Empties the text from outside while the field is in use. The paste must then give the
        // same result as the typing did, although the cursor was last moved by that typing.
        m_text[0]        = 0;
        // The length is larger than any of these strings, so the terminator has to end the text.
        T_CLIP_TEXT text = {.text = const_cast<char*>(test.typed), .length = 100};
        ClipBoardAction(CLIP_COPY, &text, CLIP_TEXT);
        Key(KEY_CTRL_V);
        EXPECT_STREQ(m_text, test.expected);
        EXPECT_EQ(m_text[test.size], '#');
        // The next round adds its own field at the same place, with other limits.
        RemoveGadget(m_window, field);
    }
}

TEST_F(cStringTest, CutsCopiesAndPastes)
{
    AddField("one two");
    Key(KEY_HOME);
    // Four steps with Shift select "one " including its blank. Cutting leaves "two", and the two
    // pastes at the end append the blank each time.
    for (int i = 0; i < 4; ++i)
        Key(KEY_RIGHT, QUALIFIER_SHIFT);
    Keys({KEY_CTRL_X, KEY_END, KEY_CTRL_V, KEY_CTRL_V});
    EXPECT_STREQ(m_text, "twoone one ");
    // Shows that a paste leaves the cursor behind the inserted text and nothing selected;
    // otherwise the mark would land elsewhere or replace the paste.
    Type("!");
    EXPECT_STREQ(m_text, "twoone one !");
}

TEST_F(cStringTest, SecretTextStaysInItsField)
{
    // Something known must be on the clipboard first, so that a copy or cut that gets through
    // shows as a change. The cut must not delete the text either.
    T_CLIP_TEXT text = {.text = const_cast<char*>("old"), .length = 3};
    ClipBoardAction(CLIP_COPY, &text, CLIP_TEXT);
    AddField("password", GADGET_FLAGS_SECRET);
    Key(KEY_END, QUALIFIER_SHIFT);
    Keys({KEY_CTRL_C, KEY_CTRL_X});
    EXPECT_STREQ(GetClipboardText(), "old");
    EXPECT_STREQ(m_text, "password");
}

TEST_F(cStringTest, DragBeyondTheEdgesSelectsToTheEnds)
{
    t_gadget* empty = AddField("");
    // With no characters to hit, a drag out of the left side must still leave the field ready to
    // type into.
    Drag(empty->screen.x + 10, empty->screen.y + 5, empty->screen.x - 50, empty->screen.y + 5);
    Type("a");
    EXPECT_STREQ(m_text, "a");

    t_gadget* field = AddField("some text");
    // The press is still inside the field, which is 200 wide, but right of the text, and counts as
    // the end of the text. Dragging back to the front therefore selects everything.
    Drag(field->screen.x + 190, field->screen.y + 5, field->screen.x + 1, field->screen.y + 5);
    Key(KEY_DELETE);
    EXPECT_STREQ(m_text, "");
}

TEST_F(cStringTest, ScrollsToItsCursor)
{
    t_gadget*              field  = AddField("a text that is much wider than the field", 0, 60, ROOM, 60);
    const T_STRING_GADGET* string = StringOf(field);
    Key(KEY_END);
    // The text has 40 characters and the field is only 60 wide, so more than half of them must
    // have scrolled out on the left.
    EXPECT_GT(string->firstVisible, 20);
    Key(KEY_HOME);
    EXPECT_EQ(string->firstVisible, 0);
    Key(KEY_END);
    m_text[5] = 0;                                  // the application may shorten it at any time
    Key(KEY_END);
    EXPECT_EQ(string->firstVisible, 0);
    Type("!");
    // The cursor has followed the shortened text to position 5 instead of staying at 40, so the
    // mark joins directly.
    EXPECT_STREQ(m_text, "a tex!");

    strcpy(m_text, "a text that is much wider");
    Key(KEY_END);
    strcpy(m_text, "1234567");                      // fits, and reaches farther than the first that was seen
    // No key is sent here: an ordinary pass alone has to notice the shorter text and bring the
    // view back to its front.
    Pass();
    EXPECT_EQ(string->firstVisible, 0);
}

TEST_F(cStringTest, OneThatTellsItsEndReportsWhatWasTypedHoweverItIsLeft)
{
    t_gadget* field = AddField("");
    t_gadget* other = Add("Other", {.x = 10, .y = 60, .type = GADGET_TYPE_BUTTON, .base_width = 80, .item_code = ITEM + 1});
    // With this flag the field reports ACT_LMOUSE_DBL when it is left, provided that something was
    // typed since.
    StringOf(field)->flags |= STRING_TELLS_END;

    APPLICATION_STATE state{};
    state.window = _IntBase.activeWindow;
    InitList(&state.commands, "Commands", FreeAppCommand, 0);
    RegisterAppCommand(&state, "Save", "", ITEM + 2, KEY_F2, 0);
    const T_KEY_MSG             save{.key = KEY_F2};
    // Four ways to lose the field: a click on another gadget, Tab, an application command started
    // by its key, and a new window.
    const std::function<void()> ways[] = {[&] { ClickOn(other); }, [&] { Key(KEY_TAB); },
                                          [&] { ExecuteAppCommand(&state, nullptr, &save); }, [&] { Open("elsewhere", {700, 100, 50, 50}); }};
    for (const auto& leave : ways)
        for (const bool isTyped : {true, false})
        {
            ClickOn(field);
            if (isTyped)
                Type("2");
            // A click within the field that already has the focus is not leaving it, so nothing
            // may be reported yet.
            ClickOn(field);
            EXPECT_THAT(Reports(), IsEmpty());
            leave();
            // Value() turns the matcher into a bool, so one line checks both that the report comes
            // after typing and that it stays away without. Contains is needed because the other
            // button reports too.
            EXPECT_EQ(testing::Value(Reports(), testing::Contains(Pair(ITEM, ACT_LMOUSE_DBL))), isTyped);
        }
    // The list sits in the local state, so its command is released before that goes out of scope.
    EmptyList(&state.commands, sizeof(t_App_Command));
}

TEST_F(cStringTest, ReportsActivationAndLeavesOtherKeysAlone)
{
    // Enter reports as a double click and each typed character as a press. The é gives one report
    // although it is two bytes long.
    AddField("text", GADGET_FLAGS_REPORT_DRAG)->actionMask = ACT_LMOUSE_DBL | ACT_LMOUSE_DOWN;
    Key(KEY_ENTER);
    Type("é");
    EXPECT_THAT(Reports(), ElementsAre(Pair(ITEM, ACT_LMOUSE_DBL), Pair(ITEM, ACT_LMOUSE_DOWN)));
    Key(KEY_ESCAPE);
    // The field has no use for Escape, so the key reaches the window as an ordinary key message.
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"window", KEY_ESCAPE, ACT_KEY}));
}

// --- The editor

class cEditorTest : public cGadgetTest
{
protected:
    t_gadget* AddEditor(const char* text, uint32_t flags = 0)
    {
        m_editor = Add("Editor", {.x = 10, .y = 10, .type = GADGET_TYPE_TEXT_EDITOR, .base_height = 100, .base_width = 200,
                                  .item_code = ITEM, .flags = flags,
                                  .type_data = const_cast<char*>(text)});
        // Set once the gadget exists, since the flag belongs to the editor data that Add creates.
        TextEditorOf(m_editor)->flags |= EDITOR_LINE_BREAK;
        return m_editor;
    }

    std::string Text() const { return ReadEditorText(TextEditorOf(m_editor)->editor); }

    void Keys(std::initializer_list<uint16_t> keys, uint16_t qualifiers = 0)
    {
        for (const uint16_t key : keys)
            Key(key, qualifiers);
    }

    // The editor added last, which Text() reads; null until AddEditor() has run.
    t_gadget* m_editor = nullptr;
};

TEST_F(cEditorTest, EditsLinesByWholeCharacters)
{
    AddEditor("é1\r\nzwei");
    Keys({KEY_END, KEY_DELETE});                    // joins the lines
    EXPECT_EQ(Text(), "é1zwei");
    // Right passes é in one step and Enter splits the line there. The first backspace joins the
    // two halves again and the second removes é.
    Keys({KEY_HOME, KEY_RIGHT, KEY_ENTER, KEY_BACKSPACE, KEY_BACKSPACE});
    EXPECT_EQ(Text(), "1zwei");
    Type("über");
    EXPECT_EQ(Text(), "über1zwei");
    Key(KEY_LEFT, QUALIFIER_CTRL | QUALIFIER_SHIFT);
    Key(KEY_DELETE);
    EXPECT_EQ(Text(), "1zwei");
}

TEST_F(cEditorTest, EveryKindOfLineEndCountsOnce)
{
    AddEditor("");
    // The pairs \r\n and \n\r each end one line, a single \n ends one, and \n\n ends two, which
    // leaves an empty line between d and e.
    T_CLIP_TEXT text = {.text = const_cast<char*>("a\r\nb\n\rc\nd\n\ne"), .length = 100};
    ClipBoardAction(CLIP_COPY, &text, CLIP_TEXT);
    Key(KEY_CTRL_V);
    EXPECT_EQ(Text(), "a\r\nb\r\nc\r\nd\r\n\r\ne");
}

TEST_F(cEditorTest, TypingBeyondTheEndPadsTheLine)
{
    AddEditor("\r\nx");
    const int32_t blank = GetCharWidth(m_editor->font, ' ');
    // Aims ten blank widths into the empty first line. The letter typed there must be preceded by
    // ten real blanks.
    ClickOn(m_editor, 3 + 10 * blank + 1, 6);
    Type("a");
    EXPECT_EQ(Text(), "          a\r\nx");
}

// The last blank beside the edge, too: a click there must not push short lines out of view.
TEST_F(cEditorTest, AClickLeavesTheViewWhereItIs)
{
    AddEditor("short");
    ClickOn(m_editor, m_editor->screen.w - 2, 6);
    EXPECT_EQ(TextEditorOf(m_editor)->editor->view.column, 0);
}

// However one gets to the end, the text still fills the view.
TEST_F(cEditorTest, ScrollsNoFurtherThanItsLastPage)
{
    AddEditor("1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n13\n14\n15");
    const T_TEXT_EDITOR* editor = TextEditorOf(m_editor)->editor;
    Key(KEY_CTRL_END);
    // The top line when the last page fills the view; the ways down tried below may not go beyond
    // it.
    const int32_t lastPage = editor->view.line;
    Key(KEY_CTRL_HOME);
    Keys({KEY_PAGE_DOWN, KEY_PAGE_DOWN, KEY_PAGE_DOWN});
    EXPECT_EQ(editor->view.line, lastPage);
    // Lines count from 0, so 14 is the last of the fifteen.
    EXPECT_EQ(editor->cursor.line, 14);
    // Ctrl with Down scrolls the view, which already stands at its last page, so none of these
    // steps may move it.
    for (int i = 0; i < 15; ++i)
        Key(KEY_DOWN, QUALIFIER_CTRL);
    EXPECT_EQ(editor->view.line, lastPage);
}

TEST_F(cEditorTest, WordKeysStopAtSeparators)
{
    AddEditor("one  two=three");
    std::vector<int32_t> columns;
    const auto           walk = [&](uint16_t key, int steps)
    {
        columns.clear();
        while (steps-- > 0)
        {
            Key(key, QUALIFIER_CTRL);
            columns.push_back(TextEditorOf(m_editor)->editor->cursor.column);
        }
        return columns;
    };
    // Blanks are skipped together with the word before them, while the = is a stop of its own: 5
    // is "two", 8 the sign, 9 "three" and 14 the end. The walk to the left starts where this one
    // stopped, so the order of the two checks matters.
    EXPECT_THAT(walk(KEY_RIGHT, 4), ElementsAre(5, 8, 9, 14));
    EXPECT_THAT(walk(KEY_LEFT, 4), ElementsAre(9, 8, 5, 0));
}

TEST_F(cEditorTest, SixtyThreeEditsCanBeUndone)
{
    AddEditor("");
    for (int i = 0; i < 65; ++i)
        Type("x");
    for (int i = 0; i < 63; ++i)
        Key(KEY_CTRL_Z);
    // 65 edits less 63 steps leave two letters. One more undo finds nothing to take back and must
    // change nothing.
    EXPECT_EQ(Text(), "xx");
    Key(KEY_CTRL_Z);
    EXPECT_EQ(Text(), "xx");
    // More redo steps than there are to repeat; the last seven must do nothing.
    for (int i = 0; i < 70; ++i)
        Key(KEY_CTRL_Y);
    EXPECT_EQ(Text(), std::string(65, 'x'));
}

// Its copies would take all memory.
TEST_F(cEditorTest, ALongTextHasFewerSteps)
{
    const std::string text(10 << 20, '-');
    AddEditor(text.c_str());
    Type("abcdef");
    for (int i = 0; i < 6; ++i)
        Key(KEY_CTRL_Z);
    // Only four of the six letters can be taken back from a text of ten million characters. A
    // plain comparison is used because EXPECT_EQ would print both texts when it fails.
    EXPECT_TRUE(Text() == "ab" + text);
}

// Far enough for hours, were the view to look for it from the start.
TEST_F(cEditorTest, GoesToTheEndOfAFileThatIsOneLine)
{
    constexpr int32_t LENGTH = 4 << 20;

    // The string is a temporary that ends with this statement, so the editor must not depend on it
    // afterwards.
    AddEditor(std::string(LENGTH, 'x').c_str());
    Key(KEY_END);
    // The view starts some characters left of the end, by as many as fit into its width, hence the
    // tolerance.
    EXPECT_NEAR(TextEditorOf(m_editor)->editor->view.column, LENGTH, 100);
}

TEST_F(cEditorTest, AnEditEndsWhatCouldBeRedone)
{
    AddEditor("");
    Type("abc");
    Keys({KEY_CTRL_Z, KEY_CTRL_Z});
    // Two undos left "a". This edit drops the undone b and c, so the redo keys that follow have
    // nothing to bring back.
    Type("é");
    Keys({KEY_CTRL_Y, KEY_CTRL_Y});
    EXPECT_EQ(Text(), "aé");
    Keys({KEY_CTRL_Z, KEY_CTRL_Z});
    EXPECT_EQ(Text(), "");
}

TEST_F(cEditorTest, CommentKeyTogglesTheMark)
{
    // A line that begins with only one slash counts as marked and loses it. The cursor is at the
    // end of the line, which shows that the mark goes to the front regardless.
    for (const auto& [before, after] : {std::pair{"LAPS 4", "//LAPS 4"}, {"//LAPS 4", "LAPS 4"}, {"/LAPS 4", "LAPS 4"}})
    {
        AddEditor(before);
        Keys({KEY_END, KEY_CTRL_3});
        EXPECT_EQ(Text(), after);
    }
}

TEST_F(cEditorTest, SelectionAcrossLinesIsCopiedAndReplaced)
{
    AddEditor("first\r\nsecond\r\nthird");
    Keys({KEY_RIGHT, KEY_RIGHT});
    // The selection runs from column 2 of the first line to column 2 of the third, so the cut
    // leaves "fi" and "ird" joined in one line.
    Keys({KEY_DOWN, KEY_DOWN}, QUALIFIER_SHIFT);
    Key(KEY_CTRL_X);
    EXPECT_EQ(Text(), "fiird");
    EXPECT_STREQ(GetClipboardText(), "rst\r\nsecond\r\nth");
    Keys({KEY_CTRL_V});
    EXPECT_EQ(Text(), "first\r\nsecond\r\nthird");

    AddEditor("secret", GADGET_FLAGS_SECRET);
    Key(KEY_END, QUALIFIER_SHIFT);
    Keys({KEY_CTRL_C, KEY_CTRL_X});
    // The clipboard still holds the cut from the first half of the test, so the secret text did
    // not reach it.
    EXPECT_STREQ(GetClipboardText(), "rst\r\nsecond\r\nth");
    EXPECT_EQ(Text(), "secret");
}

TEST_F(cEditorTest, TakesTheLettersThatOpenMenus)
{
    // Although created as GADGET_TYPE_TEXT_EDITOR, the gadget carries the type of a string field,
    // so gadgetType does not tell the two apart.
    EXPECT_EQ(AddEditor("")->gadgetType, GADGET_TYPE_STRING);
    T_MENU_HANDLER* strip = NewMenuHandler(m_window);
    NewMenuObject(strip, "File", {.icon = -1, .hotKey = 'F'});
    Type("F");
    EXPECT_EQ(Text(), "F");
}
}
