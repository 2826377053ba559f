// Whatever builds the level anew, leaves it or leaves the game, and what the control task asks of the display task.
#include "exec/Platform/main_thread.h"
#include "exec/exec_base.h"
#include "game/game_options.h"
#include "game/level/game_vehicles.h"
#include "game/level/title_loop.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "game/replay/replay_internal.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/window/window.h"
#include "network/network.h"
#include "vehicles/seat/motion_seat.h"

// The control task may be feeding the seat.
template <class... T_OPERATION>
static void TellSeat(T_OPERATION... operations)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (MotionSeat)
        ((MotionSeat->*operations)(), ...);
}

// --- Pending actions

static void ReloadLevel()
{
    TellSeat(&cMotionSeat::FadeOut);
    Game_StopDynamics();
    Game_StopMusic();
    Game_CloseMenuPages();
    Game_CloseLevel(false);
    Game_LaunchLevel(_GameBase.race.setup, STAGE_PREVIEW, HasGameFlag(GAME_NETWORK));
    _GameBase.race.loadingTimer = LOADING_TIME;
}

static void SetUpAgain()
{
    Game_StopDynamics();
    Game_InitLevelObjects(GameLink.stage, true);
}

void Game_LeaveRace()
{
    Game_StopDynamics();
    Game_StopMusic();
    Game_CloseMenuPages();
    Game_CloseLevel(!_GameBase.system.closing);
}

// Its last race counts once it is driven, also when the results are left at once. Before the first there is nothing to lose.
static bool IsSeriesUnfinished()
{
    const bool hasBegun = GameLink.stage == STAGE_RACE || !Game_IsSeriesAtStart();
    const bool isDriven = HasGameFlag(GAME_NETWORK) ? Game_IsRaceOver() : _GameBase.race.countedRuns != 0;
    return hasBegun && !(Game_IsSeriesFinished() && isDriven);
}

static T_GAME_TEXT LeaveQuestion()
{
    if (IsRaceHost() && UDPSession.GetClientCount() > 1)
        return GAME_TEXT_LEAVE_FOR_ALL;
    const bool isNetwork = HasGameFlag(GAME_NETWORK);
    const bool isSeries  = GameLink.mode == GAME_MODE_CHAMPIONSHIP || (isNetwork && _GameBase.race.series.rounds > 1);
    if (!isSeries || !IsSeriesUnfinished())
        return GAME_TEXT_REALLY_LEAVE;
    return isNetwork ? GAME_TEXT_LEAVE_POINTS : GAME_TEXT_LEAVE_CHAMPIONSHIP;
}

static bool MayQuitRace()
{
    if (_GameBase.system.directStart || !Game_HasOption(OPTION_CONFIRM_QUIT))
        return true;
    const T_GAME_TEXT question = LeaveQuestion();
    const uint32_t    safe     = question == GAME_TEXT_REALLY_LEAVE ? 0 : +BOX_DEFAULT_1;      // "Cancel" is chosen where points are lost
    const uint32_t    flags    = BOX_MODAL | BOX_ICON_QUESTION | BOX_OK_CANCEL | safe;
    Game_NewMsgBox(Game_CurrentPage(), Game_Text(GAME_TEXT_LEAVE), Game_Text(question), flags, 0);
    return _IntBase.messageBoxResult == ACT_REQUESTER_OK;
}

void Game_RunPendingAction()
{
    const T_PENDING_ACTION action = _GameBase.race.pendingAction.exchange(ACTION_NONE);
    if (action == ACTION_RELOAD)
        ReloadLevel();
    else if (!Game_IsLevelLoaded())
        return;
    else if (action == ACTION_RESTART)
    {
        Game_StopDynamics();
        Game_RestartLevel();
    }
    else if (action == ACTION_SET_UP)
        SetUpAgain();
    else if (action == ACTION_QUIT_RACE && MayQuitRace() && Game_IsLevelLoaded())       // a second question may have led home meanwhile
        Game_LeaveRace();
}

void Game_RunAction(T_PENDING_ACTION action)
{
    _GameBase.race.pendingAction = action;
    Game_RunPendingAction();
}

