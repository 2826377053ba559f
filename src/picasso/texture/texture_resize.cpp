// Textures rebuilt at another size.
#include <algorithm>
#include <cstring>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/images/bitmap.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/palette.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture_convert.h"
#include "picasso/texture/texture_internal.h"

namespace
{
// Rebuilds a texture with a larger or smaller largest level and puts the result in place of the
// old one. MakeResized keeps the old pixels in memory while it works, describes the new record and
// has FillResized choose the way: copying levels that already exist, averaging old levels to new
// sizes, or starting again from the picture named by TextureReconversionSource. cLevels walks
// through the levels of either texture. The old texture is deleted only when the new one is
// complete, so a failure leaves the caller with the old.
constexpr uint32_t MOST_LEVELS = 14;

// Pixels that can't be read back as what they were made from.
bool NeedsSourcePicture(uint32_t mode)
{
    return IsCompressedMode(mode) || mode == MODE_V8U8 || mode == MODE_AXYZ_8888;
}

// The levels of a texture in memory, one after another: index 0 is the largest. Faces of a cube lie side by side.
class cLevels
{
public:
    explicit cLevels(T_TEXTURE* texture) : m_texture(texture), m_level(texture->data) {}

    // The faces are multiplied before the shift: a cube with sides of 64 is 384 wide at index 0
    // and 192 at index 1.
    uint32_t Width() const { return uint32_t{m_texture->width} * FaceCount(m_texture->textureFlags) >> m_index; }
    uint32_t Height() const { return m_texture->height >> m_index; }
    uint32_t Size() const { return GetMipLevelSize(m_texture->mode, Width(), Height()); }

    void Next()
    {
        // The size depends on the index, so the pointer moves on before the index does.
        m_level += Size();
        ++m_index;
    }

    bool Read(T_RASTER* out) const
    {
        if (!AllocRaster(out, m_texture->mode, Width(), Height()))
            return false;
        memcpy(out->data, m_level, std::min(Size(), out->size));
        // Indices mean nothing without their colours, so a raster with a palette gets it for the
        // conversions that follow.
        return m_texture->mode != MODE_P_8 || SetRasterPalette(out, m_texture->palette);
    }

    void Write(const T_RASTER* raster) const { memcpy(m_level, raster->data, std::min(Size(), raster->size)); }

private:
    T_TEXTURE* m_texture;
    uint8_t*   m_level;
    uint32_t   m_index = 0;
};

void CopyLowerLevels(T_TEXTURE* from, T_TEXTURE* to)
{
    cLevels levels(from);
    uint8_t* first = from->data;
    // Steps over the levels above the new largest: from 8 to 6 it passes those of 256 and 128.
    // What follows already is the new chain and is copied in one piece.
    for (uint32_t level = from->lastLevel; level > to->lastLevel; --level, levels.Next())
        first += levels.Size();
    memcpy(to->data, first, to->dataSize);
    if (to->palette)
        memcpy(to->palette, from->palette, GetPaletteSize(to->mode));
}

bool ResizeLevels(T_TEXTURE* from, T_TEXTURE* to)
{
    cLevels old(from), fresh(to);
    // Each new level comes from the old one at the same index, so levels that differ by more than
    // their size keep their content.
    for (uint32_t i = 0; i < to->levelCount; ++i, old.Next(), fresh.Next())
    {
        T_SCRATCH_RASTER raster;
        if (!old.Read(&raster))
            return false;
        ResizeRaster(&raster, nullptr, fresh.Width(), fresh.Height(), RESIZE_AVERAGE);
        fresh.Write(&raster);
    }
    return true;
}

bool ResizePaletteLevels(T_TEXTURE* from, T_TEXTURE* to)
{
    // All levels share one palette, so they are collected here first and quantised together at the
    // end.
    T_SCRATCH_RASTER chain[MOST_LEVELS];
    T_RASTER         records[MOST_LEVELS];
    cLevels          old(from), fresh(to);
    for (uint32_t i = 0; i < to->levelCount; ++i, old.Next(), fresh.Next())
    {
        // Averaged as colours: the mean of two palette indices would be some unrelated entry.
        if (!old.Read(&chain[i]) || !ConvertRaster(&chain[i], nullptr, MODE_ARGB_8888))
            return false;
        ResizeRaster(&chain[i], nullptr, fresh.Width(), fresh.Height(), RESIZE_AVERAGE);
        records[i] = chain[i];
    }
    return QuantiseMipChain(records, to->data, to->palette, to->levelCount) > 0;
}

T_BITMAP* OpenSourcePicture()
{
    if (!TextureReconversionSource)
    {
        ENGINE_FAULT("No source name defined for texture reconversion");
        return nullptr;
    }
    if (!PlainFileExists(TextureReconversionSource))
    {
        myprintf(1, "Could not load %s for resize", TextureReconversionSource);
        return nullptr;
    }
    return OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, TextureReconversionSource, RES_FULL_PATH);
}

