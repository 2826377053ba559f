// From the program entry to the end of the first display pass, and the whole way down again.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdlib>
#include <string>
#include <thread>

#include "exec/Platform/main_thread.h"
#include "startup/program.h"
#include "support/folders.h"

using Clock = std::chrono::steady_clock;

static double SecondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// The second display pass tells how long the first took.
static void StartToFirstPass(benchmark::State& state)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("HVN_SETTINGS", "bench-settings", 0);
    const std::string options = "-LOGMODE 0 -BENCH 1 -PATH " + INSTALLATION_FOLDER;
    for (auto _ : state)
    {
        MainLoop.displayFrameTime     = 0;
        const Clock::time_point start = Clock::now();
        double                  first = 0;
        std::thread             player([&] {
            while (MainLoop.displayFrameTime == 0)
                std::this_thread::sleep_for(std::chrono::microseconds(200));
            first = SecondsSince(start);
            RequestQuit();
        });
        WinMain(options.c_str());
        player.join();
        state.SetIterationTime(first);
        state.counters["stop_ms"] = (SecondsSince(start) - first) * 1000;
    }
}
BENCHMARK(StartToFirstPass)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);
