// Building and freeing a level.
#include "game/level/level.h"

#include <algorithm>
#include <string>
#include <utility>

#include "dynamics/dynamics.h"
#include "dynamics/parameters.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "game/online/online.h"
#include "game/replay/game_replay.h"
#include "host/memory/memory.h"
#include "intuition/application/application.h"
#include "intuition/dialog/message_box.h"
#include "intuition/input/host_event.h"
#include "intuition/input/mouse.h"
#include "intuition/session/screen_saver.h"
#include "intuition/session/session.h"
#include "vehicles/race/trigger.h"
#include "vehicles/track/track_scene.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/file/scene_file.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"

namespace
{
// What stopped a level from being built: a game text, and the name of what it is about. Text 0: nothing did.
struct T_FAILURE
{
    uint32_t    text = 0;
    // A copy, so that the failure doesn't depend on the life of the string that it was made from.
    std::string subject;
};

// --- The loading screen

constexpr float    SCENE_SHARE    = 0.6f;       // of the bar; the trucks and the first frames take the rest
constexpr float    TRUCKS_LOADED  = 0.9f;
constexpr uint32_t FRAME_INTERVAL = 100'000;    // microseconds: frames cost time that the load could use

bool ShowSceneProgress(void* sinceLastFrame, uint32_t percent)
{
    auto* watch = static_cast<T_TIMEUNIT*>(sinceLastFrame);
    // The watch restarts only after a frame is drawn, so the time of skipped calls adds up until
    // 0.1 seconds have passed.
    if (StopTimeUnit(watch) < FRAME_INTERVAL)
        return true;
    // At 50 percent the bar stands at 0.6 * 50 / 100 = 0.3. The cap at 100 keeps a count that runs
    // over from pushing it past the scene's share.
    Game_DisplayLoading(TextOf(_GameBase.level.name), SCENE_SHARE * static_cast<float>(std::min(percent, 100u)) / 100.0f);
    StartTimeUnit(watch);
    return true;
}

// --- Building

// A collision database that is missing is built anew.
bool OpenLevelScene()
{
    T_GAME_LEVEL& level = _GameBase.level;
    T_TIMEUNIT    sinceLastFrame{};
    StartTimeUnit(&sinceLastFrame);
    _VisionBase.loadProgress = 0;           // it has counted on over the trucks of the race before
    _VisionBase.progress     = ShowSceneProgress;
    _VisionBase.progressUser = &sinceLastFrame;

    const cTextureSizeLimit limit;
    // Taking SCENE_LOAD_COLLISION_REQUIRED out of the flags is what lets a scene without its
    // collision database load at all.
    level.scene = static_cast<t_scene*>(OpenAppResource(GameLink.application, &_VisionBase.scenes, TextOf(level.world.sceneName),
                                                        RES_OWN_NAME | RES_HIERARCHICAL,
                                                        (SCENE_LOAD_LEVEL & ~SCENE_LOAD_COLLISION_REQUIRED) | SCENE_LOAD_CHECK_SOURCES));
    // The hook's user pointer is the address of a local variable, so the hook has to go before
    // this function returns, whether the scene was opened or not.
    _VisionBase.progress = nullptr;
    return level.scene != nullptr;
}

void MakeWorlds()
{
    t_scene* scene      = _GameBase.level.scene;
    GameLink.raceWorld  = InitDynamicsScene(scene);
    // The store world has no scene: cars that wait there stand outside the level.
    GameLink.storeWorld = InitDynamicsScene(nullptr);

    // Not static in a network game: trucks that pass through each other are, and must still meet the ground.
    auto* ground  = new cObject("World", nullptr, new cGeomOctree(scene->octree, 0), &scene->root);
    ground->flags = DYNOBJ_FIXED | (HasGameFlag(GAME_NETWORK) ? 0 : DYNOBJ_STATIC);
    LinkObject(GameLink.raceWorld, ground);
    Game_ReplayHooks(GameLink.raceWorld);
}

void GatherStartMarkers()
{
    T_GAME_LEVEL& level = _GameBase.level;
    // Counts Start01, Start02 and so on, and ends at the first number that is missing: with 01, 02
    // and 04 the list holds two. The nodes point to objects of the scene and must be emptied
    // before it is removed.
    for (uint32_t number = 1; T_RESOURCE* marker = FindResourceInTree(level.scene->root.subResources.head, FormatText("Start%02u", number));
         ++number)
        NewNameTail(&level.startMarkers, marker->name, static_cast<t_object*>(marker));
}

// On false the level may be partly built. Nothing is undone here; Refuse closes the level and so
// frees what there is.
bool BuildWorld(t_Script* script)
{
    T_GAME_LEVEL& level = _GameBase.level;
    if (!Game_ReadLevelSceneName(script) || !OpenLevelScene())
        return false;
    Game_ReadLevelWorld(script);
    // MakeWorlds builds the ground from the octree, so there is no going on without one.
    if (!level.scene->octree)
        return false;
    Game_ApplyGraphicsSettings(level.scene);
    MakeWorlds();
    InitWorldTracks(level.scene, &level.tracks, 0, false);
    GatherStartMarkers();
    if (level.tracks.count == 0 || IsListEmpty(&level.startMarkers))
    {
        myprintf(0, "Level %s lacks a driving line or its start markers", TextOf(level.name));
        return false;
    }
    GameLink.tracks = &level.tracks;
    InitLevelTriggers(level.scene, GameLink.difficulty);
    Game_ReadLevelReverb(script);
    Game_ReadLevelCameras(script);
    Game_ReadLevelRewards(&_GameBase.players.levelRewards, script);
    return true;
}

T_FAILURE Game_StartLevel(const char* name, T_RUN_STAGE stage)
{
    T_GAME_LEVEL& level = _GameBase.level;
    // Comes first because Game_CloseLevel takes a set name as the sign that there is something to
    // free. Without it a failure further down would leave its remains behind.
    AllocString(&level.name, name);
    InitList(&level.startMarkers, "StartPos", DelNameNode, 0);
    InitList(&level.traffic, "Traffic", Game_FreePlayer, 0);
    // No run has begun yet. With the phase booked, BookRun does nothing if the build fails, nor
    // before the first run.
    _GameBase.race.phase = PHASE_BOOKED;

    Game_CloseMenuPages();
    Game_SetMotionSeatActive(false);
    Game_DisplayLoading(name, 0.0f);
    Game_ClearRaceState();
    SetRaceSettings(stage);

    t_Script*  script = Game_OpenLevelScript(name);
    const bool built  = script && BuildWorld(script);
    // The script is given back before the result is looked at, so both outcomes release it.
    if (script)
        RemoveResource(script);
    if (!built)
        return {GAME_TEXT_LEVEL_DAMAGED, name};

    Game_DisplayLoading(name, SCENE_SHARE);
    if (const char* truck = LoadLineUp())
        return {GAME_TEXT_TRUCK_DAMAGED, truck};
    if (level.settings.ghosts)
        Game_LoadGhost();
    Game_DisplayLoading(name, TRUCKS_LOADED);
    OpenLevelWindows();
    return {};
}

// Empty for a championship without events.
std::string ChooseLevel(const T_RACE_SETUP& race)
{
    T_SERIES& series = _GameBase.race.series;
    series.events    = race.mode == GAME_MODE_CHAMPIONSHIP ? static_cast<uint16_t>(Game_ReadChampionship(race.event.c_str())) : 0;
    // An index past the last event starts the championship over: with 5 events, index 5 becomes 0.
    if (series.eventIndex >= series.events)
        series.eventIndex = 0;
    if (race.mode != GAME_MODE_CHAMPIONSHIP)
        return race.event;

    // A track that is missing ends the championship now rather than after the races before it.
    const t_List& levels = _GameBase.players.championship.levels;
    for (const t_Node* level : NodesOf<t_Node>(levels))
        if (!FileExists((std::string(Game_GetFolder("Resources\\Scripts\\Levels")) + level->name + ".ini").c_str()))
            return level->name;
    return series.events > 0 ? StepListEntries(&levels, series.eventIndex)->name : "";
}

// --- Freeing

void ResetInGameState()
{
    T_GAME_LEVEL& level = _GameBase.level;
    // The physics stops before anything that it works on is taken away.
    Game_StopDynamics();
    Game_SetMotionSeatActive(false);
    Game_StopMusic();
    Game_LogFrameStatistics();
    _GameBase.views.zoom = 0;
    GameLink.flags &= ~GAME_RACE_RUNS;
    Game_CloseMenuPages();      // somebody may be saving the replay
    Game_FreeWorldReplay();
    CloseLevelWindows();

    // Held to the end of the function, while the worlds, the tracks and the scene go away.
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_CancelCountdown(&GameLink.countdown);
    Game_ClearRaceState();
    FreeLineUp();
    // The exchange clears the global pointer before the call begins, so nobody finds a dying world
    // through GameLink. The cars went before, with the line-up.
    KillDynamicsScene(std::exchange(GameLink.storeWorld, nullptr));
    KillDynamicsScene(std::exchange(GameLink.raceWorld, nullptr));

    GameLink.tracks = nullptr;
    FreeTracks(&level.tracks);
    FreeLevelTriggers();
    Game_FreeLevelReverb();
    FreeLevelWorld();
    SubTable(&level.cameras);
    EmptyList(&level.startMarkers, 0);
    Game_EmptyRewardSet(&_GameBase.players.levelRewards);
    // The scene is null when the build failed before or while opening it. It goes after the worlds
    // and the markers, which refer to its objects.
    if (level.scene)
        RemoveResource(std::exchange(level.scene, nullptr));
    // From here on Game_CloseLevel finds no level, and a second call does nothing.
    FreeString(&level.name);
    FreeString(&level.attractFile);

    // Keeps these three flags and drops the others, so a network game is still one when its next
    // level is built.
    GameLink.flags &= GAME_UP | GAME_NETWORK | GAME_SOUNDS_PAUSED;
    GameLink.stepsPerFrame = 1;
    GameLink.game_over     = 0;

    // What tools have set for this race alone.
    GameLink.forcedTrack = -1;
    InitDynParams();
    LoadSurfaceProps();
    UnHideMouse();
    ResetScreenSaver();
}

void GoHome()
{
    T_GAME_SYSTEM& system = _GameBase.system;
    Game_LeaveSession();
    _GameBase.race.series = {};
    // When the program or the session is closing, no page or music is started any more.
    if (system.closing || _SessionBase.state == SESSION_CLOSING)
        return;
    if (system.style == STYLE_VENUE)
    {
        Game_RequestExit(false, false);
        return;
    }

    // From here on the pages decide.
    system.directStart = false;
    Game_EnterCategory(Game_LocalPlayer()->categoryId);
    Game_PlayMenuMusic(MUSIC_MENU);
    if (system.init.openHomePage)
        system.init.openHomePage();
}

bool Refuse(const T_FAILURE& failure)
{
    // The parentheses make the right side a std::string first; two plain C strings can't be added.
    const std::string text = Game_Text(failure.text) + ("\n" + failure.subject);
    myprintf(0, "%s %s", Game_Text(failure.text), failure.subject.c_str());
    Game_CloseLevel(false);
    // Called separately, not through Game_CloseLevel(true), because that returns early when no
    // level had been started, as for a championship without events. The message comes after it, to
    // lie over the home page.
    GoHome();
    Game_NewMsgBox(nullptr, Game_Text(GAME_TEXT_ERROR), text.c_str(), BOX_OK, 0);
    return false;
}

bool Launch(const char* level, T_RUN_STAGE stage, bool openMenu)
{
    const cControlPause pause;
    // Refuse returns false, which becomes the result here and in Game_LaunchLevel.
    if (const T_FAILURE failure = Game_StartLevel(level, stage); failure.text)
        return Refuse(failure);
    Game_InitLevelObjects(stage, openMenu);
    TrimHostHeap();
    return true;
}
}

