// Replay files: saving the race, and playing a file in this level or in one that is built for it.
#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "game/level/title_loop.h"
#include "game/replay/replay_internal.h"
#include "game/skin/skin_set.h"
#include "intuition/dialog/message_box.h"
#include "network/message/net_object.h"
#include "vehicles/world_cars.h"

struct T_SAVED_REPLAY : cPoolObject
{
    t_List drivers;     // "Save players": T_PLAYER
};

const char* Game_GetReplayFolder()
{
    return Game_GetFolder("Resources\\Replays");
}

std::string Game_GetReplayPath(const char* name)
{
    return Game_GetReplayFolder() + std::string(name) + REPLAY_EXTENSION;
}

void Game_ShowReplayError(uint32_t text)
{
    Game_NewMsgBox(_GameBase.replay.controls, Game_Text(GAME_TEXT_ERROR), Game_Text(text), BOX_OK | BOX_ICON_ERROR, 0);
}

// --- Files

T_REPLAY_FILE::T_REPLAY_FILE(const char* path) : replay(NewReplay("File"))
{
    if (!replay)
        return;
    const bool isLoaded = LoadReplay(replay, path);
    const auto read = isLoaded ? Game_ReadReplayHeader({replay->extraData, replay->extraSize}) : std::nullopt;
    if (read && read->drivers.size() <= replay->layout.objects)
    {
        header = *read;
        return;
    }
    if (FileExists(path))       // a demonstration has none before its first race
        myprintf(0, "Could not read replay %s", path);
    RemoveResource(std::exchange(replay, nullptr));
}

T_REPLAY_FILE::~T_REPLAY_FILE()
{
    if (replay)
        RemoveResource(replay);
}

bool Game_SaveReplayFile(const char* path)
{
    const t_Replay*      replay = Game_GetWorldReplay();
    std::vector<uint8_t> header;
    if (!replay)
        return false;
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_CompleteRecording();
        header = replay->extraData ? std::vector(replay->extraData, replay->extraData + replay->extraSize)
                                   : Game_BuildReplayPlayerData(Game_DescribeRace());
    }
    return SaveReplay(replay, path, header.data(), static_cast<uint32_t>(header.size()));
}

// --- In the level that is loaded

// Equal sizes prove nothing: another truck of the same size would go another way.
static bool ShowsThisLineUp(const T_REPLAY_HEADER& file)
{
    const auto isSame = [](const T_REPLAY_DRIVER& a, const T_REPLAY_DRIVER& b)
    {
        return a.kind == b.kind && CompareNoCase(a.car.c_str(), b.car.c_str()) == 0;
    };
    const T_REPLAY_HEADER race = Game_DescribeRace();
    return CompareNoCase(file.level.c_str(), race.level.c_str()) == 0 && std::ranges::equal(file.drivers, race.drivers, isSame);
}

static bool PlayInThisLevel(const char* path, T_REPLAY_FILE* file)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (!Game_GetWorldReplay() || !ShowsThisLineUp(file->header))
        return false;
    file->replay->world = GameLink.raceWorld;       // which it must fit now
    if (!LoadReplay(file->replay, path))
        return false;
    Game_SetWorldReplay(std::exchange(file->replay, nullptr));
    SetRaceRules(file->header.rules);
    Game_PlayWorldReplay();
    return true;
}

bool Game_LoadReplayFile(const char* path)
{
    T_REPLAY_FILE file(path);
    return file.replay && PlayInThisLevel(path, &file);
}

// --- In a level of its own

// The names come from a file and become parts of paths.
static bool AreNamesKnown(const T_REPLAY_HEADER& header)
{
    return Game_IsKnownLevel(header.level.c_str()) &&
           std::ranges::all_of(header.drivers, [](const T_REPLAY_DRIVER& driver) { return Game_IsKnownCar(driver.car.c_str()); });
}

void Game_ApplyRecordedDriver(T_PLAYER* player, const T_REPLAY_DRIVER& driver)
{
    Game_SetPlayerName(player, driver.name.c_str());
    Game_SetPlayerCar(player, driver.car.c_str());
    Game_SetPlayerSkinByName(player, driver.skin.c_str());      // one that is unknown here leaves the truck its first
    Game_UpdatePlayerDeviceConfig(player)->level = driver.deviceLevel;
    player->startPosition = driver.startPosition;
    if (!driver.plate.empty())
        CopyNetText(player->plate, driver.plate);
}

static T_RACE_SETUP BeginSavedReplay(const T_REPLAY_HEADER& header)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    T_SAVED_REPLAY*      saved = _GameBase.replay.saved = new T_SAVED_REPLAY{};
    InitList(&saved->drivers, "Save players", nullptr, 0);

    T_RACE_SETUP race{.categoryId = header.categoryId, .mode = GAME_MODE_REPLAY, .event = header.level, .recorded = header.rules};
    for (const T_REPLAY_DRIVER& driver : header.drivers)
    {
        T_PLAYER* player = Game_CreateNewPlayer(&saved->drivers, driver.name.c_str(), header.categoryId, 0);
        if (!player)
            break;
        Game_ApplyRecordedDriver(player, driver);
        race.lineUp.push_back({player, driver.kind});
    }
    return race;
}

void Game_EndSavedReplay()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    T_SAVED_REPLAY*      saved = std::exchange(_GameBase.replay.saved, nullptr);
    if (!saved)
        return;
    for (T_PLAYER* player : NodesOf<T_PLAYER>(saved->drivers))
        Game_DeletePlayer(player);
    delete saved;
}

// The first person's truck, or the first of all, through the television cameras.
static void FollowFirstDriver()
{
    cCar* followed = FirstCarOf(GameLink.raceWorld);
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (followed->device.playerKind != PLAYER_LOCAL && car->device.playerKind == PLAYER_LOCAL)
            followed = car;
    if (T_XGAME_HANDLER* view = _GameBase.views.handlers[0])
        Game_FollowObject(view, followed);
}

// Whether the computer drove it on a track that was changed since: it would lead through the walls.
static bool IsOfFormerTrack(const std::string& path, const T_REPLAY_HEADER& file)
{
    const std::string scene = Game_GetFolder("Resources\\Scenes") + file.level + "\\" + file.level + ".vsf";
    T_FILETIME        driven, changed;
    return file.rules.mode == GAME_MODE_AUTOPILOT && GetFileModifiedData(path.c_str(), &driven) &&
           GetFileModifiedData(scene.c_str(), &changed) && CompareFileDate(&driven, &changed) < 0;
}

static bool RefuseSavedReplay(bool attract)
{
    if (!attract)
        Game_ShowReplayError(GAME_TEXT_REPLAY_UNREADABLE);
    return false;
}

bool Game_PlaySavedReplay(const char* name, bool attract)
{
    const std::string path = name;          // may lie in a page or in a buffer that loading a level uses
    T_REPLAY_FILE     file(path.c_str());
    if (!file.replay || !AreNamesKnown(file.header) || (attract && IsOfFormerTrack(path, file.header)))
        return RefuseSavedReplay(attract);

    const cControlPause pause;
    Game_CloseLevel(false);
    if (!Game_LaunchLevel(BeginSavedReplay(file.header), STAGE_RACE, false))
    {
        Game_EndSavedReplay();
        return false;
    }
    if (attract)
        Game_BeginAttract();
    if (!PlayInThisLevel(path.c_str(), &file))
    {
        Game_LeaveRace();
        return RefuseSavedReplay(attract);
    }
    FollowFirstDriver();
    if (!attract)
        Game_OpenReplayControlsWindow();
    return true;
}
