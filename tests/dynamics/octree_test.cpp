#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "support/made_scene.h"

#include "vision/collision/collision_query.h"
#include "vuzivov/random.h"

static float Hills(float x, float y)
{
    return 6.0f * std::sin(x * 0.05f) * std::cos(y * 0.07f);
}

class Octree : public testing::Test
{
protected:
    Octree()
    {
        world.AddGround(GroundMesh(40, 10.0f, Hills));
        BuildCollisionOctree(&world.scene, 20, 400);
        InitTriangleList(&found, 4000);
    }
    ~Octree()
    {
        FreeTriangleList(&found);
        FreeSceneOctree(&world.scene);
    }

    const T_OCTREE* Tree() const { return world.scene.octree; }

    // What a query must find, by asking every triangle.
    template <class T_MATTERS>
    std::set<const T_COLLISION_TRIANGLE*> Expected(T_MATTERS matters) const
    {
        std::set<const T_COLLISION_TRIANGLE*> expected;
        for (uint32_t i = 0; i < Tree()->triangleCount; ++i)
            if (matters(Tree()->triangles[i]))
                expected.insert(&Tree()->triangles[i]);
        return expected;
    }

    // Each triangle once.
    std::set<const T_COLLISION_TRIANGLE*> TakeFound()
    {
        const std::set<const T_COLLISION_TRIANGLE*> set(found.entries, found.entries + found.count);
        EXPECT_EQ(set.size(), found.count);
        found.count = 0;
        return set;
    }

    fvector SomePlace()
    {
        const auto coordinate = [&] { return (RandomSeeded(&seed) / 32767.0f - 0.5f) * 420.0f; };
        const float x = coordinate(), y = coordinate();
        return {x, y, Hills(x, y) + coordinate() * 0.02f};
    }

    cTestScene      world;
    T_TRIANGLE_LIST found;
    int32_t         seed = 7;
};

TEST_F(Octree, SphereQueryFindsAllThatTouch)
{
    for (int i = 0; i < 200; ++i)
    {
        const fvector centre = SomePlace();
        const float   radius = 0.5f + i * 0.1f;
        OctreeSphereQuery(Tree(), &centre, radius, &found);
        const auto expected = Expected([&](const T_COLLISION_TRIANGLE& triangle)
        {
            const fvector way = triangle.centroid - centre;
            return std::fabs(FDotProduct(way, triangle.normal)) <= radius && FVectorNorm(&way) <= triangle.radius + radius &&
                   std::fabs(triangle.boxCentre.x - centre.x) <= triangle.boxHalf.x + radius &&
                   std::fabs(triangle.boxCentre.y - centre.y) <= triangle.boxHalf.y + radius &&
                   std::fabs(triangle.boxCentre.z - centre.z) <= triangle.boxHalf.z + radius;
        });
        const auto actual = TakeFound();
        EXPECT_TRUE(std::includes(actual.begin(), actual.end(), expected.begin(), expected.end())) << i;
    }
}

TEST_F(Octree, BoxQueryFindsWhatLiesInTheWay)
{
    for (int i = 0; i < 200; ++i)
    {
        const T_SWEPT_BOX box = {SomePlace(), {2.0f, 1.0f, 1.5f}};
        const fvector motion = {0, 0, i % 2 ? 0.4f : 0.0f};
        OctreeBoxQuery(Tree(), &box.centre, &box.half, &motion, &found);
        const auto inReach = Expected([&](const T_COLLISION_TRIANGLE& triangle)
        {
            float enter, exit;
            return SweptBoxTest(box, {triangle.boxCentre, triangle.boxHalf}, motion, &enter, &exit);
        });
        const auto inBox = Expected([&](const T_COLLISION_TRIANGLE& triangle)
        {
            const fvector min = box.centre - box.half, max = box.centre + box.half;
            return TriangleAABBOverlap(triangle.corners, &min, &max);
        });
        const auto actual = TakeFound();
        EXPECT_TRUE(std::includes(inReach.begin(), inReach.end(), actual.begin(), actual.end())) << i;
        EXPECT_TRUE(std::includes(actual.begin(), actual.end(), inBox.begin(), inBox.end())) << i;
    }
}

TEST_F(Octree, FullListEndsTheQuery)
{
    T_TRIANGLE_LIST small;
    InitTriangleList(&small, 5);
    const fvector centre = {0, 0, 0};
    EXPECT_EQ(OctreeSphereQuery(Tree(), &centre, 50.0f, &small), 5u);
    EXPECT_EQ(OctreeSphereQuery(Tree(), &centre, 50.0f, &small), 0u);
    FreeTriangleList(&small);
}

