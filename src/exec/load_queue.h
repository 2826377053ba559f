// Jobs that run one after the other on a background task.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/task.h"

struct T_LOAD_JOB
{
    void* data;
    void (*function)(void* data);       // null: cancelled
};

struct T_LOAD_QUEUE
{
    t_Semaphore           semaphore;    // "BackgroundLoading"
    bool                  ready;        // the semaphore exists
    T_LOAD_JOB*           jobs;         // a ring of capacity entries, owned
    std::atomic<uint32_t> readIndex;
    std::atomic<uint32_t> writeIndex;
    uint32_t              capacity;     // one more than the jobs it holds
    void (*done)();                     // called once when the queue has run empty
};

void InitLoadQueue(T_LOAD_QUEUE* queue, uint32_t capacity, void (*done)());
bool AddLoadJob(T_LOAD_QUEUE* queue, void* data, void (*function)(void* data));     // false when full
bool CancelLoadJob(T_LOAD_QUEUE* queue, void* data);
void KillLoadQueues();      // empties every queue and waits (bounded) for the worker
