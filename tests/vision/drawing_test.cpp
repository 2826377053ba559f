// Pixels of scenes drawn without programs and with those of both levels.
#include "picasso/display/display.h"
#include "picasso/hooks.h"
#include "picasso/texture/card_texture.h"
#include "vision_context.h"

// Draws small scenes and reads single pixels of the back buffer to see whether order, blending,
// hiding, lighting and device loss come out right. The fixture looks along y from -10 at the
// origin, so an object with smaller y is nearer. Most scenes are built once and then drawn through
// AtAllLevels, which switches the program level under the living scene. The colours are pure red
// and blue, so one channel tells which object is seen.
class cDrawingTest : public cVisionTest
{
protected:
    cDrawingTest() : cVisionTest(T_ENGINE_OPTIONS{})
    {
        m_red = m_sample->AddMaterial("Red", 0xFFFF0000);
        m_blue = m_sample->AddMaterial("Blue", 0xFF0000FF);
        m_sample->LookAt({0, -10, 0}, {0, 0, 0});
    }

    // Runs it at all levels in turn, without starting anew.
    template <class Function>
    static void AtAllLevels(const Function& function)
    {
        // Level 2 comes again at the end, so that the way back up from 0 is tried too, with
        // whatever the lower levels left behind.
        for (const uint32_t level : {2u, 1u, 0u, 2u})
        {
            SCOPED_TRACE(testing::Message() << "level " << level);
            SetVisionProgramLevel(level);
            function();
        }
    }

    struct T_PIXEL { int r, g, b; };

    static T_PIXEL PixelAt(int32_t x, int32_t y)
    {
        uint32_t pixel = 0;
        EXPECT_TRUE(ReadRegion(&pixel, x, y, 1, 1, BUFFER_BACK));
        return {static_cast<int>(pixel >> 16 & 0xFF), static_cast<int>(pixel >> 8 & 0xFF), static_cast<int>(pixel & 0xFF)};
    }

    // Draws a whole new frame at each call, so a test that asks for two channels in two calls
    // compares two frames.
    T_PIXEL Draw(int32_t x = 320, int32_t y = 240)
    {
        DrawFrame(m_scene, m_sample->camera);
        return PixelAt(x, y);
    }

    T_MATERIAL* m_red;
    T_MATERIAL* m_blue;
};

TEST_F(cDrawingTest, NearerHidesFartherWhicheverComesFirst)
{
    m_sample->AddBox("Near", m_red, {0, -3, 0}, {0.5f, 0.5f, 0.5f});
    m_sample->AddBox("Far", m_blue, {0, 3, 0}, {2, 0.5f, 2});
    m_sample->AddBox("Farther", m_red, {0, 6, 0}, {3, 0.5f, 3});
    AtAllLevels([&]
    {
        EXPECT_GT(Draw().r, 60);
        EXPECT_LT(Draw().b, 45);
        // Right of the middle the small box no longer covers the blue one, which in turn must hide
        // the red one behind it.
        EXPECT_GT(Draw(390, 240).b, 60);
    });
}

TEST_F(cDrawingTest, GlassShowsWhatStandsBehindIt)
{
    // An alpha of 0x80 is 128 of 255, about half, so the blue of the glass and the red of the wall
    // must both come through.
    T_MATERIAL* glass = m_sample->AddMaterial("Glass", 0x800000FF);
    m_sample->AddBox("Window", glass, {0, -3, 0}, {0.5f, 0.1f, 0.5f});      // made first, drawn last
    m_sample->AddBox("Wall", m_red, {0, 3, 0}, {2, 0.5f, 2});
    AtAllLevels([&]
    {
        EXPECT_GT(Draw().r, 25);
        EXPECT_GT(Draw().b, 25);
    });
}

