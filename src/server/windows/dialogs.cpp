/*
 * Builds the console, browser and launch client windows, and runs the settings dialog. Controls
 * are tied to the rest of the program by number: Numbered stores it as the object name and
 * FindControl looks it up again, so a number has to be unique within its window. What the operator
 * does goes out through OnServerCommand and the OnMainDialog functions, while texts and rows come
 * in later from cQtWindows, on Qt's thread. The Make functions return a window without a parent,
 * which the caller owns; its layouts and controls go with it.
 */
#include "server/windows/dialogs.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QTreeWidget>

#include "server/application.h"
#include "server/main_dialog.h"
#include "server/texts.h"

// --- Every main dialog

cMainDialog::cMainDialog(MarvaneApp& app, const char* title) : m_app(app)
{
    setWindowTitle(title);
}

// Qt hides a window whose close event is accepted. Ignoring it leaves the window as it is, so that
// OnMainDialogClose alone settles what happens.
void cMainDialog::closeEvent(QCloseEvent* event)
{
    event->ignore();
    OnMainDialogClose(m_app);
}

// Told afterwards: a window that is hidden in the midst of this event comes back empty.
void cMainDialog::changeEvent(QEvent* event)
{
    QWidget::changeEvent(event);
    // Only a change of the minimised state counts: maximising a normal window compares false with
    // false and posts nothing. The posted work asks isMinimized() again when it runs, and so
    // reports the state of that moment, not of this event.
    if (event->type() == QEvent::WindowStateChange &&
        static_cast<QWindowStateChangeEvent*>(event)->oldState().testFlag(Qt::WindowMinimized) != isMinimized())
        m_app.windows->Post([this] { OnMainDialogMinimised(m_app, isMinimized()); });
}

// --- The console

namespace
{
struct T_NAMED_CONTROL
{
    T_SERVER_CONTROL number;
    const char*      text;
};

// The order here is the order in the window, from top to bottom.
constexpr T_NAMED_CONTROL CONSOLE_BUTTONS[] = {
    {COMMAND_START, "START"},   {COMMAND_STOP, "STOP"}, {COMMAND_RESTART, "ReStart"}, {COMMAND_UPDATE, "UPDATE"},
    {COMMAND_SETTINGS, "Change Server Settings"},       {COMMAND_VIEW_LOG, "View Log File"},
};

constexpr T_NAMED_CONTROL CONSOLE_VALUES[] = {
    {VALUE_CONNECTIONS, "Total Connections :"}, {VALUE_USERS_ONLINE, "Users Online :"}, {VALUE_FREE_MEMORY, "Free Mem :"},
    {VALUE_USED_MEMORY, "Used Mem :"},          {VALUE_DEBUG_INFO, "Debug info :"},
};

// The buttons have no parent yet. They get the dialog as theirs when MakeConsoleDialog adds this
// column to its grid.
QLayout* MakeConsoleButtons(MarvaneApp& app)
{
    auto* column = new QVBoxLayout;
    for (const T_NAMED_CONTROL& control : CONSOLE_BUTTONS)
    {
        auto* button = Numbered(control.number, new QPushButton(control.text));
        button->setEnabled(control.number != COMMAND_VIEW_LOG);     // the service keeps its log to itself
        // The application is held by reference and must outlive the button; the table's entry is
        // copied.
        QObject::connect(button, &QPushButton::clicked, [&app, control] { OnServerCommand(app, control.number); });
        // The stretch above this button pushes it and the one after it to the bottom of the
        // column.
        if (control.number == COMMAND_SETTINGS)
            column->addStretch();
        column->addWidget(button);
    }
    return column;
}

// The service's texts are no markup, and don't decide how wide the window is.
QLayout* MakeConsoleValues()
{
    auto* form = new QFormLayout;
    for (const T_NAMED_CONTROL& control : CONSOLE_VALUES)
    {
        // Empty until cQtWindows::SetValue finds the label by this number.
        auto* value = Numbered(control.number, new QLabel);
        value->setTextFormat(Qt::PlainText);
        // With its width hint ignored, a long text wraps within the width the form has, instead of
        // widening the window.
        value->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        value->setWordWrap(true);
        form->addRow(control.text, value);
    }
    return form;
}
}

QWidget* MakeConsoleDialog(MarvaneApp& app)
{
    auto* dialog = new cMainDialog(app, "Server Console");
    auto* grid   = new QGridLayout(dialog);
    grid->addWidget(Numbered(LIST_USERS, new QListWidget), 0, 0);
    grid->addLayout(MakeConsoleButtons(app), 0, 1);
    grid->addLayout(MakeConsoleValues(), 1, 0, 1, 2);
    // Column 0 and row 0 take all the extra room, so the list of users grows with the window while
    // the buttons and values keep their size.
    grid->setColumnStretch(0, 1);
    grid->setRowStretch(0, 1);
    dialog->resize(560, 420);
    return dialog;
}

// --- The service's settings

