/*
 * Draws small pictures through a display device and reads single pixels back to see what each
 * buffer holds. Most tests use a scene whose screen is already open, and open another one where
 * format, size or samples matter. They follow the device through presenting, locking, loss and
 * reset, and check which things survive. The last two make a device of their own, without a card
 * to draw on, and look at the memory behind its textures.
 */
#include <cstring>

#include "display_scene.h"

using DisplayDevice = DisplayScene;

TEST_F(DisplayDevice, ThePictureStaysAfterPresent)
{
    Fill(RED);
    EXPECT_EQ(device->Present(), DEVICE_OK);
    EXPECT_EQ(Pixel(3, 3), RED);
    Fill(GREEN);
    // Presenting copies the picture to the front and leaves the back buffer intact, so the two
    // differ as soon as something new is drawn.
    EXPECT_EQ(Pixel(3, 3, FRONT_BUFFER), RED);
    EXPECT_EQ(Pixel(3, 3, BACK_BUFFER), GREEN);

    // The ramp changes what a person sees, not the picture.
    T_GAMMA_RAMP ramp{};
    // This ramp is all zeros and would turn each colour to black if it were applied to the stored
    // pixels.
    device->SetGammaRamp(&ramp);
    EXPECT_EQ(device->Present(), DEVICE_OK);
    EXPECT_EQ(Pixel(3, 3, FRONT_BUFFER), GREEN);
    Fill(BLUE);
    EXPECT_EQ(Pixel(3, 3), BLUE);
}

TEST_F(DisplayDevice, TheScreenCanBeWritten)
{
    // Two pixels wide and one high, at x 2 and y 5. The pitch of 8 bytes is that of the part, not
    // of the screen, so offset 4 is the pixel at x 3 and its neighbour stays black.
    const T_CARD_RECT part{2, 5, 2, 1};
    T_LOCKED_PIXELS   locked;
    ASSERT_EQ(device->LockSurface(BACK_BUFFER, &part, 0, &locked), DEVICE_OK);
    EXPECT_EQ(locked.pitch, 8u);
    memcpy(locked.pixels + 4, &GREEN, 4);
    device->UnlockSurface(BACK_BUFFER);
    EXPECT_EQ(Pixel(2, 5), BLACK);
    EXPECT_EQ(Pixel(3, 5), GREEN);

    Fill(RED, 0.25f);
    // The depth stands in the upper bits: 0.25 of the range makes the top byte 0x40, which is 64
    // of 256.
    EXPECT_EQ(Pixel(3, 5, DEVICE_DEPTH) >> 24, 0x40u);
}

TEST_F(DisplayDevice, SixteenBitScreensHoldWhatTheyCan)
{
    OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_R5G6B5, .depthFormat = CARD_D16, .windowed = true});
    Fill(0xFFFF8000);
    // Red 255 becomes 31 of five bits, green 128 becomes 32 of six, blue stays 0: 31 << 11 | 32 <<
    // 5 is 0xFC00.
    EXPECT_EQ(Pixel(3, 3), 0xFC00u);
}

