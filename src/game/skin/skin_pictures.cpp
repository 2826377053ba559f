/*
 * Finds the picture files of a skin, turns them into textures and keeps these in the skin beside
 * their names. LoadSkinTexture shares a texture that is already open under the file's full path or
 * makes one from a bitmap; either way the caller gets a use that it must give back. SetPicture
 * puts the result into the skin through ExchangeSkinTexture and then sets the name, for motif,
 * grain and stickers alike. The copying functions carry one part of a skin over to another and
 * load its pictures only when asked to.
 */
#include "game/skin/skin_pictures.h"

#include <algorithm>
#include <span>
#include <utility>

#include "exec/file/file.h"
#include "game/skin/skin_internal.h"
#include "game/system/game_system.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/texture/texture_convert.h"

namespace
{
std::string FindPictureFile(const std::string& folder, const std::string& name)
{
    if (name.empty() || !IsSafeSkinName(name.c_str()))
        return "";
    // A name without a dot stays whole, since npos makes substr take everything. "Flame.bmp" is
    // tried as it stands, then as png, tga, jpg and bmp, so a picture saved in another format is
    // still found.
    const std::string bare = folder + name.substr(0, name.rfind('.'));
    for (const std::string& path : {folder + name, bare + ".png", bare + ".tga", bare + ".jpg", bare + ".bmp"})
        if (GetResourceFormat(path.c_str(), RESOURCE_BITMAP) && FileExists(path.c_str()))
            return path;
    return "";
}

// What lies in deep shade doesn't shine.
void DimAlphaInShade(T_RASTER* raster)
{
    if (!ConvertRaster(raster, nullptr, MODE_ARGB_8888) && raster->mode != MODE_ARGB_8888)
        return;
    // Blue alone serves as the brightness. From 128 up the alpha stays; at blue 64 the factor is
    // 128 / 255, and an alpha of 200 becomes 100. The span takes the rows to follow one another
    // without gaps.
    for (T_COLOUR& pixel : std::span(reinterpret_cast<T_COLOUR*>(raster->data), size_t{raster->width} * raster->height))
        pixel.a = static_cast<uint8_t>(pixel.a * std::min(255, 2 * pixel.b) / 255);
}

// Twice as fine as the skin itself is enough; the texture of a larger photo would take hundreds of megabytes.
void LimitSize(T_RASTER* raster)
{
    // ScalePicture would enlarge a small picture too, hence the test before it.
    constexpr uint32_t LARGEST = 2 * SKIN_SIDE;
    if (std::max(raster->width, raster->height) > LARGEST)
        ScalePicture(raster, LARGEST);
}

T_TEXTURE* MakeTexture(SkinPicture kind, T_RASTER* raster)
{
    constexpr uint32_t ALL_LEVELS = 10;
    constexpr uint32_t FLAGS      = CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA | CREATE_TEXTURE_CARD_ONLY | CREATE_TEXTURE_FLAT;

    LimitSize(raster);

    // A sticker is padded, so that it keeps its proportions.
    const bool     isSticker = kind == SkinPicture::Sticker;
    // Noted after the size limit and before the texture is made, whose sides can differ from the
    // picture's.
    const uint16_t width = raster->width, height = raster->height;
    if (kind == SkinPicture::LightMap)
        DimAlphaInShade(raster);
    // These two settings are read by the creation that follows, so they must be set for each
    // texture anew.
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(isSticker || kind == SkinPicture::Thumbnail ? ALL_LEVELS : 1);
    T_TEXTURE* texture = CreateTextureFromRaster(raster, "Skin picture", FLAGS | (isSticker ? CREATE_TEXTURE_EDGES : CREATE_TEXTURE_FIT));
    if (!texture)
        return nullptr;
    texture->textureFlags |= TEXTURE_LINEAR;
    if (isSticker)
    {
        // The hot spot is the middle of the picture, not of the padded texture: 100 pixels in a
        // texture of 128 give 50, and 101 give 51. If the texture came out smaller than the
        // picture, its own side counts.
        texture->hotX = static_cast<int16_t>((std::min(width, texture->width) + 1) / 2);
        texture->hotY = static_cast<int16_t>((std::min(height, texture->height) + 1) / 2);
    }
    return ActivateResource(texture) ? texture : nullptr;
}

// The name becomes that of the file that was found. A missing picture's stays, for the day that it is back.
void SetPicture(SkinPicture kind, const T_SKIN* skin, const std::string& name, STRING* heldName, T_TEXTURE** held)
{
    // The new picture is loaded before the old one is given back, so a picture set again is only
    // shared and not read from disk a second time. The name must be a string of its own, not a
    // view of heldName, which is replaced here.
    ExchangeSkinTexture(held, LoadSkinTexture(kind, SkinPictureFolder(kind, skin), name));
    AllocString(heldName, *held ? FileNameIn((*held)->name) : name.c_str());
}

T_SKIN_STICKER* NewSticker(T_SKIN* skin, const char* name, const T_STICKER_VALUES& values)
{
    auto* sticker = NewTailOf<T_SKIN_STICKER>(&skin->stickers, "");
    if (!sticker)
        return nullptr;
    // The cast copies the values alone. Assigning the whole sticker would also overwrite its list
    // links, its name and its texture.
    static_cast<T_STICKER_VALUES&>(*sticker) = values;
    sticker->name                            = AllocString(&sticker->picture, name);
    return sticker;
}

// False: its picture is missing.
bool LoadSticker(const T_SKIN* skin, T_SKIN_STICKER* sticker)
{
    SetPicture(SkinPicture::Sticker, skin, sticker->name, &sticker->picture, &sticker->texture);
    // SetPicture has replaced the text that the name pointed to, so the name must be taken again,
    // even when no picture was found.
    sticker->name = TextOf(sticker->picture);
    return sticker->texture;
}
}

