// Menu strips, menu boxes, torn-off menus and hover texts.
#include "interface_context.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{
// Window "a" gets a strip with two titles: File holds New, a disabled Save, the submenu More with
// Deep, a separator and Quit; View holds the radio items Top and Front. Tests press real positions
// taken from the items' rectangles and read the outcome from the log, through TakeSent or
// TakeChoices.
class cMenuTest : public cInterfaceTest
{
protected:
    // Codes start at 1 because TakeChoices takes item 0 for a click that chose nothing.
    enum T_ITEM : uint32_t { ITEM_NEW = 1, ITEM_SAVE, ITEM_QUIT, ITEM_TOP, ITEM_FRONT, ITEM_DEEP };

    cMenuTest()
    {
        m_window = Open("a", {100, 100, 400, 300});
        m_strip  = NewMenuHandler(m_window);
        m_file   = Title("File", 'F');
        Item(m_file, "New", ITEM_NEW, 'N');
        Item(m_file, "Save", ITEM_SAVE, 'S')->flags |= MENU_DISABLED;
        m_more = AddMenuItem(m_file, "More", {.type = MENU_SUBMENU, .icon = -1, .hotKey = 'M'});
        Item(m_more, "Deep", ITEM_DEEP, 'D');
        AddMenuItem(m_file, "", {.type = MENU_SEPARATOR, .icon = -1});
        Item(m_file, "Quit", ITEM_QUIT, 'Q');
        m_view = Title("View", 'V');
        for (const auto& [text, code] : {std::pair{"Top", ITEM_TOP}, std::pair{"Front", ITEM_FRONT}})
            AddMenuItem(m_view, text, {.itemCode = code, .type = MENU_ITEM, .radioGroup = 1, .icon = -1});
        Pass(2);
        // Drops what the set-up itself reported, so a test sees only its own messages.
        TakeSent();
    }

    t_Menu* Title(const char* text, char hotKey)
    {
        return static_cast<t_Menu*>(NewMenuObject(m_strip, text, {.icon = -1, .hotKey = hotKey}));
    }

    static t_Menu* Item(t_Menu* menu, const char* text, uint32_t code, char hotKey)
    {
        return AddMenuItem(menu, text, {.itemCode = code, .type = MENU_ITEM, .icon = -1, .hotKey = hotKey});
    }

    static void ClickOn(const t_Menu* item) { Click(item->rect.x + 5, item->rect.y + 5); }

    static bool IsOpen(const t_Menu* menu) { return (menu->flags & MENU_OPEN) != 0; }

    // What was chosen since the last call.
    static std::vector<uint32_t> TakeChoices()
    {
        // The whole log is consumed: messages other than choices are lost, so a test that needs
        // both has to call TakeSent first.
        std::vector<uint32_t> items;
        for (const T_SENT& sent : TakeSent())
            if (sent.message == ACT_LMOUSE_UP && sent.item != 0)
                items.push_back(sent.item);
        return items;
    }

    t_Window*       m_window;
    T_MENU_HANDLER* m_strip;
    t_Menu*         m_file;
    t_Menu*         m_more;
    t_Menu*         m_view;
};

TEST_F(cMenuTest, ClickOpensAMenuAndChoosesAnItem)
{
    ClickOn(m_file);
    ASSERT_TRUE(IsOpen(m_file));
    EXPECT_THAT(TakeSent(), Contains(T_SENT{"a", 0, ACT_MENU_OPEN}));
    ClickOn(FindMenuByItemCode(m_file, ITEM_SAVE));
    EXPECT_TRUE(IsOpen(m_file)) << "a disabled item does nothing";
    ClickOn(FindMenuByItemCode(m_file, ITEM_QUIT));
    EXPECT_FALSE(IsOpen(m_file));
    EXPECT_THAT(TakeChoices(), ElementsAre(ITEM_QUIT));

    ClickOn(m_file);
    ClickOn(m_file);
    EXPECT_FALSE(IsOpen(m_file)) << "a second click closes it";
    ClickOn(m_file);
    // The point is inside the window, which spans 100 to 500 across and 100 to 400 down, but
    // outside the menu's box.
    Mouse(ACT_LMOUSE_DOWN, 300, 350);
    EXPECT_FALSE(IsOpen(m_file)) << "as a press beside it does";
}

