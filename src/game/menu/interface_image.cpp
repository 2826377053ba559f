/*
 * Finds picture files, reduces them to the size at which they are shown, copies them into textures
 * on the card and draws them centred in a rectangle. On the way a file is held as a bitmap, which
 * is released once its pixels are in the texture. Pictures asked for by name and room, and the
 * trophy banks, stay in the menu's shared state until FreeInterfaceImages; callers only borrow
 * them. The list of pictures must have been set up by Game_OpenInterface before it is used.
 */
#include "game/menu/interface_image.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>
#include <string>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "intuition/application/application.h"
#include "picasso/card_options.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/raster/convert.h"
#include "picasso/texture/bank.h"

constexpr uint32_t CARD_ONLY = RES_ON_CARD | RES_CARD_ONLY;

// --- Loading

const char* Game_AspectFolder()
{
    constexpr const char* FOLDERS[] = {"aspect_4.3", "aspect_16.10", "aspect_16.9"};
    return FOLDERS[GetScreenAspectIndex()];
}

static std::string FindImageFile(const char* name)
{
    // Root and folder are joined as they are, so the root must end with a separator. The folder
    // counts before the extension: a .bmp for the aspect wins over a .jpg in "Common".
    const std::string root = InterfaceFolder("Resources\\Interface");
    for (const char* folder : {Game_AspectFolder(), "Common"})
        for (const char* extension : {"", ".jpg", ".png", ".tga", ".bmp"})
            if (const std::string path = root + folder + "\\" + name + extension; ExtensionExists(path.c_str()) && FileExists(path.c_str()))
                return path;
    return {};
}

// To the size at which it just covers the room: it is then drawn pixel for pixel, and needs no smaller levels.
static void ReduceToCover(T_RASTER* raster, const T_RPOS& room)
{
    // The larger ratio covers: 3200 x 1800 for a room of 1600 x 1200 gives 0.5 and 0.667, hence
    // 2134 x 1200.
    const float scale = std::max(static_cast<float>(room.w) / raster->width, static_cast<float>(room.h) / raster->height);
    // A smaller picture is not enlarged. Taking off 0.01 keeps a rounding error, such as
    // 1200.0001, from becoming 1201.
    if (scale > 0 && scale < 1)
        ResizeRaster(raster, nullptr, static_cast<uint32_t>(std::ceil(raster->width * scale - 0.01f)),
                     static_cast<uint32_t>(std::ceil(raster->height * scale - 0.01f)), RESIZE_AVERAGE);
}

static T_TEXTURE* NewCardTexture(const T_RASTER& raster, const char* name)
{
    // The raster must be in MODE_ARGB_8888, its rows following each other without gaps, at four
    // bytes a pixel.
    const std::span pixels(reinterpret_cast<const uint32_t*>(raster.data), size_t{raster.width} * raster.height);
    T_TEXTURE_INIT  init = {.flags = TEXTURE_LINEAR, .addressU = ADDRESS_CLAMP, .addressV = ADDRESS_CLAMP,
                            .mode = MODE_ARGB_8888, .scale = 1};
    CalcMipLevels(&init, raster.width, raster.height, 1);
    if (!std::ranges::all_of(pixels, IsOpaque))
        init.flags |= TEXTURE_ALPHA;

    auto* image = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, &init, RES_OWN_NAME | CARD_ONLY));
    // The copy below has to fill the texture to the byte, so one of another size, or without
    // memory, is given up.
    if (image && (!image->data || image->dataSize != pixels.size_bytes()))
        RemoveResource(std::exchange(image, nullptr));
    if (!image)
        return nullptr;
    memcpy(image->data, pixels.data(), pixels.size_bytes());
    return ActivateResource(image) ? image : nullptr;
}

T_TEXTURE* LoadInterfaceImageFile(const char* path, const T_RPOS& room)
{
    auto* bitmap = *path ? OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path, RES_FULL_PATH | RES_QUIET) : nullptr;
    if (!bitmap)
        return nullptr;
    T_RASTER* raster = &bitmap->raster;
    ConvertRaster(raster, nullptr, MODE_ARGB_8888);
    // Looked at after the conversion, which may have left another mode. The sizes must not be zero
    // because ReduceToCover divides by them.
    const bool isUsable = raster->mode == MODE_ARGB_8888 && raster->width != 0 && raster->height != 0;
    if (isUsable)
        ReduceToCover(raster, room);

    // Textures are shared by name: no scene may take this one for its own.
    T_TEXTURE* image = isUsable && raster->data ? NewCardTexture(*raster, "Interface image") : nullptr;
    // The texture has its own copy of the pixels, so the bitmap goes whether or not a texture was
    // made.
    RemoveResource(bitmap);
    return image;
}

