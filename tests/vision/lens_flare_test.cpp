// The sun's flare: how visible it is, where its pictures lie, and its script.
#include <fstream>

#include "effect_context.h"
#include "support/folders.h"

// Draws a scene with a sun and reads pixels back to tell whether the halo and the pictures show,
// checks the fade near the border by handing the visibility function a sun of its own, and takes
// flare scripts through the loader and the saver. The drawing tests change the shared scene in
// place: the post, the mode of the flare's control and its images. A pixel's brightness means
// little by itself, so these tests compare frames of the same view that differ in one thing.
class cFlareTest : public cEffectTest
{
protected:
    T_GLIMMET_CONTROL& Control() { return m_scene.scene->background->sunLight->glimmet; }

    // Beside the sun, where only its halo shines.
    int HaloBrightness(uint32_t effects)
    {
        // The sun's position is read after the frame, so that the pixel is looked up where this
        // frame has the sun.
        DrawFrame(m_scene.scene, m_scene.camera, effects);
        const fvector& sun = *Control().sunPosition;
        return PixelAt(static_cast<int32_t>(sun.x) + 90, static_cast<int32_t>(sun.y)).Sum();
    }

    cFlareScene m_scene;
};

TEST_F(cFlareTest, ThingsBeforeTheSunTakeTheFlareAway)
{
    // Bloom comes twice, the second time after levels 1 and 0, so that the way back up to level 2
    // is covered as well.
    struct T_CASE { uint32_t level, effects; };
    for (const T_CASE& each : {T_CASE{2, 0}, {2, EFFECT_BLOOM}, {2, EFFECT_MOTION_BLUR}, {1, 0}, {0, 0}, {2, EFFECT_BLOOM}})
    {
        SCOPED_TRACE(testing::Message() << "level " << each.level << " effects " << each.effects);
        SetVisionProgramLevel(each.level);
        SetBloomParams(&_VisionBase.postProcess, 0, 0, 0, 1);
        // The whole matrix is kept, as the post must be out of the way again when the next case
        // measures its bright value.
        const FMATRIX aside = m_scene.post->relativeMatrix;
        const int     bright = HaloBrightness(each.effects);
        m_scene.post->relativeMatrix.m[12] = -3.9f;
        m_scene.post->relativeMatrix.m[13] = -5.1f;
        const int dark = HaloBrightness(each.effects);
        EXPECT_GT(bright, dark + 60);
        // The post still covers the sun here. Switching the flare off must not change the pixel at
        // all, which shows that the covered flare had added nothing to it.
        Control().testMode = GLIMMET_OFF;
        EXPECT_EQ(HaloBrightness(each.effects), dark);
        Control().testMode = GLIMMET_TEST_PIXEL;
        m_scene.post->relativeMatrix = aside;
    }
}

TEST_F(cFlareTest, ItFadesTowardsTheEdgeOfTheView)
{
    fvector           sun = {};
    // Without a test of what lies before the sun, the visibility depends on the position alone.
    T_GLIMMET_CONTROL control = {.sunPosition = &sun, .current = Control().current, .testMode = GLIMMET_TEST_NONE};
    struct T_CASE { float x, y, z; int32_t visibility; };
    // The flare fades over the last 40 pixels. At x = 10 it has lost 30 of them: 30 * 255 / 40 is
    // 191 in whole numbers, which leaves 64. x = 630 and y = 470 are also 10 from their edges. On
    // the edge, beyond it, or with z = 0 nothing is left.
    constexpr T_CASE cases[] = {{320, 240, 1, 255}, {10, 240, 1, 255 - 30 * 255 / 40}, {630, 240, 1, 64}, {320, 470, 1, 64},
                                {0, 240, 1, 0}, {640, 240, 1, 0}, {320, 240, 0, 0}, {-50, 240, 1, 0}};
    SetClip(0, 0, 640, 480);
    for (const T_CASE& each : cases)
    {
        sun = {each.x, each.y, each.z};
        EXPECT_EQ(UpdateGlimmetVisibility(&control), each.visibility) << each.x << ", " << each.y;
    }
    ReleaseGlimmetControl(&control);
}

TEST_F(cFlareTest, PicturesLieAcrossTheMiddle)
{
    T_GLIMMET* flare = const_cast<T_GLIMMET*>(Control().current);
    // Position 1 lies as far behind the middle of the view as the sun lies before it: a sun at
    // (200, 100) has this picture at (440, 380).
    flare->images[0].position = 1;
    flare->images[0].frame = 1;
    flare->images[0].size = 60;
    flare->imageCount = 1;
    DrawFrame(m_scene.scene, m_scene.camera);
    const fvector& sun = *Control().sunPosition;
    const auto     x = static_cast<int32_t>(640 - sun.x), y = static_cast<int32_t>(480 - sun.y);
    const int      lit = PixelAt(x, y).Sum();
    Control().images = 0;
    DrawFrame(m_scene.scene, m_scene.camera);
    EXPECT_GT(lit, PixelAt(x, y).Sum() + 60);
}

