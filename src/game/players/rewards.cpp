/*
 * Keeps sets of named rewards, fills them from scripts and hands them to players. A set has to
 * pass through Game_InitRewardSet before its lists are used; reading a script then empties and
 * refills it. Giving goes from a set to the player's own list and adds only the names he lacks, so
 * it can be repeated without making doubles. Availability compares the player's list with the
 * game's set in _GameBase.players.rewards.
 */
#include "game/players/rewards.h"

#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "game/level/level_script.h"
#include "game/menu/interface_image.h"

// --- Sets

static void FreeReward(t_Node* reward)
{
    FreeString(&static_cast<T_REWARD*>(reward)->rewardName);
}

// Appends without looking for the name, so callers that want no doubles go through
// Game_FindOrAddReward.
static T_REWARD* AddReward(t_List* elements, const char* name, uint32_t value)
{
    T_REWARD* reward = NewTailOf<T_REWARD>(elements, nullptr);
    if (!reward)
        return nullptr;
    reward->name  = AllocString(&reward->rewardName, name);
    reward->value = value;
    return reward;
}

void Game_InitRewardSet(T_REWARD_SET* set)
{
    *set = {};
    InitList(&set->elements, "Elements", FreeReward, 0);
    InitList(&set->bitmaps, "Bitmaps", DelNameNode, 0);
}

void Game_EmptyRewardSet(T_REWARD_SET* set)
{
    EmptyList(&set->elements, sizeof(T_REWARD));
    EmptyList(&set->bitmaps, 0);
    set->accessCount = 0;
}

T_TEXTURE* Game_GetRewardBitmap(const T_REWARD_SET* set, uint32_t number)
{
    return IsListEmpty(&set->bitmaps) ? nullptr : Game_InterfaceImage(StepListEntries(&set->bitmaps, number)->name);
}

T_REWARD* Game_FindOrAddReward(t_List* elements, const char* name, uint32_t value)
{
    // A reward already in the list keeps its value; the value passed counts only for a new one.
    // Null means that no node could be made.
    T_REWARD* reward = static_cast<T_REWARD*>(FindNode(elements->head, name));
    return reward ? reward : AddReward(elements, name, value);
}

// --- Players

void Game_GivePlayerReward(T_PLAYER* player, const char* name)
{
    Game_FindOrAddReward(&player->rewards.elements, name, REWARD_OPEN);
}

void Game_GiveRewards(const T_REWARD_SET* set, T_PLAYER* player)
{
    for (const T_REWARD* reward : set->elements)
        Game_GivePlayerReward(player, reward->name);
}

void Game_GiveOpenRewards(const T_REWARD_SET* set, T_PLAYER* player)
{
    for (const T_REWARD* reward : set->elements)
        if (reward->value == REWARD_OPEN)
            Game_GivePlayerReward(player, reward->name);
}

bool Game_IsItemAvailable(const T_PLAYER* player, const char* name)
{
    // Values play no part here: a name in the game's set needs the player's own copy even if it is
    // REWARD_OPEN there, and a name in neither list is available.
    return FindNode(player->rewards.elements.head, name) || !FindNode(_GameBase.players.rewards.elements.head, name);
}

// --- Scripts

enum T_REWARD_COMMAND : uint16_t { COMMAND_REWARDS, COMMAND_BITMAPS, COMMAND_ACCESS };

static void AddAccess(T_REWARD_SET* set, uint32_t access)
{
    uint32_t* end = set->access + set->accessCount;
    // Only the filled part of the array is searched. Repeats and what comes after the third number
    // are dropped: 5 5 7 9 11 leaves 5 7 9.
    if (set->accessCount < REWARD_ACCESSES && std::find(set->access, end, access) == end)
        set->access[set->accessCount++] = access;
}

static void ReadRewardLine(uint16_t command, t_sList* fields)
{
    T_REWARD_SET* set = UserOf<T_REWARD_SET>(FirstField(fields));
    for (const T_SCRIPT_FIELD* field : NodesOf<T_SCRIPT_FIELD>(*fields))
    {
        const char* text = TextOf(field->text);
        if (command == COMMAND_REWARDS)
            AddReward(&set->elements, text, REWARD_OPEN);
        else if (command == COMMAND_ACCESS)
            AddAccess(set, uint32_t(ParseNumber(text)));
        else if (!FindNode(set->bitmaps.head, text))
            NewNameTail(&set->bitmaps, text);
    }
}

void Game_ReadLevelRewards(T_REWARD_SET* set, t_Script* script)
{
    static const T_SCRIPT_COMMAND COMMANDS[] = {
        {"REWARDS", COMMAND_REWARDS, SCRIPT_ALL_FIELDS},
        {"BITMAPS", COMMAND_BITMAPS, SCRIPT_ALL_FIELDS},
        {"ACCESS", COMMAND_ACCESS, SCRIPT_ALL_FIELDS},
        {},
    };
    Game_EmptyRewardSet(set);
    // The line handler has no parameter for the set, so user1 carries it during the read and gets
    // the caller's value back afterwards.
    const uintptr_t user = std::exchange(script->user1, reinterpret_cast<uintptr_t>(set));
    ReadScriptCommands(script, "Rewards", COMMANDS, ReadRewardLine);
    script->user1 = user;
}

static void ReadEventLine(uint16_t, t_sList* fields)
{
    T_CHAMPIONSHIP& championship = _GameBase.players.championship;
    // Counts only nodes that were made, so events stays equal to the length of levels; a 17th name
    // is logged and dropped.
    for (const T_SCRIPT_FIELD* field : NodesOf<T_SCRIPT_FIELD>(*fields))
        if (championship.events == MAX_EVENTS)
            myprintf(1, "A championship has at most %u events: %s is left out", MAX_EVENTS, TextOf(field->text));
        else if (NewNameTail(&championship.levels, TextOf(field->text)))
            ++championship.events;
}

uint32_t Game_ReadChampionship(const char* name)
{
    T_CHAMPIONSHIP& championship = _GameBase.players.championship;
    // Cleared before the script is opened, so a missing one leaves an empty championship and not
    // the previous one.
    EmptyList(&championship.levels, 0);
    Game_EmptyRewardSet(&championship.rewards);
    championship.events = 0;

    t_Script* script = Game_OpenLevelScript(name);
    if (!script)
        return 0;
    ReadScriptCommand(script, "Event", "LEVELS", ReadEventLine, SCRIPT_ALL_FIELDS);
    Game_ReadLevelRewards(&championship.rewards, script);
    RemoveResource(script);
    return championship.events;
}
