// The picture formats: PNG, TGA, JPEG and BMP. A damaged file gives null and a line in the log.
#pragma once

#include "picasso/images/bitmap.h"

void InitImageFormats();        // for bitmaps, then for textures

T_BITMAP* LoadPNG(const char* path);
T_BITMAP* LoadTGA(const char* path);
T_BITMAP* LoadJPEG(const char* path);
T_BITMAP* LoadBMP(const char* path);

// False when anything could not be written; the old file then stays. SaveJPEG leaves the raster in MODE_BGR_888.
bool SavePNG(const char* path, T_BITMAP* bitmap);
bool SaveTGA(const char* path, T_BITMAP* bitmap);
bool SaveJPEG(const char* path, T_BITMAP* bitmap);
bool SaveBMP(const char* path, T_BITMAP* bitmap);