static void StartRaceAnew()
{
    const cControlPause    pause;
    const T_PENDING_ACTION action = GameLink.stage == STAGE_RACE ? ACTION_RESTART : ACTION_SET_UP;
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        GameLink.stage = STAGE_RACE;
        _GameBase.race.countedRuns = 0;     // a series counts what is driven in its place
    }
    Game_RunAction(action);
}

void Game_BeginRaceNow()
{
    if (GameLink.stage == STAGE_PREVIEW || GameLink.stage == STAGE_RACE)
        StartRaceAnew();
}

void Game_RequestRestart()
{
    if (!HasGameFlag(GAME_NETWORK))
        return StartRaceAnew();
    if (const T_NETWORK_RACE* network = NetworkRace())
        network->voteForRestart(GameLink.stage == STAGE_RACE ? MENU_ACTION_RESTART : MENU_ACTION_START_FROM_PRACTICE);
    TellSeat(&cMotionSeat::Start);
}

// --- A player who leaves a network race

void Game_ReturnCarToWorld(T_PLAYER* player)
{
    if (player->car)
        Game_MoveCarToStoreWorld(player->car);
}

static void TakeOutOfOrder(T_PLAYER* player)
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_ReturnCarToWorld(player);
    player->flags = (player->flags | PLAYER_NOT_RACING) & ~(PLAYER_VOTE_PENDING | PLAYER_VOTED);
    if (player->car)
        player->car->flags |= DYNOBJ_AUTOPILOT;
    player->totalPoints = 0;
    Game_ForgetRacePlayer(player);
    Game_PlayerOut(player);
    GameLink.flags |= GAME_CAR_EXCHANGED;
    if (IsRaceHost() && NetworkRace())
    {
        Game_SyncNetworkPlayers();
        NetworkRace()->sendPointsTable();
    }
}

cCar* Game_CarToWatch()
{
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (car->device.playerKind == PLAYER_NETWORK)
            return car;
    return FirstCarOf(GameLink.raceWorld);
}

void Game_TurnViewsAwayFrom(const T_PLAYER* player)
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view && player->car && view->car == player->car)
            Game_FollowObject(view, Game_CarToWatch());
}

void Game_PlayerLeavesRace(T_PLAYER* player)
{
    if (const T_NETWORK_RACE* network = NetworkRace())
        network->withdrawVote(player);
    TakeOutOfOrder(player);
    Game_TurnViewsAwayFrom(player);
    if (!FirstCarOf(GameLink.raceWorld) && IsRaceHost())        // the others follow his set-up
        Game_RunAction(ACTION_SET_UP);
}

// --- "Game Quit"

// A player who only watched goes on watching.
static void Relaunch()
{
    const uint32_t watching = Game_LocalPlayer()->flags & PLAYER_NOT_RACING;
    Game_RunAction(ACTION_RELOAD);
    Game_LocalPlayer()->flags |= watching;
}

static void CloseGame(uint8_t request)
{
    const cControlPause pause;
    _GameBase.system.closing = true;
    TellSeat(&cMotionSeat::FadeOut, &cMotionSeat::Stop);
    if (request & EXIT_END_SCREENS && Game_HasOption(OPTION_SPLASH_SCREENS))
        Game_DoSplashScreen(&_GameBase.system.script.endScreens);
    if (!(request & EXIT_SAVE))
        _SessionBase.locked = 1;
    else if (_SessionBase.current)
        SaveResource(_SessionBase.current);
    if (Game_IsLevelLoaded())
        Game_LeaveRace();

    const cSemaphoreLock lock(&_ExecBase.control);
    SendWindowMessage(_GameBase.system.window, 0, ACT_TERMINATE, nullptr);
}

// The game, and with it the handler that called, is gone afterwards. Tools may ask before they close: the pointer moves again by then.
static void ExitGame(uint8_t request)
{
    CloseGame(request);
    StopRefresh();
    if (CloseSession(false))
        RequestQuit();
}

void Game_QuitHandler(t_Handler*)
{
    Game_EndDisplayPass();
    if (_GameBase.system.closing)       // the end screens run passes of their own, in which a player may ask again
        return;
    const uint8_t request = _GameBase.system.exitRequest.exchange(0);
    if (request == EXIT_RELAUNCH)
        Relaunch();
    else if (request != 0)
        ExitGame(request);
    else if (_GameBase.replay.mustLeave.exchange(false))
        Game_LeaveRace();
    else
        Game_RunPendingAction();
}

