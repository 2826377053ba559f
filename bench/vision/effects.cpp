// What each effect adds to a frame of a small scene at 1024 x 768, and how many particles a control period can move.
#include <benchmark/benchmark.h>

#include "picasso/display/device.h"
#include "support/effect_scenes.h"
#include "support/engine.h"

namespace
{
// Draws small scenes repeatedly with one setting changed at a time, and separately moves a fixed
// crowd of particles. The plain case is the baseline from which the cost of an effect or a shadow
// mode can be read. Cases on the card read a pixel back after every frame, so the time includes
// the card's work, while those on the Null backend time the engine alone.
constexpr char SCREEN[] = "1024x768x32";

// Reading a pixel waits for the card.
void WaitForCard()
{
    // One pixel is enough: its value is dropped, and only the wait for the finished back buffer
    // matters.
    uint32_t pixel;
    ReadRegion(&pixel, 0, 0, 1, 1, BUFFER_BACK);
}

void DrawWithEffects(benchmark::State& state, uint32_t effects, int32_t shadows, DisplayBackend backend)
{
    // The last argument 0 keeps a driver that the caller has already chosen in the environment.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    cEngine    engine({.screen = SCREEN, .backend = backend});
    cRoadScene road;
    // A fixed sixtieth of a second, in microseconds, so the frame time that the engine sees
    // doesn't depend on how fast the benchmark runs.
    MainLoop.displayFrameTime = 16667;
    SetBloomParams(&_VisionBase.postProcess, 0.7f, 0.5f, 0.3f, 0.75f);
    SetShadowMode(road.scene, shadows, 512);
    for (auto _ : state)
    {
        DrawFrame(road.scene, road.camera, effects);
        if (backend == DisplayBackend::Card)
            WaitForCard();
    }
}

void DrawMirrors(benchmark::State& state, int32_t mode)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    cEngine      engine({.screen = SCREEN});
    cMirrorScene room;
    SetEnvMapMode(room.scene, mode, 256);
    for (auto _ : state)
    {
        DrawFrame(room.scene, room.camera);
        WaitForCard();
    }
}

void MoveParticles(benchmark::State& state)
{
    cEngine           engine({.backend = DisplayBackend::Null});
    cSampleScene      scene;
    t_List            systems;
    const fvector     place = {};
    _ExecBase.controlTaskPeriod = 16;
    InitList(&systems, "Bench", DestroyParticuleBase, 0);
    t_Particule_base* smoke = NewParticuleBase(&systems, "Smoke");
    smoke->texture = CreateTextureFromColour(MODE_ARGB_8888, 255, 255, 255, 255);
    smoke->particles = 10;
    // The particles are emitted just once, before the clock starts, so they must outlive all the
    // iterations.
    smoke->lifetime = 1.0e6f;
    smoke->colourStates = 3;
    // Each burst counts as 10 particles: an argument of 1000 makes 100 bursts. Arguments should be
    // multiples of 10, as the division drops a remainder that SetItemsProcessed would still count.
    for (int64_t burst = 0; burst < state.range(0) / smoke->particles; ++burst)
        EmitParticules(smoke, &place, nullptr, 0, 0);
    for (auto _ : state)
    {
        ControlParticuleSystem(&systems);
        SetActive3DContext(scene.camera);
        DisplayParticuleSystem(&systems, scene.scene);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    // The list must be emptied here, while the engine and the scene still exist; both are
    // destroyed when the function returns.
    EmptyList(&systems, 0);
}
}

BENCHMARK_CAPTURE(DrawWithEffects, plain, 0, SHADOWS_OFF, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, bloom, EFFECT_BLOOM, SHADOWS_OFF, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, depth_of_field, EFFECT_DEPTH_OF_FIELD, SHADOWS_OFF, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, motion_blur, EFFECT_MOTION_BLUR, SHADOWS_OFF, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, ambient_occlusion, EFFECT_AMBIENT_OCCLUSION, SHADOWS_OFF,
                  DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, anti_alias, EFFECT_ANTI_ALIAS, SHADOWS_OFF, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, shadows_of_objects, 0, SHADOWS_OBJECTS, DisplayBackend::Card)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawWithEffects, shadows_of_the_scene, 0, SHADOWS_SCENE, DisplayBackend::Card)->Unit(benchmark::kMillisecond);

// The engine's own part, without a card.
BENCHMARK_CAPTURE(DrawWithEffects, plain_engine, 0, SHADOWS_OFF, DisplayBackend::Null)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawWithEffects, all_engine, 0x1F, SHADOWS_OBJECTS, DisplayBackend::Null)->Unit(benchmark::kMicrosecond);

BENCHMARK_CAPTURE(DrawMirrors, drawn_once, ENVIRONMENT_CUBE)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawMirrors, nearest_flat, ENVIRONMENT_NEAREST_FLAT)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawMirrors, nearest_cube, ENVIRONMENT_NEAREST_CUBE)->Unit(benchmark::kMillisecond);

BENCHMARK(MoveParticles)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);
