/*
 * Draws what lies behind and over the rows of a page, and answers clicks on it. DrawMenuGround
 * paints from back to front. Spot both records a place with its action and says whether the
 * pointer is over it; PressSpot later searches the same list of the current page. The fades work
 * differently: FadeOut runs frames of its own and returns when they are done, while FadeIn merely
 * notes the time, from which DrawFade works out how much black to lay over later frames.
 */
#include "plugins/zell/pages/look.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "game/game_base.h"
#include "host/threads/clock.h"
#include "intuition/application/application.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/input/mouse.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "picasso/card_options.h"
#include "picasso/picasso.h"
#include "plugins/zell/zell.h"

namespace zell
{
// --- Icons

constexpr int32_t SMALLEST_ICON = 16;       // pixels; each bank's are twice as large as those of the bank before

static T_TEXTURE_BANK* OpenBank(const char* name)
{
    return static_cast<T_TEXTURE_BANK*>(OpenAppResource(_GameBase.menu.application, &_PicassoBase->textureBanks, name,
                                                        RES_SHARE | RES_OWN_NAME | RES_ACTIVATE | RES_ON_CARD | RES_CARD_ONLY, 0));
}

cIcons::cIcons()
    : m_banks{OpenBank("Zell\\NewInterface16"), OpenBank("Zell\\NewInterface32"), OpenBank("Zell\\NewInterface64")},
      m_flags(OpenBank("Zell\\Flags"))
{
}

cIcons::~cIcons()
{
    for (T_TEXTURE_BANK* bank : {m_banks[0], m_banks[1], m_banks[2], m_flags})
        if (bank)
            RemoveResource(bank);
}

// A bank that didn't open, or an index past its end, draws nothing.
static void DrawFromBank(T_TEXTURE_BANK* bank, uint32_t index, const T_RPOS& place, uint32_t tint)
{
    if (bank && index < bank->textures.count)
        Game_DrawImageWithin(SetBankActiveTexture(bank, index), place, tint);
}

void cIcons::Draw(T_ZELL_ICON icon, const T_RPOS& place, uint32_t tint) const
{
    const int32_t size = std::min(place.w, place.h);
    // The shorter side decides: up to 16 pixels take the first bank, 17 to 32 the second, and more
    // the third. A place of 40 by 30 counts as 30 and takes the second.
    DrawFromBank(m_banks[size <= SMALLEST_ICON ? 0 : size <= 2 * SMALLEST_ICON ? 1 : 2], icon, place, tint);
}

void cIcons::DrawFlag(uint32_t language, const T_RPOS& place, uint32_t tint) const
{
    DrawFromBank(m_flags, language, place, tint);
}

// --- Pictures

void DrawPicture(const char* name, const T_RPOS& place)
{
    Game_DrawImageCovering(Game_InterfaceImage((std::string("Zell\\") + name).c_str(), place), place);
}

// The background is somewhat larger than the area, and moves slowly to and fro behind it.
static void DrawBackground(const T_RPOS& area)
{
    constexpr int32_t SPARE  = 24;          // one of so many parts of the width, as of the height
    constexpr float   PERIOD = 40'000;      // milliseconds

    // The spare margin on each side, and so the farthest that the picture may move: an area of
    // 1920 by 1080 gives 80 and 45.
    const int32_t x = area.w / SPARE, y = area.h / SPARE;
    const T_RPOS  room  = AreaAt(area.x, area.y, area.w + 2 * x, area.h + 2 * y);
    T_TEXTURE*    image = Game_InterfaceImage("Zell\\MainBack_1", room);
    if (!image)
        return;
    const float share = HasSwitch(SWITCH_STILL_BACKGROUND) ? 0 : static_cast<float>(std::fmod(GetHostMilliseconds(), PERIOD)) / PERIOD;
    const float turn  = share * 2 * std::numbers::pi_v<float>;
    // The larger ratio makes the picture cover the room in both directions; the other direction
    // may stick out.
    const float scale = std::max(static_cast<float>(room.w) / image->width, static_cast<float>(room.h) / image->height);
    const float width = image->width * scale, height = image->height * scale;
    // The picture is at least two margins larger than the area and moves by at most one from the
    // middle, so no edge comes into view. The height swings twice in each period, which makes the
    // path a figure of eight. A still background has turn 0 and stays in the middle.
    DrawTextureUV(image, area.x + (area.w - width) / 2 + x * std::sin(turn), area.y + (area.h - height) / 2 + y * std::sin(2 * turn),
                  width, height, area.x, area.y, area.w, area.h, 1, 1);
}

static void DrawShadow(int32_t x, const T_RPOS& area)
{
    constexpr int32_t STEPS = 8, WIDTH = 4;         // the width in the design's screen
    // The strips all begin at x and get shorter, from 32 units to 4, so they add up to the darkest
    // shade beside the panel.
    for (int32_t step = 0; step < STEPS; ++step)
        Game_FillRect(AreaAt(x, area.y, (STEPS - step) * Game_Scaled(WIDTH), area.h), 0x10000000);
}

void DrawMenuGround()
{
    const T_RPOS area = Game_InterfaceArea();
    if (Game_IsLevelLoaded())
        return;
    DrawBackground(area);

    const T_RPOS panel = GetGadgetRect(PLACE_GROUND);
    DrawShadow(panel.x + panel.w, area);
    DrawPicture("MainMenuBack", panel);

    const T_RPOS bar = GetGadgetRect(PLACE_INFO_BAR);
    DrawPicture("InfoBar", bar);
    Game_FillRect(AreaAt(bar.x, bar.y, bar.w, Game_Scaled(4)), Game_Colour(INK_ACCENT));
}

// --- Things to click

bool Spot(const T_RPOS& place, std::function<void()> press)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    // Recorded even when the menu doesn't follow the mouse; that affects the answer alone.
    Zell->pages.decorations[Game_CurrentPage()].spots.push_back({place, std::move(press)});
    return _GameBase.menu.followsMouse && PointBoxColl(&place, x, y);
}

