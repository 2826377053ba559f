// What a finished race means for its player: his place in a duel or championship, trophies, rewards, records and rating.
#pragma once

#include <cstdint>

struct T_PLAYER;

// A duel's or a network race's rounds, and a championship's events.
struct T_SERIES
{
    uint16_t      round;                // from 0
    uint16_t      rounds;
    uint16_t      eventIndex;           // from 0
    uint16_t      events;
    bool          startedAtBeginning;
    uint32_t      previousLeaderTime;   // milliseconds, of the round before
};

enum T_DUEL_PLACE : uint8_t
{
    DUEL_WON,
    DUEL_LOST,
    DUEL_TIE,
};

// The columns of a series' trophies; those of a single race are its first three places and all others.
enum T_SERIES_TROPHY : uint32_t
{
    TROPHY_WON,
    TROPHY_WON_FROM_START,
    TROPHY_LOST,
};

bool Game_IsRaceCounted();              // it makes statistics and records
bool Game_IsSeries();                   // several races are won together: a duel or a championship
bool Game_IsSeriesAtStart();            // before its first race, or in it
bool Game_IsSeriesFinished();           // with the present race
bool HasRivals();                       // else the race has no winner

// --- The steps of a local player's result
void Game_ComputeSeriesPlace(T_PLAYER* player);
void Game_SetRewardNotices(T_PLAYER* player);
void Game_CountRaceStats(T_PLAYER* player);
void Game_AddRaceRecords(T_PLAYER* player);
void Game_AdjustPlayerRating(T_PLAYER* player);

// --- The standing. Players may share the screen, so it is decided once none of them races; and once more when the race is counted,
// since the computer drivers go on behind the results.
void Game_DecideSeries();
void Game_CountSeries();                // trophies, rewards and records; nothing for a race that has been counted

// --- On to the next race. Both count this one, add its points to every driver's total, and take the control semaphore.
void Game_NextSeriesRound();            // back to round 0 after the last
void Game_NextChampionshipEvent();      // the index reaches the number of events after the last
