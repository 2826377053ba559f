/*
 * Assembles short shader texts, binds them and checks the colours that come out, alone and mixed
 * with the fixed functions. Program turns a text into a device program, Constant fills the
 * registers it reads, and Wall or Fill draws with whatever is bound. The later tests go on to
 * textures of either kind, several targets at once and vertices of a free layout. Constants must
 * be set before the draw that uses them, and a program stays bound until it is replaced, unset or
 * released.
 */
#include <cstring>

#include "display_scene.h"
#include "host/display/shader/program.h"

// Vertex and fragment programs, with each other and with the fixed functions.
class DisplayPrograms : public DisplayScene
{
protected:
    // Assembles the text and creates the program on the device. A failure is reported with the
    // assembler's message; it can't be an ASSERT, which needs a function without a result.
    T_CARD_PROGRAM* Program(const char* text)
    {
        const T_SHADER_BUILD build   = AssembleShader(text, strlen(text));
        T_CARD_PROGRAM*      program = nullptr;
        // The kind is told by the letters "vs" anywhere in the text, so a fragment program must
        // not contain them, not even in a comment.
        const auto           create  = strstr(text, "vs") ? &cDisplayDevice::CreateVertexProgram : &cDisplayDevice::CreateFragmentProgram;
        EXPECT_EQ((device.get()->*create)(build.code.data(), build.code.size(), &program), DEVICE_OK) << build.message;
        return program;
    }
    // Sets one register of four floats, for the vertex or the fragment side.
    void Constant(bool vertex, uint32_t first, float x, float y, float z, float w)
    {
        const float values[] = {x, y, z, w};
        vertex ? device->SetVertexConstants(first, values, 1) : device->SetFragmentConstants(first, values, 1);
    }

    // Position is v0 x c0 + c1 and colour is v1 x c2; coordinates pass through. A test that uses
    // it has to fill c0 and c2, or the shape shrinks to nothing and the colour turns black.
    static constexpr const char* VERTEX =
        "vs_2_0\ndcl_position v0\ndcl_color v1\ndcl_texcoord v2\nmad oPos, v0, c0, c1\nmul oD0, v1, c2\nmov oT0, v2\n";
};

TEST_F(DisplayPrograms, BothHalvesWorkWithTheFixedOnes)
{
    device->SetTexture(0, Texture(1, 1, {0xFF80FF80}));
    Constant(true, 0, 1, 1, 1, 1);
    // White becomes 1, 0.5, 0. Times the texture's 0x80, 0xFF, 0x80 that gives 0x80, 0x80, 0; the
    // fragment program then adds full blue from its c3.
    Constant(true, 2, 1, 0.5f, 0, 1);
    Constant(false, 3, 0, 0, 1, 0);
    T_CARD_PROGRAM* vertex   = Program(VERTEX);
    T_CARD_PROGRAM* fragment =
        Program("ps_2_0\ndcl v0\ndcl t0.xy\ndcl_2d s0\ntexld r0, t0, s0\nmul r0, r0, v0\nadd r0, r0, c3\nmov oC0, r0\n");

    device->SetVertexProgram(vertex);
    Wall(0.5f, WHITE);
    EXPECT_COLOUR(Pixel(10, 10), 0xFF808000);           // texture x colour by the stages
    device->SetFragmentProgram(fragment);
    Wall(0.5f, WHITE);
    EXPECT_COLOUR(Pixel(10, 10), 0xFF8080FF);
    // Fixed vertices again, so c2 no longer counts: green is the wall's own 0x40 times the
    // texture's 0xFF.
    device->SetVertexProgram(nullptr);
    Wall(0.5f, 0xFFFF4000);
    EXPECT_COLOUR(Pixel(10, 10), 0xFF8040FF);

    // Gone programs are bound nowhere.
    device->ReleaseProgram(fragment);
    device->ReleaseProgram(vertex);
    device->SetTexture(0, nullptr);
    Wall(0.5f, RED);
    EXPECT_EQ(Pixel(10, 10), RED);
}

