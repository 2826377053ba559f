// A skin with motif, grain and 50 stickers: composing, baking, and whole frames while a sticker is dragged.
// Run it under xvfb-run: the offscreen driver ends at 1024x768.
#include <benchmark/benchmark.h>

#include "editors/skin/sticker_edit.h"
#include "picasso/display/frame.h"
#include "skins/paint_shop.h"

namespace
{
// Opens the paint shop with a new skin that has a motif, a grain and 50 mirrored stickers. Each
// benchmark builds such a truck before its timed loop and then works on the shared SkinTool:
// composing the skin, saving it, or running frames with the pointer moving, with or without a
// sticker held.
class cPaintedTruck : public cPaintShop
{
public:
    cPaintedTruck() : cPaintShop(DisplayBackend::Card, "1280x720x32")
    {
        Paint(NewSkin("Mine"), PAGE_STICKERS);
        SetSkinMotif(SkinTool->skin, "Slash.png");
        SetSkinGrain(SkinTool->skin, "Carbon.png");
        for (size_t i = 0; i < 50; ++i)
        {
            // Starts over when there are fewer than 50 pictures; the list must not be empty.
            const T_PICTURE_ITEM& item  = SkinTool->sticker_items[i % SkinTool->sticker_items.size()];
            // Five columns and ten rows: sticker 13 lies at (430, 300).
            const fvector2        point = {100.0f + static_cast<float>(i % 5 * 110), 100.0f + static_cast<float>(i / 5 * 100)};
            DropSticker(SkinTool->skin, item.file.c_str(), point)->stickerFlags = STICKER_MIRROR_H;
        }
        SkinToolApplyChange();
        game.Pass();
    }
};

void Compose(benchmark::State& state)
{
    const cPaintedTruck truck;
    for (auto _ : state)
    {
        // Makes each pass compose the picture anew.
        SkinTool->composer->ForgetPicture();
        SkinTool->composer->BuildSkin(SkinTool->skin);
        benchmark::DoNotOptimize(ReadPixel(0, 0));      // waits for the card
        SwapScreenBuffers();
    }
}

void BakeAndStore(benchmark::State& state)
{
    const cPaintedTruck truck;
    for (auto _ : state)
        SaveEditedSkin();
}

void Frames(benchmark::State& state, bool drags)
{
    const cPaintedTruck truck;
    // Sticker 17 was dropped at exactly (320, 400), so pressing the button there takes hold of it.
    const T_POINT       door = truck.Showing({320, 400});
    if (drags)
        truck.game.Mouse(ACT_LMOUSE_DOWN, door.x, door.y);
    int32_t frame = 0;
    // The pointer moves in every frame but stays within 20 pixels of the start, jumping back after
    // 19.
    for (auto _ : state)
        truck.game.MoveMouse(door.x + ++frame % 20, door.y);
    // Without this check, a press that missed the sticker would pass for a fast drag.
    if (drags && !SkinTool->hasOpenStep)
        state.SkipWithError("no sticker was dragged");
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
}

BENCHMARK(Compose)->Unit(benchmark::kMillisecond)->Iterations(10)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK(BakeAndStore)->Unit(benchmark::kMillisecond)->Iterations(3)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(Frames, still, false)->Unit(benchmark::kMillisecond)->Iterations(60)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_CAPTURE(Frames, dragging, true)->Unit(benchmark::kMillisecond)->Iterations(60)->MeasureProcessCPUTime()->UseRealTime();
