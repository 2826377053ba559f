// A user who clicks, drags and types at random among windows whose message functions open, close, move and ask at random.
// HVN_CHAOS=seed plays another game.
#include <cstdlib>
#include <random>

#include "interface_context.h"

namespace
{
// The loop stops before this many rounds if a fatal failure turns up.
constexpr int EVENTS = 4000;

// One generator feeds both the user's input and the answers of the message functions. DoAnything
// sends input, the messages it causes arrive in AnswerAnyhow, and that may call ChangeAnything
// while the sender is still at work. The order of the draws is therefore part of a game: one draw
// more or less changes what follows for the same seed.
class cWindowChaosTest : public cInterfaceTest
{
protected:
    // Gives 0 to below - 1. The argument must be above zero, as it is the divisor.
    int  Random(int below) { return static_cast<int>(m_random() % static_cast<uint32_t>(below)); }
    bool OneIn(int chances) { return Random(chances) == 0; }

    // An entry that stands twice in the array has twice the chance.
    template <class T, size_t N>
    T OneOf(const T (&values)[N])
    {
        return values[Random(N)];
    }

    // Width and height may be 0, and the right edge may reach 999 + 499 = 1498. Braces evaluate
    // from left to right, so the four draws keep their order with any compiler.
    T_RPOS AnyRect() { return {static_cast<int16_t>(Random(1000)), static_cast<int16_t>(Random(700)), static_cast<int16_t>(Random(500)), static_cast<int16_t>(Random(400))}; }

    // --- Windows

    static void Collect(const t_List& list, std::vector<t_Window*>* windows)
    {
        for (t_Window* window : NodesOf<t_Window>(list))
        {
            // A parent is listed before its children, which follow at any depth.
            windows->push_back(window);
            Collect(window->children, windows);
        }
    }

    // The pointers are good until the next window closes, so callers collect them afresh.
    static std::vector<t_Window*> AllWindows()
    {
        std::vector<t_Window*> windows;
        Collect(TopWindows(), &windows);
        return windows;
    }

    // Children have the same chance as top windows. Gives null when nothing is open.
    t_Window* AnyWindow()
    {
        const std::vector<t_Window*> windows = AllWindows();
        return windows.empty() ? nullptr : windows[static_cast<size_t>(Random(static_cast<int>(windows.size())))];
    }

    void AddMenus(t_Window* window)
    {
        T_MENU_HANDLER* strip = NewMenuHandler(window);
        for (const char* title : {"File", "Edit", "View"})
        {
            // The hot key is the title's first letter. DoAnything types F, E and I, so random keys
            // can hit two of the menus and the items.
            t_Menu* menu = static_cast<t_Menu*>(NewMenuObject(strip, title, {.icon = -1, .hotKey = *title}));
            AddItems(menu);
            AddItems(AddMenuItem(menu, "More", {.type = MENU_SUBMENU, .icon = -1, .hotKey = 'M'}));
        }
    }

    void AddItems(t_Menu* menu)
    {
        // Zero to four items. The separator below is added in any case, even when there are no
        // items.
        for (int i = Random(5); i > 0; --i)
            AddMenuItem(menu, "Item", {.itemCode = 1 + static_cast<uint32_t>(Random(9)), .type = MENU_ITEM,
                                       .radioGroup = static_cast<uint16_t>(Random(2)),
                                       .icon = -1, .hotKey = 'I'});
        AddMenuItem(menu, "", {.type = MENU_SEPARATOR, .icon = -1});
    }

    void OpenAny()
    {
        constexpr size_t MOST = 25;
        // Checked before opening, so with 25 windows one more still comes. Requesters from
        // AskAnything do not pass this limit.
        if (AllWindows().size() > MOST)
            return;
        constexpr uint32_t LEFT_OUT = WF_CHILD | WF_TASKBAR | WF_OPEN;
        t_Window*          parent   = OneIn(2) ? AnyWindow() : nullptr;
        // The remaining bits are left to chance, in any combination.
        const uint32_t     flags    = static_cast<uint32_t>(m_random()) & ~LEFT_OUT;
        t_Window*          window   = Open("window", AnyRect(), flags, parent);
        if (OneIn(2))
            AddMenus(window);
        if (OneIn(3))
            NewGadget(NewGadgetHandler(window), "Gadget",
                      {.type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 90, .item_code = 3});
        // The shift gives one of 1, 2, 4 and 8, so a single bit is set.
        if (parent && OneIn(4))
            DockWindow(window, 1u << Random(4), 0xFFFF);
    }

