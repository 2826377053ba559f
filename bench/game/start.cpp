// What a player waits for: from the program's start to the home page, without the splash screen, and from "Start" to a grid of
// eight. Each run has a fresh program and an installation that has been played before. Run it under xvfb-run.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <optional>

#include "support/game_scope.h"

namespace
{
struct cPlayedInstallation : cGameInstallation
{
    cPlayedInstallation() : cGameInstallation("start") { const cGameScope once(*this, "-TRACK 1", DisplayBackend::Card, MODE); }

    static constexpr char MODE[] = "1280x720x32";
};

void ToTheHomePage(benchmark::State& state)
{
    const cPlayedInstallation installation;
    for (auto _ : state)
    {
        std::optional<cGameScope> game(std::in_place, installation, "", DisplayBackend::Card, installation.MODE);
        state.PauseTiming();
        game.reset();
        state.ResumeTiming();
    }
}

void FromStartToTheGrid(benchmark::State& state)
{
    const cPlayedInstallation installation;
    for (auto _ : state)
    {
        state.PauseTiming();
        std::optional<cGameScope> game(std::in_place, installation, "-NUMAI 7", DisplayBackend::Card, installation.MODE);
        state.ResumeTiming();
        Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false);
        game->Pass();
        state.PauseTiming();
        game.reset();
        state.ResumeTiming();
    }
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["most resident MB"] = static_cast<double>(usage.ru_maxrss) / 1024;
}
}

BENCHMARK(ToTheHomePage)->Iterations(3)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(FromStartToTheGrid)->Iterations(3)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();
