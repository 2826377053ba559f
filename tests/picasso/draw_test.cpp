// What drawing leaves on the screen, pixel by pixel.
#include "picasso_context.h"

#include "picasso/card_options.h"
#include "picasso/draw/draw_buffers.h"

namespace
{
// Drawing calls run inside Draw, and the result is then read back with PixelAt, which gives a
// colour without its alpha, or DrawnArea, which gives the rectangle around everything drawn. Quads
// that are drawn outside Draw wait in DrawBuffers, so a test can look at the runs before the next
// Draw sends them. The clip rectangle outlives a Draw, so the test that narrows it has to widen it
// again.
class cDrawTest : public cPicassoTest
{
};

constexpr uint32_t WHITE = 0xFFFFFFFF;

TEST_F(cDrawTest, ShapesCoverTheirPixelsAndNoMore)
{
    struct T_SHAPE
    {
        const char* name;
        void (*draw)();
        T_RECT area;
    };
    // The right and bottom of an area lie one past the last pixel: a rectangle at 10 of width 5
    // fills columns 10 to 14 and ends at 15. An outline box of size 5 ends at 16, as its size is
    // the distance between its edges, and a circle of radius 10 around 50 spans the 21 columns 40
    // to 60.
    const T_SHAPE shapes[] = {
        {"rectangle", [] { DrawRectangle(10, 20, 5, 4, WHITE); }, {10, 20, 15, 24}},
        {"rectangle behind all four clip edges", [] { DrawRectangle(-50, -50, 900, 900, WHITE); }, {0, 0, SCREEN_WIDTH, SCREEN_HEIGHT}},
        {"line without its last pixel", [] { DrawLine(10, 20, 30, 20, WHITE); }, {10, 20, 30, 21}},
        {"line cut at the left", [] { DrawLine(-20, 40, 5, 40, WHITE); }, {0, 40, 5, 41}},
        {"outline box", [] { DrawOutLineBox(10, 10, 5, 5, WHITE); }, {10, 10, 16, 16}},
        {"raised frame", [] { DrawWorkBorder(10, 10, 20, 8, WHITE, WHITE); }, {10, 10, 30, 19}},
        {"circle", [] { DrawCircle(50, 60, 10.0f, WHITE, 32); }, {40, 50, 61, 71}},
        {"disc of the same size", [] { DrawFilledCircle(50, 60, 10.0f, WHITE, 8); }, {40, 50, 61, 71}},
        {"bevel", [] { DrawBevelRectangle(10, 20, 30, 40, 3, 2, WHITE, WHITE); }, {10, 20, 40, 60}},
        {"gradient that starts off the screen", [] { DrawGradientRectangle(-4, 5, 10, 10, WHITE, WHITE, WHITE, WHITE, true); }, {0, 5, 6, 15}},
    };
    for (const T_SHAPE& shape : shapes)
    {
        // The second shape fills the whole screen, so the small areas expected after it hold only
        // if a Draw starts from a blank screen.
        Draw(shape.draw);
        EXPECT_EQ(DrawnArea(), shape.area) << shape.name;
    }
}

TEST_F(cDrawTest, LinesHaveTheirFirstPixelAndNotTheirLast)
{
    // Steep, flat, diagonal and straight lines in both directions, from several starting points,
    // because rounding may favour one direction or one place on the screen.
    for (const auto& [x, y] : {std::pair{20, 20}, {36, 299}, {175, 34}, {601, 443}})
        for (const int32_t dx : {-13, -5, -2, 0, 2, 5, 14})
            for (const int32_t dy : {-14, -5, -2, 0, 2, 5, 13})
            {
                // Before C++20 a lambda can't capture structured bindings, so x and y are captured
                // as copies of the same name.
                Draw([&, x = x, y = y] { DrawLine(x, y, x + dx, y + dy, WHITE); });
                // With dx and dy both 0 the first pixel is also the last, and the last is left
                // out, so such a line draws nothing.
                EXPECT_EQ(PixelAt(x, y) != 0, dx != 0 || dy != 0) << x << ", " << y << ": " << dx << ", " << dy;
                EXPECT_EQ(PixelAt(x + dx, y + dy), 0u) << x << ", " << y << ": " << dx << ", " << dy;
            }
}

TEST_F(cDrawTest, FramesHaveAllFourCorners)
{
    Draw([]
    {
        // On white, a corner that was left out is still 0xFFFFFF, while a black edge would be lost
        // on the usual black screen.
        ClearScreen(WHITE);
        DrawInverseWorkBorder(10, 10, 8, 6, 0xFF0000FF, 0xFFFF0000);
    });
    for (const auto& [x, y] : {std::pair{10, 10}, {18, 10}, {10, 16}, {18, 16}})
        EXPECT_NE(PixelAt(x, y), 0xFFFFFFu) << x << ", " << y;
    // Zero means drawn in black here, since an untouched pixel would be white.
    EXPECT_EQ(PixelAt(11, 10), 0u) << "the inner line ends below the top edge";
}

// Opaque shapes, textures and then what is translucent, whatever the order of the calls.
TEST_F(cDrawTest, TranslucentShapesLieOnTop)
{
    T_TEXTURE* red = MakeTexture("red", 2, 2, {0xFFFF0000, 0xFFFF0000, 0xFFFF0000, 0xFFFF0000});
    Draw([=]
    {
        DrawRectangle(0, 0, 10, 10, 0x800000FF);
        DrawTextureRect(red, 0, 0, 10, 10);
        DrawRectangle(0, 0, 10, 10, WHITE);
    });
    // Drawn in the order of the calls, the white rectangle would hide everything. Sorted, the blue
    // lies over the red texture with an alpha of 0x80: 255 * 127 / 255 = 127 of red and 255 * 128
    // / 255 = 128 of blue remain.
    const uint32_t mixed = PixelAt(5, 5);
    EXPECT_NEAR(int(mixed >> 16), 127, 2);
    EXPECT_NEAR(int(mixed & 0xFF), 128, 2);
    // The texture has to live until Draw is done, because removing it earlier would also drop the
    // quads that wait for it.
    RemoveResource(red);
}

// Cut by all four edges of the clip rectangle, a triangle still fills all that lies inside.
TEST_F(cDrawTest, TrianglesAreClippedToPolygons)
{
    Draw([]
    {
        // None of the triangle's corners lies in this clip rectangle, but the whole rectangle lies
        // in the triangle. What is left is a shape of four corners, which one triangle can't fill.
        SetClip(100, 100, 120, 110);
        DrawTriangle(0, 0, 400, 50, 50, 400, WHITE);
    });
    SetClip(0, 0, SCREEN_WIDTH, SCREEN_HEIGHT);
    EXPECT_EQ(DrawnArea(), (T_RECT{100, 100, 120, 110}));
    // DrawnArea is right as soon as the outermost pixels are there, even if half of the polygon is
    // missing, so the last corner is checked by itself.
    EXPECT_EQ(PixelAt(119, 109), 0xFFFFFFu);
}

TEST_F(cDrawTest, TexturesKeepTheirTexels)
{
    // Four different colours under linear filtering: a quad that is off by a fraction of a pixel
    // would mix neighbours, and none of the exact values below would come out.
    T_TEXTURE* texture = MakeTexture("texels", 2, 2, {0xFF112233, 0xFF445566, 0xFF778899, 0xFFAABBCC}, TEXTURE_LINEAR);
    Draw([=]
    {
        DrawTexture(texture, 10, 20);
        DrawRotScaleTexture(texture, 30, 20, 0.0f, 1.0f);
    });
    for (int32_t x : {10, 30})
    {
        EXPECT_EQ(PixelAt(x, 20), 0x112233u);
        EXPECT_EQ(PixelAt(x + 1, 20), 0x445566u);
        EXPECT_EQ(PixelAt(x, 21), 0x778899u);
        EXPECT_EQ(PixelAt(x + 1, 21), 0xAABBCCu);
        EXPECT_EQ(PixelAt(x + 2, 20), 0u);
    }
    RemoveResource(texture);
}

// What is cut off on the screen is cut off the picture, not squeezed into what is left.
TEST_F(cDrawTest, ClippedTexturesShowTheirVisiblePart)
{
    // Blue holds the column number plus 1, so that column 0 differs from the black screen.
    std::vector<uint32_t> columns(64 * 64);
    for (uint32_t i = 0; i < columns.size(); ++i)
        columns[i] = 0xFF000000 | (i % 64 + 1);
    T_TEXTURE* texture = MakeTexture("columns", 64, 64, columns);
    Draw([=] { DrawTexture(texture, -16, 0); });
    // At -16 the first visible column is 16, which holds 17. Column 63 with its 64 lands on pixel
    // 47, and pixel 48 is past the edge. Squeezing all 64 columns into 48 pixels would put one of
    // the first columns at pixel 0.
    EXPECT_EQ(PixelAt(0, 5), 17u);
    EXPECT_EQ(PixelAt(47, 5), 64u);
    EXPECT_EQ(PixelAt(48, 5), 0u);

    // Called outside Draw, so that a queued quad would still be in the buffer. The count of 0 also
    // relies on the Draw above having emptied it.
    DrawTexture(texture, 700, 0);
    EXPECT_EQ(DrawBuffers.textures.runs.count, 0u) << "nothing of it would show";
    RemoveResource(texture);
}

TEST_F(cDrawTest, QuadsOfOneTextureAndTintShareADrawCall)
{
    T_TEXTURE* texture = MakeTexture("shared", 4, 4, std::vector<uint32_t>(16, WHITE));
    DrawTexture(texture, 0, 0);
    DrawTexture(texture, 10, 0);
    SetConstantColour(0xFF00FF00);
    DrawTexture(texture, 20, 0);
    // The quad above keeps its green although the tint changes back before anything is sent.
    SetConstantColour(WHITE);

    const auto runs = EntriesOf<T_TEXTURE_RUN>(DrawBuffers.textures.runs);
    ASSERT_EQ(DrawBuffers.textures.runs.count, 2u);
    // A quad takes two triangles of three vertices: the first run holds two quads, and the change
    // of tint starts a second run with one.
    EXPECT_EQ(runs[0].vertices, 12u);
    EXPECT_EQ(runs[1].vertices, 6u);

    // With nothing of its own to draw, this sends the three quads queued above.
    Draw([] {});
    EXPECT_EQ(PixelAt(1, 1), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(21, 1), 0x00FF00u);
    RemoveResource(texture);
}

// A texture without a copy on the card shows nothing, not the one before it; one that is freed takes its quads along.
TEST_F(cDrawTest, MissingTexturesLeaveTheScreenAlone)
{
    T_TEXTURE* shown = MakeTexture("shown", 2, 2, std::vector<uint32_t>(4, WHITE));
    T_TEXTURE* lost = MakeTexture("lost", 2, 2, std::vector<uint32_t>(4, WHITE));
    T_TEXTURE* freed = MakeTexture("freed", 2, 2, std::vector<uint32_t>(4, WHITE));
    DeactivateResource(lost);
    Draw([=]
    {
        // The lost texture follows one that works, so a binding left over from it would paint
        // white at 10.
        DrawTexture(shown, 0, 0);
        DrawTexture(lost, 10, 0);
        DrawTexture(freed, 20, 0);
        DrawTexture(shown, 30, 0);
        // Freed while its quad is still waiting. The quad queued after it must survive, as the
        // pixel at 30 shows.
        RemoveResource(freed);
    });
    EXPECT_EQ(PixelAt(0, 0), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(10, 0), 0u);
    EXPECT_EQ(PixelAt(20, 0), 0u);
    EXPECT_EQ(PixelAt(30, 0), 0xFFFFFFu);
    RemoveResource(shown);
    RemoveResource(lost);
}

// Compressed pixels can't always be read back from the card, yet new ones must get there.
TEST_F(cDrawTest, CompressedTexturesShowTheirNewPixels)
{
    const std::vector<uint32_t> colours[] = {std::vector<uint32_t>(64, 0xFFFF0000), std::vector<uint32_t>(64, 0xFF0000FF)};
    T_TEXTURE_INIT init = {};
    init.mode = MODE_DXT5;
    CalcMipLevels(&init, 8, 8, 1);
    auto* texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "blocks", &init, RES_OWN_NAME | RES_ON_CARD));
    ASSERT_TRUE(texture);
    // The second round replaces pixels that are already on the card; if they didn't arrive, the
    // texture would still show red instead of blue.
    for (const std::vector<uint32_t>& pixels : colours)
    {
        CompressRasterToDXT(reinterpret_cast<const uint8_t*>(pixels.data()), texture->data, MODE_DXT5, 8, 8);
        ASSERT_TRUE(ActivateResource(texture));
        UploadTextureLevels(texture);
        Draw([=] { DrawTexture(texture, 0, 0); });
        // Pure red and blue survive the reduced colour depth of a DXT block, so the comparison can
        // be exact. Pixel (7, 7) lies in the last of the four blocks of 4 by 4.
        EXPECT_EQ(PixelAt(7, 7), pixels[0] & 0xFFFFFF);
    }
    RemoveResource(texture);
}

