// What each effect does to the picture, and what it leaves alone.
#include "effect_context.h"
#include "vision/hooks.h"
#include "vuzivov/matrix.h"

// Draws a white lamp on a black background, with and without effects, and compares pixels or
// counts those in between. Draw gives one pixel after a fresh frame; EdgeWidth measures how far
// the lamp's edges are smeared along a row. The tests steer the effects through the camera's lens,
// _VisionBase.postProcess, the frame time in MainLoop and the pause hook in VisionHooks. Motion
// blur compares a frame with the one before, so there the order and number of frames matter.
class cPostProcessTest : public cEffectTest
{
protected:
    cPostProcessTest()
    {
        m_lamp = m_scene.AddBox("Lamp", Lamp(), {0, 0, 0}, {0.5f, 0.1f, 0.5f});
        m_scene.LookAt({0, -10, 0}, {0, 0, 0});
    }

    T_MATERIAL* Lamp()
    {
        T_MATERIAL* lamp = m_scene.AddMaterial("Lamp", 0xFFFFFFFF);
        // The lamp shines by itself, so its brightness does not depend on the scene's lights.
        SetMaterialSelfIllum(lamp, 255);
        return lamp;
    }

    T_PIXEL Draw(uint32_t effects, const fvector& point)
    {
        DrawFrame(m_scene.scene, m_scene.camera, effects);
        return PixelOf(m_scene.camera, point);
    }

    // How many pixels of a row are neither lamp nor background.
    int EdgeWidth(uint32_t effects)
    {
        DrawFrame(m_scene.scene, m_scene.camera, effects);
        int between = 0;
        // The 240 columns around the middle take in both side edges of the lamp.
        for (int x = 200; x < 440; ++x)
            between += PixelAt(x, 240).Sum() > 20 && PixelAt(x, 240).Sum() < 740;
        return between;
    }

    cSampleScene m_scene;
    t_object*    m_lamp;
};

TEST_F(cPostProcessTest, BrightThingsGlow)
{
    // The lamp ends at x = 0.5, so this point lies just outside it.
    const fvector beside = {0.6f, 0, 0};
    SetBloomParams(&_VisionBase.postProcess, 1.0f, 0.5f, 0.0f, 0.8f);
    EXPECT_EQ(Draw(0, beside).Sum(), 0);
    EXPECT_GT(Draw(EFFECT_BLOOM, beside).Sum(), 60);
    EXPECT_EQ(Draw(EFFECT_BLOOM, {3, 0, 3}).Sum(), 0);
    SetBloomParams(&_VisionBase.postProcess, 0.0f, 0.5f, 0.0f, 0.8f);
    EXPECT_EQ(Draw(EFFECT_BLOOM, beside).Sum(), 0);
}

TEST_F(cPostProcessTest, WhatIsOutOfFocusBlurs)
{
    const int sharp = EdgeWidth(0);
    // The lamp is 10 away from the camera, exactly in focus here and far behind the focus of 2
    // below.
    SetDepthOfField(&m_scene.camera->depthOfField, 10.0f, 1.0f, 0.4f);
    EXPECT_LE(EdgeWidth(EFFECT_DEPTH_OF_FIELD), sharp + 5);
    SetDepthOfField(&m_scene.camera->depthOfField, 2.0f, 1.0f, 0.4f);
    EXPECT_GT(EdgeWidth(EFFECT_DEPTH_OF_FIELD), sharp + 15);
}

// Lenses and times without a sensible value leave the picture sharp.
TEST_F(cPostProcessTest, SenselessSettingsBlurNothing)
{
    const int sharp = EdgeWidth(0);
    MainLoop.displayFrameTime = 0;
    EXPECT_EQ(EdgeWidth(EFFECT_MOTION_BLUR), sharp);
    // Drawn twice, because the first frame has no earlier one to blur against and would be sharp
    // anyway.
    EXPECT_EQ(EdgeWidth(EFFECT_MOTION_BLUR), sharp);
    T_DEPTH_OF_FIELD& lens = m_scene.camera->depthOfField;
    for (const T_DEPTH_OF_FIELD& senseless : {T_DEPTH_OF_FIELD{5, 0, 0, 1, 0, 0.05f}, T_DEPTH_OF_FIELD{0.05f, 0, 0, 1, 8, 0.05f}})
    {
        lens = senseless;
        EXPECT_EQ(EdgeWidth(EFFECT_DEPTH_OF_FIELD), sharp);
    }
    SetDepthOfField(&lens, 10, 8, 0);
    EXPECT_EQ(EdgeWidth(EFFECT_DEPTH_OF_FIELD), sharp);
}

