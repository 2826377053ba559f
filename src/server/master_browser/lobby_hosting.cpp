// The requests of hosts. The list tells everybody a game's id and address, so what changes a game counts only from that address.
#include <algorithm>

#include "server/core/clock.h"
#include "server/core/logs.h"
#include "server/master_browser/lobby.h"

namespace
{
struct T_MEMBER : T_USER_CLAIM
{
    int32_t  user, profile;     // indexes of the map files
    uint32_t ping;              // milliseconds
};

std::vector<T_MEMBER> ReadMembers(CNetObject* update)
{
    std::vector<T_MEMBER> members(std::min<uint32_t>(update->ReadU32(), SESSION_SLOTS));
    for (T_MEMBER& member : members)
    {
        member.digest     = update->ReadDigest();
        member.user       = int32_t(update->ReadU32());
        member.profile    = int32_t(update->ReadU32());
        member.publicEnd  = {update->ReadU32(), update->ReadU16()};
        member.privateEnd = {update->ReadU32(), update->ReadU16()};
        member.ping       = update->ReadU32();
    }
    return members;
}
}

// --- Opening a game

void cLobby::OnCreate(const T_ENDPOINT& sender, CNetObject* message)
{
    CMBGameDesc5 game;
    char         name[NET_TEXT_SIZE];
    const bool   described = ReadRecord(message, &game);
    message->ReadString(name);
    const T_USER_CLAIM host{message->ReadDigest(), sender, {game.privateAddress, game.privatePort}};
    const T_SHA1       password = message->ReadDigest();
    if (!described || !message->Good())
        return;

    const CMBOneSessionItem* listed = m_sessions.FindSessionByAddress(sender);
    game.sessionId                  = listed ? listed->description.sessionId : m_sessions.NewSessionId();
    game.publicAddress              = sender.address;
    game.publicPort                 = sender.port;
    const int32_t user = AdmitUser(host, game.sessionId, sender, {"Could not create user map file entry (REQUEST_CREATEGAME)",
                                                                  "Kick User (REQUEST_CREATEGAME)"});
    if (user == NO_RECORD)
        return;
    m_users.UpdateUser(user, game.sessionId, host);
    WithProfile(name, game.sessionId, [=, this](int32_t profile) { OpenGame({game, password, user}, profile); });
}

void cLobby::OpenGame(const T_CREATE_REQUEST& request, int32_t profile)
{
    const uint32_t   sessionId = request.game.sessionId;
    const T_ENDPOINT host      = {request.game.publicAddress, request.game.publicPort};
    if (profile < 0)
        return MBLogTraffic(profile == UNKNOWN_PROFILE ? "Profile name not valid (REQUEST_CREATEGAME)"
                                                       : "Could not create profile map file entry (REQUEST_CREATEGAME)",
                            host, {}, sessionId, request.user);

    MBLogTraffic("Thread_OnRecv (REQUEST_CREATEGAME)", host, {}, sessionId, request.user, profile);
    if (m_sessions.FindSessionByAddress(host))
        return;
    CMBOneSessionItem& item = m_sessions.Add(request.game);
    item.joinPassword       = request.password;
    item.players[0]         = DescribePlayer(profile, 0);

    CNetObjectMTU answer(NET_ANSWER_CREATEGAME);
    answer.WriteU32(sessionId);
    answer.WriteU32(host.address);
    answer.WriteU16(host.port);
    for (const uint32_t value : {uint32_t(request.user), uint32_t(profile), item.players[0].rating})
        answer.WriteU32(value);
    m_server.Send(host, answer);
}

// --- Keeping it listed

void cLobby::OnUpdate(const T_ENDPOINT& sender, CNetObject* message)
{
    CMBGameDesc5                game;
    const uint32_t              sessionId = message->ReadU32();
    const bool                  described = ReadRecord(message, &game);
    const std::vector<T_MEMBER> members   = ReadMembers(message);
    const T_ENDPOINT            host      = {game.publicAddress, game.publicPort};
    CMBOneSessionItem*          item      = m_sessions.FindSessionById(sessionId);
    if (!described || !message->Good() || !item || item->Host() != host || sender.address != host.address)
        return;

    game.sessionId    = sessionId;      // no host gives himself another game's
    item->description = game;
    item->lastRefresh = ServerClock.seconds();
    std::ranges::fill(item->players, T_SESSION_INFO_ENTRY{});

    const std::lock_guard<cMapFile> users(m_users), profiles(m_profiles);
    for (size_t slot = 0; slot < members.size(); ++slot)
    {
        const T_MEMBER& member = members[slot];
        const bool      valid  = m_users.ValidateUser(member.user, member);
        if (valid)
            m_users.UpdateUser(member.user, sessionId, member);
        if (valid && m_profiles.RefreshProfile(member.profile, sessionId))
        {
            item->players[slot] = DescribePlayer(member.profile, member.ping);
            ReloadIfStale(member.profile);
            continue;
        }
        KickClient(member.digest, host);
        MBLogTraffic(valid ? "Kick Profile (REQUEST_UPDATEGAME)" : "Kick User (REQUEST_UPDATEGAME)", member.publicEnd, host, sessionId,
                     member.user, member.profile);
    }
}

void cLobby::OnLeave(const T_ENDPOINT& sender, CNetObject* message)
{
    const uint32_t           sessionId = message->ReadU32();
    const CMBOneSessionItem* item      = m_sessions.FindSessionById(sessionId);
    if (!item || item->Host().address != sender.address)
        return MBLog("HOST_LEAVE Failed (SessionID=%u)", sessionId);
    MBLog("HOST_LEAVE Success (SessionID=%u)", sessionId);
    m_sessions.Remove(sessionId);
}

// --- Who may play

int32_t cLobby::AdmitUser(const T_USER_CLAIM& user, uint32_t sessionId, const T_ENDPOINT& host, const T_REFUSALS& refusals)
{
    const int32_t known = m_users.FindUserByDigest(user.digest), index = known != NO_RECORD ? known : m_users.AddUser(sessionId, user);
    if (index == NO_RECORD)
        MBLogTraffic(refusals.noRoom, user.publicEnd, host, sessionId);
    if (index == NO_RECORD || m_users.ValidateUser(index, user))
        return index;
    KickUser(index);
    MBLogTraffic(refusals.isElsewhere, user.publicEnd, host, sessionId, index);
    return NO_RECORD;
}

void cLobby::KickClient(const T_SHA1& digest, const T_ENDPOINT& host)
{
    CNetObjectMTU kick(NET_MB_REQUEST_KICK_CLIENT);
    kick.WriteDigest(digest);
    m_server.Send(host, kick);
}

// Out of the game in which he was last seen.
void cLobby::KickUser(int32_t user)
{
    const std::optional<T_USER_RECORD> record = m_users.GetUser(user);
    if (const CMBOneSessionItem* item = record ? m_sessions.FindSessionById(record->sessionId) : nullptr)
        KickClient(record->digest, item->Host());
}
