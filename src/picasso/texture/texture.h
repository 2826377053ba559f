// Textures: named pictures with mip levels that live in memory, on the card or both.
#pragma once

#include <cstdint>

#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"
#include "host/display/states.h"
#include "picasso/display/card.h"
#include "picasso/raster/raster_mode.h"

enum T_TEXTURE_FLAGS : uint32_t
{
    TEXTURE_LINEAR        = 0x00001,    // filtered when drawn, else point sampled
    TEXTURE_BLEND         = 0x00004,    // blended with the constant alpha when it has none of its own
    TEXTURE_CUBE          = 0x00020,    // six faces side by side in every level
    TEXTURE_RENDER_TARGET = 0x00040,
    TEXTURE_ALPHA         = 0x00080,
    TEXTURE_ALPHA_MASK    = 0x00100,    // its alpha is only 0 and 255
    TEXTURE_LEVELS_CUT    = 0x00200,    // levels above the card's largest size were left out
    TEXTURE_ADDITIVE      = 0x00800,
    TEXTURE_DYNAMIC       = 0x01000,
    TEXTURE_ANISOTROPIC   = 0x10000,
    TEXTURE_WORLD_ALIGNED = 0x80000,    // an environment map that doesn't turn with the view
};

// A rectangle of a texture that is drawn on its own. Files store it as it is.
struct T_TEX_CUT
{
    float u0, v0;           // texture coordinates, 0 to 1
    float u1, v1;
    float hotX, hotY;       // the point drawn at the requested position, pixels
};
static_assert(sizeof(T_TEX_CUT) == 24);

constexpr int32_t ASPECT_ANY_SIZE = -4;     // sides that are not powers of two

struct T_TEXTURE : T_RESOURCE
{
    uint32_t               textureFlags;    // T_TEXTURE_FLAGS
    int16_t                hotX, hotY;      // the point drawn at the requested position, pixels
    uint16_t               width;           // of the largest level, one face of a cube
    uint16_t               height;
    T_CARD_TEXTURE*        card;            // null before the first download, NO_CARD_TEXTURE after a release
    uint32_t               dataSize;        // bytes of all levels and faces
    uint32_t               cardPool;        // T_CARD_POOL
    uint8_t                addressU;        // T_ADDRESS
    uint8_t                addressV;
    uint8_t                alphaInUse;      // set at each download
    uint8_t                lostWithDevice;  // its card copy went with the device and comes back with it
    uint32_t               firstLevel;      // of the smallest stored level; level k has its larger side 2^k
    uint32_t               lastLevel;       // of the largest one
    int32_t                aspect;          // log2(width / height), or ASPECT_ANY_SIZE
    uint32_t               mode;            // T_RASTER_MODE
    float                  scale;           // conversion scale it was built with
    uint32_t               levelCount;      // levels on the card
    uint8_t*               data;            // all levels, largest first; null while it lives on the card alone
    uint32_t*              palette;         // 256 entries (modes P_8 and AP_88) or 112 bytes (the YIQ modes), or null
    T_TABLE_OF<T_TEX_CUT>* cuts;            // or null
    STRING                 ownName;         // the path of the picture it was made from
    STRING                 file;            // the path of the texture file it was read from, if any
    uint32_t               programVariant;  // chosen by the 3D layer
    uintptr_t              user;
};

// What a new texture is made from: for CreateResource in _PicassoBase->textures.
struct T_TEXTURE_INIT
{
    uint32_t  flags;            // T_TEXTURE_FLAGS
    uint8_t   addressU;         // 0 becomes ADDRESS_WRAP
    uint8_t   addressV;
    uint16_t  width;            // these two count only with ASPECT_ANY_SIZE
    uint16_t  height;
    int16_t   hotX, hotY;
    uint32_t  firstLevel;
    uint32_t  lastLevel;
    int32_t   aspect;
    uint32_t  mode;             // MODE_SCREEN and MODE_SCREEN_DEPTH are resolved
    float     scale;
    uint32_t  levelCount;
    uint8_t*  data;             // taken over; null: the texture allocates its own, not cleared
    uint32_t* palette;          // taken over
};

void InitTextureSystem();
void KillTextureSystem();
void AddTextureImageFormats();      // textures open every image format that bitmaps know

// --- Sizes. Exponents stop at 13.
uint32_t GetPowerOfTwoExponent(uint32_t value);     // the smallest n with 2^n >= value
int32_t  GetAspectExponent(uint32_t width, uint32_t height);
void     CalcMipLevels(T_TEXTURE_INIT* init, uint32_t width, uint32_t height, uint32_t levels);
uint32_t CalcMipRangeSize(uint32_t first, uint32_t last, int32_t aspect, uint32_t mode);
uint32_t GetMipLevelSize(uint32_t mode, uint32_t width, uint32_t height);   // bytes of one level of one face
uint32_t CalcTextureSize(T_TEXTURE* texture);       // also sets width, height and dataSize

// --- The record
void InitTextureFromRecord(T_TEXTURE* texture, T_TEXTURE_INIT* init);
void FreeTextureData(T_TEXTURE* texture);
void FreeTexture(t_Node* texture);

// --- Cuts
void             AddCutPosToTexture(T_TEXTURE* texture, const T_TEX_CUT* cut);
const T_TEX_CUT* GetTextureSizeCut(const T_TEXTURE* texture);   // the used part of a padded picture, or null
void             GetTextureDrawSize(const T_TEXTURE* texture, uint32_t* width, uint32_t* height);

// --- Files. LoadTexture gives a texture that is in no list, or null for damaged data.
T_TEXTURE* LoadTexture(T_RFILE* file, const char* name, uint32_t version);
bool       SaveTexture(T_RFILE* file, const T_TEXTURE* texture);
T_TEXTURE* LoadTextureFile(const char* path);
bool       SaveTextureFile(T_TEXTURE* texture);
T_TEXTURE* ReloadTexture(T_TEXTURE* texture);
