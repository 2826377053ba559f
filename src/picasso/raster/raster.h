// Rasters: pictures in main memory. Rows follow each other without gaps.
#pragma once

#include <cstdint>

#include "exec/core/types.h"
#include "picasso/raster/raster_mode.h"

struct T_RASTER
{
    uint8_t*  data;         // owned
    uint32_t* palette;      // 256 colours 0xAARRGGBB, owned, or null
    uint32_t  size;         // bytes of data
    uint16_t  width;
    uint16_t  height;
    uint16_t  mode;
};

enum T_RESIZE_FILTER : uint32_t
{
    RESIZE_CORNER  = 0,     // a larger raster gets the picture in its top-left corner, the rest cleared
    RESIZE_POINT   = 1,
    RESIZE_AVERAGE = 2,
};

void InitRaster(T_RASTER* raster);
bool AllocRaster(T_RASTER* raster, uint32_t mode, uint32_t width, uint32_t height);    // keeps data that fits; else not cleared
bool SetRasterPalette(T_RASTER* raster, const uint32_t* palette);   // copies 256 entries; null: an uncleared palette
void FreeRaster(T_RASTER* raster);
void CopyRasterRecord(const T_RASTER* from, T_RASTER* to);          // not the pixels

// --- Size and place. A null destination changes the source itself.
void ResizeRaster(T_RASTER* source, T_RASTER* destination, uint32_t width, uint32_t height, uint32_t filter);  // keeps the mode
void ReduceRasterBilin(T_RASTER* source, T_RASTER* destination);    // exact averages of areas, into the destination's size and mode

// With placement the rectangle is where the source's top-left part goes in the destination, else it is the part of the
// source that goes to the destination's top-left corner (null: all of it).
void BlitRaster(T_RASTER* source, T_RASTER* destination, const T_RPOS* rectangle, bool placement);
void TileRaster(T_RASTER* big, T_RASTER* small);
void RotateRaster(T_RASTER* source, T_RASTER* destination, float angle, uint32_t mode, bool interpolate);  // radians; mode 0: the source's
void FlipRasterByMode(T_RASTER* raster, uint32_t mode);             // 1 mirror, 2 flip, 3 both
void MirrorRaster(T_RASTER* raster);
void FlipRaster(T_RASTER* raster);

// --- Every pixel. Colours are 0xAARRGGBB.
void ClampRasterColour(T_RASTER* raster, uint32_t colour, uint32_t tolerance);
void ReplaceRasterColour(T_RASTER* raster, uint32_t from, uint32_t to);
void BlendRaster(T_RASTER* raster, const T_RASTER* over);
void ModulateRaster(T_RASTER* raster, const T_RASTER* by);
void FillTransparentPixels(T_RASTER* raster, uint32_t colour);
void ColourTransparentPixels(T_RASTER* raster);     // ARGB_8888: as what is seen beside them. They stay transparent
void ShuffleRasterChannels(T_RASTER* raster, uint32_t shiftR, uint32_t shiftG, uint32_t shiftB);
void InvertRaster(T_RASTER* raster, uint32_t colour, bool all);     // without all: only pixels of another colour

// --- The screen
bool ReadRaster(T_RASTER* raster, int32_t x, int32_t y, uint32_t bufferKind);               // a T_SCREEN_BUFFER

// Drawn at the next flush of the draw buffers: the pixels must live until then.
void WriteRasterClip(const T_RASTER* raster, int32_t x, int32_t y, const T_RPOS* clip);
void DrawRasterClipped(const T_RASTER* raster, int32_t x, int32_t y, const T_RPOS* clip);   // at once