// Batches change only what differs from the one before, also when that has nothing to draw.
TEST_F(cDrawingTest, HolesStayOpenWhileOtherCutOutsAreHidden)
{
    T_TEXTURE* disc = MakeDiscTexture("Disc");
    // The one disc fills four slots, two in each material, so three uses are added to the one it
    // comes with.
    disc->useCount += 3;
    T_MATERIAL* hidden = m_sample->AddMaterial("Hidden", 0xFF0000FF, {{SLOT_DIFFUSE, disc}, {SLOT_OPACITY, disc}});
    T_MATERIAL* shown = m_sample->AddMaterial("Shown", 0xFF0000FF, {{SLOT_DIFFUSE, disc}, {SLOT_OPACITY, disc}});
    // Apart from the name, this is all that differs between the two materials. Whatever the hidden
    // batch has skipped must still be set for the shown one.
    shown->zBias = 1;
    m_sample->AddBox("HiddenFence", hidden, {0, -2, 0}, {1, 0.1f, 1})->objectFlags |= OBJ_HIDDEN;
    m_sample->AddBox("Fence", shown, {0, -3, 0}, {1, 0.1f, 1});
    m_sample->AddBox("Wall", m_red, {0, 3, 0}, {2, 0.5f, 2});
    // Red in the middle means that the wall is seen through the fence. Drawn without its holes,
    // the fence would be blue there.
    AtAllLevels([&] { EXPECT_GT(Draw().r, 60); });
}

TEST_F(cDrawingTest, HiddenObjectsTakeTheirChildrenAlong)
{
    t_object* parent = m_sample->AddBox("Parent", m_red, {3, 0, 0}, {1, 1, 1});
    t_object* child = m_sample->AddBox("Child", m_blue, {0, 0, 0}, {1, 1, 1});
    // The parent stands at x = 3, so -3 puts the child at the origin, in the middle of the
    // picture.
    Hang(parent, child, {-3, 0, 0});
    EXPECT_GT(Draw().b, 60);
    EXPECT_TRUE(IsObjectDrawn(m_scene, child));
    HideObject(parent);
    EXPECT_EQ(Draw().b, 0);
    EXPECT_FALSE(IsObjectDrawn(m_scene, child));
    ShowObject(parent);
    // The context can leave out one object by itself, although the scene still shows it.
    m_sample->camera->hidden = child;
    EXPECT_EQ(Draw().b, 0);
    m_sample->camera->hidden = nullptr;
}

TEST_F(cDrawingTest, LightsCanBeLeftOutForOneObject)
{
    constexpr uint32_t sunLight = 2;
    t_object* box = m_sample->AddBox("Box", m_red, {0, 0, 0}, {1, 1, 1});
    SetVisionProgramLevel(0);
    const int both = Draw().r;
    // The mask names lights to leave out: with this bit the box gets darker, and with 0 it has
    // exactly its old brightness again.
    box->lightMask = sunLight;
    EXPECT_LT(Draw().r, both - 10);
    box->lightMask = 0;
    EXPECT_EQ(Draw().r, both);
}

TEST_F(cDrawingTest, MaterialsKeepTheirLookThroughAllLevels)
{
    m_sample->AddMaterialRow();
    m_sample->LookAt({0, -14, 3}, {0, 0, 1});
    const auto look = [&]
    {
        DrawFrame(m_scene, m_sample->camera);
        std::vector<T_PIXEL> pixels;
        // Takes 30 columns of 16 points across the row of materials, 480 pixels in all.
        for (int x = 20; x < 620; x += 20)
            for (int y = 160; y < 320; y += 10)
                pixels.push_back(PixelAt(x, y));
        return pixels;
    };
    // The engine starts at level 2 here, so this is the look that the others are measured by.
    const std::vector<T_PIXEL> best = look();
    AtAllLevels([&]
    {
        const std::vector<T_PIXEL> now = look();
        float difference = 0;
        for (size_t i = 0; i < best.size(); ++i)
            difference += static_cast<float>(std::abs(best[i].r - now[i].r) + std::abs(best[i].g - now[i].g) +
                                             std::abs(best[i].b - now[i].b));
        // The difference is the sum of three channels, averaged over the points: 5 in every
        // channel would make 15 and fail. Level 2 is compared with itself and has to match almost
        // exactly.
        EXPECT_LT(difference / static_cast<float>(best.size()), _PicassoBase->shaderLevel == 2 ? 1.0f : 15.0f);
    });
}