// An icon is dimmed by the texture constant colour, by the constant colour, or by both.
TEST_F(cDrawTest, TexturesTakeBothTints)
{
    T_TEXTURE* icon = MakeTexture("icon", 4, 4, std::vector<uint32_t>(16, 0xFF80FF80), TEXTURE_ALPHA);
    Draw([=]
    {
        DrawTexture(icon, 0, 0);
        SetTextureConstantColour(0xFF808080);
        DrawTexture(icon, 10, 0);
        SetTextureConstantColour(WHITE);
        SetConstantColour(0xFF00FF00);
        DrawTexture(icon, 20, 0);
        SetTextureConstantColour(0xFF808080);
        DrawTexture(icon, 30, 0);
        SetConstantColour(WHITE);
    });
    // The tints multiply each channel: 0x80 * 0x80 / 0xFF gives 0x40 and 0xFF * 0x80 / 0xFF gives
    // 0x80, hence 0x408040 for the second icon. Green alone clears red and blue, and both tints
    // together leave 0x008000.
    const uint32_t expected[] = {0x80FF80, 0x408040, 0x00FF00, 0x008000};
    for (int32_t i = 0; i < 4; ++i)
        EXPECT_EQ(PixelAt(i * 10 + 1, 1), expected[i]) << i;
    RemoveResource(icon);
}

