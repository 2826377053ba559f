// Which textures a material binds, and how they are put together.
#include <algorithm>

#include "exec/memory/memory.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/normal_map.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture_convert.h"
#include "vision/render/vision_program.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

// Turns the textures in a material's slots into the stages that are bound, and into the combine,
// alpha and lighting parts of the mode word. SetMaterialTextureAndMode picks a combine as a slot
// is filled; UpdateMaterialStages then chooses alpha and highlights on top of it, and both finish
// with the program bits. Slots hold the uses of textures while stages merely point to them, so a
// texture must leave the stages before its use is given back. The choices depend on the shader
// level and the card's abilities, so they have to be made again when the level changes.
constexpr uint32_t WRAPS = VT_WRAP_S | VT_WRAP_T;
constexpr uint32_t DOT3_BIT = 0x20;         // of VT_DOT3 and VT_MULT
constexpr uint32_t NORMALIZE_MAP_SIZE = 128;
constexpr uint8_t  TEST_AMOUNT = 50;        // of the Opacity slot: below, the texture's alpha is tested

static bool HasBumpCombine(uint32_t mode)
{
    return (mode & VT_TEXTURE_MASK) == (VT_BUMP_ENV & VT_TEXTURE_MASK);
}

void SetTextureCombine(uint32_t* mode, uint32_t combine)
{
    *mode = (*mode & ~uint32_t{VT_COMBINE_MASK}) | combine;
}

static void SetStages(T_MATERIAL* material, uint32_t combine, uint32_t wraps, std::initializer_list<uint32_t> slots)
{
    SetTextureCombine(&material->mode, combine);
    material->mode = (material->mode & ~WRAPS) | wraps;
    // Stages past the list keep their old pointers, and an empty slot gives a null stage. With
    // Diffuse and Bump, stages 0 and 1 are written and the count is 2.
    material->stageCount = static_cast<uint8_t>(slots.size());
    T_TEXTURE** stage = material->stages;
    for (const uint32_t slot : slots)
        *stage++ = material->slots[slot];
}

static void SetReflexionStages(T_MATERIAL* material)
{
    // Callers have made sure that the reflexion slot is filled; its flags are read below to leave
    // wrapping off for cube maps.
    SetTextureProgramVariant(material->slots[SLOT_REFLEXION]);
    if (material->slots[SLOT_BUMP])
        SetStages(material, VT_BUMP_ENV, VT_WRAP_S, {SLOT_DIFFUSE, SLOT_BUMP, SLOT_REFLEXION});
    else
        SetStages(material, VT_MIX, material->slots[SLOT_REFLEXION]->textureFlags & TEXTURE_CUBE ? 0 : WRAPS,
                  {SLOT_DIFFUSE, SLOT_REFLEXION});
}

void SetMaterialTextureAndMode(T_MATERIAL* material, T_TEXTURE* texture, uint32_t slot)
{
    // The former pointer is overwritten without giving back its use, so a filled slot has to be
    // released first.
    material->slots[slot] = texture;
    if (texture)
    {
        material->loadedSlots |= 1u << slot;
        switch (slot)
        {
        case SLOT_DIFFUSE:
            material->stages[0] = texture;
            // A second or third stage means that a bump map or reflexion has already chosen the
            // combine, which a new picture must not undo.
            if (!material->stages[1] && !material->stages[2])
                SetStages(material, VT_TEX, 0, {SLOT_DIFFUSE});
            break;
        case SLOT_OPACITY:
            if (!material->slots[SLOT_DIFFUSE])
                SetStages(material, 0, 0, {});
            break;
        case SLOT_BUMP:
            // The bump combine is already in place, so exchanging the texture is enough.
            if (HasBumpCombine(material->mode))
                material->stages[1] = texture;
            else if (material->slots[SLOT_REFLEXION])
                SetReflexionStages(material);
            else if (_PicassoBase->shaderLevel > 0)     // without programs only reflexions show bumps
                SetStages(material, VT_DOT3, 0, {SLOT_DIFFUSE, SLOT_BUMP});
            break;
        case SLOT_REFLEXION:
            SetReflexionStages(material);
            break;
        default:
            SetStages(material, 0, 0, {});
            break;
        }
    }
    SetMaterialProgramBits(material);
}

