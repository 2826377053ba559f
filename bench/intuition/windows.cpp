// A screen of 20 full windows, laid out and drawn without a card behind them.
#include <benchmark/benchmark.h>

#include <vector>

#include "support/interface.h"

namespace
{
// Fills an interface with overlapping windows and times the refresh of the display, either alone
// or with the screen layout rebuilt before each one. RunPasses opens the windows, lets a few
// passes go by, counts the vertices of one recorded pass and only then starts the loop. That count
// serves as the number of items for each refresh.
constexpr int32_t WINDOWS = 20;

uint32_t Ignore(t_Window*, uint32_t, uint32_t, void*)
{
    return 0;
}

// A long list with a field below it, beside options and buttons.
void AddGadgets(t_Window* window)
{
    t_Gaget_Handler* gadgets = NewGadgetHandler(window);
    t_gadget*        list    = NewGadget(gadgets, "",
                                         {.x = 8, .y = 8, .type = GADGET_TYPE_LIST_BOX, .base_height = 200, .base_width = 200});
    for (int32_t i = 0; i < 100; ++i)
        NewListEntry(gadgets, "Jumps over the river.tti", {.type = GADGET_TYPE_LIST_BOX, .entry_list = &ListBoxOf(list)->entries});
    // The list starts at 8 and is 200 high, so 216 leaves a gap of 8 below it.
    NewGadget(gadgets, "", {.x = 8, .y = 216, .type = GADGET_TYPE_STRING, .base_width = 200, .max = 31});
    for (int16_t i = 0; i < 8; ++i)
    {
        // Rows are 26 apart and the buttons 20 high, which leaves 6 between them; the last row
        // starts at 190.
        const int16_t y = static_cast<int16_t>(8 + 26 * i);
        NewGadget(gadgets, "Option", {.x = 216, .y = y, .type = GADGET_TYPE_CHECK_BOX});
        NewGadget(gadgets, "Change", {.x = 276, .y = y, .type = GADGET_TYPE_BUTTON, .base_height = 20, .base_width = 60});
    }
}

void OpenFullWindow(int32_t index)
{
    constexpr uint32_t FLAGS = WF_TITLE | WF_BORDER | WF_MOVE | WF_RESIZE | WF_CLOSE | WF_MAXIMISE | WF_MINIMISE;

    // Five columns and four rows: window 7 starts at 320, 150. The steps are smaller than the
    // windows, so neighbours overlap.
    const T_RPOS rect   = {int16_t(index % 5 * 160), int16_t(index / 5 * 150), 350, 280};
    t_Window*    window = NewWindow("Track editor", {.rect = rect, .flags = FLAGS, .message = Ignore});
    T_MENU_HANDLER* strip = NewMenuHandler(window);
    for (const char* title : {"File", "Edit", "View", "Help"})
        NewMenuObject(strip, title, {.icon = -1, .hotKey = title[0]});
    AddGadgets(window);
}

int64_t VerticesOfAPass()
{
    std::vector<T_DEVICE_CALL> calls;
    Device().Record(&calls);
    cInterface::Pass();
    // The device was given the address of a local vector, so recording has to end before this
    // function returns.
    Device().Record(nullptr);
    int64_t bytes = 0;
    for (const T_DEVICE_CALL& call : calls)
        bytes += static_cast<int64_t>(call.vertices.size());
    return bytes / static_cast<int64_t>(sizeof(T_TEX_VERTEX));
}

void RunPasses(benchmark::State& state, bool layout)
{
    cInterface interface(INSTALLATION_FOLDER);
    for (int32_t i = 0; i < WINDOWS; ++i)
        OpenFullWindow(i);
    // Comes before the count and the loop, so that work left over from opening the windows falls
    // into neither.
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
