#include "host/threads/threads.h"

#include <locale.h>
#include <pthread.h>
#include <sched.h>
#include <sys/resource.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>

#include "host/files/files.h"
#include "host/threads/processors.h"
#include "host/threads/waiting.h"

// Shared by its holder and the thread itself; the last of the two frees it.
struct T_HOST_THREAD
{
    uint32_t (*entry)(void*);
    void*       parameter;
    int32_t     priority;
    std::string currentFolder;

    pthread_t               thread;
    std::mutex              lock;           // guards the fields below
    std::condition_variable ended;
    bool                    isDone;
    bool                    isJoined;       // also for a thread that was not started here
    std::atomic<uint32_t>   holders;
};

namespace
{
void LetGo(T_HOST_THREAD* thread)
{
    if (thread->holders.fetch_sub(1) == 1)
        delete thread;
}

// Linux keeps a nice value for each thread. Raising needs rights that a player seldom has.
void SetPriority(int32_t priority)
{
    constexpr int NICE_A_STEP = -5;
    if (priority != 0)
        setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()), priority * NICE_A_STEP);
}

// Numbers in files have a point, in every country. A message box of the window system may switch the process to the
// user's language for as long as it stands: the engine's threads don't follow.
void KeepPlainNumbers()
{
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    uselocale(plain);
}

void* RunThread(void* record)
{
    T_HOST_THREAD* self = static_cast<T_HOST_THREAD*>(record);
    KeepPlainNumbers();
    sched_setaffinity(0, sizeof(cpu_set_t), &StartProcessors());
    SetPriority(self->priority);
    SetCurrentFolder(self->currentFolder.c_str());
    self->entry(self->parameter);
    AnnounceHostWait();
    {
        const std::lock_guard guard(self->lock);
        self->isDone = true;
        self->ended.notify_all();
    }
    LetGo(self);
    return nullptr;
}

// Stacks take memory only as far as they are used, and a thread that draws compiles shaders on its own.
constexpr size_t SMALLEST_STACK = 8 << 20;

bool CreateThread(T_HOST_THREAD* thread, uint32_t stackSize)
{
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (stackSize != 0)
        pthread_attr_setstacksize(&attributes, std::max<size_t>(stackSize, SMALLEST_STACK));
    const bool created = pthread_create(&thread->thread, &attributes, RunThread, thread) == 0;
    pthread_attr_destroy(&attributes);
    return created;
}
}

T_HOST_THREAD* StartHostThread(uint32_t (*entry)(void*), void* parameter, uint32_t stackSize, int32_t priority)
{
    StartProcessors();
    T_HOST_THREAD* thread = new T_HOST_THREAD{entry, parameter, priority, GetCurrentFolder()};
    thread->holders       = 2;

    // The new thread may look for its own record before pthread_create has stored the identity.
    const std::lock_guard guard(thread->lock);
    if (CreateThread(thread, stackSize))
        return thread;
    delete thread;
    return nullptr;
}

T_HOST_THREAD* CurrentHostThread(int32_t priority)
{
    T_HOST_THREAD* thread = new T_HOST_THREAD{};
    thread->thread        = pthread_self();
    thread->isJoined      = true;
    thread->holders       = 1;
    KeepPlainNumbers();
    SetPriority(priority);
    return thread;
}

bool JoinHostThread(T_HOST_THREAD* thread, uint32_t milliseconds)
{
    AnnounceHostWait();
    std::unique_lock guard(thread->lock);
    if (!thread->ended.wait_for(guard, std::chrono::milliseconds(milliseconds), [thread] { return thread->isDone; }))
        return false;
    if (!thread->isJoined)
        pthread_join(thread->thread, nullptr);
    thread->isJoined = true;
    return true;
}

void ReleaseHostThread(T_HOST_THREAD* thread)
{
    {
        const std::lock_guard guard(thread->lock);
        if (!thread->isJoined)
            pthread_detach(thread->thread);
        thread->isJoined = true;
    }
    LetGo(thread);
}

static void SleepFor(timespec rest)
{
    AnnounceHostWait();
    while (clock_nanosleep(CLOCK_MONOTONIC, 0, &rest, &rest) == EINTR)
        continue;
}

void HostSleep(uint32_t milliseconds)
{
    SleepFor({milliseconds / 1000, static_cast<long>(milliseconds % 1000) * 1'000'000});
}

void HostSleepMicro(uint32_t microseconds)
{
    SleepFor({microseconds / 1'000'000, static_cast<long>(microseconds % 1'000'000) * 1'000});
}

void HostYield()
{
    AnnounceHostWait();
    sched_yield();
}

uint64_t GetHostThreadMask(T_HOST_THREAD* thread)
{
    const std::lock_guard guard(thread->lock);
    cpu_set_t             set;
    CPU_ZERO(&set);
    if (!thread->isDone)
        pthread_getaffinity_np(thread->thread, sizeof set, &set);
    return MaskFromSet(set);
}

void SetHostThreadMask(T_HOST_THREAD* thread, uint64_t mask)
{
    StartProcessors();
    const std::lock_guard guard(thread->lock);
    const cpu_set_t       set = SetFromMask(mask);
    if (!thread->isDone)
        pthread_setaffinity_np(thread->thread, sizeof set, &set);
}
