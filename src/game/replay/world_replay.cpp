// The replay of the race that runs. While it plays, the race itself waits as a snapshot.
#include <utility>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/replay/replay_internal.h"
#include "vehicles/world_cars.h"
#include "vision/scene/scene.h"

// Everything Game_EndWorldReplay needs to carry the race on. A record in
// _GameBase.replay.suspended is what says that a race is waiting: Game_SuspendRace makes it and
// ForgetPlayback deletes it.
struct T_SUSPENDED_RACE : cPoolObject
{
    std::vector<uint8_t> snapshot;
    T_RACE_RULES         rules;
    bool                 wasRecording;
    t_Replay*            recording;     // the world's replay, until a file takes its place
};

// Null without a scene as well as for a scene without a replay, so callers need one test for both.
t_Replay* Game_GetWorldReplay()
{
    return _GameBase.level.scene ? static_cast<t_Replay*>(_GameBase.level.scene->replay) : nullptr;
}

// --- On the control task

static void BeforeStep()
{
    if (t_Replay* replay = Game_GetWorldReplay())
        ReplayBeforeStep(replay);
}

static void AfterStep()
{
    if (t_Replay* replay = Game_GetWorldReplay())
        ReplayAfterStep(replay);
    // Outside the test above: the ghost's frame is noted also when the world has no replay.
    Game_NoteGhostFrame();
}

// Jumps are made also while the world is paused.
static void Game_ReplayControlHook(T_Hook*)
{
    // While the game is preparing, the replay is treated as absent and a request stays unapplied.
    if (t_Replay* replay = HasGameFlag(GAME_PREPARING) ? nullptr : Game_GetWorldReplay())
        ApplyReplayRequest(replay);
}

// A replay that has run out stays on its last picture.
static void OnReplayEvent(t_Replay*, T_REPLAY_EVENT event)
{
    if (event != REPLAY_EVENT_ENDED)
        return;
    // Set before the pause. It is true in attract mode, and false when a viewer may stay on the
    // last picture.
    _GameBase.replay.mustLeave = HasGameFlag(GAME_ATTRACT);
    GameLink.flags |= GAME_PAUSED;
    DynamicsWorld->flags |= DYN_PAUSED;
}

void Game_StopRecording()
{
    if (t_Replay* replay = Game_GetWorldReplay())
        StopReplayRecording(replay);
}

// --- Making

void Game_ReplayHooks(T_DYNAMICS_SCENE* world)
{
    world->beforeStep = BeforeStep;
    world->afterStep = AfterStep;
    GameLink.gameStateSize = GameStateSize;
    GameLink.saveGameState = SaveGameState;
    GameLink.loadGameState = LoadGameState;
}

// Acts when a file stands in the recording's place. The scene gets the recording back before the
// file is removed, so its pointer doesn't refer to a removed replay in between.
static void PutRecordingBack()
{
    const T_SUSPENDED_RACE* race = _GameBase.replay.suspended;
    t_Replay*               shown = Game_GetWorldReplay();
    if (!race || race->recording == shown)
        return;
    _GameBase.level.scene->replay = race->recording;
    RemoveResource(shown);
}

static void ForgetPlayback()
{
    // Has to come before the delete, because the recording is found through the suspended record.
    // The snapshot is dropped here without being loaded; Game_EndWorldReplay loads it before it
    // calls this.
    PutRecordingBack();
    delete std::exchange(_GameBase.replay.suspended, nullptr);
    GameLink.flags &= ~GAME_REPLAYING;
    GameLink.stepsPerFrame = 1;
}

static void RecordAnew()
{
    // A reference to the scene's own pointer: a replay made here is in the scene at once, and
    // Game_GetWorldReplay finds it below. One that is already there is set up again instead of
    // being replaced.
    void*& replay = _GameBase.level.scene->replay;
    if (!replay)
        replay = NewReplay("World");
    if (replay && InitReplay(Game_GetWorldReplay(), GameLink.raceWorld, OnReplayEvent))
        BeginReplayRecording(Game_GetWorldReplay());
}

void Game_InitWorldReplay()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_CloseReplayControls();
    // Before RecordAnew, which would otherwise set up a shown file as the world's recording.
    ForgetPlayback();
    RecordAnew();
    if (_GameBase.replay.ghost.isOutdated)
        Game_LoadGhost();
}

void Game_FreeWorldReplay()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_CloseReplayControls();
    // Puts the recording back and removes a shown file, so that the replay removed at the end is
    // the world's own.
    ForgetPlayback();
    Game_FreeGhost();
    Game_EndSavedReplay();
    GameLink.flags &= ~(GAME_NEW_GHOST | GAME_ATTRACT);
    _GameBase.replay.mustLeave = false;
    if (t_Replay* replay = Game_GetWorldReplay())
    {
        RemoveResource(replay);
        _GameBase.level.scene->replay = nullptr;
    }
}

// --- Playing

