#include "game/system/category.h"

#include <algorithm>

#include "game/game_base.h"

static bool IsInAnyCategory(const char* name, t_List T_CATEGORY::*list)
{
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
    return std::count(category->modes, category->modes + category->modeCount, mode) > 0;
}

bool Game_IsKnownCar(const char* name)
{
    return IsInAnyCategory(name, &T_CATEGORY::cars) || IsInAnyCategory(name, &T_CATEGORY::traffic);
}

bool Game_IsKnownLevel(const char* name)
{
    return IsInAnyCategory(name, &T_CATEGORY::levels);
}
