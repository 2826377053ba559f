#include <gtest/gtest.h>

#include "support/made_scene.h"

#include "vision/collision/collision_occluder.h"

class Occlusion : public testing::Test
{
protected:
    // A wall of 20 x 2 x 10 m around (0, 50, 0).
    void PlaceWall(uint32_t flags)
    {
        T_TEST_MESH mesh = BoxMesh({10, 1, 5});
        if (flags & OBJ_FROZEN)
            for (fvector& vertex : mesh.vertices)
                vertex.y += 50;
        t_object* wall = world.Add("Wall", mesh);
        wall->objectFlags = flags;
        PositionOf(wall->relativeMatrix) = {0, 50, 0};
        ASSERT_TRUE(occluder.Init(wall));
    }

    T_OCCLUSION Test(fvector centre, float radius) const { return occluder.TestSphere(&centre, radius); }

    cTestScene   world;
    HullOccluder occluder;
    fvector      eye = {0, 0, 0};
};

TEST_F(Occlusion, HidesWhatLiesBehindTheWall)
{
    for (const uint32_t flags : {0u, uint32_t{OBJ_FROZEN}})
    {
        occluder = {};
        PlaceWall(flags);
        EXPECT_EQ(Test({0, 100, 0}, 2), OCCLUSION_VISIBLE) << "nothing is hidden before a view is set";
        occluder.BuildPlanes(&eye);
        EXPECT_EQ(Test({0, 100, 0}, 2), OCCLUSION_HIDDEN);
        EXPECT_EQ(Test({0, 20, 0}, 2), OCCLUSION_VISIBLE) << "before the wall";
        EXPECT_EQ(Test({60, 100, 0}, 2), OCCLUSION_VISIBLE) << "beside it";
        EXPECT_EQ(Test({20, 100, 0}, 5), OCCLUSION_PARTLY) << "on its rim";

        EXPECT_TRUE(occluder.TestObject(world.AddZone("Near", {2, 80, 1}, {3, 3, 3}, 0)));
        EXPECT_FALSE(occluder.TestObject(world.AddZone("Tall", {2, 80, 1}, {3, 3, 30}, 0)));
    }
}

TEST_F(Occlusion, AnEyeInsideSeesEverything)
{
    PlaceWall(0);
    eye = {0, 50, 0};
    occluder.BuildPlanes(&eye);
    EXPECT_EQ(Test({0, 100, 0}, 2), OCCLUSION_VISIBLE);
}
