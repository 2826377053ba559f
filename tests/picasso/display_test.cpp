// Adapters and modes, and a device that is lost, restored and opened anew.
#include "picasso_context.h"

#include "host/display/device_states.h"
#include "picasso/hooks.h"

namespace
{
// Runs on the null backend, whose device lets a test swap the adapters, lose the device and look
// at the states that were set.
class cDisplayTest : public cPicassoTest
{
protected:
    cDisplayTest() : cPicassoTest(DisplayBackend::Null) {}

    // One adapter with the given modes, each in all formats asked for.
    static T_DISPLAY_ADAPTER Adapter(const char* name, std::vector<T_DISPLAY_MODE> modes)
    {
        // Starts from a copy of the device's first adapter, so that everything but name and modes
        // stays as the device reported it.
        T_DISPLAY_ADAPTER adapter = Device().Adapters()[0];
        adapter.description = name;
        adapter.modes = std::move(modes);
        return adapter;
    }

    static std::vector<std::string> ModeNames()
    {
        std::vector<std::string> names;
        char                     name[64];
        // Asks for one index after the other until there is no such mode, so a name's position in
        // the list is its mode index.
        for (uint32_t i = 0; GetDeviceModeName(i, name); ++i)
            names.push_back(name);
        return names;
    }

    // Static because the hook's lambdas capture nothing. Tests that use it clear it first and take
    // the hook away at the end.
    inline static std::vector<uint32_t> s_hookCalls;
};

TEST_F(cDisplayTest, ModesAreListedOnceAndSorted)
{
    std::vector<std::string> own = ModeNames();
    std::ranges::sort(own);
    EXPECT_EQ(std::ranges::adjacent_find(own), own.end());

    // Of the eight modes six remain: the two rates of 1024x768 share one entry, which keeps the
    // higher rate of 85, and 320x200 is left out.
    Device().ReplaceAdapters({Adapter("one", {
        {1024, 768, 60, CARD_X8R8G8B8}, {1024, 768, 85, CARD_X8R8G8B8}, {800, 600, 60, CARD_X8R8G8B8}, {1024, 600, 60, CARD_X8R8G8B8},
        {640, 480, 60, CARD_X8R8G8B8}, {640, 480, 60, CARD_R5G6B5}, {320, 200, 60, CARD_R5G6B5}, {640, 480, 60, CARD_A8R8G8B8}})});
    ASSERT_TRUE(EnumerateAdaptors());
    EXPECT_EQ(ModeNames(), (std::vector<std::string>{"640x480 16 bit", "640x480 32 bit", "800x600 32 bit", "1024x600 32 bit",
                                                     "1024x768 32 bit", "640x480 32 bit"}));
    EXPECT_EQ(GetAdaptor(0)->devices[0].modes[4].refreshRate, 85u);
    EXPECT_EQ(GetDeviceModeIndex(), 0u);

    EXPECT_EQ(FindScreenModeIndex("1024x768x32", 0, 0), 4u);
    EXPECT_EQ(FindScreenModeIndex("640x480x32", 0, 0), 1u);
    EXPECT_EQ(FindScreenModeIndex("1280x1024x32", 0, 0), 4u) << "the size of a former monitor gives way to the desktop's";
    EXPECT_EQ(FindScreenModeIndex("1024x768x32", 99, 99), 4u) << "saved settings may name adapters that are gone";
    EXPECT_EQ(GetAdaptorName(1), nullptr);

    EXPECT_EQ(FindWindowModeIndex("1024x768x32", 0, 0), 4u);
    // An unlisted window size is appended to the list, here as index 6 behind the six modes from
    // above. An absurd width isn't added and leads to index 0.
    EXPECT_EQ(FindWindowModeIndex("1100x700x32", 0, 0), 6u) << "a window may have any size";
    EXPECT_EQ(ModeNames().back(), "1100x700 32 bit");
    EXPECT_EQ(FindWindowModeIndex("99999x700x32", 0, 0), 0u);
}

TEST_F(cDisplayTest, AdaptersWithoutUsableModesAreLeftOut)
{
    // 320x200 is the only mode and gets left out, so the enumeration reports failure.
    Device().ReplaceAdapters({Adapter("small", {{320, 200, 60, CARD_R5G6B5}})});
    EXPECT_FALSE(EnumerateAdaptors());
}

// Indexes from old settings lead to the nearest mode that opens.
TEST_F(cDisplayTest, OpensWhateverIndexesItIsGiven)
{
    OpenDisplay(9999, false, 7, 7, 0, 0);
    EXPECT_EQ(_PicassoBase->displayState, DISPLAY_READY);
    EXPECT_TRUE(cExecScope::boxes.empty());
}

// Plays a loss through: what the card forgets is given up and made again, what it keeps stays.
TEST_F(cDisplayTest, SurvivesALostDevice)
{
    s_hookCalls.clear();
    DeviceResetHook = [](uint32_t restored) { s_hookCalls.push_back(restored); };
    T_TEXTURE*      picture = MakeTexture("picture", 8, 8, std::vector<uint32_t>(64, 0xFFFFFFFF));
    T_TEXTURE*      target = CreateEmptyTexture("target", 0, MODE_ARGB_8888, 64, 64, 1);
    T_CARD_TEXTURE* pictureOnCard = picture->card;
    // Taken before the loss. The same amount at the end shows that nothing was left behind or
    // counted twice.
    const uint32_t  memory = GetVideoMemoryUsed(VIDEO_TEXTURES);
    ASSERT_TRUE(HasCardTexture(target->card));

    Device().Lose(1);
    EXPECT_FALSE(SwapScreenBuffers());
    // With false as second argument the call gives up what the card forgets, with true it also
    // tries to bring the device back. The target's card texture is gone after this, while the
    // picture keeps the very same one.
    EXPECT_FALSE(ValidateDisplayDevice(0, false));
    EXPECT_FALSE(ValidateDisplayDevice(0, false)) << "a second loss releases nothing twice";
    EXPECT_FALSE(HasCardTexture(target->card));
    EXPECT_EQ(picture->card, pictureOnCard);
    EXPECT_LT(GetVideoMemoryUsed(VIDEO_TEXTURES), memory);

    // Drawing goes on while the device is lost. The calls have to get through without a crash, and
    // nothing is expected on the screen.
    DrawRectangle(0, 0, 10, 10, 0xFFFFFFFF);
    FlushDrawBuffers(nullptr, nullptr, true);

    EXPECT_FALSE(ValidateDisplayDevice(0, true)) << "still lost";
    EXPECT_TRUE(ValidateDisplayDevice(0, true));
    EXPECT_TRUE(HasCardTexture(target->card));
    EXPECT_EQ(GetVideoMemoryUsed(VIDEO_TEXTURES), memory);
    // The hook is called once with 0 for the release and once with 1 for the return, however often
    // the device was checked in between.
    EXPECT_EQ(s_hookCalls, (std::vector<uint32_t>{0, 1}));
    EXPECT_TRUE(SwapScreenBuffers());

    // The hook is global and would otherwise stay set for the tests that follow.
    DeviceResetHook = nullptr;
    RemoveResource(picture);
    RemoveResource(target);
}

// After a change of mode everything that was on the card is there again.
TEST_F(cDisplayTest, TexturesOutliveAChangeOfMode)
{
    s_hookCalls.clear();
    DeviceResetHook = [](uint32_t restored) { s_hookCalls.push_back(restored); };
    T_TEXTURE* picture = MakeTexture("picture", 8, 8, std::vector<uint32_t>(64, 0xFFFFFFFF));
    T_TEXTURE* target = CreateEmptyTexture("target", 0, MODE_ARGB_8888, 64, 64, 1);
    SetEnvironmentMapSize(128);
    const uint32_t memory = GetVideoMemoryUsed(VIDEO_TEXTURES);

    OpenScreen("800x600x32");
    EXPECT_EQ(_PicassoBase->x1, 800);
    EXPECT_TRUE(HasCardTexture(picture->card));
    EXPECT_TRUE(HasCardTexture(target->card));
    EXPECT_EQ(GetVideoMemoryUsed(VIDEO_TEXTURES), memory);
    // Twelve bytes for each pixel of the screen and eight for each of the environment map:
    // 5,760,000 + 131,072. The map must therefore have been made again in its size of 128.
    EXPECT_EQ(GetVideoMemoryUsed(VIDEO_FRAME_BUFFERS), 800u * 600 * 12 + 128 * 128 * 8);
    EXPECT_EQ(s_hookCalls, (std::vector<uint32_t>{0, 1}));

    DeviceResetHook = nullptr;
    SetEnvironmentMapSize(0);
    RemoveResource(picture);
    RemoveResource(target);
}

TEST_F(cDisplayTest, DegenerateViewportsAreOnePixel)
{
    // Corners go in, position and size come out. No width, or a place wholly off the screen, gives
    // one pixel at the origin. The last case is cut to the screen: x from -10 to 2000 becomes the
    // full width, and y from 5 to 100 a height of 95.
    const struct { int32_t x0, y0, x1, y1; T_CARD_VIEWPORT expected; } cases[] = {
        {5, 5, 5, 100, {0, 0, 1, 1, 0, 1}},
        {-20, -20, -5, -5, {0, 0, 1, 1, 0, 1}},
        {-10, 5, 2000, 100, {0, 5, SCREEN_WIDTH, 95, 0, 1}},
    };
    for (const auto& entry : cases)
    {
        SetViewportCorners(entry.x0, entry.y0, entry.x1, entry.y1);
        const T_CARD_VIEWPORT& set = Device().States().viewport;
        EXPECT_EQ(std::tie(set.x, set.y, set.w, set.h), std::tie(entry.expected.x, entry.expected.y, entry.expected.w, entry.expected.h));
    }
}

// A read that reaches over the edge fills its own part of the destination and leaves the rest alone.
TEST_F(cDisplayTest, ReadsAndWritesStayWithinTheScreen)
{
    const uint32_t pixels[6] = {1, 2, 3, 4, 5, 6};
    ASSERT_TRUE(WriteRegion(pixels, 0, 0, 3, 2, 0));
    uint32_t read[12];
    std::fill_n(read, 12, 99u);
    // Reads 4x3 pixels from one left of and one above the corner. The first row lies off the
    // screen and keeps its 99s, and the other two keep only their first: 99 1 2 3 and 99 4 5 6.
    ASSERT_TRUE(ReadRegion(read, -1, -1, 4, 3, BUFFER_BACK));
    EXPECT_THAT(read, testing::ElementsAre(99, 99, 99, 99, 99, 1, 2, 3, 99, 4, 5, 6));
    // A region wholly outside or without width is refused.
    EXPECT_FALSE(ReadRegion(read, 2000, 0, 1, 1, BUFFER_BACK));
    EXPECT_FALSE(ReadRegion(read, 0, 0, 0, 1, BUFFER_BACK));
}

TEST_F(cDisplayTest, WritesLeaveOutKeyedAndTransparentPixels)
{
    const uint32_t ground[4] = {7, 7, 7, 7}, pixels[4] = {0xFF00FF, 0xFF000001, 0x00000002, 0x80000003};
    // A 7 in the result marks a pixel that was left out. The colour key works only if write mode
    // and drawing mode both ask for it. The alpha test drops the two pixels with alpha 0, the key
    // colour among them, and keeps the one with 0x80.
    const struct { uint32_t mode, drawingMode; std::vector<uint32_t> result; } cases[] = {
        {WRITE_COPY, 0, {0xFF00FF, 0xFF000001, 2, 0x80000003}},
        {WRITE_COLOUR_KEY, DRAW_COLOUR_KEY, {7, 0xFF000001, 2, 0x80000003}},
        {WRITE_COLOUR_KEY, 0, {0xFF00FF, 0xFF000001, 2, 0x80000003}},
        {WRITE_ALPHA_TEST, 0, {7, 0xFF000001, 7, 0x80000003}},
    };
    SetColourKey(0xFF00FF);
    for (const auto& entry : cases)
    {
        // The ground must go down as a plain copy, or the mode of the previous case would leave
        // some of its pixels standing.
        _PicassoBase->writeMode = WRITE_COPY;
        WriteRegion(ground, 0, 0, 4, 1, 0);
        SetDrawingMode(entry.drawingMode);
        _PicassoBase->writeMode = entry.mode;
        WriteRegion(pixels, 0, 0, 4, 1, 0);
        uint32_t read[4];
        ASSERT_TRUE(ReadRegion(read, 0, 0, 4, 1, BUFFER_BACK));
        EXPECT_EQ(std::vector<uint32_t>(read, read + 4), entry.result);
    }
    SetDefaultDrawingMode();
}

// The screen goes into textures of every kind, converted to what their pixels take.
TEST_F(cDisplayTest, GrabsTheScreenInTheTexturesMode)
{
    const uint32_t red[4] = {0xFFFF0000, 0xFFFF0000, 0xFFFF0000, 0xFFFF0000};
    for (int32_t y = 0; y < 4; ++y)
        WriteRegion(red, 0, y, 4, 1, 0);
    // Opaque red as the first two bytes of each format, read as a little-endian word. In ARGB 8888
    // these are green and blue, thus 0. In DXT5 they are the two alpha end points, both 255.
    const struct { uint32_t mode; uint16_t firstWord; } cases[] = {{MODE_ARGB_8888, 0x0000}, {MODE_RGB_565, 0xF800},
                                                                   {MODE_ARGB_4444, 0xFF00}, {MODE_DXT5, 0xFFFF}};
    for (const auto& entry : cases)
    {
        T_TEXTURE_INIT init = {};
        init.mode = entry.mode;
        CalcMipLevels(&init, 4, 4, 1);
        auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "grabbed", &init, RES_OWN_NAME));
        ASSERT_TRUE(texture);
        const T_RPOS corner = {0, 0, 4, 4};
        EXPECT_TRUE(GrabTexture(texture, &corner)) << entry.mode;
        uint16_t word;
        memcpy(&word, texture->data, sizeof(word));
        EXPECT_EQ(word, entry.firstWord) << entry.mode;
        RemoveResource(texture);
    }
}

TEST_F(cDisplayTest, SixteenBitScreensReadAsFullColours)
{
    OpenDisplay(FindScreenModeIndex("640x480x16", 0, 0), false, 0, 0, 0, 0);
    SetClip(0, 0, SCREEN_WIDTH, SCREEN_HEIGHT);
    ASSERT_EQ(_PicassoBase->bytesPerPixel, 2);
    // Red and green in 565. WriteRegion() and ReadRegion() pass the screen's own 16 bit pixels
    // through unchanged, while ReadPixel() widens them and sets full alpha.
    const uint16_t pixels[2] = {0xF800, 0x07E0};
    ASSERT_TRUE(WriteRegion(pixels, 10, 10, 2, 1, 0));
    SwapScreenBuffers();
    uint16_t read[2];
    ASSERT_TRUE(ReadRegion(read, 10, 10, 2, 1, BUFFER_BACK));
    EXPECT_THAT(read, testing::ElementsAreArray(pixels));
    EXPECT_EQ(ReadPixel(10, 10) >> 24, 0xFFu);
}
}
