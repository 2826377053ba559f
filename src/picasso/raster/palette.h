// Reduction to 256 colours: boxes of the colour cube are split where their colours vary most.
#pragma once

#include <cstdint>

#include "picasso/raster/raster.h"

void ConvertRasterToP8(T_RASTER* source, T_RASTER* destination);    // null: the source itself changes

// Both return the number of colours. Sources are MODE_ARGB_8888; palette entries are 0xFFRRGGBB.
uint32_t QuantiseRaster(const T_RASTER* source, T_RASTER* destination);
uint32_t QuantiseMipChain(const T_RASTER* levels, uint8_t* indices, uint32_t* palette, uint32_t levelCount);
