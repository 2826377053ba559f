/*
 * Works the file selector by mouse, keyboard, typed names and a replaced file view, on the folder
 * that the base fixture creates. OpenSelector fills in what a test leaves out, opens the window
 * and drops the messages of opening. After that m_selector gives the state behind the window, and
 * Answers what the owner heard. An OK or a cancel closes the selector, so tests read m_selector
 * before that or copy its strings in a handler for ACT_REQUESTER_OK.
 */
#include "exec/file/file.h"
#include "intuition/selectors/file_selector_internal.h"
#include "selector_context.h"

namespace
{
class cFileSelectorTest : public cSelectorTest
{
protected:
    // The owner, id, title and cancelText are set whatever the test passes; okText, folder and
    // defaultPattern only where it left them null. Everything else goes through as given.
    t_Window* OpenSelector(T_FILE_REQUESTER_INIT init = {})
    {
        // A named string, because init.folder may point into it until NewFileSelector returns.
        const std::string folder = Folder();
        init.owner               = m_window;
        init.id                  = ID;
        init.title               = "Open";
        init.okText              = init.okText ? init.okText : "Open";
        init.cancelText          = "Cancel";
        init.folder              = init.folder ? init.folder : folder.c_str();
        init.defaultPattern      = init.defaultPattern ? init.defaultPattern : "*.tex";
        t_Window* window         = NewFileSelector(&init);
        m_selector               = FileSelectorOf(window);
        Pass(2);
        TakeSent();
        return window;
    }

    std::vector<std::string> Listed() const
    {
        std::vector<std::string> names;
        for (const t_Node* entry : ListBoxOf(m_selector->fileList)->entries)
            names.emplace_back(entry->name);
        return names;
    }

    // The line of an entry in the middle of it.
    int32_t LineOf(const char* name) const
    {
        const t_List* entries = &ListBoxOf(m_selector->fileList)->entries;
        // A line is the font's height plus 4. With a font 12 high, the entry at position 1 is hit
        // at 16 + 8 = 24. Scrolling isn't counted, so the list must stand at its top.
        const int32_t height  = GetFontHeight(m_selector->fileList->font) + 4;
        return GetNodePosition(entries, FindNode(entries->head, name)) * height + height / 2;
    }

    T_FILE_SELECTOR* m_selector = nullptr;
};

using testing::ElementsAre;
using testing::IsEmpty;
}

TEST_F(cFileSelectorTest, ListsFoldersThenFilesOfTheType)
{
    OpenSelector();
    // The folder ".svn" and the file c.bnk exist too. The first is left out of the list, the
    // second doesn't match the pattern, which is not applied to folders.
    EXPECT_THAT(Listed(), ElementsAre("Empty", "sub", "A.tex", "b.tex"));
}

TEST_F(cFileSelectorTest, OpensInTheCurrentFolderWhenItsOwnIsGone)
{
    const std::string gone = Folder("gone");
    ASSERT_TRUE(SetCurrentPath(Folder("sub").c_str()));
    OpenSelector({.folder = gone.c_str()});
    EXPECT_EQ(m_selector->folder, Folder("sub"));
    EXPECT_THAT(Listed(), ElementsAre("deep", "inner.tex"));
}

TEST_F(cFileSelectorTest, IsUsedWithTheMouse)
{
    // Static, so that the callback below reaches it without a capture; cleared because it outlives
    // the test.
    static std::vector<uint32_t> heard;
    heard.clear();
    t_Window* window = OpenSelector({.callback = [](t_Window*, uint32_t, uint32_t message, void*) { heard.push_back(message); return 0u; }});

    DoubleClickOn(m_selector->fileList, 30, LineOf("sub"));
    EXPECT_EQ(m_selector->folder, Folder("sub"));
    EXPECT_THAT(Listed(), ElementsAre("deep", "inner.tex"));
    ClickOn(m_selector->parentButton);
    EXPECT_EQ(m_selector->folder, Folder());
    EXPECT_STREQ(GetListBoxCurrentEntry(m_selector->fileList)->name, "sub") << "where the user came from";
    EXPECT_THAT(Answers(ID), IsEmpty());

    for (int i = 0; i < 2; ++i)
        ClickOn(m_selector->fileList, 30, LineOf("b.tex"));
    EXPECT_STREQ(m_selector->fileName, "b.tex");
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW, ACT_REQUESTER_PREVIEW));
    EXPECT_TRUE(GetListBoxCurrentEntry(m_selector->fileList)->flags & ENTRY_SELECTED) << "a second click takes nothing back";

    heard.clear();
    std::string chosen;
    // The strings are copied while the message is handled, as the selector closes after it.
    Answer(ACT_REQUESTER_OK, [&chosen](t_Window*, uint32_t, void* data)
    {
        const T_FILE_SELECTOR* selector = static_cast<T_FILE_SELECTOR*>(data);
        chosen                          = std::string(selector->folder) + "|" + selector->fileName;
        return 0u;
    });
    ClickOn(Find(window, REQUESTER_ITEM_OK));
    EXPECT_EQ(chosen, Folder() + "|b.tex");
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_OK));
    EXPECT_THAT(heard, ElementsAre(ACT_REQUESTER_OK, ACT_REQUESTER_TERMINATE));
    EXPECT_THAT(Names(m_window->children), IsEmpty());
}

