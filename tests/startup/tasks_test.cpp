#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "exec/Platform/main_thread.h"
#include "exec/hooks.h"
#include "startup/main_loop.h"

TEST(TaskProcessors, EachTaskGetsItsOwnWhileThereAreEnough)
{
    const struct
    {
        uint64_t allowed;
        uint32_t count;
        uint64_t main, control, display;
    } cases[] = {
        {0b1, 1, 0, 0, 0},          {0b11, 2, 0b1, 0b10, 0b1},      {0b1111, 4, 0b1, 0b10, 0b100},
        {0b1010100, 3, 0b100, 0b10000, 0b1000000}, {0b1111, 1, 0, 0, 0}, {0b1, 4, 0, 0, 0},
    };
    for (const auto& test : cases)
    {
        const T_TASK_PROCESSORS chosen = ChooseTaskProcessors(test.allowed, test.count);
        EXPECT_EQ(chosen.main, test.main) << test.allowed;
        EXPECT_EQ(chosen.control, test.control) << test.allowed;
        EXPECT_EQ(chosen.display, test.display) << test.allowed;
    }
}

// A race clock counts passes: whatever a pass takes, 1000 passes take 16 seconds.
TEST(PassGrid, PassesKeepTheirPeriod)
{
    constexpr uint32_t PERIOD = 16'000;
    uint32_t           now    = 0xFFFF0000;         // the clock wraps on the way
    const uint32_t     start  = now;
    T_PASS_GRID        grid{now};
    for (uint32_t pass = 0; pass < 1000; ++pass)
    {
        now += 700 + pass % 19 * 1000;              // up to 18.7 ms, less than 16 on average
        now += GetPassDelay(&grid, now, PERIOD);
    }
    EXPECT_EQ(now - start, 1000 * PERIOD);

    // After a stop of a second or 40 minutes the next passes follow at their usual distance, not one on the heels of the other.
    for (const uint32_t stop : {1'000'000u, 2'400'000'000u})
    {
        now += stop;
        EXPECT_EQ(GetPassDelay(&grid, now, PERIOD), 0u);
        EXPECT_EQ(GetPassDelay(&grid, now, PERIOD), PERIOD);
    }
}

TEST(MainThreadRequests, RunOnTheMainThreadWhoeverAsks)
{
    static std::atomic<int> resets;
    resets                = 0;
    const auto before     = DeviceRequests;
    DeviceRequests.reset  = [](int32_t screen) { return IsMainThread() ? ++resets, screen + 10 : -2; };
    DeviceRequests.test   = [] { return IsMainThread() ? 7 : -2; };
    MainLoop.starting     = 0;

    EXPECT_EQ(RequestDeviceReset(1), 11);       // on the main thread itself: at once
    std::atomic<int> done = 0;
    const auto ask = [&done]
    {
        for (int32_t screen = 0; screen < 20; ++screen)
            EXPECT_EQ(RequestDeviceReset(screen), screen + 10);
        EXPECT_EQ(RequestDeviceTest(), 7);
        ++done;
    };
    std::thread display(ask), control(ask);
    while (done < 2)
        ServeMainThreadRequests();
    display.join();
    control.join();
    EXPECT_EQ(resets, 41);
    DeviceRequests = before;
}
