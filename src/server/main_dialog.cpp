/*
 * Drives the main dialog and the tray icon for each server mode. A timer calls RefreshServerPage,
 * which asks the service for its status or lists the sessions and puts the result in the windows;
 * operator commands go through a table to the functions that start, stop or question the service.
 * Both sides share app.serviceStatus, which the refresh renews and the commands use to decide
 * whether there is anything to stop or start. Slow questions run on workers in app.questions, and
 * message boxes from there are posted back to the windows' thread.
 */
#include "server/main_dialog.h"

#include "exec/core/log.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "server/application.h"
#include "server/core/clock.h"
#include "server/service.h"
#include "server/texts.h"

namespace
{
constexpr uint32_t CONSOLE_REFRESH_PERIOD = 5000;       // milliseconds
constexpr uint32_t USUAL_REFRESH_PERIOD   = 1000;       // milliseconds
constexpr int64_t  ALERT_MAIL_PAUSE       = 900;        // seconds
constexpr size_t   USER_VALUE_DISTANCE    = 20;         // blanks

// --- The tray icon

std::string TrayTip(const MarvaneApp& app)
{
    switch (app.mode)
    {
    case ModeMB: return FormatText("Master Browser Port : %u", app.basePort);
    case ModeLC: return FormatText("Launch Client Port : %u", app.basePort);
    default:     return FormatText("Total Users Connected: %d  Users Currently Online: %d", app.usersOnline.load(), app.usersOnline.load());
    }
}

void UpdateTrayIcon(MarvaneApp& app)
{
    // Every status other than SERVICE_RUNS selects the alert icon, where the mode has one.
    const T_SERVER_ICON icon = GetModeIcon(app.mode, app.serviceStatus != SERVICE_RUNS);
    if (!app.inTray)
        app.windows->RemoveTrayIcon();
    else if (app.windows->HasTrayIcon())
        app.windows->SetTrayIcon(icon);
    else
        app.windows->ShowTrayIcon(icon, TrayTip(app));
}

void SetTrayMode(MarvaneApp& app, bool minimised)
{
    // Must be set before the icon is updated, since UpdateTrayIcon reads it to choose between
    // showing and removing.
    app.inTray = minimised;
    UpdateTrayIcon(app);
    app.windows->ShowMainDialog(!minimised);
}

// The launch client has nothing to show, and would cover the game.
void Restore(MarvaneApp& app)
{
    if (app.mode != ModeLC)
        SetTrayMode(app, false);
}

// --- Refreshes

const char* AlertMail(ServerRunMode mode)
{
    return mode == ModeAS ? "mail_alert_as.txt" : mode == ModeVQ ? "mail_alert_vq.txt" : "mail_alert_lb.txt";
}

void SendAlertIfDue(MarvaneApp& app)
{
    const int64_t now = ServerClock.date();
    // After a mail at 1000, 1900 is still too early and 1901 is due. The absolute difference also
    // lets mails resume when the clock has been set far back, instead of waiting for it to catch
    // up.
    if (std::abs(now - app.lastAlert) <= ALERT_MAIL_PAUSE || !IsConsoleMode(app.mode))
        return;
    app.lastAlert = now;
    SendMail(AlertMail(app.mode));
}

// The service may hang rather than be gone, so it is stopped first, as if it had answered.
void ReviveService(MarvaneApp& app)
{
    app.serviceStatus = SERVICE_RUNS;
    StopService(app);
    app.serviceStatus = 0;
    StartService(app);
}

// The service's users are unknown until somebody asks for them.
void ShowNoUsers(MarvaneApp& app)
{
    app.windows->SetValue(VALUE_CONNECTIONS, "0");
    app.windows->SetValue(VALUE_USERS_ONLINE, "0");
}

void ShowRunningService(MarvaneApp& app, bool isBack)
{
    // Only on the change from lost to running: on every refresh it would wipe the numbers that
    // FetchUsers has shown.
    if (isBack)
        ShowNoUsers(app);
    app.windows->SetTrayIcon(GetModeIcon(app.mode, false));
    // Without an answer the last values stay on display.
    if (const std::optional<T_SERVICE_MEMORY> memory = app.console.MemInfo())
    {
        app.windows->SetValue(VALUE_FREE_MEMORY, memory->free);
        app.windows->SetValue(VALUE_USED_MEMORY, memory->used);
    }
    if (const std::optional<std::string> info = app.console.DebugInfo())
        app.windows->SetValue(VALUE_DEBUG_INFO, *info);
}

void ShowLostService(MarvaneApp& app)
{
    app.windows->SetValue(VALUE_USERS_ONLINE, GetServerText(TEXT_DISCONNECTED));
    for (const T_SERVER_CONTROL value : {VALUE_CONNECTIONS, VALUE_FREE_MEMORY, VALUE_USED_MEMORY})
        app.windows->SetValue(value, "");
    app.windows->SetTrayIcon(ICON_CONSOLE_ALERT);
}

void RefreshConsole(MarvaneApp& app)
{
    // Read before the next line overwrites it, to tell a service that has come back from one that
    // kept running.
    const bool    wasLost = app.serviceStatus != SERVICE_RUNS;
    const int32_t status  = app.serviceStatus = app.console.Status();
    // The status is already stored, but the display, the mail and the revival are all skipped.
    if (app.console.HasGivenUp())
        return;
    if (app.windows)
        status == SERVICE_RUNS ? ShowRunningService(app, wasLost) : ShowLostService(app);
    if (status == SERVICE_RUNS)
        return;

    // Only a refresh that finds no running service gets here. The first of them sends no mail; the
    // next one does.
    const bool first = app.firstRefresh.exchange(false);
    if (!app.options.autostart && !first)
        SendAlertIfDue(app);
    // A service on another machine is only watched, not restarted.
    if (app.options.autostart && app.console.IsLocal())
        ReviveService(app);
}

void RefreshSessions(MarvaneApp& app)
{
    std::vector<T_SESSION_ROW> rows;
    // The session table is shared, so it stays locked while its rows are collected.
    const std::scoped_lock     guard(app.network.sessions);
    for (const auto& [sessionId, item] : app.network.sessions.Items())
    {
        const CMBGameDesc5& game = item.description;
        rows.push_back({sessionId, game.name, AddressText(game.publicAddress, game.publicPort),
                        AddressText(game.privateAddress, game.privatePort), GetServerText(TEXT_READY)});
    }
    app.windows->SetSessions(std::move(rows));
}

void RefreshLaunchClient(MarvaneApp& app)
{
    // The first refresh only clears the flag; a later one sends the dialog to the tray. That is
    // posted, as the refresh may run outside the main thread.
    if (!app.firstRefresh.exchange(false) && !app.inTray)
        app.windows->Post([&app] { SetTrayMode(app, true); });
}

void StartRefresh(MarvaneApp& app)
{
    app.timer.StartTimer(IsConsoleMode(app.mode) ? CONSOLE_REFRESH_PERIOD : USUAL_REFRESH_PERIOD, [&app] { RefreshServerPage(app); });
}

// --- Commands

struct T_RESULT_BOX
{
    T_SERVICE_RESULT result;
    const char*      title;
    const char*      text;
};

constexpr T_RESULT_BOX RESULT_BOXES[] = {
    {SERVICE_ALREADY_RUNNING, "Connexion",    "Server connected"},
    {SERVICE_NOT_RUNNING,     "Disconnexion", "Server disconnected"},
    {SERVICE_RESTARTED,       "Reconnexion",  "Server reconnected"},
    {SERVICE_FAILED,          "Error",        "Server has a connexion error"},
};

// The icon follows the new status in any case. A result missing from the table brings up no box,
// and negative results get the error icon.
void ShowServiceResult(MarvaneApp& app, T_SERVICE_RESULT result)
{
    UpdateTrayIcon(app);
    for (const T_RESULT_BOX& box : RESULT_BOXES)
        if (box.result == result)
            ShowMessageBox(box.title, box.text, MessageButtons::Ok, result < 0 ? MessageIcon::Error : MessageIcon::Information);
}

void ForgetUsers(MarvaneApp& app)
{
    app.usersOnline = 0;
    app.windows->SetUsers({});
    app.windows->SetSessions({});
    app.windows->SetValue(VALUE_USERS_ONLINE, "0");
}

// Another machine may take half a minute to answer: its status is known from the last refresh.
void RenewStatus(MarvaneApp& app)
{
    if (IsConsoleMode(app.mode) && app.console.IsLocal())
        app.serviceStatus = app.console.Status();
}

void Start(MarvaneApp& app)
{
    RenewStatus(app);
    // A console starts only a service on its own machine, and only if its status is exactly 0.
    // Other modes go straight on.
    if (IsConsoleMode(app.mode) && (app.serviceStatus != 0 || !app.console.IsLocal()))
        return;
    // The operator expects a running service from now on, so even the first failed refresh may
    // send the alert mail.
    app.firstRefresh = false;
    StartRefresh(app);
    ShowServiceResult(app, StartService(app));
}

// Nothing when no service runs, or the operator wants to keep it.
std::optional<T_SERVICE_RESULT> OfferToStop(MarvaneApp& app)
{
    const int32_t status = app.serviceStatus;
    if (status <= 0 || ShowMessageBox("Stop Server ?", "Stop Server ?\nThis will disconnect all users!", MessageButtons::YesNo,
                                      MessageIcon::Warning) != MessageAnswer::Yes)
        return std::nullopt;
    // The refresh ends before the service does; otherwise it could find the service gone, send the
    // alert mail or start it again.
    app.timer.StopTimer();
    ForgetUsers(app);
    const T_SERVICE_RESULT result = StopService(app);
    app.serviceStatus             = 0;
    return result;
}

void Stop(MarvaneApp& app)
{
    RenewStatus(app);
    if (const std::optional<T_SERVICE_RESULT> result = OfferToStop(app))
        ShowServiceResult(app, *result);
}

void Restart(MarvaneApp& app)
{
    RenewStatus(app);
    // Asked whatever the status, unlike OfferToStop, which stays silent when nothing runs.
    if (ShowMessageBox("ReStart", "Do you really want to restart the server?", MessageButtons::OkCancel, MessageIcon::Warning) !=
        MessageAnswer::Ok)
        return;
    ForgetUsers(app);
    const T_SERVICE_RESULT result = RestartService(app);
    StartRefresh(app);      // STOP has ended it
    ShowServiceResult(app, result);
}

// Runs on a worker of app.questions. It refreshes first, so that the status tested below is fresh.
void FetchUsers(MarvaneApp& app)
{
    RefreshServerPage(app);
    if (app.serviceStatus != SERVICE_RUNS)
        return app.windows->Post([&app] { ShowServiceResult(app, SERVICE_FAILED); });

    const std::optional<T_SERVICE_USERS> users = app.console.Users();
    // The service can run and still fail to answer this question; the old list is then cleared and
    // replaced by a notice.
    if (!users)
    {
        ForgetUsers(app);
        return app.windows->SetUsers({"Server not connected"});
    }

    std::vector<std::string> lines;
    for (const auto& [name, value] : users->listed)
        lines.push_back(name + std::string(USER_VALUE_DISTANCE, ' ') + value);
    app.usersOnline = users->online;
    app.windows->SetUsers(std::move(lines));
    for (const T_SERVER_CONTROL value : {VALUE_USERS_ONLINE, VALUE_CONNECTIONS})
        app.windows->SetValue(value, std::to_string(users->online));
}

// The next press counts once this one is answered.
void Update(MarvaneApp& app)
{
    // Join(0) doesn't wait, so only finished questions are removed. One still running, including a
    // change of settings, makes this press go unheeded.
    app.questions.remove_if([](cWorker& question) { return question.Join(0); });
    if (app.questions.empty())
        app.questions.emplace_back([&app] { FetchUsers(app); });
}

void ChangeSettings(MarvaneApp& app)
{
    if (!app.windows->EditSettings())
        return;
    // The console must point to the new address before the question below goes out.
    app.console.SetHost(app.service.address);
    // The worker gets its own copy of the settings, since the operator may edit them again while
    // it runs.
    app.questions.emplace_back([&app, service = app.service]
                               { app.console.Change(service.port, service.latestVersion, service.hoursOfInactivity); });
}

void Quit(MarvaneApp& app)
{
    app.windows->Quit(0);
}

void Exit(MarvaneApp& app)
{
    // Leaving tray mode also removes the tray icon before the program ends.
    SetTrayMode(app, false);
    Quit(app);
}

struct T_COMMAND
{
    T_SERVER_CONTROL control;
    void (*perform)(MarvaneApp& app);
};

constexpr T_COMMAND COMMANDS[] = {
    {COMMAND_START, Start},             {COMMAND_STOP, Stop},       {COMMAND_RESTART, Restart}, {COMMAND_UPDATE, Update},
    {COMMAND_SETTINGS, ChangeSettings}, {COMMAND_RESTORE, Restore}, {COMMAND_QUIT, Quit},       {COMMAND_EXIT, Exit},
};

// --- Closing

bool PrepareToClose(MarvaneApp& app)
{
    // The launch manager asks its own questions. Other modes without a console ask for a plain
    // confirmation, while a console offers to stop the service and closes whatever the answer.
    if (app.launchManager)
        return app.launchManager->PrepareToClose(true);
    if (!IsConsoleMode(app.mode))
        return ShowMessageBox(GetServerText(TEXT_CAUTION), GetServerText(TEXT_ASK_QUIT), MessageButtons::OkCancel, MessageIcon::Warning) ==
               MessageAnswer::Ok;

    RenewStatus(app);
    if (const std::optional<T_SERVICE_RESULT> result = OfferToStop(app); result && result != SERVICE_NOT_RUNNING)
        ShowServiceResult(app, *result);
    return true;
}
}

