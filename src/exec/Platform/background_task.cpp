// Background tasks: one function each, run once on a thread of its own.
#include "exec/Platform/task.h"
#include "exec/exec_base.h"
#include "exec/memory/memory.h"

static uint32_t RunBackgroundTask(void* record)
{
    t_BackgroundTask* task = static_cast<t_BackgroundTask*>(record);
    task->state            = BACKGROUND_RUNNING;
    task->callback(task->key, 0, task->data);

    // The last access: the main loop frees a record that is done.
    task->state = BACKGROUND_DONE;
    return 0;
}

t_BackgroundTask* StartBackgroundTask(t_BackgroundTask* record, uintptr_t key, void* data, T_BACKGROUND_FUNCTION callback)
{
    record->callback  = callback;
    record->key       = key;
    record->data      = data;
    record->state     = BACKGROUND_CREATED;
    record->task.name = "BackgroundRefreshTask";

    // A short task may be done before it is listed.
    const cSemaphoreLock lock(&_ExecBase.tasks);
    if (!CreateTask(&record->task, RunBackgroundTask, nullptr, 0, record, TASK_PRIORITY_BACKGROUND))
    {
        FreeMem(record);
        return nullptr;
    }
    AddTail(&_ExecBase.backgroundTasks, record);
    return record;
}

t_BackgroundTask* FindBackgroundTask(uintptr_t key)
{
    const cSemaphoreLock lock(&_ExecBase.tasks);
    for (t_BackgroundTask* task : _ExecBase.backgroundTasks)
    {
        if (key == 0 || task->key == key)
            return task;
    }
    return nullptr;
}

void FreeBackgroundTask(t_Node* node)
{
    t_BackgroundTask* task   = static_cast<t_BackgroundTask*>(node);
    const bool        isDone = task->state == BACKGROUND_DONE;

    KillTask(&task->task);
    const cSemaphoreLock lock(&_ExecBase.tasks);
    SubNode(task);
    if (isDone)
        FreeMem(task);
}

void FreeDoneBackgroundTasks()
{
    const cSemaphoreLock lock(&_ExecBase.tasks);
    for (t_BackgroundTask* task : _ExecBase.backgroundTasks)
    {
        if (task->state == BACKGROUND_DONE)
            FreeBackgroundTask(task);
    }
}
