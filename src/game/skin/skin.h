// A skin: the paint job of one vehicle, as its ".skin" file has it. Its pictures are loaded apart: skin_pictures.h.
#pragma once

#include <cstdint>

#include "exec/core/text.h"
#include "exec/resource/resource.h"

struct T_TEXTURE;

constexpr int32_t SKIN_SIDE          = 2048;        // skin coordinates span this, whatever the size of the texture
constexpr int32_t STICKER_OWN_SIZE   = 255;
constexpr int32_t LARGEST_STICKER    = 2048;
constexpr float   COARSEST_GRAIN     = 1.0f / 255;
constexpr int32_t MOST_SKIN_LAYERS   = 256;

struct T_SKIN_LAYER
{
    uint32_t firstColour = 0xFFFFFFFF;      // 0xAARRGGBB: the paint
    uint32_t secondColour = 0xFFFFFFFF;     // its highlights
    uint8_t  opacity = 255;
    uint8_t  shininess = 90;
    uint8_t  shininess_level = 200;         // a quarter of the material's percent
    uint8_t  env_strength = 50;             // 256ths

    bool operator==(const T_SKIN_LAYER&) const = default;
};

enum T_STICKER_FLAGS : uint8_t
{
    STICKER_FLIP_H        = 0x1,
    STICKER_FLIP_V        = 0x2,
    STICKER_MIRROR_H      = 0x4,            // a second copy, about the skin's middle line
    STICKER_MIRROR_V      = 0x8,
    STICKER_FLIP_MIRROR_H = 0x10,           // of that copy
    STICKER_FLIP_MIRROR_V = 0x20,
};

struct T_STICKER_VALUES
{
    int16_t  x, y;                          // of its centre, 0 to 2047
    float    angle;                         // radians, clockwise, -pi to pi
    int32_t  size;                          // 1 to LARGEST_STICKER
    uint32_t colour;                        // multiplies the picture
    uint8_t  strength;                      // only stored, as the next
    uint8_t  option;
    uint8_t  stickerFlags;                  // T_STICKER_FLAGS

    bool operator==(const T_STICKER_VALUES&) const = default;
};

struct T_SKIN_STICKER : t_Node, T_STICKER_VALUES
{
    STRING     picture;                     // file name; also the node's name
    T_TEXTURE* texture;                     // one use, or null; its hot spot is the picture's centre
};

struct T_SKIN : T_RESOURCE                  // named by the full path of its file
{
    T_LIST_OF<T_SKIN_STICKER> stickers;         // the last lies on top
    STRING                    file_name;
    STRING                    skin_name;        // unique among the vehicle's skins
    STRING                    motif_name;       // pictures; empty: none
    STRING                    spare_name;       // only stored
    STRING                    grain_name;
    STRING                    bitmap_folder;    // of the vehicle's pictures, below "Resources\Bitmaps\Skins"
    uint32_t                  layer_count;
    T_SKIN_LAYER*             layers;           // owned
    uint8_t                   rgb_gain;         // of the grain
    uint8_t                   alpha_gain;
    uint8_t                   third_gain;       // only stored, as the next
    uint8_t                   grain_flags;
    uint32_t                  base_colour;      // where the motif covers the body
    float                     grain_scale;      // COARSEST_GRAIN to 1
    bool                      dirty;            // changed since it was written
    bool                      needs_build;      // changed since it was composed
    T_TEXTURE*                base_texture;     // one use of each, or null
    T_TEXTURE*                motif_texture;
    T_TEXTURE*                lightmap_texture;
    T_TEXTURE*                grain_texture;
};

void    RegisterVehicleSkinResource();
void    UnregisterVehicleSkinResource();
t_List* GetSkinResources();

T_SKIN* OpenSkinFile(const char* path);     // a record of its own, given back with RemoveResource; null when it is damaged
void    InitNewSkin(T_SKIN* skin);
void    FreeSkin(T_SKIN* skin);
void    SetSkinLayerCount(T_SKIN* skin, uint32_t count);    // all of them new
T_SKIN* ReadSkinFile(const void* data, size_t size, const char* path);      // null for one whose names aren't safe
bool    WriteSkinFile(T_SKIN* skin);
void    DeleteSticker(T_SKIN_STICKER* sticker);             // out of its skin
float   WithinHalfTurn(float angle);

// Whether it can be part of a file's name without leading elsewhere or matching other files.
bool IsSafeSkinName(const char* name);
