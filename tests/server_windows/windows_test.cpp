// The program with its windows, and an operator whom the test plays. GALLERY names a folder for pictures of them.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QPushButton>
#include <QSystemTrayIcon>
#include <QTimer>
#include <QTreeWidget>

#include "host/process/process.h"
#include "server/server.h"
#include "server/windows/dialogs.h"
#include "support/fake_service.h"
#include "support/real_server.h"
#include "support/server_scope.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
// Plays the operator. Run starts the whole program in this process and hands it a script that
// clicks, waits and at last ends the program. Message boxes don't open: AnswerBox notes their text
// in s_boxes and answers by s_agrees, and the tests compare the whole list afterwards.
class Windows : public testing::Test
{
protected:
    // The script runs inside the program's main loop, and must end the program.
    int32_t Run(std::vector<std::string> options, std::function<void()> script)
    {
        s_script = std::move(script);
        s_boxes.clear();
        s_agrees = true;
        // The lambda captures nothing, so the script and the boxes live in statics, which Run
        // resets first. The script is posted rather than called, so that it runs once the main
        // loop does.
        return MarvaneMain(app, options, [](MarvaneApp* app)
        {
            cServerWindows* windows = Dll_OpenServerWindows(app);
            SetMessageBoxFunction(AnswerBox);
            windows->Post([] { s_script(); });
            return windows;
        });
    }

    // Each script adds a word to done.txt, so that the file shows which ran and in what order.
    // -IPORT points the console at the fake service.
    int32_t RunConsole(std::function<void()> script)
    {
        folder.WriteScript("Tools/Start_GameServer.sh", "echo start >> done.txt");
        folder.WriteScript("Tools/Stop_GameServer.sh", "echo stop >> done.txt");
        return Run({"-AS", "-IPORT", std::to_string(service->Port())}, std::move(script));
    }

    static MessageAnswer AnswerBox(const char*, const char* text, MessageButtons buttons, MessageIcon)
    {
        s_boxes.push_back(text);
        // A refusal is Cancel for every kind of box, an agreement is Yes or Ok depending on the
        // buttons.
        return !s_agrees ? MessageAnswer::Cancel : buttons == MessageButtons::YesNo ? MessageAnswer::Yes : MessageAnswer::Ok;
    }

    static QWidget* Dialog()
    {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (dynamic_cast<cMainDialog*>(window))
                return window;
        return nullptr;
    }

    // What was posted together with the script would otherwise wait for the script's end.
    static void Pump()
    {
        QApplication::sendPostedEvents();
        QApplication::processEvents();
    }

    // The script occupies the main loop, so waiting without pumping would keep the windows from
    // changing.
    static bool Soon(const std::function<bool()>& condition)
    {
        return Eventually([&] { return Pump(), condition(); });
    }

    static void Click(uint32_t button)
    {
        FindControl<QPushButton>(Dialog(), button)->click();
        Pump();
    }

    static void Picture(QWidget* window, const char* name)
    {
        if (const char* pictures = getenv("GALLERY"))
            window->grab().save(QString("%1/%2.png").arg(pictures, name));
    }

    static std::string      Value(uint32_t label) { return FindControl<QLabel>(Dialog(), label)->text().toStdString(); }
    static QSystemTrayIcon* Tray() { return Dialog()->findChild<QSystemTrayIcon*>(); }
    static bool             IsInTray() { return Tray() && Tray()->isVisible() && Dialog()->isMinimized(); }

    inline static std::function<void()>    s_script;
    inline static std::vector<std::string> s_boxes;
    inline static bool                     s_agrees;

    // Members are destroyed in reverse order, so app goes before the service, clock and folder it
    // works with. The service is optional so that a test can take it away half way.
    cServerFolder               folder;
    cSteppedServerClock         clock;
    std::optional<cFakeService> service{std::in_place};
    MarvaneApp                  app;
};
}

TEST_F(Windows, TheConsoleShowsItsServiceUntilItIsGone)
{
    EXPECT_EQ(1, RunConsole([&]
    {
        EXPECT_TRUE(Soon([] { return Value(VALUE_DEBUG_INFO) == "<b>3 rooms open</b>"; }));
        const auto* users = FindControl<QListWidget>(Dialog(), LIST_USERS);
        for (const char* last : {"bob                    7", "cid                    9"})
        {
            const auto isShown = [=] { return users->count() == 2 && users->item(1)->text() == last; };
            // Each look that fails clicks Update, and the comma makes it count as false. The
            // second pass waits for the answer set at the end of the first, in which cid and 9 are
            // the second pair.
            EXPECT_TRUE(Soon([=] { return isShown() || (Click(COMMAND_UPDATE), false); }));
            service->Answer("USERS|", "2|anna|5|cid|9|;|");
        }
        EXPECT_THAT((std::vector{Value(1012), Value(1013), Value(1018), Value(1019)}), ElementsAre("2", "2", "1536", "512"));
        Picture(Dialog(), "console");

        Dialog()->showMinimized();
        EXPECT_TRUE(Soon(IsInTray));
        EXPECT_EQ(Tray()->toolTip(), "Total Users Connected: 2  Users Currently Online: 2");
        Tray()->activated(QSystemTrayIcon::Trigger);
        EXPECT_TRUE(Soon([] { return !Tray()->isVisible() && !Dialog()->isMinimized(); }));

        service.reset();
        // The clock moves only when stepped, so this brings on the console's next look at the
        // service, which is gone by now.
        clock.Step(5001);
        EXPECT_TRUE(Soon([] { return Value(VALUE_USERS_ONLINE) == "Disconnected" && Value(VALUE_USED_MEMORY).empty(); }));
        // With the service gone Start runs no script: the two clicks together bring up a single
        // error box.
        Click(COMMAND_START);
        Click(COMMAND_UPDATE);
        EXPECT_TRUE(Soon([] { return !s_boxes.empty(); }));
        Dialog()->close();
    }));
    EXPECT_THAT(s_boxes, ElementsAre("Server has a connexion error"));
    EXPECT_EQ(folder.Read("done.txt"), "");
}

