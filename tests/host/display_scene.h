// A small device on the offscreen driver, and the shortest ways to draw on it and to look at the result.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <vector>


#include "host/display/device.h"
#include "host/display/device_states.h"
#include "host/window/window.h"

// Alpha, red, green, blue from the top byte down.
constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF, WHITE = 0xFFFFFFFF, BLACK = 0xFF000000, GREY = 0xFF808080;
constexpr uint32_t SCREEN = 64;

// Screen position, two colours, one set of coordinates: format 0x1C4.
struct T_SCREEN_VERTEX
{
    // The order is fixed by the vertex format, and the stride is the size of the struct, so
    // members can't be moved or added without changing SCREEN_FORMAT.
    float       x, y, z, rhw;
    uint32_t    diffuse, specular;
    float       u, v;
};
constexpr uint32_t SCREEN_FORMAT = VERTEX_SCREEN_POSITION | VERTEX_DIFFUSE | VERTEX_SPECULAR | VERTEX_COORDINATES_1;

// Position, normal, colour, coordinates: format 0x152.
struct T_SPACE_VERTEX
{
    float       x, y, z, nx, ny, nz;
    uint32_t    diffuse;
    float       u, v;
};
constexpr uint32_t SPACE_FORMAT = VERTEX_POSITION | VERTEX_NORMAL | VERTEX_DIFFUSE | VERTEX_COORDINATES_1;

// Base of the display tests. Window and device are made once for a suite, and SetUp opens the
// device anew for each test. Quad, Fill and Wall draw, Pixels and Pixel read back, and Texture,
// Target and Upload make surfaces.
struct DisplayScene : testing::Test
{
    static void SetUpTestSuite()
    {
        ASSERT_TRUE(OpenHostWindow("test"));
        device = MakeDisplayDevice(DisplayBackend::Card);
        ASSERT_TRUE(device);
    }
    static void TearDownTestSuite()
    {
        // The device was made after the window and goes before it.
        device.reset();
        CloseHostWindow();
    }
    void SetUp() override
    {
        OpenScreen({.width = SCREEN, .height = SCREEN, .format = CARD_X8R8G8B8, .depthFormat = CARD_D24X8, .windowed = true});
    }

    void OpenScreen(const T_DEVICE_PARAMETERS& parameters)
    {
        // The device may still be open from the last test, or not open yet if it is the first.
        device->Close();
        ASSERT_EQ(device->Open(0, CARD_HARDWARE, parameters), DEVICE_OK);
        // By default lighting is on and one turn of triangles is culled; plain shapes need
        // neither.
        device->SetRenderState(RenderState::Lighting, 0);
        device->SetRenderState(RenderState::Cull, CULL_NONE);
        device->SetVertexFormat(SCREEN_FORMAT);
        device->Clear(CLEAR_COLOUR | CLEAR_DEPTH, BLACK, 1);
    }

    // Corners in pixels; the texture covers the quad.
    void Quad(float x0, float y0, float x1, float y1, uint32_t colour, float z = 0, uint32_t specular = BLACK)
    {
        const T_SCREEN_VERTEX corners[] = {
            {x0, y0, z, 1, colour, specular, 0, 0}, {x1, y0, z, 1, colour, specular, 1, 0}, {x1, y1, z, 1, colour, specular, 1, 1},
            {x0, y1, z, 1, colour, specular, 0, 1}};
        // Relies on SCREEN_FORMAT being set. Wall leaves its own format behind, so a Quad after a
        // Wall must set it again.
        device->DrawMemory(PRIMITIVE_FAN, 2, corners, sizeof corners[0]);
    }
    void Fill(uint32_t colour, float z = 0) { Quad(0, 0, SCREEN, SCREEN, colour, z); }

    // A unit square that fills the screen at this depth, seen straight on with identity matrices.
    void Wall(float z, uint32_t colour, float nx = 0, float ny = 0, float nz = -1)
    {
        const T_SPACE_VERTEX corners[] = {
            {-1, 1, z, nx, ny, nz, colour, 0, 0}, {1, 1, z, nx, ny, nz, colour, 1, 0}, {1, -1, z, nx, ny, nz, colour, 1, 1},
            {-1, -1, z, nx, ny, nz, colour, 0, 1}};
        // Switches the format for every later draw, too.
        device->SetVertexFormat(SPACE_FORMAT);
        device->DrawMemory(PRIMITIVE_FAN, 2, corners, sizeof corners[0]);
    }

