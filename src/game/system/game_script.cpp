/*
 * Reads the game script into _GameBase.system.script and GameLink. ReadSection joins a table of
 * words and readers to the script's commands, and each reader takes its values from a cursor that
 * moves along the line. The readers of [Categories] share script.category: a "CATEGORY" line sets
 * it and the lines after it fill that category. OpenGameScript prepares lists and defaults before
 * it reads, then drops the categories that can't be played and makes the first of the rest
 * current. CloseGameScript empties those lists again.
 */
#include "game/system/game_script.h"

#include <algorithm>
#include <cstdio>

#include "dynamics/timing.h"
#include "exec/exec.h"
#include "game/game_base.h"

namespace
{
using T_CURSOR = T_FIELD_CURSOR;

constexpr float PERCENT = 0.01f;

// One line of a section: its word, and what reads the rest of it.
struct T_LINE
{
    const char* word;
    void      (*read)(T_CURSOR* fields);
};

template <const auto& lines>
void ReadSection(t_Script* script, const char* section)
{
    // One entry more than there are lines; it stays zero and ends the table.
    T_SCRIPT_COMMAND commands[std::size(lines) + 1] = {};
    for (uint16_t id = 0; id < std::size(lines); ++id)
        commands[id] = {lines[id].word, id, SCRIPT_ALL_FIELDS};
    ReadScriptCommands(script, section, commands, [](uint16_t id, t_sList* fields)
    {
        T_CURSOR cursor = FirstField(fields);
        // The id is the index into lines. As the table is a template argument, the callback needs
        // no capture to reach it.
        lines[id].read(&cursor);
    });
}

void ReadNames(T_CURSOR* fields, t_List* names)
{
    // The node that ends a list has no successor, so the loop stops behind the last field. An
    // empty name is used up but not added. Names are appended, so a repeated line adds to the
    // list.
    while ((*fields)->succ)
        if (const char* name = GetScriptString(fields); *name)
            NewNameTail(names, name);
}

uint32_t ReadCount(T_CURSOR* fields)
{
    // Negative numbers become 0 before the cast, which would make 4294967295 of -1.
    return static_cast<uint32_t>(std::max(GetScriptNumber(fields), 0));
}

float ReadPercent(T_CURSOR* fields)
{
    // 25 in the script becomes 0.25.
    return GetScriptFloat(fields) * PERCENT;
}

// --- [Game]

template <t_List T_GAME_SCRIPT::*list>
void Names(T_CURSOR* fields)
{
    ReadNames(fields, &(_GameBase.system.script.*list));
}

template <float T_DRIVER_SETTINGS::*share>
void DriverShare(T_CURSOR* fields)
{
    GameLink.drivers.*share = ReadPercent(fields);
}

template <float T_DRIVER_SETTINGS::*distance, float T_DRIVER_SETTINGS::*factor>
void DriverEasing(T_CURSOR* fields)
{
    // Each read moves the cursor, so these two lines must keep the order of the script: the
    // distance, then the percentage.
    GameLink.drivers.*distance = GetScriptFloat(fields);
    GameLink.drivers.*factor   = ReadPercent(fields);
}

template <T_RACE_OPTIONS option>
void RaceOption(T_CURSOR* fields)
{
    // A value of 0 doesn't clear the option, it just leaves the bit as it is.
    if (GetScriptFloat(fields) > 0.0f)
        _GameBase.system.script.raceOptions |= option;
}

void ReadModeLaps(T_CURSOR* fields)
{
    // The order here is that of the values: "3 5 1" gives 3 laps to the race, 5 to arcade and 1 to
    // the duel.
    for (const T_GAME_MODE mode : {GAME_MODE_RACE, GAME_MODE_ARCADE, GAME_MODE_DUEL})
        GameLink.lapsOfMode[mode] = ReadCount(fields);
}

void ReadAutoRespawn(T_CURSOR* fields)
{
    _GameBase.system.script.autoRespawn = ReadCount(fields);
    GameLink.respawnSpeedLimit          = GetScriptFloat(fields);
}

void ReadSkills(T_CURSOR* fields)
{
    // A short line replaces only the first skills; the others keep the defaults from
    // OpenGameScript.
    for (float& skill : GameLink.drivers.skills)
        if ((*fields)->succ)
            skill = GetScriptFloat(fields);
}

void ReadHumanCatchUp(T_CURSOR* fields)
{
    // Braces evaluate their values from left to right, so the five reads follow the line. As
    // arguments of an ordinary call their order would be open.
    GameLink.humanCatchUp = {ReadPercent(fields) * SUBSTEP_TIME, GetScriptFloat(fields), GetScriptFloat(fields), ReadPercent(fields),
                             ReadPercent(fields)};
}

// The first value is unused.
void ReadBoostOptions(T_CURSOR* fields)
{
    // The script gives seconds, the duration counts substeps. If a frame had 4 substeps and took
    // 20 ms, there would be 200 in a second, and 1.5 seconds would be stored as 300.
    constexpr float substepsPerSecond = SUBSTEPS * 1000.0f / FRAME_PERIOD;
    // Read just to move the cursor to the second value.
    GetScriptFloat(fields);
    GameLink.boostDuration = static_cast<int32_t>(GetScriptFloat(fields) * substepsPerSecond);
}

using S = T_GAME_SCRIPT;
using D = T_DRIVER_SETTINGS;

constexpr T_LINE GAME_LINES[] = {
    {"MUSIC", Names<&S::music>},
    {"RACE_MUSIC", Names<&S::raceMusic>},
    {"SOUNDS", Names<&S::sounds>},
    {"SPLASH_SCREENS", Names<&S::splashScreens>},
    {"END_SCREENS", Names<&S::endScreens>},
    {"ATTRACT", Names<&S::attractFiles>},
    {"MODE_LAPS", ReadModeLaps},
    {"AUTO_RESPAWN", ReadAutoRespawn},
    {"AI_SKILL", ReadSkills},
    {"BEST_EASY_COEF", DriverShare<&D::bestEasy>},
    {"WORST_EASY_COEF", DriverShare<&D::worstEasy>},
    {"WORST_HARD_COEF", DriverShare<&D::worstHard>},
    {"AI_CATCHUP", DriverEasing<&D::catchUpDistance, &D::catchUpFactor>},
    {"AI_FINISH_LINE_FALLBACK", DriverEasing<&D::fallBackDistance, &D::fallBackFactor>},
    {"HUMAN_CATCHUP", ReadHumanCatchUp},
    {"BOOST_OPTIONS", ReadBoostOptions},
    {"USE_MULTIPATH", RaceOption<RACE_ALTERNATE_TRACKS>},
    {"COLLISION_VIBRATION", RaceOption<RACE_COLLISION_VIBRATION>},
    {"GLOBAL_SKILL", [](T_CURSOR* fields) { GameLink.drivers.globalSkill = GetScriptFloat(fields); }},
    {"CHECKPOINT_ADD", [](T_CURSOR* fields) { GameLink.checkpointAdd = ReadCount(fields) * 1000; }},
    {"SHOOT_IA", [](T_CURSOR* fields) { GameLink.shootIA = GetScriptFloat(fields); }},
    {"SPRING_FACTOR", [](T_CURSOR* fields) { GameLink.springFactor = GetScriptFloat(fields); }},
    {"JET_OPTIONS", [](T_CURSOR* fields) { GameLink.jetInertiaFactor = ReadPercent(fields); }},
};

// --- [Categories]: a line "CATEGORY" begins one, which is the current one while its other lines are read

constexpr t_List T_CATEGORY::*CATEGORY_LISTS[] = {&T_CATEGORY::cars, &T_CATEGORY::traffic, &T_CATEGORY::levels, &T_CATEGORY::championships};

void FreeCategory(t_Node* node)
{
    // Only the lists inside are emptied. The node itself is left to the caller, such as
    // KeepPlayableCategories, which goes on to DelNode.
    for (const auto list : CATEGORY_LISTS)
        EmptyList(&(static_cast<T_CATEGORY*>(node)->*list), 0);
}

T_CATEGORY* NewCategory(uint32_t id)
{
    auto* category = NewTailOf<T_CATEGORY>(&_GameBase.system.script.categories, nullptr);
    if (!category)
        return nullptr;
    category->id           = id;
    category->trafficCount = MAX_TRAFFIC;
    // The name points into the category's own buffer, so a plain copy of the struct would still
    // point at the original. It is set before the lists below, which are given the same pointer.
    category->name         = category->nameText;
    snprintf(category->nameText, sizeof(category->nameText), "Category%u", id);
    for (const auto list : CATEGORY_LISTS)
        InitList(&(category->*list), category->name, DelNameNode, 0);
    return category;
}

void BeginCategory(T_CURSOR* fields)
{
    const uint32_t id       = ReadCount(fields);
    // A number that was seen before continues its category, so one may be spread over several
    // places. If a new one can't be made, the current category is null and its lines are passed
    // over until the next "CATEGORY".
    T_CATEGORY*    category = Game_FindCategory(id);
    _GameBase.system.script.category = category ? category : NewCategory(id);
}

template <t_List T_CATEGORY::*list>
void CategoryNames(T_CURSOR* fields)
{
    if (T_CATEGORY* category = _GameBase.system.script.category)
        ReadNames(fields, &(category->*list));
}

void ReadModes(T_CURSOR* fields)
{
    T_CATEGORY* category = _GameBase.system.script.category;
    // ReadCount stands in the condition so that a rejected mode is used up too; otherwise the loop
    // would stay on it. As unknown and repeated modes are dropped, modeCount can't pass
    // GAME_MODES.
    while (category && (*fields)->succ)
        if (const uint32_t mode = ReadCount(fields); mode < GAME_MODES && !Game_CategoryHasMode(category, mode))
            category->modes[category->modeCount++] = static_cast<T_GAME_MODE>(mode);
}

constexpr T_LINE CATEGORY_LINES[] = {
    {"CATEGORY", BeginCategory},
    {"CARS", CategoryNames<&T_CATEGORY::cars>},
    {"TRAFFIC", CategoryNames<&T_CATEGORY::traffic>},
    {"LEVELS", CategoryNames<&T_CATEGORY::levels>},
    {"CHAMPIONSHIPS", CategoryNames<&T_CATEGORY::championships>},
    {"MODES", ReadModes},
};

// --- The levels

void LockRewardsOf(const char* level)
{
    t_Script* script = Game_OpenLevelScript(level);
    // A level without a script simply adds no rewards.
    if (!script)
        return;
    // The level's rewards go into a set of their own first; from there the names are entered in
    // the players' list as locked.
    T_REWARD_SET rewards;
    Game_InitRewardSet(&rewards);
    Game_ReadLevelRewards(&rewards, script);
    for (const T_REWARD* reward : rewards.elements)
        Game_FindOrAddReward(&_GameBase.players.rewards.elements, reward->name, REWARD_LOCKED);
    Game_EmptyRewardSet(&rewards);
    RemoveResource(script);
}

void EnterLevels(const T_CATEGORY* category)
{
    // Championships get a record and locked rewards just as levels do.
    for (const t_List* levels : {&category->levels, &category->championships})
        for (const t_Node* level : NodesOf<t_Node>(*levels))
        {
            Game_FindOrAddLevelRecord(level->name);
            LockRewardsOf(level->name);
        }
}

// A player's category falls back to the first one, so each that stays must do for a race.
void KeepPlayableCategories()
{
    T_GAME_SCRIPT& game = _GameBase.system.script;
    for (T_CATEGORY* category : game.categories)
    {
        if (Game_IsCategoryPlayable(category))
        {
            EnterLevels(category);
            continue;
        }
        myprintf(1, "Category %u is left out: it needs cars, levels and modes", category->id);
        // The lists must be emptied while the node still exists, so DelNode comes second.
        FreeCategory(category);
        DelNode(category);
    }
    // Until now this was the last category read, which may just have been deleted. It is null if
    // none is left, and OpenGameScript then reports failure.
    game.category = FirstOf(game.categories);
}

struct T_NAME_LIST
{
    t_List T_GAME_SCRIPT::*list;
    const char*            name;
};
constexpr T_NAME_LIST NAME_LISTS[] = {{&S::music, "Music"},                 {&S::raceMusic, "RaceMusic"},    {&S::sounds, "Sounds"},
                                      {&S::splashScreens, "Splash Screens"}, {&S::endScreens, "End Screens"},
                                      {&S::attractFiles, "Attract files"}};
}