// The held pointer changes before the old texture is released, so it never points to one that is
// gone. Either may be null. The same texture may come in again, provided that it brings a use of
// its own.
void ExchangeSkinTexture(T_TEXTURE** held, T_TEXTURE* texture)
{
    if (T_TEXTURE* old = std::exchange(*held, texture))
        RemoveResource(old);
}

// Stickers and grains are common to all skins; the rest lies in the skin's own folder, motifs one
// level deeper. With the folder "Anvil" a motif is sought in "Skins\Anvil\Motifs\".
std::string SkinPictureFolder(SkinPicture kind, const T_SKIN* skin)
{
    const std::string root = Game_GetFolder("Resources\\Bitmaps\\Skins");
    if (kind == SkinPicture::Sticker || kind == SkinPicture::Grain)
        return root + (kind == SkinPicture::Sticker ? "Stickers\\" : "Textures\\");
    return root + TextOf(skin->bitmap_folder) + (kind == SkinPicture::Motif ? "\\Motifs\\" : "\\");
}

void ScalePicture(T_RASTER* picture, uint32_t longerSide)
{
    const uint32_t longer = std::max(picture->width, picture->height);
    ConvertRaster(picture, nullptr, MODE_ARGB_8888);
    // 4000 by 1000 with a longer side of 2000 gives 2000 by 500. In a very narrow picture the
    // division can give 0, which is raised to one pixel. The picture must not be empty, as its
    // longer side is the divisor.
    ResizeRaster(picture, nullptr, std::max(picture->width * longerSide / longer, 1u), std::max(picture->height * longerSide / longer, 1u),
                 RESIZE_AVERAGE);
}

T_TEXTURE* LoadSkinTexture(SkinPicture kind, const std::string& folder, const std::string& name)
{
    const std::string path = FindPictureFile(folder, name);
    if (path.empty())
        return nullptr;
    if (auto* open = static_cast<T_TEXTURE*>(FindNode(_PicassoBase->textures.head, path.c_str())))
    {
        // Counted by hand, as finding the node adds no use; the caller's RemoveResource would
        // otherwise take away someone else's.
        ++open->useCount;
        return open;
    }
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_FULL_PATH | RES_QUIET);
    if (!bitmap)
        return nullptr;
    T_TEXTURE* texture = MakeTexture(kind, &bitmap->raster);
    // The bitmap is only a step on the way and goes whether or not a texture came of it. The full
    // path then becomes the texture's name, by which the search above finds it next time.
    RemoveResource(bitmap);
    if (texture)
        SetResourceName(texture, path.c_str());
    return texture;
}

void SetSkinMotif(T_SKIN* skin, const std::string& name)
{
    SetPicture(SkinPicture::Motif, skin, name, &skin->motif_name, &skin->motif_texture);
}

