/*
 * Runs real threads against the engine's semaphores, tasks, background tasks and loading queue.
 * Each test starts the engine first, then waits by making passes like the main loop, because
 * finished background tasks are freed in such a pass. State shared with a thread is atomic,
 * guarded by a semaphore or written by a single worker. Callbacks are plain functions without
 * captures, so what they need is static and is set anew at the start of the test.
 */
#include "exec/Platform/task.h"

#include <gmock/gmock.h>

#include <thread>

#include "exec/Platform/load_queue.h"
#include "exec/Platform/time.h"
#include "exec_context.h"

using testing::ElementsAre;

namespace
{
class Tasks : public cExecTest
{
protected:
    void SetUp() override { ASSERT_TRUE(InitExec(&options)); }

    // As the main loop does it, once a pass.
    template <class Condition>
    static bool PassUntil(Condition condition)
    {
        // Gives up after 5000 passes, so a condition that never comes true fails the test instead
        // of hanging it.
        for (int pass = 0; pass < 5000 && !condition(); ++pass)
        {
            FreeDoneBackgroundTasks();
            Pause(1);
        }
        return condition();
    }
};
}

TEST_F(Tasks, ASemaphoreBelongsToOneThreadAsOftenAsItLikes)
{
    static t_Semaphore semaphore;
    InitSemaphore(&semaphore, "Test");
    int total = 0;

    // Runs in two threads at once. The counter is a plain int, so a semaphore that let both in
    // would lose additions and end below 4000. The second lock by the same thread must not block,
    // and raises the nesting to 2.
    const auto add = [&]
    {
        for (int i = 0; i < 2000; ++i)
        {
            const cSemaphoreLock outer(&semaphore);
            const cSemaphoreLock inner(&semaphore);
            EXPECT_EQ(semaphore.nesting, 2u);
            ++total;
        }
    };
    std::thread other(add);
    add();
    other.join();
    EXPECT_EQ(total, 4000);
    EXPECT_EQ(semaphore.nesting, 0u);

    // Nobody holds the semaphore any more, so this release is an error and brings up one message.
    XReleaseSemaphore(&semaphore);
    EXPECT_EQ(s_boxes.size(), 1u);
    FreeSemaphore(&semaphore);
}

TEST_F(Tasks, ATaskIsListedUntilItIsKilled)
{
    static t_Task            task;
    static std::atomic<bool> stop;
    stop      = false;
    task.name = "Worker";
    ASSERT_TRUE(CreateTask(&task, [](void*) -> uint32_t { while (!stop) Pause(1); return 0; },
                           [](t_Task* killed) -> uintptr_t { return killed->state; }, 0, nullptr, TASK_PRIORITY_NORMAL));
    EXPECT_EQ(FindNode(_ExecBase.taskReady.head, "Worker"), &task);
    EXPECT_EQ(task.state, TASK_RUNNING);
    EXPECT_TRUE(AreTasksAlive());
    // Set before the kill, since the thread leaves its loop only when it sees this flag.
    stop = true;
    // The result is that of the task's own kill callback, which returns the state it finds:
    // TASK_KILLED is already set when it runs. The second call finds nothing to kill and gives 0.
    EXPECT_EQ(KillTask(&task), static_cast<uintptr_t>(TASK_KILLED));
    EXPECT_EQ(KillTask(&task), 0u);
    EXPECT_TRUE(IsListEmpty(&_ExecBase.taskReady));
    EXPECT_TRUE(PassUntil([] { return !AreTasksAlive(); }));
}

TEST_F(Tasks, BackgroundTasksAreFreedWhenDone)
{
    static std::atomic<uintptr_t> sum;
    sum = 0;
    // The tasks may add at the same time, hence the atomic sum: 1 + 2 + ... + 20 = 210.
    for (uintptr_t key = 1; key <= 20; ++key)
        StartBackgroundTask(AllocRecord<t_BackgroundTask>(), key, nullptr, [](uintptr_t own, uint32_t, void*) { sum += own; });
    EXPECT_TRUE(PassUntil([] { return FindBackgroundTask(0) == nullptr; }));
    EXPECT_EQ(sum, 210u);
    EXPECT_TRUE(IsListEmpty(&_ExecBase.taskReady));
}

