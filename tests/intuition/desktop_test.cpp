// A user's days with the desktop: what was there in the evening is there in the morning.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "desk.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace
{
class Desktop : public testing::Test
{
protected:
    // The flag is static and outlives a test, so each test starts with a window that agrees to
    // close.
    Desktop() { cDesk::s_refuses = false; }

    static void ClickOn(const t_gadget* gadget) { cDesk::Click(gadget->screen.x + 6, gadget->screen.y + 6); }
    static void ClickOn(t_Window* window, uint32_t item) { ClickOn(FindGadgetByItemCode(window, item)); }

    // Takes the first entry with this code or, when a name is given, goes on from there to the
    // entry of that name, regardless of case. The bar then gets the message of a released mouse
    // button directly, without the menu being opened. The assertion leaves only this helper, not
    // the test that called it.
    static void ChooseOnBar(uint32_t choice, const char* name = nullptr)
    {
        t_Window* bar  = CurrentScreen()->windowHandler->taskBar;
        t_Menu*   menu = FindMenuInHandler(bar->menu, choice);
        while (menu && name && CompareNoCase(menu->name, name) != 0)
            menu = NextOf(menu);
        ASSERT_TRUE(menu);
        bar->message(bar, choice, ACT_LMOUSE_UP, menu);
        cDesk::Pass();
    }

    static void Quit()
    {
        ChooseOnBar(CHOICE_QUIT);
        cDesk::Key(KEY_ENTER);
    }

    // Works through the dialog as a user does: the name, Tab, the password, Tab, the password once
    // more, and then the button with code 1. The default leaves both password fields empty.
    static void CreateSession(const char* name, const char* password = "")
    {
        ChooseOnBar(CHOICE_NEW_SESSION);
        cDesk::Type(name);
        cDesk::Key(KEY_TAB);
        cDesk::Type(password);
        cDesk::Key(KEY_TAB);
        cDesk::Type(password);
        ClickOn(cDesk::Find("New session"), 1);
    }

    // Each test gets a fixture and so an installation of its own. The desks that a test opens one
    // after the other share it, and what one run saves is what the next one finds.
    const cOwnInstallation m_installation{"installation"};
};

// For a maximised window this is the rectangle it returns to, as its current one says nothing
// about where the user had put it. An unknown instance gives an empty rectangle, which the
// comparisons in the test then report.
T_RPOS RectOf(uint32_t instance)
{
    for (const APPLICATION_STATE* state : _ApplicationBase.states)
        if (state->instance == instance)
            return state->window->state & WINDOW_MAXIMISED ? state->window->savedRect : state->window->rect;
    return {};
}
}

