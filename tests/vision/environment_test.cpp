// Sky, sun, fog and clear colour, which artists describe by objects of agreed names, and the settings beside a scene.
#include "scene_file_context.h"

// Builds small models with marker objects, lets the scene loader turn these into background and
// fog settings, and checks what comes out. A test first fills m_model, through the helpers or
// directly, and then calls Load, so whatever the scene should hold has to be in place by that
// call. The first group compares fields of the loaded scene and the settings file beside it; the
// last one draws frames and judges a single pixel of each.
class cEnvironment : public cSceneFileTest
{
protected:
    cEnvironment()
    {
        // The expected sun direction follows from this light: from the target back to the position
        // is (-10, 0, 10), which scaled to length 1 gives (-0.707, 0, 0.707).
        m_model.lights = {{.name = "SunLight", .position = {0, 0, 10}, .target = {10, 0, 0}}};
    }

    // With a material of its own.
    void AddMarker(const char* name)
    {
        // The three colours differ, so a setting filled from the wrong one is caught: the clear
        // colour has to match ambient, sky and sun diffuse, and the fog specular.
        const uint16_t material =
            m_model.AddMaterial({.name = std::string("Of") + name, .ambient = 0x804020, .diffuse = 0x406080, .specular = 0x102030});
        m_model.AddObject(name).mesh.Add(MakeBox({1, 1, 1}), material);
    }
};

static bool HasColour(const T_RGBA& colour, uint32_t rgb)
{
    return (GetConstantTRGBA(&colour) & 0xFFFFFF) == rgb;
}

TEST_F(cEnvironment, MarkersBecomeSettings)
{
    for (const char* name : {"SkyBox", "Sky", "Sun", "Level", "Fog"})
        AddMarker(name);
    AddBox("House", {0, 0, 0});
    const t_scene*   scene = Load();
    const t_backgnd* background = scene->background;
    ASSERT_NE(background, nullptr);
    EXPECT_THAT(NamesOf(scene->root.subResources), testing::ElementsAre("House"));
    EXPECT_EQ(background->mode, BACKGND_GOURAUD);
    EXPECT_STREQ(background->sky->name, "SkyBox");
    EXPECT_TRUE(HasColour(background->colours[BACKGND_SKY_DIFFUSE], 0x406080));
    EXPECT_TRUE(HasColour(background->sunColour, 0x406080));
    EXPECT_TRUE(HasColour(background->clearColour, 0x804020));
    EXPECT_THAT(background->sunDirection, LiesAt(fvector{-std::sqrt(0.5f), 0, std::sqrt(0.5f)}, 1e-4f));
    // 64 / 255 is about 0.251 and its fourth power about 0.00397, far enough from other powers for
    // a tolerance of 1e-5.
    EXPECT_NEAR(scene->fog->density, std::pow(0x40 / 255.0f, 4), 1e-5f);
    EXPECT_EQ(scene->fog->colour & 0xFFFFFF, 0x102030u);
    EXPECT_TRUE(FirstOf(*Find(scene, "House")->vertexTables)->format & VT_FOGGED);
}

TEST_F(cEnvironment, ASkyOfAnotherSpellingBecomesADome)
{
    AddMarker("Skybox");
    const t_object* sky = Load()->background->sky;
    EXPECT_STREQ(sky->name, "Sky");
    // 9 columns by 5 rows of a generated dome, in place of the marker's own box.
    EXPECT_EQ(sky->vertexCount, 45u);
    EXPECT_NEAR(sky->halfExtents.x, 1000, 1);
}

TEST_F(cEnvironment, WithoutMarkersThereIsNoFog)
{
    AddBox("House", {0, 0, 0});
    const t_scene* scene = Load();
    // With nothing described the two differ: the background is null, while the fog exists with a
    // density of 0.
    EXPECT_EQ(scene->background, nullptr);
    EXPECT_EQ(scene->fog->density, 0);
    EXPECT_FALSE(FirstOf(*Find(scene, "House")->vertexTables)->format & VT_FOGGED);
}

