// Windows: order, activation, places, visibility, opening and closing.
#include "interface_context.h"
#include "intuition/window/stored_place.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Adds nothing to the shared fixture but a name for this group of tests. Expected lists of names
// run from the front window to the rearmost and hold top windows without their children.
class cWindowTest : public cInterfaceTest
{
};

// --- Order

TEST_F(cWindowTest, ListKeepsInFrontAboveOrdinaryAboveBackdrop)
{
    // Opened from the back layer to the front one, so the order below comes from the flags and not
    // from the order of opening.
    Open("desktop", {0, 0, 1024, 768}, WF_BACKDROP);
    Open("bar", {0, 740, 1024, 28}, WF_IN_FRONT);
    t_Window* first  = Open("first", {10, 10, 200, 100});
    t_Window* second = Open("second", {20, 20, 200, 100});
    EXPECT_THAT(Names(TopWindows()), ElementsAre("bar", "first", "second", "desktop"));

    // A raise ends below the windows kept in front: second passes first but not bar.
    WindowToFront(second);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("bar", "second", "first", "desktop"));
    WindowToBack(second);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("bar", "first", "second", "desktop"));
    // Raising a backdrop leaves it behind the ordinary windows.
    WindowToFront(IFindWindow("desktop"));
    EXPECT_THAT(Names(TopWindows()), ElementsAre("bar", "first", "second", "desktop"));

    // The changed flag takes effect with the next raise, which sorts the window by the flags it
    // has then.
    second->flags |= WF_IN_FRONT;
    WindowToFront(second);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("second", "bar", "first", "desktop"));
    second->flags &= ~uint32_t{WF_IN_FRONT};
    WindowToFront(second);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("bar", "second", "first", "desktop"));
    EXPECT_TRUE(IsWindowOpen(first));
}

TEST_F(cWindowTest, OrderStandsAfterTensOfThousandsOfRaises)
{
    t_Window* a = Open("a", {10, 10, 200, 100});
    t_Window* b = Open("b", {20, 20, 200, 100});
    Open("c", {30, 30, 200, 100});
    // Even rounds raise a, odd ones b. The last round is 40,000, an even number, so a ends in
    // front with b behind it. So many raises are more than a signed 16-bit number can count.
    for (int i = 0; i < 40'001; ++i)
        WindowToFront(i % 2 == 0 ? a : b);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("a", "b", "c"));
    Open("new", {40, 40, 200, 100});
    EXPECT_THAT(Names(TopWindows()), ElementsAre("a", "b", "new", "c"));
}

TEST_F(cWindowTest, RaisingAChildRaisesItsParent)
{
    t_Window* a     = Open("a", {10, 10, 200, 100});
    t_Window* child = Open("child", {20, 20, 50, 50}, WF_BORDER, a);
    // Activating b puts it before a, so that the raise below has something to change. The ASSERT
    // makes sure of that start.
    ISetActiveWindow(Open("b", {20, 20, 200, 100}));
    ASSERT_THAT(Names(TopWindows()), ElementsAre("b", "a"));
    // The child is not in the list of top windows; its effect shows in the place of its parent.
    WindowToFront(child);
    EXPECT_THAT(Names(TopWindows()), ElementsAre("a", "b"));
}

// --- Activation

// A tool comes to the front as it opens its pages anew.
TEST_F(cWindowTest, EachWindowHearsOnceOfNewFontsAndStaysBehindTheOthers)
{
    // Static, so that the function below can count without a capture. It is set to zero by hand
    // because a static keeps its value when the test is repeated in one process.
    static int heard;
    heard = 0;
    const auto command = [](t_Handler* part, uint32_t sent, T_HANDLER_ARGS*) -> uintptr_t
    {
        // The limit ends the raising after eight messages. If a raise made a window hear the
        // message again, the test would then fail on the count and not run for ever.
        if (sent == COMMAND_FONTS_CHANGED && ++heard < 9)
            WindowToFront(static_cast<t_Window*>(part->userData));
        return 0;
    };
    for (const char* name : {"a", "b", "c"})
    {
        t_Window* window = Open(name, {10, 10, 200, 100});
        // The window is passed as user data, from which the command gets it back.
        NewHandler(&window->parts, command, nullptr, "part", 0, sizeof(t_Handler), window);
    }
    SendFontChangedMessage(_IntBase.displayHandlers);
    EXPECT_EQ(heard, 3);
    // Plain raises of a, b and c in turn would leave c, b, a. The order from before the message
    // must be back.
    EXPECT_THAT(Names(TopWindows()), ElementsAre("a", "b", "c"));
}

