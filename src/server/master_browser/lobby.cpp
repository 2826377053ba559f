// Start and stop, who may say what, and the requests of players who look for a game.
#include "server/master_browser/lobby.h"

#include <algorithm>
#include <chrono>

#include "host/files/files.h"
#include "host/settings/settings.h"
#include "network/local_network.h"
#include "server/core/clock.h"
#include "server/core/logs.h"

namespace
{
constexpr uint32_t LOOKUP_PERIOD = 60'000;      // milliseconds
constexpr uint64_t MEGABYTE      = 1'000'000;   // bytes

uint32_t FreeMegabytes()
{
    T_DISK_SPACE disk{};
    GetDiskSpace(".", &disk);
    return uint32_t(disk.free / MEGABYTE);
}

bool OpenMap(cMapFile* map, const char* name)
{
    if (map->IsMissing() && map->Create())
        MBLog("Created %s Map File", name);
    else if (map->IsMissing())
        MBLog("Could not create %s Map File of %u MB: %u MB are free", name, uint32_t(map->Size() / MEGABYTE), FreeMegabytes());
    return map->Open();
}
}

cLobby::cLobby(cMasterBrowser& server, T_DATABASE_SETTINGS settings, uint32_t mapRecords)
    : m_server(server), m_sessions(server.sessions), m_settings(std::move(settings)), m_users(mapRecords), m_profiles(mapRecords)
{
}

bool cLobby::Start()
{
    cHostSettings(MASTER_BROWSER_SETTINGS).GetText("Public Address", &m_publicName);
    m_lastLookup = ServerClock.milliseconds() - LOOKUP_PERIOD;
    FollowPublicName();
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
    m_profiles.Close();
    m_users.Close();
}

uint32_t cLobby::OnRound()
{
    FollowPublicName();
    return IDLE_WAIT;
}

