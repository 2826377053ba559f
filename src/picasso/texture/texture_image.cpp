// Textures and image files.
#include <algorithm>
#include <string>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "picasso/card_options.h"
#include "picasso/display/clip.h"
#include "picasso/display/drawing_mode.h"
#include "picasso/display/frame.h"
#include "picasso/draw/draw.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/hooks.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture_convert.h"
#include "picasso/texture/texture_internal.h"

// Turns image files into textures, and textures into image files or converted texture files. On
// the way in a bitmap is opened, its raster becomes a texture and the bitmap is let go. On the way
// out the pixels come from memory, are read back from the card or, if that fails, are drawn into a
// render target that can be read. ConvertTextureMap instead opens the source picture itself as a
// texture, under conversion settings made beforehand. This pointer, when set, takes the place of
// OpenResource for imported pictures.
T_OPEN_APPLICATION_RESOURCE OpenApplicationBitmap;

// --- In

namespace
{
T_TEXTURE* FindImported(const char* path)
{
    // Gives StripPathAndExt a buffer as long as the path; the string's own length isn't adjusted,
    // so only c_str() is used.
    std::string name = path;
    StripPathAndExt(name.data(), path);
    const t_Node* node = FindNode(_PicassoBase->textures.head, name.c_str());
    // The list knows textures by the bare name, which files of different folders can share:
    // a\wall.tga and b\wall.tga are both "wall". Only the full path, compared without regard to
    // case, tells that it is the same picture.
    return node && CompareNoCase(TextOf(static_cast<const T_TEXTURE*>(node)->ownName), path) == 0
               ? OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, path,
                                           RES_ACTIVATE | RES_SHARE | RES_OWN_NAME | RES_ON_CARD | RES_CARD_ONLY)
               : nullptr;
}

T_BITMAP* OpenForApplication(void* application, const char* path, uint32_t loadOptions, bool secondTry)
{
    t_List*        list = &BitmapSettings.bitmaps;
    // The first try is quiet, as the caller can come back with secondTry.
    const uint32_t flags = secondTry ? RES_SHARE : RES_SHARE | RES_QUIET;
    return static_cast<T_BITMAP*>(OpenApplicationBitmap ? OpenApplicationBitmap(application, list, path, flags, loadOptions)
                                                        : OpenResource(list, path, flags, loadOptions));
}
}

T_TEXTURE* ImportTextureImage(void* application, const char* path, uint32_t loadOptions, bool secondTry)
{
    if (T_TEXTURE* known = FindImported(path))
        return known;
    T_BITMAP* bitmap = OpenForApplication(application, path, loadOptions, secondTry);
    if (!bitmap)
        return nullptr;

    // Others may have the bitmap open: the conversion gets pixels of its own.
    T_SCRATCH_RASTER picture;
    ConvertRaster(&bitmap->raster, &picture, MODE_ARGB_8888);
    RemoveResource(bitmap);
    // The picture's size, kept for the cut below; the texture may have been made with other sides.
    const float width = picture.width, height = picture.height;
    T_TEXTURE*  texture = CreateTextureFromRaster(&picture, path,
                                                  CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA | CREATE_TEXTURE_CARD_ONLY);
    if (!texture)
        return nullptr;
    // Limits the cut to the part that the picture fills: 100 by 60 in a texture of 128 by 64 gives
    // 0.78125 and 0.9375. A texture smaller than its picture is used whole, hence the limit of 1.
    SetTextureSizeCut(texture, {0, 0, std::min(width / texture->width, 1.0f), std::min(height / texture->height, 1.0f), 0, 0});
    return ActivateResource(texture) ? texture : nullptr;
}

T_TEXTURE* LoadTextureFromImage(const char* path)
{
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path, RES_FULL_PATH);
    if (!bitmap)
        return nullptr;
    T_TEXTURE* texture = CreateTextureFromRaster(&bitmap->raster, path, CREATE_TEXTURE_FIT | CREATE_TEXTURE_ALPHA);
    // Not before the texture is made, because the conversion reads the bitmap's own raster.
    RemoveResource(bitmap);
    return texture;
}

// --- Out

