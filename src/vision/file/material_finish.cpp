// What a material still needs when all its chunks are read.
#include <cmath>

#include "exec/memory/memory.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/file/material_maps.h"
#include "vision/file/scene_loader.h"
#include "vision/vision_base.h"

// Without a reflexion only the programs of level 2 show them.
static bool CanShowBumps(const T_MATERIAL* material)
{
    const uint32_t caps = GetDisplayCapsFlags();
    if (_PicassoBase->shaderLevel == 0)
        return false;
    if (material->loadedSlots & 1u << SLOT_REFLEXION)
        return caps & CAPS_BUMP_MAP;
    return caps & CAPS_DOT_PRODUCT && _PicassoBase->shaderLevel > 1;
}

// An empty name makes OpenMaps pass over the slot, so this has to run before it. At shader level 0
// the opacity map goes together with the bumps.
static void LeaveOutBumps(T_SCENE_LOADER& loader)
{
    const uint32_t slots = loader.material->loadedSlots;
    if (!(slots & 1u << SLOT_BUMP) || CanShowBumps(loader.material))
        return;
    loader.maps[SLOT_BUMP].name.clear();
    if (slots & 1u << SLOT_OPACITY && _PicassoBase->shaderLevel == 0)
        loader.maps[SLOT_OPACITY].name.clear();
}

static void OpenMaps(T_SCENE_LOADER& loader)
{
    T_MATERIAL* material = loader.material;
    for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
    {
        if (loader.maps[slot].name.empty())
            continue;
        OpenMaterialMap(loader, slot);
        ReportProgress(loader);
    }
    if (material->mode & VT_CHROMA)
        material->diffuse.r = material->diffuse.g = material->diffuse.b = 1.0f;
}

// The card has the pixels now.
static void FreePixels(const T_MATERIAL* material)
{
    for (T_TEXTURE* texture : material->slots)
    {
        // Without a copy on the card these pixels are the only ones, so they stay. A texture in
        // two slots is freed once, as the second visit finds null.
        if (!texture || !texture->data || !texture->card)
            continue;
        FreeMem(texture->data);
        texture->data = nullptr;
    }
}

// Maps are chosen first, then opened, then replaced by white where the diffuse slot stayed empty;
// the modes and colours are worked out last, from what the slots hold by then.
void FinishSceneMaterial(T_SCENE_LOADER& loader)
{
    T_MATERIAL* material = loader.material;
    // 0 becomes 255 and 255 becomes 0. A second call for the same material would turn it back.
    material->opacity = static_cast<uint8_t>(255 - material->opacity);      // the file has the transparency
    LeaveOutBumps(loader);
    if (loader.flags & SCENE_LOAD_TEXTURES)
        OpenMaps(loader);
    if (material->stageCount == 0 && !material->slots[SLOT_DIFFUSE])
        SetMaterialTextureAndMode(material, UseWhiteTexture(), SLOT_DIFFUSE);
    if (_PicassoBase->shaderLevel == 0 && !material->slots[SLOT_REFLEXION])
        ReleaseMaterialTexture(material, SLOT_BUMP);
    AdaptBumpTextureFormat(material);
    // Comes after the bump format is adapted, while the pixels are still there.
    FreePixels(material);

    constexpr float fixedFunctionLevel = 5.0f;
    // The root flattens high levels: 25 stays 25, 100 gives 50 and 400 gives 100. The cast cuts
    // off the fraction, so 2 gives 7.
    if (_PicassoBase->shaderLevel == 0)
        material->specularLevel = static_cast<uint16_t>(std::sqrt(static_cast<float>(material->specularLevel)) * fixedFunctionLevel);
    UpdateMaterialStages(material);
    if (PrimitiveOf(material->mode) == VT_WIRE_FRAME)
        material->mode &= ~uint32_t{VT_TRIANGLE};
    SetMatMixFactor(material);
    CalcMaterialColours(material);
}
