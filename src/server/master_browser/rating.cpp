#include "server/master_browser/rating.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <vector>

#include "exec/file/sha512.h"

namespace
{
constexpr int32_t NEW_RATING        = 1500;
constexpr int32_t NEW_DEVIATION     = 100;          // also the most that a pause brings it back to
constexpr int32_t LEAST_BEFORE_RACE = 50;           // of the deviation, as the next
constexpr int32_t LEAST_AFTER_RACE  = 30;
constexpr float   GROWTH_A_DAY      = 41.666668f;   // of the squared deviation: from 50 to 100 in 180 days
constexpr float   SECONDS_A_DAY     = 86400;
constexpr int64_t SHORTEST_PAUSE    = 60;           // seconds
constexpr float   TENFOLD_LEAD      = 400;          // points ahead at which the odds are ten to one
constexpr float   Q                 = 2.3025851f / TENFOLD_LEAD;    // ln 10 / 400
constexpr float   PI_SQUARED        = 9.869605f;

// --- Glicko

float Squared(float value)
{
    return value * value;
}

void Age(RacePlayer* player, int64_t now)
{
    if (player->lastRace != 0)
    {
        const float days  = float(std::max(now - player->lastRace, SHORTEST_PAUSE)) / SECONDS_A_DAY;
        const float grown = std::sqrt(Squared(float(player->deviation)) + GROWTH_A_DAY * days);
        player->deviation = int32_t(std::clamp<float>(grown, LEAST_BEFORE_RACE, NEW_DEVIATION));
    }
    player->lastRace = now;
}

struct T_VERDICT
{
    std::vector<int32_t> gains;         // points from each of the players; below 0 for a loss
    int32_t              deviation;
};

// Each opponent counts as one game, weighed by how sure his own rating is.
T_VERDICT Judge(const RacePlayer& player, std::span<const RacePlayer> players)
{
    std::vector<float> surprises;
    float              information = 0;
    for (const RacePlayer& other : players)
    {
        const float weight   = &other == &player ? 0 : 1 / std::sqrt(1 + 3 * Squared(Q) * Squared(float(other.deviation)) / PI_SQUARED);
        const float lead     = float(player.rating) - float(other.rating);
        const float expected = 1 / (1 + std::pow(10.0f, -weight * lead / TENFOLD_LEAD));
        const float score    = player.position < other.position ? 1.0f : player.position > other.position ? 0.0f : 0.5f;
        information += Squared(weight) * expected * (1 - expected);
        surprises.push_back(weight * (score - expected));
    }

    // Only figures that somebody has typed into the database reach the bounds.
    constexpr float MOST      = cAntiFarmVector::BITS;
    const float     precision = 1 / Squared(float(std::max(player.deviation, 1))) + Squared(Q) * information;
    T_VERDICT       verdict{.deviation = int32_t(std::clamp<float>(std::sqrt(1 / precision), LEAST_AFTER_RACE, MOST))};
    for (const float surprise : surprises)
        verdict.gains.push_back(int32_t(std::clamp(surprise * (Q / precision), -MOST, MOST)));
    return verdict;
}

// --- Bits

// The endless row of bit numbers that a text stands for: the 16-bit words of its digest, then those of the digest's digest.
class cBitPicker
{
public:
    static constexpr uint32_t PICKS_A_ROUND = sizeof(T_SHA512) / 2;

    explicit cBitPicker(const std::string& text) : m_digest(Sha512(text.data(), text.size())) {}

    uint32_t Next()
    {
        if (m_picked == PICKS_A_ROUND)
        {
            m_digest = Sha512(m_digest.data(), m_digest.size());
            m_picked = 0;
        }
        const uint8_t* word = &m_digest[2 * m_picked++];
        return (word[0] | word[1] << 8) % cAntiFarmVector::BITS;
    }

private:
    T_SHA512 m_digest;
    uint32_t m_picked = 0;
};

// The two amounts differ when the two ratings aren't equally sure.
void Transfer(cBitPicker picker, cAntiFarmVector* giver, int32_t toTake, cAntiFarmVector* taker, int32_t toAdd)
{
    constexpr uint32_t MOST_ROUNDS = 80;

    for (uint32_t pick = 0; pick < MOST_ROUNDS * cBitPicker::PICKS_A_ROUND && (toTake > 0 || toAdd > 0); ++pick)
    {
        const uint32_t bit = picker.Next();
        if (taker->Has(bit) || !giver->Has(bit))
            continue;
        if (toAdd-- > 0)
            taker->Flip(bit);
        if (toTake-- > 0)
            giver->Flip(bit);
    }
}

void Settle(RacePlayer* first, int32_t firstGain, RacePlayer* second, int32_t secondGain)
{
    const cBitPicker picker(first->name + "+" + second->name);
    if (firstGain < 0)
        Transfer(picker, &first->vector, -firstGain, &second->vector, secondGain);
    else
        Transfer(picker, &second->vector, -secondGain, &first->vector, firstGain);
}
}

int32_t cAntiFarmVector::Count() const
{
    int32_t count = 0;
    for (const uint8_t byte : bytes)
        count += std::popcount(byte);
    return count;
}

void MakeNewPlayer(RacePlayer* player)
{
    player->vector    = {};
    player->deviation = NEW_DEVIATION;
    cBitPicker picker(player->name);
    for (player->rating = 0; player->rating < NEW_RATING;)
        if (const uint32_t bit = picker.Next(); !player->vector.Has(bit))
        {
            player->vector.Flip(bit);
            ++player->rating;
        }
}

void RatePlayers(std::span<RacePlayer> players, int64_t now)
{
    for (RacePlayer& player : players)
        Age(&player, now);

    std::vector<T_VERDICT> verdicts;
    for (const RacePlayer& player : players)
        verdicts.push_back(Judge(player, players));

    for (size_t i = 0; i < players.size(); ++i)
        for (size_t j = i + 1; j < players.size(); ++j)
            Settle(&players[i], verdicts[i].gains[j], &players[j], verdicts[j].gains[i]);

    for (size_t i = 0; i < players.size(); ++i)
    {
        players[i].rating    = players[i].vector.Count();
        players[i].deviation = verdicts[i].deviation;
    }
}
