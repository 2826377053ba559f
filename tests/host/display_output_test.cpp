/*
 * Checks by pixel what each output state does to a drawn colour, from blending and depth to fog
 * and the shapes of lines and points. The fixture opens a picture that stores alpha and passes
 * vertex colours through, so a wrong pixel points to the state under test. A test sets a state,
 * draws with the helpers of DisplayScene and reads the back buffer. States are not put back
 * afterwards: the reopening in SetUp is what separates the tests.
 */
#include "display_scene.h"

// What happens to a fragment on its way into the picture.
class DisplayOutput : public DisplayScene
{
protected:
    // Colours come straight from the vertices.
    void SetUp() override
    {
        DisplayScene::SetUp();
        // The base class has just opened a format without alpha. These tests read alpha back and
        // blend with it, so the device is opened again with eight bits for it; Plain has to
        // follow, as its settings belong to the newly opened device.
        OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_A8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
        Plain();
    }
    void Plain()
    {
        // In stage 0 the second argument is by default the vertex colour and the first the
        // texture. Alpha has an operation of its own and must be set as well.
        device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_2);
        device->SetStageState(0, StageState::AlphaOperation, STAGE_SELECT_2);
    }
};

TEST_F(DisplayOutput, BlendingWeighsNewAndOld)
{
    struct T_CASE
    {
        uint32_t source, destination, colour;
    };
    constexpr uint32_t NEW = 0x40FF8000, OLD = 0x80204060;
    // Source alpha as an example: 0x40 / 255 = 0.251, so red is 255 x 0.251 + 32 x 0.749 = 88 =
    // 0x58, and alpha is 64 x 0.251 + 128 x 0.749 = 112 = 0x70.
    const T_CASE cases[] = {
        {BLEND_ONE, BLEND_ZERO, 0x40FF8000},
        {BLEND_ZERO, BLEND_ONE, 0x80204060},
        {BLEND_ONE, BLEND_ONE, 0xC0FFC060},
        {BLEND_SOURCE_ALPHA, BLEND_INVERSE_SOURCE_ALPHA, 0x70585048},
        {BLEND_DESTINATION_ALPHA, BLEND_INVERSE_DESTINATION_ALPHA, 0x6090602F},
        {BLEND_DESTINATION_COLOUR, BLEND_ZERO, 0x20202000},
        {BLEND_INVERSE_DESTINATION_COLOUR, BLEND_ZERO, 0x20DF6000},
        {BLEND_ZERO, BLEND_SOURCE_COLOUR, 0x20202000},
        {BLEND_ZERO, BLEND_INVERSE_SOURCE_COLOUR, 0x60002060},
    };
    for (const T_CASE& expected : cases)
    {
        // OLD must land unmixed, or it would be blended with the previous result by the previous
        // factors.
        device->SetRenderState(RenderState::Blend, 0);
        Fill(OLD);
        device->SetRenderState(RenderState::Blend, 1);
        device->SetRenderState(RenderState::BlendSource, expected.source);
        device->SetRenderState(RenderState::BlendDestination, expected.destination);
        Fill(NEW);
        EXPECT_COLOUR(Pixel(9, 9), expected.colour) << expected.source << ", " << expected.destination;
    }

    // Blending is still on. Colour now keeps the old value while alpha takes the new one: 0x70
    // comes out alone, so the alpha destination factor, not set here, has to add nothing.
    device->SetRenderState(RenderState::SeparateAlphaBlend, 1);
    device->SetRenderState(RenderState::AlphaBlendSource, BLEND_ONE);
    device->SetRenderState(RenderState::BlendSource, BLEND_ZERO);
    device->SetRenderState(RenderState::BlendDestination, BLEND_ONE);
    Fill(0x70FFFFFF);
    EXPECT_EQ(Pixel(9, 9) >> 24, 0x70u);
}

