/*
 * Fills textures by uploads, locks or drawing and checks what comes back, either sampled onto the
 * screen by a quad or read straight from the surface. The fixture makes the first stage show its
 * texture alone; tests that draw plain vertex colours into a target switch it to the second
 * argument. A surface is named by texture, face and level, and the same name serves to upload,
 * lock, read and draw into it. Where a drawn texture is sampled afterwards, the back buffer
 * becomes the target again first.
 */
#include <cstring>

#include "display_scene.h"

class DisplayTextures : public DisplayScene
{
protected:
    void SetUp() override
    {
        DisplayScene::SetUp();
        OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_A8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
        device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_1);
    }
};

// Each format reads as its channels say, missing ones as one, and comes back from the card as it was written.
TEST_F(DisplayTextures, FormatsKeepTheirPixels)
{
    struct T_CASE
    {
        uint32_t format;
        uint64_t pixel;
        uint32_t colour;
    };
    // Signed channels are cut off at 0 on the screen, as v -1 / 15 in L6V5U5, and 64 / 127 = 0.504
    // shows as 0x81. V8U8 has no blue, so that reads as 0xFF; A8 differs and gives black for its
    // colour. As half floats, 0x3800 is 0.5 and 0x3C00 is 1.
    const T_CASE cases[] = {
        {CARD_A8R8G8B8, 0x80FF4020, 0x80FF4020},
        {CARD_X8R8G8B8, 0xFFFF4020, 0xFFFF4020},
        {CARD_R5G6B5, 0xF81F, 0xFFFF00FF},
        {CARD_X1R5G5B5, 0x83E0, 0xFF00FF00},
        {CARD_A1R5G5B5, 0x7C1F, 0x00FF00FF},
        {CARD_A4R4G4B4, 0x8F40, 0x88FF4400},
        {CARD_A8, 0x60, 0x60000000},
        {CARD_L8, 0x60, 0xFF606060},
        {CARD_A8L8, 0x4060, 0x40606060},
        {CARD_A4L4, 0x4C, 0x44CCCCCC},
        {CARD_V8U8, 0x7F40, 0xFF81FFFF},          // u 64 / 127
        {CARD_L6V5U5, 0x83EF, 0xFFFF0081},        // u 15, v -1, l 32 / 63
        {CARD_X8L8V8U8, 0xFF814000, 0xFF008181},
        {CARD_Q8W8V8U8, 0x7F007F40, 0xFF81FF00},
        {CARD_V16U16, 0x7FFF0000, 0xFF00FFFF},
        {CARD_R16F, 0x3800, 0xFF80FFFF},          // 0.5
        {CARD_G16R16F, 0x38003C00, 0xFFFF80FF},
        {CARD_A16B16G16R16F, 0x3C00380000003C00, 0xFFFF0080},
        {CARD_R32F, 0x3F000000, 0xFF80FFFF},
        {CARD_G32R32F, 0x3F0000003F800000, 0xFFFF80FF},
    };
    for (const T_CASE& expected : cases)
    {
        T_CARD_TEXTURE* texture;
        ASSERT_EQ(device->CreateTexture({1, 1, 1, expected.format, 0, POOL_MANAGED, false}, &texture), DEVICE_OK) << expected.format;
        const T_CARD_SURFACE surface{SurfaceKind::Texture, texture, 0, 0};
        // The size of one pixel. The upload takes this many low bytes of the 64-bit value, which
        // come first in little-endian memory.
        const uint32_t       bytes = CardRowBytes(expected.format, 1);
        Upload(surface, &expected.pixel, bytes);

        device->SetTexture(0, texture);
        Fill(WHITE);
        EXPECT_COLOUR(Pixel(3, 3), expected.colour) << "format " << std::dec << expected.format;

        T_LOCKED_PIXELS locked;
        // The raw bytes have to survive, also bits that sampling ignores, such as the top one in
        // X1R5G5B5.
        ASSERT_EQ(device->LockSurface(surface, nullptr, LOCK_READ_ONLY, &locked), DEVICE_OK);
        EXPECT_EQ(memcmp(locked.pixels, &expected.pixel, bytes), 0) << "format " << expected.format;
        device->UnlockSurface(surface);
        device->ReleaseTexture(texture);
    }
}