T_TEXTURE* LoadInterfaceImage(const char* name)
{
    return LoadInterfaceImageFile(FindImageFile(name).c_str(), Game_InterfaceArea());
}

T_TEXTURE* Game_InterfaceImage(const char* name, const T_RPOS& room)
{
    // While a window is being resized, one picture serves for many sizes.
    constexpr int32_t SIZE_STEP = 256;      // pixels
    // Rooms of 1600 x 1200 and 1791 x 1279 both give "6 4" and share the picture that was loaded
    // first; drawing scales it.
    const std::string key       = FormatText("%s %d %d", name, room.w / SIZE_STEP, room.h / SIZE_STEP);
    t_List&           images    = _GameBase.menu.images;
    auto*             node      = static_cast<T_NAME_NODE*>(FindNode(images.head, key.c_str()));
    // A picture that can't be loaded is kept too, as a node with null data, so the next call
    // doesn't search the disk again.
    if (!node)
        node = NewNameTail(&images, key.c_str(), LoadInterfaceImageFile(FindImageFile(name).c_str(), room));
    return node ? static_cast<T_TEXTURE*>(node->data) : nullptr;
}

void Game_DrawLevelImage(const char* level, const T_RPOS& rect)
{
    T_TEXTURE* image = Game_InterfaceImage((std::string("Levels\\") + level).c_str(), rect);
    Game_DrawImageCovering(image ? image : Game_InterfaceImage(MENU_BACKGROUND, rect), rect);
}

T_TEXTURE* Game_TrophyImage(T_TROPHY_KIND kind, uint32_t metal)
{
    constexpr const char* BANKS[TROPHY_KINDS] = {"Trophies\\Medals", "Trophies\\Timers", "Trophies\\Cup_Duel",
                                                 "Trophies\\Cup_Championship"};
    T_TEXTURE_BANK*&      bank                = _GameBase.menu.trophies[kind];
    // Unlike a missing picture, a bank that fails to open is tried again at the next call. BANKS
    // must keep the order of T_TROPHY_KIND.
    if (!bank)
        bank = static_cast<T_TEXTURE_BANK*>(OpenAppResource(_GameBase.menu.application, &_PicassoBase->textureBanks, BANKS[kind],
                                                            RES_SHARE | RES_OWN_NAME | RES_QUIET | RES_ACTIVATE | CARD_ONLY, 0));
    return bank && bank->textures.count != 0 ? SetBankActiveTexture(bank, metal) : nullptr;
}

void FreeInterfaceImages()
{
    for (T_TEXTURE_BANK*& bank : _GameBase.menu.trophies)
        if (bank)
            RemoveResource(std::exchange(bank, nullptr));
    if (!_GameBase.menu.images.head)
        return;
    for (T_NAME_NODE* node : _GameBase.menu.images)
    {
        // The node holds the only pointer to its texture, so the texture goes first.
        if (node->data)
            RemoveResource(static_cast<T_TEXTURE*>(node->data));
        DelNameNode(node);
    }
}

// --- Drawing

// With the picture's middle in that of the rectangle, on whole pixels; what sticks out is lost.
static void DrawCentred(T_TEXTURE* image, const T_RPOS& rect, float scale, uint32_t tint)
{
    const float width = image->width * scale, height = image->height * scale;
    const float x = rect.x + std::round((rect.w - width) / 2), y = rect.y + std::round((rect.h - height) / 2);
    // With more than a pixel to spare, half of it rounds to at least 1, so left equals rect.x only
    // when the picture fills the width; the same goes for the top. A picture of 400 x 300 covering
    // 200 x 100 becomes 200 x 150, starts 25 above the rectangle and is clipped to a height of
    // 100.
    const float left = width < rect.w - 1 ? x : rect.x, top = height < rect.h - 1 ? y : rect.y;
    SetConstantColour(tint);
    DrawTextureUV(image, x, y, width, height, left, top, left == rect.x ? rect.w : width, top == rect.y ? rect.h : height, 1, 1);
    SetConstantColour(COLOUR_WHITE);
}

void Game_DrawImageCovering(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint)
{
    if (image && rect.w > 0 && rect.h > 0)
        DrawCentred(image, rect, std::max(static_cast<float>(rect.w) / image->width, static_cast<float>(rect.h) / image->height), tint);
}

void Game_DrawImageWithin(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint)
{
    if (image && rect.w > 0 && rect.h > 0)
        DrawCentred(image, rect, std::min(static_cast<float>(rect.w) / image->width, static_cast<float>(rect.h) / image->height), tint);
}
