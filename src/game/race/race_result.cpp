/*
 * Turns a driver's finish into a record of medals and points and gives the score pages their rows.
 * A record is set up by Game_InitRaceResult, completed by Game_FillRaceResult and then scored by
 * Game_ScoreTotal, which runs a sum through the items of the record's mode. The pages ask for the
 * same items one by one, as achieved or as in a perfect race. Medals and time bonuses depend on
 * the medal times in _GameBase.race, so these must be set before anything is scored.
 */
#include "game/race/race_result.h"

#include <algorithm>

#include "exec/core/bytes.h"
#include "game/race/race_internal.h"
#include "vehicles/world_cars.h"

// --- The record

template <class T_RESULT, class T_FUNCTION>
static void ForEachField(T_RESULT& result, T_FUNCTION function)
{
    // Reading and writing share this one list, and the comma fold visits it from left to right. A
    // field moved, added or resized therefore changes the stored form, and data written before no
    // longer fits.
    const auto each = [&](auto&... fields) { (function(fields), ...); };
    each(result.raceTime, result.startPosition, result.finishOrder, result.damage, result.fastestLap, result.lapMedal, result.timeMedal,
         result.levelIndex, result.mode, result.eventBonus, result.bonusSteps, result.events, result.laps, result.score, result.bestLap);
}

T_RACE_RESULT ReadRaceResult(cByteReader* reader)
{
    T_RACE_RESULT result;
    ForEachField(result, [reader](auto& field) { reader->Read(&field, sizeof field); });
    return result;
}

void WriteRaceResultFields(cByteWriter* writer, const T_RACE_RESULT& result)
{
    ForEachField(result, [writer](auto field) { writer->Write(field); });
}

// Of the race's difficulty: 0 easy, 1 medium, 2 hard.
static uint32_t GetLevelIndex()
{
    constexpr uint32_t percentPerLevel = 25, easiest = 2;
    // Whole quarters, with the first two taken as easy: 74 gives 2 and level 0, 75 gives level 1,
    // 100 gives level 2. The maximum keeps the unsigned subtraction from going below 0.
    return std::max(GameLink.difficulty / percentPerLevel, easiest) - easiest;
}

void Game_InitRaceResult(T_RACE_RESULT* result, uint32_t laps)
{
    *result = {.levelIndex = static_cast<uint8_t>(GetLevelIndex()), .mode = static_cast<uint8_t>(GameLink.mode), .eventBonus = 1,
               .laps = static_cast<uint8_t>(laps)};
}

bool HasFastestLap(const cCar* car)
{
    // Only a strictly faster lap takes the title away, so cars with equal best laps all have it.
    // It compares the laps driven up to now; later laps of the others don't change a stored
    // result.
    for (const cCar* other : CarsOf(GameLink.raceWorld))
        if (other->race.mLapBest < car->race.mLapBest)
            return false;
    return true;
}

void Game_FillRaceResult(T_RACE_RESULT* result, const cCar* car)
{
    // A setup that isn't counted costs the medal for the race time only; the lap medal is given
    // all the same.
    const bool isCounted = !(_GameBase.race.setup.extras & EXTRA_NOT_COUNTED);
    result->bestLap = car->race.mLapBest;
    result->lapMedal = Game_LapMedal(car->race.mLapBest);
    result->timeMedal = isCounted ? Game_TimeMedal(static_cast<uint32_t>(car->race.mRaceTime)) : MEDAL_NONE;
    result->fastestLap = HasFastestLap(car);
    // finishOrder must be set by now. Game_InitRaceResult starts the bonus at 1, and only the
    // first to finish, with order 0, keeps it.
    if (result->finishOrder != 0)
        result->eventBonus = 0;
}

// --- Medals and bonuses

static constexpr int32_t BEST_LAP_BONUS = 2000;

static int32_t BestTimeBonus(uint32_t mode)
{
    return mode == GAME_MODE_DUEL ? 2000 : 5000;
}

static T_MEDAL MedalFor(uint32_t time, const uint32_t (&slowest)[MEDAL_NONE])
{
    // The medal is the index of the first limit that the time keeps, so the limits must rise. With
    // 60000 and 62000 as the first two, a time of exactly 62000 gives 1. When none is kept the
    // search ends at the array's size, which is MEDAL_NONE.
    return static_cast<T_MEDAL>(std::ranges::find_if(slowest, [time](uint32_t limit) { return time <= limit; }) - slowest);
}

// The whole bonus for the time that wins gold, and a point for every four milliseconds from there.
static int32_t BonusFor(uint32_t time, uint32_t goldTime, int32_t whole)
{
    constexpr int64_t millisecondsPerPoint = 4;
    // With gold at 60000 and a whole bonus of 2000, a time of 64000 gives 1000, 68000 or more
    // gives 0, and 56000 gives 3000. The difference is taken in signed 64 bits because it is
    // negative for a slower time.
    return static_cast<int32_t>(std::max<int64_t>(whole + (int64_t{goldTime} - time) / millisecondsPerPoint, 0));
}

