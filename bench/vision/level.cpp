// A level of 33,000 triangles with 20 textures: loading it, and drawing it at 1024 x 768 from a truck's height while the
// view turns round.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <numbers>

#include "model_mesh.h"
#include "picasso/raster/raster_internal.h"
#include "scene_writer.h"
#include "support/engine.h"
#include "vuzivov/matrix.h"

namespace
{
// Builds a synthetic level, writes it to disk as a scene with its textures, and times loading and
// drawing it. MakeLevel describes the scene in memory and SaveTexture paints the pictures; cLevel
// stores both on the first run and keeps the engine alive. Later runs reuse the files, so both
// benchmarks work on the same data. Everything is computed from fixed formulas without random
// numbers, which keeps results comparable.
constexpr int      TILES = 12;                  // of ground, each way
constexpr float    TILE = 60.0f;                // metres
constexpr int      TRUCKS = 5, HOUSES = 100, TREES = 400;
constexpr int      TEXTURES = 20;
constexpr uint32_t TEXTURE_SIZE = 512, TEXTURE_LEVELS = 8;
constexpr int      DIRECTIONS = 24;

float HeightAt(float x, float y)
{
    // Stays within 4 metres of zero. Ground and objects use this same function, so objects follow
    // the slopes.
    return 4.0f * std::sin(x * 0.02f) * std::cos(y * 0.027f);
}

T_MODEL_SCENE MakeLevel()
{
    T_MODEL_SCENE level;
    uint16_t      materials[TEXTURES];
    for (int i = 0; i < TEXTURES; ++i)
        materials[i] = level.AddMaterial({.name = "Material" + std::to_string(i),
                                          .maps = {{SLOT_DIFFUSE, "Level\\Texture" + std::to_string(i)}}});
    const uint16_t leaves = level.AddMaterial({.name = "Leaves", .twoSided = true,
                                               .maps = {{SLOT_DIFFUSE, "Level\\Texture0"}, {SLOT_OPACITY, "Level\\Texture0"}}});
    const uint16_t paint =
        level.AddMaterial({.name = "Paint", .specularLevel = 60, .glossiness = 40, .maps = {{SLOT_DIFFUSE, "Level\\Texture1"}}});

    const auto place = [&](const char* name, int number, const T_MODEL_MESH& mesh, uint16_t material, const fvector& position)
    {
        T_MODEL_OBJECT& object = level.AddObject(name + std::to_string(number));
        object.mesh.Add(mesh, material);
        object.placement = At(position);
    };
    for (int i = 0; i < TILES * TILES; ++i)
    {
        // Tiles start at -6 * 60 = -360 and the last one ends at 360, so the ground is centred on
        // the origin.
        const float x = static_cast<float>(i % TILES - TILES / 2) * TILE, y = static_cast<float>(i / TILES - TILES / 2) * TILE;
        // The ground uses materials 0 to 7, in runs of three tiles: tiles 0 to 2 get material 0,
        // and tile 12, the first of the next row, gets material 4.
        place("Ground", i, MakeGround({x, y, x + TILE, y + TILE, TILE / 9, 8, HeightAt}), materials[i / 3 % 8], {0, 0, 0});
    }
    for (int i = 0; i < TRUCKS; ++i)
        place("Truck", i, MakeBall(2.0f, 32), paint, {i * 6.0f - 12.0f, 12.0f, HeightAt(i * 6.0f - 12.0f, 12.0f) + 1.5f});
    for (int i = 0; i < HOUSES + TREES; ++i)
    {
        // A spiral: each object is turned 2.4 radians from the last and stands 0.6 metres further
        // out. Houses are spread three times as wide, from 60 to about 238 metres, and trees from
        // 80 to about 319, so all stand on the ground.
        const float x = std::sin(i * 2.4f) * (20.0f + i * 0.6f), y = std::cos(i * 2.4f) * (20.0f + i * 0.6f);
        // Houses take materials 8 to 19, the ones that the ground leaves over.
        if (i < HOUSES)
            place("House", i, MakeBox({5, 4, 3}), materials[8 + i % 12], {x * 3, y * 3, HeightAt(x * 3, y * 3) + 3});
        else
            place("Tree", i, MakeStandingPicture(4, 8, 2), leaves, {x, y, HeightAt(x, y)});
    }
    level.lights = {{.name = "SkyLight", .position = {0, 0, 50}, .colour = 0x4D5466},
                    {.name = "SunLight", .position = {-30, -40, 50}, .colour = 0xA69E8C}};
    level.cameras = {{.name = "Camera", .position = {0, 0, 3}, .target = {0, 10, 3}}};
    return level;
}

// Coarse grain in a colour of its own; the first one has holes.
void SaveTexture(int number, const std::string& path)
{
    T_SCRATCH_RASTER picture;
    AllocRaster(&picture, MODE_ARGB_8888, TEXTURE_SIZE, TEXTURE_SIZE);
    for (uint32_t i = 0; i < TEXTURE_SIZE * TEXTURE_SIZE; ++i)
    {
        // The multiplication wraps at 32 bits and the shift keeps the top five, so grain is 0 to
        // 31. It holds for eight neighbouring pixels of a row.
        const uint32_t grain = (i / 8 ^ i / TEXTURE_SIZE / 8 * 13) * 2654435761u >> 27;
        // A chequerboard of squares 64 pixels wide. Only texture 0 has it, the one that the leaves
        // also use for opacity.
        const bool     isHole = number == 0 && (i / 64 + i / TEXTURE_SIZE / 64) % 2;
        // No channel can overflow into the next: the highest, red, reaches at most 0x60 + 0x3F +
        // 0x1F = 0xBE.
        ColoursOf(&picture)[i] = (isHole ? 0 : 0xFF000000) + 0x00604830 + (number * 0x00070905 & 0x3F3F3F) + grain * 0x010101;
    }
    SetTextureConversionFormat(MODE_DXT5);
    SetTextureConversionMipLevel(TEXTURE_LEVELS);
    T_TEXTURE* texture = CreateTextureFromRaster(&picture, "Texture", CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA);
    SaveResourceAs(texture, path.c_str());
    RemoveResource(texture);
}

// An installation with nothing but the level, and the engine that runs in it.
class cLevel
{
public:
    // MakeInstallation runs while the engine's arguments are built, so the folders exist before
    // the engine starts. The textures are made in the body because they need the running engine.
    // After a change to MakeLevel or SaveTexture, delete the folder "level", or the old files stay
    // in use.
    explicit cLevel(uint32_t shaderLevel) : m_engine({.root = MakeInstallation(), .screen = "1024x768x32", .level = shaderLevel})
    {
        if (!std::filesystem::exists(Folder() / "Level.vsf"))
        {
            WriteScene((Folder() / "Level.vsf").c_str(), MakeLevel());
            for (int i = 0; i < TEXTURES; ++i)
                SaveTexture(i, ToEnginePath((Folder() / ("Texture" + std::to_string(i) + ".tex")).c_str()));
        }
    }