TEST_F(DisplayTextures, CompressedBlocksAreTakenAsTheyAre)
{
    // Two end colours of 16 bits, low byte first: 0xF800 is red, 0x07E0 green. Then a byte for
    // each row, two bits for each pixel: 0x00 picks the first colour four times, 0x55 (01 01 01
    // 01) the second.
    const uint8_t blocks[] = {0x00, 0xF8, 0xE0, 0x07, 0x00, 0x55, 0x00, 0x55};       // rows of red and green
    T_CARD_TEXTURE* texture;
    ASSERT_EQ(device->CreateTexture({4, 4, 1, CARD_DXT1, 0, POOL_MANAGED, false}, &texture), DEVICE_OK);
    Upload({SurfaceKind::Texture, texture, 0, 0}, blocks, sizeof blocks);
    device->SetTexture(0, texture);
    // Pixel centres lie on whole numbers, so the shift by half a pixel puts each texel centre on
    // one pixel.
    Quad(-0.5f, -0.5f, 3.5f, 3.5f, WHITE);
    EXPECT_EQ(Pixel(2, 0), RED);
    EXPECT_EQ(Pixel(2, 1), GREEN);
    EXPECT_EQ(Pixel(2, 2), RED);
}

// What the card doesn't take is said before anything is made.
TEST_F(DisplayTextures, RequirementsGiveTheNearestThatFits)
{
    // Zero levels ask for the whole chain. It is counted from the fitted width, not the wanted
    // one: 14 levels belong to widths from 8192 to 16383, while 20000 would have 15.
    T_CARD_TEXTURE_INFO info{20000, 300, 0, CARD_P8, 0, POOL_MANAGED, false};
    device->FitTexture(&info);
    EXPECT_EQ(info.width, device->Caps().maxTextureWidth);
    EXPECT_EQ(info.height, 300u);
    EXPECT_EQ(info.levels, 14u);
    EXPECT_EQ(info.format, uint32_t{CARD_A8R8G8B8});
    T_CARD_TEXTURE* texture;
    EXPECT_EQ(device->CreateTexture({20000, 300, 1, CARD_P8, 0, POOL_MANAGED, false}, &texture), DEVICE_INVALID_CALL);
    // The test left the pointer unset, so the refused call itself has to clear it.
    EXPECT_EQ(texture, nullptr);
}

TEST_F(DisplayTextures, PartsOfALevelChangeAlone)
{
    T_CARD_TEXTURE*      texture = Texture(2, 2, {RED, RED, RED, RED});
    const T_CARD_SURFACE surface{SurfaceKind::Texture, texture, 0, 0};
    const T_CARD_RECT    corner{1, 1, 1, 1};
    T_LOCKED_PIXELS      locked;
    // The lock points at the first pixel of the locked part, so the copy to offset 0 lands in the
    // last pixel of the picture.
    ASSERT_EQ(device->LockSurface(surface, &corner, 0, &locked), DEVICE_OK);
    T_LOCKED_PIXELS second;
    EXPECT_EQ(device->LockSurface(surface, nullptr, 0, &second), DEVICE_INVALID_CALL);       // one lock at a time
    memcpy(locked.pixels, &GREEN, 4);
    device->UnlockSurface(surface);
    EXPECT_EQ(Pixels(surface), (std::vector{RED, RED, RED, GREEN}));
}

