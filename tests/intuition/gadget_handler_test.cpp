// Which gadget gets the mouse, the keys and the focus; containers; gadgets that come and go.
#include "gadget_context.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace
{
// Checks how a window's gadget handler routes the mouse, the keys and the focus, with the real
// handler and simulated input. A test builds its gadgets, plays the user, and then compares the
// recorded reports, the gadget with the focus or the handler's own state. New gadgets join the
// handler's current list, so filling a container means switching to its list and back again in
// pairs. Reports takes what was recorded since the last call, so where a test calls it twice, the
// second sees only later messages.
class cGadgetHandlerTest : public cGadgetTest
{
protected:
    t_gadget* AddButton(const char* text, int16_t x, int16_t y, uint32_t item, uint32_t flags = 0)
    {
        return Add(text, {.x = x, .y = y, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60, .item_code = item,
                          .flags = flags});
    }

    t_gadget* AddCombo(int16_t height, uint32_t flags = GADGET_FLAGS_XY)
    {
        return Add("Combo", {.x = 10, .y = 10, .type = GADGET_TYPE_COMBO, .base_height = height, .base_width = 150, .item_code = 90,
                             .flags = flags});
    }

    // Buttons 1, 2 ... below each other, 30 pixels apart.
    void FillCombo(t_gadget* combo, uint32_t count)
    {
        SaveSetGadgetList(m_gadgets, &ComboOf(combo)->contents);
        for (uint32_t i = 1; i <= count; ++i)
            AddButton("Inner", 4, static_cast<int16_t>(30 * (i - 1)), i);
        RestoreGadgetList(m_gadgets);
        Pass(2);
    }

    // Gives a word instead of null when nothing has the focus, so the string comparisons have
    // something to print.
    const char* KeyGadget() { return GetKeyGadget(m_window) ? GetKeyGadget(m_window)->name : "none"; }
};

// --- Mouse

TEST_F(cGadgetHandlerTest, ClickTakesTheGadgetOnTopAndTheWheelTheOneBelow)
{
    // Both buttons cover the same place. The click goes to the one created last, item 2.
    t_gadget* below = AddButton("below", 10, 10, 1);
    AddButton("top", 10, 10, 2);
    ClickOn(below);
    EXPECT_THAT(Reports(), ElementsAre(Pair(2, ACT_LMOUSE_UP)));

    // Same place again, but the wheel goes to the gadget created first, item 3: the search runs
    // the other way round than for clicks.
    t_gadget* first = Add("first", {.x = 100, .y = 10, .type = GADGET_TYPE_USER, .base_height = 20, .base_width = 20, .item_code = 3,
                                    .action = ACT_WHEEL_UP});
    Add("second", {.x = 100, .y = 10, .type = GADGET_TYPE_USER, .base_height = 20, .base_width = 20, .item_code = 4,
                   .action = ACT_WHEEL_UP});
    MouseOn(first, ACT_WHEEL_UP, 5, 5);
    EXPECT_THAT(Reports(), ElementsAre(Pair(3, ACT_WHEEL_UP)));
}

// Else it would follow the pointer without a button.
TEST_F(cGadgetHandlerTest, DraggedGadgetGetsItsReleaseWhateverIsTyped)
{
    AddButton("button", 10, 10, 1);
    t_gadget* slider = Add("slider", {.x = 100, .y = 10, .type = GADGET_TYPE_SLIDER, .base_height = 6, .base_width = 112, .mark_height = 16,
                                      .mark_width = 10, .item_code = 2, .max = 100, .flags = GADGET_FLAGS_HORIZONTAL});
    MouseOn(slider, ACT_LMOUSE_DOWN, 5, 8);
    // The Tab comes in the middle of the drag. It must neither end the hold nor move the focus to
    // the button.
    Key(KEY_TAB);
    MouseOn(slider, ACT_LMOUSE_UP, 5, 8);
    EXPECT_FALSE(m_window->held);
    EXPECT_STREQ(KeyGadget(), "slider");
}

TEST_F(cGadgetHandlerTest, GroupIsHitAtItsEdgesOnly)
{
    t_gadget* button = AddButton("inside", 30, 40, 1);
    t_gadget* group  = Add("Group", {.x = 10, .y = 10, .type = GADGET_TYPE_GROUP, .base_height = 100, .base_width = 150,
                                     .item_code = 2, .action = ACT_LMOUSE_DOWN});
    // With the passive flag cleared the group can be hit itself. It is created after the button
    // and surrounds it, yet the button must still get its own click; only the point 4 pixels from
    // the left edge belongs to the group.
    group->flags &= ~uint32_t{GADGET_FLAGS_PASSIVE};
    ClickOn(button);
    ClickOn(group, 4, 50);
    EXPECT_THAT(Reports(), ElementsAre(Pair(1, ACT_LMOUSE_UP), Pair(2, ACT_LMOUSE_DOWN)));
}

// A turn of the wheel while a button is down must not lose its release.
TEST_F(cGadgetHandlerTest, ReleaseReachesThePressedGadgetWhateverHappensBetween)
{
    t_gadget* button = AddButton("button", 10, 10, 1);
    MouseOn(button, ACT_LMOUSE_DOWN, 5, 5);
    MouseOn(button, ACT_WHEEL_DOWN, 5, 5);
    EXPECT_NE(m_window->heldCallback, nullptr);
    // The release lies outside the button, so it ends the hold but does not count as a click, and
    // nothing is reported.
    MouseOn(button, ACT_LMOUSE_UP, 200, 200);
    EXPECT_EQ(m_window->heldCallback, nullptr);
    EXPECT_THAT(Reports(), IsEmpty());
}

TEST_F(cGadgetHandlerTest, AnotherWindowTakesThePressAway)
{
    t_gadget* button = AddButton("button", 10, 10, 1);
    MouseOn(button, ACT_LMOUSE_DOWN, 5, 5);
    // Opening a window drops the hold at once, so the later release over the button finds no press
    // to complete.
    Open("other", {600, 500, 100, 100});
    EXPECT_EQ(m_window->heldCallback, nullptr);
    MouseOn(button, ACT_LMOUSE_UP, 5, 5);
    EXPECT_THAT(Reports(), IsEmpty());
}

TEST_F(cGadgetHandlerTest, HoverShowsTheTextOfTheFirstGadgetHit)
{
    t_gadget* button = Add("button", {.x = 10, .y = 10, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60,
                                      .hover_text = "Two words"});
    MoveMouse(button->screen.x + 5, button->screen.y + 5);
    HoverAt(button->screen.x + 5, button->screen.y + 5);
    EXPECT_STREQ(TextOf(CurrentScreen()->hoverHandler->text), "Two words");
    // The time grows with the number of words: 1000 plus twice the reading speed for "Two words".
    EXPECT_EQ(CurrentScreen()->hoverHandler->time, 1000u + 2u * _IntBase.prefs.readingSpeed);
}

// --- Focus

TEST_F(cGadgetHandlerTest, TabFollowsTheListAndTheLinks)
{
    AddButton("a", 10, 10, 1);
    t_gadget* b = AddButton("b", 10, 40, 2);
    AddButton("disabled", 10, 70, 3, GADGET_FLAGS_DISABLED);
    Add("label", {.x = 100, .y = 10, .type = GADGET_TYPE_TEXT});
    t_gadget* c = AddButton("c", 10, 100, 4);
    EXPECT_STREQ(KeyGadget(), "c");                 // the last one created
    Key(KEY_TAB);
    EXPECT_STREQ(KeyGadget(), "a");
    // Going back from the first gadget wraps to the last. The next step back passes over the label
    // and the disabled button and lands on b.
    Key(KEY_TAB, QUALIFIER_SHIFT);
    EXPECT_STREQ(KeyGadget(), "c");
    Key(KEY_TAB, QUALIFIER_SHIFT);
    EXPECT_STREQ(KeyGadget(), "b");

    // tab[1] names the item code that Tab goes to next, ahead of list order: from b that would be
    // c, the link makes it a.
    b->tab[1] = 1;
    Key(KEY_TAB);
    EXPECT_STREQ(KeyGadget(), "a");
    b->tab[1] = 77;                                 // nobody has that code: list order
    SetCurrentGadget(m_window, b);
    Key(KEY_TAB);
    EXPECT_EQ(GetKeyGadget(m_window), c);
}

TEST_F(cGadgetHandlerTest, ArrowsFindTheNearestGadgetOnTheirSide)
{
    t_gadget* centre = AddButton("centre", 100, 100, 1);
    AddButton("up", 100, 20, 2);
    AddButton("up and beside", 170, 70, 3);
    AddButton("down", 110, 200, 4);
    AddButton("left", 10, 100, 5);
    AddButton("right", 300, 100, 6);
    // Plain distance does not decide. From the corner of the centre, "up and beside" is 70 across
    // and 30 up, about 76 away, and "up" is 80 away, yet KEY_UP must choose "up". For KEY_RIGHT
    // the same gadget wins, as "right" is 200 away.
    const std::pair<uint16_t, const char*> cases[] = {{KEY_UP, "up"}, {KEY_DOWN, "down"}, {KEY_LEFT, "left"},
                                                      {KEY_RIGHT, "up and beside"}};
    for (const auto& [key, name] : cases)
    {
        SetCurrentGadget(m_window, centre);
        Key(key);
        EXPECT_STREQ(KeyGadget(), name);
    }

    t_gadget* lowest = FindGadget(m_window, "down");
    SetCurrentGadget(m_window, lowest);
    Key(KEY_DOWN);
    EXPECT_STREQ(KeyGadget(), "down");
    // Without this flag on the gadget that has the focus, an arrow with nothing on its side leaves
    // the focus alone; with it, the search goes on from the opposite end.
    lowest->flags |= GADGET_FLAGS_WRAP;
    Key(KEY_DOWN);
    EXPECT_STREQ(KeyGadget(), "up");
}

TEST_F(cGadgetHandlerTest, RemovalPassesTheFocusOn)
{
    t_gadget* a = AddButton("a", 10, 10, 1);
    t_gadget* b = AddButton("b", 10, 40, 2);
    SetCurrentGadget(m_window, a);
    RemoveGadget(m_window, a);
    EXPECT_EQ(GetKeyGadget(m_window), b);
    RemoveGadget(m_window, b);
    EXPECT_EQ(GetKeyGadget(m_window), nullptr);
    // Nothing is left to receive the focus; the key only has to do no harm.
    Key(KEY_TAB);
}

TEST_F(cGadgetHandlerTest, TabFindsTheGadgetsWhenNoneHasTheFocus)
{
    Add("label", {.x = 10, .y = 10, .type = GADGET_TYPE_TEXT});
    AddButton("a", 10, 40, 1);
    AddButton("b", 10, 70, 2);
    for (const auto& [qualifiers, name] : {std::pair{0, "a"}, {int{QUALIFIER_SHIFT}, "b"}})
    {
        SetCurrentGadget(m_window, nullptr);
        // Enter without a focus must not press anything, which the empty reports at the end
        // confirm. Tab then starts at the first button and Shift-Tab at the last, the label being
        // no candidate.
        Key(KEY_ENTER);
        Key(KEY_TAB, static_cast<uint16_t>(qualifiers));
        EXPECT_STREQ(KeyGadget(), name);
    }
    EXPECT_THAT(Reports(), IsEmpty());
}

// --- Containers

TEST_F(cGadgetHandlerTest, ComboShowsBarsOnlyWhenItsContentsAreLarger)
{
    t_gadget* combo = AddCombo(100);
    // Three buttons end at 60 + 20 = 80, which fits into 100. Six end at 170 and need the vertical
    // bar; the width of 4 + 60 fits in both cases.
    FillCombo(combo, 3);
    EXPECT_EQ(ComboOf(combo)->bars, 0);
    FillCombo(combo, 6);
    EXPECT_EQ(ComboOf(combo)->bars, COMBO_VERTICAL_BAR);

    MouseOn(combo, ACT_WHEEL_DOWN, 120, 50);
    EXPECT_EQ(ComboOf(combo)->scrollY, 20);
    for (int i = 0; i < 20; ++i)
        MouseOn(combo, ACT_WHEEL_DOWN, 120, 50);
    EXPECT_EQ(ComboOf(combo)->scrollY, 70);         // 170 pixels of contents in a view of 100
}

TEST_F(cGadgetHandlerTest, ComboHitsWhatItShows)
{
    t_gadget* combo = AddCombo(100);
    FillCombo(combo, 6);
    ClickOn(combo, 20, 10);
    // The same point now shows other contents: 60 + 10 = 70 falls into button 3, which covers 60
    // to 80.
    SetComboScrollPos(combo, 0, 60);
    Pass();
    ClickOn(combo, 20, 10);
    Click(combo->screen.x + 20, combo->screen.y + 110);             // button 6 lies there, out of view
    EXPECT_THAT(Reports(), ElementsAre(Pair(1, ACT_LMOUSE_UP), Pair(3, ACT_LMOUSE_UP)));
}

TEST_F(cGadgetHandlerTest, TabWalksThroughAComboAndKeepsTheFocusInView)
{
    AddButton("before", 200, 10, 50);
    t_gadget* combo = AddCombo(70);
    FillCombo(combo, 4);
    AddButton("after", 200, 40, 51);
    SetCurrentGadget(m_window, FindGadgetByItemCode(m_window, 50));
    // The combo takes its place in list order, between "before" and "after", and only its contents
    // are stops, never item 90 itself. Its view is 70 high and button 3 ends at 80, so the focus
    // can only stay visible if the combo scrolls along.
    for (const uint32_t item : {1u, 2u, 3u, 4u, 51u, 50u})
    {
        Key(KEY_TAB);
        EXPECT_EQ(GetKeyGadget(m_window)->itemCode, item);
        const T_RPOS& rect     = GetKeyGadget(m_window)->screen;
        const bool    isInView = rect.y >= combo->screen.y && rect.y + rect.h <= combo->screen.y + combo->screen.h;
        EXPECT_TRUE(item >= 50 || isInView);
    }
    // The loop ended on item 50, so the first step back wraps to 51 and the second enters the
    // combo from its end.
    Key(KEY_TAB, QUALIFIER_SHIFT);
    Key(KEY_TAB, QUALIFIER_SHIFT);
    EXPECT_EQ(GetKeyGadget(m_window)->itemCode, 4u);
    Key(KEY_ENTER);
    EXPECT_THAT(Reports(), ElementsAre(Pair(4, ACT_LMOUSE_UP)));
}

TEST_F(cGadgetHandlerTest, ComboIsDraggedByItsGround)
{
    t_gadget* combo = AddCombo(100, GADGET_FLAGS_XY | GADGET_FLAGS_REPORT_DRAG);
    FillCombo(combo, 6);
    // At x = 100 the pointer is beside the buttons, which end at 64. Pulling the ground up by 30
    // scrolls the contents by 30, well below the limit of 70.
    Drag(combo->screen.x + 100, combo->screen.y + 80, combo->screen.x + 100, combo->screen.y + 50);
    EXPECT_EQ(ComboOf(combo)->scrollY, 30);
    EXPECT_EQ(m_window->heldCallback, nullptr);
}

// While an inner gadget reports, its list is the current one; passes that the message function runs see the window as ever.
TEST_F(cGadgetHandlerTest, MessageFunctionMayRunDisplayPasses)
{
    t_gadget* combo = AddCombo(100);
    FillCombo(combo, 3);
    t_gadget* outer = AddButton("outer", 200, 10, 50);
    bool      found = false;
    Answer(ACT_LMOUSE_UP, [&](t_Window* window, uint32_t item, void*)
    {
        // The nested click on "outer" comes through here as well; returning at once for it
        // prevents an endless chain of clicks.
        if (item != 1)
            return 0u;
        EXPECT_STREQ(GetCurrentGadget(window)->name, "Inner");
        // Item codes are searched in the whole window, inside and outside the combo. FindGadget
        // looks by name in the current list only, so "outer" is hidden from it until the report is
        // over.
        found = FindGadgetByItemCode(window, 2) && FindGadgetByItemCode(window, 50);
        ClickOn(outer);
        EXPECT_EQ(FindGadget(window, "outer"), nullptr);
        return 0u;
    });
    ClickOn(combo, 20, 10);
    EXPECT_TRUE(found);
    EXPECT_THAT(Reports(), ElementsAre(Pair(1, ACT_LMOUSE_UP), Pair(50, ACT_LMOUSE_UP)));
    EXPECT_EQ(FindGadget(m_window, "outer"), outer);
}

TEST_F(cGadgetHandlerTest, FreeAllTakesTheCurrentListOnly)
{
    t_gadget* combo = AddCombo(100);
    FillCombo(combo, 3);
    SaveSetGadgetList(m_gadgets, &ComboOf(combo)->contents);
    // Sent while the combo's list is current, so only the inner buttons go. The click and the Tab
    // afterwards would run into freed gadgets if the handler still remembered one.
    SendHandlerCommand(m_gadgets, HANDLER_KILL, nullptr);
    RestoreGadgetList(m_gadgets);
    EXPECT_TRUE(IsListEmpty(&ComboOf(combo)->contents));
    EXPECT_EQ(FindGadgetByItemCode(m_window, 90), combo);
    ClickOn(combo);
    Key(KEY_TAB);
}

TEST_F(cGadgetHandlerTest, TabPagesHearOfTheirOwnGadgets)
{
    // Static, since the page's function captures nothing and could not reach a local. It outlives
    // the test, hence the clearing before use.
    static std::vector<uint32_t> heard;
    heard.clear();
    t_gadget*   tabs  = Add("Tabs", {.x = 10, .y = 10, .type = GADGET_TYPE_TABS, .base_height = 200, .base_width = 300});
    T_TAB_PAGE* first = AddTabPage(tabs, "First", nullptr);
    T_TAB_PAGE* own   = AddTabPage(tabs, "Second", [](t_Window*, uint32_t item, uint32_t, void*)
    {
        heard.push_back(item);
        return 0u;
    });
    SaveSetGadgetList(m_gadgets, &first->gadgets);
    t_gadget* one = AddButton("one", 10, 10, 1);
    RestoreGadgetList(m_gadgets);
    SaveSetGadgetList(m_gadgets, &own->gadgets);
    AddButton("two", 10, 10, 2);
    RestoreGadgetList(m_gadgets);
    Pass();

    ClickOn(one);
    EXPECT_THAT(Reports(), ElementsAre(Pair(1, ACT_LMOUSE_UP)));
    Click(own->tabX + 20, own->tabY + 5);
    // The place of "one" is still valid, though its page is hidden. The second page has a function
    // of its own, so the click and the Enter are heard there and the window gets no report.
    ClickOn(one);                                   // button two lies there now
    Key(KEY_ENTER);
    EXPECT_THAT(Reports(), IsEmpty());
    EXPECT_THAT(heard, ElementsAre(2, 2));
}

// --- Place

TEST_F(cGadgetHandlerTest, AnchoredGadgetsFollowTheWindowsEdges)
{
    const T_RPOS before = AddButton("corner", 10, 5, 1, GADGET_FLAGS_FROM_RIGHT | GADGET_FLAGS_FROM_BOTTOM)->screen;
    const T_RPOS user   = m_window->user;
    // Anchored gadgets measure x and y from the far edges to their own far side: 10 + 60 = 70 from
    // the right and 5 + 20 = 25 from the bottom.
    EXPECT_EQ(before, (T_RPOS{int16_t(user.x + user.w - 70), int16_t(user.y + user.h - 25), 60, 20}));
    SizeWindow(m_window, 600, 420);
    Pass();
    const T_RPOS after = FindGadgetByItemCode(m_window, 1)->screen;
    EXPECT_EQ(after.x - before.x, 100);
    EXPECT_EQ(after.y - before.y, 20);
}

TEST_F(cGadgetHandlerTest, NinthSavedListIsForgotten)
{
    // Each call saves the list that was current before it, so the ninth would save lists[7]. There
    // is no room for that, and the first restore gives lists[6].
    t_List lists[SAVED_GADGET_LISTS + 1];
    for (t_List& list : lists)
    {
        InitSimpleList(&list);
        SaveSetGadgetList(m_gadgets, &list);
    }
    EXPECT_EQ(m_gadgets->lists.current, &lists[SAVED_GADGET_LISTS]);
    RestoreGadgetList(m_gadgets);
    EXPECT_EQ(m_gadgets->lists.current, &lists[SAVED_GADGET_LISTS - 2]);
    // More restores than there are saved lists: the surplus ones leave the window's own list in
    // place. It must be current again before the local lists go out of scope.
    for (int i = 0; i < SAVED_GADGET_LISTS + 1; ++i)
        RestoreGadgetList(m_gadgets);
    EXPECT_EQ(m_gadgets->lists.current, &m_gadgets->gadgets);
}

TEST_F(cGadgetHandlerTest, RubberBandTogglesAgainstItsStart)
{
    t_gadget* a = AddButton("a", 10, 10, 1);
    t_gadget* b = AddButton("b", 10, 40, 2);
    a->flags |= GADGET_FLAGS_MARKED;
    const T_RPOS both = {a->screen.x, a->screen.y, 60, 60};
    // The first call, with true, takes the present marks as the start: a loses its mark and b gets
    // one. The second covers b only, so a returns to its start and b stays toggled, which makes
    // two.
    EXPECT_EQ(MarkGadgetsInArea(a, &both, true), 2u);
    EXPECT_EQ(CountMarkedGadgets(a), 1u);
    EXPECT_TRUE(b->flags & GADGET_FLAGS_MARKED);
    EXPECT_EQ(MarkGadgetsInArea(a, &b->screen, false), 1u);
    EXPECT_EQ(CountMarkedGadgets(a), 2u);
}
}