// Slanted edges get steps between the colours, and the back buffer is read as it will look.
TEST_F(DisplayDevice, SeveralSamplesSmoothEdges)
{
    // Bit n of the mask stands for n samples, so bit 4 has to be set before a screen with 4 is
    // opened.
    ASSERT_TRUE(device->Adapters()[0].types[0].formats[0].multisampleMask & 1 << 4);
    OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_X8R8G8B8, .depthFormat = CARD_D24X8, .samples = 4, .windowed = true});
    // One edge falls from (64, 0) to (0, 33). It crosses pixels in all 64 columns, enough for more
    // than 30 mixed ones.
    const T_SCREEN_VERTEX corners[] = {{0, 0, 0, 1, WHITE, 0, 0, 0}, {64, 0, 0, 1, WHITE, 0, 0, 0}, {0, 33, 0, 1, WHITE, 0, 0, 0}};
    device->DrawMemory(PRIMITIVE_TRIANGLES, 1, corners, sizeof corners[0]);
    device->Present();
    const std::vector<uint32_t> pixels = Pixels(FRONT_BUFFER);
    EXPECT_GT(std::count_if(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel != WHITE && pixel != BLACK; }), 30);
    EXPECT_EQ(Pixels(BACK_BUFFER), pixels);

    // Lies below the triangle, where the picture is black. Writing to a buffer with several
    // samples has to change the one pixel and keep the other.
    const T_CARD_RECT part{60, 50, 2, 1};
    T_LOCKED_PIXELS   locked;
    ASSERT_EQ(device->LockSurface(BACK_BUFFER, &part, 0, &locked), DEVICE_OK);
    memcpy(locked.pixels + 4, &GREEN, 4);
    device->UnlockSurface(BACK_BUFFER);
    EXPECT_EQ(Pixel(60, 50), BLACK);
    EXPECT_EQ(Pixel(61, 50), GREEN);

    // Textures are drawn with one sample, and with depth.
    T_CARD_TEXTURE* target = Target(16);
    device->SetRenderTarget(0, {SurfaceKind::Texture, target, 0, 0});
    device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, BLACK, 1);
    Fill(RED, 0.2f);
    // Farther away than the red, so the depth test has to reject it.
    Fill(GREEN, 0.5f);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, target, 0, 0}), RED);
    device->ReleaseTexture(target);
}

// The way that the layer above has to walk after a loss.
TEST_F(DisplayDevice, ALostDeviceComesBackThroughAReset)
{
    T_CARD_TEXTURE* managed = Texture(1, 1, {GREEN});
    T_CARD_TEXTURE* target  = Target(8);
    // The 2 counts calls of Test that still report the loss; the failed Present before them uses
    // none up. After that the device is ready for a reset.
    device->Lose(2);
    EXPECT_EQ(device->Present(), DEVICE_LOST);
    EXPECT_EQ(device->Test(), DEVICE_LOST);
    EXPECT_EQ(device->Test(), DEVICE_LOST);
    EXPECT_EQ(device->Test(), DEVICE_NOT_RESET);

    // Taken over unchanged, so the reset brings back the same screen.
    const T_DEVICE_PARAMETERS parameters = device->Parameters();
    EXPECT_EQ(device->Reset(parameters), DEVICE_INVALID_CALL);      // the target is still there
    device->ReleaseTexture(target);
    device->SetRenderState(RenderState::Fog, 1);
    EXPECT_EQ(device->Reset(parameters), DEVICE_OK);
    EXPECT_EQ(device->Test(), DEVICE_OK);
    // A reset returns the states to their defaults, so the fog set just before is off again.
    EXPECT_EQ(device->States().render[RenderState::Fog], 0u);

    // For the same reason the format, culling and texture are set anew. The managed texture needs
    // no refill: white drawn through it comes out green.
    device->SetVertexFormat(SCREEN_FORMAT);
    device->SetRenderState(RenderState::Cull, CULL_NONE);
    device->SetTexture(0, managed);
    Fill(WHITE);
    EXPECT_EQ(Pixel(3, 3), GREEN);
    EXPECT_EQ(device->Present(), DEVICE_OK);
}

