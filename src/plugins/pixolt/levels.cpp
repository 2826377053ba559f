/*
 * Reads, writes, creates and converts textures level by level, with ARGB_8888 as the form in which
 * pixels pass from one mode to another. LevelOf finds a level within the texture's single block of
 * data, and the other functions build on it. ConvertTexture creates an empty texture, fills its
 * levels by copying, converting or shrinking, and then copies the cuts; MakeShownTexture uses it
 * to make a copy for the card. The alpha functions change 16-bit pixels in place and need a
 * texture that CanEditAlpha accepts.
 */
#include "plugins/pixolt/levels.h"

#include <algorithm>
#include <bit>
#include <span>
#include <unordered_map>

#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/texture/texture_convert.h"

constexpr uint32_t PALETTE_COLOURS = 256;
constexpr uint32_t BLOCK_SIDE      = 4;     // of compressed modes, pixels
constexpr uint32_t ALPHA_BITS      = 0xFF000000;

static bool HasPalette(uint32_t mode)
{
    return mode == MODE_P_8 || mode == MODE_AP_88;
}

static uint32_t MostLevels(uint32_t mode, uint32_t width, uint32_t height)
{
    // The shorter side decides: 256 by 64 gives bit_width(64) = 7 levels, down to a side of 1.
    // Compressed, it is bit_width(64 / 4) = 5, down to one block. A shorter side of less than a
    // block gives 0.
    return uint32_t(std::bit_width(std::min(width, height) / (IsCompressedMode(mode) ? BLOCK_SIDE : 1)));
}

uint32_t CountLevels(const T_TEXTURE* texture)
{
    return texture->lastLevel + 1 - texture->firstLevel;
}

uint32_t CountFilledLevels(const T_TEXTURE* texture)
{
    // A texture may declare more levels than its size can fill. The surplus is not read or
    // written.
    return std::min(CountLevels(texture), MostLevels(texture->mode, texture->width, texture->height));
}

// Doesn't check the level against the texture, so callers have to. The six faces of a cube count
// as one picture six times as wide.
T_LEVEL LevelOf(const T_TEXTURE* texture, uint32_t level)
{
    const uint32_t faces = texture->textureFlags & TEXTURE_CUBE ? 6 : 1;
    T_LEVEL        found = {.pixels = texture->data};
    for (uint32_t i = 0; i <= level; ++i)
    {
        const uint32_t width = texture->width >> i, height = texture->height >> i;
        // Each level starts where the one before it ends, so all larger ones have to be walked
        // through. With one byte per pixel, 64 by 32 takes 2048 bytes, level 1 starts at 2048 and
        // level 2 at 2048 + 512 = 2560.
        found = {width * faces, height, found.pixels + found.size, GetMipLevelSize(texture->mode, width, height) * faces};
    }
    return found;
}

// --- Reading and writing. A pixel of MODE_AP_88 is its index, then its alpha.

bool ReadLevel(const T_TEXTURE* texture, uint32_t level, T_OWN_RASTER* colours)
{
    const T_LEVEL from = LevelOf(texture, level);
    if (level >= CountFilledLevels(texture) || from.size == 0)
        return false;
    if (!HasPalette(texture->mode))
    {
        // Only describes the texture's own pixels to the converter, without copying them.
        T_RASTER stored = {from.pixels, nullptr, from.size, uint16_t(from.width), uint16_t(from.height), uint16_t(texture->mode)};
        ConvertRaster(&stored, colours, MODE_ARGB_8888);
        return colours->data != nullptr;
    }
    if (!AllocRaster(colours, MODE_ARGB_8888, from.width, from.height))
        return false;
    const bool hasAlpha = texture->mode == MODE_AP_88;
    uint32_t*  out      = colours->Colours();
    // A pixel is one byte, or two with alpha. The alpha of the palette entry is never used: index
    // and alpha 0x80 turn an entry of 0x00123456 into 0x80123456, and without alpha the colour
    // becomes opaque.
    for (const uint8_t* pixel = from.pixels; pixel < from.pixels + from.size; pixel += 1 + hasAlpha)
        *out++ = hasAlpha ? (texture->palette[pixel[0]] & ~ALPHA_BITS) | uint32_t{pixel[1]} << 24 : texture->palette[pixel[0]] | ALPHA_BITS;
    return true;
}