    std::vector<uint32_t> Pixels(const T_CARD_SURFACE& surface = BACK_BUFFER)
    {
        T_LOCKED_PIXELS locked;
        EXPECT_EQ(device->LockSurface(surface, nullptr, LOCK_READ_ONLY, &locked), DEVICE_OK);
        // Any surface that is not a texture is taken to be SCREEN rows high.
        const uint32_t        side = surface.kind == SurfaceKind::Texture ? device->TextureInfo(surface.texture).height >> surface.level
                                                                          : SCREEN;
        // Rows are copied with their padding. Indexing by y * SCREEN + x therefore holds only
        // where the pitch is SCREEN x 4 = 256 bytes.
        std::vector<uint32_t> pixels(size_t{locked.pitch} / 4 * side);
        memcpy(pixels.data(), locked.pixels, pixels.size() * 4);
        device->UnlockSurface(surface);
        return pixels;
    }
    uint32_t Pixel(uint32_t x, uint32_t y, const T_CARD_SURFACE& surface = BACK_BUFFER)
    {
        const T_CARD_RECT one{x, y, 1, 1};
        T_LOCKED_PIXELS   locked;
        uint32_t          pixel = 0;
        EXPECT_EQ(device->LockSurface(surface, &one, LOCK_READ_ONLY, &locked), DEVICE_OK);
        // With a single texel locked, the pitch is its size in bytes and must not exceed four.
        // Smaller formats leave the upper bits 0.
        memcpy(&pixel, locked.pixels, locked.pitch);
        device->UnlockSurface(surface);
        return pixel;
    }

    // Formats below 32 bits take a single texel.
    T_CARD_TEXTURE* Texture(uint32_t width, uint32_t height, std::initializer_list<uint32_t> texels, uint32_t format = CARD_A8R8G8B8)
    {
        T_CARD_TEXTURE* texture;
        EXPECT_EQ(device->CreateTexture({width, height, 1, format, 0, POOL_MANAGED, false}, &texture), DEVICE_OK);
        // The list has to hold as many bytes as the texture: 2 x 2 texels of 32 bits take four
        // values.
        Upload({SurfaceKind::Texture, texture, 0, 0}, texels.begin(), size_t{CardRowBytes(format, width)} * height);
        return texture;
    }
    void Upload(const T_CARD_SURFACE& surface, const void* pixels, size_t bytes)
    {
        T_LOCKED_PIXELS locked;
        ASSERT_EQ(device->LockSurface(surface, nullptr, LOCK_DISCARD, &locked), DEVICE_OK);
        // One copy for all rows, so they must follow each other without gaps.
        memcpy(locked.pixels, pixels, bytes);
        device->UnlockSurface(surface);
    }
    T_CARD_TEXTURE* Target(uint32_t side, uint32_t format = CARD_A8R8G8B8, bool cube = false)
    {
        T_CARD_TEXTURE* texture;
        // Render targets have to live in the default pool.
        EXPECT_EQ(device->CreateTexture({side, side, 1, format, USAGE_RENDER_TARGET, POOL_DEFAULT, cube}, &texture), DEVICE_OK);
        return texture;
    }

    static inline std::unique_ptr<cDisplayDevice> device;      // one for all tests of a suite
};

// Each channel may be off by one step.
inline bool IsNear(uint32_t a, uint32_t b, int tolerance = 1)
{
    for (int shift = 0; shift < 32; shift += 8)
        if (std::abs(static_cast<int>(a >> shift & 255) - static_cast<int>(b >> shift & 255)) > tolerance)
            return false;
    return true;
}
// The lambda supplies the default tolerance, which a bare function name would lose. The message
// evaluates actual a second time, but only on failure; an argument that draws then draws again.
#define EXPECT_COLOUR(actual, expected) EXPECT_PRED2([](uint32_t a, uint32_t b) { return IsNear(a, b); }, actual, expected) << std::hex << (actual) << " for " << (expected)
