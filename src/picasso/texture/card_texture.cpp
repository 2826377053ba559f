// The card's copies of textures: made, filled and read back.
#include "picasso/texture/card_texture.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "picasso/display/device.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture_internal.h"

namespace
{
constexpr uint32_t BLOCK_SIDE = 4;      // of compressed modes, pixels

uint32_t FacesOf(const T_TEXTURE* texture)
{
    return FaceCount(texture->textureFlags);
}

// A picture in memory has no pixels for levels with a side that halved to nothing, in compressed modes to less than a block.
uint32_t CountLevels(const T_TEXTURE* texture)
{
    // Without pixels in memory nothing limits the levels but the texture's own count.
    if (!texture->data)
        return std::max(texture->levelCount, 1u);
    const uint32_t smallest = IsCompressedMode(texture->mode) ? BLOCK_SIDE : 1;
    // The bit width counts how often the shorter side can be halved, with the full size included.
    // For 64 by 16 pixels that is 5 levels, but in a compressed mode 16 / 4 = 4 blocks give 3. A
    // side shorter than a block gives 0, which the maximum below turns into 1.
    const uint32_t blocks = std::min(texture->width, texture->height) / smallest;
    return std::max(std::min<uint32_t>(texture->levelCount, std::bit_width(blocks)), 1u);
}

T_CARD_TEXTURE_INFO DescribeTexture(const T_TEXTURE* texture)
{
    T_CARD_TEXTURE_INFO info = {texture->width, texture->height, CountLevels(texture), D3DFormatFromRasterMode(texture->mode),
                                0, POOL_MANAGED, (texture->textureFlags & TEXTURE_CUBE) != 0};
    // The first match wins, so a depth format outranks the render target flag, and that one the
    // dynamic flag. A texture with none of them leaves early and stays in the managed pool.
    if (IsDepthFormat(info.format))
        info.usage = USAGE_DEPTH;
    else if (texture->textureFlags & TEXTURE_RENDER_TARGET)
        info.usage = USAGE_RENDER_TARGET;
    else if (texture->textureFlags & TEXTURE_DYNAMIC)
        info.usage = USAGE_DYNAMIC;
    else
        return info;

    info.pool = POOL_DEFAULT;
    // The card is asked to make the smaller levels itself, except for depth textures.
    if (info.levels > 1 && info.usage != USAGE_DEPTH)
        info.usage |= USAGE_AUTOMATIC_MIPS;
    return info;
}

// --- Pixels in another mode or size than the card takes

// The rows of one face in memory: of pixels, or of blocks.
struct T_ROWS
{
    uint32_t count;
    uint32_t bytes;         // of one
};

T_ROWS RowsOf(uint32_t mode, uint32_t width, uint32_t height)
{
    // Rounded up, so that a partial block counts as a row: a compressed height of 6 gives (6 + 3)
    // / 4 = 2 rows. The height must not be 0, since the count is the divisor below.
    const uint32_t count = IsCompressedMode(mode) ? (height + BLOCK_SIDE - 1) / BLOCK_SIDE : height;
    return {count, GetMipLevelSize(mode, width, height) / count};
}

// One level of one face as a raster of its own.
bool CopyLevel(const T_TEXTURE* texture, const uint8_t* level, uint32_t width, uint32_t height, uint32_t face, T_RASTER* out)
{
    if (!AllocRaster(out, texture->mode, width, height))
        return false;
    const T_ROWS rows = RowsOf(texture->mode, width, height);
    // In the texture, one row of every face comes before the next row of the first face. In a
    // cube, row 2 of face 3 thus begins 2 * 6 + 3 = 15 rows into the level, while the raster gets
    // its rows without gaps.
    for (uint32_t row = 0; row < rows.count; ++row)
        memcpy(out->data + size_t{row} * rows.bytes, level + (size_t{row} * FacesOf(texture) + face) * rows.bytes, rows.bytes);
    // The pixels are only indices, and the conversion to another mode needs the palette for their
    // colours.
    if (texture->mode == MODE_P_8)
        SetRasterPalette(out, texture->palette);
    return true;
}

// What ConvertForCard passes to its helpers. It owns the data until TakeConvertedPixels hands them
// to the texture.
struct T_CONVERSION
{
    uint8_t* data;              // of the new texture, as its levels follow each other
    uint32_t size;              // bytes
    uint32_t mode;
    bool     resize;
};

// Adds up the levels at the card's size, with no side below 1. For 8 by 4 pixels of 4 bytes and 4
// levels that is 32 + 8 + 2 + 1 = 43 pixels, or 172 bytes, and a cube takes this for each face.
uint32_t ConvertedSize(const T_CARD_TEXTURE_INFO& info, uint32_t mode)
{
    uint32_t bytes = 0;
    for (uint32_t level = 0; level < info.levels; ++level)
        bytes += GetMipLevelSize(mode, std::max(info.width >> level, 1u), std::max(info.height >> level, 1u));
    return bytes * (info.cube ? FaceCount(TEXTURE_CUBE) : 1);
}

// Fills one level of the new texture, all faces side by side.
bool ConvertLevel(const T_TEXTURE* texture, const uint8_t* source, uint32_t width, uint32_t height, const T_CONVERSION& to,
                  uint8_t* out, uint32_t newWidth, uint32_t newHeight)
{
    const uint32_t faces = FacesOf(texture);
    const T_ROWS   rows = RowsOf(to.mode, newWidth, newHeight);
    for (uint32_t face = 0; face < faces; ++face)
    {
        T_SCRATCH_RASTER raster;
        // The face is converted and resized as a copy, so a failure leaves the texture's own
        // pixels untouched.
        if (!CopyLevel(texture, source, width, height, face, &raster) ||
            (to.mode != texture->mode && !ConvertRaster(&raster, nullptr, to.mode)))
            return false;
        if (to.resize)
            ResizeRaster(&raster, nullptr, newWidth, newHeight, RESIZE_POINT);
        // Puts the faces side by side again, the reverse of CopyLevel.
        for (uint32_t row = 0; row < rows.count; ++row)
            memcpy(out + (size_t{row} * faces + face) * rows.bytes, raster.data + size_t{row} * rows.bytes, rows.bytes);
    }
    return true;
}

// The texture takes over the new pixels and what describes them.
void TakeConvertedPixels(T_TEXTURE* texture, const T_CARD_TEXTURE_INFO& info, const T_CONVERSION& to)
{
    // Only now may the old pixels go, as each level was converted from them.
    FreeMem(texture->data);
    texture->data = to.data;
    texture->dataSize = to.size;
    // A palette belongs to the old mode. When just the size has changed, the indices still need
    // it.
    if (texture->palette && to.mode != texture->mode)
    {
        FreeMem(texture->palette);
        texture->palette = nullptr;
    }

    // The level range and the aspect depend on the sides, so they are worked out anew to agree
    // with the new size.
    T_TEXTURE_INIT levels = {};
    CalcMipLevels(&levels, info.width, info.height, info.levels);
    texture->firstLevel = levels.firstLevel;
    texture->lastLevel = levels.lastLevel;
    texture->aspect = levels.aspect;
    texture->width = static_cast<uint16_t>(info.width);
    texture->height = static_cast<uint16_t>(info.height);
    texture->levelCount = info.levels;
    texture->mode = to.mode;
}

// Makes the texture's own pixels what the card takes.
bool ConvertForCard(T_TEXTURE* texture, const T_CARD_TEXTURE_INFO& info)
{
    myprintf(3, "Internally converting texture %s", TextOf(texture->ownName));
    T_CONVERSION to = {nullptr, 0, RasterModeFromD3DFormat(info.format), info.width != texture->width || info.height != texture->height};
    // With no pixels to convert, only the mode has to follow the card.
    if (!texture->data)
    {
        texture->mode = to.mode;
        return true;
    }

    to.size = ConvertedSize(info, to.mode);
    to.data = static_cast<uint8_t*>(AllocMemC(to.size));
    const uint8_t* source = texture->data;
    uint8_t*       out = to.data;
    // If the allocation failed, the loop doesn't start and the function answers false with the
    // texture unchanged.
    for (uint32_t level = 0; to.data && level < info.levels; ++level)
    {
        const uint32_t width = std::max(texture->width >> level, 1), height = std::max(texture->height >> level, 1);
        const uint32_t newWidth = std::max(info.width >> level, 1u), newHeight = std::max(info.height >> level, 1u);
        if (!ConvertLevel(texture, source, width, height, to, out, newWidth, newHeight))
        {
            FreeMem(to.data);
            return false;
        }
        // The two pointers advance by different amounts, since source follows the old size and
        // mode and out the new ones. Both pass over all faces of the level.
        source += GetMipLevelSize(texture->mode, width, height) * FacesOf(texture);
        out += GetMipLevelSize(to.mode, newWidth, newHeight) * FacesOf(texture);
    }
    if (to.data)
        TakeConvertedPixels(texture, info, to);
    return to.data != nullptr;
}

// Just tells the cause; DownloadTexture answers NO_CARD_TEXTURE in any case. Results not listed
// here pass without a message.
void ReportFailure(uint32_t result)
{
    switch (result)
    {
    case DEVICE_OUT_OF_MEMORY: ENGINE_FAULT("Out of mem"); break;
    case DEVICE_OUT_OF_VIDEO_MEMORY: ENGINE_FAULT("Out of video mem"); break;
    case DEVICE_INVALID_CALL: ENGINE_FAULT("Invalid call"); break;
    default: break;
    }
}

// --- Pixels to and from the card

// The pixels of a level's face within the texture's data, row by row.
struct T_LEVEL_ROWS
{
    uint8_t* pixels;
    uint32_t rowBytes;          // of one face
    uint32_t rows;              // of pixels, or of blocks in a compressed mode
    uint32_t stride;            // from row to row: all faces lie side by side
};

// Calls the function for each face of each level that lies wholly in the texture's data, until it answers false.
template <class Function>
bool ForEachLevel(const T_TEXTURE* texture, Function function)
{
    // Expects a texture with both data and a card texture, which CanUpload and ReadTextureToRaster
    // check beforehand.
    const uint32_t format = D3DFormatFromRasterMode(texture->mode), faces = FacesOf(texture);
    uint8_t*       level = texture->data;
    for (uint32_t index = 0; index < texture->levelCount; ++index)
    {
        const uint32_t width = std::max(texture->width >> index, 1), height = std::max(texture->height >> index, 1);
        const uint32_t rowBytes = CardRowBytes(format, width), rows = CardRowCount(format, height);
        const size_t   size = size_t{rowBytes} * rows * faces;
        // Data that end early are no failure: the levels that fit have been handled, and the
        // answer is still true.
        if (size > size_t(texture->data + texture->dataSize - level))
            break;
        for (uint32_t face = 0; face < faces; ++face)
        {
            const T_CARD_SURFACE surface = {SurfaceKind::Texture, texture->card, face, index};
            // Each face starts one face's row after the one before it, and the stride then skips
            // the rows of all the others.
            if (!function(surface, T_LEVEL_ROWS{level + face * rowBytes, rowBytes, rows, rowBytes * faces}))
                return false;
        }
        level += size;
    }
    return true;
}

// What is rendered on the card has no other source.
bool CanUpload(const T_TEXTURE* texture)
{
    return texture->data && HasCardTexture(texture->card) && !(texture->textureFlags & TEXTURE_RENDER_TARGET);
}

bool WriteLevel(const T_CARD_SURFACE& surface, const T_LEVEL_ROWS& source)
{
    T_LOCKED_PIXELS locked;
    if (Device().LockSurface(surface, nullptr, LOCK_DISCARD, &locked) != DEVICE_OK)
        return false;
    // Copied row by row because the card's pitch can be larger than the bytes of a row.
    for (uint32_t row = 0; row < source.rows; ++row)
        memcpy(locked.pixels + size_t{row} * locked.pitch, source.pixels + size_t{row} * source.stride, source.rowBytes);
    Device().UnlockSurface(surface);
    return true;
}

// The reverse of WriteLevel, and locked for reading only, so the card's pixels stay as they are.
bool ReadLevel(const T_CARD_SURFACE& surface, const T_LEVEL_ROWS& destination)
{
    T_LOCKED_PIXELS locked;
    if (Device().LockSurface(surface, nullptr, LOCK_READ_ONLY, &locked) != DEVICE_OK)
    {
        myprintf(0, "Could not lock rect");
        return false;
    }
    for (uint32_t row = 0; row < destination.rows; ++row)
        memcpy(destination.pixels + size_t{row} * destination.stride, locked.pixels + size_t{row} * locked.pitch, destination.rowBytes);
    Device().UnlockSurface(surface);
    return true;
}
}

