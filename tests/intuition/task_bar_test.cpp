// The task bar by its buttons, menus and views, and the fades over the screen.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "desk.h"
#include "intuition/dialog/progress_bar.h"

namespace
{
// Works the bar with mouse and keys, or sends its window the message that a menu choice would
// send. Windows and buttons settle during passes, so most tests let some go by before they click
// or measure.
class TaskBar : public testing::Test
{
protected:
    // Static, so a value set by an earlier test would otherwise still hold.
    TaskBar() { cDesk::s_refuses = false; }

    // Null when the window has no entry in the bar. Click relies on a button, so its window must
    // already have one.
    static const t_gadget* ButtonOf(const t_Window* window)
    {
        for (const T_TASKBAR_WINDOW* entry : CurrentTaskBar()->windows)
            if (entry->window == window)
                return entry->button;
        return nullptr;
    }

    static void Click(const t_Window* window) { cDesk::Click(ButtonOf(window)->screen.x + 30, ButtonOf(window)->screen.y + 8); }
    static bool IsHidden(const t_Window* window) { return (window->state & WINDOW_HIDDEN) != 0; }

    // Declared before m_desk, which is made from it and therefore has to be destroyed first.
    const cOwnInstallation m_installation{"installation"};
    const cDesk            m_desk{m_installation};
};
}

TEST_F(TaskBar, AClickOnTheCurrentButtonHidesItsWindow)
{
    t_Window* first  = cDesk::StartNotes(40, 40);
    t_Window* second = cDesk::StartNotes(400, 40);
    cDesk::Pass(2);
    // The second window was opened last, so this click just activates the first. A click on the
    // button of the active window hides it and the other becomes active; the third click brings it
    // back.
    Click(first);
    EXPECT_EQ(_IntBase.activeWindow, first);
    EXPECT_FALSE(IsHidden(first));
    Click(first);
    EXPECT_TRUE(IsHidden(first));
    EXPECT_EQ(_IntBase.activeWindow, second);
    Click(first);
    EXPECT_FALSE(IsHidden(first));
    EXPECT_EQ(_IntBase.activeWindow, first);
    RemoveWindow(second);
    cDesk::Pass();
    EXPECT_EQ(CountListEntries(&CurrentTaskBar()->windows), 1u);
}

// A progress bar draws itself, before any pass.
TEST_F(TaskBar, AWindowOpenedInFrontOfItIsLaidOutAtOnce)
{
    t_Window* progress = NewProgressBar("Copying", 1);
    // One visible rectangle, without a pass in between. The bar is still the first in the window
    // list: only the list's own head comes before it.
    EXPECT_EQ(progress->visible.count, 1u);
    EXPECT_EQ(CurrentScreen()->windowHandler->taskBar->pred->pred, nullptr);
    KillProgressBar(progress);
}

// A user who has used the menu goes on in the front window, not in the bar.
TEST_F(TaskBar, ArrangedWindowsLeaveTheKeysToTheFrontOne)
{
    cDesk::StartNotes(40, 40);
    t_Window* front = cDesk::StartNotes(400, 40);
    t_Window* bar   = CurrentScreen()->windowHandler->taskBar;
    WindowToFront(front);
    for (const uint32_t choice : {CHOICE_CASCADE, CHOICE_TILE_ROWS, CHOICE_TILE_COLUMNS})
    {
        // The click on the bar comes first, as it would for a user opening the menu; the choice
        // itself is then sent as a message. Each arrangement has to hand the keyboard back to the
        // front window.
        cDesk::Click(300, bar->rect.y + 8);
        bar->message(bar, choice, ACT_LMOUSE_UP, nullptr);
        EXPECT_EQ(_IntBase.activeWindow, front) << choice;
    }
}

TEST_F(TaskBar, ButtonsShareTheirRoom)
{
    for (int16_t i = 0; i < 20; ++i)
        cDesk::StartNotes(static_cast<int16_t>(10 * i), 40);
    cDesk::Pass(2);
    const T_TASKBAR* bar   = CurrentTaskBar();
    // Runs along the buttons: the first starts at the left of the area and each other one where
    // its neighbour ended. After the loop it is the end of the last button.
    int32_t          right = bar->buttonArea.x;
    for (const T_TASKBAR_WINDOW* entry : bar->windows)
    {
        EXPECT_EQ(entry->button->screen.x, right);
        right += entry->button->screen.w;
    }
    EXPECT_LE(right, bar->buttonArea.x + bar->buttonArea.w);
}