// Compares by the sum of squared differences of red, green and blue, and ignores alpha. Of equally
// near entries the first wins.
static uint8_t NearestEntry(const uint32_t* palette, uint32_t colour)
{
    const auto distance = [colour](uint32_t entry)
    {
        int32_t sum = 0;
        for (const int shift : {0, 8, 16})
        {
            const int32_t difference = int32_t(entry >> shift & 0xFF) - int32_t(colour >> shift & 0xFF);
            sum += difference * difference;
        }
        return sum;
    };
    return uint8_t(std::ranges::min_element(palette, palette + PALETTE_COLOURS, {}, distance) - palette);
}

static void WriteIndices(const T_TEXTURE* texture, const T_LEVEL& to, const uint32_t* colours)
{
    // Each colour is looked up in the palette just once. The key leaves out alpha, which has no
    // influence on the entry.
    std::unordered_map<uint32_t, uint8_t> known;
    const bool                            hasAlpha = texture->mode == MODE_AP_88;
    // The colours advance with the pixels and have no end check of their own, so their size must
    // match the level's. WriteLevel sees to that.
    for (uint8_t* pixel = to.pixels; pixel < to.pixels + to.size; pixel += 1 + hasAlpha, ++colours)
    {
        const auto [entry, isNew] = known.try_emplace(*colours & ~ALPHA_BITS);
        if (isNew)
            entry->second = NearestEntry(texture->palette, *colours);
        pixel[0] = entry->second;
        if (hasAlpha)
            pixel[1] = uint8_t(*colours >> 24);
    }
}

bool WriteLevel(T_TEXTURE* texture, uint32_t level, T_OWN_RASTER* colours)
{
    const T_LEVEL to = LevelOf(texture, level);
    if (level >= CountFilledLevels(texture) || colours->width != to.width || colours->height != to.height)
        return false;
    if (HasPalette(texture->mode))
    {
        // The texture's palette must be filled by now, as the indices are chosen from it.
        WriteIndices(texture, to, colours->Colours());
        return true;
    }
    T_OWN_RASTER stored;
    ConvertRaster(colours, &stored, texture->mode);
    // The bytes are copied as they are, so a result in another mode or with too little data is
    // refused.
    if (stored.mode != texture->mode || stored.size < to.size)
        return false;
    std::copy_n(stored.data, to.size, to.pixels);
    return true;
}

// --- New textures

static T_HELD<T_TEXTURE> NewTexture(T_TEXTURE_INIT init, uint32_t width, uint32_t height, uint32_t levels)
{
    CalcMipLevels(&init, width, height, levels);

    // Only one that is activated gets to the card.
    T_HELD<T_TEXTURE> texture(static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "Pixolt", &init,
                                                                     RES_OWN_NAME | RES_ON_CARD)));
    if (!texture || !texture->data)
        return nullptr;
    // Levels that nobody fills later hold zeros instead of leftovers.
    std::fill_n(texture->data, texture->dataSize, 0);
    return texture;
}

