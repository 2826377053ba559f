/*
 * Draws coloured quads and walls through texture stages that are set by state calls alone, reads a
 * pixel back and compares it with a colour worked out by hand. The fixture loads inputs that can
 * be told apart: a texel, a diffuse colour, a factor and a constant. A stage hands its result to
 * the next one as the current colour or puts it aside in the temporary register. States stay set
 * between draws, so the loops set what their cases change before they draw.
 */
#include "display_scene.h"

// Texture stages without programs.
class DisplayStages : public DisplayScene
{
protected:
    // Alpha, red, green, blue from the top byte down. The alphas differ, so an alpha result tells
    // which input it came from.
    static constexpr uint32_t TEXEL = 0x80FF8040, DIFFUSE = 0x40808080, FACTOR = 0xC0402000, CONSTANT = 0xFF102030;

    void SetUp() override
    {
        DisplayScene::SetUp();
        OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_A8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
        device->SetTexture(0, Texture(1, 1, {TEXEL}));
        device->SetRenderState(RenderState::TextureFactor, FACTOR);
        device->SetStageState(0, StageState::Constant, CONSTANT);
    }
    void SetColour(uint32_t stage, uint32_t operation, uint32_t first, uint32_t second)
    {
        device->SetStageState(stage, StageState::ColourOperation, operation);
        device->SetStageState(stage, StageState::ColourArgument1, first);
        device->SetStageState(stage, StageState::ColourArgument2, second);
    }
    void SetAlpha(uint32_t stage, uint32_t operation, uint32_t first, uint32_t second)
    {
        device->SetStageState(stage, StageState::AlphaOperation, operation);
        device->SetStageState(stage, StageState::AlphaArgument1, first);
        device->SetStageState(stage, StageState::AlphaArgument2, second);
    }
    uint32_t Drawn()
    {
        Fill(DIFFUSE);
        return Pixel(5, 5);
    }
};

TEST_F(DisplayStages, EachOperationCombinesItsArguments)
{
    struct T_CASE
    {
        uint32_t operation, first, second;
        uint32_t colour;
    };
    // Channels count as fractions of 0xFF: modulating gives 0x80 x 0x80 / 0xFF = 0x40, and adding
    // stops at the top, so 0xFF + 0x40 stays 0xFF. In the first stage the current colour is the
    // diffuse one. The temporary register reads as zero before a stage writes to it.
    const T_CASE colours[] = {
        {STAGE_DISABLE, STAGE_TEXTURE, STAGE_FACTOR, 0x808080},
        {STAGE_SELECT_1, STAGE_TEXTURE, STAGE_DIFFUSE, 0xFF8040},
        {STAGE_SELECT_2, STAGE_TEXTURE, STAGE_DIFFUSE, 0x808080},
        {STAGE_SELECT_2, STAGE_TEXTURE, STAGE_CONSTANT, 0x102030},
        {STAGE_SELECT_1, STAGE_TEMPORARY, STAGE_DIFFUSE, 0x000000},
        {STAGE_MODULATE, STAGE_TEXTURE, STAGE_CURRENT, 0x804020},
        {STAGE_ADD, STAGE_TEXTURE, STAGE_FACTOR, 0xFFA040},
        {STAGE_BLEND_FACTOR_ALPHA, STAGE_TEXTURE, STAGE_CONSTANT, 0xC3683C},      // 0.753 x texture + 0.247 x constant
        {STAGE_BLEND_CURRENT_ALPHA, STAGE_TEXTURE, STAGE_CONSTANT, 0x4C3834},     // 0.251 x texture + 0.749 x constant
    };
    for (const T_CASE& expected : colours)
    {
        SetColour(0, expected.operation, expected.first, expected.second);
        SetAlpha(0, STAGE_SELECT_1, STAGE_DIFFUSE, STAGE_DIFFUSE);
        EXPECT_COLOUR(Drawn(), 0x40000000 | expected.colour) << "operation " << expected.operation;
    }

    // The colour field holds an alpha byte here. The smooth sum takes off the product: 128 + 192 -
    // 128 x 192 / 255 = 224, or 0xE0, where the plain sum would stop at 0xFF.
    const T_CASE alphas[] = {
        {STAGE_SELECT_1, STAGE_TEXTURE, STAGE_FACTOR, 0x80},
        {STAGE_SELECT_2, STAGE_TEXTURE, STAGE_FACTOR, 0xC0},
        {STAGE_MODULATE, STAGE_TEXTURE, STAGE_DIFFUSE, 0x20},
        {STAGE_ADD, STAGE_TEXTURE, STAGE_DIFFUSE, 0xC0},
        {STAGE_ADD_SMOOTH, STAGE_TEXTURE, STAGE_FACTOR, 0xE0},
    };
    SetColour(0, STAGE_SELECT_2, STAGE_TEXTURE, STAGE_DIFFUSE);
    for (const T_CASE& expected : alphas)
    {
        SetAlpha(0, expected.operation, expected.first, expected.second);
        EXPECT_COLOUR(Drawn(), expected.colour << 24 | 0x808080) << "operation " << expected.operation;
    }
}