TEST_F(cFileSelectorTest, IsUsedWithTheKeyboardAlone)
{
    t_Window* window = OpenSelector();
    while (GetCurrentGadget(window) != m_selector->fileList)
        Key(KEY_TAB);
    // Nothing is current yet, so the first step goes to "Empty" and the second to "sub". Enter on
    // a folder opens it instead of answering the owner.
    Key(KEY_DOWN);
    Key(KEY_DOWN);
    Key(KEY_ENTER);
    EXPECT_EQ(m_selector->folder, Folder("sub"));
    Key(KEY_BACKSPACE);
    EXPECT_EQ(m_selector->folder, Folder());

    Type("b");
    EXPECT_STREQ(m_selector->fileName, "b.tex");
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW));
    Key(KEY_ENTER);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_OK));

    OpenSelector();
    Key(KEY_ESCAPE);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_CANCEL));
    EXPECT_THAT(Names(m_window->children), IsEmpty());
}

TEST_F(cFileSelectorTest, UnderstandsTypedNamesAndPaths)
{
    const std::string full = Folder("sub") + "\\inner.tex";
    // A new file name is accepted, but a path through an unknown folder brings a complaint. The
    // name "sub\inner" gets the .tex of the pattern. Both kinds of slash work, and "SUB" comes
    // back as the disk spells it. A folder, ".." or nothing at all keeps the selector open with an
    // empty name.
    const struct
    {
        const char* typed;
        const char* folder;
        const char* name;
        bool        closes;
        bool        complains = false;
    } cases[] = {
        {"new file.tex", "", "new file.tex", true},
        {"sub", "sub", "", false},
        {"..", "..", "", false},
        {"", "", "", false},
        {"sub\\inner.tex", "sub", "inner.tex", true},
        {"sub\\inner", "sub", "inner.tex", true},
        {"SUB/deep/é.tex", "sub/deep", "é.tex", true},
        {full.c_str(), "sub", "inner.tex", true},
        {"nowhere\\a.tex", "", "nowhere\\a.tex", false, true},
    };
    for (const auto& each : cases)
    {
        SCOPED_TRACE(each.typed);
        t_Window* window = OpenSelector();
        std::string folder, name;
        Answer(ACT_REQUESTER_OK, [&](t_Window*, uint32_t, void* data)
        {
            folder = static_cast<T_FILE_SELECTOR*>(data)->folder;
            name   = static_cast<T_FILE_SELECTOR*>(data)->fileName;
            return 0u;
        });
        TypeInto(window, m_selector->nameField, each.typed);
        Key(KEY_ENTER);
        EXPECT_EQ(Answers(ID).size(), each.closes ? 1u : 0u);
        if (!each.closes)
        {
            // The complaint is a window under the selector. Enter closes it first, so that the
            // Escape below reaches the selector.
            EXPECT_EQ(CountListEntries(&window->children), each.complains ? 1u : 0u);
            if (each.complains)
                Key(KEY_ENTER);
            // No OK came to fill the two strings, so they are read from the selector while it is
            // still open.
            folder = m_selector->folder;
            name   = m_selector->fileName;
            Key(KEY_ESCAPE);
        }
        // Joining ".." to m_folder would merely append the dots, so the parent's path is made
        // separately.
        EXPECT_EQ(folder, each.folder == std::string("..") ? ToEnginePath(m_folder.parent_path().c_str()) : Folder(each.folder));
        EXPECT_EQ(name, each.name);
    }
}

