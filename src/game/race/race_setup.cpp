/*
 * Turns the local player's stored choices into a race setup, and a setup into the rules and the
 * number of opponents for a run. Game_ChosenRace reads the player and the category; Game_RulesOf
 * adds what a setup doesn't hold, from the script, the game options, the network flag and
 * GameLink. The same setup can therefore give other rules once those have changed.
 */
#include "game/race/race_setup.h"

#include <algorithm>

#include "game/game_base.h"
#include "game/game_options.h"

namespace
{
constexpr uint32_t DUEL_LAPS = 2;

// On the command line it is on unless it is refused; from the pages it belongs to the arcade mode. So it does between players,
// whose command lines differ; a venue gives the same to all.
bool IsCheckpointRace(T_GAME_MODE mode, T_RUN_STAGE stage)
{
    if (stage != STAGE_RACE || mode == GAME_MODE_FREE_DRIVE)
        return false;
    const bool isOption = _GameBase.system.style == STYLE_VENUE || (_GameBase.system.directStart && !HasGameFlag(GAME_NETWORK));
    return isOption ? GameOptions.checkpoints > 0 : mode == GAME_MODE_ARCADE;
}

uint32_t RaceOptionsOf(const T_RACE_SETUP& race)
{
    // Of the options in force only the seat bits carry over; the others are worked out anew for
    // each run.
    uint32_t options = _GameBase.system.script.raceOptions | RACE_ELIMINATION | (GameLink.raceOptions & RACE_SEAT_OPTIONS);
    if (GameOptions.respawn != 0)
        options |= RACE_RESPAWN;
    if (race.driversWait)
        options |= RACE_DRIVERS_WAIT;
    if (HasGameFlag(GAME_NETWORK))
        options |= RACE_SHARED;
    if (race.extras & EXTRA_COLLISIONS)
        options |= RACE_NETWORK_COLLISIONS;
    if (race.extras & EXTRA_DAMAGE && HasDamage(race.mode))
        options |= RACE_DAMAGE;
    return options;
}
}

T_RACE_SETUP Game_ChosenRace(uint32_t categoryId, uint32_t wanted)
{
    const T_PLAYER*          player   = Game_LocalPlayer();
    // From here on the id of the category found counts, not the argument, so that config, mode and
    // event belong together.
    const T_CATEGORY*        category = Game_PlayableCategory(categoryId);
    const T_CATEGORY_CONFIG* config   = Game_FindPlayerCategoryConfig(player, category->id);
    const T_GAME_MODE        mode     = Game_OfferedMode(category, wanted);
    return {.categoryId      = category->id,
            .mode            = mode,
            .event           = Game_OfferedEvent(category, mode, config ? TextOf(config->event) : ""),
            .laps            = player->laps,
            .rounds          = player->rounds,
            .difficulty      = player->difficulty,
            .computerDrivers = player->computerDrivers,
            .extras          = player->extras};
}

T_RACE_SETUP Game_ChosenRace()
{
    return Game_ChosenRace(Game_LocalPlayer()->categoryId, Game_LocalPlayer()->mode);
}

T_RACE_RULES Game_RulesOf(const T_RACE_SETUP& race, T_RUN_STAGE stage)
{
    // A replay keeps its recorded rules, except for the stage, which is set below in either case.
    T_RACE_RULES rules = race.recorded;
    // Chosen laps of 0 become 1 and 150 become 99; a duel ignores the choice.
    if (race.mode != GAME_MODE_REPLAY)
        rules = {.mode             = race.mode,
                 .laps             = static_cast<uint16_t>(race.mode == GAME_MODE_DUEL ? DUEL_LAPS : std::clamp(race.laps, 1u, MOST_LAPS)),
                 .difficulty       = static_cast<uint16_t>(race.difficulty),
                 .raceOptions      = RaceOptionsOf(race),
                 .autoRespawn      = static_cast<uint8_t>(_GameBase.system.script.autoRespawn),
                 .checkpointRacing = IsCheckpointRace(race.mode, stage)};
    rules.stage = stage;
    return rules;
}

uint32_t Game_OpponentsOf(const T_RACE_SETUP& race)
{
    if (race.mode == GAME_MODE_FREE_DRIVE || race.mode == GAME_MODE_TIME_TRIAL)
        return 0;
    // In a duel the comparison is the number: 1 opponent for a lone player, 0 for two. Otherwise
    // one place stays free for the player.
    return race.mode == GAME_MODE_DUEL ? _GameBase.players.activeCount < 2 : std::min(race.computerDrivers, MAX_RACERS - 1);
}

void Game_SetDifficultyLevel(T_RACE_SETUP* race, uint32_t level)
{
    constexpr uint32_t hardest = 2;
    // Levels 0, 1 and 2 give 50, 75 and 100 percent; 3 also gives 100, and differs only in
    // driversWait.
    race->difficulty  = (std::min(level, hardest) + 2) * 25;
    race->driversWait = level > hardest;
}