TEST_F(TaskBar, ASecondClickClosesTheStartMenu)
{
    const auto isOpen = [] { return (CurrentScreen()->menuBoxHandler->flags & MENU_BOX_OPEN) != 0; };
    const int  y      = CurrentScreen()->windowHandler->taskBar->rect.y + 8;
    cDesk::Click(300, y);
    EXPECT_TRUE(isOpen());
    // The click that closes the menu must not open it again at once, and the third click shows
    // that it can still be opened afterwards.
    cDesk::Click(300, y);
    EXPECT_FALSE(isOpen());
    cDesk::Click(300, y);
    EXPECT_TRUE(isOpen());
}

TEST_F(TaskBar, MaximisedWindowsLeaveItsSpaceFree)
{
    t_Window* notes = cDesk::StartNotes(40, 40);
    MaxiFFWindow(notes, true);
    const T_RPOS beside = notes->user;
    // The result tells whether the bar was hidden before the call: false at first, then true for
    // the second call and for ShowTaskBar.
    EXPECT_FALSE(HideTaskBar());
    EXPECT_GT(notes->user.h, beside.h);
    EXPECT_TRUE(HideTaskBar());
    EXPECT_TRUE(ShowTaskBar());
    EXPECT_EQ(notes->user.h, beside.h);
}

// Two views side by side: the one under the pointer changes its kind and goes.
TEST_F(TaskBar, ViewsAreChosenFromTheirMenu)
{
    T_TASKBAR* bar    = CurrentTaskBar();
    t_Window*  window = static_cast<t_Window*>(bar->userData);
    window->message(window, CHOICE_ADD_VIEW, ACT_LMOUSE_UP, nullptr);
    cDesk::Pass(2);
    const auto kinds = [bar]
    {
        std::vector<uint32_t> types;
        for (const T_TASKBAR_VIEW* view : bar->views)
            types.push_back(view->viewType);
        return types;
    };
    const T_RPOS area = FirstOf(bar->views)->area;
    // The right click picks the view that the next choices act on, here the first. It becomes kind
    // 4, and the deletion then removes that same view without another click, leaving the one of
    // kind 0.
    cDesk::Mouse(ACT_RMOUSE_DOWN, area.x + 5, area.y + 5);
    cDesk::Mouse(ACT_RMOUSE_UP, area.x + 5, area.y + 5);
    window->message(window, CHOICE_VIEW_TYPE, ACT_LMOUSE_UP, FindNode(bar->viewsMenu->items.head, "Frame rate"));
    EXPECT_THAT(kinds(), testing::ElementsAre(4, 0));
    window->message(window, CHOICE_DELETE_VIEW, ACT_LMOUSE_UP, nullptr);
    EXPECT_THAT(kinds(), testing::ElementsAre(0));
}

TEST_F(TaskBar, FadesLeaveNothingBehind)
{
    // Whole names are compared, whatever their case, so "fade" doesn't count "fadeblock" as well.
    const auto count = [](const char* name)
    {
        uint32_t found = 0;
        for (const t_Node* node : NodesOf<t_Node>(*_IntBase.displayHandlers))
            found += CompareNoCase(node->name, name) == 0;
        return found;
    };
    FadeOut(0, nullptr);
    while (count("fadeblock") == 0)
        cDesk::Pass();
    cDesk::Pass(3);
    EXPECT_EQ(count("fadeblock"), 1u);
    RemoveFades();
    EXPECT_EQ(count("fade") + count("fadeblock"), 0u);
}

TEST_F(TaskBar, ScreenshotsAreCountedThroughTheDay)
{
    _IntBase.prefs.screenshotFormat = SCREENSHOT_PNG;
    HideMouse(nullptr);
    cDesk::Key(KEY_F11);
    EXPECT_TRUE(CurrentScreen()->mouseDisplay->flags & MOUSE_HIDDEN) << "a race has no pointer afterwards either";
    PostKeyMessage(KEY_F11, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);       // two within one frame
    cDesk::Key(KEY_F11);
    // A repeat of a held key takes no picture. That makes one from the first press and two from
    // the pair, 3 in all.
    cDesk::Key(KEY_F11, QUALIFIER_REPEATED);
    const std::filesystem::path folder = std::filesystem::path(m_installation.Path()) / "ScreenShots";
    uint32_t                    pictures = 0;
    // Looks into this folder alone, so what lies in "thumbs" isn't counted.
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        pictures += entry.path().extension() == ".png";
    EXPECT_EQ(pictures, 3u);
    EXPECT_TRUE(std::filesystem::exists(folder / "thumbs"));
}

