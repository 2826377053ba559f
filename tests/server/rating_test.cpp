/*
 * Runs races through RatePlayers and compares the ratings and deviations with fixed figures. Race
 * copies the players in finishing order, rates the copies and writes them back, so each race
 * builds on the one before and their order can't be changed. The other tests push the formula to
 * its limits, with one pairing repeated a hundred times and with absurd figures.
 */
#include "server/master_browser/rating.h"

#include "server/context.h"
#include "server/master_browser/records.h"

namespace
{
constexpr int64_t DAY = 86400;

RacePlayer NewPlayer(const char* name)
{
    RacePlayer player{name};
    MakeNewPlayer(&player);
    return player;
}

// The winner first. Gives "rating/deviation" of each.
std::string Race(std::vector<RacePlayer*> order, int64_t time)
{
    std::vector<RacePlayer> players;
    // The right side of the assignment is evaluated first, so the size is read before the player
    // is added: the winner gets position 0, the next one 1.
    for (RacePlayer* player : order)
        players.emplace_back(*player).position = int32_t(players.size());
    RatePlayers(players, cSteppedServerClock::START + time);

    std::string figures;
    for (size_t i = 0; i < order.size(); ++i)
    {
        *order[i] = players[i];
        figures += std::to_string(players[i].rating) + "/" + std::to_string(players[i].deviation) + " ";
    }
    return figures;
}
}

// The figures were worked out apart from this code, in double precision.
TEST(Rating, ASeasonOfThree)
{
    RacePlayer ann = NewPlayer("Ann"), bob = NewPlayer("Bob"), eve = NewPlayer("Eve");
    EXPECT_EQ(Race({&ann, &bob}, 0), "1525/96 1475/96 ");
    EXPECT_EQ(Race({&eve, &bob, &ann}, 30), "1547/93 1480/90 1477/90 ");
    EXPECT_EQ(Race({&bob, &eve}, 30 + 20 * DAY), "1506/91 1519/93 ");
    // A long rest makes a rating less certain: after more than a year Ann's deviation goes up from
    // 90 to 93 although she races.
    EXPECT_EQ(Race({&ann, &eve, &bob}, 400 * DAY), "1528/93 1516/93 1458/93 ");

    char digest[41];
    Sha1Hex(digest, ann.vector.bytes.data(), ann.vector.bytes.size());
    EXPECT_STREQ(digest, "1cdd01dd043a3f2aea8dfcc637483751a0b5d516");
}

// With the ratings held level the formula would pay for ever.
TEST(Rating, BeatingTheSameFriendStopsPaying)
{
    RacePlayer ann = NewPlayer("Ann"), bob = NewPlayer("Bob");
    int32_t    before = 0;
    for (int race = 0; race < 100; ++race)
    {
        before     = ann.vector.Count();
        ann.rating = bob.rating = 1500;
        Race({&ann, &bob}, race);
        ASSERT_TRUE(ann.deviation >= 30 && ann.deviation <= 100);
    }
    EXPECT_GT(ann.rating, 1800);
    // The vector's count before the last race equals the rating after it, so that race paid
    // nothing.
    EXPECT_EQ(ann.rating, before);
}

TEST(Rating, FiguresTypedIntoTheDatabaseDoNoHarm)
{
    for (const char* text : {"", "12a", "-5", " 1", "12345678901"})
        EXPECT_EQ(ParseDecimal(text), 0) << text;
    EXPECT_EQ(ParseDecimal("4102444800"), 4102444800);

    RacePlayer ann = NewPlayer("Ann"), bob = NewPlayer("Bob");
    ann.deviation = bob.rating = INT32_MAX;
    bob.deviation = 0;
    Race({&ann, &bob}, 0);
    EXPECT_TRUE(ann.rating >= 1500 && bob.rating <= 1500);
}
