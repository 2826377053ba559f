// Putting a skin on a model.
#include <algorithm>
#include <string>
#include <vector>

#include "exec/exec.h"
#include "game/skin/skin_internal.h"
#include "game/system/game_system.h"
#include "host/files/files.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture_convert.h"
#include "vision/scene/material.h"

namespace
{
constexpr float    AMBIENT_SHARE = 0.1f;        // of the paint's colour
// Level 25 gives 100 percent. The highest, 255, gives 1020, which fits the 16 bits of
// specularLevel.
constexpr uint16_t LEVEL_UNIT    = 4;           // percent of highlight for each step of a layer's level
// Without RES_SHARE, which OpenSkinPicture adds for baked pictures; an artist's source is opened
// without it.
constexpr uint32_t PICTURE_FLAGS = RES_OWN_NAME | RES_FULL_PATH | RES_ACTIVATE | RES_ON_CARD;

// Each once: those of the object's own levels of detail before its children's.
void CollectMaterials(t_object* object, std::vector<T_MATERIAL*>* materials)
{
    ApplyFuncToObjectAllLODVTList(object, [materials](const t_vt* table)
    {
        if (std::ranges::find(*materials, table->material) == materials->end())
            materials->push_back(table->material);
    });
    // The same vector goes down the tree, so a material that parent and child share is still
    // listed once.
    for (t_object* child : ChildrenOf(object))
        CollectMaterials(child, materials);
}

std::vector<T_MATERIAL*> MaterialsOf(t_object* model)
{
    std::vector<T_MATERIAL*> materials;
    CollectMaterials(model, &materials);
    return materials;
}

// Each slot holds a use of its texture, while the stages are switched without counting. If two
// slots had the old texture, the new one gains two uses and the old one loses two. "old" may be
// gone after that, and is then compared as a pointer but not read. The caller makes sure that the
// two textures differ.
bool ExchangeTexture(T_MATERIAL* material, T_TEXTURE* old, T_TEXTURE* texture)
{
    bool changed = false;
    std::ranges::replace(material->stages, old, texture);
    for (T_TEXTURE*& slot : material->slots)
    {
        if (slot != old)
            continue;
        slot = texture;
        ++texture->useCount;
        RemoveResource(old);
        changed = true;
    }
    return changed;
}

// Changes what the bits in "properties" name and leaves the model's own values elsewhere.
// CalcMaterialColours comes last because it works from the fields set here.
void PaintMaterial(T_MATERIAL* material, const T_SKIN_LAYER& layer, uint32_t properties)
{
    T_FCOLOUR paint;
    IntToFColour(layer.firstColour, &paint);
    if (properties & SKIN_AMBIENT)
        material->ambient = {paint.r * AMBIENT_SHARE, paint.g * AMBIENT_SHARE, paint.b * AMBIENT_SHARE, 1.0f};
    if (properties & SKIN_DIFFUSE)
        material->diffuse = paint;
    if (properties & SKIN_SPECULAR)
        IntToFColour(layer.secondColour, &material->specular);
    if (properties & SKIN_OPACITY)
        material->opacity = layer.opacity;
    if (properties & SKIN_SHININESS)
    {
        material->glossiness    = layer.shininess;
        material->specularLevel = static_cast<uint16_t>(layer.shininess_level * LEVEL_UNIT);
    }
    // The default of 50 gives about 0.2. The highest, 255, stays just below 1.
    if (properties & SKIN_REFLEXION)
        material->mixFactor = layer.env_strength / 256.0f;
    CalcMaterialColours(material);
}

// An artist's picture in "Creation\Textures" becomes the baked one at its first use, and whenever another has come there, though a copied
// one may keep an old date. Null when the baked one is up to date.
T_TEXTURE* BakeFromSource(const char* picture, const std::string& target)
{
    std::string bareName = picture;
    // The copy gives StripExt a buffer of sufficient length. The string keeps its old length
    // afterwards, so c_str() below is needed to end it at the new terminator: "a.tex" leads to
    // "a.tga".
    StripExt(bareName.data(), picture);
    const std::string source = std::string(Game_GetFolder("Creation\\Textures")) + bareName.c_str() + ".tga";
    T_FILE_INFO       painted, baked;
    // No source, or a baked picture that arrived later, means nothing to do. Equal times bake
    // again.
    if (!GetFileInfo(source.c_str(), &painted) || (GetFileInfo(target.c_str(), &baked) && baked.arrived > painted.arrived))
        return nullptr;

    // The settings have to be in place before the picture is opened and saved.
    SetTextureConversionFormat(MODE_DXT5);
    SetTextureConversionMipLevel(BAKED_LEVELS);
    auto* texture = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, source.c_str(), PICTURE_FLAGS);
    // A failed save is logged and the texture is still used. The baked file then stays missing or
    // older, so the next use tries again.
    if (texture && !SaveResourceAs(texture, target.c_str()))
        myprintf(1, "Could not save the skin's picture %s", target.c_str());
    return texture;
}

