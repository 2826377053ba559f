// A whole race as the game runs it, with its recording and its sounds' bookkeeping, on one thread and without a picture.
#include <benchmark/benchmark.h>

#include "support/race_scope.h"

// x_real_time: seconds raced for each second taken.
static void ThreeLapsOnRidge(benchmark::State& state)
{
    const auto trucks = static_cast<uint16_t>(state.range(0));
    cRaceScope race({.opponents = static_cast<uint16_t>(trucks - 1), .laps = 3});
    uint32_t   frames = 0;
    for (auto _ : state)
    {
        state.PauseTiming();
        Game_RequestRestart();
        Game_SwitchCarToAutopilot(Game_LocalPlayer(), true);
        state.ResumeTiming();
        for (; !Game_AllCarsOnAutopilot(); ++frames)
            Game_RunControlFrame();
    }
    state.counters["x_real_time"] = benchmark::Counter(frames * double{STEP_TIME}, benchmark::Counter::kIsRate);
}
BENCHMARK(ThreeLapsOnRidge)->ArgName("trucks")->Arg(16)->Arg(8)->Unit(benchmark::kMillisecond)->UseRealTime();
