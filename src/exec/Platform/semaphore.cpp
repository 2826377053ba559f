// Semaphores: locks that their owner may take again. A thread that has waited too long goes on without the lock.
#include <algorithm>
#include <string>
#include <vector>

#include "exec/Platform/task.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "host/process/process.h"
#include "host/threads/threads.h"

constexpr uint16_t NODE_TYPE_SEMAPHORE = 7;
constexpr uint32_t LONGEST_WAIT        = 20'000;    // milliseconds
constexpr uint32_t TIMEOUT_BEEP        = 2;

// Semaphores that this thread went on without. Each entry stands for one release that has nothing to release.
static thread_local std::vector<t_Semaphore*> s_notObtained;

void InitSemaphore(t_Semaphore* semaphore, const char* name)
{
    semaphore->name    = name;
    semaphore->type    = NODE_TYPE_SEMAPHORE;
    semaphore->nesting = 0;
    semaphore->owner   = nullptr;
    semaphore->waiting = 0;

    // Two installations never share a lock: the name begins with the installation's key.
    const bool        isNamed  = name && *name;
    const std::string fullName = isNamed ? std::string(_ExecBase.installationKey) + name : "";
    semaphore->mutex           = CreateHostMutex(fullName.c_str());
    if (!semaphore->mutex)
        ENGINE_FAULT("Could not create semaphore");

    const cSemaphoreLock lock(&_ExecBase.tasks);
    AddTail(&_ExecBase.semaphores, semaphore);
}

void FreeSemaphore(t_Semaphore* semaphore)
{
    if (!semaphore->mutex)
    {
        ENGINE_FAULT("Release semaphore failed");
        return;
    }
    {
        const cSemaphoreLock lock(&_ExecBase.tasks);
        SubNode(semaphore);
        semaphore->type = NODE_RELEASED;
    }
    DestroyHostMutex(semaphore->mutex);
    semaphore->mutex = nullptr;
}

static void GoOnWithout(t_Semaphore* semaphore, HostWait result, int32_t error)
{
    s_notObtained.push_back(semaphore);
    if (result == HostWait::Failed)
    {
        ENGINE_FAULT("ObtainSemaphore: Error code %d", error);
        return;
    }
    myprintf(1, "ObtainSemaphore: Timeout %s", semaphore->name ? semaphore->name : "");
    MessageBeep(TIMEOUT_BEEP);
}

// Only who holds the lock writes these two, which the tools read. The lock itself keeps them in order; the thread checker, which
// doesn't know locks with a time limit, learns the order from the nesting.
static void SetOwner(t_Semaphore* semaphore, uint32_t nesting, t_Task* owner)
{
    semaphore->nesting.store(nesting, std::memory_order_release);
    semaphore->owner.store(owner, std::memory_order_relaxed);
}

void ObtainSemaphore(t_Semaphore* semaphore)
{
    // Before the engine's start and after its end there is one thread and no lock.
    if (!semaphore->mutex)
        return;

    int32_t error = 0;
    ++semaphore->waiting;
    const HostWait result = LockHostMutex(semaphore->mutex, LONGEST_WAIT, &error);
    --semaphore->waiting;

    if (result != HostWait::Acquired)
    {
        GoOnWithout(semaphore, result, error);
        return;
    }
    SetOwner(semaphore, semaphore->nesting.load(std::memory_order_acquire) + 1, GetCurrentTask());
}

static bool ForgetNotObtained(t_Semaphore* semaphore)
{
    const auto entry = std::find(s_notObtained.begin(), s_notObtained.end(), semaphore);
    if (entry == s_notObtained.end())
        return false;
    s_notObtained.erase(entry);
    return true;
}

void XReleaseSemaphore(t_Semaphore* semaphore)
{
    if (!semaphore->mutex || ForgetNotObtained(semaphore))
        return;

    const uint32_t nesting = semaphore->nesting.load(std::memory_order_relaxed);
    t_Task* const  owner   = semaphore->owner.load(std::memory_order_relaxed);
    SetOwner(semaphore, nesting - 1, nesting == 1 ? nullptr : owner);

    const int32_t error = UnlockHostMutex(semaphore->mutex);
    if (error != 0)
    {
        SetOwner(semaphore, nesting, owner);
        ENGINE_FAULT("ReleaseSemaphore error %d", error);
    }
}