TEST_F(TaskBar, FollowsTheScreenModeAndWindowsStayInReach)
{
    t_Window* window = cDesk::StartNotes(40, 40);
    MaxiFFWindow(window, true);
    // The place 900, 700 is outside a screen of 800x600, so the first change of mode has to bring
    // the window back.
    const t_Window* ordinary = cDesk::StartNotes(900, 700);
    const t_Window* bar = CurrentScreen()->windowHandler->taskBar;
    for (const auto& [mode, height] : {std::pair{"800x600x32", 600}, {"1024x768x32", 768}})
    {
        T_SCREEN_DESC screen = CurrentScreen()->desc;
        screen.mode          = static_cast<uint16_t>(FindScreenModeIndex(mode, 0, 0));
        ChangeScreenMode(&screen);
        cDesk::Pass(2);
        EXPECT_EQ(bar->rect.y + bar->rect.h, height);
        EXPECT_NEAR(window->user.y + window->user.h, bar->rect.y, 2);
        EXPECT_LE(ordinary->rect.x + ordinary->rect.w, ScreenMaxX);
        EXPECT_LE(ordinary->rect.y + ordinary->rect.h, bar->rect.y + 2);
    }
}

TEST_F(TaskBar, HiddenByItselfComesBackAtItsEdge)
{
    cDesk::StartNotes(40, 40);
    T_TASKBAR* bar    = CurrentTaskBar();
    t_Window*  window = static_cast<t_Window*>(bar->userData);
    window->message(window, CHOICE_AUTO_HIDE, ACT_LMOUSE_UP, nullptr);
    for (const auto& [edge, x, y] : {std::tuple{TASKBAR_BOTTOM, 500, 767}, {TASKBAR_TOP, 500, 0}, {TASKBAR_LEFT, 0, 300}, {TASKBAR_RIGHT, 1023, 300}})
    {
        // Replaces all flags, so each round has one edge and the hiding.
        bar->flags = edge | TASKBAR_AUTO_HIDE;
        // Far from all four edges the bar hides, and it does so below the screen, at 768 or more,
        // whichever edge it belongs to. The points in the table are on the outermost pixels of
        // 1024x768, hence 767 and 1023.
        cDesk::MoveMouse(500, 300);
        cDesk::Pass(2);
        EXPECT_GE(window->rect.y, 768) << edge;
        cDesk::MoveMouse(static_cast<int16_t>(x), static_cast<int16_t>(y));
        cDesk::Pass(2);
        EXPECT_TRUE(PointBoxColl(&window->rect, x, y)) << edge;
    }
}

TEST_F(TaskBar, KeepsItsPlaceAndItsHidingWithTheSession)
{
    CurrentTaskBar()->flags = TASKBAR_TOP | TASKBAR_AUTO_HIDE;
    ReloadCurrentSession();
    // The bar is asked for again, as the reload may have replaced it. TASKBAR_BOTTOM is in the
    // mask so that a bar with both edges set fails.
    EXPECT_EQ(CurrentTaskBar()->flags & (TASKBAR_TOP | TASKBAR_BOTTOM | TASKBAR_AUTO_HIDE), TASKBAR_TOP | TASKBAR_AUTO_HIDE);
}

TEST_F(TaskBar, TheButtonOfABlockedWindowLeadsToItsQuestion)
{
    t_Window* window   = cDesk::StartNotes(40, 40);
    t_Window* question = NewMsgBox(window, "Notes", "Save?", BOX_YES_NO | BOX_MODAL, 1);
    cDesk::StartNotes(400, 40);
    cDesk::Pass(2);
    // Another window was opened after the question, so it is this click that makes the question
    // active, in place of the window it blocks.
    Click(window);
    EXPECT_EQ(_IntBase.activeWindow, question);
    const t_gadget* button = ButtonOf(window);
    // The right button must not open the menu of the window's title bar while the question is
    // waiting.
    cDesk::Mouse(ACT_RMOUSE_DOWN, button->screen.x + 30, button->screen.y + 8);
    cDesk::Mouse(ACT_RMOUSE_UP, button->screen.x + 30, button->screen.y + 8);
    EXPECT_FALSE(FindTitleBar(window)->context.flags & MENU_OPEN);
}