T_SERVER_ICON GetModeIcon(ServerRunMode mode, bool alert)
{
    switch (mode)
    {
    case ModeMU:
    case ModeNone: return ICON_CONSOLE;
    case ModeVQ:   return alert ? ICON_CONSOLE_ALERT : ICON_CONSOLE;
    case ModeLB:   return alert ? ICON_LB_ALERT : ICON_LB;
    case ModeAS:   return alert ? ICON_AS_ALERT : ICON_AS;
    case ModeMB:   return alert ? ICON_BROWSER_ALERT : ICON_BROWSER;
    default:       return alert ? ICON_VENUE_ALERT : ICON_VENUE;
    }
}

void InitMainDialog(MarvaneApp& app)
{
    if (IsConsoleMode(app.mode))
    {
        ShowNoUsers(app);
        app.windows->SetUsers({"USERS"});
    }
    if (IsConsoleMode(app.mode) || app.mode == ModeMB)
        StartRefresh(app);
    // Comes last, so the dialog is filled before it is shown. The launch client starts in the tray
    // instead.
    SetTrayMode(app, app.mode == ModeLC);
}

void OnServerCommand(MarvaneApp& app, T_SERVER_CONTROL command)
{
    for (const T_COMMAND& known : COMMANDS)
        if (known.control == command)
            known.perform(app);
}

void OnMainDialogMinimised(MarvaneApp& app, bool minimised)
{
    if (!IsLaunchManagerMode(app.mode))
        SetTrayMode(app, minimised || app.mode == ModeLC);      // which somebody reached without a tray
}

void OnMainDialogClose(MarvaneApp& app)
{
    // Ends with 1, where the quit command ends with 0.
    if (PrepareToClose(app))
        app.windows->Quit(1);
}

void RefreshServerPage(MarvaneApp& app)
{
    // This branch needs no windows: without them the status is still checked, mails are sent and a
    // local service is revived. The other modes only have something to show, so they need windows.
    if (IsConsoleMode(app.mode) || app.mode == ModeLMADMIN)
        RefreshConsole(app);
    else if (app.mode == ModeMB && app.windows)
        RefreshSessions(app);
    else if (app.mode == ModeLC && app.windows)
        RefreshLaunchClient(app);
}
