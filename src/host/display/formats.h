// Pixel formats, results and primitive kinds of the display device. The numbers are stored and compared by the layers above.
#pragma once

#include <cstdint>

// Named from the highest bits of a pixel to the lowest, as in a little-endian word.
enum T_CARD_FORMAT : uint32_t
{
    CARD_NONE = 0,

    CARD_R8G8B8 = 20, CARD_A8R8G8B8 = 21, CARD_X8R8G8B8 = 22, CARD_R5G6B5 = 23, CARD_X1R5G5B5 = 24, CARD_A1R5G5B5 = 25,
    CARD_A4R4G4B4 = 26, CARD_R3G3B2 = 27, CARD_A8 = 28, CARD_A8R3G3B2 = 29, CARD_X4R4G4B4 = 30,

    CARD_A8P8 = 40, CARD_P8 = 41,                       // with a palette: never taken by the card
    CARD_L8 = 50, CARD_A8L8 = 51, CARD_A4L4 = 52,

    CARD_V8U8 = 60, CARD_L6V5U5 = 61, CARD_X8L8V8U8 = 62, CARD_Q8W8V8U8 = 63, CARD_V16U16 = 64, CARD_A2W10V10U10 = 67,

    CARD_D16_LOCKABLE = 70, CARD_D32 = 71, CARD_D15S1 = 73, CARD_D24S8 = 75, CARD_D24X8 = 77, CARD_D24X4S4 = 79,
    CARD_D16 = 80, CARD_D32F_LOCKABLE = 82, CARD_D24FS8 = 83,

    CARD_R16F = 111, CARD_G16R16F = 112, CARD_A16B16G16R16F = 113, CARD_R32F = 114, CARD_G32R32F = 115,
    CARD_A32B32G32R32F = 116,

    CARD_DXT1 = 0x31545844, CARD_DXT2 = 0x32545844, CARD_DXT3 = 0x33545844, CARD_DXT4 = 0x34545844, CARD_DXT5 = 0x35545844,
};

bool     IsDepthFormat(uint32_t format);
bool     IsCompressedFormat(uint32_t format);

// Whether the card takes textures of this format; the others have to be converted first.
bool     IsTextureFormat(uint32_t format);

// Bytes of a row of pixels, or of a row of 4 x 4 blocks in a compressed format; a locked level's rows lie exactly so far apart.
uint32_t CardRowBytes(uint32_t format, uint32_t width);
uint32_t CardRowCount(uint32_t format, uint32_t height);

enum T_DEVICE_RESULT : uint32_t
{
    DEVICE_OK = 0,
    DEVICE_OUT_OF_MEMORY = 0x8007000E,
    DEVICE_OUT_OF_VIDEO_MEMORY = 0x8876017C,
    DEVICE_LOST = 0x88760868,
    DEVICE_NOT_RESET = 0x88760869,      // no longer lost: waits for a reset
    DEVICE_INVALID_CALL = 0x8876086C,
};

enum T_PRIMITIVE : uint32_t
{
    PRIMITIVE_POINTS = 1,
    PRIMITIVE_LINES = 2,
    PRIMITIVE_TRIANGLES = 4,
    PRIMITIVE_FAN = 6,
};

uint32_t VertexCount(uint32_t primitive, uint32_t primitives);
