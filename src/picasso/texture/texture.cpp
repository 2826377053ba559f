// Texture records: their levels, sizes, cuts and resource type.
#include "picasso/texture/texture.h"

#include <algorithm>
#include <bit>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/dxt.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture_convert.h"
#include "picasso/texture/texture_internal.h"

namespace
{
// Keeps the books for a texture record: the bytes of its mip chain, the memory it owns and the
// life of its card copy. InitTextureFromRecord has to resolve the mode and let CalcTextureSize
// work out dataSize before it can allocate. Named textures reach these functions through
// TextureResourceHandler, loose ones through NewLooseTexture. ActivateTexture and
// DeactivateTexture share the card pointer, whose state decides what a failed download does to the
// list. InitTextureSystem must run before AddTextureImageFormats, which adds to the type
// registered there.
constexpr uint32_t LARGEST_EXPONENT = 13;
constexpr uint32_t CUT_TABLE_STEP = 4;
constexpr uint16_t TEXTURE_ERROR = 4;           // left in ExecFileError when the card refuses a texture

// A side halves from level to level. One that reaches 0 ends the picture.
uint64_t CalcChainSize(uint32_t mode, uint32_t width, uint32_t height, uint32_t levels)
{
    // Sums in 64 bits so that CalcTextureSize can see a total past 32 bits. 64 by 16 with 3 levels
    // at 4 bytes a pixel: 4096 + 1024 + 256 = 5376.
    uint64_t bytes = 0;
    for (; levels; --levels, width /= 2, height /= 2)
        bytes += GetMipLevelSize(mode, width, height);
    return bytes;
}

void SetSizeFromLevels(T_TEXTURE* texture)
{
    // lastLevel 8 with aspect 2 gives 256 by 64, with aspect -1 128 by 256. ASPECT_ANY_SIZE must
    // not get here: -4 would be taken for a ratio of 1 to 16.
    const uint32_t side = 1u << texture->lastLevel;
    texture->width = uint16_t(side >> std::max(-texture->aspect, 0));
    texture->height = uint16_t(side >> std::max(texture->aspect, 0));
}
}

// --- Sizes

uint32_t GetPowerOfTwoExponent(uint32_t value)
{
    // Rounds up: 256 gives 8, 257 gives 9. 0 has to be caught first, since 0 - 1 wraps and would
    // come out as 13. Above 8192 the result stays 13, so 2^n is then smaller than the value.
    return value > 1 ? std::min<uint32_t>(std::bit_width(value - 1), LARGEST_EXPONENT) : 0;
}

int32_t GetAspectExponent(uint32_t width, uint32_t height)
{
    const uint32_t larger = std::max(width, height), smaller = std::min(width, height);
    for (int32_t i = 0; i <= int32_t(LARGEST_EXPONENT); ++i)
    {
        // 1024 by 256 matches at i = 2; 256 by 1024 gives -2. Sides without such a ratio leave the
        // loop and count as square.
        if (larger >> i == smaller)
            return width >= height ? i : -i;
    }
    return 0;
}

void CalcMipLevels(T_TEXTURE_INIT* init, uint32_t width, uint32_t height, uint32_t levels)
{
    // The sides are stored for powers of two as well: 16 by 256 has aspect -4, the same number as
    // ASPECT_ANY_SIZE, and CalcTextureSize then relies on them.
    init->width = uint16_t(width);
    init->height = uint16_t(height);
    if (!std::has_single_bit(width) || !std::has_single_bit(height))
    {
        // Levels are numbered from 0 here, not by exponent, but last + 1 - first is still their
        // count. levels must be at least 1, or lastLevel wraps.
        init->aspect = ASPECT_ANY_SIZE;
        init->lastLevel = levels - 1;
        init->firstLevel = 0;
        return;
    }
    init->aspect = GetAspectExponent(width, height);
    init->lastLevel = GetPowerOfTwoExponent(std::max(width, height));
    // 256 by 64 with 3 levels: lastLevel 8, firstLevel 6. Asking for more than the 9 levels that
    // exist stops at firstLevel 0 instead of wrapping below it.
    init->firstLevel = init->lastLevel + 1 - std::min(levels, init->lastLevel + 1);
}