bool BuildFromSourcePicture(T_TEXTURE* to)
{
    T_BITMAP* bitmap = OpenSourcePicture();
    if (!bitmap)
        return false;
    T_SCRATCH_RASTER picture;
    ConvertRaster(&bitmap->raster, &picture, MODE_ARGB_8888);
    RemoveResource(bitmap);

    cLevels fresh(to);
    // The picture shrinks from level to level, each made from the one before. An empty picture
    // ends the loop and makes the result false.
    for (uint32_t i = 0; i < to->levelCount && picture.data; ++i, fresh.Next())
    {
        T_SCRATCH_RASTER converted;
        ResizeRaster(&picture, nullptr, fresh.Width(), fresh.Height(), RESIZE_AVERAGE);
        ConvertRaster(&picture, &converted, to->mode);
        if (!converted.data)
            return false;
        fresh.Write(&converted);
    }
    return picture.data != nullptr;
}

bool FillResized(T_TEXTURE* from, T_TEXTURE* to, bool keepsLevels)
{
    if (!to->data)
        return false;
    // The mode is compared because LimitCompressedConversion may have changed it, and then the old
    // bytes don't fit.
    if (keepsLevels && to->mode == from->mode)
    {
        CopyLowerLevels(from, to);
        return true;
    }
    if (NeedsSourcePicture(from->mode))
        return BuildFromSourcePicture(to);
    return from->mode == MODE_P_8 ? ResizePaletteLevels(from, to) : ResizeLevels(from, to);
}

// The new texture's record: as the old one, with its larger side 2^last.
T_TEXTURE_INIT DescribeResized(const T_TEXTURE* texture, uint32_t last, bool keepsLevels)
{
    T_TEXTURE_INIT init = {};
    init.flags = texture->textureFlags;
    init.addressU = texture->addressU;
    init.addressV = texture->addressV;
    init.hotX = texture->hotX;
    init.hotY = texture->hotY;
    init.aspect = texture->aspect;
    init.mode = texture->mode;
    init.scale = TextureConversion.scale;
    init.lastLevel = last;
    // A negative aspect narrows the width, a positive one the height: with last = 8, -2 gives 64
    // by 256 and 2 gives 256 by 64.
    init.width = uint16_t((1u << last) >> std::max(-texture->aspect, 0));
    init.height = uint16_t((1u << last) >> std::max(texture->aspect, 0));

    uint32_t levels = texture->lastLevel + 1 - texture->firstLevel;
    // Kept levels end at the same smallest one, so dropping from 8 to 6 with first level 0 leaves
    // 7. Otherwise the number of levels stays.
    if (keepsLevels)
        levels = last + 1 - texture->firstLevel;
    LimitCompressedConversion(init.width, init.height, &init.mode, &levels);
    const uint32_t possible = GetPowerOfTwoExponent(std::min(init.width, init.height)) + 1;       // until the shorter side is 1
    // With sides of 256 and 64 only 7 levels are possible, so last = 8 gives a first level of 2.
    init.firstLevel = last + 1 - std::min(levels, possible);
    return init;
}
}

// Null when it can't be made.
static T_TEXTURE* MakeResized(T_TEXTURE* texture, uint32_t last)
{
    const cTexturePixels pixels(texture);
    // Missing pixels matter only if they would be used; some modes are built from the source
    // picture.
    if (!CanSaveTexture(texture) || (!pixels && !NeedsSourcePicture(texture->mode)))
        return nullptr;

    const bool     keepsLevels = pixels && last >= texture->firstLevel && last <= texture->lastLevel;
    T_TEXTURE_INIT init = DescribeResized(texture, last, keepsLevels);
    T_TEXTURE*     resized = NewLooseTexture(&init);
    if (!resized || FillResized(texture, resized, keepsLevels))
        return resized;
    FreeTexture(resized);
    return nullptr;
}

T_TEXTURE* ResizeTextureToMax(T_TEXTURE* texture, uint32_t size)
{
    T_TEXTURE* resized = MakeResized(texture, GetPowerOfTwoExponent(size));
    // The caller must go on with the returned pointer: it is the old texture after a failure, but
    // after a success the old one is gone.
    if (!resized)
        return texture;
    resized->levelCount = std::min(resized->levelCount, texture->levelCount);
    // Cuts are fractions of the sides and hold at any size. The swap hands them over, so deleting
    // the old texture doesn't take them along.
    std::swap(resized->cuts, texture->cuts);
    DeleteTexture(texture);
    return resized;
}
