// Clip rectangles, preferences, extensions, requesters, docks, dividers, clipboard, undo history and value graphs.
#include <cstring>

#include "interface_context.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Adds nothing to the interface fixture but a name of its own for these tests. Helpers that need
// no interface, such as BoundValue, the undo history and the graphs, are tested with plain TEST
// instead.
class cPartsTest : public cInterfaceTest
{
};

// --- Clips and sizes

TEST_F(cPartsTest, ClipStaysOnTheScreenAndInsideTheWindow)
{
    // Both corners lie outside the screen of 1024 by 768, so all four edges are pulled back to it.
    ClipWindow(-10, -10, 5000, 5000);
    EXPECT_EQ(WindowClip.window.x0, 0);
    EXPECT_EQ(WindowClip.window.y0, 0);
    EXPECT_EQ(WindowClip.window.x1, 1024);
    EXPECT_EQ(WindowClip.window.y1, 768);

    ClipWindow(100, 100, 200, 200);
    // Across, 20 to 50 lies wholly left of the window's 100 to 200; the clip becomes empty at 100
    // rather than reversed. Down, 150 to 400 is cut to 150 to 200.
    ClipInsideWindow(20, 150, 50, 400);
    EXPECT_EQ(WindowClip.current.x0, 100);
    EXPECT_EQ(WindowClip.current.x1, 100);
    EXPECT_EQ(WindowClip.current.y0, 150);
    EXPECT_EQ(WindowClip.current.y1, 200);
}

TEST(Bounds, FirstLineKeepsTheCursorInView)
{
    for (const auto& [value, first] : {std::pair{5, 1}, std::pair{2, 0}, std::pair{15, 10}, std::pair{25, 19}})
        EXPECT_EQ(BoundValue(value, 10, 20, 4), first) << value;
}

TEST_F(cPartsTest, ColoursContrastWithTheirReference)
{
    // A colour that already stands out from its reference comes back unchanged.
    EXPECT_EQ(ContrastColourI(0xFFFFFFFF, 0xFF000000), 0xFFFFFFFFu);
    EXPECT_EQ(ContrastColourI(0xFF808080, 0xFF7F7F7F), 0x007F7F7Fu);
}

TEST_F(cPartsTest, ResettingThePreferencesKeepsFontsAndIcons)
{
    const T_INTUITION_PREFS before = _IntBase.prefs;
    _IntBase.prefs.borderWidth     = 9;
    // The reset runs over preferences in use: plain values return to their defaults, while the
    // pointers to opened fonts have to survive, or the fonts would be lost to the interface.
    InitDefaultIntuitionPrefs(&_IntBase.prefs);
    EXPECT_EQ(_IntBase.prefs.borderWidth, 4);
    EXPECT_EQ(_IntBase.prefs.menuFont, before.menuFont);
    EXPECT_NE(_IntBase.prefs.menuFont, nullptr);
}

TEST_F(cPartsTest, ExtensionsBelongToTheFirstApplication)
{
    T_APPLICATION editor{}, viewer{};
    T_EXTENSION*  track = AddExtension("tti", 3, "Track", &editor);
    ASSERT_NE(track, nullptr);
    // Names are compared without regard to case. A second application gets the existing entry
    // back, and its icon 4 does not replace the 3.
    EXPECT_EQ(AddExtension("TTI", 4, "Other", &viewer), track);
    EXPECT_EQ(track->icon, 3);
    EXPECT_NE(AddExtension("1234567", 0, "", &editor), nullptr);
    // Seven characters are the longest name accepted; the eighth makes the call return null.
    EXPECT_EQ(AddExtension("12345678", 0, "", &editor), nullptr);
    // An extension whose application is gone stays registered and can still be found.
    track->application = nullptr;
    EXPECT_EQ(FindExtension("tti"), track);
    EXPECT_EQ(FindExtension("none"), nullptr);
}

// --- Messages

