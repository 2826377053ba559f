// The game script: the sounds, pictures and categories that the game is made of. Its values for trucks and races go
// straight to GameLink.
#pragma once

#include "exec/core/list.h"
#include "game/system/category.h"

struct T_GAME_SCRIPT
{
    T_LIST_OF<T_CATEGORY> categories;   // "Game Categories"
    T_CATEGORY*           category;     // the current one

    // Name nodes, in the script's order
    t_List      music;
    t_List      raceMusic;
    t_List      sounds;
    t_List      splashScreens;
    t_List      endScreens;
    t_List      attractFiles;

    // --- The rules of every race
    uint32_t    raceOptions;        // T_RACE_OPTIONS that it switches on
    uint32_t    autoRespawn;        // the first value of AUTO_RESPAWN; 0 is off
};

// Also makes a record for each level and championship, and locks their rewards. False, and logged, without a category to race in.
bool OpenGameScript(const char* name);
void CloseGameScript();
