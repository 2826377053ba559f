/*
 * Gets plain 32-bit pixels out of textures, makes new textures from such pixels and puts them into
 * the slots of materials. ConvertTexture joins the first two steps: ReadPixels, then MakeTexture,
 * then MakeLike for names and repeating. SetMaterialMap does the last one and brings the material,
 * the scene and its shadows up to date. The conversion settings are shared by the whole engine, so
 * they are borrowed for one call and put back at once. SaveNewMaps finally writes the pictures
 * that a saved scene would name in vain.
 */
#include "plugins/dovrik/scene/map_textures.h"

#include <cmath>
#include <cstring>
#include <utility>

#include "exec/exec.h"
#include "picasso/card_options.h"
#include "picasso/picasso.h"
#include "vision/file/material_maps.h"
#include "vision/file/scene_chunks.h"
#include "vision/vision.h"

// --- Pixels

uint32_t T_PIXELS::At(float u, float v) const
{
    const auto index = [](float place, uint32_t size)
    {
        // Only the fraction counts: 1.25 becomes 0.25, and -0.25 becomes 0.75, texel 192 of 256. A
        // tiny negative place can round to a fraction of exactly 1, which the limit brings back to
        // the last texel. The picture must not be empty.
        return std::min(static_cast<uint32_t>((place - std::floor(place)) * size), size - 1);
    };
    return colours[size_t{index(v, height)} * width + index(u, width)];
}

static T_PIXELS Unpack(const T_TEXTURE* texture)
{
    // Nothing to read for a texture that lives on the card alone. Cubes are left out too.
    if (!texture->data || texture->textureFlags & TEXTURE_CUBE)
        return {};

    T_PIXELS pixels = {texture->width, texture->height, std::vector<uint32_t>(size_t{texture->width} * texture->height)};
    if (IsCompressedMode(texture->mode))
    {
        DecompressDXT(texture->data, reinterpret_cast<uint8_t*>(pixels.colours.data()), texture->mode, pixels.width, pixels.height);
        return pixels;
    }

    T_RASTER level = {texture->data, texture->palette, GetMipLevelSize(texture->mode, pixels.width, pixels.height), texture->width,
                      texture->height, static_cast<uint16_t>(texture->mode)};
    T_RASTER full = {};
    ConvertRaster(&level, &full, MODE_ARGB_8888);
    // The conversion may have failed or given another format. Then the result is empty, and no
    // texels are copied from it.
    if (full.data && full.mode == MODE_ARGB_8888)
        memcpy(pixels.colours.data(), full.data, pixels.colours.size() * sizeof(uint32_t));
    else
        pixels = {};
    FreeRaster(&full);
    return pixels;
}

// The texture's file once more, with its pixels in memory. A picture is converted as it was for the texture.
static T_TEXTURE* OpenFileOf(const T_TEXTURE* texture)
{
    if (!texture->file.text || !FileExists(texture->file.text))
        return nullptr;
    const T_TEXTURE_CONVERSION others = TextureConversion;
    // The format and number of levels of the texture itself, so that a picture on disk is
    // converted to the same thing again.
    SetTextureConversionFormat(texture->mode);
    SetTextureConversionMipLevel(texture->levelCount);
    auto* stored = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, texture->file.text, RES_OWN_NAME | RES_FULL_PATH | RES_QUIET);
    TextureConversion = others;
    return stored;
}

// Full colours in memory may have been painted on; all else is better in the file.
T_PIXELS ReadPixels(const T_TEXTURE* texture)
{
    const bool hasFullColours = texture->data && texture->mode == MODE_ARGB_8888;
    T_TEXTURE* stored = hasFullColours ? nullptr : OpenFileOf(texture);
    // Without a readable file the texture itself is the last resort, and the result is empty if it
    // has no pixels in memory.
    if (!stored)
        return Unpack(texture);
    T_PIXELS pixels = Unpack(stored);
    RemoveResource(stored);
    return pixels;
}

// --- New textures

T_TEXTURE* MakeTexture(const T_PIXELS& pixels, const char* name, uint32_t mode, uint32_t levels)
{
    T_RASTER raster = {};
    // This also catches pixels that couldn't be read, so ConvertTexture can pass on what it got
    // unseen.
    if (pixels.colours.empty() || !HasRasterWriter(mode) || !AllocRaster(&raster, MODE_ARGB_8888, pixels.width, pixels.height))
        return nullptr;
    memcpy(raster.data, pixels.colours.data(), pixels.colours.size() * sizeof(uint32_t));

    const T_TEXTURE_CONVERSION others = TextureConversion;
    SetTextureConversionFormat(mode);
    SetTextureConversionMipLevel(levels);
    T_TEXTURE* texture = CreateTextureFromRaster(&raster, name, CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_FIT | CREATE_TEXTURE_ALPHA);
    TextureConversion = others;
    FreeRaster(&raster);
    if (!texture)
        return nullptr;

    // On the card and in memory: it may be painted on or saved.
    texture->flags = RES_OWN_NAME | RES_ACTIVATE | RES_ON_CARD;
    if (ActivateResource(texture))
        return texture;
    // A texture that can't be activated is no use to the caller, who gets null and has nothing to
    // release.
    RemoveResource(texture);
    return nullptr;
}

