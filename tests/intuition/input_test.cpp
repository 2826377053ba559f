// Mouse and keyboard on their way to windows: routing, blocked windows, title bars and borders.
#include "interface_context.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace
{
// Follows mouse and key input from the queues to the windows that receive it. Tests post events,
// let the interface run with Pass(), and compare the messages that TakeSent() hands over, or look
// at the position, state and focus of the windows directly. Calling TakeSent() before the
// interesting step throws away what opening and activating have sent, so the exact lists that
// follow hold only its results. Coordinates are screen pixels, and windows are placed so that a
// point hits just the one that is meant.
class cInputTest : public cInterfaceTest
{
protected:
    static T_POINT MousePosition()
    {
        T_POINT point;
        GetMouseXY(&point.x, &point.y);
        return point;
    }
};

// --- Rings and pointer

TEST_F(cInputTest, KeysArriveTogetherAndMouseEventsOneAPass)
{
    Open("a", {100, 100, 200, 200}, 0);
    MoveMouse(150, 150);
    Pass();
    TakeSent();
    // All three keys are due in the first pass. Of the two mouse events posted behind them only
    // the press is, and the release waits for the second pass.
    for (const char key : {'x', 'y', 'z'})
        PostKeyMessage(key, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    PostMouseEvent(ACT_RMOUSE_DOWN, 150, 150, 0);
    PostMouseEvent(ACT_RMOUSE_UP, 150, 150, 0);
    Pass();
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 'x', ACT_KEY}, T_SENT{"a", 'y', ACT_KEY}, T_SENT{"a", 'z', ACT_KEY},
                                        T_SENT{"a", 0, ACT_RMOUSE_DOWN}));
    Pass();
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 0, ACT_RMOUSE_UP}));
}

TEST_F(cInputTest, KeyHookHoldsTheRestForTheNextPass)
{
    Open("a", {100, 100, 200, 200}, 0);
    Pass();
    TakeSent();
    // A result other than 0 means that the hook took the key. F11 reaches no window, and y, which
    // is queued behind it, is held back until the next pass.
    SetKeyboardHook([](const T_KEY_MSG* message) -> uint32_t { return message->key == KEY_F11; });
    for (const uint16_t key : {uint16_t{'x'}, uint16_t{KEY_F11}, uint16_t{'y'}})
        PostKeyMessage(key, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    Pass();
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 'x', ACT_KEY}));
    Pass();
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 'y', ACT_KEY}));
    // The hook is set for the whole interface, so it is taken out again before the test ends.
    SetKeyboardHook(nullptr);
}

// A picture waits for a key. The key that began it, when it is let go, must not end it.
TEST_F(cInputTest, AKeyThatIsLetGoEndsNoWait)
{
    // The release comes first, while no key is pending, so the 0 shows that it did not count. The
    // press afterwards does.
    for (const auto& [movement, expected] : {std::pair{QUALIFIER_UP, 0}, std::pair{QUALIFIER_DOWN, 1}})
    {
        PostKeyMessage(KEY_ENTER, static_cast<uint16_t>(QUALIFIER_KEYBOARD | movement));
        Pass();
        EXPECT_EQ(_IntBase.keyPending, expected);
    }
}

TEST_F(cInputTest, TwoPressesAreADoubleClickWhenNearAndSoonEnough)
{
    Open("a", {100, 100, 200, 200}, 0);
    // Sends plain presses through MainWindowProc, so the interface has to recognise the double
    // click itself from time and distance.
    const auto click = [](int32_t x)
    {
        for (const bool down : {true, false})
        {
            const T_WINDOW_EVENT event{.kind = WindowEventKind::MouseButton, .down = down, .x = x, .y = 150};
            MainWindowProc(&event);
            Pass();
        }
    };
    // The long limit keeps a slow machine from missing the double click. Twenty pixels apart is
    // too far, and a limit of 0 is too short even at the same spot.
    for (const auto& [time, x, isDouble] : {std::tuple{uint16_t{60'000}, 150, true}, {uint16_t{60'000}, 170, false}, {uint16_t{0}, 150, false}})
    {
        _IntBase.prefs.doubleClick = time;
        click(150);
        // Lets some time pass between the clicks, so that the limit of 0 is really exceeded.
        ESleep(2);
        TakeSent();
        click(x);
        EXPECT_THAT(TakeSent(), Contains(T_SENT{"a", 0, isDouble ? uint32_t{ACT_LMOUSE_DBL} : uint32_t{ACT_LMOUSE_DOWN}})) << time << ' ' << x;
    }
}

