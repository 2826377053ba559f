#include "game/menu/interface_image.h"

#include <algorithm>
#include <string>
#include <utility>

#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "intuition/application/application.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/texture_convert.h"

constexpr const char* MENU_BACKGROUND = "Background";

// --- Loading

const char* Game_AspectFolder()
{
    constexpr const char* FOLDERS[] = {"aspect_4.3", "aspect_16.10", "aspect_16.9"};
    return FOLDERS[GetScreenAspectIndex()];
}

static std::string FindImageFile(const char* name)
{
    const std::string root = InterfaceFolder("Resources\\Interface");
    for (const char* folder : {Game_AspectFolder(), "Common"})
        for (const char* extension : {"", ".jpg", ".png", ".tga", ".bmp"})
            if (const std::string path = root + folder + "\\" + name + extension; ExtensionExists(path.c_str()) && FileExists(path.c_str()))
                return path;
    return {};
}

T_TEXTURE* LoadInterfaceImageFile(const char* path)
{
    constexpr uint32_t LEVELS = 3;      // a picture of the screen's size is also shown as a card of a quarter of it

    auto* bitmap = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path, RES_FULL_PATH | RES_QUIET);
    if (!bitmap)
        return nullptr;
    const float                width = bitmap->raster.width, height = bitmap->raster.height;
    const T_TEXTURE_CONVERSION saved = TextureConversion;
    SetTextureConversionFormat(MODE_ARGB_8888);
    SetTextureConversionMipLevel(LEVELS);
    T_TEXTURE* image  = CreateTextureFromRaster(&bitmap->raster, path, CREATE_TEXTURE_RESOURCE | CREATE_TEXTURE_ALPHA);
    TextureConversion = saved;
    RemoveResource(bitmap);
    if (!image)
        return nullptr;

    const T_TEX_CUT picture = {0, 0, std::min(width / image->width, 1.0f), std::min(height / image->height, 1.0f), 0, 0};
    AddCutPosToTexture(image, &picture);
    image->textureFlags |= TEXTURE_LINEAR | TEXTURE_BLEND;
    image->addressU = image->addressV = ADDRESS_CLAMP;
    ActivateResource(image);
    return image;
}

T_TEXTURE* LoadInterfaceImage(const char* name)
{
    const std::string path = FindImageFile(name);
    return path.empty() ? nullptr : LoadInterfaceImageFile(path.c_str());
}

T_TEXTURE* Game_InterfaceImage(const char* name)
{
    t_List& images = _GameBase.menu.images;
    auto*   node   = static_cast<T_NAME_NODE*>(FindNode(images.head, name));
    if (!node)
        node = NewNameTail(&images, name, LoadInterfaceImage(name));
    return node ? static_cast<T_TEXTURE*>(node->data) : nullptr;
}

T_TEXTURE* Game_LevelImage(const char* level)
{
    T_TEXTURE* image = Game_InterfaceImage((std::string("Levels\\") + level).c_str());
    return image ? image : Game_MenuBackground();
}

T_TEXTURE* Game_MenuBackground()
{
    return Game_InterfaceImage(MENU_BACKGROUND);
}

T_TEXTURE* Game_TrophyImage(T_TROPHY_KIND kind, uint32_t metal)
{
    constexpr const char* BANKS[TROPHY_KINDS] = {"Trophies\\Medals", "Trophies\\Timers", "Trophies\\Cup_Duel", "Trophies\\Cup_Championship"};
    T_TEXTURE_BANK*&      bank                = _GameBase.menu.trophies[kind];
    constexpr uint32_t    ON_THE_CARD         = RES_SHARE | RES_OWN_NAME | RES_QUIET | RES_ACTIVATE | RES_OPTION_0008 | RES_OPTION_0004;
    if (!bank)
        bank = static_cast<T_TEXTURE_BANK*>(OpenAppResource(_GameBase.menu.application, &_PicassoBase->textureBanks, BANKS[kind], ON_THE_CARD, 0));
    return bank && bank->textures.count != 0 ? SetBankActiveTexture(bank, metal) : nullptr;
}

void FreeInterfaceImages()
{
    for (T_TEXTURE_BANK*& bank : _GameBase.menu.trophies)
        if (bank)
            RemoveResource(std::exchange(bank, nullptr));
    if (!_GameBase.menu.images.head)
        return;
    for (T_NAME_NODE* node : NodesOf<T_NAME_NODE>(_GameBase.menu.images))
    {
        if (node->data)
            RemoveResource(static_cast<T_TEXTURE*>(node->data));
        DelNameNode(node);
    }
}

// --- Drawing

namespace
{
struct T_SIZE
{
    float width, height;        // pixels
};
}

// Without the padding up to a power of two.
static T_SIZE PictureSize(const T_TEXTURE* image)
{
    const T_TEX_CUT* cut = image->cuts && image->cuts->count != 0 ? &EntriesOf<T_TEX_CUT>(*image->cuts)[0] : nullptr;
    return {image->width * (cut ? cut->u1 : 1.0f), image->height * (cut ? cut->v1 : 1.0f)};
}

// The picture's middle lies in that of the rectangle.
static void DrawCentred(T_TEXTURE* image, const T_RPOS& rect, const T_SIZE& shown, float scale, uint32_t tint)
{
    const T_SIZE size = PictureSize(image);
    const float  x = rect.x + rect.w / 2.0f, y = rect.y + rect.h / 2.0f;
    SetConstantColour(tint);
    DrawTextureUV(image, x - size.width * scale / 2, y - size.height * scale / 2, image->width * scale, image->height * scale,
                  x - shown.width / 2, y - shown.height / 2, shown.width, shown.height, 1.0f, 1.0f);
    SetConstantColour(COLOUR_WHITE);
}

void Game_DrawImageCovering(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint)
{
    if (!image || rect.w <= 0 || rect.h <= 0)
        return;
    const T_SIZE size  = PictureSize(image);
    float        scale = std::max(rect.w / size.width, rect.h / size.height);

    // Filtering would mix the padding into the last pixels.
    constexpr float EDGE = 1.01f;
    if (scale != 1.0f)
        scale *= EDGE;
    DrawCentred(image, rect, {static_cast<float>(rect.w), static_cast<float>(rect.h)}, scale, tint);
}

void Game_DrawImageWithin(T_TEXTURE* image, const T_RPOS& rect, uint32_t tint)
{
    if (!image || rect.w <= 0 || rect.h <= 0)
        return;
    const T_SIZE size  = PictureSize(image);
    const float  scale = std::min(rect.w / size.width, rect.h / size.height);
    DrawCentred(image, rect, {size.width * scale, size.height * scale}, scale, tint);
}
