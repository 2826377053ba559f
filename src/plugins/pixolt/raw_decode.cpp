/*
 * Turns bytes of a file into RGB 565 pixels: the position of a pixel gives its byte address, and
 * the bytes there go through a palette, a field swizzle or a plain colour conversion.
 */
#include "plugins/pixolt/raw_decode.h"

#include "picasso/raster/colour.h"

static uint16_t RawSwizzle16(uint32_t s, int32_t swizzle)
{
    // Fields cut out of s are laid down as blue, green and red from the low end: swizzle 2 turns
    // 0xF800 into 0x001F.
    const auto pack = [](uint32_t b, uint32_t g, uint32_t r) { return uint16_t((r << 6 | g) << 5 | b); };
    switch (swizzle)
    {
    case 1:  return pack(s & 31, s >> 11, s >> 5 & 63);
    case 2:  return pack(s >> 11, s & 63, s >> 6 & 31);
    case 3:  return pack(s >> 6 & 31, s & 63, s >> 11);
    default: return uint16_t(s);
    }
}

void DecodeRaw(std::span<const uint8_t> file, const T_RAW_LAYOUT& layout, uint32_t width, std::span<uint16_t> pixels)
{
    constexpr int64_t PALETTE_SIZE = 1024;

    const int64_t size = layout.bytesPerPixel;
    if (size < 1 || size > 4)
        return;
    // A negative address becomes huge as unsigned, so one comparison covers both ends.
    const auto    byte    = [file](int64_t at) { return uint64_t(at) < file.size() ? file[size_t(at)] : uint8_t{0}; };
    const auto    colour  = [byte](int64_t at) { return PackRGB565(byte(at + 2), byte(at + 1), byte(at)); };
    const int64_t palette = layout.offset + layout.paletteOffset - PALETTE_SIZE;
    // At width 256 and modulo 8 a row takes 528 bytes with two-byte pixels and 264 with one-byte
    // ones.
    const int64_t rowSize = size * width + (size == 2 ? 2 : 1) * layout.modulo;
    for (size_t i = 0; i < pixels.size(); ++i)
    {
        const int64_t at = layout.offset + int64_t(i / width) * rowSize + int64_t(i % width) * size;
        if (size == 2)
            pixels[i] = RawSwizzle16(byte(at) | byte(at + 1) << 8, layout.swizzle);
        else
            pixels[i] = colour(size == 1 ? palette + 4 * byte(at) : at);
    }
}