TEST_F(cPostProcessTest, WhatMovesBlursUntilTheWorldStops)
{
    // Static, because the hook is a plain function pointer and its lambda can capture nothing. The
    // value outlives a run, so it is set anew below.
    static bool isPaused;
    isPaused = false;
    VisionHooks.isPhysicsPaused = [] { return isPaused; };
    const int sharp = EdgeWidth(0);
    MainLoop.displayFrameTime = 16667;
    const auto step = [&]
    {
        m_scene.camera->camera.matrix.m[12] += 0.2f;
        return EdgeWidth(EFFECT_MOTION_BLUR);
    };
    EXPECT_EQ(step(), sharp) << "nothing is known of the frame before the first";
    EXPECT_GT(step(), sharp + 5);
    isPaused = true;
    EXPECT_GT(step(), sharp + 5);
    // Nothing moves in this frame, yet the blur of the last movement must stay.
    EXPECT_GT(EdgeWidth(EFFECT_MOTION_BLUR), sharp + 5) << "a paused picture keeps its motion";
    isPaused = false;
    // The first frame after the pause is not checked; from the second on, two frames without
    // movement are compared.
    EdgeWidth(EFFECT_MOTION_BLUR);
    EXPECT_EQ(EdgeWidth(EFFECT_MOTION_BLUR), sharp);
    VisionHooks.isPhysicsPaused = nullptr;
}

// Such an object blurs away from the edge, as what is farther ahead does.
TEST_F(cPostProcessTest, WhatWasBehindTheCameraCameFromTheEdgeOfTheView)
{
    MainLoop.displayFrameTime = 200000;
    m_scene.AddBox("Bar", Lamp(), {0, -8, -0.5f}, {0.5f, 0.1f, 0.1f});
    // At -6 the camera has passed the bar at y = -8 and looks away from it; at -10 the bar is 2
    // ahead.
    for (const float place : {-6.0f, -10.0f})
    {
        PositionOf(m_scene.camera->camera.matrix).y = place;
        Draw(EFFECT_MOTION_BLUR, {});
    }
    // Both points lie on the bar's front, just within its upper and its lower rim. The bar is
    // below the middle of the view, so the lower rim is nearer the edge, and the blur dims it
    // more.
    EXPECT_GT(PixelOf(m_scene.camera, {0, -8.1f, -0.41f}).Sum(), PixelOf(m_scene.camera, {0, -8.1f, -0.59f}).Sum() + 100);
}

// Though the scene is drawn for a mirror as well, and the first picture of a pause shows a last movement.
TEST_F(cPostProcessTest, WhatMovesWithTheCameraStaysSharp)
{
    static bool isPaused;
    isPaused = false;
    VisionHooks.isPhysicsPaused = [] { return isPaused; };
    const int sharp = EdgeWidth(0);
    MainLoop.displayFrameTime = 16667;
    T_3D_CONTEXT mirror = {};
    // The mirror keeps the camera's first place while the camera moves on, so what is drawn
    // through it must not count as the main view's previous frame.
    Copy3DContext(&mirror, m_scene.camera);
    for (int frame = 0; frame < 8; ++frame)
    {
        // Frame 4 is paused but still moves, frame 5 is paused and stands, and from frame 6 on
        // everything moves again.
        isPaused = frame == 4 || frame == 5;
        if (frame != 5)
            for (FMATRIX* moved : {&m_scene.camera->camera.matrix, &m_lamp->relativeMatrix})
                PositionOf(*moved).x += 0.2f;
        BeginScene();
        RenderScene(m_scene.scene, &mirror, 0, nullptr);
        EndScene();
        EXPECT_EQ(EdgeWidth(EFFECT_MOTION_BLUR), sharp) << frame;
    }
    VisionHooks.isPhysicsPaused = nullptr;
}

