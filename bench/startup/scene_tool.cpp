// The scene tool with Ridge on a screen of 1024 x 768: a frame while one viewport is turned, and one in which nothing changes.
#include <benchmark/benchmark.h>

#include "plugins/dovrik/items.h"
#include "support/tool_desk.h"

namespace
{
class cRidgeInTheTool
{
public:
    cRidgeInTheTool()
    {
        tool = desk.Start("Dovrik", m_installation.EnginePath("HVN/Resources/Scenes/Ridge/Ridge.vsf"));
        view = FindWindowInList(&tool->children, "View");
        desk.Choose(view, ITEM_PERSPECTIVE_VIEW);
    }

    // Reading a pixel waits until the frame is really drawn.
    void Frame() const
    {
        desk.Pass();
        benchmark::DoNotOptimize(ReadPixel(0, 0));
    }

private:
    const cToolInstallation m_installation{"scene_tool"};

public:
    const cToolDesk desk{m_installation, DisplayBackend::Card};
    t_Window*       tool;
    t_Window*       view;
};

// The argument: notches of the wheel towards the track.
void TurningOneViewport(benchmark::State& state)
{
    const cRidgeInTheTool ridge;
    constexpr int16_t     x = 500, y = 300;
    for (int64_t notch = 0; notch < state.range(0); ++notch)
        ridge.desk.Mouse(ACT_WHEEL_UP, x, y);
    ridge.desk.Mouse(ACT_LMOUSE_DOWN, x, y);
    for (auto _ : state)
    {
        SetHostMousePosition(x + 20, y);
        ridge.Frame();
    }
    state.counters["frames"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(TurningOneViewport)->Arg(0)->Arg(20)->Unit(benchmark::kMillisecond)->Iterations(100)->MeasureProcessCPUTime()->UseRealTime();

// The argument: 1 with Ridge in four viewports, 0 with the same window empty.
void NothingChanges(benchmark::State& state)
{
    const cRidgeInTheTool ridge;
    if (state.range(0) == 0)
        ridge.desk.Choose(ridge.tool, ITEM_RESET);
    ridge.desk.Choose(ridge.tool, ITEM_MAXIMISE);
    ridge.desk.Pass(3);
    for (auto _ : state)
        ridge.Frame();
}
BENCHMARK(NothingChanges)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(100)->MeasureProcessCPUTime()->UseRealTime();
}
