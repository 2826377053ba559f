// The documents of a small tool that is made for the test.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "exec/Platform/main_thread.h"
#include "intuition/session/close_request.h"
#include "support/tool_desk.h"
#include "tools/frame/frame.h"

namespace
{
// Stands in for a real document: whatever is done with it, a save writes the same three bytes, so
// a test can tell a saved file from an untouched one just by reading it. The tests create pages
// with new and do not delete them.
class cPage : public cDocumentWindow
{
public:
    cPage(cTool* tool, const std::string& path) : cDocumentWindow(tool, {.extension = "page", .folder = ""})
    {
        // An empty path is the sign for a document without a file. Either way the name or the file
        // is set before OpenDocumentWindow is called.
        if (path.empty())
            SetUntitled("Untitled");
        else
            SetFile(path);
        OpenDocumentWindow(0);
    }

private:
    // The length 3 leaves out the terminating zero, so that the file compares equal to "new". Any
    // result but FILE_OK becomes false, and the document then counts as not saved.
    bool Write(const std::string& path) override { return SaveFile(path.c_str(), "new", 3) == FILE_OK; }
};

class cPages : public cTool
{
public:
    // Registered below as the start function of "Pages". The tool is opened before its setup is
    // read, and the pages come last because each needs the tool as its owner. After a restart this
    // is the way by which the documents return.
    static t_Window* Open(T_CREATE_APPLICATION* create)
    {
        auto* tool = new cPages;
        tool->OpenTool(create, "Pages", 0);
        cByteReader settings = tool->OpenSetup("AppPages");
        for (const std::string& path : ReadCountedTexts(settings, UINT32_MAX))
            new cPage(tool, path);
        return tool->Window();
    }

private:
    // Writes one text for each path and nothing else, because Open reads the setup as one run of
    // counted texts. A field added here has to be read there at the same place.
    void WriteSettings(cRecordWriter& settings) override
    {
        for (const std::string& path : DocumentPaths(this))
            settings.Text(path);
    }
};

class Documents : public testing::Test
{
protected:
    // The name is registered first, so that desk.Start("Pages") finds cPages::Open behind it. Each
    // test therefore begins with one running tool that has no pages.
    Documents()
    {
        RegisterApplication("Pages", cPages::Open, "");
        ReloadCurrentSession();
        desk.Start("Pages");
    }

    // Gives the running tool a page with unsaved work. The empty name must be handed on as it is:
    // EnginePath("") is the path of the installation's folder, and the page would take that for
    // its file.
    cPage* ChangedPage(const std::string& file)
    {
        cPage* page = new cPage(FindRunning<cPages>(), file.empty() ? "" : installation.EnginePath(file));
        page->SetModified();
        return page;
    }

    // Reads by the path of the host, while the pages are given engine paths. A file that was never
    // written is expected to read as an empty text, and the tests use this to show that nothing
    // was saved.
    std::string Contents(const char* file) const { return installation.Read(installation.Path() + "/" + file); }

    // Has to be declared before desk, which is built from it and, as members go in reverse order,
    // is destroyed before it.
    cToolInstallation installation;
    cToolDesk         desk{installation};
};
}

TEST_F(Documents, TheToolClosesOnlyWhenNoChangeIsLostUnasked)
{
    // One row for each way the question can end. In the last row the user agrees to save, but the
    // folder does not exist; the outcome must then be that of Cancel, with the tool still open and
    // the work still in the page.
    const struct
    {
        const char* file;
        uint32_t    answer;
        bool        closes;
        const char* contents;
    } cases[] = {
        {"a.page", REQUESTER_ITEM_OK, true, "new"},
        {"b.page", REQUESTER_ITEM_ABORT, true, ""},
        {"c.page", REQUESTER_ITEM_CANCEL, false, ""},
        {"missing/d.page", REQUESTER_ITEM_OK, false, ""},
    };
    for (const auto& row : cases)
    {
        SCOPED_TRACE(row.file);
        // A row that closed the tool leaves none for the next one, while after a refused closing
        // the old one is still running and is used again.
        if (!FindRunning<cPages>())
            desk.Start("Pages");
        cPage* page = ChangedPage(row.file);
        desk.WillAnswer(row.answer);
        desk.Close(desk.Find("Pages"));
        EXPECT_EQ(Contents(row.file), row.contents);
        ASSERT_EQ(!FindRunning<cPages>(), row.closes);
        if (row.closes)
            continue;
        EXPECT_TRUE(page->IsModified());
        // Both rows that get here kept the tool open, but for different reasons: c.page was
        // cancelled and shows no error, missing/d.page was to be saved and must say that it
        // failed.
        EXPECT_EQ(desk.BoxText().find("could not be saved") != std::string::npos, row.answer == REQUESTER_ITEM_OK);
        // The page of a refused row lives on in the tool. If it stayed modified, the next row's
        // closing would put a second question, for which no answer is queued.
        page->SetModified(false);
    }
}

