// Start and stop, and the requests of players who look for a game.
#include "server/master_browser/lobby.h"

#include <algorithm>

#include "server/core/logs.h"

namespace
{
// A long list goes out in pieces, between which other requests are answered.
constexpr uint32_t GAMES_A_ROUND = 16;
constexpr size_t   MOST_LISTINGS = 256;

bool OpenMap(cMapFile* map, const char* name)
{
    if (map->IsMissing())
        MBLog(map->Create() ? "Created %s Map File" : "Could not create %s Map File", name);
    return map->Open();
}
}

cLobby::cLobby(cMasterBrowser& server, T_DATABASE_SETTINGS settings, uint32_t mapRecords)
    : m_server(server), m_sessions(server.sessions), m_settings(std::move(settings)), m_users(mapRecords), m_profiles(mapRecords)
{
}

bool cLobby::Start()
{
    if (!OpenMap(&m_users, "Users"))
        MBLog("Could not open Users Map File");
    else if (!OpenMap(&m_profiles, "Profiles"))
        MBLog("Could not open UsProfilers Map File");
    else if (m_database.emplace().HasStarted())
        return true;
    Stop();
    return false;
}

void cLobby::Stop()
{
    m_database.reset();
    m_listings.clear();
    m_profiles.Close();
    m_users.Close();
}

void cLobby::OnMessage(const T_ENDPOINT& sender, CNetObject* message)
{
    static constexpr std::pair<T_MESSAGE_ID, void (cLobby::*)(const T_ENDPOINT&, CNetObject*)> HANDLERS[] = {
        {NET_REQUEST_GAMELIST,               &cLobby::OnList},
        {NET_REQUEST_SESSIONINFO,            &cLobby::OnSessionInfo},
        {NET_REQUEST_GAMESTATE,              &cLobby::OnGameState},
        {NET_REQUEST_JOINGAME,               &cLobby::OnJoin},
        {NET_NAT_RELAY_PACKET_C2MB,          &cLobby::OnRelay},
        {NET_REQUEST_CREATEGAME,             &cLobby::OnCreate},
        {NET_REQUEST_UPDATEGAME,             &cLobby::OnUpdate},
        {NET_ANSWER_LEAVE,                   &cLobby::OnLeave},
        {NET_REQUEST_NAME_FROM_PROFILE_CODE, &cLobby::OnProfileCode},
        {NET_REQUEST_RACE_RESULT,            &cLobby::OnRaceResult},
    };

    const std::scoped_lock guard(m_sessions);
    for (const auto& [id, handler] : HANDLERS)
        if (id == message->Id())
            return (this->*handler)(sender, message);
}

// --- The list

void cLobby::OnList(const T_ENDPOINT& sender, CNetObject*)
{
    MBLog("Thread_OnRecv(REQUEST_GAMELIST) from %s", EndpointText(sender).c_str());
    if (m_listings.size() < MOST_LISTINGS)
        m_listings.push_back({sender});
}

// False at the end of the list.
bool cLobby::ContinueListing(T_LISTING* listing)
{
    for (uint32_t sent = 0; sent < GAMES_A_ROUND; ++sent)
    {
        const CMBOneSessionItem* item = m_sessions.FindSessionAfter(listing->lastSessionId);
        if (!item)
            return false;
        CNetObjectMTU answer(NET_ANSWER_GAMELIST);
        answer.WriteU32(listing->to.address);
        answer.WriteU16(listing->to.port);
        WriteRecord(&answer, item->description);
        m_server.Send(listing->to, answer);
        listing->lastSessionId = item->description.sessionId;
    }
    return true;
}

uint32_t cLobby::OnRound()
{
    const std::scoped_lock guard(m_sessions);
    if (!m_listings.empty() && !ContinueListing(&m_listings.front()))
        m_listings.pop_front();
    return m_listings.empty() ? IDLE_WAIT : 0;
}

// --- One game

void cLobby::OnSessionInfo(const T_ENDPOINT& sender, CNetObject* message)
{
    SendSessionInfo(sender, message->ReadU32());
}

void cLobby::SendSessionInfo(const T_ENDPOINT& to, uint32_t sessionId)
{
    if (CMBOneSessionItem* item = m_sessions.FindSessionById(sessionId))
    {
        CNetObjectMTU answer;
        WriteSessionInfo(&answer, sessionId, item->Players());
        m_server.Send(to, answer);
    }
}

void cLobby::OnGameState(const T_ENDPOINT& sender, CNetObject* message)
{
    const uint32_t sessionId = message->ReadU32();
    MBLogTraffic("Thread_OnRecv (REQUEST_GAMESTATE)", sender, {}, sessionId);
    if (const CMBOneSessionItem* item = m_sessions.FindSessionById(sessionId))
        m_server.SendU32Pair(sender, NET_ANSWER_GAMESTATE, sessionId, item->description.raceState);
}

// --- Joining

void cLobby::OnJoin(const T_ENDPOINT& sender, CNetObject* message)
{
    const CMBOneSessionItem* item     = m_sessions.FindSessionById(message->ReadU32());
    const T_SHA1             password = message->ReadDigest();
    if (item && message->Good())
        m_server.SendU32(sender, NET_ANSWER_JOINGAME, CompareSha1(&password, &item->joinPassword) ? 0 : uint32_t(-1));
}

// A host's router lets a joiner through only once the host has sent to him, so the host is told of him. It checks the password.
void cLobby::OnRelay(const T_ENDPOINT& sender, CNetObject* message)
{
    char name[NET_TEXT_SIZE];
    message->ReadString(name);
    T_USER_CLAIM   joiner{message->ReadDigest(), sender};
    const T_SHA1   password  = message->ReadDigest();
    const uint32_t sessionId = message->ReadU32();
    joiner.privateEnd        = {message->ReadU32(), message->ReadU16()};

    // The request goes on with the host's address. Only the list is believed, or anybody could have anything sent anywhere.
    const CMBOneSessionItem* item = m_sessions.FindSessionById(sessionId);
    if (!item || !message->Good())
        return;
    const T_ENDPOINT host = item->Host();
    const int32_t    user = AdmitUser(joiner, sessionId, host, {"Could not create map file entry (NAT_RELAY_PACKET_C2MB)",
                                                                "Nat relay deny (NAT_RELAY_PACKET_C2MB)"});
    if (user == NO_RECORD)
        return;

    WithProfile(name, m_sessions.LastSessionId(), [=, this](int32_t profile)
    {
        if (profile < 0)
            return;
        CNetObjectMTU relay(NET_NAT_RELAY_PACKET_MB2H);
        relay.WriteDigest(joiner.digest);
        relay.WriteDigest(password);
        for (const uint32_t value : {uint32_t(user), uint32_t(profile), DescribePlayer(profile, 0).rating, sessionId})
            relay.WriteU32(value);
        for (const T_ENDPOINT& end : {joiner.publicEnd, joiner.privateEnd})
        {
            relay.WriteU32(end.address);
            relay.WriteU16(end.port);
        }
        m_server.Send(host, relay);
    });
}
