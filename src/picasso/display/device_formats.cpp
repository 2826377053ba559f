// Pixel modes as device formats, and back.
#include <span>

#include "host/display/formats.h"
#include "picasso/display/display.h"
#include "picasso/raster/raster_mode.h"

namespace
{
struct T_FORMAT_PAIR
{
    uint16_t mode;
    uint32_t format;
};

// Searched from the top in both directions, and the first match wins. A mode or format entered
// twice would no longer convert there and back to itself.
constexpr T_FORMAT_PAIR FORMATS[] = {
    {MODE_RGB_332, CARD_R3G3B2},
    {MODE_A_8, CARD_A8},
    {MODE_I_8, CARD_L8},
    {MODE_AI_44, CARD_A4L4},
    {MODE_P_8, CARD_P8},
    {MODE_RGB_565, CARD_R5G6B5},
    {MODE_ARGB_1555, CARD_A1R5G5B5},
    {MODE_ARGB_4444, CARD_A4R4G4B4},
    {MODE_AI_88, CARD_A8L8},
    {MODE_AP_88, CARD_A8P8},
    {MODE_ARGB_8888, CARD_A8R8G8B8},
    {MODE_ARGB_8332, CARD_A8R3G3B2},
    {MODE_DXT1, CARD_DXT1},
    {MODE_DXT2, CARD_DXT2},
    {MODE_DXT3, CARD_DXT3},
    {MODE_DXT4, CARD_DXT4},
    {MODE_DXT5, CARD_DXT5},
    {MODE_V8U8, CARD_V8U8},
    {MODE_L6V5U5, CARD_L6V5U5},
    {MODE_X8L8V8U8, CARD_X8L8V8U8},
    {MODE_Q8W8V8U8, CARD_Q8W8V8U8},
    {MODE_V16U16, CARD_V16U16},
    {MODE_W11V11U10, CARD_A2W10V10U10},
    {MODE_D16_LOCK, CARD_D16_LOCKABLE},
    {MODE_D32, CARD_D32},
    {MODE_D15S1, CARD_D15S1},
    {MODE_D24S8, CARD_D24S8},
    {MODE_D16, CARD_D16},
    {MODE_D24X8, CARD_D24X8},
    {MODE_D24X4S4, CARD_D24X4S4},
    {MODE_R16F, CARD_R16F},
    {MODE_G16R16F, CARD_G16R16F},
    {MODE_A16B16G16R16F, CARD_A16B16G16R16F},
    {MODE_R32F, CARD_R32F},
    {MODE_G32R32F, CARD_G32R32F},
    {MODE_A32B32G32R32F, CARD_A32B32G32R32F},
    {MODE_D32F_LOCK, CARD_D32F_LOCKABLE},
};

// Modes that share another one's format, and formats that are read as another one's mode.
constexpr T_FORMAT_PAIR MODES_ONE_WAY[] = {{MODE_16BIT, CARD_R5G6B5}, {MODE_AXYZ_8888, CARD_A8R8G8B8}};
// These lose their difference on the way: CARD_X8R8G8B8 is read as MODE_ARGB_8888, which converts
// back to CARD_A8R8G8B8.
constexpr T_FORMAT_PAIR FORMATS_ONE_WAY[] = {
    {MODE_ARGB_8888, CARD_R8G8B8},
    {MODE_ARGB_8888, CARD_X8R8G8B8},
    {MODE_ARGB_1555, CARD_X1R5G5B5},
    {MODE_ARGB_4444, CARD_X4R4G4B4},
};

uint32_t FindFormat(std::span<const T_FORMAT_PAIR> pairs, uint32_t mode)
{
    for (const T_FORMAT_PAIR& pair : pairs)
    {
        if (pair.mode == mode)
            return pair.format;
    }
    // D3DFormatFromRasterMode takes zero for "not found" and goes on to the one-way table, so
    // CARD_NONE has to be 0 for that.
    return CARD_NONE;
}

uint32_t FindMode(std::span<const T_FORMAT_PAIR> pairs, uint32_t format)
{
    for (const T_FORMAT_PAIR& pair : pairs)
    {
        if (pair.format == format)
            return pair.mode;
    }
    // An unknown format gives the same answer as CARD_R3G3B2, so a caller can't tell them apart.
    return MODE_RGB_332;
}
}

uint32_t D3DFormatFromRasterMode(uint32_t mode)
{
    const uint32_t format = FindFormat(FORMATS, mode);
    return format ? format : FindFormat(MODES_ONE_WAY, mode);
}

// The two-way table goes first. If MODE_RGB_332 is 0, CARD_R3G3B2 is looked up in the second table
// as well, misses there and still comes out as MODE_RGB_332.
uint32_t RasterModeFromD3DFormat(uint32_t format)
{
    const uint32_t mode = FindMode(FORMATS, format);
    return mode ? mode : FindMode(FORMATS_ONE_WAY, format);
}
