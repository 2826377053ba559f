// Rewards: named items that levels and championships give and players collect. A truck, skin or level of such a name is
// locked until the player owns it.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"

struct t_Script;
struct T_PLAYER;
struct T_TEXTURE;

constexpr uint32_t REWARD_ACCESSES = 3;
constexpr uint32_t MAX_EVENTS      = 16;    // of a championship

enum T_REWARD_VALUE : uint32_t
{
    REWARD_OPEN   = 0,      // in the game's set: every new player has it
    REWARD_LOCKED = 1,
};

struct T_REWARD : t_Node
{
    STRING   rewardName;
    uint32_t value;         // T_REWARD_VALUE
};

struct T_REWARD_SET
{
    T_LIST_OF<T_REWARD> elements;   // "Elements"
    t_List              bitmaps;    // "Bitmaps": name nodes
    uint32_t            access[REWARD_ACCESSES];
    uint32_t            accessCount;
};

void       Game_InitRewardSet(T_REWARD_SET* set);
void       Game_EmptyRewardSet(T_REWARD_SET* set);
T_TEXTURE* Game_GetRewardBitmap(const T_REWARD_SET* set, uint32_t number);      // the last one for a large number; null without any
T_REWARD*  Game_FindOrAddReward(t_List* elements, const char* name, uint32_t value);

void Game_GivePlayerReward(T_PLAYER* player, const char* name);
void Game_GiveRewards(const T_REWARD_SET* set, T_PLAYER* player);
void Game_GiveOpenRewards(const T_REWARD_SET* set, T_PLAYER* player);
bool Game_IsItemAvailable(const T_PLAYER* player, const char* name);            // he owns it, or the game doesn't lock it

// In place of what the set held: a script's section "Rewards".
void Game_ReadLevelRewards(T_REWARD_SET* set, t_Script* script);

// Into _GameBase.players.championship. Gives the number of its events: 0 for a missing script.
uint32_t Game_ReadChampionship(const char* name);

struct T_CHAMPIONSHIP
{
    t_List       levels;    // "Levels": name nodes, one an event
    uint32_t     events;
    T_REWARD_SET rewards;
};
