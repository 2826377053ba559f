// What the command line's options do to the local player, and the race that begins without a page.
#include <algorithm>
#include <string>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/online/profile_client.h"
#include "game/skin/skin_set.h"
#include "game/system/race_options.h"
#include "game/system/system_internal.h"

namespace
{
constexpr uint32_t VENUE_CATEGORY = 2;
constexpr const char* CAMERAS[] = {"G01Inside", "G02Pilot", "G07FollowNear", "G09FollowFar"};

constexpr bool IsGiven(int32_t value)
{
    return value >= 0;
}

// The last for a position beyond the list.
const char* NameAt(const t_List& list, int32_t position)
{
    return StepListEntries(&list, static_cast<uint32_t>(position))->name;
}

void ApplyVolumes(T_PLAYER* player)
{
    const auto apply = [](float gain, uint8_t* tenths)
    {
        if (gain >= 0.0f)
            *tenths = static_cast<uint8_t>(std::min(gain, 1.0f) * 10.0f);
    };
    apply(GameOptions.soundVolume, &player->soundVolume);
    apply(GameOptions.musicVolume, &player->musicVolume);
    apply(GameOptions.engineVolume, &player->engineVolume);
}

// When one of this machine's players has that name already, it is he who drives.
void ApplyName()
{
    const bool        isNumbered = IsGiven(GameOptions.playerNumber);
    const std::string name = GameOptions.playerName[0] || !isNumbered ? GameOptions.playerName
                                                                      : FormatText("Player %d", GameOptions.playerNumber);
    if (T_PLAYER* known = Game_FindPlayer(name.c_str()); known && known != Game_LocalPlayer())
        Game_MakeLocalPlayer(known);
    else if (!name.empty())
        Game_RenamePlayerEverywhere(Game_LocalPlayer(), name.c_str(), false);
    if (isNumbered)
        Game_LocalPlayer()->playerNumber = static_cast<uint8_t>(GameOptions.playerNumber);
}

void ApplyKindOfStart(T_PLAYER* player)
{
    T_GAME_SYSTEM& system = _GameBase.system;
    system.directStart    = IsGiven(GameOptions.car) || IsGiven(GameOptions.track);
    if (system.directStart)
    {
        _GameBase.players.options &= ~OPTION_CONFIRM_QUIT;      // for this run: the player's own choice stays
        player->networkRace = false;
    }
    if (!IsGiven(GameOptions.checkpoints))
        GameOptions.checkpoints = system.directStart || system.style == STYLE_VENUE;
    if (system.style != STYLE_VENUE)
        return;
    Game_SelectPlayerCategory(player, VENUE_CATEGORY, true);
    Game_SetPlayerGameMode(player, GAME_MODE_ARCADE);
    Game_SetDamage(player, false);
    Game_SetDifficultyLevel(player, 0);
    player->rounds = 1;         // a group buys races, not a series
}

// What was once asked for here, a demonstration say, doesn't come again unasked. Nor does a championship, which has tracks of its own,
// when one is asked for.
uint32_t ModeToStart(const T_PLAYER* player)
{
    if (IsGiven(GameOptions.mode))
        return static_cast<uint32_t>(GameOptions.mode);
    if (IsGiven(GameOptions.track) && player->mode == GAME_MODE_CHAMPIONSHIP)
        return GAME_MODE_RACE;
    return player->mode == GAME_MODE_FREE_DRIVE || IsRaceMode(player->mode) ? player->mode : GAME_MODE_RACE;
}

void ApplyTruck(T_PLAYER* player)
{
    if (IsGiven(GameOptions.car))
        Game_SetPlayerCar(player, NameAt(_GameBase.system.script.category->cars, GameOptions.car));
    const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(TextOf(player->categoryConfig->car));
    if (IsGiven(GameOptions.skin) && skins && !IsListEmpty(&skins->entries))    // a venue may have more seats than a truck has skins
        Game_SetPlayerSkinByName(player, NameAt(skins->entries, GameOptions.skin % int32_t(CountListEntries(&skins->entries))));
    if (IsGiven(GameOptions.speedUnit))
        player->miles = GameOptions.speedUnit == 0;
    if (IsGiven(GameOptions.camera) && GameOptions.camera < std::ssize(CAMERAS))
        Game_SetPlayerCamera(player, CAMERAS[GameOptions.camera]);
    if (!IsGiven(GameOptions.springRate))
        return;
    Game_UpdatePlayerDeviceConfig(player)->forces.level = static_cast<int16_t>(std::min<int32_t>(GameOptions.springRate * 100, FULL_FORCE));
    Game_ApplyDeviceConfig(player);
}

void ApplyHelps(T_PLAYER* player)
{
    const int8_t levels[] = {GameOptions.abs, GameOptions.asr, GameOptions.esp, GameOptions.asc};       // by T_DRIVING_HELP_KIND
    for (uint32_t help = 0; help < std::size(levels); ++help)
        if (IsGiven(levels[help]))
            Game_SetDrivingHelp(player, static_cast<T_DRIVING_HELP_KIND>(help), static_cast<uint32_t>(levels[help]));
    if (IsGiven(GameOptions.agb))
        Game_SetGearboxHelp(player, GameOptions.agb == 0);
    if (IsGiven(GameOptions.act))
        Game_SetClutchHelp(player, GameOptions.act == 0);
}

void ApplyOpponents(T_PLAYER* player)
{
    if (IsGiven(GameOptions.computerDrivers))
        Game_SetComputerDrivers(player, static_cast<uint32_t>(GameOptions.computerDrivers));
    if (IsGiven(GameOptions.difficulty))
        Game_SetDifficultyLevel(player, static_cast<uint32_t>(GameOptions.difficulty));
    if (IsGiven(GameOptions.catchUp))
        GameLink.drivers.catchUpFactor = GameLink.humanCatchUp.maximum = 0.0f;
}

void ApplyRace(T_PLAYER* player)
{
    const T_CATEGORY* category = _GameBase.system.script.category;
    const t_List&     events   = player->mode == GAME_MODE_CHAMPIONSHIP ? category->championships : category->levels;
    if (IsGiven(GameOptions.track) && !IsListEmpty(&events))
        AllocString(&player->categoryConfig->event, NameAt(events, GameOptions.track));
    if (IsGiven(GameOptions.laps))
        Game_SetLaps(player, static_cast<uint32_t>(GameOptions.laps));
    if (IsGiven(GameOptions.damages))
        Game_SetDamage(player, GameOptions.damages == 1);
}

void ApplySeat()
{
    if (IsGiven(GameOptions.motionSpeed))
        _GameBase.system.config.motion.maximumAxisSpeed = static_cast<int8_t>(std::min<int16_t>(GameOptions.motionSpeed, INT8_MAX));
    if (IsGiven(GameOptions.motionGain))
        Game_SetSeatLevel(static_cast<uint32_t>(GameOptions.motionGain));
    if (GameOptions.carsOnAutopilot)
        Game_SilenceSeatVibrations();
}
}

