// Bitmaps: image files as rasters. Pictures made for several screen sizes are found by the current one.
#pragma once

#include <cstdint>

#include "exec/resource/resource.h"
#include "picasso/raster/raster.h"

// The argument of an open.
enum BitmapLoadOptions : uint32_t
{
    BITMAP_SCREEN_MODE = 0x01,      // convert to the screen's pixel mode
    BITMAP_FIT_SCREEN  = 0x02,
    BITMAP_FIXED_SIZE  = 0x04,      // resize to BitmapSettings.fixedWidth and fixedHeight
    BITMAP_SCALE       = 0x08,      // resize by BitmapSettings.scaleX and scaleY
    BITMAP_POINT       = 0x10,      // with BITMAP_FIXED_SIZE: point sampling
    BITMAP_RUN_LENGTH  = 0x20,      // the file was run-length packed
};

struct T_BITMAP : T_RESOURCE
{
    T_RASTER raster;
    uint32_t loadOptions;
    STRING   sourcePath;            // as it was asked for
};

struct T_BITMAP_SETTINGS
{
    t_List   bitmaps;               // the resource list "bitmaps"
    uint16_t fixedWidth;
    uint16_t fixedHeight;
    float    scaleX;
    float    scaleY;
    uint32_t jpegQuality;           // 0 to 100
};
extern T_BITMAP_SETTINGS BitmapSettings;

void InitBitmapSystem();
void KillBitmapSystem();

T_BITMAP* LoadAutosizedBitmap(const char* path);     // by the BitmapLoadOptions in ResourceOpenArgument
T_BITMAP* ReloadBitmap(T_BITMAP* bitmap);
void      FreeBitmap(T_BITMAP* bitmap);

// Removes the sizes that were generated; the shipped ones stay. With a file name: that file alone.
void ScanAutosizedBitmapFolders(const char* folder, const char* fileName);
