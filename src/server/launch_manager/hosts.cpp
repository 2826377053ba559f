/*
 * Keeps the session list up to date with what the simulators' machines report, and sends orders to
 * their launch clients and games. An answer finds its handler in ANSWERS by message id, and the
 * handler changes the sender's entry while the list is locked. Orders pass through SendValues to
 * one of two ports at the same address, the game's or the client's.
 */
#include "server/launch_manager/hosts.h"

#include <algorithm>

#include "network/message/messages.h"
#include "network/message/net_object.h"
#include "server/core/clock.h"

namespace
{
constexpr uint16_t WAKE_PORT    = 60000;
constexpr uint32_t WAKE_REPEATS = 16;
constexpr int64_t  SILENCE      = 5;        // seconds

// Lives only while OnSimulatorAnswer holds the list's lock, since host points into that list.
struct T_ANSWER
{
    cSessionList&      hosts;
    T_ENDPOINT         sender;
    CNetObject*        message;
    CMBOneSessionItem* host;        // null for a sender that isn't known yet
};

// A launch has its 60 seconds only while the host counts as loading. And a host may have been heard first through its game,
// which doesn't know its name.
void OnAlive(const T_ANSWER& answer)
{
    char name[257];
    answer.message->ReadString(name);
    if (!answer.message->Good())
        return;
    const bool isLoading = answer.host && answer.host->state == STATE_LOADING;
    answer.hosts.UpdateHost(answer.sender, name, isLoading ? std::nullopt : std::optional<uint8_t>(1), std::nullopt);
    // The host was looked up before UpdateHost ran, so it is still null for a newcomer. His port
    // is noted at his next answer.
    if (!answer.host)
        return;
    answer.host->description.SetName(name);
    answer.host->description.publicPort = answer.sender.port;
}

void OnMacAddress(const T_ANSWER& answer)
{
    uint8_t address[HARDWARE_ADDRESS_SIZE];
    for (uint8_t& byte : address)
        byte = answer.message->ReadU8();
    // Copied only after all bytes have been read, so a message cut short leaves the known address
    // whole.
    if (answer.host && answer.message->Good())
        std::ranges::copy(address, answer.host->macAddress);
}

void OnLoadingState(const T_ANSWER& answer)
{
    // Read only to get past it: the two values that matter come after it.
    answer.message->ReadU32();
    const uint32_t loading = answer.message->ReadU32();
    const uint8_t  state   = answer.message->ReadU8();
    // The state comes off the network, so one beyond the last known state is dropped. A loading
    // value of 0 passes 1, as OnAlive does for a host that isn't loading.
    if (answer.message->Good() && state <= STATE_CLOSING)
        answer.hosts.UpdateHost(answer.sender, "Game", loading == 0, state);
}

// A game that is still starting says 0.
void OnTimeLeft(const T_ANSWER& answer)
{
    const uint32_t seconds = answer.message->ReadU32();
    if (answer.host && answer.message->Good() && answer.host->state >= STATE_PRESENTATION)
        answer.host->timeLeft = seconds;
}

void OnGameLaunched(const T_ANSWER& answer)
{
    // The read comes first, because Good can only tell of a short message after it. Any number but
    // 0 leaves the state alone.
    if (answer.message->ReadU32() == 0 && answer.host && answer.message->Good())
        answer.host->state = STATE_READY;
}

constexpr std::pair<T_MESSAGE_ID, void (*)(const T_ANSWER&)> ANSWERS[] = {
    {NET_ANSWER_MB_ALIVE,         OnAlive},
    {NET_ANSWER_MB_MAC_ADDR,      OnMacAddress},
    {NET_ANSWER_LOADING_STATE,    OnLoadingState},
    {NET_ANSWER_MB_TIME_LEFT,     OnTimeLeft},
    {NET_ANSWER_MB_GAME_LAUNCHED, OnGameLaunched},
};

void SendToAllClients(T_VENUE& venue, uint32_t id)
{
    for (const cSimulatorSlot& slot : venue.Panels())
        SendToClient(venue, slot, id);
}
}

