/*
 * Checks the number functions, whole-number angles, the seeded random sequence and the rules of a
 * vote. The exact functions are compared with the double versions of the standard library for
 * accuracy, and their bits are folded into one hash for sameness. That run draws its arguments
 * from RandomSeeded, so its hash also depends on the sequence fixed further down. The vote tests
 * start from one small vote and follow its result and count through casting, withdrawing and
 * running out of time.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "vuzivov/vuzivov.h"

// --- Functions with the same bytes everywhere

static uint32_t HashFloat(uint32_t hash, float value)
{
    // Copying the bits makes even 0.0 and -0.0 differ, and multiplying after each value makes the
    // order count.
    uint32_t bits;
    memcpy(&bits, &value, sizeof bits);
    return (hash ^ bits) * 16777619u;
}

// The error is measured in steps between neighbouring floats at the size of the true value.
// Perfect rounding gives at most 0.5.
static double ErrorInLastPlaces(float value, double truth)
{
    const float nearest = std::fabs(static_cast<float>(truth));
    return std::fabs(value - truth) / (std::nextafter(nearest, INFINITY) - nearest);
}

TEST(ExactMath, IsAccurateAndNeverChanges)
{
    uint32_t hash = 2166136261u;
    double   worst = 0.0;
    const auto check = [&](float value, double truth)
    {
        hash = HashFloat(hash, value);
        worst = std::max(worst, ErrorInLastPlaces(value, truth));
    };
    int32_t seed = 1;
    for (int i = 0; i < 20000; ++i)
    {
        const float x = (RandomSeeded(&seed) - 16384) * (i % 2 ? 0.01f : 7.3f) + RandomSeeded(&seed) * 1e-6f;
        const float unit = RandomSeeded(&seed) / 16384.0f - 1.0f;
        check(ExactSin(x), std::sin(static_cast<double>(x)));
        check(ExactCos(x), std::cos(static_cast<double>(x)));
        check(ExactTan(x), std::tan(static_cast<double>(x)));
        check(ExactAtan2(x, unit), std::atan2(static_cast<double>(x), static_cast<double>(unit)));
        check(ExactAsin(unit), std::asin(static_cast<double>(unit)));
        check(ExactAcos(unit), std::acos(static_cast<double>(unit)));
        // The factor 80 keeps the result inside the range of normal floats, as e^88.8 would
        // already overflow.
        check(ExactExp(unit * 80.0f), std::exp(static_cast<double>(unit * 80.0f)));
        // The added 1e-3f keeps the argument away from 0, where the logarithm has no finite value.
        check(ExactLog(std::fabs(x) + 1e-3f), std::log(static_cast<double>(std::fabs(x) + 1e-3f)));
        check(ExactPow(std::fabs(x) + 1e-3f, unit * 5.0f),
              std::pow(static_cast<double>(std::fabs(x) + 1e-3f), static_cast<double>(unit * 5.0f)));
    }
    EXPECT_LT(worst, 0.51);
    // Nine results from each of 20000 rounds enter the hash in call order. Adding, dropping or
    // moving a check changes the number even when the functions stay the same.
    EXPECT_EQ(hash, 31781736u);
}

TEST(ExactMath, EndsOfTheRange)
{
    constexpr float inf = std::numeric_limits<float>::infinity();
    EXPECT_EQ(ExactPow(0.0f, 2.0f), 0.0f);
    EXPECT_EQ(ExactPow(0.0f, -2.0f), inf);
    EXPECT_EQ(ExactPow(-2.0f, 3.0f), -8.0f);
    EXPECT_TRUE(std::isnan(ExactPow(-2.0f, 0.5f)));
    EXPECT_EQ(ExactPow(10.0f, 60.0f), inf);
    EXPECT_EQ(ExactExp(-inf), 0.0f);
    EXPECT_EQ(ExactLog(0.0f), -inf);
    EXPECT_EQ(ExactAtan2(0.0f, 0.0f), 0.0f);
    // Arguments beyond 1 are held at the quarter turn instead of giving NaN.
    EXPECT_FLOAT_EQ(ExactAsin(1.5f), 1.57079633f);
    EXPECT_LE(std::fabs(ExactSin(3e38f)), 1.0f);
    EXPECT_TRUE(std::isnan(ExactSin(inf)));
}

// --- Whole-number angles

TEST(FixedAngle, Arctangents)
{
    InitVuzivov();
    // A full turn is 4096 units, so 512 is 45 degrees. The angle is rounded down: INT32_MAX over 1
    // falls just short of 1024 and gives 1023, and INT32_MIN over -1 falls just past -1024 and
    // gives -1025.
    const struct { int32_t y, x, angle; } cases[] = {
        {0, -5, -2048}, {3, 0, 1024}, {0, 0, -1024}, {7, 7, 512}, {-7, 7, -512}, {7, -7, 1536}, {0, 9, 0},
        {600000, 600000, 512}, {INT32_MAX, 1, 1023}, {INT32_MIN, -1, -1025},
    };
    for (const auto& c : cases)
        EXPECT_EQ(FixedAtan2(c.y, c.x), c.angle) << c.y << ", " << c.x;
    EXPECT_EQ(FixedAtanLookup(0x4001), FixedAtanLookup(4 * FIXED_ONE));
    EXPECT_EQ(FixedAtanLookup(-0x4001), -FixedAtanLookup(5 * FIXED_ONE));
    EXPECT_EQ(FixedCos(0), FIXED_ONE);
    EXPECT_EQ(FixedCos(1365), FixedCos(-1365));
}

TEST(FixedAngle, Rounding)
{
    EXPECT_EQ(PositiveModulo(-1, 5), 4);
    // Rounding goes towards minus infinity, so -5 becomes -8 and not -4. Zero has no power of two
    // of its own and goes down to -1.
    const struct { int32_t value, power; } cases[] = {{5, 4}, {8, 8}, {-5, -8}, {-4, -4}, {0, -1}, {1, 1}, {INT32_MAX, 1 << 30}};
    for (const auto& c : cases)
        EXPECT_EQ(FloorPow2(c.value), c.power) << c.value;
}

TEST(RandomNumbers, SequenceIsFixed)
{
    int32_t seed = 0;
    // The seed keeps the whole state, while the result comes from its upper bits: 2531011 / 65536
    // is 38.6, hence 38.
    EXPECT_EQ(RandomSeeded(&seed), 38);
    EXPECT_EQ(seed, 2531011);
    EXPECT_EQ(RandomSeeded(&seed), 7719);
}

// --- Votes

static T_VOTE TwoChoices(int32_t duration = 60)
{
    T_VOTE vote;
    StartVote(&vote, "Restart", 7, 4, 2, 0.75f, duration, 5);
    return vote;
}

TEST(Vote, IsDecidedByTheMajority)
{
    T_VOTE vote = TwoChoices();
    CastVote(&vote, 0, 0);
    CastVote(&vote, 1, 1);
    // A share of 0.75 of four voters means three votes. With one vote each and two voters left,
    // either choice can still get there.
    EXPECT_EQ(vote.result, VOTE_NONE);
    WithdrawVote(&vote, 1);
    CastVote(&vote, 1, 0);
    CastVote(&vote, 2, 0);
    EXPECT_EQ(vote.result, 0);

    vote = TwoChoices();
    for (int32_t voter = 0; voter < 4; ++voter)
        CastVote(&vote, voter, voter % 2);
    // At two against two nobody is left to bring a third vote.
    EXPECT_EQ(vote.result, VOTE_UNREACHABLE);
}

TEST(Vote, IgnoresVotesThatCannotBe)
{
    T_VOTE vote = TwoChoices();
    const T_VOTE before = vote;
    for (const auto& [voter, choice] : {std::pair{-1, 0}, {32, 0}, {1, -1}, {1, 2}})
        CastVote(&vote, voter, choice);
    WithdrawVote(&vote, -1);
    // Voter 3 hasn't voted, so withdrawing must not take the count below 0.
    WithdrawVote(&vote, 3);
    EXPECT_EQ(memcmp(vote.choices, before.choices, sizeof vote.choices), 0);
    EXPECT_EQ(vote.votesCast, 0);

    // A record from outside may hold anything.
    vote.choiceCount = 1000;
    vote.choices[5] = 99;
    // Choice 500 lies under the altered choiceCount of 1000, so that field alone can't be the
    // limit. Voter 5 likewise holds a stored choice, 99, that must not be used as an index.
    CastVote(&vote, 2, 500);
    WithdrawVote(&vote, 5);
    GetVoteWinner(&vote);
    EXPECT_EQ(vote.votesCast, 0);
}

TEST(Vote, EndsWithItsTime)
{
    T_VOTE vote = TwoChoices(-1);
    EXPECT_TRUE(IsVoteOver(&vote));
    // Time is up, but the grace period still runs. Even so, the vote cast below no longer counts.
    EXPECT_FALSE(IsVoteOverGrace(&vote));
    CastVote(&vote, 0, 0);
    EXPECT_EQ(vote.votesCast, 0);
    InitVote(&vote);
    EXPECT_EQ(GetVoteTimeLeft(&vote), -10);
}
