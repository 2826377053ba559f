// Shapes, textures and letters queued and flushed, without a card behind them.
#include <benchmark/benchmark.h>

#include <string>

#include "support/screen_scope.h"

namespace
{
constexpr int SHAPES = 10000;       // a frame, as the next
constexpr int TEXTS = 200;

// The 2D layer on the built installation, for the length of the program.
struct T_SCREEN
{
    cExecScope   exec;
    cScreenScope screen{DisplayBackend::Null, "640x480x32"};

    T_SCREEN()
    {
        _FontBase.activeFont = OpenResourceAs<T_FONT>(&_FontBase.fonts, "MS Sans Serif8", RES_OWN_NAME | RES_ACTIVATE);
        SetFontMode(0);
    }
};

T_TEXTURE* MakeIcon()
{
    const auto white = [](T_FCOLOUR* out, void*, float, float) { *out = {1, 1, 1, 1}; };
    return CreateProceduralTexture("icon", MODE_ARGB_8888, 16, 16, white, nullptr);
}

// Queues a frame's worth and flushes it, as the interface does.
template <class Queue>
void RunFrames(benchmark::State& state, int count, Queue queue)
{
    static T_SCREEN screen;
    for (auto _ : state)
    {
        for (int i = 0; i < count; ++i)
            queue(i % 600, i % 440);
        FlushDrawBuffers(nullptr, nullptr, true);
    }
}

void Rectangles(benchmark::State& state)
{
    RunFrames(state, SHAPES, [](int x, int y) { DrawRectangle(x, y, 20, 10, 0xFF8080FF); });
    state.SetItemsProcessed(state.iterations() * SHAPES);
}

void TexturedQuads(benchmark::State& state)
{
    T_TEXTURE* icon = nullptr;
    RunFrames(state, SHAPES, [&](int x, int y) { DrawTexture(icon ? icon : icon = MakeIcon(), float(x), float(y)); });
    state.SetItemsProcessed(state.iterations() * SHAPES);
    RemoveResource(icon);
}

void Glyphs(benchmark::State& state)
{
    const std::string text = "The quick brown fox jumps over the lazy dog";
    RunFrames(state, TEXTS, [&](int x, int y)
    {
        SetConsoleXY(x / 2, y);
        Print("%s", text.c_str());
    });
    state.SetItemsProcessed(state.iterations() * TEXTS * int64_t(text.size()));
}

BENCHMARK(Rectangles)->Unit(benchmark::kMicrosecond);
BENCHMARK(TexturedQuads)->Unit(benchmark::kMicrosecond);
BENCHMARK(Glyphs)->Unit(benchmark::kMicrosecond);
}
