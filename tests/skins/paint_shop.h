// The game with its paint shop, and a player who finds tiles by their labels and places on the truck by their coordinates.
#pragma once

#include "editors/skin/paint_page.h"
#include "editors/skin/skin_tool.h"
#include "game/skin/skin_library.h"
#include "support/game_scope.h"

class cPaintShop
{
public:
    explicit cPaintShop(DisplayBackend backend = DisplayBackend::Null, const char* mode = "1024x768x32")
        : installation("skins"), game(installation, "", backend, mode)
    {
        InstallSkinTool();
    }

    // Makes a skin of that name, and returns its file.
    static std::string NewSkin(const char* name)
    {
        T_SKIN*           skin = CreateSkinResource(FindVehicleSkinSet("Anvil"), name);
        const std::string path = skin->name;
        RemoveResource(skin);
        return path;
    }

    static void Paint(const std::string& path, uint32_t page)
    {
        NewSkinToolState("Anvil", PAGE_SKIN_TOOL);
        EditSkin(path);
        OpenMenuPage(PAGE_SKIN_TOOL);
        OpenMenuPage(page);
        cGameScope::Pass(2);
    }

    static const cPaintPage& Page() { return *cPaintPage::Of(Game_CurrentPage()); }

    static T_POINT TileNamed(const cLabel& label)
    {
        for (const T_TILE& tile : Page().Tiles())
            if (tile.label == label)
                return {static_cast<int16_t>(tile.place.x + tile.place.w / 2), static_cast<int16_t>(tile.place.y + tile.place.h / 2)};
        throw std::runtime_error("no tile " + label);
    }

    static void Press(const cLabel& label) { cGameScope::Click(TileNamed(label).x, TileNamed(label).y); }

    // The pixel of the preview that shows the skin nearest to these coordinates.
    static T_POINT Showing(const fvector2& wanted)
    {
        constexpr int16_t STEP = 12;
        const T_RPOS      area = GetGadgetRect(RECT_PREVIEW);
        T_POINT           best = {};
        float             least = SKIN_SIDE;
        for (T_POINT at = {0, area.y}; at.y < area.y + area.h; at.y += STEP)
            for (at.x = area.x; at.x < area.x + area.w; at.x += STEP)
                if (const auto point = Page().PickAt(at.x, at.y).point;
                    point && std::hypot(point->x - wanted.x, point->y - wanted.y) < least)
                {
                    least = std::hypot(point->x - wanted.x, point->y - wanted.y);
                    best  = at;
                }
        return best;
    }

    static constexpr fvector2 LEFT_DOOR = {350, 410}, LEFT_FAIRING = {300, 900};

    cGameInstallation installation;
    cGameScope        game;
};
