// The order of the drivers: who has finished, who is out, the best times of a qualifying and the points of a series.
// The control task changes it; whoever else reads or changes it holds the control semaphore.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

struct T_PLAYER;

constexpr uint32_t MAX_RANKED = 16;
constexpr uint8_t  PLACE_OUT = MAX_RANKED;          // of a driver who isn't in the race
constexpr uint32_t NO_TIME_MARKER = 0x7FFFFFEF;     // values from here on stand for "no time"

struct T_RANK_ENTRY
{
    uint32_t  value;
    T_PLAYER* player;       // null in a free entry
};

struct T_RANK_TABLE
{
    T_RANK_ENTRY entries[MAX_RANKED];
};

// Each gives the entry's index, or -1 when the player is absent or the table is full.
int32_t RankTableFind(const T_RANK_TABLE* table, const T_PLAYER* player);
int32_t RankTableSet(T_RANK_TABLE* table, T_PLAYER* player, uint32_t value);
int32_t RankTableRemove(T_RANK_TABLE* table, const T_PLAYER* player);
void    RankTableSort(T_RANK_TABLE* table, bool descending);        // free entries last; equal values keep their order

struct T_PLAYER_ROW
{
    T_PLAYER* players[MAX_RANKED];
    uint32_t  count;

    std::span<T_PLAYER* const> All() const { return {players, count}; }
};

struct T_RACE_ORDER
{
    T_RANK_TABLE bestValues;        // best lap of the qualifying, the fastest first
    T_RANK_TABLE points;            // of the series with this race
    T_RANK_TABLE finish;            // race time; once the order was rebuilt, those who still race follow by their progress
    T_PLAYER_ROW finishers;         // as they came in
    T_RANK_TABLE out;               // as they dropped out, with their progress at that moment
    bool         isFinal;           // a network race has ended: the finish table stays, however the trucks roll on
};

void     Game_InitRaceRanking();                                    // enters every driver into the points table
void     Game_RecordBestValue(T_PLAYER* player, uint32_t value);
void     Game_SetPlayerPlace(T_PLAYER* player, uint32_t place);     // with its points
void     Game_PlayerFinished(T_PLAYER* player, uint32_t place, uint32_t value);
void     Game_UpdateFinishPlaces();
void     Game_PlayerOut(T_PLAYER* player);
void     Game_ForgetRacePlayer(const T_PLAYER* player);             // out of every table, before the record is freed

bool Game_IsRaceOverFor(const T_PLAYER* player);        // he has finished or is out, or it is over for all
bool Game_IsRaceOver();                                 // for all: nobody here races any more, or a network race's host has ended it

// Gives every driver a place, points and a place in the series as things stand now. Returns how many still race.
uint32_t Game_SyncNetworkPlayers();

// --- For pages and the head-up display; takes the control semaphore
enum T_STANDING_STATE : uint8_t
{
    STANDING_FINISHED,
    STANDING_RACING,
    STANDING_ENDED,         // still drove when a network race ended, which places him by his progress
    STANDING_OUT,
};

struct T_STANDING
{
    T_PLAYER*        player;
    T_STANDING_STATE state;
    uint32_t         raceTime;      // milliseconds, of one who has finished
    uint32_t         bestLap;       // milliseconds, or NO_LAP_TIME
    uint32_t         points;        // that this place gives
    uint32_t         totalPoints;   // of the races before; Game_NextSeriesRound and Game_NextChampionshipEvent add this one's
};

// The finishers by their time, then those who race by their progress, then those who are out by theirs.
std::vector<T_STANDING> Game_GetRaceStandings();
