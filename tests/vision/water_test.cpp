// Animated water: how it is made from its mesh, moves, is set up and drawn.
#include <filesystem>
#include <fstream>

#include "picasso/display/display.h"
#include "scene_file_context.h"
#include "vision/hooks.h"
#include "vision/water/water_record.h"
#include "vision_context.h"

// Turns flat meshes into animated water and checks the grid, the clock, the settings, the loading
// from a scene and the picture. AddLake() builds the mesh, makes the animation and prepares the
// object, in that order; RunTo() then sets the clock and applies the animations, after which the
// heights can be read or drawn. The data tests run on the null backend, while cDrawnWater starts
// the engine with its default options to have pixels.
constexpr T_WATER_CONFIG BREEZE = {.directionalPower = 2, .amplitude = 7e-7f, .choppiness = 1, .wind = {15, 0},
                                   .powerX = 5, .powerY = 5, .seed = 7};

class cWaterTest : public cVisionTest
{
protected:
    explicit cWaterTest(const T_ENGINE_OPTIONS& options = {.level = 0, .backend = DisplayBackend::Null}) : cVisionTest(options) {}

    // A lake of 5 x 5 cells.
    T_WATER* AddLake(T_MATERIAL* material, const T_WATER_CONFIG& config = BREEZE, float cell = 40)
    {
        constexpr int                cells = 5;
        std::vector<fvector>         positions;
        std::vector<T_MESH_FACE>     faces;
        // Six vertices a side, row by row and centred on the origin: with cells of 40 they run
        // from -100 to 100.
        for (int i = 0; i < (cells + 1) * (cells + 1); ++i)
            positions.push_back({(i % (cells + 1) - cells * 0.5f) * cell, (i / (cells + 1) - cells * 0.5f) * cell, 0});
        for (int i = 0; i < cells * cells; ++i)
        {
            // A row has one vertex more than it has cells, so cell 5, the first of the second row,
            // begins at vertex 6.
            const auto corner = static_cast<uint16_t>(i / cells * (cells + 1) + i % cells);
            const auto right = static_cast<uint16_t>(corner + 1), above = static_cast<uint16_t>(corner + cells + 1);
            faces.push_back({{corner, right, above}, 0});
            faces.push_back({{right, static_cast<uint16_t>(above + 1), above}, 0});
        }
        T_MESH_DESC mesh = {};
        mesh.positions = positions;
        mesh.faces = faces;
        m_lake = m_sample->AddMesh("Lake", material, {0, 0, 0}, mesh);
        const T_ANIM_KIND* kind = NewWaterAnimation(m_scene, "Lake", m_lake, &config);
        PrepareObjectAnim(m_lake);
        return static_cast<T_WATER*>(kind->data);
    }

    void RunTo(double seconds)
    {
        // Sets the clock outright instead of adding to it: after RunTo(5), RunTo(9) moves the
        // water on by 4 seconds.
        m_scene->animations->seconds = seconds;
        ApplySceneAnims(m_scene, 0);
    }

    t_object* m_lake = nullptr;
};

TEST_F(cWaterTest, GridTakesItsSizeFromTheMesh)
{
    EXPECT_EQ(FindWaterSurface(m_scene), nullptr);
    T_WATER_CONFIG config = BREEZE;
    // Choppiness moves vertices sideways; without it x and y stay on the grid and can be compared
    // below.
    config.choppiness = 0;
    const T_WATER* water = AddLake(m_white, config);
    EXPECT_EQ(FindWaterSurface(m_scene), water);
    // 32 points along a side have 31 gaps between them.
    const float    spacing = 40.0f / 31;
    EXPECT_FLOAT_EQ(GetWaterGrid(water)->tileSize, 40);
    EXPECT_FLOAT_EQ(GetWaterGrid(water)->spacing, spacing);
    RunTo(5);
    // Row 3, column 7. The grid counts from its middle at 16, so x is (7 - 16) * 40 / 31, about
    // -11.6.
    const T_VERTICE& vertex = water->grid->vertices[3 * 32 + 7];
    EXPECT_NEAR(vertex.position.x, (7 - 16) * spacing, 1e-4f);
    EXPECT_NEAR(vertex.position.y, (3 - 16) * spacing, 1e-4f);
    EXPECT_NE(vertex.position.z, 0.0f);
    // The first cell reaches from -100 to -60 on both axes.
    EXPECT_THAT(CentreOfWaterCell(TableOf(m_lake), 0), IsNear(fvector{-80, -80, 0}, 1e-3f));

    std::vector<fvector> surface;
    GetWaterSurface(water)->Read(&surface);
    ASSERT_EQ(surface.size(), 32u * 32);
    EXPECT_EQ(surface[3 * 32 + 7].z, vertex.position.z) << "what floats meets the same waves";
}