TEST_F(cMenuTest, PointerOpensNeighboursAndSubMenus)
{
    ClickOn(m_file);
    // With one menu open, moving the pointer over another title is enough to change over; no click
    // is sent.
    MoveMouse(m_view->rect.x + 5, m_view->rect.y + 5);
    Pass();
    EXPECT_TRUE(IsOpen(m_view));
    EXPECT_FALSE(IsOpen(m_file));

    // Without a delay the submenu opens in the very next pass, so the test need not wait.
    _IntBase.prefs.popupMenuDelay = 0;
    // View is still open from the first half; this click closes it, so that the next one opens
    // File from a closed strip.
    ClickOn(m_view);
    ClickOn(m_file);
    MoveMouse(m_more->rect.x + 5, m_more->rect.y + 5);
    Pass();
    ASSERT_TRUE(IsOpen(m_more));
    ClickOn(FindMenuByItemCode(m_more, ITEM_DEEP));
    EXPECT_THAT(TakeChoices(), ElementsAre(ITEM_DEEP));
    EXPECT_FALSE(IsOpen(m_more));
}

TEST_F(cMenuTest, KeyboardWalksThroughAllMenus)
{
    struct T_CASE
    {
        std::vector<uint16_t> keys;
        std::vector<uint32_t> chosen;
    };
    // File opens with New selected. The keys stop at the disabled Save but skip the separator:
    // four times down goes Save, More, Quit and back to New, and twice up goes Quit, More. In 'm',
    // 'q' the open submenu has no such letter, so File gets it.
    const T_CASE cases[] = {
        {{KEY_ENTER}, {ITEM_NEW}},
        {{KEY_UP, KEY_ENTER}, {ITEM_QUIT}},
        {{KEY_UP, KEY_UP, KEY_RIGHT, KEY_ENTER}, {ITEM_DEEP}},                  // over the separator
        {{KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_DOWN, KEY_ENTER}, {ITEM_NEW}},      // round the end
        {{KEY_DOWN, KEY_DOWN, KEY_RIGHT, KEY_LEFT, KEY_UP, KEY_UP, KEY_ENTER}, {ITEM_NEW}},
        {{KEY_RIGHT, KEY_DOWN, KEY_ENTER}, {ITEM_FRONT}},
        {{KEY_LEFT, KEY_ENTER}, {ITEM_TOP}},                                    // round the strip
        {{'q'}, {ITEM_QUIT}},
        {{'S'}, {}},                                                            // disabled
        {{'m', KEY_ENTER}, {ITEM_DEEP}},
        {{'m', 'd'}, {ITEM_DEEP}},
        {{'m', 'q'}, {ITEM_QUIT}},
        {{KEY_ESCAPE, KEY_ENTER}, {}},
    };
    for (const T_CASE& test : cases)
    {
        Key('F', QUALIFIER_SHIFT);
        ASSERT_TRUE(IsOpen(m_file));
        for (const uint16_t key : test.keys)
            Key(key);
        EXPECT_EQ(TakeChoices(), test.chosen) << testing::PrintToString(test.keys);
        // Some cases choose nothing and may leave a menu open; the next one has to start from a
        // closed strip.
        LooseAllContext();
    }
    // Items are more lenient: in the cases above 'q' finds Quit and 'm' finds More, although both
    // were given capital letters.
    Key('f', QUALIFIER_SHIFT);
    EXPECT_FALSE(IsOpen(m_file)) << "the strip compares the letter exactly";
}

TEST_F(cMenuTest, KeyboardPassesADisabledSubMenu)
{
    // Twice up from New passes Quit and lands on More. Enter there does nothing and leaves File
    // open, and Right goes on to View instead of into the submenu.
    m_more->flags |= MENU_DISABLED;
    Key('F', QUALIFIER_SHIFT);
    Key(KEY_UP);
    Key(KEY_UP);
    Key(KEY_ENTER);
    EXPECT_TRUE(IsOpen(m_file));
    Key(KEY_RIGHT);
    EXPECT_TRUE(IsOpen(m_view));
}

