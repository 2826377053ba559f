// What the items of the replay controls do.
#include "game/replay/replay_controls.h"

#include <algorithm>
#include <utility>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "game/replay/replay_internal.h"
#include "intuition/gadget/gadget_handler.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/window/window.h"
#include "picasso/texture/bank.h"

// Opens and closes the replay controls and carries out what their buttons, keys and time bar ask
// for. The window's handler looks up an item or a key in ACTIONS, and Run calls the entry's
// function if there is a view and, where the entry needs it, a replay that plays. Opening notes
// whether the race was paused and starts the playback; leaving gives back race, pause and camera,
// or asks for the end of a level that was built for a file. The control semaphore guards the steps
// that change the replay or the pause.
static T_XGAME_HANDLER* View()
{
    return _GameBase.views.handlers[0];
}

// The same replay records and plays, so its mode decides. No replay counts as not playing.
static bool IsPlaying()
{
    const t_Replay* replay = Game_GetWorldReplay();
    return replay && replay->mode == REPLAY_PLAYING;
}

// --- Opening and closing

bool Game_AreReplayControlsOpen()
{
    return _GameBase.replay.controls != nullptr;
}

// A second call only activates the open window. Null when there is no view or no window could be
// made.
t_Window* Game_OpenReplayControlsWindow()
{
    T_GAME_REPLAY& state = _GameBase.replay;
    if (!state.controls && View())
    {
        // Noted before the pause menu closes and the playback starts; LeaveControls restores it.
        state.wasPaused = Game_IsPaused();
        state.controls = NewReplayControlsWindow();
        Game_ClosePauseMenu();
        FlushKeyBuffer();
        // A replay that plays already isn't started again, which would throw it back to its
        // beginning.
        if (!IsPlaying())
            Game_PlayWorldReplay();
        Game_FollowObject(View(), View()->car);
    }
    if (state.controls)
        ISetActiveWindow(state.controls);
    return state.controls;
}

void Game_CloseReplayControls()
{
    T_GAME_REPLAY& state = _GameBase.replay;
    // The field is null before the window goes, so a call through ACT_TERMINATE in the meantime
    // finds nothing left to remove.
    if (t_Window* window = std::exchange(state.controls, nullptr))
        RemoveWindow(window);
    FreeString(&state.takenName);
    if (T_TEXTURE_BANK* icons = std::exchange(state.icons, nullptr))
        RemoveResource(icons);
}

// Back to the page that they were opened from.
static void LeaveControls()
{
    Game_CloseReplayControls();
    // No race waits behind such a level. It isn't freed here, within a message of its own window;
    // only the request is left.
    if (GameLink.mode == GAME_MODE_REPLAY)
    {
        _GameBase.replay.mustLeave = true;
        return;
    }
    {
        // One hold for both, so that no step of a paused race slips in between.
        const cSemaphoreLock lock(&_ExecBase.control);
        Game_EndWorldReplay();
        Game_SetPause(_GameBase.replay.wasPaused ? PAUSE_ON : PAUSE_OFF);
    }
    T_PLAYER* player = Game_LocalPlayer();
    // A player who isn't racing keeps the truck in view.
    cCar*     shown  = player->flags & PLAYER_NOT_RACING ? View()->car : player->car;
    if (IsRaceOverFor(shown))
        Game_FollowObject(View(), shown);
    else
        Game_ResetViewCamera(View(), player);
    if (!Game_IsRaceOverFor(player) && !Game_IsPaused())
        return;
    UnHideMouse();
    ShowResultsPage();
}

// --- Moving through the replay

// The views choose their cameras for where the trucks are after the jump.
static void FinishJump()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    // Applied at once, not with the next frame, so that the cameras below find the trucks in their
    // new places. The speed falls back to normal.
    ApplyReplayRequest(Game_GetWorldReplay());
    GameLink.stepsPerFrame = 1;
    Game_UpdateAutoCameras();
}

// As a template argument, the direction leaves a function without parameters, which fits
// T_REPLAY_ACTION::run.
template <void (*Step)(t_Replay*, uint32_t)>
static void StepChunk()
{
    constexpr uint32_t silentTicks = 5;
    Game_MuteEngine(silentTicks);
    Step(Game_GetWorldReplay(), 1);
    FinishJump();
}

// Game and world change their flags under one hold, so they agree for whoever takes the semaphore.
// PlayOneFrame calls this while holding it, so it must admit its owner again.
static void SetWorldPaused(bool paused)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (paused)
    {
        GameLink.flags |= GAME_PAUSED;
        DynamicsWorld->flags |= DYN_PAUSED;
        return;
    }
    GameLink.flags &= ~GAME_PAUSED;
    DynamicsWorld->flags &= ~DYN_PAUSED;
}

static void DragTimeBar(const t_gadget* bar, uint32_t message)
{
    uint32_t position, length;
    SetWorldPaused(message != ACT_LMOUSE_UP);
    if (message == ACT_LMOUSE_UP)
        return;
    GetReplayTimes(Game_GetWorldReplay(), &position, &length);
    // Multiplied in 64 bits: 6,000,000 ms times 1000 is beyond 32. A value of 250 in a replay of
    // 120,000 ms seeks to 30,000.
    SeekReplayTime(Game_GetWorldReplay(), static_cast<uint32_t>(length * static_cast<uint64_t>(bar->value) / TIME_BAR_RANGE));
    FinishJump();
}

static void PlayOneFrame()
{
    // Held to the end, so that no other frame runs while the pause is lifted.
    const cSemaphoreLock lock(&_ExecBase.control);
    DynamicsWorld->flags |= DYN_SINGLE_STEP;
    SetWorldPaused(false);
    Game_RunControlFrame();
    SetWorldPaused(true);
    DynamicsWorld->flags &= ~DYN_SINGLE_STEP;
}

