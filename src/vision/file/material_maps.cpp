/*
 * Turns the picture path that a scene gives for a map into a texture in the material's slot.
 * OpenMaterialMap checks the path and collects in a T_MAP the places where a converted texture may
 * lie; FindTexture tries them in turn and converts the picture when none serves; UseTexture puts
 * the result into the material. The conversion settings are shared by all conversions, so they
 * must be set just before a picture is opened. UpdateTexture replaces a stored texture by a new
 * conversion that keeps the old one's format and number of levels.
 */
#include "vision/file/material_maps.h"

#include <cstring>
#include <string>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_path.h"
#include "host/files/files.h"
#include "picasso/card_options.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/normal_map.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture_convert.h"
#include "vision/file/scene_chunks.h"
#include "vision/file/scene_loader.h"
#include "vision/vision_base.h"

namespace
{
constexpr uint32_t OPEN_BY_NAME = RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD;
// For complete paths; the flags above are for names that the resource system completes itself.
constexpr uint32_t OPEN_FILE = OPEN_BY_NAME | RES_FULL_PATH;

// One map on its way to a texture.
struct T_MAP
{
    T_SCENE_LOADER& loader;
    T_MATERIAL*     material;
    uint32_t        slot;
    uint16_t        tiling;
    std::string     source;         // the artist's picture
    std::string     name;           // the same below the art drive's root, without extension
    std::string     converted;      // the places where its texture may lie
    std::string     bank;
    std::string     saved;
};

// With the name "Roads\Main" this is the root path, then "Resources\Roads\Main", then the
// extension of that resource type.
std::string BelowResources(const std::string& name, uint16_t type)
{
    return TextOf(_ResourceBase.rootPath) + ("Resources\\" + name) + FindResourceHandler(type)->extension;
}

// Where the texture is found by its name, too.
std::string BelowTextures(const std::string& name)
{
    return ResourcePath(FindResourceHandler(RESOURCE_TEXTURE), name.c_str(), OPEN_BY_NAME);
}

// The path must be at least as long as the drive's root, or substr throws. Going through c_str()
// cuts the string where StripExt ended it.
std::string NameBelowRoot(const std::string& path)
{
    std::string name = path.substr(sizeof(ART_DRIVE) - 1);
    StripExt(name.data(), name.c_str());
    return name.c_str();
}

// Whether it has come since, though a copied picture may keep an old date.
bool IsNewer(const std::string& picture, const std::string& texture)
{
    // A missing picture or texture counts as not newer, and so do equal times.
    T_FILE_INFO source, made;
    return GetFileInfo(picture.c_str(), &source) && GetFileInfo(texture.c_str(), &made) && source.arrived > made.arrived;
}

T_TEXTURE* OpenTexture(const std::string& path, uint32_t flags)
{
    return OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path.c_str(), flags);
}

// In full size, also for a player who wants smaller textures: it is stored for everybody. Others may still show what it replaces.
T_TEXTURE* OpenPicture(const std::string& path)
{
    // The limit is a global that opening a texture goes by, so it is raised for this one call and
    // put back at once, also when nothing opened.
    const uint32_t wanted = _PicassoBase->maxTextureSize;
    GetDisplayInfo(INFO_MAX_TEXTURE_WIDTH, &_PicassoBase->maxTextureSize);
    T_TEXTURE* texture = OpenTexture(path, OPEN_FILE & ~RES_SHARE);
    _PicassoBase->maxTextureSize = wanted;
    return texture;
}

// Where the artist's picture can't be reached this is false, and stored textures are taken as they
// are.
bool ChecksSources(const T_MAP& map)
{
    return map.loader.flags & SCENE_LOAD_CHECK_SOURCES && FileExists(map.source.c_str());
}

// The folder "Maps" beside the scene may have a copy of the picture.
std::string CopyBesideScene(const T_MAP& map)
{
    std::string name = map.source;
    if (FindPathComponent(name.data(), map.source.c_str(), "Textures\\") < 0)
        name = map.name;
    // Without a dot rfind returns npos, which substr would reject with an exception; std::min
    // makes it the size, and the extension is empty.
    return map.loader.folder + "\\Maps\\" + name.c_str() + map.source.substr(std::min(map.source.rfind('.'), map.source.size()));
}

// Only asked when the original is out of reach. True makes FindTexture pass over the stored
// texture, so that Convert reads the copy beside the scene.
bool IsCopyNewer(const T_MAP& map)
{
    return map.loader.flags & SCENE_LOAD_CHECK_SOURCES && !FileExists(map.source.c_str()) && IsNewer(CopyBesideScene(map), map.saved);
}