void Game_ApplyOptionsToPlayer()
{
    ApplyName();
    T_PLAYER* player = Game_LocalPlayer();
    ApplyVolumes(player);
    ApplyKindOfStart(player);
    if (IsGiven(GameOptions.category))
        Game_SelectPlayerCategory(player, static_cast<uint32_t>(GameOptions.category), true);
    Game_SetPlayerGameMode(player, ModeToStart(player));
    ApplyTruck(player);
    ApplyHelps(player);
    ApplyOpponents(player);
    if (GameOptions.client <= 0)        // else the host chooses
        ApplyRace(player);
    ApplySeat();

    // A launch manager may add to it, and a restart doesn't give it back.
    _GameBase.race.time_left = static_cast<uint32_t>(std::max<int32_t>(GameOptions.raceTime, 0)) * 1000;
}

bool Game_WantsDirectStart()
{
    return GameOptions.server > 0 || GameOptions.client > 0 || IsGiven(GameOptions.car) || IsGiven(GameOptions.track);
}

bool Game_DirectStart()
{
    if (GameOptions.server > 0 || GameOptions.client > 0)
        return Game_DirectNetworkStart();
    if (_GameBase.system.style == STYLE_VENUE || !Game_HaveDevicesOfTheirOwn())
        _GameBase.players.activeCount = 1;
    if (_GameBase.system.directStart)
        Game_LaunchLevel(STAGE_RACE, false);
    return Game_WantsDirectStart();
}