bool OpenGameScript(const char* name)
{
    T_GAME_SCRIPT& game = _GameBase.system.script;
    // The lists are set up before the script is opened, so CloseGameScript finds them in order
    // even after a failed open.
    InitList(&game.categories, "Game Categories", FreeCategory, 0);
    for (const T_NAME_LIST& names : NAME_LISTS)
        InitList(&(game.*names.list), names.name, DelNameNode, 0);
    // Even steps from 0 to just below 1, as with a count of 4: 0, 0.25, 0.5, 0.75. They must be
    // set before the script is read, since "AI_SKILL" may replace them.
    for (uint32_t skill = 0; skill < SKILL_COUNT; ++skill)
        GameLink.drivers.skills[skill] = static_cast<float>(skill) / SKILL_COUNT;

    t_Script* script = Game_OpenScript(name);
    if (!script)
    {
        myprintf(0, "Could not open the game script %s", name);
        return false;
    }
    ReadSection<GAME_LINES>(script, "Game");
    ReadSection<CATEGORY_LINES>(script, "Categories");
    Game_ReadLevelRewards(&_GameBase.players.rewards, script);
    RemoveResource(script);

    KeepPlayableCategories();
    if (!game.category)
        myprintf(0, "The game script %s has no category with cars, levels and modes", name);
    return game.category != nullptr;
}

void CloseGameScript()
{
    T_GAME_SCRIPT& game = _GameBase.system.script;
    // It points into the list that is emptied next, so it is cleared first.
    game.category       = nullptr;
    EmptyList(&game.categories, sizeof(T_CATEGORY));
    for (const T_NAME_LIST& names : NAME_LISTS)
        EmptyList(&(game.*names.list), 0);
}
