// The dialogs of all modes. A control's object name is its number.
#pragma once

#include <QIcon>
#include <QWidget>

#include "server/server_windows.h"

struct T_OUTSIDE_SERVICE;

// The main window of a mode: closing and minimising it are the program's to decide.
class cMainDialog : public QWidget
{
public:
    cMainDialog(MarvaneApp& app, const char* title);

protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    MarvaneApp& m_app;
};

template <class T_CONTROL>
T_CONTROL* Numbered(uint32_t number, T_CONTROL* control)
{
    control->setObjectName(QString::number(number));
    return control;
}

template <class T_CONTROL>
T_CONTROL* FindControl(const QObject* window, uint32_t number)
{
    return window ? window->findChild<T_CONTROL*>(QString::number(number)) : nullptr;
}

QWidget* MakeConsoleDialog(MarvaneApp& app);
QWidget* MakeBrowserDialog(MarvaneApp& app);
QWidget* MakeLaunchClientDialog(MarvaneApp& app);
bool     RunSettingsDialog(QWidget* owner, T_OUTSIDE_SERVICE* settings);      // true for OK, which stores them

// Rows that stay keep their place and selection.
void ShowSessions(QWidget* dialog, const std::vector<T_SESSION_ROW>& rows);

// --- venue/: those of a launch manager. The last two ask for their password, and are null without it.
QWidget* MakeRemoteControl(MarvaneApp& app);
QWidget* MakeDirectorDialog(MarvaneApp& app);
QWidget* MakeAdminDialog(MarvaneApp& app);

// --- pictures.cpp
QIcon DrawServerIcon(T_SERVER_ICON icon);
void  DrawLaunchClientPicture(QPainter* painter, const QRectF& area);
