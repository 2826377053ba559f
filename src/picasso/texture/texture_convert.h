// Making textures from pictures, colours and functions. The conversion settings stay until they are changed, and
// a conversion may change them too: set mode and levels before each one.
#pragma once

#include <cstdint>

#include "picasso/raster/colour.h"
#include "picasso/raster/raster.h"
#include "picasso/texture/texture.h"

struct T_TEXTURE_CONVERSION
{
    uint32_t mode;          // T_RASTER_MODE of the textures built
    uint32_t levelsBuilt;   // most mip levels generated
    uint32_t levelsUsed;    // most levels handed to the card
    float    scale;         // strength of normal maps
    uint32_t wrapFlags;     // T_NORMAL_MAP_WRAP
};
extern T_TEXTURE_CONVERSION TextureConversion;

// Path of the picture from which a compressed texture is rebuilt at another size; null for none.
extern const char* TextureReconversionSource;

void SetTextureConversionFormat(uint32_t mode);
void SetTextureConversionMipLevel(uint32_t levels);
void SetTextureConversionMipLevels(uint32_t built, uint32_t used);
void SetTextureConversionScale(float scale);
void SetConversionWrapFromTexture(const T_TEXTURE* texture);

enum T_CREATE_TEXTURE_FLAGS : uint32_t
{
    CREATE_TEXTURE_RESOURCE  = 1,   // a named resource, else a free-standing record
    CREATE_TEXTURE_FIT       = 2,   // scale to the card's limits instead of padding
    CREATE_TEXTURE_ALPHA     = 4,   // look for alpha
    CREATE_TEXTURE_CARD_ONLY = 8,   // drop the memory copy after the download
    CREATE_TEXTURE_FLAT      = 16,  // never a cube
    CREATE_TEXTURE_EDGES     = 32,  // transparent pixels, often black, don't darken the edges when it is drawn smaller
};

// The raster is converted and resized in place; the caller frees it. A picture six times as wide as high is a cube.
T_TEXTURE* CreateTextureFromRaster(T_RASTER* raster, const char* name, uint32_t flags);
T_TEXTURE* CreateEmptyTexture(const char* name, uint32_t flags, uint32_t mode, uint32_t width, uint32_t height, uint32_t levels);
T_TEXTURE* CreateScreenTexture(const char* name, uint32_t flags, uint32_t mode, uint32_t width, uint32_t height, uint32_t levels);
T_TEXTURE* CreateTextureFromColour(uint32_t mode, uint8_t r, uint8_t g, uint8_t b, uint8_t a);     // shared by colour
T_TEXTURE* CreateNormalizationCubeMap(uint32_t size);

// u and v run from 0 in the first column and row to 1 in the last.
using T_TEXEL_FUNCTION = void (*)(T_FCOLOUR* out, void* user, float u, float v);
T_TEXTURE* CreateProceduralTexture(const char* name, uint32_t mode, uint32_t width, uint32_t height,
                                   T_TEXEL_FUNCTION function, void* user);

void       SetTexelColour(T_TEXTURE* texture, float u, float v, uint8_t r, uint8_t g, uint8_t b, uint8_t a);
T_TEXTURE* ResizeTextureToMax(T_TEXTURE* texture, uint32_t size);   // replaces the given one
void       FitTextureSize(uint32_t* width, uint32_t* height);
void       LimitCompressedConversion(uint32_t width, uint32_t height, uint32_t* mode, uint32_t* levels);

// --- Pictures in and out

T_TEXTURE* ImportTextureImage(void* application, const char* path, uint32_t loadOptions, bool secondTry);
T_TEXTURE* LoadTextureFromImage(const char* path);
bool       SaveTextureAsImage(T_TEXTURE* texture);
void       ConvertTextureMap(T_TEXTURE* texture, const char* folder, uint32_t mode, uint32_t levels);
