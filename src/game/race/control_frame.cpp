// A control frame of the race: the physics, then the hooks, then the clocks and the rules that are checked between steps.
#include "dynamics/device/lamps.h"
#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/game_options.h"
#include "game/players/device_owners.h"
#include "game/race/race_internal.h"
#include "picasso/picasso_base.h"
#include "vehicles/autopilot/placement.h"
#include "vehicles/seat/motion_seat.h"

// --- Clocks

void BeginRaceTimer(T_TIMEUNIT* timer)
{
    timer->start = _GameBase.race.clock;
}

uint32_t ReadRaceTimer(T_TIMEUNIT* timer)
{
    timer->stop = _GameBase.race.clock;
    timer->start = std::min(timer->start, timer->stop);     // a restart and a replay set the clock back
    return timer->elapsed = timer->stop - timer->start;
}

// Whether it had run out already.
static bool CountDown(std::atomic<int32_t>* timer)
{
    if (*timer <= 0)
        return true;
    *timer = std::max(*timer - static_cast<int32_t>(FRAME_PERIOD), 0);
    return false;
}

static void RunWaitingTimers()
{
    T_GAME_RACE& race = _GameBase.race;
    CountDown(&race.startTimer);
    if (!HasGameFlag(GAME_NETWORK))
        return;
    CountDown(&race.loadingTimer);
    if (CountDown(&race.deadlineTimer) && IsRaceHost() && GameLink.networkStage == NETWORK_DEADLINE && race.network)
    {
        race.endTime = RESULTS_DUE;
        race.network->endRace();
    }
}

static void RunEndTime()
{
    if (GameLink.stage != STAGE_RACE || HasGameFlag(GAME_REPLAYING))
        return;
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (HasLocalPlayer(car) && IsRaceOverFor(car))
            _GameBase.race.endTime += FRAME_PERIOD;
}

// --- The rules

// Whether the time is up. A launch manager's time is paid for: a replay takes none of it, and a restart finds it still used up.
static bool SpendFrameOfTime()
{
    std::atomic<uint32_t>& timeLeft = _GameBase.race.time_left;
    const bool             isPaid   = GameOptions.managerPort != 0;
    if (isPaid && HasGameFlag(GAME_REPLAYING))
        return false;
    if (timeLeft < FRAME_PERIOD)
        return isPaid && GameOptions.raceTime > 0;      // a game that was launched without time has no limit
    return (timeLeft -= FRAME_PERIOD) < FRAME_PERIOD;
}

// One clock for all who share the screen.
static void RunTimeLimit()
{
    T_GAME_RACE& race = _GameBase.race;
    const auto   isDriven = [](const cCar* car) { return !IsRaceOverFor(car); };
    if (!_GameBase.level.settings.Level_timer || !FindLocalCar(isDriven) || !SpendFrameOfTime())
        return;

    race.time_left = 0;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        if (HasLocalPlayer(car) && isDriven(car) && !race.game_won)
            SetCarRaceMessage(car, RACE_MESSAGE_TIME_OUT, true);
    if (MotionSeat && HasRaceOption(RACE_PARK_SEAT_AT_TIME))
    {
        MotionSeat->FadeOut();
        MotionSeat->Stop();
    }
}

// Nothing would stop a truck that has got over or through the level's edge.
static bool HasFallenOffWorld(const cCar* car)
{
    constexpr float deepest = 30.0f;        // metres below the road that it has left
    return car->autopilot.point && car->body->mQ.z < car->autopilot.point->position.z - deepest;
}

static void RespawnWhenAstray(cCar* car)
{
    constexpr uint32_t strictMode = 2;
    constexpr int32_t  wrongWayTime = 1500, slowTime = 5000;    // milliseconds
    constexpr uint16_t wellUnderWay = 15;                       // step of the countdown
    const bool         isLost = HasFallenOffWorld(car);
    if (isLost && IsPutBack())
        return RequestRespawn(car, RESPAWN_FORBIDDEN_PLACE);
    if (isLost)
        SetCarRaceMessage(car, RACE_MESSAGE_DEADLY_GROUND, true);
    if (GameLink.autoRespawn < strictMode || car->device.mode == DRIVING_OUT || car->device.mode == DRIVING_OVERTIME)
        return;
    if (car->autopilot.mWrongWayCnt > wrongWayTime)
        RequestRespawn(car, RESPAWN_WRONG_WAY);
    else if (car->autopilot.mDrivingSlowCounter > slowTime && GameLink.countdown.CountDownCount > wellUnderWay)
        RequestRespawn(car, RESPAWN_TOO_SLOW);
}