TEST_F(cFlareTest, ScriptsDescribeFlares)
{
    const std::string path = std::string(INSTALLATION_FOLDER) + "/../flare_test.ini";
    std::ofstream     file(path);
    // The first IMAGE comes before any NAME and so has no flare to belong to; it must not make
    // one. NoHalo and NoBank do not exist, yet the other values on the HALO line must still be
    // read.
    file << "[Flares]\nIMAGE 1 2 3 4 5 6\nNAME Noon\nHALO NoHalo 300 0x80FFFFFF 0.5\nFLARE NoBank\nIMAGE 0xFF8000 200 64.5 0.75 3 9\nNAME Many\n";
    for (int i = 0; i < 40; ++i)
        file << "IMAGE " << i << " 255 10 1 0 0\n";
    // Closing writes out what the stream still holds, without which the loader could find a
    // shortened script.
    file.close();
    t_List flares;
    InitList(&flares, "Flares", DestroyGlimmet, 0);
    LoadGlimmets(nullptr, ToEnginePath(path.c_str()).c_str(), &flares);
    std::remove(path.c_str());
    // Whatever the loader reported about the missing names is dropped here, so that it does not
    // reach later checks.
    cExecScope::boxes.clear();

    ASSERT_EQ(CountListEntries(&flares), 2u);
    const auto* noon = FirstOf<T_GLIMMET>(flares);
    EXPECT_EQ(noon->halo, nullptr);
    EXPECT_EQ(noon->haloSize, 300);
    EXPECT_EQ(noon->haloColour, 0x80FFFFFFu);
    EXPECT_EQ(noon->haloRotation, 0.5f);
    ASSERT_EQ(noon->imageCount, 1u);
    const T_GLIMMET_IMAGE& image = noon->images[0];
    EXPECT_EQ(std::make_tuple(image.colour, image.alpha, image.size, image.position, image.frame, image.number),
              std::make_tuple(0xFF8000u, 200, 64.5f, 0.75f, 3, 9));
    EXPECT_EQ(NextOf(noon)->imageCount, MAX_GLIMMET_IMAGES);
    EmptyList(&flares, 0);
}

// What the editor saves is what it finds the next time.
TEST_F(cFlareTest, SavedFlaresReadBack)
{
    const std::string path = std::string(INSTALLATION_FOLDER) + "/../flare_save_test.ini", enginePath = ToEnginePath(path.c_str());
    t_List flares, read;
    InitList(&flares, "Flares", DestroyGlimmet, 0);
    InitList(&read, "Flares", DestroyGlimmet, 0);
    T_GLIMMET* flare = NewGlimmet(&flares, "Low sun");
    flare->haloSize = 123.25f;
    flare->haloColour = 0x80FFFFFF;
    flare->haloRotation = -0.5f;
    // The first image stays as NewGlimmet made it, so an untouched entry has to survive the way
    // through the text too.
    flare->imageCount = 2;
    flare->images[1] = {.colour = 0xFF8000, .alpha = 200, .frame = 3, .number = 9, .position = 0.75f, .size = 64.5f};
    NewGlimmet(&flares, "Plain");
    ASSERT_TRUE(SaveGlimmets(enginePath.c_str(), &flares));
    // Saving again has to replace the file. If it were appended to, four flares would be read
    // below instead of two.
    ASSERT_TRUE(SaveGlimmets(enginePath.c_str(), &flares)) << "over the first one";
    LoadGlimmets(nullptr, enginePath.c_str(), &read);
    std::remove(path.c_str());

    ASSERT_EQ(CountListEntries(&read), 2u);
    const auto* copy = FirstOf<T_GLIMMET>(read);
    EXPECT_STREQ(copy->name.text, "Low sun");
    EXPECT_EQ(std::make_tuple(copy->haloSize, copy->haloColour, copy->haloRotation, copy->imageCount),
              std::make_tuple(123.25f, 0x80FFFFFFu, -0.5f, 2u));
    // Compares the whole array, including the entries beyond imageCount, so the unused ones must
    // be alike in both flares. The fractions are exact in binary, and rounding in the text cannot
    // blur the comparison.
    EXPECT_EQ(memcmp(copy->images, flare->images, sizeof(copy->images)), 0);
    EmptyList(&flares, 0);
    EmptyList(&read, 0);
}