// Prepares the settings for the picture that is opened next. Maps other than bumps need only
// levels and format; bumps also take the tiling and, in the format with luminance, a depth.
void SetConversion(const T_MAP& map)
{
    constexpr uint32_t levels = 5;          // so that the picture doesn't flicker from afar
    constexpr float    bumpStep = 0.1f;
    // Goes by the name in the loader, since the material's reflexion slot may still be empty when
    // the bumps are opened.
    const bool         reflects = !map.loader.maps[SLOT_REFLEXION].name.empty();
    SetTextureConversionMipLevel(levels);
    SetTextureConversionFormat(MODE_DXT5);
    if (map.slot != SLOT_BUMP)
        return;
    TextureConversion.wrapFlags = map.tiling & (NORMAL_MAP_WRAP_X | NORMAL_MAP_WRAP_Y);
    if (reflects && _PicassoBase->shaderLevel <= 1)
    {
        SetTextureConversionFormat(MODE_V8U8);
        return;
    }
    SetTextureConversionFormat(MODE_X8L8V8U8);
    // An amount 20 above BUMP_AMOUNT_NONE gives a scale of 2.0, and BUMP_AMOUNT_NONE itself gives
    // 0.
    SetTextureConversionScale(static_cast<float>(map.material->amounts[SLOT_BUMP] - BUMP_AMOUNT_NONE) * bumpStep);
}

// --- Converted before

// True when another picture has the texture's name already.
bool IsInConflict(const T_MAP& map, const T_TEXTURE* texture)
{
    const char* source = TextOf(texture->ownName);
    // With a single use nobody else shows the texture, so it may be converted again from this
    // picture.
    if (texture->useCount < 2 || CompareNoCase(source, map.source.c_str()) == 0)
        return false;
    const uint32_t level = map.loader.flags & SCENE_LOAD_CONFLICTS_CRITICAL ? 0 : 3;
    myprintf(level, "Material %s : Texture %s in conflict", map.material->name, map.source.c_str());
    myprintf(level, "->Texture already loaded from : %s", source);
    return true;
}

// With its bumps as deep as before.
T_TEXTURE* ConvertAgain(const T_MAP& map, T_TEXTURE* texture, const std::string& path)
{
    // UpdateTexture sets format and levels again from the old texture, so what counts from here is
    // the wrapping and the scale of a bump map.
    SetConversion(map);
    return UpdateTexture(texture, map.source.c_str(), path.c_str());
}

T_TEXTURE* OpenConverted(const T_MAP& map)
{
    T_TEXTURE* texture = OpenTexture(map.converted, OPEN_FILE);
    // The texture stays as it is when sources aren't checked, when it doesn't tell its source,
    // when others use it for another picture, or when its levels were cut. The test for a null
    // name also protects the comparison below.
    if (!texture || !ChecksSources(map) || !texture->ownName.text || IsInConflict(map, texture) ||
        texture->textureFlags & TEXTURE_LEVELS_CUT)
        return texture;
    const bool isOther = CompareNoCase(texture->ownName.text, map.source.c_str()) != 0;
    // Converted again when it was made from another picture or when the picture has arrived since.
    return isOther || IsNewer(map.source, map.converted) ? ConvertAgain(map, texture, map.converted) : texture;
}

// A texture opened for renewal goes straight to ConvertAgain, which removes it. If it doesn't
// open, the usual way below is tried.
T_TEXTURE* OpenNamed(const T_MAP& map)
{
    if (ChecksSources(map) && IsNewer(map.source, map.saved))
        if (T_TEXTURE* texture = OpenTexture(map.name, OPEN_BY_NAME | RES_CARD_ONLY))
            return ConvertAgain(map, texture, map.saved);
    return OpenTexture(map.name, OPEN_BY_NAME);
}

// --- Banks: sets of pictures for a Diffuse map

void RebuildBank(const T_MAP& map, T_TEXTURE_BANK* bank)
{
    // The first texture gives levels and format for the whole bank, so there must be at least one;
    // OpenFromBank checks that.
    const T_TEXTURE*           first = SetBankActiveTexture(bank, 0);
    const BankConversionParams conversion = {first->levelCount, first->levelCount, first->mode};
    if (!ReloadBankFromBitmap(bank, map.source.c_str(), &conversion) || !SaveResourceAs(bank, map.bank.c_str()))
        return;
    myprintf(1, "Converted %s", map.bank.c_str());
    // The pixels were needed for saving. After a failed reload or save this isn't reached.
    for (T_TEXTURE& texture : bank->textures)
    {
        if (texture.data)
            FreeMem(texture.data);
        texture.data = nullptr;
    }
}

