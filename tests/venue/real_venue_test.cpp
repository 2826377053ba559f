// The launch manager as a program, in a folder that was set up from the installation alone. The test works its windows; the launch
// clients and their games are processes of their own. GALLERY names a folder for pictures of the windows.
#define QT_NO_KEYWORDS

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>
#include <deque>

#include "host/process/process.h"
#include "host/settings/settings.h"
#include "server/launch_manager/venue_manager.h"
#include "server/server.h"
#include "server/windows/venue/panels.h"
#include "support/game_installation.h"
#include "support/real_server.h"
#include "support/server_scope.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
namespace fs = std::filesystem;

using T_TEXTS = std::vector<std::string>;

// A machine with the game and its launch client.
class cSimulator
{
public:
    // What the client needs must be in place before it starts: its folder, the link under which it
    // finds the game, and the game's settings. The simulator's name travels in the environment,
    // which a child process inherits, and is removed again so that no later process takes it over.
    cSimulator(const char* name, uint8_t machine)
        : m_machine(machine), m_installation(name), m_folder(m_installation.Path() + "/LaunchClient")
    {
        fs::create_directories(m_folder);
        fs::create_directories(m_installation.Path() + "/Bin");
        fs::create_symlink(BUILD_FOLDER + "/hvn", m_installation.Path() + "/Bin/Obrenn.exe");
        std::ofstream(m_folder / "Software-Pelomir-Obrenn.settings") << "Resolution=\"640x480\"\nActive Resolution=0\nRender Flags=0\n";
        setenv("HVN_HOST_NAME", name, 1);
        client.emplace(m_folder, T_TEXTS{"-LC", "-HIDE"}, machine);
        unsetenv("HVN_HOST_NAME");
        EXPECT_TRUE(client->AwaitStart());
    }

    // A game is no child of the test's, and would outlive one that fails.
    ~cSimulator() { Eventually([&] { return Ask(DEFAULT_GAME_PORT, NET_REQUEST_LM_QUIT, 0), !GameRuns(); }); }

    // The launch client is asked, not the game. Anything but a plain no counts as running, and so
    // does a client that gives no answer within the thirty seconds.
    bool GameRuns() const { return Ask(5656, NET_REQUEST_MB_GAME_LAUNCHED) != Datagram(NET_ANSWER_MB_GAME_LAUNCHED, 0); }

    // The game's description holds the name of its track.
    std::string HostedGame() const
    {
        const T_DATAGRAM answer = Ask(DEFAULT_GAME_PORT, NET_REQUEST_GAMELIST);
        return {answer.begin(), answer.end()};
    }

    std::optional<cRealServer> client;

private:
    // Sends one question and takes one answer, each time through a new socket on a port that the
    // system picks. Silence ends as an empty datagram, since a negative length is raised to 0.
    // With 0 seconds there is no real wait, which suits a request sent only for its effect, such
    // as the quit.
    T_DATAGRAM Ask(uint16_t port, T_MESSAGE_ID id, uint32_t seconds = 30) const
    {
        const T_DATAGRAM request = Datagram(id);
        T_DATAGRAM       answer(NET_MTU);
        cUdpSocket       socket;
        socket.ListenUDPPort(0);
        socket.UdpSendTo(TestAddress(m_machine), port, request.data(), request.size());
        socket.UdpWaitReadable(seconds, 0);
        answer.resize(size_t(std::max(socket.UdpReceiveFrom(nullptr, nullptr, answer.data(), answer.size()), 0)));
        return answer;
    }

    uint8_t           m_machine;
    // The folder below is built from this installation's path, and members are initialised in the
    // order of their declaration, so the two must not change places.
    cGameInstallation m_installation;
    fs::path          m_folder;
};

// --- An operator's hands and eyes

void Picture(QWidget* window)
{
    static int count = 0;
    if (const char* pictures = getenv("GALLERY"))
        window->grab().save(QString("%1/%2 %3.png").arg(pictures).arg(++count, 2, 10, QChar('0')).arg(window->windowTitle()));
}

