// What every start sets anew: clocks, order, random numbers, record times, the countdown and the views.
#include "dynamics/device/lamps.h"
#include "exec/exec_base.h"
#include "game/game_options.h"
#include "game/race/race_internal.h"

void Game_ResetDeviceOutputs(t_device* device)
{
    for (const T_DEVICE_LAMP lamp : DEVICE_LAMPS)
        SetDeviceLamp(device, lamp, false);
}

void Game_ClearRaceState()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    _GameBase.race.order = {};
}

// --- The race's state

static void ClearCounters()
{
    T_GAME_RACE& race = _GameBase.race;
    if (_GameBase.level.settings.Level_timer && GameOptions.managerPort == 0)       // a launch manager gives the time itself
        race.time_left = _GameBase.level.settings.initial_time;
    race.clock = race.frameCounter = race.startFrame = race.narrow_screen = race.endTime = 0;
    race.finishViewsRequested = 0;
    race.game_won = race.pauseMenuRequested = race.outViewRequested = false;
    race.phase = PHASE_RUNNING;
    race.lastResult = {};
    race.notices = {};
    race.countedRuns = 0;
    race.autopilotLap = 0;
    GameLink.game_over = 0;
}

// Each new race draws other random numbers; one that is restarted draws the same again. So does every try in a duel and against the clock,
// and each machine of a network race. The numbers reach only the misfires of damaged motors, the revving on the grid and the choice of
// tracks: opponents whom nobody disturbs drive practically the same race each time.
static int32_t SeedOfRace()
{
    constexpr uint32_t first = 0x1234, stride = 104'729;
    const bool         repeats = HasGameFlag(GAME_NETWORK) || GameLink.mode == GAME_MODE_DUEL || GameLink.mode == GAME_MODE_TIME_TRIAL;
    return static_cast<int32_t>(first + (repeats ? 0 : Game_LocalPlayer()->categoryConfig->racesEntered * stride));
}

static void SeedRandomNumbers()
{
    constexpr uint32_t stride = 7919;
    constexpr uint32_t outOfSight = 10;     // 350 m ahead of the player
    GameLink.misfireSeed = SeedOfRace();
    GameLink.trafficCounter = IsListEmpty(&_GameBase.level.traffic) ? 0 : outOfSight;
    auto next = static_cast<uint32_t>(GameLink.misfireSeed);
    for (cCar* car : CarsOf(GameLink.raceWorld))
        car->autopilot.randomState = static_cast<int32_t>(next += stride);
}

static uint32_t FindRecordLap(const T_PLAYER* player)
{
    const cSemaphoreLock  lock(&_GameBase.players.records);
    const T_RECORD_ENTRY* best = Game_FindBestRecord(
        {.level = _GameBase.level.name.text, .player = player ? player->name : nullptr, .kind = RECORD_TIME,
         .keys = RECORD_KEY_LAPS, .laps = 1});
    return best ? best->result.raceTime : NO_RECORD_TIME;
}

static void FindRecordLaps()
{
    T_GAME_RACE& race = _GameBase.race;
    race.recordLap = FindRecordLap(nullptr);
    for (uint32_t slot = 0; slot < LOCAL_SLOTS; ++slot)
    {
        const T_PLAYER* player = _GameBase.players.active[slot];
        race.playerRecords[slot] = player ? FindRecordLap(player) : NO_RECORD_TIME;
    }
}

void Game_ResetRaceState()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    T_SERIES&            series = _GameBase.race.series;
    ClearCounters();
    BeginCareersOfRun();
    if ((GameLink.mode == GAME_MODE_DUEL && series.round == 0) || (GameLink.mode == GAME_MODE_CHAMPIONSHIP && series.eventIndex == 0))
        series.startedAtBeginning = true;
    SeedRandomNumbers();
    Game_RearmCountdown();
    if (!HasGameFlag(GAME_COUNTDOWN) && GameLink.stage >= STAGE_FREE_RUN)       // else with the start signal
        Game_NextRaceMusic();
    FindRecordLaps();
    Game_InitRaceRanking();
    for (t_device* device : _DeviceBase.devices)
        Game_ResetDeviceOutputs(device);
}

// --- The views

// Each view films another car of the world, as long as there are any. Calls the function for those cars.
template <class T_FUNCTION>
static void FilmFirstCars(T_FUNCTION function)
{
    constexpr uint32_t stagger = 5000;      // milliseconds between the cuts of two views
    uint32_t           slot = 0;
    for (cCar* car : CarsOf(GameLink.raceWorld))
    {
        T_XGAME_HANDLER* view = slot < LOCAL_SLOTS ? _GameBase.views.handlers[slot] : nullptr;
        if (!view)
            return;
        Game_FollowObject(view, car);
        view->followedSince -= stagger * slot++;
        function(car);
    }
}

void Game_ResetViewportsForRace()
{
    Game_ResetLevelCameras();
    FilmFirstCars([](cCar*) {});
}

void Game_StartDemoRun()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    if (!FirstCarOf(GameLink.raceWorld))
        return;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (HasLocalPlayer(car))
            Game_SwitchCarToAutopilot(car->player, true);
    GameLink.raceOptions &= ~RACE_DAMAGE;
    GameLink.flags |= GAME_RACE_RUNS;
    _GameBase.level.settings.demoRunning = true;
    FilmFirstCars([](cCar* car) { car->flags |= DYNOBJ_AUTOPILOT; });
}
