// A frame of a race of eight on Ridge with a new player's settings, from each of his cameras: a control tick and a display pass.
// With the Null back end that is the engine's own work. Run it under xvfb-run: the offscreen driver ends at 1024x768.
#include <benchmark/benchmark.h>

#include <chrono>

#include "support/game_scope.h"

static void RaceFrame(benchmark::State& state, DisplayBackend backend, const char* camera)
{
    using Clock = std::chrono::steady_clock;
    const cGameInstallation installation("race_frame");
    cGameScope              game(installation, "-TRACK 1 -CAR 1 -NUMAI 7 -LAPS 9 -NOCHECKPOINT", backend, "1280x720x32");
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

#define RACE_FRAME(name, backend, camera) \
    BENCHMARK_CAPTURE(RaceFrame, name, backend, camera)->Iterations(FRAMES)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()

RACE_FRAME(EngineAlone, DisplayBackend::Null, "FollowNear");
RACE_FRAME(Driver, DisplayBackend::Card, "Pilot");
RACE_FRAME(Chase, DisplayBackend::Card, "FollowNear");
