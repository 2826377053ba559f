// New and changed skins: into their vehicle's set, and onto the disk.
#include <algorithm>
#include <string>

#include "exec/exec.h"
#include "game/skin/skin_internal.h"
#include "game/skin/skin_library.h"

// Keeps as many of the old layers as fit.
static void ResizeLayers(T_SKIN_LAYER** layers, uint32_t* count, uint32_t newCount)
{
    T_SKIN_LAYER* resized = NewSkinLayers(newCount);
    // With a count of 0 nothing is copied to the null pointer, and the caller's count still
    // matches its layers.
    if (!resized)
        newCount = 0;
    // The copy has to come before the old layers are freed. From 3 layers to 2 the third is
    // dropped.
    std::copy_n(*layers, std::min(*count, newCount), resized);
    FreeSkinLayers(*layers);
    *layers = resized;
    *count  = newCount;
}

uint32_t FitSkinLayers(const T_VEHICLE_SKINS* set, T_SKIN* skin)
{
    // Unlike AddSkinEntry, this also cuts: a skin with 3 layers is left with 2 when the zones need
    // 2.
    const uint32_t needed = CountZoneLayers(set);
    if (skin->layer_count != needed)
        ResizeLayers(&skin->layers, &skin->layer_count, needed);
    return needed;
}

bool UpdateVehicleSkin(const char* vehicle, T_SKIN* skin, bool save)
{
    T_VEHICLE_SKINS* set = FindVehicleSkinSet(vehicle);
    if (!set)
        return false;
    FitSkinLayers(set, skin);
    T_SKIN_ENTRY* entry = FindVehicleSkin(vehicle, TextOf(skin->skin_name));
    // A new entry starts without colours of its own; they are copied in below.
    if (!entry && !(entry = AddSkinEntry(set, TextOf(skin->skin_name), nullptr, 0)))
        return false;
    // A shipped skin keeps the colours of its script.
    if (!entry->isShipped)
    {
        ResizeLayers(&entry->layers, &entry->layer_count, skin->layer_count);
        std::copy_n(skin->layers, entry->layer_count, entry->layers);
    }
    return !save || WriteSkinFile(skin);
}

T_SKIN* CreateSkinResource(const T_VEHICLE_SKINS* set, const char* skinName)
{
    // An unsafe name gives an empty path, and so null, before any resource is made.
    const std::string path = IsSafeSkinName(skinName) ? FindFreeSkinFileName(set->name) : "";
    auto* skin = path.empty() ? nullptr : static_cast<T_SKIN*>(CreateResource(GetSkinResources(), path.c_str(), nullptr, RES_FULL_PATH));
    if (!skin)
        return nullptr;
    // The name must be set before UpdateVehicleSkin, which finds or adds the entry by it.
    AllocString(&skin->skin_name, skinName);
    AllocString(&skin->bitmap_folder, TextOf(set->bitmap_folder));
    skin->dirty = true;
    UpdateVehicleSkin(set->name, skin, true);
    return skin;
}

T_SKIN_ENTRY* Game_DefaultSkin(const T_VEHICLE_SKINS* set)
{
    constexpr char name[] = "Red";
    // Only the entry is wanted, so the new skin's resource is given back at once. The second
    // search finds the entry, or gives null if none could be made.
    if (T_SKIN* skin = FindVehicleSkin(set->name, name) ? nullptr : CreateSkinResource(set, name))
        RemoveResource(skin);
    return FindVehicleSkin(set->name, name);
}