// A program's position follows the same rule for pixel centres as ready positions.
TEST_F(DisplayPrograms, PositionsMeetThePixels)
{
    // The wall's corners are at 1 and -1, so these are half sizes and the result is 20 x 8 pixels.
    // Left edge: (1 - 10 / 32 - 17 / 32) x 32 = 5; top edge: (1 - 4 / 32 - 20 / 32) x 32 = 8.
    Constant(true, 0, 10.0f / 32, 4.0f / 32, 0, 1);     // 10 x 4 pixels ...
    Constant(true, 1, -17.0f / 32, 20.0f / 32, 0, 0);   // ... round 15, 12
    Constant(true, 2, 1, 1, 1, 1);
    device->SetVertexProgram(Program(VERTEX));
    Wall(0.5f, GREEN);
    const std::vector<uint32_t> pixels = Pixels();
    for (uint32_t y = 0; y < SCREEN; ++y)
        for (uint32_t x = 0; x < SCREEN; ++x)
            ASSERT_EQ(pixels[y * SCREEN + x], x >= 5 && x < 25 && y >= 8 && y < 16 ? GREEN : BLACK) << x << ", " << y;
}

TEST_F(DisplayPrograms, FogFollowsProgramsBelowThree)
{
    Constant(true, 0, 1, 1, 1, 1);
    // The program writes its own fog factor, 0.25: a quarter of the red from c4 stays, 0x40, and
    // three quarters of the fog's green come in, 0xBF.
    device->SetVertexProgram(Program("vs_1_1\ndcl_position v0\ndef c5, 0.25, 0, 0, 0\nmov oPos, v0\nmov oD0, c4\nmov oFog, c5.x\n"));
    device->SetFragmentProgram(Program("ps_1_3\nmov r0, v0\n"));
    Constant(true, 4, 1, 0, 0, 1);
    device->SetRenderState(RenderState::Fog, 1);
    device->SetRenderState(RenderState::FogColour, 0x00FF00);
    Wall(0.5f, WHITE);
    EXPECT_COLOUR(Pixel(10, 10), 0xFF40BF00);
}

// What a first-version program samples is whatever is bound.
TEST_F(DisplayPrograms, FirstVersionsTakeAnyTexture)
{
    device->SetFragmentProgram(Program("ps_1_3\ntex t0\nmov r0, t0\n"));
    // The wall's normal, 0, 0, -1, serves as the coordinates. A cube needs all three of them and
    // finds its face 5, towards -z; the flat texture has one texel, so any coordinates do.
    device->SetStageState(0, StageState::Coordinates, COORDINATES_FROM_NORMAL);
    device->SetStageState(0, StageState::CoordinateTransform, 3);
    T_CARD_TEXTURE* cube;
    ASSERT_EQ(device->CreateTexture({1, 1, 1, CARD_A8R8G8B8, 0, POOL_MANAGED, true}, &cube), DEVICE_OK);
    for (uint32_t face = 0; face < 6; ++face)
        Upload({SurfaceKind::Texture, cube, face, 0}, face == 5 ? &BLUE : &RED, 4);
    device->SetTexture(0, Texture(1, 1, {GREEN}));
    Wall(0.5f, WHITE);
    EXPECT_EQ(Pixel(10, 10), GREEN);
    device->SetTexture(0, cube);
    Wall(0.5f, WHITE);
    EXPECT_EQ(Pixel(10, 10), BLUE);
}

// Colour, and two maps of half floats that post-processing reads, each with a mask of its own.
TEST_F(DisplayPrograms, ThreeTargetsAreFilledAtOnce)
{
    T_CARD_TEXTURE* targets[] = {Target(16), Target(16, CARD_G16R16F), Target(16, CARD_G16R16F)};
    for (uint32_t slot = 0; slot < 3; ++slot)
        ASSERT_EQ(device->SetRenderTarget(slot, {SurfaceKind::Texture, targets[slot], 0, 0}), DEVICE_OK);
    // All three targets are bound, yet the white shows in the first only.
    device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, WHITE, 1);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[0], 0, 0}), WHITE);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[1], 0, 0}), 0u);       // the maps start empty

    // The swizzles pick from 1, 0, 0.5, 2: red for the first target, then 0.5 and 2, then 2 and
    // 0.5. As half floats 0.5 is 0x3800 and 2 is 0x4000, with red in the low half of the texel.
    device->SetFragmentProgram(Program("ps_2_x\ndef c0, 1, 0, 0.5, 2\nmov r0, c0.xyyx\nmov oC0, r0\nmov r1, c0.zwxx\nmov oC1, r1\nmov r2, c0.wzxx\nmov oC2, r2\n"));
    // Only the third target is masked, so its green half stays 0 while the second takes both.
    device->SetRenderState(RenderState::WriteMask2, WRITE_RED);
    Fill(WHITE);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[0], 0, 0}), RED);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[1], 0, 0}), 0x40003800u);      // 0.5, 2
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[2], 0, 0}), 0x00004000u);      // 2, untouched

    // The fixed functions write the first one only.
    device->SetFragmentProgram(nullptr);
    Fill(GREEN);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[0], 0, 0}), GREEN);
    EXPECT_EQ(Pixel(3, 3, {SurfaceKind::Texture, targets[1], 0, 0}), 0x40003800u);
}