TEST_F(cEnvironment, SurfacesOfMaterialsAreKeptBesideTheScene)
{
    m_model.AddMaterial({.name = "Marker"});
    // None is no material of this scene, so its line has to be passed over without its 3 reaching
    // another material.
    const std::string text = "[Surface]\r\nMAT_PROP_ID=Marker,11\r\nMAT_PROP_ID=None,3\r\n";
    SaveFile(PathOf("World.ini").c_str(), text.data(), text.size());
    t_scene* scene = Load();
    for (T_MATERIAL* material : scene->materials)
    {
        EXPECT_EQ(material->surface, CompareNoCase(material->name, "Marker") == 0 ? 11 : 0);
        material->surface = 4;
    }
    EXPECT_TRUE(SaveSceneSurfaces(scene));
    // Changed in memory only and after saving, so the 4 found below must have come from the file.
    FindIn<T_MATERIAL>(scene->materials, "Plain")->surface = 0;
    EXPECT_TRUE(LoadSceneSettings(scene, PathOf("").c_str()));
    EXPECT_EQ(FindIn<T_MATERIAL>(scene->materials, "Plain")->surface, 4);
    std::filesystem::remove(m_folder / "World.ini");
    EXPECT_FALSE(LoadSceneSettings(scene, PathOf("").c_str()));
    EXPECT_TRUE(SaveSceneSurfaces(scene));
    EXPECT_TRUE(std::filesystem::exists(m_folder / "World.ini"));
}

// --- As it is drawn

class cSky : public cSceneFileTest
{
protected:
    cSky() : cSceneFileTest(T_ENGINE_OPTIONS{}) {}

    uint32_t Draw(T_3D_CONTEXT* camera)
    {
        uint32_t pixel = 0;
        DrawFrame(m_scene, camera);
        ReadRegion(&pixel, 320, 240, 1, 1, BUFFER_BACK);
        return pixel & 0xFFFFFF;
    }

    t_scene* m_scene = nullptr;
};

TEST_F(cSky, LiesBehindEverythingAndShinesByItself)
{
    const uint16_t blue = m_model.AddMaterial({.name = "Blue", .ambient = 0x2040C0});
    m_model.AddObject("Skybox").mesh.Add(MakeBox({1, 1, 1}), blue);
    AddBox("Wall", {0, 7000, 0}, {400, 1, 400});            // farther than the sky is drawn
    m_model.lights = {{.name = "SunLight", .position = {0, -10, 1}, .target = {}}};
    m_model.cameras = {{.name = "Away", .position = {}, .target = {0, -1, 0.5f}}, {.name = "Wall", .position = {}, .target = {0, 1, 0}}};
    m_scene = Load();
    for (const uint32_t level : {2u, 0u})
    {
        SetVisionProgramLevel(level);
        const uint32_t sky = Draw(FindIn<T_3D_CONTEXT>(m_scene->contexts, "Away")),
                       wall = Draw(FindIn<T_3D_CONTEXT>(m_scene->contexts, "Wall"));
        // The wall stands at 7000 and the sky reaches only about 1000, yet the wall has to cover
        // it, so its pixel may hardly be bluer than red. In the sky's material blue leads red by
        // 192 to 32; the pixel must keep a lead of over 100 without being washed out to full blue.
        EXPECT_GT(sky & 0xFF, (sky >> 16) + 100) << level;
        EXPECT_LT(sky & 0xFF, 250u) << level;
        EXPECT_LT(wall & 0xFF, (wall >> 16) + 20) << level;
    }

    SetBackGndSkyIllum(m_scene->background, 0.5f);
    EXPECT_EQ(_VisionBase.postProcess.bloom.sky, 0.5f);
    // 0.5 * 255 is 127.5, and the fraction is dropped.
    EXPECT_EQ(FirstOf(*m_scene->background->sky->vertexTables)->material->selfIllumination, 127);
}
