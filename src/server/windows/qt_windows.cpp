// The library's entry: Qt's application, the mode's main dialog, the tray icon and the message boxes.
#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QMenu>
#include <QMessageBox>
#include <QPointer>
#include <QSystemTrayIcon>
#include <QTimer>
#include <clocale>
#include <mutex>
#include <thread>

#include "host/process/background.h"
#include "host/process/process.h"
#include "server/main_dialog.h"
#include "server/program.h"
#include "server/texts.h"
#include "server/windows/dialogs.h"

namespace
{
constexpr int POLL_PERIOD = 100;    // milliseconds between two looks for signals, and for what other threads have posted

struct T_MODE_WINDOW
{
    ServerRunMode mode;
    QWidget* (*make)(MarvaneApp& app);      // null when the operator turns back
};

constexpr T_MODE_WINDOW MODE_WINDOWS[] = {
    {ModeMU, MakeConsoleDialog}, {ModeLB, MakeConsoleDialog}, {ModeAS, MakeConsoleDialog},
    {ModeVQ, MakeConsoleDialog}, {ModeMB, MakeBrowserDialog}, {ModeLC, MakeLaunchClientDialog},
    {ModeLMM, MakeRemoteControl}, {ModeLMDIR, MakeDirectorDialog}, {ModeLMADMIN, MakeAdminDialog},
};

constexpr std::pair<T_SERVER_CONTROL, const char*> TRAY_MENU[] = {
    {COMMAND_START, "Start"}, {COMMAND_STOP, "Stop"}, {COMMAND_RESTART, "Restart"}, {COMMAND_RESTORE, "Restore"}, {COMMAND_EXIT, "Exit"},
};

// --- Message boxes

struct T_BOX_BUTTONS
{
    QMessageBox::StandardButton yes, no;
    MessageAnswer               yesAnswer, noAnswer;    // the second also for a box that was closed
};

constexpr T_BOX_BUTTONS BOX_BUTTONS[] = {       // by MessageButtons
    {QMessageBox::Ok,    QMessageBox::NoButton, MessageAnswer::Ok,    MessageAnswer::Ok},
    {QMessageBox::Ok,    QMessageBox::Cancel,   MessageAnswer::Ok,    MessageAnswer::Cancel},
    {QMessageBox::Yes,   QMessageBox::No,       MessageAnswer::Yes,   MessageAnswer::No},
    {QMessageBox::Retry, QMessageBox::Cancel,   MessageAnswer::Retry, MessageAnswer::Cancel},
};

constexpr QMessageBox::Icon BOX_ICONS[] = {QMessageBox::NoIcon, QMessageBox::Information, QMessageBox::Warning, QMessageBox::Critical};

MessageAnswer ShowBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    const T_BOX_BUTTONS& choice = BOX_BUTTONS[int(buttons)];
    QMessageBox          box(BOX_ICONS[int(icon)], title, text, choice.yes | choice.no, QApplication::activeWindow());
    box.setTextFormat(Qt::PlainText);
    if (QAbstractButton* cancel = box.button(QMessageBox::Cancel))
        cancel->setText(Translated("Cancel", "Annuler"));
    return box.exec() == choice.yes ? choice.yesAnswer : choice.noAnswer;
}

// --- Mouse and keyboard

// A clerk who clicks a dialog's button twice, or holds Return, means that button alone. What lies behind it must not get the second click
// or the held key: it could launch another customer's race, or sell to him.
class cInputFilter : public QObject
{
    bool eventFilter(QObject* receiver, QEvent* event) override;

    QPointer<QObject> m_clicked, m_clickedBefore;       // windows
    quint64           m_returnReleased = 0;             // when
};

// Qt announces a second click as any other, and as a double click after that. It overlooks the first repetition of a held key, which is
// released and pressed in the same moment.
bool cInputFilter::eventFilter(QObject* receiver, QEvent* event)
{
    if (!receiver->isWindowType())
        return false;
    if (event->type() == QEvent::MouseButtonPress)
        m_clickedBefore = std::exchange(m_clicked, receiver);
    if (event->type() == QEvent::MouseButtonDblClick)
        return receiver != m_clickedBefore;

    const auto* key = dynamic_cast<QKeyEvent*>(event);
    if (!key || (key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter))
        return false;
    if (key->type() == QEvent::KeyRelease)
        m_returnReleased = key->timestamp();
    return key->type() == QEvent::KeyPress && (key->isAutoRepeat() || key->timestamp() == m_returnReleased);
}

// --- The windows

class cQtWindows : public cServerWindows
{
public:
    explicit cQtWindows(MarvaneApp& app);
    ~cQtWindows() override { SetMessageBoxFunction(nullptr); }

    bool    OpenModeWindow() override;
    int32_t Run() override { return QApplication::exec(); }
    void    Quit(int32_t code) override { QApplication::exit(code); }
    bool    EditSettings() override { return RunSettingsDialog(m_dialog.get(), &m_app.service); }
    void    ShowMainDialog(bool shown) override;
    void    ShowTrayIcon(T_SERVER_ICON icon, const std::string& tip) override;
    bool    HasTrayIcon() const override { return m_tray && m_tray->isVisible(); }
    void    RemoveTrayIcon() override;

    void Post(std::function<void()> work) override;
    void SetTrayIcon(T_SERVER_ICON icon) override;
    void SetValue(T_SERVER_CONTROL control, std::string text) override;
    void SetUsers(std::vector<std::string> lines) override;
    void SetSessions(std::vector<T_SESSION_ROW> rows) override;

private:
    void Poll();
    void DeliverPosted();
    void MakeTrayIcon();

