// Setting a loaded level up for a run.
#include <algorithm>

#include "dynamics/dynamics.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/level/car_snapshot.h"
#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "game/replay/game_replay.h"
#include "game/system/session_services.h"
#include "intuition/session/session.h"
#include "intuition/window/window.h"
#include "vehicles/world_cars.h"
#include "vision/render/environment_map.h"
#include "vision/scene/animation.h"
#include "vision/scene/scene.h"

namespace
{
// A built level is brought to a running stage here, the first time and at each restart.
// Game_InitLevelObjects books the run before, renews settings and rules, and calls BeginRun, which
// puts the cars on the grid, gives them to autopilots or drivers, sets up the views and starts the
// physics last. ShowRun then hands over the window, with a pause or the menu where one is due.
// BeginRun takes the stage from GameLink, so the rules must be set before it; Game_RestartByRules
// does just that and skips the booking.
constexpr float    WARM_TYRE = 20.0f;       // kelvin above its best, for a run without a lap to warm them in

// --- The rules

uint32_t RoundsOf(const T_RACE_SETUP& race)
{
    constexpr uint32_t duelRounds = 2;
    const bool         isShared   = HasGameFlag(GAME_NETWORK) && race.mode != GAME_MODE_CHAMPIONSHIP;
    // The duel is tested first, so it has 2 rounds in a network game too, whatever was asked for.
    // A shared race with 0 rounds counts as 1.
    return race.mode == GAME_MODE_DUEL ? duelRounds : isShared ? std::max(race.rounds, 1u) : 1;
}

// --- The stages

template <class Function>
void ForEachView(const Function& function)
{
    for (T_XGAME_HANDLER* view : _GameBase.views.handlers)
        if (view)
            function(view, _GameBase.players.active[view->slot]);
}

bool IsInRace(const T_PLAYER* player)
{
    // Having a car isn't enough: it may be waiting in the store world.
    return player->car && player->car->node->scene == GameLink.raceWorld;
}

void LetAutopilotsDrive()
{
    for (const T_PLAYER* player : GetLocalPlayers())
        if (player->car)
            player->car->flags |= DYNOBJ_AUTOPILOT;
}

void WarmTyres(cCar* car)
{
    for (cWheel& wheel : std::span(car->chassis.wheels, car->chassis.wheelCount))
        wheel.tire.mT = wheel.tire.KUSTT.reference + WARM_TYRE;
}

void HandOverToDrivers(T_RUN_STAGE stage)
{
    // Walks the race world, so the cars must already be on the grid.
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        car->device.RestoreVehicleDeviceMode();
        // In a race the tyres keep the temperature that they have; in the other driven stages only
        // a local driver's are warmed.
        if (stage == STAGE_RACE)
            Game_ResetPlayerRaceState(car->player);
        else if (car->device.playerKind == PLAYER_LOCAL)
            WarmTyres(car);
    }
    if (stage == STAGE_RACE)
        ++_GameBase.race.racesRun;
}

void SetUpViews(T_RUN_STAGE stage)
{
    Game_ForgetWhatWasShown();
    Game_ResetViewportsForRace();
    if (stage == STAGE_DEMONSTRATION)
        Game_StartDemoRun();
    else if (!Game_BeginReplayMode())
        ForEachView([stage](T_XGAME_HANDLER* view, T_PLAYER* player)
        {
            // The view of a player who isn't in the race follows the car that Game_CarToWatch
            // picks.
            Game_FollowObject(view, IsInRace(player) ? player->car : Game_CarToWatch());
            if (stage != STAGE_PREVIEW && IsInRace(player))
                Game_ResetViewCamera(view, player);
        });
    Game_SetupAllPilotViews();
}

void PutCarsOnGrid()
{
    // Starts from the store each time, so a restart takes the same path as a first run. The start
    // positions have to be settled before Game_SetUpRaceVehicles puts the cars on them.
    Game_StoreAllCars();
    LoadLineUp();       // more opponents may have been asked for since the level was built
    if (!HasGameFlag(GAME_NETWORK))     // else the host has named them
        AssignStartPositions();
    Game_SetUpRaceVehicles();
    CallWorldObjects(GameLink.raceWorld);
}