// Makes the card's texture but neither fills it nor stores it in the texture. The caller has to
// set texture->card before UploadTextureLevels can do anything.
T_CARD_TEXTURE* DownloadTexture(T_TEXTURE* texture)
{
    if (!texture->width || !texture->height)
        return NO_CARD_TEXTURE;
    T_CARD_TEXTURE_INFO info = DescribeTexture(texture);
    // FitTexture changes its argument to what the card can take, so a copy of the wish is kept for
    // comparing. Only another format or size makes the pixels in memory unfit; a changed level
    // count alone needs no conversion.
    const T_CARD_TEXTURE_INFO wanted = info;
    Device().FitTexture(&info);
    if ((info.format != wanted.format || info.width != wanted.width || info.height != wanted.height) && !ConvertForCard(texture, info))
        return NO_CARD_TEXTURE;

    T_CARD_TEXTURE* card;
    const uint32_t  result = Device().CreateTexture(info, &card);
    if (result != DEVICE_OK)
    {
        ReportFailure(result);
        return NO_CARD_TEXTURE;
    }
    // Counted after a conversion, which may have changed dataSize. ReleaseCardTexture has to be
    // given this same size, or the count of video memory drifts.
    AddVideoMemory(VIDEO_TEXTURES, texture->dataSize);
    // From here on the texture's level count is the card's, and ForEachLevel goes by it.
    texture->levelCount = info.levels;
    texture->cardPool = info.pool;
    return card;
}