namespace
{
constexpr uint32_t NO_PICTURE_MODE = 253;

// Fills a render target of the same size with the texture's own colours and alpha.
void CopyOnCard(T_TEXTURE* texture, T_TEXTURE* target)
{
    // What others have queued belongs to the screen.
    FlushDrawBuffers(nullptr, nullptr, true);
    const uint32_t colour = GetConstantColour();
    const T_CLIP   clip = ClipRectangle;
    // A hot spot would shift the drawing on the target, so it is 0 until the end.
    const int16_t  hotX = std::exchange(texture->hotX, 0), hotY = std::exchange(texture->hotY, 0);
    // White leaves the texture's colours as they are; another constant colour would tint them.
    SetConstantColour(COLOUR_WHITE);
    BeginTexturePass(target, texture);
    SetLastTextureBatchMode(texture, DRAW_TEXTURE_OPAQUE | DRAW_ALPHA_TEXTURE);
    // The drawing is still queued. It has to go out while the target is set, or it would end up on
    // the screen.
    FlushDrawBuffers(nullptr, nullptr, true);
    EndScene();
    RestoreDefaultRenderTargets();
    SetConstantColour(colour);
    // The pass sets up drawing for the target, so the clip is put back after the default targets.
    ClipRectangle = clip;
    texture->hotX = hotX;
    texture->hotY = hotY;
}

// Compressed pixels can't be read back from the card, what it shows of them can.
bool ReadDrawnTexture(T_TEXTURE* texture, T_RASTER* out)
{
    // One level in a plain 32-bit mode, which ReadTextureToRaster can bring back and the raster
    // below can take byte for byte.
    T_TEXTURE* target = CreateEmptyTexture("Texture to save", 0, MODE_ARGB_8888, texture->width, texture->height, 1);
    if (!target)
        return false;
    CopyOnCard(texture, target);
    const bool read = ReadTextureToRaster(target) && AllocRaster(out, MODE_ARGB_8888, texture->width, texture->height);
    if (read)
        CopyMem(target->data, out->data, std::min(out->size, target->dataSize));
    // Removed whether the reading worked or not; the copy in out is independent of it.
    RemoveResource(target);
    return read;
}

bool ReadLargestLevel(T_TEXTURE* texture, T_RASTER* out)
{
    // Asked before cTexturePixels is made, which fills texture->data when it reads from the card.
    const bool           hadPixels = texture->data != nullptr;
    const cTexturePixels pixels(texture);
    if (!pixels)
        return HasCardTexture(texture->card) && ReadDrawnTexture(texture, out);
    // The faces of a cube lie side by side: sides of 64 give a raster 384 wide.
    if (!AllocRaster(out, texture->mode, texture->width * FaceCount(texture->textureFlags), texture->height))
        return false;
    // The largest level comes first in the data. The raster has room for just that one, so the
    // smaller size leaves out the rest.
    CopyMem(texture->data, out->data, std::min(out->size, texture->dataSize));
    if (texture->mode == MODE_P_8 && !SetRasterPalette(out, texture->palette))
        return false;

    // What is read back from the card has the card's mode, which no image file need know.
    return hadPixels || out->mode == MODE_ARGB_8888 || ConvertRaster(out, nullptr, MODE_ARGB_8888);
}
}

bool SaveTextureAsImage(T_TEXTURE* texture)
{
    if (texture->mode == NO_PICTURE_MODE)
    {
        myprintf(1, "Cannot Save texture as a bitmap (Incompatible modes).");
        return false;
    }
    // The bitmap is a temporary record under the texture's name; it takes the pixels, is saved and
    // then removed in either case.
    auto* bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, texture->name, nullptr, RES_FULL_PATH | RES_OWN_NAME));
    if (!bitmap)
        return false;
    const bool saved = ReadLargestLevel(texture, &bitmap->raster) && SaveResourceAs(bitmap, texture->name) != 0;
    RemoveResource(bitmap);
    return saved;
}

// --- Maps of the 3D layer: pictures on the artists' drive X:, kept as textures in the same folders of the installation

namespace
{
constexpr uint32_t DRIVE_LENGTH = 3;            // "X:\"
constexpr uint16_t FIRST_VERSION_WITH_LEVEL_COUNT = 9;

std::string MapTarget(const T_TEXTURE* texture, const char* folder)
{
    // ConvertTextureMap has checked that the name starts with the drive, so this doesn't step over
    // its end.
    std::string path = texture->ownName.text + DRIVE_LENGTH;
    XGetPath(path.data(), path.c_str());
    // XGetPath shortens the text but not the string's length. Taking it anew up to its end makes
    // empty() and the joining below work.
    path = path.c_str();
    return folder + path + (path.empty() ? "" : "\\") + texture->name + ".tex";
}

void SetMapConversion(const T_TEXTURE* texture, const std::string& target, uint32_t mode, uint32_t levels)
{
    SetTextureConversionFormat(mode == MODE_DXT3 ? uint32_t{MODE_DXT5} : mode);
    // An older file has no level count, so the levels come from the texture's range: 3 to 8 give 9
    // and 6. Otherwise the caller's number goes with the count that was stored.
    if (PlainFileExists(target.c_str()) && GetResourceFileVersion(target.c_str()) < FIRST_VERSION_WITH_LEVEL_COUNT)
        SetTextureConversionMipLevels(texture->lastLevel + 1, texture->lastLevel + 1 - texture->firstLevel);
    else
        SetTextureConversionMipLevels(levels, texture->levelCount);
}
}

void ConvertTextureMap(T_TEXTURE* texture, const char* folder, uint32_t mode, uint32_t levels)
{
    const char* map = TextOf(texture->ownName);
    // The tests stop at the first character that doesn't fit, so a short or empty name isn't read
    // past its end.
    if (ToUpperChar(map[0]) != 'X' || map[1] != ':' || map[2] != '\\')
    {
        myprintf(1, "%s : map path should be on drive X:, texture not converted", map);
        return;
    }
    if (!PlainFileExists(map))
    {
        myprintf(0, "Can't convert map, missing map file : %s", map);
        return;
    }

    const std::string target = MapTarget(texture, folder);
    // These settings are shared and not passed along, so they must stand before the picture is
    // opened as a texture below.
    SetMapConversion(texture, target, mode, levels);

    // The converted texture never goes to the card, which wouldn't give compressed pixels back.
    auto* converted = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, map, RES_FULL_PATH | RES_OWN_NAME);
    if (!converted)
        return;
    SaveResourceSafe(converted, target.c_str());
    RemoveResource(converted);
}