static void CheckLocalCar(cCar* car)
{
    SetDeviceLamp(car->device.device, LAMP_RACING, true);
    if (IsHandedOver(car) && !HasGameFlag(GAME_REPLAYING))
        _GameBase.race.autopilotLap = car->race.mOnLap;
    Game_OnCarOut(car->player, car->CheckRaceStatus());
    RespawnWhenAstray(car);
    SetDeviceLamp(car->device.device, LAMP_LEADING, car->race.mCarsAhead == 0);
}

static void RunRaceRules()
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    T_GAME_RACE&         race = _GameBase.race;
    race.clock += FRAME_PERIOD;
    ++race.frameCounter;
    if (HasGameFlag(GAME_RACE_RUNS))
        RunTimeLimit();
    if (HasGameFlag(GAME_RACE_RUNS) && !GameLink.game_over)
    {
        for (cCar* car : CarsOf(GameLink.raceWorld))
            if (HasLocalPlayer(car))
                CheckLocalCar(car);
        return;
    }
    race.narrow_screen += HasGameFlag(GAME_RACE_RUNS);
    if (const cCar* car = FindLocalCar([](const cCar*) { return true; }))
        SetDeviceLamp(car->device.device, LAMP_RACING, false);
}

// --- The physics

void Game_StepRace()
{
    StepDynamics(GameLink.raceWorld);
    Game_CountdownTick(nullptr);
    RunRaceRules();
}

static void HoldWorld()
{
    DynamicsWorld->flags |= DYN_PAUSED;
    Game_PauseSounds();
    if (!MotionSeat)
        return;

    // The seat goes on hearing from the game while its motion fades out, and is fed in one substep only.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    DynamicsWorld->substep = SEAT_SUBSTEP;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        UpdateMotionFeed(car);
    DynamicsWorld->substep = 0;
}

static void RunWorld()
{
    const uint32_t steps = HasGameFlag(GAME_PAUSED) ? 1 : GameLink.stepsPerFrame.load();
    DynamicsWorld->flags &= ~DYN_PAUSED;
    if (steps > 1)
        Game_PauseSounds();
    else
        Game_ResumeSounds();
    if (!GameLink.raceWorld)
        return;

    // A replay repeats the race only if each of its steps is followed by the countdown and the rules, as it was then.
    for (uint32_t step = 1; step < steps; ++step)
    {
        if (HasGameFlag(GAME_REPLAYING))
            Game_StepRace();
        else
            StepDynamics(GameLink.raceWorld);
    }
    StepDynamics(GameLink.raceWorld);
}

// A race that is shared with others goes on behind a player's pause.
static bool IsWorldHeld()
{
    const bool isShared = HasGameFlag(GAME_NETWORK) && GameLink.stage == STAGE_RACE && !HasGameFlag(GAME_REPLAYING);
    return _PicassoBase->skipDrawing || (HasGameFlag(GAME_PAUSED) && !isShared);
}

// --- The two ticks

static bool CanPlayersDrive()
{
    return HasGameFlag(GAME_RACE_RUNS) && !HasGameFlag(GAME_COUNTDOWN | GAME_REPLAYING) && !_GameBase.views.arePagesOpen;
}

void Game_PreMainTick(t_Handler* task)
{
    if (!HasGameFlag(GAME_UP))
        return;
    Game_GiveUntouchedTrucks(CanPlayersDrive());
    RunHooks(static_cast<T_GAME_TASK*>(task));
}

void Game_MainTick(t_Handler* task)
{
    if (!HasGameFlag(GAME_UP))
        return;
    RunWaitingTimers();
    const bool isHeld = IsWorldHeld();
    if (isHeld)
        HoldWorld();
    else
        RunWorld();
    if (MotionSeat)
        MotionSeat->StepRamps();
    RunEndTime();
    RunHooks(static_cast<T_GAME_TASK*>(task));
    Game_UpdateSounds();
    if (!isHeld || HasGameFlag(GAME_NETWORK))
        RunRaceRules();
}

void Game_RunControlFrame()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    Game_PreMainTick(_GameBase.race.preMainTask);
    Game_MainTick(_GameBase.race.mainTask);
}