TEST_F(DisplayOutput, TheAlphaTestComparesWholeSteps)
{
    struct T_CASE
    {
        uint32_t compare;
        bool     below, equal, above;
    };
    const T_CASE cases[] = {
        {COMPARE_NEVER, false, false, false}, {COMPARE_LESS, true, false, false},        {COMPARE_EQUAL, false, true, false},
        {COMPARE_LESS_EQUAL, true, true, false}, {COMPARE_GREATER, false, false, true},  {COMPARE_NOT_EQUAL, true, false, true},
        {COMPARE_GREATER_EQUAL, false, true, true}, {COMPARE_ALWAYS, true, true, true},
    };
    // Each comparison is tried with alpha 0x54, 0x55 and 0x56, one step to either side.
    constexpr uint32_t REFERENCE = 0x55;
    device->SetRenderState(RenderState::AlphaTest, 1);
    device->SetRenderState(RenderState::AlphaReference, REFERENCE);
    for (const T_CASE& expected : cases)
    {
        device->SetRenderState(RenderState::AlphaCompare, expected.compare);
        const auto isDrawn = [&](uint32_t alpha) {
            // Cleared to zero in all channels, a pixel differs from 0 only if the quad passed, as
            // its colour is white whatever its alpha.
            device->Clear(CLEAR_COLOUR, 0, 1);
            Fill(alpha << 24 | 0xFFFFFF);
            return Pixel(1, 1) != 0;
        };
        EXPECT_EQ(isDrawn(REFERENCE - 1), expected.below) << expected.compare;
        EXPECT_EQ(isDrawn(REFERENCE), expected.equal) << expected.compare;
        EXPECT_EQ(isDrawn(REFERENCE + 1), expected.above) << expected.compare;
    }
}

TEST_F(DisplayOutput, DepthDecidesWhatIsSeen)
{
    Fill(RED, 0.5f);
    Fill(GREEN, 0.6f);
    EXPECT_EQ(Pixel(1, 1), RED);
    Fill(GREEN, 0.5f);
    EXPECT_EQ(Pixel(1, 1), GREEN);      // less or equal

    device->SetRenderState(RenderState::DepthCompare, COMPARE_GREATER);
    // Blue at 0.9 passes against the stored 0.5 but leaves 0.5 there. Had it been written, red at
    // 0.7 would fail and the pixel stay blue.
    device->SetRenderState(RenderState::DepthWrite, 0);
    Fill(BLUE, 0.9f);
    Fill(RED, 0.7f);                    // 0.9 was not written
    EXPECT_EQ(Pixel(1, 1), RED);

    device->SetRenderState(RenderState::DepthMode, DEPTH_OFF);
    Fill(WHITE, 1.5f);                  // ready positions aren't cut by their depth
    EXPECT_EQ(Pixel(1, 1), WHITE);
}

// Marks on the road: the same depth, drawn nearer by a hair.
TEST_F(DisplayOutput, DepthBiasLiftsASurface)
{
    device->SetRenderState(RenderState::DepthCompare, COMPARE_LESS);
    Fill(RED, 0.5f);
    Fill(GREEN, 0.5f);
    EXPECT_EQ(Pixel(1, 1), RED);
    // In a 24-bit depth buffer one step is about 0.00000006, so this bias is some 33 steps: enough
    // to make an equal depth count as less.
    device->SetRenderValue(RenderValue::DepthBias, -0.000002f);
    Fill(GREEN, 0.5f);
    EXPECT_EQ(Pixel(1, 1), GREEN);
}

TEST_F(DisplayOutput, CullingGoesByTheTurnOnTheScreen)
{
    const auto isDrawn = [this](bool clockwise) {
        // Right, then down to the left: clockwise, since y grows downwards. Swapping the last two
        // corners turns it round, and pixel 5, 5 is inside either way.
        T_SCREEN_VERTEX corners[] = {{0, 0, 0, 1, RED, 0, 0, 0}, {60, 0, 0, 1, RED, 0, 0, 0}, {0, 60, 0, 1, RED, 0, 0, 0}};
        if (!clockwise)
            std::swap(corners[1], corners[2]);
        device->Clear(CLEAR_COLOUR, BLACK, 1);
        device->DrawMemory(PRIMITIVE_TRIANGLES, 1, corners, sizeof corners[0]);
        return Pixel(5, 5) == RED;
    };
    // The cull constant itself picks the row, so the rows must follow the constants' values, 0 to
    // 2.
    const bool expected[3][2] = {{true, true}, {true, false}, {false, true}};     // none, counter-clockwise, clockwise
    for (const uint32_t cull : {CULL_NONE, CULL_COUNTER_CLOCKWISE, CULL_CLOCKWISE})
    {
        device->SetRenderState(RenderState::Cull, cull);
        EXPECT_EQ(isDrawn(true), expected[cull][0]) << cull;
        EXPECT_EQ(isDrawn(false), expected[cull][1]) << cull;
    }
}

