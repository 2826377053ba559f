// What the sources of rasters and pixel conversion share. Only Picasso's own sources include this.
#pragma once

#include <cstddef>
#include <cstdint>

#include "picasso/raster/raster.h"

// A raster that goes with its scope.
struct T_SCRATCH_RASTER : T_RASTER
{
    T_SCRATCH_RASTER() { InitRaster(this); }
    ~T_SCRATCH_RASTER() { FreeRaster(this); }
    T_SCRATCH_RASTER(const T_SCRATCH_RASTER&) = delete;
    T_SCRATCH_RASTER& operator=(const T_SCRATCH_RASTER&) = delete;

    // The other raster gives up its pixels and gets these.
    void GiveTo(T_RASTER* target)
    {
        FreeRaster(target);
        CopyRasterRecord(this, target);
        InitRaster(this);
    }
};

inline size_t PixelCount(const T_RASTER* raster)
{
    return size_t{raster->width} * raster->height;
}

inline bool HoldsNormals(uint32_t mode)
{
    return mode == MODE_V8U8 || mode == MODE_L6V5U5 || mode == MODE_X8L8V8U8 || mode == MODE_V16U16 || mode == MODE_AXYZ_8888;
}

inline uint32_t* ColoursOf(const T_RASTER* raster)      // MODE_ARGB_8888 only
{
    return reinterpret_cast<uint32_t*>(raster->data);
}

// Whole runs of pixels at once. The palette is MODE_P_8's.
void ReadPixels(uint32_t mode, const uint32_t* palette, const uint8_t* pixels, uint32_t* colours, size_t count);
void WritePixels(uint32_t mode, const uint32_t* colours, uint8_t* pixels, size_t count);
bool HasPixelWriter(uint32_t mode);