TEST_F(cWindowTest, OneWindowLosesTheFocusAndOneGainsIt)
{
    t_Window* a = Open("a", {10, 10, 200, 100});
    t_Window* b = Open("b", {300, 10, 200, 100});
    // Drops the messages from opening, so that the next list holds those of the change alone.
    TakeSent();
    EXPECT_TRUE(SetActiveWindow1(a));
    // The loser hears first, then the winner.
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"b", 0, ACT_LOOSE_CONTEXT}, T_SENT{"a", 0, ACT_GAIN_CONTEXT}));
    // Activating the active window reports no change and sends nothing.
    EXPECT_FALSE(SetActiveWindow1(a));
    EXPECT_THAT(TakeSent(), IsEmpty());

    RemoveWindow(b);
    // The pointer now belongs to a closed window. The call must refuse it and leave a active.
    EXPECT_FALSE(SetActiveWindow1(b));
    EXPECT_EQ(IGetActiveWindow(), a);
}

// A popup that closes when it loses the focus must not take the new window's focus away.
TEST_F(cWindowTest, PopupMayCloseItselfOnLosingTheFocus)
{
    t_Window* a = Open("a", {10, 10, 200, 100});
    Open("other", {10, 10, 200, 100});
    Open("popup", {300, 10, 200, 100});
    // The popup goes while SetActiveWindow1 is still busy with the change, so its removal runs
    // inside that call.
    Answer(ACT_LOOSE_CONTEXT, [](t_Window* window, uint32_t, void*) {
        if (std::string("popup") == window->name)
            RemoveWindow(window);
        return 0;
    });
    TakeSent();
    EXPECT_TRUE(SetActiveWindow1(a));
    EXPECT_EQ(IGetActiveWindow(), a);
    // The full list also shows that "other" did not get the focus for a moment in between.
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"popup", 0, ACT_LOOSE_CONTEXT}, T_SENT{"a", 0, ACT_GAIN_CONTEXT}));
    EXPECT_THAT(Names(TopWindows()), ElementsAre("a", "other"));
}

TEST_F(cWindowTest, ClosingTheActiveWindowActivatesANeighbourThatCanBeSeen)
{
    t_Window* a = Open("a", {10, 10, 200, 100});
    t_Window* b = Open("b", {10, 10, 200, 100});
    t_Window* c = Open("c", {10, 10, 200, 100});
    t_Window* d = Open("d", {10, 10, 200, 100});
    ASSERT_THAT(Names(TopWindows()), ElementsAre("a", "b", "c", "d"));

    SetActiveWindow1(c);
    RemoveWindow(d);
    EXPECT_EQ(IGetActiveWindow(), c) << "another window's end takes no focus";
    // With d gone, the neighbour left beside c is b.
    RemoveWindow(c);
    EXPECT_EQ(IGetActiveWindow(), b);
    // A hidden window is no candidate, so the end of b leaves no window active, and a must not be
    // shown for the purpose.
    ToggleWindowHidden(a);
    RemoveWindow(b);
    EXPECT_EQ(IGetActiveWindow(), nullptr);
    EXPECT_TRUE(a->state & WINDOW_HIDDEN);
}

TEST_F(cWindowTest, HiddenWindowGetsNoMoreKeys)
{
    Open("desktop", {0, 0, 1024, 768}, WF_BACKDROP);
    t_Window* other  = Open("other", {10, 10, 200, 100});
    t_Window* window = Open("a", {100, 100, 200, 100});
    // The focus is in the child, so hiding the parent has to take it away from a window further
    // down.
    ISetActiveWindow(Open("child", {10, 10, 50, 50}, WF_BORDER, window));
    ToggleWindowHidden(window);
    EXPECT_EQ(IGetActiveWindow(), other);
    EXPECT_EQ(NextOf(other), window) << "a tool's commands go to the document in front";
    // With both ordinary windows hidden, the backdrop is the one left to take the focus.
    ToggleWindowHidden(other);
    EXPECT_STREQ(IGetActiveWindow()->name, "desktop");
    // Activating a hidden window shows it again.
    ISetActiveWindow(window);
    EXPECT_FALSE(window->state & WINDOW_HIDDEN);
}

// --- Places