TEST_F(Desktop, EverythingIsThereAgainTheNextDay)
{
    {
        const cDesk desk(m_installation);
        ASSERT_STREQ(_SessionBase.currentName, "Game");
        CreateSession("Rally");
        ASSERT_STREQ(_SessionBase.currentName, "Rally");

        t_Window* first  = cDesk::StartNotes(40, 40);
        t_Window* second = cDesk::StartNotes(400, 40);
        // The first window moves by 60 and 140, from (40, 40) to (100, 180). The second moves by
        // 60 and 270, from (400, 40) to (460, 310). These are the positions expected the next day.
        cDesk::Drag(100, 50, 160, 190);
        cDesk::Drag(460, 50, 520, 320);
        EXPECT_EQ(first->rect.y, 180);
        // Maximised after the drag, so the session has to keep the rectangle behind it as well.
        MaxiFFWindow(second, false);

        // A key for "Print".
        ISetActiveWindow(first);
        OpenApplicationCmdEditWindow(first, cDesk::StateOf(first));
        t_Window* editor = cDesk::Find("Customise keyboard");
        cDesk::Pass(2);
        // The click 25 pixels down the list is meant for the second command. Whether it hit Print
        // shows below, in the text of gadget 5.
        const T_RPOS list = FindGadgetByItemCode(editor, 2)->screen;
        cDesk::Click(list.x + 10, list.y + 25);
        ClickOn(editor, 8);
        // The editor waits for a key after the click on gadget 8, and gadget 3 assigns the one
        // pressed here.
        cDesk::Key(KEY_F1 + 4);
        ClickOn(editor, 3);
        EXPECT_TRUE(strstr(FindGadgetByItemCode(editor, 5)->name, "Print the notes"));

        AddRecentFile(cDesk::StateOf(first), "C:\\Notes\\stages.txt", 1);
        // The command line is what the application gets as its file at the next start. OpenNotes()
        // turns it into the subtitle that is checked there.
        SetApplicationCommandLine(cDesk::StateOf(first), "C:\\Notes\\stages.txt");
        ChooseOnBar(CHOICE_ADD_VIEW);
        // The second window was opened and maximised last. Making the first one active again shows
        // that the active window is remembered, and not merely the newest.
        ISetActiveWindow(first);
        Quit();
        EXPECT_FALSE(MainLoop.running);
        EXPECT_FALSE(_SessionBase.current);
    }
    // No session is named here, so the run has to find the last one used by itself.
    const cDesk desk(m_installation);
    ASSERT_STREQ(_SessionBase.currentName, "Rally");
    EXPECT_EQ(RectOf(1).x, 100);
    EXPECT_EQ(RectOf(1).y, 180);
    EXPECT_EQ(RectOf(2).x, 460);
    EXPECT_EQ(RectOf(2).y, 310);

    t_Window*          notes = _IntBase.activeWindow;
    APPLICATION_STATE* state = cDesk::StateOf(notes);
    EXPECT_EQ(state->instance, 1u);
    EXPECT_STREQ(notes->subTitle.text, "C:\\Notes\\stages.txt");
    EXPECT_EQ(FindAppCommandById(state, 102)->key, KEY_F1 + 4);
    EXPECT_STREQ(FirstOf(FindRecentFileType(state, 1)->files)->name, "C:\\Notes\\stages.txt");
    EXPECT_EQ(CountListEntries(&CurrentTaskBar()->views), 1u);
    // Game, which was open at the beginning, and Rally.
    EXPECT_EQ(CountListEntries(&_SessionBase.recentSessions), 2u);
}

TEST_F(Desktop, TakesTheColoursOfAnotherSession)
{
    constexpr uint32_t OWN = 0xFF123456;

    const cDesk desk(m_installation);
    // A reference into the live preferences, so it shows the colour of whichever session is
    // current. Once Rally is open the own colour is gone from memory, and reading the scheme of
    // Game can only bring it back if Game was saved when it was left.
    uint32_t&   colour = _IntBase.prefs.colours.colour[COLOUR_DESKTOP];
    colour             = OWN;
    CreateSession("Rally");
    ASSERT_NE(colour, OWN);
    ReadColourScheme("Game");
    EXPECT_EQ(colour, OWN);
}

TEST_F(Desktop, AWindowThatRefusesKeepsTheSession)
{
    const cDesk desk(m_installation);
    t_Window*   notes = cDesk::StartNotes(40, 40);
    cDesk::s_refuses  = true;
    _SessionBase.closeEffect = {1, 0x000080};
    Quit();
    EXPECT_TRUE(MainLoop.running);
    // A new session has to close the current one first. When a window refuses, the old session
    // stays open and no trace of the new one may be left on disk, or the second attempt under the
    // same name would meet it.
    CreateSession("Other");
    EXPECT_STREQ(_SessionBase.currentName, "Game");
    EXPECT_TRUE(IsWindowOpen(notes));
    EXPECT_FALSE(SessionExists("Other"));

    cDesk::s_refuses = false;
    CreateSession("Other");
    EXPECT_STREQ(_SessionBase.currentName, "Other");
}

// Whatever became of the file, the user hears of it and has a desktop to work on.
TEST_F(Desktop, AMissingSessionIsOfferedAnew)
{
    std::filesystem::remove(m_installation.User("Default", "Sessions/Game/session.ini"));
    const cDesk desk(m_installation);
    EXPECT_FALSE(_SessionBase.current);
    ASSERT_TRUE(cDesk::Find("Unknown session"));
    cDesk::Key(KEY_ENTER);
    t_Window* dialog = cDesk::Find("New session");
    ASSERT_TRUE(dialog);
    // Nothing is typed before this click, so the dialog must already hold the name of the missing
    // session.
    ClickOn(dialog, 1);
    EXPECT_STREQ(_SessionBase.currentName, "Game");
    EXPECT_TRUE(CurrentTaskBar());
}