    void AskAnything()
    {
        t_Window*                   owner  = AnyWindow();
        const T_COLOURSEL_INIT      colour = {.owner = owner, .colour = &m_colour, .hsi = &m_hsi, .id = 6, .title = "Colour"};
        const T_FILE_REQUESTER_INIT file   = {.owner = owner, .id = 7, .title = "File", .okText = "OK", .cancelText = "Cancel"};
        // The structures above merely store the owner, so a null one does no harm before this
        // check.
        if (!owner)
            return;
        // Draws 2 and 3 both end in the message box, which makes it half of the cases.
        switch (Random(4))
        {
        case 0:  AddColourSelector(&colour); break;
        case 1:  NewFileSelector(&file); break;
        default: NewMsgBox(owner, "Question", "Shall it go on?", static_cast<uint32_t>(m_random()) & 0x7FFF, 5); break;
        }
    }

    // --- Applications and other parts of the program

    void ChangeAnything()
    {
        t_Window*    window = AnyWindow();
        // Drawn before the check and for cases that do not use it, so it takes four draws in any
        // event.
        const T_RPOS rect   = AnyRect();
        if (!window)
            return;
        // Stays null for a window without a menu strip; cases 12 and 13 then do nothing.
        t_Menu* menu = window->menu ? FirstOf(window->menu->menus) : nullptr;
        switch (Random(14))
        {
        case 0:  RemoveWindow(window); break;
        case 1:  OpenAny(); break;
        case 2:  AskAnything(); break;
        case 3:  MaxiFFWindow(window, OneIn(2)); break;
        case 4:  ToggleWindowHidden(window); break;
        case 5:  ResizeWindow(window, &rect); break;
        case 6:  IMoveWindow(window, rect.x, rect.y, OneIn(2)); break;
        case 7:  ISetActiveWindow(window); break;
        case 8:  WindowToBack(window); break;
        case 9:  Pass(); break;
        case 10: TileAllWindows(&TopWindows(), &rect, static_cast<uint32_t>(Random(3))); break;
        case 11: OpenTitleContextMenu(window, rect.x, rect.y); break;
        case 12: if (menu) OpenMenuAsWindow(window, menu, rect.x, rect.y); break;
        case 13: if (menu) EmptyList(&menu->items, 0); break;
        }
    }

    // Half of the ACT_TERMINATE messages remove the window at once. The others, like the remaining
    // messages, have one chance in six to change something. The answer itself is 0 or 1 by chance.
    uint32_t AnswerAnyhow(t_Window* window, uint32_t message)
    {
        constexpr uint32_t DEEPEST = 3;
        if (message == ACT_TERMINATE && OneIn(2))
            RemoveWindow(window);
        else if (OneIn(6) && m_depth < DEEPEST)
        {
            // ChangeAnything can send messages that come back here. The count ends this after
            // three nested changes; without it the calls could go ever deeper.
            ++m_depth;
            ChangeAnything();
            --m_depth;
        }
        return static_cast<uint32_t>(Random(2));
    }

    // --- The user

    void DoAnything()
    {
        constexpr uint16_t ACTIONS[]    = {ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DOWN, ACT_LMOUSE_UP, ACT_LMOUSE_DBL, ACT_RMOUSE_DOWN,
                                           ACT_RMOUSE_UP, ACT_WHEEL_UP, ACT_WHEEL_DOWN};
        constexpr uint16_t KEYS[]       = {KEY_TAB, KEY_ENTER, KEY_ESCAPE, KEY_LEFT, KEY_RIGHT, KEY_UP, KEY_DOWN, KEY_F2,
                                           KEY_F3, KEY_F4, 'F', 'E', 'I'};
        // Zero stands twice, so half of the keys come without a qualifier.
        constexpr uint16_t QUALIFIERS[] = {0, 0, QUALIFIER_SHIFT, QUALIFIER_ALT};
        // Draws 4 to 7 fall to the default, so half of the events are plain mouse actions.
        switch (Random(8))
        {
        case 0:  Key(OneOf(KEYS), OneOf(QUALIFIERS)); break;
        case 1:  MoveMouse(Random(1024), Random(768)); break;
        case 2:  ChangeAnything(); break;
        case 3:  ClickOnPart(); break;
        default: Mouse(OneOf(ACTIONS), Random(1024), Random(768)); break;
        }
    }