void ResetMaterialStages(T_MATERIAL* material)
{
    std::fill(material->stages, std::end(material->stages), nullptr);
    SetStages(material, 0, 0, {});
    // The other slots are still filled while this runs. With picture, bump map and reflexion, the
    // picture sets VT_TEX first, and the bump map then finds the reflexion and goes straight to
    // VT_BUMP_ENV.
    for (const uint32_t slot : {SLOT_DIFFUSE, SLOT_BUMP, SLOT_REFLEXION})
        if (material->slots[slot])
            SetMaterialTextureAndMode(material, material->slots[slot], slot);
}

// What is left decides how the material is drawn.
void ReleaseMaterialTexture(T_MATERIAL* material, uint32_t slot)
{
    T_TEXTURE* texture = material->slots[slot];
    if (!texture)
        return;
    // The slot is emptied before the stages are rebuilt, or the texture would be bound again. Its
    // use goes last, when no stage points to it.
    material->slots[slot] = nullptr;
    material->loadedSlots &= ~(1u << slot);
    if (std::find(material->stages, std::end(material->stages), texture) != std::end(material->stages))
        ResetMaterialStages(material);
    RemoveResource(texture);
}

// --- Alpha

static uint32_t ChooseAlphaMode(T_MATERIAL* material)
{
    // A bump map takes precedence over the picture as the source of alpha.
    const T_TEXTURE* texture = material->slots[SLOT_BUMP] ? material->slots[SLOT_BUMP] : material->slots[SLOT_DIFFUSE];
    const bool       hasAlpha = texture && texture->textureFlags & TEXTURE_ALPHA;
    if (material->opacity == 255 && !material->slots[SLOT_OPACITY])
        return material->slots[SLOT_DIFFUSE] && hasAlpha ? uint32_t{VT_ONE_TEXTURE_SET} : 0;
    if (!texture)
        return VT_ITER_ALPHA;
    // An opacity of 255 at this point means that the Opacity slot is filled, as the other case has
    // returned above. An amount of 30 gives the test, 50 does not.
    if (material->opacity == 255 && material->amounts[SLOT_OPACITY] < TEST_AMOUNT)
        return VT_TEST_AND_BLEND;
    if (material->opacity == 255 && texture->textureFlags & TEXTURE_ALPHA_MASK)
    {
        // Another call finds 50, which is not below TEST_AMOUNT, and gets here again by the
        // texture's flag, so the result is stable.
        material->amounts[SLOT_OPACITY] = TEST_AMOUNT;
        return VT_TEST_AND_BLEND;
    }
    return hasAlpha ? VT_TEX_ALPHA : VT_ITER_ALPHA;
}

static void SelectMaterialAlphaMode(T_MATERIAL* material)
{
    uint32_t alpha = ChooseAlphaMode(material);
    // Additive materials exchange the blend bit for the add bit; modes without blending pass
    // unchanged.
    if (alpha & VT_BLEND && material->additive == 1)
        alpha = (alpha & ~uint32_t{VT_BLEND}) | VT_ADD;
    material->mode = (material->mode & ~uint32_t{VT_ALPHA_MASK}) | alpha;
}

// --- Highlights. Level 1 reads them from lookup textures, the other levels work them out.

static void AddNormalizeMap(T_MATERIAL* material)
{
    if (!material->slots[SLOT_SPECULAR])
    {
        // The map is shared by name, one use for each material that takes it, and made when the
        // first one asks.
        auto* map = static_cast<T_TEXTURE*>(FindNode(_PicassoBase->textures.head, "NormalizeMap"));
        if (map)
            ++map->useCount;
        material->slots[SLOT_SPECULAR] = map ? map : CreateNormalizationCubeMap(NORMALIZE_MAP_SIZE);
    }
    material->stages[2] = material->slots[SLOT_SPECULAR];
}

static void AddLookupTexture(T_MATERIAL* material)
{
    if (!material->slots[SLOT_SHININESS])
        BuildMaterialLookupTexture(material);
    material->stageCount = MATERIAL_STAGES;
}