TEST_F(cDrawingTest, ALostDeviceComesBack)
{
    t_object* box = m_sample->AddBox("Box", m_red, {0, 0, 0}, {1, 1, 1});
    // Moves the box into dynamic vertex and index buffers, so the reset concerns these as well.
    SetVertexTableDynamic(TableOf(box), VT_DYNAMIC_VB | VT_DYNAMIC_IB);
    EXPECT_GT(Draw().r, 60);
    // The hook is called as around a reset, with 0 before it and 1 after it.
    DeviceResetHook(0);
    DeviceResetHook(1);
    EXPECT_GT(Draw().r, 60);
}

TEST_F(cDrawingTest, TheLayerStartsAgain)
{
    // The sample goes while the layer still runs, and a new one is made after the new start. The
    // fixture's m_red belongs to the old one, which is why the box below gets a material of its
    // own.
    delete m_sample;
    KillVision();
    InitVision(2);
    m_sample = new cSampleScene;
    m_scene = m_sample->scene;
    m_sample->LookAt({0, -10, 0}, {0, 0, 0});
    m_sample->AddBox("Box", m_sample->AddMaterial("Red", 0xFFFF0000), {0, 0, 0}, {1, 1, 1});
    EXPECT_GT(Draw().r, 60);
}

// Menus lay such pictures over others.
TEST_F(cDrawingTest, ViewportsMarkWhatTheirSceneCovers)
{
    m_sample->AddBox("Box", m_red, {0, 0, 0}, {1, 1, 1});
    T_VP_CONFIG config;
    SetDefaultVPConfig(&config);
    config.flags |= VP_TO_TEXTURE;
    config.distance = 10.0f;
    const T_VIEWPORT_INIT init = {.config = &config, .scene = m_scene, .width = 64, .height = 32};
    T_VIEWPORT*           viewport = NewViewPort(&init);
    CalcViewPortCamera(viewport);
    AtAllLevels([&]
    {
        BeginScene();
        RenderViewPort(viewport);
        RenderViewPortAlpha(viewport);
        EndScene();
        // Fetches the picture into the texture's data, which is read next, so a failure has to end
        // the function here.
        ASSERT_TRUE(ReadTextureToRaster(viewport->renderTexture));
        const auto* row = reinterpret_cast<const uint32_t*>(viewport->renderTexture->data) + 240 * viewport->renderTexture->width;
        // The top byte is the alpha: 255 where the box covers the picture. Near the left edge
        // there is nothing, and the whole pixel is 0, colour and alpha alike.
        EXPECT_EQ(row[320] >> 24, 255u);
        EXPECT_GT(row[320] >> 16 & 0xFF, 60u);
        EXPECT_EQ(row[20], 0u);
    });
    DelViewPort(viewport);
}

TEST_F(cDrawingTest, AMaterialWithoutStagesShowsNoTextureOfAnother)
{
    // Both colours of the checker are the same, so the texture is one plain colour.
    const auto plain = [](const char* name, uint32_t colour) { return MakeCheckerTexture(name, 8, 2, colour, colour); };
    T_MATERIAL* red = m_sample->AddMaterial("Red picture", 0xFFFFFFFF, {{SLOT_DIFFUSE, plain("Red", 0xFFFF0000)}});
    m_sample->AddBox("Before", red, {-3, -1, 0}, {0.5f, 0.5f, 0.5f});
    m_sample->AddBox("Bare", GetDefaultMaterial(), {0, 0, 0}, {1, 1, 1});
    m_sample->AddBox("After", red, {3, 1, 0}, {0.5f, 0.5f, 0.5f});
    AtAllLevels([&]
    {
        // The frame that counts is the second, which begins with the state that the first one
        // left.
        Draw();
        const T_PIXEL bare = Draw();
        EXPECT_GT(bare.g, 20);
        // The bare box is to look grey. With the red texture still in place green would be missing
        // and red stand far above it.
        EXPECT_NEAR(bare.r, bare.g, 20);
    });
}