TEST_F(cInputTest, DoubleClickFarFromTheFirstIsAPlainPress)
{
    Open("a", {100, 100, 200, 200}, 0);
    // Four pixels are still near enough, five are not. Here the event arrives as a finished double
    // click and has to be turned back into a press.
    for (const auto& [distance, expected] : {std::pair{4, ACT_LMOUSE_DBL}, std::pair{5, ACT_LMOUSE_DOWN}})
    {
        Click(150, 150);
        TakeSent();
        Mouse(ACT_LMOUSE_DBL, 150 + distance, 150);
        EXPECT_THAT(TakeSent(), Contains(T_SENT{"a", 0, uint32_t{expected}})) << distance;
        Mouse(ACT_LMOUSE_UP, 150 + distance, 150);
    }
}

TEST_F(cInputTest, HeldButtonsSurviveDoubleClicksAndEndWithTheFocus)
{
    // A double click counts as a press of its button, and the release after it must leave nothing
    // held.
    for (const uint16_t action : {ACT_MMOUSE_DOWN, ACT_MMOUSE_UP, ACT_MMOUSE_DBL, ACT_MMOUSE_UP})
        PostMouseEvent(action, 10, 10, 0);
    EXPECT_EQ(GetMouseButtons(), 0);

    PostMouseEvent(ACT_LMOUSE_DOWN, 10, 10, 0);
    SetKeyboardFlags(QUALIFIER_ALT | QUALIFIER_DOWN);
    // Despite its name it lets go of the mouse buttons as well as the modifier keys.
    ReleaseKeyboardFlags();
    EXPECT_EQ(GetMouseButtons(), 0);
    EXPECT_EQ(GetKeyboardFlags() & QUALIFIER_MODIFIERS, 0);
}

TEST_F(cInputTest, PointerStaysInsideItsLimits)
{
    const T_RPOS limits = {10, 20, 100, 50};
    SetMouseLimits(&limits);
    MoveMouse(500, 500);
    // The limits are x, y, width and height, so the last column is 10 + 100 - 1 = 109 and the last
    // row 20 + 50 - 1 = 69.
    EXPECT_EQ(MousePosition().x, 109);
    EXPECT_EQ(MousePosition().y, 69);
    MoveMouse(0, 0);
    EXPECT_EQ(MousePosition().x, 10);
    EXPECT_EQ(MousePosition().y, 20);
}

TEST_F(cInputTest, RestingPointerAsksForOneHover)
{
    Open("a", {100, 100, 200, 200}, 0);
    _IntBase.prefs.hoverDelay = 20;
    MoveMouse(150, 150);
    Pass();
    TakeSent();
    ESleep(30);
    // The pointer has rested longer than the delay of 20, so the hover comes here. The second wait
    // is just as long and must not bring another.
    Pass(3);
    ESleep(30);
    Pass(3);
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 0, ACT_HOVER}));
}

// --- Windows under the mouse

TEST_F(cInputTest, PressActivatesAndRaisesTheWindowUnderThePointer)
{
    t_Window* below = Open("below", {100, 100, 200, 200}, 0);
    Open("above", {150, 150, 200, 200}, 0);
    ISetActiveWindow(IFindWindow("above"));
    Pass();
    TakeSent();
    // This point lies in the first window only, since the second begins at 150. The focus has to
    // change hands before the press is delivered, and the expected list fixes that order.
    Click(110, 110);
    EXPECT_EQ(IGetActiveWindow(), below);
    // The front window comes first in this list.
    EXPECT_THAT(Names(TopWindows()), ElementsAre("below", "above"));
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"above", 0, ACT_LOOSE_CONTEXT}, T_SENT{"below", 0, ACT_GAIN_CONTEXT},
                                        T_SENT{"below", 0, ACT_LMOUSE_DOWN}, T_SENT{"below", 0, ACT_LMOUSE_UP}));
    // No window lies there, and a click on empty ground takes the focus from all of them.
    Click(900, 700);
    EXPECT_EQ(IGetActiveWindow(), nullptr);
}

