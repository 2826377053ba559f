// A screen of 20 full windows, laid out and drawn without a card behind them.
#include <benchmark/benchmark.h>

#include <vector>

#include "../../tests/intuition/interface.h"

namespace
{
constexpr int32_t WINDOWS = 20;

uint32_t Ignore(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

// Lines of text that fill the user area, as a list would.
void DrawText(t_Handler* part)
{
    const T_RPOS& user = static_cast<t_Window*>(part->userData)->user;
    ClipWindow(user.x, user.y, user.x + user.w, user.y + user.h);
    _FontBase.activeFont = _IntBase.prefs.gadgetFont;
    SetConsoleColour(SchemeColour(COLOUR_WORK_TEXT));
    for (int32_t y = 0; y < user.h; y += GetActiveFontHeight())
    {
        SetConsoleXY(user.x + 2, user.y + y);
        Print("Resources\\Tracks\\Jumps over the river %d.tti", y);
    }
}

void OpenFullWindow(int32_t index)
{
    constexpr uint32_t FLAGS = WF_TITLE | WF_BORDER | WF_MOVE | WF_RESIZE | WF_CLOSE | WF_MAXIMISE | WF_MINIMISE;

    const T_RPOS rect   = {int16_t(index % 5 * 160), int16_t(index / 5 * 150), 350, 280};
    t_Window*    window = NewWindow("Track editor", {.rect = rect, .flags = FLAGS, .message = Ignore});
    T_MENU_HANDLER* strip = NewMenuHandler(window);
    for (const char* title : {"File", "Edit", "View", "Help"})
        NewMenuObject(strip, title, {.icon = -1, .hotKey = title[0]});
    NewHandler(&window->parts, nullptr, DrawText, "text", 0, sizeof(t_Handler), window);
}

int64_t VerticesOfAPass()
{
    std::vector<T_DEVICE_CALL> calls;
    Device().Record(&calls);
    cInterface::Pass();
    Device().Record(nullptr);
    int64_t bytes = 0;
    for (const T_DEVICE_CALL& call : calls)
        bytes += static_cast<int64_t>(call.vertices.size());
    return bytes / static_cast<int64_t>(sizeof(T_TEX_VERTEX));
}

void RunPasses(benchmark::State& state, bool layout)
{
    cInterface interface(HVN_INSTALLATION);
    for (int32_t i = 0; i < WINDOWS; ++i)
        OpenFullWindow(i);
    cInterface::Pass(3);
    const int64_t vertices = VerticesOfAPass();
    for (auto _ : state)
    {
        if (layout)
            RebuildScreenLayout();
        RefreshDisplay();
    }
    state.SetItemsProcessed(state.iterations() * vertices);
    state.counters["vertices"] = static_cast<double>(vertices);
}

void Drawn(benchmark::State& state)
{
    RunPasses(state, false);
}

void LaidOutAndDrawn(benchmark::State& state)
{
    RunPasses(state, true);
}
}

BENCHMARK(Drawn);
BENCHMARK(LaidOutAndDrawn);
