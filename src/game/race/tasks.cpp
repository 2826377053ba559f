/*
 * Creates the two tasks that tick the race among the control handlers, and keeps on each a list of
 * hooks through which other code gets its callbacks run. Creating the tasks also points GameLink's
 * callbacks at the race, which is how the cars report laps, time-outs and drivers who are out.
 * Hooks can be added only while their task exists.
 */
#include "game/race/tasks.h"

#include <utility>

#include "dynamics/world.h"
#include "exec/exec_base.h"
#include "game/online/online.h"
#include "game/race/race_internal.h"
#include "intuition/intuition_base.h"
#include "network/message/messages.h"

// --- Hooks

static T_Hook* NewHook(T_GAME_TASK* task, const char* name, void (*callback)(T_Hook*), int16_t priority, void* userData)
{
    // Callback and user data are filled in under the same lock as the queueing, so nobody who
    // holds the semaphore meets a half-made hook. The result is null without a task or a node.
    const cSemaphoreLock lock(&_ExecBase.control);
    auto*                hook = task ? static_cast<T_Hook*>(NewQueue(&task->hooks, sizeof(T_Hook), name, priority)) : nullptr;
    if (!hook)
        return nullptr;
    hook->callback = callback;
    hook->userData = userData;
    return hook;
}

T_Hook* Game_NewBaseHook(const char* name, void (*callback)(T_Hook*), int16_t priority, void* userData)
{
    return NewHook(_GameBase.race.mainTask, name, callback, priority, userData);
}

T_Hook* Game_NewPreMainHook(const char* name, void (*callback)(T_Hook*), int16_t priority, void* userData)
{
    return NewHook(_GameBase.race.preMainTask, name, callback, priority, userData);
}

void Game_RemoveHook(T_Hook* hook)
{
    // Null is accepted, so the result of a failed creation can be passed in.
    const cSemaphoreLock lock(&_ExecBase.control);
    if (hook)
        DelNode(hook);
}

void RunHooks(const T_GAME_TASK* task)
{
    // The callback gets the hook itself and finds its userData there. The task must exist.
    for (T_Hook* hook : task->hooks)
        hook->callback(hook);
}

// --- What the cars tell the race

static void OnTimeOut(cCar*)
{
    // The end time belongs to the whole race, so it doesn't matter which car ran out of time.
    _GameBase.race.endTime = RESULTS_DUE;
}

static void OnReplayFinish(cCar* car)
{
    if (car->player)
        Game_SwitchCarToAutopilot(car->player, true);
}

static void ReportTimeGain(uint32_t checkpointBit, uint32_t timeLeft)
{
    // A bit of 0 stands for the lap itself, and that event carries only the time.
    if (checkpointBit == 0)
        SendRaceEvent(NET_EVENT_LAP, {timeLeft});
    else
        SendRaceEvent(NET_EVENT_CHECKPOINT, {checkpointBit, timeLeft});
}

static void ReportRaceOver(uint32_t result)
{
    SendRaceEvent(NET_EVENT_RACE_OVER, {result});
    CheckNetworkRace(true);
}

static void LinkVehiclesToRace()
{
    GameLink.playRaceSound = Game_PlayMenuSound;
    GameLink.onLap = NoteLap;
    GameLink.onTimeOut = OnTimeOut;
    GameLink.onReplayFinish = OnReplayFinish;
    GameLink.reportTimeGain = ReportTimeGain;
    GameLink.reportRaceOver = ReportRaceOver;
    GameLink.playerOut = TakeDriverOut;
    GameLink.runRaceFrame = Game_RunControlFrame;
}

// --- The tasks

static uintptr_t TaskCommand(t_Handler* task, uint32_t command, T_HANDLER_ARGS*)
{
    // The hooks go with their task, so a hook pointer kept beyond this must not reach
    // Game_RemoveHook.
    if (command == HANDLER_KILL)
        EmptyList(&static_cast<T_GAME_TASK*>(task)->hooks, sizeof(T_Hook));
    return 0;
}

static T_GAME_TASK* NewGameTask(const char* name, t_HandlerRefresh tick, int16_t priority)
{
    // The size passed makes room for the hook list behind the handler, which the cast relies on.
    auto* task = static_cast<T_GAME_TASK*>(NewHandler(&_IntBase.controlHandlers, TaskCommand, tick, name, priority, sizeof(T_GAME_TASK)));
    if (task)
        InitList(&task->hooks, "hooks", nullptr, 0);
    return task;
}

T_GAME_TASK* Game_CreateTasks()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    _GameBase.race.mainTask = NewGameTask("main game", Game_MainTick, CONTROL_WORLD);
    _GameBase.race.preMainTask = NewGameTask("pre main game", Game_PreMainTick, CONTROL_DEVICES);     // and so just after them
    LinkVehiclesToRace();
    return _GameBase.race.mainTask;
}

void Game_DeleteTasks()
{
    const cSemaphoreLock lock(&_ExecBase.control);
    // Each pointer is cleared before its handler is deleted, so a second call finds nothing to do.
    for (T_GAME_TASK** task : {&_GameBase.race.mainTask, &_GameBase.race.preMainTask})
        if (*task)
            DelHandler(std::exchange(*task, nullptr));
}

void Game_StopDynamics()
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Changed under the world's lock, so that a change to another flag by a holder of it isn't
    // lost.
    DynamicsWorld->flags &= ~DYN_RUNNING;
}

bool Game_AllCarsOnAutopilot()
{
    // A world without cars gives true.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (!IsRaceOverFor(car))
            return false;
    return true;
}
