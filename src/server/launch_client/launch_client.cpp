#include "server/launch_client/launch_client.h"

#include <algorithm>
#include <atomic>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "host/process/background.h"
#include "host/process/library.h"
#include "host/process/process.h"
#include "host/process/programs.h"
#include "host/settings/settings.h"
#include "network/clock.h"
#include "network/drone/drone_link.h"
#include "network/session/session.h"
#include "server/core/clock.h"
#include "server/core/logs.h"
#include "server/core/master_browser.h"

namespace
{
constexpr char     GAME_LOCK[]    = "WOProgramInstance";
constexpr uint32_t DRONE_WAIT     = 5000;   // microseconds: well within the period of the drone's commands
constexpr int32_t  PILOT_PATIENCE = 700;    // milliseconds: a game that flies a drone speaks twenty times a second, also in a pause
constexpr int64_t  START_TIME     = 10;     // seconds in which a game that was started holds its lock

void Tell(const std::string& text)
{
    MBLog("%s", text.c_str());
    WriteDebugOutput((text + '\n').c_str());
}

// --- The game

std::string ReadSetting(const char* name, std::string value)
{
    cHostSettings settings(LAUNCH_CLIENT_SETTINGS);
    if (!settings.GetText(name, &value))
    {
        settings.SetText(name, value.c_str());
        settings.Save();
    }
    return value;
}

// Unless the setting says otherwise: the installation that this program's folder "LaunchClient" lies in, or the one beside it.
std::string GameFolder()
{
    const std::string own   = GetCurrentFolder();
    std::string       lower = own;
    const size_t      place = std::string_view(ToLower(lower.data())).find("launchclient");
    return ReadSetting("Path", place != own.npos ? own.substr(0, place) : MakePath(GetProgramFolder().c_str(), "installation")->text);
}

struct T_REQUEST
{
    const cMasterBrowser& server;
    T_ENDPOINT            sender;
    CNetObject*           message;
    T_DRONE_PILOT*        pilot;
    int64_t*              quitUntil;

    void Answer(T_MESSAGE_ID id, int32_t value) const { server.SendU32(sender, id, uint32_t(value)); }
};

// The game answers the launch manager itself. When none does, that takes the launch back.
void Launch(const T_REQUEST& request)
{
    char line[512];
    request.message->ReadString(line);
    if (!request.message->Good())
        return;
    if (IsInstanceLockHeld(GAME_LOCK))
        Tell("A launch fails while another game is open here");
    else
        *request.quitUntil = 0;
    if (!StartGame(FormatText("-REMOTE %u %u %s", request.sender.address, request.sender.port, line)))
        Tell("The game was not found in " + GameFolder());
}

// The launch manager tells the game itself, too, but one that is still starting hears nothing, and nobody may be there to repeat it.
void QuitGame(const T_REQUEST& request)
{
    *request.quitUntil = ServerClock.seconds() + START_TIME;
}

void UpdateGame(const T_REQUEST&)
{
    const std::string folder = GameFolder();
    UpdateWorkingCopy(folder.c_str(), [=] { Tell("\"svn update\" has failed. It needs Subversion, and a working copy in " + folder); });
}

void TellWhetherGameRuns(const T_REQUEST& request)
{
    request.Answer(NET_ANSWER_MB_GAME_LAUNCHED, IsInstanceLockHeld(GAME_LOCK));
}

// --- The drone

void ProbeDrone(const T_REQUEST& request)
{
    request.Answer(NET_ANSWER_REMOTE_CONTROL, DroneVersionProbe());
}

void ConnectDrone(const T_REQUEST& request)
{
    request.pilot->port  = request.sender.port;
    const int32_t result = DroneLinkInit();
    if (result == 0)
        request.pilot->heard = NetworkClock();
    request.Answer(NET_ANSWER_REMOTE_CONNECT, result);
}

void DisconnectDrone(const T_REQUEST& request)
{
    DroneLinkShutdown();
    request.pilot->heard.reset();
}

void CommandDrone(const T_REQUEST& request)
{
    const uint32_t command = request.message->ReadU32();
    const bool     on      = request.message->ReadU32() != 0;
    if (request.message->Good() && command == DRONE_COMMAND_TAKEOFF)
        DroneSetTakeoff(on);
    if (request.message->Good() && command == DRONE_COMMAND_EMERGENCY)
        DroneSetEmergency(on);
}

void PilotDrone(const T_REQUEST& request)
{
    const float yaw   = request.message->ReadFloat();
    const float pitch = request.message->ReadFloat();
    const float roll  = request.message->ReadFloat();
    const float lift  = request.message->ReadFloat();
    if (!request.message->Good())
        return;
    DronePilot(1, roll, pitch, lift, yaw);
    if (request.pilot->heard)
        request.pilot->heard = NetworkClock();
}

void DropDronePicture(const uint8_t*, uint32_t, uint32_t, void*) {}

// --- Who may ask what

bool IsAnybody(uint32_t)
{
    return true;
}

// Told once for each address, or a flood of orders would fill the disk.
void TellRefused(uint32_t ownAddress)
{
    static std::atomic<uint32_t> told;
    if (told.exchange(ownAddress) == ownAddress)
        return;
    Tell("Orders are refused: " + AddressText(ownAddress) + " is no private address, so anybody could have sent them");
}

bool IsNeighbour(uint32_t address)
{
    const uint32_t own = FindOwnAddress(GetHostAdapters(), address);
    if (own != 0 && !IsPrivateAddress(own))
        TellRefused(own);
    return IsPrivateAddress(own);
}

struct T_HANDLER
{
    T_MESSAGE_ID id;
    bool (*mayAsk)(uint32_t address);
    void (*handle)(const T_REQUEST& request);
};

constexpr T_HANDLER HANDLERS[] = {
    {NET_REQUEST_MB_GAME_LAUNCHED, IsAnybody,         TellWhetherGameRuns},
    {NET_REQUEST_LM_LAUNCH,        IsNeighbour,       Launch},
    {NET_REQUEST_LM_QUIT,          IsNeighbour,       QuitGame},
    {NET_REQUEST_UPDATE_SVN,       IsNeighbour,       UpdateGame},
    {NET_REQUEST_SHUTDOWN,         IsNeighbour,       [](auto&) { ShutDownMachine(); }},
    {NET_REQUEST_REMOTE_CONTROL,   IsLoopbackAddress, ProbeDrone},
    {NET_REQUEST_REMOTE_CONNECT,   IsLoopbackAddress, ConnectDrone},
    {NET_ANSWER_REMOTE_SHUTDOWN,   IsLoopbackAddress, DisconnectDrone},
    {NET_REQUEST_REMOTE_CMD,       IsLoopbackAddress, CommandDrone},
    {NET_REQUEST_REMOTE_DEVICE,    IsLoopbackAddress, PilotDrone},
};
}