TEST_F(cWindowTest, MaximisedWindowPutsItsBorderOutsideAndComesBack)
{
    const T_RPOS rect   = {100, 50, 300, 200};
    t_Window*    window = Open("a", rect);
    MaxiFFWindow(window, false);
    // With a border of 4 pixels, the window starts at -4 and measures 1024 + 8 by 768 + 8, so its
    // inside fills the screen.
    EXPECT_EQ(window->rect, (T_RPOS{-4, -4, 1032, 776}));
    // With true a maximised window stays as it is; with false the call switches between the two
    // states.
    MaxiFFWindow(window, true);
    EXPECT_TRUE(window->state & WINDOW_MAXIMISED);
    MaxiFFWindow(window, false);
    EXPECT_EQ(window->rect, rect);
}

TEST_F(cWindowTest, ClippedChildStaysInTheParentsUserArea)
{
    t_Window* parent = Open("parent", {100, 100, 400, 300});
    t_Window* child  = Open("child", {10, 20, 100, 80}, WF_BORDER | WF_CLIP_PARENT, parent);
    // A copy from before the moves, so the sums below start from the old corner.
    const T_RPOS user = parent->user;
    EXPECT_EQ(child->rect, (T_RPOS{int16_t(user.x + 10), int16_t(user.y + 20), 100, 80}));

    // With false the numbers are a distance: 10 + 30 = 40 and 20 + 5 = 25 from the old corner.
    // With true, as below, they are a place, which for this child counts from the parent's user
    // area.
    IMoveWindow(parent, 30, 5, false);
    EXPECT_EQ(child->rect, (T_RPOS{int16_t(user.x + 40), int16_t(user.y + 25), 100, 80}));
    IMoveWindow(child, 0, 0, true);
    EXPECT_EQ(child->rect.x, parent->user.x);

    MaxiFFWindow(child, false);
    // A maximised child follows the new size of its parent, with its borders outside the user
    // area.
    SizeWindow(parent, 500, 400);
    EXPECT_EQ(child->rect.w, parent->user.w + 2 * child->borderWidth);
    IMoveWindow(parent, 400, 200, false);
    MaxiFFWindow(child, false);
    // The child was moved to 0, 0 before it was maximised, so it returns to the corner of the user
    // area where that now lies, with its old size.
    EXPECT_EQ(child->rect, (T_RPOS{parent->user.x, parent->user.y, 100, 80})) << "restored in a parent that has moved";
}

TEST_F(cWindowTest, PlacesOfALargerScreenAreBroughtOntoThisOne)
{
    constexpr uint32_t SIZED = WF_TITLE | WF_BORDER | WF_MOVE | WF_RESIZE;
    // The first place fits and stays. In the second, 1024 - 300 gives x = 724, and -20 becomes 0.
    // The third is larger than the screen and shrinks to it. The fourth may not be resized, so it
    // keeps its width of 1600, starts at x = 0 and moves up to 768 - 200 = 568.
    const struct
    {
        T_RPOS   stored;
        uint32_t flags;
        T_RPOS   place;
    } cases[] = {{{100, 50, 300, 200}, SIZED, {100, 50, 300, 200}},
                 {{1500, -20, 300, 200}, SIZED, {724, 0, 300, 200}},
                 {{200, 700, 1600, 900}, SIZED, {0, 0, 1024, 768}},
                 {{200, 700, 1600, 200}, SIZED & ~WF_RESIZE, {0, 568, 1600, 200}}};
    for (const auto& [stored, flags, place] : cases)
    {
        t_Window* window = Open("a", stored, flags);
        BringOntoScreen(window);
        EXPECT_EQ(window->rect, place);
    }

    t_Window* parent   = Open("parent", {100, 100, 400, 300}, SIZED);
    // For a clipped child the parent's user area takes the part of the screen.
    t_Window* document = Open("document", {500, 30, 1600, 200}, SIZED | WF_CLIP_PARENT, parent);
    BringOntoScreen(document);
    MaxiFFWindow(parent, false);
    // The relative place must outlast the parent's maximising: x was brought to 0, while y = 30
    // fitted and stays.
    EXPECT_EQ(document->relative.x, 0);
    EXPECT_EQ(document->relative.y, 30);
    EXPECT_LE(document->rect.x + document->rect.w, parent->user.x + parent->user.w);
}