void Click(QWidget* window, uint32_t number)
{
    auto* button = FindControl<QAbstractButton>(window, number);
    // Qt's click() does nothing on a button that is off. Without this check the test would fail
    // much later and at another place.
    EXPECT_TRUE(button->isEnabled()) << number;
    button->click();
}

void Choose(QWidget* window, uint32_t number, int entry)
{
    auto* list = FindControl<QComboBox>(window, number);
    EXPECT_TRUE(list->isEnabled() && entry < list->count()) << number;
    list->setCurrentIndex(entry);
    // Qt reports activated only for a choice the user makes. Setting the index alone would not
    // tell the window that the operator has chosen.
    Q_EMIT list->activated(entry);
}

void Type(QWidget* window, uint32_t number, const std::string& text)
{
    auto* field = FindControl<QLineEdit>(window, number);
    // With everything selected, the typed text replaces what is there. It comes as one key press
    // and passes through the field's own handling of input. An empty text types nothing, so after
    // Sell with "" the field stays as the dialog opened it.
    field->selectAll();
    QKeyEvent keys(QEvent::KeyPress, 0, Qt::NoModifier, text.c_str());
    QApplication::sendEvent(field, &keys);
}

void TurnWheelOver(QWidget* window, uint32_t number)
{
    QWheelEvent turn({}, {}, {}, {0, 120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(FindControl<QWidget>(window, number), &turn);
}

// The repetition of a key that was pressed elsewhere.
void HoldReturnOn(QWidget* window, QWidget* button)
{
    button->setFocus();
    QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", true);
    QApplication::sendEvent(window->windowHandle(), &key);
}

void Select(QWidget* window, uint32_t number, int row)
{
    auto* list = FindControl<QTreeWidget>(window, number);
    list->setCurrentItem(list->topLevelItem(row));
}

T_TEXTS Rows(QWidget* window, uint32_t number)
{
    const auto* list = FindControl<QTreeWidget>(window, number);
    T_TEXTS     rows(size_t(list->topLevelItemCount()));
    for (size_t row = 0; row < rows.size(); ++row)
        for (int column = 0; column < list->columnCount(); ++column)
            rows[row].append(column ? "|" : "").append(list->topLevelItem(int(row))->text(column).toStdString());
    return rows;
}

template <class T_PANEL = cSimulatorPanel>
QWidget* Panel(QWidget* window, size_t number = 0)
{
    // The cast is tested first, so number counts down only at boxes of the wanted type. With
    // number 1 the first match leaves 0 and the second is returned; too few matches give null.
    for (QGroupBox* box : window->findChildren<QGroupBox*>())
        if (dynamic_cast<T_PANEL*>(box) && number-- == 0)
            return box;
    return nullptr;
}

std::string Label(QWidget* panel, uint32_t number) { return FindControl<QLabel>(panel, number)->text().toStdString(); }
std::string State(QWidget* panel) { return Label(panel, 1514); }
std::string Time(QWidget* panel) { return Label(panel, 1510); }
bool        IsOn(QWidget* window, uint32_t number) { return FindControl<QWidget>(window, number)->isEnabled(); }

// A game with sanitizers, on a busy machine, takes minutes to load.
bool Soon(const std::function<bool()>& condition)
{
    // The windows live in this very thread, so each look at the condition has to let them handle
    // their events first, or they would stand still while the test waits for them.
    for (int round = 0; round < 8; ++round)
        if (Eventually([&] { return QApplication::processEvents(), condition(); }))
            return true;
    return false;
}

// Two timers work the program while its own loop runs. One starts the script when the main window
// is ready. A click that opens a small dialog holds the script up until the dialog closes, so the
// other timer fills it in with the next prepared entry. InDialog must therefore be called before
// that click.
class RealVenue : public testing::Test
{
protected:
    using T_SCRIPT = std::function<void(QWidget*)>;

    RealVenue()
    {
        fs::create_directory_symlink(INSTALLATION_FOLDER + "/System", folder.path / "System");
        folder.Write("Software-Pelomir-LaunchManager.settings", "Language=1033");       // by hand, without the line's end
        EXPECT_EQ(cChildProcess(folder.path, {SOURCE_FOLDER + "/data/venue/set_up"}).Wait(), 0);
    }

    // The script gets the mode's window. Unless it ends the program, the window is closed after it.
    int32_t Run(const char* mode, const T_SCRIPT& script)
    {
        MarvaneApp program;
        // This points to a local of Run, so Venue() is for use inside a script and not after Run
        // has returned.
        app = &program, s_test = this, m_script = script;
        return MarvaneMain(program, {mode}, [](MarvaneApp* app)
        {
            cServerWindows* windows = Dll_OpenServerWindows(app);
            // The text is kept and the answer is OK at once, so no message can hold up a script,
            // and a test can check afterwards what was asked.
            SetMessageBoxFunction([](const char*, const char* text, MessageButtons, MessageIcon)
                                  { return s_test->boxes.push_back(text), MessageAnswer::Ok; });
            for (const auto look : {&RealVenue::FillDialog, &RealVenue::StartScript})
            {
                auto* timer = new QTimer(qApp);
                QObject::connect(timer, &QTimer::timeout, [look] { (s_test->*look)(); });
                timer->start(10);
            }
            return windows;
        });
    }

    // For the next small dialog that opens, before its OK.
    void InDialog(T_SCRIPT script) { m_dialogs.push_back(std::move(script)); }

    void GivePassword(const std::string& whose)
    {
        // In the file the name is followed by two other characters and then by the twelve of the
        // password. They are read now but typed only when the dialog opens.
        const std::string passwords = folder.Read("first_passwords.txt");
        InDialog([=](QWidget* dialog) { Type(dialog, 1108, passwords.substr(passwords.find(whose) + whose.size() + 2, 12)); });
    }

    // For two simulators that are running. One type, and the formula "Ten".
    void SetUpAsDirector()
    {
        GivePassword("Director");
        Run("-LMDIR", [&](QWidget* window)
        {
            // A try that finds fewer than two simulators starts another search, and the comma
            // makes that try false. Both must be listed before they can be given their type.
            ASSERT_TRUE(Soon([&] { return Rows(window, 1049).size() == 2 || (Click(window, 134), false); }));
            InDialog([](QWidget* dialog) { Type(dialog, 1132, "Seat"); });
            Click(window, 128);
            InDialog([](QWidget* dialog) { Type(dialog, 1131, "Ten"), Type(dialog, 1610, "10"); });
            Click(window, 129);
            for (const int row : {0, 1})
            {
                Select(window, 1049, row);
                InDialog([](QWidget* dialog) { Click(dialog, 1175); });
                Click(window, 135);
            }
            Click(window, 1170);
            EXPECT_THAT(Rows(window, 1049), ElementsAre(HasSubstr("SimA|Seat|Connect"), HasSubstr("SimB|Seat|Connect")));
            EXPECT_THAT(Rows(window, 1126), ElementsAre(testing::StartsWith("Ten|10 mn|10 ")));
            Picture(window);
            Click(window, 1);
        });
    }

    void Sell(QWidget* panel, const char* nickname, int formula = 0)
    {
        InDialog([=](QWidget* dialog) { Type(dialog, 1155, nickname), FindControl<QComboBox>(dialog, 1169)->setCurrentIndex(formula); });
        Click(panel, 1125);
    }

    T_VENUE& Venue() { return VenueManagerOf(*app).venue; }

    // SimB is started first and has the lower machine number. The lists that show SimA on top
    // therefore do not simply follow the order of the start.
    cSimulator    simB{"SimB", 2}, simA{"SimA", 3};
    cServerFolder folder;
    MarvaneApp*   app = nullptr;
    T_TEXTS       boxes;

private:
    void FillDialog()
    {
        QWidget* dialog = QApplication::activeModalWidget();
        if (!dialog)
            return;
        // A dialog that no script has prepared for is a failure. It is cancelled all the same,
        // because an open modal dialog would keep the program from going on.
        EXPECT_FALSE(m_dialogs.empty()) << qUtf8Printable(dialog->windowTitle());
        if (m_dialogs.empty())
            return Click(dialog, 2);
        m_dialogs.front()(dialog);
        m_dialogs.pop_front();
        Picture(dialog);
        Click(dialog, 1);
    }

    // The director's window is ready once it has looked for simulators.
    void StartScript()
    {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (m_script && dynamic_cast<cMainDialog*>(window) && (app->mode != ModeLMDIR || IsOn(window, 134)))
            {
                // The timer goes on firing, so the script is taken out before it runs and cannot
                // start a second time.
                std::exchange(m_script, {})(window);
                window->close();
            }
    }

    inline static RealVenue* s_test;

    T_SCRIPT             m_script;
    std::deque<T_SCRIPT> m_dialogs;
};
}

TEST_F(RealVenue, SellsASessionAndAGroupRace)
{
    SetUpAsDirector();
    Run("-LMM", [&](QWidget* window)
    {
        QWidget *a = Panel(window, 0), *b = Panel(window, 1), *multi = Panel<cMultiplayerPanel>(window);
        ASSERT_TRUE(Soon([&] { return State(a) == "Ready" && State(b) == "Ready"; }));

        // Shorter than the director can make one.
        Venue().catalogue.AddSessionType({"Taste", 1, {2}});
        Sell(a, "Jo Ann", 1);
        TurnWheelOver(a, 1150);
        EXPECT_EQ(FindControl<QComboBox>(a, 1150)->currentText().toStdString(), "Jo Ann") << "who scrolls past her leaves her there";
        Choose(a, 1107, 0);
        FindControl<QWidget>(a, 1110)->setFocus();
        const QPoint place = a->mapTo(window, QPoint());
        Click(a, 1110);
        EXPECT_EQ(State(a) + ' ' + Time(a), "Loading 00'02");
        EXPECT_FALSE(b->isAncestorOf(window->focusWidget())) << "the next Return would sell at the next panel";
        EXPECT_EQ(a->mapTo(window, QPoint()), place) << "the next click would meet the next panel's button";
        ASSERT_TRUE(Soon([&] { return State(a) == "Race" && Time(a) == "00'00"; }));

        Sell(a, "");
        Click(a, 1121);
        ASSERT_TRUE(Soon([&] { return Time(a).starts_with("09'"); }));
        Picture(window);

        Type(multi, 1177, "a");
        std::string shown;
        int64_t     since = 0;
        EXPECT_TRUE(Soon([&]
        {
            // Here since is the moment of the last change. The exchange stores the time now shown
            // and hands back the one before: if they are equal, since stays, otherwise it starts
            // again. Only a clock that has stood for more than three seconds passes as paused.
            since = std::exchange(shown, Time(a)) == Time(a) ? since : GetSecondsSince1970();
            return GetSecondsSince1970() > since + 3 && State(a) == "Race" && shown != "00'00";
        }));
        Click(a, 1124);
        EXPECT_THAT(Rows(multi, 1051), ElementsAre("Jo Ann|" + shown));
        ASSERT_TRUE(Soon([&] { return IsOn(a, 1110) && !simA.GameRuns(); }));

        auto* simulators = FindControl<QTreeWidget>(multi, 1049);
        simulators->selectAll();
        Click(multi, 1111);
        EXPECT_THAT(std::exchange(boxes, {}), ElementsAre(HasSubstr("SimB")));
        Sell(b, "Bob ");
        EXPECT_EQ(FindControl<QComboBox>(b, 1150)->currentText().toStdString(), "Bob") << "nobody could tell him from another Bob";
        HoldReturnOn(window, FindControl<QWidget>(b, 1125));
        EXPECT_THAT(boxes, IsEmpty()) << "a key that is still held offers no time at the next panel";
        Choose(multi, 1107, 0);
        Choose(multi, 1101, 1);
        EXPECT_EQ(simulators->selectedItems().size(), 2) << "the next press would take everybody";
        Click(multi, 1111);
        EXPECT_THAT(simulators->selectedItems(), IsEmpty());
        // Times compare correctly as text because minutes and seconds have two digits each. Jo Ann
        // must go on with less than the paused clock showed, not with a fresh ten minutes.
        ASSERT_TRUE(Soon([&] { return Time(a) < shown && Time(b).starts_with("09'") && State(a) == "Race" && State(b) == "Race"; }));
        EXPECT_THAT(Rows(multi, 1049), ElementsAre("SimA|Race (H1)", "SimB|Race (C1)"));
        EXPECT_THAT(simA.HostedGame(), HasSubstr(FindControl<QComboBox>(multi, 1101)->currentText().toStdString()));
        Picture(window);
        Click(multi, 1124);
        EXPECT_TRUE(Soon([&] { return !simA.GameRuns() && !simB.GameRuns(); }));

        // The sales gave 2 + 600 + 600 = 1202 seconds. What was raced stands in the launches and
        // the rest in the players' credit, so another sum would mean that time was lost or counted
        // twice on the way.
        uint32_t held = 0;
        for (const cPlayer& player : Venue().players)
            held += player.credit[0];
        for (const cLaunchRecord& launch : Venue().launches)
            held += launch.duration;
        EXPECT_EQ(held, 1202u);
        // One Taste at 1 and two of Ten at 10 make the 21 in the report.
        Click(multi, 1176);
        EXPECT_THAT(folder.Read("logs/CreditDay.html"), HasSubstr(">21 $<"));

        Click(multi, 1076);
        for (cSimulator* simulator : {&simA, &simB})
            EXPECT_TRUE(Soon([&] { return simulator->client->Output().find("shut down") != std::string::npos; }));

        // The desk is gone before this game can hear it.
        ASSERT_TRUE(Soon([&] { return IsOn(a, 1110); }));
        Click(a, 1110);
        EXPECT_TRUE(Soon([&] { return simA.GameRuns(); }));
    });
    // Run has returned and the desk with it, yet the game launched last must still come to its
    // end.
    EXPECT_TRUE(Soon([&] { return !simA.GameRuns(); }));
    EXPECT_THAT(boxes, ElementsAre("Shutdown all simulators ?", "Are you sure you want to quit ?"));
}

TEST_F(RealVenue, InFrenchTheAdministratorsLocksReachThePanels)
{
    // Saved before the first Run, so that the program starts in French. The helpers find controls
    // by number and not by caption, so the director's set-up works unchanged.
    cHostSettings settings(LAUNCH_MANAGER_SETTINGS);
    settings.SetNumber("Language", LANGUAGE_ID_FRENCH);
    settings.Save();
    SetUpAsDirector();

    // A password that belongs to another mode must end the program before its window opens. The
    // script reports a failure if it is ever run.
    GivePassword("Director");
    EXPECT_EQ(Run("-LMADMIN", [](QWidget*) { ADD_FAILURE(); }), 0);
    EXPECT_THAT(boxes, ElementsAre("Mauvais mot de passe"));

    GivePassword("Administrator");
    Run("-LMADMIN", [&](QWidget* window)
    {
        Select(window, 1140, 0);
        Click(window, 1052);
        EXPECT_THAT(Rows(window, 1138), ElementsAre("02 - Trucks"));
        Select(window, 1138, 0);
        Click(window, 1148);
        // This choice becomes a lock: the operator's panel must show 5 in the same control and
        // keep it switched off.
        Choose(window, 1106, 5);
        Picture(window);
        Click(window, 1);
    });

    Run("-LMULTI", [&](QWidget* window)
    {
        QWidget* panel = Panel(window);
        ASSERT_TRUE(Soon([&] { return State(panel) == "Prêt"; }));
        // Zoe is sold to first, and É has a higher character code than Z, yet Éléonore must head
        // the list, as a reader of French expects. Her nickname is cut after ten characters.
        Sell(Panel(window, 1), "Zoe");
        Sell(panel, "Éléonore-Marie");
        EXPECT_THAT(Rows(window, 1051), ElementsAre("Éléonore-M|10'00", "Zoe|10'00"));
        EXPECT_EQ(FindControl<QComboBox>(panel, 1106)->currentText(), "5");
        EXPECT_TRUE(IsOn(panel, 1107) && !IsOn(panel, 1106));
        Picture(window);
    });
}
