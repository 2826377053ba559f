// The Finder as a user works it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/tool_desk.h"
#include "tools/finder/finder.h"

namespace
{
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

// Works the Finder by mouse and keys on real files. The desk is optional so that a test can end it
// and begin another on the same installation, which is declared first because it must outlive
// both.
class Finder : public testing::Test
{
protected:
    // Each file holds its own relative path as its text. After a move or a replacement the
    // contents still tell where it came from: b/two that reads "a/two" is the file from the other
    // folder.
    void Make(std::initializer_list<const char*> files) const
    {
        for (const char* file : files)
        {
            fs::create_directories(Host(file).parent_path());
            installation.Write(Host(file), file);
        }
    }

    fs::path Host(const char* file) const { return fs::path(installation.Path()) / file; }
    bool     Exists(const char* file) const { return fs::exists(Host(file)); }

    // Windows meant to be used together are given different x values, so that a drag can reach
    // from one to the other. The result is null when the start opens no new window.
    cFinder* Show(const char* folder, int16_t x = 0) const
    {
        return ToolOf<cFinder>(desk->Start("Finder", installation.EnginePath(folder), {x, 100}));
    }

    // Keeps the order of the view, so that the tests can compare the sorting as well as the names.
    static std::vector<std::string> Names(cFinder* finder, bool onlyMarked = false)
    {
        std::vector<std::string> names;
        for (const T_FINDER_OBJECT& object : finder->View().objects)
            if (object.marked || !onlyMarked)
                names.push_back(object.name);
        return names;
    }

    // Turns a place in the scrolled contents into one on the screen, 8 pixels inside the icon.
    // With the view area at 10, the icon at 40 and a scroll of 20, x is 10 + 40 - 20 + 8 = 38. The
    // name must be in the view, and the point is good only until the view scrolls or sorts anew.
    static T_POINT At(cFinder* finder, const std::string& name)
    {
        const cIconView&  view = finder->View();
        const T_VIEW_RECT icon = std::ranges::find(view.objects, name, &T_FINDER_OBJECT::name)->iconRect;
        return {static_cast<int16_t>(finder->ViewArea().x + icon.x - view.scrollX + 8),
                static_cast<int16_t>(finder->ViewArea().y + icon.y - view.scrollY + 8)};
    }

    // A point 80 pixels in from the lower right corner. It counts on a folder with so few files
    // that no icon reaches there.
    static T_POINT Free(const cToolWindow* window)
    {
        const T_RPOS& user = window->Window()->user;
        return {static_cast<int16_t>(user.x + user.w - 80), static_cast<int16_t>(user.y + user.h - 80)};
    }

    static void Drag(T_POINT from, T_POINT to) { cToolDesk::Drag(from.x, from.y, to.x, to.y); }

    // The qualifiers are global state and are cleared again, or they would also hold for the
    // clicks and keys that follow.
    static void Click(T_POINT point, uint16_t qualifiers = 0)
    {
        SetKeyboardFlags(qualifiers);
        cToolDesk::Click(point.x, point.y);
        SetKeyboardFlags(0);
    }

    static void DoubleClick(T_POINT point)
    {
        Click(point);
        cToolDesk::Mouse(ACT_LMOUSE_DBL, point.x, point.y);
        cToolDesk::Mouse(ACT_LMOUSE_UP, point.x, point.y);
    }

    // Only what the tools have written to the installation carries over. Finder and window
    // pointers from before belong to the old desk and must be looked up again.
    void Restart()
    {
        desk.reset();
        desk.emplace(installation);
    }

    cToolInstallation        installation;
    std::optional<cToolDesk> desk{installation};
};
}