TEST_F(DisplayOutput, WriteMasksKeepChannels)
{
    device->SetRenderState(RenderState::WriteMask0, WRITE_GREEN | WRITE_ALPHA);
    Fill(0x40FFFFFF);
    EXPECT_EQ(Pixel(1, 1), 0x4000FF00u);
    device->Clear(CLEAR_COLOUR, 0x12345678, 1);
    EXPECT_EQ(Pixel(1, 1), 0x12345678u);        // clearing knows no masks
}

TEST_F(DisplayOutput, FogThickensWithDistance)
{
    struct T_CASE
    {
        uint32_t mode;
        float    z;
        uint32_t colour;
    };
    // Density and the linear range are left at their defaults, 1 and 0 to 1. Linear at 0.5
    // therefore leaves half the red and adds half the blue.
    const T_CASE cases[] = {
        {FOG_EXPONENTIAL_SQUARED, 0, 0xFFFF0000},
        {FOG_EXPONENTIAL_SQUARED, 0.5f, 0xFFC70038},     // exp(-0.25) = 0.779
        {FOG_EXPONENTIAL, 0.5f, 0xFF9B0064},             // exp(-0.5) = 0.607
        {FOG_LINEAR, 0.5f, 0xFF800080},
    };
    device->SetRenderState(RenderState::Fog, 1);
    device->SetRenderState(RenderState::FogColour, 0x0000FF);
    for (const T_CASE& expected : cases)
    {
        device->SetRenderState(RenderState::FogVertexMode, expected.mode);
        Wall(expected.z, RED);
        EXPECT_COLOUR(Pixel(30, 30), expected.colour) << expected.mode;
        // The first wall leaves depth 0 behind, which would hide the ones at 0.5.
        device->Clear(CLEAR_DEPTH, 0, 1);
    }

    // By range, the corners are further away than the middle.
    device->SetRenderState(RenderState::FogVertexMode, FOG_EXPONENTIAL_SQUARED);
    // A corner is the square root of 2 away although its depth is 0: exp(-2) = 0.135 leaves red at
    // about 0x22. By depth alone it would stay 0xFF.
    device->SetRenderState(RenderState::FogRange, 1);
    Wall(0, RED);
    EXPECT_LT(Pixel(1, 1) >> 16 & 255, 0x40u);       // exp(-2)

    // Ready positions carry their own fog in the second colour's alpha.
    device->SetVertexFormat(SCREEN_FORMAT);
    // The walls had switched the vertex format, hence the switch back. Alpha 0x40 is the share of
    // the surface: red 0x40, and blue 0xFF - 0x40 = 0xBF.
    Quad(0, 0, SCREEN, SCREEN, RED, 0, 0x40000000);
    EXPECT_COLOUR(Pixel(30, 30), 0xFF4000BF);
}

TEST_F(DisplayOutput, OnlyTheViewportIsDrawnAndCleared)
{
    // Columns 8 to 17 and rows 16 to 19, which makes 10 x 4 = 40 pixels; the two checks below are
    // its opposite corners.
    device->SetViewport({8, 16, 10, 4, 0, 1});
    Fill(RED);
    device->Clear(CLEAR_DEPTH, 0, 0);
    std::vector<uint32_t> pixels = Pixels();
    EXPECT_EQ(std::count(pixels.begin(), pixels.end(), RED), 40);
    EXPECT_EQ(pixels[16 * SCREEN + 8], RED);
    EXPECT_EQ(pixels[19 * SCREEN + 17], RED);

    // Larger than the target: cut, not refused.
    device->SetViewport({0, 0, 1000, 1000, 0, 1});
    device->Clear(CLEAR_COLOUR, GREEN, 1);
    Quad(62, 62, 2000, 2000, BLUE);
    EXPECT_EQ(Pixel(0, 0), GREEN);
    EXPECT_EQ(Pixel(63, 63), BLUE);
}