// A translucent frame is no tint for the pictures after them.
TEST_F(cDrawTest, TexturesKeepTheirTintAfterOtherDrawing)
{
    T_TEXTURE* texture = MakeTexture("picture", 4, 4, std::vector<uint32_t>(16, WHITE), TEXTURE_BLEND);
    Draw([=]
    {
        // The box and the dotted box each come right before a picture, so a red or an alpha of
        // 0x40 left behind by either would show in its white.
        DrawOutLineBox(100, 100, 20, 20, 0x40FF0000);
        DrawTexture(texture, 0, 0);
        DrawDottedBox(100, 200, 20, 20, 0x40FF0000, 0);
        DrawTexture(texture, 10, 0);
    });
    EXPECT_EQ(PixelAt(1, 1), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(11, 1), 0xFFFFFFu);
    RemoveResource(texture);
}

// More than fits into one draw call: no triangle may fall between two.
TEST_F(cDrawTest, LargeFramesLoseNothing)
{
    Draw([]
    {
        // The rectangles stand 6 by 8 pixels apart and are 5 by 7 in size, so they never overlap
        // and none can hide the loss of another. The last one ends at 600 by 480.
        for (int32_t i = 0; i < 6000; ++i)
            DrawRectangle(i % 100 * 6, i / 100 * 8, 5, 7, WHITE);
    });
    int missing = 0;
    // Looks at the bottom right pixel of every seventh rectangle; as 7 doesn't divide the 100 of a
    // row, the samples move through all columns.
    for (int32_t i = 0; i < 6000; i += 7)
        missing += PixelAt(i % 100 * 6 + 4, i / 100 * 8 + 6) != 0xFFFFFF;
    EXPECT_EQ(missing, 0);
}