// A frame may take longer than a hand: by the time that it hands out a press, the pointer is elsewhere.
TEST_F(cInputTest, PressBelongsToTheWindowWhereItWas)
{
    t_Window* pressed = Open("pressed", {100, 100, 200, 200}, 0);
    Open("other", {600, 100, 200, 200}, 0);
    Pass();
    PostMouseEvent(ACT_LMOUSE_DOWN, 150, 150, 0);
    // The queued press keeps its own coordinates, and those decide the window, not the pointer's
    // position when the pass runs.
    MoveMouse(650, 150);
    Pass();
    EXPECT_EQ(IGetActiveWindow(), pressed);
}

// One click on a window that waits for its requester must not lock the interface.
TEST_F(cInputTest, BlockedWindowTakesNeitherFocusNorKeysAndOthersStillDo)
{
    t_Window* owner = Open("owner", {100, 100, 200, 200});
    t_Window* other = Open("other", {600, 100, 200, 200});
    SetActiveWindow1(owner);
    t_Window* box = NewMsgBox(owner, "Question", "?", BOX_YES_NO | BOX_MODAL, 7);
    // Moves the box clear of both windows, so that each click below has one possible target.
    IMoveWindow(box, 350, 400, true);
    Pass();
    TakeSent();

    // A click on the blocked owner leaves the focus with its box, and the key that follows must
    // not slip through to the owner.
    Click(150, 200);
    EXPECT_EQ(IGetActiveWindow(), box);
    Key('x');
    EXPECT_THAT(TakeSent(), IsEmpty());
    Click(700, 200);
    EXPECT_EQ(IGetActiveWindow(), other);
    // With another window active, a click on the blocked owner changes nothing; it neither takes
    // the focus nor passes it to the box.
    Click(150, 200);
    EXPECT_EQ(IGetActiveWindow(), other);
    Click(400, 410);
    EXPECT_EQ(IGetActiveWindow(), box);
}

TEST_F(cInputTest, CaptureGetsEveryEventWhateverItsMask)
{
    t_Window* a = Open("a", {100, 100, 200, 200}, 0);
    Open("b", {600, 100, 200, 200}, 0);
    // This mask lets no mouse messages through in the normal way; the capture has to get past it.
    a->mask = IDCMP_TERMINATE;
    CaptureMouse(a);
    Pass();
    TakeSent();
    Click(650, 150);
    // Press and release both go to the holder, as the same message, although they happen over the
    // other window.
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 0, ACT_CAPTURED_MOUSE}, T_SENT{"a", 0, ACT_CAPTURED_MOUSE}));
    // Only the holder can give the capture back, so a release by another window is ignored.
    ReleaseMouse(IFindWindow("b"));
    EXPECT_EQ(CurrentScreen()->windowHandler->capture, a);
    // Closing the holder must clear the capture, or input would go on to a window that no longer
    // exists.
    RemoveWindow(a);
    EXPECT_EQ(CurrentScreen()->windowHandler->capture, nullptr);
}

// --- Keys of the windows themselves

TEST_F(cInputTest, AltKeysCloseAndSwitchWindows)
{
    t_Window* a     = Open("a", {100, 100, 200, 200}, WF_ALTF4);
    t_Window* b     = Open("b", {100, 100, 200, 200});
    t_Window* child = Open("child", {10, 10, 20, 20}, WF_BORDER, b);
    ISetActiveWindow(child);
    Key(KEY_F3, QUALIFIER_ALT);
    // The child was active, and the switch leads to the window that contains it.
    EXPECT_EQ(IGetActiveWindow(), b);
    Key(KEY_F2, QUALIFIER_ALT);
    EXPECT_EQ(IGetActiveWindow(), a);

    TakeSent();
    Key(KEY_F4, QUALIFIER_ALT);
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 0, ACT_TERMINATE}));
    ISetActiveWindow(b);
    TakeSent();
    Key(KEY_F4, QUALIFIER_ALT);
    // Without WF_ALTF4 the combination is an ordinary key and goes to the window as one.
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"b", KEY_F4, ACT_KEY}));
}