TEST_F(Desktop, ADamagedSessionOpensWithTheDefaults)
{
    const std::string whole = m_installation.Read(m_installation.User("Default", "Sessions/Game/session.ini"));
    // Nothing at all, bytes that are no text, the first 200 bytes, a file that lacks only its last
    // 15 bytes, and readable lines with impossible values.
    const std::string damages[] = {"", "\x01\x02[[[\xFF\"RUN=", whole.substr(0, 200), whole.substr(0, whole.size() - 15),
                                   "[IntuitionPrefs]\r\nSCROLLBAR_WIDTH=60000\r\nGLOBAL_SCALE=-7\r\nTASKBAR=4096\r\nMENU_FONT=None"};
    for (const std::string& damage : damages)
    {
        m_installation.Write(m_installation.User("Default", "Sessions/Game/session.ini"), damage);
        const cDesk desk(m_installation);
        EXPECT_STREQ(_SessionBase.currentName, "Game");
        // The length tells the cases apart: if the stock file is long enough, only the one cut by
        // 15 bytes reaches 1000. It still counts as a session and opens without the box and
        // without Notes. The short ones bring the box and the main application.
        EXPECT_EQ(cDesk::Find("Damaged session") != nullptr, damage.size() < 1000) << damage;
        EXPECT_TRUE(CurrentTaskBar());
        EXPECT_EQ(FindNode(_ApplicationBase.states.head, "Notes") != nullptr, damage.size() < 1000) << damage;

        // A game goes to its next page by itself. The box above it can be answered all the same.
        ISetActiveWindow(FindAppWindow("Notes"));
        cDesk::Key(KEY_ENTER);
        EXPECT_FALSE(cDesk::Find("Damaged session")) << damage;
        EXPECT_TRUE(cDesk::StartNotes(10, 10));
        // The last case asks for a scroll bar of 60000 pixels and a scale of -7. Such values must
        // not reach the preferences.
        EXPECT_LE(_IntBase.prefs.scrollBarWidth, 100);
        EXPECT_EQ(_IntBase.prefs.globalScale, 1.0f);
    }
}

// A game whose file is damaged today is wanted again tomorrow.
TEST_F(Desktop, AnApplicationThatFailsToOpenStaysInTheSession)
{
    const auto file = m_installation.User("Default", "Sessions/Game/session.ini");
    // The desk registers Finder without an opening function, so this line of the session can't be
    // carried out. It must still be in the file after the desk has closed and saved.
    m_installation.Write(file, "[Applications]\r\nRUN=Finder,1,2,640,400,0,\"\",0,1\r\n");
    {
        const cDesk desk(m_installation);
        EXPECT_STREQ(_SessionBase.currentName, "Game");
    }
    EXPECT_THAT(m_installation.Read(file), HasSubstr("RUN=Finder,1,2,640,400,"));
}

// Also after its frame was used to close it. Any other session may be saved without it.
TEST_F(Desktop, NoStartOpensTheMainSessionWithoutTheMainApplication)
{
    // The second pair checks that the main session is recognised regardless of case. Game is an
    // ordinary session and may stay without Notes.
    for (const auto& [session, hasNotes] : {std::pair("Zell", true), std::pair("zell", true), std::pair("Game", false)})
    {
        m_installation.Write(m_installation.User("Default", "Sessions") / (hasNotes ? "Zell" : "Game") / "session.ini", "[Applications]\r\n");
        // The second start reads what the first one saved on closing, so a main application lost
        // in saving would show only there.
        for (int start = 0; start < 2; ++start)
        {
            const cDesk desk(m_installation, DisplayBackend::Null, session);
            ASSERT_STREQ(_SessionBase.currentName, session);
            const t_Window* notes = FindAppWindow("Notes");
            EXPECT_EQ(notes != nullptr, hasNotes) << session;
            EXPECT_TRUE(!notes || (notes->state & WINDOW_MAXIMISED));
        }
    }
}