TEST_F(cPartsTest, MaskKeepsMessagesOut)
{
    // Made directly and without a mask, since Open would let nearly everything in.
    t_Window* window = NewWindow("a", {.rect = {0, 0, 50, 50}, .message = Record});
    TakeSent();
    for (uint32_t message = ACT_LOOSE_CONTEXT; message <= LAST_MASKED_MESSAGE + 1; ++message)
        SendWindowMessage(window, 0, message, nullptr);
    SendWindowMessage(window, 5, ACT_LMOUSE_UP, nullptr);
    // ACT_TERMINATE arrives whatever the mask says, and messages after LAST_MASKED_MESSAGE are not
    // subject to it. The click arrives because it carries an item, 5; the loop sent only item 0.
    EXPECT_THAT(TakeSent(),
                ElementsAre(T_SENT{"a", 0, ACT_TERMINATE}, T_SENT{"a", 0, LAST_MASKED_MESSAGE + 1}, T_SENT{"a", 5, ACT_LMOUSE_UP}));
}

// --- Message boxes

TEST_F(cPartsTest, EveryAnswerReachesTheOwnerAndGivesItFree)
{
    struct T_CASE
    {
        uint32_t item, message;         // what the box gets
        uint32_t answer;                // what the owner gets; 0 nothing
        uint32_t result;
        bool     cancelled;
    };
    // The message to the owner and the stored result are separate. Retry and closing the box tell
    // the owner but leave the result at 0, while Escape stores a cancel without telling the owner.
    // A double click in the second field counts as OK.
    const T_CASE cases[] = {
        {REQUESTER_ITEM_OK, ACT_LMOUSE_UP, ACT_REQUESTER_OK, ACT_REQUESTER_OK, false},
        {REQUESTER_ITEM_CANCEL, ACT_LMOUSE_UP, ACT_REQUESTER_CANCEL, ACT_REQUESTER_CANCEL, true},
        {REQUESTER_ITEM_ABORT, ACT_LMOUSE_UP, ACT_REQUESTER_ABORT, ACT_REQUESTER_ABORT, false},
        {REQUESTER_ITEM_RETRY, ACT_LMOUSE_UP, ACT_REQUESTER_RETRY, 0, false},
        {REQUESTER_ITEM_FIELD2, ACT_LMOUSE_DBL, ACT_REQUESTER_OK, ACT_REQUESTER_OK, false},
        {KEY_ESCAPE, ACT_KEY, 0, ACT_REQUESTER_CANCEL, true},
        {0, ACT_TERMINATE, ACT_REQUESTER_TERMINATE, 0, true},
    };
    for (const uint32_t kind : {uint32_t{BOX_MODAL}, uint32_t{BOX_MODAL | BOX_FREESTANDING}})
        for (const T_CASE& test : cases)
        {
            t_Window* owner = Open("owner", {100, 100, 200, 200});
            t_Window* box   = NewMsgBox(owner, "Question", "Save ?", BOX_YES_NO_CANCEL | kind, 42);
            ASSERT_TRUE(owner->state & WINDOW_BLOCKED);
            // While the first box is open the owner is blocked, and asking the same again gives
            // null instead of a second box.
            EXPECT_EQ(NewMsgBox(owner, "Question", "Save ?", BOX_YES_NO_CANCEL | kind, 42), nullptr);
            TakeSent();

            SendWindowMessage(box, test.item, test.message, nullptr);
            std::vector<T_SENT> answers = TakeSent();
            // Closing the box also sends ordinary window messages; those numbered below
            // ACT_REQUESTER_OK are not answers.
            std::erase_if(answers, [](const T_SENT& sent) { return sent.message < ACT_REQUESTER_OK; });
            std::vector<T_SENT> expected;
            if (test.answer)
                expected.push_back({"owner", 42, test.answer});
            EXPECT_EQ(answers, expected) << test.item;
            EXPECT_EQ(_IntBase.messageBoxResult, test.result) << test.item;
            EXPECT_FALSE(IsWindowOpen(box));
            // WINDOW_BLOCKED has to be gone in every case; WINDOW_CANCELLED stays behind only
            // after Cancel, Escape or closing.
            EXPECT_EQ(owner->state & (WINDOW_BLOCKED | WINDOW_CANCELLED), test.cancelled ? uint32_t{WINDOW_CANCELLED} : 0u) << test.item;
            EXPECT_EQ(IGetActiveWindow(), owner);
            RemoveWindow(owner);
        }
}

