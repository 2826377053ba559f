// Conversion of rasters between pixel modes.
#pragma once

#include <array>
#include <cstdint>

#include "picasso/raster/raster.h"

// One pixel of a mode as 0xAARRGGBB, and back. A writer returns the bytes it wrote.
using T_PIXEL_READER = uint32_t (*)(const uint8_t* pixel);
using T_PIXEL_WRITER = uint32_t (*)(uint32_t colour, uint8_t* pixel);

extern const std::array<T_PIXEL_READER, RASTER_MODES> RasterPixelReaders;   // never null: modes without a reader give 0
extern const std::array<T_PIXEL_WRITER, RASTER_MODES> RasterPixelWriters;   // never null: modes without a writer write nothing

// True when converted. Without a destination the source itself changes. Refused (false, the source kept): modes that
// nothing here can write. A raster that already has the mode is copied to the destination, if any, with false.
bool ConvertRaster(T_RASTER* source, T_RASTER* destination, uint32_t mode);
bool HasRasterWriter(uint32_t mode);        // whether ConvertRaster can make it from MODE_ARGB_8888
