/*
 * Answers what can be raced, from the categories in the game script's data. Callers come with a
 * wish, such as a category, mode or event, and get it back if it is offered, else the first that
 * is. A category has to be playable before its mode is chosen, and the mode decides which list the
 * event comes from.
 */
#include "game/system/category.h"

#include <algorithm>

#include "game/game_base.h"

static bool IsInAnyCategory(const char* name, t_List T_CATEGORY::*list)
{
    // The member pointer picks the list, so one search serves cars, traffic and levels.
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        if (FindNode((category->*list).head, name))
            return true;
    return false;
}

T_CATEGORY* Game_FindCategory(uint32_t id)
{
    for (T_CATEGORY* category : _GameBase.system.script.categories)
        if (category->id == id)
            return category;
    return nullptr;
}

const char* Game_GetCategoryName(const T_CATEGORY* category)
{
    return Game_Text(GAME_TEXT_CATEGORY + category->id);
}

bool Game_IsCategoryPlayable(const T_CATEGORY* category)
{
    return !IsListEmpty(&category->cars) && !IsListEmpty(&category->levels) && category->modeCount > 0;
}

bool Game_CategoryHasMode(const T_CATEGORY* category, uint32_t mode)
{
    // Only the first modeCount places of the array count.
    return std::count(category->modes, category->modes + category->modeCount, mode) > 0;
}

T_CATEGORY* Game_PlayableCategory(uint32_t id)
{
    T_CATEGORY* category = Game_FindCategory(id);
    if (category && Game_IsCategoryPlayable(category))
        return category;
    for (T_CATEGORY* other : _GameBase.system.script.categories)
        if (Game_IsCategoryPlayable(other))
            return other;
    return nullptr;
}

T_GAME_MODE Game_OfferedMode(const T_CATEGORY* category, uint32_t mode)
{
    // Needs a category with at least one mode, as Game_IsCategoryPlayable ensures; otherwise
    // modes[0] holds no offered mode.
    return Game_CategoryHasMode(category, mode) ? T_GAME_MODE(mode) : category->modes[0];
}

const t_List& Game_EventsOf(const T_CATEGORY* category, uint32_t mode)
{
    return mode == GAME_MODE_CHAMPIONSHIP ? category->championships : category->levels;
}

const char* Game_OfferedEvent(const T_CATEGORY* category, T_GAME_MODE mode, const char* event)
{
    const t_List& events = Game_EventsOf(category, mode);
    // With an empty list the wish comes back unchanged, as there is no first node to take a name
    // from.
    return IsListEmpty(&events) || FindNode(events.head, event) ? event : events.head->name;
}

bool Game_IsKnownCar(const char* name)
{
    return IsInAnyCategory(name, &T_CATEGORY::cars) || IsInAnyCategory(name, &T_CATEGORY::traffic);
}

bool Game_IsKnownLevel(const char* name)
{
    return IsInAnyCategory(name, &T_CATEGORY::levels);
}