TEST_F(Octree, VerticalProbeFindsTheGroundUnderAndAboveAPoint)
{
    for (const float height : {0.0f, 12.0f, -9.0f})
    {
        T_PROBE probe;
        InitRayQuery(&probe);
        probe.mWorldPos = {33.0f, -47.0f, Hills(33.0f, -47.0f) + height};
        FMATRIX frame;
        fvector end;
        const T_COLLISION_TRIANGLE* triangle = OctreeRayCast(&probe, &world.scene, &frame, &end);
        ASSERT_TRUE(triangle) << height;
        const fvector ground = probe.mWorldPos - AxisOf(frame, 2) * probe.depth;
        EXPECT_NEAR(ground.z, Hills(ground.x, ground.y), 0.6f) << height;
        EXPECT_NEAR(probe.depth, height, 0.15f * std::fabs(height) + 0.5f);
    }
    T_PROBE outside;
    InitRayQuery(&outside);
    outside.mWorldPos = {900, 0, Tree()->min.z + 5.0f};
    FMATRIX frame;
    EXPECT_FALSE(OctreeRayCast(&outside, &world.scene, &frame, nullptr));
    EXPECT_NEAR(outside.depth, 5.0f, 1e-3f);
}

TEST_F(Octree, LeafOfAPointOnTheMiddleIsTheUpperOne)
{
    const fvector middle = (Tree()->min + Tree()->max) * 0.5f;
    const fvector above = middle + fvector{0.001f, 0.001f, 0.001f};
    EXPECT_EQ(FindOctreeLeaf(&world.scene, &middle), FindOctreeLeaf(&world.scene, &above));
}

// A fan of triangles around one vertex can't be divided; the build ends all the same and keeps them.
TEST(OctreeBuild, ManyTrianglesAroundOneVertex)
{
    cTestScene  world;
    T_TEST_MESH fan;
    constexpr int blades = 30;
    fan.vertices.push_back({0, 0, 0});
    for (int i = 0; i < blades; ++i)
        fan.vertices.push_back({100.0f * std::cos(i * 0.2f), 100.0f * std::sin(i * 0.2f), 0.0f});
    for (uint16_t i = 1; i < blades; ++i)
        fan.faces.push_back({0, i, static_cast<uint16_t>(i + 1)});
    world.AddGround(fan);
    BuildCollisionOctree(&world.scene, 20, 400);
    const fvector middle = {0.01f, 0.01f, 0.0f};
    const T_OCTREE_LEAF* leaf = FindOctreeLeaf(&world.scene, &middle);
    ASSERT_TRUE(leaf);
    EXPECT_GT(leaf->count, 20u);
    EXPECT_LT(world.scene.octree->depth, 12);
    FreeSceneOctree(&world.scene);
}

TEST(OctreeBuild, LeavesOutWhatIsNoCollisionMesh)
{
    cTestScene world;
    world.AddGround(FlatGround(2, 10));
    world.AddGround(FlatGround(2, 10))->objectFlags |= OBJ_KILL;
    world.Add("Picture", FlatGround(2, 10));
    t_object* parent = world.Add("Parent", {});
    world.Add("Nested", FlatGround(1, 5), parent)->collisionType = COLLISION_MESH;
    BuildCollisionOctree(&world.scene, 20, 400);
    EXPECT_EQ(world.scene.octree->triangleCount, 8u + 2u);
    EXPECT_FLOAT_EQ(world.scene.octree->triangles[9].normal.z, 1.0f) << "nested meshes are prepared too";
    FreeSceneOctree(&world.scene);

    cTestScene empty;
    BuildCollisionOctree(&empty.scene, 20, 400);
    const fvector point = {};
    EXPECT_FALSE(FindOctreeLeaf(&empty.scene, &point));
    FreeSceneOctree(&empty.scene);
}

TEST(SweptBox, MeetsOnItsWay)
{
    const T_SWEPT_BOX still = {{0, 0, 0}, {1, 1, 1}};
    const struct { fvector place, motion; bool meets; float enter; } cases[] = {
        {{1.5f, 0, 0}, {0, 0, 0}, true, 0.0f},      {{2.5f, 0, 0}, {0, 0, 0}, false, 0},
        {{3, 0, 0}, {-2, 0, 0}, true, 0.5f},        {{3, 0, 0}, {2, 0, 0}, false, 0},
        {{0, 0, 4}, {0, 0, -4}, true, 0.5f},        {{0, 3, 4}, {0, 0, -4}, false, 0},
        {{4, 4, 0}, {-2, -4, 0}, true, 1.0f},       {{4, 3, 0}, {-4, 3, 0}, false, 0},
    };
    for (const auto& c : cases)
    {
        float enter, exit;
        EXPECT_EQ(SweptBoxTest(still, {c.place, {1, 1, 1}}, c.motion, &enter, &exit), c.meets) << c.place.x << " " << c.place.z;
        if (c.meets)
        {
            EXPECT_NEAR(enter, c.enter, 1e-6f);
        }
    }
}
