// Engine tasks (threads), one-shot background tasks and semaphores.
// Locks are taken in this order: "Display", control, "Dynamics", pose, sound, tyre marks, "Particle".
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/core/list.h"

struct T_HOST_THREAD;
struct T_HOST_MUTEX;

enum T_TASK_STATE : uint8_t
{
    TASK_CREATED = 0,
    TASK_RUNNING = 1,
    TASK_MAIN    = 2,
    TASK_KILLED  = 5,
};

enum T_TASK_PRIORITY : int16_t
{
    TASK_PRIORITY_BACKGROUND = -1,
    TASK_PRIORITY_NORMAL     = 0,
    TASK_PRIORITY_MAIN       = 1,
    TASK_PRIORITY_CONTROL    = 2,
};

struct t_Task : t_Node
{
    std::atomic<uint8_t> state;
    T_HOST_THREAD*       thread;
    uint32_t (*entry)(void* parameter);
    void* parameter;
    uintptr_t (*killed)(t_Task* task);      // called when the task is killed; may be null
};

// A named lock. Its owner may obtain it again and then releases it as often.
// Nobody waits longer than 20 seconds: after that the caller goes on without the lock, which is logged.
struct t_Semaphore : t_Node
{
    T_HOST_MUTEX*         mutex;
    std::atomic<uint32_t> nesting;
    std::atomic<t_Task*>  owner;            // for the tools; null for a thread without a task record
    std::atomic<uint32_t> waiting;
};

void InitSemaphore(t_Semaphore* semaphore, const char* name);
void FreeSemaphore(t_Semaphore* semaphore);
void ObtainSemaphore(t_Semaphore* semaphore);
void XReleaseSemaphore(t_Semaphore* semaphore);

// Holds a semaphore for the length of a block.
class cSemaphoreLock
{
public:
    explicit cSemaphoreLock(t_Semaphore* semaphore) : m_semaphore(semaphore) { ObtainSemaphore(semaphore); }
    ~cSemaphoreLock() { XReleaseSemaphore(m_semaphore); }
    cSemaphoreLock(const cSemaphoreLock&) = delete;
    cSemaphoreLock& operator=(const cSemaphoreLock&) = delete;

private:
    t_Semaphore* m_semaphore;
};

void InitTasks();
void KillTasks();

// The caller sets the record's name before. Stack size 0 takes the host's default.
bool      CreateTask(t_Task* task, uint32_t (*entry)(void*), uintptr_t (*killed)(t_Task*), uint32_t stackSize,
                     void* parameter, int16_t priority);
uintptr_t KillTask(t_Task* task);           // gives the record back; the thread itself is not stopped. Once is enough
void      InitMainTask(t_Task* task, int16_t priority);
uint64_t  GetTaskAffinity(t_Task* task);
void      SetTaskAffinity(t_Task* task, uint64_t mask);
uint64_t  GetProcessCpuMask();
t_Task*   GetCurrentTask();                 // of the calling thread; null for one that no task record describes
bool      AreTasksAlive();                  // a thread made by CreateTask still runs
void      ESleep(uint32_t milliseconds);

// --- Background tasks: one callback, once, on a thread of its own
enum T_BACKGROUND_STATE : uint32_t
{
    BACKGROUND_CREATED = 0,
    BACKGROUND_RUNNING = 1,
    BACKGROUND_DONE    = 2,
};

using T_BACKGROUND_FUNCTION = void (*)(uintptr_t key, uint32_t zero, void* data);

struct t_BackgroundTask : t_Node
{
    T_BACKGROUND_FUNCTION callback;
    std::atomic<uint32_t> state;
    uintptr_t             key;          // by which the caller finds it again
    void*                 data;
    t_Task                task;
};

// The record comes from AllocRecord and is freed by the main loop once the task is done. Null when the host
// has no thread left: the record is then freed here.
t_BackgroundTask* StartBackgroundTask(t_BackgroundTask* record, uintptr_t key, void* data, T_BACKGROUND_FUNCTION callback);
t_BackgroundTask* FindBackgroundTask(uintptr_t key);    // key 0: any
void              FreeDoneBackgroundTasks();
void              FreeBackgroundTask(t_Node* task);     // a task that still runs keeps its record

void      SetFlagsFromCondition(uint32_t* flags, uint32_t condition, uint32_t bits);
uintptr_t ReturnArgument(uintptr_t value);