TEST_F(Documents, WhoChangesHisMindAtAQuestionKeepsAllWindows)
{
    cPages* const tool = FindRunning<cPages>();
    new cPage(tool, installation.EnginePath("first.page"));
    // The changed page stands between two unchanged ones. A closing that shut windows as it went,
    // before all questions were answered, would already have lost one of them, and the count of
    // three would fail.
    ChangedPage("changed.page");
    new cPage(tool, installation.EnginePath("last.page"));
    t_Window* const other   = desk.Start("Pages");
    const auto&     windows = CurrentScreen()->windowHandler->windows;
    const auto      count   = CountListEntries(&windows);

    // Closing the tool and closing the whole session are separate ways in, and Cancel has to stop
    // both before the first window goes.
    const std::function<void()> closings[] = {[&] { desk.Close(tool->Window()); }, [] { CloseSession(true); }};
    for (const auto& close : closings)
    {
        WindowToFront(other);
        desk.WillAnswer(REQUESTER_ITEM_CANCEL);
        close();
        // Shows that the question was really put. Without this the counts below would also be
        // right if the closing had done nothing.
        EXPECT_EQ(desk.AnswersLeft(), 0u);
        EXPECT_EQ(CountListEntries(&tool->Window()->children), 3u);
        EXPECT_EQ(CountListEntries(&windows), count);
    }
}

TEST_F(Documents, ANewOneAsksForItsNameAndBeforeItReplacesAFile)
{
    installation.Write(installation.Path() + "/taken.page", "old");
    cPage* page = ChangedPage("");
    // The name is chosen without its extension, yet the question about replacing has to come, so
    // "taken" must have become taken.page before the test for an existing file. The refusal comes
    // first: the page remains without a file, and the second Save asks for the name again.
    for (const uint32_t replace : {REQUESTER_ITEM_ABORT, REQUESTER_ITEM_OK})
    {
        desk.WillChooseFile(installation.EnginePath("taken"));
        desk.WillAnswer(replace);
        desk.InPass([&] { EXPECT_EQ(page->Save(), replace == REQUESTER_ITEM_OK); });
        EXPECT_EQ(Contents("taken.page"), replace == REQUESTER_ITEM_OK ? "new" : "old");
    }

    // No answer is queued, since the successful save has left nothing to ask about.
    desk.Close(desk.Find("Pages"));
    desk.Start("Pages");
    EXPECT_TRUE(desk.Find("taken"));
}

TEST_F(Documents, WhatIsSavedAtTheClosingQuestionComesBackWithTheTool)
{
    ChangedPage("old.page");
    // The queue fits documents that are asked newest first. In the first round the untitled page
    // is saved as "first" and closed, then old.page is cancelled and keeps the tool open. In the
    // second round a new untitled page becomes "second", old.page is saved too, and the tool ends
    // with just these two.
    for (const uint32_t second : {REQUESTER_ITEM_CANCEL, REQUESTER_ITEM_OK})
    {
        ChangedPage("");
        desk.WillAnswer(REQUESTER_ITEM_OK);
        desk.WillChooseFile(installation.EnginePath(second == REQUESTER_ITEM_OK ? "second" : "first"));
        desk.WillAnswer(second);
        desk.Close(desk.Find("Pages"));
        EXPECT_EQ(desk.AnswersLeft(), 0u);
    }
    ASSERT_FALSE(FindRunning<cPages>());
    desk.Start("Pages");
    EXPECT_TRUE(desk.Find("old") && desk.Find("second"));
    EXPECT_FALSE(desk.Find("first")) << "it was answered, and closed";
}