TEST_F(Finder, ADragMovesCtrlCopiesAndANamesakeIsAskedAbout)
{
    Make({"a/one", "a/two", "a/sub/x", "b/two"});
    cFinder *a = Show("a"), *b = Show("b", 400);
    Drag(At(a, "one"), Free(b));
    EXPECT_THAT(Names(b), ElementsAre("one", "two"));
    // The icon was gripped 8 pixels inside, at the point that At gives, so this same point should
    // lie where the mouse was released, within a pixel.
    EXPECT_NEAR(At(b, "one").x, Free(b).x, 1);

    // Drag takes no qualifiers as Click does, so Ctrl is held and let go by hand around it.
    SetKeyboardFlags(QUALIFIER_CTRL);
    Drag(At(b, "one"), At(a, "sub"));
    SetKeyboardFlags(0);
    EXPECT_TRUE(Exists("a/sub/one") && Exists("b/one") && !Exists("a/one"));

    // The refusal comes first because it leaves both files for the second round. In either case
    // the icon in the target window keeps its own height and does not jump to the point of the
    // drop at 240.
    for (const uint32_t answer : {REQUESTER_ITEM_ABORT, REQUESTER_ITEM_OK})
    {
        desk->WillAnswer(answer);
        const T_POINT place = At(b, "two");
        Drag(At(a, "two"), {Free(b).x, 240});
        EXPECT_EQ(At(b, "two").y, place.y);
        EXPECT_EQ(installation.Read(Host("b/two")), answer == REQUESTER_ITEM_OK ? "a/two" : "b/two");
        EXPECT_EQ(Exists("a/two"), answer != REQUESTER_ITEM_OK);
    }

    // The folder is dropped into a window that shows the folder itself. It cannot be moved into
    // itself, so a box has to name it and its contents must still be there.
    Drag(At(a, "sub"), Free(Show("a/sub", 680)));
    EXPECT_THAT(desk->BoxText(), HasSubstr("sub"));
    EXPECT_TRUE(Exists("a/sub/x"));
}

TEST_F(Finder, AWindowMayRefuseWhatIsDraggedOntoIt)
{
    // The message function captures nothing and can reach only statics. As they outlive the test,
    // s_received is set back at the start, for a run that repeats it.
    static uint32_t s_received, s_accepts;
    s_received = 0;
    Make({"a/one"});
    cFinder*  finder = Show("a");
    t_Window* picky  = NewWindow("Picky", {.rect = {680, 100, 200, 200}, .mask = IDCMP_RECEIVE_OBJECT | IDCMP_QUERY_OBJECT,
                                           .message = [](t_Window*, uint32_t, uint32_t message, void*)
    {
        s_received += message == ACT_RECEIVE_OBJECT;
        return s_accepts;
    }});
    // With 0 the query is refused and nothing may be received; with 1 the object arrives once. The
    // running total is thus 0 and then 1, the same as s_accepts.
    for (s_accepts = 0; s_accepts < 2; ++s_accepts)
    {
        Drag(At(finder, "one"), {780, 200});
        EXPECT_EQ(s_received, s_accepts);
    }
    RemoveWindow(picky);
}