// A texture larger than the screen can be drawn on as far as its own edge.
TEST_F(cDrawTest, LargeRenderTargetsAreNotCutAtTheScreen)
{
    T_TEXTURE* target = CreateEmptyTexture("target", 0, MODE_ARGB_8888, 1024, 1024, 1);
    ASSERT_TRUE(target);
    // The target has to be set before the clip rectangle, because SetClip limits it to the size of
    // the current target.
    ASSERT_TRUE(SetRenderTargetTexture(target, 0, 0, 0));
    SetClip(0, 0, 1024, 1024);
    Draw([] { DrawRectangle(1000, 1000, 24, 24, WHITE); });
    RestoreDefaultRenderTargets();

    ASSERT_TRUE(ReadTextureToRaster(target));
    const auto* pixels = reinterpret_cast<const uint32_t*>(target->data);
    // Row 1023, column 1023 is the last pixel of the target. The one at (999, 999) lies diagonally
    // just outside the rectangle and must have stayed black.
    EXPECT_EQ(pixels[1023 * 1024 + 1023], WHITE);
    EXPECT_EQ(pixels[999 * 1024 + 999] & 0xFFFFFF, 0u);

    // With the screen as target again, the same call is cut to the width of the screen.
    SetClip(0, 0, 1024, 1024);
    EXPECT_EQ(ClipRectangle.x1, SCREEN_WIDTH);
    RemoveResource(target);
}
}