TEST_F(cPartsTest, TabGoesThroughABoxInTheOrderOfItsParts)
{
    // The first entry has the focus when the box opens, and each further one is reached by one
    // Tab. Each list ends with its first entry again, to show that the round closes.
    const std::pair<uint32_t, std::vector<uint32_t>> cases[] = {
        {BOX_OK, {REQUESTER_ITEM_OK, REQUESTER_ITEM_OK}},
        {BOX_YES_NO_CANCEL, {REQUESTER_ITEM_OK, REQUESTER_ITEM_ABORT, REQUESTER_ITEM_CANCEL, REQUESTER_ITEM_OK}},
        {BOX_TWO_FIELDS, {REQUESTER_ITEM_FIELD1, REQUESTER_ITEM_FIELD2, REQUESTER_ITEM_OK, REQUESTER_ITEM_CANCEL, REQUESTER_ITEM_FIELD1}},
    };
    for (const auto& [type, order] : cases)
    {
        t_Window*                 owner = Open("owner", {100, 100, 200, 200});
        char                      user[16] = "", password[16] = "";
        // The fields are handed to each type, but only BOX_TWO_FIELDS has them in its round.
        const T_MESSAGE_BOX_FIELD fields[] = {{user, 15, 16}, {password, 15, 16}};
        t_Window*                 box = NewMsgBoxEx(owner, "Question", "?", type | BOX_MODAL, 1, &fields[0], &fields[1], nullptr);
        std::vector<uint32_t>     visited = {GetKeyGadget(box)->itemCode};
        while (visited.size() < order.size())
        {
            Key(KEY_TAB);
            visited.push_back(GetKeyGadget(box)->itemCode);
        }
        EXPECT_EQ(visited, order) << type;
        RemoveWindow(owner);
    }
}