// Levels come from the upload, or are made from the first one.
TEST_F(DisplayTextures, SmallPicturesUseSmallLevels)
{
    T_CARD_TEXTURE* given;
    ASSERT_EQ(device->CreateTexture({4, 4, 3, CARD_A8R8G8B8, 0, POOL_MANAGED, false}, &given), DEVICE_OK);
    const std::vector<uint32_t> levels[] = {std::vector<uint32_t>(16, RED), std::vector<uint32_t>(4, GREEN), {BLUE}};
    for (uint32_t level = 0; level < 3; ++level)
        Upload({SurfaceKind::Texture, given, 0, level}, levels[level].data(), levels[level].size() * 4);
    device->SetTexture(0, given);
    device->SetSamplerState(0, SamplerState::MipFilter, FILTER_POINT);
    const uint32_t expected[] = {RED, GREEN, BLUE};
    for (uint32_t level = 0; level < 3; ++level)
    {
        // Drawn 4, 2 and 1 pixels wide, the picture is shrunk by 1, 2 and 4, which calls for
        // levels 0, 1 and 2. The point filter takes one level whole instead of blending two.
        const float size = static_cast<float>(4 >> level);
        Quad(-0.5f, -0.5f, size - 0.5f, size - 0.5f, WHITE);
        EXPECT_EQ(Pixel(0, 0), expected[level]);
    }
    // The bias is added to the level: at full size, level 0 becomes level 1, the green one.
    device->SetMipBias(0, 1);
    Quad(-0.5f, -0.5f, 3.5f, 3.5f, WHITE);
    EXPECT_EQ(Pixel(0, 0), GREEN);

    T_CARD_TEXTURE* made;
    ASSERT_EQ(device->CreateTexture({2, 2, 0, CARD_A8R8G8B8, 0, POOL_MANAGED, false}, &made), DEVICE_OK);
    const uint32_t checker[] = {WHITE, BLACK, BLACK, WHITE};
    Upload({SurfaceKind::Texture, made, 0, 0}, checker, sizeof checker);
    device->MakeMipLevels(made);
    // Level 1 is a single pixel, the mean of two white and two black ones: 255 / 2, rounded up to
    // 0x80.
    EXPECT_COLOUR(Pixel(0, 0, {SurfaceKind::Texture, made, 0, 1}), 0xFF808080);
}

TEST_F(DisplayTextures, AddressesContinueATexture)
{
    struct T_CASE
    {
        uint32_t address, colour;
    };
    device->SetTexture(0, Texture(4, 1, {RED, GREEN, BLUE, WHITE}));
    device->SetSamplerState(0, SamplerState::BorderColour, GREY);
    // One texel left of the texture.
    for (const T_CASE& expected : {T_CASE{ADDRESS_WRAP, WHITE}, {ADDRESS_MIRROR, RED}, {ADDRESS_CLAMP, RED}, {ADDRESS_BORDER, GREY}})
    {
        device->SetSamplerState(0, SamplerState::AddressU, expected.address);
        // The middle of the texel before the first. Wrapping reads at 0.875, the white last texel,
        // and mirroring at 0.125, the red first one. All corners have the same u, so the whole
        // triangle shows one texel.
        const float           u = -0.125f;
        const T_SCREEN_VERTEX corners[] = {{0, 0, 0, 1, WHITE, 0, u, 0}, {9, 0, 0, 1, WHITE, 0, u, 0}, {0, 9, 0, 1, WHITE, 0, u, 0}};
        device->DrawMemory(PRIMITIVE_TRIANGLES, 1, corners, sizeof corners[0]);
        EXPECT_COLOUR(Pixel(2, 2), expected.colour) << expected.address;
    }
}

// Faces in the order +x, -x, +y, -y, +z, -z, drawn or uploaded.
TEST_F(DisplayTextures, CubesAreSeenFromTheirMiddle)
{
    const uint32_t  colours[6] = {RED, GREEN, BLUE, WHITE, GREY, 0xFFFFFF00};
    // The largest component chooses the face; the 0.1 beside it must not change that.
    const float     directions[6][3] = {{1, 0.1f, 0}, {-1, 0, 0.1f}, {0, 1, 0.1f}, {0.1f, -1, 0}, {0.1f, 0, 1}, {0, 0.1f, -1}};
    T_CARD_TEXTURE* uploaded;
    ASSERT_EQ(device->CreateTexture({1, 1, 1, CARD_A8R8G8B8, 0, POOL_MANAGED, true}, &uploaded), DEVICE_OK);
    T_CARD_TEXTURE* drawn = Target(4, CARD_A8R8G8B8, true);
    for (uint32_t face = 0; face < 6; ++face)
    {
        Upload({SurfaceKind::Texture, uploaded, face, 0}, &colours[face], 4);
        ASSERT_EQ(device->SetRenderTarget(0, {SurfaceKind::Texture, drawn, face, 0}), DEVICE_OK);
        device->Clear(CLEAR_COLOUR, colours[face], 1);
    }
    device->SetRenderTarget(0, BACK_BUFFER);

    device->SetStageState(0, StageState::Coordinates, COORDINATES_FROM_NORMAL);
    device->SetStageState(0, StageState::CoordinateTransform, 3);
    for (T_CARD_TEXTURE* cube : {uploaded, drawn})
        for (uint32_t face = 0; face < 6; ++face)
        {
            device->SetTexture(0, cube);
            Wall(0.5f, WHITE, directions[face][0], directions[face][1], directions[face][2]);
            EXPECT_COLOUR(Pixel(20, 20), colours[face]) << "face " << face;
        }
}