// --- Title bar

TEST_F(cInputTest, TitleDragMovesAndSnapsToANeighbour)
{
    t_Window* window = Open("a", {100, 100, 200, 100});
    Open("neighbour", {400, 100, 100, 100});
    Pass();

    Mouse(ACT_LMOUSE_DOWN, 150, 110);
    MoveMouse(240, 130);
    // The pointer went 90 right and 20 down, and so did the window. Its right edge is now at 390,
    // ten pixels from the neighbour, which is too far to snap.
    EXPECT_EQ(window->rect.x, 190);
    EXPECT_EQ(window->rect.y, 120);
    MoveMouse(247, 130);
    // The pointer alone would give 197 and a right edge at 397. The window is pulled the last
    // three pixels so that the edges meet at 400.
    EXPECT_EQ(window->rect.x, 200) << "three pixels from the neighbour";
    TakeSent();
    Mouse(ACT_LMOUSE_UP, 247, 130);
    EXPECT_THAT(TakeSent(), ElementsAre(T_SENT{"a", 0, ACT_REFRESH_DAMAGED}));
    MoveMouse(900, 500);
    // After the release the window stays put while the pointer moves freely again.
    EXPECT_EQ(window->rect.x, 200);
    EXPECT_EQ(MousePosition().x, 900);
}

TEST_F(cInputTest, TitleButtonsActWhenReleasedOnThem)
{
    constexpr uint32_t FLAGS  = WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE | WF_MAXIMISE | WF_MINIMISE;
    t_Window*          window = Open("a", {100, 100, 300, 100}, FLAGS);
    Pass();
    const int32_t size  = FindTitleBar(window)->height;
    // The buttons are as wide as the title bar is high and are counted from the right inside the
    // border: close, maximise, minimise.
    const int32_t right = 100 + 300 - window->borderWidth;
    const int32_t y     = 100 + window->borderWidth + size / 2;
    TakeSent();

    // Pressed on the close button but let go of elsewhere, which must not count as a click.
    Drag(right - size / 2, y, right - 100, y);
    EXPECT_THAT(TakeSent(), Not(Contains(T_SENT{"a", 0, ACT_TERMINATE})));
    Click(right - size / 2, y);
    EXPECT_THAT(TakeSent(), Contains(T_SENT{"a", 0, ACT_TERMINATE}));
    Click(right - size - size / 2, y);
    EXPECT_TRUE(window->state & WINDOW_MAXIMISED);
    // Back to the old size, because the positions were worked out for it and the last button is
    // still to be clicked.
    MaxiFFWindow(window, false);
    Pass();
    Click(right - 2 * size - size / 2, y);
    EXPECT_TRUE(window->state & WINDOW_HIDDEN);
}

// As the game does, whose pages take the keys.
TEST_F(cInputTest, WindowThatHandsTheFocusToAChildKeepsItsTitle)
{
    t_Window* window = Open("window", {100, 100, 300, 200}, WF_TITLE | WF_BORDER | WF_MOVE | WF_CLOSE);
    t_Window* child  = Open("child", {120, 150, 100, 100}, 0, window);
    // Answers only for the outer window. The child gains the focus too, and must not be made to
    // pass it on again.
    Answer(ACT_GAIN_CONTEXT, [=](t_Window* gaining, uint32_t, void*) { return gaining == window && ISetActiveWindow(child); });
    Pass();

    const int32_t title = 100 + window->borderWidth + FindTitleBar(window)->height / 2;
    Drag(250, title, 290, title + 30);
    EXPECT_EQ(window->rect.x, 140);
    EXPECT_EQ(window->rect.y, 130);
    EXPECT_EQ(IGetActiveWindow(), child);

    TakeSent();
    // The close button has moved with the window, by 40 and 30, so it is looked for at the new
    // place.
    Click(140 + 300 - window->borderWidth - FindTitleBar(window)->height / 2, title + 30);
    EXPECT_THAT(TakeSent(), Contains(T_SENT{"window", 0, ACT_TERMINATE}));
}