    static t_scene* Load()
    {
        return OpenResourceAs<t_scene>(&_VisionBase.scenes, ToEnginePath((Folder() / "Level.vsf").c_str()).c_str(),
                                       RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL,
                                       SCENE_LOAD_WELD | SCENE_LOAD_TEXTURES | SCENE_LOAD_FROZEN);
    }

private:
    static std::filesystem::path Root() { return std::filesystem::absolute("level"); }
    static std::filesystem::path Folder() { return Root() / "Resources/Level"; }

    static std::string MakeInstallation()
    {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        std::filesystem::create_directories(Folder());
        if (!std::filesystem::exists(Root() / "System"))
            std::filesystem::create_directory_symlink(INSTALLATION_FOLDER + "/System", Root() / "System");
        return Root();
    }

    cEngine m_engine;
};

void LoadLevel(benchmark::State& state)
{
    const cLevel level(2);
    for (auto _ : state)
    {
        t_scene* scene = cLevel::Load();
        // Counting and removing stay off the clock. The scene is removed in each pass, so loaded
        // scenes don't pile up.
        state.PauseTiming();
        T_SCENE_INFO info = {};
        GetSceneInfo(scene, &info);
        state.counters["triangles"] = info.faces;
        state.counters["textures"] = CountListEntries(&_PicassoBase->textures);
        RemoveResource(scene);
        state.ResumeTiming();
    }
}
BENCHMARK(LoadLevel)->Unit(benchmark::kMillisecond)->UseRealTime();

void DrawLevel(benchmark::State& state)
{
    const cLevel  level(static_cast<uint32_t>(state.range(0)));
    t_scene*      scene = cLevel::Load();
    const T_RPOS  screen = {0, 0, 1024, 768};
    T_3D_CONTEXT* camera = FirstOf(scene->contexts);
    Set3DContextFromRpos(&screen, camera);
    int frame = 0;
    for (auto _ : state)
    {
        // Steps of 15 degrees: frame 6 looks along x, and frame 24 is back at the start. Any 24
        // frames in a row cover the whole circle.
        const float   angle = 2.0f * std::numbers::pi_v<float> * static_cast<float>(frame++ % DIRECTIONS) / DIRECTIONS;
        const fvector eye = {0, 0, HeightAt(0, 0) + 3.0f}, ahead = eye + fvector{std::sin(angle), std::cos(angle), -0.05f};
        PositionOf(camera->camera.matrix) = eye;
        AimFTarget(&camera->camera.matrix, &ahead);
        DrawFrame(scene, camera);
        SwapScreenBuffers();
    }
    RemoveResource(scene);
    state.counters["frames/s"] = benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(DrawLevel)->Arg(2)->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond)->UseRealTime();
}