// Nobody may answer for the name yet when this machine has just started, and a router gets another address now and then.
void cLobby::FollowPublicName()
{
    const uint32_t now = ServerClock.milliseconds();
    if (!m_publicName.empty() && !m_lookup.valid() && now - m_lastLookup >= LOOKUP_PERIOD)
    {
        m_lookup     = LookUpHostAddress(m_publicName);
        m_lastLookup = now;
    }
    if (!m_lookup.valid() || m_lookup.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;

    const std::optional<uint32_t> found = m_lookup.get();
    const std::scoped_lock        guard(m_sessions);
    m_publicAddress = found.value_or(m_publicAddress);
    if (!found)
        MBLog("Public Address %s is unknown", m_publicName.c_str());
}

// --- Who may say what

const cLobby::T_ROUTE cLobby::ROUTES[] = {
    {NET_REQUEST_GAMELIST,               From::Anybody, &cLobby::OnList},
    {NET_REQUEST_SESSIONINFO,            From::Anybody, &cLobby::OnSessionInfo},
    {NET_REQUEST_GAMESTATE,              From::Anybody, &cLobby::OnGameState},
    {NET_REQUEST_JOINGAME,               From::Anybody, &cLobby::OnJoin},
    {NET_NAT_RELAY_PACKET_C2MB,          From::Anybody, &cLobby::OnRelay},
    {NET_REQUEST_CREATEGAME,             From::Anybody, &cLobby::OnCreate},
    {NET_REQUEST_NAME_FROM_PROFILE_CODE, From::Anybody, &cLobby::OnProfileCode},
    {NET_REQUEST_UPDATEGAME,             From::Host,    &cLobby::OnUpdate},
    {NET_ANSWER_LEAVE,                   From::Host,    &cLobby::OnLeave},
    {NET_REQUEST_RACE_RESULT,            From::Host,    &cLobby::OnRaceResult},
};

void cLobby::OnMessage(const T_ENDPOINT& sender, CNetObject* message)
{
    const std::scoped_lock guard(m_sessions);
    if (message->Id() == NET_ANSWER_PING)
        return OnPingAnswer(sender);

    const T_ROUTE* route = std::ranges::find(ROUTES, message->Id(), &T_ROUTE::id);
    if (route == std::end(ROUTES))
        return;
    if (m_visitors.ShouldPing(sender))
        Ping(sender, message->Bytes().size());
    T_VISITOR* visitor = m_visitors.Find(sender);
    if (!visitor)
        return m_visitors.Hold(sender, message->Bytes());

    // What only a host may say begins with his game.
    T_SENDER speaker{sender, visitor};
    if (route->from == From::Host)
    {
        const uint32_t sessionId = message->ReadU32();
        speaker.game             = FindGameOf(sender, sessionId);
        if (!speaker.game && route->id == NET_ANSWER_LEAVE)
            MBLog("HOST_LEAVE Failed (SessionID=%u)", sessionId);
        if (!speaker.game)
            return;
    }
    (this->*route->handle)(speaker, message);
}

// A ping may get lost, so he gets several, but no more than he has sent.
void cLobby::Ping(const T_ENDPOINT& sender, size_t bytesSent) const
{
    constexpr size_t MOST_PINGS = 3;

    const CNetObjectMTU ping(NET_REQUEST_PING);
    const size_t        pings = std::min(bytesSent / ping.Bytes().size(), MOST_PINGS);
    for (size_t sent = 0; sent < pings; ++sent)
        m_server.Send(sender, ping);
}

void cLobby::OnPingAnswer(const T_ENDPOINT& sender)
{
    if (const std::vector<uint8_t> request = m_visitors.TakeAnswer(sender); !request.empty())
    {
        CNetObject message;
        message.AttachBuffer(request.data(), request.size());
        OnMessage(sender, &message);
    }
    else if (T_VISITOR* reader = m_visitors.Find(sender))
        ContinueList(reader);
}

// A router may move a host to another port. His neighbours behind it can't pass for him as long as he speaks from the old one.
CMBOneSessionItem* cLobby::FindGameOf(const T_ENDPOINT& host, uint32_t sessionId)
{
    constexpr int64_t SILENCE = 15;     // seconds: three updates

    CMBOneSessionItem* game = m_sessions.FindSessionById(sessionId);
    if (!game || game->speaker.address != host.address)
        return nullptr;
    if (game->speaker != host && ServerClock.seconds() - game->lastRefresh <= SILENCE)
        return nullptr;
    game->speaker = host;
    return game;
}

// The server's own machine speaks to it from an address that means another machine to everybody else. A player with a private address
// shares the server's router: players elsewhere reach him where they reach the server, since a router keeps the ports that it can.
T_ENDPOINT cLobby::PublicEnd(const T_ENDPOINT& speaker, uint32_t privateAddress) const
{
    if (m_publicAddress != 0 && IsPrivateAddress(speaker.address))
        return {m_publicAddress, speaker.port};

    const uint32_t confined = GetConfinedAddress();
    if (confined ? speaker.address != confined : !IsLoopbackAddress(speaker.address))
        return speaker;
    T_LOCAL_NETWORK network;
    const bool      isUseful = privateAddress != 0 && !IsLoopbackAddress(privateAddress);
    if (!isUseful && GetLocalNetworkInfo(&network, 0) >= 0)
        privateAddress = network.address;
    return {privateAddress != 0 ? privateAddress : speaker.address, speaker.port};
}

// --- The list

// A list begins where the last one stopped, so a request that is repeated meanwhile costs nobody a game.
void cLobby::OnList(const T_SENDER& sender, CNetObject*)
{
    MBLog("Thread_OnRecv(REQUEST_GAMELIST) from %s", EndpointText(sender).c_str());
    sender.visitor->gamesLeft = uint32_t(m_sessions.Items().size());
    ContinueList(sender.visitor);
}

// Whatever its length, a list doesn't flood anybody: each datagram of its reader, be it the request or the answer to a ping, brings
// him so many games and as many pings. So it goes out twice as fast after each round trip.
void cLobby::ContinueList(T_VISITOR* reader)
{
    constexpr uint32_t GAMES_A_DATAGRAM = 2;

    const T_ENDPOINT publicEnd = PublicEnd(reader->end);
    for (uint32_t sent = 0; sent < GAMES_A_DATAGRAM && reader->gamesLeft > 0; ++sent)
    {
        const CMBOneSessionItem* next = m_sessions.FindSessionAfter(reader->lastSessionId);
        const CMBOneSessionItem* item = next ? next : m_sessions.FindSessionAfter(0);
        reader->gamesLeft             = item ? reader->gamesLeft - 1 : 0;
        if (!item)
            return;
        reader->lastSessionId = item->description.sessionId;
        CNetObjectMTU answer(NET_ANSWER_GAMELIST);
        answer.WriteU32(publicEnd.address);
        answer.WriteU16(publicEnd.port);
        WriteRecord(&answer, item->DescribeFor(publicEnd));
        m_server.Send(reader->end, answer);
        if (reader->gamesLeft > 0)
            m_server.SendEmpty(reader->end, NET_REQUEST_PING);
    }
}

// --- One game

void cLobby::OnSessionInfo(const T_SENDER& sender, CNetObject* message)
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

void cLobby::OnGameState(const T_SENDER& sender, CNetObject* message)
{
    const uint32_t sessionId = message->ReadU32();
    MBLogTraffic("Thread_OnRecv (REQUEST_GAMESTATE)", sender, {}, sessionId);
    if (const CMBOneSessionItem* item = m_sessions.FindSessionById(sessionId))
        m_server.SendU32Pair(sender, NET_ANSWER_GAMESTATE, sessionId, item->description.raceState);
}

// --- Joining

// A player who has known the password may ask again, however many guesses his neighbours have made.
void cLobby::OnJoin(const T_SENDER& sender, CNetObject* message)
{
    const CMBOneSessionItem* item     = m_sessions.FindSessionById(message->ReadU32());
    const T_SHA1             password = message->ReadDigest();
    if (!item || !message->Good() || !(HasKnown(sender, *item) || m_guesses.Take(sender.address)))
        return;
    const bool isRight = CompareSha1(&password, &item->joinPassword);
    if (isRight)
        sender.visitor->knownPassword = password;
    else
        MBLogTraffic("Wrong password (REQUEST_JOINGAME)", sender, {}, item->description.sessionId);
    m_server.SendU32(sender, NET_ANSWER_JOINGAME, isRight ? 0 : uint32_t(-1));
}

bool cLobby::HasKnown(const T_SENDER& sender, const CMBOneSessionItem& game)
{
    return CompareSha1(&sender.visitor->knownPassword, &game.joinPassword);
}

// The host answers only players who know his password, so to knock at his game is to guess it. Players who have asked here first, as games
// do, may knock freely.
bool cLobby::MayKnock(const T_SENDER& sender, const CMBOneSessionItem* game)
{
    if (!game || !m_relays.Take(sender.address))
        return false;
    return !(game->description.flags & GAME_PROTECTED) || HasKnown(sender, *game) || m_guesses.Take(sender.address);
}

// A host's router lets a joiner through only once the host has sent to him, so the host is told of him. It checks the password.
void cLobby::OnRelay(const T_SENDER& sender, CNetObject* message)
{
    T_JOIN_REQUEST joiner;
    char           name[NET_TEXT_SIZE];
    message->ReadString(name);
    joiner.digest     = message->ReadDigest();
    joiner.password   = message->ReadDigest();
    joiner.sessionId  = message->ReadU32();
    joiner.privateEnd = {message->ReadU32(), message->ReadU16()};
    joiner.publicEnd  = PublicEnd(sender, joiner.privateEnd.address);
    if (message->Good() && MayKnock(sender, m_sessions.FindSessionById(joiner.sessionId)))
        WithProfile(sender, name, [=, this](int32_t profile) { Introduce(joiner, profile); });
}

// The request goes on with the host's address. Only the list is believed, or anybody could have anything sent anywhere.
void cLobby::Introduce(const T_JOIN_REQUEST& joiner, int32_t profile)
{
    CMBOneSessionItem* game = m_sessions.FindSessionById(joiner.sessionId);
    if (!game || profile < 0)
        return;
    const int32_t user = AdmitUser(joiner, joiner.sessionId, game->speaker, "Could not create map file entry (NAT_RELAY_PACKET_C2MB)");
    if (user == NO_RECORD)
        return;
    game->Introduce(user, profile, joiner.publicEnd.address);
    m_profiles.RefreshProfile(profile, m_sessions.LastSessionId());

    CNetObjectMTU relay(NET_NAT_RELAY_PACKET_MB2H);
    relay.WriteDigest(joiner.digest);
    relay.WriteDigest(joiner.password);
    for (const uint32_t value : {uint32_t(user), uint32_t(profile), DescribePlayer(profile, 0).rating, joiner.sessionId})
        relay.WriteU32(value);
    for (const T_ENDPOINT& end : {joiner.publicEnd, joiner.privateEnd})
    {
        relay.WriteU32(end.address);
        relay.WriteU16(end.port);
    }
    m_server.Send(game->speaker, relay);
}
