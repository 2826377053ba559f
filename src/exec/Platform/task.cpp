/*
 * Ties host threads to task records and keeps the records of started tasks in the ready list,
 * guarded by the "Tasks" semaphore. InitTasks sets up lists, main task and semaphores, so it must
 * run before CreateTask. A new thread begins in RunTask, which makes its record available to
 * GetCurrentTask, calls the entry function and then counts itself out. KillTask unlinks the record
 * and lets go of the thread, and KillTasks gives counted threads a short time to end.
 */
#include "exec/Platform/task.h"

#include <atomic>

#include "exec/exec_base.h"
#include "host/threads/clock.h"
#include "host/threads/threads.h"

constexpr uint16_t NODE_TYPE_TASK     = 5;
constexpr int16_t  MAIN_TASK_PRIORITY = 128;        // of its node; the thread has TASK_PRIORITY_MAIN

static thread_local t_Task*  s_currentTask;
static std::atomic<uint32_t> s_threads;             // made by CreateTask and not yet ended

t_Task* GetCurrentTask()
{
    return s_currentTask;
}

bool AreTasksAlive()
{
    return s_threads != 0;
}

static void SetUpTask(t_Task* task, T_TASK_STATE state, int16_t priority)
{
    task->type     = NODE_TYPE_TASK;
    task->priority = priority;
    task->state    = state;
}

void InitMainTask(t_Task* task, int16_t priority)
{
    SetUpTask(task, TASK_MAIN, MAIN_TASK_PRIORITY);
    task->thread  = CurrentHostThread(priority);
    s_currentTask = task;
}

// The record may be gone once the entry function has returned.
static uint32_t RunTask(void* record)
{
    t_Task* task          = static_cast<t_Task*>(record);
    s_currentTask         = task;
    const uint32_t result = task->entry(task->parameter);
    s_currentTask         = nullptr;
    // Comes after the last use of thread state, because KillTasks may free the semaphores as soon
    // as this count reaches 0.
    --s_threads;
    return result;
}

bool CreateTask(t_Task* task, uint32_t (*entry)(void*), uintptr_t (*killed)(t_Task*), uint32_t stackSize, void* parameter,
                int16_t priority)
{
    SetUpTask(task, TASK_CREATED, priority);
    task->entry     = entry;
    task->parameter = parameter;
    task->killed    = killed;

    // Held until the record is complete: nobody who finds the task in the list meets it half made.
    const cSemaphoreLock lock(&_ExecBase.tasks);
    // Counted before the start: a short task can reach the decrement in RunTask before
    // StartHostThread returns, and the unsigned count would then wrap below 0.
    ++s_threads;
    task->thread = StartHostThread(RunTask, task, stackSize, priority);
    if (!task->thread)
    {
        // On failure the record is in no list and its thread is null, so a later KillTask on it
        // just returns 0.
        --s_threads;
        return false;
    }
    task->state = TASK_RUNNING;
    AddQueue(&_ExecBase.taskReady, task);
    return true;
}

uintptr_t KillTask(t_Task* task)
{
    // A null thread marks a record already given back; unlinking it a second time would write into
    // its former neighbours.
    if (!task->thread)
        return 0;
    {
        const cSemaphoreLock lock(&_ExecBase.tasks);
        SubNode(task);
    }
    task->state = TASK_KILLED;
    ReleaseHostThread(task->thread);
    task->thread = nullptr;
    // Called outside the lock and after the last access to the record, so the callback may free
    // it.
    return task->killed ? task->killed(task) : 0;
}

uint64_t GetTaskAffinity(t_Task* task)
{
    return GetHostThreadMask(task->thread);
}

void SetTaskAffinity(t_Task* task, uint64_t mask)
{
    SetHostThreadMask(task->thread, mask);
}

uint64_t GetProcessCpuMask()
{
    return GetHostProcessMask();
}

void ESleep(uint32_t milliseconds)
{
    HostSleep(milliseconds);
}

// With flags 5 and bits 2, a condition of 1 gives 7; with flags 5 and bits 4, a condition of 0
// gives 1.
void SetFlagsFromCondition(uint32_t* flags, uint32_t condition, uint32_t bits)
{
    *flags = condition ? *flags | bits : *flags & ~bits;
}

uintptr_t ReturnArgument(uintptr_t value)
{
    return value;
}

// --- Start and end of the task layer

void InitTasks()
{
    AddList(&_ExecBase.taskWait, "TaskWait", nullptr, NODE_TYPE_TASK);
    AddList(&_ExecBase.taskReady, "TaskReady", nullptr, NODE_TYPE_TASK);
    AddList(&_ExecBase.backgroundTasks, "BackgroundTask", FreeBackgroundTask, NODE_TYPE_TASK);

    _ExecBase.mainTask.name = "System Base";
    InitMainTask(&_ExecBase.mainTask, TASK_PRIORITY_MAIN);
    InitSemaphore(&_ExecBase.tasks, "Tasks");
    InitSemaphore(&_ExecBase.display, "Display");

    _ExecBase.currentTask = &_ExecBase.mainTask;
    _ExecBase.processors  = GetHostProcessorCount();
}

// A finished task's thread may need a moment to leave its entry function.
static void WaitForEndingThreads()
{
    constexpr uint32_t LONGEST_WAIT = 200;      // milliseconds
    const uint32_t     start        = GetHostMilliseconds();
    while (AreTasksAlive() && GetHostMilliseconds() - start < LONGEST_WAIT)
        HostSleep(1);
}

void KillTasks()
{
    _ExecBase.mainTask.state = TASK_KILLED;
    ReleaseHostThread(_ExecBase.mainTask.thread);
    s_currentTask = nullptr;

    EmptyList(&_ExecBase.backgroundTasks, 0);
    WaitForEndingThreads();
    FreeSemaphore(&_ExecBase.display);
    FreeSemaphore(&_ExecBase.tasks);
}