TEST_F(cWaterTest, TimeScaleSlowsTheWavesWithoutAJump)
{
    T_WATER*   water = AddLake(m_white);
    const auto height = [&] { return water->grid->vertices[100].position.z; };
    RunTo(5);
    const float before = height();
    SetAnimValue(m_lake, 0);
    RunTo(9);
    EXPECT_EQ(height(), before) << "still";
    SetAnimValue(m_lake, 2);
    RunTo(10);
    // 5 seconds at normal speed, 4 at none and 1 at double speed: 5 + 0 + 2 = 7. Computed as clock
    // times scale it would be 20, and the waves would jump.
    EXPECT_DOUBLE_EQ(water->time, 7);
    EXPECT_NE(height(), before);
}

TEST_F(cWaterTest, SettingsSurviveTheWayThroughAScript)
{
    T_WATER*          water = AddLake(m_white);
    const std::filesystem::path file = std::filesystem::current_path() / "Lake.ini";
    // Makes an empty file, so that there is one for the script to open.
    std::ofstream(file) << "";
    const std::string path = ToEnginePath(file.c_str());
    // 36 km/h are the 10 m/s that the length of the wind vector is compared with below.
    SetWaterWindSpeed(water, 36);
    SetWaterWindDirection(water, 250);
    SeedWaves(water->waves, 99);
    t_Script* script = OpenScript(path.c_str());
    EXPECT_TRUE(WriteWaterSettings(water, script));
    RemoveResource(script);

    // A copy, since the settings themselves are overwritten next.
    const T_WAVE_SETTINGS before = water->waves->settings;
    EXPECT_NEAR(std::hypot(before.wind.x, before.wind.y), 10, 1e-4f);
    // Other values go in before reading; otherwise the comparison would hold even if nothing were
    // read.
    SetWaterWindSpeed(water, 100);
    SetWaterWindDirection(water, 0);
    SeedWaves(water->waves, 1);
    script = OpenScript(path.c_str());
    ReadWaterSettings(water, script);
    RemoveResource(script);
    std::filesystem::remove(file);
    EXPECT_NEAR(water->waves->settings.wind.x, before.wind.x, 1e-3f);
    EXPECT_NEAR(water->waves->settings.wind.y, before.wind.y, 1e-3f);
    EXPECT_NEAR(water->waves->settings.amplitude, before.amplitude, 1e-11f);
    EXPECT_EQ(water->waves->seed, 99);

    SetWaterWindSpeed(water, 0);
    // Speed 0 leaves a zero vector, which has lost the 250 degrees; the next speed blows along x.
    SetWaterWindSpeed(water, 50);
    EXPECT_EQ(water->waves->settings.wind.y, 0.0f) << "a calm has no direction to blow in";
}

// --- From a scene file

class cWaterFile : public cSceneFileTest
{
};

