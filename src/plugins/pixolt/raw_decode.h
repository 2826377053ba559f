// Bytes of any file read as a picture.
#pragma once

#include <cstdint>
#include <span>

struct T_RAW_LAYOUT
{
    int64_t offset = 0;             // bytes, of the first pixel
    int64_t paletteOffset = 0;      // 0: 256 entries of blue, green, red and one more byte end where the pixels begin
    int32_t bytesPerPixel = 2;      // 1 to 4
    int32_t modulo = 0;             // skipped after each row: bytes, with two bytes a pixel that many pixels
    int32_t swizzle = 0;            // 0 to 3: the order of the fields of a two-byte pixel
};

// Into RGB 565. Bytes outside the file count as 0.
void DecodeRaw(std::span<const uint8_t> file, const T_RAW_LAYOUT& layout, uint32_t width, std::span<uint16_t> pixels);
