/*
 * Stores a changed setting and passes it on to what already runs. The three functions for driving
 * helps write to the player's record, and HandHelpsToCar then gives the whole set to his car, if
 * he has one, under the world's lock. A new camera also resets the player views that show his car.
 * The seat functions only write the stored gains and options; the caller still has to hand them to
 * the seat.
 */
#include "game/system/race_options.h"

#include <algorithm>

#include "dynamics/world.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "network/session/session_link.h"
#include "vehicles/car.h"

constexpr uint8_t FULL_HELP = 2;

static void HandHelpsToCar(const T_PLAYER* player)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (player->car)
        player->car->SetDrivingHelps(player->helps);
}

// No player keeps it: it holds until the program ends.
void Game_SetRespawn(bool on)
{
    GameOptions.respawn = on;
    SetRaceOptions(RACE_RESPAWN, on);
}

void Game_SetGearboxHelp(T_PLAYER* player, bool on)
{
    player->helps.automaticGearbox = on;
    HandHelpsToCar(player);
}

void Game_SetClutchHelp(T_PLAYER* player, bool on)
{
    player->helps.automaticClutch = on;
    HandHelpsToCar(player);
}

void Game_SetDrivingHelp(T_PLAYER* player, T_DRIVING_HELP_KIND help, uint32_t level)
{
    // Indexed by T_DRIVING_HELP_KIND without a check, so the order has to match that enum.
    constexpr uint8_t T_DRIVING_HELPS::*levels[] = {&T_DRIVING_HELPS::abs, &T_DRIVING_HELPS::asr,
                                                    &T_DRIVING_HELPS::esp, &T_DRIVING_HELPS::asc};
    // Limited before it is narrowed: 256 becomes 2, where a plain cast would give 0.
    player->helps.*levels[help] = static_cast<uint8_t>(std::min<uint32_t>(level, FULL_HELP));
    HandHelpsToCar(player);
}

void Game_SetPlayerCamera(T_PLAYER* player, const char* name)
{
    AllocString(&player->camera, name);
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view && view->car && view->car == player->car && view->view == VIEW_PLAYER)
            Game_ResetViewCamera(view, player);
}

void Game_SetSeatLevel(uint32_t value)
{
    constexpr int32_t neutralLevel = 9, gainPerLevel = 2;
    GameLink.raceOptions &= ~RACE_SEAT_OPTIONS;
    GameLink.raceOptions |= value & RACE_SEAT_OPTIONS;
    // Level 9 gives a gain of 0, level 10 gives 2 and level 0 gives -18.
    const auto level = static_cast<int32_t>(std::min(value & SEAT_OPTION_LEVEL, SEAT_LEVEL_MAX));
    _GameBase.system.config.motion.gains[MOTION_GAIN_MASTER] = static_cast<int8_t>((level - neutralLevel) * gainPerLevel);
}

void Game_SilenceSeatVibrations()
{
    constexpr int8_t silent = -60;
    for (const T_MOTION_GAIN gain : {MOTION_GAIN_ENGINE, MOTION_GAIN_SUSPENSION, MOTION_GAIN_ROAD})
        _GameBase.system.config.motion.gains[gain] = silent;
}