TEST_F(cWaterFile, ALakeOfASceneIsThereForThePhysicsToo)
{
    // Static, because the hook is a lambda without captures and can still reach these.
    static const T_WATER*       made;
    static std::vector<fvector> cells;          // where the physics finds them
    VisionHooks.makeWaterObject = [](t_scene*, t_object* object, T_WATER* water)
    {
        made = water;
        cells.clear();
        FMATRIX placement;
        // The centres come in the object's own space and need its placement to become places in
        // the world.
        CalcAbsoluteMatrix(object, &placement);
        for (uint32_t cell = 0; cell < 9; ++cell)
        {
            const fvector centre = CentreOfWaterCell(FirstOf(*object->vertexTables), cell);
            ApplyFMatrixFV(&placement, &centre, &cells.emplace_back());
        }
    };
    T_MODEL_OBJECT& lake = m_model.AddObject("Lake");
    for (uint32_t i = 0; i < 16; ++i)
        lake.mesh.vertices.push_back({{(i % 4 - 1.5f) * 20, (i / 4 - 1.5f) * 20, 0}, 0, 0});
    // The lower left corners of nine cells in a grid of 4 x 4 vertices. 3 and 7 are missing
    // because they end a row.
    for (const uint32_t corner : {0u, 1u, 2u, 4u, 5u, 6u, 8u, 9u, 10u})
        lake.mesh.AddQuad(corner, corner + 1, corner + 5, corner + 4);
    lake.placement = At({100, 50, 7});
    lake.properties = "[DISPLAY]\nMESH_ANIM=WATER\n[COLLISION]\nTYPE=MULTIGRID\n";
    // Welded or also frozen, the lake must end up with its cells at the same places.
    for (const uint32_t flags : {uint32_t{SCENE_LOAD_WELD}, SCENE_LOAD_WELD | SCENE_LOAD_FROZEN})
    {
        const t_scene* scene = Load(flags);
        ASSERT_TRUE(FindWaterSurface(scene));
        EXPECT_EQ(made, FindWaterSurface(scene));
        EXPECT_FLOAT_EQ(GetWaterGrid(made)->tileSize, 20);
        // Cell 0 lies at (80, 30, 7) and cell 8 at (120, 70, 7), around the placement at (100, 50,
        // 7).
        for (uint32_t cell = 0; cell < 9; ++cell)
            EXPECT_THAT(cells[cell], IsNear(fvector{100 + (cell % 3 - 1.0f) * 20, 50 + (cell / 3 - 1.0f) * 20, 7}, 1e-3f)) << cell;
    }
    // The hooks are global, so this one would otherwise be called for water made by later tests.
    VisionHooks.makeWaterObject = nullptr;
}

// --- Pictures

class cDrawnWater : public cWaterTest
{
protected:
    cDrawnWater() : cWaterTest(T_ENGINE_OPTIONS{}) {}
};

TEST_F(cDrawnWater, BumpsFollowTheWind)
{
    T_MATERIAL* plain = m_sample->AddMaterial("Plain water", 0xFFFFFFFF);
    SetWaterWindSpeed(AddLake(plain), 100);
    // A material without a bump texture doesn't get one, however strong the wind.
    EXPECT_EQ(plain->slots[SLOT_BUMP], nullptr);

    T_MATERIAL* water = m_sample->AddMaterial("Water", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeCheckerTexture("Deep", 64, 2, 0xFF305878, 0xFF284E70)}, {SLOT_BUMP, MakeBumpTexture("Bump", 64, 4)}});
    AddLake(water);
    // The water's own texture has taken the place of the one the material came with.
    EXPECT_STREQ(water->slots[SLOT_BUMP]->name, "WaterBump");
    EXPECT_EQ(water->amounts[SLOT_BUMP], 106);
    EXPECT_TRUE(water->slots[SLOT_BUMP]->card);
    RunTo(10);
    m_sample->LookAt({-14, -14, 2.5f}, {-8, -6, 0});
    DrawFrame(m_scene, m_sample->camera);
    uint32_t pixel = 0;
    ReadRegion(&pixel, 320, 400, 1, 1, BUFFER_BACK);
    // Blue is the lowest byte of the pixel and red the third, so the water must show more blue
    // than red.
    EXPECT_GT(pixel & 0xFF, pixel >> 16 & 0xFF) << "blue";

    SetMaterialTextureAndMode(water, MakeCheckerTexture("Sky", 64, 2, 0xFFFFFFFF, 0xFF80A0FF), SLOT_REFLEXION);
    RebuildWaterBump(AddLake(water));
    // Making the bumps anew sets up the material again, and the reflexion must keep its stage.
    EXPECT_EQ(water->stages[2], water->slots[SLOT_REFLEXION]) << "it still mirrors";
}

TEST_F(cDrawnWater, OutlivesTheDevice)
{
    AddLake(m_sample->AddMaterial("Water", 0xFF0000FF));
    RunTo(10);
    m_sample->LookAt({-14, -14, 2.5f}, {-8, -6, 0});
    const auto draw = [&]
    {
        uint32_t pixel = 0;
        DrawFrame(m_scene, m_sample->camera);
        ReadRegion(&pixel, 320, 400, 1, 1, BUFFER_BACK);
        return pixel;
    };
    const uint32_t before = draw();
    Device().Lose(1);
    // The first two results don't matter; the device has to be usable by the third call.
    ValidateDisplayDevice(0, false);
    ValidateDisplayDevice(0, true);
    ASSERT_TRUE(ValidateDisplayDevice(0, true));
    // The clock hasn't moved since the first picture, so the same waves must give exactly the same
    // pixel.
    EXPECT_EQ(draw(), before);
}
