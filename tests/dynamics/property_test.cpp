#include <gtest/gtest.h>

#include <filesystem>
#include <memory>

#include "support/folders.h"
#include "support/made_scene.h"

#include "dynamics/described_fields.h"
#include "dynamics/geometry/geometry.h"
#include "exec/core/log.h"
#include "exec/script/script.h"
#include "host/files/files.h"
#include "vision/collision/collision_surface_pairs.h"

class CollisionProperties : public testing::Test
{
protected:
    CollisionProperties()
    {
        std::filesystem::create_directories("properties");
        InitResources(ToEnginePath(std::filesystem::absolute("properties").c_str()).c_str());
        InitScripts();
    }
    ~CollisionProperties() { KillResources(); }

    t_object* Add(const char* name, std::string text, t_object* parent = nullptr)
    {
        t_object* object = model.Add(name, BoxMesh({1, 2, 3}), parent);
        const std::string& kept = m_texts.emplace_back(std::move(text));
        object->properties = {const_cast<char*>(kept.data()), static_cast<uint32_t>(kept.size())};
        return object;
    }

    cTestScene model;

private:
    std::deque<std::string> m_texts;
};

TEST_F(CollisionProperties, EveryWordBuildsItsShape)
{
    const struct { const char* word; int32_t type; } cases[] = {
        {"box", GEOM_BOX}, {"SPHERE", GEOM_SPHERE}, {"Cone", GEOM_SPHERE}, {"CYLINDER", GEOM_SPHERE},
        {"MESH", GEOM_MESH}, {"HULL", GEOM_HULL}, {"GRID", GEOM_GRID}, {"AGGREGATE", GEOM_AGGREGATE},
    };
    for (const auto& c : cases)
    {
        t_object* object = Add(c.word, std::string("[COLLISION]\nTYPE = ") + c.word + "\nMAX_TRIANGLE = 7\nSURFACE = metal\n");
        object->objectFlags = OBJ_COLLISION;
        const std::unique_ptr<cGeom> shape(ReadCollisionProperties(object));
        ASSERT_TRUE(shape) << c.word;
        EXPECT_EQ(shape->type, c.type) << c.word;
        EXPECT_EQ(shape->triangles.capacity, 7u);
        EXPECT_EQ(shape->surface, SURFACE_METAL);
        EXPECT_FALSE(object->objectFlags & OBJ_COLLISION);
    }
}

TEST_F(CollisionProperties, AggregateTakesTheShapesBelowIt)
{
    t_object* parent = Add("BoundingVolume", "[DISPLAY]\nHIDE = 1\n[COLLISION]\nTYPE = AGGREGATE\nMAX_TRIANGLE = 500\n");
    for (const char* wheel : {"Wheel1", "Wheel2", "Wheel3"})
        Add(wheel, "[COLLISION]\nTYPE = SPHERE\nSURFACE = Rubber\n", parent);
    const std::unique_ptr<cGeom> shape(ReadCollisionProperties(parent));
    ASSERT_TRUE(shape);
    const auto& children = static_cast<cGeomAggregate*>(shape.get())->children;
    ASSERT_EQ(children.size(), 3u);
    EXPECT_EQ(children[2]->surface, SURFACE_RUBBER);
}

TEST_F(CollisionProperties, WithoutATypeThereIsNoShape)
{
    EXPECT_FALSE(ReadCollisionProperties(Add("Plain", "[COLLISION]\nMAX_TRIANGLE = 7\nSURFACE = Metal\n")));
    EXPECT_FALSE(ReadCollisionProperties(Add("Wrong", "[COLLISION]\nTYPE = PYRAMID\n")));
    EXPECT_FALSE(ReadCollisionProperties(Add("Silent", "")));
}

TEST(Surfaces, NamesAndCodes)
{
    EXPECT_EQ(GetSurfaceTypeFromName("Wall Rubber"), SURFACE_WALL_RUBBER);
    EXPECT_EQ(GetSurfaceTypeFromName("Cheese"), SURFACE_UNDEFINED);
    EXPECT_STREQ(GetSurfaceTypeName(17), "Game Over");
    EXPECT_STREQ(GetSurfaceTypeName(19), "Unknown");
}

