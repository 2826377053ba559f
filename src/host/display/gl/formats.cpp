/*
 * Maps the card's pixel formats to those of OpenGL and converts the pixels of the few that need
 * another layout first. FindGlFormat returns a row of a constant table with the storage format,
 * the layout and type of the pixels and the source of each channel when read. Three rows also
 * carry an unpack and a pack function and the bytes of an unpacked pixel; the two functions have
 * to agree on the order of channels.
 */
#include "host/display/gl/formats.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "host/display/formats.h"

namespace
{
// Times 17 repeats the four bits in both halves of the byte: 0xA becomes 0xAA = 170, and 15 the
// full 255. Higher bits are masked off, so callers may pass a whole byte.
uint8_t Nibble(uint32_t value)
{
    return static_cast<uint8_t>((value & 15) * 17);
}

// A4L4: alpha in the upper half of the byte. Unpacked: luminance, alpha.
void UnpackA4L4(const uint8_t* pixels, uint32_t count, uint8_t* unpacked)
{
    for (uint32_t i = 0; i < count; ++i)
    {
        unpacked[2 * i]     = Nibble(pixels[i]);
        unpacked[2 * i + 1] = Nibble(pixels[i] >> 4);
    }
}

void PackA4L4(const uint8_t* unpacked, uint32_t count, uint8_t* pixels)
{
    // Exact for what UnpackA4L4 writes: 0xA3 unpacks to 51 and 170, and 51 / 17 = 3 with 170 / 17
    // = 10 above it gives 0xA3 again. Values in between are rounded down.
    for (uint32_t i = 0; i < count; ++i)
        pixels[i] = static_cast<uint8_t>(unpacked[2 * i] / 17 | unpacked[2 * i + 1] / 17 << 4);
}

// The formats for bumps mix two signed channels with an unsigned third. As four signed bytes the third keeps seven bits.
constexpr int8_t SIGNED_ONE = 127;

int8_t SignedByte(uint32_t fiveBits)
{
    // Bit 4 is the sign: 0x1F gives 15 - 16 = -1. Bits above it are ignored, so callers shift the
    // pixel but need not mask it.
    const int value = static_cast<int>(fiveBits & 15) - static_cast<int>(fiveBits & 16);
    // -16 is held at -15, so that the two ends become -127 and 127.
    return static_cast<int8_t>(std::max(value, -15) * SIGNED_ONE / 15);
}

void UnpackL6V5U5(const uint8_t* pixels, uint32_t count, uint8_t* unpacked)
{
    for (uint32_t i = 0; i < count; ++i)
    {
        uint16_t pixel;
        memcpy(&pixel, pixels + 2 * i, sizeof pixel);
        const int8_t channels[4] = {SignedByte(pixel), SignedByte(pixel >> 5),
                                    static_cast<int8_t>((pixel >> 10) * SIGNED_ONE / 63), SIGNED_ONE};
        memcpy(unpacked + 4 * i, channels, sizeof channels);
    }
}

void PackL6V5U5(const uint8_t* unpacked, uint32_t count, uint8_t* pixels)
{
    // Half the divisor is added with the sign of the value, because integer division cuts towards
    // zero. -1 was unpacked to -8, and (-8 * 15 - 63) / 127 gives -1 again; without the 63 it
    // would be 0.
    const auto rounded = [](int value, int most) { return (value * most + (value < 0 ? -SIGNED_ONE / 2 : SIGNED_ONE / 2)) / SIGNED_ONE; };
    for (uint32_t i = 0; i < count; ++i)
    {
        int8_t channels[4];
        memcpy(channels, unpacked + 4 * i, sizeof channels);
        const uint16_t pixel = static_cast<uint16_t>((rounded(channels[0], 15) & 31) | (rounded(channels[1], 15) & 31) << 5 |
                                                     rounded(channels[2], 63) << 10);
        memcpy(pixels + 2 * i, &pixel, sizeof pixel);
    }
}

void UnpackX8L8V8U8(const uint8_t* pixels, uint32_t count, uint8_t* unpacked)
{
    for (uint32_t i = 0; i < count * 4; i += 4)
    {
        unpacked[i]     = pixels[i];
        unpacked[i + 1] = pixels[i + 1];
        // Halved to fit the positive side of a signed byte: 255 becomes 127.
        unpacked[i + 2] = pixels[i + 2] / 2;
        unpacked[i + 3] = SIGNED_ONE;
    }
}

void PackX8L8V8U8(const uint8_t* unpacked, uint32_t count, uint8_t* pixels)
{
    for (uint32_t i = 0; i < count * 4; i += 4)
    {
        pixels[i]     = unpacked[i];
        pixels[i + 1] = unpacked[i + 1];
        // The top one of the seven bits is repeated at the bottom, so that 127 returns to 255 and
        // 0 stays 0. The bit lost in unpacking does not come back: 200 goes through 100 to 201.
        pixels[i + 2] = static_cast<uint8_t>(unpacked[i + 2] * 2 + unpacked[i + 2] / 64);
        pixels[i + 3] = 0xFF;
    }
}

constexpr GLint R = GL_RED, G = GL_GREEN, B = GL_BLUE, A = GL_ALPHA, ONE = GL_ONE, NONE = GL_ZERO;
constexpr GLenum BGRA_8 = GL_UNSIGNED_INT_8_8_8_8_REV;

// ONE and NONE fill channels that a format lacks: CARD_A8 is stored as red and read back as alpha
// over black. The compressed rows have 0 for layout and type, as OpenGL uses neither for
// compressed data. DXT2 and DXT4 share storage with DXT3 and DXT5, from which they differ only in
// colours already multiplied by alpha.
constexpr T_GL_FORMAT FORMATS[] = {
    {CARD_A8R8G8B8, GL_RGBA8, GL_BGRA, BGRA_8, {R, G, B, A}},
    {CARD_X8R8G8B8, GL_RGBA8, GL_BGRA, BGRA_8, {R, G, B, ONE}},
    {CARD_R5G6B5, GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, {R, G, B, ONE}},
    {CARD_X1R5G5B5, GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, {R, G, B, ONE}},
    {CARD_A1R5G5B5, GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, {R, G, B, A}},
    {CARD_A4R4G4B4, GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV, {R, G, B, A}},
    {CARD_X4R4G4B4, GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV, {R, G, B, ONE}},
    {CARD_A8, GL_R8, GL_RED, GL_UNSIGNED_BYTE, {NONE, NONE, NONE, R}},
    {CARD_L8, GL_R8, GL_RED, GL_UNSIGNED_BYTE, {R, R, R, ONE}},
    {CARD_A8L8, GL_RG8, GL_RG, GL_UNSIGNED_BYTE, {R, R, R, G}},
    {CARD_A4L4, GL_RG8, GL_RG, GL_UNSIGNED_BYTE, {R, R, R, G}, UnpackA4L4, PackA4L4, 2},
    {CARD_V8U8, GL_RG8_SNORM, GL_RG, GL_BYTE, {R, G, ONE, ONE}},
    {CARD_L6V5U5, GL_RGBA8_SNORM, GL_RGBA, GL_BYTE, {R, G, B, ONE}, UnpackL6V5U5, PackL6V5U5, 4},
    {CARD_X8L8V8U8, GL_RGBA8_SNORM, GL_RGBA, GL_BYTE, {R, G, B, ONE}, UnpackX8L8V8U8, PackX8L8V8U8, 4},
    {CARD_Q8W8V8U8, GL_RGBA8_SNORM, GL_RGBA, GL_BYTE, {R, G, B, A}},
    {CARD_V16U16, GL_RG16_SNORM, GL_RG, GL_SHORT, {R, G, ONE, ONE}},
    {CARD_R16F, GL_R16F, GL_RED, GL_HALF_FLOAT, {R, ONE, ONE, ONE}},
    {CARD_G16R16F, GL_RG16F, GL_RG, GL_HALF_FLOAT, {R, G, ONE, ONE}},
    {CARD_A16B16G16R16F, GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, {R, G, B, A}},
    {CARD_R32F, GL_R32F, GL_RED, GL_FLOAT, {R, ONE, ONE, ONE}},
    {CARD_G32R32F, GL_RG32F, GL_RG, GL_FLOAT, {R, G, ONE, ONE}},
    {CARD_A32B32G32R32F, GL_RGBA32F, GL_RGBA, GL_FLOAT, {R, G, B, A}},
    {CARD_DXT1, GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0, {R, G, B, A}},
    {CARD_DXT2, GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0, {R, G, B, A}},
    {CARD_DXT3, GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0, {R, G, B, A}},
    {CARD_DXT4, GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0, {R, G, B, A}},
    {CARD_DXT5, GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0, {R, G, B, A}},
    {CARD_D16_LOCKABLE, GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, {R, R, R, ONE}},
    {CARD_D32, GL_DEPTH_COMPONENT32, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, {R, R, R, ONE}},
    {CARD_D15S1, GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, {R, R, R, ONE}},
    {CARD_D24S8, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, {R, R, R, ONE}},
    {CARD_D24X8, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, {R, R, R, ONE}},
    {CARD_D24X4S4, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, {R, R, R, ONE}},
    {CARD_D16, GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, {R, R, R, ONE}},
    {CARD_D32F_LOCKABLE, GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, {R, R, R, ONE}},
    {CARD_D24FS8, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, {R, R, R, ONE}},
};
}

const T_GL_FORMAT* FindGlFormat(uint32_t format)
{
    const T_GL_FORMAT* found = std::find_if(std::begin(FORMATS), std::end(FORMATS),
                                            [format](const T_GL_FORMAT& entry) { return entry.format == format; });
    // The pointer leads into the constant table, so it stays valid and must not be freed. Numbers
    // without a row, such as CARD_P8 or CARD_R8G8B8, give null.
    return found == std::end(FORMATS) ? nullptr : found;
}
