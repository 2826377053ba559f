// Textures from pictures.
#include "picasso/texture/texture_convert.h"

#include <algorithm>
#include <cstring>

#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/normal_map.h"
#include "picasso/raster/palette.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/texture_internal.h"

// Turns a picture into a texture. CreateTextureFromRaster converts the raster to 32-bit colour,
// scans its alpha, plans faces, size and levels, fits the raster to the plan, allocates the
// texture and fills its levels while shrinking the same raster step by step. The steps share
// TextureConversion: LimitCompressedConversion may lower its mode and level count before
// PlanTexture reads them, and those changes outlast the call.
T_TEXTURE_CONVERSION TextureConversion;
const char*          TextureReconversionSource;

namespace
{
// 8192 down to 1 pixel makes 14 levels. PlanTexture stays at 13 or fewer, so its chains fit arrays
// of this length.
constexpr uint32_t MOST_LEVELS = 14;
constexpr uint32_t LARGEST_RATIO = 8;           // of the sides in fit mode
constexpr uint32_t BLOCK_SIDE = 4;              // of compressed modes, pixels
constexpr uint32_t DEFAULT_LIMIT = 8192;        // without a display, pixels

struct T_SIZE
{
    uint32_t width, height;
};

uint32_t LargestSide()
{
    return _PicassoBase->maxTextureSize ? _PicassoBase->maxTextureSize : DEFAULT_LIMIT;
}

uint32_t LargestAspect()
{
    uint32_t aspect = 0;
    GetDisplayInfo(INFO_MAX_TEXTURE_ASPECT, &aspect);
    return aspect ? aspect : DEFAULT_LIMIT;
}

uint32_t RoundDownToPowerOfTwo(uint32_t value)
{
    // 300 gives 512 and then 256, while 256 stays. 0 gives 0, so FitTextureSize raises its sides
    // to 1 first.
    const uint32_t up = 1u << GetPowerOfTwoExponent(value);
    return up > value ? up / 2 : up;
}

// --- Alpha

struct T_ALPHA_USE
{
    bool any;           // some pixel is not fully transparent
    bool partial;       // some pixel is neither transparent nor opaque
};

T_ALPHA_USE ScanAlpha(const T_RASTER* raster)
{
    T_ALPHA_USE     use = {};
    const uint32_t* colours = ColoursOf(raster);
    // The first half-transparent pixel settles both answers. A fully opaque picture has any set
    // and partial clear, just like one with only 0 and 255; a picture whose alpha is 0 throughout
    // has neither.
    for (size_t i = 0, count = PixelCount(raster); i < count && !use.partial; ++i)
    {
        const uint32_t alpha = colours[i] >> 24;
        use.any |= alpha > 0;
        use.partial = alpha > 0 && alpha < 255;
    }
    return use;
}

// --- Size

// One side as the card takes it: the next power of two, or the largest one that it can hold.
uint32_t CardSide(uint32_t side)
{
    // The limit need not be a power of two: 2500 rounds up to 4096, and under a limit of 3000 it
    // becomes 2048.
    const uint32_t up = 1u << GetPowerOfTwoExponent(side), limit = LargestSide();
    return up > limit ? RoundDownToPowerOfTwo(limit) : up;
}

// The part of the card's texture that the picture takes up.
T_SIZE LimitToCard(T_SIZE size)
{
    // Halves rather than clamps: 10000 under a limit of 4096 becomes 5000, then 2500. Neither side
    // may be 0, as both are divisors. The ratio loops only shrink the longer side, so the limits
    // kept by the first two still hold.
    const uint32_t side = LargestSide(), aspect = LargestAspect();
    while (size.width > side)
        size.width /= 2;
    while (size.height > side)
        size.height /= 2;
    while (size.width / size.height > aspect)
        size.width /= 2;
    while (size.height / size.width > aspect)
        size.height /= 2;
    return size;
}

// --- Levels

// All levels share one palette.
void FillPaletteLevels(T_TEXTURE* texture, T_RASTER* raster, uint32_t levels)
{
    T_SCRATCH_RASTER chain[MOST_LEVELS];
    for (uint32_t i = 0; i < levels; ++i)
    {
        if (i)
            ResizeRaster(raster, nullptr, std::max(raster->width / 2, 1), std::max(raster->height / 2, 1), RESIZE_AVERAGE);
        ConvertRaster(raster, &chain[i], MODE_ARGB_8888);
        if (!chain[i].data)
            return;
    }
    T_RASTER records[MOST_LEVELS];
    std::copy_n(chain, levels, records);
    QuantiseMipChain(records, texture->data, texture->palette, levels);
}

void FillLevels(T_TEXTURE* texture, T_RASTER* raster, uint32_t levels)
{
    const float scale = TextureConversion.scale;
    uint8_t*    out = texture->data;
    for (uint32_t i = 0; i < levels; ++i)
    {
        if (i)
        {
            ResizeRaster(raster, nullptr, std::max(raster->width / 2, 1), std::max(raster->height / 2, 1), RESIZE_AVERAGE);
            // The strength goes 1, 0.5, 0.25 from level to level. The setting is shared, so it is
            // put back after the loop.
            TextureConversion.scale /= 2;
        }
        T_SCRATCH_RASTER converted;
        const T_RASTER*  level = raster->mode != texture->mode && ConvertRaster(raster, &converted, texture->mode) ? &converted : raster;
        const uint32_t   size = GetMipLevelSize(texture->mode, raster->width, raster->height);
        if (level->mode == texture->mode)
            memcpy(out, level->data, std::min(size, level->size));
        // Advances even when a level couldn't be converted and was left out, which keeps the
        // following ones at their offsets.
        out += size;
    }
    TextureConversion.scale = scale;
}

T_TEXTURE* NewTexture(T_TEXTURE_INIT* init, const char* name, uint32_t flags)
{
    if (!(flags & CREATE_TEXTURE_RESOURCE))
        return NewLooseTexture(init);
    uint32_t options = RES_OWN_NAME | RES_ON_CARD;
    if (flags & CREATE_TEXTURE_CARD_ONLY)
        options |= RES_CARD_ONLY;
    return static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, init, options));
}