T_TEXTURE* OpenFromBank(const T_MAP& map)
{
    auto* bank = OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, map.bank.c_str(), OPEN_FILE | RES_CARD_ONLY);
    if (!bank)
    {
        ENGINE_FAULT("Material %s : Could not open texture bank %s", map.material->name, map.bank.c_str());
        return nullptr;
    }
    if (bank->textures.count > 0 && FileExists(map.source.c_str()) && IsNewer(map.source, map.bank))
        RebuildBank(map, bank);
    T_TEXTURE* texture = SetBankActiveTexture(bank, 0);
    // The material keeps the bank only if it has a texture to show; otherwise the use from opening
    // it is given back.
    if (texture)
        map.material->bank = bank;
    else
        RemoveResource(bank);
    return texture;
}

// Called when the material has a bank already. The picture of the Diffuse map itself gets white;
// for another one the fault is reported, and the null makes FindTexture go on to convert it.
T_TEXTURE* OpenBesideBank(const T_MAP& map)
{
    const std::string& diffuse = map.loader.maps[SLOT_DIFFUSE].name;
    if (CompareNoCase(map.source.c_str(), diffuse.c_str()) == 0)
        return UseWhiteTexture();
    ENGINE_FAULT("Material %s, Texture %s (%s): Only one texture bank per material allowed !", map.material->name,
                 map.source.c_str(), diffuse.c_str());
    return nullptr;
}

// --- From the picture itself

T_TEXTURE* OpenCopyOfPicture(const T_MAP& map)
{
    const std::string copy = CopyBesideScene(map);
    if (FileExists(copy.c_str()))
        return OpenPicture(copy);
    if (t_Node* known = FindNode(_PicassoBase->textures.head, map.name.c_str()))
    {
        auto* texture = static_cast<T_TEXTURE*>(known);
        // No open call counts this use, so it is counted here, as the material will hold the
        // texture like an opened one.
        ++texture->useCount;
        return texture;
    }
    ENGINE_FAULT("Could not open %s", map.source.c_str());
    return nullptr;
}

T_TEXTURE* Convert(const T_MAP& map)
{
    SetConversion(map);
    T_TEXTURE* texture = FileExists(map.source.c_str()) ? OpenPicture(map.source) : OpenCopyOfPicture(map);
    if (!texture)
        return nullptr;
    AllocString(&texture->ownName, map.source.c_str());
    char             unused[MOST_NAME + 1];
    // Pictures below a "Scenes" folder are stored under the Resources path, others where their
    // name finds them. Only the position matters here, not the text written to the buffer.
    const bool       isOfScene = FindPathComponent(unused, map.source.c_str(), "Scenes\\") >= 0;
    const std::string& path = isOfScene ? map.converted : map.saved;
    // A failed save isn't fatal: the texture is still shown, but not stored.
    if (SaveResourceAs(texture, path.c_str()))
        myprintf(1, "Converted %s", path.c_str());
    return texture;
}

// The order matters: the file under Resources wins over one found by name, that one over a bank,
// and converting comes last. Only a Diffuse map can open a bank; other slots of a material without
// one go on to Convert.
T_TEXTURE* FindTexture(const T_MAP& map)
{
    if (FileExists(map.converted.c_str()))
        return OpenConverted(map);
    if (ResourceExists(&_PicassoBase->textures, map.name.c_str(), OPEN_BY_NAME) && !IsCopyNewer(map))
        return OpenNamed(map);
    if (FileExists(map.bank.c_str()))
    {
        T_TEXTURE* texture = map.material->bank ? OpenBesideBank(map) : map.slot == SLOT_DIFFUSE ? OpenFromBank(map) : nullptr;
        if (texture)
            return texture;
    }
    return Convert(map);
}

// --- Into the material

T_ADDRESS AddressOf(uint16_t tiling, uint16_t tile, uint16_t mirror)
{
    // Mirroring wins when both bits are set, and with neither the texture is clamped.
    return tiling & mirror ? ADDRESS_MIRROR : tiling & tile ? ADDRESS_WRAP : ADDRESS_CLAMP;
}

void SetAddresses(const T_MAP& map, T_TEXTURE* texture)
{
    texture->addressU = static_cast<uint8_t>(AddressOf(map.tiling, TILE_U, MIRROR_U));
    texture->addressV = static_cast<uint8_t>(AddressOf(map.tiling, TILE_V, MIRROR_V));
}

