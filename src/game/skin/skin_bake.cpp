/*
 * Turns skins into picture files: a PNG for other programs or a compressed texture for races. The
 * composer draws the skin into its render target, ReadTarget moves the pixels into a raster, and
 * that goes to SavePNG or through Store into the baked texture. Whoever asks for the raster frees
 * it, also after a failure. Baking writes the skin's file before the picture, because their dates
 * tell whether a picture is outdated, and BakeOutdatedSkins goes by that to find what to bake
 * again.
 */
#include "game/skin/skin_bake.h"

#include <optional>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/menu/menu.h"
#include "game/skin/skin_internal.h"
#include "game/skin/skin_pictures.h"
#include "game/system/game_system.h"
#include "picasso/images/image_files.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture_convert.h"

// The pixels change owner: the target's pointer becomes null, so that FreeRaster alone frees them.
static bool ReadTarget(T_TEXTURE* target, T_RASTER* raster)
{
    if (!ReadTextureToRaster(target))
        return false;
    *raster = {.data = std::exchange(target->data, nullptr), .size = target->dataSize, .width = target->width, .height = target->height,
               .mode = static_cast<uint16_t>(target->mode)};
    return true;
}

std::string ExportedSkinPath(const char* vehicle, const char* skin)
{
    return std::string(Game_GetFolder("Creation\\Skins")) + vehicle + "_" + skin + ".png";
}

static bool BuildPicture(cSkinComposer* composer, T_SKIN* skin, T_RASTER* picture)
{
    Game_DisplayAlert(Game_Text(GAME_TEXT_PLEASE_WAIT));
    return composer->BuildSkin(skin) && ReadTarget(composer->Picture(), picture);
}

bool ExportSkinPicture(cSkinComposer* composer, const char* vehicle, T_SKIN* skin)
{
    // Starts zeroed, so that FreeRaster below also has a defined raster when building fails. The
    // steps run in order and the first failure skips the rest.
    T_BITMAP   picture    = {};
    const bool isExported = BuildPicture(composer, skin, &picture.raster) && MakeEntireDirectory(Game_GetFolder("Creation\\Skins"))
                         && SavePNG(ExportedSkinPath(vehicle, TextOf(skin->skin_name)).c_str(), &picture);
    FreeRaster(&picture.raster);
    return isExported;
}

// The picture's alpha says how smooth the paint is, so the texture is not marked as translucent.
static bool Store(T_RASTER* picture, const char* vehicle, const char* skin)
{
    SetTextureConversionFormat(MODE_DXT5);
    SetTextureConversionMipLevel(BAKED_LEVELS);
    T_TEXTURE* texture = CreateTextureFromRaster(picture, "Baked skin", CREATE_TEXTURE_RESOURCE);
    if (!texture)
        return false;
    const bool isSaved = SaveResourceAs(texture, BakedSkinPath(vehicle, skin).c_str());
    RemoveResource(texture);
    // Also after a failed save, and after our own use is given back.
    ForgetOpenSkinPicture(vehicle, skin);
    return isSaved;
}

static bool BakePicture(cSkinComposer* composer, const char* vehicle, T_SKIN* skin)
{
    const char* name = TextOf(skin->skin_name);
    // Tested before anything is drawn, so a shipped skin's picture can't be overwritten from here.
    if (IsShippedSkinName(vehicle, name))
        return false;
    T_RASTER   picture = {};
    const bool isBaked = BuildPicture(composer, skin, &picture) && Store(&picture, vehicle, name);
    FreeRaster(&picture);
    if (!isBaked)
        myprintf(1, "Could not write the picture of the skin %s", name);
    return isBaked;
}

// The file first: a picture that is older than it counts as outdated.
bool BakeSkinTexture(cSkinComposer* composer, const char* vehicle, T_SKIN* skin)
{
    return UpdateVehicleSkin(vehicle, skin, true) && BakePicture(composer, vehicle, skin);
}

bool BakeSkinFile(cSkinComposer* composer, const char* vehicle, const char* path)
{
    T_SKIN* skin = OpenSkinFile(path);
    if (!skin)
        return false;
    // The file brings just the names of the pictures. The composer compares pictures by name too,
    // so it wouldn't notice new contents under an old name.
    LoadSkinPictures(skin);
    composer->ForgetPicture();      // a picture's file may have changed
    const bool isBaked = UpdateVehicleSkin(vehicle, skin, false) && BakePicture(composer, vehicle, skin);
    RemoveResource(skin);
    return isBaked;
}

// When none of the skin's own pictures are there, the existing one gets a new date. It then counts
// as newer than the skin's file and isn't baked over. The skin is opened only if there is a
// picture to keep.
bool KeepFriendsPicture(const char* vehicle, const T_SKIN_FILE& file)
{
    const std::string picture = BakedSkinPath(vehicle, file.skin.c_str());
    T_SKIN*           skin    = FileExists(picture.c_str()) ? OpenSkinFile(file.path.c_str()) : nullptr;
    if (!skin)
        return false;
    const bool isKept = !HasSkinPictures(skin) && ResetFileDate(picture.c_str());
    RemoveResource(skin);
    return isKept;
}

void BakeOutdatedSkins(const char* vehicle)
{
    std::optional<cSkinComposer> composer;
    // KeepFriendsPicture comes last because it opens files and may change a date. The composer is
    // made for the first skin that needs baking and serves the rest, so a run with nothing to do
    // creates no render targets.
    for (const T_SKIN_FILE& file : ListSkinFiles(vehicle))
        if (!IsSkinBaked(vehicle, file) && !IsShippedSkinName(vehicle, file.skin.c_str()) && !KeepFriendsPicture(vehicle, file))
            BakeSkinFile(composer ? &*composer : &composer.emplace(), vehicle, file.path.c_str());
}