// The answer closes the document, its owner, while the box still works on it.
TEST_F(cPartsTest, AnswerMayCloseTheOwner)
{
    for (const uint32_t kind : {uint32_t{BOX_MODAL}, uint32_t{BOX_MODAL | BOX_FREESTANDING}})
    {
        t_Window* owner = Open("owner", {100, 100, 200, 200});
        t_Window* box   = NewMsgBox(owner, "Question", "Save ?", BOX_YES_NO_CANCEL | kind, 42);
        // The owner is removed inside the call that delivers the answer, so the box must not touch
        // it, or itself, afterwards.
        Answer(ACT_REQUESTER_OK, [](t_Window* window, uint32_t, void*) { RemoveWindow(window); return 0u; });
        SendWindowMessage(box, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
        // Not even a freestanding box may remain once its owner is gone.
        EXPECT_TRUE(IsListEmpty(&TopWindows()));
        Pass();
    }
}

TEST_F(cPartsTest, WaitingEndsWhenTheUserHasDecided)
{
    const std::pair<uint32_t, bool> answers[] = {{REQUESTER_ITEM_OK, true}, {REQUESTER_ITEM_CANCEL, false}};
    for (const auto& [item, closes] : answers)
    {
        t_Window* document = Open("document", {100, 100, 200, 200});
        t_Window* box      = NewMsgBox(document, "Question", "Save ?", BOX_YES_NO_CANCEL | BOX_MODAL, 42);
        // Only OK closes the document. Cancel has no answer set, so Record returns 0 and the
        // window stays.
        Answer(ACT_REQUESTER_OK, [](t_Window* window, uint32_t, void*) { RemoveWindow(window); return 0u; });

        // The user answers in the third display pass.
        static uint32_t passes, button;
        // The handler's lambda captures nothing, so what it needs is static and has to be set anew
        // in each round.
        static t_Window* asked;
        passes = 0;
        button = item;
        asked  = box;
        t_Handler* user = NewHandler(_IntBase.displayHandlers, nullptr, [](t_Handler*) {
            if (++passes == 3)
                SendWindowMessage(asked, button, ACT_LMOUSE_UP, nullptr);
        }, "user", 0);
        // The wait starts while the session is closing. A cancelled question has to turn that into
        // SESSION_REFUSED; after OK the closing goes on.
        _SessionBase.state = SESSION_CLOSING;
        EXPECT_EQ(WaitUntilClosed(document), closes);
        EXPECT_EQ(_SessionBase.state, closes ? SESSION_CLOSING : SESSION_REFUSED);
        // Neither the next round nor a later test may find the session closing or refused.
        _SessionBase.state = SESSION_NONE;
        ReleaseHandler(user);
        // After OK the answer has already removed the document, and the pointer must not be used
        // again.
        if (!closes)
            RemoveWindow(document);
    }
}

// --- Docks

TEST_F(cPartsTest, DockedWindowsShareTheOwnerWithoutOverlap)
{
    // The inner area before docking is the measure for everything below: docks may take space from
    // it but not leave it.
    t_Window*    owner = Open("owner", {50, 50, 600, 500});
    const T_RPOS user  = owner->user;
    const std::pair<const char*, uint32_t> tools[] = {{"left", DOCK_LEFT}, {"top", DOCK_TOP}, {"right", DOCK_RIGHT},
                                                      {"bottom", DOCK_BOTTOM}};
    for (const auto& [name, side] : tools)
        ASSERT_TRUE(DockWindow(Open(name, {0, 0, 80, 60}, 0, owner), side, WF_BORDER));
    // A second window on the left joins the dock already there, which is why five tools make only
    // four children of the owner.
    ASSERT_TRUE(DockWindow(Open("second", {0, 0, 90, 40}, 0, owner), DOCK_LEFT, WF_BORDER));
    Pass(3);

    // Each dock takes the size of its largest tool plus 1 pixel: 90 + 1 on the left, where the
    // wider "second" decides, 80 + 1 on the right and 60 + 1 each at the top and bottom, 122
    // together.
    EXPECT_EQ(owner->user, (T_RPOS{int16_t(user.x + 91), int16_t(user.y + 61), int16_t(user.w - 91 - 81), int16_t(user.h - 122)}));
    const std::vector<std::string> docks = Names(owner->children);
    EXPECT_EQ(docks.size(), 4u);
    for (const t_Window* a : owner->children)
    {
        T_RPOS inside;
        // The intersection equals the dock only if no part of it sticks out of the owner's former
        // inner area.
        IntersectRectangles(&a->rect, &user, &inside);
        EXPECT_EQ(inside, a->rect) << a->name;
        EXPECT_FALSE(RectanglesOverlap(&a->rect, &owner->user)) << a->name;
        for (const t_Window* b : owner->children)
            EXPECT_TRUE(a == b || !RectanglesOverlap(&a->rect, &b->rect)) << a->name << " and " << b->name;
    }

    // The name is found whatever its case.
    t_Window* second = FindDockedWindow(owner, "SECOND");
    ASSERT_NE(second, nullptr);
    RemoveWindow(second);
    // With its last tool gone the left dock goes too: three children remain and the inner area
    // starts at its old x again.
    RemoveWindow(FindDockedWindow(owner, "left"));
    Pass(3);
    EXPECT_EQ(owner->children.head->succ ? CountListEntries(&owner->children) : 0, 3u);
    EXPECT_EQ(owner->user.x, user.x);
    RemoveWindow(owner);
    EXPECT_TRUE(IsListEmpty(&TopWindows()));
}

TEST_F(cPartsTest, DockedWindowsFollowTheirOwner)
{
    t_Window* owner = Open("owner", {100, 100, 400, 300});
    t_Window* tool  = Open("tool", {0, 0, 80, 60}, 0, owner);
    ASSERT_TRUE(DockWindow(tool, DOCK_LEFT, WF_BORDER));
    Pass(3);
    const T_RPOS larger = {300, 200, 500, 450};
    ResizeWindow(owner, &larger);
    Pass(3);
    // The owner grows from 300 to 450 in height. A tool above 400 must have followed it, and it
    // fills the inner area of its dock, which is its parent.
    EXPECT_GT(tool->rect.h, 400);
    EXPECT_EQ(tool->rect, tool->parent->user);
}

TEST_F(cPartsTest, DockMayBeClosedLeftAndUsedAgain)
{
    t_Window*    owner = Open("owner", {50, 50, 600, 500});
    const T_RPOS user  = owner->user;
    const auto   dock  = [&](const char* name) {
        t_Window* tool = Open(name, {0, 0, 80, 60}, 0, owner);
        DockWindow(tool, DOCK_LEFT, WF_BORDER);
        return tool;
    };
    // The parent of a docked tool is the dock, so this closes the dock together with the tool in
    // it.
    SendWindowMessage(dock("first")->parent, 0, ACT_TERMINATE, nullptr);
    Pass();
    EXPECT_EQ(owner->user, user);

    // Giving the tool back to the owner takes it out of the dock. The emptied dock disappears, and
    // the tool remains as a plain child that FindDockedWindow no longer knows.
    SetWindowParent(dock("second"), owner);
    Pass();
    EXPECT_EQ(owner->user, user);
    EXPECT_THAT(Names(owner->children), ElementsAre("second"));
    EXPECT_EQ(FindDockedWindow(owner, "second"), nullptr);

    dock("third");
    // A new dock is made on the side used before; the tool is its child, and the dock is the
    // owner's.
    EXPECT_EQ(FindDockedWindow(owner, "third")->parent->parent, owner);
}

// --- Progress bars

TEST_F(cPartsTest, ProgressIsCountedUntilTheUserCancelsOrCloses)
{
    t_Window* bar = NewProgressBar("Copying", 2);
    {
        // The string is destroyed before the text is read, so the bar has to keep a copy.
        const std::string name = "a name that is gone before the bar";
        EXPECT_FALSE(UpdateProgressBar(bar, PROGRESS_STEP, name.c_str()));
    }
    // A null text leaves the previous one standing, while the step still counts.
    EXPECT_FALSE(UpdateProgressBar(bar, PROGRESS_STEP, nullptr));
    const T_PROGRESS* progress = static_cast<T_PROGRESS*>(bar->userData);
    EXPECT_EQ(progress->value[0], 2u);
    EXPECT_STREQ(TextOf(progress->text), "a name that is gone before the bar");
    Pass();

    PostKeyMessage(KEY_ESCAPE, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    EXPECT_TRUE(UpdateProgressBar(bar, PROGRESS_STEP, nullptr));
    // The maximum is 2, and the third step would pass it, so the count goes back to 0. Cancelling
    // does not stop the counting.
    EXPECT_EQ(progress->value[0], 0u) << "past its maximum it starts again";
    EXPECT_TRUE(UpdateProgressBar(bar, 1, nullptr)) << "cancelled once and for all";

    // The bar is closed during a display pass, and its pointer is still used until the pass is
    // left. The update has to report the cancel, and KillProgressBar has to accept a bar that was
    // already closed.
    EnterDisplayPass();
    SendWindowMessage(bar, 0, ACT_TERMINATE, nullptr);
    EXPECT_TRUE(UpdateProgressBar(bar, 1, "closed"));
    KillProgressBar(bar);
    LeaveDisplayPass();
    EXPECT_THAT(Names(TopWindows()), IsEmpty());
}

// --- Dividers

TEST_F(cPartsTest, ColumnsAreResizedAtTheirEdgesAndClickedBetween)
{
    static int16_t widths[2];
    t_Window*          window  = Open("a", {100, 100, 400, 200}, 0);
    // Copies exactly two widths, so the callback may only run while both columns exist.
    T_DIVIDER_HANDLER* divider = NewDividerHandler(window, [](t_Window*, const int16_t* now) { memcpy(widths, now, sizeof(widths)); });
    NewDividerColumn(divider, "Name", {11, 100});
    NewDividerColumn(divider, "Size", {12, 100});
    SetDividerVisible(divider, true);
    Pass();

    // The first column covers x 100 to 200. Taken near its edge and moved 30 to the right, it
    // becomes 130 wide, and the second keeps its 100.
    Drag(198, 105, 228, 105);
    EXPECT_THAT(widths, ElementsAre(130, 100));
    // The edge is now at 230. Moving it to the window's left side would leave no width, so the
    // minimum applies.
    Drag(230, 105, 100, 105);
    EXPECT_THAT(widths, ElementsAre(MIN_COLUMN_WIDTH, 100));
    TakeSent();
    // The first column has shrunk, so x 150 now belongs to the second, whose code is 12.
    Click(150, 105);
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 12, ACT_LMOUSE_UP}));
    // Pressed on the heading but released far below it, this is no click.
    Drag(150, 105, 150, 250);
    EXPECT_THAT(TakeSent(), IsEmpty());

    EmptyDividerHandler(divider);
    NewDividerColumn(divider, "Date", {13, 50});
    // The list holds one entry more than the columns added, so a single column gives 2.
    EXPECT_EQ(CountListEntries(&divider->columns), 2u);
    EXPECT_EQ(GetDividerWidth(divider, 0), 50);

    const int32_t top = window->user.y;
    SetFontScale(2.0f);
    SendFontChangedMessage(_IntBase.displayHandlers);
    // The font doubled, so half its new height is what it grew by. The columns' heading has to
    // push the inner area down by at least that much.
    EXPECT_GE(window->user.y, top + GetFontHeight(_IntBase.prefs.menuFont) / 2);
    SetFontScale(1.0f);
}