TEST_F(Windows, TheConsoleStopsStartsAndRestartsItsService)
{
    const char* const stop = "Stop Server ?\nThis will disconnect all users!";
    RunConsole([&]
    {
        EXPECT_TRUE(Soon([] { return !Value(VALUE_DEBUG_INFO).empty(); }));
        s_agrees = false;
        Click(COMMAND_STOP);
        Click(COMMAND_RESTART);
        EXPECT_EQ(folder.Read("done.txt"), "");

        s_agrees = true;
        s_boxes.clear();
        Click(COMMAND_STOP);        // which somebody else has started
        // A string of one zero byte has to be built like this, since a plain literal would end at
        // the zero and be empty.
        service->Answer("STATUS|", std::string(1, 0));
        Click(COMMAND_START);
        // The click before ran the start script. This one finds the service started and only says
        // "Server connected".
        Click(COMMAND_START);
        // Restart asks its own question, then runs stop and start without the one that Stop asks.
        Click(COMMAND_RESTART);
        EXPECT_THAT(service->Heard(), HasSubstr("ALLDISCONNECT|"));

        service->Answer("STATUS|", "\1");
        // The failing script writes no word, so closing adds a question and an error to the boxes
        // but nothing to done.txt.
        folder.WriteScript("Tools/Stop_GameServer.sh", "exit 3");
        Dialog()->close();
    });
    EXPECT_EQ(folder.Read("done.txt"), "stop\nstart\nstop\nstart\n");
    EXPECT_THAT(s_boxes, ElementsAre(stop, "Server connected", "Do you really want to restart the server?", stop,
                                     "Server has a connexion error"));
}

TEST_F(Windows, OnlyAcceptedSettingsReachTheService)
{
    RunConsole([&]
    {
        for (const auto& [version, result] : {std::pair{"2.5", QDialog::Accepted}, {"9.9", QDialog::Rejected}})
        {
            // The click on Settings doesn't return while the modal dialog is open, so the timer
            // has to be set first; it fires inside the dialog's own event loop.
            QTimer::singleShot(0, [version = version, result = result]
            {
                auto* settings = static_cast<QDialog*>(QApplication::activeModalWidget());
                auto* edit     = FindControl<QLineEdit>(settings, 1040);
                // Holds in the second round too, although a version has been accepted by then.
                EXPECT_FALSE(edit->isEnabled());
                FindControl<QCheckBox>(settings, 1038)->click();
                EXPECT_TRUE(edit->isEnabled());
                edit->setText(version);
                Picture(settings, "settings");
                settings->done(result);
            });
            Click(COMMAND_SETTINGS);
        }
        EXPECT_TRUE(Soon([&] { return service->Heard().find("CHANGE") != std::string::npos; }));
        raise(SIGTERM);
    });
    EXPECT_THAT(service->Heard(), AllOf(HasSubstr("CHANGE|4307|2.5|12|"), Not(HasSubstr("9.9"))));
    EXPECT_TRUE(s_boxes.empty() && app.service.latestVersion == "2.5");
}

