// Threads, mutexes and processors.
#pragma once

#include <cstdint>

struct T_HOST_THREAD;
struct T_HOST_MUTEX;

// --- Threads. Stack size 0 takes the host's default. Priorities: -1 background to 2 highest; what the host refuses is ignored.
T_HOST_THREAD* StartHostThread(uint32_t (*entry)(void*), void* parameter, uint32_t stackSize, int32_t priority);
T_HOST_THREAD* CurrentHostThread(int32_t priority);     // a record for the calling thread
bool           JoinHostThread(T_HOST_THREAD* thread, uint32_t milliseconds);     // false when it still runs
void           ReleaseHostThread(T_HOST_THREAD* thread);    // gives the record back; a running thread goes on by itself
void           HostSleep(uint32_t milliseconds);
void           HostSleepMicro(uint32_t microseconds);       // wakes some 0.1 milliseconds late
void           HostYield();

// Runs on each thread just before it sleeps, yields, waits for a mutex or a thread, or ends: the place to give back
// what others may be waiting for. One function a process; null removes it.
void SetHostWaitFunction(void (*function)());

// --- Processors. A new thread gets the mask that the process had at its start, not its creator's.
// HVN_PROCESSORS in the environment replaces the number.
uint32_t GetHostProcessorCount();
uint64_t GetHostProcessMask();
uint64_t GetHostThreadMask(T_HOST_THREAD* thread);
void     SetHostThreadMask(T_HOST_THREAD* thread, uint64_t mask);

// --- Mutexes: recursive, with a time limit. Equal names within the process give the same mutex; null or "" a new one.
enum class HostWait
{
    Acquired,
    TimedOut,
    Failed,
};
T_HOST_MUTEX* CreateHostMutex(const char* name);
HostWait      LockHostMutex(T_HOST_MUTEX* mutex, uint32_t milliseconds, int32_t* error);
int32_t       UnlockHostMutex(T_HOST_MUTEX* mutex);         // 0, or the error (not the owner)
void          DestroyHostMutex(T_HOST_MUTEX* mutex);