uint32_t GetMipLevelSize(uint32_t mode, uint32_t width, uint32_t height)
{
    return mode == MODE_DXT1 ? uint32_t(GetDXTSize(mode, width, height)) : width * height * GetModeBytesPerPixel(mode);
}

uint32_t CalcMipRangeSize(uint32_t first, uint32_t last, int32_t aspect, uint32_t mode)
{
    // Catches a first level above the last, for which the unsigned count below would wrap.
    if (last + 1 <= first)
        return 0;
    const uint32_t side = 1u << last;
    return uint32_t(CalcChainSize(mode, side >> std::max(-aspect, 0), side >> std::max(aspect, 0), last + 1 - first));
}

uint32_t CalcTextureSize(T_TEXTURE* texture)
{
    if (texture->aspect != ASPECT_ANY_SIZE)
        SetSizeFromLevels(texture);
    const uint64_t face = CalcChainSize(texture->mode, texture->width, texture->height, texture->lastLevel + 1 - texture->firstLevel);
    // Needs textureFlags for the face count. A total past 32 bits is pinned at the maximum, since
    // cutting it off could leave a small size and a block too short for the levels.
    texture->dataSize = uint32_t(std::min<uint64_t>(face * FaceCount(texture->textureFlags), UINT32_MAX));
    return texture->dataSize;
}

uint32_t GetPaletteSize(uint32_t mode)
{
    switch (mode)
    {
    case MODE_YIQ_422:
    case MODE_AYIQ_8422: return 112;
    case MODE_P_8:
    case MODE_AP_88: return 1024;
    default: return 0;
    }
}

// --- The record

void InitTextureFromRecord(T_TEXTURE* texture, T_TEXTURE_INIT* init)
{
    // Written back to the caller's record, so a zeroed init comes back with ADDRESS_WRAP in both.
    init->addressU = std::max<uint8_t>(init->addressU, ADDRESS_WRAP);
    init->addressV = std::max<uint8_t>(init->addressV, ADDRESS_WRAP);
    texture->textureFlags = init->flags;
    texture->hotX = init->hotX;
    texture->hotY = init->hotY;
    texture->width = init->width;
    texture->height = init->height;
    texture->addressU = init->addressU;
    texture->addressV = init->addressV;
    texture->firstLevel = init->firstLevel;
    texture->lastLevel = init->lastLevel;
    texture->aspect = init->aspect;
    texture->mode = ResolveRasterMode(init->mode);
    texture->scale = init->scale;
    texture->levelCount = init->lastLevel + 1 - init->firstLevel;
    texture->data = init->data;
    texture->palette = init->palette;
    CalcTextureSize(texture);

    // What is drawn into a render target lies on the card alone.
    if (texture->data || texture->textureFlags & TEXTURE_RENDER_TARGET)
        return;
    // Pixels handed in by the caller skip the palette as well, so an indexed texture with its own
    // data has to bring its palette.
    texture->data = static_cast<uint8_t*>(AllocMem(texture->dataSize));
    if (const uint32_t paletteSize = GetPaletteSize(texture->mode); paletteSize && !texture->palette)
        texture->palette = static_cast<uint32_t*>(AllocMem(paletteSize));
}

T_TEXTURE* NewLooseTexture(T_TEXTURE_INIT* init)
{
    auto* texture = AllocRecord<T_TEXTURE>();
    if (!texture)
        return nullptr;
    // No handler creates this record, so its type and the caller's single use are set by hand.
    // data may still be null on return; NewPlannedTexture tests for that.
    texture->type = RESOURCE_TEXTURE;
    texture->useCount = 1;
    InitTextureFromRecord(texture, init);
    return texture;
}

