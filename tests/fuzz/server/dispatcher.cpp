// Any datagrams from anybody, to a master browser with two known players and to a launch client. An input is the mode, then
// datagrams, each behind three bytes: its sender with the time that passes, its kind, and its length.
#include "exec/core/bytes.h"
#include "server/launch_client/launch_client.h"
#include "server/master_browser/lobby.h"
#include "support/server_scope.h"

namespace
{
constexpr uint32_t KINDS[] = {
    NET_REQUEST_MB_ALIVE, NET_REQUEST_MB_MAC_ADDR, NET_EVENT_CHAT_TO_ALL, NET_ANSWER_MB_ALIVE, NET_REQUEST_GAMELIST, NET_ANSWER_LEAVE,
    NET_REQUEST_SESSIONINFO, NET_REQUEST_GAMESTATE, NET_REQUEST_JOINGAME, NET_NAT_RELAY_PACKET_C2MB, NET_REQUEST_CREATEGAME,
    NET_REQUEST_UPDATEGAME, NET_REQUEST_NAME_FROM_PROFILE_CODE, NET_REQUEST_RACE_RESULT, NET_REQUEST_MB_GAME_LAUNCHED,
    NET_REQUEST_LM_LAUNCH, NET_REQUEST_UPDATE_SVN, NET_REQUEST_SHUTDOWN, NET_REQUEST_REMOTE_CONTROL, NET_REQUEST_REMOTE_CONNECT,
    NET_ANSWER_REMOTE_SHUTDOWN, NET_REQUEST_REMOTE_CMD, NET_REQUEST_REMOTE_DEVICE, NET_ANSWER_PING,
};

constexpr uint32_t RECORDS = 4;

// Chance would hardly find whole fields: these bytes of the input stand for them. Those from 0xF8 on are the numbers 0 to 7.
enum T_SHORTHAND : uint8_t { SHORT_GAME = 0xF3, SHORT_NAME, SHORT_DIGEST, SHORT_END, SHORT_MEMBER, SHORT_NUMBER };

void Expand(CNetObject* message, uint8_t byte, const T_ENDPOINT& sender)
{
    const T_SHA1 digest{{sender.address}};
    switch (byte)
    {
    case SHORT_GAME:   return Put(message, CMBGameDesc5{.publicAddress = sender.address, .publicPort = sender.port, .players = 200});
    case SHORT_NAME:   return Put(message, sender.address % 2 ? "Ann" : "Bob");
    case SHORT_DIGEST: return Put(message, digest);
    case SHORT_END:    return Put(message, sender);
    case SHORT_MEMBER: return Put(message, T_LISTED_MEMBER{digest, 0, 0, sender});
    default:           return byte >= SHORT_NUMBER ? Put(message, byte - SHORT_NUMBER) : Put(message, byte);
    }
}

void MakeMapFiles()
{
    cProfilesMapFile profiles(RECORDS);
    if (!cUsersMapFile(RECORDS).Create() || !profiles.Create() || !profiles.Open())
        abort();
    profiles.AddProfile("Ann", {1});
    profiles.AddProfile("Bob", {2});
}

void Feed(cMasterBrowser* server, cByteReader* input)
{
    const T_ENDPOINT senders[] = {{TestAddress(2), 9}, {TestAddress(3), 9}, {TestAddress(2), 10}, {MakeAddress(203, 0, 113, 7), 9}};
    while (input->Left() >= 3)
    {
        const uint8_t     who    = input->Read<uint8_t>();
        const T_ENDPOINT& sender = senders[who % 4];
        CNetObjectMTU     message(KINDS[input->Read<uint8_t>() % std::size(KINDS)]);
        for (uint8_t left = input->Read<uint8_t>(); left > 0 && input->Left() > 0; --left)
            Expand(&message, input->Read<uint8_t>(), sender);
        cSteppedServerClock::Step(who / 4 * who * 128);
        server->Thread_OnRecv(sender, message.Bytes().data(), message.Bytes().size());
    }
}
}

// There is no database, no game and no drone; a request to shut down is only logged.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    const cServerFolder       folder(std::filesystem::temp_directory_path() / ("hvn-fuzz-" + std::to_string(getpid())));
    const cSteppedServerClock clock;
    folder.Write("Software-Pelomir-LaunchClient.settings", "Path=\"nowhere\"\n");
    MakeMapFiles();
    cByteReader    input(data, size);
    cMasterBrowser server;
    cLobby         lobby(server, {.account = {.socket = "nowhere"}}, RECORDS);
    cLaunchClient  launchClient(server);
    if (!server.Init(0, input.Read<uint8_t>() % 2 ? static_cast<cServerRole*>(&launchClient) : &lobby))
        abort();
    Feed(&server, &input);
    server.Stop();
    return 0;
}