TEST_F(Documents, AFileThatIsReplacedBelongsToItsNewDocumentAlone)
{
    const std::string taken = installation.EnginePath("taken.page");
    installation.Write(installation.Path() + "/taken.page", "old");
    // Without work the earlier document of the file simply closes. With work it stays open but
    // loses the file, so that a later save of it cannot overwrite the new owner's contents.
    for (const bool hasWork : {false, true})
    {
        cPage* before = new cPage(FindRunning<cPages>(), taken);
        before->SetModified(hasWork);
        cPage* page = ChangedPage("");
        desk.InPass([&]
        {
            EXPECT_TRUE(page->SaveTo(taken));
            EXPECT_TRUE(page->IsFile(taken));
            ASSERT_EQ(before->IsOpen(), hasWork);
            EXPECT_TRUE(!hasWork || (!before->HasFile() && before->IsModified())) << "all that is left of it";
            before->SetModified(false);
        });
    }
}

TEST_F(Documents, WhatAnotherProgramHasChangedIsNeverPutBackUnasked)
{
    const std::string path = installation.EnginePath("a.page");
    cPage*            page = ChangedPage("a.page");
    desk.InPass([&]
    {
        ASSERT_TRUE(page->Save());
        EXPECT_EQ(ActivateDocument(page->Tool(), path), page);
        installation.Write(installation.Path() + "/a.page", "newer");
        // Sets the date to the epoch of the file clock, so that it differs from the one the page
        // saw at its own save, however quickly the two writes follow each other.
        std::filesystem::last_write_time(installation.Path() + "/a.page", {});
        // The page has no changes, so Save succeeds without writing. That it left the other
        // program's text alone is seen below, where the file still reads "newer".
        EXPECT_TRUE(page->Save());
        page->SetModified();
        const auto refuse = [](t_Window* box)
        {
            EXPECT_THAT(cToolDesk::BoxText(), testing::HasSubstr("by another program"));
            SendWindowMessage(box, REQUESTER_ITEM_ABORT, ACT_LMOUSE_UP, nullptr);
        };
        desk.WillAnswer(refuse);
        EXPECT_FALSE(page->Save());
        // Choosing the page's own path in SaveAs must not be a way round the question, so the same
        // refusal is queued again.
        desk.WillChooseFile(path);
        desk.WillAnswer(refuse);
        EXPECT_FALSE(page->SaveAs());
        EXPECT_EQ(desk.AnswersLeft(), 0u);
        EXPECT_EQ(Contents("a.page"), "newer");

        // While it has unsaved work the page is still the document for this path. Once it has
        // none, its contents are merely out of date: it is closed, and null tells the caller to
        // open the file again.
        EXPECT_EQ(ActivateDocument(page->Tool(), path), page);
        page->SetModified(false);
        EXPECT_EQ(ActivateDocument(page->Tool(), path), nullptr) << "it is to be opened anew";
        EXPECT_FALSE(page->IsOpen());
    });
}

TEST_F(Documents, APointInANameBeginsNoExtension)
{
    cPage* page = ChangedPage("");
    // "Sunset 1.5" must become "Sunset 1.5.page": the text after the point is no extension to be
    // kept or replaced. Name() then takes off just the ".page".
    for (const char* name : {"Sunset 1.5", "St. Moritz"})
    {
        desk.WillChooseFile(installation.EnginePath(name));
        desk.InPass([&] { EXPECT_TRUE(page->SaveAs()); });
        EXPECT_EQ(Contents((name + std::string(".page")).c_str()), "new");
        EXPECT_EQ(page->Name(), name);
    }
}

TEST_F(Documents, CommandsGoToTheFrontOneThatCanBeSeen)
{
    cPages*    tool = FindRunning<cPages>();
    const auto open = [&](const char* file) { return new cPage(tool, installation.EnginePath(file)); };
    cPage*     last = open("a.page");
    cPage*     next = open("b.page");
    cPage*     page = open("c.page");
    // The page in front is hidden, so commands pass to the one behind it, b.page, and when that
    // closes to a.page.
    ISetActiveWindow(page->Window());
    ToggleWindowHidden(page->Window());
    EXPECT_EQ(CurrentDocument(tool), next);
    desk.Close(next->Window());
    EXPECT_EQ(CurrentDocument(tool), last);

    // Another window of the tool takes the focus.
    NewWindow("list", {.rect = {8, 8, 64, 64}, .flags = WF_BORDER | WF_IN_FRONT, .parent = tool->Window()});
    next = open("b.page");
    ISetActiveWindow(next->Window());
    ToggleWindowHidden(next->Window());
    // Now the list has no document, c.page and the new b.page are hidden, and a.page is left. The
    // tool's subtitle has to follow the same choice.
    EXPECT_EQ(CurrentDocument(tool), last);
    EXPECT_STREQ(TextOf(tool->Window()->subTitle), "a");
}