TEST_F(Desktop, APasswordGuardsItsSession)
{
    {
        const cDesk desk(m_installation);
        CreateSession("Secret", "quarry");
        ASSERT_STREQ(_SessionBase.currentName, "Secret");
        // Whoever is in the session already isn't asked for the password again.
        ReloadCurrentSession();
        EXPECT_STREQ(_SessionBase.currentName, "Secret");
    }
    EXPECT_THAT(m_installation.Read(m_installation.User("Default", "Sessions/Secret/session.ini")), Not(HasSubstr("quarry")));

    const cDesk desk(m_installation);
    EXPECT_FALSE(_SessionBase.current);
    // Shares its first five letters with the right password, so a comparison that stops early
    // would let it through.
    cDesk::Type("quarrel");
    cDesk::Key(KEY_ENTER);
    EXPECT_FALSE(_SessionBase.current);
    ASSERT_TRUE(cDesk::Find("Wrong password"));
    cDesk::Key(KEY_ENTER);

    // After the wrong attempt the login window is still there, and its button asks for the
    // password again.
    ClickOn(cDesk::Find("Login"), 3);
    cDesk::Type("quarry");
    cDesk::Key(KEY_ENTER);
    EXPECT_STREQ(_SessionBase.currentName, "Secret");
}

TEST_F(Desktop, ANewUserBeginsLikeTheDefaultOneAndComesBack)
{
    // The login window has to stay open here, as the test types a new name into it. Other tests
    // add AUTOLAUNCH=1 to get past it.
    m_installation.Write(m_installation.User("Default", "user.ini"), "[Session]\r\nRECENT_SESSIONS=Game\r\n");
    // Placed in the default user's start menu. Its appearance in Eva's menu further down shows
    // that a new user gets more than the sessions.
    m_installation.Write(m_installation.User("Default", "StartMenu/Extra.lnk"), "");
    {
        const cDesk desk(m_installation);
        t_Window*   login = cDesk::Find("Login");
        ASSERT_TRUE(login);
        SetCurrentGadget(login, FindGadgetByItemCode(login, 5));
        // The field has to be current and in input mode before the typed letters reach it.
        ActivateStringGadget(login, FindGadgetByItemCode(login, 5));
        cDesk::Type("Eva");
        ClickOn(login, 3);
        EXPECT_STREQ(_SessionBase.currentName, "Game");
        EXPECT_TRUE(FindNode(FindMenuByItemCode(CurrentTaskBar()->startMenu, MENU_APPLICATIONS)->items.head, "Extra"));
    }
    EXPECT_TRUE(std::filesystem::exists(m_installation.User("Eva", "Sessions/Game/session.ini")));
    EXPECT_THAT(m_installation.Read(m_installation.User("Eva", "user.ini")), HasSubstr("RECENT_USERS=Eva"));
    {
        const cDesk desk(m_installation);
        EXPECT_STREQ(_SessionBase.userName, "Eva");
    }
    // The new user's sessions are not the other user's.
    EXPECT_THAT(m_installation.Read(m_installation.User("Default", "user.ini")), HasSubstr("RECENT_SESSIONS=Game"));
}

TEST_F(Desktop, WhoEndsTheSessionCanGoOnAsAnotherUser)
{
    const cDesk       desk(m_installation);
    // The path lies in the default user's own folder. When the session is copied for Eva, it has
    // to be changed to her folder, or she would go on writing in the other user's letter.
    const std::string letter = std::string(MakeUserPath(DEFAULT_USER, "Desktop")) + "letter.txt";
    SetApplicationCommandLine(cDesk::StateOf(cDesk::StartNotes(40, 40)), letter.c_str());
    ChooseOnBar(CHOICE_END_SESSION);
    EXPECT_FALSE(_SessionBase.current);
    t_Window* login = cDesk::Find("Login");
    ASSERT_TRUE(login);
    ActivateStringGadget(login, FindGadgetByItemCode(login, 5));
    cDesk::Type("Eva");
    ClickOn(login, 3);
    EXPECT_STREQ(_SessionBase.currentName, "Game");
    EXPECT_STREQ(_SessionBase.userName, "Eva");

    // The copied session opens her copy of the letter.
    EXPECT_EQ(FindAppWindow("Notes")->subTitle.text, std::string(MakeUserPath("Eva", "Desktop")) + "letter.txt");
}