// --- Clipboard

class cClipboardTest : public cInterfaceTest
{
protected:
    // Pastes at a position without a selection. The capacity counts bytes without the closing zero
    // and has to stay below the 64 of the buffer, or the result would lose its end.
    static std::string Paste(const char* text, uint32_t position, uint32_t capacity, bool oneLine = false)
    {
        char buffer[64] = {};
        strcpy(buffer, text);
        T_CLIP_TEXT data = {buffer, position, 0, capacity, oneLine};
        ClipBoardAction(CLIP_PASTE, &data, CLIP_TEXT);
        return buffer;
    }

    // The clipboard call takes a writable text, so a copy is selected from end to end.
    static void Store(const char* text)
    {
        std::string copy = text;
        T_CLIP_TEXT data = {copy.data(), 0, static_cast<uint32_t>(copy.size()), static_cast<uint32_t>(copy.size())};
        ClipBoardAction(CLIP_COPY, &data, CLIP_TEXT);
    }
};

TEST_F(cClipboardTest, CutsAndCopiesASelection)
{
    char        text[] = "ABCDEFG";
    // Position 2 and length 3 select CDE, which leaves ABFG.
    T_CLIP_TEXT data   = {text, 2, 3, 7};
    EXPECT_EQ(ClipBoardAction(CLIP_CUT, &data, CLIP_TEXT), 1u);
    EXPECT_STREQ(GetClipboardText(), "CDE");
    EXPECT_STREQ(text, "ABFG");
    // A kind of content other than CLIP_TEXT is refused with 0.
    EXPECT_EQ(ClipBoardAction(CLIP_COPY, &data, 5), 0u);
}