bool OnSimulatorAnswer(cSessionList& hosts, const T_ENDPOINT& sender, CNetObject* message)
{
    // One lock spans the lookup and the handler, so the entry can't go in between. The lookup is
    // by address alone, since a machine's client and game have different ports.
    const std::scoped_lock guard(hosts);
    for (const auto& [id, take] : ANSWERS)
        if (id == message->Id())
        {
            take({hosts, sender, message, hosts.FindHostByIp(sender.address)});
            return true;
        }
    return false;
}

bool cSimulatorRequests::Accepts(cSessionList& hosts, const T_ENDPOINT& sender, const CNetObject& message)
{
    if (message.Id() != NET_REQUEST_CONFIG && message.Id() != NET_REQUEST_CLIENT_LOGIN)
        return false;
    const std::scoped_lock guard(hosts);
    // The order matters: a stranger fails the lookup first and so uses up nothing in m_allowed.
    return hosts.FindHostByIp(sender.address) && m_allowed.Take(sender.address);
}

cSimulatorSlot* FindSimulatorByIp(T_VENUE& venue, uint32_t address)
{
    for (cSimulatorSlot& slot : venue.Panels())
        if (slot.IsActive() && slot.address == address)
            return &slot;
    return nullptr;
}

std::optional<CMBOneSessionItem> CopyHost(T_VENUE& venue, const std::string& name, uint32_t address)
{
    const std::scoped_lock   guard(venue.hosts);
    // Address 0 means that it isn't known yet, and the name decides.
    const CMBOneSessionItem* host = address ? venue.hosts.FindHostByIp(address) : venue.hosts.FindHostByName(name.c_str());
    return host ? std::optional(*host) : std::nullopt;
}

bool IsHeard(const CMBOneSessionItem& host)
{
    // A host last heard at second 100 still counts at 105, and no longer at 106.
    return ServerClock.seconds() <= host.lastRefresh + SILENCE;
}

// --- Sending

void SendValues(T_VENUE& venue, const T_ENDPOINT& to, uint32_t id, T_VALUES values)
{
    CNetObjectMTU message(id);
    for (const uint32_t value : values)
        message.WriteU32(value);
    // A slot without an address is disconnected, and its message is dropped here for all the
    // senders below.
    if (to.address != 0)
        venue.desk.Send(to, message);
}

void SendToGame(T_VENUE& venue, const cSimulatorSlot& slot, uint32_t id, T_VALUES values)
{
    SendValues(venue, {slot.address, venue.gamePort}, id, values);
}

void SendToClient(T_VENUE& venue, const cSimulatorSlot& slot, uint32_t id)
{
    SendValues(venue, {slot.address, venue.clientPort}, id);
}

void QuitGame(T_VENUE& venue, cSimulatorSlot& slot)
{
    // The flag stays when both messages miss, as with a game that is still loading or a cable that
    // is out.
    slot.mustQuit = true;
    SendToGame(venue, slot, NET_REQUEST_LM_QUIT);
    SendToClient(venue, slot, NET_REQUEST_LM_QUIT);
}

void UpdateAll(T_VENUE& venue)
{
    SendToAllClients(venue, NET_REQUEST_UPDATE_SVN);
}

void ShutdownAll(T_VENUE& venue)
{
    if (venue.desk.Ask(GetServerText(TEXT_ASK_SHUTDOWN)))
        SendToAllClients(venue, NET_REQUEST_SHUTDOWN);
}

// Wake-on-LAN: a network card starts its machine when it sees its own address repeated behind six bytes of ones.
void PowerOnAll(T_VENUE& venue)
{
    // Goes by the catalogue's cabinets, not the panels, as a machine that is off has no connection
    // to go by.
    for (const cCabinet& cabinet : venue.catalogue.cabinets)
    {
        // Six bytes of ones and 16 times the six of the address make 102 bytes.
        std::vector<uint8_t> bytes(HARDWARE_ADDRESS_SIZE, 0xFF);
        for (uint32_t repeat = 0; repeat < WAKE_REPEATS; ++repeat)
            for (const uint8_t byte : cabinet.macAddress)
                bytes.push_back(byte);
        CNetObject packet;
        packet.AttachBuffer(bytes.data(), bytes.size());
        // Broadcast, because a sleeping machine doesn't answer for its network address.
        venue.desk.Send({ADDRESS_BROADCAST, WAKE_PORT}, packet);
    }
}
