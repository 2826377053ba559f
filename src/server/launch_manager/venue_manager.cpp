/*
 * Ties the launch manager to the running server. Network messages and timer ticks are queued
 * through Post to the window's thread, where they work on the venue, and the panels are then shown
 * again. In the other direction the venue reaches the clock, the socket and the message boxes
 * through the desk methods. Queued work counts only after StartRefresh has supplied a window and
 * until closing is settled.
 */
#include "server/launch_manager/venue_manager.h"

#include "host/files/files.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "server/application.h"
#include "server/core/clock.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/refresh.h"
#include "server/launch_manager/simulator_control.h"
#include "server/launch_manager/venue_files.h"

cVenueManager::cVenueManager(MarvaneApp& app)
    : venue{.desk = *this, .hosts = app.network.sessions, .clientPort = app.basePort, .firstCabinet = app.options.firstCabinet}, m_app(app)
{
    LoadVenue(venue, app.options.category);
}

void cVenueManager::StartRefresh(T_PANELS_WINDOW window)
{
    m_window = std::move(window);
    m_app.timer.StartTimer(VENUE_REFRESH_PERIOD, [this] { Post([this] { RefreshLaunchManager(venue); }); });
}

void cVenueManager::Post(std::function<void()> work)
{
    if (!m_app.windows)
        return;
    m_app.windows->Post([this, work = std::move(work)]
    {
        // Checked when the work runs, not when it is posted, since closing may be settled in
        // between.
        if (!m_window || m_closed)
            return;
        work();
        m_window->show();
    });
}

// --- For the program

void cVenueManager::OnMessage(const T_ENDPOINT& sender, CNetObject* message)
{
    if (OnSimulatorAnswer(venue.hosts, sender, message) || !m_requests.Accepts(venue.hosts, sender, *message))
        return;
    // The work may run after this method has returned, so it owns a copy of the bytes and builds
    // the request anew around it.
    Post([this, sender, bytes = std::vector(message->Bytes().begin(), message->Bytes().end())]
    {
        CNetObject request;
        request.AttachBuffer(bytes.data(), bytes.size());
        OnSimulatorRequest(venue, sender, &request);
    });
}

// Director and administrator leave without a question, and save only when they say so.
bool cVenueManager::PrepareToClose(bool mayAsk)
{
    // Once closed, or without a window, the answer is yes and no question comes up again.
    m_closed = m_closed || !m_window || CloseLaunchManager(venue, mayAsk);
    return m_closed;
}

void cVenueManager::Leave()
{
    m_closed = true;
    if (m_window)
        SaveVenue(venue);
}

// --- For the venue

int64_t cVenueManager::Now() const
{
    return ServerClock.date();
}

void cVenueManager::Send(const T_ENDPOINT& to, const CNetObject& message)
{
    m_app.network.Send(to, message);
}

void cVenueManager::Tell(const std::string& text, T_SERVER_TEXT caption)
{
    const MessageIcon icon = caption == TEXT_ERROR ? MessageIcon::Error : MessageIcon::Warning;
    ShowMessageBox(GetServerText(caption), text.c_str(), MessageButtons::Ok, icon);
}

bool cVenueManager::Ask(const std::string& text, T_SERVER_TEXT caption)
{
    return ShowMessageBox(GetServerText(caption), text.c_str(), MessageButtons::OkCancel, MessageIcon::Warning) == MessageAnswer::Ok;
}

void cVenueManager::ShowReport(const std::string& path)
{
    const std::string file = ToHostPath(path.c_str());
    if (!OpenInBrowser(file.c_str()))
        Tell(Translated("No browser could be started for ", "Aucun navigateur n'a pu ouvrir ") + file, TEXT_ERROR);
}

std::unique_ptr<cLaunchManager> OpenLaunchManager(MarvaneApp& app)
{
    return std::make_unique<cVenueManager>(app);
}

cVenueManager& VenueManagerOf(MarvaneApp& app)
{
    // The cast is unchecked: app.launchManager must hold what OpenLaunchManager made.
    return static_cast<cVenueManager&>(*app.launchManager);
}
