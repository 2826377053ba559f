// A level of 30,000 triangles drawn at 1024 x 768, from a car's height, turning round: hills, trucks, houses and trees.
#include <benchmark/benchmark.h>

#include <array>
#include <numbers>

#include "vision/engine.h"
#include "vision/sample_scene.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr int   TILES = 12, QUADS = 8;          // of ground, each way
constexpr float TILE = 60.0f;
constexpr int   TRUCKS = 4, HOUSES = 60, TREES = 400;
constexpr int   DIRECTIONS = 24;

float HeightAt(float x, float y)
{
    return 4.0f * std::sin(x * 0.02f) * std::cos(y * 0.027f);
}

void AddTile(cSampleScene* level, T_MATERIAL* material, int column, int row)
{
    std::vector<fvector>              corners;
    std::vector<std::array<float, 2>> uv;
    std::vector<T_MESH_FACE>          faces;
    const fvector origin = {(column - TILES / 2) * TILE, (row - TILES / 2) * TILE, 0};
    for (int y = 0; y <= QUADS; ++y)
    {
        for (int x = 0; x <= QUADS; ++x)
        {
            const fvector at = {x * TILE / QUADS, y * TILE / QUADS, 0};
            corners.push_back({at.x, at.y, HeightAt(origin.x + at.x, origin.y + at.y)});
            uv.push_back({x * 1.0f, y * 1.0f});
            const auto a = static_cast<uint16_t>(y * (QUADS + 1) + x), b = static_cast<uint16_t>(a + QUADS + 1);
            if (x == QUADS || y == QUADS)
                continue;
            faces.push_back({{a, uint16_t(a + 1), uint16_t(b + 1)}, 0});
            faces.push_back({{a, uint16_t(b + 1), b}, 0});
        }
    }
    level->AddMesh("Ground", material, origin, {.positions = corners, .uv = {reinterpret_cast<const float(*)[2]>(uv.data()), uv.size()}, .faces = faces});
}

void BuildLevel(cSampleScene* level)
{
    T_MATERIAL* grounds[] = {level->AddMaterial("Grass", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Grass", 512, 64, 0xFF507040, 0xFF486838)}}),
                             level->AddMaterial("Earth", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Earth", 512, 64, 0xFF705840, 0xFF685038)}})};
    for (int i = 0; i < TILES * TILES; ++i)
        AddTile(level, grounds[(i / 3) % 2], i % TILES, i / TILES);

    T_MATERIAL* paint = level->AddMaterial("Paint", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Paint", 256, 4, 0xFFC03030, 0xFFE0E0E0)}, {SLOT_REFLEXION, MakeSkyTexture("Sky")}});
    for (int i = 0; i < TRUCKS; ++i)
        level->AddBall("Truck", paint, {i * 6.0f - 9.0f, 12.0f, HeightAt(i * 6.0f - 9.0f, 12.0f) + 1.5f}, 2.0f);

    T_MATERIAL* wall = level->AddMaterial("Wall", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Wall", 256, 16, 0xFFB0A080, 0xFFA09070)}});
    T_MATERIAL* leaves = level->AddMaterial("Leaves", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeDiscTexture("Leaves")}});
    ++leaves->slots[SLOT_DIFFUSE]->useCount;
    SetMaterialTextureAndMode(leaves, leaves->slots[SLOT_DIFFUSE], SLOT_OPACITY);
    UpdateMaterialStages(leaves);
    for (int i = 0; i < HOUSES + TREES; ++i)
    {
        const float x = std::sin(i * 2.4f) * (20.0f + i * 0.7f), y = std::cos(i * 2.4f) * (20.0f + i * 0.7f);
        if (i < HOUSES)
            level->AddBox("House", wall, {x * 2, y * 2, HeightAt(x * 2, y * 2) + 3}, {5, 4, 3});
        else
            level->AddBox("Tree", leaves, {x, y, HeightAt(x, y) + 4}, {2, 0.05f, 4});
    }
}

void DrawLevel(benchmark::State& state)
{
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    cEngine      engine({.screen = "1024x768x32", .level = static_cast<uint32_t>(state.range(0))});
    cSampleScene level;
    BuildLevel(&level);
    T_SCENE_INFO info = {};
    GetSceneInfo(level.scene, &info);
    const T_RPOS screen = {0, 0, 1024, 768};
    Set3DContextFromRpos(&screen, level.camera);
    int frame = 0;
    for (auto _ : state)
    {
        const float   angle = 2.0f * std::numbers::pi_v<float> * static_cast<float>(frame++ % DIRECTIONS) / DIRECTIONS;
        const fvector eye = {0, 0, HeightAt(0, 0) + 3.0f};
        level.LookAt(eye, eye + fvector{std::sin(angle), std::cos(angle), -0.05f});
        DrawFrame(level.scene, level.camera);
        SwapScreenBuffers();
    }
    state.counters["triangles"] = info.faces;
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(DrawLevel)->Arg(2)->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime();
}