TEST_F(Documents, ASaveThatFailsKeepsTheSessionOpen)
{
    ChangedPage("missing/a.page");
    desk.WillAnswer(REQUESTER_ITEM_OK);
    EXPECT_FALSE(CloseSession(true));
    EXPECT_TRUE(desk.Find("a"));
}

TEST_F(Documents, ClosingTheProgramsWindowAsksFirst)
{
    ChangedPage("a.page");
    for (const uint32_t answer : {REQUESTER_ITEM_CANCEL, REQUESTER_ITEM_OK})
    {
        // Cancel comes first, as the session has to survive for the second round. RequestClose
        // merely asks for the end; the question has been put and answered when the following Pass
        // returns.
        desk.Pass();
        HideMouse(nullptr);         // as a race does
        desk.WillAnswer(answer);
        RequestClose();
        desk.Pass();
        EXPECT_EQ(desk.AnswersLeft(), 0u);
        EXPECT_FALSE(CurrentScreen()->mouseDisplay->flags & MOUSE_HIDDEN);
        EXPECT_EQ(_SessionBase.current != nullptr, answer == REQUESTER_ITEM_CANCEL);
        // After OK there is no current session, so the test of the pointer must come first and
        // keep the window from being looked up.
        EXPECT_EQ(_SessionBase.current && IGetActiveWindow() == desk.Find("a"), answer == REQUESTER_ITEM_CANCEL);
    }
    EXPECT_EQ(Contents("a.page"), "new");
}

// The control task reads the mouse.
TEST_F(Documents, AfterTheGamesQuitTheMouseCanAnswer)
{
    ChangedPage("a.page");
    ASSERT_TRUE(desk.OpenGame());
    Game_RequestExit(false, true);
    desk.WillAnswer([](t_Window* question)
    {
        // Looked at from within the answer, while the question is still open, because that is when
        // the mouse is needed.
        EXPECT_EQ(std::pair(MainLoop.controlSwitch.load(), _ExecBase.control.nesting.load()), std::pair(1u, 0u));
        SendWindowMessage(question, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
    });
    desk.Pass();
    EXPECT_FALSE(MainLoop.running);
    EXPECT_EQ(Contents("a.page"), "new");
}

TEST_F(Documents, ASignalNeverWaitsForAnAnswerThatCannotCome)
{
    // Two tools: each question brings its own to the front.
    ChangedPage("a.page");
    auto* other = new cPage(ToolOf<cPages>(desk.Start("Pages")), installation.EnginePath("b.page"));
    other->SetModified();
    desk.Pass();
    // No answer is queued although two pages have unsaved work: with false the loop has to stop
    // without any question.
    RequestTermination(false);
    // The exchange reads the flag and sets it again in one step, so that the second half starts
    // with a running loop.
    EXPECT_FALSE(MainLoop.running.exchange(1));

    RequestTermination(true);
    // This answer sends nothing to the question. A further RequestClose must leave the loop
    // running, but a second termination signal has to end it with the question still unanswered.
    desk.WillAnswer([](t_Window*)
    {
        RequestClose();
        EXPECT_TRUE(MainLoop.running);
        RequestTermination(true);
    });
    desk.Pass();
    EXPECT_FALSE(MainLoop.running);
}

TEST_F(Documents, AQuestionIsNeverHidden)
{
    cPage* page = ChangedPage("a.page");
    desk.Pass();
    desk.InPass([&]
    {
        // Two boxes now have the title "Page". Finding the question by its title alone could bring
        // this notice to the front instead.
        page->Tell("Page", "This notice has the question's title.", BOX_ICON_INFORMATION);
        desk.WillAnswer([this](t_Window* question)
        {
            ActivateOrItsQuestion(desk.Find("Pages"));
            EXPECT_EQ(IGetActiveWindow(), question);
            SendWindowMessage(question, REQUESTER_ITEM_OK, ACT_LMOUSE_UP, nullptr);
        });
        EXPECT_EQ(page->Ask("Page", "Well?", BOX_YES_NO), ACT_REQUESTER_OK);

        // The program is to end: that question is more urgent.
        desk.WillAnswer([](t_Window*) { RequestClose(); });
        // The request to end closes the question without a choice of the user. Ask then reports
        // Cancel, so that its caller does not go on as if he had agreed.
        EXPECT_EQ(page->Ask("Page", "Well?", BOX_YES_NO), ACT_REQUESTER_CANCEL);
    });
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    desk.Pass();
    EXPECT_FALSE(MainLoop.running);
}
