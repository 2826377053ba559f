#include "game/view/hud.h"

#include <algorithm>
#include <cmath>

#include "game/game_base.h"
#include "game/game_options.h"
#include "game/menu/interface_image.h"
#include "game/view/view_internal.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/window/window.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "vehicles/car.h"
#include "vision/render/render.h"
#include "vuzivov/matrix.h"

// --- Places and means

// A view that shares the screen keeps more than its share of the size, or it couldn't be read.
static float ScaleOf(const T_RPOS& area)
{
    constexpr float kept   = 0.25f;     // of what it would lose
    constexpr float topRow = 1400.0f;   // of the design: the least width for its panels with the lights between them
    const auto      fit = [](const T_RPOS& rect) { return std::min(rect.w / DESIGN_WIDTH, rect.h / DESIGN_HEIGHT); };
    return std::min(fit(area) + kept * std::max(fit(Game_InterfaceArea()) - fit(area), 0.0f), area.w / topRow);
}

// Of a view that spans three monitors.
static T_RPOS MiddleMonitorOf(const T_RPOS& whole)
{
    const int32_t third = _PicassoBase->centreThird;
    return third > 0 && whole.w > 2 * third ? AreaAt(third, whole.y, third, whole.h) : whole;
}

cHud::cHud(T_XGAME_HANDLER* shownView)
    : view(shownView), car(view->car->dashboard.shown), whole(Game_AreaAboveReplayControls(view->window->user)),
      area(MiddleMonitorOf(whole)), scale(ScaleOf(area))
{
}

int16_t cHud::Scaled(float length) const
{
    return static_cast<int16_t>(std::lround(length * scale));
}

T_RPOS cHud::Rect(uint32_t number) const
{
    // By the third of the design in which its middle lies.
    const auto place = [this](int32_t start, int32_t size, float design, int32_t room)
    {
        const float anchor = std::clamp(std::floor((static_cast<float>(start) + static_cast<float>(size) / 2) * 3 / design), 0.0f, 2.0f) / 2;
        return static_cast<int32_t>(anchor * static_cast<float>(room)) + Scaled(static_cast<float>(start) - anchor * design);
    };
    const T_RPOS& rect = _GameBase.menu.design.rects[number];
    return AreaAt(area.x + place(rect.x, rect.w, DESIGN_WIDTH, area.w), area.y + place(rect.y, rect.h, DESIGN_HEIGHT, area.h),
                  Scaled(rect.w), Scaled(rect.h));
}

T_FONT* cHud::Font(uint32_t number) const
{
    const T_FONT_CHOICE& font = _GameBase.menu.design.fonts[number];
    return Game_FontOfSize(font.face, font.height * scale);
}

void cHud::Panel(const T_RPOS& rect, uint32_t accent) const
{
    constexpr float stripe = 6.0f;
    Game_FillRect(rect, Game_Colour(HUD_INK_PANEL));
    Game_FillRect(AreaAt(rect.x, rect.y, Scaled(stripe), rect.h), accent);
}

void cHud::Text(const T_RPOS& box, const char* text, uint32_t font, uint32_t colour, T_TEXT_ALIGNMENT alignment) const
{
    Game_DrawText(box, text, {.font = Font(font), .colour = colour, .alignment = alignment});
}

bool cHud::Picture(uint32_t number, const T_RPOS& rect, uint32_t colour) const
{
    T_TEXTURE_BANK* bank = view->car->dashboard.hud;
    if (!bank || number >= bank->textures.count)
        return false;
    Game_DrawImageWithin(SetBankActiveTexture(bank, number), rect, colour);
    return true;
}

void Game_LoadHudFonts(T_XGAME_HANDLER* view)
{
    const cHud hud(view);
    for (uint32_t font = HUD_FONT_LABEL; font < HUD_FONTS_END; ++font)
        hud.Font(font);
}

// --- The car's own instruments

