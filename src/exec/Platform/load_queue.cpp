/*
 * Runs jobs in order on a background task that lives only while there is work. AddLoadJob puts a
 * job into the ring and makes sure of a worker; the worker takes jobs out, runs each under the
 * queue's semaphore and reports once when the ring is empty. Whoever turns the working flag from 0
 * to 1 has to see to the worker, which keeps it to one a queue. Queues with a semaphore are linked
 * in a list, through which KillLoadQueues ends them.
 */
#include "exec/Platform/load_queue.h"

#include <utility>

#include "exec/Platform/time.h"
#include "exec/memory/memory.h"
#include "host/threads/clock.h"

constexpr uintptr_t WORKER_KEY       = 0x100000;
constexpr uint32_t  DEFAULT_CAPACITY = 32;
constexpr uint32_t  REST_AFTER_JOB   = 200;         // milliseconds; leaves the processor to the race

static T_LOAD_QUEUE* s_readyQueues;

static uint32_t NextIndex(const T_LOAD_QUEUE* queue, uint32_t index)
{
    return index + 1 < queue->capacity ? index + 1 : 0;
}

// A stopping queue counts as empty, so its waiting jobs are never run.
static bool HasJobs(const T_LOAD_QUEUE* queue)
{
    return queue->readIndex != queue->writeIndex && !queue->stopping;
}

// --- The worker

// The job leaves the ring before it runs: the ring may be replaced by someone who got tired of waiting.
static void RunNextJob(T_LOAD_QUEUE* queue)
{
    const cSemaphoreLock lock(&queue->semaphore);
    // Asked again under the lock, since InitLoadQueue may have emptied the ring after the worker's
    // look.
    if (!HasJobs(queue))
        return;
    const T_LOAD_JOB job = queue->jobs[queue->readIndex];
    queue->readIndex     = NextIndex(queue, queue->readIndex);
    // A cancelled job has no function but still takes its turn.
    if (job.function)
        job.function(job.data);
}

static void ReportDone(T_LOAD_QUEUE* queue)
{
    void (*done)() = nullptr;
    {
        const cSemaphoreLock lock(&queue->semaphore);
        // The swap leaves null behind, so done is called once for each InitLoadQueue that sets it.
        // The call itself comes after the lock is released.
        if (!HasJobs(queue) && !queue->stopping)
            std::swap(done, queue->done);
    }
    if (done)
        done();
}

static void LoadQueueWorker(uintptr_t, uint32_t, void* data)
{
    T_LOAD_QUEUE* queue = static_cast<T_LOAD_QUEUE*>(data);
    do
    {
        while (HasJobs(queue))
        {
            RunNextJob(queue);
            Pause(REST_AFTER_JOB);
        }
        ReportDone(queue);
        // Cleared before the last look at the ring: a job added later finds 0 and starts a worker
        // itself. If both see the job, the exchange lets only one of them go on.
        queue->working = 0;

        // A job added up to here found a worker and started none.
    } while (HasJobs(queue) && queue->working.exchange(1) == 0);
}

static bool StartWorker(T_LOAD_QUEUE* queue)
{
    if (queue->working.exchange(1) != 0)
        return true;
    t_BackgroundTask* task = AllocRecord<t_BackgroundTask>();
    if (task && StartBackgroundTask(task, WORKER_KEY, queue, LoadQueueWorker))
        return true;
    // Lets the next job try again. The record needs no freeing here, as StartBackgroundTask frees
    // it when it fails.
    queue->working = 0;
    return false;
}

// --- The caller's side

void InitLoadQueue(T_LOAD_QUEUE* queue, uint32_t capacity, void (*done)())
{
    if (!queue->ready)
    {
        InitSemaphore(&queue->semaphore, "BackgroundLoading");
        queue->ready     = true;
        queue->nextReady = s_readyQueues;
        s_readyQueues    = queue;
    }

    // Waits for a running job, up to the semaphore's time limit. Jobs still in the old ring are
    // dropped.
    const cSemaphoreLock lock(&queue->semaphore);
    if (queue->jobs)
        FreeMem(queue->jobs);
    queue->jobs       = static_cast<T_LOAD_JOB*>(AllocMemC(capacity * sizeof(T_LOAD_JOB)));
    queue->capacity   = queue->jobs ? capacity : 0;
    queue->readIndex  = 0;
    queue->writeIndex = 0;
    queue->stopping   = 0;
    queue->done       = done;
}

bool AddLoadJob(T_LOAD_QUEUE* queue, void* data, void (*function)(void* data))
{
    if (!queue->jobs)
        InitLoadQueue(queue, DEFAULT_CAPACITY, queue->done);

    const uint32_t index = queue->writeIndex;
    const uint32_t next  = NextIndex(queue, index);
    // One entry stays free, because equal indices mean empty: a ring of 32 holds 31 jobs.
    if (!queue->jobs || next == queue->readIndex)
        return false;

    // The entry must be complete before writeIndex shows it to the worker.
    queue->jobs[index] = {data, function};
    queue->writeIndex  = next;
    if (StartWorker(queue))
        return true;
    // Without a worker nobody has taken the job, so it can be withdrawn.
    queue->writeIndex = index;
    return false;
}

bool CancelLoadJob(T_LOAD_QUEUE* queue, void* data)
{
    if (!queue->jobs)
        return false;

    // The lock makes the caller wait for a running job, which has left the ring and isn't found.
    // Waiting jobs with this data are blanked in place, so the others keep their order.
    const cSemaphoreLock lock(&queue->semaphore);
    bool                 found = false;
    for (uint32_t i = queue->readIndex; i != queue->writeIndex; i = NextIndex(queue, i))
    {
        if (queue->jobs[i].data == data)
        {
            queue->jobs[i] = {};
            found          = true;
        }
    }
    return found;
}

static bool WaitForWorker(const T_LOAD_QUEUE* queue)
{
    constexpr uint32_t LONGEST_WAIT = 60'000;       // milliseconds; a busy machine may be loading a truck
    const uint32_t     start        = GetHostMilliseconds();
    // The unsigned difference stays right when the millisecond counter wraps.
    while (queue->working != 0 && GetHostMilliseconds() - start < LONGEST_WAIT)
        Pause(1);
    return queue->working == 0;
}

void KillLoadQueues()
{
    while (T_LOAD_QUEUE* queue = s_readyQueues)
    {
        s_readyQueues   = queue->nextReady;
        queue->stopping = 1;

        // A worker that hangs in its job keeps what it uses.
        if (!WaitForWorker(queue))
            continue;
        FreeSemaphore(&queue->semaphore);
        if (queue->jobs)
            FreeMem(queue->jobs);
        queue->jobs  = nullptr;
        queue->done  = nullptr;
        // The queue can be set up again; InitLoadQueue then clears stopping.
        queue->ready = false;
    }
}