    // Near the upper edge of a window, where title, buttons and menus are.
    void ClickOnPart()
    {
        const t_Window* window = AnyWindow();
        // Random must not get a width of 0.
        if (!window || window->rect.w <= 0)
            return;
        const int x = window->rect.x + Random(window->rect.w);
        const int y = window->rect.y + Random(40);
        Mouse(ACT_LMOUSE_DOWN, x, y);
        // Moves by -50 to 49 in both directions while the button is down, which may become a drag.
        MoveMouse(x + Random(100) - 50, y + Random(100) - 50);
        // In the other half the button stays down, and later events meet an unfinished drag.
        if (OneIn(2))
            Mouse(ACT_LMOUSE_UP, x, y);
    }

    // --- What always holds

    static void Check()
    {
        // A failed ASSERT leaves just this function. The loop of the test asks HasFatalFailure to
        // stop as well.
        const std::vector<t_Window*> windows = AllWindows();
        // Compares addresses without reading through them, so a pointer left over from a closed
        // window is found out and not followed. Null counts as fine.
        const auto isListed = [&](const t_Window* window)
        {
            return !window || std::find(windows.begin(), windows.end(), window) != windows.end();
        };
        ASSERT_TRUE(isListed(_IntBase.activeWindow));
        ASSERT_TRUE(isListed(CurrentScreen()->windowHandler->previous));
        for (t_Window* window : windows)
        {
            ASSERT_TRUE(IsWindowOpen(window));
            ASSERT_TRUE(isListed(window->parent) && isListed(window->activeBefore) && isListed(window->maximisedChild));
            ASSERT_EQ(static_cast<uint32_t>(window->childCount), CountListEntries(&window->children));
            // A blocked window needs an open requester that names it as owner, or nothing would be
            // left to unblock it.
            const bool isAsked = std::any_of(windows.begin(), windows.end(), [window](const t_Window* other) {
                const T_REQUESTER* requester = RequesterOf(other);
                return requester && requester->owner == window;
            });
            ASSERT_TRUE(isAsked || !(window->state & WINDOW_BLOCKED)) << "blocked for ever";
        }
    }

    // Without HVN_CHAOS the seed is 1; a text that is no number gives 0.
    std::mt19937 m_random{static_cast<uint32_t>(getenv("HVN_CHAOS") ? atoi(getenv("HVN_CHAOS")) : 1)};
    uint32_t     m_depth  = 0;
    // AskAnything hands out the addresses of these two, so they must outlive that call.
    T_RGBA       m_colour = {10, 20, 30, 255};
    T_HSIA       m_hsi    = {};
};

TEST_F(cWindowChaosTest, WindowsSurviveIt)
{
    // The answers capture the message by value, as the loop variable is gone when they run.
    for (uint32_t message : {ACT_LOOSE_CONTEXT, ACT_GAIN_CONTEXT, ACT_TERMINATE, ACT_HOVER, ACT_KEY, ACT_WINDOW_MOVE,
                             ACT_WINDOW_RESIZE, ACT_MENU_OPEN,
                             ACT_FIRSTTIME_RUN, ACT_TITLEBAR, ACT_REFRESH_DAMAGED, ACT_REQUESTER_OK, ACT_REQUESTER_CANCEL,
                             ACT_REQUESTER_TERMINATE})
        Answer(message, [this, message](t_Window* window, uint32_t, void*) { return AnswerAnyhow(window, message); });
    for (const uint16_t action : {ACT_LMOUSE_UP, ACT_LMOUSE_DOWN, ACT_RMOUSE_UP})
        Answer(action, [this, action](t_Window* window, uint32_t, void*) { return AnswerAnyhow(window, action); });
    for (int i = 0; i < EVENTS && !HasFatalFailure(); ++i)
    {
        // With no window open there is nothing to act on, so one is opened; otherwise that happens
        // once in twenty rounds.
        if (TopWindows().head->succ && !OneIn(20))
            DoAnything();
        else
            OpenAny();
        Check();
        // Empties the record of messages, which would otherwise grow through the whole game.
        TakeSent();
    }
}
}