void ReleaseCardTexture(uint32_t dataSize, T_CARD_TEXTURE* texture)
{
    if (!HasCardTexture(texture))
        return;
    Device().ReleaseTexture(texture);
    SubVideoMemory(VIDEO_TEXTURES, dataSize);
}

void UploadTextureLevels(T_TEXTURE* texture)
{
    if (CanUpload(texture))
        ForEachLevel(texture, WriteLevel);
}

void UploadTextureRect(T_TEXTURE* texture, const T_RPOS* rectangle)
{
    const T_CARD_RECT rect = {uint32_t(rectangle->x), uint32_t(rectangle->y), uint32_t(rectangle->w), uint32_t(rectangle->h)};
    // The signs are tested on the original numbers, because a negative one turns huge as an
    // unsigned value. In a texture 32 pixels wide, x = 24 with w = 8 still fits, and w = 9 is
    // refused.
    const bool        inside = rectangle->x >= 0 && rectangle->y >= 0 && rectangle->w > 0 && rectangle->h > 0 &&
                        rect.x + rect.w <= texture->width && rect.y + rect.h <= texture->height;
    // Compressed modes store blocks, so single pixels can't be addressed by the offsets below.
    if (!inside || !CanUpload(texture) || IsCompressedMode(texture->mode))
        return;

    T_LOCKED_PIXELS      locked;
    const T_CARD_SURFACE surface = {SurfaceKind::Texture, texture->card, 0, 0};
    // Locked without LOCK_DISCARD, as the pixels around the rectangle must survive.
    if (Device().LockSurface(surface, &rect, 0, &locked) != DEVICE_OK)
        return;
    const uint32_t bytes = GetModeBytesPerPixel(texture->mode);
    for (uint32_t row = 0; row < rect.h; ++row)
    {
        // The source is the whole picture, while the locked pixels begin at the rectangle's
        // corner. At x = 4, y = 2 in a texture 64 wide with 4 bytes per pixel, the first row
        // starts at (2 * 64 + 4) * 4 = 528.
        const uint8_t* source = texture->data + (size_t{rect.y + row} * texture->width + rect.x) * bytes;
        memcpy(locked.pixels + size_t{row} * locked.pitch, source, size_t{rect.w} * bytes);
    }
    Device().UnlockSurface(surface);
}