void FreeTextureData(T_TEXTURE* texture)
{
    ForgetTexture(texture);
    if (texture->data)
        FreeMem(texture->data);
    if (texture->palette)
        FreeMem(texture->palette);
    texture->data = nullptr;
    texture->palette = nullptr;
    if (texture->cuts)
    {
        SubTable(texture->cuts);
        FreeMem(texture->cuts);
        texture->cuts = nullptr;
    }
    FreeString(&texture->ownName);
    FreeString(&texture->file);
}

void FreeTexture(t_Node* node)
{
    auto* texture = static_cast<T_TEXTURE*>(node);
    if (texture->succ)
        SubNode(texture);
    ReleaseCardTexture(texture->dataSize, texture->card);
    FreeTextureData(texture);
    FreeMem(texture);
}

void DeleteTexture(T_TEXTURE* texture)
{
    // The name lives outside the record and goes first, while the pointer to it can still be read.
    if (texture->nameSize)
        FreeMem(const_cast<char*>(texture->name));
    FreeTexture(texture);
}

// --- Cuts

void AddCutPosToTexture(T_TEXTURE* texture, const T_TEX_CUT* cut)
{
    if (!texture->cuts)
    {
        texture->cuts = AllocRecord<T_TABLE_OF<T_TEX_CUT>>();
        if (!texture->cuts)
            return;
        AddTable(texture->cuts, sizeof(T_TEX_CUT), 1);
    }
    AddTableEntryResize(texture->cuts, cut, CUT_TABLE_STEP);
}

// A table that never grew holds the one cut that tells the used part; cuts that were added make it larger.
const T_TEX_CUT* GetTextureSizeCut(const T_TEXTURE* texture)
{
    return texture->cuts && texture->cuts->capacity == 1 ? reinterpret_cast<const T_TEX_CUT*>(texture->cuts->data) : nullptr;
}

void SetTextureSizeCut(T_TEXTURE* texture, const T_TEX_CUT& cut)
{
    auto* table = AllocRecord<T_TABLE_OF<T_TEX_CUT>>();
    if (!table)
        return;
    AddTable(table, sizeof(T_TEX_CUT), 1);
    if (table->data)
        *reinterpret_cast<T_TEX_CUT*>(table->data) = cut;
    texture->cuts = table;
}

void GetTextureDrawSize(const T_TEXTURE* texture, uint32_t* width, uint32_t* height)
{
    // A u1 of 0.78125 on a width of 128 gives 100. Adding 0.5 rounds to the nearest pixel, where
    // the cast alone would drop the fraction.
    const T_TEX_CUT* cut = GetTextureSizeCut(texture);
    *width = cut ? uint32_t(cut->u1 * texture->width + 0.5f) : texture->width;
    *height = cut ? uint32_t(cut->v1 * texture->height + 0.5f) : texture->height;
}

// --- The resource type