void SetSkinGrain(T_SKIN* skin, const std::string& name)
{
    SetPicture(SkinPicture::Grain, skin, name, &skin->grain_name, &skin->grain_texture);
}

// All or nothing: a sticker whose picture is missing is taken out again. LoadSkinPictures and
// CopyStickers keep such a sticker.
T_SKIN_STICKER* AddSticker(T_SKIN* skin, const char* name, const T_STICKER_VALUES& values)
{
    T_SKIN_STICKER* sticker = NewSticker(skin, name, values);
    if (!sticker || LoadSticker(skin, sticker))
        return sticker;
    DeleteSticker(sticker);
    return nullptr;
}

void LoadSkinPictures(T_SKIN* skin)
{
    const std::string folder = SkinPictureFolder(SkinPicture::Base, skin);
    ExchangeSkinTexture(&skin->base_texture, LoadSkinTexture(SkinPicture::Base, folder, "Base"));
    ExchangeSkinTexture(&skin->lightmap_texture, LoadSkinTexture(SkinPicture::LightMap, folder, "LightMap"));
    SetSkinMotif(skin, TextOf(skin->motif_name));
    SetSkinGrain(skin, TextOf(skin->grain_name));
    for (T_SKIN_STICKER* sticker : skin->stickers)
        if (const std::string before = sticker->name; LoadSticker(skin, sticker) && before != sticker->name)
            skin->dirty = true;
}

bool HasSkinPictures(const T_SKIN* skin)
{
    // Looks for files without loading any. An empty name needs no picture and counts as present.
    const auto has = [skin](SkinPicture kind, const char* name)
    {
        return !*name || !FindPictureFile(SkinPictureFolder(kind, skin), name).empty();
    };
    for (const T_SKIN_STICKER* sticker : skin->stickers)
        if (!has(SkinPicture::Sticker, sticker->name))
            return false;
    return has(SkinPicture::Motif, TextOf(skin->motif_name)) && has(SkinPicture::Grain, TextOf(skin->grain_name));
}

// --- Copies

void CopyColours(T_SKIN* target, const T_SKIN* source, bool load)
{
    SetSkinLayerCount(target, source->layer_count);
    std::copy_n(source->layers, target->layer_count, target->layers);
    target->base_colour = source->base_colour;
    AllocString(&target->motif_name, TextOf(source->motif_name));
    // The motif is sought in the target's folder, not the source's. Without loading, the target
    // has the new name beside its old texture until LoadSkinPictures is called.
    if (load)
        SetSkinMotif(target, TextOf(source->motif_name));
}

void CopyGrain(T_SKIN* target, const T_SKIN* source, bool load)
{
    // Only the first layer's shine goes along, and its colours stay. If either skin has no layers,
    // there is nothing to read or to write.
    if (target->layer_count > 0 && source->layer_count > 0)
        for (const auto value : {&T_SKIN_LAYER::shininess, &T_SKIN_LAYER::shininess_level, &T_SKIN_LAYER::env_strength})
            target->layers->*value = source->layers->*value;
    // One list can hold only member pointers of one type, so the scale, a float, is copied apart.
    for (const auto value : {&T_SKIN::rgb_gain, &T_SKIN::alpha_gain, &T_SKIN::third_gain, &T_SKIN::grain_flags})
        target->*value = source->*value;
    target->grain_scale = source->grain_scale;
    AllocString(&target->grain_name, TextOf(source->grain_name));
    if (load)
        SetSkinGrain(target, TextOf(source->grain_name));
}

// The old ones go last: the pictures that both have stay loaded.
void CopyStickers(T_SKIN* target, const T_SKIN* source, bool load)
{
    // Counted before the new ones are added at the tail: with two old and three new stickers the
    // list grows to five, and the first two go. The source must be another skin, or the loop would
    // chase the copies that it appends.
    uint32_t old = CountListEntries(&target->stickers);
    for (const T_SKIN_STICKER* sticker : source->stickers)
        if (T_SKIN_STICKER* copy = NewSticker(target, sticker->name, *sticker); copy && load)
            LoadSticker(target, copy);
    for (; old > 0; --old)
        DeleteSticker(FirstOf(target->stickers));
}