uint32_t FindOwnAddress(std::span<const T_HOST_ADAPTER> adapters, uint32_t neighbour)
{
    if (IsLoopbackAddress(neighbour))
        return neighbour;
    for (const T_HOST_ADAPTER& adapter : adapters)
        if (adapter.mask && !((adapter.address ^ neighbour) & adapter.mask))
            return adapter.address;
    return 0;
}

std::vector<std::string> SplitMarvaneCommandLine(std::string_view text)
{
    std::vector<std::string> words;
    for (size_t start; (start = text.find_first_not_of(' ')) != text.npos;)
    {
        const bool quoted = text[start] == '"';
        text.remove_prefix(start + quoted);
        const size_t end = std::min(text.find(quoted ? '"' : ' '), text.size());
        words.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return words;
}

bool StartGame(std::string_view commandLine)
{
    const std::vector<std::string> words   = SplitMarvaneCommandLine(commandLine);
    const std::string              folder  = GameFolder();
    const std::string              program = MakePath(folder.c_str(), "Bin")->text + ReadSetting("Exe name", "Obrenn.exe");
    return StartProgram(program.c_str(), words, folder.c_str());
}

bool cLaunchClient::Start()
{
    const auto passOn = [](const T_DRONE_TELEMETRY* telemetry, void* client)
    { static_cast<const cLaunchClient*>(client)->SendDroneNavdata(telemetry); };
    DroneSetCallbacks(passOn, DropDronePicture, this);
    return true;
}

void cLaunchClient::Stop()
{
    DroneLinkShutdown();
    DroneSetCallbacks(nullptr, nullptr, nullptr);
    m_pilot.heard.reset();
}

void cLaunchClient::OnMessage(const T_ENDPOINT& sender, CNetObject* message)
{
    for (const T_HANDLER& handler : HANDLERS)
        if (handler.id == message->Id() && handler.mayAsk(sender.address))
            return handler.handle({m_server, sender, message, &m_pilot, &m_quitUntil});
}

// Until no game is left. One that a player has opened by hand doesn't listen.
void cLaunchClient::RepeatQuit()
{
    const int64_t now = ServerClock.seconds();
    if (now >= m_quitUntil)
        return;
    if (IsInstanceLockHeld(GAME_LOCK))
        m_quitUntil = now + START_TIME;
    m_server.SendEmpty({ADDRESS_LOOPBACK, SESSION_PORT}, NET_REQUEST_LM_QUIT);
}

void cLaunchClient::SendDroneNavdata(const T_DRONE_TELEMETRY* telemetry) const
{
    CNetObjectMTU message(NET_REQUEST_REMOTE_NAVDATA);
    message.WriteBytes(telemetry, DRONE_RELAYED_SIZE);
    m_server.Send({ADDRESS_LOOPBACK, m_pilot.port}, message);
}

// A game may crash while it flies, or hang.
void cLaunchClient::MissPilot()
{
    if (!m_pilot.heard || TimeSince(NetworkClock(), *m_pilot.heard) < PILOT_PATIENCE)
        return;
    Tell("The game is silent: its drone lands");
    DroneLinkShutdown();
    m_pilot.heard.reset();
}

uint32_t cLaunchClient::OnRound()
{
    DroneLinkUpdate();
    MissPilot();
    RepeatQuit();
    return m_pilot.heard ? DRONE_WAIT : IDLE_WAIT;
}
