// Block compression.
#pragma once

#include <cstddef>
#include <cstdint>

// Bytes of a compressed picture: 8 (DXT1) or 16 for every started block of 4 x 4 pixels.
size_t GetDXTSize(uint32_t mode, uint32_t width, uint32_t height);

// Compresses pixels of MODE_ARGB_8888. False for modes other than DXT1, DXT3 and DXT5.
bool CompressRasterToDXT(const uint8_t* pixels, uint8_t* destination, uint32_t mode, uint32_t width, uint32_t height);
void DecompressDXT(const uint8_t* blocks, uint8_t* pixels, uint32_t mode, uint32_t width, uint32_t height);
