// The 2D layer on a screen of its own that nobody sees, in a small window mode.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "support/screen_scope.h"

// Gives each test a 640 x 480 screen and an emptied folder, and reads back what was drawn. Draw
// clears the back buffer, runs the test's function inside a scene and flushes the queue. PixelAt
// and DrawnArea then look at that buffer. These sizes must agree with the mode string that the
// fixture opens.
constexpr int32_t SCREEN_WIDTH = 640, SCREEN_HEIGHT = 480;

class cPicassoTest : public testing::Test
{
protected:
    explicit cPicassoTest(DisplayBackend backend = DisplayBackend::Card) : m_screen(backend, "640x480x32") {}

    static void OpenScreen(const char* mode) { cScreenScope::Open(mode); }

    // Draws what the function queues on a black screen.
    template <class Function>
    void Draw(Function function)
    {
        // Queued work has to be flushed before the scene ends. If the scene can't begin, the
        // assertion leaves Draw and the function never runs.
        ClearScreen(COLOUR_BLACK);
        ASSERT_TRUE(BeginScene());
        function();
        FlushDrawBuffers(nullptr, nullptr, true);
        EndScene();
    }

    // A pixel of the back buffer without its alpha.
    static uint32_t PixelAt(int32_t x, int32_t y)
    {
        // Starting from 0 makes a failed read come back as black besides failing the test.
        uint32_t colour = 0;
        EXPECT_TRUE(ReadRegion(&colour, x, y, 1, 1, BUFFER_BACK));
        return colour & 0xFFFFFF;
    }

    // The rectangle of all pixels that are not black.
    static T_RECT DrawnArea()
    {
        std::vector<uint32_t> pixels(SCREEN_WIDTH * SCREEN_HEIGHT);
        EXPECT_TRUE(ReadRegion(pixels.data(), 0, 0, SCREEN_WIDTH, SCREEN_HEIGHT, BUFFER_BACK));
        // Starts inside out so that the first pixel found sets all four sides. The right and
        // bottom sides are exclusive: a lone pixel at (11, 22) gives (11, 22)-(12, 23). A black
        // screen returns the starting value.
        T_RECT area = {SCREEN_WIDTH, SCREEN_HEIGHT, 0, 0};
        for (int16_t y = 0; y < SCREEN_HEIGHT; ++y)
        {
            for (int16_t x = 0; x < SCREEN_WIDTH; ++x)
            {
                if ((pixels[y * SCREEN_WIDTH + x] & 0xFFFFFF) == 0)
                    continue;
                area = {std::min(area.x0, x), std::min(area.y0, y), std::max(area.x1, int16_t(x + 1)), std::max(area.y1, int16_t(y + 1))};
            }
        }
        return area;
    }

    // A picture of the given pixels (0xAARRGGBB), ready to draw.
    static T_TEXTURE* MakeTexture(const char* name, uint32_t width, uint32_t height,
                                  const std::vector<uint32_t>& pixels, uint32_t flags = 0)
    {
        struct T_SOURCE
        {
            const uint32_t* pixels;
            float           width, height;
        } source = {pixels.data(), float(width), float(height)};
        // Maps 0..1 onto the first to last pixel and rounds to the nearest: with width 16, u = 1
        // gives 15 and u = 0.5 gives 8.
        const auto texel = [](T_FCOLOUR* out, void* user, float u, float v)
        {
            const auto* from = static_cast<const T_SOURCE*>(user);
            const auto  x = uint32_t(u * (from->width - 1) + 0.5f), y = uint32_t(v * (from->height - 1) + 0.5f);
            IntToFColour(from->pixels[size_t(y * from->width) + x], out);
        };
        // The source struct is a local, so the texels must be fetched before this call returns.
        T_TEXTURE* texture = CreateProceduralTexture(name, MODE_ARGB_8888, width, height, texel, &source);
        EXPECT_TRUE(texture);
        texture->textureFlags |= flags;
        // Follows the flag and not the pixels: without TEXTURE_ALPHA it is false even for
        // transparent pixels.
        texture->alphaInUse = (flags & TEXTURE_ALPHA) != 0;
        return texture;
    }

    // Deletes whatever an earlier test left, so files that a test needs must be written after the
    // fixture is built.
    static std::filesystem::path EmptyInstallation()
    {
        const std::filesystem::path folder = std::filesystem::current_path() / "picasso";
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "System/Resources/Fonts");
        return folder;
    }

    // Members are built in this order and destroyed in reverse: the folder exists before the exec
    // scope receives it, and the screen goes before the exec scope.
    const std::filesystem::path m_folder = EmptyInstallation();
    cExecScope                  m_exec{m_folder};
    cScreenScope                m_screen;
};

inline bool operator==(const T_RECT& a, const T_RECT& b)
{
    return a.x0 == b.x0 && a.y0 == b.y0 && a.x1 == b.x1 && a.y1 == b.y1;
}

// Found by googletest through the argument's type, so that a failed comparison prints corners
// instead of raw bytes.
inline void PrintTo(const T_RECT& rect, std::ostream* out)
{
    *out << "(" << rect.x0 << ", " << rect.y0 << ")-(" << rect.x1 << ", " << rect.y1 << ")";
}
