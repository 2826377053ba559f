// The best times and scores of every level. The entries of this machine's players lie in one encrypted file each, everybody
// else's in the world file; the online service takes and gives the same blocks.
//
// Every operation holds the semaphore "Records". A caller that walks the lists, or keeps an entry, must hold it too.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "game/race/race_result.h"

struct T_PLAYER;

// In the type of an entry's node.
enum T_RECORD_STATE : uint16_t
{
    RECORD_OF_WORLD,
    RECORD_NEW,             // or improved, and not yet uploaded
    RECORD_UPLOADED,
};

struct T_RECORD_ENTRY : t_Node      // named like its level
{
    STRING        player;
    STRING        car;
    T_RACE_RESULT result;           // a lap's has 1 lap
};

struct T_LEVEL_RECORD : t_Node      // named like the level
{
    STRING                    level;
    T_LIST_OF<T_RECORD_ENTRY> times;    // "BestTimes", the shortest first
    T_LIST_OF<T_RECORD_ENTRY> scores;   // "BestScores", the highest first
};

struct T_RECORD_CANDIDATE
{
    const char*   level;
    const char*   player;
    const char*   car;
    T_RACE_RESULT result;
};

// What must be equal for two results to compete.
enum T_RECORD_KEYS : uint32_t
{
    RECORD_KEY_MODE  = 0x1,
    RECORD_KEY_LEVEL = 0x2,     // of difficulty
    RECORD_KEY_LAPS  = 0x4,
};

enum T_RECORD_KIND : uint32_t
{
    RECORD_TIME,
    RECORD_SCORE,
};

struct T_RECORD_QUERY
{
    const char*   level;
    const char*   player;       // null: anybody's
    const char*   car;          // null: with any
    T_RECORD_KIND kind;
    uint32_t      keys;         // T_RECORD_KEYS: which of the next three count
    uint8_t       mode;
    uint8_t       difficultyLevel;
    uint8_t       laps;
};

// --- Levels
T_LEVEL_RECORD* Game_FindLevelRecord(const char* level);
T_LEVEL_RECORD* Game_FindOrAddLevelRecord(const char* level);
void            Game_EmptyLevelRecord(t_Node* record);      // what it owns, not the record

// --- Entries. Storing gives the driver's entry, bettered or not; null for a level without a record, a time of 30 s or less,
// and a score outside 1 to 699999.
T_RECORD_ENTRY* Game_StoreRecord(const T_RECORD_CANDIDATE& candidate, uint32_t keys, T_RECORD_KIND kind);
T_RECORD_ENTRY* Game_StoreLapRecord(T_RECORD_CANDIDATE candidate);
T_RECORD_ENTRY* Game_StoreRaceRecord(const T_RECORD_CANDIDATE& candidate);
T_RECORD_ENTRY* Game_StoreScoreRecord(const T_RECORD_CANDIDATE& candidate);

T_RECORD_ENTRY* Game_FindBestRecord(const T_RECORD_QUERY& query);
T_RECORD_ENTRY* Game_FindPlayerScoreEntry(const char* level, const char* player, const char* car);      // a null level: on any
T_RECORD_ENTRY* Game_FindPlayerBestScore(const T_PLAYER* player);

void Game_MarkPlayerRecordsNew(const T_PLAYER* player);
void Game_RenameRecords(const char* player, const char* newName);
void Game_ForgetWorldRecords(const char* level, const char* player);    // that the online service gave; null: of all levels, of everybody
void Game_ForgetPlayerRecords(T_PLAYER* player);            // his file too

// --- Blocks, of one player or, with null, of everybody who is none of "Players".
// With newOnly a player's block has his entries in RECORD_NEW, which become RECORD_UPLOADED; the other lacks RECORD_OF_WORLD.
std::vector<uint8_t> Game_BuildRecordsBlock(const T_PLAYER* player, bool newOnly);
bool                 Game_HasRecords(const T_PLAYER* player);       // whether such a block would hold any

// Takes the player's entries, or with null everybody's. False, and nothing taken, for a damaged block or another version.
bool RestoreRecordsFromConfig(std::span<const uint8_t> block, bool skipLocalPlayers, const T_PLAYER* player, bool world);

// --- Files. One that can't be read is kept: it is copied aside before anything is written in its place.
enum T_RECORD_FILE_STATE : uint8_t
{
    RECORD_FILE_CLOSED,
    RECORD_FILE_READ,           // or there was none
    RECORD_FILE_UNREADABLE,
};

std::string Game_GetPlayerRecordsName(const char* player, bool fileForm);
bool        Game_ShareRecordFile(const char* player, const char* other);    // whether the two names lead to one file
void        Game_OpenWorldRecords();                        // once the players are there
void        Game_OpenPlayerRecords(T_PLAYER* player);       // nothing when it is open
bool        Game_SaveRecords(T_PLAYER* player);             // null: the world file. False when it should have been saved and wasn't

// A player's file that is no longer wanted. The stored configuration still names him, so the file goes only after another one
// has been saved: a run that is killed before has changed nothing.
void Game_DropPlayerRecordFile(const char* player);
bool Game_SaveMovedRecords();               // before the configuration: where a file was dropped, another may have its content
void Game_RemoveDroppedRecordFiles();       // after it
