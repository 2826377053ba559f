// The numbers of the game's texts in "Game.table". Those of the pages' own rows are in frontend/page_texts.h.
#pragma once

#include <cstdint>
#include <string>

enum T_GAME_TEXT : uint32_t
{
    GAME_TEXT_PAUSE         = 2,
    GAME_TEXT_RESTART       = 3,
    GAME_TEXT_GOOD          = 29,
    GAME_TEXT_QUIT          = 51,
    GAME_TEXT_REALLY_QUIT   = 52,
    GAME_TEXT_DONE          = 94,
    GAME_TEXT_PLEASE_WAIT   = 95,
    GAME_TEXT_SKINS         = 97,
    GAME_TEXT_LOW           = 128,
    GAME_TEXT_MEDIUM        = 129,
    GAME_TEXT_HIGH          = 130,
    GAME_TEXT_NAME          = 208,      // of a thing; a player has TEXT_NAME
    GAME_TEXT_SAVE_REPLAY   = 250,
    GAME_TEXT_SAVE          = 251,
    GAME_TEXT_OFF           = 255,
    GAME_TEXT_MINIMUM       = 256,
    GAME_TEXT_VERY_HIGH     = 257,
    GAME_TEXT_MAXIMUM       = 259,
    GAME_TEXT_TOTAL         = 263,
    GAME_TEXT_REFLECTIONS   = 264,      // the dynamic ones, to 267: of T_ENVIRONMENT_MODE from ENVIRONMENT_NEAREST_FLAT on
    GAME_TEXT_CATEGORY      = 300,      // plus the category's id
    GAME_TEXT_TIME_IS_UP    = 511,
    GAME_TEXT_ERROR         = 519,
    GAME_TEXT_NETWORK_RACE  = 526,
    GAME_TEXT_CONNECTING    = 563,
    GAME_TEXT_SENDING       = 564,
    GAME_TEXT_RECEIVING     = 565,
    GAME_TEXT_SEARCHING     = 566,
    GAME_TEXT_NEWER_VERSION = 568,
    GAME_TEXT_UP_TO_DATE    = 569,
    GAME_TEXT_RACE_FULL     = 644,

    GAME_TEXT_MODE          = 720,      // plus the T_GAME_MODE
    GAME_TEXT_BACK          = 735,
    GAME_TEXT_ON            = 736,
    GAME_TEXT_EMPTY_LIST    = 737,
    GAME_TEXT_EDITING       = 738,
    GAME_TEXT_LEAVE         = 825,

    // --- The head-up display: from 1000
    GAME_TEXT_HUD_PLACE = 1000,
    GAME_TEXT_HUD_LAP,
    GAME_TEXT_HUD_TIME,
    GAME_TEXT_HUD_LAST,
    GAME_TEXT_HUD_BEST,
    GAME_TEXT_HUD_RECORD,
    GAME_TEXT_HUD_CHECKPOINT,
    GAME_TEXT_HUD_PLAY_TIME,
    GAME_TEXT_HUD_GHOST,
    GAME_TEXT_HUD_USE_BOOST,
    GAME_TEXT_HUD_LAST_LAP,
    GAME_TEXT_HUD_BEST_LAP,
    GAME_TEXT_HUD_LAP_RECORD,
    GAME_TEXT_HUD_WRONG_WAY,
    GAME_TEXT_HUD_GREAT_JUMP,
    GAME_TEXT_HUD_FINISH,
    GAME_TEXT_HUD_BATTERY,
    GAME_TEXT_HUD_DRONE_BATTERY,
    GAME_TEXT_HUD_HEIGHT,

    // --- Races and replays: from 1050
    GAME_TEXT_OPEN_REPLAY = 1050,
    GAME_TEXT_REPLAY_UNREADABLE = 1052,
    GAME_TEXT_REPLAY_OF_OTHER_RACE,
    GAME_TEXT_REPLAY_NOT_SAVED,
    GAME_TEXT_REPLAY_NAME,
    GAME_TEXT_REPLACE_REPLAY,
    GAME_TEXT_LEAVE_CHAMPIONSHIP,
    GAME_TEXT_LEAVE_FOR_ALL,
    GAME_TEXT_REALLY_LEAVE,
    GAME_TEXT_LEAVE_POINTS,

    // --- Starting the game and loading a level: from 1080
    GAME_TEXT_GAME_DAMAGED  = 1080,
    GAME_TEXT_LEVEL_DAMAGED,
    GAME_TEXT_TRUCK_DAMAGED,
    GAME_TEXT_NOT_SAVED,
    GAME_TEXT_SAVE_AGAIN,
    GAME_TEXT_READ_ONLY,
};

const char* Game_Text(uint32_t number);     // never null
std::string Game_FormatText(uint32_t text, ...);
std::string Game_BatteryText();             // empty unless the machine runs on it