TEST_F(cPostProcessTest, CornersAreDarkerAndWallsAreNot)
{
    T_MATERIAL* grey = m_scene.AddMaterial("Grey", 0xFF808080);
    m_scene.AddBox("Floor", grey, {0, 0, -1}, {4, 4, 0.5f});
    m_scene.AddBox("Wall", grey, {0, 1, 1}, {4, 0.1f, 2});
    m_scene.LookAt({0, -6, 2}, {0, 0, 0});
    // The corner point lies on the floor 0.03 in front of the wall. The other two are 1.5 above
    // the floor and 2.9 in front of the wall, too far to be darkened.
    const fvector corner = {2, 0.87f, -0.5f}, wall = {2, 0.9f, 1}, floor = {1, -2, -0.5f};
    const int     plainCorner = Draw(0, corner).Sum(), plainWall = Draw(0, wall).Sum(), plainFloor = Draw(0, floor).Sum();
    EXPECT_LT(Draw(EFFECT_AMBIENT_OCCLUSION, corner).Sum(), plainCorner * 9 / 10);
    EXPECT_NEAR(Draw(EFFECT_AMBIENT_OCCLUSION, wall).Sum(), plainWall, 2);
    EXPECT_NEAR(Draw(EFFECT_AMBIENT_OCCLUSION, floor).Sum(), plainFloor, 2);
}

TEST_F(cPostProcessTest, EdgesLoseTheirStairs)
{
    // The turn is about the axis the camera looks along, so the lamp's edges run slantwise over
    // the pixels and form stairs.
    FMatMakeYRot(&m_lamp->relativeMatrix, 0.3f);
    const auto countGreys = [&](uint32_t effects)
    {
        DrawFrame(m_scene.scene, m_scene.camera, effects);
        int greys = 0;
        for (int y = 180; y < 300; ++y)
            for (int x = 250; x < 390; ++x)
                greys += PixelAt(x, y).Sum() > 100 && PixelAt(x, y).Sum() < 600;
        return greys;
    };
    EXPECT_GT(countGreys(EFFECT_ANTI_ALIAS), countGreys(0) + 50);
}

// All effects at once, through a loss of the device, another screen mode and another program level. Without effects the
// frame costs what it did before.
TEST_F(cPostProcessTest, EffectsComeAndGo)
{
    constexpr uint32_t all = 0x1F;
    const fvector      middle = {0, 0, 0};
    // Records what the device is asked to do for one frame without effects; the count serves as
    // the cost of that frame.
    const auto         countCalls = [&]
    {
        std::vector<T_DEVICE_CALL> calls;
        Device().Record(&calls);
        DrawFrame(m_scene.scene, m_scene.camera);
        Device().Record(nullptr);
        return calls.size();
    };
    const size_t calls = countCalls();
    const int    plain = Draw(0, middle).Sum();
    EXPECT_GT(plain, 700);
    EXPECT_GT(Draw(all, middle).Sum(), 700);
    LoseDevice();
    EXPECT_GT(Draw(all, middle).Sum(), 700);
    OpenDisplay(FindScreenModeIndex("800x600x32", 0, 0), true, 0, 0, 0, 0);
    const T_RPOS screen = {0, 0, 800, 600};
    // The camera's viewport still has the old size and must be fitted to the new screen.
    Set3DContextFromRpos(&screen, m_scene.camera);
    EXPECT_GT(Draw(all, middle).Sum(), 700);
    EXPECT_EQ(_VisionBase.postProcess.targets[TARGET_SCENE]->width, 800);
    SetVisionProgramLevel(1);
    EXPECT_GT(Draw(all, middle).Sum(), 700);
    SetVisionProgramLevel(2);
    EXPECT_GT(Draw(all, middle).Sum(), 700);
    // Neither the loss, the new mode nor the effects drawn in between may leave extra work in a
    // plain frame.
    EXPECT_EQ(countCalls(), calls);
    // The effects' targets are kept for a while after their last use; after this many frames
    // without effects all must be released.
    for (int view = 0; view < 300; ++view)
        DrawFrame(m_scene.scene, m_scene.camera);
    for (const T_TEXTURE* target : _VisionBase.postProcess.targets)
        EXPECT_EQ(target, nullptr);
}
