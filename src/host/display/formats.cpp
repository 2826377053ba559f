/*
 * Answers questions of size and kind about pixel formats and primitives by arithmetic on their
 * numbers, without keeping state. CardRowBytes and CardRowCount both split on IsCompressedFormat,
 * so the length and the number of rows agree on whether a row holds blocks or pixels.
 */
#include "host/display/formats.h"

bool IsDepthFormat(uint32_t format)
{
    // Relies on the enum's numbering: the depth formats lie between 70 and 83 with no other kind
    // among them, so a new format put there would count as depth.
    return format >= CARD_D16_LOCKABLE && format <= CARD_D24FS8;
}

bool IsCompressedFormat(uint32_t format)
{
    return format == CARD_DXT1 || format == CARD_DXT2 || format == CARD_DXT3 || format == CARD_DXT4 || format == CARD_DXT5;
}

bool IsTextureFormat(uint32_t format)
{
    switch (format)
    {
    case CARD_A8R8G8B8:
    case CARD_X8R8G8B8:
    case CARD_R5G6B5:
    case CARD_X1R5G5B5:
    case CARD_A1R5G5B5:
    case CARD_A4R4G4B4:
    case CARD_X4R4G4B4:
    case CARD_A8:
    case CARD_L8:
    case CARD_A8L8:
    case CARD_A4L4:
    case CARD_V8U8:
    case CARD_L6V5U5:
    case CARD_X8L8V8U8:
    case CARD_Q8W8V8U8:
    case CARD_V16U16:           return true;
    default:                    return IsCompressedFormat(format) || IsDepthFormat(format) ||
                                       (format >= CARD_R16F && format <= CARD_A32B32G32R32F);
    }
}

static uint32_t BytesPerPixel(uint32_t format)
{
    switch (format)
    {
    case CARD_R3G3B2:
    case CARD_A8:
    case CARD_P8:
    case CARD_L8:
    case CARD_A4L4:             return 1;
    case CARD_R5G6B5:
    case CARD_X1R5G5B5:
    case CARD_A1R5G5B5:
    case CARD_A4R4G4B4:
    case CARD_A8R3G3B2:
    case CARD_X4R4G4B4:
    case CARD_A8P8:
    case CARD_A8L8:
    case CARD_V8U8:
    case CARD_L6V5U5:
    case CARD_D16_LOCKABLE:
    case CARD_D15S1:
    case CARD_D16:
    case CARD_R16F:             return 2;
    case CARD_R8G8B8:           return 3;
    case CARD_A16B16G16R16F:
    case CARD_G32R32F:          return 8;
    case CARD_A32B32G32R32F:    return 16;
    // The formats of 32 bits end here, and so does a number that is not listed.
    default:                    return 4;
    }
}

uint32_t CardRowBytes(uint32_t format, uint32_t width)
{
    // A started block counts whole: a DXT1 row of width 5 takes (5 + 3) / 4 = 2 blocks, 16 bytes.
    if (IsCompressedFormat(format))
        return (width + 3) / 4 * (format == CARD_DXT1 ? 8 : 16);
    return width * BytesPerPixel(format);
}

uint32_t CardRowCount(uint32_t format, uint32_t height)
{
    return IsCompressedFormat(format) ? (height + 3) / 4 : height;
}

uint32_t VertexCount(uint32_t primitive, uint32_t primitives)
{
    switch (primitive)
    {
    case PRIMITIVE_LINES:       return primitives * 2;
    case PRIMITIVE_TRIANGLES:   return primitives * 3;
    // The first triangle needs three vertices and each further one adds one: 4 triangles take 6.
    case PRIMITIVE_FAN:         return primitives + 2;
    default:                    return primitives;
    }
}