    MarvaneApp&              m_app;
    char                     m_name[8]   = "marvane";       // all that Qt sees of the command line
    char*                    m_words[2]  = {m_name};
    int                      m_wordCount = 1;
    QApplication             m_qt{m_wordCount, m_words};
    cInputFilter             m_inputFilter;
    QTimer                   m_poll;
    std::unique_ptr<QWidget> m_dialog;
    QSystemTrayIcon*         m_tray = nullptr;              // the dialog's; kept, since its own menu takes it away

    // No other thread ever calls into Qt.
    const std::thread::id              m_mainThread = std::this_thread::get_id();
    std::mutex                         m_postedLock;
    std::vector<std::function<void()>> m_posted;
};

cQtWindows::cQtWindows(MarvaneApp& app) : m_app(app)
{
    setlocale(LC_NUMERIC, "C");     // Qt has taken the user's
    QApplication::setQuitOnLastWindowClosed(false);
    m_qt.installEventFilter(&m_inputFilter);
    QApplication::setWindowIcon(DrawServerIcon(GetModeIcon(app.mode, false)));
    if (QApplication::platformName() != "offscreen")        // nobody could answer
        SetMessageBoxFunction(ShowBox);

    QObject::connect(&m_poll, &QTimer::timeout, [this] { Poll(); });
    m_poll.start(POLL_PERIOD);
}

void cQtWindows::Poll()
{
    DeliverPosted();
    if (IsTerminationRequested())
        Quit(0);
}

// As events of their own: the polling goes on while one of them asks a question.
void cQtWindows::DeliverPosted()
{
    const std::scoped_lock guard(m_postedLock);
    for (std::function<void()>& work : m_posted)
        QMetaObject::invokeMethod(&m_qt, std::move(work), Qt::QueuedConnection);
    m_posted.clear();
}

bool cQtWindows::OpenModeWindow()
{
    for (const T_MODE_WINDOW& window : MODE_WINDOWS)
        if (window.mode == m_app.mode)
            m_dialog.reset(window.make(m_app));
    return m_dialog != nullptr;
}

void cQtWindows::ShowMainDialog(bool shown)
{
    if (shown)
    {
        m_dialog->setWindowState(m_dialog->windowState() & ~Qt::WindowMinimized);
        m_dialog->show();
        m_dialog->activateWindow();
    }
    else if (QSystemTrayIcon::isSystemTrayAvailable())
        m_dialog->hide();
    else
        m_dialog->showMinimized();
}

// --- The tray icon

void cQtWindows::MakeTrayIcon()
{
    auto* menu = new QMenu(m_dialog.get());
    for (const auto& [command, text] : TRAY_MENU)
        if (command != COMMAND_RESTORE || m_app.mode != ModeLC)
            Numbered(command, menu->addAction(text, [this, command = command] { OnServerCommand(m_app, command); }));
    menu->setDefaultAction(menu->actions().first());

    m_tray = new QSystemTrayIcon(m_dialog.get());
    m_tray->setContextMenu(menu);
    QObject::connect(m_tray, &QSystemTrayIcon::activated, [this](QSystemTrayIcon::ActivationReason reason)
    {
        // Where icons are taken over the message bus, a double click is only told as the first click.
        if (reason == QSystemTrayIcon::DoubleClick || reason == QSystemTrayIcon::Trigger)
            OnServerCommand(m_app, COMMAND_RESTORE);
    });
}

void cQtWindows::ShowTrayIcon(T_SERVER_ICON icon, const std::string& tip)
{
    if (!m_tray)
        MakeTrayIcon();
    m_tray->setIcon(DrawServerIcon(icon));
    m_tray->setToolTip(QString::fromStdString(tip));
    m_tray->show();
}

void cQtWindows::RemoveTrayIcon()
{
    if (m_tray)
        m_tray->hide();
}

// --- From any thread

void cQtWindows::Post(std::function<void()> work)
{
    {
        const std::scoped_lock guard(m_postedLock);
        m_posted.push_back(std::move(work));
    }
    if (std::this_thread::get_id() == m_mainThread)
        DeliverPosted();
}

void cQtWindows::SetTrayIcon(T_SERVER_ICON icon)
{
    Post([=, this]
    {
        if (HasTrayIcon())
            m_tray->setIcon(DrawServerIcon(icon));
    });
}

void cQtWindows::SetValue(T_SERVER_CONTROL control, std::string text)
{
    Post([=, this]
    {
        if (auto* label = FindControl<QLabel>(m_dialog.get(), control))
            label->setText(QString::fromStdString(text));
    });
}

void cQtWindows::SetUsers(std::vector<std::string> lines)
{
    Post([this, lines = std::move(lines)]
    {
        auto* list = FindControl<QListWidget>(m_dialog.get(), LIST_USERS);
        if (!list)
            return;
        list->clear();
        for (const std::string& line : lines)
            list->addItem(QString::fromStdString(line));
    });
}

void cQtWindows::SetSessions(std::vector<T_SESSION_ROW> rows)
{
    Post([this, rows = std::move(rows)] { ShowSessions(m_dialog.get(), rows); });
}

// Qt aborts on a display that doesn't answer.
void EndOnFatalMessage(QtMsgType type, const QMessageLogContext&, const QString& text)
{
    WriteDebugOutput(qUtf8Printable(text + '\n'));
    if (type == QtFatalMsg)
        EndProcess(EXIT_CANNOT_START);
}
}

cServerWindows* Dll_OpenServerWindows(MarvaneApp* app)
{
    if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        return nullptr;
    const QtMessageHandler usual   = qInstallMessageHandler(EndOnFatalMessage);
    cServerWindows*        windows = new cQtWindows(*app);
    qInstallMessageHandler(usual);
    return windows;
}