bool PressSpot(int32_t x, int32_t y)
{
    const auto& spots = Zell->pages.decorations[Game_CurrentPage()].spots;
    // Where spots overlap, the one recorded first gets the click.
    const auto  found = std::ranges::find_if(spots, [x, y](const T_SPOT& spot) { return PointBoxColl(&spot.place, x, y); });
    if (found == spots.end())
        return false;
    Game_PlayMenuSound(MENU_SOUND_CHOOSE);
    const std::function<void()> press = found->press;       // it may close the page, and the spots with it
    press();
    return true;
}

// --- Fades

// The screen keeps its picture from frame to frame, so each step darkens the one before.
void FadeOut()
{
    constexpr int32_t STEPS = 12;
    constexpr float   SHARE = 0.3f;
    // BeginScene stands last, so that a scene is begun only for a step that is drawn and ended.
    // Twelve steps leave 0.7 to the power of 12, about 1.4 percent of the light, and the
    // thirteenth is fully black.
    for (int32_t step = 0; step <= STEPS && !_PicassoBase->skipDrawing && BeginScene(); ++step)
    {
        FlushDrawBuffers(nullptr, nullptr, true);
        SetClipFullScreen();
        SetDepthBufferMode(DEPTH_OFF);
        Game_FillRect(Game_InterfaceArea(), WithAlpha(COLOUR_BLACK, step == STEPS ? 1.0f : SHARE));
        FlushDrawBuffers(nullptr, nullptr, true);
        EndScene();
        SwapScreenBuffers();
    }
}

void FadeIn()
{
    Zell->pages.brightSince = GetHostMilliseconds();
}

void DrawFade()
{
    constexpr uint32_t DURATION = 300;      // milliseconds
    const uint32_t     passed   = GetHostMilliseconds() - Zell->pages.brightSince;
    // Half black after 150 milliseconds, and nothing from 300 on, so the fade needs no call to end
    // it.
    if (passed < DURATION)
        Game_FillRect(Game_InterfaceArea(), WithAlpha(COLOUR_BLACK, 1.0f - static_cast<float>(passed) / DURATION));
}
}