bool ReadTextureToRaster(T_TEXTURE* texture)
{
    if (!HasCardTexture(texture->card) || IsCompressedMode(texture->mode))
        return false;
    // Remembers whether the buffer was allocated here. On success it stays with the texture; on
    // failure only such a buffer is freed, never pixels that the texture already had.
    uint8_t* made = nullptr;
    if (!texture->data)
        texture->data = made = static_cast<uint8_t*>(AllocMemC(CalcTextureSize(texture)));
    if (!texture->data)
        return false;
    if (ForEachLevel(texture, ReadLevel))
        return true;

    if (made)
    {
        FreeMem(made);
        texture->data = nullptr;
    }
    return false;
}

void GenerateTextureMipMaps(T_TEXTURE* texture)
{
    if (HasCardTexture(texture->card))
        Device().MakeMipLevels(texture->card);
}

// --- Environment maps are drawn face by face into textures; the layer counts the memory of one such set.

namespace
{
// Zero until SetEnvironmentMapSize is first called, so the first release there subtracts nothing.
uint32_t environmentSize;       // pixels
uint32_t environmentBytes;
}

void ReleaseEnvironmentMap()
{
    SubVideoMemory(VIDEO_FRAME_BUFFERS, environmentBytes);
    // Makes a second release harmless to the count. The size is kept, so that
    // RestoreEnvironmentMap can count the same set again.
    environmentBytes = 0;
}

void RestoreEnvironmentMap()
{
    constexpr uint32_t COLOUR_BYTES = 4;
    // One colour and one depth value per pixel: at size 256 with 4 bytes of depth, 65536 * 8 =
    // 524288 bytes. This overwrites the former number, so an earlier set has to be released first.
    environmentBytes = environmentSize * environmentSize * (GetModeBytesPerPixel(_PicassoBase->depthMode) + COLOUR_BYTES);
    AddVideoMemory(VIDEO_FRAME_BUFFERS, environmentBytes);
}

void SetEnvironmentMapSize(uint32_t size)
{
    if (size == environmentSize)
        return;
    // Takes off the old bytes before RestoreEnvironmentMap replaces their number with that of the
    // new size.
    ReleaseEnvironmentMap();
    environmentSize = size;
    RestoreEnvironmentMap();
}