TEST_F(Windows, TheMasterBrowserListsItsGames)
{
    folder.Write("profiles", "");
    // Exactly 100,000 records of 2460 bytes, as the server refuses a file of another size. Growing
    // it here spares the program from writing 246 MB of records.
    std::filesystem::resize_file(folder.path / "profiles", 246'000'000);
    EXPECT_EQ(1, Run({"-MBI"}, [&]
    {
        const auto* list  = FindControl<QTreeWidget>(Dialog(), LIST_SESSIONS);
        // Steps the clock by one at each failed look, as the list follows that clock and not real
        // time.
        const auto  shows = [&](int rows) { return Soon([&] { return list->topLevelItemCount() == rows || (clock.Step(1), false); }); };
        for (const uint8_t host : {1, 2, 3})
            app.network.sessions.UpdateHost({MakeAddress(203, 200, 113, 200 + host), 55555}, host == 2 ? "Ann's cup" : "Open race", 0, {});
        clock.Step(1001);
        EXPECT_TRUE(shows(3));
        Picture(Dialog(), "browser");

        list->topLevelItem(1)->setSelected(true);
        // After both steps hosts 1 and 3 have been silent for over 61,000, host 2 for only 11,000,
        // so just Ann's cup remains. It moves from row 1 to row 0 and must stay selected, and the
        // empty name in its update must not replace the old one.
        clock.Step(50'000);
        app.network.sessions.UpdateHost({MakeAddress(203, 200, 113, 202), 55555}, "", {}, {});
        clock.Step(11'000);
        EXPECT_TRUE(shows(1));
        const QTreeWidgetItem* row = list->topLevelItem(0);
        EXPECT_TRUE(row->isSelected() && row->text(0) == "Ann's cup" && row->text(1) == "203.200.113.202:55555" && row->text(3) == "Ready");

        s_agrees = false;
        Dialog()->close();
        EXPECT_TRUE(Dialog()->isVisible());
        s_agrees = true;
        Dialog()->close();
    }));
    EXPECT_THAT(s_boxes, ElementsAre("Are you sure you want to quit ?", "Are you sure you want to quit ?"));
}

// The tray's menu speaks to this program's own server, not to a console's.
TEST_F(Windows, TheMasterBrowserStopsAndStartsFromTheTray)
{
    folder.Write("profiles", "");
    std::filesystem::resize_file(folder.path / "profiles", 246'000'000);
    cServerClient guest(2, 5657);
    Run({"-MBI"}, [&]
    {
        const auto choose = [](uint32_t command) { FindControl<QAction>(Dialog(), command)->trigger(); };
        const auto colour = [] { return Tray()->icon().pixmap(64).toImage(); };
        Dialog()->showMinimized();
        EXPECT_TRUE(Soon(IsInTray));
        const QImage running = colour();
        // The server already runs, so this only brings up "Server connected". The Start after the
        // stop brings up no box.
        choose(COMMAND_START);
        choose(COMMAND_STOP);
        EXPECT_TRUE(Soon([&] { return colour() != running; }));
        choose(COMMAND_START);
        EXPECT_TRUE(Soon([&] { return colour() == running; }));
        EXPECT_FALSE(guest.Ask(Datagram(NET_REQUEST_MB_ALIVE, 0)).empty());
        choose(COMMAND_EXIT);
    });
    EXPECT_THAT(s_boxes, ElementsAre("Server connected", HasSubstr("Stop Server ?"), "Server disconnected"));
}

TEST_F(Windows, TheLaunchClientStaysInTheTrayAndRestartsFromThere)
{
    cServerClient manager(2, 5656);
    EXPECT_EQ(0, Run({"-LC"}, [&]
    {
        EXPECT_TRUE(Soon(IsInTray));
        EXPECT_EQ(Tray()->toolTip(), "Launch Client Port : 5656");
        // The launch client can't be opened from the tray: there is no Restore command, and a
        // double click leaves it minimised.
        EXPECT_FALSE(FindControl<QAction>(Dialog(), COMMAND_RESTORE));
        Tray()->activated(QSystemTrayIcon::DoubleClick);
        Pump();
        EXPECT_TRUE(IsInTray());
        Dialog()->showMinimized();      // as without a tray, where the desktop's own list of windows brings it back
        Pump();
        Dialog()->showNormal();
        EXPECT_TRUE(Soon(IsInTray));
        Picture(Dialog(), "launch_client");
        Picture(Tray()->contextMenu(), "menu");

        FindControl<QAction>(Dialog(), COMMAND_RESTART)->trigger();
        EXPECT_FALSE(manager.Ask(Datagram(NET_REQUEST_MB_GAME_LAUNCHED)).empty());

        // Somebody takes the port in between.
        cUdpSocket thief;
        // The launch client listens on basePort itself, so the restart tries 5657, which thief
        // holds until the script ends. The Exit after it brings up no further box.
        app.basePort = 5657;
        thief.ListenUDPPort(app.basePort);
        FindControl<QAction>(Dialog(), COMMAND_RESTART)->trigger();
        FindControl<QAction>(Dialog(), COMMAND_EXIT)->trigger();
    }));
    EXPECT_THAT(s_boxes, ElementsAre(testing::_, "Server reconnected", testing::_, "Server has a connexion error"));
}

// Only here the library is loaded as the real program loads it.
TEST_F(Windows, TheRealProgramLoadsThemAndEndsOnASignal)
{
    // Without -HIDE the program loads the window library, and Qt with it; the master browser in
    // program_test.cpp must have no libQt mapped.
    cRealServer server(folder.path, {"-LC"});
    ASSERT_TRUE(server.AwaitStart()) << server.Output();
    EXPECT_THAT(ReadText("/proc/" + std::to_string(server.Id()) + "/maps"), HasSubstr("libQt6Widgets"));
    EXPECT_EQ(server.End(), 0);
}
