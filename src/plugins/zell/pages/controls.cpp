// What a player drives with. The bindings are the device's, and its other players share them.
#include <array>
#include <cmath>

#include "plugins/zell/pages/pages.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/device_mapper.h"

namespace zell
{
constexpr size_t CURVE_POINTS = 50;
using T_CURVE = std::array<float, CURVE_POINTS>;        // how far the wheels turn, 0 to 1, for as much of the control's way

static T_CURVE Game_GenerateLineratyCurve(const t_device* device)
{
    const float exponent = SteeringExponentOf(FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device->name, 0));
    T_CURVE     curve;
    for (size_t point = 0; point < CURVE_POINTS; ++point)
        curve[point] = std::pow(static_cast<float>(point + 1) / CURVE_POINTS, exponent);
    return curve;
}

static void DrawCurve(T_RPOS area, const T_CURVE& curve)
{
    constexpr float HEIGHT = 380;

    T_RPOS card = TakeTop(&area, Game_Scaled(HEIGHT));
    Game_FillRect(card, Game_Colour(INK_PANEL));
    card = Inset(card, Game_RowMargin(), Game_RowMargin() / 2);
    Game_DrawText(TakeTop(&card, Game_RowHeight()), Say(SAY_STEERING), {Game_Font(FONT_SECTION), Game_Colour(INK_TEXT)});
    TakeTop(&card, 0, 4);

    const auto edge = [&card](size_t point) { return static_cast<int32_t>(card.w * point / CURVE_POINTS); };
    for (size_t point = 0; point < CURVE_POINTS; ++point)
    {
        const int32_t height = static_cast<int32_t>(std::lround(card.h * curve[point]));
        const T_RPOS  column = AreaAt(card.x + edge(point), card.y, edge(point + 1) - edge(point) - 1, card.h);
        Game_FillRect(column, Game_Colour(INK_ROW));
        Game_FillRect(AreaAt(column.x, column.y + column.h - height, column.w, height), Game_Colour(INK_ACCENT));
    }
}

// The controllers' script holds all devices, and every player has his own copy. Those who have none yet take this one, and so
// does everybody who is still to come.
static void SetDefaultControls(cMenuPage& page)
{
    if (!Game_SaveControllerScript())
        return page.Refuse(GAME_TEXT_NOT_SAVED);
    Zell->store.controls = TextOf(Game_LocalPlayer()->controllers);
    for (T_PLAYER* player : _GameBase.players.local)
        if (!*TextOf(player->controllers))
            AllocString(&player->controllers, Zell->store.controls.c_str());
    SaveZell();
    SetMenuNoticeTimed(GAME_TEXT_DONE);
}

void ZellControlsPage(cMenuPage& page)
{
    T_PLAYER*       player = EditedPlayer();
    const t_device* device = Game_GetPlayerDevice(player);
    AddPlayerSelector(page);
    AddControls(page, player);
    page.Button(Say(SAY_SET_AS_DEFAULT), [&page] { SetDefaultControls(page); }).Hint(Say(SAY_DEFAULT_CONTROLS_HINT));
    if (device)
        page.Side([curve = Game_GenerateLineratyCurve(device)](const T_RPOS& area) { DrawCurve(area, curve); });
}

void LeaveControls(cMenuPage& page)
{
    ControlsPage.message(page.Window(), 0, ACT_TERMINATE, nullptr);
}
}
