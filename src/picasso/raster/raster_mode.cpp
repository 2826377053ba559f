/*
 * Answers questions about a pixel mode from its number alone: its name, the bytes per pixel and
 * whether it carries alpha. The two requests for a screen mode are turned into real modes from
 * _PicassoBase, and this has to happen first, since the other lookups take the number as it
 * stands.
 */
#include "picasso/raster/raster_mode.h"

#include "host/display/formats.h"
#include "picasso/picasso_base.h"

// Indexed by mode number, so the order must follow T_RASTER_MODE; 6 and 7 have no mode there and
// only fill the gap.
const char* const format_names[RASTER_MODES + 1] = {
    "RGB_332", "YIQ_422", "A_8", "I_8", "AI_44", "P_8", "RSVD0", "RSVD1", "16BIT", "AYIQ_8422", "RGB_565", "ARGB_1555", "ARGB_4444",
    "AI_88", "AP_88", "BGR_888", "ARGB_8888", "ARGB_8332", "DXT1", "DXT2", "DXT3", "DXT4", "DXT5", "V8U8", "L6V5U5", "X8L8V8U8",
    "Q8W8V8U8", "V16U16", "W11V11U10", "D16 Lock", "D32", "D15S1", "D24S8", "D16", "D24X8", "D24X4S4", "AXYZ_8888", "R16F",
    "G16R16F", "A16B16G16R16F", "R32F", "G32R32F", "A32B32G32R32F", "D32F Lock", "RGB_888", ""};

uint32_t GetModeBytesPerPixel(uint32_t mode)
{
    switch (mode)
    {
    // Zero tells callers that these can't be walked pixel by pixel; ForEachPixel then leaves the
    // raster alone.
    case MODE_DXT1:
    case MODE_DXT2:
    case MODE_DXT4:
        return 0;
    case MODE_16BIT:
    case MODE_AYIQ_8422:
    case MODE_RGB_565:
    case MODE_ARGB_1555:
    case MODE_ARGB_4444:
    case MODE_AI_88:
    case MODE_AP_88:
    case MODE_ARGB_8332:
    case MODE_V8U8:
    case MODE_L6V5U5:
    case MODE_D16_LOCK:
    case MODE_D15S1:
    case MODE_D16:
    case CARD_R16F:
        return 2;
    case MODE_BGR_888:
    case MODE_RGB_888:
        return 3;
    case MODE_ARGB_8888:
    case MODE_X8L8V8U8:
    case MODE_Q8W8V8U8:
    case MODE_V16U16:
    case MODE_W11V11U10:
    case MODE_D32:
    case MODE_D24S8:
    case MODE_D24X8:
    case MODE_D24X4S4:
    case MODE_AXYZ_8888:
    case MODE_R32F:
    case MODE_D32F_LOCK:
    case CARD_G16R16F:
    case CARD_R32F:
        return 4;
    case CARD_A16B16G16R16F:
    case CARD_G32R32F:
        return 8;
    case CARD_A32B32G32R32F:
        return 16;
    // Also catches unknown numbers and an unresolved MODE_SCREEN.
    default:
        return 1;
    }
}

bool FormatContainsAlpha(uint32_t mode)
{
    switch (mode)
    {
    case MODE_A_8:
    case MODE_AI_44:
    case MODE_ARGB_1555:
    case MODE_ARGB_4444:
    case MODE_AI_88:
    case MODE_AP_88:
    case MODE_ARGB_8888:
    case MODE_ARGB_8332:
    case MODE_DXT3:
    case MODE_DXT5:
        return true;
    default:
        return false;
    }
}

// Other numbers pass through unchecked, even those beyond RASTER_MODES.
uint32_t ResolveRasterMode(uint32_t mode)
{
    switch (mode)
    {
    case MODE_SCREEN: return _PicassoBase->screenMode;
    case MODE_SCREEN_DEPTH: return _PicassoBase->depthMode;
    default: return mode;
    }
}
