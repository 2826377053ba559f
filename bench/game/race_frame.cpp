// A frame of a race of eight on a circuit with a new player's settings, from each of his cameras: a control tick and a display pass.
// With the Null back end that is the engine's own work. Run it under xvfb-run: the offscreen driver ends at 1024x768.
#include <benchmark/benchmark.h>

#include <chrono>

#include "host/memory/memory.h"
#include "support/game_scope.h"

static void RaceFrame(benchmark::State& state, DisplayBackend backend, const char* camera, std::string track)
{
    using Clock = std::chrono::steady_clock;
    TuneHostHeap();         // as the program does
    const cGameInstallation installation("race_frame");
    cGameScope              game(installation, "-TRACK " + track + " -CAR 1 -NUMAI 7 -LAPS 9 -NOCHECKPOINT", backend, "1280x720x32");
    T_PLAYER*               player = Game_LocalPlayer();
    AllocString(&player->camera, camera);
    Game_ResetViewCamera(_GameBase.views.handlers[0], player);
    Game_SwitchCarToAutopilot(player, false);

    // From the grid on, where all others are in view and everything is drawn for the first time.
    Clock::duration longest = {};
    for (auto _ : state)
    {
        const Clock::time_point start = Clock::now();
        game.Pass();
        longest = std::max(longest, Clock::now() - start);
    }
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
    state.counters["longest ms"] = std::chrono::duration<double, std::milli>(longest).count();
}

constexpr int FRAMES = 900;

#define RACE_FRAME(name, ...) \
    BENCHMARK_CAPTURE(RaceFrame, name, __VA_ARGS__)->Iterations(FRAMES)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()

RACE_FRAME(EngineAlone, DisplayBackend::Null, "FollowNear", "1");
RACE_FRAME(Driver, DisplayBackend::Card, "Pilot", "1");
RACE_FRAME(Chase, DisplayBackend::Card, "FollowNear", "1");
RACE_FRAME(EngineAloneOnTarn, DisplayBackend::Null, "FollowNear", "2");
RACE_FRAME(ChaseOnTarn, DisplayBackend::Card, "FollowNear", "2");
RACE_FRAME(ChaseOnFirn, DisplayBackend::Card, "FollowNear", "3");
