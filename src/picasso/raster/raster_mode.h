// The pixel modes of rasters and textures. Files store these numbers.
#pragma once

#include <cstdint>

enum T_RASTER_MODE : uint16_t
{
    MODE_RGB_332 = 0,
    MODE_YIQ_422,
    MODE_A_8,
    MODE_I_8,
    MODE_AI_44,
    MODE_P_8,                   // index into a palette of 256 entries
    MODE_16BIT = 8,
    MODE_AYIQ_8422,
    MODE_RGB_565,
    MODE_ARGB_1555,
    MODE_ARGB_4444,
    MODE_AI_88,
    MODE_AP_88,
    MODE_BGR_888,               // bytes R, G, B
    MODE_ARGB_8888,             // the packed colour word
    MODE_ARGB_8332,
    MODE_DXT1 = 18,
    MODE_DXT2,
    MODE_DXT3,
    MODE_DXT4,
    MODE_DXT5,
    MODE_V8U8 = 23,             // signed slopes, for bump maps, as the next five
    MODE_L6V5U5,
    MODE_X8L8V8U8,
    MODE_Q8W8V8U8,
    MODE_V16U16,
    MODE_W11V11U10,
    MODE_D16_LOCK = 29,         // depth
    MODE_D32,
    MODE_D15S1,
    MODE_D24S8,
    MODE_D16,
    MODE_D24X8,
    MODE_D24X4S4,
    MODE_AXYZ_8888 = 36,        // a unit vector, each axis 0 to 255
    MODE_R16F,
    MODE_G16R16F,
    MODE_A16B16G16R16F,
    MODE_R32F,
    MODE_G32R32F,
    MODE_A32B32G32R32F,
    MODE_D32F_LOCK,
    MODE_RGB_888 = 44,          // bytes B, G, R

    MODE_SCREEN_DEPTH = 254,    // asks for the mode of the screen's depth buffer
    MODE_SCREEN       = 255,    // asks for the mode of the screen
};
constexpr uint32_t RASTER_MODES = 45;

extern const char* const format_names[RASTER_MODES + 1];   // ends in an empty name

constexpr bool IsCompressedMode(uint32_t mode)
{
    return mode >= MODE_DXT1 && mode <= MODE_DXT5;
}

uint32_t GetModeBytesPerPixel(uint32_t mode);       // DXT3 and DXT5 count 1; DXT1, DXT2 and DXT4 count 0
bool     FormatContainsAlpha(uint32_t mode);
uint32_t ResolveRasterMode(uint32_t mode);          // the screen's own mode for the two that ask for it