TEST_F(Finder, DeletesExactlyWhatItsQuestionNames)
{
    // Names that are easily mistaken: two that differ only in case, one that looks like a drive
    // and one that looks like a format.
    Make({"a/a.txt", "a/A.txt", "a/C:", "a/100%s", "a/keep"});
    cFinder* finder = Show("a");
    for (const char* name : {"a.txt", "C:", "100%s"})
        Click(At(finder, name), QUALIFIER_CTRL);
    desk->WillAnswer([&](t_Window* box)
    {
        EXPECT_THAT(desk->BoxText(), HasSubstr("3"));
        desk->Picture("finder delete");
        // The selection grows to all five files while the question about three is still open. OK
        // must delete the three that were named, not what is marked by then.
        desk->Choose(finder->Window(), ITEM_SELECT_ALL);
        SendWindowMessage(box, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
    });
    desk->Key(KEY_DELETE);
    EXPECT_THAT(Names(finder), ElementsAre("A.txt", "keep"));
}

TEST_F(Finder, SortsEachKindAndSelectsByKeysAndBand)
{
    Make({"a/zoo/x", "a/bee", "a/bat and a rather long name.txt", "a/cat"});
    cFinder* finder = Show("a");
    desk->Choose(finder->Window(), ITEM_BY_NAME);
    // The folder stays ahead of the files although the names run downwards; "zoo" would be first
    // anyway, but the three files show the direction.
    EXPECT_THAT(Names(finder), ElementsAre("zoo", "cat", "bee", "bat and a rather long name.txt"));
    // Typing the same letter again goes on to the next name that begins with it, and after the
    // last one back to the first.
    for (const auto& [typed, found] : {std::pair{"b", "bee"}, {"b", "bat and a rather long name.txt"}, {"b", "bee"}})
    {
        desk->Type(typed);
        EXPECT_THAT(Names(finder, true), ElementsAre(found));
    }
    desk->Key(KEY_LEFT, QUALIFIER_SHIFT);
    EXPECT_THAT(Names(finder, true), ElementsAre("cat", "bee"));
    // A drag that begins on a free spot draws a band. From the lower right corner to the first
    // icon it touches all four.
    Drag(Free(finder), At(finder, "zoo"));
    EXPECT_EQ(Names(finder, true).size(), 4u);

    for (const uint32_t bar : {ITEM_STATUS_BAR, ITEM_TOOL_BAR})
        desk->Choose(finder->Window(), bar);
    for (uint32_t view = 0; view < 4; ++view)
    {
        desk->Choose(finder->Window(), ITEM_FIRST_VIEW + view);
        desk->Picture("finder view " + std::to_string(view));
    }
    desk->Choose(finder->Window(), ITEM_SETTINGS);
    desk->Picture("finder settings");
}

TEST_F(Finder, ThousandsOfDetailsNeverWrapIntoView)
{
    Make({"a/last"});
    // At a height of 16 pixels, for example, 4001 rows would be 64016 pixels, more than the 32767
    // that an int16_t coordinate can hold. A far row whose position wrapped could then be hit in
    // place of the visible one.
    for (int i = 0; i < 4000; ++i)
        installation.Write(Host("a") / std::to_string(i), "");
    cFinder* finder = Show("a");
    desk->Choose(finder->Window(), ITEM_FIRST_VIEW + uint32_t{VIEW_DETAILS});
    desk->Key(KEY_END);
    // Moves the mark off the last row, so that the check below depends on the click.
    desk->Key(KEY_UP);
    Click(At(finder, "last"));
    EXPECT_THAT(Names(finder, true), ElementsAre("last"));
}

TEST_F(Finder, PlacesAndOpenFilesAreBackAfterARestart)
{
    Make({"a/one.txt", "a/two.txt"});
    cFinder*      finder = Show("a", 660);
    const T_POINT place  = Free(finder);
    Drag(At(finder, "two.txt"), place);
    DoubleClick(At(finder, "one.txt"));
    // Dropped on the note book that the double click has opened. It now shows two.txt, while the
    // icon must keep the place it was given before.
    Drag(At(finder, "two.txt"), {100, 200});
    // Another spelling of the folder that is already shown, so no second window may open.
    EXPECT_FALSE(Show("a/../A/"));

    Restart();
    finder = ToolOf<cFinder>(desk->Find("a"));
    ASSERT_TRUE(finder && desk->Find("Note book"));
    EXPECT_EQ(At(finder, "two.txt").y, place.y);
    EXPECT_STREQ(TextOf(desk->Find("Note book")->subTitle), "two.txt");
}

TEST_F(Finder, PlacesStayWithAWindowThatWentOnToAnotherFolder)
{
    Make({"a/one.txt", "a/two.txt", "a/sub/x"});
    cFinder* finder = Show("a/sub");
    desk->Choose(finder->Window(), ITEM_TOOL_BAR);
    // Two steps lead to the field for the path, and ".." takes the window from a/sub up to a.
    desk->Key(KEY_TAB);
    desk->Key(KEY_TAB);
    desk->Type("..");
    desk->Key(KEY_ENTER);
    const T_POINT place = Free(finder);
    Drag(At(finder, "two.txt"), place);
    // A second window now shows the folder in which the first one began, with another kind of
    // view. After the restart the window on "a" must still have its own icon places, whatever is
    // stored for a/sub.
    desk->Choose(Show("a/sub", 400)->Window(), uint32_t{ITEM_FIRST_VIEW} + VIEW_DETAILS);

    Restart();
    finder = ToolOf<cFinder>(desk->Find("a"));
    ASSERT_TRUE(finder);
    EXPECT_NEAR(At(finder, "two.txt").y, place.y, 1);
}

TEST_F(Finder, ShortcutsOpenTheirOwnTargetsAndDamagedOnesNothing)
{
    Make({"a/cut.short", "a/kept/x", "b/x", "c/x"});
    FinderWriteShortcut(installation.EnginePath("a/to.short"), {.name = "c", .folder = installation.EnginePath(""), .kind = OBJECT_FOLDER});
    // Made well enough to be read, but its target claims to be a shortcut itself. Like cut.short,
    // which holds nothing but its own path as text, it has to open nothing.
    FinderWriteShortcut(installation.EnginePath("a/odd.short"),
                        {.name = "b", .folder = installation.EnginePath(""), .kind = OBJECT_SHORTCUT});
    cFinder*     finder = Show("a", 660);
    const size_t before = cFinder::All().size();
    for (const char* name : {"cut.short", "odd.short", "to.short"})
        DoubleClick(At(finder, name));
    // Three double clicks, one new window: it belongs to to.short.
    EXPECT_EQ(cFinder::All().size(), before + 1);
    EXPECT_TRUE(desk->Find("c"));

    cFinder* bar = ToolOf<cFinder>(FindTaskBarHandler()->quickLaunch);
    DoubleClick(At(bar, "Finder.short"));
    EXPECT_TRUE(desk->Find("tools"));
    const T_RPOS& free = bar->Window()->user;
    // The quick launch bar is a Finder too, but a folder dropped on it is not moved. It gets a
    // shortcut, with a capital letter in its name, and the folder stays where it was.
    Drag(At(finder, "kept"), {static_cast<int16_t>(free.x + free.w - 8), static_cast<int16_t>(free.y + 8)});
    DoubleClick(At(bar, "Kept.short"));
    EXPECT_TRUE(desk->Find("kept") && Exists("a/kept/x"));
    DoubleClick(At(ToolOf<cFinder>(_SessionBase.desktop), COMPUTER_PATH));
}

TEST_F(Finder, TheDesktopsSettingsComeInFrontAndStayBehindWhatOpensLater)
{
    const cFinder* finder = Show("a");
    desk->Choose(_SessionBase.desktop, ITEM_CONTEXT_SETTINGS);
    const t_Window* settings = IGetActiveWindow();
    EXPECT_GT(settings->priority, finder->Window()->priority);
    // A higher priority lies further in front: the settings are above the older window, and the
    // one opened after them is above the settings.
    EXPECT_GT(Show("b")->Window()->priority, settings->priority);
}

TEST_F(Finder, AnotherToolMayNameAndDrawItsFiles)
{
    // Static, because a member function of a local class cannot use the automatic variables of the
    // function around it.
    static uint32_t s_drawn;
    struct T_PREVIEW : cFinderObjectPreview
    {
        std::string Name() const override { return "Flames"; }
        void        Draw(const T_RPOS& area) override { s_drawn = area.w; }
    };
    // Registered in small letters, while the file ends in capitals: the extension has to be
    // matched without regard to case.
    SetFinderPreviewFactory("paint", [](const std::string&) { return std::unique_ptr<cFinderObjectPreview>(new T_PREVIEW); });
    Make({"a/17.PAINT"});
    EXPECT_EQ(Show("a")->View().objects.at(0).label, "Flames");
    EXPECT_EQ(s_drawn, 32u);
    // Takes the registration back, so that no later test in the process gets this preview.
    SetFinderPreviewFactory("paint", nullptr);
}

TEST_F(Finder, IsTheListOfAFileSelector)
{
    Make({"a/one.tga", "a/one.txt", "a/sub/two.tga", "b/three.tga"});
    cFinder*          owner  = Show("b");
    const std::string folder = installation.EnginePath("a");
    // AskForFile does not return until its selector is closed, so the user's part is queued
    // beforehand and runs from inside the call. The list he works with is the Finder among the
    // children of the selector.
    const auto        choose = [&](const std::function<void(cFinder* list)>& user)
    {
        std::string path;
        desk->WillAnswer([&](t_Window* selector) { user(ToolsIn<cFinder>(selector->children).at(0)); });
        desk->InPass([&] { path = owner->AskForFile({.title = "Open", .okText = "OK", .cancelText = "Cancel", .folder = folder.c_str(), .defaultPattern = "*.tga"}); });
        return path;
    };
    EXPECT_EQ(choose([&](cFinder* list)
    {
        // The pattern hides one.txt but not the folder, which is still needed to get to further
        // files.
        EXPECT_THAT(Names(list), ElementsAre("sub", "one.tga"));
        desk->Picture("finder in a selector");
        DoubleClick(At(list, "sub"));
        DoubleClick(At(list, "two.tga"));
    }), folder + "\\sub\\two.tga");
    EXPECT_EQ(choose([&](cFinder* list)
    {
        // Enter on a folder's name only changes the list and leaves the selector open. Enter on a
        // file's name ends it, even if there is no such file yet.
        desk->Type("../b");
        desk->Key(KEY_ENTER);
        EXPECT_THAT(Names(list), ElementsAre("three.tga"));
        desk->Type("new.tga");
        desk->Key(KEY_ENTER);
    }), installation.EnginePath("b/new.tga"));
    EXPECT_EQ(choose([&](cFinder*)
    {
        for (const uint16_t key : {KEY_TAB, KEY_TAB, KEY_TAB, KEY_TAB, KEY_DOWN, KEY_ENTER})      // type, OK, Cancel, the list
            desk->Key(key);
    }), folder + "\\one.tga");
}

TEST_F(Finder, AnUpdateHoldsWhatHasChangedAndOddFramesGo)
{
    Make({"Projects/same.cpp", "Projects/deep/changed.h", "shots/shot0012.tga", "shots/in/shot0013.tga", "shots/truck.3ds", "else/1"});
    // Leads from shots to a folder outside it. The file "1" there has an odd number, and its
    // survival shows that the deletion does not follow links.
    fs::create_directory_symlink("../else", Host("shots/link1"));
    fs::remove_all(Host("HVN"));        // links to built files, whose dates another test may change
    t_Window* window = Show("shots")->Window();
    desk->WillAnswer(REQUESTER_ITEM_OK);
    // Records the files as they are now. The update made below is measured against this state, so
    // all that is to count as changed must come after it.
    desk->Choose(window, ITEM_TO_DATABASE);
    installation.Write(Host("Projects/deep/changed.h"), "another size");
    // For a link, remove takes away the link itself and leaves its target, so the new files below
    // go into a real folder of this installation.
    fs::remove(Host("System/Resources"));       // the built ones
    Make({"HVN/Resources/Scenes/new.vsf", "System/Resources/Scripts/new.ini"});
    // These and the next ones are new as well, but the expected list lacks them: an update leaves
    // such files out. of_last_month.h lies in the update folder already and must be gone when a
    // new update is made.
    Make({"System/Resources/Auth/Default.p12", "HVN/Resources/Skins/Anvil/Skin01.skin", "HVN/Resources/Ghosts/Ridge_Anvil.ghost"});
    Make({"HVN/Resources/Palettes/New palette.pal", "Update/Projects/of_last_month.h"});
    desk->Choose(window, ITEM_MAKE_UPDATE);
    std::vector<std::string> updated;
    for (const fs::path& file : fs::recursive_directory_iterator(Host("Update")))
        if (fs::is_regular_file(file))
            updated.push_back(file.filename());
    EXPECT_THAT(updated, testing::UnorderedElementsAre("changed.h", "new.vsf", "new.ini"));

    desk->WillAnswer(REQUESTER_ITEM_OK);
    desk->Choose(window, ITEM_DELETE_ODD);
    // shot0013 goes even from a subfolder, shot0012 is even, and truck.3ds has no frame number at
    // its end.
    EXPECT_TRUE(Exists("shots/shot0012.tga") && Exists("shots/truck.3ds") && Exists("else/1") && !Exists("shots/in/shot0013.tga"));
}