TEST_F(cClipboardTest, PastesWholeCharactersAndNoMoreThanFit)
{
    Store("xy");
    EXPECT_EQ(Paste("ABCDEFGH", 2, 20), "ABxyCDEFGH");
    // The pasted text has precedence over what follows it: ten letters do not fit into 8, so G and
    // H fall off the end.
    EXPECT_EQ(Paste("ABCDEFGH", 2, 8), "ABxyCDEF");
    // Nothing follows the position here, so the pasted text itself is cut to the one free byte.
    EXPECT_EQ(Paste("AB", 2, 3), "ABx");
    EXPECT_EQ(Paste("ABC", 3, 3), "ABC");
    // In UTF-8 these letters take 2 and 3 bytes. With AB in a capacity of 4 only the first fits;
    // with A in a capacity of 2 a single byte is free and neither does.
    Store("é€");
    EXPECT_EQ(Paste("AB", 1, 4), "AéB");
    EXPECT_EQ(Paste("A", 1, 2), "A");
    Store("x");
    EXPECT_EQ(Paste("aé", 1, 3), "ax") << "half of the last letter would be left";
    Store("one\r\ntwo");
    // A field of one line takes the text without its line breaks.
    EXPECT_EQ(Paste("", 0, 20, true), "onetwo");
}