// --- Steps from picture to texture

struct T_TEXTURE_PLAN
{
    uint32_t faces;         // 6 for the picture of a cube, else 1
    T_SIZE   picture;       // the part of each face that it takes up
    T_SIZE   size;          // of a face
    uint32_t levels;
};

T_TEXTURE_PLAN PlanTexture(const T_RASTER* raster, uint32_t flags)
{
    T_TEXTURE_PLAN plan = {};
    plan.faces = raster->width == raster->height * 6 && !(flags & CREATE_TEXTURE_FLAT) ? 6 : 1;
    plan.picture = {raster->width / plan.faces, raster->height};
    if (flags & CREATE_TEXTURE_FIT)
        FitTextureSize(&plan.picture.width, &plan.picture.height);
    else
        plan.picture = LimitToCard(plan.picture);
    // 100 by 60 is planned as 128 by 64. In fit mode both sides are powers of two already and stay
    // as they are.
    plan.size = {CardSide(plan.picture.width), CardSide(plan.picture.height)};

    // Counts from the picture, not the padded size: a smaller side of 60 has exponent 6, so at
    // most 6 levels. A side of 1 gives 0, which is raised to one level.
    const uint32_t halvings = GetPowerOfTwoExponent(std::min(plan.picture.width, plan.picture.height));
    plan.levels = std::max(std::min(halvings, TextureConversion.levelsBuilt), 1u);
    return plan;
}

void FitRaster(T_RASTER* raster, const T_TEXTURE_PLAN& plan, uint32_t flags)
{
    // Faces of a cube meet at their edges: none can be padded.
    const bool isScaled = flags & CREATE_TEXTURE_FIT || plan.faces > 1 || plan.size.width < raster->width ||
                          plan.size.height < raster->height;
    // Placing the picture in the corner only works where there is room to pad; as soon as either
    // side shrinks, it is scaled.
    ResizeRaster(raster, nullptr, plan.size.width * plan.faces, plan.size.height, isScaled ? RESIZE_AVERAGE : RESIZE_CORNER);
}

// Null when there is no memory for its pixels.
T_TEXTURE* NewPlannedTexture(const T_TEXTURE_PLAN& plan, uint32_t mode, const char* name, uint32_t flags)
{
    T_TEXTURE_INIT init = {};
    CalcMipLevels(&init, plan.size.width, plan.size.height, plan.levels);
    if (plan.faces > 1)
        init.flags = TEXTURE_CUBE;
    // A mode that has no writer falls back to ARGB_8888, so later steps go by texture->mode and
    // not by the mode asked for.
    init.mode = HasRasterWriter(mode) ? mode : uint32_t{MODE_ARGB_8888};
    init.scale = TextureConversion.scale;
    T_TEXTURE* texture = NewTexture(&init, name, flags);
    if (texture && !texture->data)
    {
        DeleteTexture(texture);
        return nullptr;
    }
    return texture;
}
}