// Whatever moves over it would leave its traces there.
TEST_F(Desktop, BehindAnOrdinaryWindowLiesThePlainDesktop)
{
    // Names Notes as the application of the desktop, although it opens a window with frame and
    // title. The plain desktop must then lie behind it with a lower priority.
    m_installation.Write(m_installation.User("Default", "Sessions/Game/session.ini"), "[Desktop]\r\nAPPLICATION=Notes\r\n");
    const cDesk desk(m_installation);
    ASSERT_TRUE(cDesk::Find("Notes"));
    ASSERT_TRUE(cDesk::Find("Light Desktop"));
    EXPECT_GT(cDesk::Find("Notes")->priority, cDesk::Find("Light Desktop")->priority);
}

// The start options can name somebody who was never here.
TEST_F(Desktop, AUserGivenAtTheStartOpensTheDefaultUsersSessionAndForgetsNobody)
{
    const auto defaultFile = m_installation.User("Default", "user.ini");
    m_installation.Write(defaultFile, "[Session]\r\nRECENT_SESSIONS=Game\r\nAUTOLAUNCH=1\r\nRECENT_USERS=Default\r\n");
    // The first run is given Bea, the second nobody, and must find her in what the first one
    // saved. The cast gives both elements of the list the same type, without which it doesn't
    // compile.
    for (const char* user : {"Bea", static_cast<const char*>(nullptr)})
    {
        const cDesk desk(m_installation, DisplayBackend::Null, "", user);
        EXPECT_STREQ(_SessionBase.userName, "Bea");
        ASSERT_TRUE(_SessionBase.current);
        EXPECT_STREQ(_SessionBase.currentName, "Game");
    }
    // The latest user comes first, and the one before moves back instead of being dropped.
    EXPECT_THAT(m_installation.Read(defaultFile), HasSubstr("RECENT_USERS=Bea,Default"));
}

TEST_F(Desktop, WithADamagedUserFileTheFirstSessionOpens)
{
    // An empty file and one of 100 zero bytes, each tried with and without a user given at the
    // start.
    for (const std::string& left : {std::string(), std::string(100, '\0')})
        for (const char* user : {static_cast<const char*>(nullptr), "Bea"})
        {
            m_installation.Write(m_installation.User("Default", "user.ini"), left);
            // The second run gets no name and has to cope with whatever the first one made of the
            // damaged file.
            for (const char* given : {user, static_cast<const char*>(nullptr)})
            {
                const cDesk desk(m_installation, DisplayBackend::Null, "", given);
                ASSERT_TRUE(_SessionBase.current);
                EXPECT_STREQ(_SessionBase.currentName, "Game");
            }
        }
}

TEST_F(Desktop, LockedSessionsStayAsTheyAre)
{
    // The run below does what would otherwise be saved: it opens a window, adds a recent file,
    // closes the application and quits. The session file must stay the same to the byte, and the
    // application's key file must not appear.
    m_installation.Write(m_installation.User("Default", "user.ini"),
                         "[Session]\r\nRECENT_SESSIONS=Game\r\nAUTOLAUNCH=1\r\nLOCK_SESSIONS=1\r\n");
    const auto file   = m_installation.User("Default", "Sessions/Game/session.ini");
    const auto before = m_installation.Read(file);
    {
        const cDesk desk(m_installation);
        t_Window*   notes = cDesk::StartNotes(40, 40);
        AddRecentFile(cDesk::StateOf(notes), "C:\\a.txt", 1);
        CloseSessionApplication(notes);
        Quit();
    }
    EXPECT_EQ(m_installation.Read(file), before);
    EXPECT_FALSE(std::filesystem::exists(m_installation.User("Default", "AppData/Notes/Notes.key")));
}

TEST_F(Desktop, NamesThatLeadElsewhereAreRefused)
{
    struct T_CASE
    {
        const char* typed;
        const char* name;           // null: refused
    };
    for (const T_CASE& test : {T_CASE{"Rally", "Rally"}, {"v1.2", "v1"}, {"..", nullptr}, {"../x", nullptr},
                               {"a\\b", nullptr}, {"", nullptr}})
    {
        // Starts empty, because a refused name must leave the buffer empty too. An accepted one
        // ends at its first dot: "v1.2" becomes "v1".
        char name[SESSION_NAME_SIZE] = "";
        EXPECT_EQ(MakeSessionName(name, sizeof(name), test.typed), test.name != nullptr) << test.typed;
        EXPECT_STREQ(name, test.name ? test.name : "");
    }
}