// --- Undo history

TEST(UndoHistory, NewStepDropsWhatWasUndone)
{
    // Static because the release function captures nothing; it counts the steps whose data is
    // given back.
    static int freed;
    freed = 0;
    T_UNDO_HISTORY history;
    InitUndoHistory(&history, "history");
    T_UNDO_STEP* steps[5];
    for (T_UNDO_STEP*& step : steps)
        step = AddUndoStep(&history, nullptr, nullptr, [](void*) { ++freed; }, 16, "step");
    // Puts the history back to the third step, as if the last two had been undone. The next new
    // step drops these two, leaving three old ones and itself.
    history.current = steps[2];
    AddUndoStep(&history, nullptr, nullptr, nullptr, 0, "new");
    EXPECT_EQ(freed, 2);
    EXPECT_EQ(CountListEntries(&history), 4u);
    // No current step means that everything was undone, so all four go. Only three of them have a
    // release function, hence 2 + 3 = 5.
    history.current = nullptr;
    AddUndoStep(&history, nullptr, nullptr, nullptr, 0, "new");
    EXPECT_EQ(freed, 5);
    EXPECT_EQ(CountListEntries(&history), 1u);
    // The history is a local object, so its last step has to be removed before it goes out of
    // scope.
    ClearUndoHistory(&history);
}

// --- Value graphs

TEST(ValueGraph, ScaleGrowsWithTheValuesAndShrinksAfterThem)
{
    t_List graphs;
    // The list is given RemoveGraph, so emptying it at the end also disposes of the graph.
    InitList(&graphs, "graphs", RemoveGraph, 0);
    int32_t      value  = 0;
    const T_RGBA colour = {};
    T_GRAPH*     graph  = NewGraph(&graphs, &colour, "a", "", &value, 8, 4, sizeof(T_GRAPH), GRAPH_DECIMAL);
    ASSERT_NE(graph, nullptr);
    // The same call with 0 in place of the 4 is refused.
    EXPECT_EQ(NewGraph(&graphs, &colour, "b", "", &value, 8, 0, sizeof(T_GRAPH), GRAPH_DECIMAL), nullptr);

    // A value above the maximum sets it to the value and a tenth more: 20 gives 22, and 30 gives
    // 33. The first value, 10, leaves it at 10.
    for (const auto& [sample, maximum] : {std::pair{10, 10}, std::pair{20, 22}, std::pair{30, 33}})
    {
        value = sample;
        UpdateGraph(graph, true);
        EXPECT_EQ(graph->maximum, maximum);
    }
    // The last three samples are 10, 20 and 30.
    EXPECT_EQ(GraphAverage(graph, 3), 20);
    value = 5;
    // Enough equal samples to push the larger ones out, after which the maximum comes down to what
    // is left.
    for (int i = 0; i < 2 * 9; ++i)
        UpdateGraph(graph, true);
    EXPECT_EQ(graph->maximum, 5);

    // With false the graph takes a sample only after its interval of 4 calls: four calls change
    // nothing, and the fifth brings in the 1000. With true, as above, each call counts at once.
    value = 1000;
    for (int call = 0; call < 4; ++call)
        UpdateGraph(graph, false);
    EXPECT_EQ(GraphAverage(graph, 1), 5);
    UpdateGraph(graph, false);
    EXPECT_EQ(GraphAverage(graph, 1), 1000);
    EmptyList(&graphs, 0);
}
}