// What is on the card outlives a change of the screen mode.
TEST_F(DisplayDevice, ACloseKeepsTheCardsThings)
{
    T_CARD_TEXTURE* texture = Texture(1, 1, {GREEN});
    Fill(WHITE);
    OpenScreen({.width = 32, .height = 48, .format = CARD_X8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
    // The texture was made for the former screen and is bound again without being filled again.
    device->SetTexture(0, texture);
    Fill(WHITE);
    // The last pixel of the new size, so the whole 32 x 48 was drawn.
    EXPECT_EQ(Pixel(31, 47), GREEN);
    T_LOCKED_PIXELS locked;
    EXPECT_EQ(device->LockSurface(BACK_BUFFER, nullptr, LOCK_READ_ONLY, &locked), DEVICE_OK);
    EXPECT_EQ(locked.pitch, 32 * 4u);
    device->UnlockSurface(BACK_BUFFER);
}

TEST_F(DisplayDevice, CallsCanBeRecorded)
{
    std::vector<T_DEVICE_CALL> calls;
    device->Record(&calls);
    device->SetStageState(2, StageState::Constant, RED);
    Quad(1, 2, 3, 4, BLUE);
    // Ends the recording, so the fill after it must not appear in the list.
    device->Record(nullptr);
    Fill(RED);
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0].call, DeviceCall::StageState);
    EXPECT_EQ(calls[0].stage, 2u);
    EXPECT_EQ(calls[0].value, RED);
    EXPECT_EQ(calls[1].value, 2u);
    T_SCREEN_VERTEX corners[4];
    // The record holds the raw bytes of the four corners itself, so they can be looked at after
    // the drawing.
    ASSERT_EQ(calls[1].vertices.size(), sizeof corners);
    memcpy(corners, calls[1].vertices.data(), sizeof corners);
    EXPECT_EQ(corners[2].x, 3);
}

// Without any display the rest of the program runs on, and keeps its textures.
TEST(DisplayWithoutCard, TexturesKeepTheirContent)
{
    std::unique_ptr<cDisplayDevice> device = MakeDisplayDevice(DisplayBackend::Automatic);
    ASSERT_EQ(device->Open(0, CARD_HARDWARE, {.width = 640, .height = 480, .format = CARD_X8R8G8B8, .windowed = true}), DEVICE_OK);
    T_CARD_TEXTURE* texture;
    ASSERT_EQ(device->CreateTexture({2, 2, 1, CARD_A8R8G8B8, 0, POOL_MANAGED, false}, &texture), DEVICE_OK);
    const T_CARD_SURFACE surface{SurfaceKind::Texture, texture, 0, 0};
    const T_CARD_RECT    corner{1, 1, 1, 1};
    T_LOCKED_PIXELS      locked;
    ASSERT_EQ(device->LockSurface(surface, &corner, 0, &locked), DEVICE_OK);
    memcpy(locked.pixels, &RED, 4);
    device->UnlockSurface(surface);
    // Clears the screen; the texture must not be touched by it.
    device->Clear(CLEAR_COLOUR, 0, 1);
    ASSERT_EQ(device->LockSurface(surface, nullptr, LOCK_READ_ONLY, &locked), DEVICE_OK);
    // Pixel (1, 1) of a texture 2 wide: (1 * 2 + 1) * 4 is 12 bytes from the start.
    EXPECT_EQ(memcmp(locked.pixels + 12, &RED, 4), 0);
    EXPECT_EQ(device->Present(), DEVICE_OK);
}

TEST(DisplayWithoutCard, MemoryIsCountedAndEnds)
{
    std::unique_ptr<cDisplayDevice> device = MakeDisplayDevice(DisplayBackend::Null);
    std::vector<T_DISPLAY_ADAPTER> adapters = device->Adapters();
    // The adapters have to be replaced before Open. One texture of 512 bytes fits into 1000, two
    // would need 1024; releasing the first makes room again.
    adapters[0].types[0].caps.textureMemory = 1000;
    device->ReplaceAdapters(adapters);
    ASSERT_EQ(device->Open(0, CARD_HARDWARE, {.width = SCREEN, .height = SCREEN, .format = CARD_X8R8G8B8, .windowed = true}), DEVICE_OK);
    const T_CARD_TEXTURE_INFO info{8, 16, 1, CARD_A8R8G8B8, 0, POOL_MANAGED, false};        // 512 bytes
    T_CARD_TEXTURE *          first, *second;
    EXPECT_EQ(device->CreateTexture(info, &first), DEVICE_OK);
    EXPECT_EQ(device->CreateTexture(info, &second), DEVICE_OUT_OF_VIDEO_MEMORY);
    device->ReleaseTexture(first);
    EXPECT_EQ(device->CreateTexture(info, &second), DEVICE_OK);
}
