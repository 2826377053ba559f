// A card whose driver is too old, or no longer fits the system that runs: it opens a window, but nothing can be drawn there.
#include <SDL2/SDL_video.h>
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "host/display/device.h"
#include "host/window/window.h"

static bool (*canDraw)() = [] { return true; };

// In place of the library's own.
SDL_GLContext SDL_GL_CreateContext(SDL_Window* window)
{
    const auto create = reinterpret_cast<decltype(&SDL_GL_CreateContext)>(dlsym(RTLD_NEXT, "SDL_GL_CreateContext"));
    return canDraw() ? create(window) : nullptr;
}

TEST(OldCard, TheProcessorDrawsAndElseNothingStarts)
{
    ASSERT_TRUE(OpenHostWindow("test"));
    canDraw = [] { return getenv("LIBGL_ALWAYS_SOFTWARE") != nullptr; };
    EXPECT_TRUE(MakeDisplayDevice(DisplayBackend::Automatic));
    canDraw = [] { return false; };
    EXPECT_FALSE(MakeDisplayDevice(DisplayBackend::Automatic));
    canDraw = [] { return true; };
    CloseHostWindow();
}
