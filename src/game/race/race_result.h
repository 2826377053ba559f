// What is kept of a finished race, and its score: a list of items for each mode, which add to a running sum or multiply it.
#pragma once

#include <cstdint>
#include <span>

class cByteReader;
class cByteWriter;
class cCar;

enum T_MEDAL : uint8_t
{
    MEDAL_GOLD,
    MEDAL_SILVER,
    MEDAL_BRONZE,
    MEDAL_NONE,
};

// The slowest times, in milliseconds, that win gold, silver and bronze on the loaded level; all 0 on one without medals.
struct T_MEDAL_TIMES
{
    uint32_t lap[MEDAL_NONE];
    uint32_t race[MEDAL_NONE];
};

struct T_RACE_RESULT
{
    uint32_t raceTime;          // milliseconds
    uint8_t  startPosition;     // from 0
    uint8_t  finishOrder;       // cars that had finished before
    uint8_t  damage;            // percent
    uint8_t  fastestLap;        // 1 when no car had a better lap
    uint8_t  lapMedal;          // T_MEDAL, as the next
    uint8_t  timeMedal;
    uint8_t  levelIndex;        // of the difficulty: 0 easy, 1 medium, 2 hard
    uint8_t  mode;              // T_GAME_MODE
    uint8_t  eventBonus;        // 1 for a winner
    uint8_t  bonusSteps;
    uint8_t  events;            // of the championship
    uint8_t  laps;
    uint32_t score;
    uint32_t bestLap;           // milliseconds
};

// Its stored form: the fields in their order.
constexpr uint32_t RACE_RESULT_SIZE = 24;
T_RACE_RESULT      ReadRaceResult(cByteReader* reader);
void               WriteRaceResultFields(cByteWriter* writer, const T_RACE_RESULT& result);

void Game_InitRaceResult(T_RACE_RESULT* result, uint32_t laps);         // of a race as it runs now
void Game_FillRaceResult(T_RACE_RESULT* result, const cCar* car);       // best lap, medals, fastest lap, event bonus

bool HasFastestLap(const cCar* car);                                    // no truck of the race had a better one

// --- By the medal times of the loaded level
T_MEDAL Game_LapMedal(uint32_t bestLap);
T_MEDAL Game_TimeMedal(uint32_t raceTime);
int32_t Game_LapBonus(uint32_t bestLap);
int32_t Game_TimeBonus(uint32_t raceTime, uint32_t mode);

// --- The score
enum T_SCORE_ITEM : uint8_t
{
    SCORE_GRID,
    SCORE_PLACE,
    SCORE_FASTEST_LAP,
    SCORE_LAP_BONUS,
    SCORE_TIME_BONUS,
    SCORE_CONDITION,
    SCORE_EVENTS,
    SCORE_LEVEL_FACTOR,         // these two multiply
    SCORE_BONUS_FACTOR,
    SCORE_TOTAL,
    SCORE_PREVIOUS,             // these two are labels for the rows of a series; they have no value
    SCORE_SERIES_TOTAL,
};

// The rows of a results page. The last is the total; a mode without a score has none.
std::span<const T_SCORE_ITEM> Game_ScoreItemList(uint32_t mode);
uint32_t     Game_ScoreItemCount(const T_RACE_RESULT* result);
T_SCORE_ITEM Game_ScoreItemAt(const T_RACE_RESULT* result, uint32_t row);
const char*  Game_ScoreItemLabel(T_SCORE_ITEM item);
const char*  Game_ScoreItemSign(T_SCORE_ITEM item);                                     // "+", "x" or "="
int32_t      Game_ScoreItem(const T_RACE_RESULT* result, T_SCORE_ITEM item);            // its points, or its factor
int32_t      Game_ScoreItemBest(const T_RACE_RESULT* result, T_SCORE_ITEM item);        // the same for a perfect race

// The running sum after the item.
int32_t Game_ScoreItemValue(const T_RACE_RESULT* result, T_SCORE_ITEM item, int32_t sum);
int32_t Game_ScoreItemMax(const T_RACE_RESULT* result, T_SCORE_ITEM item, int32_t sum);
int32_t Game_ScoreTotal(const T_RACE_RESULT* result);
int32_t Game_ScoreMaxTotal(const T_RACE_RESULT* result);

uint32_t Game_RacePoints(uint32_t place);       // for the standings of a series, in the present mode