void Game_CompleteRecording()
{
    // Game_SuspendRace calls this while it holds the same lock, so the lock has to let one task in
    // twice.
    const cSemaphoreLock lock(&_ExecBase.control);
    const t_Replay*      replay = Game_GetWorldReplay();
    if (!replay || !replay->stopRequested || HasGameFlag(GAME_NETWORK))
        return;
    // The steps below need a world that runs. Both former states are kept: for a paused race
    // "paused" is GAME_PAUSED and is set again afterwards, for a running one it is 0 and the OR
    // changes nothing.
    const uint32_t worldFlags = DynamicsWorld->flags.exchange(DYN_RUNNING);
    const uint32_t paused = GameLink.flags.fetch_and(~GAME_PAUSED) & GAME_PAUSED;
    // Ends as soon as the recording has stopped, and after one chunk's frames at the latest, so
    // that the loop is bounded while the lock is held.
    for (uint32_t frame = 0; frame < replay->layout.framesPerChunk && replay->mode == REPLAY_RECORDING; ++frame)
        Game_StepRace();
    GameLink.flags |= paused;
    DynamicsWorld->flags = worldFlags;
}

// A second call does nothing, so the snapshot stays that of the race and isn't overwritten by a
// moment of the playback. Needs a world replay, whose mode it reads.
void Game_SuspendRace()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (_GameBase.replay.suspended || GameLink.mode == GAME_MODE_REPLAY)
        return;
    // First, because it steps the race and may end the recording: the snapshot and wasRecording
    // must show the state after that.
    Game_CompleteRecording();
    T_SUSPENDED_RACE* race = _GameBase.replay.suspended = new T_SUSPENDED_RACE{};
    race->snapshot.resize(GetSnapshotSize(GameLink.raceWorld));
    SaveSnapshot(GameLink.raceWorld, race->snapshot);
    race->rules = GetRaceRules();
    race->recording = Game_GetWorldReplay();
    race->wasRecording = race->recording->mode == REPLAY_RECORDING;
}

// The scene takes the file over. With a race waiting, the first file leaves the recording alone,
// since the suspended record still refers to it; a second file replaces the first, which is
// removed.
void Game_SetWorldReplay(t_Replay* file)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_SuspendRace();
    const T_SUSPENDED_RACE* race = _GameBase.replay.suspended;
    t_Replay*               former = Game_GetWorldReplay();
    file->eventCallback = OnReplayEvent;
    _GameBase.level.scene->replay = file;
    if (!race || race->recording != former)
        RemoveResource(former);
}

void Game_PlayWorldReplay()
{
    static constexpr char hookName[] = "Replay control";
    constexpr int16_t     last = -1000;
    const cSemaphoreLock lock(&_ExecBase.control);
    t_Replay*            replay = Game_GetWorldReplay();
    if (!replay || CountReplayFrames(replay) == 0)
        return;
    // Looked up by name, so that playing again doesn't add a second hook.
    if (!FindNode(_GameBase.race.preMainTask->hooks.head, hookName))
        Game_NewPreMainHook(hookName, Game_ReplayControlHook, last);
    Game_InstallCountdownHook();
    // Before GAME_REPLAYING is set and playback begins, while the world still holds the race.
    Game_SuspendRace();

    Game_SetMotionSeatActive(false);
    GameLink.flags |= GAME_REPLAYING;
    GameLink.flags &= ~GAME_PAUSED;
    GameLink.stepsPerFrame = 1;
    // Attract mode doesn't loop either: the end of the replay is what sets mustLeave in
    // OnReplayEvent.
    replay->loopPlayback = !HasGameFlag(GAME_ATTRACT) && !_ExecBase.capture;        // a film ends, and doesn't fill the disk
    BeginReplayPlayback(replay);
    // Applies a waiting request now instead of at the hook's next run.
    ApplyReplayRequest(replay);
}

void Game_EndWorldReplay()
{
    const cSemaphoreLock    lock(&_ExecBase.control);
    const T_SUSPENDED_RACE* race = _GameBase.replay.suspended;
    if (!race)
        return;
    // The recording has to be in the scene again before the race is restored and recording
    // resumes.
    PutRecordingBack();
    SetRaceRules(race->rules);
    // A snapshot of another size than the world now has isn't loaded, as its contents wouldn't
    // fit.
    if (race->snapshot.size() == GetSnapshotSize(GameLink.raceWorld))
        JumpToSnapshot(GameLink.raceWorld, race->snapshot);
    if (race->wasRecording)
        ResumeReplayRecording(race->recording);
    else
        race->recording->mode = REPLAY_STOPPED;
    // Last, since it deletes the record that "race" points to. Its own PutRecordingBack finds the
    // recording in place and does nothing.
    ForgetPlayback();
}

bool Game_BeginReplayMode()
{
    if (GameLink.mode != GAME_MODE_REPLAY)
        return false;
    Game_CancelCountdown(&GameLink.countdown);      // the snapshots bring their own
    return true;
}
