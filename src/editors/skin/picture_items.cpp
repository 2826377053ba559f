#include "editors/skin/picture_items.h"

#include <algorithm>
#include <cstring>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "host/files/files.h"
#include "picasso/images/bitmap.h"
#include "picasso/raster/convert.h"
#include "picasso/texture/texture.h"
#include "tools/frame/paths.h"

constexpr size_t MOST_ITEMS = 1000;     // their thumbnails lie in the card's memory, 90 KB each

// In the middle of a clear square.
static void Reduce(T_RASTER* picture)
{
    constexpr uint32_t SIDE        = 128;       // pixels
    constexpr uint32_t CLEAR_WHITE = 0x00FFFFFF;

    T_RASTER square = {};
    ScalePicture(picture, SIDE);
    if (!AllocRaster(&square, MODE_ARGB_8888, SIDE, SIDE))
        return;
    std::fill_n(reinterpret_cast<uint32_t*>(square.data), SIDE * SIDE, CLEAR_WHITE);
    const T_RPOS middle = {static_cast<int16_t>((SIDE - picture->width) / 2), static_cast<int16_t>((SIDE - picture->height) / 2),
                           static_cast<int16_t>(picture->width), static_cast<int16_t>(picture->height)};
    BlitRaster(picture, &square, &middle, true);
    FreeRaster(picture);
    *picture = square;
}

// False when the picture can't be read.
static bool MakeThumbnail(const std::string& path, const std::string& thumbs, const std::string& name)
{
    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_FULL_PATH | RES_QUIET);
    if (!bitmap)
        return false;
    Reduce(&bitmap->raster);
    if (MakeEntireDirectory(thumbs.c_str()))
        SaveResourceAs(bitmap, (thumbs + name).c_str());
    RemoveResource(bitmap);
    return true;
}

// The picture itself serves where no thumbnail can be written. Of the formats only PNG keeps the border clear.
static T_TEXTURE* LoadPreview(SkinPicture kind, const std::string& folder, const T_FILE_INFO& picture)
{
    const std::string& name   = picture.name;
    const std::string  thumbs = folder + "Thumbs\\", own = ExtensionOf(name) == "png" ? name : name + ".png";
    T_FILE_INFO        made;

    // Those that come with the motifs show the truck, and a copy of the game may have them from before the pictures.
    const bool isMade = GetFileInfo((thumbs + own).c_str(), &made) &&
                        (kind == SkinPicture::Motif || made.modified >= std::max(picture.modified, picture.arrived));
    if (!isMade && !MakeThumbnail(folder + name, thumbs, own))
        return nullptr;
    T_TEXTURE* thumbnail = LoadSkinTexture(SkinPicture::Thumbnail, thumbs, own);
    return thumbnail ? thumbnail : LoadSkinTexture(kind, folder, name);
}

std::vector<T_PICTURE_ITEM> LoadPictureItems(SkinPicture kind, const T_SKIN* skin)
{
    const std::string           folder = SkinPictureFolder(kind, skin);
    std::vector<T_FILE_INFO>    files;
    std::vector<T_PICTURE_ITEM> items;
    ListFolder(folder.c_str(), &files);
    for (const T_FILE_INFO& file : files)
    {
        if (items.size() == MOST_ITEMS)
        {
            myprintf(1, "Only the first %zu pictures are offered of those in %s", MOST_ITEMS, folder.c_str());
            break;
        }
        if (file.isFolder || !GetResourceFormat(file.name.c_str(), RESOURCE_BITMAP))
            continue;
        if (!IsSafeSkinName(file.name.c_str()))
            myprintf(1, "The name of a picture can't hold signs such as : * ?, so this one isn't offered: %s", file.name.c_str());
        else if (T_TEXTURE* preview = LoadPreview(kind, folder, file))
            items.push_back({file.name, {preview, RemoveResource}});
    }
    return items;
}