// Vertices of any layout, indexed from buffers.
TEST_F(DisplayPrograms, LayoutsNameTheirElements)
{
    struct T_PARTICLE
    {
        uint32_t colour;
        float    size[2];
        float    place[3];
    };
    // Elements reach the program by use and number, not by register or order: Coordinates 2 is
    // dcl_texcoord2, whichever v it is given.
    const T_VERTEX_ELEMENT elements[] = {
        {offsetof(T_PARTICLE, colour), ElementType::Colour, ElementUse::Colour, 0},
        {offsetof(T_PARTICLE, size), ElementType::Float2, ElementUse::Coordinates, 2},
        {offsetof(T_PARTICLE, place), ElementType::Float3, ElementUse::Position, 0},
    };
    // All four share one place, the upper left corner of the screen; size is added to it to spread
    // them. The second: -1 + 2 = 1.
    const T_PARTICLE corners[] = {{RED, {0, 0}, {-1, 1, 0}}, {RED, {2, 0}, {-1, 1, 0}}, {RED, {2, -2}, {-1, 1, 0}},
                                  {RED, {0, -2}, {-1, 1, 0}}};
    // The leading nines must be skipped: they point past the vertex buffer.
    const uint16_t   indexes[] = {9, 9, 9, 0, 1, 2, 0, 2, 3};

    T_CARD_BUFFER *vertexBuffer, *indexBuffer;
    ASSERT_EQ(device->CreateVertexBuffer(5 * sizeof corners[0], USAGE_DYNAMIC | USAGE_WRITE_ONLY, POOL_DEFAULT, &vertexBuffer), DEVICE_OK);
    ASSERT_EQ(device->CreateIndexBuffer(sizeof indexes, 0, POOL_MANAGED, &indexBuffer), DEVICE_OK);
    // Written from the second vertex on, so the draw has to add a base of 1 to each index.
    memcpy(device->LockBuffer(vertexBuffer, sizeof corners[0], sizeof corners, LOCK_APPEND), corners, sizeof corners);
    device->UnlockBuffer(vertexBuffer);
    memcpy(device->LockBuffer(indexBuffer, 0, 0, 0), indexes, sizeof indexes);
    device->UnlockBuffer(indexBuffer);

    device->SetVertexLayout(device->CreateVertexLayout(elements, 3));
    // Both inputs have w filled up with 1, so their sum has 2 and would halve the picture. z and w
    // are therefore replaced by c0.x and c0.y, 0.5 and 1.
    device->SetVertexProgram(Program("vs_2_0\ndcl_position v0\ndcl_texcoord2 v5\ndcl_color v3\nadd r0, v0, v5\nmov r0.zw, c0.xxxy\nmov oPos, r0\nmov oD0, v3\n"));
    Constant(true, 0, 0.5f, 1, 0, 0);
    device->SetVertexBuffer(vertexBuffer, sizeof corners[0]);
    device->SetIndexBuffer(indexBuffer);
    // Base vertex 1, four vertices from index 0, starting at the fourth index, two triangles.
    device->DrawIndexed(PRIMITIVE_TRIANGLES, 1, 0, 4, 3, 2);
    const std::vector<uint32_t> pixels = Pixels();
    EXPECT_EQ(std::count(pixels.begin(), pixels.end(), RED), SCREEN * SCREEN);
}
