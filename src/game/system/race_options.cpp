#include "game/system/race_options.h"

#include <algorithm>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "network/session/session_link.h"
#include "vehicles/car.h"

constexpr uint32_t HARD_LEVEL = 2;
constexpr uint32_t MOST_LAPS = 99;
constexpr uint8_t  FULL_HELP = 2;

// Beyond the hardest level the computer drivers wait for a player who falls behind.
constexpr float CATCH_UP_DISTANCE = 50.0f;      // metres
constexpr float CATCH_UP_FACTOR   = 0.7f;

static bool IsLocal(const T_PLAYER* player)
{
    return player == Game_LocalPlayer();
}

static void HandHelpsToCar(const T_PLAYER* player)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (player->car)
        player->car->SetDrivingHelps(player->helps);
}

void Game_SetLaps(T_PLAYER* player, uint32_t laps)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    player->laps = static_cast<uint8_t>(std::clamp(laps, 1u, MOST_LAPS));
    if (IsLocal(player))
        GameLink.laps = player->laps;
}

void Game_SetComputerDrivers(T_PLAYER* player, uint32_t count)
{
    player->computerDrivers = static_cast<uint16_t>(std::min(count, MAX_RACERS - 1));
    if (IsLocal(player))
        _GameBase.players.computerDrivers = player->computerDrivers;
}

void Game_SetDifficultyLevel(T_PLAYER* player, uint32_t level)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    player->difficulty = static_cast<uint16_t>((std::min(level, HARD_LEVEL) + 2) * 25);
    if (!IsLocal(player))
        return;
    GameLink.difficulty            = player->difficulty;
    GameLink.drivers.catchUpFactor = level > HARD_LEVEL ? CATCH_UP_FACTOR : 0.0f;
    if (level > HARD_LEVEL)
        GameLink.drivers.catchUpDistance = CATCH_UP_DISTANCE;
}

void Game_SetDamage(T_PLAYER* player, bool on)
{
    player->extras = on ? player->extras | EXTRA_DAMAGE : player->extras & ~EXTRA_DAMAGE;
    if (IsLocal(player))
        SetRaceOptions(RACE_DAMAGE, on);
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
    constexpr uint8_t T_DRIVING_HELPS::*levels[] = {&T_DRIVING_HELPS::abs, &T_DRIVING_HELPS::asr,
                                                    &T_DRIVING_HELPS::esp, &T_DRIVING_HELPS::asc};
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
    const auto level = static_cast<int32_t>(std::min(value & SEAT_OPTION_LEVEL, SEAT_LEVEL_MAX));
    _GameBase.system.config.motion.gains[MOTION_GAIN_MASTER] = static_cast<int8_t>((level - neutralLevel) * gainPerLevel);
}

void Game_SilenceSeatVibrations()
{
    constexpr int8_t silent = -60;
    for (const T_MOTION_GAIN gain : {MOTION_GAIN_ENGINE, MOTION_GAIN_SUSPENSION, MOTION_GAIN_ROAD})
        _GameBase.system.config.motion.gains[gain] = silent;
}
