// Mutexes, also shared by name within the process.
#include <pthread.h>
#include <time.h>

#include <cerrno>
#include <list>
#include <mutex>
#include <string>

#include "host/threads/threads.h"
#include "host/threads/waiting.h"

// One record serves all who created the mutex under the same name; the last DestroyHostMutex frees
// it.
struct T_HOST_MUTEX
{
    pthread_mutex_t mutex;
    std::string     name;           // "" is never shared
    // Guarded by the lock of T_NAMED_MUTEXES, not by the mutex itself.
    uint32_t        holders;
};

namespace
{
struct T_NAMED_MUTEXES
{
    std::mutex               lock;
    std::list<T_HOST_MUTEX*> entries;
};

// Never destroyed: threads of the process may still lock while its static objects go.
T_NAMED_MUTEXES& NamedMutexes()
{
    static T_NAMED_MUTEXES* named = new T_NAMED_MUTEXES;
    return *named;
}

// Recursive: its owner may take it again, and nobody else can release it.
// Robust: a thread that ends while it holds the mutex doesn't lock out the others for ever.
T_HOST_MUTEX* NewMutex(const char* name)
{
    T_HOST_MUTEX*       mutex = new T_HOST_MUTEX{.name = name ? name : "", .holders = 1};
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutex_init(&mutex->mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
    return mutex;
}

// An absolute time, as pthread_mutex_clocklock wants it. At 10.7 seconds, 1500 milliseconds give
// 11 seconds and 1.2 billion nanoseconds, carried over to 12.2.
timespec MonotonicTimeIn(uint32_t milliseconds)
{
    constexpr long NANOSECONDS = 1'000'000'000;
    timespec       time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    time.tv_sec += milliseconds / 1000;
    time.tv_nsec += static_cast<long>(milliseconds % 1000) * 1'000'000;
    if (time.tv_nsec >= NANOSECONDS)
    {
        ++time.tv_sec;
        time.tv_nsec -= NANOSECONDS;
    }
    return time;
}
}

T_HOST_MUTEX* CreateHostMutex(const char* name)
{
    if (!name || !*name)
        return NewMutex(nullptr);
    T_NAMED_MUTEXES&      named = NamedMutexes();
    // Covers search and insertion, so two threads can't both create the same name.
    const std::lock_guard guard(named.lock);
    for (T_HOST_MUTEX* mutex : named.entries)
        if (mutex->name == name)
        {
            ++mutex->holders;
            return mutex;
        }
    return named.entries.emplace_back(NewMutex(name));
}

HostWait LockHostMutex(T_HOST_MUTEX* mutex, uint32_t milliseconds, int32_t* error)
{
    // Tried without waiting first, so the wait function runs only when another thread holds the
    // mutex.
    int result = pthread_mutex_trylock(&mutex->mutex);
    if (result == EBUSY)
    {
        AnnounceHostWait();
        const timespec end = MonotonicTimeIn(milliseconds);
        result             = pthread_mutex_clocklock(&mutex->mutex, CLOCK_MONOTONIC, &end);
    }
    // The previous owner ended while holding it, and this thread now has it. Unless it is marked
    // consistent before its release, nobody could lock it again.
    if (result == EOWNERDEAD)
        result = pthread_mutex_consistent(&mutex->mutex);
    if (error)
        *error = result;
    if (result == 0)
        return HostWait::Acquired;
    return result == ETIMEDOUT ? HostWait::TimedOut : HostWait::Failed;
}

int32_t UnlockHostMutex(T_HOST_MUTEX* mutex)
{
    return pthread_mutex_unlock(&mutex->mutex);
}

void DestroyHostMutex(T_HOST_MUTEX* mutex)
{
    T_NAMED_MUTEXES&      named = NamedMutexes();
    const std::lock_guard guard(named.lock);
    // Counted under the lock that CreateHostMutex searches with, so no one can find a record that
    // is about to be freed. An unnamed mutex isn't in the list, and remove then does nothing.
    if (--mutex->holders > 0)
        return;
    named.entries.remove(mutex);
    // The last holder must have unlocked it before.
    pthread_mutex_destroy(&mutex->mutex);
    delete mutex;
}
