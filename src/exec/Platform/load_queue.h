// Jobs that run one after the other on a background task.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/Platform/task.h"

struct T_LOAD_JOB
{
    void* data;
    void (*function)(void* data);       // null: cancelled
};

// Zero bytes are a queue that gets its ring with the first job. One thread adds jobs.
struct T_LOAD_QUEUE
{
    t_Semaphore           semaphore;    // "BackgroundLoading": held while a job runs
    bool                  ready;        // the semaphore exists
    T_LOAD_JOB*           jobs;         // a ring of capacity entries, owned
    std::atomic<uint32_t> readIndex;
    std::atomic<uint32_t> writeIndex;
    uint32_t              capacity;     // one more than the jobs it holds
    void (*done)();                     // called once when the queue has run empty
    std::atomic<uint32_t> working;      // a background task serves the queue
    std::atomic<uint32_t> stopping;
    T_LOAD_QUEUE*         nextReady;    // of all queues with a semaphore
};

void InitLoadQueue(T_LOAD_QUEUE* queue, uint32_t capacity, void (*done)());
bool AddLoadJob(T_LOAD_QUEUE* queue, void* data, void (*function)(void* data));     // false when full
bool CancelLoadJob(T_LOAD_QUEUE* queue, void* data);
void KillLoadQueues();      // empties every queue and waits (bounded) for its worker
