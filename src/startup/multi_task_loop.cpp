// The engine on three threads: the main one reads the host's events, the control task advances the world, the display task
// draws it.
#include <atomic>

#include "dynamics/device/device.h"
#include "exec/exec.h"
#include "host/process/process.h"
#include "host/threads/threads.h"
#include "host/window/window.h"
#include "intuition/input/host_event.h"
#include "intuition/intuition_base.h"
#include "network/network.h"
#include "startup/main_loop.h"
#include "vehicles/input/model_link.h"

namespace
{
constexpr uint32_t TASK_STACK      = 0x8000;            // bytes; the host gives more when a thread needs it
constexpr uint32_t MAIN_SLEEP      = 8;                 // milliseconds between two passes of the main thread
constexpr uint32_t END_POLL        = 5;                 // milliseconds
constexpr uint32_t LONGEST_END     = 300'000'000;       // microseconds; a very busy machine may be loading a race
constexpr uint32_t CAPTURE_REST    = 100;               // microseconds between two looks for a frame that was taken

enum T_DONE_MASK : uint32_t
{
    DISPLAY_DONE = 1,
    CONTROL_DONE = 2,
    ALL_DONE     = DISPLAY_DONE | CONTROL_DONE,
};
std::atomic<uint32_t> doneTasks;

t_Task     controlTask;
t_Task     displayTask;
T_TIMEUNIT frameWatch;          // between two control passes
T_TIMEUNIT displayWatch;        // of one display pass

// --- Control task

// With capture on, the handlers run once for each frame that the recorder has taken.
bool MayControlHandlersRun()
{
    return (MainLoop.controlSwitch & 1) && (!_ExecBase.capture || _ExecBase.controlPassDone == CAPTURE_FREE);
}

void RunControlPass()
{
    MainLoop.lastFrameTime = StopTimeUnit(&frameWatch);
    StartTimeUnit(&frameWatch);
    T_TIMEUNIT pass{};
    StartTimeUnit(&pass);
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        if (MayControlHandlersRun())
        {
            RefreshHandlers(_IntBase.controlHandlers.head);
            _ExecBase.controlPassDone = CAPTURE_STEPPED;
        }
        UpdateModelLink();
    }
    MainLoop.lastControlTime = StopTimeUnit(&pass);
}

// Until the next picture may begin. After a long one that is at once, but never before a task that waits for the lock has had it.
void RestAfterPicture()
{
    constexpr uint32_t TURN = 1;        // millisecond
    const uint32_t     shortest = MainLoop.displaySleep * 1000, taken = GetTimeMicro() - displayWatch.start;
    if (taken < shortest)
        HostSleepMicro(shortest - taken);
    while (_ExecBase.display.waiting != 0)
        ESleep(TURN);
}

void StartTask(t_Task* task, const char* name, uint32_t (*entry)(void*), int16_t priority, uint64_t processors)
{
    task->name = name;
    CreateTask(task, entry, nullptr, TASK_STACK, nullptr, priority);
    if (processors)
        SetTaskAffinity(task, processors);
}

void StartTasks()
{
    const T_TASK_PROCESSORS processors = ChooseTaskProcessors(GetProcessCpuMask(), _ExecBase.processors);
    if (processors.main)
        SetTaskAffinity(&_ExecBase.mainTask, processors.main);

    doneTasks = 0;
    AddUserTimeObject(&frameWatch.elapsed, "Control Task Period");
    AddUserTimeObject(&displayWatch.elapsed, "DisplayTimeStep");
    StartTask(&controlTask, "ControlRefreshTask", ControlRefreshTask, TASK_PRIORITY_CONTROL, processors.control);
    StartTask(&displayTask, "DisplayTask", DisplayRefreshTask, TASK_PRIORITY_NORMAL, processors.display);
}

// What only the main thread can do for the others. They may still need it while they end.
void ServeTasks()
{
    PumpWindowsMessage();
    ServeMainThreadRequests();
}

void WaitForTasks()
{
    T_TIMEUNIT watch{};
    StartTimeUnit(&watch);
    while (doneTasks != ALL_DONE && StopTimeUnit(&watch) < LONGEST_END)
    {
        ServeTasks();
        ESleep(END_POLL);
    }
    if (doneTasks == ALL_DONE)
        return;

    // Whatever the rest of the end frees, the task may still use.
    myprintf(0, "A task hangs: the program ends without saving");
    EndProcess(-1);
}
}

uint32_t ControlRefreshTask(void*)
{
    StartTimeUnit(&frameWatch);
    T_PASS_GRID grid{GetTimeMicro()};
    while (MainLoop.running)
    {
        RunControlPass();
        const uint32_t delay = GetPassDelay(&grid, GetTimeMicro(), _ExecBase.controlTaskPeriod * 1000);
        if (_ExecBase.capture)
            HostSleepMicro(CAPTURE_REST);
        else if (delay != 0)
            HostSleepMicro(delay);
    }
    DroneLinkShutdown();
    doneTasks |= CONTROL_DONE;
    return 0;
}

uint32_t DisplayRefreshTask(void*)
{
    StartTimeUnit(&displayWatch);
    while (MainLoop.running)
    {
        {
            const cSemaphoreLock lock(&_ExecBase.display);
            MainLoop.displayFrameTime = StopTimeUnit(&displayWatch);
            StartTimeUnit(&displayWatch);
            RefreshDisplay();
        }
        RestAfterPicture();
    }
    myprintf(3, "DisplayRefreshTask:Waiting for remove");
    doneTasks |= DISPLAY_DONE;
    return 0;
}

void MultiTaskLoop()
{
    StartTasks();
    ShowHostWindow();
    while (MainLoop.running)
    {
        ServeTasks();
        FreeDoneBackgroundTasks();
        RefreshAllDevices();
        ESleep(MAIN_SLEEP);
    }
    WaitForTasks();
    KillTask(&displayTask);
    KillTask(&controlTask);

    // Threads that the next start makes from here, the renderer's among them, may run anywhere again.
    SetTaskAffinity(&_ExecBase.mainTask, GetProcessCpuMask());
}