void UseTexture(const T_MAP& map, T_TEXTURE* texture)
{
    T_MATERIAL* material = map.material;
    // Bumps and reflexions need a diffuse texture below them, so an empty slot is filled with
    // white first.
    if ((map.slot == SLOT_BUMP || map.slot == SLOT_REFLEXION) && !material->slots[SLOT_DIFFUSE])
        SetMaterialTextureAndMode(material, UseWhiteTexture(), SLOT_DIFFUSE);
    AllocString(&texture->ownName, map.source.c_str());
    SetMaterialTextureAndMode(material, texture, map.slot);
    SetAddresses(map, texture);
    // Any texture of the bank may become the active one, so all get the same addressing.
    if (material->bank)
        for (T_TEXTURE& each : material->bank->textures)
            SetAddresses(map, &each);
}
}

// On the art drive, and below its root whatever ".." parts say.
bool IsOnArtDrive(const std::string& path)
{
    constexpr size_t rootLength = sizeof(ART_DRIVE) - 1;
    // The size is checked first, so both characters exist. The drive letter may have either case,
    // and the path must go on after the root.
    if (path.size() <= rootLength || ToUpperChar(path[0]) != ART_DRIVE[0] || path[1] != ART_DRIVE[1])
        return false;
    for (size_t start = rootLength; start < path.size();)
    {
        const size_t end = std::min(path.find_first_of("\\/", start), path.size());
        // Only a whole part counts: "a\..\b" is refused, "a..b" is not. For the last part the end
        // is the path's size, and the next start lies beyond it, which ends the loop.
        if (path.compare(start, end - start, "..") == 0)
            return false;
        start = end + 1;
    }
    return true;
}

// Null when there is no white texture, so callers must bear that.
T_TEXTURE* UseWhiteTexture()
{
    if (_VisionBase.whiteTexture)
        ++_VisionBase.whiteTexture->useCount;
    return _VisionBase.whiteTexture;
}

T_TEXTURE* UpdateTexture(T_TEXTURE* texture, const char* sourcePath, const char* convertedPath)
{
    // Format, levels and user have to be read before RemoveResource, after which the old texture
    // must not be touched.
    SetTextureConversionFormat(texture->mode);
    SetTextureConversionMipLevel(texture->levelCount);
    const uintptr_t user = texture->user;
    // The value moves on to the new texture, so the old one doesn't hold it while it is removed.
    texture->user = 0;
    RemoveResource(texture);

    T_TEXTURE* fresh = OpenPicture(sourcePath);
    if (!fresh)
    {
        // The picture didn't open, so the stored texture is opened again and gets the user value
        // back.
        fresh = OpenTexture(convertedPath, OPEN_FILE);
        if (fresh)
            fresh->user = user;
        return fresh;
    }
    fresh->user = user;
    AllocString(&fresh->ownName, sourcePath);
    if (SaveResourceAs(fresh, convertedPath))
        myprintf(1, "Updated %s", convertedPath);
    return fresh;
}

// The source must be on the art drive, as NameBelowRoot cuts off the root unchecked. The picture
// itself counts as found too, since it can still be converted.
std::string PathOfMissingMap(const std::string& source)
{
    const std::string name = NameBelowRoot(source);
    const std::string path = BelowTextures(name);
    for (const std::string& found : {path, BelowResources(name, RESOURCE_TEXTURE), BelowResources(name, RESOURCE_TEXTURE_BANK), source})
        if (FileExists(found.c_str()))
            return {};
    return path;
}

void OpenMaterialMap(T_SCENE_LOADER& loader, uint32_t slot)
{
    const auto& [source, tiling] = loader.maps[slot];
    T_MATERIAL* material = loader.material;
    if (!IsOnArtDrive(source))
    {
        myprintf(1, "%s : map path should be on drive %c:, texture not loaded (scene %s, material %s)", source.c_str(), ART_DRIVE[0],
                 loader.path.c_str(), material->name);
        return;
    }
    const std::string name = NameBelowRoot(source);
    const T_MAP map = {loader, material, slot, tiling, source, name, BelowResources(name, RESOURCE_TEXTURE),
                       BelowResources(name, RESOURCE_TEXTURE_BANK),
                       BelowTextures(name)};
    // Points into the map's own string, so it is valid only as long as the map lives and is
    // cleared right after the search.
    TextureReconversionSource = map.source.c_str();
    T_TEXTURE* texture = FindTexture(map);
    TextureReconversionSource = nullptr;
    if (texture)
        UseTexture(map, texture);
    else if (slot != SLOT_OPACITY && slot != SLOT_REFLEXION)
        SetTextureCombine(&material->mode, 0);
}
