// Everybody who races, and who of them sits at this machine. The player in slot 0 is the one whose settings the game uses.
//
//     Game_InitPlayers            before the game script is read
//     Game_OpenControllerScript; Game_RestorePlayerFromConfig or Game_CreateNewLocalPlayer; Game_SetActivePlayer
//     Game_OpenWorldRecords; InstallAutopilots; Game_InstallControllerText
//     Game_SavePlayerFiles, Game_KillPlayers
#pragma once

#include "exec/Platform/task.h"
#include "game/players/computer_players.h"
#include "game/players/controllers.h"
#include "game/players/device_owners.h"
#include "game/players/player.h"
#include "game/players/records.h"
#include "game/players/stored_player.h"
#include "game/system/game_config.h"

struct T_GAME_PLAYERS
{
    T_LIST_OF<T_PLAYER> local;              // "Players": T_PLAYER, as the next three
    T_LIST_OF<T_PLAYER> computer;           // "Computer Players"
    T_LIST_OF<T_PLAYER> network;            // "Network Players"
    T_LIST_OF<T_PLAYER> networkComputer;    // "Network AI"
    t_Semaphore         profiles;           // around a new local player and every change of a name

    T_PLAYER* active[LOCAL_SLOTS];      // any may be null
    uint32_t  activeCount;              // slots that race
    uint32_t  options;                  // T_PLAYER_OPTIONS, taken from the player of slot 0

    T_REWARD_SET   rewards;             // all that the game has
    T_REWARD_SET   levelRewards;        // of the loaded level
    T_CHAMPIONSHIP championship;        // read last

    T_LIST_OF<T_LEVEL_RECORD> levelRecords;     // "Level Records"
    t_Semaphore               records;          // taken last of all locks
    uint8_t                   worldFile;        // T_RECORD_FILE_STATE
    t_List                    droppedFiles;     // of players who have gone or are named anew; they stay until the configuration is saved
    STRING                    unreadableFile;   // a record file that the player has yet to be told about; the front end clears it

    T_CONTROLLERS controllers;

    void (*exchangeSoon)(const T_PLAYER* player);       // see Game_ExchangeSoon; null without the online service
};

void Game_InitPlayers();
bool Game_SavePlayerFiles();            // the controllers and all record files. False when one of them couldn't be written
void Game_KillPlayers();

T_PLAYER* Game_LocalPlayer();           // of slot 0; null while there is none
bool      Game_HasOption(uint32_t options);
void      Game_ExchangeSoon(const T_PLAYER* player);        // his copy in the account has yet to hear something new. Any task

// --- Coming and going. Null only when no memory is left.
T_PLAYER* Game_CreateNewPlayer(t_List* list, const char* name, uint32_t categoryId, uint32_t creationValue);
T_PLAYER* Game_CreateNewLocalPlayer(const char* name, uint32_t categoryId, uint32_t creationValue);     // becomes the local player
void      Game_DeletePlayer(T_PLAYER* player);      // also out of the slots, the race's tables and his car
void      Game_SetActivePlayer(T_PLAYER* player, uint32_t slot);        // null empties the slot
void      Game_SeatPlayer(T_PLAYER* player, uint32_t slot);             // one who has another slot changes places

// The player's records follow, on the disk with the next save of the configuration, and so does his copy in the account. False, and
// nothing changed, for a name that isn't free or, with saveNow, for records that can't be saved under it.
bool Game_RenamePlayer(T_PLAYER* player, const char* name, bool saveNow);

// --- Finding
uint32_t  Game_CountPlayers();
T_PLAYER* Game_FindPlayer(const char* name);        // among "Players", without regard to case
T_PLAYER* GetPlayerByNetID(int32_t id);             // an active one, a network player or a computer driver
bool      Game_IsLocalPlayerName(const char* name);
bool      Game_IsPlayerNameFree(const char* name, const T_PLAYER* except);      // not empty, and no other's record file has it
bool      Game_IsPlayerInLevel(const T_PLAYER* player);
bool      Game_IsNodeInList(const t_List* list, const t_Node* node);