// --- Settings

void ResetTextureConversion()
{
    TextureConversion = {MODE_RGB_565, 8, 8, 1.0f, 0};
}

void SetTextureConversionFormat(uint32_t mode)
{
    TextureConversion.mode = mode;
}

void SetTextureConversionMipLevel(uint32_t levels)
{
    SetTextureConversionMipLevels(levels, levels);
}

void SetTextureConversionMipLevels(uint32_t built, uint32_t used)
{
    TextureConversion.levelsBuilt = built;
    TextureConversion.levelsUsed = used;
}

void SetTextureConversionScale(float scale)
{
    TextureConversion.scale = scale;
}

void SetConversionWrapFromTexture(const T_TEXTURE* texture)
{
    uint32_t flags = 0;
    if (texture->addressU == ADDRESS_WRAP)
        flags |= NORMAL_MAP_WRAP_X;
    if (texture->addressV == ADDRESS_WRAP)
        flags |= NORMAL_MAP_WRAP_Y;
    if (texture->addressU == ADDRESS_MIRROR)
        flags |= NORMAL_MAP_MIRROR_X;
    if (texture->addressV == ADDRESS_MIRROR)
        flags |= NORMAL_MAP_MIRROR_Y;
    TextureConversion.wrapFlags = flags;
}

// --- Limits

void FitTextureSize(uint32_t* width, uint32_t* height)
{
    // 300 by 20 becomes 256 by 16, then 128 by 16, since 256 is more than 8 times 16. Halving
    // keeps both sides powers of two.
    for (uint32_t* side : {width, height})
        *side = std::min(RoundDownToPowerOfTwo(std::max(*side, 1u)), RoundDownToPowerOfTwo(LargestSide()));
    while (*width > *height * LARGEST_RATIO)
        *width /= 2;
    while (*height > *width * LARGEST_RATIO)
        *height /= 2;
}

void LimitCompressedConversion(uint32_t width, uint32_t height, uint32_t* mode, uint32_t* levels)
{
    if (!IsCompressedMode(*mode))
        return;
    const uint32_t smaller = std::min(width, height);
    if (smaller < BLOCK_SIDE)
        *mode = MODE_ARGB_8888;
    // 64 by 16 with 5 levels: 16 >> 4 is 1 and 16 >> 3 is 2, both less than a block, so 3 levels
    // remain with a smallest side of 4.
    while (*levels > 1 && *mode != MODE_ARGB_8888 && smaller >> (*levels - 1) < BLOCK_SIDE)
        --*levels;
}

// --- The texture

T_TEXTURE* CreateTextureFromRaster(T_RASTER* raster, const char* name, uint32_t flags)
{
    ConvertRaster(raster, nullptr, MODE_ARGB_8888);
    if (!raster->data || raster->mode != MODE_ARGB_8888 || !raster->width || !raster->height)
        return nullptr;
    // Has to come before FitRaster: averaging 0 with 255 would make partial alpha and cost the
    // texture its TEXTURE_ALPHA_MASK.
    const T_ALPHA_USE alpha = flags & CREATE_TEXTURE_ALPHA ? ScanAlpha(raster) : T_ALPHA_USE{};
    LimitCompressedConversion(raster->width, raster->height, &TextureConversion.mode, &TextureConversion.levelsBuilt);
    const uint32_t mode = ResolveRasterMode(TextureConversion.mode);

    const T_TEXTURE_PLAN plan = PlanTexture(raster, flags);
    FitRaster(raster, plan, flags);
    // Done before the levels are built, so that their averaging picks up the new colours.
    if (flags & CREATE_TEXTURE_EDGES)
        ColourTransparentPixels(raster);
    T_TEXTURE* texture = NewPlannedTexture(plan, mode, name, flags);
    if (!texture)
        return nullptr;
    (texture->mode == MODE_P_8 ? FillPaletteLevels : FillLevels)(texture, raster, plan.levels);

    AllocString(&texture->ownName, name);
    // Only limits what the card gets: with 6 levels built and 3 used, data still holds all 6. A
    // setting of 0 counts as 1.
    texture->levelCount = std::min(std::max(TextureConversion.levelsUsed, 1u), plan.levels);
    if (alpha.any)
        texture->textureFlags |= TEXTURE_ALPHA;
    if (alpha.any && !alpha.partial)
        texture->textureFlags |= TEXTURE_ALPHA_MASK;
    return texture;
}