// Lines and points: a frame has all four corners.
TEST_F(DisplayOutput, LinesReachTheirLastPixel)
{
    const auto corner = [](float x, float y) { return T_SCREEN_VERTEX{x, y, 0, 1, RED, BLACK, 0, 0}; };
    // Each pair is one line, and each line starts where the last one ended.
    const T_SCREEN_VERTEX frame[] = {corner(10, 10), corner(20, 10), corner(20, 10), corner(20, 15), corner(20, 15), corner(10, 15),
                                     corner(10, 15), corner(10, 10)};
    device->DrawMemory(PRIMITIVE_LINES, 4, frame, sizeof frame[0]);
    const std::vector<uint32_t> pixels = Pixels();
    for (uint32_t y = 8; y < 18; ++y)
        for (uint32_t x = 8; x < 23; ++x)
        {
            const bool inside = x >= 10 && x <= 20 && y >= 10 && y <= 15, edge = x == 10 || x == 20 || y == 10 || y == 15;
            ASSERT_EQ(pixels[y * SCREEN + x], inside && edge ? RED : BLACK) << x << ", " << y;
        }

    device->Clear(CLEAR_COLOUR, BLACK, 1);
    // Without its last pixel the line from 10 to 20 ends at 19.
    device->SetRenderState(RenderState::LastPixel, 0);
    device->DrawMemory(PRIMITIVE_LINES, 1, frame, sizeof frame[0]);
    EXPECT_EQ(Pixel(19, 10), RED);
    EXPECT_EQ(Pixel(20, 10), BLACK);

    device->DrawMemory(PRIMITIVE_POINTS, 1, &frame[3], sizeof frame[0]);
    EXPECT_EQ(Pixel(20, 15), RED);
    EXPECT_EQ(Pixel(19, 15), BLACK);
    EXPECT_EQ(Pixel(20, 14), BLACK);
}

// Particles: a textured square round each point, in world units when scaled.
TEST_F(DisplayOutput, PointSpritesGrowWithTheirSize)
{
    // The members must keep the order the vertex format prescribes: position, size, colour. There
    // are no coordinates, as the sprite makes its own.
    struct T_POINT
    {
        float    x, y, z, size;
        uint32_t colour;
    };
    device->SetTexture(0, Texture(1, 2, {RED, GREEN}));
    device->SetStageState(0, StageState::ColourOperation, STAGE_SELECT_1);
    device->SetVertexFormat(VERTEX_POSITION | VERTEX_POINT_SIZE | VERTEX_DIFFUSE);
    device->SetRenderState(RenderState::PointSprites, 1);

    // With identity matrices the point sits at 32, 32, and size 8 covers 8 x 8 = 64 pixels, rows
    // 28 to 35. Row 30 is in the red upper half, row 34 in the green lower one.
    const T_POINT flat{0, 0, 0.5f, 8, WHITE};
    device->DrawMemory(PRIMITIVE_POINTS, 1, &flat, sizeof flat);
    std::vector<uint32_t> pixels = Pixels();
    EXPECT_EQ(std::count_if(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel != BLACK; }), 64);
    EXPECT_COLOUR(Pixel(32, 30) | BLACK, RED);
    EXPECT_COLOUR(Pixel(32, 34) | BLACK, GREEN);

    device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, BLACK, 1);
    device->SetRenderState(RenderState::PointScaling, 1);
    // The size is divided by the root of A + B x distance + C x distance squared. With A at 0 and
    // C at 1 that is the distance itself, so 16 pixels a side and 256 in all.
    device->SetRenderValue(RenderValue::PointScaleA, 0);
    device->SetRenderValue(RenderValue::PointScaleC, 1);
    const T_POINT scaled{0, 0, 0.5f, 0.125f, WHITE};        // 64 x 0.125 / 0.5
    device->DrawMemory(PRIMITIVE_POINTS, 1, &scaled, sizeof scaled);
    pixels = Pixels();
    EXPECT_EQ(std::count_if(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel != BLACK; }), 256);
}