// The installation's own file, read, changed, written and read again.
TEST_F(CollisionProperties, SurfacePairsComeBackFromTheirScript)
{
    namespace fs = std::filesystem;
    const fs::path scripts = "properties/System/Resources/Scripts";
    fs::create_directories(scripts);
    fs::copy_file(fs::path(SOURCE_FOLDER) / "data/System/Resources/Scripts/Material_Props.ini", scripts / "Material_Props.ini",
                  fs::copy_options::overwrite_existing);
    LoadSurfaceProps();
    EXPECT_EQ(GetSurfacePairProps(SURFACE_METAL, SURFACE_ASPHALT)->k_damp, 300000.0f);
    EXPECT_EQ(GetSurfacePairProps(SURFACE_RUBBER, SURFACE_GRAVEL)->g_uR_HighSpeed, 80.0f);
    EXPECT_EQ(GetSurfacePairProps(SURFACE_RUBBER, SURFACE_GRAVEL)->rollSound, 3u);
    EXPECT_EQ(GetSurfacePairProps(SURFACE_MUD, SURFACE_ICE)->c_damp, 15000.0f);
    EXPECT_EQ(GetSurfacePairProps(200, 19), &SurfacePairs[0][0]);

    SurfacePairs[SURFACE_WALL_RUBBER][SURFACE_GAME_OVER].particleFlags = 3;
    ASSERT_TRUE(SaveSurfaceProps());
    std::vector<T_SURFACE_PAIR> saved(&SurfacePairs[0][0], &SurfacePairs[0][0] + SURFACE_TYPES * SURFACE_TYPES);
    memset(SurfacePairs, 0, sizeof SurfacePairs);
    LoadSurfaceProps();
    EXPECT_EQ(memcmp(saved.data(), SurfacePairs, sizeof SurfacePairs), 0);
    KillSurfaceProps();
}

// --- Described fields

static std::vector<std::string> s_lines;

TEST(DescribedFields, DifferencesAreNamedWithBothValues)
{
    struct T_ENGINE
    {
        float   place[3];
        int16_t gear;
        uint8_t state;
    };
    static const T_FIELD_DESC fields[] = {
        {"mPlace", DESCRIBE_FIELD(T_ENGINE, place, FIELD_FLOAT)},
        {"mGear", DESCRIBE_FIELD(T_ENGINE, gear, FIELD_S16)},
        {"mState", DESCRIBE_FIELD(T_ENGINE, state, FIELD_U8)},
    };
    const T_FIELD_TABLE table = {fields, 3};
    ASSERT_EQ(DescribedFieldsSize(table), 15u);

    const T_ENGINE engines[2] = {{{1, 2, 3}, -1, 200}, {{1, 2.5f, 3}, 4, 200}};
    uint8_t states[2][15];
    for (int i = 0; i < 2; ++i)
    {
        cByteWriter stream(states[i], sizeof states[i]);
        SaveDescribedFields(table, &engines[i], stream);
    }
    T_ENGINE loaded = {};
    cByteReader stream(states[1], sizeof states[1]);
    LoadDescribedFields(table, &loaded, stream);
    EXPECT_EQ(loaded.gear, 4);
    EXPECT_EQ(loaded.place[1], 2.5f);

    s_lines.clear();
    SetPrintfPipe([](const char* line) { s_lines.emplace_back(line); });
    EXPECT_TRUE(CompareDescribedFields(table, states[0], states[0]));
    EXPECT_TRUE(s_lines.empty());
    EXPECT_FALSE(CompareDescribedFields(table, states[0], states[1]));
    SetPrintfPipe(nullptr);
    ASSERT_EQ(s_lines.size(), 2u);
    EXPECT_NE(s_lines[0].find("  mPlace is different : Current (1.000000,2.000000,3.000000) / Recorded (1.000000,2.500000,3.000000)"),
              std::string::npos);
    EXPECT_NE(s_lines[1].find("  mGear is different : Current -1 / Recorded 4"), std::string::npos);
}
