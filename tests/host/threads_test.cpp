/*
 * Exercises the host layer's threads, mutexes and clock with real threads and short waits. One
 * helper runs a callable on a second thread and joins it before it returns, so a lambda may
 * capture a test's locals and its effects are complete on the next line. Another helper tries a
 * mutex with a short timeout, so contention shows up as a result and not as a hang.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <cerrno>

#include "host/files/files.h"
#include "host/threads/clock.h"
#include "host/threads/threads.h"

namespace
{
// Runs the function on a thread of its own and waits for it.
template <class F>
void OnAnotherThread(F function)
{
    // Only a lambda without captures converts to a plain function pointer, so the callable travels
    // as the untyped parameter. That points into this stack frame, which is why the join must come
    // before the return.
    T_HOST_THREAD* thread = StartHostThread(
        [](void* parameter) -> uint32_t
        {
            (*static_cast<F*>(parameter))();
            return 0;
        },
        &function, 0, 0);
    ASSERT_TRUE(thread);
    EXPECT_TRUE(JoinHostThread(thread, 20'000));
    ReleaseHostThread(thread);
}

HostWait TryLock(T_HOST_MUTEX* mutex)
{
    int32_t error;
    return LockHostMutex(mutex, 20, &error);
}
}

TEST(HostThreads, NewThreadInheritsTheCurrentFolder)
{
    const std::string before = GetCurrentFolder();
    ASSERT_TRUE(SetCurrentFolder("C:\\"));
    OnAnotherThread(
        []
        {
            EXPECT_EQ(GetCurrentFolder(), "C:\\");
            // A relative change that only this thread may notice: the starter still has to see
            // "C:\" after the join.
            SetCurrentFolder("usr");
        });
    EXPECT_EQ(GetCurrentFolder(), "C:\\");
    SetCurrentFolder(before.c_str());
}

TEST(HostThreads, JoinGivesUpOnARunningThread)
{
    // Static, because a lambda without captures can't reach a local. It is cleared again below
    // since a repeated run in the same process would find it true.
    static std::atomic<bool> end;
    end                   = false;
    T_HOST_THREAD* thread = StartHostThread(
        [](void*) -> uint32_t
        {
            while (!end)
                HostSleep(1);
            return 0;
        },
        nullptr, 32 * 1024, -1);
    ASSERT_TRUE(thread);
    // A join that times out must leave the handle usable, as the same one is joined again once the
    // flag is set.
    EXPECT_FALSE(JoinHostThread(thread, 5));
    end = true;
    EXPECT_TRUE(JoinHostThread(thread, 20'000));
    ReleaseHostThread(thread);
}

// Pinning the main thread must not drag every later thread onto its processor.
TEST(HostThreads, PinningIsNotInherited)
{
    T_HOST_THREAD* self   = CurrentHostThread(0);
    const uint64_t all    = GetHostProcessMask();
    // In two's complement this keeps just the lowest set bit: 1100 & -1100 is 0100.
    const uint64_t lowest = all & -all;
    SetHostThreadMask(self, lowest);
    EXPECT_EQ(GetHostThreadMask(self), lowest);
    OnAnotherThread(
        [all]
        {
            T_HOST_THREAD* thread = CurrentHostThread(0);
            EXPECT_EQ(GetHostThreadMask(thread), all);
            ReleaseHostThread(thread);
        });
    SetHostThreadMask(self, all);
    ReleaseHostThread(self);
}

TEST(HostMutex, OwnerTakesItAgainOthersTimeOut)
{
    T_HOST_MUTEX* mutex = CreateHostMutex(nullptr);
    EXPECT_EQ(TryLock(mutex), HostWait::Acquired);
    EXPECT_EQ(TryLock(mutex), HostWait::Acquired);
    // Two locks need two unlocks. After this first one the owner still holds the mutex once, so
    // the other thread times out.
    EXPECT_EQ(UnlockHostMutex(mutex), 0);
    OnAnotherThread(
        [mutex]
        {
            EXPECT_EQ(TryLock(mutex), HostWait::TimedOut);
            EXPECT_EQ(UnlockHostMutex(mutex), EPERM);
        });
    EXPECT_EQ(UnlockHostMutex(mutex), 0);
    EXPECT_EQ(UnlockHostMutex(mutex), EPERM);
    DestroyHostMutex(mutex);
}

TEST(HostMutex, SurvivesAnOwnerThatEnded)
{
    T_HOST_MUTEX* mutex = CreateHostMutex("");
    // The thread ends without unlocking; the next attempt must get the mutex and not time out.
    OnAnotherThread([mutex] { TryLock(mutex); });
    EXPECT_EQ(TryLock(mutex), HostWait::Acquired);
    EXPECT_EQ(UnlockHostMutex(mutex), 0);
    DestroyHostMutex(mutex);
}

TEST(HostMutex, EqualNamesAreOneMutex)
{
    T_HOST_MUTEX* first  = CreateHostMutex("Display");
    T_HOST_MUTEX* second = CreateHostMutex("Display");
    T_HOST_MUTEX* other  = CreateHostMutex("Control");
    EXPECT_EQ(first, second);
    EXPECT_NE(first, other);
    // Equal names gave one pointer, so each creation needs its own destroy, and the mutex has to
    // outlive the first.
    DestroyHostMutex(first);
    EXPECT_EQ(TryLock(second), HostWait::Acquired);
    EXPECT_EQ(UnlockHostMutex(second), 0);
    DestroyHostMutex(second);
    DestroyHostMutex(other);
}

TEST(HostClock, CounterAndMillisecondsShareTheirOrigin)
{
    const uint64_t counter      = GetHostCounter();
    const uint32_t milliseconds = GetHostMilliseconds();
    const uint64_t later        = GetHostCounter();
    // The counter runs in steps of 100 ns, so 25,000 of them are 2 ms. The readings before and
    // after bracket the middle one, which holds only if both clocks start at the same moment.
    EXPECT_GE(milliseconds, counter / 10'000);
    EXPECT_LE(milliseconds, later / 10'000);
    EXPECT_GT(milliseconds, 0u);
}
