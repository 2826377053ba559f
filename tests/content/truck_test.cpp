// The trucks of the installation as the game takes them: shapes, wheels, scripts and skins.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "dynamics/physics_scene.h"
#include "vision/engine.h"

#include "dynamics/geometry/collision_properties.h"

class Truck : public testing::TestWithParam<const char*>
{
protected:
    Truck() : m_engine({.backend = DisplayBackend::Null})
    {
        const std::string half = ToEnginePath(HVN_INSTALLATION "/HVN/"), name = GetParam();
        AllocString(&_ResourceBase.systemPath, half.c_str());
        _VisionBase.weldTolerance = 1e-6f;
        const std::string path = half + "Resources\\Scenes\\" + name + "\\" + name + ".vsf";
        scene = OpenResourceAs<t_scene>(&_VisionBase.scenes, path.c_str(), RES_FULL_PATH | RES_OWN_NAME | RES_HIERARCHICAL, SCENE_LOAD_VEHICLE);
    }

    ~Truck() override
    {
        if (scene)
            RemoveResource(scene);
    }

    t_object* Find(const char* name) const { return static_cast<t_object*>(FindResourceInTree(scene->root.subResources.head, name)); }

    t_scene* scene;

private:
    cEngine m_engine;
};

// Without the springs of its wheels it lies on its hull.
TEST_P(Truck, BodyRestsOnItsHull)
{
    ASSERT_TRUE(scene);
    const t_object* hull = Find("Hull");
    float           lowest = 1;
    for (uint32_t i = 0; i < hull->vertexCount; ++i)
        lowest = std::min(lowest, hull->vertices[i].position.z);

    constexpr float mass = 5300;
    cPhysicsScene   physics(FlatGround(10, 4));
    auto* truck = physics.Add(new cObject("Truck", NewBody(mass, {1.25f, 3, 1.25f}, {}), ReadCollisionProperties(Find("BoundingVolume"))));
    physics.Run(4);
    const FMATRIX& place = truck->body->worldMatrix;
    EXPECT_NEAR(PositionOf(place).z, -lowest, 0.05f);
    EXPECT_GT(AxisOf(place, 2).z, 0.9999f);
    EXPECT_LT(FVectorNorm(&truck->body->mDQ), 0.05f);
}

// The game moves the four points of the hull that are farthest from the centre of mass to the truck's sides.
TEST_P(Truck, FarthestPointsOfTheHullAreItsSides)
{
    ASSERT_TRUE(scene);
    const t_object*    hull = Find("Hull");
    std::vector<float> heights;
    const fvector      centre = {0, -0.04f, 0.85f};
    std::vector<fvector> points;
    for (uint32_t i = 0; i < hull->vertexCount; ++i)
        points.push_back(hull->vertices[i].position);
    std::sort(points.begin(), points.end(), [&](const fvector& a, const fvector& b) { return FDist(&a, &centre) > FDist(&b, &centre); });
    ASSERT_EQ(points.size(), 12u);
    for (int i = 0; i < 4; ++i)
        EXPECT_FLOAT_EQ(points[i].z, centre.z);
}

// Radius and width come from the mesh. Beyond 0.5 m a wheel would miss the road.
TEST_P(Truck, WheelsHaveTheSizeOfTheirTyres)
{
    ASSERT_TRUE(scene);
    for (const char* name : {"FLWheel", "FRWheel", "BLWheel", "BRWheel"})
    {
        const t_object* wheel = Find(name);
        ASSERT_TRUE(wheel) << name;
        EXPECT_NEAR(wheel->radius, 0.48f, 0.001f) << name;
        EXPECT_NEAR(wheel->halfExtents.x, 0.16f, 0.001f) << name;
        EXPECT_NEAR(FVectorNorm(&wheel->centre.position), 0, 0.001f) << name;
    }
}

// --- Scripts

static std::vector<std::vector<std::string>> ReadLines(const std::string& path)
{
    std::ifstream file(path);
    std::vector<std::vector<std::string>> lines;
    for (std::string text; std::getline(file, text);)
    {
        if (text.find('=') == std::string::npos || text.starts_with("//"))
            continue;
        std::replace_if(text.begin(), text.end(), [](char letter) { return letter == '=' || letter == ','; }, ' ');
        std::istringstream words(text);
        lines.emplace_back(std::istream_iterator<std::string>(words), std::istream_iterator<std::string>());
    }
    return lines;
}

// A line with another number of fields would be dropped, or eat the next one.
TEST_P(Truck, ScriptLinesHaveAllTheirFields)
{
    const std::map<std::string, size_t> fields = {
        {"TYPE", 1}, {"MODEL", 1}, {"NAME", 1}, {"REF", 1}, {"CONSTRUCTER", 3}, {"PATATE", 5}, {"SKIN", 14}, {"BODY", 7}, {"MOTOR", 35}, {"JET", 35},
        {"GEARBOX", 6}, {"CLUTCH", 4}, {"TRANSMISSION", 16}, {"CHASSIS", 4}, {"Helps", 6}, {"DISPLAY", 4}, {"EFFECTS", 2}, {"HUD", 1}};
    size_t known = 0;
    for (const std::vector<std::string>& line : ReadLines(HVN_INSTALLATION "/HVN/Resources/Scripts/Vehicules/" + std::string(GetParam()) + ".ini"))
    {
        const auto expected = fields.find(line[0]);
        if (expected == fields.end())
            continue;
        EXPECT_EQ(line.size() - 1, expected->second) << line[0];
        ++known;
        const std::string skin = HVN_INSTALLATION "/HVN/Resources/Textures/Skins/" + std::string(GetParam()) + "_" + line[1] + ".tex";
        EXPECT_TRUE(line[0] != "SKIN" || std::filesystem::exists(skin)) << skin;
    }
    EXPECT_GE(known, fields.size());
}

INSTANTIATE_TEST_SUITE_P(All, Truck, testing::Values("Anvil", "Badger"));
