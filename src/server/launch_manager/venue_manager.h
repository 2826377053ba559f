// The venue in the real program: its desk is the server's clock and socket, and the operator's windows.
#pragma once

#include <functional>

#include "server/launch_manager/hosts.h"
#include "server/launch_manager/launch_manager.h"
#include "server/launch_manager/venue.h"

// What the window with the panels does for it.
struct T_PANELS_WINDOW
{
    std::function<void()>                                show;      // anything may have changed
    std::function<std::optional<T_SALE>(const T_OFFER&)> askSale;
};

class cVenueManager : public cLaunchManager, private cVenueDesk
{
public:
    explicit cVenueManager(MarvaneApp& app);

    void StartRefresh(T_PANELS_WINDOW window);      // which must live as long as the main loop runs

    T_VENUE venue;

private:
    void OnMessage(const T_ENDPOINT& sender, CNetObject* message) override;
    bool PrepareToClose(bool mayAsk) override;
    void Leave() override;

    int64_t               Now() const override;
    void                  Send(const T_ENDPOINT& to, const CNetObject& message) override;
    void                  Tell(const std::string& text, T_SERVER_TEXT caption) override;
    bool                  Ask(const std::string& text, T_SERVER_TEXT caption) override;
    std::optional<T_SALE> AskSale(const T_OFFER& offer) override { return m_window->askSale(offer); }
    void                  ShowReport(const std::string& path) override;

    void Post(std::function<void()> work);          // to the main thread, if the panels are at work by then

    MarvaneApp&                    m_app;
    cSimulatorRequests             m_requests;
    std::optional<T_PANELS_WINDOW> m_window;
    bool                           m_closed = false;
};

cVenueManager& VenueManagerOf(MarvaneApp& app);