// Nobody can stop a thread: it keeps its record and its memory, and the next start gets new pools.
TEST_F(Tasks, ATaskThatHangsOutlivesTheEngine)
{
    static std::atomic<bool> stop, wrote;
    stop  = false;
    wrote = false;
    // The block comes from the first engine's memory. The task writes and frees it after that
    // engine was killed and a second one started, so the old memory must still be there.
    StartBackgroundTask(AllocRecord<t_BackgroundTask>(), 1, AllocMem(1000), [](uintptr_t, uint32_t, void* block)
    {
        while (!stop)
            Pause(1);
        memset(block, 1, 1000);
        FreeMem(block);
        wrote = true;
    });
    KillExec();
    options.hostHeap = 0;
    ASSERT_TRUE(InitExec(&options));
    EXPECT_EQ(TotalMemType(MEM_MAIN), options.mainMemory);
    stop = true;
    // Waits for the thread's end too, not just for its last write, so that it does not run on into
    // the next test.
    EXPECT_TRUE(PassUntil([] { return wrote && !AreTasksAlive(); }));
}

// --- The loading queue

namespace
{
// Jobs are numbers carried in the data pointer, and Note records them in the order they ran.
class LoadQueue : public Tasks
{
protected:
    LoadQueue() { s_done.clear(); }
    // The queue is a member of the fixture, so the worker must be gone before that memory is.
    ~LoadQueue() override { KillLoadQueues(); }

    static void Note(void* data) { s_done.push_back(reinterpret_cast<uintptr_t>(data)); }
    static void* Job(uintptr_t number) { return reinterpret_cast<void*>(number); }

    T_LOAD_QUEUE                         queue{};
    inline static std::vector<uintptr_t> s_done;        // only the worker writes, one job at a time
};
}

TEST_F(LoadQueue, RunsJobsInOrderAndSkipsCancelledOnes)
{
    // One of the 32 slots stays free, so 31 jobs fit and the next is refused.
    InitLoadQueue(&queue, 32, nullptr);
    {
        // While this lock is held the worker can take no job, so the queue fills up and job 2 is
        // still waiting when it is cancelled.
        const cSemaphoreLock noneRuns(&queue.semaphore);
        for (uintptr_t job = 1; job < 32; ++job)
            EXPECT_TRUE(AddLoadJob(&queue, Job(job), Note));
        EXPECT_FALSE(AddLoadJob(&queue, Job(32), Note));
        EXPECT_TRUE(CancelLoadJob(&queue, Job(2)));
        EXPECT_FALSE(CancelLoadJob(&queue, Job(99)));
    }
    // Jobs 1 to 3 lie in slots 0 to 2, so index 3 means that they are done with, including the
    // cancelled one.
    EXPECT_TRUE(PassUntil([&] { return queue.readIndex == 3; }));
    KillLoadQueues();
    EXPECT_THAT(s_done, ElementsAre(1, 3));
}

// The main loop may be slow to free the last worker.
TEST_F(LoadQueue, AJobAddedWhileTheWorkerEndsStillRuns)
{
    static T_LOAD_QUEUE* current;
    current = &queue;
    InitLoadQueue(&queue, 4, [] { AddLoadJob(current, Job(2), Note); });
    AddLoadJob(&queue, Job(1), Note);
    // Equal indices alone are not enough: the last job may have been taken but still be running.
    const auto isIdle = [&] { return queue.working == 0 && queue.readIndex == queue.writeIndex; };
    EXPECT_TRUE(PassUntil(isIdle));
    EXPECT_THAT(s_done, ElementsAre(1, 2));

    AddLoadJob(&queue, Job(3), Note);
    EXPECT_TRUE(PassUntil(isIdle));
    EXPECT_THAT(s_done, ElementsAre(1, 2, 3));
}
