/*
 * Turns profile lookups, claims and race results into queries on two databases, one of users and
 * one of profiles and races. A race is a single transaction on one connection: its places are
 * inserted, read back joined with the profiles, rated in memory and written out before the commit.
 * Nothing is kept here between calls, so the databases hold all the state. Numbers in the rows of
 * a query pass through ParseDecimal, which turns anything odd into 0.
 */
#include "server/master_browser/records.h"

#include <algorithm>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/digest.h"
#include "host/threads/clock.h"
#include "host/threads/threads.h"
#include "server/core/clock.h"
#include "server/core/hex.h"
#include "server/master_browser/rating.h"

namespace
{
using std::to_string;

// A result is sent only once, so it waits for a database that restarts.
void AwaitDatabase(const T_DATABASE_SETTINGS& settings)
{
    constexpr uint32_t PATIENCE = 5000, PAUSE = 100;        // milliseconds

    const uint32_t start = GetHostMilliseconds();
    // Connect is tried at least once. Running out of patience isn't reported: RateRace opens its
    // own connection next and meets the failure there.
    while (!cHostDatabase().Connect(settings.account, settings.records) && GetHostMilliseconds() - start < PATIENCE)
        HostSleep(PAUSE);
}

// 0 after a failure: with a guessed number the players would join an older race, which would be rated again.
int64_t StoreRace(cDbConnection* database, std::span<const int32_t> profileIds)
{
    T_DATABASE_ROWS rows;
    if (!database->Execute("START TRANSACTION") || !database->Execute("SELECT max(GameID) FROM playerraceinfo", &rows))
        return 0;
    // With 41 as the highest number, the profiles {7, 9, 4} become the rows (42,7,0), (42,9,1) and
    // (42,4,2). In an empty table the maximum is no number, so ParseDecimal gives 0 and the first
    // race is 1.
    const int64_t gameId = ParseDecimal(rows[0][0]) + 1;
    for (size_t place = 0; place < profileIds.size(); ++place)
        if (!database->Execute(FormatText("INSERT INTO playerraceinfo VALUES (%ld,%d,%zu)", gameId, profileIds[place], place)))
            return 0;
    return gameId;
}

RacePlayer ReadPlayer(const std::vector<std::string>& row)
{
    // Must follow the order of the columns in LoadRace's query. `Reserve` comes last there and
    // isn't read.
    enum { ID, POSITION, LAST_RACE, RATING, DEVIATION, NAME, VECTOR };

    const auto number = [&](int column) { return int32_t(ParseDecimal(row[column])); };
    RacePlayer player{row[NAME], number(ID), number(POSITION), ParseDecimal(row[LAST_RACE]), number(RATING), number(DEVIATION)};
    // Without a vector the rating and deviation just read are replaced as well, since a rating has
    // to equal the count of bits set in its vector.
    if (row[VECTOR].empty())
        MakeNewPlayer(&player);
    else
        HexToBytes(player.vector.bytes.data(), player.vector.bytes.size(), row[VECTOR]);
    return player;
}

// The order picks the bits of each pair, and the database promises none.
std::vector<RacePlayer> LoadRace(cDbConnection* database, int64_t gameId)
{
    T_DATABASE_ROWS rows;
    database->Execute("SELECT `PlayerID`,`Position`,`LastMultiGame`,`Rating`,`RatingDeviation`,`ProfileName`,`AntiFarmVector`,`Reserve`"
                      " FROM `playerraceinfo` pri, `profiles` pro WHERE pri.`PlayerID` = pro.`ProfileID` AND pri.`GameID` = " +
                          to_string(gameId), &rows);
    rows.resize(std::min<size_t>(rows.size(), SESSION_SLOTS));

    std::vector<RacePlayer> players;
    for (const std::vector<std::string>& row : rows)
        players.push_back(ReadPlayer(row));
    std::ranges::sort(players, {}, &RacePlayer::position);
    return players;
}

bool StorePlayer(cDbConnection* database, const RacePlayer& player)
{
    // Two hex digits for each of the 512 bytes and a closing zero: 1025 characters.
    char vector[2 * sizeof(player.vector.bytes) + 1];
    BytesToHex(vector, player.vector.bytes.data(), player.vector.bytes.size());
    return database->Execute("UPDATE profiles SET `Rating` = " + to_string(player.rating) + ", `RatingDeviation` = " +
                             to_string(player.deviation) + ", `LastMultiGame` = " + to_string(player.lastRace) +
                             ", `AntiFarmVector` = '" + vector + "' WHERE `ProfileID` = " + to_string(player.profileId));
}
}

int64_t ParseDecimal(std::string_view text)
{
    constexpr size_t MOST_DIGITS = 10;

    // Ten digits lie well within the range of stoll, so it can't throw. A sign is refused too:
    // "-5" gives 0.
    const bool isNumber = !text.empty() && text.size() <= MOST_DIGITS && text.find_first_not_of("0123456789") == text.npos;
    return isNumber ? std::stoll(std::string(text)) : 0;
}

std::optional<T_PROFILE_FIGURES> LoadProfile(const T_DATABASE_SETTINGS& settings, const std::string& name)
{
    cDbConnection database(settings.account, settings.records);
    database.SetTable("profiles", "ProfileName");
    // Counted first, because figures of 0 alone wouldn't tell a missing profile from a new one.
    if (database.CountKey(name) == 0)
        return std::nullopt;
    const T_PROFILE_FIGURES figures{database.GetInt(name, "ProfileID"), database.GetInt(name, "HighScore"),
                                    database.GetInt(name, "Ranking"), database.GetInt(name, "Rating")};
    // Asked after the last read, so that figures from a connection that failed on the way aren't
    // taken for real ones.
    return database.Good() ? std::optional(figures) : std::nullopt;
}

T_CLAIMED_PROFILE ClaimProfile(const T_DATABASE_SETTINGS& settings, const std::string& userName, const std::string& code)
{
    cDbConnection directory(settings.account, settings.userDirectory);
    directory.SetTable("users", "UserName");
    const int32_t userId = directory.GetInt(userName, "UserID");

    cDbConnection records(settings.account, settings.records);
    records.SetTable("profiles", "ProfileCode");
    const std::string name = records.GetValue(code, "ProfileName");
    // An unknown user leaves the profile's owner as he was, though the name is still returned.
    if (userId != 0)
        records.SetInt(code, "UserID", userId);
    return {name, userId};
}

// A connection that closes before its "COMMIT" leaves nothing behind.
std::map<int32_t, int32_t> RateRace(const T_DATABASE_SETTINGS& settings, std::span<const int32_t> profileIds)
{
    AwaitDatabase(settings);
    cDbConnection database(settings.account, settings.records);
    const int64_t gameId = StoreRace(&database, profileIds);
    if (gameId == 0)
        return {};

    // Read over the same connection, which sees its own rows before they are committed. An id
    // without a row in `profiles` drops out in the join, and is neither rated nor returned.
    std::vector<RacePlayer> players = LoadRace(&database, gameId);
    RatePlayers(players, ServerClock.date());

    std::map<int32_t, int32_t> ratings;
    for (const RacePlayer& player : players)
        if (database.Good() && StorePlayer(&database, player))
            ratings[player.profileId] = player.rating;
    // The ratings are given out only once the commit has succeeded, so the caller never passes on
    // any that the database didn't keep.
    if (!database.Good() || !database.Execute("COMMIT"))
        return {};
    return ratings;
}