// The instruments' scene is two units high and laid out for 16:9, with x to the right and z up. Its lower right corner is the view's, and
// in a narrower view it shrinks.
static void DrawInstruments(const cHud& hud)
{
    constexpr float halfWidth = 16.0f / 9.0f, distance = 10.0f;
    cCar*           car = hud.view->car;
    if (!car->dashboardScene)
        return;
    const float pixelsPerUnit = std::min(hud.scale * DESIGN_HEIGHT / 2, hud.area.w / (2 * halfWidth));
    const float width = hud.area.w / pixelsPerUnit, height = hud.area.h / pixelsPerUnit;

    T_3D_CONTEXT context = {};
    SetDefault3DContext(&context);
    Set3DContextFromRpos(&hud.area, &context);
    context.contextFlags = 0;
    context.camera.matrix = {{1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, halfWidth - width / 2, -distance, height / 2 - 1, 1}};
    context.camera.fieldOfView = 0.0f;
    context.camera.height = height;
    context.camera.farZ = 2 * distance;

    FlushDrawBuffers(nullptr, nullptr, true);
    car->dashboard.ShowInstruments();
    RenderScene(car->dashboardScene, &context, 0, nullptr);
    SetActive3DContext(&hud.view->context);
}

// --- All of it

namespace
{
enum T_HUD_MOMENT : uint32_t
{
    AT_PREVIEW = 0x1,       // nobody drives yet
    AT_DRIVING = 0x2,       // also in a replay
    AT_END     = 0x4,       // the followed car's race is over
    AT_WATCH   = 0x8,       // autopilots drive all cars: no lap is counted, no clock runs
    AT_ANY     = 0xF,
};

struct T_HUD_ELEMENT
{
    void   (*draw)(const cHud& hud);
    uint32_t moments;
};

// The names come first: they need the scene's projection, and lie below all else.
constexpr T_HUD_ELEMENT ELEMENTS[] = {
    {Game_DrawPlayerNames, AT_ANY},
    {DrawInstruments, AT_DRIVING | AT_WATCH},
    {DrawPlaceAndLap, AT_DRIVING},
    {DrawLapTimes, AT_DRIVING},
    {DrawTimeLeft, AT_DRIVING},
    {DrawDamage, AT_DRIVING},
    {DrawGhost, AT_DRIVING},
    {DrawDrone, AT_DRIVING | AT_END},
    {DrawMessage, AT_DRIVING},
    {DrawRaceEnd, AT_END},
    {DrawCaption, AT_PREVIEW},
    {DrawNetworkOrder, AT_DRIVING | AT_END | AT_WATCH},
    {DrawNetworkNews, AT_ANY},
    {DrawChat, AT_ANY},
    {DrawBattery, AT_ANY},
    {DrawFrameRate, AT_ANY},
};

T_HUD_MOMENT MomentOf(const cHud& hud)
{
    if (GameLink.stage <= STAGE_DEMONSTRATION || HasGameFlag(GAME_ATTRACT))
        return AT_PREVIEW;
    if (_GameBase.level.settings.allAutopilot)
        return AT_WATCH;
    if (HasGameFlag(GAME_REPLAYING))
        return AT_DRIVING;
    if (hud.car.drivingMode == DRIVING_OUT || hud.view->finishPlace != 0)      // out, or behind the line
        return AT_END;
    return hud.car.objectFlags & DYNOBJ_AUTOPILOT ? AT_WATCH : AT_DRIVING;
}
}

// A page over the race has the screen to itself, but for the caption beside the one before a race.
void Game_DrawHud(T_XGAME_HANDLER* view)
{
    const cHud         hud(view);
    const T_HUD_MOMENT moment = MomentOf(hud);
    if (Game_CurrentPage() && moment != AT_PREVIEW)
        return;
    T_FONT* const desktopFont  = _FontBase.activeFont;
    const float   desktopScale = _FontBase.scale;
    for (const T_HUD_ELEMENT& element : ELEMENTS)
        if (GameOptions.hud > 0 && element.moments & moment)
            element.draw(hud);
    DrawStartLights(hud);
    _FontBase.activeFont = desktopFont;
    SetFontScale(desktopScale);
}
