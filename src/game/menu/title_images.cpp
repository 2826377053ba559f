// Thumbnails of a title vehicle's skins.
#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/menu/display_gadget.h"
#include "game/menu/menu_internal.h"
#include "game/menu/title_vehicle.h"
#include "game/skin/skin_bake.h"
#include "game/skin/skin_set.h"
#include "picasso/images/bitmap.h"
#include "picasso/picasso_base.h"

std::string Game_TitleImagePath(const char* model, const char* skin)
{
    const std::string folder = InterfaceFolder("Resources\\Interface\\Vehicules");
    return FormatText("%s%s\\%s\\%dx%d\\IT_%s.jpg", folder.c_str(), model, Game_AspectFolder(), _PicassoBase->x1, _PicassoBase->y1, skin);
}

static bool IsNumberedSkin(const char* name)
{
    return name[0] == '#' && IsNumber(name + 1);
}

bool Game_UpdateTitleImage(const T_TITLE_VEHICLE* title, const T_SKIN_ENTRY* skin)
{
    T_FILETIME taken;
    if (IsNumberedSkin(skin->name))
        return false;
    if (!GetFileModifiedData(Game_TitleImagePath(TextOf(title->model), skin->name).c_str(), &taken))
        return true;

    const std::string sources[] = {
        InterfaceFolder("Resources\\Scenes") + TextOf(title->model) + ".vsf",
        InterfaceFolder("Resources\\Textures\\Skins") + title->name + "_" + skin->name + ".tex",
    };
    return std::ranges::any_of(sources, [&taken](const std::string& path)
    {
        T_FILETIME changed;
        return GetFileModifiedData(path.c_str(), &changed) && CompareFileDate(&taken, &changed) < 0;
    });
}

static void SaveTitleImage(const std::string& path, const T_RPOS& place)
{
    constexpr uint32_t QUALITY = 90, REDUCTION = 4;
    const uint32_t     before  = std::exchange(BitmapSettings.jpegQuality, QUALITY);
    if (!SaveScreenImage(path.c_str(), place.w / REDUCTION, place.h / REDUCTION, &place, 0, 0, 0.0f))
        myprintf(1, "Could not write %s", path.c_str());
    BitmapSettings.jpegQuality = before;
}

void Game_MakeTitleImages(T_TITLE_VEHICLE* title, t_gadget* display)
{
    const T_VEHICLE_SKINS* set       = FindVehicleSkinSet(title->name);
    const bool             wasLoaded = title->scene != nullptr;
    if (!set)
        return;
    BakeOutdatedSkins(title->name);
    for (const T_SKIN_ENTRY* skin : set->entries)
    {
        if (!Game_UpdateTitleImage(title, skin) || !Game_LoadTitleVehicleModel(title))
            continue;
        Game_ApplySkinToTitleModel(title, skin->name);
        Game_DrawStillView(display, title->scene);
        SaveTitleImage(Game_TitleImagePath(TextOf(title->model), skin->name), display->screen);
    }
    if (wasLoaded)
        Game_ApplyPlayerSkinToTitleModel(title, Game_LocalPlayer());
    else
        Game_FreeTitleVehicleModel(title);
}