// A result kept aside is there for a later stage.
TEST_F(DisplayStages, TheTemporaryRegisterSkipsAStage)
{
    SetColour(0, STAGE_SELECT_1, STAGE_TEXTURE, STAGE_CURRENT);
    // Without this, stage 1 would replace the texel by the factor. Kept aside, it reaches stage 2:
    // 0xFF8040 + 0x402000 = 0xFFA040, with red at its limit.
    device->SetStageState(0, StageState::Result, STAGE_TEMPORARY);
    SetColour(1, STAGE_SELECT_1, STAGE_FACTOR, STAGE_CURRENT);
    SetColour(2, STAGE_ADD, STAGE_TEMPORARY, STAGE_CURRENT);
    EXPECT_COLOUR(Drawn() | BLACK, 0xFFFFA040);
}

// A stage without a texture reads white; one that draws only colours needs none.
TEST_F(DisplayStages, AMissingTextureIsWhite)
{
    device->SetTexture(0, nullptr);
    SetColour(0, STAGE_MODULATE, STAGE_TEXTURE, STAGE_DIFFUSE);
    EXPECT_COLOUR(Drawn() | BLACK, 0xFF808080);
}

TEST_F(DisplayStages, BumpsMoveTheNextStagesTexels)
{
    device->SetTexture(0, Texture(1, 1, {0x7F00}, CARD_V8U8));      // u 0, v +1
    device->SetTexture(1, Texture(1, 2, {RED, GREEN}));
    SetColour(0, STAGE_BUMP_ENVIRONMENT, STAGE_TEXTURE, STAGE_CURRENT);
    SetColour(1, STAGE_SELECT_1, STAGE_TEXTURE, STAGE_CURRENT);
    // Both stages share the first coordinate set, so pixel 5, 5 starts in the upper, red texel.
    device->SetStageState(1, StageState::Coordinates, 0);
    // This entry scales u, which is 0 in the bump texel, so nothing moves. The last entry, set
    // further down, scales v: 1 x 0.5 moves the lookup half a texture down, into green.
    device->SetBumpMatrix(0, 0.5f, 0, 0, 0);
    Fill(WHITE);
    EXPECT_COLOUR(Pixel(5, 5) | BLACK, RED);
    device->SetBumpMatrix(0, 0, 0, 0, 0.5f);
    Fill(WHITE);
    EXPECT_COLOUR(Pixel(5, 5) | BLACK, GREEN);
}

TEST_F(DisplayStages, SpecularColoursComeOnTop)
{
    SetColour(0, STAGE_SELECT_2, STAGE_TEXTURE, STAGE_DIFFUSE);
    device->SetRenderState(RenderState::Specular, 1);
    // The last argument is the specular colour: in green 0x80 + 0xFF stops at 0xFF, in blue 0x80 +
    // 0x20 gives 0xA0.
    Quad(0, 0, SCREEN, SCREEN, 0xFF808080, 0, 0xFF00FF20);
    EXPECT_COLOUR(Pixel(5, 5) | BLACK, 0xFF80FFA0);
}