static void SetHighlightStages(T_MATERIAL* material)
{
    const uint32_t caps = GetDisplayCapsFlags();
    const bool     looksUp = _PicassoBase->shaderLevel == 1;
    // The tests run from bumps to plain pictures, and the first that fits settles the stages. The
    // lookup texture is kept at level 1 alone, since other levels compute the highlight and give
    // it back.
    if (material->mode & DOT3_BIT && caps & CAPS_DOT_PRODUCT)
    {
        if (looksUp)
            AddLookupTexture(material);
        else
            ReleaseMaterialTexture(material, SLOT_SHININESS);
        return;
    }
    if (HasBumpCombine(material->mode) && caps & CAPS_BUMP_MAP)
    {
        SetStages(material, VT_BUMP_ENV, VT_WRAP_S, {SLOT_DIFFUSE, SLOT_BUMP, SLOT_REFLEXION});
        return;
    }
    // A reflexion without bumps keeps the stages chosen when its texture was set.
    if (material->slots[SLOT_REFLEXION])
        return;
    if (looksUp)
    {
        AddNormalizeMap(material);
        AddLookupTexture(material);
        return;
    }
    ReleaseMaterialTexture(material, SLOT_SPECULAR);
    ReleaseMaterialTexture(material, SLOT_SHININESS);
}

static void SetPlainStages(T_MATERIAL* material)
{
    // Concerns materials with a single picture. Once the count is 3, a further call leaves here
    // without taking another use.
    if (material->stageCount != 1)
        return;
    if (_PicassoBase->shaderLevel != 1)
    {
        ReleaseMaterialTexture(material, SLOT_SPECULAR);
        return;
    }
    AddNormalizeMap(material);
    // The count has to reach past stage 2, where the normalize map was put.
    material->stageCount = 3;
}

void UpdateMaterialStages(T_MATERIAL* material)
{
    constexpr uint32_t plainCombine = VT_TEXTURE_MASK | 1;
    SelectMaterialAlphaMode(material);
    // Cuts the combine back to its plain form before VT_SPECULAR_SHIFT is added further down, so
    // that repeated calls do not pile it up.
    if (material->mode & VT_COMBINE_MASK)
        SetTextureCombine(&material->mode, (material->mode & plainCombine) | 1);

    const T_FCOLOUR& specular = material->specular;
    // A level of 0 or a black specular colour both mean no highlight, and the material goes on as
    // VT_GOURAUD.
    const bool       shines = material->specularLevel != 0 && (specular.r != 0.0f || specular.g != 0.0f || specular.b != 0.0f);
    material->mode = (material->mode & ~uint32_t{VT_LIGHTING_MASK}) | (shines ? VT_SPECULAR : VT_GOURAUD);
    if (!shines)
    {
        SetPlainStages(material);
    }
    else if (material->mode & VT_COMBINE_MASK)
    {
        SetTextureCombine(&material->mode, (material->mode & VT_COMBINE_MASK) + VT_SPECULAR_SHIFT);
        SetHighlightStages(material);
    }
    SetMaterialProgramBits(material);
}

// --- Normal maps: unit vectors for fixed stages, slopes for programs

// Textures of a scene mostly live on the card alone.
static void ConvertBumpTexture(T_TEXTURE* texture, uint32_t mode)
{
    const bool isOnCard = !texture->data;
    // If the texture cannot be read back, it keeps its format.
    if (isOnCard && !ReadTextureToRaster(texture))
        return;
    ConvertNormalMapMode(texture, mode);
    if (!isOnCard || !texture->data)
        return;
    // This copy was read just for the conversion. Data that was in memory beforehand is kept.
    FreeMem(texture->data);
    texture->data = nullptr;
}

void AdaptBumpTextureFormat(T_MATERIAL* material)
{
    T_TEXTURE* bump = material->slots[SLOT_BUMP];
    if (!bump)
        return;
    const bool hasSlopes = bump->mode >= MODE_V8U8 && bump->mode <= MODE_X8L8V8U8;
    // Reflexions keep their slopes because VT_BUMP_ENV shifts coordinates by them. From level 2
    // on, unit vectors turn into MODE_X8L8V8U8 whatever slope format they once had.
    if (_PicassoBase->shaderLevel < 2 && !material->slots[SLOT_REFLEXION] && hasSlopes)
        ConvertBumpTexture(bump, MODE_AXYZ_8888);
    else if (_PicassoBase->shaderLevel >= 2 && bump->mode == MODE_AXYZ_8888)
        ConvertBumpTexture(bump, MODE_X8L8V8U8);
}

void AdaptSceneBumpTextures(t_scene* scene)
{
    // Materials may share a bump map. The first one converts it, and the next finds a mode that
    // needs no further change.
    for (T_MATERIAL* material : scene->materials)
        AdaptBumpTextureFormat(material);
}