// One use of it; null when there is none.
T_TEXTURE* OpenSkinPicture(const T_SKIN_ENTRY* entry)
{
    // A received picture goes before a file. The added use belongs to the caller, who gives it
    // back with RemoveResource like that of an opened one.
    if (entry->received)
    {
        ++entry->received->useCount;
        return entry->received;
    }
    const char* picture = TextOf(entry->picture);
    if (!*picture)
    {
        // Without a picture the body gets a plain texture in the first layer's colour, or the
        // default white if there are no layers. It is opaque whatever the colour's alpha says.
        const uint32_t colour = entry->layer_count > 0 ? entry->layers[0].firstColour : T_SKIN_LAYER{}.firstColour;
        return CreateTextureFromColour(MODE_ARGB_8888, colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF, 0xFF);
    }
    const std::string path = std::string(Game_GetFolder("Resources\\Textures\\Skins")) + picture;
    // Returns the fresh picture if one was baked, and null if there is neither that nor a baked
    // file.
    if (T_TEXTURE* painted = BakeFromSource(picture, path); painted || !FileExists(path.c_str()))
        return painted;
    const cTextureSizeLimit limit;
    return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), PICTURE_FLAGS | RES_SHARE | RES_CARD_ONLY);
}
}

// Ignores case and takes the first match in the order of CollectMaterials, so the object's own
// materials win over those of its children.
T_MATERIAL* FindModelMaterial(t_object* model, const char* name)
{
    for (T_MATERIAL* material : MaterialsOf(model))
        if (CompareNoCase(material->name, name) == 0)
            return material;
    return nullptr;
}

uint32_t ReplaceModelTexture(t_object* model, const char* materialName, T_TEXTURE* texture)
{
    const T_MATERIAL* named = FindModelMaterial(model, materialName);
    // Read before the loop, which overwrites this slot. The old texture, not the name, then
    // selects what changes: other materials with the same texture follow, such as those of other
    // levels of detail.
    T_TEXTURE*        old   = named ? named->slots[SLOT_DIFFUSE] : nullptr;
    // The same texture again is no change; without this test ExchangeTexture would count it as
    // one.
    if (!old || old == texture)
        return 0;

    uint32_t changed = 0;
    for (T_MATERIAL* material : MaterialsOf(model))
    {
        if (!ExchangeTexture(material, old, texture))
            continue;
        UpdateMaterialInObject(model, material, UPDATE_PARAMETERS);
        ++changed;
    }
    return changed;
}

uint32_t SetBodySkinTexture(t_object* model, T_TEXTURE* texture)
{
    return ReplaceModelTexture(model, "body", texture);
}

void ApplySkinColours(const T_VEHICLE_SKINS* set, t_object* model, const T_SKIN_LAYER* layers, uint32_t count)
{
    // Also keeps count - 1 below from wrapping round.
    if (count == 0)
        return;
    for (const T_SKIN_MATERIAL* binding : set->bindings)
    {
        T_MATERIAL* material = FindModelMaterial(model, binding->name);
        if (!material)
            continue;
        // A binding beyond the last layer uses the last: layer 5 of a skin with two layers takes
        // index 1.
        PaintMaterial(material, layers[std::min(static_cast<uint32_t>(binding->layer), count - 1)], binding->properties);
        UpdateMaterialInObject(model, material, UPDATE_PARAMETERS);
    }
}

void ApplySkinToModel(const T_VEHICLE_SKINS* set, t_object* model, const T_SKIN_ENTRY* entry)
{
    if (T_TEXTURE* picture = OpenSkinPicture(entry))
    {
        SetBodySkinTexture(model, picture);
        // Gives back the use from OpenSkinPicture. The materials have taken their own by now, and
        // a picture that found no material is let go here.
        RemoveResource(picture);
    }
    // Also when no picture could be opened, so that the model still gets its colours.
    ApplySkinColours(set, model, entry->layers, entry->layer_count);
}

void ApplyNamedSkin(const T_VEHICLE_SKINS* set, t_object* model, const char* skinName)
{
    // Without a set, a name or a matching entry the model stays as it is.
    if (const t_Node* entry = set && skinName ? FindNode(set->entries.head, skinName) : nullptr)
        ApplySkinToModel(set, model, static_cast<const T_SKIN_ENTRY*>(entry));
}