static void Play()
{
    // Besides starting or stepping, this brings a fast playback back to normal speed.
    GameLink.stepsPerFrame = 1;
    if (!IsPlaying())
        Game_PlayWorldReplay();
    else if (Game_IsPaused())
        PlayOneFrame();
}

static void TogglePause()
{
    if (IsPlaying())
        Game_SetPause(PAUSE_TOGGLE);
    else
        Game_PlayWorldReplay();
}

static void Slower()
{
    // Half of 1 is 0, which would stop the playback, so it ends at 1.
    GameLink.stepsPerFrame = std::max(GameLink.stepsPerFrame / 2, 1u);
}

static void Faster()
{
    constexpr uint32_t fastest = 16;
    GameLink.stepsPerFrame = std::min(GameLink.stepsPerFrame * 2, fastest);
}

// Between the two ways to follow the race from outside.
static void CycleCameraMode()
{
    T_XGAME_HANDLER* view = View();
    // From a view beyond VIEW_WORLD the first press leads to the level's cameras, whatever the
    // mode was.
    const bool       showsLevelCameras = view->cameraMode != CAMERA_AUTO && view->view <= VIEW_WORLD;
    view->cameraMode = showsLevelCameras ? CAMERA_AUTO : CAMERA_WORLD;
    Game_SetViewKind(view, VIEW_WORLD);
}

// --- Messages

namespace
{

struct T_REPLAY_ACTION
{
    T_REPLAY_ITEM item;
    uint16_t      key;              // 0: none
    bool          needsPlayback;
    void        (*run)();
};

// The search takes the first match, so an item or a key other than 0 must not occur twice. Letters
// are capitals, as RunKey looks for them.
constexpr T_REPLAY_ACTION ACTIONS[] = {
    {REPLAY_ITEM_OPEN, 'O', false, Game_AskWhatToOpen},
    {REPLAY_ITEM_SAVE, 'S', false, Game_AskWhereToSave},
    {REPLAY_ITEM_PREVIOUS_VIEW, 0, false, [] { Game_CycleView(View(), -1); }},
    {REPLAY_ITEM_NEXT_VIEW, 'V', false, [] { Game_CycleView(View(), 1); }},
    {REPLAY_ITEM_PREVIOUS_CAR, KEY_PAGE_UP, true, [] { Game_FollowPreviousCar(View()); }},
    {REPLAY_ITEM_NEXT_CAR, KEY_PAGE_DOWN, true, [] { Game_FollowNextCar(View()); }},
    {REPLAY_ITEM_SLOWER, '-', false, Slower},
    {REPLAY_ITEM_FASTER, '+', false, Faster},
    {REPLAY_ITEM_BACK, 0, true, StepChunk<StepReplayCursorBack>},
    {REPLAY_ITEM_FORWARD, 0, true, StepChunk<StepReplayCursor>},
    {REPLAY_ITEM_PLAY, 0, false, Play},
    {REPLAY_ITEM_PAUSE, GAME_KEY_PAUSE, false, TogglePause},
    {REPLAY_ITEM_CAMERA_MODE, 'C', true, CycleCameraMode},
    {REPLAY_ITEM_CLOSE, KEY_ESCAPE, false, LeaveControls},
    {REPLAY_ITEM_TERMINATE, GAME_KEY_LEAVE, false, LeaveControls},
};

}

// An entry that can't run now still counts as handled; 0 means that the table doesn't know the
// item or key.
static uint32_t Run(const T_REPLAY_ACTION* action)
{
    if (action == std::end(ACTIONS))
        return 0;
    if (View() && (!action->needsPlayback || IsPlaying()))
        action->run();
    return 1;
}

static uint32_t RunItem(uint32_t item)
{
    return Run(std::ranges::find(ACTIONS, item, &T_REPLAY_ACTION::item));
}

static uint32_t RunKey(t_Window* window, uint32_t key)
{
    const t_gadget* current = GetCurrentGadget(window);
    if (key == GAME_KEY_OK && current)
        return RunItem(current->itemCode);
    if (key == GAME_KEY_VOTE)
        Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_YES);
    if (key >= 'a' && key <= 'z')
        key = static_cast<uint32_t>(ToUpperChar(static_cast<char>(key)));
    // Key 0 is kept out, or it would find the first entry without a key.
    return key != 0 && Run(std::ranges::find(ACTIONS, key, &T_REPLAY_ACTION::key));
}

uint32_t Game_ReplayControlsHandler(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    switch (message)
    {
    // Unlike Escape, this only drops the controls and leaves the race as it is.
    case ACT_TERMINATE:
        Game_CloseReplayControls();
        return 0;
    case ACT_REQUESTER_OK:
    case ACT_REQUESTER_ABORT:
    case ACT_REQUESTER_CANCEL:
        Game_TakeReplayAnswer(item, message == ACT_REQUESTER_OK, static_cast<const char*>(data));
        return 1;
    case ACT_KEY:
        if (item == KEY_ESCAPE && static_cast<const T_KEY_MSG*>(data)->qualifiers & QUALIFIER_REPEATED)
            return 1;       // it has closed a box, and is let go late
        return RunKey(window, item);
    case ACT_LMOUSE_DOWN:
    case ACT_LMOUSE_UP:
        if (item == REPLAY_ITEM_TIME_BAR && IsPlaying())
            DragTimeBar(FindGadgetByItemCode(window, item), message);
        // Buttons act when the mouse is let go, the time bar at both messages. The bar's messages
        // count as handled even when nothing plays.
        return item == REPLAY_ITEM_TIME_BAR || (message == ACT_LMOUSE_UP && RunItem(item));
    default: return 0;
    }
}
