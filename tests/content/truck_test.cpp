// The trucks of the installation as the game takes them: shapes, wheels, scripts and skins.
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <span>

#include "support/physics_scene.h"
#include "truck_model.h"

class Truck : public testing::TestWithParam<const char*>
{
protected:
    cEngine     m_engine{{.backend = DisplayBackend::Null}};
    cTruckModel m_model{GetParam()};
};

// Without the springs of its wheels it lies on its hull.
TEST_P(Truck, BodyRestsOnItsHull)
{
    constexpr float mass = 5300;
    cPhysicsScene   physics(FlatGround(10, 4));
    const auto*     truck = physics.Add(new cObject("Truck", NewBody(mass, {1.25f, 3, 1.25f}, {}), m_model.shape->Clone()));
    physics.Run(4);
    const FMATRIX& place = truck->body->worldMatrix;
    EXPECT_NEAR(PositionOf(place).z, -m_model.belly, 0.05f);
    EXPECT_GT(AxisOf(place, 2).z, 0.9999f);
    EXPECT_LT(FVectorNorm(&truck->body->mDQ), 0.05f);
}

// The game moves the four points of the hull that are farthest from the centre of mass to the truck's sides.
TEST_P(Truck, FarthestPointsOfTheHullAreItsSides)
{
    const t_object*      hull = m_model.Find("Hull");
    const fvector        centre = {0, -0.04f, 0.85f};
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
    for (const char* name : {"FLWheel", "FRWheel", "BLWheel", "BRWheel"})
    {
        const t_object* wheel = m_model.Find(name);
        ASSERT_TRUE(wheel) << name;
        EXPECT_NEAR(wheel->radius, 0.48f, 0.001f) << name;
        EXPECT_NEAR(wheel->halfExtents.x, 0.16f, 0.001f) << name;
        EXPECT_NEAR(FVectorNorm(&wheel->centre.position), 0, 0.001f) << name;
    }
}

// From afar its lamps stand off its panels.
TEST_P(Truck, BrakeLightsLieOnTheLampsAtEachLevelOfDetail)
{
    const auto rearOfLamps = [](const T_LOD_ENTRY& level)
    {
        float rear = 0;
        for (const T_VERTICE& vertex : std::span(level.vertices, level.vertexCount))
            if (std::abs(vertex.position.x) > 0.7f && vertex.position.z > 0.8f && vertex.position.z < 1)
                rear = std::max(rear, vertex.position.y);
        return rear;
    };
    const T_LOD_RECORD &lights = *m_model.Find("BrakeLights")->lod, &body = *m_model.Find("Body")->lod;
    ASSERT_EQ(body.count, 3u);
    for (uint32_t i = 0; i < body.count; ++i)
        EXPECT_GT(rearOfLamps(lights.entries[std::min(i, lights.count - 1)]), rearOfLamps(body.entries[i])) << i;
}

TEST_P(Truck, EverySkinHasItsPicture)
{
    const std::string name = GetParam(), folder = INSTALLATION_FOLDER + "/HVN/Resources/";
    std::ifstream     script(folder + "Scripts/Vehicules/" + name + ".ini");
    int               skins = 0;
    for (std::string line; std::getline(script, line);)
    {
        char skin[32];
        if (sscanf(line.c_str(), "SKIN = %31[^,]", skin) != 1)
            continue;
        EXPECT_TRUE(std::filesystem::exists(folder + "Textures/Skins/" + name + "_" + skin + ".tex")) << skin;
        ++skins;
    }
    EXPECT_GT(skins, 0);
}

INSTANTIATE_TEST_SUITE_P(All, Truck, testing::Values("Anvil", "Badger", "Cinder"));
