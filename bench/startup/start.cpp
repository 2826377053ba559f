// The whole program with its three threads, as a player meets it: to the home page, to the grid, and through a race's first seconds.
// Run it under "xvfb-run -s '-screen 0 1280x720x24 -noreset'" with SDL_VIDEODRIVER=x11: the offscreen driver ends at 1024x768, and a
// display that resets when its last window closes may miss the next run's.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

#include "exec/Platform/main_thread.h"
#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "host/memory/memory.h"
#include "host/settings/settings.h"
#include "host/window/window.h"
#include "intuition/intuition_base.h"
#include "startup/program.h"
#include "support/game_installation.h"

using Clock = std::chrono::steady_clock;

static double SecondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

static std::atomic<bool> hasEnded;

static void WaitFor(const std::function<bool()>& condition)
{
    while (!condition())
    {
        if (hasEnded)
        {
            fputs("The program has ended too early. Is there a display?\n", stderr);
            std::_Exit(EXIT_FAILURE);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

static double ResidentMegabytes()
{
    const std::string status = cOwnInstallation::Read("/proc/self/status");
    return atof(status.c_str() + status.find("VmRSS:") + strlen("VmRSS:")) / 1024;
}

// --- Frames, as the display task shows them

static std::atomic<uint32_t> frames, longestFrame;      // microseconds

static void CountFrames()
{
    const cSemaphoreLock lock(&_ExecBase.display);
    NewHandler(_IntBase.displayHandlers, nullptr, [](t_Handler*)
    {
        longestFrame = std::max<uint32_t>(longestFrame, MainLoop.displayFrameTime);
        ++frames;
    }, "Benchmark", DISPLAY_SCREEN_SAVER);
}

static void WaitForFrames(uint32_t count)
{
    WaitFor([last = frames + count] { return frames >= last; });
}

// Runs the program with the settings of a first start without a graphics card. The player begins once the home page is shown.
static void Play(const std::function<void(Clock::time_point start)>& player)
{
    TuneHostHeap();         // as the program's own main does
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("HVN_SETTINGS", "bench-settings", 0);
    cHostSettings settings("Software\\Pelomir\\Obrenn");
    settings.SetText("Resolution", "1280x720");
    settings.SetNumber("Render Flags", 0);
    settings.Save();

    static const cGameInstallation installation;
    MainLoop.displayFrameTime = 0;
    MainLoop.starting         = 1;
    hasEnded                  = false;
    std::thread thread([&player, start = Clock::now()]
    {
        WaitFor([] { return !MainLoop.starting && MainLoop.displayFrameTime != 0; });
        CountFrames();
        WaitForFrames(1);
        player(start);
        RequestQuit();
    });
    WinMain(("-LOGMODE 0 -PATH " + installation.Path()).c_str());
    CloseHostWindow();
    hasEnded = true;
    thread.join();
}

static void PressStart()
{
    PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    WaitFor([] { return HasGameFlag(GAME_RACE_RUNS); });
    WaitForFrames(1);
}

static void OpenRacePage()
{
    PostKeyMessage(KEY_ENTER, QUALIFIER_KEYBOARD | QUALIFIER_DOWN);
    WaitForFrames(3);
}

static void StartToHomePage(benchmark::State& state)
{
    for (auto _ : state)
        Play([&state](Clock::time_point start)
        {
            state.SetIterationTime(SecondsSince(start));
            state.counters["resident_MB"] = ResidentMegabytes();
        });
}
BENCHMARK(StartToHomePage)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

static void StartToGrid(benchmark::State& state)
{
    for (auto _ : state)
        Play([&state](Clock::time_point)
        {
            OpenRacePage();
            const Clock::time_point pressed = Clock::now();
            PressStart();
            state.SetIterationTime(SecondsSince(pressed));
        });
}
BENCHMARK(StartToGrid)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

// From the last place on the grid, with all others in view.
static void RaceOfEight(benchmark::State& state)
{
    constexpr uint32_t raceTime = 20'000;       // milliseconds
    GameOptions.carsOnAutopilot = 1;
    for (auto _ : state)
        Play([&state](Clock::time_point)
        {
            OpenRacePage();
            PressStart();
            WaitForFrames(2);
            frames = longestFrame = 0;
            const Clock::time_point start = Clock::now();
            WaitFor([] { return _GameBase.race.clock >= raceTime; });
            state.SetIterationTime(SecondsSince(start) / frames);
            state.counters["frames/s"]    = frames / SecondsSince(start);
            state.counters["longest_ms"]  = longestFrame / 1000.0;
            state.counters["resident_MB"] = ResidentMegabytes();
        });
    GameOptions.carsOnAutopilot = 0;
}
BENCHMARK(RaceOfEight)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);