TEST_F(cWindowTest, TilingLeavesNoWindowOutsideTheArea)
{
    const T_RPOS area = {0, 0, 1000, 700};
    for (int count = 1; count <= 20; ++count)
    {
        // One window is added in each round and none is closed, so the modes are tried with 1 to
        // 20 windows.
        Open("w", {0, 0, 50, 50}, WF_MOVE | WF_RESIZE);
        for (const uint32_t mode : {TILE_ROWS, TILE_COLUMNS, TILE_CASCADE})
        {
            TileAllWindows(&TopWindows(), &area, mode);
            int32_t covered = 0;
            for (const t_Window* window : NodesOf<t_Window>(TopWindows()))
            {
                T_RPOS inside;
                IntersectRectangles(&window->rect, &area, &inside);
                // The common part equals the window itself just when the window lies wholly inside
                // the area.
                ASSERT_EQ(inside, window->rect) << count << " windows, mode " << mode;
                covered += window->rect.w * window->rect.h;
            }
            // Cascaded windows overlap, so the sum of their sizes says nothing about the area
            // covered. The other modes must fill more than 630,000 of 700,000 pixels.
            if (mode != TILE_CASCADE)
            {
                EXPECT_GT(covered, 1000 * 700 * 9 / 10) << count << " windows, mode " << mode;
            }
        }
    }
}

TEST_F(cWindowTest, FiveTiledWindowsAreThreeAboveTwo)
{
    for (int i = 0; i < 5; ++i)
        Open("w", {0, 0, 50, 50}, WF_MOVE | WF_RESIZE);
    const T_RPOS area = {0, 0, 900, 600};
    TileAllWindows(&TopWindows(), &area, TILE_ROWS);
    // Counts the windows by upper edge, so each key is one row. In a height of 600, two rows begin
    // at 0 and 300.
    std::map<int, int> rows;
    for (const t_Window* window : NodesOf<t_Window>(TopWindows()))
        ++rows[window->rect.y];
    EXPECT_EQ(rows, (std::map<int, int>{{0, 3}, {300, 2}}));
}

// --- Hierarchy names

TEST_F(cWindowTest, HierarchyNamesFindTheirWindowsWhateverTheLetters)
{
    // The separator's byte occurs inside both letters of "ì€".
    for (const char* name : {"plain", "ì€", "€ and more"})
    {
        t_Window* parent = Open(name, {10, 10, 200, 100});
        t_Window* child  = Open("child", {10, 10, 20, 20}, WF_BORDER, parent);
        // A top window of the same name as the child: the search has to follow the parent's name,
        // not just the last one.
        Open("child", {10, 10, 20, 20});
        char text[256];
        MakeWindowHierarchyName(child, text, sizeof(text));
        EXPECT_EQ(FindWindowByHierarchy(text), child) << text;
        MakeWindowHierarchyName(parent, text, sizeof(text));
        EXPECT_EQ(FindWindowByHierarchy(text), parent) << text;
    }
    EXPECT_EQ(FindWindowByHierarchy("nothing"), nullptr);
}

// --- Visibility

TEST_F(cWindowTest, OnlyWindowsThatCanBeSeenAreDrawn)
{
    // It spans 100 to 200 in both directions, the window above 90 to 290, so nothing of it is left
    // to see.
    t_Window* below = Open("below", {100, 100, 100, 100}, WF_BORDER);
    t_Window* above = Open("above", {90, 90, 200, 200}, WF_BORDER);
    WindowToFront(above);
    Pass();
    EXPECT_TRUE(below->state & WINDOW_COVERED);
    EXPECT_EQ(below->visible.count, 0u);

    // A window that can be seen through covers nothing, whatever its size.
    above->flags |= WF_SEETHROUGH;
    WindowToFront(above);
    Pass();
    EXPECT_FALSE(below->state & WINDOW_COVERED);

    above->flags &= ~uint32_t{WF_SEETHROUGH};
    // From x = 150 on it hides the right half. What remains is one region, 50 wide and of full
    // height.
    IMoveWindow(above, 150, 90, true);
    Pass();
    ASSERT_EQ(below->visible.count, 1u);
    EXPECT_EQ(below->visible[0], (T_RPOS{100, 100, 50, 100}));

    ToggleWindowHidden(above);
    Pass();
    EXPECT_EQ(below->visible[0], (T_RPOS{100, 100, 100, 100}));
    // A hidden window itself counts as covered.
    EXPECT_TRUE(above->state & WINDOW_COVERED);
}