static T_HELD<T_TEXTURE> NewTextureLike(const T_TEXTURE* source, uint32_t mode, uint32_t topLevel, uint32_t levels)
{
    T_TEXTURE_INIT init = {.flags = source->textureFlags, .hotX = source->hotX, .hotY = source->hotY, .mode = mode, .scale = source->scale};
    // In another mode the alpha flag follows what that mode can hold, and the mask flag goes when
    // it holds none. In the same mode the source's flags stay.
    if (mode != source->mode)
        init.flags = FormatContainsAlpha(mode) ? init.flags | TEXTURE_ALPHA : init.flags & ~uint32_t{TEXTURE_ALPHA | TEXTURE_ALPHA_MASK};
    T_HELD<T_TEXTURE> texture = NewTexture(init, source->width >> topLevel, source->height >> topLevel, levels);
    if (!texture)
        return nullptr;
    if (source->ownName.text)
        AllocString(&texture->ownName, source->ownName.text);
    // With another mode the palette is left to FillLevels, which chooses one from the colours.
    if (mode == source->mode && HasPalette(mode))
        std::copy_n(source->palette, PALETTE_COLOURS, texture->palette);
    return texture;
}

T_HELD<T_TEXTURE> NewBlankTexture(uint32_t mode, uint32_t width, uint32_t height)
{
    return NewTexture({.mode = mode, .scale = 1}, width, height, 1);
}

T_HELD<T_TEXTURE> OpenTextureSource(const std::string& path)
{
    // The opening takes neither setting as an argument, so they have to be made first.
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(1);
    T_HELD<T_TEXTURE> texture(OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), RES_FULL_PATH | RES_OWN_NAME));

    if (!texture)
        return nullptr;

    // Code that opens a texture of that name to draw it must not be given this one.
    SetResourceName(texture.get(), "Pixolt");

    // A file without the name of a picture was given its own, which must not be written into it.
    if (texture->file.text && strcmp(TextOf(texture->ownName), texture->file.text) == 0)
        FreeString(&texture->ownName);
    return texture;
}

void CopyCuts(const T_TEXTURE* from, T_TEXTURE* to)
{
    // The cuts are replaced, not added to. Both textures must be different ones, because the
    // target's table is emptied before the source's is read.
    if (to->cuts)
        EmptyTable(to->cuts);
    if (from->cuts)
        for (const T_TEX_CUT& cut : *from->cuts)
            AddCutPosToTexture(to, &cut);
}

static bool ChoosePalette(T_RASTER* colours, T_TEXTURE* texture)
{
    // Only the palette of this conversion is kept. WriteLevel finds the indices again for each
    // level, since all levels share the one palette.
    T_OWN_RASTER indexed;
    ConvertRaster(colours, &indexed, MODE_P_8);
    if (indexed.palette)
        std::copy_n(indexed.palette, PALETTE_COLOURS, texture->palette);
    return indexed.palette != nullptr;
}

static bool FillLevels(const T_TEXTURE* source, T_TEXTURE* texture)
{
    // Lives across the levels on purpose: ReadLevel leaves it alone when the source has no such
    // level, so it still holds the one before, which is then shrunk. A source with just 64 by 64
    // gives 32 by 32 from that, and 16 by 16 from the 32.
    T_OWN_RASTER colours;
    for (uint32_t level = 0; level < CountLevels(texture); ++level)
    {
        const T_LEVEL to     = LevelOf(texture, level);
        const bool    hasOwn = ReadLevel(source, level, &colours);
        // The palette is chosen from the largest level, before any index is written.
        if (!colours.data
            || (level == 0 && HasPalette(texture->mode) && texture->mode != source->mode && !ChoosePalette(&colours, texture)))
            return false;
        if (!hasOwn)
            ResizeRaster(&colours, nullptr, to.width, to.height, RESIZE_AVERAGE);

        // Compressing again would lose a little each time.
        if (hasOwn && texture->mode == source->mode)
            std::copy_n(LevelOf(source, level).pixels, to.size, to.pixels);
        else if (!WriteLevel(texture, level, &colours))
            return false;
    }
    return true;
}

T_HELD<T_TEXTURE> ConvertTexture(const T_TEXTURE* source, uint32_t mode, uint32_t levels)
{
    // A wish for 0 levels counts as 1, and one for 10 at 64 by 64 becomes 7. A side of 2 in a
    // compressed mode allows none, which gives null.
    levels                    = std::min(std::max(levels, 1u), MostLevels(mode, source->width, source->height));
    T_HELD<T_TEXTURE> texture = levels > 0 ? NewTextureLike(source, mode, 0, levels) : nullptr;
    if (!texture || !FillLevels(source, texture.get()))
        return nullptr;
    CopyCuts(source, texture.get());
    return texture;
}