bool Game_LaunchLevel(const T_RACE_SETUP& wanted, T_RUN_STAGE stage, bool openMenu)
{
    T_RACE_SETUP race = wanted;     // may be that of the race which ends here, and is booked by its own rules
    Game_CloseLevel(false);
    _GameBase.race.setup = std::move(race);
    Game_EnterCategory(_GameBase.race.setup.categoryId);
    const std::string level = ChooseLevel(_GameBase.race.setup);
    if (level.empty())
        return Refuse({GAME_TEXT_LEVEL_DAMAGED, _GameBase.race.setup.event});
    const bool isLoaded = Launch(level.c_str(), stage, openMenu);
    // Keys and clicks that came during the load were not meant for what is on the screen now.
    DropWaitingInput();
    return isLoaded;
}

void Game_CloseLevel(bool goHome)
{
    // The name is tested and not the scene, so that a level which failed before its scene was
    // opened is closed too.
    if (!_GameBase.level.name.text)
        return;
    {
        // The block ends the pause before GoHome runs. BookRun precedes the reset because it needs
        // a level window and the players' results.
        const cControlPause pause;
        BookRun();
        ResetInGameState();
    }
    if (goHome)
        GoHome();
}

bool Game_IsLevelLoaded()
{
    // True as soon as the scene is open, which during a build is before the worlds and the trucks
    // are there.
    return _GameBase.level.scene != nullptr;
}