TEST_F(cMenuTest, HoverTextHasTheLinesOfItsBox)
{
    T_FONT* usual = std::exchange(_IntBase.prefs.hoverFont, OpenInterfaceFont("Sans12"));       // with kerning
    ShowHoverText({.text = "Tarn, Teams, Trucks, Tyres", .time = 1000, .x = 100, .y = 100});
    Pass();
    int16_t x, y;
    GetConsoleXY(&x, &y);
    EXPECT_EQ(y, 101);
    // One font height means that the box was measured for a single line, the same one the text was
    // drawn in.
    EXPECT_EQ(CurrentScreen()->hoverHandler->height, GetFontHeight(_IntBase.prefs.hoverFont));
    // The usual font is back in the preferences before the borrowed one is released, so they never
    // point to a removed font.
    RemoveResource(std::exchange(_IntBase.prefs.hoverFont, usual));
}

TEST_F(cMenuTest, NoHoverTextCoversAMenu)
{
    for (const bool isOpen : {false, true})
    {
        if (isOpen)
            ClickOn(m_file);
        MoveMouse(450, 350);        // beside the menu
        Pass(2);
        // Moving and passing may send messages of their own; only those caused by HoverAt are to
        // count.
        TakeSent();
        HoverAt(450, 350);
        // Without a menu the window is asked for a hover text at this point; with File open it
        // hears nothing.
        EXPECT_EQ(TakeSent().empty(), isOpen);
    }
}

TEST_F(cMenuTest, RadioItemTakesTheMarkFromItsGroup)
{
    t_Menu* top   = FindMenuByItemCode(m_view, ITEM_TOP);
    t_Menu* front = FindMenuByItemCode(m_view, ITEM_FRONT);
    for (t_Menu* item : {top, front})
    {
        ClickOn(m_view);
        ClickOn(item);
        // Both marks are checked after each choice: setting one has to clear the other.
        EXPECT_EQ((top->flags & MENU_RADIO) != 0, item == top);
        EXPECT_EQ((front->flags & MENU_RADIO) != 0, item == front);
    }
}

// The window is closed, or its menu emptied, by the very choice that was made in it.
TEST_F(cMenuTest, ChoiceMayRemoveWhatItCameFrom)
{
    // New frees the items of File, itself included, while its click is still being handled. Any
    // other code takes the else branch, which here is the item 99 added later.
    Answer(ACT_LMOUSE_UP, [&](t_Window* window, uint32_t item, void*) {
        if (item == ITEM_NEW)
            EmptyList(&m_file->items, 0);
        else
            RemoveWindow(window);
        return 1u;
    });
    // Refills File only once it is empty, so the first opening still shows New and the second
    // shows Later.
    Answer(ACT_MENU_OPEN, [&](t_Window*, uint32_t, void*) {
        if (IsListEmpty(&m_file->items))
            Item(m_file, "Later", 99, 'L');
        return 0u;
    });
    ClickOn(m_file);
    ClickOn(FindMenuByItemCode(m_file, ITEM_NEW));
    EXPECT_TRUE(IsListEmpty(&m_file->items));
    ClickOn(m_file);
    ClickOn(FindMenuByItemCode(m_file, 99));
    EXPECT_TRUE(IsListEmpty(&TopWindows()));
    // A pass after the window is gone would run into a pointer kept to it or to its menu.
    Pass();
}

// --- Torn off

TEST_F(cMenuTest, TornOffMenuWorksAndOutlivesItsItems)
{
    m_more->iconBank           = OpenIconBank("IntuitionIcons");
    const T_RESOURCE* icons    = m_more->iconBank;
    // The use count without the one just added by opening the bank. The menu takes that one over
    // through MENU_OWNS_ICONS, so at the end the count must be back at this value.
    const uint32_t    otherUse = icons->useCount - 1;
    m_more->flags |= MENU_OWNS_ICONS;
    ClickOn(m_file);
    const T_RPOS box = m_file->box;
    // The drag starts 6 pixels above the box's top, at its upper edge, and leaves the menu as a
    // child window named after it.
    Drag(box.x + 10, box.y - 6, 700, 200);
    ASSERT_THAT(Names(m_window->children), ElementsAre("File"));
    t_Window* torn = FirstOf(m_window->children);
    Pass();

    t_Menu* quit = FindMenuInHandler(torn->menu, ITEM_QUIT);
    ClickOn(quit);
    EXPECT_THAT(TakeChoices(), ElementsAre(ITEM_QUIT));

    Pass();
    // Looked up again, because a click lets the torn-off menu renew its items and the earlier
    // pointer may be stale.
    quit = FindMenuInHandler(torn->menu, ITEM_QUIT);
    // The torn-off window has items of its own: Quit keeps its name and can still be chosen after
    // those of File are freed.
    EmptyList(&m_file->items, 0);
    Pass();
    EXPECT_STREQ(quit->name, "Quit");
    ClickOn(quit);
    EXPECT_THAT(TakeChoices(), ElementsAre(ITEM_QUIT));

    Item(m_file, "Only one", 50, 'O');
    // Reopening renews the existing window instead of adding another: still one child, now with
    // the single item.
    ReopenMenuAsWindow(m_window, m_file);
    EXPECT_THAT(Names(m_window->children), ElementsAre("File"));
    EXPECT_EQ(CountListEntries(&FirstOf(m_window->children)->menu->menus), 1u);
    EXPECT_EQ(icons->useCount, otherUse) << "given back once";
}

