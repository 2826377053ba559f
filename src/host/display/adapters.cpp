/*
 * Builds the adapter record that the device offers for choosing a screen mode. DescribeAdapter
 * joins the card's limits, given by its caller, with the desktop's size from SDL, and returns a
 * list of one adapter with one hardware type. UsualCaps supplies limits for when no card reports
 * its own. SDL's video part has to be running beforehand for the real desktop to be found.
 */
#include <SDL2/SDL.h>

#include <algorithm>

#include "host/display/backend.h"

namespace
{
constexpr uint32_t USUAL_REFRESH = 60;

// The picture is scaled to the screen, so every size up to the desktop's can be shown.
constexpr struct { uint32_t width, height; } SCREEN_SIZES[] = {
    {640, 480}, {800, 600}, {1024, 768}, {1280, 720}, {1280, 1024}, {1366, 768}, {1440, 900}, {1600, 900},
    {1600, 1200}, {1680, 1050}, {1920, 1080}, {1920, 1200}, {2560, 1440}, {3840, 2160},
};

// A machine without a screen gets one of a usual size.
T_DISPLAY_MODE DesktopMode()
{
    SDL_DisplayMode mode{};
    if (SDL_WasInit(SDL_INIT_VIDEO))
        SDL_GetDesktopDisplayMode(0, &mode);
    // The sizes are still zero when SDL's video part was never started, so that case ends here
    // too.
    if (mode.w <= 0 || mode.h <= 0)
        return {1920, 1080, USUAL_REFRESH, CARD_X8R8G8B8};
    // SDL reports a rate of 0 when it doesn't know it.
    const uint32_t refresh = mode.refresh_rate > 0 ? static_cast<uint32_t>(mode.refresh_rate) : USUAL_REFRESH;
    return {static_cast<uint32_t>(mode.w), static_cast<uint32_t>(mode.h), refresh, CARD_X8R8G8B8};
}
}

T_CARD_CAPS UsualCaps()
{
    // Program versions are major << 8 | minor, so 0x300 is 3.0. A member not named here, such as
    // drawsInSoftware, becomes false.
    return {
        .hardwareTransform      = true,
        .pureDevice             = true,
        .wBuffer                = false,
        .depthBias              = true,
        .mipBias                = true,
        .gamma                  = true,
        .vertexProgramVersion   = 0x300,
        .fragmentProgramVersion = 0x300,
        .textureOperations      = OPERATION_BUMP_ENVIRONMENT | OPERATION_DOT_PRODUCT,
        .filters                = FILTER_MIN_POINT | FILTER_MIN_LINEAR | FILTER_MIN_ANISOTROPIC | FILTER_MIP_POINT | FILTER_MIP_LINEAR
                   | FILTER_MAG_POINT | FILTER_MAG_LINEAR | FILTER_MAG_ANISOTROPIC,
        .textureStages          = TEXTURE_STAGES,
        .maxTextureWidth        = 8192,
        .maxTextureHeight       = 8192,
        .maxTextureAspect       = 8192,
        .maxAnisotropy          = 16,
        .maxPointSize           = 64,
        .textureMemory          = 2'000'000'000,
    };
}

std::vector<T_DISPLAY_ADAPTER> DescribeAdapter(const std::string& name, const T_CARD_CAPS& caps, uint32_t multisampleMask)
{
    T_DISPLAY_ADAPTER adapter{.driver = "OpenGL", .description = name, .deviceName = "display 0", .desktop = DesktopMode()};
    T_CARD_TYPE_INFO  type{CARD_HARDWARE, caps, {}};
    for (uint32_t format : {CARD_A8R8G8B8, CARD_X8R8G8B8, CARD_R5G6B5})
        type.formats.push_back({format, multisampleMask, multisampleMask ? 1u : 0u, {CARD_D24X8, CARD_D24S8, CARD_D16}});

    // No screen shows alpha: with it, people would find each size of 32 bits twice.
    for (uint32_t format : {CARD_X8R8G8B8, CARD_R5G6B5})
    {
        // The desktop's own size goes in without a check, so there is a mode even when nothing in
        // the table fits.
        adapter.modes.push_back({adapter.desktop.width, adapter.desktop.height, adapter.desktop.refreshRate, format});
        // Both sides must fit. A desktop of 1360x768 takes 640x480, 800x600, 1024x768 and 1280x720
        // from the table, which makes 5 modes a format and 10 in all.
        for (const auto& size : SCREEN_SIZES)
            if (size.width <= adapter.desktop.width && size.height <= adapter.desktop.height)
                adapter.modes.push_back({size.width, size.height, adapter.desktop.refreshRate, format});
    }
    adapter.types.push_back(type);
    return {adapter};
}
