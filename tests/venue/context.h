// A venue whose time, simulators and operator the test plays. Its files are real.
//
//     cVenueScene scene;                  three connected cabinets: SimA and SimB of type 0, SimC of type 1
//     scene.Sell(0, "Ann");               ten minutes for a new player at the first panel
//     LaunchSolo(scene, scene[0]);
//     scene.Pass(65);                     seconds, each with a refresh and the machines' answers
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>

#include "server/launch_manager/credits.h"
#include "server/launch_manager/group.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/panel.h"
#include "server/launch_manager/players.h"
#include "server/launch_manager/reports.h"
#include "server/launch_manager/simulator_control.h"
#include "server/launch_manager/venue_files.h"
#include "support/exec_scope.h"
#include "support/server_scope.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

using T_TEXTS = std::vector<std::string>;

// A launch client, and the game that it starts.
struct T_MACHINE
{
    static constexpr uint32_t LOADING_TIME = 5;     // seconds, in which the game answers nothing

    std::string name;
    uint32_t    address;
    bool        isOn     = true;
    bool        hasCable = true;
    bool        launches = true;
    bool        gameRuns = false, paused = false;
    uint32_t    loading = 0, timeLeft = 0;
    uint32_t    played  = 0;        // seconds, of all games but demos
    bool        isDemo  = false;
    T_TEXTS     heard;              // all but the refresh's questions
};

// A report's cells with "|" between them, a line a row and "-" between tables.
T_TEXTS ReportRows(const std::string& page);

class cVenueScene : public cVenueDesk
{
public:
    static constexpr uint32_t TEN_MINUTES = 0, ONE_MINUTE = 1;      // the formulas; the first gives 15 minutes on type 1

    explicit cVenueScene(uint32_t cashierFlags = 0);

    operator T_VENUE&() { return *venue; }
    cSimulatorSlot& operator[](uint32_t slot) { return venue->slots[slot]; }

    void Open(uint32_t firstCabinet = 0);       // as after a crash: from the files alone
    void Pass(uint32_t seconds);
    void Sell(uint32_t panel, const std::string& nickname, uint32_t formula = TEN_MINUTES);     // to the panel's player if it has one
    void Race(uint32_t panel, uint32_t seconds);                                                // launches, and plays so long
    void Receive(uint32_t address, const T_DATAGRAM& datagram, uint16_t port = DEFAULT_GAME_PORT);

    uint32_t Credit(const char* nickname, uint32_t type = 0) { return FindPlayer(*venue, nickname)->credit[type]; }
    T_TEXTS  Heard(uint32_t machine) { return std::exchange(machines[machine].heard, {}); }
    T_TEXTS  Told() { return std::exchange(m_told, {}); }
    T_TEXTS  Report() const { return ReportRows(ReadText(ToHostPath(shownReport.c_str()))); }       // the last one shown

    int64_t               Now() const override { return ServerClock.date(); }
    void                  Send(const T_ENDPOINT& to, const CNetObject& message) override;
    void                  Tell(const std::string& text, T_SERVER_TEXT) override { m_told.push_back(text); }
    bool                  Ask(const std::string& text, T_SERVER_TEXT) override;
    std::optional<T_SALE> AskSale(const T_OFFER&) override { return std::exchange(nextSale, std::nullopt); }
    void                  ShowReport(const std::string& path) override { shownReport = path; }

    cExecScope             exec;
    cServerFolder          folder;
    cSteppedServerClock    clock;
    cSessionList           hosts;
    cSimulatorRequests     requests;
    std::optional<T_VENUE> venue;
    std::vector<T_MACHINE> machines = {{"SimA", 0x0A000001}, {"SimB", 0x0A000002}, {"SimC", 0x0A000003}};

    bool                    agrees = true;
    std::function<void()>   whileAsked;
    std::optional<T_SALE>   nextSale;
    std::string             shownReport;
    std::vector<T_DATAGRAM> wakeUps;

private:
    void OnClientMessage(T_MACHINE& machine, CNetObject* message);
    void OnGameMessage(T_MACHINE& machine, CNetObject* message);

    T_TEXTS                           m_told;       // and asked
    std::deque<std::function<void()>> m_answers;    // on their way
};