// As a menu does that opens, after each click.
TEST_F(cMenuTest, TornOffMenuOffersWhatItsToolCanDoNow)
{
    t_Window* torn = OpenMenuAsWindow(m_window, m_file, 700, 200);
    // Stands in for a tool that rebuilds its menu whenever it is about to be shown.
    Answer(ACT_MENU_OPEN, [&](t_Window*, uint32_t, void*) {
        EmptyList(&m_file->items, 0);
        Item(m_file, "Undo the last of all the changes", 99, 'U');
        return 0u;
    });
    const int16_t width = torn->rect.w;
    // Save is disabled, so this click chooses nothing, yet it makes the menu ask again. That is
    // why item 99 can be found after the pass and why 99 is the only choice reported.
    ClickOn(FindMenuInHandler(torn->menu, ITEM_SAVE));
    Pass();
    ClickOn(FindMenuInHandler(torn->menu, 99));
    EXPECT_THAT(TakeChoices(), ElementsAre(99));
    // The new text is longer than the old items, so the window has to grow with it.
    EXPECT_GT(torn->rect.w, width);
}

// --- The buttons of a maximised child

TEST_F(cMenuTest, StripShowsTheButtonsOfTheMaximisedChildInFront)
{
    constexpr uint32_t FLAGS = WF_TITLE | WF_BORDER | WF_CLOSE | WF_MAXIMISE | WF_CLIP_PARENT;
    t_Window* first  = Open("first", {10, 10, 100, 100}, FLAGS, m_window);
    t_Window* second = Open("second", {10, 10, 100, 100}, FLAGS, m_window);
    MaxiFFWindow(first, false);
    MaxiFFWindow(second, false);
    ISetActiveWindow(second);
    Pass(2);
    // Clicks the first child button in the strip and returns at once, since the click may change
    // the list that is being walked.
    const auto clickClose = [&] {
        for (t_Menu* item : m_strip->menus)
            if (item->menuType == MENU_CHILD_BUTTON)
            {
                ClickOn(item);
                return;
            }
    };
    TakeSent();
    clickClose();
    EXPECT_THAT(TakeSent(), Contains(T_SENT{"second", 0, ACT_TERMINATE}));
    // The message was only recorded, so the test removes the window itself; the strip then has to
    // serve the maximised child behind it.
    RemoveWindow(second);
    Pass(2);
    clickClose();
    EXPECT_THAT(TakeSent(), Contains(T_SENT{"first", 0, ACT_TERMINATE}));
    // A second call restores the child. Its buttons leave the strip, and File and View remain.
    MaxiFFWindow(first, false);
    EXPECT_EQ(CountListEntries(&m_strip->menus), 2u);
}

// --- Places of boxes

TEST_F(cMenuTest, BoxesStayOnTheScreen)
{
    int16_t x, y;
    GetNewMenuBoxPos(m_file, &x, &y, static_cast<int16_t>(ScreenMaxX - 10), 100);
    // The box is pushed left until its right edge is 4 pixels short of the limit. Vertically there
    // is room, so 100 only becomes 96, the usual 4 pixels above the given point.
    EXPECT_EQ(x, ScreenMaxX - m_file->box.w - 4);
    EXPECT_EQ(y, 96);
    GetNewMenuBoxPos(m_file, &x, &y, 100, static_cast<int16_t>(ScreenMaxY - 10));
    EXPECT_LE(y + m_file->box.h, ScreenMaxY);
    GetNewMenuDetachBoxPos(m_file, &x, &y, -50, -50);
    EXPECT_EQ(x, 0);
    EXPECT_EQ(y, 0);
}
}
