// Profiles and their ratings: what the lobby hands to the database thread, and what it does with the answers.
#include <algorithm>
#include <cstdlib>

#include "server/core/clock.h"
#include "server/core/logs.h"
#include "server/master_browser/lobby.h"
#include "server/master_browser/records.h"

namespace
{
// How many jobs may be with the database thread before one more of a kind is refused.
constexpr size_t SHORT_QUEUE  = 3;          // even a database that hangs is through with these before a host gives up
constexpr size_t RELOAD_LIMIT = 32;         // the next update tries again
constexpr size_t LOOKUP_LIMIT = 256;        // anybody can ask for these
constexpr size_t RESULT_LIMIT = 4096;       // a refused result is lost

constexpr uint32_t FEWEST_RATED = 2;
constexpr int64_t  LEAST_RACE   = 20;       // seconds: a lap of a very short track, less an update that got lost
}

// --- Loading

// The figures of a known profile are worth only a short wait: its player can do with the old ones.
void cLobby::WithProfile(const T_ENDPOINT& asker, const std::string& name, std::function<void(int32_t profile)> then)
{
    const int32_t profile = m_profiles.FindProfileByName(name);
    if (profile == NO_RECORD)
    {
        if (m_lookups.Take(asker.address))
            PostLoad(LOOKUP_LIMIT, name, then);
    }
    else if (m_profiles.IsStale(profile) && PostLoad(SHORT_QUEUE, name, then))
        m_profiles.NoteReload(profile);
    else
        then(profile);
}

void cLobby::ReloadIfStale(int32_t profile)
{
    if (m_profiles.IsStale(profile) && PostLoad(RELOAD_LIMIT, m_profiles.GetProfile(profile)->name, [](int32_t) {}))
        m_profiles.NoteReload(profile);
}

bool cLobby::PostLoad(size_t limit, const std::string& name, std::function<void(int32_t profile)> then)
{
    return m_database->Post(limit, [=, this]
    {
        const std::optional<T_PROFILE_FIGURES> figures = LoadProfile(m_settings, name);
        const std::scoped_lock                 guard(m_sessions);
        then(KeepProfile(name, figures));
    });
}

int32_t cLobby::KeepProfile(const std::string& name, const std::optional<T_PROFILE_FIGURES>& figures)
{
    const std::lock_guard guard(m_profiles);
    const int32_t         profile = m_profiles.FindProfileByName(name);
    if (profile != NO_RECORD)
    {
        if (figures)
            m_profiles.SetFigures(profile, *figures);
        return profile;
    }
    if (figures)
        return m_profiles.AddProfile(name, *figures);
    MBLog("Profile %s does not exists", name.c_str());
    return UNKNOWN_PROFILE;
}

T_SESSION_INFO_ENTRY cLobby::DescribePlayer(int32_t profile, uint32_t ping)
{
    const T_PROFILE_RECORD record = m_profiles.GetProfile(profile).value_or(T_PROFILE_RECORD{});
    T_SESSION_INFO_ENTRY   player{.ping      = ping,
                                  .highScore = uint32_t(record.figures.highScore),
                                  .ranking   = uint32_t(record.figures.ranking),
                                  .reserve   = record.reserved,
                                  .rating    = uint32_t(record.figures.rating)};
    CopyNetText(player.name, record.name);
    return player;
}

// --- A profile by its code

void cLobby::OnProfileCode(const T_SENDER& sender, CNetObject* message)
{
    char userName[NET_TEXT_SIZE + 1], code[NET_TEXT_SIZE + 1];
    message->ReadString(userName);
    message->ReadString(code);
    if (!message->Good() || !m_lookups.Take(sender.address))
        return;
    m_database->Post(LOOKUP_LIMIT, [=, this]
    {
        const T_CLAIMED_PROFILE profile = ClaimProfile(m_settings, userName, code);
        MBLogTraffic("REQUEST_NAME_FROM_PROFILECODE ", sender, {}, 0, profile.userId, atoi(code));
        m_server.SendString(sender, NET_ANSWER_NAME_FROM_PROFILE_CODE, profile.name);
    });
}

// --- Results

// A race counts for players whom this server has let into the game, and who have been in it for as long as a race takes at least. Names
// have no password: nobody's rating moves by the word of a host who makes up all his rivals.
void cLobby::OnRaceResult(const T_SENDER& host, CNetObject* message)
{
    const uint32_t count = message->ReadU32();
    if (count < FEWEST_RATED || count > SESSION_SLOTS)
        return;

    std::vector<int32_t> profiles;
    for (uint32_t place = 0; place < count; ++place)
    {
        const int32_t profile = int32_t(message->ReadU32());
        const auto    listed  = host.game->listedSince.find(profile);
        if (listed != host.game->listedSince.end() && ServerClock.seconds() - listed->second >= LEAST_RACE)
            profiles.push_back(profile);
    }
    if (!message->Good())
        return;
    if (host.game->AreNeighbours(profiles))
        profiles.clear();
    for (const int32_t profile : profiles)
        m_sessions.ForgetListing(host.address, profile);

    const uint32_t sessionId = host.game->description.sessionId;
    if (!m_database->Post(RESULT_LIMIT, [=, this] { RateAndAnswer(host, sessionId, profiles); }))
        MBLogTraffic("Race result dropped, the database is too slow", host, {}, sessionId);
}

// On the database thread. The game may be gone by now: its race counts all the same.
void cLobby::RateAndAnswer(const T_ENDPOINT& host, uint32_t sessionId, const std::vector<int32_t>& profiles)
{
    std::unique_lock     guard(m_sessions);
    std::vector<int32_t> ids;
    for (const int32_t profile : profiles)
        if (const int32_t id = m_profiles.GetProfile(profile)->figures.databaseId; std::ranges::count(ids, id) == 0)
            ids.push_back(id);

    guard.unlock();
    const auto ratings = ids.size() >= FEWEST_RATED ? RateRace(m_settings, ids) : std::map<int32_t, int32_t>();
    guard.lock();

    CMBOneSessionItem* item = m_sessions.FindSessionById(sessionId);
    for (const int32_t profile : profiles)
    {
        T_PROFILE_RECORD record = *m_profiles.GetProfile(profile);
        if (!ratings.contains(record.figures.databaseId))
            continue;
        record.figures.rating = ratings.at(record.figures.databaseId);
        m_profiles.SetFigures(profile, record.figures);
        if (T_SESSION_INFO_ENTRY* player = item ? item->FindSlotByName(record.name) : nullptr)
            player->rating = uint32_t(record.figures.rating);
    }
    SendSessionInfo(host, sessionId);
}