void MakeLike(T_TEXTURE* texture, const T_TEXTURE* other)
{
    texture->addressU = other->addressU;
    texture->addressV = other->addressV;
    // Adds the filters of the other texture but takes none away that this one has.
    texture->textureFlags |= other->textureFlags & (TEXTURE_LINEAR | TEXTURE_ANISOTROPIC);
    if (other->ownName.text)
        AllocString(&texture->ownName, other->ownName.text);
    // The file goes along because a painted shadow is written there again when it is saved.
    if (other->file.text)
        AllocString(&texture->file, other->file.text);
}

T_TEXTURE* ConvertTexture(const T_TEXTURE* texture, uint32_t mode, uint32_t levels)
{
    T_TEXTURE* converted = MakeTexture(ReadPixels(texture), texture->name, mode, levels);
    if (converted)
        MakeLike(converted, texture);
    return converted;
}

void NameSourcePicture(T_TEXTURE* texture, const std::string& name)
{
    AllocString(&texture->ownName, (ART_DRIVE + name + ".bmp").c_str());
}

// In a folder of the scene's name, and with that before its own: an open texture serves all that have its bare name.
static std::string NewMapName(const t_scene* scene, const T_TEXTURE* texture)
{
    std::string wanted = std::string(scene->name) + "\\" + scene->name + "_" + texture->name;
    // A scene "Town" and a texture "Wall.1" give "Town\Town_Wall_1". If that is taken,
    // "Town\Town_Wall_12" is tried next, then the same with 3 at its end.
    std::ranges::replace(wanted, '.', '_');
    std::string name = wanted;
    for (uint32_t number = 2; ResourceExists(&_PicassoBase->textures, name.c_str(), 0); ++number)
        name = wanted + std::to_string(number);
    return name;
}

static bool SaveMap(T_TEXTURE* texture, const std::string& path)
{
    // A texture without pixels in memory can't be written as it is, so its file is opened for the
    // purpose and closed again.
    T_TEXTURE* stored = texture->data ? nullptr : OpenFileOf(texture);
    const bool isSaved = SaveResourceAs(stored ? stored : texture, path.c_str());
    if (stored)
        RemoveResource(stored);
    return isSaved;
}

bool SaveNewMaps(const t_scene* scene)
{
    for (const T_MATERIAL* material : scene->materials)
    {
        for (uint32_t slot = 0; slot < MATERIAL_SLOTS; ++slot)
        {
            T_TEXTURE* texture = MapOf(material, slot);
            if (!texture || texture->textureFlags & TEXTURE_RENDER_TARGET)
                continue;
            // The new name stays with the texture, so the next save finds it on the art drive and
            // doesn't invent another.
            if (!IsOnArtDrive(TextOf(texture->ownName)))
                NameSourcePicture(texture, NewMapName(scene, texture));
            if (const std::string path = PathOfMissingMap(texture->ownName.text); !path.empty() && !SaveMap(texture, path))
            {
                myprintf(0, "%s can't be written", path.c_str());
                // Stops at the first failure. Maps that were written before it stay on the disk.
                return false;
            }
        }
    }
    return true;
}

// --- Into a material

T_TEXTURE* MapOf(const T_MATERIAL* material, uint32_t slot)
{
    const bool isLookup = slot == SLOT_SPECULAR || slot == SLOT_SHININESS;
    return isLookup || material->slots[slot] == _VisionBase.whiteTexture ? nullptr : material->slots[slot];
}

bool CanChangeMap(const T_MATERIAL* material, uint32_t slot)
{
    return slot != SLOT_SPECULAR && slot != SLOT_SHININESS && !(slot == SLOT_DIFFUSE && material->bank);
}

void SetMaterialMap(t_scene* scene, T_MATERIAL* material, uint32_t slot, T_TEXTURE* texture)
{
    T_TEXTURE* const before = std::exchange(material->slots[slot], texture);
    SetFlagsFromCondition(&material->loadedSlots, texture != nullptr, 1u << slot);

    // As the loader leaves it: bumps, reflexions and shadows lie on a picture.
    if (!material->slots[SLOT_DIFFUSE])
        material->slots[SLOT_DIFFUSE] = UseWhiteTexture();
    ResetMaterialStages(material);
    SetMatMixFactor(material);
    UpdateMaterialStages(material);
    if (scene)
    {
        UpdateMaterialInScene(scene, material, UPDATE_ALL);
        RenewShadowNodes(scene);        // boxes and the shadows under trucks show maps too
    }
    // Last of all, when the material, the scene and the shadow nodes have already been told of the
    // new texture.
    if (before)
        RemoveResource(before);
}

void WorldToolTexelColour(t_scene* scene, T_MATERIAL* material, float u, float v, uint32_t colour)
{
    T_TEXTURE* texture = MapOf(material, SLOT_DIFFUSE);
    if (!texture || !CanChangeMap(material, SLOT_DIFFUSE))
        return;
    // Happens at most once a texture: the converted one has full colours in memory, and further
    // strokes go straight into it. SetMaterialMap gives back the old one, so only the new pointer
    // may be used after it.
    if (!texture->data || texture->mode != MODE_ARGB_8888)
    {
        texture = ConvertTexture(texture, MODE_ARGB_8888, texture->levelCount);
        if (!texture)
            return;
        SetMaterialMap(scene, material, SLOT_DIFFUSE, texture);
    }
    // Alpha lies in the top byte but goes in last: 0x80FF4000 is passed as 255, 64, 0, 128.
    SetTexelColour(texture, u, v, colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF, colour >> 24);
    UploadTextureLevels(texture);
}