TEST_F(cFileSelectorTest, FilterIndexCountsFromOne)
{
    t_List filters;
    InitList(&filters, "filters", DelNameNode, 0);
    NewNameTail(&filters, "*.tex");
    NewNameTail(&filters, "*.bnk");
    const auto shown = [this] { return std::string(GetDropBoxEntry(m_selector->typeBox)->name); };

    // Index 2 is the second filter, *.bnk, and goes before the default pattern. One step up gives
    // index 1, *.tex. The default pattern follows the filters in the box, so End reaches it.
    OpenSelector({.filterIndex = 2, .filterList = &filters, .defaultPattern = "*.*"});
    EXPECT_STREQ(m_selector->pattern, "*.bnk");
    EXPECT_EQ(shown(), "*.bnk");
    EXPECT_THAT(Listed(), ElementsAre("Empty", "sub", "c.bnk"));

    SetCurrentGadget(IGetActiveWindow(), m_selector->typeBox);
    Key(KEY_UP);
    EXPECT_EQ(m_selector->filterIndex, 1u);
    EXPECT_THAT(Listed(), ElementsAre("Empty", "sub", "A.tex", "b.tex"));
    Key(KEY_END);
    EXPECT_EQ(shown(), "*.*") << "the default pattern can be chosen too";
    EXPECT_THAT(Listed(), ElementsAre("Empty", "sub", "A.tex", "b.tex", "c.bnk"));
    Key(KEY_ESCAPE);

    // Index 0 chooses none of the filters, so the default pattern applies.
    OpenSelector({.filterIndex = 0, .filterList = &filters, .defaultPattern = "*.bnk"});
    EXPECT_EQ(shown(), "*.bnk");
    EmptyList(&filters, 0);
}

TEST_F(cFileSelectorTest, SeveralFilesComeSeparatedByCommas)
{
    t_Window* window = OpenSelector({.flags = FILE_SELECTOR_MULTIPLE, .defaultPattern = "*.*"});
    ClickOn(m_selector->fileList, 30, LineOf("A.tex"));
    // Held just for the second click, which then adds to the choice instead of replacing it. It is
    // let go before the Space below.
    SetKeyboardFlags(QUALIFIER_CTRL);
    ClickOn(m_selector->fileList, 30, LineOf("c.bnk"));
    SetKeyboardFlags(0);
    EXPECT_STREQ(m_selector->fileName, "A.tex,c.bnk");
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_PREVIEW)) << "only of a single file";

    SetCurrentGadget(window, m_selector->fileList);
    // The entry clicked last is the current one, so Space takes c.bnk out of the choice again.
    Key(KEY_SPACE);
    EXPECT_STREQ(m_selector->fileName, "A.tex");
}

// The finder shows the files in place of the selector's own list.
TEST_F(cFileSelectorTest, AnotherViewMayShowTheFiles)
{
    static std::vector<uint32_t> commands;
    static T_FILE_VIEW*          view;
    commands.clear();
    // A result other than zero for FILE_VIEW_CREATE makes the selector use the view; its own
    // window serves as that result here. The view's pointer is kept so that the test can fill in
    // the names.
    SetIntuitionSelectionHandler([](T_FILE_VIEW* of, uint32_t command)
    {
        commands.push_back(command);
        view = of;
        return command == FILE_VIEW_CREATE ? reinterpret_cast<uintptr_t>(of->window) : 0;
    });
    t_Window* window = OpenSelector();
    // The handler is global, so it is taken back at once, while the open selector keeps its view.
    SetIntuitionSelectionHandler(nullptr);
    ASSERT_TRUE(m_selector->hasView);
    EXPECT_EQ(m_selector->fileList, nullptr);
    EXPECT_THAT(commands, ElementsAre(FILE_VIEW_CREATE, FILE_VIEW_LAYOUT, FILE_VIEW_SCAN));
    EXPECT_STREQ(view->pattern, "*.tex");

    snprintf(view->names, view->namesSize, "from the view.tex");
    SendWindowMessage(window, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_OK));
}

// Without texts there are no buttons; the third one leaves the selector open; the owner's end closes it.
TEST_F(cFileSelectorTest, HasTheButtonsThatItIsGivenTextsFor)
{
    t_Window* window = OpenSelector({.thirdText = "Try"});
    ClickOn(Find(window, FILE_ITEM_THIRD));
    EXPECT_THAT(Answers(ID), ElementsAre(ACT_REQUESTER_SELECT));
    // The selector goes with its owner, so the bare one below needs another window to belong to.
    RemoveWindow(m_window);
    EXPECT_FALSE(IsWindowOpen(window));

    const T_FILE_REQUESTER_INIT bare = {.owner = Open("other", {0, 0, 100, 100}), .title = "Bare"};
    window                           = NewFileSelector(&bare);
    // The 0u turns the codes into one unsigned type, as the braced list needs.
    for (const uint32_t item : {REQUESTER_ITEM_OK + 0u, REQUESTER_ITEM_CANCEL + 0u, FILE_ITEM_THIRD + 0u})
        EXPECT_EQ(Find(window, item), nullptr);
}