T_MEDAL Game_LapMedal(uint32_t bestLap)
{
    return MedalFor(bestLap, _GameBase.race.medalTimes.lap);
}

T_MEDAL Game_TimeMedal(uint32_t raceTime)
{
    return MedalFor(raceTime, _GameBase.race.medalTimes.race);
}

int32_t Game_LapBonus(uint32_t bestLap)
{
    return BonusFor(bestLap, _GameBase.race.medalTimes.lap[MEDAL_GOLD], BEST_LAP_BONUS);
}

int32_t Game_TimeBonus(uint32_t raceTime, uint32_t mode)
{
    return BonusFor(raceTime, _GameBase.race.medalTimes.race[MEDAL_GOLD], BestTimeBonus(mode));
}

// --- The items

static constexpr int32_t GRID_POINTS[MAX_RANKED] = {1000, 800, 600, 500, 400, 300, 200, 100};
static constexpr int32_t PLACE_POINTS[MAX_RANKED] = {5000, 4000, 3400, 2800, 2400, 2000, 1600, 1200, 1000, 800, 600, 400, 300, 200, 100, 0};
// Only the winner scores: the entries not listed are 0.
static constexpr int32_t DUEL_POINTS[MAX_RANKED] = {1000};
static constexpr int32_t FASTEST_LAP_POINTS = 1000;
static constexpr int32_t POINTS_PER_INTACT_PERCENT = 10;
static constexpr int32_t POINTS_PER_EVENT = 1000;

static int32_t PointsAt(const int32_t (&table)[MAX_RANKED], uint32_t position)
{
    // Positions past the table take its last entry, which is 0 in all three tables. PLACE_OUT thus
    // gives no points without a test of its own.
    return table[std::min(position, MAX_RANKED - 1)];
}

static int32_t PlacePoints(uint32_t mode, uint32_t place)
{
    return PointsAt(mode == GAME_MODE_DUEL ? DUEL_POINTS : PLACE_POINTS, place);
}

uint32_t Game_RacePoints(uint32_t place)
{
    // The first place gives 50 points and the second 40; a duel's winner gets 10. The mode is that
    // of the running game, whereas a score uses the mode stored in its record.
    constexpr int32_t scorePerPoint = 100;
    return static_cast<uint32_t>(PlacePoints(GameLink.mode, place) / scorePerPoint);
}

int32_t Game_ScoreItemValue(const T_RACE_RESULT* result, T_SCORE_ITEM item, int32_t sum)
{
    // Most items add to the sum handed in, while the factors multiply it, so the result depends on
    // when a factor is applied. SCORE_TOTAL ignores the sum and starts anew.
    switch (item)
    {
    case SCORE_GRID: return sum + PointsAt(GRID_POINTS, result->startPosition);
    case SCORE_PLACE: return sum + PlacePoints(result->mode, result->finishOrder);
    case SCORE_FASTEST_LAP: return sum + (result->fastestLap ? FASTEST_LAP_POINTS : 0);
    case SCORE_LAP_BONUS: return sum + Game_LapBonus(result->bestLap);
    case SCORE_TIME_BONUS: return sum + Game_TimeBonus(result->raceTime, result->mode);
    // Damage of 62 percent leaves 38 and gives 380 points.
    case SCORE_CONDITION: return sum + std::max(100 - result->damage, 0) * POINTS_PER_INTACT_PERCENT;
    case SCORE_EVENTS: return sum + (result->eventBonus ? result->events * POINTS_PER_EVENT : 0);
    // Levels 0, 1 and 2 multiply by 1, 2 and 4; the minimum holds a higher level at 4.
    case SCORE_LEVEL_FACTOR: return sum << std::min<uint32_t>(result->levelIndex, 2);
    // Each step adds half the sum, rounded down: one step turns 1001 into 1501.
    case SCORE_BONUS_FACTOR: return sum * (2 + result->bonusSteps) / 2;
    case SCORE_TOTAL: return Game_ScoreTotal(result);
    default: return sum;
    }
}

// The same race as it might have gone.
static T_RACE_RESULT PerfectRace(T_RACE_RESULT result)
{
    // Works on a copy, so the caller's record stays as it was. Mode, level and number of events
    // are kept, which makes the comparison one of the same race.
    result.startPosition = result.finishOrder = result.damage = 0;
    result.fastestLap = result.bonusSteps = 1;
    result.eventBonus = result.events > 1;
    // At exactly the gold times both bonuses come out whole. A driver who beats gold gets more, so
    // a real score can exceed this one.
    result.bestLap = _GameBase.race.medalTimes.lap[MEDAL_GOLD];
    result.raceTime = _GameBase.race.medalTimes.race[MEDAL_GOLD];
    return result;
}

