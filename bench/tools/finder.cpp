// From asking for a large folder to its first picture.
#include <benchmark/benchmark.h>

#include "support/interface.h"
#include "support/own_installation.h"
#include "tools/tools.h"

// Times opening a Finder window on a folder of empty files, one interface pass and the message
// that ends the window. The folder is filled, and the applications registered, before the clock
// starts.
static void ShowFolder(benchmark::State& state)
{
    const cOwnInstallation installation("finder_bench");
    std::filesystem::create_directory(installation.Path() + "/many");
    // Stepping by 7919 modulo the prime 100003 gives 20,000 different numbers out of sorted order:
    // 0, 7919, 15838 and so on.
    for (int64_t i = 0; i < state.range(0); ++i)
        installation.Write(installation.Path() + "/many/picture of a truck " + std::to_string(i * 7919 % 100003) + ".tga", "");
    {
        const cInterface interface(installation.Path());
        _InitSessionSystem();
        _InitApplicationSystem();
        RegisterApplication("Finder", OpenFinderWindow, "AppFinderIcons");
        RegisterSessionApplications();
        for (auto _ : state)
        {
            T_CREATE_APPLICATION create{.file = "many"};
            t_Window*            window = RunApplication("Finder", &create);
            interface.Pass();
            SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
        }
        KillApplicationSystem();
        KillSessionSystem();
    }
    std::filesystem::remove_all(installation.Path());
}
BENCHMARK(ShowFolder)->Arg(20'000)->Unit(benchmark::kMillisecond);