TEST_F(cWindowTest, RegionsWithoutAHoleKeepTheRestOfTheirPixels)
{
    T_TABLE regions;
    InitTable(&regions, sizeof(T_RPOS));
    const T_RPOS whole = {0, 0, 100, 100};
    AddRegion(&regions, &whole);
    int32_t expected = 100 * 100;
    // The first two holes overlap in 10 by 10 pixels, the third reaches beyond the region, and the
    // last lies wholly outside and takes nothing.
    for (const T_RPOS& hole : {T_RPOS{20, 20, 30, 30}, T_RPOS{40, 40, 30, 30}, T_RPOS{-10, 90, 200, 50}, T_RPOS{200, 0, 5, 5}})
        SubtractFromRegions(&regions, &hole);
    // The overlap is taken away once, not twice, and of the third hole just the rows 90 to 99
    // count: 10,000 - 900 - 900 + 100 - 1,000 = 7,300.
    expected -= 30 * 30 + 30 * 30 - 10 * 10 + 100 * 10;

    int32_t pixels = 0;
    for (const T_RPOS& region : EntriesOf<T_RPOS>(regions))
        pixels += region.w * region.h;
    // Regions that overlapped would count pixels twice, so the sum tests that as well.
    EXPECT_EQ(pixels, expected);
    SubtractFromRegions(&regions, &whole);
    EXPECT_EQ(regions.count, 0u);
    SubTable(&regions);
}

// --- Life

TEST_F(cWindowTest, FirstRunIsToldOnceAndNotToAuxiliaryWindows)
{
    Open("a", {10, 10, 200, 100});
    Open("menu", {10, 10, 200, 100}, WF_DEPENDANT);
    TakeSent();
    // Several passes, so that a message sent again in a later one would be counted.
    Pass(3);
    const std::vector<T_SENT> sent = TakeSent();
    EXPECT_EQ(std::ranges::count(sent, T_SENT{"a", 0, ACT_FIRSTTIME_RUN}), 1);
    EXPECT_EQ(std::ranges::count(sent, T_SENT{"menu", 0, ACT_FIRSTTIME_RUN}), 0);
}

TEST_F(cWindowTest, ClosingAParentTellsItsChildrenAndTakesThemAlong)
{
    t_Window* parent = Open("parent", {10, 10, 400, 300});
    t_Window* child  = Open("child", {20, 20, 100, 100}, WF_BORDER, parent);
    Open("grandchild", {20, 20, 50, 50}, WF_BORDER, child);
    TakeSent();
    RemoveWindow(parent);
    const std::vector<T_SENT> sent = TakeSent();
    // Both descendants hear of the end exactly once, although the grandchild goes with a child
    // that itself goes with its parent.
    EXPECT_EQ(std::ranges::count(sent, T_SENT{"child", 0, ACT_TERMINATE}), 1);
    EXPECT_EQ(std::ranges::count(sent, T_SENT{"grandchild", 0, ACT_TERMINATE}), 1);
    EXPECT_TRUE(IsListEmpty(&TopWindows()));
}

// A window that gets a message may close others: itself, its parent, the one drawn next, or all of them with their handler.
TEST_F(cWindowTest, AnyMessageMayCloseAnyWindow)
{
    // Sixteen rounds: four messages, each with four kinds of victim.
    for (const uint32_t message : {uint32_t{ACT_FIRSTTIME_RUN}, uint32_t{ACT_GAIN_CONTEXT}, uint32_t{ACT_LMOUSE_DOWN}, uint32_t{ACT_KEY}})
    {
        for (const char* victim : {"self", "parent", "neighbour", "all"})
        {
            t_Window* parent    = Open("parent", {10, 10, 400, 300});
            t_Window* self      = Open("self", {20, 40, 200, 200}, WF_BORDER, parent);
            t_Window* neighbour = Open("neighbour", {500, 10, 100, 100});
            // Acts when self gets the message, so the window may vanish while its own message is
            // being handled. The captures are references to this round's variables.
            Answer(message, [&](t_Window* window, uint32_t, void*) {
                if (window != self)
                    return 0u;
                if (std::string("all") == victim)
                {
                    // Takes away the handler with its windows. A new one must follow at once,
                    // because the rest of the round still asks for the list of windows.
                    ReleaseHandler(CurrentScreen()->windowHandler);
                    NewWindowHandler(_IntBase.displayHandlers);
                }
                else
                    RemoveWindow(std::string("self") == victim ? self : std::string("parent") == victim ? parent : neighbour);
                return 0u;
            });
            Pass();
            // The point lies within self, so that the press reaches it if it is still there.
            Click(100, 100);
            Key('x');
            EXPECT_EQ(std::ranges::count(Names(TopWindows()), victim), 0) << std::hex << message;
            // The answer refers to variables of this round and must not outlive it. The harmless
            // one that follows lets the remaining windows be closed without closing others on the
            // way.
            Answer(message, nullptr);
            Answer(message, [](t_Window*, uint32_t, void*) { return 0u; });
            while (!IsListEmpty(&TopWindows()))
                RemoveWindow(FirstOf<t_Window>(TopWindows()));
        }
    }
}
}