namespace
{
// The member pointer lets one table serve both ways: RunSettingsDialog reads each setting through
// it to fill the edit, and writes the edit's text back through it. An entry with box 0 gets no
// check box, and its edit can be changed at once.
struct T_SETTING_EDIT
{
    uint32_t                         number;
    const char*                      label;
    std::string T_OUTSIDE_SERVICE::* value;
    uint32_t                         box = 0;       // above it, without whose tick it can't be changed
    const char*                      boxText = nullptr;
};

constexpr T_SETTING_EDIT SETTING_EDITS[] = {
    {1045, "Adress : ",                      &T_OUTSIDE_SERVICE::address},
    {1047, "Listening IP : ",                &T_OUTSIDE_SERVICE::listeningAddress},
    {1036, "Port Number : ",                 &T_OUTSIDE_SERVICE::port},
    {1040, "Latest Version : ",              &T_OUTSIDE_SERVICE::latestVersion,     1038, "Force Users to use Latest Version"},
    {1043, "After # Hours of Inactivity : ", &T_OUTSIDE_SERVICE::hoursOfInactivity, 1041, "Delete Inactive Users"},
};

void AddSetting(QFormLayout* form, const T_SETTING_EDIT& setting, const std::string& value)
{
    auto* edit = Numbered(setting.number, new QLineEdit(QString::fromStdString(value)));
    if (setting.box)
    {
        auto* box = Numbered(setting.box, new QCheckBox(setting.boxText));
        // The signal comes only when the tick changes, and the box starts without one. The edit
        // must therefore be disabled by hand to match it.
        QObject::connect(box, &QCheckBox::toggled, edit, &QWidget::setEnabled);
        edit->setEnabled(false);
        form->addRow(box);
    }
    form->addRow(setting.label, edit);
}

// The console always goes to the tray: the box only says so.
QWidget* MakeTrayBox()
{
    auto* box = Numbered(1037, new QCheckBox("Minimize to System Tray"));
    box->setChecked(true);
    box->setEnabled(false);
    return box;
}
}

// The settings aren't touched until the dialog is accepted, so Cancel or closing it leaves them as
// they were. The dialog lives on the stack and takes its controls with it, which is why the texts
// are read before the return.
bool RunSettingsDialog(QWidget* owner, T_OUTSIDE_SERVICE* settings)
{
    QDialog dialog(owner);
    dialog.setWindowTitle("Settings");
    auto* form = new QFormLayout(&dialog);
    for (const T_SETTING_EDIT& setting : SETTING_EDITS)
        AddSetting(form, setting, settings->*setting.value);
    form->addRow(MakeTrayBox());

    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    form->addRow(buttons);
    if (dialog.exec() != QDialog::Accepted)
        return false;

    // The ticks aren't stored, only the texts. An edit that stayed disabled gives back the text it
    // was opened with.
    for (const T_SETTING_EDIT& setting : SETTING_EDITS)
        settings->*setting.value = FindControl<QLineEdit>(&dialog, setting.number)->text().toStdString();
    return true;
}

// --- The master browser

QWidget* MakeBrowserDialog(MarvaneApp& app)
{
    auto* list = Numbered(LIST_SESSIONS, new QTreeWidget);
    list->setHeaderLabels({GetServerText(TEXT_COMPUTER_NAME), "Public IP/Port", "Private IP/Port", GetServerText(TEXT_STATE)});
    list->setRootIsDecorated(false);
    list->setUniformRowHeights(true);
    // Room for the longest IPv4 address and port, with two spaces to spare, in the list's own
    // font. The first three columns get this width, and the last one takes what is left.
    const int width = list->fontMetrics().horizontalAdvance("255.255.255.255:65535  ");
    for (const int column : {0, 1, 2})
        list->setColumnWidth(column, width);

    auto* dialog = new cMainDialog(app, "masterbrowser");
    auto* group  = new QGroupBox("Session List");
    (new QVBoxLayout(group))->addWidget(list);
    (new QVBoxLayout(dialog))->addWidget(group);
    dialog->resize(4 * width + 20, 400);
    return dialog;
}

// Merges the rows into the list in one pass. Both have to ascend by sessionId, or items that
// should stay are removed and made anew, without their selection. With 1, 2, 4 in the list and
// rows 2, 3, 4, item 1 is deleted, 2 stays, 3 is inserted before 4, and 4 stays.
void ShowSessions(QWidget* dialog, const std::vector<T_SESSION_ROW>& rows)
{
    // Null when there is no dialog, or when it is one without this list.
    QTreeWidget* list = FindControl<QTreeWidget>(dialog, LIST_SESSIONS);
    if (!list)
        return;
    // Needs a place within the list, so both conditions below compare with the count first.
    const auto idAt = [=](int place) { return list->topLevelItem(place)->data(0, Qt::UserRole).toUInt(); };

    int place = 0;
    for (const T_SESSION_ROW& row : rows)
    {
        // The next item moves up into the same place, so the place doesn't advance. Taking an item
        // out hands it over to the caller, who must delete it.
        while (place < list->topLevelItemCount() && idAt(place) < row.sessionId)
            delete list->takeTopLevelItem(place);
        if (place == list->topLevelItemCount() || idAt(place) != row.sessionId)
            list->insertTopLevelItem(place, new QTreeWidgetItem);

        // Kept or new, the item here now belongs to this row. Its texts are written in both cases,
        // since a kept session may have changed its state.
        QTreeWidgetItem* item = list->topLevelItem(place++);
        item->setData(0, Qt::UserRole, row.sessionId);
        for (int column = 0; const std::string* text : {&row.name, &row.publicEnd, &row.privateEnd, &row.state})
            item->setText(column++, QString::fromStdString(*text));
    }
    // What is left has no row any more. Without any rows this empties the list.
    while (place < list->topLevelItemCount())
        delete list->takeTopLevelItem(place);
}

// --- The launch client

namespace
{
class cPictureDialog : public cMainDialog
{
public:
    using cMainDialog::cMainDialog;

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        DrawLaunchClientPicture(&painter, rect());
    }
};
}

QWidget* MakeLaunchClientDialog(MarvaneApp& app)
{
    auto* dialog = new cPictureDialog(app, "Launch Client");
    dialog->setWindowFlag(Qt::FramelessWindowHint);
    // The whole screen, including what a taskbar would reserve.
    dialog->setGeometry(dialog->screen()->geometry());
    return dialog;
}
