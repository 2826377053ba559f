// The requests of hosts.
#include <algorithm>

#include "server/core/clock.h"
#include "server/core/logs.h"
#include "server/master_browser/lobby.h"

namespace
{
constexpr size_t GAMES_AN_ADDRESS = 16;     // friends may share a router

// One player as the host's update describes him. The indexes are only the host's word until
// OnUpdate has checked them.
struct T_MEMBER : T_USER_CLAIM
{
    int32_t  user, profile;     // indexes of the map files
    uint32_t ping;              // milliseconds
};

std::vector<T_MEMBER> ReadMembers(CNetObject* update)
{
    // The count comes from the message, so it is capped before it sizes anything: a claim of a
    // million still makes only SESSION_SLOTS entries. A message that ends too soon is noticed by
    // the caller, who asks Good() before he uses a member.
    std::vector<T_MEMBER> members(std::min<uint32_t>(update->ReadU32(), SESSION_SLOTS));
    for (T_MEMBER& member : members)
    {
        member.digest     = update->ReadDigest();
        member.user       = int32_t(update->ReadU32());
        member.profile    = int32_t(update->ReadU32());
        // Braces fix the order of the two reads, address before port; as arguments in parentheses
        // they could be swapped.
        member.publicEnd  = {update->ReadU32(), update->ReadU16()};
        member.privateEnd = {update->ReadU32(), update->ReadU16()};
        member.ping       = update->ReadU32();
    }
    return members;
}
}

// --- Opening a game

void cLobby::OnCreate(const T_SENDER& sender, CNetObject* message)
{
    // Only the endpoint is taken from the sender. His visitor and game pointers stay behind,
    // because the request may have to wait for the database.
    T_CREATE_REQUEST request{sender};
    char             name[NET_TEXT_SIZE];
    const bool       described = ReadRecord(message, &request.game);
    message->ReadString(name);
    request.digest   = message->ReadDigest();
    request.password = message->ReadDigest();
    if (described && message->Good())
        WithProfile(sender, name, [=, this](int32_t profile) { OpenGame(request, profile); });
}

// A host who asks again has not heard the answer, or begins anew: his game keeps its id.
void cLobby::OpenGame(const T_CREATE_REQUEST& request, int32_t profile)
{
    const T_ENDPOINT&  speaker   = request.speaker;
    CMBOneSessionItem* listed    = m_sessions.FindSessionBySpeaker(speaker);
    // For a new game this is only a look at the next id, for the log and the map records.
    // NewSessionId() takes one below, once nothing can refuse the game any more.
    const uint32_t     sessionId = listed ? listed->description.sessionId : m_sessions.LastSessionId() + 1;
    if (profile < 0)
        return MBLogTraffic(profile == UNKNOWN_PROFILE ? "Profile name not valid (REQUEST_CREATEGAME)"
                                                       : "Could not create profile map file entry (REQUEST_CREATEGAME)",
                            speaker, {}, sessionId);

    CMBGameDesc5       game = request.game;
    const T_USER_CLAIM host{request.digest, PublicEnd(speaker, game.privateAddress), {game.privateAddress, game.privatePort}};
    const int32_t      user = AdmitUser(host, sessionId, speaker, "Could not create user map file entry (REQUEST_CREATEGAME)");
    // A listed game stays with the user who opened it. Only a new one is counted: with 16 games
    // from his address a host can't open a 17th, but may still repeat his request for one of the
    // 16.
    if (user == NO_RECORD || (listed ? listed->hostUser != user : m_sessions.CountGamesFrom(speaker.address) >= GAMES_AN_ADDRESS))
        return;

    MBLogTraffic("Thread_OnRecv (REQUEST_CREATEGAME)", speaker, {}, sessionId, user, profile);
    m_users.UpdateUser(user, sessionId, host);
    m_profiles.RefreshProfile(profile, sessionId);
    // Copied before Add() and put back afterwards, so that players introduced before the host
    // asked again still pass WasIntroduced() in his updates.
    T_INTRODUCED introduced = listed ? listed->introduced : T_INTRODUCED{};

    game.sessionId          = listed ? sessionId : m_sessions.NewSessionId();
    game.publicAddress      = host.publicEnd.address;
    game.publicPort         = host.publicEnd.port;
    CMBOneSessionItem& item = m_sessions.Add(game);
    item.speaker            = speaker;
    item.hostUser           = user;
    item.introduced         = std::move(introduced);
    // The host needs an introduction like any joiner, or an update that lists him would have him
    // kicked.
    item.Introduce(user, profile, host.publicEnd.address);
    item.joinPassword       = request.password;
    // Must come before AnswerHost, which reads the rating from this slot.
    item.players[0]         = DescribePlayer(profile, 0);
    AnswerHost(item, profile);
}

