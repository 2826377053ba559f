// Scores, ranking tables and the ways of a duel; none needs a level.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/game_base.h"

namespace
{

class Scoring : public testing::Test
{
protected:
    // The first row holds the limits of a lap, the second those of the race, each as gold, silver,
    // bronze in milliseconds. A lap of 60000 is thus still gold and a race of 195000 still bronze.
    Scoring() { race.medalTimes = {{60000, 62000, 65000}, {180000, 187000, 195000}}; }
    // The tests write into the global _GameBase through a reference, and the ranking tables point
    // into this fixture's players. Without the reset the next test would find pointers to players
    // that are gone.
    ~Scoring() override
    {
        race.medalTimes = {};
        race.order = {};
        race.series = {};
        ResetGameLink();
    }

    // Both times lie exactly on the gold limits set in the constructor, so a slower time can only
    // lose points.
    static constexpr T_RACE_RESULT PERFECT = {.raceTime = 180000, .fastestLap = 1, .mode = GAME_MODE_RACE,
                                              .eventBonus = 1, .bestLap = 60000};

    T_GAME_RACE& race = _GameBase.race;
    T_PLAYER     players[18] = {};
};

TEST_F(Scoring, TheRowsOfAModeMakeItsTotal)
{
    // Every case changes a fresh copy of PERFECT. The total may pass the best: 3 ms off the race
    // and 400 ms off the lap give 15100 against 15000.
    struct
    {
        void  (*change)(T_RACE_RESULT& result);
        int32_t total, best;
    } const cases[] = {
        {[](T_RACE_RESULT&) {}, 15000, 15000},
        {[](T_RACE_RESULT& r) { r.levelIndex = 1; }, 30000, 30000},
        {[](T_RACE_RESULT& r) { r.levelIndex = 5; }, 60000, 60000},
        {[](T_RACE_RESULT& r) { r.raceTime += 40000; }, 10000, 15000},
        {[](T_RACE_RESULT& r) { r.raceTime -= 3, r.bestLap -= 400; }, 15100, 15000},
        {[](T_RACE_RESULT& r) { r.bestLap = 0xFFFFFFFF, r.fastestLap = 0; }, 12000, 15000},
        {[](T_RACE_RESULT& r) { r.startPosition = 200, r.finishOrder = 2, r.damage = 30; }, 12100, 15000},
        {[](T_RACE_RESULT& r) { r.mode = GAME_MODE_ARCADE, r.damage = 30; }, 13000, 13000},
        {[](T_RACE_RESULT& r) { r.mode = GAME_MODE_DUEL, r.finishOrder = 1; }, 5000, 6000},
        {[](T_RACE_RESULT& r) { r.mode = GAME_MODE_RATED; }, 0, 0},
    };
    // This must stay a reference, because the case number in the messages is the distance of its
    // address from the start of the array.
    for (const auto& each : cases)
    {
        T_RACE_RESULT result = PERFECT;
        each.change(result);
        EXPECT_EQ(Game_ScoreTotal(&result), each.total) << "case " << &each - cases;
        EXPECT_EQ(Game_ScoreMaxTotal(&result), each.best) << "case " << &each - cases;
    }
}

TEST_F(Scoring, AMedalIsWonUpToItsTime)
{
    EXPECT_EQ(Game_LapMedal(60000), MEDAL_GOLD);
    EXPECT_EQ(Game_LapMedal(60001), MEDAL_SILVER);
    EXPECT_EQ(Game_TimeMedal(195000), MEDAL_BRONZE);
    EXPECT_EQ(Game_TimeMedal(195001), MEDAL_NONE);
}

TEST_F(Scoring, AQualifyingKeepsEachDriversBest)
{
    Game_RecordBestValue(&players[0], 83000);
    Game_RecordBestValue(&players[1], 84000);
    Game_RecordBestValue(&players[0], 85000);
    EXPECT_EQ(RankTableFind(&race.order.bestValues, &players[0]), 0);
    // A value beyond NO_TIME_MARKER does replace the better 83000, and so drops him behind the
    // other's 84000.
    Game_RecordBestValue(&players[0], NO_TIME_MARKER + 1);
    EXPECT_EQ(RankTableFind(&race.order.bestValues, &players[0]), 1);
}

TEST_F(Scoring, PlacesFollowTheTimesAndSixteenAreKept)
{
    GameLink.stage = STAGE_RACE;
    // Seventeen finish, and only number 5 is faster. He moves to place 0, players 0 to 4 shift to
    // places 1 to 5, and the last one finds all sixteen rows taken.
    for (uint32_t i = 0; i < 17; ++i)
        Game_PlayerFinished(&players[i], i, i == 5 ? 1000 : 2000);
    EXPECT_EQ(race.order.finishers.count, 16u);
    EXPECT_EQ(players[5].place, 0);
    EXPECT_EQ(players[4].place, 5) << "equal times keep their order";
    EXPECT_EQ(RankTableFind(&race.order.finish, &players[16]), -1);

    // The result is the index that the row had. With one row free, the 3000 that comes last now
    // fits in at 15.
    EXPECT_EQ(RankTableRemove(&race.order.finish, &players[0]), 1);
    EXPECT_EQ(RankTableSet(&race.order.finish, &players[16], 3000), 15);
}

TEST_F(Scoring, ADuelOfOneRoundEachGoesToTheFasterWin)
{
    struct
    {
        uint8_t      before, now;           // the player's places
        uint32_t     timeNow;               // of the winner; 100 s before
        T_DUEL_PLACE place;
    } const cases[] = {{0, 0, 110000, DUEL_WON}, {1, 1, 90000, DUEL_LOST},  {1, 0, 90000, DUEL_WON},   {1, 0, 110000, DUEL_LOST},
                       {0, 1, 90000, DUEL_LOST}, {0, 1, 110000, DUEL_WON}, {1, 0, 100000, DUEL_TIE}};
    GameLink.mode = GAME_MODE_DUEL;
    for (const auto& each : cases)
    {
        race.series = {.round = 1, .rounds = 2, .previousLeaderTime = 100000};
        players[0].previousPlace = each.before;
        // The row belongs to players[1] in every case, even where the player himself has place 0:
        // the winner follows from the places, and the row only supplies his time. With places 1
        // then 0, 90000 beats the earlier 100000 and wins, 110000 loses.
        race.order.finish.entries[0] = {each.timeNow, &players[1]};
        players[0].place = each.now;
        Game_ComputeSeriesPlace(&players[0]);
        EXPECT_EQ(players[0].seriesPlace, each.place) << "case " << &each - cases;
    }
}

TEST_F(Scoring, TheFormMovesWithThePlaceBetweenItsLimits)
{
    T_CATEGORY_CONFIG config = {};
    T_PLAYER          player = {.categoryConfig = &config};
    // From 70, place 2 adds 5, place 5 changes nothing and place 7 takes 5. The outer rows meet
    // the limits: 98 stops at 100 and 52 at 50.
    for (const auto& [form, place, expected] : {std::tuple{98u, 0, 100u}, {70u, 2, 75u}, {70u, 5, 70u}, {70u, 7, 65u}, {52u, 12, 50u}})
    {
        config.form = form;
        player.place = static_cast<uint8_t>(place);
        Game_AdjustPlayerRating(&player);
        EXPECT_EQ(config.form, expected);
    }
}

}
