#include "display_scene.h"

using DisplayDrawing = DisplayScene;

// Pixel centres lie on whole coordinates, and a shared edge belongs to one side only.
TEST_F(DisplayDrawing, QuadsFillTheirPixelsExactly)
{
    for (const float shift : {0.0f, -0.5f})
    {
        device->Clear(CLEAR_COLOUR, BLACK, 1);
        Quad(10 + shift, 20 + shift, 20 + shift, 26 + shift, RED);
        const std::vector<uint32_t> pixels = Pixels();
        for (uint32_t y = 0; y < SCREEN; ++y)
            for (uint32_t x = 0; x < SCREEN; ++x)
                ASSERT_EQ(pixels[y * SCREEN + x], x >= 10 && x < 20 && y >= 20 && y < 26 ? RED : BLACK) << x << ", " << y << ", shift "
                    << shift;
    }
}

// Shifted by half a pixel, a texture comes out texel by texel, also with linear filtering.
TEST_F(DisplayDrawing, TexelsLandOnTheirPixels)
{
    device->SetTexture(0, Texture(2, 2, {RED, GREEN, BLUE, GREY}));
    device->SetSamplerState(0, SamplerState::MinFilter, FILTER_LINEAR);
    device->SetSamplerState(0, SamplerState::MagFilter, FILTER_LINEAR);
    Quad(3.5f, 6.5f, 5.5f, 8.5f, WHITE);
    EXPECT_EQ(Pixel(4, 7), RED);
    EXPECT_EQ(Pixel(5, 7), GREEN);
    EXPECT_EQ(Pixel(4, 8), BLUE);
    EXPECT_EQ(Pixel(5, 8), GREY);
    EXPECT_EQ(Pixel(3, 7), BLACK);
    EXPECT_EQ(Pixel(6, 8), BLACK);
}