void cLobby::AnswerHost(const CMBOneSessionItem& game, int32_t profile) const
{
    CNetObjectMTU answer(NET_ANSWER_CREATEGAME);
    answer.WriteU32(game.description.sessionId);
    answer.WriteU32(game.description.publicAddress);
    answer.WriteU16(game.description.publicPort);
    for (const uint32_t value : {uint32_t(game.hostUser), uint32_t(profile), game.players[0].rating})
        answer.WriteU32(value);
    m_server.Send(game.speaker, answer);
}

// --- Keeping it listed

void cLobby::OnUpdate(const T_SENDER& host, CNetObject* message)
{
    // Never null here: OnMessage has found the game, and has already read the session id that
    // precedes the record.
    CMBOneSessionItem*          item      = host.game;
    CMBGameDesc5                game;
    const bool                  described = ReadRecord(message, &game);
    const std::vector<T_MEMBER> members   = ReadMembers(message);
    // Nothing has been changed up to here, so a refused update leaves the game as it was and
    // doesn't count as a refresh.
    if (!described || !message->Good() || T_ENDPOINT{game.publicAddress, game.publicPort} != item->Host())
        return;

    const uint32_t sessionId = item->description.sessionId;
    game.sessionId           = sessionId;       // no host gives himself another game's
    item->description        = game;
    item->lastRefresh        = ServerClock.seconds();
    // The slots are filled anew from each update, and a member who is refused below leaves his own
    // empty.
    std::ranges::fill(item->players, T_SESSION_INFO_ENTRY{});
    item->members.clear();

    const std::lock_guard<cMapFile> users(m_users), profiles(m_profiles);
    for (size_t slot = 0; slot < members.size(); ++slot)
    {
        const T_MEMBER& member = members[slot];
        // The indexes are the host's word, so the pair must be one introduced to this game before
        // the user's record is compared with the claim.
        const bool      valid  = item->WasIntroduced(member.user, member.profile) && m_users.ValidateUser(member.user, member);
        item->members.push_back(member.publicEnd);
        if (valid)
            m_users.UpdateUser(member.user, sessionId, member);
        if (valid && m_profiles.RefreshProfile(member.profile, sessionId))
        {
            item->players[slot] = DescribePlayer(member.profile, member.ping);
            // emplace keeps the first time: a player listed at second 100 and again at 105 stays
            // at 100, so OnRaceResult counts him from 120 on.
            item->listedSince.emplace(member.profile, item->lastRefresh);
            ReloadIfStale(member.profile);
            continue;
        }
        // The order names a digest alone: of two who have the same, the wrong one might go.
        const auto isNamesake = [&](const T_MEMBER& other) { return CompareSha1(&other.digest, &member.digest); };
        // The count includes the member himself, so 1 means that nobody shares his digest. With 2
        // no order goes out, but his slot stays empty and the log gets its line.
        if (std::ranges::count_if(members, isNamesake) == 1)
            KickClient(member.digest, host);
        MBLogTraffic(valid ? "Kick Profile (REQUEST_UPDATEGAME)" : "Kick User (REQUEST_UPDATEGAME)", member.publicEnd, host, sessionId,
                     member.user, member.profile);
    }
}

void cLobby::OnLeave(const T_SENDER& host, CNetObject*)
{
    const uint32_t sessionId = host.game->description.sessionId;
    MBLog("HOST_LEAVE Success (SessionID=%u)", sessionId);
    m_sessions.Remove(sessionId);
}

// --- Who may play

int32_t cLobby::AdmitUser(const T_USER_CLAIM& user, uint32_t sessionId, const T_ENDPOINT& host, const char* refusal)
{
    int32_t index = m_users.FindUser(user);
    // A known user costs nothing; only a new one draws on the allowance of his address. When that
    // is used up he is refused just as when no record can be added.
    if (index == NO_RECORD && m_newUsers.Take(user.publicEnd.address))
        index = m_users.AddUser(sessionId, user);
    if (index == NO_RECORD)
        MBLogTraffic(refusal, user.publicEnd, host, sessionId, index);
    return index;
}

void cLobby::KickClient(const T_SHA1& digest, const T_ENDPOINT& host)
{
    CNetObjectMTU kick(NET_MB_REQUEST_KICK_CLIENT);
    kick.WriteDigest(digest);
    m_server.Send(host, kick);
}
