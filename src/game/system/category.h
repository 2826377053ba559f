// A category: the trucks, levels and modes that go together. The game script lists them.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "vehicles/game_link.h"

struct T_CATEGORY : t_Node          // named "Category4" in every language
{
    uint32_t    id;
    t_List      cars;               // name nodes, as the next three
    t_List      traffic;
    t_List      levels;
    t_List      championships;
    T_GAME_MODE modes[GAME_MODES];  // the first stands in for one that isn't offered
    uint32_t    modeCount;
    uint32_t    trafficCount;       // so many vehicles of the traffic drive, at most MAX_TRAFFIC
    char        nameText[20];
};

T_CATEGORY* Game_FindCategory(uint32_t id);                         // null: none
const char* Game_GetCategoryName(const T_CATEGORY* category);       // as shown
bool        Game_IsCategoryPlayable(const T_CATEGORY* category);    // it has cars, levels and modes
bool        Game_CategoryHasMode(const T_CATEGORY* category, uint32_t mode);

// The one that is asked for, where it is there and offered; else the first.
T_CATEGORY* Game_PlayableCategory(uint32_t id);         // never null: the game doesn't start without a category to race in
T_GAME_MODE Game_OfferedMode(const T_CATEGORY* category, uint32_t mode);
const t_List& Game_EventsOf(const T_CATEGORY* category, uint32_t mode);      // its levels, or its championships
const char* Game_OfferedEvent(const T_CATEGORY* category, T_GAME_MODE mode, const char* event);     // a level or championship; "": none

// Whether any category lists it. Ask before a name from a file or from another machine becomes part of a path.
bool Game_IsKnownCar(const char* name);
bool Game_IsKnownLevel(const char* name);