int32_t Game_ScoreItemMax(const T_RACE_RESULT* result, T_SCORE_ITEM item, int32_t sum)
{
    const T_RACE_RESULT perfect = PerfectRace(*result);
    return Game_ScoreItemValue(&perfect, item, sum);
}

static bool IsFactor(T_SCORE_ITEM item)
{
    return item == SCORE_LEVEL_FACTOR || item == SCORE_BONUS_FACTOR;
}

int32_t Game_ScoreItem(const T_RACE_RESULT* result, T_SCORE_ITEM item)
{
    // A factor applied to 1 yields the multiplier itself, such as 4 for the hardest level; the
    // other items start from 0 and yield their own points.
    return Game_ScoreItemValue(result, item, IsFactor(item) ? 1 : 0);
}

int32_t Game_ScoreItemBest(const T_RACE_RESULT* result, T_SCORE_ITEM item)
{
    return Game_ScoreItemMax(result, item, IsFactor(item) ? 1 : 0);
}

const char* Game_ScoreItemSign(T_SCORE_ITEM item)
{
    return IsFactor(item) ? "x" : item == SCORE_TOTAL || item == SCORE_SERIES_TOTAL ? "=" : "+";
}

const char* Game_ScoreItemLabel(T_SCORE_ITEM item)
{
    // The item is the index, so the texts must follow the order of T_SCORE_ITEM, and a new item
    // needs its text at the same position.
    static constexpr uint32_t texts[] = {481, 482, 483, 484, 485, 46, 489, 105, 551, GAME_TEXT_TOTAL, 488, 552};     // by item
    return Game_Text(texts[item]);
}

// --- The rows of a mode

std::span<const T_SCORE_ITEM> Game_ScoreItemList(uint32_t mode)
{
    // The order is part of the calculation: the level factor multiplies what stands before it, so
    // an item placed after it would not be multiplied.
    static constexpr T_SCORE_ITEM race[] = {SCORE_GRID, SCORE_PLACE, SCORE_FASTEST_LAP, SCORE_LAP_BONUS, SCORE_TIME_BONUS, SCORE_CONDITION,
                                            SCORE_LEVEL_FACTOR, SCORE_TOTAL};
    static constexpr T_SCORE_ITEM arcade[] = {SCORE_PLACE, SCORE_FASTEST_LAP, SCORE_LAP_BONUS, SCORE_TIME_BONUS, SCORE_LEVEL_FACTOR,
                                              SCORE_TOTAL};
    static constexpr T_SCORE_ITEM duel[] = {SCORE_PLACE, SCORE_LAP_BONUS, SCORE_TIME_BONUS, SCORE_CONDITION,
                                            SCORE_LEVEL_FACTOR, SCORE_TOTAL};
    switch (mode)
    {
    case GAME_MODE_RACE:
    case GAME_MODE_CHAMPIONSHIP:
    case GAME_MODE_NETWORK: return race;
    case GAME_MODE_ARCADE:
    case GAME_MODE_TIME_TRIAL: return arcade;
    case GAME_MODE_DUEL: return duel;
    // Other modes have no rows, which makes their total 0.
    default: return {};
    }
}

uint32_t Game_ScoreItemCount(const T_RACE_RESULT* result)
{
    return static_cast<uint32_t>(Game_ScoreItemList(result->mode).size());
}

T_SCORE_ITEM Game_ScoreItemAt(const T_RACE_RESULT* result, uint32_t row)
{
    const std::span<const T_SCORE_ITEM> items = Game_ScoreItemList(result->mode);
    // A row past the end is answered with the total, as is every row of a mode without a list.
    return row < items.size() ? items[row] : SCORE_TOTAL;
}

int32_t Game_ScoreTotal(const T_RACE_RESULT* result)
{
    int32_t sum = 0;
    // The total must be skipped, since its value is computed by this very function and the call
    // would never end. Example in race mode at level 1: 1000 for the grid, 5000 for the place,
    // 1000 for the fastest lap, 2000 and 5000 for gold times and 1000 for an intact truck make
    // 15000, which the factor doubles to 30000.
    for (const T_SCORE_ITEM item : Game_ScoreItemList(result->mode))
        if (item != SCORE_TOTAL)
            sum = Game_ScoreItemValue(result, item, sum);
    return sum;
}

int32_t Game_ScoreMaxTotal(const T_RACE_RESULT* result)
{
    // Asks for the total of the perfect race; the 0 has no effect on it.
    return Game_ScoreItemMax(result, SCORE_TOTAL, 0);
}