// From the grid to a world that runs, by the rules as they stand.
void BeginRun()
{
    // Held throughout, as the worlds, the cars and the views don't agree with each other until the
    // end.
    const cControlPause pause;
    T_GAME_LEVEL&       level = _GameBase.level;
    const T_RUN_STAGE   stage = GameLink.stage;
    Game_SetPause(PAUSE_OFF);
    GameLink.flags &= ~(GAME_REPLAYING | GAME_NEW_GHOST);
    GameLink.stepsPerFrame     = 1;
    _GameBase.race.startTimer  = 0;
    level.settings.demoRunning = false;

    PutCarsOnGrid();
    // Relies on the order of T_RUN_STAGE: stages up to the demonstration drive themselves, later
    // ones go to the drivers.
    if (stage <= STAGE_DEMONSTRATION)
    {
        LetAutopilotsDrive();
    }
    else
    {
        CompleteEnvMaps(level.scene);
        HandOverToDrivers(stage);
    }
    // Rewinds the scenery, so that each run begins with it in the same state.
    if (level.scene->animations)
        level.scene->animations->frame = 0.0f;
    if (HasGameFlag(GAME_NETWORK))
        GameLink.networkStage = stage == STAGE_RACE ? NETWORK_RACING : stage == STAGE_PREVIEW ? NETWORK_PREVIEW : NETWORK_FREE_RUN;

    // Game_InitLevelObjects reads this flag to tell a first run from a restart.
    GameLink.flags |= GAME_RACE_RUNS;
    Game_ResetRaceState();
    SetUpViews(stage);
    if (GameOptions.carsOnAutopilot)
        for (T_PLAYER* player : GetLocalPlayers())
            Game_SwitchCarToAutopilot(player, true);
    Game_InitWorldReplay();

    Game_SetMotionSeatActive(stage > STAGE_DEMONSTRATION);
    Game_SetAllVolumes();
    // Comes last, when the cars, the views and the replay are in place for the first step.
    DynamicsWorld->flags &= ~DYN_PAUSED;
    DynamicsWorld->flags |= DYN_RUNNING;
}

void TellFrontEnd(t_Window* window, T_GAME_MESSAGE message)
{
    if (const t_WindowMessage frontEnd = _GameBase.system.init.gameControl)
        frontEnd(window, 0, message, nullptr);
}

t_Window* FirstLevelWindow()
{
    // The result of the search is dereferenced unchecked, so at least one level window must be
    // open.
    return *std::ranges::find_if(_GameBase.level.windows, [](const t_Window* window) { return window != nullptr; });
}

// A player who joins a network race that has begun only watches, and does so from the menu. His own races begin in pause if he
// wants that; replays and demonstrations, which he doesn't drive, begin at once.
void ShowRun(bool openMenu)
{
    t_Window* window = FirstLevelWindow();
    TellFrontEnd(window, GAME_MSG_RUN_BEGINS);
    ISetActiveWindow(window);
    HideGamePointer();

    const T_PLAYER* player   = Game_LocalPlayer();
    const bool      isDriven = player->car && GameLink.stage != STAGE_PREVIEW;
    const bool      paused   = HasGameFlag(GAME_NETWORK) ? !IsPlayerRacing(player) : isDriven && Game_HasOption(OPTION_START_PAUSED);
    if (paused)
        Game_SetPause(PAUSE_ON);
    const bool wantsMenu = paused || (openMenu && GameLink.stage == STAGE_PREVIEW);
    // The menu isn't opened over a page that is already up, and a front end without such a page is
    // passed over.
    if (wantsMenu && !Game_CurrentPage() && _GameBase.system.init.openResults)
        _GameBase.system.init.openResults(window);
}
}

