// The pixels of textures, level by level. Levels count from 0 for the largest.
//
// A document's texture never goes to the card, which would turn the modes that it can't take into another: a copy is shown.
#pragma once

#include <memory>
#include <string>

#include "picasso/raster/raster.h"
#include "picasso/texture/texture.h"

struct T_RESOURCE_RELEASE
{
    void operator()(T_RESOURCE* resource) const { RemoveResource(resource); }
};
template <class T>
using T_HELD = std::unique_ptr<T, T_RESOURCE_RELEASE>;

struct T_OWN_RASTER : T_RASTER
{
    T_OWN_RASTER() { InitRaster(this); }
    ~T_OWN_RASTER() { FreeRaster(this); }
    T_OWN_RASTER(const T_OWN_RASTER&) = delete;
    T_OWN_RASTER& operator=(const T_OWN_RASTER&) = delete;

    uint32_t* Colours() const { return reinterpret_cast<uint32_t*>(data); }     // of MODE_ARGB_8888
};

struct T_LEVEL
{
    uint32_t width, height;     // of all faces side by side
    uint8_t* pixels;
    uint32_t size;              // bytes
};

uint32_t CountLevels(const T_TEXTURE* texture);
uint32_t CountFilledLevels(const T_TEXTURE* texture);       // the smallest levels of a narrow texture have no pixels
T_LEVEL  LevelOf(const T_TEXTURE* texture, uint32_t level);

// In MODE_ARGB_8888. A palette stays as it is, and its nearest colours are taken.
bool ReadLevel(const T_TEXTURE* texture, uint32_t level, T_OWN_RASTER* colours);
bool WriteLevel(T_TEXTURE* texture, uint32_t level, T_OWN_RASTER* colours);

// --- New textures; null on failure

// A texture file as it is stored, or a picture in full colour with the sides that a texture can have.
T_HELD<T_TEXTURE> OpenTextureSource(const std::string& path);
T_HELD<T_TEXTURE> NewBlankTexture(uint32_t mode, uint32_t width, uint32_t height);

// Levels that the source has are made from its own, further ones from the level above. Hot spot, cuts and flags are kept.
T_HELD<T_TEXTURE> ConvertTexture(const T_TEXTURE* source, uint32_t mode, uint32_t levels);
T_HELD<T_TEXTURE> TextureOfLevel(const T_TEXTURE* source, uint32_t level);
T_HELD<T_TEXTURE> MakeShownTexture(const T_TEXTURE* source);        // on the card, in full colour, without hot spot and cuts

void CopyCuts(const T_TEXTURE* from, T_TEXTURE* to);

// --- Alpha of MODE_ARGB_1555 and MODE_ARGB_4444

bool CanEditAlpha(const T_TEXTURE* texture);
void SetLevelAlpha(T_TEXTURE* texture, uint32_t level, T_RASTER* picture);      // its brightness, scaled to the level
void GenerateAlpha(T_TEXTURE* texture);                                         // all that isn't black becomes opaque