T_HELD<T_TEXTURE> TextureOfLevel(const T_TEXTURE* source, uint32_t level)
{
    T_HELD<T_TEXTURE> texture = NewTextureLike(source, source->mode, level, 1);
    // The new texture has a single level, so its data is exactly as long as the source's level.
    // The level must be one that the source has.
    if (texture)
        std::copy_n(LevelOf(source, level).pixels, texture->dataSize, texture->data);
    return texture;
}

T_HELD<T_TEXTURE> MakeShownTexture(const T_TEXTURE* source)
{
    T_HELD<T_TEXTURE> shown = ConvertTexture(source, MODE_ARGB_8888, CountFilledLevels(source));
    if (!shown)
        return nullptr;
    // The copy is for looking at only: the document keeps the hot spot itself and marks it over
    // the view.
    shown->hotX = shown->hotY = 0;
    shown->textureFlags &= TEXTURE_CUBE | TEXTURE_ALPHA | TEXTURE_LINEAR;
    if (shown->cuts)
        EmptyTable(shown->cuts);

    // The resource system frees a new texture that the card refuses.
    T_TEXTURE* texture = shown.release();
    // Held again only after success. A holder that still had the refused texture would free it a
    // second time.
    return T_HELD<T_TEXTURE>(ActivateResource(texture) ? texture : nullptr);
}

// --- Alpha

bool CanEditAlpha(const T_TEXTURE* texture)
{
    return texture->mode == MODE_ARGB_1555 || texture->mode == MODE_ARGB_4444;
}

static uint16_t AlphaBitsOf(const T_TEXTURE* texture)
{
    // Each mode other than MODE_ARGB_1555 gets the four bits, so callers rely on CanEditAlpha.
    return texture->mode == MODE_ARGB_1555 ? 0x8000 : 0xF000;
}

static std::span<uint16_t> WordsOf(uint8_t* pixels, uint32_t size)
{
    return {reinterpret_cast<uint16_t*>(pixels), size / sizeof(uint16_t)};
}

void SetLevelAlpha(T_TEXTURE* texture, uint32_t level, T_RASTER* picture)
{
    const T_LEVEL to = LevelOf(texture, level);
    T_OWN_RASTER  grey;
    ConvertRaster(picture, &grey, MODE_I_8);
    // The picture may have any size, and is brought to that of the level.
    ResizeRaster(&grey, nullptr, to.width, to.height, RESIZE_POINT);
    if (grey.size < to.width * to.height)
        return;
    const uint16_t alpha = AlphaBitsOf(texture);
    const uint8_t* value = grey.data;
    // The grey value moves into the high byte and keeps only the alpha bits: 0xC8 gives 0xC800 &
    // 0xF000 = 0xC000, an alpha of 12 out of 15. With one bit, grey values from 128 are opaque.
    for (uint16_t& pixel : WordsOf(to.pixels, to.size))
        pixel = uint16_t((pixel & ~alpha) | (*value++ << 8 & alpha));
    // Four bits can hold alpha between clear and opaque, which is no longer a mask.
    if (texture->mode == MODE_ARGB_4444)
        texture->textureFlags &= ~uint32_t{TEXTURE_ALPHA_MASK};
}

void GenerateAlpha(T_TEXTURE* texture)
{
    const uint16_t alpha = AlphaBitsOf(texture);
    // Goes over all levels at once. Black becomes 0 and thus transparent, whatever its alpha was,
    // and any other colour opaque: in MODE_ARGB_1555, 0x001F becomes 0x801F and 0x8000 becomes 0.
    for (uint16_t& pixel : WordsOf(texture->data, texture->dataSize))
        pixel = pixel & ~alpha ? pixel | alpha : 0;
}
