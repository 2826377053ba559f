// The ghost of a time trial: the best run of this length on this level with this truck, as a see-through truck that follows the
// stored poses.
#include <algorithm>
#include <cmath>
#include <utility>

#include "dynamics/world.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "game/level/car_snapshot.h"
#include "game/level/game_vehicles.h"
#include "game/replay/replay_internal.h"
#include "host/files/files.h"
#include "vehicles/car.h"
#include "vision/scene/scene.h"
#include "vuzivov/quaternion.h"

static T_GHOST& Ghost()
{
    return _GameBase.replay.ghost;
}

static const char* GhostFolder()
{
    return Game_GetFolder("Resources\\Ghosts");
}

static std::string GhostPath(uint32_t laps)
{
    const std::string length = laps == 1 ? "" : FormatText("_%u_laps", laps);
    return FormatText("%s%s_%s%s.ghost", GhostFolder(), TextOf(_GameBase.level.name), Game_LocalPlayer()->objConfig->name, length.c_str());
}

// --- A new one

// Not when it has dropped its beginning.
static bool IsWholeRunRecorded()
{
    const t_Replay* recording = Game_GetWorldReplay();
    return recording && CountReplayFrames(recording) >= _GameBase.race.frameCounter;
}

void Game_ChallengeGhost(const T_PLAYER* player, const T_RACE_RESULT& result)
{
    const bool isFaster = !Ghost().replay || result.raceTime < Ghost().raceTime;
    if (_GameBase.level.settings.ghosts && player == Game_LocalPlayer() && isFaster && IsWholeRunRecorded())
        GameLink.flags |= GAME_NEW_GHOST;
}

void Game_SaveNewGhost()
{
    if (!(GameLink.flags.fetch_and(~GAME_NEW_GHOST) & GAME_NEW_GHOST))
        return;
    MakeEntireDirectory(GhostFolder());
    Ghost().isOutdated = Game_SaveReplayFile(GhostPath(GameLink.laps).c_str());
    if (!Ghost().isOutdated)
        SetMenuNoticeIfNone(GAME_TEXT_REPLAY_NOT_SAVED);
}

// --- Loading

static void Game_ApplyGhostHeader(const T_REPLAY_DRIVER& driver)
{
    Game_InitPlayer(Ghost().player, Game_LocalPlayer()->categoryId);
    Game_ApplyRecordedDriver(Ghost().player, driver);
}

// The ghost's truck is seen in the level's scene, and takes part in no world.
static cCar* LoadGhostCar(T_PLAYER* player, const std::vector<uint8_t>& snapshot)
{
    constexpr uint8_t halfOpaque = 128;
    cCar*             car = Game_LoadVehicle(player->objConfig->name);
    if (!car)
        return nullptr;
    UnlinkObject(car->node);
    Game_AttachPlayerToCar(car, player, PLAYER_GHOST, true);
    MoveObjectToScene(car->model, _GameBase.level.scene);
    if (snapshot.size() == SNAPSHOT_SIZE)
        Game_SetSnapshot(player, std::span(snapshot).first<SNAPSHOT_SIZE>());
    else
        Game_TakeSnapshot(player);      // an older file has none
    Game_SetCarBodyMaterialValue(car, halfOpaque);
    return car;
}

void Game_LoadGhost()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    std::string          path = GhostPath(GameLink.laps);
    Game_FreeGhost();
    if (!FileExists(path.c_str()))
        path = GhostPath(1);        // an older file holds the best run of any length
    if (!FileExists(path.c_str()))
        return;
    T_REPLAY_FILE file(path.c_str());
    const auto&   drivers = file.header.drivers;
    const auto    driver = std::ranges::find(drivers, PLAYER_LOCAL, &T_REPLAY_DRIVER::kind);
    if (driver == drivers.end() || !Game_IsKnownCar(driver->car.c_str()) || file.header.raceTime == 0)
        return SetMenuNoticeTimed(GAME_TEXT_REPLAY_UNREADABLE);
    if (const uint32_t laps = file.header.rules.laps; laps != GameLink.laps)
    {
        if (const std::string itsOwn = GhostPath(laps); !FileExists(itsOwn.c_str()))
            RenameHostFile(path.c_str(), itsOwn.c_str());       // before this race takes its name
        return;
    }

    Ghost() = {
        .replay = std::exchange(file.replay, nullptr),
        .player = AllocRecord<T_PLAYER>(),
        .object = static_cast<uint32_t>(driver - drivers.begin()),
        .startFrame = file.header.startFrame,
        .raceTime = file.header.raceTime,
    };
    Game_ApplyGhostHeader(*driver);
    Ghost().car = LoadGhostCar(Ghost().player, driver->snapshot);
    if (!Ghost().car)
        Game_FreeGhost();
}

void Game_FreeGhost()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    const T_GHOST        ghost = std::exchange(Ghost(), {});
    if (!ghost.replay)
        return;
    delete ghost.car;
    Game_FreePlayer(ghost.player);
    FreeMem(ghost.player);
    RemoveResource(ghost.replay);
}

const T_PLAYER* Game_GetGhost()
{
    return Ghost().player;
}

// --- Moving

// The ghost is shown as late as the trucks are. So its time hangs on the count of the poses that were stored for the display,
// not on the frame counter, which moves a moment after them.
void Game_NoteGhostFrame()
{
    const cSemaphoreLock lock(&DynamicsWorld->poseLock);
    _GameBase.replay.framesBeforePoses = _GameBase.race.frameCounter - DynamicsWorld->poseStores;
}

// Frames of this race since its start signal, as the trucks are drawn now.
static float ShownFrame()
{
    constexpr float      microsecond = 1e-6f, farthest = 2.0f;
    const cSemaphoreLock lock(&DynamicsWorld->poseLock);
    const uint32_t       newest = _GameBase.replay.framesBeforePoses + DynamicsWorld->poseStores - 1;
    const float          age = static_cast<float>(GetTimeMicro() - DynamicsWorld->poseTime) * microsecond * STEPS_PER_SECOND;
    const float          factor = DynamicsWorld->flags & DYN_PAUSED ? 1.0f : std::min(age, farthest);
    return static_cast<float>(static_cast<int32_t>(newest - _GameBase.race.startFrame)) - 1.0f + factor;
}

void Game_MoveGhost()
{
    if (!Ghost().car)
        return;
    if (HasGameFlag(GAME_REPLAY_MOVED))
        Game_NoteGhostFrame();
    t_object*    model = Ghost().car->model;
    const float  sinceStart = HasGameFlag(GAME_COUNTDOWN) ? 0.0f : ShownFrame();
    const T_POSE pose = GetReplayPoseAt(Ghost().replay, static_cast<float>(Ghost().startFrame) + sinceStart, Ghost().object);
    StoreLastMatrices(model);
    QuatToFMatrix(&pose.orientation, &model->relativeMatrix);
    PositionOf(model->relativeMatrix) = pose.position;
}