// --- "Game Display"

static void ShowFinishedPlayers(uint32_t slots)
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
    {
        if (!view || !(slots >> view->slot & 1))
            continue;
        Game_FollowObject(view, _GameBase.players.active[view->slot]->car);
        Game_SetViewportView(view, VIEW_WORLD, CAMERA_AUTO, CAMERA_SET_FINISHED);
    }
}

static void CircleWrecks()
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
    {
        if (!view || !view->car)
            continue;
        Game_SetViewportView(view, VIEW_ORBIT, CAMERA_MANUAL, CAMERA_SET_FINISHED);
        Game_SetViewKind(view, VIEW_ORBIT);
    }
}

// Once the picture has narrowed.
static void ShowResultsWhenOut()
{
    constexpr uint32_t narrowed = 180;      // frames
    T_GAME_RACE&       race = _GameBase.race;
    if (race.narrow_screen <= narrowed || race.phase != PHASE_RUNNING || HasGameFlag(GAME_REPLAYING) || Game_IsTypingChat())
        return;
    race.phase = PHASE_OUT;
    Game_StopRecording();
    ShowResultsUnasked();
    KeepRun();
}

// At a venue the results stay until the staff ends the race. Without a desk the program ends by itself, a group's with its host.
static void EndVenueRace()
{
    constexpr uint32_t   parkAfter = 2500, exitAfter = 20000;       // milliseconds
    const T_GAME_SYSTEM& system = _GameBase.system;
    T_GAME_RACE&         race = _GameBase.race;
    if (system.style != STYLE_VENUE || GameOptions.hud <= 0 || race.endTime <= parkAfter)
        return;
    if (race.phase == PHASE_OUT || race.phase == PHASE_RESULTS)
    {
        race.phase = PHASE_PARKED;
        if (HasRaceOption(RACE_PARK_SEAT_AT_END))
            TellSeat(&cMotionSeat::Stop);
        ShowResultsPage();
    }
    const bool isOver = !HasGameFlag(GAME_NETWORK) || (GameLink.hostsRace && Game_IsRaceOver());
    if (race.phase == PHASE_PARKED && race.endTime > exitAfter && system.directStart && GameOptions.managerPort == 0 && isOver)
        Game_RequestExit(false, false);
}

// With framed windows the player may be at work in a tool beside the race.
static t_Window* ToolInUse()
{
    t_Window* const active = IGetActiveWindow();
    const t_Window* top    = active;
    while (top && top->parent)
        top = top->parent;
    return _GameBase.system.isFramed && top != _GameBase.system.window ? active : nullptr;
}

// Nobody can press a key once the laptop is closed, or another window has come to the front.
static void PauseWhileAway()
{
    const auto isDriven = [](const cCar* car) { return !(car->flags & (DYNOBJ_AUTOPILOT | DYNOBJ_AUTOPILOT2)); };
    if (!MainLoop.windowActive && !HasGameFlag(GAME_REPLAYING) && Game_IsRaceInFront() && FindLocalCar(isDriven))
        Game_TogglePauseMenu();
}

void Game_ServeRaceRequests()
{
    T_GAME_RACE&    race = _GameBase.race;
    t_Window* const tool = ToolInUse();
    ShowFinishedPlayers(race.finishViewsRequested.exchange(0));
    if (race.outViewRequested.exchange(false))
        CircleWrecks();
    if (race.phase == PHASE_ENDED && !Game_IsTypingChat())
    {
        race.phase = PHASE_RESULTS;
        Game_ShowRaceEnd(Game_LocalPlayer());
        KeepRun();
    }
    ShowResultsWhenOut();
    EndVenueRace();
    PauseWhileAway();
    if (Game_GetWorldReplay() && Game_GetWorldReplay()->mode == REPLAY_STOPPED)     // the whole race is recorded
        Game_SaveNewGhost();
    if (IsWindowOpen(tool) && tool != IGetActiveWindow())
        ISetActiveWindow(tool);
    Game_MoveGhost();
    Game_RunAttract();
}