TEST_F(TaskBar, APlainMessageStartsNothing)
{
    SetActiveWindow1(CurrentScreen()->windowHandler->taskBar);
    const uint32_t windows = CountListEntries(&CurrentScreen()->windowHandler->windows);
    ReportMissingApplication("Console", SESSION_START_USER);
    cDesk::Pass(2);
    cDesk::Key(KEY_ENTER);
    cDesk::Pass(2);
    EXPECT_EQ(CountListEntries(&CurrentScreen()->windowHandler->windows), windows);
    // In an empty list head is the end node, whose succ is null, so this says that the bar has no
    // child window left.
    EXPECT_TRUE(CurrentScreen()->windowHandler->taskBar->children.head->succ == nullptr);
}

TEST_F(TaskBar, BeginsWithAQuarterOfTheScreenForItsViews)
{
    EXPECT_EQ(CurrentTaskBar()->viewsWidth, 1024 / 4);
}

TEST_F(TaskBar, ASessionThatCantBeSavedStaysOpenUnlessTheUserAgrees)
{
    const std::filesystem::path file = m_installation.User("Default", "Sessions/Game/session.ini");
    // A folder in place of the file makes the saving fail.
    std::filesystem::remove(file);
    std::filesystem::create_directory(file);
    // CloseSession waits for the user's answer before it returns, so the key has to come from a
    // hook that runs meanwhile. Escape keeps the session open, Enter agrees to close it unsaved.
    IntuitionHooks.controllerKeys = [] { PostKeyMessage(KEY_ESCAPE, QUALIFIER_KEYBOARD | QUALIFIER_DOWN); };
    EXPECT_FALSE(CloseSession(true));
    IntuitionHooks.controllerKeys = [] { PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN); };
    EXPECT_TRUE(CloseSession(true));
    // The hook is global and would go on posting keys in later tests.
    IntuitionHooks.controllerKeys = nullptr;
}

TEST_F(TaskBar, TheListOfADropBoxStaysAboveIt)
{
    const int16_t    top     = CurrentScreen()->windowHandler->taskBar->rect.y;
    t_Window*        window  = NewWindow("Low", {.rect = {100, static_cast<int16_t>(top - 100), 200, 90}});
    t_Gaget_Handler* gadgets = NewGadgetHandler(window);
    t_gadget*        box     = NewGadget(gadgets, "Box", {.x = 10, .y = 45, .type = GADGET_TYPE_DROP_BOX, .base_width = 100});
    for (const char* text : {"a", "b", "c"})
        NewListEntry(gadgets, text, {.type = GADGET_TYPE_DROP_BOX, .entry_list = &DropBoxOf(box)->entries});
    cDesk::Pass(2);
    cDesk::Click(box->screen.x + 5, box->screen.y + 5);
    const t_Window* list = DropBoxOf(box)->popup;
    ASSERT_TRUE(list);
    // Below the field the list would reach over the bar but not past the screen's 768 lines, so it
    // is the bar that makes it move, not the screen's edge.
    ASSERT_THAT(box->screen.y + box->screen.h + list->rect.h, testing::AllOf(testing::Gt(top), testing::Le(768))) << "below the field";
    EXPECT_LE(list->rect.y + list->rect.h, top);
    RemoveWindow(window);
}

TEST_F(TaskBar, ATitleBarOpensItsMenuWhenTold)
{
    T_TITLEBAR_HANDLER* title = FindTitleBar(cDesk::StartNotes(40, 40));
    const T_POINT       place = {200, 150};
    // The point is passed as an address in an integer, so it has to live through the call. The
    // menu opens without a pass.
    SetHandlerValue(title, reinterpret_cast<uintptr_t>(&place), 0);
    EXPECT_TRUE(title->context.flags & MENU_OPEN);
}

TEST_F(TaskBar, AtTheSideItKeepsItsWidthsAndOneRowForQuickLaunch)
{
    T_TASKBAR* bar = CurrentTaskBar();
    // The layout at the left edge runs between saving and restoring. It must not overwrite the
    // width that the views have along the bottom, which is still 256 afterwards.
    SaveTaskBarSetup();
    bar->flags       = TASKBAR_LEFT;
    bar->screenWidth = 0;       // places it anew
    LayoutTaskBar(bar);
    RestoreTaskBar();
    EXPECT_EQ(bar->viewsWidth, 1024 / 4);

    // The Finder is made to open a notes window, so that quick launch can be tried without the
    // Finder's own.
    static_cast<T_APPLICATION*>(FindNode(_ApplicationBase.applications.head, "Finder"))->open = cDesk::OpenNotes;
    OpenQuickLaunch();
    ASSERT_TRUE(bar->quickLaunch);
    EXPECT_LT(bar->quickLaunch->rect.h, 100) << "it would cover the buttons and the views";
}
