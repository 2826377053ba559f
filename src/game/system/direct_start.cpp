// What the command line's options do to the local player, and the race that it asks for, which begins without a page.
#include <algorithm>
#include <string>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/online/online.h"
#include "game/skin/skin_set.h"
#include "game/system/race_options.h"
#include "game/system/system_internal.h"

namespace
{
constexpr uint32_t VENUE_CATEGORY = 2;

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
        Game_SeatPlayer(known, 0);
    else if (!name.empty())
        Game_RenamePlayer(Game_LocalPlayer(), name.c_str(), false);
    if (isNumbered)
        Game_LocalPlayer()->playerNumber = static_cast<uint8_t>(GameOptions.playerNumber);
}

void ApplyKindOfStart()
{
    T_GAME_SYSTEM& system = _GameBase.system;
    system.directStart    = IsGiven(GameOptions.car) || IsGiven(GameOptions.track);
    if (!IsGiven(GameOptions.checkpoints))
        GameOptions.checkpoints = system.directStart || system.style == STYLE_VENUE;
}

// --- The race

// A championship has tracks of its own, so it isn't what is wanted where one is asked for.
T_GAME_MODE UsualMode()
{
    const T_PLAYER* player = Game_LocalPlayer();
    if (_GameBase.system.style == STYLE_VENUE)
        return GAME_MODE_ARCADE;
    const bool hasOtherTracks = IsGiven(GameOptions.track) && player->mode == GAME_MODE_CHAMPIONSHIP;
    return hasOtherTracks || player->mode > GAME_MODE_NETWORK ? GAME_MODE_RACE : player->mode;
}

// What isn't asked for is as the player chose it for his last race. A venue has rules of its own, and its groups buy races, not a series.
T_RACE_SETUP RaceAskedFor()
{
    const bool     isVenue  = _GameBase.system.style == STYLE_VENUE;
    const uint32_t usual    = isVenue ? VENUE_CATEGORY : Game_LocalPlayer()->categoryId;
    const uint32_t category = IsGiven(GameOptions.category) ? static_cast<uint32_t>(GameOptions.category) : usual;
    const uint32_t mode     = IsGiven(GameOptions.mode) ? static_cast<uint32_t>(GameOptions.mode) : +UsualMode();
    T_RACE_SETUP   race     = Game_ChosenRace(category, mode);
    if (isVenue)
        race.rounds = 1;
    if (isVenue || IsGiven(GameOptions.damages))
        SetFlagsFromCondition(&race.extras, GameOptions.damages == 1, EXTRA_DAMAGE);
    if (isVenue || IsGiven(GameOptions.difficulty))
        Game_SetDifficultyLevel(&race, static_cast<uint32_t>(std::max<int32_t>(GameOptions.difficulty, 0)));
    if (IsGiven(GameOptions.computerDrivers))
        race.computerDrivers = static_cast<uint32_t>(GameOptions.computerDrivers);
    if (IsGiven(GameOptions.laps))
        race.laps = static_cast<uint32_t>(GameOptions.laps);
    const t_List& events = Game_EventsOf(Game_PlayableCategory(race.categoryId), race.mode);
    if (IsGiven(GameOptions.track) && !IsListEmpty(&events))
        race.event = NameAt(events, GameOptions.track);
    return race;
}

// Without a race to begin, the pages offer what was asked for: it counts as chosen there.
void ChooseOnPages(T_PLAYER* player, const T_RACE_SETUP& race)
{
    Game_SelectPlayerCategory(player, race.categoryId, true);
    AllocString(&player->categoryConfig->event, race.event.c_str());
    player->mode            = race.mode;
    player->laps            = static_cast<uint8_t>(race.laps);
    player->rounds          = static_cast<uint8_t>(race.rounds);
    player->difficulty      = static_cast<uint16_t>(race.difficulty);
    player->computerDrivers = static_cast<uint16_t>(race.computerDrivers);
    player->extras          = race.extras;
}

// --- The player

void ApplyTruck(T_PLAYER* player)
{
    if (IsGiven(GameOptions.car))
        Game_SetPlayerCar(player, NameAt(_GameBase.system.script.category->cars, GameOptions.car));
    const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(TextOf(player->categoryConfig->car));
    if (IsGiven(GameOptions.skin) && skins && !IsListEmpty(&skins->entries))    // a venue may have more seats than a truck has skins
        Game_SetPlayerSkinByName(player, NameAt(skins->entries, GameOptions.skin % int32_t(CountListEntries(&skins->entries))));
    if (IsGiven(GameOptions.speedUnit))
        player->miles = GameOptions.speedUnit == 0;
    if (IsGiven(GameOptions.camera) && GameOptions.camera < std::ssize(PLAYER_CAMERAS))
        Game_SetPlayerCamera(player, PLAYER_CAMERAS[GameOptions.camera]);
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

// The local player's, and those for the seat.
static T_CHOICES ChoicesNow()
{
    T_CHOICES                choices = Game_ChoicesOf(Game_LocalPlayer());
    const T_MOTION_SETTINGS& seat    = _GameBase.system.config.motion;
    for (const int8_t& gain : seat.gains)
        choices[&gain] = static_cast<char>(gain);
    choices[&seat.maximumAxisSpeed] = static_cast<char>(seat.maximumAxisSpeed);
    return choices;
}

void Game_ApplyOptionsToPlayer()
{
    ApplyName();
    T_PLAYER*       player = Game_LocalPlayer();
    const T_CHOICES own    = ChoicesNow();
    ApplyVolumes(player);
    ApplyKindOfStart();
    _GameBase.race.setup = RaceAskedFor();
    if (Game_WantsDirectStart())
        Game_EnterCategory(_GameBase.race.setup.categoryId);
    else
        ChooseOnPages(player, _GameBase.race.setup);
    if (IsGiven(GameOptions.catchUp))
    {
        GameLink.drivers.catchUpFactor = GameLink.humanCatchUp.maximum = 0.0f;
        _GameBase.race.setup.driversWait = false;
    }
    ApplyTruck(player);
    ApplyHelps(player);
    ApplySeat();
    Game_KeepChoices(own, GameOptions.forThisRun ? ChoicesNow() : own);

    // A launch manager may add to it, and a restart doesn't give it back.
    _GameBase.race.time_left = static_cast<uint32_t>(std::max<int32_t>(GameOptions.raceTime, 0)) * 1000;
}

bool Game_WantsDirectStart()
{
    return GameOptions.server > 0 || GameOptions.client > 0 || IsGiven(GameOptions.car) || IsGiven(GameOptions.track);
}

bool Game_DirectStart()
{
    const bool hosts = GameOptions.server > 0, joins = GameOptions.client > 0;
    if (GameOptions.port != DEFAULT_SESSION_PORT)       // where a master browser has the race, the pages lead back to it
        GameOptions.server = GameOptions.client = NOT_GIVEN;
    if (hosts)
        return Game_HostAtOnce(_GameBase.race.setup, IsGiven(GameOptions.playerCount) ? static_cast<uint32_t>(GameOptions.playerCount)
                                                                                     : _GameBase.system.config.maxPlayers);
    if (joins)
        return Game_JoinAtOnce(GameOptions.clientHost);
    if (_GameBase.system.style == STYLE_VENUE || !Game_HaveDevicesOfTheirOwn())
        _GameBase.players.activeCount = 1;
    if (_GameBase.system.directStart)
        Game_LaunchLevel(_GameBase.race.setup, STAGE_RACE, false);
    return Game_WantsDirectStart();
}