// A drawn texture stands upright when it is sampled, and its other levels follow by themselves.
TEST_F(DisplayTextures, TargetsAreTexturesWithTheTopRowFirst)
{
    T_CARD_TEXTURE* target;
    ASSERT_EQ(device->CreateTexture({8, 8, 0, CARD_A8R8G8B8, USAGE_RENDER_TARGET | USAGE_AUTOMATIC_MIPS, POOL_DEFAULT, false}, &target),
              DEVICE_OK);
    const T_CARD_SURFACE surface{SurfaceKind::Texture, target, 0, 0};
    device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_2);
    ASSERT_EQ(device->SetRenderTarget(0, surface), DEVICE_OK);
    // Setting a target also fits the viewport to it.
    EXPECT_EQ(device->States().viewport.w, 8);
    device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, BLACK, 1);
    Quad(0, 0, 8, 2, RED);
    device->SetRenderTarget(0, BACK_BUFFER);
    EXPECT_EQ(Pixel(4, 1, surface), RED);
    EXPECT_EQ(Pixel(4, 2, surface), BLACK);

    device->SetTexture(0, target);
    device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_1);
    Quad(-0.5f, -0.5f, 7.5f, 7.5f, WHITE);
    EXPECT_EQ(Pixel(4, 1), RED);
    EXPECT_EQ(Pixel(4, 2), BLACK);
    // Level 3 of an 8 x 8 texture is a single pixel. Two red rows of eight give 0xFF x 2 / 8 =
    // 0x40, and MakeMipLevels wasn't called for it.
    EXPECT_COLOUR(Pixel(0, 0, {SurfaceKind::Texture, target, 0, 3}), 0xFF400000);
}

// A target larger than the screen has its own depth.
TEST_F(DisplayTextures, LargeTargetsKeepTheirDepth)
{
    T_CARD_TEXTURE* target = Target(256);
    device->SetRenderTarget(0, {SurfaceKind::Texture, target, 0, 0});
    device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_2);
    device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, BLACK, 1);
    // The nearer red comes first, so it outlasts the green only where depth is tested, here at
    // 250, 250, outside the area of the screen. The pixel at x 199 is just left of the red and
    // shows that the green was drawn.
    Quad(200, 200, 256, 256, RED, 0.2f);
    Quad(0, 0, 256, 256, GREEN, 0.5f);
    EXPECT_EQ(Pixel(250, 250, {SurfaceKind::Texture, target, 0, 0}), RED);
    EXPECT_EQ(Pixel(199, 250, {SurfaceKind::Texture, target, 0, 0}), GREEN);
}

TEST_F(DisplayTextures, AReleasedTextureIsBoundNowhere)
{
    T_CARD_TEXTURE* texture = Texture(1, 1, {RED});
    T_CARD_TEXTURE* target  = Target(8);
    device->SetTexture(0, texture);
    device->SetRenderTarget(0, {SurfaceKind::Texture, target, 0, 0});
    device->ReleaseTexture(texture);
    device->ReleaseTexture(target);
    // Setting the target made the viewport 8 x 8. It has to cover the whole screen for pixel 60,
    // 60 to be reached.
    device->SetViewport({0, 0, SCREEN, SCREEN, 0, 1});
    Fill(WHITE);
    EXPECT_EQ(device->States().textures[0], nullptr);
    EXPECT_EQ(Pixel(60, 60), WHITE);
}