// Coordinates that a stage makes itself, or moves by its matrix.
TEST_F(DisplayStages, CoordinatesComeFromWhereTheyAreAsked)
{
    struct T_CASE
    {
        uint32_t    source, transform;
        float       nx, ny, nz;
        float       moveU, moveV;       // the matrix adds them to the first two coordinates
        uint32_t    colour;             // texels: red, green above blue, white
    };
    // At pixel 3, 3 the vertex coordinates are about 0.05, so a move of 0.5 reaches the other
    // column or row. The normal 0.6, 0.8 moves to 0.6, 0.4: right column, upper row, green. The
    // position moves to 0.9, 1.2, which repeats as 0.2: green again.
    const T_CASE cases[] = {
        {COORDINATES_FROM_VERTEX, 0, 0, 0, -1, 0.5f, 0, RED},                       // without count the matrix rests
        {COORDINATES_FROM_VERTEX, 2, 0, 0, -1, 0.5f, 0, GREEN},
        {COORDINATES_FROM_VERTEX, 2, 0, 0, -1, 0, 0.5f, BLUE},
        {COORDINATES_FROM_NORMAL, 3, 0.6f, 0.8f, 0, 0, -0.4f, GREEN},
        {COORDINATES_FROM_POSITION, 3, 0, 0, -1, 1.8f, 0.3f, GREEN},                // the pixel looked at lies at -0.9, 0.9
        {COORDINATES_FROM_MIRROR, 3, 0.7071f, 0, -0.7071f, -0.2f, 0.6f, WHITE},     // mirrored to +x
        {COORDINATES_FROM_SPHERE, 3, 0, 0.7071f, -0.7071f, 0.3f, 0, GREEN},         // looks up: the upper half
        {COORDINATES_FROM_SPHERE, 3, 0, -0.7071f, -0.7071f, -0.3f, 0, BLUE},
    };
    OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_X8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
    device->SetTexture(0, Texture(2, 2, {RED, GREEN, BLUE, WHITE}));
    SetColour(0, STAGE_SELECT_1, STAGE_TEXTURE, STAGE_CURRENT);
    // The view direction is then the same for the whole wall, and so is the reflection. The normal
    // 0.7071, 0, -0.7071 mirrors it to 1, 0, 0, which the matrix moves to 0.8, 0.6: the white
    // texel.
    device->SetRenderState(RenderState::LocalViewer, 0);
    for (const T_CASE& expected : cases)
    {
        const bool  isFlat     = expected.source == COORDINATES_FROM_VERTEX;
        // Vertex coordinates are extended by a 1 in third place, so the third row moves them.
        // Generated ones have a z there and the 1 in fourth place; a move in their third row would
        // be multiplied by z.
        const float matrix[16] = {1, 0, 0, 0, 0, 1, 0, 0, isFlat ? expected.moveU : 0, isFlat ? expected.moveV : 0, 1, 0,
                                  expected.moveU, expected.moveV, 0, 1};
        device->SetTransform(Transform::Texture0, matrix);
        device->SetStageState(0, StageState::Coordinates, expected.source);
        device->SetStageState(0, StageState::CoordinateTransform, expected.transform);
        Wall(0.5f, WHITE, expected.nx, expected.ny, expected.nz);
        EXPECT_COLOUR(Pixel(3, 3), expected.colour) << "source " << expected.source << ", move " << expected.moveU << ", "
            << expected.moveV;
    }
}

// The third or fourth coordinate divides the first two.
TEST_F(DisplayStages, ProjectedCoordinatesAreDivided)
{
    device->SetTexture(0, Texture(2, 1, {RED, GREEN}));
    SetColour(0, STAGE_SELECT_1, STAGE_TEXTURE, STAGE_CURRENT);
    device->SetStageState(0, StageState::Coordinates, COORDINATES_FROM_POSITION);
    for (const uint32_t count : {3u, 4u})
    {
        // Only the last row is filled, so the position has no influence. Dividing by the wrong
        // coordinate would give 3 / 1, which repeats as 0 and reads red.
        const bool  third      = count == 3;
        // 3 / 4: the right half.
        const float matrix[16] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, third ? 4.0f : 1.0f, third ? 1.0f : 4.0f};
        device->SetTransform(Transform::Texture0, matrix);
        device->SetStageState(0, StageState::CoordinateTransform, count | TRANSFORM_PROJECTED);
        Wall(0.5f, WHITE);
        EXPECT_COLOUR(Pixel(30, 30) | BLACK, GREEN) << count;
    }
}

// A seam between 0.9 and 0.1 is crossed through 1, not back through the middle of the texture.
TEST_F(DisplayStages, WrappedCoordinatesTakeTheShortWay)
{
    device->SetTexture(0, Texture(2, 1, {RED, GREEN}));
    SetColour(0, STAGE_SELECT_1, STAGE_TEXTURE, STAGE_CURRENT);
    const T_SCREEN_VERTEX corners[] = {
        {0, 0, 0, 1, WHITE, BLACK, 0.9f, 0}, {64, 0, 0, 1, WHITE, BLACK, 0.1f, 0}, {64, 64, 0, 1, WHITE, BLACK, 0.1f, 1},
        {0, 64, 0, 1, WHITE, BLACK, 0.9f, 1}};
    for (const bool wraps : {false, true})
    {
        device->SetRenderState(RenderState::Wrap0, uint32_t{wraps});
        device->DrawMemory(PRIMITIVE_FAN, 2, corners, sizeof corners[0]);
        EXPECT_COLOUR(Pixel(24, 30) | BLACK, GREEN);
        EXPECT_COLOUR(Pixel(62, 30) | BLACK, RED);
        EXPECT_COLOUR(Pixel(28, 30) | BLACK, GREEN);
        EXPECT_COLOUR(Pixel(8, 30) | BLACK, GREEN);
        EXPECT_COLOUR(Pixel(36, 30) | BLACK, RED);
    }
}