void SetRaceSettings(T_RUN_STAGE stage)
{
    const T_RACE_SETUP& race  = _GameBase.race.setup;
    // A race time of 0 or more sets a limit, and so does a manager port, even when the time is
    // negative.
    const bool          timed = GameOptions.raceTime >= 0 || GameOptions.managerPort != 0;
    // The race time is given in seconds: 300 becomes 300,000 milliseconds. A negative one is
    // raised to 0 before the cast, which would otherwise make a huge number of it. demoRunning
    // isn't named and so becomes false.
    _GameBase.level.settings  = {.countdown       = race.mode != GAME_MODE_FREE_DRIVE && race.mode != GAME_MODE_REPLAY,
                                 .records         = IsRaceMode(race.mode),
                                 .ghosts          = race.mode == GAME_MODE_TIME_TRIAL,
                                 .allAutopilot    = race.mode == GAME_MODE_AUTOPILOT,
                                 .Level_timer     = timed && race.mode != GAME_MODE_REPLAY,
                                 .initial_time    = static_cast<uint32_t>(std::max<int32_t>(GameOptions.raceTime, 0)) * 1000,
                                 .computerDrivers = Game_OpponentsOf(race)};
    _GameBase.race.series.rounds = static_cast<uint16_t>(RoundsOf(race));
    GameLink.shadowZones         = Game_LocalPlayer()->graphics.shadowMode != 0;
    GameLink.mode                = race.mode;
    SetRaceRules(Game_RulesOf(race, stage));
    Game_SetWorldReferenceTimes();
}

void SaveRun()
{
    if (!_GameBase.level.settings.records || _GameBase.system.style == STYLE_VENUE || _SessionBase.locked)
        return;
    bool saved = Game_SaveGameConfig();
    for (T_PLAYER* player : GetLocalPlayers())
        saved = Game_SaveRecords(player) && saved;
    if (!saved)
        SetMenuNotice(GAME_TEXT_NOT_SAVED);
    else if (_GameBase.menu.notice == GAME_TEXT_NOT_SAVED)      // the files hold all that an earlier race couldn't save
        SetMenuNotice(0);
}

void BookRun()
{
    // The phase guards against booking a run twice, since both a restart and a close come through
    // here.
    if (_GameBase.race.phase == PHASE_BOOKED)
        return;
    // Needs an open level window, so the booking has to happen before CloseLevelWindows.
    Game_BookRaceEnd(FirstLevelWindow());
    _GameBase.race.phase = PHASE_BOOKED;
    SaveRun();
}

void Game_InitLevelObjects(T_RUN_STAGE stage, bool openMenu)
{
    myprintf(3, "All Objects init");
    const cControlPause pause;
    // Read now, because BeginRun sets the flag.
    const bool          isFirstRun = !HasGameFlag(GAME_RACE_RUNS);
    // Must precede SetRaceSettings: SaveRun goes by the settings of the run that has ended, and
    // these are about to be replaced.
    BookRun();
    SetRaceSettings(stage);
    for (cCar* car : CarsOf(GameLink.raceWorld))
        TunerStop(&car->autopilot.tuner, car);      // a player who tunes a track restarts the race to drive himself
    // Null outside a network game, which skips both the preparation and the announcement around
    // BeginRun.
    const T_NETWORK_RACE* network = HasGameFlag(GAME_NETWORK) ? _GameBase.race.network : nullptr;
    if (network)
        network->prepareRun();
    BeginRun();
    if (network)
        network->announceStart();

    myprintf(3, "Level post prepare");
    if (isFirstRun)
    {
        Game_WarmUpViews();
        // Waits until BeginRun has put the car into the level's scene, where the picture is taken.
        // A restart keeps the first one.
        if (_GameBase.level.settings.ghosts)
            Game_TakeSnapshot(Game_LocalPlayer());
    }
    TellFrontEnd(_GameBase.system.window, GAME_MSG_LEVEL_PREPARED);
    ShowRun(openMenu);
    Game_AskForLaunchOptions();
}

void Game_RestartLevel()
{
    Game_InitLevelObjects(GameLink.stage, false);
}

void Game_RestartByRules(const T_RACE_RULES& rules)
{
    // Only the rules and the reference times change; level.settings stay as the race's setup made
    // them.
    SetRaceRules(rules);
    Game_SetWorldReferenceTimes();
    BeginRun();
}
