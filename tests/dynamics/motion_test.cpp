// Bodies that fall, stand, slide and do the same again.
#include "exec/exec_context.h"
#include "support/physics_scene.h"

class Motion : public cExecTest
{
protected:
    Motion() { InitExec(&options); }
};

TEST_F(Motion, HullDroppedOnTheGroundComesToRest)
{
    cPhysicsScene scene(GroundMesh(40, 5, [](float x, float y) { return 0.03f * ExactSin(x) * ExactCos(y); }));
    const cObject* hull = scene.AddHull(PrismMesh(6, 1.5f, 1), 4000, {3, 4, 4});
    scene.Run(4);
    EXPECT_NEAR(hull->body->mQ.z, 1.0f, 0.05f);
    EXPECT_LT(FVectorNorm(&hull->body->mDQ), 0.05f);
    EXPECT_GT(AxisOf(hull->body->worldMatrix, 2).z, 0.99f) << "upright, as it fell";
}

TEST_F(Motion, FiveTonsStandOnFourSpringsAndSlideOverSeams)
{
    cPhysicsScene scene(FlatGround(80, 3));
    auto* truck = scene.Add(new cSprungTruck(&scene.models, {0, -100, 1.6f}));
    scene.Run(3);
    EXPECT_FALSE(truck->body->mFlags & BODY_AWAKE);
    EXPECT_NEAR(truck->body->mQ.z, 1.4f, 0.001f);

    truck->drive = 10000;
    float fastestUpOrDown = 0.0f;
    for (int step = 0; step < 600; ++step)
    {
        StepDynamics(scene.physics);
        fastestUpOrDown = std::max(fastestUpOrDown, std::fabs(truck->body->mDQ.z));
    }
    EXPECT_NEAR(truck->body->mDQ.y, 20.0f, 0.1f);
    EXPECT_LT(fastestUpOrDown, 0.005f);
}

// Dropped from a height: it dives, comes up again and lies as deep as its weight says. Then it rides out a storm.
TEST_F(Motion, HullsFloat)
{
    cPhysicsScene    scene(GroundMesh(40, 4, [](float, float) { return -20.0f; }));
    T_WAVE_SPECTRUM* waves = NewWaveSpectrum(
        {.choppiness = 1, .amplitude = 7e-7f, .speed = 1, .directionalPower = 2, .tileX = scene.WATER_CELL, .tileY = scene.WATER_CELL});
    scene.AddWater(*waves);
    const cObject* box = scene.AddHull(BoxMesh({2, 1.5f, 0.6f}), 7200, {1, 2, 6});
    const cObject* barrel = scene.AddHull(PrismMesh(12, 1, 0.5f), 100, {10, 2, 3});
    scene.Run(10);
    EXPECT_NEAR(box->body->mQ.z, 0, 0.01f) << "half of it is under water";
    EXPECT_NEAR(barrel->body->mQ.z, 0.5f - 0.1f / 3, 0.02f);
    for (const cObject* hull : {box, barrel})
        EXPECT_LT(FVectorNorm(&hull->body->mDQ), 0.1f);

    waves->settings.wind = {20, 5};
    UpdateWaves(waves);
    float lowest = 0, highest = 0;
    for (int step = 0; step < 1200; ++step)
    {
        AnimateWaves(waves, step * STEP_TIME);
        scene.MoveWater(*waves);
        scene.Run(1.01f * STEP_TIME);
        lowest = std::min(lowest, box->body->mQ.z);
        highest = std::max(highest, box->body->mQ.z);
    }
    KillWaveSpectrum(waves);
    EXPECT_GT(AxisOf(box->body->worldMatrix, 2).z, 0.9f);
    EXPECT_LT(highest - lowest, 3.0f);
    EXPECT_GT(highest - lowest, 0.2f);
}

TEST_F(Motion, FloatingHullsKeepTheirSpeed)
{
    cPhysicsScene    scene(GroundMesh(40, 4, [](float, float) { return -20.0f; }));
    T_WAVE_SPECTRUM* calm = NewWaveSpectrum({.speed = 1, .directionalPower = 2, .tileX = scene.WATER_CELL, .tileY = scene.WATER_CELL});
    scene.AddWater(*calm);
    const cObject* boat = scene.AddHull(BoxMesh({1.5f, 3, 0.6f}), 5000, {1, -15, 0.32f});
    boat->body->mDQ = {0, 15, 0};
    scene.Run(1);
    EXPECT_NEAR(boat->body->mDQ.y, 15, 0.1f);
    EXPECT_NEAR(boat->body->mQ.z, 0.32f, 0.05f);
    KillWaveSpectrum(calm);
}

TEST_F(Motion, OneBodyThatIsNoNumberHarmsNoOther)
{
    for (int lost = 0; lost < 8; ++lost)
    {
        cPhysicsScene         scene(FlatGround(20, 5));
        std::vector<cObject*> boxes;
        for (int i = 0; i < 8; ++i)
            boxes.push_back(scene.AddHull(BoxMesh({1, 1, 1}), 1000, {4.0f * i - 15, 1, 1.1f}));
        boxes[lost]->body->mQ.x = NAN;
        scene.Run(1);
        for (int i = 0; i < 8; ++i)
            EXPECT_TRUE(i == lost || boxes[i]->body->mQ.z > 0.9f) << i << " beside " << lost;
    }
}

static uint32_t HashOf(const std::vector<uint8_t>& bytes)
{
    uint32_t hash = 2166136261u;
    for (const uint8_t byte : bytes)
        hash = (hash ^ byte) * 16777619u;
    return hash;
}

// Replays and races over the network make the same steps again, elsewhere and in another build.
TEST_F(Motion, SameStartGivesTheSameBytesInEveryRunAndBuild)
{
    cPhysicsScene scene(GroundMesh(40, 4, [](float x, float y) { return ExactSin(x * 0.2f) * ExactCos(y * 0.15f); }));
    for (int i = 0; i < 30; ++i)
        scene.AddHull(PrismMesh(4 + i % 12, 1, 0.5f + 0.1f * (i % 5)), 1500 + 100 * i,
                      {3.5f * (i % 6) - 9, 3.5f * (i / 6) - 9, 3 + 0.5f * (i % 7)});
    for (int i = 0; i < 3; ++i)
        scene.Add(new cSprungTruck(&scene.models, {10.0f * i - 10, -30, 4}))->drive = 5000;
    scene.Run(1);
    ResetWorldObjects(scene.physics);
    const std::vector<uint8_t> start = scene.SaveState();

    std::vector<uint8_t> ends[2];
    for (auto& end : ends)
    {
        CallWorldObjects(scene.physics);
        EXPECT_EQ(scene.SaveState(), start);
        scene.Run(5);
        end = scene.SaveState();
    }
    EXPECT_EQ(ends[0], ends[1]);
    EXPECT_EQ(HashOf(ends[0]), 1246835376u);
}
