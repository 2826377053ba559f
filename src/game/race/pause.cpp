// Pausing and resuming, and the page that is shown meanwhile.
#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "game/replay/replay_controls.h"
#include "intuition/input/keyboard.h"
#include "intuition/input/mouse.h"
#include "intuition/session/screen_saver.h"
#include "intuition/window/window.h"

bool Game_IsPaused()
{
    return HasGameFlag(GAME_PAUSED);
}

bool Game_IsRaceInFront()
{
    return !Game_IsPaused() && !Game_IsMenuOpen() && !Game_AreReplayControlsOpen();
}

// --- The page

// With framed windows the race is one window among others, which need the pointer even if a page has hidden it.
void HideGamePointer()
{
    if (_GameBase.system.isFramed)
        UnHideMouse();
    else
        HideMouse(_GameBase.system.window);
}

void ShowResultsPage()
{
    if (_GameBase.system.init.openResults && !_GameBase.system.closing)
        _GameBase.system.init.openResults(_GameBase.level.windows[0]);
}

void Game_ClosePauseMenu()
{
    Game_CloseMenuPages();
    if (!_ExecBase.capture && _GameBase.level.windows[0] && !Game_AreReplayControlsOpen())
        ISetActiveWindow(_GameBase.level.windows[0]);
}

// --- Pause

// In a network race the truck drives on without its player, at a middling pace.
static void HandOverSharedCar(bool toAutopilot)
{
    constexpr uint32_t middling = 8, best = 0;
    T_PLAYER*          player = Game_LocalPlayer();
    if (!HasGameFlag(GAME_NETWORK) || !player || !player->car || IsRaceOverFor(player->car))
        return;
    (toAutopilot ? Game_SwitchCarToAutopilot : Game_SwitchCarToDriver)(player, false);
    player->car->SetSkill(toAutopilot ? middling : best);
}

static void FreezeRace()
{
    FreezeSceneDisplay(GameLink.raceWorld);
    Game_FreezeViews();
}

// The press that led out of the pages is none for the truck: a pad's A would pull the hand brake, its B look back.
static void IgnorePressesOfPages()
{
    for (const T_PLAYER* player : _GameBase.players.active)
        if (player && player->car)
            player->car->device.IgnoreHeldButtons();
}

static void SetRacePaused(bool paused)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    const bool           changes = paused != Game_IsPaused();
    if (paused && GameLink.raceWorld)
        FreezeRace();
    if (paused)
        GameLink.flags |= GAME_PAUSED;
    else
        GameLink.flags &= ~GAME_PAUSED;
    Game_SetMotionSeatActive(!paused);
    if (changes)
        HandOverSharedCar(paused);
    if (!paused)
        IgnorePressesOfPages();
    if (paused && HasGameFlag(GAME_REPLAYING))
        GameLink.stepsPerFrame = 1;
}

static void PauseRace()
{
    SetRacePaused(true);
    UnHideMouse();
    ResetScreenSaver();
}

static void ResumeRace()
{
    SetRacePaused(false);
    if (!Game_AreReplayControlsOpen())
        HideGamePointer();
    StartScreenSaver();
    Game_ClosePauseMenu();
}

bool Game_SetPause(uint8_t mode)
{
    if (!HasGameFlag(GAME_RACE_RUNS) || mode > PAUSE_OFF)
        return false;
    const bool pauses = mode == PAUSE_TOGGLE ? !Game_IsPaused() : mode == PAUSE_ON;
    if (pauses)
        PauseRace();
    else
        ResumeRace();
    FlushKeyBuffer();
    return pauses;
}

void Game_TogglePauseMenu()
{
    if (Game_AreReplayControlsOpen())
        SendWindowMessage(_GameBase.replay.controls, REPLAY_ITEM_CLOSE, ACT_LMOUSE_UP, nullptr);
    else if (Game_SetPause(PAUSE_TOGGLE))
    {
        KeepRun();
        ShowResultsPage();
    }
}

void Game_RequestPauseMenu()
{
    _GameBase.race.pauseMenuRequested = true;
}

void Game_SingleStep()
{
    if (!GameLink.raceWorld)
        return;
    if (!Game_IsPaused())
        Game_SetPause(PAUSE_ON);
    const cSemaphoreLock lock(&_ExecBase.control);
    SingleStepDynamics(GameLink.raceWorld);
    FreezeRace();
}

bool Game_TakeRaceKey(uint32_t key)
{
    if (Game_IsMenuOpen())
        Game_ActivateMenu();
    else if (Game_TakeNetworkKey(key))
        return true;
    else if (key == KEY_ESCAPE || key == GAME_KEY_PAUSE)
        Game_TogglePauseMenu();
    else if (key == GAME_KEY_LEAVE)
    {
        // Behind the question the race stands still, and a refusal leads to the page.
        Game_TogglePauseMenu();
        Game_RunAction(ACTION_QUIT_RACE);
    }
    else
        return false;
    return true;
}