TEST_F(cInputTest, DoubleClickOnTheTitleMaximisesWhenAllowed)
{
    t_Window* window = Open("a", {100, 100, 300, 100}, WF_TITLE | WF_BORDER);
    for (const bool allowed : {false, true})
    {
        // The flag is only ever added, so the round without it has to come first.
        window->flags |= allowed ? WF_MAXIMISE : 0u;
        Pass();
        Click(200, 110);
        TakeSent();
        Mouse(ACT_LMOUSE_DBL, 200, 110);
        // The window hears of the double click in both rounds; only the maximising depends on the
        // flag.
        EXPECT_THAT(TakeSent(), Contains(T_SENT{"a", 0, ACT_TITLEBAR}));
        Mouse(ACT_LMOUSE_UP, 200, 110);
        EXPECT_EQ((window->state & WINDOW_MAXIMISED) != 0, allowed);
    }
}

// --- Border

TEST_F(cInputTest, BorderDragKeepsTheOppositeCornerAndTheSmallestSize)
{
    t_Window* window = Open("a", {300, 300, 200, 150}, WF_TITLE | WF_BORDER | WF_RESIZE);
    Pass();
    Drag(301, 301, 261, 281);
    // The top left corner moves by -40 and -20 and the size grows by as much, so the opposite
    // corner stays at 500, 450.
    EXPECT_EQ(window->rect, (T_RPOS{260, 280, 240, 170}));
    // Goes far past the opposite corner. The window stops at its smallest size instead of turning
    // over, and that corner still does not move.
    Drag(261, 281, 700, 700);
    EXPECT_EQ(window->rect.x + window->rect.w, 500);
    EXPECT_EQ(window->rect.y + window->rect.h, 450);
    EXPECT_EQ(window->rect.w, window->minWidth);

    RemoveBorderEdge(window, EDGE_RIGHT);
    Pass();
    const T_RPOS before = window->rect;
    // 499 is still the last column of the window, but an edge that was removed no longer starts a
    // resize.
    Drag(499, 440, 600, 440);
    EXPECT_EQ(window->rect, before);
}

// A box that opens in the middle of a drag must leave neither a caged pointer nor a stuck window.
TEST_F(cInputTest, LosingTheFocusEndsADrag)
{
    t_Window* window = Open("a", {300, 300, 200, 150}, WF_TITLE | WF_BORDER | WF_RESIZE | WF_MOVE);
    t_Window* parent = Open("parent", {10, 10, 50, 50});
    // The first press is on the title bar and would move the window; the second is on the right
    // border, at 300 + 200 - 1, and would resize it.
    for (const T_POINT press : {T_POINT{400, 310}, T_POINT{499, 400}})
    {
        SetActiveWindow1(window);
        Pass();
        Mouse(ACT_LMOUSE_DOWN, press.x, press.y);
        NewMsgBox(parent, "Stop", "!", BOX_OK, 1);
        // Taken after the box has opened, so the check covers only what the pointer does from then
        // on.
        const T_RPOS rect = window->rect;
        MoveMouse(1020, 760);
        // A drag that was still going on would hold the pointer within its limits and carry the
        // window along.
        EXPECT_EQ(MousePosition().x, 1020);
        EXPECT_EQ(window->rect, rect);
        EXPECT_FALSE(CurrentScreen()->mouseDisplay->flags & MOUSE_IMAGE_LOCKED);
        Mouse(ACT_LMOUSE_UP, 1020, 760);
        // The box is the only child of its parent. It goes before the next round, which needs the
        // focus back on the window.
        RemoveWindow(FirstOf(parent->children));
    }
}
}
