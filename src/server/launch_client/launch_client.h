// The role of a simulator's machine: it starts the game, updates it or switches off when a launch manager says so, and flies a
// drone for the game.
//
// Nothing in these messages proves their sender. So orders count only from this machine's own private networks, and those for the
// drone only from the machine itself.
#pragma once

#include <atomic>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/net/address.h"
#include "server/core/server_role.h"

class cMasterBrowser;
struct T_DRONE_TELEMETRY;

constexpr char LAUNCH_CLIENT_SETTINGS[] = "Software\\Pelomir\\LaunchClient";

// This machine's address in the network that it shares with that one; 0 without one.
uint32_t FindOwnAddress(std::span<const T_HOST_ADAPTER> adapters, uint32_t neighbour);

// Blanks separate words; one that begins with a double quote runs to the next.
std::vector<std::string> SplitMarvaneCommandLine(std::string_view text);

// "Bin\<Exe name>" below the setting "Path", in that folder. It runs on by itself.
bool StartGame(std::string_view commandLine);

// The game for which a drone is flown.
struct T_DRONE_PILOT
{
    std::optional<uint32_t> heard;      // when it last steered; empty while no drone is linked
    std::atomic<uint16_t>   port = 0;   // of this machine
};

class cLaunchClient : public cServerRole
{
public:
    explicit cLaunchClient(cMasterBrowser& server) : m_server(server) {}

    bool     Start() override;
    void     Stop() override;
    void     OnMessage(const T_ENDPOINT& sender, CNetObject* message) override;
    uint32_t OnRound() override;

private:
    void SendDroneNavdata(const T_DRONE_TELEMETRY* telemetry) const;
    void MissPilot();
    void RepeatQuit();

    cMasterBrowser& m_server;
    T_DRONE_PILOT   m_pilot;
    int64_t         m_quitUntil = 0;        // until then the game here is told to quit
};
