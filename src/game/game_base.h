// The game's one record, _GameBase: a small record for each topic, declared in that topic's folder. What the vehicles or the
// network session read too lives in theirs: flags, race options, mode, run stage and the worlds are in GameLink.
//
// Only the display task touches windows. The control task leaves requests, which "Game Display" carries out.
// Locks are taken in this order: "Display", control, "Dynamics".
#pragma once

#include "game/audio/game_audio.h"
#include "game/level/level.h"
#include "game/menu/menu.h"
#include "game/players/players.h"
#include "game/race/race.h"
#include "game/replay/game_replay.h"
#include "game/system/game_system.h"
#include "game/view/view.h"
#include "vehicles/game_link.h"

struct T_GAME_BASE
{
    T_GAME_SYSTEM  system;      // what the front end handed in, configuration, texts, game script, tasks
    T_GAME_PLAYERS players;     // the four lists, the active slots, records, controllers
    T_GAME_LEVEL   level;       // the loaded level and its vehicles
    T_GAME_RACE    race;        // clocks, pause, order and results
    T_GAME_REPLAY  replay;      // the ghost, and a saved replay that plays
    T_GAME_VIEWS   views;       // the race's windows, cameras, head-up display
    T_GAME_AUDIO   audio;
    T_GAME_MENU    menu;        // the stack of pages, images, title vehicles
};
extern T_GAME_BASE _GameBase;