namespace
{
// A texture that can't get to the card on its way into the list doesn't stay there.
uintptr_t ActivateTexture(T_TEXTURE* texture)
{
    if (texture->flags & RES_ON_CARD)
    {
        // Taken before DownloadTexture's result overwrites card. Only a first download that fails
        // drops the texture from its list; one that fails after DeactivateTexture leaves it there.
        const bool isNew = !texture->card;
        CalcTextureSize(texture);
        texture->scale = TextureConversion.scale;
        texture->card = DownloadTexture(texture);
        if (!HasCardTexture(texture->card))
        {
            ExecFileError = TEXTURE_ERROR;
            if (isNew && texture->succ)
                RemoveResource(texture);
            return 0;
        }
        UploadTextureLevels(texture);
        // Only after the upload, which takes its pixels from this memory.
        if (texture->flags & RES_CARD_ONLY && texture->data)
        {
            FreeMem(texture->data);
            texture->data = nullptr;
        }
    }
    texture->alphaInUse = (texture->textureFlags & TEXTURE_ALPHA) != 0;
    return 1;
}

void DeactivateTexture(T_TEXTURE* texture)
{
    ReleaseCardTexture(texture->dataSize, texture->card);
    // Not null: ActivateTexture would take null for a first download and drop the texture from its
    // list if that failed.
    texture->card = NO_CARD_TEXTURE;
}

uintptr_t TextureResourceHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    // The cast holds only for commands about an existing texture. For HANDLER_INIT value is the
    // init record, for RESOURCE_COMMAND_OPEN a path.
    auto* texture = reinterpret_cast<T_TEXTURE*>(args->value);
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_TEXTURE>());
    case HANDLER_KILL:
        SubResourceList(&_PicassoBase->textures, 0);
        return 0;
    case HANDLER_INIT:
        InitTextureFromRecord(reinterpret_cast<T_TEXTURE*>(args->object), reinterpret_cast<T_TEXTURE_INIT*>(args->value));
        return args->object;
    case RESOURCE_COMMAND_FREE:
        FreeTextureData(texture);
        FreeMem(texture);
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return reinterpret_cast<uintptr_t>(SaveResourceFormat(texture->name, RESOURCE_TEXTURE, texture));
    case RESOURCE_COMMAND_ACTIVATE:
        return ActivateTexture(texture);
    case RESOURCE_COMMAND_DEACTIVATE:
        DeactivateTexture(texture);
        return 1;
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(LoadResourceFormat(reinterpret_cast<const char*>(args->value), RESOURCE_TEXTURE));
    case RESOURCE_COMMAND_REOPEN:
        return reinterpret_cast<uintptr_t>(ReloadTexture(texture));
    default:
        return 0;
    }
}

void* TextureFormatCallback(const char* path, uint32_t command, void* data)
{
    if (command == RESOURCE_COMMAND_OPEN)
        return LoadTextureFile(path);
    return command == RESOURCE_COMMAND_SAVE && SaveTextureFile(static_cast<T_TEXTURE*>(data)) ? data : nullptr;
}

void* TextureImageFormatCallback(const char* path, uint32_t command, void* data)
{
    if (command == RESOURCE_COMMAND_OPEN)
        return LoadTextureFromImage(path);
    return command == RESOURCE_COMMAND_SAVE && SaveTextureAsImage(static_cast<T_TEXTURE*>(data)) ? data : nullptr;
}
}

void InitTextureSystem()
{
    constexpr uint32_t     TAG = 0x00544558;        // "TEX"
    const T_RESOURCEH_INIT init = {
        .type = RESOURCE_TEXTURE, .version = TEXTURE_FILE_VERSION, .tag = TAG, .command = TextureResourceHandler,
        .name = "Textures", .folder = "Resources\\Textures\\", .extension = ".tex", .priority = -17};
    NewResourceHandler(&init);

    ResetTextureConversion();
    SetConstantColour(COLOUR_WHITE);
    std::fill(std::begin(_PicassoBase->boundTextures), std::end(_PicassoBase->boundTextures), nullptr);
    AddResourceList(&_PicassoBase->textures, "Texture list", FreeTexture, RESOURCE_TEXTURE);
    AddResourceFormat(RESOURCE_TEXTURE, "tex", TextureFormatCallback);
}

void KillTextureSystem()
{
    DelResourceHandler(RESOURCE_TEXTURE);
}

void AddTextureImageFormats()
{
    // Takes the formats known at this moment, so bitmaps have to register theirs before the call.
    // Without a bitmap handler nothing is added.
    const T_RESOURCE_HANDLER* bitmaps = GetResourceHandler(RESOURCE_BITMAP);
    if (!bitmaps)
        return;
    for (const T_RESOURCE_FORMAT* format : bitmaps->formats)
        AddResourceFormat(RESOURCE_TEXTURE, format->name, TextureImageFormatCallback);
}
